#pragma once

#include <memory>

#include "base/Configuration.h"
#include "entry/states/SceneState.h"
#include "lobby/Presenter.h"

namespace karvo {

class ExhibitionWorld;

// What the loader hands over to the lobby, beside the navigator.
struct LobbyArguments {
  std::shared_ptr<ExhibitionWorld> world;  // null without a showroom
  Screen screen = Screen::Main;
};

// The lobby: its screens over the showroom.
class ExhibitionState : public SceneState {
 public:
  void init(const std::any& arguments) override;
  void enterStateHandler(StateId from, StateId to) override;
  void leaveStateHandler() override;
  void update(double seconds) override;

  ExhibitionWorld* world() const { return world_.get(); }

 private:
  void enterScreen();

  std::shared_ptr<ExhibitionWorld> world_;
  Screen screen_ = Screen::Main;
  int framesToTrim_ = Configuration::LOADER_WAIT_FRAMES;
};

}  // namespace karvo
