/*
 * Turns a drag into an offset that the steering is read from. hitTest claims the touch for the
 * whole widget, onTouch notes where it began and keeps the limited way from there in offset_, and
 * steer turns that into a value when asked. The pictures are moved separately by placeStick, so
 * what is seen and what is steered may differ. setDefault brings both back to rest.
 */
#include "ui/widgets/UIJoystick.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "ui/display/UIImage.h"
#include "ui/events/UITouch.h"

namespace karvo {

UIJoystick::UIJoystick() { addEventListener(UIEventType::TOUCH, this, &UIJoystick::onTouch); }

void UIJoystick::initExt(double validRange, double invalidRange, double errorRange, double uirange) {
  validRange_ = validRange;
  invalidRange_ = invalidRange;
  errorRange_ = errorRange;
  uirange_ = uirange;
}

void UIJoystick::setFromXml(const XmlNode& layout) {
  UIViewContainer::setFromXml(layout);
  initExt(layout.number("validrange"), layout.number("invalidrange"), layout.number("errorrange"),
          layout.number("uirange"));
}

UIView* UIJoystick::hitTest(Point2D point) {
  return touchable() && touchRect().contains(point.x, point.y) ? this : nullptr;
}

void UIJoystick::update(double seconds) {
  // A stick still held when its layer stops being effective is let go here, without waiting for
  // ENDED. Later moves of that finger are ignored until a new BEGAN.
  if (isPressed_ && !isEffectiveLayer()) setDefault();
  UIViewContainer::update(seconds);
}

void UIJoystick::screenAdapt(double ws, double hs) {
  const double factor = std::min(ws, hs) / std::min(screenAdaptRatio().x, screenAdaptRatio().y);
  for (double* range : {&validRange_, &invalidRange_, &errorRange_}) *range *= factor;
  UIViewContainer::screenAdapt(ws, hs);
}

void UIJoystick::onTouch(UITouchEvent& event) {
  auto* touch = event.getTouch(this);
  if (!touch) return setDefault();
  if (touch->phase == UITouchPhase::BEGAN && !isPressed_) {
    isPressed_ = true;
    begin_ = touch->pos();
    showStick("JoyStick_HL.png");
  } else if (touch->phase == UITouchPhase::MOVED && isPressed_) {
    offset_ = glm::clamp(touch->pos() - begin_, -validRange_, validRange_);
    // Placed before the dead bands below, so the picture follows the finger even where the
    // steering reads 0.
    placeStick(offset_);
    // Driving straight on, a thumb drifts to the side.
    if (std::abs(offset_.y) < invalidRange_) offset_.y = 0;
    // The length is taken after y may have become 0. With a dead band of 10 and an errorRange_ of
    // 30, (5, 40) loses its x, while (5, 20) keeps it.
    if (std::abs(offset_.x) < invalidRange_ && glm::length(offset_) > errorRange_) offset_.x = 0;
  } else if (touch->phase == UITouchPhase::ENDED || touch->phase == UITouchPhase::DEACTIVED) {
    setDefault();
  }
}

void UIJoystick::setDefault() {
  isPressed_ = false;
  offset_ = {0, 0};
  showStick("JoyStick.png");
  placeStick(offset_);
}

void UIJoystick::showStick(const char* frame) {
  for (auto& one : children()) {
    auto* image = one->info == "stick" ? dynamic_cast<UIImage*>(one.get()) : nullptr;
    if (image) image->setFrame(frame);
  }
}

void UIJoystick::placeStick(Point2D offset) {
  // The picture stops at three quarters of the range: with 100, an offset of (100, 0) is drawn at
  // (75, 0). The offset is a copy, so offset_ keeps its full length.
  const double reach = validRange_ * 0.75, length = glm::length(offset);
  if (length > reach) offset *= reach / length;
  for (auto& one : children()) {
    if (one->info == "stick" || one->name() == "hl") one->setAlignPointPosition(offset);
  }
  setNeedUpdatePrimitive(true);
}

double UIJoystick::steer(double offset) const {
  constexpr double most = 30;
  // With ranges of 100 and 20, an offset of -40 gives 40 / 80 * 30 = 15, and from -80 on it stays
  // at 30. Without any range left the result is 0, which also avoids dividing by 0.
  const double range = validRange_ - uirange_;
  return range > 0 ? std::clamp((0 - offset) / range * most, -most, most) : 0;
}

}  // namespace karvo
