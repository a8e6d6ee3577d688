#pragma once

#include <memory>
#include <vector>

#include "base/Handle.h"
#include "entry/states/SceneState.h"

namespace karvo {

class GameplayWorld;

// The battle. It takes a shared GameplayWorld from the loader.
class GameplayState : public SceneState {
 public:
  void init(const std::any& arguments) override;
  void enterStateHandler(StateId from, StateId to) override;
  void leaveStateHandler() override;
  void update(double seconds) override;
  void updateDisplay(double seconds) override;

  GameplayWorld* world() const { return world_.get(); }
  // Ends a battle's world, all that was lent to it, and its HUD.
  static void dispose(GameplayWorld& world);

 private:
  std::shared_ptr<GameplayWorld> world_;
  std::vector<Handle> hooks_;
  bool isNetError_ = false;  // a line broke: the picture stands still
};

}  // namespace karvo
