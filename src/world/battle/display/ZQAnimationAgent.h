#pragma once

#include <cstdint>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>
#include <optional>
#include <vector>

namespace karvo {

class Transform3D;

// Rocks something back and forth about a level axis, one step a frame.
class ZQAnimationShakeEx {
 public:
  struct Param {
    double maxOffAngle = 0;  // the widest swing, in radians
    uint32_t shakeRounds = 1;
    int seperateSteps = 1;  // from upright to the widest swing
    double axisAng = 0;
    double damping = 1;  // of the steps, each time it comes upright
    bool pendulumStyle = false;
  };
  explicit ZQAnimationShakeEx(const Param& param);

  bool isShaking() const { return isShaking_; }
  double angle() const { return angle_; }
  // The rotation is only made where it is seen.
  const glm::mat4& updateTransform(bool inFrustum);

 private:
  glm::vec3 axis_;
  uint32_t roundsLeft_;
  int steps_, current_ = 0, direction_ = 1;
  double anglePerStep_, damping_, angle_ = 0;
  bool isPendulum_, isShaking_ = true;
  glm::mat4 transform_{1};
};

// The shakes of one thing, which add up.
class ZQAnimationAgent {
 public:
  void add(const ZQAnimationShakeEx::Param& param) { shakes_.emplace_back(param); }
  void reset() { shakes_.clear(); }
  bool isShaking() const { return !shakes_.empty(); }
  // Nothing where nothing shakes, or nobody sees it.
  const std::optional<glm::mat4>& update(bool inFrustum);
  // Turns the transform about its own place, from how its parts have it.
  void updateTransform(Transform3D& transform) const;

 private:
  std::vector<ZQAnimationShakeEx> shakes_;
  std::optional<glm::mat4> together_;
};

}  // namespace karvo
