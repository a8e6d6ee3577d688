/*
 * Wraps a text field that lives in the parent's 2D group, so adding, removing, placing and hiding
 * it are all passed on by hand. Each change is tested against the limit, with accepted_ as the
 * text to fall back on.
 */
#include "ui/widgets/UIInputText.h"

#include <regex>

namespace karvo {

UIInputText::UIInputText()
    : field_(std::make_shared<TextField>()), changed_(field_->signalChange.add(this, &UIInputText::onChange)) {}

UIInputText::~UIInputText() = default;

void UIInputText::setFromXml(const XmlNode& layout) {
  UIView::setFromXml(layout);
  // Without a width the field keeps its own size; with a width alone it keeps its height.
  if (width() > 0) field_->setSize(width(), height() > 0 ? height() : field_->boxHeight());
}

void UIInputText::onChange() {
  // The whole text must match: with [0-9]* and "12" accepted, typing "12a" puts "12" back.
  if (!inputLimitReg.empty() && !std::regex_match(field_->text(), std::regex(inputLimitReg))) {
    field_->setText(accepted_);
  }
  accepted_ = field_->text();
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
  accepted_ = field_->text();  // screens set it too
  // Nobody types into what a dialog covers.
  const bool isInReach = isEffectiveLayer() && computedVisible();
  field_->setTouchable(isInReach);
  if (!isInReach) field_->blur();
}

}  // namespace karvo
