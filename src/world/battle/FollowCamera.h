#pragma once

#include <algorithm>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>
#include <numbers>

namespace karvo {

class Player;

// Carries the battle's camera behind the local player's turret. This one leaves it where it is.
class FollowCamera {
 public:
  static constexpr int FIRE_SHAKE = 0;
  static constexpr int TANK_SHAKE = 1;
  static constexpr int BOMBER_SHAKE = 2;

  virtual ~FollowCamera() = default;

  virtual void followedEntity(Player* /*player*/) {}  // null: nobody
  virtual void update(double /*seconds*/) {}          // the followed player's display calls it
  virtual void reset() {}                             // the player was reborn
  virtual void switchScope() {}                       // follows the player's scope mode
  virtual double fovRatio() const { return 1; }       // the field of view now, as a share of the battle's
  virtual double fov() const { return 1; }
  virtual void setFov(double /*radians*/) {}  // a pinch: only the scope zooms, and only so far
  virtual void setCameraShake(int /*kind*/, const glm::vec3& /*place*/ = {}) {}

  // A drag on the battle that waits to turn the turret, while the scope is open.
  double yaw() const { return yaw_; }
  void setYaw(double yaw) { yaw_ = std::clamp(yaw, -std::numbers::pi / 2, std::numbers::pi / 2); }
  double destYaw = 0;
  double yawVel = 0;                // a second, back to 0 once the finger is lifted
  bool isHorizontalLocked = false;  // a finger is down
  void clearYaw() { yaw_ = destYaw = 0; }

  const glm::vec3& position() const { return position_; }
  const glm::vec3& targetDirection() const { return targetDirection_; }
  // One object for the battle's whole life, for those who keep it.
  const glm::mat4& cameraWorldToLocal() const { return worldToLocal_; }

 protected:
  glm::vec3 position_{0};
  glm::vec3 targetDirection_{0, 0, 1};
  glm::mat4 worldToLocal_{1};

 private:
  double yaw_ = 0;
};

}  // namespace karvo
