#pragma once

#include <cstdint>
#include <memory>

#include "entry/states/SceneState.h"
#include "lobby/Presenter.h"

namespace karvo {

class ExhibitionWorld;

// Prepares the lobby behind the loading bar: its pictures, the showroom, the navigator and the first screen.
class ExhibitionLoaderState : public SceneState {
 public:
  bool isLoader() const override { return true; }
  // Begins with the lobby's pictures while the player still looks at something else.
  static void preloadResource();
  void init(const std::any& arguments) override;
  void enterStateHandler(StateId from, StateId to) override;
  void leaveStateHandler() override;
  void update(double seconds) override;

 private:
  enum class Step { Init, Preload, Pictures, Backgrounds, World, Screen, BattleResult, Resources, Started };

  Step next();
  void addBackgrounds();
  void createLobby();
  void dressTank();
  void playLoadingBar(uint32_t percent);

  Step step_ = Step::Init;
  std::shared_ptr<ExhibitionWorld> world_;
  Screen screen_ = Screen::Main;
  uint32_t loadingPercent_ = 3;  // what the bar was told to reach
  int waitFrames_ = 0;           // in which the loading view comes up, before the heavy work
  int64_t resultDeadline_ = -1;  // of the battle's result; -1 before the wait begins
};

}  // namespace karvo
