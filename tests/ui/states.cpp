#include <gmock/gmock.h>

#include "framework/fsm/FiniteStateMachine.h"
#include "framework/utils/Application.h"
#include "framework/utils/Graveyard.h"

namespace karvo {

using testing::ElementsAre;
using enum StateId;

// The game's states, which write down what happens to them.
struct Machine : FiniteStateMachine {
  struct Recorder : State {
    Recorder(Machine& owner, StateId own) : machine(owner), id(own) {}
    void note(const std::string& what) { machine.events.push_back(std::string(stateName(id)) + " " + what); }
    bool isLoader() const override { return id == ExhibitionLoaderState || id == GameplayLoaderState; }
    void init(const std::any& arguments) override {
      note(arguments.has_value() ? fmt::format("init {}", std::any_cast<int>(arguments)) : "init");
    }
    void enterStateHandler(StateId from, StateId) override { note("enter from " + std::string(stateName(from))); }
    void clear() override { note("clear"); }
    void update(double) override {
      if (auto transition = std::exchange(machine.next, nullptr)) {
        transition();
        note("goes on");  // although it was left
      }
    }
    Machine& machine;
    StateId id;
  };

  Machine() {
    auto add = [this](StateId id, StateId loader = None) {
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
};

TEST(StateMachine, TheGamesWay) {
  Application app;
  Machine machine;
  machine.enter(SplashState);
  EXPECT_THAT(machine.take(), ElementsAre("SplashState init", "SplashState enter from "));
  machine.enter(ExhibitionState, 1);
  EXPECT_TRUE(machine.isLoading());
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionLoaderState));
  EXPECT_THAT(machine.take(), ElementsAre("SplashState clear", "ExhibitionLoaderState init 1",
                                          "ExhibitionLoaderState enter from SplashState"));
  machine.replaceState(ExhibitionState, 2);
  EXPECT_FALSE(machine.isLoading());
  machine.enter(GameplayState);
  machine.replaceState(GameplayState);
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionState, GameplayState));
  machine.take();

  machine.back(3);
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionLoaderState));
  EXPECT_THAT(machine.take(), ElementsAre("GameplayState clear", "ExhibitionLoaderState init 3",
                                          "ExhibitionLoaderState enter from SplashState"));
  machine.replaceState(ExhibitionState);
  machine.enter(GameplayState);
  machine.replaceState(GameplayState);
  machine.replaceMainState(ExhibitionState, 4);
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState, ExhibitionState, ExhibitionLoaderState));

  machine.take();
  machine.back2Root();
  EXPECT_THAT(machine.stateStack(), ElementsAre(SplashState));
  EXPECT_THAT(machine.take(),
              ElementsAre("ExhibitionLoaderState clear", "SplashState init", "SplashState enter from "));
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
  EXPECT_THROW(FiniteStateMachine().enter(SplashState), std::logic_error);
}

}  // namespace karvo
