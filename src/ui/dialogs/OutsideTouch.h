#pragma once

#include <functional>

#include "base/Handle.h"

namespace karvo {

class UITouch;
class UIView;

// Tells a pop-up of touches that begin outside it, once it has been on the screen for half a second. One that lies
// hidden under another hears nothing.
class OutsideTouch {
 public:
  OutsideTouch(UIView& view, std::function<void()> callback) : view_(view), callback_(std::move(callback)) {}

  void update(double seconds);
  void stop() { listening_.reset(); }

 private:
  void onTouch(UITouch* touch);

  UIView& view_;
  std::function<void()> callback_;
  double wait_ = 0.5;
  Handle listening_;
};

}  // namespace karvo
