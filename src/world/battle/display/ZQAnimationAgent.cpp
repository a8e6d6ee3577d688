/*
 * Swings an angle in whole steps, one per update, and makes it a rotation about a level axis. The
 * agent steps all its shakes, multiplies their rotations into one and later applies that to a
 * transform, so update has to come before updateTransform in a frame.
 */
#include "world/battle/display/ZQAnimationAgent.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>

#include "engine/scene/Transform3D.h"

namespace karvo {

// A pendulum comes upright twice a round. Rounds count down, so that none, or as many as there can be, never end.
ZQAnimationShakeEx::ZQAnimationShakeEx(const Param& param)
    : axis_(std::cos(param.axisAng), 0, std::sin(param.axisAng)),
      roundsLeft_(param.pendulumStyle ? 2 * param.shakeRounds : param.shakeRounds),
      steps_(std::max(1, param.seperateSteps)),
      anglePerStep_(param.maxOffAngle / steps_),
      damping_(param.damping),
      isPendulum_(param.pendulumStyle) {}

const glm::mat4& ZQAnimationShakeEx::updateTransform(bool inFrustum) {
  if (!isShaking_) return transform_;
  if (current_ >= steps_) {
    direction_ = -1;
  } else if (current_ <= (isPendulum_ ? -steps_ : 0)) {
    direction_ = 1;
  }
  current_ += direction_;
  if (current_ == 0) {
    // Only the number of steps shrinks, not the angle of a step: with 0.2 radians in 4 steps and a
    // damping of 0.5, the next swing turns after 2 steps, at 0.1.
    steps_ = static_cast<int>(steps_ * damping_);
    isShaking_ = --roundsLeft_ != 0;
  }
  angle_ = isShaking_ ? angle_ + direction_ * anglePerStep_ : 0;
  // The angle moves on unseen too, so a shake that comes into view is where it would have been.
  if (inFrustum) transform_ = glm::rotate(glm::mat4(1), static_cast<float>(-angle_), axis_);
  return transform_;
}

const std::optional<glm::mat4>& ZQAnimationAgent::update(bool inFrustum) {
  together_.reset();
  std::erase_if(shakes_, [](const auto& shake) { return !shake.isShaking(); });
  for (auto shake = shakes_.rbegin(); shake != shakes_.rend(); ++shake) {
    const auto& turn = shake->updateTransform(inFrustum);
    if (inFrustum) together_ = turn * together_.value_or(glm::mat4(1));
  }
  return together_;
}

void ZQAnimationAgent::updateTransform(Transform3D& transform) const {
  if (!together_) return;
  const glm::vec3 place = transform.translate();
  transform.setMatrixInvalidate(true);
  // Read from right to left: the place goes to the origin, the turn happens there, and the place
  // goes back, so it stays put.
  transform.append(glm::translate(glm::translate(glm::mat4(1), place) * *together_, -place));
}

}  // namespace karvo
