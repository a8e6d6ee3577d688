#pragma once

#include <limits>

#include "world/battle/FollowCamera.h"

namespace karvo {

class GameplayWorld;

// Behind the turret and above it, farther back the faster the tank goes where it aims, and nearer where a wall is in
// the way. Through the scope it looks along the gun.
class PlayerFollowCameraController : public FollowCamera {
 public:
  explicit PlayerFollowCameraController(GameplayWorld& world) : world_(world) {}

  void followedEntity(Player* player) override;
  void update(double seconds) override;
  void reset() override;
  void switchScope() override;
  double fovRatio() const override;
  double fov() const override;
  void setFov(double radians) override;
  void setCameraShake(int kind, const glm::vec3& place = {}) override;

 private:
  static constexpr double FAR = std::numeric_limits<double>::max();
  struct View {
    glm::vec3 position{0}, target{0}, up{0, 1, 0};
  };

  void updateYaw(double seconds);
  double speedFactor() const;
  double baseDistance() const;
  void updateDistance(double seconds, double speedFactor);
  void detectWall();
  View normalView();
  View scopeView() const;
  void shake(View& view, double seconds, double speedFactor);
  void commit(const View& view);

  GameplayWorld& world_;
  Player* player_ = nullptr;
  double distance_ = 0;
  bool isNew_ = true;  // nothing was committed since the last reset
  View last_;

  int untilWallTest_ = 0;  // frames
  double wallSeconds_ = 0;
  double wallDistance_ = FAR;

  // How long each shake has run: seconds, and frames for the bomber's.
  double fireShake_ = FAR, tankShake_ = FAR;
  size_t bomberShake_ = 1000;
  glm::vec3 hit_{0};
  double bomberStrength_ = 0;
};

}  // namespace karvo
