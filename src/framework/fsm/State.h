#pragma once

#include <any>
#include <string_view>

namespace karvo {

// The game's large states. A loader prepares the state that it is named after.
enum class StateId { None, SplashState, ExhibitionLoaderState, ExhibitionState, GameplayLoaderState, GameplayState };

std::string_view stateName(StateId id);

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
};

}  // namespace karvo
