/*
 * Keeps one press at a time for a scrolling widget and passes its points to the scroller relative
 * to the widget's parent. A move or an end without a begun press is ignored, and a wheel step is
 * ignored during one.
 */
#include "ui/widgets/ScrollTouch.h"

#include "ui/UIView.h"
#include "ui/widgets/Scroller.h"

namespace karvo {

std::optional<UITouchPhase> ScrollTouch::handle(const UITouchEvent& event) {
  auto* touch = event.getTouch(&host_);
  if (!touch) return {};
  const Point2D origin = host_.parent() ? host_.parent()->absPosition() : Point2D(0, 0);
  switch (touch->phase) {
    case UITouchPhase::BEGAN:
      if (isPressed_) return {};
      isPressed_ = true;
      scroller_.onTouchBegan(touch->pos() - origin);
      break;
    case UITouchPhase::MOVED:
      if (!isPressed_) return {};
      scroller_.onTouchMoved(touch->pos() - origin);
      break;
    case UITouchPhase::ENDED:
    case UITouchPhase::DEACTIVED:
      if (!isPressed_) return {};
      end();
      break;
    default:
      return {};
  }
  // Tells buttons under the finger to give up their press; see ButtonOf::touchMoved().
  if (isPressed_ && scroller_.isMovedByTouch()) touch->isScrolling = true;
  return touch->phase;
}

void ScrollTouch::end() {
  if (!isPressed_) return;
  isPressed_ = false;
  scroller_.onTouchEnd();
}

// The wheel's sign is turned round: a delta of -3 scrolls 108 design units towards the end.
void ScrollTouch::handle(const UIMouseWheelEvent& event) {
  constexpr double distance = 36;  // design units for each unit of the wheel, which gives three a notch
  auto* wheel = event.getMouseWheel(&host_);
  if (!wheel || isPressed_) return;
  const bool isAcross = scroller_.vertical().range() <= 0 || scroller_.vertical().policy == ScrollPolicy::OFF;
  scroller_.onWheel(isAcross ? Scroller::HORIZONTAL : Scroller::VERTICAL, -wheel->delta * distance);
}

}  // namespace karvo
