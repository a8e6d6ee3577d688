/*
 * Shows a masked part of longer content and lets touches and the wheel move it vertically. The
 * derived class calls open() and setContentSize(); each change of position then reaches it through
 * scrolled(). ScrollTouch feeds the scroller, and update() turns what it recorded into movement.
 */
#include "ui/widgets/ScrollWindow.h"

#include "media/display/DisplayShape.h"

namespace karvo {

ScrollWindow::ScrollWindow() : mask_(std::make_shared<DisplayShape>()) {
  scroller_.setPolicy(Scroller::HORIZONTAL, ScrollPolicy::OFF);
  scroller_.setPolicy(Scroller::VERTICAL, ScrollPolicy::ON);
  addEventListener(UIEventType::TOUCH, this, &ScrollWindow::onTouch);
  addEventListener(UIEventType::MOUSE_WHEEL, this, &ScrollWindow::onWheel);
  scroller_.addEventListener(UIEventType::VERTICAL_SCROLL, this, &ScrollWindow::onVerticalScroll);
}

ScrollWindow::~ScrollWindow() = default;

void ScrollWindow::dispose() {
  scroller_.removeEventListeners();
  scroller_.dispose();
  UIViewContainer2D::dispose();
}

// The empty viewport sets the position to 0, which resize() then keeps.
void ScrollWindow::open(double width, double height) {
  scroller_.screenAdapt(screenAdaptRatio().x, screenAdaptRatio().y);
  scroller_.init(Rectangle(), {});
  resize(width, height);
}

// The mask is drawn in design units, whereas the view and the scroller get pixels.
void ScrollWindow::resize(double width, double height) {
  mask_->clear();
  mask_->setFill(0xFFFFFF);
  mask_->rectangle(0, 0, width, height);
  group2D().setMask(mask_);
  setWidth(getAdaptX(width));
  setHeight(getAdaptY(height));
  scroller_.init(Rectangle{0, scroller_.vertical().position, this->width(), this->height()}, {});
}

void ScrollWindow::onTouch(UITouchEvent& event) {
  if (visible() && scrollable && followsTouches()) touch_.handle(event);
}

void ScrollWindow::onWheel(UIMouseWheelEvent& event) {
  if (visible() && scrollable) touch_.handle(event);
}

void ScrollWindow::update(double seconds) {
  // A dialog above takes the touch away.
  if (touch_.isPressed() && !isEffectiveLayer()) touch_.end();
  scroller_.update();
  UIViewContainer2D::update(seconds);
}

void ScrollWindow::resized(double width, double height) {
  const double before = this->height();
  UIViewContainer2D::resized(width, height);
  if (this->height() == before) return;
  fit(getAntiAdaptY(this->height()));
  // The end may have come nearer.
  const auto& axis = scroller_.vertical();
  // Goes through the setter, so that scrolled() hears of the step and the content follows.
  if (axis.position > axis.max) scroller_.setVerticalScrollPosition(axis.max);
}

void ScrollWindow::screenAdapt(double ws, double hs) {
  scroller_.screenAdapt(ws, hs);
  UIViewContainer2D::screenAdapt(ws, hs);
}

}  // namespace karvo
