#pragma once

#include <cstdint>
#include <functional>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/LazySignal.h"

namespace karvo {

class AbstractSceneNode;
class Group;
class Scene;

using NodePtr = std::shared_ptr<AbstractSceneNode>;

// Something attached to a scene node that acts on it, such as an animation.
class SceneController {
 public:
  virtual ~SceneController() = default;
  virtual void targetAdded(AbstractSceneNode&) {}
  virtual void targetRemoved(AbstractSceneNode&) {}
  // The node entered or left a scene while attached.
  virtual void sceneChanged(AbstractSceneNode&, Scene* /*before*/, Scene* /*now*/) {}
  // For a copy of the node; null where the copy needs none, or makes its own.
  virtual std::shared_ptr<SceneController> cloneController() const { return nullptr; }
};

// What a copied node does with a controller: does without, shares it, or gets a copy.
enum class ControllerAction { Ignore, Reassign, Clone };
using CloneOptions = std::function<ControllerAction(const SceneController&)>;  // none: all are copied

// A node of the one tree that holds the 3D world and the sprites of the interface. World matrices are
// not derived from the parents: the game writes them with SceneNodeUtils::setLocalToWorld. Only nodes that
// are made while EngineSettings::simpleTransform is off follow their parents.
class AbstractSceneNode : public std::enable_shared_from_this<AbstractSceneNode> {
 public:
  virtual ~AbstractSceneNode();
  AbstractSceneNode(const AbstractSceneNode&) = delete;
  AbstractSceneNode& operator=(const AbstractSceneNode&) = delete;

  // The class name and a running number, unless it was set.
  const std::string& name() const;
  void setName(std::string name) { name_ = std::move(name); }
  // The class name and the next number.
  static std::string getDefaultSceneName(const AbstractSceneNode& node);

  Group* parent() const { return parent_; }
  void setParent(Group* parent);
  AbstractSceneNode& root() const { return *root_; }
  Scene* scene() const;

  // Relative to the matrix that the game writes to the group above.
  const glm::mat4& transform() const { return transform_; }
  void setTransform(const glm::mat4& transform) { transform_ = transform; }
  double translationX() const { return transform_[3].x; }
  double translationY() const { return transform_[3].y; }
  double translationZ() const { return transform_[3].z; }
  void setTranslation(double x, double y, double z) { transform_[3] = {x, y, z, 1}; }
  void setTranslationX(double x) { transform_[3].x = static_cast<float>(x); }
  void setTranslationY(double y) { transform_[3].y = static_cast<float>(y); }
  void setTranslationZ(double z) { transform_[3].z = static_cast<float>(z); }
  glm::vec3 rotation() const;  // radians, about X, then Y, then Z
  void setRotation(double x, double y, double z);
  double rotationX() const { return rotation().x; }
  double rotationY() const { return rotation().y; }
  double rotationZ() const { return rotation().z; }
  void setRotationX(double angle) { setRotation(angle, rotationY(), rotationZ()); }
  void setRotationY(double angle) { setRotation(rotationX(), angle, rotationZ()); }
  void setRotationZ(double angle) { setRotation(rotationX(), rotationY(), angle); }
  glm::vec3 scale() const;
  void setScale(double x, double y, double z);
  double scaleX() const { return scale().x; }
  double scaleY() const { return scale().y; }
  double scaleZ() const { return scale().z; }
  void setScaleX(double factor) { setScale(factor, scaleY(), scaleZ()); }
  void setScaleY(double factor) { setScale(scaleX(), factor, scaleZ()); }
  void setScaleZ(double factor) { setScale(scaleX(), scaleY(), factor); }

  // Whether the world matrix comes from the transforms of the node and all groups above.
  bool followsParents() const { return followsParents_; }
  const glm::mat4& getLocalToWorldTransform() const {
    if (followsParents_) updateLocalToWorld();
    return localToWorld_;
  }
  // Grows with every change of the world matrix.
  uint32_t localToWorldVersion() const {
    if (followsParents_) updateLocalToWorld();
    return localToWorldVersion_;
  }
  void setLocalToWorldMatrix(const glm::mat4& matrix);
  // Only that of a camera is kept where the game writes the world matrices; it is the identity elsewhere.
  virtual glm::mat4 getWorldToLocalTransform() const;
  glm::vec3 localToWorld(const glm::vec3& vector, bool skipTranslation = false) const;
  glm::vec3 worldToLocal(const glm::vec3& vector, bool skipTranslation = false) const;

