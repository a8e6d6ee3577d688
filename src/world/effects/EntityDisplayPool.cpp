/*
 * Lends a small set of cloned nodes to a larger number of items. apply only notes an item; update
 * then ages the items, tests which are in view, takes nodes from those that are not and gives
 * nodes to those that are. Nodes go back to a free list, so a new one is only made when no spare
 * one is left. initPool has to come before apply, which otherwise does nothing.
 */
#include "world/effects/EntityDisplayPool.h"

#include "base/Application.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Group.h"
#include "engine/scene/SceneNodeUtils.h"
#include "engine/scene/Transform3D.h"
#include "system/Random.h"
#include "world/effects/Frustum2D.h"

namespace karvo {

EntityDisplayPool::~EntityDisplayPool() = default;

void EntityDisplayPool::initPool(std::shared_ptr<Group> parent, NodePtr protoNode, const Frustum2D& frustum,
                                 size_t size) {
  parent_ = std::move(parent);
  protoNode_ = std::move(protoNode);
  protoEffect_ = dynamic_cast<const ParticleEffect*>(protoNode_.get());
  // Only the address is kept: the frustum has to live until releaseAll.
  frustum_ = &frustum;
  for (size_t i = 0; i < size; ++i) free(makeNode());
}

NodePtr EntityDisplayPool::makeNode() {
  ++numNodes_;
  auto node = protoNode_->clone();
  // Hidden before the scene sees it.
  node->setVisible(false);
  parent_->addChild(node);
  return node;
}

void EntityDisplayPool::free(NodePtr node) {
  node->setVisible(false);
  free_.push_back(std::move(node));
}

// No two explosions of one place look the same.
NodePtr EntityDisplayPool::takeNode(std::vector<NodePtr>& from) const {
  if (from.empty()) return nullptr;
  auto index = from.size() - 1;
  if (protoEffect_) {
    index = static_cast<size_t>(Application::current()->ensure<Random>().below(static_cast<int>(from.size())));
  }
  std::swap(from[index], from.back());
  auto node = std::move(from.back());
  from.pop_back();
  return node;
}

void EntityDisplayPool::apply(uint32_t handler, double radius, std::shared_ptr<Transform3D> transform) {
  if (protoNode_) items_.push_back({handler, radius, std::move(transform)});
}

void EntityDisplayPool::release(uint32_t handler) {
  const auto item = std::find_if(items_.begin(), items_.end(), [&](auto& one) { return one.handler == handler; });
  if (item == items_.end()) return;
  if (item->node) free(std::move(item->node));
  items_.erase(item);
}

void EntityDisplayPool::update(double seconds) {
  std::erase_if(items_, [&](PoolItem& item) {
    item.time += seconds;
    const bool isOver = protoEffect_ && !protoEffect_->isValid(item.time);
    item.inFrustum = !isOver && frustum_->testCircle(item.transform->translate(), item.radius);
    // Nodes are collected from all items before any is shown, so that the second loop can pass
    // them on without making new ones.
    if (!item.inFrustum && item.node) freed_.push_back(std::exchange(item.node, nullptr));
    return isOver;
  });
  for (auto& item : items_) {
    if (item.inFrustum) show(item);
  }
  for (auto& node : freed_) free(std::move(node));
  freed_.clear();
}

void EntityDisplayPool::show(PoolItem& item) {
  const bool isNew = !item.node;
  if (isNew) {
    item.node = takeNode(freed_);
    if (!item.node) item.node = takeNode(free_);
    if (!item.node) item.node = makeNode();
    item.node->setVisible(true);
  }
  auto* effect = protoEffect_ ? static_cast<ParticleEffect*>(item.node.get()) : nullptr;
  if (isNew && effect) effect->reset();
  // A node just taken may still stand where its last item was, so it is placed even if the
  // transform has not changed.
  if (isNew || item.transform->hasChanged()) {
    const auto& place = item.transform->matrix4x4();
    if (effect) {
      effect->setLocalToWorld(place);
    } else {
      SceneNodeUtils::setLocalToWorld(item.node.get(), place);
    }
    // The flag belongs to the transform, not to the item: a second item sharing it would miss the
    // move.
    item.transform->setHasChanged(false);
  }
  // Time ran on while the item was out of view, so the effect resumes where it would be by now.
  if (effect) effect->seek(item.time);
}

void EntityDisplayPool::releaseAll(bool dispose) {
  for (auto& item : items_) {
    if (item.node) free(std::move(item.node));
  }
  items_.clear();
  // The nodes of the items are in this list too by now, so one loop takes out everything.
  for (const auto& node : free_) {
    if (node->parent() == parent_.get()) parent_->removeChild(node);
    if (auto* group = dispose ? dynamic_cast<Group*>(node.get()) : nullptr) group->disposeAllChildren();
  }
  free_.clear();
  parent_ = nullptr;
  protoNode_ = nullptr;
  protoEffect_ = nullptr;
  frustum_ = nullptr;
}

}  // namespace karvo
