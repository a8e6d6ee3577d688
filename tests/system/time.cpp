/*
 * Checks timers, the local time and background tasks without depending on real time where it can
 * be avoided. The timers follow a FakeClock that moves when a test advances it, and they fire
 * inside run(). Results of tasks wait until deliver() is called on the test's own thread. Both
 * return handles that must be kept, as dropping one silences its callback.
 */
#include <gmock/gmock.h>

#include "base/Application.h"
#include "system/Clock.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "system/ZQTimer.h"

namespace karvo {
namespace {

class TimersTest : public testing::Test {
 protected:
  void pass(int milliseconds) {
    clock.advance(milliseconds);
    timers.run();
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Timers& timers = app.create<Timers>();
  std::vector<std::string> log;
};

TEST_F(TimersTest, DeliversEveryDueTickInOrder) {
  // Due at 17, 34 and 51, with the single one at 20 in between. One late round at 100 has to
  // deliver all four in order of their times, and the limit of 3 leaves nothing for the round
  // after.
  auto fast = timers.every(
      17, [&] { log.push_back("fast"); }, 3);
  auto once = timers.after(20, [&] { log.push_back("once"); });
  pass(10);
  EXPECT_TRUE(log.empty());
  pass(90);
  EXPECT_THAT(log, testing::ElementsAre("fast", "once", "fast", "fast"));
  pass(100);
  EXPECT_EQ(log.size(), 4u);
}

TEST_F(TimersTest, ZeroDelayWaitsForTheNextRoundAndADeadHandleIsSilent) {
  Handle inner;
  auto outer = timers.after(0, [&] {
    log.push_back("outer");
    // Added while a round is running, so it has to wait for the next one even with a delay of 0.
    inner = timers.after(0, [&] { log.push_back("inner"); });
  });
  EXPECT_TRUE(log.empty());
  pass(0);
  EXPECT_THAT(log, testing::ElementsAre("outer"));
  pass(0);
  EXPECT_THAT(log, testing::ElementsAre("outer", "inner"));
  auto forever = timers.every(0, [&] { log.push_back("tick"); });
  pass(5);
  EXPECT_EQ(log.size(), 3u);  // an interval of 0 does not hang the frame
  forever.reset();
  pass(5);
  EXPECT_EQ(log.size(), 3u);
}

TEST(Time, IsTheLocalOneWithoutLeadingZeros) {
  Application app;
  // 23:05:03.042 plus a zone of 600 minutes is 33:05, which is 9:05 on the next day.
  auto clock = std::make_unique<FakeClock>(((23 * 60 + 5) * 60 + 3) * 1000 + 42);
  clock->zone = 600;
  app.own<Clock>(std::move(clock));
  EXPECT_EQ(getTime(), "[9:5:3.42]");
}

TEST(Tasks, ResultsComeBackOnThisThreadUnlessUnwanted) {
  Application app;
  auto& tasks = app.create<Tasks>();
  const auto here = std::this_thread::get_id();
  int result = 0;
  bool dropped = false;
  // The work returns 42 only on another thread, and the callback turns a delivery on a wrong
  // thread into -1, so 42 proves both.
  auto wanted = tasks.run<int>([here] { return std::this_thread::get_id() == here ? 0 : 42; },
                               [&](int value) { result = std::this_thread::get_id() == here ? value : -1; });
  {
    auto unwanted = tasks.run<int>([] { return 1; }, [&](int) { dropped = true; });
  }
  for (int i = 0; i < 2000 && result == 0; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    tasks.deliver();
  }
  EXPECT_EQ(result, 42);
  EXPECT_FALSE(dropped);
}

TEST(Tasks, AnErrorComesOutOnThisThreadAndTheOthersStillArrive) {
  Application app;
  auto& tasks = app.create<Tasks>(1);
  int results = 0;
  std::vector<Handle> hooks;
  // Adds 100 so that the sum would betray a callback that ran for the failed task.
  hooks.push_back(tasks.run<int>([]() -> int { throw std::runtime_error("no memory"); }, [&](int) { results += 100; }));
  for (int i = 0; i < 2; ++i) hooks.push_back(tasks.run<int>([] { return 1; }, [&](int one) { results += one; }));
  tasks.finish();
  // The error leaves deliver() early. The second call brings what is still waiting, and 1 + 1
  // makes 2.
  EXPECT_THROW(tasks.deliver(), std::runtime_error);
  tasks.deliver();
  EXPECT_EQ(results, 2);
}

}  // namespace
}  // namespace karvo