  bool visible() const { return visible_; }
  void setVisible(bool visible);
  // Its own visibility and that of all groups above.
  bool computedVisibility() const { return computedVisibility_; }

  AbstractSceneNode& addController(std::shared_ptr<SceneController> controller);
  AbstractSceneNode& removeController(const SceneController* controller);
  size_t numControllers() const { return controllers_.size(); }
  const std::shared_ptr<SceneController>& getController(size_t index) const { return controllers_.at(index); }
  bool hasController(const SceneController* controller) const;
  template <class T>
  std::vector<std::shared_ptr<T>> getControllersByType() const {
    std::vector<std::shared_ptr<T>> result;
    for (auto& one : controllers_) {
      if (auto typed = std::dynamic_pointer_cast<T>(one)) result.push_back(std::move(typed));
    }
    return result;
  }

  // A copy of the node and all below it, with copies of their controllers.
  NodePtr clone(const CloneOptions& options = nullptr) const;

  // (node, group): the group is the one that the node, or an ancestor of it, was attached to.
  Signal<AbstractSceneNode&, Group&>& added() { return added_.get("AbstractSceneNode.added"); }
  Signal<AbstractSceneNode&, Group&>& removed() { return removed_.get("AbstractSceneNode.removed"); }
  Signal<AbstractSceneNode&, SceneController&>& controllerAdded() {
    return controllerAdded_.get("AbstractSceneNode.controllerAdded");
  }
  Signal<AbstractSceneNode&, SceneController&>& controllerRemoved() {
    return controllerRemoved_.get("AbstractSceneNode.controllerRemoved");
  }
  // Raised only while the matrix follows the parents, when it is next read or drawn.
  Signal<AbstractSceneNode&, const glm::mat4&>& localToWorldTransformChanged() {
    return localToWorldChanged_.get("AbstractSceneNode.localToWorldChanged");
  }
  Signal<AbstractSceneNode&, bool>& visibilityChanged() { return visibilityChanged_.get("visibilityChanged"); }
  Signal<AbstractSceneNode&, bool>& computedVisibilityChanged() {
    return computedVisibilityChanged_.get("computedVisibilityChanged");
  }

 protected:
  explicit AbstractSceneNode(const char* className);
  // A copy with its subtree, without controllers. A class that lacks it cannot be cloned.
  virtual NodePtr cloneNode() const;
  // After the node itself changed, before its signal.
  virtual void visibilityUpdated() {}
  virtual Scene* asScene() { return nullptr; }
  virtual Group* asGroup() { return nullptr; }

 private:
  friend class Group;
  friend class MeshVisibilityController;
  using ControllerCopies = std::map<const SceneController*, std::shared_ptr<SceneController>>;
  void detach();
  void enter(Group& group);  // this node and all below hear of it
  void leave(Group& group);
  void updateVisibility();
  void setRoot(AbstractSceneNode& root);
  void cloneControllersInto(AbstractSceneNode& copy, const CloneOptions& options, ControllerCopies& copies) const;
  void updateLocalToWorld() const;

  const char* className_;
  uint32_t number_;
  mutable std::string name_;
  Group* parent_ = nullptr;
  AbstractSceneNode* root_ = this;
  glm::mat4 transform_{1};
  mutable glm::mat4 localToWorld_{1};
  mutable uint32_t localToWorldVersion_ = 0;
  const bool followsParents_;
  bool visible_ = true;
  bool isCulled_ = false;  // out of the camera's sight
  bool computedVisibility_ = true;
  std::vector<std::shared_ptr<SceneController>> controllers_;
  LazySignal<AbstractSceneNode&, Group&> added_, removed_;
  LazySignal<AbstractSceneNode&, SceneController&> controllerAdded_, controllerRemoved_;
  mutable LazySignal<AbstractSceneNode&, const glm::mat4&> localToWorldChanged_;
  LazySignal<AbstractSceneNode&, bool> visibilityChanged_, computedVisibilityChanged_;
};

}  // namespace karvo
