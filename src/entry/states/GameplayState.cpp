/*
 * Plays the battle whose world the loader prepared. Entering hooks the network errors and the end
 * signals to that world, then shows it with its HUD. Update runs input and game ticks, and
 * updateDisplay draws between them. A tick can leave this state and so empty world_, which is why
 * update tests it again after each part. Leaving drops the hooks, then the world, then the cached
 * files.
 */
#include "entry/states/GameplayState.h"

#include "base/Application.h"
#include "base/EngineSettings.h"
#include "base/NotifyCenter.h"
#include "engine/particles/EffectAtlases.h"
#include "engine/sound/SoundController.h"
#include "entry/states/StateController.h"
#include "lobby/battles/Battles.h"
#include "net/SessionManager.h"
#include "net/ZQNetworkMonitor.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "ui/UIWindow.h"
#include "world/battle/BattleHud.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/GameplayWorld.h"
#include "world/effects/EntityDisplayManager.h"

namespace karvo {

void GameplayState::init(const std::any& arguments) {
  if (const auto* given = std::any_cast<std::shared_ptr<GameplayWorld>>(&arguments)) world_ = *given;
}

void GameplayState::enterStateHandler(StateId, StateId) {
  GamePlayLoadingUIBase::unloadResource();
  auto* sessions = SessionManager::instance();
  for (auto* error : {&sessions->gamehallNetError, &sessions->gameplayNetError}) {
    // One error on either connection is enough, and nothing sets the flag back: input, ticks and
    // drawing stop, while the tutorial goes on.
    hooks_.push_back(error->add([this](const std::string&) { isNetError_ = true; }));
  }
  hooks_.push_back(Battles::instance().signalFinish.add([this] { world_->isFinishGame = true; }));
  hooks_.push_back(Battles::instance().signalEnd.add(
      [this](bool isUnlinked, bool isNetworkError) { world_->finishGame(isUnlinked, isNetworkError); }));

  NotifyCenter::instance()->notifyGameTime(world_->frameSync.gameLeftTime());
  if (const auto hud = world_->hud().view()) UIWindow::instance()->addChild(hud);
  world_->addToScene();
  if (auto* sounds = SoundController::instance()) sounds->play(SoundController::BGM_DEF);
  StateController::instance()->updateNextGameTick();
  if (auto* tutorial = world_->tutorial()) tutorial->enterStep();
}

void GameplayState::update(double seconds) {
  const auto world = world_;  // a tick may leave the battle
  if (!isNetError_) {
    world->updateInput(seconds);
    world->update(seconds);
    // Leaving has emptied the member by now, while the local copy still keeps the object alive.
    // Nothing more may be done for a battle that was left.
    if (!world_) return;
    world->clearInput();
    if (!world->gameOver()) ZQNetworkMonitor::instance().update(seconds);
  }
  if (auto* tutorial = world->tutorial()) tutorial->update(seconds);
  if (!world_) return;
  // From now on nobody chooses shader programs again for what changes.
  engineSettings().enableChangeEffect = false;
}

void GameplayState::updateDisplay(double seconds) {
  if (!isNetError_) world_->updateDisplay(seconds, StateController::instance()->interpolation());
}

void GameplayState::leaveStateHandler() {
  // Takes back what update() switched off, so that the next battle can again choose its shader
  // programs while it loads.
  engineSettings().enableChangeEffect = true;
  // The hooks use world_, so they go before it is emptied below.
  hooks_.clear();
  if (auto* sounds = SoundController::instance()) sounds->stopAll(SoundController::END_BATTLE_DEF);
  // Copied out while the world still exists; the next line ends it.
  Application::current()->ensure<GameplayWorld::Figures>() = world_->figures;  // for --metrics
  dispose(*std::exchange(world_, nullptr));
  releaseResources();
  SceneState::leaveStateHandler();
}

void GameplayState::dispose(GameplayWorld& world) {
  // The view is fetched first, as the world is disposed of before the HUD is.
  const auto hud = world.hud().view();
  world.dispose();
  EntityDisplayManager::instance()->releaseAll();
  disposeEffectAtlases();
  // A HUD on the window is taken off it. When the loader leaves early its HUD was never added, has
  // no parent and is disposed of directly.
  if (hud && hud->parent()) {
    hud->removeFromParent(true);
  } else if (hud) {
    hud->dispose();
  }
}

}  // namespace karvo
