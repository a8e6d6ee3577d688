/*
 * Holds the tree together: parents and roots, world matrices, visibility and the controllers on a
 * node. A change of parent runs through the whole subtree, renewing root and visibility from the
 * top down, and is announced only afterwards. World matrices are instead computed from the
 * parent's. A node must be owned by a shared_ptr before it is moved, as setParent() and detach()
 * call shared_from_this().
 */
#include "engine/scene/SceneNode.h"

#include <algorithm>
#include <glm/matrix.hpp>
#include <stdexcept>

#include "base/Application.h"
#include "base/EngineSettings.h"
#include "engine/scene/Group.h"
#include "engine/scene/Transform3D.h"

namespace karvo {

namespace {
struct NodeCounter {
  uint32_t last = 0;
};

// The count belongs to the current application and starts at 1; without an application every
// number is 0.
uint32_t nextNumber() {
  auto* application = Application::current();
  return application ? ++application->ensure<NodeCounter>().last : 0;
}

std::string numbered(const char* className, uint32_t number) {
  return std::string(className) + "_" + std::to_string(number);
}

// Under a translation by (5, 0, 0), the vector (1, 0, 0) becomes (6, 0, 0), or stays (1, 0, 0)
// when the translation is skipped.
glm::vec3 apply(const glm::mat4& matrix, const glm::vec3& vector, bool skipTranslation) {
  return glm::vec3(matrix * glm::vec4(vector, skipTranslation ? 0.0f : 1.0f));
}
}  // namespace

AbstractSceneNode::AbstractSceneNode(const char* className)
    : className_(className),
      number_(nextNumber()),
      followsParents_(Application::current() && !engineSettings().simpleTransform) {}

AbstractSceneNode::~AbstractSceneNode() {
  for (auto& controller : controllers_) controller->targetRemoved(*this);
}

const std::string& AbstractSceneNode::name() const {
  if (name_.empty()) name_ = numbered(className_, number_);
  return name_;
}

std::string AbstractSceneNode::getDefaultSceneName(const AbstractSceneNode& node) {
  return numbered(node.className_, nextNumber());
}

Scene* AbstractSceneNode::scene() const { return root_->asScene(); }

void AbstractSceneNode::detach() {
  if (!parent_) return;
  Group& old = *parent_;
  // The parent's list may hold the last reference, and erasing the entry would then destroy the
  // node in the middle of this method.
  auto self = shared_from_this();
  // From the end, where removeAllChildren takes them.
  auto found = std::find(old.children_.rbegin(), old.children_.rend(), self);
  // base() of a reverse iterator lies one place behind its element, so the step forward is needed:
  // for the child at index 2, found.base() is at 3 and next(found).base() at 2.
  old.children_.erase(std::next(found).base());
  // leave() takes the node as its own root only once the parent is gone.
  parent_ = nullptr;
  leave(old);
  old.announce(*this, false);
}

void AbstractSceneNode::setParent(Group* parent) {
  if (parent == parent_) return;
  if (parent && asScene()) throw std::logic_error("A scene is always a root.");
  // Both checks come before detach(), so a refused move leaves the tree as it was.
  for (AbstractSceneNode* above = parent; above; above = above->parent_) {
    if (above == this) throw std::logic_error("A group cannot be put into itself.");
  }
  auto self = shared_from_this();
  // A move within one scene goes through here too, so controllers see the scene go and then come
  // back.
  detach();
  if (!parent) return;
  parent->children_.push_back(self);
  parent_ = parent;
  enter(*parent);
  parent->announce(*this, true);
}

void AbstractSceneNode::setRoot(AbstractSceneNode& root) {
  Scene* before = scene();
  root_ = &root;
  Scene* now = scene();
  if (before == now) return;
  // Goes over a copy, since a controller may add or remove others on this node while it is told.
  for (auto& controller : std::vector(controllers_)) controller->sceneChanged(*this, before, now);
}

void AbstractSceneNode::enter(Group& group) {
  setRoot(parent_->root());
  updateVisibility();
  if (auto* self = asGroup()) {
    for (auto& child : std::vector(self->children_)) {
      // A listener may have moved the child elsewhere in the meantime. The root is set before the
      // children are visited because they read it from their parent, while added_ fires for the
      // children first.
      if (child->parent_ == self) child->enter(group);
    }
  }
  added_.execute(*this, group);
}

void AbstractSceneNode::leave(Group& group) {
  setRoot(parent_ ? parent_->root() : *this);
  updateVisibility();
  if (auto* self = asGroup()) {
    auto children = self->children_;
    // Children leave in the reverse of the order in which they enter.
    for (size_t i = children.size(); i-- > 0;) {
      if (children[i]->parent_ == self) children[i]->leave(group);
    }
  }
  removed_.execute(*this, group);
}

glm::vec3 AbstractSceneNode::rotation() const {
  glm::vec3 translation, rotation, scale;
  decomposeMatrix(transform_, translation, rotation, scale);
  return rotation;
}

glm::vec3 AbstractSceneNode::scale() const {
  glm::vec3 translation, rotation, scale;
  decomposeMatrix(transform_, translation, rotation, scale);
  return scale;
}

void AbstractSceneNode::setRotation(double x, double y, double z) {
  // Only the matrix is stored, so the scale has to be recovered from it and built in again.
  // setScale() does the same with the rotation.
  transform_ = composeMatrix(glm::vec3(transform_[3]), {x, y, z}, scale());
}

void AbstractSceneNode::setScale(double x, double y, double z) {
  transform_ = composeMatrix(glm::vec3(transform_[3]), rotation(), {x, y, z});
}

void AbstractSceneNode::setLocalToWorldMatrix(const glm::mat4& matrix) {
  localToWorld_ = matrix;
  // Raises the version without firing localToWorldChanged_, unlike updateLocalToWorld().
  ++localToWorldVersion_;
}

void AbstractSceneNode::updateLocalToWorld() const {
  const glm::mat4 now = parent_ ? parent_->getLocalToWorldTransform() * transform_ : transform_;
  // The version rises only when the matrix really differs, so an equal version means an equal
  // matrix.
  if (now == localToWorld_) return;
  localToWorld_ = now;
  ++localToWorldVersion_;
  localToWorldChanged_.execute(const_cast<AbstractSceneNode&>(*this), localToWorld_);
}

glm::mat4 AbstractSceneNode::getWorldToLocalTransform() const {
  return followsParents_ ? glm::inverse(getLocalToWorldTransform()) : glm::mat4(1);
}

glm::vec3 AbstractSceneNode::localToWorld(const glm::vec3& vector, bool skipTranslation) const {
  return apply(getLocalToWorldTransform(), vector, skipTranslation);
}

glm::vec3 AbstractSceneNode::worldToLocal(const glm::vec3& vector, bool skipTranslation) const {
  return apply(getWorldToLocalTransform(), vector, skipTranslation);
}

void AbstractSceneNode::setVisible(bool visible) {
  if (visible_ == visible) return;
  visible_ = visible;
  updateVisibility();
  visibilityChanged_.execute(*this, visible);
}

void AbstractSceneNode::updateVisibility() {
  bool now = visible_ && !isCulled_ && (!parent_ || parent_->computedVisibility_);
  // Ends the walk where nothing changes: hiding a group inside a hidden one does not touch its
  // children.
  if (now == computedVisibility_) return;
  // Stored before the children are visited, because they read it from their parent.
  computedVisibility_ = now;
  visibilityUpdated();
  computedVisibilityChanged_.execute(*this, now);
  if (auto* self = asGroup()) {
    for (auto& child : std::vector(self->children_)) child->updateVisibility();
  }
}

AbstractSceneNode& AbstractSceneNode::addController(std::shared_ptr<SceneController> controller) {
  // The controller learns its node before its scene, and removeController() undoes this in
  // reverse. MeshVisibilityController depends on that: its sceneChanged() still uses the mesh that
  // targetRemoved() forgets.
  controller->targetAdded(*this);
  auto& added = *controllers_.emplace_back(std::move(controller));
  if (auto* now = scene()) added.sceneChanged(*this, nullptr, now);
  controllerAdded_.execute(*this, added);
  return *this;
}

AbstractSceneNode& AbstractSceneNode::removeController(const SceneController* controller) {
  auto found =
      std::find_if(controllers_.begin(), controllers_.end(), [&](auto& one) { return one.get() == controller; });
  if (found == controllers_.end()) throw std::invalid_argument("The controller is not on the node.");
  // Held here until the signal has fired. The last controller fills the gap, so the order is not
  // kept: removing A from A, B, C leaves C, B.
  auto removed = std::move(*found);
  *found = std::move(controllers_.back());
  controllers_.pop_back();
  if (auto* before = scene()) removed->sceneChanged(*this, before, nullptr);
  removed->targetRemoved(*this);
  controllerRemoved_.execute(*this, *removed);
  return *this;
}

bool AbstractSceneNode::hasController(const SceneController* controller) const {
  return std::any_of(controllers_.begin(), controllers_.end(), [&](auto& one) { return one.get() == controller; });
}

NodePtr AbstractSceneNode::cloneNode() const { throw std::logic_error("Must be overriden"); }

NodePtr AbstractSceneNode::clone(const CloneOptions& options) const {
  auto copy = cloneNode();
  ControllerCopies copies;
  cloneControllersInto(*copy, options, copies);
  return copy;
}

void AbstractSceneNode::cloneControllersInto(AbstractSceneNode& copy, const CloneOptions& options,
                                             ControllerCopies& copies) const {
  for (auto& controller : controllers_) {
    // One that acts on several nodes does so on their copies too.
    auto [known, isNew] = copies.try_emplace(controller.get());
    // A controller that is not to be copied keeps its null entry, so the options are asked once
    // for each controller, not for each node.
    if (isNew) {
      const auto action = options ? options(*controller) : ControllerAction::Clone;
      if (action == ControllerAction::Reassign) known->second = controller;
      if (action == ControllerAction::Clone) known->second = controller->cloneController();
    }
    if (known->second) copy.addController(known->second);
  }
  auto* from = const_cast<AbstractSceneNode*>(this)->asGroup();
  auto* to = copy.asGroup();
  if (!from || !to) return;
  // Children are matched by position, and the smaller count guards against a copy with fewer of
  // them.
  for (size_t i = 0; i < std::min(from->numChildren(), to->numChildren()); ++i) {
    from->children_[i]->cloneControllersInto(*to->children_[i], options, copies);
  }
}

}  // namespace karvo
