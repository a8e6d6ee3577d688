/*
 * Joins what makes up one player in a battle: the simulated tank, its display and sounds, and for
 * the own player the joystick and the HUD. In each step updateJoystick() puts a command into
 * currUserCmd_, sampled from the stick for the own tank or taken from checkUserCmds for another's.
 * updateMoveResult() and updateAction() work on that command and do nothing without one. The
 * tank's numbers report back through the on...() methods, which pass changes to the HUD and the
 * overlay. Between two steps the picture is interpolated from the pose that savePreMoveState()
 * kept.
 */
#include "world/battle/Player.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <limits>

#include "base/Configuration.h"
#include "base/Log.h"
#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Transform3D.h"
#include "net/NetPackager.h"
#include "net/SessionManager.h"
#include "ui/UIWindow.h"
#include "world/battle/BattleHud.h"
#include "world/battle/BattleLobby.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Joystick.h"
#include "world/battle/PlayerAIObject.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

namespace {

constexpr double shotDelay = 0.2;          // between the button and what is seen of the shot
constexpr double cameraDetectLength = 30;  // behind the turret
constexpr double standing = 0.00001;       // a squared speed

TankInfo tankInfoOf(const XMO_BC_StaticPlayerInfo& info) {
  return {.tankModelID = info.tankModelID,
          .tankPatternID = info.tankPatternID,
          .tankDecalID = info.tankDecalID,
          .tankPatternDurability = info.tankPatternDurability,
          .tankDecalDurability = info.tankDecalDurability,
          .tankAmmo = info.ammo,
          .tankGoldDurability = info.tankGoldDurability,
          .tankSilverDurability = info.tankSilverDurability};
}

const TankModelInfo* modelOf(const XMO_BC_StaticPlayerInfo& info) {
  const auto* models = TankInfoManager::instance();
  return models ? models->getTankModelInfo(info.tankModelID) : nullptr;
}

// Limits a count before it becomes an int. Without this 4,000,000,000 would turn negative.
int frames(uint32_t count) { return static_cast<int>(std::min(count, 1'000'000u)); }

bool isBuff(int effect) {
  return effect == EFFECT_TYPE::MEDICAL || effect == EFFECT_TYPE::COOLANT || effect == EFFECT_TYPE::DAMAGE ||
         effect == EFFECT_TYPE::ADD_HP;
}

}  // namespace

Player::Player(GameplayWorld& world, const XMO_BC_StaticPlayerInfo& info, std::string name, uint32_t side)
    : id(info.id),
      role_id(info.role_id),
      nickname(std::move(name)),
      rankLevel(info.rankLevel),
      countryCode(info.country_code),
      army_id(info.army_id),
      army_name(info.army_name),
      army_icon(info.army_icon),
      team(info.team),
      flag(side),
      isOwner(info.isOwer != 0),
      techInfo(info.techs),
      world_(world),
      tank_(*world.physicalObject(), info.id, info.team, tankInfoOf(info), modelOf(info), this),
      sound_(*this),
      statistic_(*this) {
  // The constructor of tank_ already gets this player, while display_ and joystick_ are still
  // null. Whatever can be called from there has to allow for that, as onHealthChanged() does.
  tank_.endsEffectsItself = isOwner;
  display_ = world.parts().player ? world.parts().player(*this) : std::make_unique<PlayerDisplay>();
  if (isOwner) makeJoystick();
}

Player::~Player() {
  world_.hud().removeFromScoreUI(*this);
  display_->removeFromScene();
  if (!isOwner) return;
  // The camera and the sounds hold plain pointers to the player they follow, so these have to be
  // cleared before the player is gone. The sounds may follow somebody else by now and are then
  // left alone.
  world_.cameraController().followedEntity(nullptr);
  auto* sounds = SoundController::instance();
  if (sounds && sounds->followedEntity() == this) sounds->followedEntity(nullptr);
}

