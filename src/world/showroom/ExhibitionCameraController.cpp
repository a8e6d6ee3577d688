/*
 * Keeps the camera's place as yaw, pitch, distance and a point to look at, and makes a matrix of
 * it. update changes these numbers, by a glide to a target or else by turning; placeCamera, called
 * from the scene's enterFrame, writes the matrix only when needUpdate is set.
 */
#include "world/showroom/ExhibitionCameraController.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <numbers>

#include "base/ZQUtility.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"

namespace karvo {

using namespace ZQUtility;

namespace {
// The camera's way is narrower from side to side than along the tank.
constexpr double kEllipse = 1.2;
}  // namespace

void ExhibitionCameraController::setYaw(double yaw) { put(place_.yaw, wrapRadianTo2PI(yaw)); }

void ExhibitionCameraController::setLookAt(const glm::dvec3& point) {
  if (point == place_.lookAt) return;
  place_.lookAt = point;
  needUpdate = true;
}

void ExhibitionCameraController::setTargetPosition(const std::optional<CameraPlace>& target) {
  target_ = target;
  if (!target) return;
  const glm::dvec3 way = glm::abs(target->lookAt - lookAt());
  glideUsed_ = 0;
  // The slowest part sets the time for all: if the yaw needs 2 seconds and the distance 0.5, both
  // take 2 and arrive together.
  glideSeconds_ = std::max({radianDifference(target->yaw, yaw()) / CLOSE_ROTATE_VEL,
                            radianDifference(target->pitch, pitch()) / CLOSE_ROTATE_VEL,
                            std::abs(target->distance - distance()) / CLOSE_MOVE_VEL, way.x / CLOSE_MOVE_VEL,
                            way.y / CLOSE_MOVE_VEL, way.z / CLOSE_MOVE_VEL});
  if (glideSeconds_ > 0) {
    start_ = place_;
  } else {
    // Already there: dropping the target also keeps glide from dividing by zero.
    target_.reset();
  }
}

void ExhibitionCameraController::update(double seconds) {
  if (fixed) return;
  if (target_) return glide(seconds);
  if (!enableAutoRotate) return;
  double turn = yawVel * seconds;
  if (!isEffective) {
    secondsToRotation_ = std::max(secondsToRotation_ - seconds, 0.0);
    if (secondsToRotation_ == 0) turn += AUTO_ROTATION_VEL * seconds;
  }
  if (turn != 0) setYaw(yaw() + turn);
  // The factor is held at 0 or above, so that a long frame stops the turn and does not reverse it.
  yawVel *= std::max(1 - YAW_DAMPING * seconds, 0.0);
}

void ExhibitionCameraController::glide(double seconds) {
  // Capped at the full time, so t ends at exactly 1 and the comparison that drops the target
  // holds.
  glideUsed_ = std::min(glideUsed_ + seconds, glideSeconds_);
  const double t = glideUsed_ / glideSeconds_;
  setYaw(lerpRadian(target_->yaw, start_.yaw, t));
  setPitch(lerpRadian(target_->pitch, start_.pitch, t));
  setDistance(glm::mix(start_.distance, target_->distance, t));
  setLookAt(glm::mix(start_.lookAt, target_->lookAt, t));
  if (glideUsed_ == glideSeconds_) target_.reset();
}

void ExhibitionCameraController::placeCamera() {
  // Without a camera or while disabled, needUpdate stays set, so the change is made up for later.
  if (!needUpdate || !enabled || !camera_) return;
  needUpdate = false;
  place_.distance = std::min(std::max(distance(), minDistance_), maxDistance_);
  place_.pitch = std::min(std::max(pitch(), minPitch), maxPitch);
  // At 0 or pi the camera would be straight above or below the point, where yaw no longer moves
  // it.
  place_.pitch = std::clamp(pitch(), EPSILON, std::numbers::pi - EPSILON);
  const double away = distance() * std::sin(pitch());
  // Pitch counts from straight up. At distance 12 and a pitch of pi / 2 the camera is level with
  // the point, 10 away at yaw 0 and 12 away at yaw pi / 2.
  const glm::dvec3 eye =
      lookAt() + glm::dvec3(away * std::cos(yaw()) / kEllipse, distance() * std::cos(pitch()), away * std::sin(yaw()));
  SceneNodeUtils::setLocalToWorld(camera_, lookAtMatrix(eye, lookAt()));
}

void ExhibitionCameraController::targetAdded(AbstractSceneNode& node) {
  camera_ = &node;
  needUpdate = true;
}

void ExhibitionCameraController::targetRemoved(AbstractSceneNode&) {
  camera_ = nullptr;
  onFrame_.reset();
}

void ExhibitionCameraController::sceneChanged(AbstractSceneNode&, Scene*, Scene* now) {
  onFrame_.reset();
  if (now) onFrame_ = now->enterFrame.add([this](Scene&, Viewport&, Image*, double) { placeCamera(); });
}

}  // namespace karvo
