/*
 * Drives a StateController by hand: frame() moves the clock, runs mainLoop() once and returns how
 * many battle ticks that gave. The states of LoopWorld write into the world that made them, the
 * battle its ticks and the lobby the last frame time it was given. Tests enter a state first, then
 * compare ticks, times or the fake network's requests. The last one leaves the frames out and
 * calls the error handler directly.
 */
#include <gmock/gmock.h>

#include "base/Reports.h"
#include "entry/states/ExceptionManager.h"
#include "entry/states/SceneState.h"
#include "entry/states/StateController.h"
#include "system/Json.h"
#include "tests/support/NetWorld.h"

namespace karvo {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::Ge;
using testing::Le;

struct LoopWorld : NetWorld {
  struct Battle : SceneState {
    explicit Battle(LoopWorld& w) : world(w) {}
    void enterStateHandler(StateId, StateId) override { StateController::instance()->updateNextGameTick(); }
    void update(double passed) override {
      EXPECT_EQ(passed, 1.0 / 15);
      ++world.ticks;
      if (world.onTick) world.onTick();
    }
    LoopWorld& world;
  };
  struct Lobby : SceneState {
    explicit Lobby(LoopWorld& w) : world(w) {}
    void update(double passed) override { world.seconds = passed; }
    LoopWorld& world;
  };

  LoopWorld() {
    states.addState(StateId::GameplayState, [this] { return std::make_shared<Battle>(*this); });
    states.addState(StateId::SplashState, [this] { return std::make_shared<Lobby>(*this); });
  }
  // The ticks of the next frame, so many milliseconds after the last.
  int frame(int milliseconds) {
    clock.advance(milliseconds);
    int before = ticks;
    states.mainLoop();
    Graveyard::empty();
    return ticks - before;
  }

  int ticks = 0;
  double seconds = 0;
  std::function<void()> onTick;
  StateController& states =
      static_cast<StateController&>(app.own<FiniteStateMachine>(std::make_unique<StateController>()));
};

TEST(MainLoop, BattleTicksFollowTheClockAndNoneIsSkipped) {
  LoopWorld world;
  world.states.enter(StateId::GameplayState);
  for (int i = 1; i <= 300; ++i) {
    // Whole milliseconds that add up to 10000 over the 300 frames: 33, 33, 34 and so on. Each is
    // shorter than a tick, so none gives more than one.
    int ticks = world.frame(i * 100 / 3 - (i - 1) * 100 / 3);
    EXPECT_LE(ticks, 1);
    EXPECT_THAT(world.states.interpolation(), testing::AllOf(Ge(0), Le(1)));
  }
  EXPECT_EQ(world.ticks, 152);
  // The 500 ms make eight ticks due at once, but a frame runs three at most. The rest follow in
  // the next two frames, and a ninth falls due meanwhile. Braces evaluate from left to right, so
  // the frames keep this order.
  EXPECT_THAT((std::vector{world.frame(500), world.frame(33), world.frame(33)}), ElementsAre(3, 3, 3));
  for (int i = 0; i < 60; ++i) world.frame(33);
  // The first tick, then one for each 66 ms: 12545 / 66 is 190, so 191 in all. The backlog is made
  // up and nothing is lost.
  EXPECT_EQ(world.ticks, 1 + (10000 + 500 + 62 * 33 - 1) / 66);
}

TEST(MainLoop, ABattleThatEndsInATickRunsNoOther) {
  LoopWorld world;
  world.states.enter(StateId::GameplayState);
  world.onTick = [&] { world.states.enter(StateId::SplashState); };
  EXPECT_EQ(world.frame(500), 1);
  EXPECT_EQ(world.frame(33), 0);
}

TEST(MainLoop, FrameTimeIsLimitedForUpdatesOnly) {
  LoopWorld world;
  world.states.enter(StateId::SplashState);
  world.frame(0);
  world.frame(300);
  // The update gets 0.3 s cut to 0.25 and, below, 5 ms raised to 1/60 s, while
  // timeStampDeltaTick() keeps the true gap.
  EXPECT_EQ(world.seconds, 0.25);
  EXPECT_EQ(world.states.timeStampDeltaTick(), 300);
  world.frame(5);
  EXPECT_EQ(world.seconds, 1.0 / 60);
  EXPECT_EQ(world.states.timeStampDeltaTick(), 5);
  EXPECT_THROW(StateController(), std::logic_error);
}

TEST(MainLoop, ReportsWaitForTheEndOfTheBattle) {
  LoopWorld world;
  world.config.ENABLE_NET_LOGING = true;
  PushServerLog::log("off");
  PushServerLog::instance().enableNetLog = true;
  PushServerLog::log("one");
  PushServerLog::log("two");
  world.states.enter(StateId::GameplayState);
  world.frame(33);
  EXPECT_TRUE(world.network.requests.empty());
  world.states.enter(StateId::SplashState);
  world.frame(33);
  // One report in this frame, so "two" is still waiting. "off" was logged before enableNetLog was
  // set.
  ASSERT_EQ(world.network.requests.size(), 1u);
  EXPECT_EQ(world.network.requests[0]["report_type"], "ENGINE_LOG");
  EXPECT_EQ(world.network.requests[0]["json_string"], R"({"message":"one"})");
}

TEST(UncaughtErrors, FiveReportsThenTheEnd) {
  LoopWorld world;
  int starts = 0;
  struct Root : SceneState {
    explicit Root(int& s) : starts(s) {}
    void resetStateHandler() override { ++starts; }
    int& starts;
  };
  world.states.addState(StateId::SplashState, [&] { return std::make_shared<Root>(starts); });
  world.states.enter(StateId::SplashState);
  auto& errors = *ExceptionManager::instance();
  errors.sendExceptionStat("EXCEPTION", "Assert", "not counted", false);
  for (int i = 1; i <= 7; ++i) errors.uncaughtErrorHandler("broken");
  // Calls one to five each report and start again; six and seven do neither. The report sent with
  // false shows the count without raising it, hence six remarks.
  EXPECT_EQ(starts, 5);
  std::vector<std::string> remarks;
  for (const auto& request : world.network.requests) {
    remarks.push_back((*parseJson(request["json_string"]))["remark"].text());
  }
  EXPECT_THAT(remarks, ElementsAre("CodeErrorCnt:0", "CodeErrorCnt:1", "CodeErrorCnt:2", "CodeErrorCnt:3",
                                   "CodeErrorCnt:4", "CodeErrorCnt:5"));
}

}  // namespace karvo
