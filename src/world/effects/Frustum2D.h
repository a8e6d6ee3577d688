#pragma once

#include <array>
#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>

namespace karvo {

// What a battle's camera has before it, between its left and right edges. Battles are flat, so height and
// distance hide nothing.
class Frustum2D {
 public:
  void setProjection(const glm::mat4& projection);
  // From the world to the camera. It is read at every test, so it has to outlive the frustum.
  void setTransform(const glm::mat4& worldToCamera) { transform_ = &worldToCamera; }
  // Some of it may be in view.
  bool testCircle(const glm::vec3& center, double radius) const;

 private:
  std::array<glm::vec4, 3> planes_{};  // near, left, right: direction inwards, and distance
  const glm::mat4* transform_ = nullptr;
};

}  // namespace karvo
