#pragma once

namespace karvo {

class AbstractSceneNode;

// Seek the animations of a mesh, or of all meshes below a group, to a time and play or stop them.
class AnimationUtils {
 public:
  static void gotoAndPlay(AbstractSceneNode& node, double time);
  static void gotoAndStop(AbstractSceneNode& node, double time);
};

}  // namespace karvo
