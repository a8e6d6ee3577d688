/*
 * Moves tanks in two halves around the physics step. drive hands the joystick to the turret and
 * the hull and notes the hull's angle; after stepTanks has moved the bodies, finishDrive takes the
 * hull's turn out of the turret's relative angle. bottomAngle_ links the halves, so each
 * finishDrive needs the drive of the same step before it.
 */
#include "rules/Tank.h"

#include <cmath>

#include "base/Configuration.h"
#include "base/ZQUtility.h"
#include "rules/SvgParser.h"
#include "system/Physics.h"

namespace karvo {

namespace {

// Stands in for a missing observer, so observer_ is never null.
TankObserver nobody;

// A NaN fails both comparisons and gives the default too.
double usableLength(double length, double otherwise) { return length > 0.1 && length < 100 ? length : otherwise; }

}  // namespace

Tank::Tank(PhysicsWorld& world, uint32_t tankId, uint32_t tankTeam, const TankInfo& info, const TankModelInfo* model,
           TankObserver* observer)
    : id(tankId),
      team(tankTeam),
      tankInfo(info),
      turretOffset(model && std::isfinite(model->turretPosition.z) ? model->turretPosition.z : 0),
      physical(*this, world, usableLength(model ? model->bodyWidth : 0, 4),
               usableLength(model ? model->bodyLength : 0, 8)),
      turret(*this),
      numbers(*this),
      observer_(observer ? observer : &nobody) {}

bool Tank::isActive() const { return physical.body().isActive(); }
void Tank::setActive(bool active) { physical.body().setActive(active); }

void Tank::drive(double dt, int joystickX, int joystickY) {
  physical.killOrthogonalVelocity();
  bottomAngle_ = physical.angle();
  turret.applyJoysick(joystickX / 30.0);
  // The turret moves first, so applyTurret sees this step's angle.
  turret.step(dt);
  physical.applyJoystick(joystickY / 30.0);
  physical.applyTurret(turret);
  physical.update();
}

void Tank::finishDrive() {
  const double turned = physical.angle() - bottomAngle_;
  const double before = turret.angDifferWithHead();
  turret.setAngle(turret.angle() - turned);
  // A changed sign means overshoot. With the turret 0.1 ahead and a hull turn of 0.15, the
  // difference becomes -0.05, so the hull is set back to a turn of 0.1.
  if (before * turret.angDifferWithHead() < 0) {
    // The hull went past the turret's direction: it ends exactly under it.
    physical.setAngle(bottomAngle_ + before);
    turret.setAngEqualToHeadAng();
  }
}

void Tank::storeMoveState(MoveState& state) const {
  physical.storeMoveState(state);
  turret.storeMoveState(state);
}

void Tank::restoreMoveState(const MoveState& state) {
  physical.restoreMoveState(state);
  turret.restoreMoveState(state);
}

glm::dvec2 Tank::getAngForwardDir(double angle) const {
  return ZQUtility::rotatePoint(physical.getForwardDir(), angle);
}

glm::dvec2 Tank::getTurretRightDir() const { return ZQUtility::rotatePoint(physical.getRightDir(), turret.angle()); }

bool moveErrorAccepted(const MoveState& a, const MoveState& b, double factor) {
  const double angle = factor * Configuration::AngleFaultTolerant;
  return glm::distance(a.pos, b.pos) <= factor * Configuration::PositionFaultTolerant &&
         std::abs(a.ang - b.ang) <= angle && ZQUtility::radianDifference(a.turretAng, b.turretAng) <= angle;
}

void stepTanks(PhysicsWorld& world, std::span<Tank* const> advancing, std::span<Tank* const> standing, double dt,
               bool isQuick) {
  for (auto* tank : standing) tank->physical.settingAwake(false);
  if (isQuick) {
    for (auto* tank : advancing) tank->physical.fakeStep(dt);
  } else {
    world.step(dt);
  }
  // Needed after a quick step too, or its forces would add to the next step's.
  world.clearForces();
  for (auto* tank : standing) tank->physical.settingAwake(true);
}

}  // namespace karvo
