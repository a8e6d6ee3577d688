#pragma once

#include <memory>

#include "base/Handle.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

class GameplayWorld;
class Player;
class TankDisplayObject;
class Transform3D;

// Stands behind the turret and above it, or nearer where a wall is in the way.
class PlainCamera : public FollowCamera {
 public:
  explicit PlainCamera(GameplayWorld& world) : world_(world) {}
  void followedEntity(Player* player) override { player_ = player; }
  void update(double seconds) override;
  void switchScope() override;
  double fovRatio() const override;

 private:
  GameplayWorld& world_;
  Player* player_ = nullptr;
};

// A tank, its wreck, and the flash, burst and fire that go with them.
class PlainPlayerDisplay : public PlayerDisplay {
 public:
  explicit PlainPlayerDisplay(Player& player);
  ~PlainPlayerDisplay() override;

  void addToScene() override;
  void removeFromScene() override;
  void setDissmissed(bool isDissmissed) override;
  void setAlive(bool isAlive) override;
  void setBurning(bool isBurning) override;
  void setTankVisible(bool isVisible) override;
  void update(double seconds) override;
  void fire() override;
  void explosion(const glm::vec3& impact) override;
  void onHealthChanged(double unclamped, uint32_t defaultHP) override;
  bool isShown() const override { return isShown_; }
  double radius() const override { return radius_; }
  double gunHeight() const override { return muzzle_.y; }

 private:
  // A pooled look that goes where the tank goes.
  struct Mark {
    std::shared_ptr<Transform3D> place;
    Handle look;
  };
  void show(Mark& mark, const char* name, double radius, const glm::mat4& place) const;
  void placeTank();

  Player& player_;
  std::shared_ptr<TankDisplayObject> tank_;
  glm::vec3 pivot_{0}, muzzle_{0, 2, 4};
  double radius_ = 5;
  glm::mat4 hull_{1}, turret_{1};
  Mark shadow_, wreck_, turretWreck_, fire_;
  bool isShown_ = false;
};

}  // namespace karvo
