#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace karvo {

class UIEventDispatcher;

enum class UIEventType : uint8_t {
  TRIGGERED,
  REMOVE_FROM_JUGGLER,  // a tween or delayed call has finished
  BEGIN_INTERACTION,    // a scroller's drag begins
  END_INTERACTION,      // a touch on a scroller ends, dragged or not
  SCROLL_COMPLETE,
  HORIZONTAL_SCROLL,  // data: the step
  VERTICAL_SCROLL,
  HORIZONTAL_LOOPED,  // data: the number of wraps
  VERTICAL_LOOPED,
  TOUCH,        // UITouchEvent
  KEYBOARD,     // UIKeyBoardEvent
  MOUSE_WHEEL,  // UIMouseWheelEvent
};

std::string_view eventName(UIEventType type);

// What views, tweens and scrollers tell their listeners. A bubbling event that starts at a view
// travels up to the window.
class UIEvent {
 public:
  explicit UIEvent(UIEventType eventType, bool bubbling = false, double payload = 0)
      : type(eventType), bubbles(bubbling), data(payload) {}
  virtual ~UIEvent() = default;

  std::string toString() const;

  UIEventType type;
  bool bubbles;
  bool stopsPropagation = false;           // no call for dispatchers further up
  bool stopsImmediatePropagation = false;  // no further call at all
  double data;
  UIEventDispatcher* target = nullptr;
  UIEventDispatcher* currentTarget = nullptr;

 protected:
  virtual std::string_view className() const { return "UIEvent"; }
};

}  // namespace karvo
