/*
 * Finds the animation controllers on a mesh, or on the meshes below a group, and has each seek
 * before it plays or stops.
 */
#include "world/effects/AnimationUtils.h"

#include "engine/scene/Animation.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"

namespace karvo {

namespace {

void forEachAnimation(AbstractSceneNode& node, const std::function<void(AnimationController&)>& act) {
  const auto actOn = [&](const AbstractSceneNode& mesh) {
    for (const auto& controller : mesh.getControllersByType<AnimationController>()) act(*controller);
  };
  // Controllers on the group itself are left alone, and so is a node that is neither group nor
  // mesh.
  if (const auto* group = dynamic_cast<Group*>(&node)) {
    for (const auto& mesh : group->getDescendantsByType<Mesh>()) actOn(*mesh);
  } else if (dynamic_cast<Mesh*>(&node)) {
    actOn(node);
  }
}

}  // namespace

void AnimationUtils::gotoAndPlay(AbstractSceneNode& node, double time) {
  forEachAnimation(node, [time](AnimationController& animation) { animation.seek(time).play(); });
}

void AnimationUtils::gotoAndStop(AbstractSceneNode& node, double time) {
  forEachAnimation(node, [time](AnimationController& animation) { animation.seek(time).stop(); });
}

}  // namespace karvo
