/*
 * Keeps the ordered children of a scene node, a running count of the nodes below it, and the
 * loaders whose scenes are still to come. Adding and removing both go through the child's
 * setParent(), which changes children_; addChildAt() then only moves the entry to its place.
 * announce() carries a change up the chain of parents, so that counts, hooks and signals agree at
 * each level. Loading ends in addChild() too, with a copy of the loaded scene.
 */
#include "engine/scene/Group.h"

#include <algorithm>
#include <stdexcept>

#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/SceneLoader.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Mesh.h"

namespace karvo {

namespace {
const AbstractSceneNode& given(const AbstractSceneNode* child) {
  if (!child) throw std::invalid_argument("The 'child' parameter cannot be null.");
  return *child;
}
}  // namespace

Group::Group(const std::vector<NodePtr>& children) : Group("Group") {
  // The children need the finished object; they only note their parent here.
  for (auto& child : children) addChild(child);
}

Group::~Group() {
  // A child can outlive its group where others hold it, so its raw parent pointer has to be
  // cleared. It is set directly, because setParent(nullptr) would take entries out of children_
  // during this loop.
  for (auto& child : children_) {
    child->parent_ = nullptr;
    child->leave(*this);
  }
}

int Group::getChildIndex(const AbstractSceneNode* node) const {
  given(node);
  auto found = std::find_if(children_.begin(), children_.end(), [&](auto& one) { return one.get() == node; });
  return found == children_.end() ? -1 : static_cast<int>(found - children_.begin());
}

NodePtr Group::getChildByName(std::string_view name) const {
  for (auto& child : children_) {
    if (child->name() == name) return child;
  }
  return nullptr;
}

NodePtr Group::getChildAt(size_t position) const { return position < children_.size() ? children_[position] : nullptr; }

std::vector<NodePtr> Group::get(std::string_view path) const {
  // Takes one name per call. For "tank/turret", end is 4: children named "tank" are matched and
  // each is searched for "turret", so two tanks with one turret each give two nodes. Without a
  // slash, end is npos and the whole path is the name. A match that is no group ends its branch
  // unless it is the last step.
  const size_t end = path.find('/');
  std::vector<NodePtr> found;
  for (auto& child : children_) {
    if (child->name() != path.substr(0, end)) continue;
    if (end == path.npos) {
      found.push_back(child);
    } else if (auto* group = child->asGroup()) {
      auto below = group->get(path.substr(end + 1));
      found.insert(found.end(), below.begin(), below.end());
    }
  }
  return found;
}

Group& Group::addChild(const NodePtr& node) { return addChildAt(node, children_.size()); }

Group& Group::addChildAt(const NodePtr& node, size_t position) {
  if (!node) throw std::invalid_argument("Parameter 'scene' must not be null.");
  if (position > children_.size()) throw std::out_of_range("The position lies beyond the group's end.");
  node->setParent(this);
  auto current = std::find(children_.begin(), children_.end(), node);
  if (current == children_.end()) return *this;  // a listener moved it on
  // A node that was a child already leaves the size as it was, so the end position must come down
  // by one. With a, b, c and a moved to 3, position becomes 2 and the rotation gives b, c, a. The
  // rotation keeps the order of the others.
  position = std::min(position, children_.size() - 1);
  auto target = children_.begin() + static_cast<ptrdiff_t>(position);
  if (target < current) {
    std::rotate(target, current, current + 1);
  } else {
    std::rotate(current, current + 1, target + 1);
  }
  return *this;
}

Group& Group::removeChild(const AbstractSceneNode* node) {
  // For a node that is no child, -1 turns into the largest size_t, which removeChildAt() rejects
  // with its exception.
  return removeChildAt(static_cast<size_t>(getChildIndex(node)));
}

Group& Group::removeChildAt(size_t position) {
  if (position >= children_.size()) throw std::invalid_argument("The scene node is not a child of the caller.");
  // This copy of the pointer keeps the child alive through setParent(), even when the group held
  // the last reference.
  auto child = children_[position];
  child->setParent(nullptr);
  return *this;
}

Group& Group::removeAllChildren() {
  while (!children_.empty()) removeChildAt(children_.size() - 1);
  return *this;
}

std::string Group::toString() const { return std::string("[") + className_ + " " + name() + "]"; }

void Group::disposeAllChildren() {
  for (auto& mesh : getDescendantsByType<Mesh>()) mesh->dispose();
  removeAllChildren();
}

void Group::announce(AbstractSceneNode& node, bool isAdded) {
  auto* below = node.asGroup();
  // The node itself and all below it: a group with 3 descendants changes the count of each group
  // above by 4.
  size_t count = 1 + (below ? below->numDescendants_ : 0);
  for (Group* group = this; group;) {
    // Holds the group while its hook and listeners run, as a listener may drop the last other
    // reference. A group still in its constructor has no shared owner yet; lock() then gives null,
    // where shared_from_this() would throw.
    auto alive = group->weak_from_this().lock();
    if (isAdded) {
      group->numDescendants_ += count;
      group->subtreeAdded(node);
      group->descendantAdded_.execute(*this, node);
    } else {
      group->numDescendants_ -= count;
      group->subtreeRemoved(node);
      group->descendantRemoved_.execute(*this, node);
    }
    group = group->parent();
  }
}

std::vector<std::shared_ptr<Mesh>> Group::cast(const Ray& ray, double maxDistance) const {
  std::vector<std::pair<double, std::shared_ptr<Mesh>>> hits;
  for (auto& mesh : getDescendantsByType<Mesh>()) {
    double distance = mesh->cast(ray, maxDistance);
    if (distance >= 0) hits.emplace_back(distance, mesh);
  }
  // Stable, so meshes at equal distance stay in depth-first order.
  std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.first < b.first; });
  std::vector<std::shared_ptr<Mesh>> result;
  for (auto& hit : hits) result.push_back(std::move(hit.second));
  return result;
}

