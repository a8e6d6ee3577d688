/*
 * Takes the stage's pointer, key and wheel signals and passes them on at different times. Touches
 * queue in the processor until `update`; whole wheel steps go out at once, and so do released keys
 * unless a waiting dialog on top holds them back. Key states are counted in `running_` and copied
 * to `states_` once an update, so queries between two updates agree.
 */
#include "ui/input/InputController.h"

#include <cmath>
#include <limits>
#include <stdexcept>
#include <utility>

#include "base/Configuration.h"
#include "media/Stage.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/WaitingUIBase.h"

namespace karvo {

InputController::InputController() {
  if (instance()) throw std::logic_error("SingletonController is a singleton");
}

void InputController::setStage(Stage* stage) {
  // Dropping the handles first ends the old stage's connections, so a null stage just disconnects.
  hooks_.clear();
  if (!stage) return;
  hooks_.push_back(stage->signalPointer.add(this, &InputController::onPointer));
  hooks_.push_back(stage->signalKey.add(this, &InputController::onKey));
  hooks_.push_back(stage->signalWheel.add(this, &InputController::onWheel));
  hooks_.push_back(stage->signalDeactivate.add(this, &InputController::forgetKeys));
  hooks_.push_back(stage->signalFocusLost.add(this, &InputController::forgetKeys));
}

void InputController::onPointer(const PointerEvent& event) {
  if (event.phase == PointerPhase::Down && !firstFinger_) firstFinger_ = event.id;
  // Worked out before the reset below, so that the first finger's own release still passes while
  // multitouch is off.
  const bool isFirst = firstFinger_ == event.id;
  if (event.phase == PointerPhase::Up && isFirst) firstFinger_.reset();
  if (!isMultitouch_ && !isFirst) return;
  static constexpr UITouchPhase phases[] = {UITouchPhase::BEGAN, UITouchPhase::MOVED, UITouchPhase::ENDED};
  if (event.phase == PointerPhase::Down && isHeldBack()) beginHeldBack();
  const bool isHovering = event.phase == PointerPhase::Move && !event.isPressed;
  touches_.enqueue(event.id, isHovering ? UITouchPhase::HOVER : phases[static_cast<int>(event.phase)],
                   {event.x, event.y});
}

void InputController::setMultitouchEnabled(bool isEnabled) {
  if (isEnabled == isMultitouch_) return;
  // The end of a finger that no longer counts would never be heard.
  clear();
  isMultitouch_ = isEnabled;
}

void InputController::onKey(const KeyEvent& event) {
  const bool isAndroid = configuration().isAndroidDevice;
  const int code = isAndroid && event.code == Key::Back ? Key::Escape : event.code;
  if (!isAndroid) {
    if (code < 0 || code >= 256) return;
    auto& running = running_[static_cast<size_t>(code)];
    // Repeated downs leave a held key's count alone. Down and up between two updates gives 1, then
    // -1, which isKeyHaveDown accepts.
    if (event.isDown && running <= 0) running = 1;
    if (!event.isDown && running > 0) running = -running;
  }
  // On iOS alone there is no key that closes a dialog.
  if (event.isDown || configuration().isIOSDevice) return;
  if (!isHeldBack()) return sendKey(code);
  beginHeldBack();
  lateKey_ = code;
}

bool InputController::isHeldBack() {
  const auto* manager = UIViewManager::instance();
  const auto* waiting = manager ? dynamic_cast<const WaitingUIBase*>(manager->topView()) : nullptr;
  return waiting && waiting->isForFilesOnly();
}

void InputController::beginHeldBack() {
  touches_.forgetQueue();
  lateKey_.reset();
}

void InputController::onWheel(const WheelEvent& event) {
  // Touchpads send less than one step at a time.
  wheel_ += event.delta;
  // Truncation works alike in both directions: three deltas of 0.4 make 1.2, send 1 and keep 0.2;
  // three of -0.4 send -1.
  const double steps = std::trunc(wheel_);
  wheel_ -= steps;
  if (steps != 0) sendWheel({event.x, event.y}, static_cast<int>(steps));
}

void InputController::update(double) {
  // Copied before the counts move on, so a fresh press reads 1 and a release reads negative for
  // one update each.
  states_ = running_;
  for (auto& running : running_) {
    if (running <= 0) {
      running = 0;
    } else if (running < std::numeric_limits<int32_t>::max() - 1) {
      // Stops short of the maximum, so a key held for ever does not overflow.
      ++running;
    }
  }
  if (isHeldBack()) return;
  if (const auto key = std::exchange(lateKey_, {})) sendKey(*key);
  touches_.update();
}

void InputController::clear() {
  lateKey_.reset();
  touches_.clearQueue();
}

}  // namespace karvo
