/*
 * Passes calls down a tree of views: a container handles resizing, updates and drawing state
 * itself, then hands them to its children, while a pointer test that it passes goes to the
 * children by layer. The two families differ in how they join a parent. One puts a 2D and a 3D
 * group into it; the other uses the display list and looks for a place below the top view. The
 * second kind needs both to be displayed and to have its files, so display() and
 * onloadResourcesCompleted() each check the other condition before attaching to the window.
 */
#include "ui/UIViewContainer.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/scene/Group.h"
#include "media/display/DisplayNode.h"
#include "ui/UISprite.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"

namespace karvo {

// ---- Both families

UIContainer::~UIContainer() {
  // Others may hold a child for longer.
  for (auto& one : children_) {
    // A child that outlives this container would keep a dangling parent pointer. One that already
    // points to another parent keeps it.
    if (one->parent() == this) one->setParent(nullptr);
  }
}

void UIContainer::dispose() {
  removeAllChildren(true);
  UIView::dispose();
}

void UIContainer::removeFromParent(bool needDispose) {
  if (hasGroup2D()) group2D().removeFromParent();
  UIView::removeFromParent(needDispose);
}

std::vector<UIView*> UIContainer::byLayer(bool touchableOnly) const {
  std::vector<UIView*> sorted;
  // The backward walk and the stable sort together give the order. Children A (layer 2), B (3) and
  // C (2), added in that order, are collected as C, B, A and sorted to B, C, A.
  for (auto one = children_.rbegin(); one != children_.rend(); ++one) {
    if ((*one)->visible() && (!touchableOnly || (*one)->touchable())) sorted.push_back(one->get());
  }
  std::stable_sort(sorted.begin(), sorted.end(), [](auto* a, auto* b) { return a->layer > b->layer; });
  return sorted;
}

UIView* UIContainer::testChildren(Point2D point, bool touchableOnly, UIView* (UIView::*test)(Point2D)) {
  for (auto* one : byLayer(touchableOnly)) {
    // All that follow have no higher layer.
    if (!one->isEffectiveLayer()) break;
    // Children are tested in coordinates relative to this container: with the container at (100,
    // 50), the point (120, 80) reaches them as (20, 30). If the hit is a UISprite the loop goes on
    // to the next child; a view found inside a sprite is returned.
    auto* hit = (one->*test)(point - position());
    // The empty part of a screen lets everything through to what lies below.
    if (hit && !dynamic_cast<UISprite*>(hit)) return hit;
  }
  return this;
}

UIView* UIContainer::hitTest(Point2D point) {
  // The container's own test comes first, so where it fails no child is asked. Where it succeeds
  // the result is not null, as testChildren falls back to the container.
  return UIView::hitTest(point) ? testChildren(point, true, &UIView::hitTest) : nullptr;
}

void UIContainer::screenAdapt(double ws, double hs) {
  UIView::screenAdapt(ws, hs);
  // The index and the size read anew on each pass keep the loop valid when a child's handler
  // changes the list, which could break iterators. If an earlier child leaves meanwhile, the next
  // one moves into its place and misses this pass.
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->screenAdapt(ws, hs);
}

void UIContainer::resized(double width, double height) {
  UIView::resized(width, height);
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->resized(width, height);
}

void UIContainer::update(double seconds) {
  UIView::update(seconds);
  // Updates may add and remove children; what they remove stays alive until the frame ends.
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->update(seconds);
}

void UIContainer::updatePrimitive() {
  UIView::updatePrimitive();
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->updatePrimitive();
  if (!hasGroup2D()) return;
  // The group takes converted coordinates; updateRect() converts them with getAdaptX and getAdaptY
  // when it reads the group.
  group2D().setPosition(getAntiAdaptX(x()), getAntiAdaptY(y()));
  group2D().setVisible(visible());
}

void UIContainer::process() {
  UIView::process();
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->process();
}

// ---- GPU

UIViewContainer::UIViewContainer() : group3D_(std::make_shared<Group>()) {}

UIViewContainer::~UIViewContainer() = default;

void UIViewContainer::addToParent(UIView* parent) {
  if (parent) {
    parent->group2D().add(sharedGroup2D());
    // A parent may have no 3D group; then just the 2D group is attached.
    if (auto& group = parent->group3D()) group->addChild(group3D_);
  }
  UIContainer::addToParent(parent);
}

void UIViewContainer::removeFromParent(bool needDispose) {
  // The 3D group is released here, the 2D group by the base class.
  if (group3D_->parent()) group3D_->setParent(nullptr);
  UIContainer::removeFromParent(needDispose);
}

void UIViewContainer::updatePrimitive() {
  group3D_->setVisible(visible());
  UIContainer::updatePrimitive();
}

UIView* UIViewContainer::wheelTest(Point2D point) {
  // Unlike hitTest, this also asks children that are not touchable.
  return UIView::wheelTest(point) ? testChildren(point, false, &UIView::wheelTest) : nullptr;
}

UIView* UIViewContainer::keyBoardTest() {
  if (!UIView::keyBoardTest()) return nullptr;
  for (auto* one : byLayer(false)) {
    if (!one->isEffectiveLayer()) break;
    auto* found = one->keyBoardTest();
    // A nested container answers with itself even if it has no listener, so an answer counts only
    // with a KEYBOARD listener. Otherwise the next child gets its chance.
    if (found && found->hasEventListener(UIEventType::KEYBOARD)) return found;
  }
  return this;
}

void UIViewContainer::setScaleX(double scale) {
  UIContainer::setScaleX(scale);
  // Children receive the same factor, not a product with their own: setScaleX(2) passes 2 to a
  // child whatever its scale was.
  for (auto& one : children()) one->setScaleX(scale);
}

void UIViewContainer::setScaleY(double scale) {
  UIContainer::setScaleY(scale);
  for (auto& one : children()) one->setScaleY(scale);
}

// ---- Display list

UIViewContainer2D::UIViewContainer2D() { group2D(); }

std::string UIViewContainer2D::toString() const {
  return fmt::format("{}, _isDisplayed:{}", UIContainer::toString(), isDisplayed());
}

void UIViewContainer2D::dispose() {
  // The view has to leave the window before it is disposed. The disposed() check keeps a repeated
  // call from dismissing it again.
  if (!disposed() && isDisplayed()) dismiss();
  UIContainer::dispose();
}

void UIViewContainer2D::addToParent(UIView* parent) {
  if (parent) {
    // Leaving the old group first keeps the index below correct. In [this, a, top], top moves to 1
    // after the removal, and inserting at 1 gives [a, this, top], just under the top view.
    group2D().removeFromParent();
    auto* manager = UIViewManager::instance();
    auto* top = manager ? manager->topView() : nullptr;
    auto& group = parent->group2D();
    const bool isBelow = top && top != this && top->layer > layer && parent == UIWindow::instance();
    // If the top view does not lie in this group, indexOf gives a negative number and the view
    // goes to the end.
    const int place = isBelow ? group.indexOf(top->group2D()) : -1;
    if (place >= 0) {
      group.insert(sharedGroup2D(), static_cast<size_t>(place));
    } else {
      group.add(sharedGroup2D());
    }
  }
  UIContainer::addToParent(parent);
}

void UIViewContainer2D::screenAdapt(double ws, double hs) {
  UIContainer::screenAdapt(ws, hs);
  group2D().setPosition(x() / ws, y() / hs);
}

void UIViewContainer2D::setTouchable(bool touchable) {
  if (this->touchable() == touchable) return;
  UIContainer::setTouchable(touchable);
  group2D().setTouchable(touchable);
}

UIView* UIViewContainer2D::wheelTest(Point2D point) {
  if (!UIView::wheelTest(point)) return nullptr;
  for (auto* one : byLayer(false)) {
    auto* hit = one->wheelTest(point - position());
    // Sprites are not skipped and layers are not checked here; a child's answer needs a
    // MOUSE_WHEEL listener, or else the container answers.
    if (hit && hit->hasEventListener(UIEventType::MOUSE_WHEEL)) return hit;
  }
  return this;
}

void UIViewContainer2D::setFromXml(const XmlNode& layout) {
  UIContainer::setFromXml(layout);
  param1 = layout.get("param1");
  param2 = layout.get("param2");
  group2D().setPosition(x(), y());
}

void UIViewContainer2D::updateRect() {
  for (auto& one : children()) one->updateRect();
  auto& group = group2D();
  // The size comes from the extent of the group, not from the width and height in the layout.
  initRect({getAdaptX(group.x()), getAdaptY(group.y()), getAdaptX(group.width()), getAdaptY(group.height())}, parent());
}

void UIViewContainer2D::display() {
  UIContainer::display();
  if (isLoadResourcesCompleted()) attachToWindow();
  updatePrimitive();
}

void UIViewContainer2D::dismiss() {
  // Leaves without being disposed, so the view can be displayed again, as UIViewManager does with
  // covered dialogs.
  if (parent()) removeFromParent();
  updatePrimitive();
  UIContainer::dismiss();
}

void UIViewContainer2D::onloadResourcesCompleted() {
  UIContainer::onloadResourcesCompleted();
  if (isDisplayed()) attachToWindow();
}

}  // namespace karvo
