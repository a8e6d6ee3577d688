/*
 * Drives the battle from its first tick to its end. Each update may run a quick step planned by
 * the one before, then a normal step, and then plans the next quick one. The flags needUpdateLocal
 * and needUpdateRemote in frameSync say which side a step advances, so they must be set before
 * doUpdate. The first update also makes up for lost time. Each update closes with a look at
 * whether the battle is over, which stops the players' phases and sends the player home.
 */
#include "world/battle/GameplayWorld.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "engine/scene/Camera.h"
#include "lobby/Presenter.h"
#include "lobby/progress/GameStepManager.h"
#include "system/Clock.h"
#include "system/Physics.h"
#include "ui/UIViewManager.h"
#include "world/battle/BattleHud.h"
#include "world/battle/BattleLobby.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/Entities.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"
#include "world/battle/SpecialEffects.h"
#include "world/battle/display/MiniMap.h"

namespace karvo {

namespace {

double correctionRadian() {
  const double degrees = configuration().setting("fire_correction_radian").number();
  // Only angles strictly between 0 and 90 degrees count; 30 becomes about 0.524 radians. Others, 0
  // included, give the default.
  return degrees > 0 && degrees < 90 ? degrees * std::numbers::pi / 180 : BattleAim::DEFAULT_CORRECTION;
}

// What is heard when tanks meet walls or each other.
void playImpact(const PhysicsContact& contact) {
  auto* sounds = SoundController::instance();
  const auto impact = sounds ? impactOf(contact) : std::nullopt;
  if (impact) sounds->playAtPosition(impact->sound, impact->position, impact->volume);
}

}  // namespace

GameplayWorld::GameplayWorld(std::shared_ptr<Scene> worldScene, BattleParts parts)
    : World(std::move(worldScene)),
      parts_(std::move(parts)),
      hud_(std::make_shared<BattleHud>()),
      correctionRadian_(correctionRadian()) {
  physics_ = std::make_unique<PhysicsWorld>();
  physics_->onContact = playImpact;
  camera_ = std::make_shared<Camera>(configuration().BATTLE_FOV, 1, 2000);
  // The makers get a world that is still being built: physics_ and camera_ are there, but network_
  // is not, so they must not call network(). Without a maker a plain object that does nothing
  // stands in, which spares null checks elsewhere.
  cameraController_ = parts_.camera ? parts_.camera(*this) : std::make_unique<FollowCamera>();
  frustum_.setTransform(cameraController_->cameraWorldToLocal());
  specialEffects_ = parts_.specialEffects ? parts_.specialEffects(*this) : std::make_unique<SpecialEffects>();
  network_ = std::make_unique<GameplayWorldNetworkObject>(*this);
}

// Named in full because a destructor does not reach overrides of derived classes anyway.
GameplayWorld::~GameplayWorld() { GameplayWorld::dispose(); }

GameplayWorldNetworkObject& GameplayWorld::network() const {
  return static_cast<GameplayWorldNetworkObject&>(*network_);
}

void GameplayWorld::dispose() {
  // Without a network there is nothing left to take down, so a repeated call ends here.
  if (!network_) return;
  GameplayWorld::removeFromScene();
  network_->dispose();
  entities_.clear();
  // The ranking and localPlayer_ point at players that players_ owns, so they are emptied before
  // it.
  sortedplayers_.clear();
  localPlayer_ = nullptr;
  players_.clear();
  tanks_.clear();
  physics_->onContact = nullptr;
  specialEffects_ = std::make_unique<SpecialEffects>();
  tutorial_ = nullptr;
  miniMap_ = nullptr;
  hud_->worldDisposed();
  // The old controller takes its matrix with it, so the frustum has to be bound again to that of
  // the new one.
  cameraController_ = std::make_unique<FollowCamera>();
  frustum_.setTransform(cameraController_->cameraWorldToLocal());
  World::dispose();
}

void GameplayWorld::setDynimicInfoRecved() {
  // From now on new mines start at ground level and sink in sight. The time noted below is where
  // catchUp starts counting.
  isDynimicInfoRecved_ = true;
  dynimicInfoRecvedTick_ = clockMilliseconds();
}

// -- a tick ---------------------------------------------------------------------------------------------

void GameplayWorld::updateInput(double dt) {
  if (!localPlayer_) return;
  // Counted down before it is tested: 3 holds the controls back for two calls, and the third reads
  // them again.
  needPauseFrames = std::max(0, needPauseFrames - 1);
  auto& joystick = *localPlayer_->joystick();
  needPauseFrames == 0 ? joystick.update(dt) : joystick.clearAccState();
}

void GameplayWorld::clearInput() {
  if (localPlayer_) localPlayer_->joystick()->clear();
}

bool GameplayWorld::hasLocalInput() const {
  return localPlayer_ && localPlayer_->isActive() && localPlayer_->isAlive() && localPlayer_->joystick()->haveInput();
}

void GameplayWorld::update(double dt) {
  for (const auto& player : players_) {
    // Saved once, ahead of all steps, so the saved state spans everything that this update moves.
    if (player->isActive()) player->savePreMoveState();
  }
  const bool hasInput = hasLocalInput();  // the steps take the presses
  if (std::exchange(isFirstTimeUpdate_, false)) catchUp(dt);
  // This step runs on the flags that planQuickStep left at the end of the last update, so they
  // must not be changed in between.
  if (needQuickPlay_) doUpdate(dt, true);

  // The local clock drifts back to the server's while the player touches nothing.
  auto& sync = frameSync;
  // A negative count is the number of local ticks to skip. At -2, two updates without input leave
  // the local side standing and raise the count to 0, and the next one moves again. Any input
  // moves it at once.
  const bool standsStill = localNeedQuickPlayFrames < 0 && !hasInput;
  if (standsStill) ++localNeedQuickPlayFrames;
  sync.needUpdateLocal = !standsStill && !gameOver() && sync.gameLeftFrames() > 0;
  sync.needUpdateRemote = sync.remoteNotFasterThanLocal();
  if (sync.needUpdateLocal || sync.needUpdateRemote) {
    doUpdate(dt, false);
    planQuickStep(hasInput);
  }
  if (miniMap_) miniMap_->update();
  // It may leave the battle.
  checkGameEnd();
}

void GameplayWorld::planQuickStep(bool hasInput) {
  auto& sync = frameSync;
  // A positive count is the number of local ticks owed. At 3, three updates without input each
  // plan one extra local step.
  const bool owesLocal = localNeedQuickPlayFrames > 0 && !hasInput;
  if (owesLocal) --localNeedQuickPlayFrames;
  sync.needUpdateLocal = owesLocal && sync.gameLeftFrames() > 0;

  const int32_t lag = sync.lag();
  figures.lag = std::max(figures.lag, lag);
  sync.needUpdateRemote = false;
  if (lag > ZQNetworkMonitor::instance().remoteQuickFaultTolerantFrame() && sync.remoteNotFasterThanLocal()) {
    // Too great a lag first sets a delay only, and the extra remote step waits until the agent
    // reports it active. A lag that is back within tolerance by the next update resets the delay,
    // so a short spike need not cause a quick step.
    sync.needUpdateRemote = remoteDelaySyncAgent_.isDelaySyncActive();
    if (!sync.needUpdateRemote) remoteDelaySyncAgent_.setDelaySync(NetworkFrameSync::REMOTE_DELAY_SYNC_FRAMES);
  } else {
    remoteDelaySyncAgent_.resetDelaySync();
  }
  needQuickPlay_ = !gameOver() && (sync.needUpdateLocal || sync.needUpdateRemote);
}

// Makes up for the time between the server's start and the first tick, and goes ahead by what commands need to travel.
void GameplayWorld::catchUp(double dt) {
  hud_->fisrtTimeUpdate();
  isCatchingUp_ = true;
  // Whole frames only, the rest is dropped. If a frame lasted 50 milliseconds, a wait of 520 would
  // give 10 steps, and a tolerance of 4 would make it 14. The loop stops sooner if the battle's
  // time runs out.
  const int64_t waited = (clockMilliseconds() - dynimicInfoRecvedTick_) / Configuration::TICKS_PER_FRAME;
  const int64_t count = waited + ZQNetworkMonitor::instance().localSlowFaultTolerantFrame();
  for (int64_t i = 0; i < count && frameSync.gameLeftFrames() > 0; ++i) {
    frameSync.needUpdateLocal = true;
    // Asked anew for each step, so the remote side follows but does not overtake the local one.
    frameSync.needUpdateRemote = frameSync.remoteNotFasterThanLocal();
    doUpdate(dt, true);
  }
  isCatchingUp_ = false;
}

template <class Act>
void GameplayWorld::forAdvancing(Act act) {
  // Checked for each phase, so an end that comes in the middle of a step stops the phases after
  // it. The act must not add or remove players, which would break the loop.
  if (gameOver()) return;
  for (const auto& player : players_) {
    if (player->isActive() && player->isNeedUpdate()) act(*player);
  }
}

void GameplayWorld::doUpdate(double dt, bool isQuick) {
  // Each phase is finished for all advancing players before the next begins. So the physics moves
  // their tanks together once the joysticks are read, and updateMoveResult comes after it. The
  // tick is counted last.
  network().preUpdate();
  if (!gameOver()) remoteDelaySyncAgent_.updateDelaySync();
  forAdvancing([](Player& player) { player.synchronize(); });
  forAdvancing([dt](Player& player) { player.updateJoystick(dt); });
  if (!gameOver()) physicsStep(dt, isQuick);
  forAdvancing([](Player& player) { player.updateMoveResult(); });
  forAdvancing([](Player& player) { player.updateAction(); });
  // Entities live on the local clock: a step for the remote side alone brings no parachute closer
  // to the ground.
  if (frameSync.needUpdateLocal) updateEntities(dt);
  network().update(dt);
  forAdvancing([](Player& player) { player.updateAI(); });
  frameSync.updateTick();
}

void GameplayWorld::physicsStep(double dt, bool isQuick) {
  std::vector<Tank*> advancing, standing;
  for (const auto& player : players_) {
    // Active players who do not advance are still handed over, as standing tanks; inactive ones
    // appear in neither list.
    if (player->isActive()) (player->isNeedUpdate() ? advancing : standing).push_back(&player->tank());
  }
  stepTanks(*physics_, advancing, standing, dt, isQuick);
}

void GameplayWorld::updateEntities(double dt) {
  for (auto& [id, entity] : entities_) {
    if (auto next = entity->updateAI(dt)) {
      // Only the value under the id changes, so the loop stays valid. An updateAI must not add or
      // remove entities itself.
      entity = std::move(next);
      noteEntity(id, "-+");
    }
  }
}

// -- the end --------------------------------------------------------------------------------------------

void GameplayWorld::checkGameEnd() {
  if (gameOver()) return;
  // A result closes the battle's line, on which the word of the end may still be under way.
  const bool isToldOver =
      (isReceiveGameOver || BattleLobby::hasResult()) && !GameStepManager::isAvatarTutorialWelcome();
  const bool isOffline = BattleLobby::hasOfflineResult();
  // A target of 0 means that kills do not decide the death match.
  const bool isDecided = battleType_ == BATTLE_TYPE::DEATH_MATCH_TYPE && deathmatchtarget > 0 &&
                         std::ranges::count(toldKills, deathmatchtarget) > 0;
  // One reason is enough to go on: word of the end, no time left, an offline result, the kill
  // target or isFinishGame. In the welcome battle the word of the end does not count.
  if (!isToldOver && frameSync.gameLeftFrames() > 0 && !isOffline && !isDecided && !isFinishGame) return;

  const auto* views = UIViewManager::instance();
  if (views && views->haveWaitingView()) Presenter::instance().setWaitingPrepared();
  // Set before finishGame, which may already leave the battle.
  frameSync.isGameOver = true;
  ZQNetworkMonitor::instance().sendStatistic(true);
  hud_->setGameOver();
  if (auto* sounds = SoundController::instance()) sounds->stopAll(SoundController::END_BATTLE_DEF);
  // isFinishGame outweighs an offline result, so the player then sees no message about the
  // connection.
  finishGame(isOffline && !isFinishGame, false);
}

void GameplayWorld::finishGame(bool isUnlinked, bool isNetworkError) {
  BattleTutorial::gameOverHandler(isUnlinked);
  const auto leave = [] {
    if (auto* events = NotifyCenter::instance()) events->notifyGameOver();
  };
  // The welcome battle returns to the root, the others report the end. Both branches need one
  // type, hence the explicit std::function.
  const std::function<void()> home =
      GameStepManager::isAvatarTutorialWelcome() ? std::function<void()>(BattleLobby::back2Root) : leave;
  if (isUnlinked && isNetworkError) return home();  // whoever lost the line has read so already
  if (isUnlinked) Presenter::instance().createTopDialog("NEW_GAMESTEP_BATTLE_NET_ERROE", home);
  // The first battle leaves at once. After other battles that ended normally nothing more happens
  // here.
  if (GameStepManager::isAvatarTutorialFirstBattle()) leave();
}

}  // namespace karvo