std::shared_ptr<SceneLoader> Group::load(const std::string& url, const std::shared_ptr<ParserOptions>& options) {
  auto& library = *ResourceLibrary::instance();
  auto loader = library.getItemAs<SceneLoader>(url);
  if (loader) {
    addLoader(loader);
  } else {
    loader = std::make_shared<SceneLoader>(options);
    // Registered before the library gets the loader, so that a completion during addItem() finds
    // this group listening.
    addLoader(loader);
    library.addItem(url, loader);
  }
  return loader;
}

std::shared_ptr<SceneLoader> Group::loadBytes(const std::vector<uint8_t>& bytes,
                                              const std::shared_ptr<ParserOptions>& options) {
  auto loader = std::make_shared<SceneLoader>(options);
  addLoader(loader);
  loader->loadBytes(bytes);
  return loader;
}

void Group::addLoader(const std::shared_ptr<SceneLoader>& loader) {
  if (loader->isComplete()) {
    if (loader->data()) addChild(loader->data()->clone());
    return;
  }
  // The callback holds a bare pointer to this group, so its handle is kept in pending_, a member
  // of the same group.
  Handle onComplete = loader->complete.add([this](ILoader& done) { loaded(static_cast<SceneLoader&>(done)); });
  pending_.push_back({loader, std::move(onComplete)});
}

void Group::loaded(SceneLoader& loader) {
  auto found = std::find_if(pending_.begin(), pending_.end(), [&](auto& one) { return one.loader.get() == &loader; });
  if (found == pending_.end()) return;
  // Taken out before addChild(), whose listeners may start further loads and so change pending_.
  // The local entry keeps the loader alive until the end. A loader added twice has two entries,
  // and each call uses up one.
  auto finished = std::move(*found);
  pending_.erase(found);
  // Another listener may have disposed it just now.
  if (auto node = finished.loader->data()) addChild(node->clone());
}

NodePtr Group::cloneNode() const {
  auto copy = std::make_shared<Group>();
  copy->setName(name());
  copy->setTransform(transform());
  for (auto& child : children_) copy->addChild(child->cloneNode());
  // The copy waits for the same loaders by itself and gets its own copy of each scene.
  for (auto& pending : pending_) copy->addLoader(pending.loader);
  return copy;
}

}  // namespace karvo
