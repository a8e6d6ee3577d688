/*
 * Moves a tracer from its start along a straight path by changing the transform that it shares
 * with the shown line, one update() a frame, until update() returns false.
 */
#include "world/battle/display/BulletLineDisplayObject.h"

#include <algorithm>
#include <glm/geometric.hpp>

namespace karvo {

// A path of 100 gives a speed of 500 and a line of at most 50; any path over 60 takes 0.2 seconds.
// Start and end must differ, or there is no direction.
BulletLineDisplayObject::BulletLineDisplayObject(const GameplayWorld& world, const glm::vec3& start,
                                                 const glm::vec3& end, double maxLength)
    : start_(start),
      direction_(glm::normalize(end - start)),
      path_(maxLength),
      speed_(std::max(300.0, maxLength * 5)),
      longest_(std::max(50.0, speed_ / 12)) {
  line_.place = std::make_shared<Transform3D>();
  placeLine();
  line_.look = world.show("bullet", length_, line_.place);
}

void BulletLineDisplayObject::placeLine() {
  length_ = std::min(longest_, path_ - moved_);
  line_.place->formPositionDirectionLength(start_ + direction_ * static_cast<float>(moved_), direction_,
                                           static_cast<float>(length_));
}

// The first frame shows it at the muzzle.
bool BulletLineDisplayObject::update(double seconds) {
  if (std::exchange(isNew_, false)) return true;
  moved_ += speed_ * seconds;
  if (moved_ >= path_) return false;
  placeLine();
  return true;
}

}  // namespace karvo
