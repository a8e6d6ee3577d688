/*
 * Turns joystick input into a damped turret velocity, integrates it into a wrapped angle, and then
 * picks the hull end that counts as the head. A step uses the velocity set just before it, and
 * getControlValueFrom runs the same formula backwards.
 */
#include "rules/PlayerTurretObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/ZQUtility.h"
#include "rules/NetworkFrameSync.h"
#include "rules/Tank.h"

namespace karvo {

using std::numbers::pi;

// Leaves headAng_ alone, so Tank::finishDrive can turn the angle back and still measure against
// the head chosen in step.
void PlayerTurretObject::setAngle(double angle) { angle_ = ZQUtility::wrapRadianTo2PI(angle); }

void PlayerTurretObject::applyJoysick(double x) {
  vel_ = x * tank_.numbers.turretAccFactor;
  if (vel_ != 0 && !tank_.scopeMode && std::abs(vel_) < BASE_VEL) vel_ = std::copysign(BASE_VEL, vel_);
}

void PlayerTurretObject::step(double dt) {
  orgVel_ = vel_;
  vel_ *= std::clamp(1 - dt * ANGULAR_DAMPING, 0.0, 1.0);
  setAngle(angle_ + vel_ * dt);
  updateHead();
}

void PlayerTurretObject::updateHead() { headAng_ = angle_ > pi / 2 && angle_ < 3 * pi / 2 ? pi : 0; }

double PlayerTurretObject::angDifferWithHead() const { return ZQUtility::wrapRadianToPNPI(angle_ - headAng_); }

void PlayerTurretObject::storeMoveState(MoveState& state) const {
  state.turretAng = angle_;
  state.turretVel = vel_;
}

void PlayerTurretObject::restoreMoveState(const MoveState& state) {
  setAngle(state.turretAng);
  preAngle_ = angle_;
  vel_ = orgVel_ = state.turretVel;
  updateHead();
}

std::optional<PlayerTurretObject::Control> PlayerTurretObject::getControlValueFrom(double yaw) const {
  const double factor = tank_.numbers.turretAccFactor;
  if (yaw == 0 || std::isnan(yaw) || factor == 0) return std::nullopt;
  constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;
  constexpr double damping = 1 - dt * ANGULAR_DAMPING;
  // Undoes the products of applyJoysick and step; the limit is a command value of 2000 after
  // Tank::drive's division by 30.
  const double control = std::clamp(yaw / dt / damping / factor, -2000 / 30.0, 2000 / 30.0);
  return Control{control, control * factor * damping * dt};
}

}  // namespace karvo
