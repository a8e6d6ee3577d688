/*
 * Runs the player's stay in the lobby: login and first data, the app's way to the background and
 * back, and the restart after a lost connection. An error in the lobby connection shows a dialog
 * that leads through connectAgain to back2Root, or, around a stay in the background, only sets
 * needsBack2Root_. With a game manager present back2Root sets the same flag, and update then
 * carries out the restart in back2RootNew. The activity listeners keep isGameDeactived and the
 * time of the last activation, by which the error handlers and update decide, so update has to be
 * called regularly.
 */
#include "lobby/account/LobbySession.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Handle.h"
#include "base/NotifyCenter.h"
#include "base/Value.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameManager.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/DeviceNotices.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/account/SocialAccount.h"
#include "lobby/battles/Battles.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/Native.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/Terms.h"
#include "lobby/services/UmengExtensionContext.h"
#include "lobby/services/social/GameCenterIOS.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/SessionManager.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Shared.h"
#include "net/packet/Social.h"
#include "system/Clock.h"
#include "system/Network.h"
#include "system/Timers.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

// False means that the return to the root has just been carried out, so the caller must not go on
// with the state it had before.
bool LobbySession::update() {
  // In the background the flag just stays set, and the restart waits for the first update after
  // onGameActive. It is cleared before the restart, so one request leads to one restart.
  if (needsBack2Root_ && !isGameDeactived) {
    needsBack2Root_ = false;
    back2RootNew();
    return false;
  }
  // A result that comes before the login waits here, and it is emptied after the attempt so that
  // it goes out once.
  if (pingResult && RoleManager::isLogined()) {
    if (auto* sessions = SessionManager::instance()) sessions->gamehallSession()->sendMessage(*pingResult);
    pingResult = nullptr;
  }
  // The flag is set by onGameActive on Android, where onGameDeActive has muted the sounds. They
  // stay muted until the screen is unlocked.
  if (soundWaitsForUnlock_ && !SocialIOS::isScreenLocked()) {
    soundWaitsForUnlock_ = false;
    Presenter::instance().muteSounds(false);
  }
  return true;
}

// With a game manager the work is left to the next update, so the dialog or timer callback that
// calls this can finish first. Without one it happens right here.
void LobbySession::back2Root() {
  if (GameManager::instance()) {
    instance().needsBack2Root_ = true;
  } else {
    back2RootNew();
  }
}

void LobbySession::connectAgain() {
  constexpr int64_t pause = 1000;
  Presenter::instance().createWaiting();
  // The member holds the timer for the pause of one second, and a further call puts its own timer
  // in place of the old one.
  instance().nextTry_ = Timers::instance()->after(pause, [] {
    Presenter::instance().setWaitingPrepared();
    back2Root();
  });
}

void LobbySession::back2RootNew() {
  // A retry still held from connectAgain is dropped first, since this restart takes its place.
  instance().nextTry_.reset();
  Presenter::instance().stopAllSounds();
  // Requests are cleared before their connections close, and the login data goes after both, so
  // nothing of the old session is carried into the new start.
  GameDataManager::instance().cleanAllRequest();
  if (auto* sessions = SessionManager::instance()) {
    sessions->gamehallSession()->safeCloseConnection();
    sessions->gameplaySession()->safeCloseConnection();
  }
  onPlayerLogoff();
  RunState::instance().loadingStartTime = RunState::instance().tutorialStartTime = wallClockMilliseconds();
  RunState::instance().bPellocRandomName = false;
  // The new start may end this controller, so it comes last.
  if (auto* states = FiniteStateMachine::instance()) states->back2Root();
}

void LobbySession::onPlayerLogoff(const std::string&) { RoleManager::clean(); }

