#pragma once

#include "ui/UIView.h"

namespace karvo {

// What both families of containers share.
class UIContainer : public UIView {
 public:
  ~UIContainer() override;

  bool isContainer() const override { return true; }
  const Children& children() const override { return children_; }

  void addChild(const std::shared_ptr<UIView>& view) {
    if (view) view->addToParent(this);
  }
  void removeChild(UIView* view, bool needDispose = false) {
    if (view) view->removeFromParent(needDispose);
  }
  void removeChildByName(std::string_view name, bool needDispose = false) { removeChild(child(name), needDispose); }

  void dispose() override;
  void removeFromParent(bool needDispose = false) override;
  UIView* hitTest(Point2D point) override;
  void screenAdapt(double ws, double hs) override;
  void resized(double width, double height) override;
  void update(double seconds) override;
  void updatePrimitive() override;
  void process() override;

 protected:
  Children* ownChildren() override { return &children_; }
  // Children of the highest layers first; among equal ones the last added, which is drawn on top.
  std::vector<UIView*> byLayer(bool touchableOnly) const;
  // The first child that answers the test, or this container.
  UIView* testChildren(Point2D point, bool touchableOnly, UIView* (UIView::*test)(Point2D));

 private:
  Children children_;
};

// A container for what the GPU draws ("vector" in layouts); it may hold containers of both families.
class UIViewContainer : public UIContainer {
 public:
  UIViewContainer();
  ~UIViewContainer() override;

  const std::shared_ptr<Group>& group3D() const override { return group3D_; }

  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void updatePrimitive() override;
  UIView* wheelTest(Point2D point) override;
  UIView* keyBoardTest() override;
  void setScaleX(double scale) override;
  void setScaleY(double scale) override;

 private:
  std::shared_ptr<Group> group3D_;
};

// A container for the display list only ("sprite2d"): dialogs, pop-ups, list rows. Without a parent it hangs
// itself below the window when it is displayed, under the view that stands on top.
class UIViewContainer2D : public UIContainer {
 public:
  UIViewContainer2D();

  std::string toString() const override;
  void dispose() override;
  void addToParent(UIView* parent) override;
  void screenAdapt(double ws, double hs) override;
  void setTouchable(bool touchable) override;
  // Itself, or a list in it.
  UIView* wheelTest(Point2D point) override;
  void setFromXml(const XmlNode& layout) override;
  // Measures itself by what lies on the display list.
  void updateRect() override;
  void display() override;
  void dismiss() override;
  void onloadResourcesCompleted() override;
};

}  // namespace karvo
