#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/SceneNode.h"

namespace karvo {

class Frustum2D;
class Group;
class ParticleEffect;
class Transform3D;

// Shows any number of copies of one mesh or effect with as many nodes as are in view at once.
class EntityDisplayPool {
 public:
  explicit EntityDisplayPool(std::string name) : name_(std::move(name)) {}
  ~EntityDisplayPool();

  // Nodes are copies of the prototype and hang, hidden while nobody needs them, in the parent.
  void initPool(std::shared_ptr<Group> parent, NodePtr protoNode, const Frustum2D& frustum, size_t size = 2);

  // Shows one more from the next update on, wherever its owner moves the transform. An effect that plays once
  // ends by itself. A transform serves one item.
  void apply(uint32_t handler, double radius, std::shared_ptr<Transform3D> transform);
  void release(uint32_t handler);
  void update(double seconds);
  // Takes all nodes from the parent, for good. Meshes of groups give up what they have on the GPU, unless others
  // draw it too.
  void releaseAll(bool dispose = true);

  const std::string& name() const { return name_; }
  size_t numItems() const { return items_.size(); }
  size_t numNodes() const { return numNodes_; }  // made so far

 private:
  struct PoolItem {
    uint32_t handler;
    double radius;
    std::shared_ptr<Transform3D> transform;
    NodePtr node = nullptr;
    double time = 0;  // seconds since it was applied
    bool inFrustum = false;
  };

  NodePtr makeNode();
  NodePtr takeNode(std::vector<NodePtr>& from) const;
  void free(NodePtr node);
  void show(PoolItem& item);

  std::string name_;
  std::shared_ptr<Group> parent_;
  NodePtr protoNode_;
  const ParticleEffect* protoEffect_ = nullptr;  // the prototype, where it is an effect
  const Frustum2D* frustum_ = nullptr;
  std::vector<PoolItem> items_;
  std::vector<NodePtr> free_;
  std::vector<NodePtr> freed_;  // in this frame
  size_t numNodes_ = 0;
};

}  // namespace karvo