namespace {

// A page of the edition's store. Desktops have one of their own, so that its button leads somewhere.
std::string storeAddress(const std::string& key) {
  // The platform picks the setting: on Android "rate_address" is read as
  // "rate_address_googleplay", on a Korean iOS launch as "rate_address_kr". Desktops fall back to
  // the update server, or get an empty address in the edition checked below.
  const auto& config = configuration();
  if (config.isIOSDevice) return config.setting(config.isApplicationKoreaLaunch() ? key + "_kr" : key).text();
  if (!config.isAndroidDevice) {
    return config.isZOZevoduva ? std::string()
                               : config.setting(key + "_desktop").text("http://" + config._updateIp + "/");
  }
  std::string address = config.setting(key + "_googleplay").text();
  if (address.empty()) {
    address = key == "update_address" ? "https://play.google.com/store/apps/details?id=$BUNDLE_ID"
                                      : "http://" + config._updateIp + "/rate.asp?bundle=$BUNDLE_ID&ver=$VERSION";
  }
  // The placeholders are filled in configured addresses as well as in the fallbacks. The values
  // are encoded because they become part of an address.
  return replaceFirst(replaceFirst(address, "$BUNDLE_ID", urlEncode(GameCenterIOS::bundleID())), "$VERSION",
                      urlEncode(config.clientVersion));
}

}  // namespace

std::string LobbySession::update_address() const { return storeAddress("update_address"); }

std::string LobbySession::rate_address() const { return storeAddress("rate_address"); }

// True tells the caller that the question was put to the player. The flag is cleared with it, so
// one request for a rating shows one dialog.
bool LobbySession::showServerNotification() {
  if (!showRateStarLater || !(configuration().isIOSDevice || configuration().isAndroidDevice)) return false;
  showStarRateDialog();
  showRateStarLater = false;
  return true;
}

void LobbySession::showStarRateDialog() {
  const auto rate = [] {
    // Once the player comes back, the server is told.
    LobbySession::instance().rating_ = Native::addActivesListeners(
        [] {
          // Moved out of the member, the handle ends with this callback, so the listener answers
          // one return of the player and not the later ones.
          const Handle once = std::move(LobbySession::instance().rating_);
          auto* lobby = SessionManager::lobby();
          // Offline the mark stays, and the main screen reports later.
          if (!lobby || !lobby->isOnline() || LocalData::loadString(LocalData::RATE_INFO) != "1") return;
          // The mark is cleared before the report is sent, so another look at it does not report
          // the same visit twice.
          LocalData::saveString(LocalData::RATE_INFO, "0");
          SocialAccount::instance().startSocial(std::make_unique<op::AppraiseIOS>(lobby));
        },
        {});
    // Set before the store opens, because the listener above reports only when it finds this mark.
    LocalData::saveString(LocalData::RATE_INFO, "1");
    Presenter::instance().openAddress(LobbySession::instance().rate_address());
  };
  Presenter::instance().createDialog(
      {.content = "AVATAR_RATE_CONTENT",
       .mode = DialogModes::ENJOY_MODE,
       .title = "AVATAR_RATE_TITLE",
       .message = LTString("AVATAR_RATE_CONTENT") + "\n" + LTString("AVATAR_RATE_REWARDS"),
       .style = 1,
       .yes = rate});
}

void LobbySession::login() {
  // The counter starts again before onLogin, whose requests and replies add to it.
  informationCount_ = 0;
  if (RoleManager::isLogined()) {
    onLogin();
    return;
  }
  GameDataManager::requestData(
      GameDataManager::LOGIN_TYPE, true, [](const op::Reply&) { LobbySession::instance().onLogin(); }, {}, {}, 1,
      SessionManager::lobby());
}

void LobbySession::onLogin() {
  GameStepManager::instance().joinFirstBattle();
  getPlayerInformation();
  ChatTimes::instance().readLastViews();
}

