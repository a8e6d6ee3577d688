/*
 * Puts one tank on the screen and keeps it in step with its player: models, shadow, wreck, fire,
 * tracers and icons. Two transforms, one for the hull and one for the turret, are what the rest
 * hangs on; placeTank() writes them from the player's display position, and marks, muzzle and
 * icons read them. update() therefore places first, then rocks the tank, and only then moves the
 * owner's camera. The owner has no icon over its tank and reports to the HUD instead, so icon_ is
 * tested for null throughout. removeFromScene() ends what is still shown and may be called again.
 */
#include "world/battle/display/PlayerDisplayObject.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <numbers>

#include "base/Configuration.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/SceneNodeUtils.h"
#include "world/battle/BattleHud.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/Player.h"
#include "world/battle/display/PlayerIconDisplayObject.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

constexpr double ELECTROMAGNETIC_RADIUS = 5;
constexpr double shakeAngle = std::numbers::pi / 270;
constexpr float least = 0.0001f;  // a turn that shows
constexpr float shadowHeight = 0.1f;
constexpr double iconLift = 20;

// By how much a shield around the centre shortens the shot from `start` to `point`.
double shieldCut(glm::dvec2 start, glm::dvec2 point, glm::dvec2 center) {
  const double length = glm::distance(start, point);
  if (length == 0) return 0;
  // How far the centre lies beyond the point along the shot; the next line gives its squared
  // distance to the side. From (0, 0) to (20, 0) with the centre at (22, 0), along is 2 and aside
  // 0, so 5 - 2 = 3 are cut off and the shot ends at 17.
  const double along = glm::dot(center - point, point - start) / length;
  const double aside = glm::dot(center - point, center - point) - along * along;
  const double half = ELECTROMAGNETIC_RADIUS * ELECTROMAGNETIC_RADIUS - aside;
  // No cut if the shot passes beside the circle or ends before it.
  return half > 0 ? std::max(0.0, std::sqrt(half) - along) : 0;
}

glm::dvec2 onGround(const glm::vec3& place) { return {place.x, place.z}; }

}  // namespace

PlayerDisplayObject::PlayerDisplayObject(Player& player)
    : player_(player), world_(player.world()), headIcon3D_(player.world()) {
  const auto& info = player.tankInfo();
  tank_ = std::make_shared<TankDisplayObject>(info.tankGoldDurability, info.tankSilverDurability,
                                              TankDisplayObject::Extra::FarForm);
  tank_->setAlive(false);
  tank_->setTankModel(info.tankModelID);
  tank_->setPattern(info.tankPatternID, info.tankPatternDurability);
  tank_->setDecal(info.tankDecalID, info.tankDecalDurability);
  if (const auto* model = tank_->modelInfo()) gunPosition_ = glm::vec3(model->gunMuzzlePoisiton);
  pivot_ = player.tank().turretOffset;
  // Must hold both the hull and the turned-out barrel: with a diagonal of 8, a pivot of -1 and a
  // muzzle 5 ahead, it is max(4, 1 + 5) + 0.5 = 6.5.
  radius_ = std::max(player.tank().physical.bodyDiagonal() / 2, std::abs(pivot_) + gunPosition_.z) + 0.5;

  const auto hud = player.isOwner ? nullptr : world_.hud().view();
  if (!hud) return;
  icon_ = make<PlayerIconDisplayObject>(player);
  icon_->addToParent(hud.get());
}

// Also ends what is shown of a tank that nobody took off the scene; player_ must still be there
// for it.
PlayerDisplayObject::~PlayerDisplayObject() { PlayerDisplayObject::removeFromScene(); }

void PlayerDisplayObject::addToScene() {
  if (!std::exchange(isOnScene_, true)) world_.displayObject()->addChild(tank_);
}

void PlayerDisplayObject::removeFromScene() {
  if (std::exchange(isOnScene_, false)) {
    world_.displayObject()->removeChild(tank_);
    // Comes before the marks are reset below, since skillFire_ tells whether the loop plays.
    if (skillFire_) player_.soundObject().playSkillFire(false);
  }
  for (auto* mark :
       {&shadow_, &wreck_, &turretWreck_, &fire_, &skillFire_, &hunterMark_, &shield_, &halo_, &jamming_, &jammed_}) {
    mark->reset();
  }
  bomberWarnings_.clear();
  bulletLines_.clear();
  headIcon3D_.removeHeadIcon();
  if (icon_ && !icon_->disposed()) icon_->removeFromParent(true);
  icon_ = nullptr;
}

bool PlayerDisplayObject::isInScope() const { return player_.isOwner && player_.scopeMode(); }

// -- where it stands ------------------------------------------------------------------------------------

