#pragma once

#include <algorithm>
#include <cmath>

namespace karvo {

// How a held direction becomes the turret's turn: slowly at first, faster the longer it is held.
class TurnAccumulator {
 public:
  // Away from zero to a whole number within the limit.
  static int wrap(double value, int limit) {
    const double whole = std::copysign(std::ceil(std::abs(value)), value);
    return static_cast<int>(std::clamp<double>(whole, -limit, limit));
  }

  // Gives the joystick's x for an acceleration of -30 to 30.
  int accX(double acceleration, double dt) {
    if (acceleration == 0 || std::isnan(acceleration)) {
      speed_ = 0;
      return 0;
    }
    if (acceleration * speed_ < 0) speed_ = 0;
    speed_ += acceleration * dt;
    const int x = wrap(speed_, 2000);
    speed_ *= std::clamp(1 - dt, 0.0, 1.0);
    return x;
  }
  void clear() { speed_ = 0; }

 private:
  double speed_ = 0;
};

}  // namespace karvo
