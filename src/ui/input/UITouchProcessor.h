#pragma once

#include <cstdint>
#include <deque>

#include "ui/events/UITouch.h"

namespace karvo {

// Turns raw touches into "touch" events for the views that they began on. The event centre hears of each first.
class UITouchProcessor {
 public:
  void enqueue(int touchId, UITouchPhase phase, Point2D position);
  // Delivers everything that waits; at most one change of a touch in each event.
  void update();
  // Ends every touch as "deactived". Fingers still down are ignored until they are lifted.
  void clearQueue();
  // Drops what waits, and lets the touches under way go on.
  void forgetQueue() { queue_.clear(); }

  const UITouches& currentTouches() const { return current_; }
  UITouch* getCurrentTouch(int touchId) const;

 private:
  struct Raw {
    int id;
    UITouchPhase phase;
    Point2D position;
  };
  void pass();

  UITouches current_;
  std::deque<Raw> queue_;
  uint32_t clears_ = 0;  // a listener that clears ends the pass
};

// A released key goes to the topmost visible view that listens for keys.
void sendKey(int code);
// A wheel step goes to the view under the pointer, touchable or not.
void sendWheel(Point2D position, int delta);

}  // namespace karvo
