#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "ui/input/UITouchProcessor.h"

namespace karvo {

class Stage;
struct KeyEvent;
struct PointerEvent;
struct WheelEvent;

// All input enters here: touches wait for the next update, keys and wheel steps go to the views at once, and each
// update takes a snapshot of the keys for the battle's controls.
class InputController {
 public:
  static InputController* instance() { return Application::find<InputController>(); }
  static InputController* createInstance() { return &Application::current()->create<InputController>(); }
  // Throws while another one exists.
  InputController();

  void setStage(Stage* stage);

  // Once a battle tick or, outside battles, once a frame; before the state's own update.
  void update(double seconds);
  // Forgets all touches; their views hear that they are "deactived".
  void clear();

  // By the last update. A key that went down and up between two updates was "had down", and is released.
  bool isKeyDown(int code) const { return state(code) > 0; }
  bool isKeyPressed(int code) const { return state(code) == 1; }
  bool isKeyReleased(int code) const { return state(code) < 0; }
  bool isKeyHaveDown(int code) const { return state(code) == -1 || isKeyDown(code); }

  UITouchProcessor& touches() { return touches_; }

  // While it is off, only the finger that came first counts.
  bool multitouchEnabled() const { return isMultitouch_; }
  void setMultitouchEnabled(bool isEnabled);

  // The events of the stage; tests and scripts may call them themselves.
  void onPointer(const PointerEvent& event);
  void onKey(const KeyEvent& event);
  void onWheel(const WheelEvent& event);
  void forgetKeys() { running_.fill(0); }

 private:
  // While the screen's files arrive, its touches and keys wait with it. Only the last one counts: whoever taps again
  // was impatient, or thought better of it.
  static bool isHeldBack();
  void beginHeldBack();

  int32_t state(int code) const { return code >= 0 && code < 256 ? states_[static_cast<size_t>(code)] : 0; }

  UITouchProcessor touches_;
  // 0 up; n the n-th update since it went down; -n released after that.
  std::array<int32_t, 256> states_{}, running_{};
  double wheel_ = 0;  // turned, but less than a step
  bool isMultitouch_ = true;
  std::optional<int> firstFinger_;
  std::optional<int> lateKey_;  // that was held back
  std::vector<Handle> hooks_;
};

}  // namespace karvo
