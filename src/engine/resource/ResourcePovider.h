#pragma once

#include <cstdint>
#include <memory>

#include "engine/scene/SceneNode.h"

namespace karvo {

class Geometry;
class Mesh;
class ResourceController;

// Builds the flat things of a battle that come from no file. They share one square.
class ResourcePovider {
 public:
  explicit ResourcePovider(ResourceController& resources);

  NodePtr createItemShadow() const;
  NodePtr createTankShadow(double tankWidth = 4, double tankLength = 8) const;
  // A streak one unit long, from the origin along Z: two squares that cross.
  NodePtr createBullet() const;

 private:
  struct Look {
    const char* name;
    const char* texture;
    uint32_t blending;
    uint32_t layer;
    uint32_t format;
  };
  std::shared_ptr<Mesh> createQuad(const Look& look, const glm::mat4& transform) const;

  ResourceController& resources_;
  std::shared_ptr<Geometry> quad_;
};

}  // namespace karvo
