/*
 * Computes where the battle camera stands and looks each frame, from the followed tank's turret,
 * its speed and the walls behind it. An update runs in a fixed order: the yaw runs back, the
 * distance adapts and gives way to walls, a view is built for normal or scope mode, shakes are
 * laid over it, and the result is committed to the scene camera. The distance and the shake clocks
 * live on between frames, while the view is built afresh, so shakes never add up in it. Nothing
 * moves until a player is followed and its turret has a place.
 */
#include "world/battle/display/PlayerFollowCameraController.h"

#include <array>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/vector_relational.hpp>

#include "base/Configuration.h"
#include "engine/scene/Camera.h"
#include "engine/scene/SceneNodeUtils.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

namespace {

constexpr double DEFAULT_FOV = std::numbers::pi / 6;
// The slope of the line of sight. The camera stands against this direction, so at a distance of 25
// it is also 5 higher.
constexpr float Y_AXIS_VALUE = -0.2f;
constexpr float LOOKAT_OFFSET_PARAM = 20;
constexpr float LOOKAT_OFFSET_Y = 4;
constexpr float POS_OFFSET_Y_PLUS = 1;
constexpr double DISTANCE_BASE = 16;  // and the tank's length
constexpr double DIS_SMOOTH_FACTOR = 6;
constexpr double SPEED_SENSITIVE_PARAM = 6;
constexpr double MAX_DISTANCE_CHANGE_SPEED = 8;
constexpr int SKIP_CAMERA_OBSTRUCT_FRAME = 3;
constexpr double OBSTRUCT_COOL_DOWN_SECS = 0.6;
constexpr float OVER_LOOK_HEIGHT = 500;
constexpr double BOMBER_SHAKE_DISTANCE = 150;

// How far a shot or a hit pushes, 17 ms each; and how high a bomb lifts, frame by frame.
constexpr double kickSeconds = 0.017;
// One entry per 17 ms, so a push lasts 0.119 s: after 0.04 s the index is 2 and the push is 2.
constexpr std::array<double, 7> kicks{0, 1, 2, 3, 2, 1, 0};
// One entry per frame, not per time span, so a lift runs its course faster at a higher frame rate.
constexpr std::array<double, 10> lifts{1.5, 3, 1.5, 0, 0.2, 0.4, 0.6, 0.4, 0.2, 0};

bool isKicking(double seconds) { return seconds < kickSeconds * kicks.size(); }
// Ask only while isKicking holds: at() throws past the last entry, and an idle clock stands at
// FAR, which does not fit an index.
double kickAfter(double seconds) { return kicks.at(static_cast<size_t>(seconds / kickSeconds)); }

// One sum tests all three parts, since a NaN or an infinity in any of them leaves the sum not
// finite.
bool isFinite(const glm::vec3& place) { return std::isfinite(place.x + place.y + place.z); }
bool isNear(const glm::vec3& a, const glm::vec3& b) {
  return glm::all(glm::lessThanEqual(glm::abs(a - b), glm::vec3(0.00001f)));
}
// Columns 0 to 2 of the matrix are its axes, column 3 is its place.
glm::vec3 axis(const glm::mat4& place, int which) { return glm::vec3(place[which]); }

}  // namespace

void PlayerFollowCameraController::followedEntity(Player* player) {
  player_ = player;
  if (player) reset();
}

double PlayerFollowCameraController::baseDistance() const {
  return DISTANCE_BASE + player_->tank().physical.bodyLength();
}

void PlayerFollowCameraController::reset() {
  if (!player_) return;
  // Starts at the distance wanted at full speed, so behind a standing tank the camera then closes
  // in by 6.
  distance_ = SPEED_SENSITIVE_PARAM + baseDistance();
  isNew_ = true;
  wallSeconds_ = 0;
  wallDistance_ = FAR;
}

void PlayerFollowCameraController::update(double seconds) {
  if (!player_ || !player_->displayObject().turretPlace()) return;
  updateYaw(seconds);
  // Counted down before detectWall, which may start the time anew in this same frame.
  wallSeconds_ = std::max(0.0, wallSeconds_ - seconds);
  const double speed = speedFactor();
  // In the scope the distance rests, and the normal view later goes on from the old value.
  if (!player_->scopeMode()) updateDistance(seconds, speed);
  View view = player_->scopeMode() ? scopeView() : normalView();
  shake(view, seconds, speed);
  commit(view);
}