glm::dvec2 PlayerDisplayObject::getFireStartPoint() const {
  const double angle = hull_->rotateY();
  // Angle 0 looks along z: with a pivot of -1 the point is then one unit behind the hull's centre,
  // at (x, z - 1).
  return onGround(hull_->translate()) + pivot_ * glm::dvec2(std::sin(angle), std::cos(angle));
}

// The gun is fixed in the turret's frame, so the result turns with the turret; column 3 of it is
// the place.
glm::mat4 PlayerDisplayObject::muzzle() const { return glm::translate(turret_->matrix3D(), gunPosition_); }

void PlayerDisplayObject::update(double seconds) {
  placeTank();
  if (player_.isAlive()) rockTank();
  if (player_.isOwner) player_.cameraController().update(seconds);
  headIcon3D_.updateHeadIcon(seconds);
  std::erase_if(bulletLines_, [seconds](auto& line) { return !line.update(seconds); });
}

void PlayerDisplayObject::placeTank() {
  const auto place = player_.displayPosition();
  const auto angle = static_cast<float>(player_.displayAngle());
  const auto aim = angle + static_cast<float>(player_.turretDisplayAngle());
  const auto x = static_cast<float>(place.x), y = static_cast<float>(place.y);
  // One bad number spoils the sum, and the tank stays where it last stood.
  if (!std::isfinite(x + y + aim)) return;
  const bool hasMoved = x != hull_->x() || y != hull_->z() || std::abs(angle - hull_->rotateY()) > least;
  if (hasMoved) {
    hull_->setTo(x, 0, y);
    hull_->setRotate(0, angle, 0);
    placeMarks();
  }
  // The turret turns about its pivot on the hull.
  if (hasMoved || std::abs(aim - turret_->rotateY()) > least) {
    // Placed so that hull and turret share the pivot: with a pivot of 1, the hull at (0, 0) with
    // angle 0 and an aim of 90 degrees, the pivot is at (0, 1) and the turret's origin at (-1, 1).
    const auto pivot = getFireStartPoint() - pivot_ * glm::dvec2(std::sin(aim), std::cos(aim));
    turret_->setTo(static_cast<float>(pivot.x), 0, static_cast<float>(pivot.y));
    turret_->setRotate(0, aim, 0);
  }
  // These depend on the camera as well, so a tank at rest still needs them.
  placeShield();
  placeJammedMark();
}

// Those that only go where the tank goes.
void PlayerDisplayObject::placeMarks() {
  const auto put = [this](EffectHandle& mark, float height) {
    if (!mark) return;
    mark.place->setTo(hull_->x(), height, hull_->z());
    mark.place->setRotateY(hull_->rotateY());
  };
  put(shadow_, shadowHeight);
  put(fire_, 0);
  put(skillFire_, 0);
  put(jamming_, shadowHeight);
  if (hunterMark_) {
    const auto gun = getFireStartPoint();
    hunterMark_.place->setTo(static_cast<float>(gun.x), shadowHeight, static_cast<float>(gun.y));
  }
  headIcon3D_.updateHeadIconTransform(onGround(hull_->translate()));
}

void PlayerDisplayObject::rockTank() {
  const bool isSeen = player_.inFrustum();
  // The flag holds the state of the frame before, so the matrices are rebuilt once more after the
  // last swing.
  if (std::exchange(isRocking_, shakes_.isShaking())) {
    // Upright again, also where nobody saw the last swing.
    hull_->setMatrixInvalidate(true);
    turret_->setMatrixInvalidate(true);
  }
  shakes_.update(isSeen || isInScope());
  shakes_.updateTransform(*turret_);
  if (isSeen) shakes_.updateTransform(*hull_);
  if (tank_->setFar(isFar())) {
    // After a change of form the meshes shown now need the matrices even if the tank stands still.
    for (auto* place : {hull_.get(), turret_.get()}) place->setHasChanged(true);
  }
  const auto show = [isSeen](const std::shared_ptr<Mesh>& mesh, Transform3D& place) {
    if (!mesh) return;
    mesh->setVisible(isSeen);
    // The changed flag stays set while out of view, so the mesh catches up when it is seen again.
    if (!isSeen || !place.hasChanged()) return;
    SceneNodeUtils::setLocalToWorld(mesh.get(), place.matrix4x4());
    place.setHasChanged(false);
  };
  show(tank_->turretModel(), *turret_);
  show(tank_->bodyModel(), *hull_);
}

