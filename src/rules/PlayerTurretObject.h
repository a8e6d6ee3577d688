#pragma once

#include <optional>

#include "net/UserCmd.h"

namespace karvo {

class Tank;

// The turret's angle, relative to the hull, and which end of the hull counts as its head.
class PlayerTurretObject {
 public:
  static constexpr double ANGULAR_DAMPING = 1;
  static constexpr double BASE_VEL = 0.1;  // the slowest turn outside scope mode

  explicit PlayerTurretObject(Tank& tank) : tank_(tank) {}

  double angle() const { return angle_; }
  void setAngle(double angle);
  double vel() const { return vel_; }
  double orgVel() const { return orgVel_; }  // before this step's damping
  double headAng() const { return headAng_; }
  double preAngle() const { return preAngle_; }

  void savePreMoveState() { preAngle_ = angle_; }
  void applyJoysick(double x);
  void step(double dt);
  bool isHeadReverse() const { return headAng_ != 0; }
  void setAngEqualToHeadAng(double offset = 0) { setAngle(headAng_ + offset); }
  double angDifferWithHead() const;
  void storeMoveState(MoveState& state) const;
  void restoreMoveState(const MoveState& state);

  struct Control {
    double control = 0;  // the joystick's standard value
    double ang = 0;      // the turn that it gives
  };
  // What turns the turret by this much in one step, as far as the joystick goes.
  std::optional<Control> getControlValueFrom(double yaw) const;

 private:
  void updateHead();

  Tank& tank_;
  double vel_ = 0;
  double orgVel_ = 0;
  double angle_ = 0;
  double preAngle_ = 0;
  double headAng_ = 0;
};

}  // namespace karvo
