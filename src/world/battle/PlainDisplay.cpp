/*
 * Shows a tank with the 3D engine and places the camera that follows the own one. placeTank()
 * turns the player's interpolated pose into the matrices hull_ and turret_, from which the models,
 * the shadow, the wreck and the fire get their places. Lasting looks are held in Mark members and
 * end when these are emptied, while flashes and bursts are started and let go. After its tank is
 * placed, the own player's display also updates the camera, which reads the pose from the player
 * itself.
 */
#include "world/battle/PlainDisplay.h"

#include <algorithm>
#include <glm/ext/matrix_transform.hpp>
#include <numbers>

#include "base/Configuration.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/SceneNodeUtils.h"
#include "engine/scene/Transform3D.h"
#include "rules/TankInfo.h"
#include "world/battle/BattleHud.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

const glm::vec3 up{0, 1, 0};
constexpr double cameraDistance = 16;  // and the tank's length
constexpr float lookAhead = 20;

glm::mat4 turned(const glm::mat4& place, double angle) { return glm::rotate(place, static_cast<float>(angle), up); }

}  // namespace

// -- the camera -----------------------------------------------------------------------------------------

void PlainCamera::update(double) {
  if (!player_) return;
  const auto forward = player_->getLerpTurretForwardDir();
  const auto place = player_->displayPosition() + player_->tank().turretOffset * forward;
  const glm::vec3 turret(place.x, player_->displayObject().gunHeight(), place.y);
  const glm::vec3 ahead(forward.x, 0, forward.y);
  // The fall of 0.2 makes the camera look slightly down. Player::updateBoostEffects() reads this
  // direction too, but uses its x and z alone.
  targetDirection_ = ahead + glm::vec3(0, -0.2f, 0);
  glm::vec3 target;
  if (player_->scopeMode()) {
    position_ = turret;
    target = turret + ahead;
  } else {
    // With a hull 6 long the camera stands 22 behind the turret, or 12 if a wall is met at 12. It
    // comes down as it comes nearer: 1 + 0.2 * 22 = 5.4 above the gun's height becomes 3.4.
    const double free = cameraDistance + player_->tank().physical.bodyLength();
    const double distance = std::min(free, player_->detectCameraObstruct().value_or(free));
    position_ = turret + up - static_cast<float>(distance) * targetDirection_;
    // This point is 20 ahead and 5 - 0.2 * 20 = 1 above the gun's height, wherever a wall has
    // pushed the camera.
    target = turret + 5.f * up + lookAhead * targetDirection_;
  }
  const auto matrix = lookAtMatrix(position_, target);
  worldToLocal_ = glm::inverse(matrix);
  SceneNodeUtils::setLocalToWorld(world_.camera().get(), matrix);
}

void PlainCamera::switchScope() {
  const auto& config = configuration();
  world_.camera()->setFieldOfView(player_ && player_->scopeMode() ? Configuration::SCOPE_FOV : config.BATTLE_FOV);
}

// How much the scope narrows the view. Player::sampleJoystick() scales the stick by it, so that
// aiming gets finer with the zoom.
double PlainCamera::fovRatio() const { return world_.camera()->fieldOfView() / configuration().BATTLE_FOV; }

// -- a tank ---------------------------------------------------------------------------------------------

PlainPlayerDisplay::PlainPlayerDisplay(Player& player) : player_(player) {
  const auto& info = player.tankInfo();
  tank_ = std::make_shared<TankDisplayObject>(info.tankGoldDurability, info.tankSilverDurability);
  tank_->setTankModel(info.tankModelID);
  tank_->setPattern(info.tankPatternID, info.tankPatternDurability);
  tank_->setDecal(info.tankDecalID, info.tankDecalDurability);
  // setAlive() of the model serves as its visibility here; it stays off until the player is set
  // alive.
  tank_->setAlive(false);
  const auto* model = tank_->modelInfo();
  // Without a model the defaults of pivot_, muzzle_ and radius_ stay in force.
  if (!model) return;
  pivot_ = glm::vec3(model->turretPosition);
  muzzle_ = glm::vec3(model->gunMuzzlePoisiton);
  radius_ = player.tank().physical.bodyDiagonal() / 2 + muzzle_.z;
}

PlainPlayerDisplay::~PlainPlayerDisplay() { removeFromScene(); }

void PlainPlayerDisplay::addToScene() { player_.world().displayObject()->addChild(tank_); }

void PlainPlayerDisplay::removeFromScene() {
  if (auto* parent = tank_->parent()) parent->removeChild(tank_);
  for (auto* mark : {&shadow_, &wreck_, &turretWreck_, &fire_}) *mark = {};
}

