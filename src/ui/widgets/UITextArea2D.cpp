#include "ui/widgets/UITextArea2D.h"

namespace karvo {

void UITextArea2D::init(double width, double height, RichListPtr list) {
  clear();
  text_ = std::make_shared<RichText>(width, std::move(list));
  text_->setTouchable(isMouseEnabled_);
  text_->setVisibleHeight(height);
  text_->compose();
  group2D().add(text_);
  open(width, height);
  measure();
}

void UITextArea2D::clear() {
  if (text_) text_->removeFromParent();
  text_ = nullptr;
}

void UITextArea2D::measure() { setContentSize(getAdaptX(text_->contentWidth()), getAdaptY(text_->contentHeight())); }

double UITextArea2D::updateText() {
  if (!text_) return 0;
  const bool wasEmpty = text_->contentHeight() == 0, wasAtFront = isAtFront();
  const double before = scroller().vertical().max;
  text_->compose();
  setNeedUpdatePrimitive(true);
  measure();
  scroller().resetPosition(0, getAdaptY(text_->scroll() - text_->y()));
  // As much as there is more of the text lies above the reader now.
  const double shift = wasEmpty || wasAtFront ? 0 : scroller().vertical().max - before;
  scroller().changeVerticalScrollPosition(scroller().getValidDelta(shift));
  return shift;
}

void UITextArea2D::updateTextRemoved() {
  // What went lay below: the reader stays, as far as there is still text.
  const double before = scroller().verticalScrollPosition();
  updateText();
  const double moved = scroller().verticalScrollPosition() - before;
  scroller().changeVerticalScrollPosition(scroller().getValidDelta(-moved));
}

double UITextArea2D::ccContentHeight() {
  if (!text_) return 0;
  text_->compose();
  return text_->contentHeight();
}

void UITextArea2D::moveToHead() {
  endTouch();
  scroller().resetPosition();
  if (!text_) return;
  text_->setScroll(0);
  text_->setY(0);
}

bool UITextArea2D::isAtFront() const {
  return scroller().vertical().position <= scroller().vertical().min + getAdaptY(FRONT_HEIGHT);
}

void UITextArea2D::setMouseEnabled(bool isEnabled) {
  isMouseEnabled_ = isEnabled;
  group2D().setTouchable(isEnabled);
  if (text_) text_->setTouchable(isEnabled);
}

void UITextArea2D::scrolled(double) {
  if (!text_) return;
  const double position = getAntiAdaptY(scroller().vertical().position);
  text_->setScroll(position);
  // Beyond its ends the text itself moves.
  text_->setY(text_->scroll() - position);
}

void UITextArea2D::setFromXml(const XmlNode& layout) {
  ScrollWindow::setFromXml(layout);
  setMouseEnabled(layout.get("mouseenable") == "true");
}

}  // namespace karvo
