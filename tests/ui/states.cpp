/*
 * Drives a FiniteStateMachine through its transitions and checks the exact order of calls its
 * states get. The recording states write init, enter and clear into one list shared through their
 * machine; a test makes a transition, then takes the list, which empties it, and compares. A state
 * with a loader comes in two steps: enter brings up the loader, and replaceState then puts the
 * wanted state in its place. Where a state itself asks for a transition, a fake clock decides when
 * it comes.
 */
#include <gmock/gmock.h>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "system/Clock.h"
#include "system/Timers.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

using testing::ElementsAre;
using enum StateId;

// The game's states, which write down what happens to them.
struct Machine : FiniteStateMachine {
  struct Recorder : State {
    Recorder(Machine& owner, StateId own) : machine(owner), id(own) {}
    void note(const std::string& what) { machine.events.push_back(std::string(stateName(id)) + " " + what); }
    bool isLoader() const override { return id == ExhibitionLoaderState || id == GameplayLoaderState; }
    // Takes an int or nothing at all; arguments of another type would end in std::bad_any_cast.
    void init(const std::any& arguments) override {
      note(arguments.has_value() ? fmt::format("init {}", std::any_cast<int>(arguments)) : "init");
    }
    // The root has no state below it, and the name of that is empty, so its note ends in a blank:
    // "enter from ".
    void enterStateHandler(StateId from, StateId) override { note("enter from " + std::string(stateName(from))); }
    void clear() override {
      // Written before the throw, so that a clear that fails is recorded too.
      note("clear");
      if (machine.isBroken) throw std::runtime_error("half a state");
    }
    void update(double) override {
      // The exchange empties next before the call, so a transition runs once, and the function
      // stays alive in the local variable while it runs.
      if (auto transition = std::exchange(machine.next, nullptr)) {
        transition();
        // Reads machine and id after the transition, so this object must outlive its own leaving.
        note("goes on");  // although it was left
      }
    }
    Machine& machine;
    StateId id;
  };

  Machine() {
    auto add = [this](StateId id, StateId loader = None) {
      // The factory keeps a pointer to this machine, so a Machine must stay where it was built.
      addState(
          id, [this, id] { return std::make_shared<Recorder>(*this, id); }, loader);
    };
    add(SplashState);
    add(ExhibitionLoaderState);
    add(ExhibitionState, ExhibitionLoaderState);
    add(GameplayLoaderState);
    add(GameplayState, GameplayLoaderState);
  }
  std::vector<std::string> take() { return std::exchange(events, {}); }

  std::vector<std::string> events;
  std::function<void()> next;
  bool isBroken = false;
};

TEST(StateMachine, TheGamesWay) {
  Application app;
  Machine machine;
  machine.enter(SplashState);
  EXPECT_THAT(machine.take(), ElementsAre("SplashState init", "SplashState enter from "));
  machine.enter(ExhibitionState, 1);
  EXPECT_TRUE(machine.isLoading());
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionLoaderState));
  // The old state is cleared before the new one gets its init.
  EXPECT_THAT(machine.take(), ElementsAre("SplashState clear", "ExhibitionLoaderState init 1",
                                          "ExhibitionLoaderState enter from SplashState"));
  machine.replaceState(ExhibitionState, 2);
  EXPECT_FALSE(machine.isLoading());
  machine.enter(GameplayState);
  machine.replaceState(GameplayState);
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionState, GameplayState));
  machine.take();

  // The state below comes back through its loader again, with the new argument. "From" names what
  // lies beneath on the stack, SplashState, and not the GameplayState just left.
  machine.back(3);
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionLoaderState));
  EXPECT_THAT(machine.take(), ElementsAre("GameplayState clear", "ExhibitionLoaderState init 3",
                                          "ExhibitionLoaderState enter from SplashState"));
  machine.replaceState(ExhibitionState);
  machine.enter(GameplayState);
  machine.replaceState(GameplayState);
  // Unlike replaceState, this goes through the loader: it takes the place of GameplayState on top,
  // while the earlier ExhibitionState stays below.
  machine.replaceMainState(ExhibitionState, 4);
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionState, ExhibitionLoaderState));

  machine.take();
  // Only the top state is cleared here; the ExhibitionState in the middle had its clear when it
  // was covered.
  machine.back2Root();
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState));
  EXPECT_THAT(machine.take(),
              ElementsAre("ExhibitionLoaderState clear", "SplashState init", "SplashState enter from "));
  // At the root there is nowhere to go back to: the two calls together leave one clear, no init,
  // and the same instance.
  State* root = machine.current();
  machine.back2Root();
  machine.back();
  EXPECT_EQ(machine.current(), root);
  EXPECT_THAT(machine.take(), ElementsAre("SplashState clear"));
}

