/*
 * Converts between a matrix and its translation, rotation and scale, and keeps the two in step for
 * Transform3D. Setters only mark the matrix as stale, and the next read or multiplication rebuilds
 * it. A matrix copied in is split into parts at once.
 */
#include "engine/scene/Transform3D.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

namespace karvo {

glm::mat4 composeMatrix(const glm::vec3& translation, const glm::vec3& rotation, const glm::vec3& scale) {
  float cx = std::cos(rotation.x), sx = std::sin(rotation.x);
  float cy = std::cos(rotation.y), sy = std::sin(rotation.y);
  float cz = std::cos(rotation.z), sz = std::sin(rotation.z);
  return {glm::vec4(cy * cz, cy * sz, -sy, 0) * scale.x,
          glm::vec4(sx * sy * cz - cx * sz, sx * sy * sz + cx * cz, sx * cy, 0) * scale.y,
          glm::vec4(cx * sy * cz + sx * sz, cx * sy * sz - sx * cz, cx * cy, 0) * scale.z, glm::vec4(translation, 1)};
}

void decomposeMatrix(const glm::mat4& matrix, glm::vec3& translation, glm::vec3& rotation, glm::vec3& scale) {
  translation = glm::vec3(matrix[3]);
  glm::vec3 axes[3];
  for (int i = 0; i < 3; ++i) {
    axes[i] = glm::vec3(matrix[i]);
    scale[i] = glm::length(axes[i]);
    if (scale[i] > 0) axes[i] /= scale[i];
  }
  // The first axis holds minus the sine of the Y angle in z. The clamp stops rounding beyond 1
  // from making asin return NaN.
  rotation.y = std::asin(std::clamp(-axes[0].z, -1.0f, 1.0f));
  if (std::abs(axes[0].z) < 0.99999f) {
    rotation.x = std::atan2(axes[1].z, axes[2].z);
    rotation.z = std::atan2(axes[0].y, axes[0].x);
  } else {
    // Turned upright, X and Z turn about the same axis: Z takes it all.
    rotation.x = 0;
    rotation.z = std::atan2(-axes[1].x, axes[1].y);
  }
}

void Transform3D::build() {
  matrix_ = composeMatrix(translation_, rotation_, scale_);
  stale_ = false;
}

glm::mat4& Transform3D::matrix3D() {
  if (stale_) {
    build();
    changed_ = true;
  }
  return matrix_;
}

void Transform3D::copyFormMatrix3D(const glm::mat4& matrix) {
  matrix_ = matrix;
  decomposeMatrix(matrix, translation_, rotation_, scale_);
  changed_ = true;
  stale_ = false;
}

void Transform3D::formPositionDirectionLength(const glm::vec3& position, const glm::vec3& direction, float length) {
  const glm::vec3 forward(0, 0, 1);
  float angle = std::acos(std::clamp(glm::dot(forward, direction), -1.0f, 1.0f));
  glm::vec3 axis = glm::cross(forward, direction);
  // The direction must have unit length for the angle to be right. Along or against Z the cross
  // product vanishes and could not be normalized; X then serves as the axis, and half a turn about
  // it reaches -Z.
  axis = glm::length(axis) > 1e-6f ? glm::normalize(axis) : glm::vec3(1, 0, 0);
  auto matrix = glm::rotate(glm::translate(glm::mat4(1), position), angle, axis);
  copyFormMatrix3D(glm::scale(matrix, {1, 1, length}));
}

void Transform3D::append(const glm::mat4& matrix) {
  // Pending changes of the parts have to enter first: left stale, the matrix would be rebuilt at
  // the next read and the product lost.
  if (stale_) build();
  matrix_ = matrix * matrix_;
  changed_ = true;
}

void Transform3D::prepend(const glm::mat4& matrix) {
  if (stale_) build();
  matrix_ = matrix_ * matrix;
  changed_ = true;
}

}  // namespace karvo
