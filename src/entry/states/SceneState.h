#pragma once

#include <memory>

#include "ui/states/State.h"

namespace karvo {

class Scene;

// The base of the game's states. Leaving or resetting one closes every dialog and loading view.
class SceneState : public State {
 public:
  static const std::shared_ptr<Scene>& scene();
  void clear() override;
  // What the battle state draws between two ticks.
  virtual void updateDisplay(double /*seconds*/) {}

 protected:
  // For loaders. A line that broke while the state changed has lost its dialog: then the error is raised again.
  static bool hasLobby();
  // Lets go of all files but those that every lobby and battle needs, and what the next loading screen shows.
  static void releaseResources();
};

}  // namespace karvo
