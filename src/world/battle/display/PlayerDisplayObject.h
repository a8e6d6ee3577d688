/*
 * Holds all that is drawn for one player in battle: the transforms of hull and turret, the effect
 * handles for fire, wrecks and technologies, the shots in flight and the icon overhead. Callers
 * drive it through the PlayerDisplay interface and read back small answers such as radius, gun
 * height and running effects. The follow camera builds its view from turretPlace and gunHeight, so
 * both must stay usable between updates. Some states are plain flags, others are told by whether
 * an effect handle is filled.
 */
#pragma once

#include <vector>

#include "world/battle/PlayerDisplay.h"
#include "world/battle/display/BulletLineDisplayObject.h"
#include "world/battle/display/HeadIcon3D.h"
#include "world/battle/display/ZQAnimationAgent.h"

namespace karvo {

class Player;
class PlayerIconDisplayObject;
class TankDisplayObject;

// A tank with its shadow, wreck and shots, what technologies do to it, and the icons over it.
class PlayerDisplayObject : public PlayerDisplay {
 public:
  explicit PlayerDisplayObject(Player& player);
  ~PlayerDisplayObject() override;

  void addToScene() override;
  void removeFromScene() override;
  void setDissmissed(bool isDissmissed) override;
  void setAlive(bool isAlive) override;
  void setBurning(bool isBurning) override;
  void setTankVisible(bool isVisible) override;
  void update(double seconds) override;

  void fire() override;
  void explosion(const glm::vec3& impact) override;
  void tankShake(double x, double y) override;
  void onHealthChanged(double unclamped, uint32_t defaultHP) override;
  void applyEffect(int type) override;
  void unapplyEffect(int type) override;
  void handle3DHeadIconChanged(int value, int mode) override;

  bool isShown() const override { return isShown_; }
  double radius() const override { return radius_; }
  double gunHeight() const override { return gunPosition_.y; }
  // Either flag is enough, so clearing one does not end the state while the other is still set.
  bool specEff_critical_strike() const override { return isStruck_ || wasStruck_; }
  bool specEff_repair_package() const override { return isRepairing_; }
  // The handle doubles as the state: the answer is true as long as it holds an effect, so filling
  // or dropping shield_ also changes what callers are told.
  bool specEff_electromagnetic() const override { return static_cast<bool>(shield_); }
  bool specEff_radar_jamming_receiver() const override { return static_cast<bool>(jammed_); }
  // Gives the address of the turret's own matrix, not a copy. Replacing turret_ would leave an old
  // pointer behind, so callers should ask again each frame, as the follow camera does.
  const glm::mat4* turretPlace() const override { return &turret_->matrix3D(); }

  void setIconVisible(bool isVisible) override;
  double updatePlayIcon() override;
  void setIconLayer(uint32_t layer) override;
  double iconAlpha() const override;
  void dissolveIcon(bool isDissolving) override;
  void setRobotManaged() override;
  void setTargetHealth(double share) override;
  void updateAIStateInfo(const std::string& text) override;

 private:
  bool isInScope() const;
  // Where the gun's turret stands on the hull.
  glm::dvec2 getFireStartPoint() const;
  glm::mat4 muzzle() const;

  void placeTank();
  void placeMarks();
  void rockTank();
  bool isFar() const;
  void shakeTank(double axis);
  void drawShot();
  glm::vec3 impactOnShield(const glm::vec3& impact) const;

  // The technologies.
  void showRepair(bool isRepairing);
  void showHunterMark();
  void showShield();
  void showJammedMark();
  void placeShield();
  void placeJammedMark();
  void dissolveEnemies(bool isDissolving) const;
  void revealWhileJammed();

  // Player and world are held by reference, so both must outlive this object.
  Player& player_;
  const GameplayWorld& world_;
  std::shared_ptr<TankDisplayObject> tank_;
  std::shared_ptr<PlayerIconDisplayObject> icon_;  // null for the local player
  HeadIcon3D headIcon3D_;
  glm::vec3 gunPosition_{0, 2, 4};  // of the muzzle, on the turret
  double pivot_ = 0;                // of the turret, along the hull
  double radius_ = 5;
  bool isOnScene_ = false, isShown_ = false;

  std::shared_ptr<Transform3D> hull_ = std::make_shared<Transform3D>();
  std::shared_ptr<Transform3D> turret_ = std::make_shared<Transform3D>();
  ZQAnimationAgent shakes_;
  bool isRocking_ = false;
  // The shots lie in the vector by value, so adding one may move the others; keep no pointer to an
  // element.
  std::vector<BulletLineDisplayObject> bulletLines_;
  EffectHandle shadow_, wreck_, turretWreck_, fire_;

  bool isStruck_ = false, wasStruck_ = false, isRepairing_ = false;
  EffectHandle skillFire_, hunterMark_, shield_, halo_, jamming_, jammed_;
  std::vector<EffectHandle> bomberWarnings_;  // the oldest first
};

}  // namespace karvo