TEST(StateMachine, AStateMayLeaveItselfInItsUpdate) {
  Application app;
  Machine machine;
  machine.enter(SplashState);
  machine.take();
  machine.next = [&] { machine.enter(GameplayState); };
  machine.current()->update(0);
  EXPECT_EQ(machine.currentId(), GameplayLoaderState);
  EXPECT_EQ(machine.take().back(), "SplashState goes on");
  Graveyard::empty();
  // A machine without registered states can't make one.
  EXPECT_THROW(FiniteStateMachine().enter(SplashState), std::logic_error);
}

TEST(StateMachine, AStateThatFailsToEndIsGoneAllTheSame) {
  Application app;
  Machine machine;
  machine.enter(SplashState);
  machine.enter(ExhibitionState);
  // Stays set to the end, so each clear from here on throws.
  machine.isBroken = true;
  // The first element names the type from which the loop deduces its list; the other lambdas are
  // converted to it.
  for (const auto& go : {std::function<void()>([&] { machine.enter(GameplayState); }),
                         {[&] { machine.back2Root(); }},
                         {[&] { machine.replaceState(ExhibitionState); }}}) {
    EXPECT_THROW(go(), std::runtime_error);
    EXPECT_FALSE(machine.current());
    machine.take();
    // Works although isBroken is still set, because no current state is left to clear; hence there
    // is no clear among the events either.
    machine.back2Root();
    EXPECT_EQ(machine.currentId(), SplashState);
    EXPECT_THAT(machine.take(), ElementsAre("SplashState init", "SplashState enter from "));
  }
}

TEST(StateMachine, AStateWishesForAnotherWhichComesAfterAMoment) {
  Application app;
  auto& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  auto& timers = app.create<Timers>();
  Machine machine;
  // Moves the clock first and then runs the timers, so that what falls due in this span has
  // happened before the id is read.
  auto pass = [&](int milliseconds) {
    clock.advance(milliseconds);
    timers.run();
    return machine.currentId();
  };
  machine.enter(SplashState);
  machine.enter(ExhibitionState, 1);
  machine.replaceState(ExhibitionState, 2);
  machine.take();

  // The state ends at once, but its successor comes later; in between there is no current state.
  machine.current()->signalTransition.execute({TransitionEvent::NEXT_STATE, GameplayState});
  EXPECT_THAT(machine.take(), ElementsAre("ExhibitionState clear"));
  EXPECT_EQ(machine.current(), nullptr);
  // 499 ms bring nothing, and the one after them completes the 500 ms of waiting.
  pass(499);
  EXPECT_TRUE(machine.take().empty());
  EXPECT_EQ(pass(1), GameplayLoaderState);
  EXPECT_THAT(machine.take(),
              ElementsAre("GameplayLoaderState init 1", "GameplayLoaderState enter from ExhibitionState"));

  // With 0 as the third value the change is there without any time passing.
  machine.current()->signalTransition.execute({TransitionEvent::PREVIOUS_STATE, None, 0});
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionLoaderState));

  // Whoever asks for another transition meanwhile gets that one alone.
  machine.current()->signalTransition.execute({TransitionEvent::NEXT_STATE, GameplayState});
  // Replaces the pending wish for GameplayState; 1000 ms, twice the wait, would otherwise have
  // brought it up.
  machine.back2Root();
  EXPECT_EQ(pass(1000), SplashState);
  machine.current()->signalTransition.execute({TransitionEvent::PREVIOUS_STATE});
  EXPECT_TRUE(machine.current()) << "there is none before the root";
}

TEST(StateMachine, InstancesOfOtherStatesGoWithTheNextTransition) {
  Application app;
  Machine machine;
  machine.enter(SplashState);
  EXPECT_EQ(machine.getStateInstance(SplashState), machine.current());
  // Makes an instance that isn't on the stack; asking again gives the same one.
  State* other = machine.getStateInstance(GameplayState);
  EXPECT_EQ(machine.getStateInstance(GameplayState), other);
  machine.take();
  machine.resetState(GameplayState);
  EXPECT_THAT(machine.take(), ElementsAre("GameplayState clear"));
  // The state entered now is another object than the one handed out before, so a pointer from
  // getStateInstance is not to be kept across a transition.
  machine.replaceState(GameplayState);
  EXPECT_NE(machine.current(), other);
  EXPECT_THROW(FiniteStateMachine().getStateInstance(SplashState), std::logic_error);
}

}  // namespace karvo
