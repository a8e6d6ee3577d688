/*
 * Handles lost connections, bad data and the app's moves out of and into the foreground.
 * addEventListener connects the signals of the notify centre, the sessions and the device to the
 * handlers here. Most errors end in a dialog whose confirmation leads back to the root, or ends
 * the battle if one is on. An error that falls around a stay in the background only sets
 * needsBack2Root_ instead. For this the handlers share isGameDeactived, isGameJustBackFromDeActive
 * and the time of the last activation.
 */
#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleHooks.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/Native.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/SocialIOS.h"
#include "lobby/services/Terms.h"
#include "net/SessionManager.h"
#include "net/packet/Shared.h"
#include "system/Clock.h"

namespace karvo {

namespace {
constexpr int64_t justBack = 3000;  // milliseconds after an activation
}

// Call it once, since a second call would register the handlers again. They capture this, and
// their handles are collected in hooks_. A service that does not exist is passed over without an
// error.
void GameManager::addEventListener() {
  if (auto* events = NotifyCenter::instance()) {
    hooks_.push_back(events->gameQuit.add([this] { onGameQuit(); }));
    hooks_.push_back(events->gameOver.add([this] { onGameOver(); }));
    hooks_.push_back(events->battleAlreadyOver.add([this] { onBattleAlreadyOver(); }));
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

// Needs both the flag, which onGameDeActive sets only while the lobby session is available, and a
// recent activation. After an activation at 10000, an error at 12500 is still just back, one at
// 13000 is not.
bool GameManager::isJustBack() const {
  return isGameJustBackFromDeActive && wallClockMilliseconds() - run().last_active_time < justBack;
}

// The lobby's loss takes the battle connection down too, and pending requests are dropped first.
// In the background or just after it no dialog is opened; the return to the root is left to
// needsBack2Root_.
void GameManager::onGamehallNetError(const std::string& key) {
  GameDataManager::instance().cleanAllRequest();
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->safeCloseConnection();
  Presenter::instance().stopAllSounds();
  SocialIOS::syncServerFinish(false);
  if (isGameDeactived || isJustBack()) {
    needsBack2Root_ = true;
  } else {
    Presenter::instance().createTopDialog(key, [] { back2Root(); });
  }
}

void GameManager::onGameplayNetError(const std::string& key) {
  Presenter::instance().stopAllSounds();
  if (isJustBack()) {
    needsBack2Root_ = true;
  } else {
    onGameloadNetError(key);
  }
}

void GameManager::onGameloadNetError(const std::string& text) {
  // The callback captures nothing and looks the manager up when the player confirms, as it may be
  // gone by then.
  Presenter::instance().createTopDialog(text, [] {
    if (auto* game = instance()) game->confirmBattleError();
  });
}

void GameManager::confirmBattleError() {
  auto* states = StateController::instance();
  // In a battle the battle's own hook does the ending, and the way through the loading screen to
  // the root is not taken.
  if (states && states->currentId() == StateId::GameplayState) {
    if (const auto& end = BattleHooks::instance().endBattle) end(true, true);
    return;
  }
  Presenter::instance().preloadBattleLoading();
  Presenter::instance().createWaitingResource([] { back2Root(); });
}

// Both connections are closed before the dialog opens, and unlike the network errors this one is
// shown even just after a return.
void GameManager::onDateException(const std::string& text) {
  if (auto* sessions = SessionManager::instance()) {
    sessions->gamehallSession()->safeCloseConnection();
    sessions->gameplaySession()->safeCloseConnection();
  }
  Presenter::instance().createTopDialog(
      text.empty() ? "An error occurred while receiving data. Please click OK to reconnect!" : text,
      [] { back2Root(); });
}

void GameManager::onGameDeActive() {
  PlatformIOS::pushPauseData(1);
  PlatformIOS::hideFloatView();
  auto* sessions = SessionManager::instance();
  auto* lobby = sessions && sessions->gamehallSession()->isAvailable() ? sessions->gamehallSession() : nullptr;
  if (lobby) isGameJustBackFromDeActive = true;
  isGameDeactived = true;
  if (configuration().isAndroidDevice) {
    soundWaitsForUnlock_ = false;
    Presenter::instance().muteSounds(true);
    if (lobby) lobby->sendMessage(XMO_Ping());
  }
  // Without the full player data the old notices stay and no new ones are planned. Otherwise the
  // old ones go first, so that repeated pauses do not pile them up.
  if (!haveGetAllInformation()) return;
  LocalNotification::removeAllNotices();
  scheduleNotices();
}

void GameManager::onGameActive() {
  PlatformIOS::pushPauseData(0);
  run().last_active_time = wallClockMilliseconds();
  // An activation that follows no deactivation leaves notices and sound alone. The flag is cleared
  // only further down, after this test has read it.
  if (isGameDeactived) {
    LocalNotification::removeAllNotices();
    // The sound comes back once the screen is unlocked.
    soundWaitsForUnlock_ = configuration().isAndroidDevice;
  }
  if (configuration().isAndroidDevice && configuration().PACKAGE_PLATFORM == 0 && Terms::isSupported()) {
    Terms::onResume();
  }
  if (auto* roles = RoleManager::instance()) roles->reCheckAccountState();
  isGameDeactived = false;
  PlatformIOS::showFloatView();
}

void GameManager::OutGame() {
  if (!configuration().isAndroidDevice) return;
  // A platform with a quit screen of its own replaces the game's dialog, so the player is asked
  // only once.
  if (PlatformIOS::haveQuitUI()) {
    PlatformIOS::quit();
    return;
  }
  Presenter::instance().createDialog({.content = "EXIT_GAME", .mode = 3, .style = 1, .yes = [] {
                                        PlatformIOS::quit();
                                        Presenter::instance().exitGame();
                                      }});
}

}  // namespace karvo