// As large as one so far away: the scope brings tanks nearer.
bool PlayerDisplayObject::isFar() const {
  constexpr double farFrom = 30, margin = 2;  // without it, one at the border would flicker
  const auto& camera = world_.cameraController();
  const double seenFrom = glm::distance(camera.position(), hull_->translate()) * camera.fovRatio();
  // Far begins beyond 30 and ends at 28. In a scope with a ratio of 0.25, a tank 100 units away
  // counts as 25.
  return seenFrom > (tank_->isFar() ? farFrom - margin : farFrom);
}

void PlayerDisplayObject::shakeTank(double axis) {
  // Two thirds of a degree, with 8 steps at 60 frames a second or 4 at 30.
  shakes_.add({.maxOffAngle = shakeAngle,
               .seperateSteps = static_cast<int>(configuration().CLIENT_FRAME_RATE * 8 / 60),
               .axisAng = axis,
               .damping = 1.0 / 3,
               .pendulumStyle = true});
}

// The point is in the tank's own frame.
void PlayerDisplayObject::tankShake(double x, double y) {
  // The middle gives no direction to shake in. The axis is a quarter turn from the direction of
  // the point.
  if (x != 0 || y != 0) shakeTank(std::atan2(y, x) - std::numbers::pi / 2 - player_.displayAngle());
}

// -- life and death -------------------------------------------------------------------------------------

void PlayerDisplayObject::setDissmissed(bool isDissmissed) {
  isShown_ = !isDissmissed;
  if (icon_) icon_->setVisible(isShown_);
  if (isDissmissed) {
    for (auto* mark : {&shadow_, &wreck_, &turretWreck_, &fire_}) mark->reset();
  } else if (!shadow_) {
    const auto& hull = player_.tank().physical;
    auto place = std::make_shared<Transform3D>();
    place->setScale(static_cast<float>(hull.bodyWidth() * 1.5), static_cast<float>(hull.bodyLength() * 1.2), 1);
    // A quarter turn lays the flat picture, scaled in x and y, onto the ground.
    place->setRotate(std::numbers::pi_v<float> / 2, hull_->rotateY(), 0);
    place->setTo(hull_->x(), shadowHeight, hull_->z());
    shadow_.follow(world_, "tankShadow", radius_, std::move(place));
  }
}

void PlayerDisplayObject::setAlive(bool isAlive) {
  shakes_.reset();
  placeTank();
  // Taken before the scaling below, so the explosion is not shrunk with the wreck.
  const glm::mat4 middle = hull_->matrix4x4();
  // All wrecks are one model, as long as a medium tank.
  constexpr double wreckLength = 7.4;
  // A hull 3.7 long gives a wreck at half size.
  const auto size = isAlive ? 1 : static_cast<float>(player_.tank().physical.bodyLength() / wreckLength);
  for (auto* place : {hull_.get(), turret_.get()}) {
    place->setScale(size, size, size);
    place->setMatrixInvalidate(true);
    place->setHasChanged(true);
  }
  tank_->setAlive(isAlive);
  if (isAlive) {
    wreck_.reset();
    turretWreck_.reset();
    SceneNodeUtils::setLocalToWorld(tank_->bodyModel().get(), hull_->matrix4x4());
    SceneNodeUtils::setLocalToWorld(tank_->turretModel().get(), turret_->matrix4x4());
    revealWhileJammed();
    return;
  }
  // The wrecks share the tank's transforms and so follow placeTank() without being in
  // placeMarks().
  wreck_.follow(world_, "tankBodyCrush", radius_, hull_);
  turretWreck_.follow(world_, "tankTurretCrush", radius_, turret_);
  showOnce(world_, "exploding", 10, middle);
}

void PlayerDisplayObject::setBurning(bool isBurning) {
  if (isBurning == static_cast<bool>(fire_)) return;
  placeTank();
  isBurning ? fire_.show(world_, "burning", 10, hull_->matrix4x4()) : fire_.reset();
}

// Never brings back the live model of a dead tank.
void PlayerDisplayObject::setTankVisible(bool isVisible) { tank_->setAlive(isVisible && player_.isAlive()); }

void PlayerDisplayObject::onHealthChanged(double unclamped, uint32_t defaultHP) {
  const double health = std::clamp(unclamped, 0.0, static_cast<double>(defaultHP));
  const double share = defaultHP > 0 ? health / defaultHP : 0;
  wasStruck_ = std::exchange(isStruck_, false);  // the burst comes after the hit
  if (player_.isOwner) return world_.hud().showHealth(share);
  if (!icon_) return;
  icon_->setHealth(share);
  if (player_.tank().numbers.hittedByMe) {
    // The loss is counted with the unclamped health: from 30 down to -20 gives 50, though the
    // health shown ends at 0.
    icon_->onHealthChanged(static_cast<uint32_t>(health), icon_->lastHealth - unclamped, wasStruck_);
  }
  // Kept up for hits by others too, or the next number would include them.
  icon_->lastHealth = static_cast<uint32_t>(health);
}

