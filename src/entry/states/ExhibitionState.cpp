/*
 * Runs the lobby from the moment the loader hands over its world and first screen until the next
 * state takes over. Entering puts the lobby UI on the window, resumes or starts the package
 * downloads and opens the chosen screen. Each update then ticks the notifications and the
 * showroom. Leaving undoes this in order: downloads pause, the UI goes, then the world, and only
 * then are the cached files released.
 */
#include "entry/states/ExhibitionState.h"

#include "base/Configuration.h"
#include "engine/packages/PackageController.h"
#include "engine/sound/SoundController.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/PlatformIOS.h"
#include "net/packet/Player.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "system/Device.h"
#include "ui/UIWindow.h"
#include "world/showroom/ExhibitionWorld.h"

namespace karvo {

namespace {

// Goes on where leaving the lobby stopped it, or starts it once a run.
void download(PackageController& packages, bool& wasStarted) {
  // A paused download goes on. Otherwise the flag lets only the first call through, which stops
  // whatever ran and starts afresh; later calls do nothing until a pause.
  if (packages.getCurrentStatus() == packages::STATE::PAUSED) {
    packages.Continue();
  } else if (!std::exchange(wasStarted, true)) {
    packages.stop();
    packages.start();
  }
}

}  // namespace

void ExhibitionState::init(const std::any& arguments) {
  // The pointer form of any_cast gives null for another type instead of throwing, so the world and
  // the screen then keep the values they had.
  const auto* given = std::any_cast<LobbyArguments>(&arguments);
  if (!given) return;
  world_ = given->world;
  screen_ = given->screen;
}

void ExhibitionState::enterStateHandler(StateId, StateId) {
  auto* lobby = ExhibitionUIBase::instance();
  UIWindow::instance()->addChild(lobby->shared_from_this());
  GamePlayLoadingUIBase::unloadResource();

  const auto& config = configuration();
  const auto* player = PlayerAccount::player();
  if (config.isMobileDevice && player) {
    // Only the maps wait for the player's level; the tanks are downloaded at any level.
    if (player->level >= config.ENALBE_DOWNLOAD_LEVEL) download(ControllerMaps(), Battles::instance().isMapDownloaded);
    download(ControllerTanks(), Battles::instance().isTankDownloaded);
  }

  enterScreen();
  RoleManager::instance().isLoadingCompleted = true;
  RoleManager::instance().checkAccountState();
  if (auto* sounds = SoundController::instance()) {
    sounds->playing_end_battle_music() ? sounds->end_battle_next_music("main_bgm") : sounds->play("main_bgm");
  }
  if (config.PACKAGE_PLATFORM != 0) {
    PlatformIOS::doAddictionQuery(RunState::instance()._360AccountID, RunState::instance()._360AccessToken);
  }
}

void ExhibitionState::enterScreen() {
  auto* lobby = ExhibitionUIBase::instance();
  switch (screen_) {
    case Screen::Main:
      return lobby->enterMainUI();
    case Screen::Bottom: {
      // The back list gets its entry before the screen opens. The main screen above makes none.
      lobby->pushBackListByJumpUI(ExhibitionUIBase::BOTTOM_UI_STR);
      lobby->enterBottomUI();
      auto& steps = GameStepManager::instance();
      if (steps.currentRookieStepName() == GAMESTEP::UPGRADE_ENTER) steps.enterNowRookieGameStep();
      return;
    }
    case Screen::GameResult:
      BattleResults::instance().gameResultShowed = false;
      // Battles are counted here, when their result screen is chosen, not when they end.
      ++Battles::instance().battle_count;
      lobby->pushBackListByJumpUI(ExhibitionUIBase::GAMERESULTFRAME_UI_STR);
      return lobby->enterGameResultFrameUI();
    case Screen::Garage:
      lobby->pushBackListByJumpUI(ExhibitionUIBase::GARAGE_UI_STR);
      return lobby->enterGarageUI();
    default:
      return;
  }
}

// The trim happens once: framesToTrim_ falls by one an update, trims as it reaches 0 and stays
// there. A start of 3 would trim in the third update.
void ExhibitionState::update(double seconds) {
  // The loader did so too, but a software renderer keeps a battle's textures until it has drawn the lobby: 60 MB.
  if (framesToTrim_ > 0 && --framesToTrim_ == 0) trimMemory();
  if (auto* queue = NotificationManager::instance()) {
    const auto* lobby = ExhibitionUIBase::instance();
    // A browser keeps this value whatever screen is open. Elsewhere the bottom UI lowers the bar
    // and the result screen raises it.
    auto lowest = Notification::PRIORITY_HIGH;
    if (!configuration().isWebBrowser) {
      if (BottomUIBase::instance()) {
        lowest = Notification::PRIORITY_LOW;
      } else if (lobby && lobby->isShown(ExhibitionUIBase::GAMERESULTFRAME_UI_STR)) {
        lowest = Notification::PRIORITY_VERY_HIGH;
      }
    }
    queue->update(seconds, lowest);
  }
  if (world_) world_->update(seconds);
}

void ExhibitionState::leaveStateHandler() {
  ControllerMaps().pause();
  ControllerTanks().pause();
  // GameplayLoaderState takes a result that is present as the sign that its battle has ended, so
  // an old one left here would cut the next loading short.
  BattleResults::instance().gameResultInfo = nullptr;
  BattleResults::instance().needHandleGameResult = false;
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->dispose();
  if (world_) {
    world_->removeFromScene();
    world_->dispose();
    world_ = nullptr;
  }
  releaseResources();
  SceneState::leaveStateHandler();
}

}  // namespace karvo
