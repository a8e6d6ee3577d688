#pragma once

#include <memory>

#include "base/Handle.h"
#include "engine/scene/Transform3D.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

// A model or effect of the battle's pools, together with the place that it follows.
struct EffectHandle {
  std::shared_ptr<Transform3D> place;
  Handle look;

  void show(const GameplayWorld& world, const char* name, double radius, const glm::mat4& at) {
    auto transform = std::make_shared<Transform3D>();
    transform->copyFormMatrix3D(at);
    follow(world, name, radius, std::move(transform));
  }
  void follow(const GameplayWorld& world, const char* name, double radius, std::shared_ptr<Transform3D> transform) {
    place = std::move(transform);
    look = world.show(name, radius, place);
  }
  void reset() { *this = {}; }
  explicit operator bool() const { return place != nullptr; }
};

// For effects that end by themselves.
inline void showOnce(const GameplayWorld& world, const char* name, double radius, const glm::mat4& at) {
  EffectHandle effect;
  effect.show(world, name, radius, at);
  effect.look.release();
}

}  // namespace karvo
