/*
 * Leads each lobby request from requestData() to its reply. start() sends it or lets it wait for
 * others of its Family; send() begins the operation of its row, whose callbacks lead to onReply(),
 * which applies the result, tells the callers and lets startNext() send the next one. A request
 * that has lost its operation, or whose operation reported a foreign reply, listens to the
 * connection itself through await(). queues_ keeps callbacks and marks by Kind, running_ the
 * requests that were sent, and waiting_ those held back.
 */
#include "lobby/requests/GameDataManager.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Handle.h"
#include "base/Log.h"
#include "base/Value.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/LobbySession.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Codec.h"
#include "net/packet/Record.h"
#include "system/DataTable.h"
#include "system/Timers.h"

namespace karvo {

namespace {

constexpr int64_t longestTurn = 10'000;  // then the next of the family may start

// Made from the same list as the Kind enum, so a kind's value is the index of its name.
constexpr std::string_view names[] = {
#define KARVO_REQUEST(name) #name,
    KARVO_REQUESTS(KARVO_REQUEST)
#undef KARVO_REQUEST
};

// The reply as its operation would report it: refusals give a reason, results a code that is 0 for a success.
struct Outcome {
  bool hasSucceeded;
  op::Reply reply;
};
// Used where the reply comes straight from the connection and no operation has judged it. The
// fields are found by name and cast without a check of their type, so err_code has to be an
// int32_t and the three texts a std::string in each record that has them.
Outcome outcomeOf(const MessagePtr& message, const RequestRow& row) {
  Outcome outcome{&message->kind() != row.fails, {.message = message}};
  for (const auto& field : message->kind().fields) {
    const std::string_view name = field.name;
    const void* value = field.in(recordOf(*message));
    // Only ever lowers the result: a message of the failing kind stays a failure even with code 0,
    // while any other kind with code 5 becomes one.
    if (name == "err_code") outcome.hasSucceeded &= *static_cast<const int32_t*>(value) == 0;
    if (name == "failed_description" || name == "err_info" || name == "err_str") {
      outcome.reply.text = *static_cast<const std::string*>(value);
    }
  }
  return outcome;
}

// Cuts a reply down to what the row promises its callers, so that they can't come to rely on the
// rest.
op::Reply argument(const op::Reply& reply, Gives gives) {
  switch (gives) {
    case Gives::Message:
      return {.message = reply.message};
    case Gives::Number:
      return {.number = reply.number};
    case Gives::Key:
      return {.text = reply.text};
    case Gives::NumberAndKey:
      return {.number = reply.number, .text = reply.text};
    default:
      return {};
  }
}

// Tells whether the row wants no dialog for this key. The failure callbacks have still run by
// then; only errorHandling() gets an empty key.
bool isQuiet(uint8_t quiet, std::string_view key) {
  return (quiet & QuietMoney && key == "SERVER_ERROR_NOT_ENOUGH_OF_MONEY") ||
         (quiet & QuietThread && key == "SERVER_ERROR_LESS_UPGRADE_THREAD") ||
         (quiet & QuietTech &&
          (key == "SERVER_ERROR_TECH_UPGRADE_CDING" || key == "SERVER_ERROR_TECH_UPGRADE_PART_NOT_ENOUGH"));
}

}  // namespace

// All that send() needs. The two callbacks in the context stay empty until send() fills them in.
struct GameDataManager::Start {
  Kind kind;
  size_t component;
  RequestContext context;
};

// A request that was sent and has no reply yet.
struct GameDataManager::Running {
  Kind kind;
  size_t component;
  Value::List paras;
  // Weak, so that a request without a reply does not keep its connection alive.
  std::weak_ptr<Connection> session;
  RequestRow::Operation operation;
  Handle hook;  // for the reply itself, once the operation cannot find it
  Handle turn;  // its family waits for it no longer than this
  bool holdsFamily = true;
};

std::string_view GameDataManager::nameOf(Kind kind) { return kind < KIND_COUNT ? names[kind] : std::string_view(); }

// An unknown name leaves std::find at the end, whose distance from the start is the number of
// names, which is KIND_COUNT.
GameDataManager::Kind GameDataManager::kindOf(std::string_view name) {
  const auto found = std::find(std::begin(names), std::end(names), name);
  return static_cast<Kind>(found - std::begin(names));
}

GameDataManager& GameDataManager::instance() { return Application::current()->ensure<GameDataManager>(); }
// Both are defined here because Start and Running are complete only in this file, and the vectors
// of the class need them to be.
GameDataManager::GameDataManager() = default;
GameDataManager::~GameDataManager() = default;

// True if any component is under way, so for UPGRADE_BUY_TYPE it does not tell which one.
bool GameDataManager::isInFlight(Kind kind) const {
  const auto& marks = queues_[kind].isInFlight;
  return std::find(marks.begin(), marks.end(), true) != marks.end();
}

void GameDataManager::requestData(Kind kind, bool getNew, Callback succeed, Callback failed, Value::List paras,
                                  uint32_t payType, Connection* session) {
  auto& self = instance();
  // Upgrades of different components are tracked side by side. The first parameter picks the slot
  // and is capped to the last one: 2 gives slot 2, and 9 gives slot 5.
  const size_t component =
      kind == UPGRADE_BUY_TYPE && !paras.empty() ? std::min<size_t>(toUint32(paras[0].number()), COMPONENTS - 1) : 0;
  auto& queue = self.queues_[kind];
  const bool isRunning = queue.isInFlight[component];
  if (!isRunning && !getNew) {
    if (succeed) succeed({});
    return;
  }
  // The mark and the callbacks must be in place before start(), since an operation can fail while
  // it is being started, and that failure has to find them.
  queue.isInFlight[component] = true;
  if (succeed) queue.completed[component].push_back(std::move(succeed));
  if (failed) queue.failed.push_back(std::move(failed));
  if (isRunning) {
    // Only the newest parameters survive: if {1} was sent and {2} and {3} follow, {3} is submitted
    // after the reply. Without this flag the parameters of a joining call are dropped, and it
    // hears the reply to those sent first.
    if (requestRow(kind).flags & KeepsLatest) queue.latest = std::move(paras);
    return;
  }
  if (!session) session = SessionManager::lobby();
  self.start({kind, component, {std::move(paras), payType, session, {}, {}}});
}

void GameDataManager::start(Start next) {
  const auto family = requestRow(next.kind).family;
  const auto isSame = [&](Kind kind) { return requestRow(kind).family == family; };
  // Looking at waiting_ as well keeps the order within a family: a newcomer may not overtake one
  // that already waits, even when no running request holds the family.
  const bool mustWait =
      std::any_of(running_.begin(), running_.end(), [&](const auto& r) { return r->holdsFamily && isSame(r->kind); }) ||
      std::any_of(waiting_.begin(), waiting_.end(), [&](const auto& s) { return isSame(s.kind); });
  if (mustWait) {
    waiting_.push_back(std::move(next));
  } else {
    send(std::move(next));
  }
}

void GameDataManager::send(Start next) {
  const auto& row = requestRow(next.kind);
  // The new operation's reply would end an older one of its family, which from now on looks for its own.
  for (const auto& other : running_) {
    if (requestRow(other->kind).family != row.family) continue;
    await(other);
    other->operation = nullptr;
  }
  auto running = std::make_shared<Running>();
  running->kind = next.kind;
  running->component = next.component;
  running->paras = next.context.paras;
  if (next.context.session) running->session = next.context.session->reference();
  // Must come before row.start(): onReply() ignores a request that is not in running_, so a
  // failure during the start would otherwise go unheard.
  running_.push_back(running);

  // The callbacks hold the request weakly, because the request owns the operation that holds them.
  // A strong pointer would keep both alive for good.
  const auto answer = [this, weak = std::weak_ptr(running)](bool hasSucceeded) {
    return [this, weak, hasSucceeded](const op::Reply& reply) {
      if (auto request = weak.lock()) onReply(request, reply, hasSucceeded);
    };
  };
  next.context.succeed = answer(true);
  next.context.failed = answer(false);
  // Listens before the start, as the request's own hook has to be there when the first reply
  // comes.
  if (row.flags & NeverEnds) await(running);
  auto operation = row.start(next.context);
  // The operation may have failed already.
  if (std::find(running_.begin(), running_.end(), running) == running_.end()) return;
  running->operation = std::move(operation);
  if (row.flags & NeverEnds) return;
  if (auto* timers = Timers::instance()) {
    // Running out of time does not end the request. It stays in running_ with its callbacks and
    // can still be answered; it only stops holding back the others of its family.
    running->turn = timers->after(longestTurn, [this, weak = std::weak_ptr(running)] {
      auto request = weak.lock();
      if (!request) return;
      logInfo("{} has no reply yet: is it among the rules() of its operation?", nameOf(request->kind));
      request->holdsFamily = false;
      startNext(requestRow(request->kind).family);
    });
  }
}

// Sends at most one request, the oldest waiting one of the family, and none while another still
// holds the family.
void GameDataManager::startNext(Family family) {
  const auto isSame = [&](Kind kind) { return requestRow(kind).family == family; };
  if (std::any_of(running_.begin(), running_.end(), [&](const auto& r) { return r->holdsFamily && isSame(r->kind); })) {
    return;
  }
  const auto next = std::find_if(waiting_.begin(), waiting_.end(), [&](const auto& s) { return isSame(s.kind); });
  if (next == waiting_.end()) return;
  // Taken out of waiting_ before it is sent, since send() can lead back here through an immediate
  // failure and change the list.
  Start start = std::move(*next);
  waiting_.erase(next);
  send(std::move(start));
}

// Listens for the request's own reply, whatever else of its family arrives.
void GameDataManager::await(const std::shared_ptr<Running>& running) {
  const auto session = running->session.lock();
  // One hook is enough for a request, so calling this again does no harm. With the connection gone
  // there is nothing to listen to.
  if (!session || running->hook) return;
  running->hook =
      session->signalMessageArrival.add([this, weak = std::weak_ptr(running)](Connection&, const MessagePtr& message) {
        auto request = weak.lock();
        if (!request) return;
        const auto& row = requestRow(request->kind);
        // Messages of other kinds pass by, and the request goes on listening.
        if (!row.isAnsweredBy(message->kind())) return;
        const auto [hasSucceeded, reply] = outcomeOf(message, row);
        onReply(request, reply, hasSucceeded);
      });
}

// The one place where replies arrive, from the operation as well as from the hook. The caller must
// hold its own shared pointer, because the request is taken out of running_ halfway through and is
// still used after that.
void GameDataManager::onReply(const std::shared_ptr<Running>& running, const op::Reply& reply, bool hasSucceeded) {
  const auto& row = requestRow(running->kind);
  // An operation can report a reply that belongs to another request of its family. This one then
  // stays in running_ and looks for its own reply. A reply without a message can't be checked and
  // counts as its own.
  if (reply.message && !row.isAnsweredBy(reply.message->kind())) {
    logWarning("{} got {} and waits on", nameOf(running->kind), reply.message->kind().name);
    await(running);
    return;
  }
  if (trace) trace(running->kind, hasSucceeded, reply);
  // Without a lobby controller there is nothing to apply it to.
  const auto apply = [&](RequestRow::Apply function, const op::Reply& to) {
    if (function && GameManager::instance()) function(to, running->paras);
  };
  // Such a request is not completed: it stays in running_, its callbacks are not run, and only the
  // row's apply function sees the reply.
  if (row.flags & NeverEnds) {
    apply(row.apply, reply);
    running->hook.reset();
    return;
  }
  // Lets a request end only once. A second answer, or one after a clean-up, finds nothing to erase
  // and stops here.
  if (std::erase(running_, running) == 0) return;
  if (running->kind == LEGION_TEAM_UNPREPARE_TYPE) op::LegionTeam::setUnPrepare(false);
  op::Reply given = reply;
  const auto gives = hasSucceeded ? row.gives : row.failureGives;
  // The number comes from the request's first parameter and not from the reply: a request sent
  // with {12} reports 12, even if the operation gave another number.
  if (gives == Gives::Number || gives == Gives::NumberAndKey) {
    given.number = toUint32(parameter(running->paras, 0).number());
  }
  // The order matters: apply runs first so that the callbacks find the lobby up to date, and
  // applyAfter is for changes that have to wait until they have run.
  if (hasSucceeded) {
    apply(row.apply, given);
    completeCallback(running->kind, true, argument(given, row.gives), running->component);
    apply(row.applyAfter, given);
  } else {
    fail(running->kind, given);
  }
  // By now the marks are cleared, so the kept parameters start a request of their own. It lines up
  // behind those of its family that already wait.
  submitLatest(running->kind, running->paras);
  startNext(row.family);
}

// Emptying `latest` first keeps a request that fails at once from being submitted again and again.
// Parameters equal to those just sent are dropped. No callbacks go along, as the callers have
// heard the first reply.
void GameDataManager::submitLatest(Kind kind, const Value::List& sent) {
  auto latest = std::exchange(queues_[kind].latest, {});
  if (!latest.empty() && latest != sent) requestData(kind, true, {}, {}, std::move(latest));
}

// The kind still counts as in flight while its callbacks run. One that asks for the same kind and
// component therefore joins the list, and its callback gets this same reply later in the loop.
void GameDataManager::completeCallback(Kind kind, bool hasSucceeded, const op::Reply& reply, size_t component) {
  auto& queue = queues_[kind];
  auto& list = hasSucceeded ? queue.completed[component] : queue.failed;
  // The list grows when a callback asks for the same kind again, and all of it goes in a clean-up.
  const auto generation = generation_;
  // The index and the moved callback stay valid when the list reallocates; an iterator or a
  // reference to the element would not.
  for (size_t i = 0; i < list.size(); ++i) {
    const auto callback = std::move(list[i]);
    callback(reply);
    // After a clean-up the queue is new and may already hold marks of new requests, which the
    // clearing below would wipe out.
    if (generation != generation_) return;
  }
  if (hasSucceeded) {
    list.clear();
    queue.failed.clear();
    queue.isInFlight.fill(false);
  } else {
    reset(kind);
  }
}

// Leaves `latest` alone, so that submitLatest() can still send it after a failure.
void GameDataManager::reset(Kind kind) {
  auto& queue = queues_[kind];
  for (auto& list : queue.completed) list.clear();
  queue.failed.clear();
  queue.isInFlight.fill(false);
  // Nobody would hear of these.
  std::erase_if(waiting_, [&](const auto& start) { return start.kind == kind; });
}

void GameDataManager::fail(Kind kind, const op::Reply& reply) {
  const auto& row = requestRow(kind);
  // For these kinds the failure callbacks are not called at all; the reset in errorHandling()
  // throws them away.
  if (row.flags & DropsFailed) {
    Presenter::instance().destoryWaiting();
  } else {
    completeCallback(kind, false, argument(reply, row.failureGives));
  }
  if (kind == TANK_BUY_TYPE || kind == UPGRADE_BUY_TYPE) GameStepManager::instance().purchaseRefused();
  errorHandling(kind, isQuiet(row.quiet, reply.text) ? std::string() : reply.text);
}

// Always frees the kind, then shows a dialog unless the key is empty. The key is the dialog's
// content, and the kind decides what its buttons do.
void GameDataManager::errorHandling(Kind kind, std::string key) {
  reset(kind);
  if (key.empty()) return;
  auto& presenter = Presenter::instance();
  Presenter::Dialog dialog;
  const auto login = [] { LobbySession::instance().login(); };
  const auto& config = configuration();
  if (key == "SERVER_ERROR_INVALID_VERSION") {
    // Each sort of package has its own text: on a device other than Android the key becomes
    // SERVER_ERROR_INVALID_VERSION_APPLE.
    key += !config.isAndroidDevice ? "_APPLE" : config.PACKAGE_PLATFORM == 0 ? "_GOOGLE" : "_PELLOC";
    dialog = {.mode = DialogModes::NO_CLOSE_MODE, .style = 1, .yes = [] { instance().updateTheGame(); }};
  } else if (kind == LOGIN_TYPE) {
    dialog.yes = login;
    if (key == "SERVER_ERROR_ALREADY_LOGINED" && config.PACKAGE_PLATFORM != 0) {
      dialog.yes = [] { LobbySession::back2Root(); };
    } else if (key == "SERVER_ERROR_NO_GLOBAL_SERVER") {
      dialog.mode = DialogModes::DIALOG_NO_MODE;
      dialog.no = [] { instance().onQDClicked(); };
      dialog.yesText = "DIALOG_QD_OK";
      dialog.noText = "DIALOG_QD";
    }
  } else if (kind == BATTLE_JOIN_TYPE && !GameStepManager::isOutOfGamestep()) {
    presenter.closeAvatar();
    dialog.yes = [] { GameStepManager::instance().enterNowRookieGameStep(); };
  }
  // Set last, because the version branch assigns a whole new dialog and would wipe out an earlier
  // content.
  dialog.content = key;
  presenter.createDialog(dialog);
}

void GameDataManager::cleanAllRequest() {
  // Tells a completeCallback() that may be running further up the stack to stop. Late replies need
  // no such sign, as their weak pointers no longer find a request.
  ++generation_;
  waiting_.clear();
  running_.clear();
  for (auto& queue : queues_) queue = {};
  op::LegionTeam::setUnPrepare(false);
}

void GameDataManager::updateTheGame() { Presenter::instance().openAddress(LobbySession::instance().update_address()); }

// Either button of the dialog leads back to a login; this one opens the portal first.
void GameDataManager::onQDClicked() {
  Presenter::instance().openAddress(configuration().setting("portal_address").text());
  LobbySession::instance().login();
}

}  // namespace karvo
