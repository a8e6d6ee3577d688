/*
 * Keeps a stack of state ids, root first, and at most one live state for its top. A transition
 * leaves the current state, pops what is to be replaced and lets `start` push the new id. `enter`,
 * `back` and `replaceMainState` go through a state's loader, which holds the place on the stack
 * until `replaceState` swaps it. States left go to the Graveyard, as their own code may still be
 * running.
 */
#include "ui/states/FiniteStateMachine.h"

#include <stdexcept>

#include "base/Graveyard.h"
#include "system/Timers.h"

namespace karvo {

std::string_view stateName(StateId id) {
  constexpr std::string_view names[] = {
      "", "SplashState", "ExhibitionLoaderState", "ExhibitionState", "GameplayLoaderState", "GameplayState"};
  return names[static_cast<size_t>(id)];
}

void FiniteStateMachine::addState(StateId id, Create create, StateId loader) {
  states_[id] = {std::move(create), loader};
}

StateId FiniteStateMachine::loaderOr(StateId id) const {
  auto found = states_.find(id);
  return found != states_.end() && found->second.loader != StateId::None ? found->second.loader : id;
}

std::shared_ptr<State> FiniteStateMachine::create(StateId id) const {
  auto found = states_.find(id);
  if (found == states_.end()) throw std::logic_error("unknown state " + std::string(stateName(id)));
  auto state = found->second.create();
  if (!state) throw std::logic_error("creating an invalid state");
  return state;
}

// During a delayed transition the top id has no live state, so asking for it makes a separate
// instance. Such instances are neither initialised nor entered here.
State* FiniteStateMachine::getStateInstance(StateId id) {
  if (current_ && id == currentId()) return current_.get();
  auto& state = others_[id];
  if (!state) state = create(id);
  return state.get();
}

void FiniteStateMachine::leave() {
  // Both handles go first: neither a pending timer nor the leaving state's own wish can start
  // another transition meanwhile.
  waiting_.reset();
  wishes_.reset();
  for (auto& [id, state] : std::exchange(others_, {})) Graveyard::bury(std::move(state));
  const auto leaving = current_;
  if (!leaving) return;
  try {
    leaving->leaveStateHandler();
  } catch (...) {
    drop(leaving);
    throw;
  }
  drop(leaving);
}

// Also where its handler threw: another one would find half of a state, and bar the way to the root.
void FiniteStateMachine::drop(const std::shared_ptr<State>& state) {
  if (current_ == state) current_ = nullptr;
  Graveyard::bury(state);
}

void FiniteStateMachine::start(StateId id, StateId from, const std::any& arguments) {
  // First, so that there is a way back where it cannot be made.
  stack_.push_back(id);
  auto state = create(id);
  current_ = state;
  state->init(arguments);
  if (current_ != state) return;  // init may have gone on already
  wishes_ = state->signalTransition.add([this](const TransitionEvent& wish) { follow(wish); });
  state->enterStateHandler(from, id);
}

void FiniteStateMachine::follow(const TransitionEvent& wish) {
  auto go = [this, wish] {
    if (wish.type == TransitionEvent::NEXT_STATE) {
      enter(wish.to, arguments_);
    } else {
      back(arguments_);
    }
  };
  // Checked before leaving, or the root would be gone with nothing to follow it.
  if (wish.type == TransitionEvent::PREVIOUS_STATE && stack_.size() < 2) return;
  if (wish.duration <= 0) return go();
  // The stack still names the state that was left, so `enter` finds the right `previous_` when the
  // timer fires.
  leave();
  waiting_ = Timers::instance()->after(wish.duration, go);
}

void FiniteStateMachine::enter(StateId id, std::any arguments) {
  arguments_ = arguments;
  previous_ = currentId();
  leave();
  // With a loader L for C, entering C from [A] gives [A, L]; replaceState(C) then makes it [A, C],
  // and C still gets A as `from`.
  start(loaderOr(id), previous_, arguments);
}

void FiniteStateMachine::back(std::any arguments) {
  if (stack_.size() < 2) return;
  arguments_ = arguments;
  leave();
  stack_.pop_back();
  // `start` pushes an id again, so this one is popped too: [A, B, C] becomes [A], then [A, B].
  StateId next = stack_.back();
  stack_.pop_back();
  previous_ = stack_.empty() ? StateId::None : stack_.front();
  start(loaderOr(next), previous_, arguments);
}

void FiniteStateMachine::replaceState(StateId id, std::any arguments) {
  leave();
  if (!stack_.empty()) stack_.pop_back();
  start(id, previous_, arguments);
}

void FiniteStateMachine::replaceMainState(StateId id, std::any arguments) {
  arguments_ = arguments;
  previous_ = currentId();
  leave();
  if (!stack_.empty()) stack_.pop_back();
  start(loaderOr(id), previous_, arguments);
}

void FiniteStateMachine::back2Root() {
  if (stack_.size() < 2) {
    const auto root = current_;
    if (!root) {  // it was left a moment ago
      if (!stack_.empty()) replaceState(stack_.back());
      return;
    }
    try {
      root->resetStateHandler();
    } catch (...) {
      drop(root);
      throw;
    }
    return;
  }
  // Keeps the root and the top: [A, B, C, D] becomes [A, D], and `back` then leaves D for A.
  stack_.erase(stack_.begin() + 1, stack_.end() - 1);
  back();
}

void FiniteStateMachine::resetState(StateId id) { getStateInstance(id)->resetStateHandler(); }

}  // namespace karvo
