#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "media/display/Geometry2D.h"
#include "ui/events/UIEvent.h"

namespace karvo {

class UIView;

enum class UITouchPhase : uint8_t { HOVER, BEGAN, MOVED, STATIONARY, ENDED, DEACTIVED };

std::string_view phaseName(UITouchPhase phase);

// One finger, or the mouse with its button down, from its beginning to its end.
class UITouch {
 public:
  UITouch(int touchId, Point2D position, UITouchPhase touchPhase, std::shared_ptr<UIView> touched = nullptr)
      : id(touchId), phase(touchPhase), target(std::move(touched)), pos_(position), prevPos_(position) {}

  int id;
  UITouchPhase phase;
  std::shared_ptr<UIView> target;  // fixed when the touch begins
  bool isScrolling = false;        // it moves a list, and taps nothing on it any more

  Point2D pos() const { return pos_; }  // pixels of the stage
  Point2D prevPos() const { return prevPos_; }
  Point2D moveDelta() const { return pos_ - prevPos_; }
  void setPos(Point2D position) {
    prevPos_ = pos_;
    pos_ = position;
  }

 private:
  Point2D pos_, prevPos_;
};

// In the order in which they began. A record keeps its address until its touch has ended.
using UITouches = std::vector<std::shared_ptr<UITouch>>;

class UITouchEvent : public UIEvent {
 public:
  explicit UITouchEvent(const UITouches& touches, bool bubbling = true)
      : UIEvent(UIEventType::TOUCH, bubbling), touches_(touches) {}

  const UITouches& touches() const { return touches_; }
  // Those that began on the view or, for a container, on anything below it.
  std::vector<UITouch*> getTouches(const UIView* view, std::optional<UITouchPhase> phase = {}) const;
  // The first of them, or null.
  UITouch* getTouch(const UIView* view, std::optional<UITouchPhase> phase = {}) const;
  // Any touch that has not ended.
  bool interactsWith(const UIView* view) const;

 protected:
  std::string_view className() const override { return "UITouchEvent"; }

 private:
  UITouches touches_;  // a copy: listeners may clear the processor's own
};

struct UIKeyBoard {
  int keycode = 0;
  std::shared_ptr<UIView> target;
};

// A released key; goes to the topmost view that listens for keys.
class UIKeyBoardEvent : public UIEvent {
 public:
  explicit UIKeyBoardEvent(UIKeyBoard key, bool bubbling = true)
      : UIEvent(UIEventType::KEYBOARD, bubbling), key_(std::move(key)) {}

  // Null where the key went to another view.
  const UIKeyBoard* getKeyBoard(const UIView* view) const;

 protected:
  std::string_view className() const override { return "UIKeyBoardEvent"; }

 private:
  UIKeyBoard key_;
};

struct UIMouseWheel {
  Point2D pos;
  int delta = 0;
  std::shared_ptr<UIView> target;
};

class UIMouseWheelEvent : public UIEvent {
 public:
  explicit UIMouseWheelEvent(UIMouseWheel wheel, bool bubbling = true)
      : UIEvent(UIEventType::MOUSE_WHEEL, bubbling), wheel_(std::move(wheel)) {}

  // Null where the step went to another view.
  const UIMouseWheel* getMouseWheel(const UIView* view) const;

 protected:
  std::string_view className() const override { return "UIMouseWheelEvent"; }

 private:
  UIMouseWheel wheel_;
};

}  // namespace karvo
