#pragma once

#include <string>
#include <utility>

#include "base/Application.h"
#include "base/Signal.h"

namespace karvo {

// A screen that can be held in four ways: "default", "upsideDown", "rotatedLeft" and "rotatedRight", or "unknown".
// Desktops and browsers have none.
class ScreenOrientation {
 public:
  static ScreenOrientation* instance() { return Application::find<ScreenOrientation>(); }

  const std::string& current() const { return current_; }
  void set(const std::string& orientation) { current_ = orientation; }

  // The player turns the device: the picture follows unless a listener refuses.
  struct Turn {
    std::string to;
    bool isRefused = false;
  };
  Signal<Turn&> signalChanging{"ScreenOrientation.changing"};
  bool followsDevice = true;
  void turn(const std::string& orientation) {
    if (!followsDevice) return;
    Turn turn{orientation};
    signalChanging.execute(turn);
    if (!turn.isRefused) current_ = orientation;
  }

 private:
  std::string current_ = "rotatedLeft";
};

}  // namespace karvo
