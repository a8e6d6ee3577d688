#pragma once

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>
#include <numbers>

namespace karvo {

// What effect files call a radian: they were tuned with 57.3 degrees to each.
inline constexpr float FILE_RADIAN = 57.3f * std::numbers::pi_v<float> / 180;

// With a length of 1; zero stays zero.
inline glm::vec3 normalized(const glm::vec3& vector) {
  const float length = glm::length(vector);
  return length > 0 ? vector / length : glm::vec3(0);
}

// Turned about the axis, in radians. An axis without a length turns nothing.
inline glm::vec3 turned(const glm::vec3& vector, const glm::vec3& axis, float angle) {
  const glm::vec3 about = normalized(axis);
  if (about == glm::vec3(0)) return vector;
  const float c = std::cos(angle), s = std::sin(angle);
  return vector * c + glm::cross(about, vector) * s + about * (glm::dot(about, vector) * (1 - c));
}

}  // namespace karvo
