#pragma once

#include <any>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "ui/states/State.h"

namespace karvo {

// Moves between states and remembers the way back. Transitions take effect within the call, also when
// the current state asks for one in its own update; the state that was left lives until the frame ends.
class FiniteStateMachine {
 public:
  using Create = std::function<std::shared_ptr<State>()>;

  // The game's own one; null before start-up made it.
  static FiniteStateMachine* instance() { return Application::find<FiniteStateMachine>(); }
  virtual ~FiniteStateMachine() = default;

  // Each state once, at start-up. A state with a loader is entered through it.
  void addState(StateId id, Create create, StateId loader = StateId::None);

  // Null before the first entry, and while a transition with a duration is under way.
  State* current() const { return current_.get(); }
  StateId currentId() const { return stack_.empty() ? StateId::None : stack_.back(); }
  // The current state, or one that is made for whoever asks and goes with the next transition.
  State* getStateInstance(StateId id);
  const std::vector<StateId>& stateStack() const { return stack_; }  // the root first
  bool isLoading() const { return current_ && current_->isLoader(); }

  void enter(StateId id, std::any arguments = {});
  // To the state below, through its loader; nothing happens at the root.
  void back(std::any arguments = {});
  // In the place of the current state and without a loader: how a loader hands over.
  void replaceState(StateId id, std::any arguments = {});
  void replaceMainState(StateId id, std::any arguments = {});
  // A fresh root state, or a reset of the one that is still there.
  void back2Root();
  void resetState(StateId id);

 private:
  struct Entry {
    Create create;
    StateId loader = StateId::None;
  };
  std::shared_ptr<State> create(StateId id) const;
  void follow(const TransitionEvent& wish);
  void leave();
  void drop(const std::shared_ptr<State>& state);
  void start(StateId id, StateId from, const std::any& arguments);
  StateId loaderOr(StateId id) const;

  std::map<StateId, Entry> states_;
  std::vector<StateId> stack_;
  std::shared_ptr<State> current_;
  std::map<StateId, std::shared_ptr<State>> others_;  // that getStateInstance made
  StateId previous_ = StateId::None;
  std::any arguments_;  // of the last entry or return: a state's own wish brings none
  Handle wishes_;
  Handle waiting_;  // a transition with a duration; any other takes its place
};

}  // namespace karvo
