#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "world/effects/EntityDisplayPool.h"

namespace karvo {

// What a battle shows in many copies or for a short time: pickups, shadows, wrecks, marks and all effects. Whoever
// wants one names it and says where; everything is loaded before the battle begins.
class EntityDisplayManager {
 public:
  // A row of the tables: the name, and how many nodes are made in advance.
  struct Row {
    const char* name;
    size_t size;
  };
  static std::span<const Row> POOL_ITEM();          // models
  static std::span<const Row> STATIC_ITEM();        // procedural meshes
  static std::span<const Row> PARTICLE_LIST();      // effects of the system that suits the device
  static std::span<const Row> CPU_PARTICLE_LIST();  // … and those that always move on the processor

  static EntityDisplayManager* instance();  // made on first use

  // Begins to load everything for a battle whose things hang in that group.
  void preloadAll(const std::shared_ptr<Group>& parent, const Frustum2D& frustum);
  // Once all of it has arrived.
  void loadAll(const std::shared_ptr<Group>& parent, const Frustum2D& frustum);

  // Shows one at the transform, which its owner may move, until it is released. Returns its handle, never 0. It
  // is in view while the camera sees anything of that radius around it.
  uint32_t apply(const std::string& name, double radius, std::shared_ptr<Transform3D> transform);
  // Ignores handles that are not in use.
  void release(uint32_t handle);
  void update(double seconds);
  void releaseAll();

  const EntityDisplayPool* pool(const std::string& name) const;  // or null

 private:
  void build(const Row& row, NodePtr prototype, const std::shared_ptr<Group>& parent, const Frustum2D& frustum);

  std::map<std::string, EntityDisplayPool> pools_;
  std::unordered_map<uint32_t, EntityDisplayPool*> handles_;
  uint32_t lastHandle_ = 0;
};

}  // namespace karvo
