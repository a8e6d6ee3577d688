#pragma once

#include "base/Application.h"

namespace karvo {

// The publisher's terms of service, which must be settled before the game connects. Where the device
// cannot show them, the gate opens at once and stays open for the run.
class Terms {
 public:
  static bool isSupported() { return false; }
  static void start() { Application::current()->ensure<State>().allowEnterGame = true; }
  static bool allowEnterGame() { return Application::current()->ensure<State>().allowEnterGame; }
  static void onResume() {}

 private:
  struct State {
    bool allowEnterGame = false;
  };
};

}  // namespace karvo
