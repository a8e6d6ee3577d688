#pragma once

#include <glm/vec2.hpp>
#include <optional>

#include "net/UserCmd.h"

namespace karvo {

class PhysicsBody;
class PhysicsWorld;
struct PhysicsContact;
class PlayerTurretObject;
class Tank;

// The hull as a body of the physics world: drive, turn towards the turret, drift, and where shots start.
class PlayerPhysicalObject {
 public:
  static constexpr double LINEAR_DAMPING = 1.25;
  static constexpr double ANGULAR_DAMPING = 1;
  static constexpr double BASE_ACC = 2;  // the weakest drive outside scope mode
  static constexpr double TURRET_LIMIT_RADIAN = 0.1308996938995747;
  static constexpr double FIRE_CORRECT_OFFSET = 10;
  static constexpr double FIRE_DISTANCE = 1000;

  PlayerPhysicalObject(Tank& tank, PhysicsWorld& world, double bodyWidth, double bodyLength);
  ~PlayerPhysicalObject();
  PlayerPhysicalObject(const PlayerPhysicalObject&) = delete;
  PlayerPhysicalObject& operator=(const PlayerPhysicalObject&) = delete;

  PhysicsBody& body() const { return body_; }
  glm::dvec2 position() const;
  double angle() const;
  void setAngle(double angle);
  glm::dvec2 velocity() const;
  glm::dvec2 getForwardDir() const;
  glm::dvec2 getRightDir() const;
  double bodyWidth() const { return bodyWidth_; }
  double bodyLength() const { return bodyLength_; }
  double bodyDiagonal() const;
  double currLineAcc() const { return currLineAcc_; }

  void applyLineAcceleration(double acceleration);
  void killOrthogonalVelocity(double ratio = 0.9);
  void applyJoystick(double y);
  void applyTurret(const PlayerTurretObject& turret);
  void update();

  // Puts the body to sleep with its velocities kept, and gives them back.
  void settingAwake(bool awake);
  // Moves the body alone, without collisions, as one step moves a free body.
  void fakeStep(double dt);

  void storeMoveState(MoveState& state) const;
  void restoreMoveState(const MoveState& state);

  glm::dvec2 getFireStartPoint() const;
  glm::dvec2 getFireStartPointWithOffset(double offset = FIRE_CORRECT_OFFSET) const;
  glm::dvec2 getFireEndPoint() const { return getFireStartPointWithOffset(FIRE_DISTANCE); }
  glm::dvec2 getFireEndPointWithAng(double turretAngle) const;

 private:
  Tank& tank_;
  PhysicsWorld& world_;
  PhysicsBody& body_;
  double bodyWidth_;
  double bodyLength_;
  double currLineAcc_ = 0;
  double turnRate_ = 0;
  glm::dvec2 savedVelocity_{0, 0};
  double savedSpin_ = 0;
};

// What is heard when a tank meets a wall or another tank.
struct TankImpact {
  const char* sound;
  glm::dvec2 position{0, 0};
  double volume = 0;  // 0 for a soft touch; above 1 when faster than the tanks drive by themselves
};

// Nothing for a contact without a tank. For PhysicsWorld::onContact.
std::optional<TankImpact> impactOf(const PhysicsContact& contact);

}  // namespace karvo
