/*
 * Speaks to the device's game service, Google Play games or Game Center, through one GameServices
 * object that is made on first use and kept by the application. Calls go out by function name and
 * some give a Value at once, while sign-in, achievements and scores end later, when the service
 * sends a status code to onStatus. A score refresh first asks the lobby server for the player's
 * statistics, turns them into a queue and reports its entries one at a time. The public functions
 * below only reach for that object, so the first of them to be called also starts the service.
 */
#include "lobby/services/social/GameCenterIOS.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <utility>

#include "base/Configuration.h"
#include "engine/resource/LocalData.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/services/AppflyerExtension.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "net/NetHooks.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/web/Page.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Json.h"

namespace karvo {

namespace {

constexpr char GOOGLE_PLAY[] = "com.zarn.AirGooglePlayGamesService";

// The position is the board's number: queueScores lists its values in this same order, and boardID
// looks names up by it. A board that is added or moved here has to change there too.
constexpr const char* boardNames[] = {
    "leaderboard_rank_level",   "leaderboard_total_kills",  "leaderboard_assist_kills",      "leaderboard_head_kills",
    "leaderboard_accuracy_avg", "leaderboard_total_driven", "leaderboard_corps_contribution"};

// The role that plays; 0 for none.
uint32_t ownRole() {
  const auto& hooks = NetHooks::instance();
  return hooks.currentRoleID ? hooks.currentRoleID() : 0;
}

struct LeaderboardScore {
  std::string leaderboardName;
  int32_t leaderboardValue = 0;
};

// Both systems' services speak alike; Game Center also loads achievements and knows the vendor's id.
class GameServices {
 public:
  void start();

  // A call without an answer becomes an empty Value, so callers test the type of what they get and
  // not whether something came.
  Value ask(const char* function) const { return service.call(function).value_or(Value()); }
  Value player() const {
    const auto answer = ask("getActivePlayerName");
    // Some answer with the text of it.
    return answer.isText() ? parseJson(answer.string()).value_or(Value()) : answer;
  }
  void signIn();
  void refreshScores(uint32_t exploits);

  Service service;
  std::string bundleID;
  bool isAndroid = false;

 private:
  void onStatus(const std::string& code, const std::string& level);
  void onSignedIn();
  void onRefused();
  void queueScores(const XMO_State_Data& data);
  void submitScore();
  void endScore();
  std::string boardID(size_t board) const;