void LobbySession::getPlayerInformation() {
  // The callback captures nothing and looks up the session when a reply comes, so copies of it may
  // outlive this method.
  const auto count = [](const op::Reply&) { ++LobbySession::instance().informationCount_; };
  // A request with nothing missing counts at once, so informationCount_ moves on the same way
  // whether the data was there or had to be fetched.
  const auto request = [&](bool isMissing, GameDataManager::Kind kind, Value::List paras = {},
                           op::Callback failed = {}) {
    if (isMissing) {
      GameDataManager::requestData(kind, true, count, std::move(failed), std::move(paras));
    } else {
      count({});
    }
  };
  // The season's header alone: no rows of players or clans.
  const Value::List header{true, 1, 0, 1, 0, 0};

  const bool needsAttributes = !PlayerAccount::player() || !GameStepManager::isAvatarTutorialFirstBattleComplete();
  request(needsAttributes, GameDataManager::ATTRIBUTE_TYPE);
  const auto& roles = RoleManager::instance();
  if (needsAttributes && !roles.localGameCenterID.empty()) {
    GameDataManager::requestData(GameDataManager::GC_CHECK_TYPE, true, {}, {}, {roles.localGameCenterID});
  }
  SocialIOS::checkBonus();
  request(!haveOfflineMessages, GameDataManager::OFFLINE_MESSAGE_TYPE);
  // The only one that can be refused, and nobody has to stay outside for a calendar.
  request(SignIn::instance().dayCount == NOT_SET, GameDataManager::DAY_MONTH_CKECK_TYPE, {},
          [count](const op::Reply& refusal) {
            SignIn::instance().askLater();
            count(refusal);
          });
  request(!Rankings::instance().toplist, GameDataManager::TOP_LIST, header);
  TechManager::instance().requestDynamicTechInfo();
  // It joins the one above where that was needed, and its reply then counts twice.
  request(true, GameDataManager::TOP_LIST, header);
  request(true, GameDataManager::ENERGY_REQUEST_TYPE);
}

// Tests the data itself, not informationCount_, which also rises for a refused calendar.
bool LobbySession::haveGetAllInformation() const {
  return PlayerAccount::player() && haveOfflineMessages && SignIn::instance().dayCount != NOT_SET &&
         Rankings::instance().toplist && Energy::instance().energyPrice;
}

namespace {
constexpr int64_t justBack = 3000;  // milliseconds after an activation
}

// The handles in hooks_ keep the subscriptions. Several of the callbacks hold this object's
// pointer, so they must not outlive it.
void LobbySession::addEventListener() {
  if (auto* events = NotifyCenter::instance()) {
    hooks_.push_back(events->gameQuit.add([] { Battles::instance().onGameQuit(); }));
    hooks_.push_back(events->gameOver.add([] { Battles::instance().onGameOver(); }));
    hooks_.push_back(events->battleAlreadyOver.add([] { Battles::instance().onBattleAlreadyOver(); }));
    hooks_.push_back(events->dateException.add([this](const std::string& text) { onDateException(text); }));
  }
  if (auto* sessions = SessionManager::instance()) {
    hooks_.push_back(sessions->gamehallNetError.add([this](const std::string& key) { onGamehallNetError(key); }));
    hooks_.push_back(sessions->gameplayNetError.add([this](const std::string& key) { onGameplayNetError(key); }));
  }
  if (Native::isNativeSupported()) {
    hooks_.push_back(Native::addActivesListeners([this] { onGameActive(); }, [this] { onGameDeActive(); }));
  }
}

// True for less than 3,000 ms after an activation: an error 2,000 ms later counts as one from the
// time in the background, at exactly 3,000 ms it no longer does. The flag comes from a
// deactivation that found the lobby session available.
bool LobbySession::isJustBack() const {
  return isGameJustBackFromDeActive && wallClockMilliseconds() - RunState::instance().last_active_time < justBack;
}

void LobbySession::onGamehallNetError(const std::string& key) {
  GameDataManager::instance().cleanAllRequest();
  // Without the lobby a battle cannot go on either, so its connection is closed too.
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->safeCloseConnection();
  Presenter::instance().stopAllSounds();
  SocialIOS::onLobbyLost();
  if (isGameDeactived || isJustBack()) {
    // No dialog here: a connection that broke around a stay in the background is renewed by update
    // as soon as the app is active.
    needsBack2Root_ = true;
  } else {
    Presenter::instance().createTopDialog(key, [] { connectAgain(); });
  }
}

