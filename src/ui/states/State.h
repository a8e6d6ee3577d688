#pragma once

#include <any>
#include <cstdint>
#include <string_view>

#include "base/Signal.h"

namespace karvo {

// The game's large states. A loader prepares the state that it is named after.
enum class StateId { None, SplashState, ExhibitionLoaderState, ExhibitionState, GameplayLoaderState, GameplayState };

std::string_view stateName(StateId id);

// A state's own wish to give way to another.
struct TransitionEvent {
  enum Type { NEXT_STATE, PREVIOUS_STATE };
  Type type = NEXT_STATE;
  StateId to = StateId::None;  // of NEXT_STATE
  int32_t duration = 500;      // milliseconds between the end of the one state and the start of the other
};

// A state lives from its entry until it is left; every entry, a return too, makes a new one.
class State {
 public:
  virtual ~State() = default;

  virtual bool isLoader() const { return false; }
  virtual void update(double /*seconds*/) {}

  // In this order: `init` takes what the caller of the transition passed, one small struct a state,
  // or nothing; a loader gets what was meant for the state behind it.
  virtual void init(const std::any& /*arguments*/) {}
  virtual void enterStateHandler(StateId /*from*/, StateId /*to*/) {}
  virtual void leaveStateHandler() { clear(); }
  // Start again without being left.
  virtual void resetStateHandler() { clear(); }
  virtual void clear() {}

  // The machine listens while the state is the current one.
  Signal<const TransitionEvent&> signalTransition{"State.transition"};
};

}  // namespace karvo
