/*
 * Tests the eight corners of the mesh's box against the camera's planes and hands the result to
 * the mesh as one part of its visibility. A new mode takes effect at once, while movement is
 * noticed only when update() is called.
 */
#include "engine/scene/MeshVisibilityController.h"

#include <algorithm>

#include "engine/scene/Camera.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"

namespace karvo {

void MeshVisibilityController::setFrustumCulling(uint32_t mode) {
  frustumCulling_ = mode;
  update();
}

bool MeshVisibilityController::insideFrustum() const {
  auto* scene = mesh_ ? mesh_->scene() : nullptr;
  auto camera = scene ? scene->activeCamera() : nullptr;
  if (!camera || !mesh_->geometry() || !scene->bindings().propertyExists(Property::viewportWidth)) return true;
  const auto& box = mesh_->geometry()->boundingBox();
  glm::vec4 corners[8];
  for (int i = 0; i < 8; ++i) {
    // The bits of i choose the corner: 5 takes the maximum of x and z and the minimum of y.
    const glm::vec3 own((i & 1 ? box.maximum : box.minimum).x, (i & 2 ? box.maximum : box.minimum).y,
                        (i & 4 ? box.maximum : box.minimum).z);
    corners[i] = mesh_->getLocalToWorldTransform() * glm::vec4(own, 1);
  }
  const auto planes = camera->frustum();
  // Outside means that one plane has all eight corners behind it. A box beyond an edge of the
  // frustum may still count as inside.
  return std::none_of(planes.begin(), planes.end(), [&](const glm::vec4& plane) {
    return std::all_of(corners, corners + 8, [&](const glm::vec4& corner) { return glm::dot(plane, corner) < 0; });
  });
}

void MeshVisibilityController::update() {
  if (mesh_) setCulled(frustumCulling_ != 0 && !insideFrustum());
}

void MeshVisibilityController::setCulled(bool isCulled) {
  mesh_->isCulled_ = isCulled;
  mesh_->updateVisibility();
}

void MeshVisibilityController::targetAdded(AbstractSceneNode& node) { mesh_ = static_cast<Mesh*>(&node); }
void MeshVisibilityController::targetRemoved(AbstractSceneNode&) { mesh_ = nullptr; }

void MeshVisibilityController::sceneChanged(AbstractSceneNode&, Scene*, Scene* now) {
  // Outside a scene the mesh must not stay hidden by an old result.
  if (!now) setCulled(false);
}

}  // namespace karvo
