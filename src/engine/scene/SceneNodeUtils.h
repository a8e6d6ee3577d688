#pragma once

#include <glm/mat4x4.hpp>

namespace karvo {

class AbstractSceneNode;

class SceneNodeUtils {
 public:
  // Places a node in the world. A group passes the matrix on to its visible children, each with its own
  // transform applied first. A null node is ignored.
  static void setLocalToWorld(AbstractSceneNode* node, const glm::mat4& matrix);
};

}  // namespace karvo