  Handle events_;
  // True from signIn() until its answer. Sign-in codes that arrive while it is false, as after a
  // start at launch, change nothing.
  bool isSigningIn_ = false;
  bool isLoadingAchievements_ = false;
  // The statistics being asked for; a newer refresh replaces an older one that still waits.
  std::unique_ptr<op::StateData> request_;
  uint32_t exploits_ = 0;
  std::deque<LeaderboardScore> scores_;  // the first one is on its way
  uint32_t submission_ = 0;              // counts what was begun or ended
};

GameServices& services() {
  if (auto* known = Application::find<GameServices>()) return *known;
  // What the services answer at once finds them in their place.
  auto& made = Application::current()->create<GameServices>();
  made.start();
  return made;
}

void GameServices::start() {
  // The configuration is made from these answers, so it is not there yet.
  const auto* device = Device::instance();
  // Without a device the text is empty, matches neither system and takes the way of a desktop: no
  // service is opened and no status is listened to.
  const std::string maker = device ? device->profile().manufacturer : std::string();
  isAndroid = maker.find("Android") != std::string::npos;
  if (!isAndroid && maker.find("iOS") == std::string::npos) {
    if (callPage("isZOZevoduva").value_or(Value()).truth()) bundleID = ZOZevoduva{}.APP_ID;
    return;
  }
  service = Service(isAndroid ? GOOGLE_PLAY : serviceNames().gameCenter);
  if (!service) return;
  // Listening begins before startAtLaunch, so that codes sent during the calls below are heard.
  events_ = service.listen([this](const std::string& code, const std::string& level) { onStatus(code, level); });
  if (isAndroid) {
    appflyerExtension::getInstance().appflyerInit("imei", "adnroidid", serviceNames().appsFlyerKey);
    // The flag is true only if onSignedIn stored "true" and no logOut has stored "false" since.
    service.call("startAtLaunch", {LocalData::loadString(LocalData::GOOGLE_PLAY_AUTO_LOGIN) == "true"});
  } else {
    service.call("startAtLaunch");
  }
  bundleID = ask("getAppName").string();
  // From here on the entry holds "0" for no refusal, or the time of the last one in milliseconds,
  // as onRefused writes it.
  if (LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL) == "NaN") {
    LocalData::saveString(LocalData::LAST_GAMECENTER_CANCEL, "0");
  }
}

// The code is compared before the flag is touched, so an unrelated code leaves a waiting operation
// alone. std::exchange clears the flag before the handler runs: a repeated code is ignored, and a
// sign-in that a handler begins keeps its own flag.
void GameServices::onStatus(const std::string& code, const std::string& level) {
  if (code == "ON_SIGN_IN_SUCCESS" && std::exchange(isSigningIn_, false)) {
    onSignedIn();
  } else if (code == "ON_SIGN_IN_FAIL" && std::exchange(isSigningIn_, false)) {
    onRefused();
  } else if (code == "ON_SUBMIT_SCORE_SUCCESS" || code == "ON_SUBMIT_SCORE_FAILED") {
    endScore();
  } else if (code == "ON_LOAD_ACHIEVEMENTS_SUCCESS" && std::exchange(isLoadingAchievements_, false)) {
    // Anything but a list leaves the achievements from before in place.
    if (auto list = parseJson(level); list && list->isList()) {
      GameCenterIOS::state().gameCenterAchivevment = std::move(*list);
    }
  } else if (code == "ON_LOAD_ACHIEVEMENTS_FAILED") {
    isLoadingAchievements_ = false;
  }
}

void GameServices::signIn() {
  // Set before the call, because the service may answer within it. If the call is not taken no
  // answer will follow, and the flag goes down again.
  isSigningIn_ = true;
  if (!service.call("signIn")) isSigningIn_ = false;
}

void GameServices::onSignedIn() {
  LocalData::saveString(LocalData::LAST_GAMECENTER_CANCEL, "0");
  const auto name = GameCenterIOS::getLocalPlayerNickname();
  const auto id = GameCenterIOS::getLocalPlayerID();
  if (isAndroid) {
    LocalData::saveString(LocalData::GOOGLE_PLAY_AUTO_LOGIN, "true");
    LocalData::saveString(LocalData::GOOGLE_PLAY_NICKNAME, name);
  } else {
    // Raised ahead of the call for the same reason as in signIn().
    isLoadingAchievements_ = true;
    if (!service.call("loadAchievements")) isLoadingAchievements_ = false;
  }
  // Comes last, so whoever listens finds the stored entries already up to date.
  GameCenterIOS::events().signedIn.execute(id, name);
}

void GameServices::onRefused() {
  LocalData::saveString(LocalData::LAST_GAMECENTER_CANCEL, std::to_string(wallClockMilliseconds()));
  GameCenterIOS::events().refused.execute();
}

void GameServices::refreshScores(uint32_t exploits) {
  // Kept beside the request, since the statistics lack this number; queueScores reads it when the
  // reply arrives.
  exploits_ = exploits;
  if (!SessionManager::isLobbyOnline()) return;
  const auto drop = [this](const op::Reply&) { request_.reset(); };
  request_ = std::make_unique<op::StateData>(
      SessionManager::lobby(),
      [this](const op::Reply& reply) {
        const auto data = reply.as<XMO_State_Data>();
        request_.reset();
        // Somebody else's, whom the player looks at meanwhile, are no scores of his.
        if (data && data->role_id == ownRole()) queueScores(*data);
      },
      drop, true);
  // Sent only once request_ holds the operation, so that a callback running within this call
  // resets the right one.
  request_->requestStateData(ownRole(), false);
}

void GameServices::queueScores(const XMO_State_Data& data) {
  // Guards the division by zero. Accuracy is in whole percent, rounded down: 45 of 120 gives 4500
  // / 120 = 37. The product is made in 64 bits, because 50,000,000 times 100 no longer fits into
  // 32.
  const bool hasHits = data.hit_percent > 0 && data.fire_count > 0;
  const uint64_t accuracy = hasHits ? uint64_t{data.score_count} * 100 / data.fire_count : 0;
  const uint32_t values[] = {exploits_,
                             data.total_killed,
                             data.help_killed,
                             data.one_shot_killed,
                             static_cast<uint32_t>(accuracy),
                             data.run_distance,
                             data.total_army_exploit};
  // If something was queued already, its first entry is on its way and its end will reach the new
  // ones. Submitting here as well would report that entry twice.
  const bool wasEmpty = scores_.empty();
  for (size_t board = 0; board < std::size(values); ++board) {
    // Zeros are not reported; the others keep their board's number, because it is taken from the
    // position and not from the queue.
    if (values[board] > 0) scores_.push_back({boardID(board), static_cast<int32_t>(values[board])});
  }
  if (wasEmpty) submitScore();
}

// Sends the first entry and leaves it in the queue until endScore. An entry that the service does
// not take is dropped and the next one is tried. The number tells whether an answer came within
// the call: begun as 5, endScore makes it 6 and the next submission 7, so this loop sees 7 instead
// of 5 and leaves the queue to the inner one.
void GameServices::submitScore() {
  while (!scores_.empty()) {
    const uint32_t number = ++submission_;
    // A copy, since endScore may remove the entry while the call still runs.
    const LeaderboardScore score = scores_.front();
    const bool isSent = service.call("reportScore", {score.leaderboardName, score.leaderboardValue}).has_value();
    // It may have ended within the call, and then the next one is on its way already.
    if (isSent || submission_ != number) return;
    scores_.pop_front();
  }
}

// Success and failure end a score alike, so one that failed is not sent again until another
// refresh queues it. A code that comes with nothing queued is ignored.
void GameServices::endScore() {
  if (scores_.empty()) return;
  ++submission_;
  scores_.pop_front();
  submitScore();
}

std::string GameServices::boardID(size_t board) const {
  const auto& names = serviceNames();
  const auto& config = configuration();
  if (isAndroid && (bundleID == names.googlePlayEdition || bundleID == config.vuzBundleID)) {
    return names.googlePlayBoards[board];
  }
  // Reached on iOS and by Android editions other than the two above. The prefix goes before the
  // name, so board 1 ends in "leaderboard_total_kills".
  const bool isKorean = std::ranges::find(config.koreaBundleIDs, bundleID) != std::end(config.koreaBundleIDs);
  return (isKorean ? names.koreaBoardPrefix : names.boardPrefix) + boardNames[board];
}

}  // namespace

