#pragma once

#include <cstdint>

#include "engine/scene/SceneNode.h"

namespace karvo {

class Mesh;

// Hides a mesh while the scene's camera does not see its box. Only meshes that are made while
// EngineSettings::simpleTransform is off have one.
class MeshVisibilityController : public SceneController {
 public:
  uint32_t frustumCulling() const { return frustumCulling_; }  // 0 is off
  void setFrustumCulling(uint32_t mode);
  // True where nothing looks.
  bool insideFrustum() const;

  // Once a frame, when everything has moved.
  void update();

  void targetAdded(AbstractSceneNode& node) override;
  void targetRemoved(AbstractSceneNode& node) override;
  void sceneChanged(AbstractSceneNode& node, Scene* before, Scene* now) override;

 private:
  void setCulled(bool isCulled);

  Mesh* mesh_ = nullptr;
  uint32_t frustumCulling_ = 1;
};

}  // namespace karvo