// -- shots ----------------------------------------------------------------------------------------------

void PlayerDisplayObject::fire() {
  shakeTank(-(player_.displayAngle() + player_.turretDisplayAngle()));
  revealWhileJammed();
  if (!isInScope() && !configuration().isLowPerformanceDevice()) drawShot();
}

void PlayerDisplayObject::drawShot() {
  const auto shot = world_.detectFireCollision(player_);
  const auto place = muzzle();
  showOnce(world_, "firing", 2, place);
  const glm::vec3 start(place[3]);
  const glm::vec3 end(shot.point.x, start.y, shot.point.y);
  double length = glm::distance(start, end);
  const auto* target = shot.targetPlayer ? world_.getPlayer(shot.targetPlayer->id) : nullptr;
  if (target && target->displayObject().specEff_electromagnetic()) {
    // With the gun inside the shield the cut can exceed the length; the test below then draws
    // nothing.
    length -= shieldCut(shot.startPoint, shot.point, target->displayPosition());
  }
  if (length > 0 && std::isfinite(length)) bulletLines_.emplace_back(world_, start, end, length);
}

void PlayerDisplayObject::explosion(const glm::vec3& impact) {
  showOnce(world_, "hitting", radius_, glm::translate(glm::mat4(1), impactOnShield(impact)));
}

// A shell bursts on the shield of whom it hit, unless the gun was inside.
glm::vec3 PlayerDisplayObject::impactOnShield(const glm::vec3& impact) const {
  const auto start = player_.tank().physical.getFireStartPoint();
  const auto point = onGround(impact);
  for (const auto& other : world_.players()) {
    if (other.get() == &player_ || !other->displayObject().specEff_electromagnetic()) continue;
    const auto center = other->displayPosition();
    if (glm::distance(point, center) > ELECTROMAGNETIC_RADIUS) continue;
    const double cut = shieldCut(start, point, center);
    // A cut of 0 can also mean that start and point are the same, which normalize() below could
    // not bear.
    if (cut == 0 || glm::distance(onGround(glm::vec3(muzzle()[3])), center) <= ELECTROMAGNETIC_RADIUS) continue;
    const auto moved = point - glm::normalize(point - start) * cut;
    return {moved.x, impact.y, moved.y};
  }
  return impact;
}

// -- the icons over it ----------------------------------------------------------------------------------

void PlayerDisplayObject::handle3DHeadIconChanged(int value, int mode) {
  if (value == 0) return headIcon3D_.removeHeadIcon();
  const double lift = mode == HEAD_ICON_TYPE::ARROW ? HeadIcon3D::PLAYER_ARROW_HEIGHT : 0;
  headIcon3D_.createHeadIcon(player_.isOwner, mode, *hull_, gunHeight() + lift);
}

void PlayerDisplayObject::setIconVisible(bool isVisible) {
  if (icon_) icon_->setVisible(isVisible);
}

// Smaller the farther it is.
double PlayerDisplayObject::updatePlayIcon() {
  const auto point = world_.getScreenPosition({hull_->x(), gunHeight() + 1, hull_->z()});
  if (!icon_ || !std::isfinite(point.x + point.y)) return 0;
  // 1 up to a depth of 40 and 0 from 80 on. At 60 it is 0.5, which gives a scale of 0.8, or 1.25
  // in the scope.
  const double nearness = 1 - (std::clamp(point.z, 40.f, 80.f) - 40) / 40;
  const auto* own = world_.localPlayer();
  const double scale = own && own->scopeMode() ? 1 + 0.5 * nearness : 0.6 + 0.4 * nearness;
  icon_->showIcon(std::round(point.x), std::round(point.y - icon_->getAdaptY(iconLift)), scale);
  return point.z;
}

void PlayerDisplayObject::setIconLayer(uint32_t layer) {
  if (icon_) icon_->setLayer(layer);
}

double PlayerDisplayObject::iconAlpha() const { return icon_ ? icon_->alpha() : 1; }

void PlayerDisplayObject::setRobotManaged() {
  if (icon_) icon_->setRobotManaged();
}

void PlayerDisplayObject::setTargetHealth(double share) {
  if (icon_) icon_->setTargetHealth(share);
}

void PlayerDisplayObject::updateAIStateInfo(const std::string& text) {
  if (icon_) icon_->updateAIStateInfo(text);
}

void PlayerDisplayObject::dissolveIcon(bool isDissolving) {
  if (!icon_) return;
  // A running fade is ended first, so that a repeat starts afresh and false just ends it.
  icon_->cancelDissolve();
  if (isDissolving) icon_->setDissolve();
}

}  // namespace karvo