void Player::makeJoystick() {
  if (auto* sounds = SoundController::instance()) sounds->followedEntity(this);
  world_.cameraController().followedEntity(this);
  joystick_ = std::make_unique<Joystick>(*this);
  auto& hud = world_.hud();
  // The overlay is built while the joystick has no controller yet, so its factory may keep the
  // joystick but must not call anything that needs one, such as overlay() or press().
  auto overlay = world_.parts().overlay ? world_.parts().overlay(*joystick_, hud) : nullptr;
  // Without controls on the screen everybody has a keyboard.
  if (overlay && configuration().controllerType == Configuration::Controller::Touch) {
    joystick_->setController(std::make_unique<TouchController>(*joystick_, std::move(overlay)));
  } else {
    joystick_->setController(std::make_unique<KeyboardPlayerController>(*joystick_, std::move(overlay)));
  }
  // This has to wait for the controller, since the joystick's overlay comes from it.
  if (auto* tutorial = world_.tutorial()) tutorial->setController(*joystick_);
  hud.setTankAmmoNumber(tankInfo().tankAmmo);
  hud.curTankAmmo = tankInfo().tankAmmo;
}

int Player::netRole() const {
  return isOwner ? NET_ROLE_TYPE::ROLE_AutonomousProxy : NET_ROLE_TYPE::ROLE_SimulatedProxy;
}

FollowCamera& Player::cameraController() const { return world_.cameraController(); }

// Made at the first call, so a player whose AI is never asked for has none.
PlayerAIObject& Player::aiObject() {
  if (!ai_) ai_ = std::make_unique<PlayerAIObject>(*this);
  return *ai_;
}

// -- switches -------------------------------------------------------------------------------------------

void Player::setActive(bool isActive) {
  // A repeated call must not enter the player in the scores twice. Deactivating leaves that entry
  // in place; the destructor removes it.
  if (isActive_ == isActive) return;
  isActive_ = isActive;
  if (isActive) {
    display_->addToScene();
    world_.hud().addToScoreUI(*this);
  } else {
    sound_.stopAll();
    display_->removeFromScene();
  }
}

void Player::setDissmissed(bool isDissmissed) {
  if (isDissmissed_ == isDissmissed) return;
  isDissmissed_ = isDissmissed;
  tank_.setActive(!isDissmissed);
  display_->setDissmissed(isDissmissed);
}

void Player::setAlive(bool isAlive) {
  // Any old fire goes out first. Then there are three cases: a living tank is shown, a fresh wreck
  // is shown and set on fire, and a dead tank that is dismissed changes nothing but tank_.isAlive.
  display_->setBurning(false);
  // Who joins finds no wreck where it has been cleared away already.
  const bool isWreck = !isAlive && !isDissmissed_;
  if (isAlive || isWreck) display_->setAlive(isAlive);
  tank_.isAlive = isAlive;
  if (isWreck) display_->setBurning(true);
}

void Player::setStatus(uint32_t status) {
  status_ = status;
  if (isRobotManagedPlayer()) display_->setRobotManaged();
}

bool Player::isRobotManagedPlayer() const { return status_ == PLAYER_STATUS_TYPE::ROBOT_MANAGED_PLAYER; }

void Player::setScopeMode(bool isOn) {
  if (tank_.scopeMode == isOn) return;
  // The flag has to change before switchScope(), because the camera reads it back through
  // scopeMode() to choose its field of view. For the others it is all that changes.
  tank_.scopeMode = isOn;
  if (!isOwner) return;
  display_->setTankVisible(!isOn);
  world_.cameraController().switchScope();
  world_.hud().setScope(isOn);
  joystick_->overlay().scopeButton(isOn);
}

void Player::toggleScope() {
  if (!isOwner || BattleLobby::isScopeUnlock()) setScopeMode(!scopeMode());
}

// -- a simulation step ----------------------------------------------------------------------------------

bool Player::isNeedUpdate() const {
  return isOwner ? world_.frameSync.needUpdateLocal : world_.frameSync.needUpdateRemote;
}

// Has to run before the step moves the tank, since displayPosition() and displayAngle() blend from
// this pose to the new one.
void Player::savePreMoveState() {
  prePos_ = position();
  preAng_ = tank_.physical.angle();
  tank_.turret.savePreMoveState();
}

void Player::restoreMoveState(const MoveState& state) {
  // Without an earlier pose the display takes the present one, so a tank that is set somewhere
  // else jumps there instead of sliding across the field.
  prePos_.reset();
  preAng_.reset();
  tank_.restoreMoveState(state);
}