// What a finger has turned and the turret has not taken up yet runs back once the finger is lifted.
void PlayerFollowCameraController::updateYaw(double seconds) {
  if (isHorizontalLocked) {
    setYaw(destYaw);
    yawVel = 0;
  } else if (yaw() == 0) {
    yawVel = 0;
  } else {
    const double next = yaw() + yawVel * seconds;
    // A change of sign means the yaw ran past 0, so it stops there: from 0.1 at a speed of -2, a
    // step of 0.1 s would reach -0.1 and gives 0.
    setYaw(next * yaw() > 0 ? next : 0);
  }
}

// Along the gun, as a share of full speed; below 0 when the tank backs away from where it aims.
double PlayerFollowCameraController::speedFactor() const {
  const double full = player_->tank().numbers.defaultMaxLinearSpeed();
  return full > 0 ? glm::dot(player_->tank().physical.velocity(), player_->getLerpTurretForwardDir()) / full : 0;
}

void PlayerFollowCameraController::updateDistance(double seconds, double speedFactor) {
  const double wanted = baseDistance() + speedFactor * SPEED_SENSITIVE_PARAM;
  const double most = MAX_DISTANCE_CHANGE_SPEED * seconds;
  // Closes a share of the gap, at most all of it in a long frame, and no faster than 8 a second.
  // At 60 frames a second a gap of 6 asks for 0.6 but gets 0.133; below a gap of about 1.33 the
  // share is the smaller one and the motion eases out.
  distance_ += std::clamp((wanted - distance_) * std::min(DIS_SMOOTH_FACTOR * seconds, 1.0), -most, most);
  detectWall();
}

// A wall takes effect at once, and for a moment after it is gone.
void PlayerFollowCameraController::detectWall() {
  bool isHit = false;
  if (untilWallTest_ == 0) {
    const double wall = player_->detectCameraObstruct().value_or(0);
    isHit = wall > 0;
    if (isHit && wall <= distance_) {
      distance_ = wall;
      // Only a wall as near as the remembered one, or nearer, renews the hold. During the hold a
      // farther wall cannot let the camera back out.
      if (distance_ <= wallDistance_) {
        wallSeconds_ = OBSTRUCT_COOL_DOWN_SECS;
        wallDistance_ = distance_;
      }
    }
    // The decrement below follows at once, so after a hit the next frame tests again, and
    // otherwise every third frame does.
    untilWallTest_ = isHit ? 1 : SKIP_CAMERA_OBSTRUCT_FRAME;
  }
  --untilWallTest_;
  if (wallSeconds_ > 0) {
    distance_ = std::min(distance_, wallDistance_);
  } else if (!isHit) {
    wallDistance_ = FAR;
  }
}

PlayerFollowCameraController::View PlayerFollowCameraController::normalView() {
  const glm::mat4& turret = *player_->displayObject().turretPlace();
  const glm::vec3 place = axis(turret, 3);
  glm::vec3 ahead = axis(turret, 2);
  ahead.y = 0;
  // A turret pointing straight up has no level direction; the last one is kept, as normalizing a
  // zero vector would give NaN.
  if (glm::length(ahead) > 0) {
    ahead = glm::normalize(ahead);
    targetDirection_ = {ahead.x, Y_AXIS_VALUE, ahead.z};
  }
  // A wider field of view draws the camera nearer, so the tank keeps roughly its size on the
  // screen.
  const auto scale = static_cast<float>(DEFAULT_FOV / configuration().BATTLE_FOV);
  const glm::vec3 gun(0, static_cast<float>(player_->displayObject().gunHeight()) + POS_OFFSET_Y_PLUS, 0);
  // At scale 1 and distance 25 the camera is 25 behind and 5 above the raised gun point. The
  // target is 20 ahead, where the slope takes off the 4 that LOOKAT_OFFSET_Y adds.
  View view{place + gun - targetDirection_ * static_cast<float>(distance_) * scale,
            place + gun + glm::vec3(0, LOOKAT_OFFSET_Y, 0) + targetDirection_ * LOOKAT_OFFSET_PARAM * scale};
  if (configuration().OVER_LOOK_MODE) {
    view.target = place;
    view.position.y += OVER_LOOK_HEIGHT;
  }
  return view;
}

