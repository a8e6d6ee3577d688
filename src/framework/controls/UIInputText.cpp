/*
 * Pairs a view from the layout with a text field that does the actual input. The field hangs in
 * the parent's 2D group, not below this view, so attaching, removal, visibility and position are
 * each passed on to it here.
 */
#include "framework/controls/UIInputText.h"

namespace karvo {

UIInputText::UIInputText() : field_(std::make_shared<TextField>()) {}

UIInputText::~UIInputText() = default;

void UIInputText::setFromXml(const XmlNode& layout) {
  UIView::setFromXml(layout);
  // A layout without a positive width and height leaves the field's own size alone.
  if (width() > 0 && height() > 0) field_->setSize(width(), height());
}

void UIInputText::addToParent(UIView* parent) {
  UIView::addToParent(parent);
  parent->group2D().add(field_);
}

void UIInputText::removeFromParent(bool needDispose) {
  field_->blur();
  field_->removeFromParent();
  UIView::removeFromParent(needDispose);
}

void UIInputText::updatePrimitive() {
  UIView::updatePrimitive();
  field_->setVisible(visible());
  field_->setPosition(getAntiAdaptX(x()), getAntiAdaptY(y()));
}

void UIInputText::update(double seconds) {
  UIView::update(seconds);
  // Nobody types into what a dialog covers.
  if (field_->hasFocus() && !(isEffectiveLayer() && computedVisible())) field_->blur();
}

}  // namespace karvo