// Another player's tank goes back to where its own driver had it, where the replay went astray.
void Player::synchronize() {
  if (isOwner || !currUserCmd_ || !currUserCmd_->moveState) return;
  MoveState own;
  tank_.storeMoveState(own);
  // Small differences are tolerated, so the tank does not jerk at each command. The figures count
  // a correction only for a living tank that is not dismissed, but the state is restored in any
  // case.
  if (moveErrorAccepted(own, *currUserCmd_->moveState)) return;
  if (!isDissmissed_ && isAlive()) ++world_.figures.snaps;
  restoreMoveState(*currUserCmd_->moveState);
}

void Player::updateJoystick(double dt) { isOwner ? sampleJoystick(dt) : replayCommand(dt); }

void Player::sampleJoystick(double dt) {
  // The own tank gets a command in each step, also while it is dead or the world is catching up.
  // The stick is then not read, and the command keeps the values it was made with.
  currUserCmd_.emplace(world_.frameSync.localGameFrame());
  if (!isAlive()) {
    joystick_->clear();
  } else if (!world_.isCatchingUp()) {
    if (scopeMode()) {
      // In the scope the stick is weakened along with the field of view: at half the angle 30
      // becomes 15.
      const double ratio = world_.cameraController().fovRatio();
      joystick_->setX(joystick_->x() * ratio);
      joystick_->setY(joystick_->y() * ratio);
    }
    currUserCmd_->setJoystickState(joystick_->x(), joystick_->y());
  }
  tank_.drive(dt, currUserCmd_->joystickX, currUserCmd_->joystickY);
}

void Player::replayCommand(double dt) {
  currUserCmd_ = checkUserCmds.popFirstMove();
  if (currUserCmd_) {
    tank_.drive(dt, currUserCmd_->joystickX, currUserCmd_->joystickY);
  } else {
    // No command has arrived for this step, so the tank is not driven. currUserCmd_ stays empty,
    // and the later parts of the step skip this player.
    tank_.physical.killOrthogonalVelocity();
  }
}

void Player::updateMoveResult() {
  if (!currUserCmd_) return;
  tank_.finishDrive();
  if (!isOwner) return;
  // The own result travels with the command and is what synchronize() compares with elsewhere. It
  // has to be stored before updateAction() hands the command to pendingUserCmds.
  currUserCmd_->createMoveState();
  tank_.storeMoveState(*currUserCmd_->moveState);
}

void Player::updateAction() {
  if (!currUserCmd_) return;
  if (isOwner) {
    if (!world_.isCatchingUp()) takeButtons(*currUserCmd_);
    // The buttons have to be in the command before it is queued. While the world catches up they
    // are left untouched in the joystick.
    pendingUserCmds.addUserCmd(*currUserCmd_);
  } else {
    setScopeMode(currUserCmd_->scopeMode);
  }
  if (currUserCmd_->fireButton) fire();
  // The others' nitro comes as an effect.
  if (currUserCmd_->n2oButton && isOwner) tank_.numbers.n2o();
}

void Player::takeButtons(UserCmd& command) {
  const auto& numbers = tank_.numbers;
  // A press reaches one command, also in a tick of two steps.
  const auto take = [this](Joystick::Key key) {
    const bool isPressed = joystick_->isPressed(key);
    joystick_->release(key);
    return isPressed;
  };
  // take() stands first in each condition so that the key is released even when the numbers refuse
  // it. The other way round, a press during the cooldown would stay and fire a later command.
  command.fireButton = take(Joystick::FIRE_KEY) && numbers.canFire();
  command.mineButton = take(Joystick::MINE_KEY) && numbers.haveMine();
  command.n2oButton = take(Joystick::N2O_KEY) && numbers.haveN2O() && !numbers.haveEffect(EFFECT_TYPE::N2O);
  // Toggled before the next line copies it, so the command already carries the new mode.
  if (take(Joystick::SCOPE_KEY)) toggleScope();
  command.scopeMode = scopeMode();
  command.skillButton1 = take(Joystick::SKILL_1_KEY);
  command.skillButton2 = take(Joystick::SKILL_2_KEY);
  command.skillButton3 = take(Joystick::SKILL_3_KEY);
}

void Player::updateAI() {
  if (isOwner && isAlive()) {
    // Only the own living tank advances its cooldown and gauge here, while effects run on for
    // everybody.
    tank_.numbers.update();
    updateGauge();
  }
  tank_.numbers.updateEffect();
  sound_.update();
}

