#pragma once

#include <optional>

#include "ui/events/UITouch.h"

namespace karvo {

class Scroller;

// Hands the touches and wheel steps of a scrolling widget to its scroller. Touches that began on a button or row
// inside the widget arrive here too, after that has handled them.
class ScrollTouch {
 public:
  ScrollTouch(UIView& host, Scroller& scroller) : host_(host), scroller_(scroller) {}

  // The phase, where the event moved the scroller.
  std::optional<UITouchPhase> handle(const UITouchEvent& event);
  void handle(const UIMouseWheelEvent& event);
  bool isPressed() const { return isPressed_; }
  void end();

 private:
  UIView& host_;
  Scroller& scroller_;
  bool isPressed_ = false;
};

}  // namespace karvo