void LobbySession::onGameplayNetError(const std::string& key) {
  Presenter::instance().stopAllSounds();
  if (isJustBack()) {
    needsBack2Root_ = true;
  } else {
    onGameloadNetError(key);
  }
}

void LobbySession::onGameloadNetError(const std::string& text) {
  Presenter::instance().createTopDialog(text, [] { LobbySession::instance().confirmBattleError(); });
}

void LobbySession::confirmBattleError() {
  auto* states = FiniteStateMachine::instance();
  // A running battle is ended through its own signal and does not go back to the root from here.
  // In other states the loading picture is prepared first and back2Root follows when it is ready.
  if (states && states->currentId() == StateId::GameplayState) {
    Battles::instance().signalEnd.execute(true, true);
    return;
  }
  Presenter::instance().preloadBattleLoading();
  Presenter::instance().createWaitingResource([] { back2Root(); });
}

void LobbySession::onDateException(const std::string& text) {
  // Both connections are closed before the dialog appears, so no further data arrives while the
  // player reads it. Confirming goes through connectAgain.
  if (auto* sessions = SessionManager::instance()) {
    sessions->gamehallSession()->safeCloseConnection();
    sessions->gameplaySession()->safeCloseConnection();
  }
  Presenter::instance().createTopDialog(
      text.empty() ? "An error occurred while receiving data. Please click OK to reconnect!" : text,
      [] { connectAgain(); });
}

void LobbySession::onGameDeActive() {
  PlatformIOS::pushPauseData(1);
  PlatformIOS::hideFloatView();
  auto* sessions = SessionManager::instance();
  // The pointer is null unless the session is available, which decides both the flag for
  // isJustBack and the ping.
  auto* lobby = sessions && sessions->gamehallSession()->isAvailable() ? sessions->gamehallSession() : nullptr;
  if (lobby) isGameJustBackFromDeActive = true;
  isGameDeactived = true;
  if (configuration().isAndroidDevice) {
    // A wait left over from the last activation is cancelled, otherwise update could turn the
    // sounds on again in the background.
    soundWaitsForUnlock_ = false;
    Presenter::instance().muteSounds(true);
    if (lobby) lobby->sendMessage(XMO_Ping());
  }
  // The notices are replaced only when the player's data is complete; before that the ones already
  // planned stay as they are.
  if (!haveGetAllInformation()) return;
  LocalNotification::removeAllNotices();
  scheduleNotices();
}

void LobbySession::onGameActive() {
  PlatformIOS::pushPauseData(0);
  // isJustBack measures from this moment, so it is set before update can see the app as active
  // again.
  RunState::instance().last_active_time = wallClockMilliseconds();
  // The first activation, with no deactivation before it, leaves notices and sound alone.
  if (isGameDeactived) {
    LocalNotification::removeAllNotices();
    // The sound comes back once the screen is unlocked.
    soundWaitsForUnlock_ = configuration().isAndroidDevice;
  }
  if (configuration().isAndroidDevice && configuration().PACKAGE_PLATFORM == 0 && Terms::isSupported()) {
    Terms::onResume();
  }
  RoleManager::instance().reCheckAccountState();
  // From here on update may carry out a restart that was put off in the background.
  isGameDeactived = false;
  PlatformIOS::showFloatView();
}

void LobbySession::OutGame() {
  if (!configuration().isAndroidDevice) return;
  // A platform with its own question about quitting is left to ask it, and the game's dialog is
  // not shown.
  if (PlatformIOS::haveQuitUI()) {
    PlatformIOS::quit();
    return;
  }
  Presenter::instance().createDialog(
      {.content = "EXIT_GAME", .mode = DialogModes::DIALOG_NO_MODE, .style = 1, .yes = [] {
         UmengExtensionContext::getInstance().onPause();
         SocialIOS::pause();
         PlatformIOS::quit();
         Presenter::instance().exitGame();
       }});
}

void LobbySession::updateGameInAppStore() { GameDataManager::instance().updateTheGame(); }

}  // namespace karvo