// -- shots, death and rebirth ---------------------------------------------------------------------------

void Player::fire() {
  // The others' shots are shown at once. The own shot counts in the numbers immediately, but its
  // flash, sound and camera shake follow after shotDelay. A second shot within that time is
  // counted too but shares the pending flash, as delayedShot_ holds one call at a time.
  if (!isOwner) return playFire();
  tank_.numbers.fire();
  ++world_.figures.shots;
  if (delayedShot_) return;
  auto* window = UIWindow::instance();
  if (!window) return playFire();
  delayedShot_ = window->juggler().delayCall(
      [this] {
        // Emptied first, so that the next shot can schedule its own flash.
        delayedShot_ = {};
        world_.cameraController().setCameraShake(FollowCamera::FIRE_SHAKE);
        playFire();
      },
      shotDelay);
}

void Player::playFire() {
  display_->fire();
  sound_.fire();
}

void Player::explosion(const glm::vec3& impact) {
  display_->explosion(impact);
  sound_.explosion({impact.x, impact.z});
  // The next shell did not hit whom this one hit.
  for (const auto& other : world_.players()) {
    auto& hittedBy = other->tank().numbers.hittedPlayerId;
    if (hittedBy == static_cast<int>(id)) hittedBy = -1;
  }
}

void Player::payToReborn() {
  auto* sessions = SessionManager::instance();
  if (sessions) sessions->gameplaySession()->sendMessage(*NetPackager::packRebornPay());
}

// The order matters. Dismissal ends first, so the physics is active again, and the old command is
// dropped, or synchronize() could pull the tank back to where it was. The new pose and the numbers
// are set before setAlive(), which makes the display place the tank.
void Player::born(glm::dvec2 place, double angle, bool isPaid) {
  setDissmissed(false);
  currUserCmd_.reset();
  MoveState state;
  state.setState(place, angle, 0);
  restoreMoveState(state);
  tank_.numbers.reset2DefaultValue(isPaid);
  setAlive(true);
  if (!isOwner) return;
  world_.hud().dismissScoreDialog();
  joystick_->clearAccState();
  joystick_->enable(true);
  world_.hud().showFullCooldown();
  world_.cameraController().reset();
}

// -- numbers --------------------------------------------------------------------------------------------

void Player::applyEffect(uint32_t type, double value, double maxValue, uint32_t left, uint32_t total) {
  // Types index past the known effects and absurd values end here, before they reach the numbers.
  // The frame counts are limited by frames() instead.
  if (type >= EFFECT_TYPE::MAX_EFFECT_TYPE || std::abs(value) > 1e6) {
    logWarning("[Player] an effect {} of {} was ignored", type, value);
    return;
  }
  tank_.numbers.applyEffect(static_cast<int>(type), value, maxValue, frames(left), frames(total));
}

void Player::changeItem(uint32_t item, uint32_t count, bool isGained) {
  if (item != ITEM_TYPE::MINE && item != ITEM_TYPE::N2O) return logWarning("[Player] no item is called {}", item);
  const int kind = static_cast<int>(item);
  const int change = frames(count);
  isGained ? tank_.numbers.applyItem(kind, change) : tank_.numbers.unapplyItem(kind, change);
}

void Player::onHealthChanged(double unclamped, uint32_t defaultHP) {
  if (display_) display_->onHealthChanged(unclamped, defaultHP);
}

void Player::onCoolDown(double owedSeconds, double fullSeconds, int ammo) {
  if (isOwner) world_.hud().playCoolDown(owedSeconds, fullSeconds, ammo);
}

void Player::onEffect(int type, double value, double maxValue, int left, int total) {
  if (type == EFFECT_TYPE::N2O && left != 0) {
    sound_.N2O();
    setBoostEffects(true);
  }
  if (type == EFFECT_TYPE::ADD_HP && display_->specEff_repair_package()) {
    // The share of full health that the repair aims at: a maxValue of 50 with a defaultHP of 200
    // gives 0.25. The lower limit of 1 avoids a division by zero.
    const double share = maxValue / std::max(tank_.numbers.defaultHP, 1u);
    isOwner ? world_.hud().setRepairTarget(share) : display_->setTargetHealth(share);
  }
  if (!isOwner) return;
  // Being a double, it keeps the fraction when whole frames are divided into seconds.
  constexpr double perSecond = Configuration::FRAMES_PER_SECOND;
  if (isBuff(type)) world_.hud().addbuff(type, left / perSecond, total / perSecond, value);
  if (type == EFFECT_TYPE::N2O) joystick_->overlay().N2OLastSec(left / perSecond);
}

