#pragma once

#include <glm/vec3.hpp>

#include "world/battle/EffectHandle.h"

namespace karvo {

// The tracer of one shot: a bright line that runs from the muzzle to where the shell ends, and shrinks into it.
class BulletLineDisplayObject {
 public:
  BulletLineDisplayObject(const GameplayWorld& world, const glm::vec3& start, const glm::vec3& end, double maxLength);
  // False once it has arrived.
  bool update(double seconds);

  double speed() const { return speed_; }    // units a second
  double length() const { return length_; }  // of what is seen of it now

 private:
  void placeLine();

  EffectHandle line_;
  glm::vec3 start_, direction_;
  double path_, moved_ = 0;
  double speed_, longest_, length_ = 0;
  bool isNew_ = true;
};

}  // namespace karvo
