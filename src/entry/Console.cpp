/*
 * Drives the lobby from lines of text, one request at a time. Input gathers in input_; update()
 * prints what changed in the watched messages and then takes lines off the front until one makes
 * it wait. A request sets awaited_ and waitsUntil_, and the trace callback, which sees the reply,
 * shortens that wait. Device commands pass before the lobby is there; other lines need it, except
 * an answer to an open dialog. A line that cannot be run sets the exit code to 1, but the lines
 * after it still run.
 */
#include "entry/Console.h"

#include <poll.h>
#include <unistd.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "entry/states/SceneState.h"
#include "entry/states/StateController.h"
#include "lobby/HeadlessPresenter.h"
#include "lobby/NotificationManager.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/game/LobbySession.h"
#include "lobby/garage/Energy.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/Request.h"
#include "lobby/services/Loopbacks.h"
#include "net/MessageTrace.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/Json.h"

namespace karvo {

namespace {

constexpr int64_t longestReply = 10'000;
constexpr int64_t settling = 300;  // for what a reply brings with it
constexpr size_t longestLine = 65536;

// What the console watches, by the name that its lines begin with.
struct Watched {
  const char* name;
  const XMO_Interface* (*find)();
};
// states_ keeps one text for each row by index, so a new row needs a longer array in the header. A
// null from find() is taken as an empty text.
constexpr Watched watched[] = {
    {"player", []() -> const XMO_Interface* { return PlayerAccount::player(); }},
    {"energy", []() -> const XMO_Interface* { return Energy::instance().energyPrice.get(); }},
    {"signIn", []() -> const XMO_Interface* { return SignIn::instance().signIn.get(); }},
    {"missions", []() -> const XMO_Interface* { return Missions::instance().day_mission.get(); }},
    {"team", []() -> const XMO_Interface* { return LegionTeams::instance().myLegionTeam().get(); }},
};

struct BareLobby : SceneState {
  void update(double seconds) override {
    if (auto* queue = NotificationManager::instance()) queue->update(seconds, Notification::PRIORITY_LOW);
  }
};

struct LeftBattle : SceneState {
  void update(double) override { FiniteStateMachine::instance()->enter(StateId::ExhibitionState); }
};

// Words, texts in quotes and lists in brackets.
Value::List parseParameters(std::string_view text) {
  Value::List parameters;
  size_t end = 0;
  // The inner loop leaves end behind the word, where the next search starts. In "Iron Wolves" 1
  // the first word is the 13 characters up to the closing quote, since a space within quotes or
  // brackets does not end it; the second is 1.
  for (size_t start; (start = text.find_first_not_of(" \t", end)) != std::string_view::npos;) {
    int depth = 0;
    bool isQuoted = false;
    for (end = start; end < text.size() && (isQuoted || depth > 0 || text[end] != ' '); ++end) {
      const char c = text[end];
      if (c == '"') isQuoted = !isQuoted;
      // Steps over the escaped character, so that \" does not close the text.
      if (c == '\\' && isQuoted) ++end;
      if (!isQuoted) depth += (c == '[') - (c == ']');
    }
    end = std::min(end, text.size());
    const auto word = text.substr(start, end - start);
    // What is no JSON, such as pay=0 or a bare name, stays a text as it was typed.
    parameters.push_back(parseJson(word).value_or(Value(word)));
  }
  return parameters;
}

}  // namespace

Console::Console(HeadlessPresenter& presenter, Print print) : presenter_(presenter), print_(std::move(print)) {
  // This callback and the next one hold this, which is why the destructor must clear them.
  presenter_.onDialog = [this](const Presenter::Dialog& dialog) {
    print_(fmt::format("dialog {}: {}", dialog.content,
                       LTString(dialog.message.empty() ? dialog.content : dialog.message)));
  };
  GameDataManager::instance().trace = [this](Kind kind, bool hasSucceeded, const op::Reply& reply) {
    printReply(kind, hasSucceeded, reply);
  };
}

Console::~Console() {
  presenter_.onDialog = nullptr;
  GameDataManager::instance().trace = nullptr;
}

void Console::addStates(FiniteStateMachine& states) {
  states.addState(StateId::ExhibitionState, std::make_shared<BareLobby>);
  states.addState(StateId::GameplayState, std::make_shared<LeftBattle>);
}

void Console::add(std::string_view input) { input_ += input; }

void Console::readStandardInput() {
  char buffer[4096];
  // A timeout of 0 only asks, so the frame does not block here. End of input and a failed read
  // both close the console.
  for (pollfd file{STDIN_FILENO, POLLIN, 0}; !isClosed_ && ::poll(&file, 1, 0) > 0;) {
    const auto count = ::read(STDIN_FILENO, buffer, sizeof buffer);
    if (count <= 0) return close();
    add({buffer, static_cast<size_t>(count)});
    if (input_.size() > longestLine) return;
  }
}

std::optional<int> Console::update() {
  isReady_ = enterLobby();
  // Before the lines, so that what the last reply changed is printed ahead of the next request.
  printChanges();
  // The last line may lack its end.
  if (isClosed_ && !input_.empty() && input_.back() != '\n') input_ += '\n';
  while (!isAwaiting()) {
    const size_t end = input_.find('\n');
    const auto line = std::string_view(input_).substr(0, end == std::string::npos ? 0 : end);
    if (end != std::string::npos && runForDevice(line)) {
      input_.erase(0, end + 1);
      continue;
    }
    const bool isAnswer = line == "yes" || line == "no";
    // An answer passes even without a lobby, because an open dialog may be what holds up the
    // login.
    if (!isReady_ && !(isAnswer && presenter_.haveDialog())) {
      // Nobody is there to say what should be done about it.
      if (!isClosed_ || !presenter_.haveDialog()) return {};
      print_("no lobby");
      return 1;
    }
    if (end == std::string::npos) {
      if (input_.size() > longestLine) {
        input_.clear();
        fail("this line is too long");
      }
      return isClosed_ ? std::optional(exitCode_) : std::nullopt;
    }
    // line is a view into input_, and the erase below would shift the text under it.
    const std::string copy(line);
    input_.erase(0, end + 1);
    run(copy);
  }
  return {};
}

// As soon as the login has brought all that the main screen would need. On a slow line the start-up is there first.
bool Console::enterLobby() {
  auto* states = FiniteStateMachine::instance();
  if (!states || !RoleManager::isLogined() || !LobbySession::instance().isAllInfomationFinish()) {
    hasEntered_ = false;
    return false;
  }
  if (states->currentId() == StateId::SplashState) states->enter(StateId::ExhibitionState);
  // Prints the greeting once for each login: the flag falls back to false when the checks above
  // fail.
  if (!std::exchange(hasEntered_, true)) {
    print_(fmt::format("lobby {} {}", PlayerAccount::player()->role_id, PlayerAccount::player()->nickname));
  }
  return states->currentId() == StateId::ExhibitionState;
}

bool Console::isAwaiting() {
  if (clockMilliseconds() < waitsUntil_) return true;
  // Reached only after the deadline. awaited_ is still set then if no reply came; after a reply or
  // a wait command it is empty.
  if (awaited_) print_(fmt::format("{} has no reply", GameDataManager::nameOf(*awaited_)));
  awaited_.reset();
  return false;
}

void Console::run(std::string_view line) {
  // For a blank line find_last_not_of gives npos, and npos + 1 wraps to 0, which leaves an empty
  // line.
  line = line.substr(0, line.find_last_not_of(" \t\r") + 1);
  const size_t space = line.find(' ');
  const auto command = line.substr(0, space);
  const auto rest = space == std::string_view::npos ? std::string_view() : line.substr(space + 1);
  if (command.empty() || command.front() == '#') return;
  if (command == "yes" || command == "no") {
    if (!presenter_.haveDialog()) return fail("there is no dialog");
    presenter_.answer(command == "yes");
  } else if (command == "wait") {
    waitsUntil_ = clockMilliseconds() + static_cast<int64_t>(parseNumber(rest).value_or(0));
  } else if (command == "help") {
    for (uint8_t kind = 0; kind < GameDataManager::KIND_COUNT; ++kind) {
      print_(std::string(GameDataManager::nameOf(static_cast<Kind>(kind))));
    }
  } else if (const auto kind = GameDataManager::kindOf(command); kind != GameDataManager::KIND_COUNT) {
    request(kind, rest);
  } else {
    fail(fmt::format("{} is no request; see help", command));
  }
}

// The services are there before the lobby is.
bool Console::runForDevice(std::string_view line) {
  line = line.substr(0, line.find_last_not_of(" \t\r") + 1);
  // Clamped because substr throws for a start beyond the end: "status" has size 6, so space is 6,
  // and space + 1 is held at 6, which gives empty parameters.
  const size_t space = std::min(line.find(' '), line.size());
  const auto reason = Loopbacks::run(line.substr(0, space), line.substr(std::min(space + 1, line.size())));
  // An empty reason means that the command ran, a text says why it failed, and no reason at all
  // leaves the line to the lobby.
  if (reason && !reason->empty()) fail(*reason);
  return reason.has_value();
}

void Console::request(Kind kind, std::string_view text) {
  auto parameters = parseParameters(text);
  uint32_t payType = 1;
  // The currency travels as an argument of its own, so it is taken out of the list: "3 pay=0"
  // leaves the list [3] and payType 0. An unreadable number keeps 1.
  std::erase_if(parameters, [&](const Value& parameter) {
    if (!parameter.string().starts_with("pay=")) return false;
    payType = toUint32(parseNumber(std::string_view(parameter.string()).substr(4)).value_or(payType));
    return true;
  });
  // Set before the request goes out, so that a reply that comes within the call still finds it.
  awaited_ = kind;
  waitsUntil_ = clockMilliseconds() + longestReply;
  GameDataManager::requestData(kind, true, {}, {}, std::move(parameters), payType);
}

void Console::printReply(Kind kind, bool hasSucceeded, const op::Reply& reply) {
  std::string line = fmt::format("{} {}", GameDataManager::nameOf(kind), hasSucceeded ? "succeeded" : "failed");
  if (!reply.text.empty()) line += " " + reply.text;
  if (reply.message) line += " " + describeMessage(*reply.message);
  print_(line);
  // Replies of other kinds are printed but do not end the wait. After the awaited one, 300
  // milliseconds replace what was left of the 10 seconds.
  if (awaited_ != kind) return;
  awaited_.reset();
  waitsUntil_ = clockMilliseconds() + settling;
}

void Console::printChanges() {
  for (size_t i = 0; i < std::size(watched); ++i) {
    const auto* message = watched[i].find();
    std::string now = message ? describeMessage(*message) : std::string();
    if (now == states_[i]) continue;
    // The JSON of a described message starts at its first space. A text that does not parse
    // becomes an empty Value, so a message that appears is printed whole.
    const auto parse = [](const std::string& text) {
      return parseJson(std::string_view(text).substr(std::min(text.size(), text.find(' ')))).value_or(Value());
    };
    printChange(watched[i].name, parse(states_[i]), parse(now));
    states_[i] = std::move(now);
  }
}

void Console::printChange(const std::string& path, const Value& before, const Value& after) {
  if (before == after) return;
  if (before.isObject() && after.isObject()) {
    // Descends until the two sides are no longer both objects or both lists: a field gold that
    // goes from 5 to 7 prints "player.gold: 5 -> 7".
    for (const auto& [name, value] : after.object()) printChange(path + "." + name, before[name], value);
  } else if (before.isList() && after.isList()) {
    for (size_t i = 0; i < std::max(before.size(), after.size()); ++i) {
      printChange(fmt::format("{}[{}]", path, i), before[i], after[i]);
    }
  } else {
    print_(fmt::format("{}: {} -> {}", path, writeJson(before), writeJson(after)));
  }
}

void Console::fail(const std::string& reason) {
  print_("error: " + reason);
  exitCode_ = 1;
}

}  // namespace karvo