void Player::onEffectEnd(int type) {
  if (type == EFFECT_TYPE::N2O) setBoostEffects(false);
  if (!isOwner) return;
  if (isBuff(type)) world_.hud().removebuff(type);
  if (type == EFFECT_TYPE::N2O) joystick_->overlay().N2OLastSec(0);
}

void Player::onItem(int itemType, int count, int change) {
  if (!isOwner) return;
  auto& overlay = joystick_->overlay();
  const bool isMine = itemType == ITEM_TYPE::MINE;
  if (change != 0) {
    isMine ? overlay.mineCnt(count) : overlay.N2OCnt(count);
    // The button comes on with a gain and goes off when the last one is used. Going from 3 to 2
    // changes the number alone.
    if (change > 0 || count == 0) isMine ? overlay.mineKeyEnable(change > 0) : overlay.N2OKeyEnable(change > 0);
  }
  const auto view = world_.hud().view();
  // Using an item shows no tip. A change of 0 does, in red, and for nitro with a text of its own.
  if (change < 0 || !view || !view->parent()) return;
  const char* text = isMine ? "HUD_MINE_TIPS" : change > 0 ? "HUD_N2O" : "HUD_N2O_EXP_LEVEL_LOCK";
  const char* color = change > 0 ? LTOption::COLOR_WHITE : LTOption::COLOR_RED;
  world_.hud().showTipsText(LT(LTString(text), LTOption::T40, {color, LTOption::ALIGN_CENTER}));
}

bool Player::isN2oUnlock() const { return !isOwner || BattleLobby::isN2oUnlock(); }

// Shells ready, and how far the next one is.
void Player::updateGauge() {
  const auto& numbers = tank_.numbers;
  const uint32_t ammo = tankInfo().tankAmmo;
  auto& hud = world_.hud();
  // Two shells are ready only when a tank for two has cooled down completely. While it may still
  // fire with some heat left, one is ready.
  const uint32_t ready = !numbers.canFire() ? 0 : numbers.fireOverheatingFrames() == 0 && ammo == 2 ? 2 : 1;
  if (ready != hud.curTankAmmo) {
    // The reload sound belongs to a rising count; a shot lowers it silently.
    if (hud.curTankAmmo < ready) hud.playReload();
    hud.curTankAmmo = ready;
    hud.setCurrentAmmoCount(ready);
  }
  // Maps a share of 0 to 1 onto the range from 0.677 to 0.826 that the HUD gets for a part still
  // loading.
  const auto arc = [](double share) { return 0.677 + 0.149 * share; };
  if (ready == ammo) {
    hud.setCooling(1, 1, 1);
  } else if (ammo == 1) {
    const double each = numbers.getFireCoolDownFramesPerFire();
    // With 120 frames per shot and 30 of them left, this is 1 - 30 / 120 = 0.75.
    const double loaded = 1 - std::fmod(numbers.fireOverheatingFrames(), each) / each;
    hud.setCooling(loaded, arc(loaded), arc(loaded));
  } else if (ammo == 2) {
    const double loaded = 1 - numbers.fireOverheatingFrames() / static_cast<double>(numbers.fireCoolDownFrames());
    // Each half of the cooldown loads one shell. At 0.25 the first arc is half full, arc(0.5) =
    // 0.7515, and the second empty; at 0.75 the first is complete and the second half full.
    loaded < 0.5 ? hud.setCooling(loaded, arc(2 * loaded), 0) : hud.setCooling(loaded, 1, arc(2 * loaded - 1));
  }
}

// -- the picture ----------------------------------------------------------------------------------------

glm::dvec2 Player::displayPosition() const {
  // An interpolation of 0 gives the pose before the step and 1 the pose after it: from x = 10 to
  // 12 at 0.25 the tank is drawn at 10.5.
  return glm::mix(prePos_.value_or(position()), position(), world_.interpolation());
}

