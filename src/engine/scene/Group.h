#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/SceneNode.h"

namespace karvo {

class Mesh;
class ParserOptions;
class SceneLoader;
struct Ray;

// A node with ordered children, which it owns.
class Group : public AbstractSceneNode {
 public:
  Group() : Group("Group") {}
  explicit Group(const std::vector<NodePtr>& children);
  ~Group() override;

  size_t numChildren() const { return children_.size(); }
  size_t numDescendants() const { return numDescendants_; }
  const std::vector<NodePtr>& children() const { return children_; }
  bool contains(const AbstractSceneNode* node) const { return getChildIndex(node) >= 0; }
  int getChildIndex(const AbstractSceneNode* node) const;  // -1 when it is no direct child
  NodePtr getChildByName(std::string_view name) const;     // the first direct child of that name, or null
  NodePtr getChildAt(size_t position) const;               // null beyond the end

  // The nodes below that a path of names leads to, such as "tank/turret": at each step, all children of that
  // name.
  std::vector<NodePtr> get(std::string_view path) const;

  // Takes the node from the group that it was in.
  Group& addChild(const NodePtr& node);
  Group& addChildAt(const NodePtr& node, size_t position);
  Group& removeChild(const AbstractSceneNode* node);
  Group& removeChild(const NodePtr& node) { return removeChild(node.get()); }
  Group& removeChildAt(size_t position);
  Group& removeAllChildren();
  // Frees the textures and geometries of all meshes below, and removes the children.
  void disposeAllChildren();

  // Depth first, a node before its own children.
  template <class T>
  std::vector<std::shared_ptr<T>> getDescendantsByType() const {
    std::vector<std::shared_ptr<T>> result;
    collect(result);
    return result;
  }

  // The meshes below whose box the ray enters, nearest first.
  std::vector<std::shared_ptr<Mesh>> cast(const Ray& ray, double maxDistance = 1e30) const;

  // Adds a copy of the scene in the file as a child, now or when the file has arrived.
  std::shared_ptr<SceneLoader> load(const std::string& url, const std::shared_ptr<ParserOptions>& options = nullptr);
  std::shared_ptr<SceneLoader> loadBytes(const std::vector<uint8_t>& bytes,
                                         const std::shared_ptr<ParserOptions>& options = nullptr);
  void addLoader(const std::shared_ptr<SceneLoader>& loader);

  // (the group that received or lost the node, the node), for this group and every group above.
  Signal<Group&, AbstractSceneNode&>& descendantAdded() { return descendantAdded_.get("Group.descendantAdded"); }
  Signal<Group&, AbstractSceneNode&>& descendantRemoved() { return descendantRemoved_.get("Group.descendantRemoved"); }

  std::string toString() const;  // "[Group tank]"

 protected:
  explicit Group(const char* className) : AbstractSceneNode(className) {}
  NodePtr cloneNode() const override;
  Group* asGroup() override { return this; }
  // A subtree came or went, anywhere below.
  virtual void subtreeAdded(AbstractSceneNode&) {}
  virtual void subtreeRemoved(AbstractSceneNode&) {}

 private:
  friend class AbstractSceneNode;
  struct Pending {
    std::shared_ptr<SceneLoader> loader;
    Handle onComplete;
  };

  template <class T>
  void collect(std::vector<std::shared_ptr<T>>& into) const {
    for (auto& child : children_) {
      if (auto typed = std::dynamic_pointer_cast<T>(child)) into.push_back(std::move(typed));
      if (auto* group = dynamic_cast<const Group*>(child.get())) group->collect(into);
    }
  }
  void loaded(SceneLoader& loader);
  // Tells this group and those above of a subtree that came or went.
  void announce(AbstractSceneNode& node, bool isAdded);

  std::vector<NodePtr> children_;
  size_t numDescendants_ = 0;
  std::vector<Pending> pending_;
  LazySignal<Group&, AbstractSceneNode&> descendantAdded_, descendantRemoved_;
};

}  // namespace karvo
