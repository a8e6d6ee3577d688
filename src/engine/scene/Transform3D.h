#pragma once

#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

namespace karvo {

// T * Rz * Ry * Rx * S, for column vectors; angles in radians.
glm::mat4 composeMatrix(const glm::vec3& translation, const glm::vec3& rotation, const glm::vec3& scale);
void decomposeMatrix(const glm::mat4& matrix, glm::vec3& translation, glm::vec3& rotation, glm::vec3& scale);

// Where a displayed object stands. The matrix is built from the parts only when somebody reads it.
class Transform3D {
 public:
  void setTo(float x, float y, float z) { part(translation_) = {x, y, z}; }
  float x() const { return translation_.x; }
  float y() const { return translation_.y; }
  float z() const { return translation_.z; }
  void setX(float x) { part(translation_).x = x; }
  void setY(float y) { part(translation_).y = y; }
  void setZ(float z) { part(translation_).z = z; }
  const glm::vec3& translate() const { return translation_; }

  void setRotate(float x, float y, float z) { part(rotation_) = {x, y, z}; }
  float rotateX() const { return rotation_.x; }
  float rotateY() const { return rotation_.y; }
  float rotateZ() const { return rotation_.z; }
  void setRotateX(float angle) { part(rotation_).x = angle; }
  void setRotateY(float angle) { part(rotation_).y = angle; }
  void setRotateZ(float angle) { part(rotation_).z = angle; }

  void setScale(float x, float y, float z) { part(scale_) = {x, y, z}; }
  float scaleX() const { return scale_.x; }
  float scaleY() const { return scale_.y; }
  float scaleZ() const { return scale_.z; }
  void setScaleX(float scale) { part(scale_).x = scale; }
  void setScaleY(float scale) { part(scale_).y = scale; }
  void setScaleZ(float scale) { part(scale_).z = scale; }

  // Building the matrix sets the changed flag. Who alters it leaves the parts as they are, as append does.
  glm::mat4& matrix3D();
  const glm::mat4& matrix4x4() { return matrix3D(); }
  // Where its Z axis points, scaled.
  glm::vec3 direction3D() { return glm::vec3(matrix4x4()[2]); }

  void identity() { copyFormMatrix3D(glm::mat4(1)); }
  void copyFormMatrix3D(const glm::mat4& matrix);
  void copyForm(Transform3D& other) { copyFormMatrix3D(other.matrix4x4()); }
  // Carries the segment from (0, 0, 0) to (0, 0, 1) onto the one from `position`, `length` long.
  void formPositionDirectionLength(const glm::vec3& position, const glm::vec3& direction, float length);

  // After or before the matrix, without changing the parts: the next change of a part undoes it.
  void append(const glm::mat4& matrix);
  void prepend(const glm::mat4& matrix);

  bool hasChanged() const { return changed_ || stale_; }
  void setHasChanged(bool changed) { changed_ = changed; }
  bool matrixInvalidate() const { return stale_; }
  void setMatrixInvalidate(bool stale) { stale_ = stale; }

 private:
  glm::vec3& part(glm::vec3& of) {
    stale_ = true;
    return of;
  }
  void build();

  glm::vec3 translation_{0}, rotation_{0}, scale_{1};
  glm::mat4 matrix_{1};
  bool changed_ = true;
  bool stale_ = false;
};

}  // namespace karvo