bool GameCenterIOS::isSupport() { return static_cast<bool>(services().service); }
std::string GameCenterIOS::bundleID() { return services().bundleID; }

void GameCenterIOS::authenticateLocalPlayer() { services().signIn(); }

bool GameCenterIOS::isLogin() {
  const auto& games = services();
  if (!games.service || !games.player().isObject() || !games.ask("isLogin").truth()) return false;
  // Being signed in cancels an earlier refusal. The entry is written only when it differs, as this
  // may be asked often.
  if (LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL) != "0") {
    LocalData::saveString(LocalData::LAST_GAMECENTER_CANCEL, "0");
  }
  return true;
}

std::string GameCenterIOS::getLocalPlayerID() { return services().player()["ID"].text(); }
std::string GameCenterIOS::getLocalPlayerNickname() { return services().player()["name"].text(); }

void GameCenterIOS::logOut() {
  const auto& games = services();
  // Elsewhere nothing is stored and signedOut is not sent.
  if (!games.service || !games.isAndroid) return;
  games.service.call("signOut");
  LocalData::saveString(LocalData::GOOGLE_PLAY_AUTO_LOGIN, "false");
  events().signedOut.execute();
}

void GameCenterIOS::refreshScores(uint32_t exploits) { services().refreshScores(exploits); }

void GameCenterIOS::reportAchievement(const std::string& id, double percent) {
  services().service.call("reportAchievemnt", {id, percent});
}
void GameCenterIOS::showStandardAchievements() { services().service.call("showStandardAchievements"); }
void GameCenterIOS::showLeaderboard() { services().service.call("showStandardLeaderboard", {""}); }

std::string GameCenterIOS::buildModel() { return services().ask("getBuildModel").string(); }
std::string GameCenterIOS::getVersionName() { return services().ask("versionName").string(); }

int GameCenterIOS::getCPUNumber() {
  const auto count = services().ask("getCPUNumber");
  // Limited before it is narrowed to int: 5000 becomes 1024. An answer that is no number counts as
  // one processor.
  return count.isNumber() ? static_cast<int>(std::clamp<int64_t>(count.integer(), 0, 1024)) : 1;
}

std::string GameCenterIOS::getMacAddress() { return services().ask("getMacAddress").string(); }
std::string GameCenterIOS::getAccountNumber() { return services().ask("getDeviceID").string(); }
std::string GameCenterIOS::getUUID4Vendor() {
  const auto& games = services();
  return games.isAndroid ? std::string() : games.ask("getUUID4Vendor").string();
}

std::string GameCenterIOS::currentReachabilityStatus() {
  const auto& games = services();
  // Empty text means that there is nobody to ask, unlike "NotReachable", which stands for any
  // answer other than 1 or 2.
  if (!games.service) return {};
  const auto network = games.ask("getNetWorkType");
  if (network.isNumber() && network.number() == 2) return "ReachableViaWiFi";
  return network.isNumber() && network.number() == 1 ? "ReachableViaWWAN" : "NotReachable";
}

void GameCenterIOS::showMessageBox(const std::string& title, const std::string& message, const std::string& button) {
  services().service.call("showMessageBox", {title, message, button});
}

void GameCenterIOS::appsFlyerLogin(const std::string& userId) {
  const auto& games = services();
  // services() has run start() by now, so on Android appflyerInit came before this login.
  if (games.service && games.isAndroid) appflyerExtension::getInstance().appflyerLogin(userId);
}

}  // namespace karvo