double Player::displayAngle() const {
  const double now = tank_.physical.angle();
  return -glm::mix(preAng_.value_or(now), now, world_.interpolation());
}

double Player::turretDisplayAngle() const {
  return -ZQUtility::lerpRadian(tank_.turret.angle(), tank_.turret.preAngle(), world_.interpolation());
}

glm::dvec2 Player::getLerpTurretForwardDir() const {
  // Both display angles are negated physics angles, so they are negated again here. A hull at 0.3
  // and a turret at 0.2 relative to it give a turn of 0.5 from straight ahead, which is (0, 1).
  return ZQUtility::rotatePoint({0, 1}, -displayAngle() - turretDisplayAngle());
}

std::optional<double> Player::detectCameraObstruct() const {
  const auto forward = getLerpTurretForwardDir();
  // The same point from which PlainCamera::update() measures its distance, so the result can be
  // used there directly.
  const auto start = displayPosition() + tank_.turretOffset * forward;
  const auto wall = BattleAim::detectWall(*world_.physicalObject(), start, start - cameraDetectLength * forward, true);
  if (!wall) return std::nullopt;
  return glm::distance(start, *wall);
}

void Player::updateDisplay(double dt) {
  if (isDissmissed_) {
    // A dismissed tank is not drawn any more, so its trails must not stay behind.
    speedLines_.effect.reset();
    dust_.effect.reset();
    return;
  }
  if (hasBoostEffects_) updateBoostEffects();
  // In the scope the own tank is hidden and counts as out of view. The others are tested with a
  // radius that covers hull and gun.
  inFrustum_ = isOwner ? !scopeMode() : world_.isInView(displayPosition(), display_->radius());
  display_->update(dt);
}

void Player::setBoostEffects(bool isOn) {
  hasBoostEffects_ = isOn && !configuration().isLowPerformanceDevice();
  for (auto* trail : {&speedLines_, &dust_}) {
    // Both trails end first, so a new boost during a running one starts them afresh. On a slow
    // device they stay off.
    trail->effect.reset();
    if (hasBoostEffects_) showTrail(*trail);
  }
}

void Player::showTrail(Trail& trail) {
  // Speed lines belong to the own camera, so other tanks raise dust alone.
  if (&trail == &speedLines_ && !isOwner) return;
  trail.frames = 0;
  trail.place = std::make_shared<Transform3D>();
  placeTrail(trail);
  trail.effect = world_.show(&trail == &dust_ ? "dust" : "accelerate", 10, trail.place);
}

void Player::placeTrail(Trail& trail) {
  if (&trail == &dust_) {
    // Behind the turret and below it.
    const auto* turret = display_->turretPlace();
    const auto back = -2.5 * tank_.getTurretForwardDir();
    glm::mat4 place = turret ? *turret : glm::mat4(1);
    // With a turret that points along (0, 1) the dust starts 2.5 back along z and 2 lower. The
    // offset is in the scene's axes, whichever way the matrix is turned.
    place[3] += glm::vec4(back.x, -2, back.y, 0);
    trail.place->copyFormMatrix3D(place);
  } else {
    // Before the camera.
    glm::mat4 place = world_.camera()->getLocalToWorldTransform();
    // The columns of the matrix are the camera's axes and place: 20 along its z axis, 3 against
    // its y axis.
    place[3] += 20.f * place[2] - 3.f * place[1];
    trail.place->copyFormMatrix3D(place);
  }
}

// They show while the tank races towards where the player looks.
void Player::updateBoostEffects() {
  const auto velocity = tank_.physical.velocity();
  const bool isMoving = glm::dot(velocity, velocity) > standing;
  const auto& look = world_.cameraController().targetDirection();
  for (auto* trail : {&speedLines_, &dust_}) {
    if (trail->effect) {
      placeTrail(*trail);
      // A trail gets five updates of grace before standing still ends it, since a boost may begin
      // at rest. Death ends it at once. The direction is tested only for a start, so turning the
      // view does not cut off a running trail.
      if (!isAlive() || (++trail->frames > 5 && !isMoving)) trail->effect.reset();
    } else if (isAlive() && isMoving && glm::dot(velocity, {look.x, look.z}) > 0) {
      showTrail(*trail);
    }
  }
}

}  // namespace karvo
