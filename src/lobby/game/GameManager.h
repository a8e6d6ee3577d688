#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The lobby controller: it makes the lobby's themes, each a small service of its own, and keeps them true, second by
// second. It needs no screen for it. Made anew at every start from the root state; what outlives that is in RunState.
class GameManager {
 public:
  // Null before the first start-up.
  static GameManager* instance() { return Application::find<GameManager>(); }
  static GameManager& createInstance() { return Application::current()->create<GameManager>(); }
  // The session manager, the event centre and the notification queue must be there already.
  GameManager();

  // Once a frame, in every state.
  void update(double seconds);

 private:
  static void slowTick(int64_t elapsed);

  int64_t retainDelta_ = 0;
  int64_t lastFrame_;
};

}  // namespace karvo