PlayerFollowCameraController::View PlayerFollowCameraController::scopeView() const {
  const glm::mat4& turret = *player_->displayObject().turretPlace();
  const glm::vec3 gun = axis(turret, 3) + glm::vec3(0, player_->displayObject().gunHeight(), 0);
  const glm::vec3 ahead = axis(turret, 2) * static_cast<float>(player_->tank().physical.bodyWidth() / 2);
  // Eye and target lie half a body width behind and before the gun. The turret's own up axis tilts
  // the picture with the tank.
  return {gun - ahead, gun + ahead, axis(turret, 1)};
}

void PlayerFollowCameraController::setCameraShake(int kind, const glm::vec3& place) {
  if (!player_ || player_->scopeMode()) return;
  if (kind == FIRE_SHAKE) {
    fireShake_ = 0;
  } else if (kind == TANK_SHAKE) {
    tankShake_ = 0;
    hit_ = place;
  } else if (kind == BOMBER_SHAKE) {
    bomberShake_ = 0;
    const double away = glm::distance(player_->position(), {place.x, place.z});
    // Fades evenly with distance: 60 away leaves 0.6, and from 150 on nothing is felt.
    bomberStrength_ = std::max(0.0, 1 - away / BOMBER_SHAKE_DISTANCE);
  }
}

void PlayerFollowCameraController::shake(View& view, double seconds, double speedFactor) {
  // A shot's push hides that of a hit, but both clocks run on below, so a hidden hit is not played
  // later.
  if (isKicking(fireShake_)) {
    view.position -= targetDirection_ * static_cast<float>(0.1 * kickAfter(fireShake_) + 0.1 * speedFactor);
  } else if (isKicking(tankShake_)) {
    view.position -= hit_ * static_cast<float>(0.01 * kickAfter(tankShake_) + 0.03 * speedFactor);
  }
  for (double* shake : {&fireShake_, &tankShake_}) {
    if (isKicking(*shake)) *shake += seconds;
  }
  if (bomberShake_ >= lifts.size()) return;
  const double lift = (0.1 * lifts.at(bomberShake_++) - 0.03 * speedFactor) * bomberStrength_;
  // Camera and target rise together, so the picture jumps without turning.
  view.position.y += static_cast<float>(lift);
  view.target.y += static_cast<float>(lift);
}

void PlayerFollowCameraController::commit(const View& view) {
  // A broken view is dropped and the scene camera keeps its last good one. The reset also replaces
  // distance_, which may have caught the bad number.
  if (!isFinite(view.position) || !isFinite(view.target) || !isFinite(view.up)) return reset();
  const bool isSame = isNear(view.position, last_.position) && isNear(view.target, last_.target) && view.up == last_.up;
  // An unmoved camera is not written to the scene again, except after a reset, when the view must
  // go out even if it equals the last one.
  if (isSame && !isNew_) return;
  isNew_ = false;
  last_ = view;
  position_ = view.position;
  const auto matrix = lookAtMatrix(view.position, view.target, view.up);
  worldToLocal_ = glm::inverse(matrix);
  SceneNodeUtils::setLocalToWorld(world_.camera().get(), matrix);
}

// -- the field of view ----------------------------------------------------------------------------------

void PlayerFollowCameraController::switchScope() {
  if (!player_) return;
  // Reads the mode from the player, so the scope must be switched there before this is called.
  world_.camera()->setFieldOfView(player_->scopeMode() ? Configuration::SCOPE_FOV : configuration().BATTLE_FOV);
}

double PlayerFollowCameraController::fov() const { return world_.camera()->fieldOfView(); }

double PlayerFollowCameraController::fovRatio() const { return fov() / configuration().BATTLE_FOV; }

void PlayerFollowCameraController::setFov(double radians) {
  // Zooming works in the scope only. The finite test is needed because clamp would let a NaN
  // through.
  if (!player_ || !player_->scopeMode() || !std::isfinite(radians)) return;
  world_.camera()->setFieldOfView(
      std::clamp(radians, 0.25 * Configuration::SCOPE_FOV, 1.25 * Configuration::SCOPE_FOV));
}

}  // namespace karvo
