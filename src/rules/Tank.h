#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <span>

#include "rules/PlayerNumericalObject.h"
#include "rules/PlayerPhysicalObject.h"
#include "rules/PlayerTurretObject.h"
#include "rules/TankInfo.h"

namespace karvo {

struct SpawnPoint;

// Hears what the rules change, for displays and sounds; by default nobody does.
class TankObserver {
 public:
  virtual ~TankObserver() = default;
  virtual void onHealthChanged(double /*unclamped*/, uint32_t /*defaultHP*/) {}
  virtual void onCoolDown(double /*owedSeconds*/, double /*fullSeconds*/, int /*ammo*/) {}
  virtual void onEffect(int /*type*/, double /*value*/, double /*maxValue*/, int /*left*/, int /*total*/) {}
  virtual void onEffectEnd(int /*type*/) {}
  virtual void onItem(int /*itemType*/, int /*count*/, int /*change*/) {}
  virtual bool isN2oUnlock() const { return true; }
};

// One tank of a battle, as client, server and robots reckon it.
//
// A step runs, in this order and each for all tanks that advance: drive(), the physics step,
// finishDrive(), the actions, and numbers.update() and updateEffect().
class Tank {
 public:
  // The model may be unknown; the tank then has a common size.
  Tank(PhysicsWorld& world, uint32_t id, uint32_t team, const TankInfo& info, const TankModelInfo* model,
       TankObserver* observer = nullptr);

  uint32_t id;
  uint32_t team;  // 1 and 2 are sides, anybody else fights alone
  TankInfo tankInfo;
  double turretOffset;  // of the turret's pivot, along the hull
  bool isAlive = true;
  bool scopeMode = false;
  bool endsEffectsItself = true;  // false for a tank whose effects another machine ends

  PlayerPhysicalObject physical;
  PlayerTurretObject turret;
  PlayerNumericalObject numbers;

  bool isActive() const;
  void setActive(bool active);
  TankObserver& observer() const { return *observer_; }

  // The joystick's whole numbers, as a command carries them. Without input the hull rolls on.
  void drive(double dt, int joystickX, int joystickY);
  // Keeps the turret's direction in the world while the hull turned under it.
  void finishDrive();

  void storeMoveState(MoveState& state) const;
  void restoreMoveState(const MoveState& state);

  glm::dvec2 getAngForwardDir(double angle) const;
  glm::dvec2 getTurretForwardDir() const { return getAngForwardDir(turret.angle()); }
  glm::dvec2 getTurretRightDir() const;

 private:
  TankObserver* observer_;
  double bottomAngle_ = 0;
};

// Whether a replayed tank is near enough to where its driver saw it.
bool moveErrorAccepted(const MoveState& a, const MoveState& b, double factor = 1);

// One physics step. Active tanks that do not advance stand still and keep their velocities; a quick step
// moves the others without collisions.
void stepTanks(PhysicsWorld& world, std::span<Tank* const> advancing, std::span<Tank* const> standing, double dt,
               bool isQuick);

}  // namespace karvo
