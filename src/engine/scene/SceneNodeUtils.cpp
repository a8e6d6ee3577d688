/*
 * Hands a matrix from the game down a tree of nodes, or stores it as the node's transform when
 * simpleTransform is off.
 */
#include "engine/scene/SceneNodeUtils.h"

#include "base/EngineSettings.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Group.h"

namespace karvo {

namespace {
void place(const Group& group, const glm::mat4& above) {
  // A hidden group is skipped with everything below it.
  for (auto& child : group.children()) {
    // A camera looks from where it is, shown or not.
    if (!child->computedVisibility() && !dynamic_cast<const Camera*>(child.get())) continue;
    auto world = above * child->transform();
    child->setLocalToWorldMatrix(world);
    if (auto* below = dynamic_cast<const Group*>(child.get())) place(*below, world);
  }
}
}  // namespace

void SceneNodeUtils::setLocalToWorld(AbstractSceneNode* node, const glm::mat4& matrix) {
  if (!node) return;
  if (!engineSettings().simpleTransform) {
    node->setTransform(matrix);
  } else if (auto* group = dynamic_cast<const Group*>(node)) {
    // The group's own transform and world matrix are left alone: the children build on the given
    // matrix directly.
    place(*group, matrix);
  } else {
    node->setLocalToWorldMatrix(matrix);
  }
}

}  // namespace karvo
