#pragma once

#include <glm/vec3.hpp>
#include <optional>

#include "base/Handle.h"
#include "engine/scene/SceneNode.h"

namespace karvo {

// Where the showroom's camera stands: around a point, `yaw` about the vertical and `pitch` from it.
struct CameraPlace {
  double yaw = 0;
  double pitch = 0;
  double distance = 1;
  glm::dvec3 lookAt{0};
};

// Carries the showroom's camera around the tank: by hand, by itself, or in a glide to a place.
class ExhibitionCameraController : public SceneController {
 public:
  static constexpr double EPSILON = 0.001;
  static constexpr double AUTO_ROTATION_VEL = 0.1;  // radians a second
  static constexpr double YAW_DAMPING = 1;
  static constexpr double AUTOROATIATION_SEC = 2;
  static constexpr double CLOSE_ROTATE_VEL = 2;  // of a glide
  static constexpr double CLOSE_MOVE_VEL = 10;

  bool enabled = true;
  bool fixed = false;             // for a photo
  bool enableAutoRotate = false;  // and flings
  bool isEffective = false;       // a finger is down on the showroom
  double minPitch = 0, maxPitch = 3.141592653589793;
  double distanceStep = 1;                  // a wheel step
  double yawStep = 0.01, pitchStep = 0.01;  // radians a pixel
  double yawMove = 0;                       // of the last drag step
  double yawVel = 0;                        // of a fling, radians a second
  bool needUpdate = true;                   // the camera is placed in the next frame

  double yaw() const { return place_.yaw; }
  double pitch() const { return place_.pitch; }
  double distance() const { return place_.distance; }
  const glm::dvec3& lookAt() const { return place_.lookAt; }
  void setYaw(double yaw);  // kept from 0 to 2 pi
  void setPitch(double pitch) { put(place_.pitch, pitch); }
  void setDistance(double distance) { put(place_.distance, distance); }
  void setLookAt(const glm::dvec3& point);
  double minDistance() const { return minDistance_; }
  double maxDistance() const { return maxDistance_; }
  void setMinDistance(double distance) { put(minDistance_, distance); }
  void setMaxDistance(double distance) { put(maxDistance_, distance); }

  // Begins a glide. Nothing ends the present one where it is.
  void setTargetPosition(const std::optional<CameraPlace>& target);
  void mouseWheelHandler(int delta) { setDistance(distance() - delta * distanceStep); }
  // It begins to circle by itself after twice so many seconds.
  void resetAutoroatationLeftSec(double count = 1) { secondsToRotation_ = AUTOROATIATION_SEC * count; }
  void update(double seconds);

  void targetAdded(AbstractSceneNode& node) override;
  void targetRemoved(AbstractSceneNode& node) override;
  void sceneChanged(AbstractSceneNode& node, Scene* before, Scene* now) override;

 private:
  void put(double& value, double now) {
    value = now;
    needUpdate = true;
  }
  void glide(double seconds);
  void placeCamera();

  CameraPlace place_;
  double minDistance_ = 0.1, maxDistance_ = 1000;
  double secondsToRotation_ = 0;
  std::optional<CameraPlace> target_;
  CameraPlace start_;
  double glideSeconds_ = 0, glideUsed_ = 0;
  AbstractSceneNode* camera_ = nullptr;
  Handle onFrame_;
};

}  // namespace karvo
