#pragma once

#include <cstdint>
#include <memory>

#include "base/Handle.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

struct Image;
class Scene;
class Stage;
class UIWindow;

// The application's state machine, and the frame that drives everything.
class StateController : public FiniteStateMachine {
 public:
  static StateController* instance();  // null before start-up made it
  // Throws while another one exists.
  StateController();
  ~StateController() override;

  // Runs the main loop in every frame of the stage, shows the window there and in the scene, and lets
  // the input controller listen to it.
  void setStage(Stage* stage);
  Stage* stage() const { return stage_; }
  // The window's two halves: one in the scene, one over it.
  void addToStage(UIWindow& window);
  void removeFromStage(UIWindow& window);
  // The one 3D scene: the worlds, and the interface as its child.
  const std::shared_ptr<Scene>& scene() const { return scene_; }

  // Milliseconds at the start of this frame: the "now" of countdowns in the lobby.
  int64_t timeStamp() const { return timeStamp_; }
  int64_t timeStampDeltaTick() const { return timeStamp_ - lastTimeStamp_; }
  double timeStampDeltaSec() const { return static_cast<double>(timeStampDeltaTick()) / 1000; }
  double deltaSecs() const;  // limited to 1/60 to 1/4 of a second
  double rawDeltaSecs() const { return timeStampDeltaSec(); }
  // In a battle: where between two ticks the frame is, from 0 to 1.
  double interpolation() const { return interpolation_; }
  // Starts the clock of the battle's ticks again.
  void updateNextGameTick();

  // The scene with the interface, at the window's logical size.
  Image screenShot();

  // One frame.
  void mainLoop();

  // Processor time of the last frame's steps, in milliseconds.
  struct FrameCost {
    double update = 0;
    double ui = 0;
    double draw = 0;
  };
  const FrameCost& cost() const { return cost_; }

 private:
  bool isInBattle() const { return current() && currentId() == StateId::GameplayState; }
  void updateBattle(double seconds);
  void updateInterpolation();

  Stage* stage_ = nullptr;
  Handle frame_;
  std::shared_ptr<Scene> scene_;
  int64_t timeStamp_ = 0;
  int64_t lastTimeStamp_ = 0;
  int64_t nextGameTick_ = 0;
  int64_t lastGameTick_ = 0;
  double interpolation_ = 1;
  FrameCost cost_;
};

}  // namespace karvo
