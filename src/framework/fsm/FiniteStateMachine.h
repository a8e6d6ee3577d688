#pragma once

#include <any>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "framework/fsm/State.h"

namespace karvo {

// Moves between states and remembers the way back. Transitions take effect within the call, also when
// the current state asks for one in its own update; the state that was left lives until the frame ends.
class FiniteStateMachine {
 public:
  using Create = std::function<std::shared_ptr<State>()>;

  virtual ~FiniteStateMachine() = default;

  // Each state once, at start-up. A state with a loader is entered through it.
  void addState(StateId id, Create create, StateId loader = StateId::None);
  bool hasState(StateId id) const { return states_.contains(id); }

  // Null before the first entry.
  State* current() const { return current_.get(); }
  StateId currentId() const { return stack_.empty() ? StateId::None : stack_.back(); }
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
  void resetState();

 private:
  struct Entry {
    Create create;
    StateId loader = StateId::None;
  };
  void leave();
  void start(StateId id, StateId from, const std::any& arguments);
  StateId loaderOr(StateId id) const;

  std::map<StateId, Entry> states_;
  std::vector<StateId> stack_;
  std::shared_ptr<State> current_;
  StateId previous_ = StateId::None;
};

}  // namespace karvo