// The look and the mark share one transform, so changing mark.place later moves the look. A place
// that is set also tells the other methods that the mark is in use.
void PlainPlayerDisplay::show(Mark& mark, const char* name, double size, const glm::mat4& place) const {
  mark.place = std::make_shared<Transform3D>();
  mark.place->copyFormMatrix3D(place);
  mark.look = player_.world().show(name, size, mark.place);
}

void PlainPlayerDisplay::placeTank() {
  // A place on the field has x and y, and its y becomes the z of the scene.
  const auto place = player_.displayPosition();
  hull_ = turned(glm::translate(glm::mat4(1), {place.x, 0, place.y}), player_.displayAngle());
  const glm::vec3 pivot(0, 0, pivot_.z);
  // Turns the turret about its pivot instead of the hull's origin. With the pivot at z = 1 and a
  // quarter turn, a point at z = 3 goes to x = 2, z = 1, while the pivot stays put.
  turret_ = glm::translate(turned(glm::translate(hull_, pivot), player_.turretDisplayAngle()), -pivot);
  SceneNodeUtils::setLocalToWorld(tank_->bodyModel().get(), hull_);
  SceneNodeUtils::setLocalToWorld(tank_->turretModel().get(), turret_);
  for (auto* mark : {&wreck_, &fire_}) {
    if (mark->place) mark->place->copyFormMatrix3D(hull_);
  }
  if (turretWreck_.place) turretWreck_.place->copyFormMatrix3D(turret_);
  if (shadow_.place) {
    const auto& hull = player_.tank().physical;
    // A quarter turn about x lays the upright picture flat, so its own y runs along the hull and
    // takes the length in the scaling below. It lies 0.1 above the hull's base.
    const auto lying = glm::rotate(glm::translate(hull_, {0, 0.1f, 0}), std::numbers::pi_v<float> / 2, {1, 0, 0});
    shadow_.place->copyFormMatrix3D(glm::scale(lying, {hull.bodyWidth() * 1.5, hull.bodyLength() * 1.2, 1}));
  }
}

void PlainPlayerDisplay::update(double seconds) {
  placeTank();
  if (player_.isOwner) player_.cameraController().update(seconds);
}

void PlainPlayerDisplay::setDissmissed(bool isDissmissed) {
  isShown_ = !isDissmissed;
  // Old marks go in both directions, so a tank that comes back starts with a shadow but without
  // its wreck or fire.
  for (auto* mark : {&shadow_, &wreck_, &turretWreck_, &fire_}) *mark = {};
  if (isShown_) show(shadow_, "tankShadow", radius_, hull_);
}

void PlainPlayerDisplay::setAlive(bool isAlive) {
  // The wreck and the blast copy hull_ and turret_ at once, so these have to be up to date first.
  placeTank();
  tank_->setAlive(isAlive);
  if (isAlive) {
    wreck_ = {};
    turretWreck_ = {};
    return;
  }
  show(wreck_, "tankBodyCrush", radius_, hull_);
  show(turretWreck_, "tankTurretCrush", radius_, turret_);
  Mark burst;
  show(burst, "exploding", 10, hull_);
  burst.look.release();
}

void PlainPlayerDisplay::setBurning(bool isBurning) {
  if (!isBurning) {
    fire_ = {};
  } else if (!fire_.place) {
    show(fire_, "burning", 10, hull_);
  }
}

// Leaving the scope must not bring back the model of a tank that has become a wreck, hence the
// second condition.
void PlainPlayerDisplay::setTankVisible(bool isVisible) { tank_->setAlive(isVisible && player_.isAlive()); }

void PlainPlayerDisplay::fire() {
  Mark flash;
  show(flash, "firing", 2, glm::translate(turret_, muzzle_));
  // No member keeps this look, so the handle is released before the local mark goes out of scope.
  flash.look.release();
}

void PlainPlayerDisplay::explosion(const glm::vec3& impact) {
  Mark burst;
  show(burst, "hitting", radius_, glm::translate(glm::mat4(1), impact));
  burst.look.release();
}

void PlainPlayerDisplay::onHealthChanged(double unclamped, uint32_t defaultHP) {
  // The lower limit of 1 avoids a division by zero. Health beyond either end is clamped, so 150 of
  // 100 shows as a full bar and -20 as an empty one.
  const double full = std::max(defaultHP, 1u);
  if (player_.isOwner) player_.world().hud().showHealth(std::clamp(unclamped / full, 0.0, 1.0));
}

}  // namespace karvo
