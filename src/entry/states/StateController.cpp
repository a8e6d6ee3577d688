/*
 * Runs one frame of the game each time the stage signals one. A frame stamps its time, advances
 * either the current lobby state once or the battle in fixed ticks, and flushes the sessions. It
 * then updates the interface and renders the scene. The battle's tick times persist between frames
 * and are turned into the interpolation just before the battle state updates its display.
 */
#include "entry/states/StateController.h"

#include <algorithm>
#include <ctime>
#include <stdexcept>

#include "base/Application.h"
#include "base/Configuration.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/scene/Scene.h"
#include "entry/states/GameLoop.h"
#include "entry/states/SceneState.h"
#include "lobby/game/GameManager.h"
#include "media/Stage.h"
#include "media/display/DisplayNode.h"
#include "net/SessionManager.h"
#include "system/Clock.h"
#include "system/Image.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {

namespace {

// CPU time of the calling thread, so time spent asleep or blocked is not counted: 2 s and
// 5,000,000 ns give 2005.
double processorMilliseconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

}  // namespace

StateController* StateController::instance() { return dynamic_cast<StateController*>(FiniteStateMachine::instance()); }

StateController::StateController() : scene_(std::make_shared<Scene>()) {
  if (instance()) throw std::logic_error("StateController is a singleton");
}

StateController::~StateController() = default;

void StateController::setStage(Stage* stage) {
  auto* window = UIWindow::instance();
  if (stage_ && window) removeFromStage(*window);
  frame_.reset();
  // Must be set before addToStage, which dereferences it; a null stage ends here, with the window
  // detached.
  stage_ = stage;
  if (!stage_) return;
  frame_ = stage_->signalFrame.add(this, &StateController::mainLoop);
  if (window) addToStage(*window);
  if (auto* input = InputController::instance()) input->setStage(stage_);
}

void StateController::addToStage(UIWindow& window) {
  scene_->addChild(window.group3D());
  stage_->display().add(window.sharedGroup2D());
}

void StateController::removeFromStage(UIWindow& window) {
  scene_->removeChild(window.group3D());
  window.group2D().removeFromParent();
}

double StateController::deltaSecs() const {
  // A 5 ms frame counts as 1/60 s, and a stall of one second as 1/4 s.
  return std::clamp(timeStampDeltaSec(), Configuration::MIN_DELTA_TIME, Configuration::MAX_DELTA_TIME);
}

// The first tick falls due once the clock passes now, and the span of one tick keeps the
// interpolation's divisor positive.
void StateController::updateNextGameTick() {
  nextGameTick_ = clockMilliseconds();
  lastGameTick_ = nextGameTick_ - Configuration::TICKS_PER_FRAME;
}

void StateController::mainLoop() {
  double started = processorMilliseconds();
  lastTimeStamp_ = timeStamp_;
  timeStamp_ = frameTime();
  double seconds = deltaSecs();

  GameLoop::mainLoop(isInBattle());
  if (auto* manager = GameManager::instance()) manager->update(seconds);
  if (isInBattle()) {
    updateBattle(seconds);
  } else {
    if (auto* input = InputController::instance()) input->update(seconds);
    if (current()) current()->update(seconds);
  }
  // A state is kept alive by its own transition until the frame ends, so the next steps see the new one.
  if (auto* sessions = SessionManager::instance()) sessions->flush();
  // Asked again, because the update or the flush may have changed the state.
  if (isInBattle()) {
    updateInterpolation();
    // The cast is unchecked: whatever runs under GameplayState must be a SceneState.
    static_cast<SceneState*>(current())->updateDisplay(seconds);
  }
  double updated = processorMilliseconds();

  if (auto* window = UIWindow::instance()) window->update(seconds);
  double shown = processorMilliseconds();

  auto* viewport = GraphicsController::instance()->viewport();
  if (viewport) scene_->render(*viewport);
  cost_ = {updated - started, shown - updated, processorMilliseconds() - shown};
}

// Ticks are due by the clock. After a stall none is skipped: each frame runs as many as it may until the
// battle has caught up.
void StateController::updateBattle(double seconds) {
  int loops = 0;
  while (clockMilliseconds() > nextGameTick_ && loops < Configuration::MAX_FRAMESKIP) {
    if (auto* input = InputController::instance()) input->update(seconds);
    current()->update(Configuration::SECS_PER_FRAME);
    // The tick may have ended the battle; the state that follows must not receive battle ticks.
    if (!isInBattle()) return;
    nextGameTick_ += Configuration::TICKS_PER_FRAME;
    ++loops;
  }
  // Spans all ticks of this frame. With ticks of 30 ms, three of them move the next tick from 100
  // to 190 and set the last one to 100, so a frame stamped 145 interpolates at 0.5.
  if (loops > 0) lastGameTick_ = nextGameTick_ - loops * Configuration::TICKS_PER_FRAME;
}

void StateController::updateInterpolation() {
  double span = static_cast<double>(nextGameTick_ - lastGameTick_);
  interpolation_ = span > 0 ? std::clamp(static_cast<double>(timeStamp_ - lastGameTick_) / span, 0.0, 1.0) : 1;
}

// The graphics controller and the window must exist. Without a viewport the picture is returned
// with nothing rendered into it.
Image StateController::screenShot() {
  auto* viewport = GraphicsController::instance()->viewport();
  auto size = UIWindow::instance()->defaultScreenResolution();
  Image picture(static_cast<int>(size.x), static_cast<int>(size.y));
  if (viewport) scene_->render(*viewport, &picture);
  return picture;
}

}  // namespace karvo
