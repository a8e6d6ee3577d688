/*
 * Derives three planes from a projection and tests circles against them in camera space.
 */
#include "world/effects/Frustum2D.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace karvo {

void Frustum2D::setProjection(const glm::mat4& projection) {
  const auto rows = glm::transpose(projection);
  planes_ = {rows[2], rows[3] + rows[0], rows[3] - rows[0]};
  for (auto& plane : planes_) {
    const float length = glm::length(glm::vec3(plane));
    // Unit length makes the dot product a distance that compares with the radius; a plane without
    // direction becomes zero and hides nothing.
    plane = length > 0 ? plane / length : glm::vec4(0);
  }
}

bool Frustum2D::testCircle(const glm::vec3& center, double radius) const {
  const glm::vec4 place = transform_ ? *transform_ * glm::vec4(center, 1) : glm::vec4(center, 1);
  for (const auto& plane : planes_) {
    if (glm::dot(plane, place) < -radius) return false;
  }
  return true;
}

}  // namespace karvo
