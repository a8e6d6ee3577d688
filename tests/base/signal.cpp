/*
 * Checks the rules for callbacks that come and go around a signal's round, for an application's
 * services and for objects kept until a frame ends. The signal tests write each call into a log
 * and compare its order. Most changes are made from inside a running callback, where removal,
 * destruction and ownership can cross.
 */
#include "base/Signal.h"

#include <gmock/gmock.h>

#include "base/Application.h"
#include "base/Graveyard.h"

namespace karvo {
namespace {

using testing::ElementsAre;

// Writes name and value first and runs during afterwards, so the log shows a call even if during
// then changes the signal. The log is held by reference and has to outlive the listener.
struct Listener {
  std::vector<std::string>& log;
  std::string name;
  std::function<void()> during;
  void hear(int value) {
    log.push_back(name + std::to_string(value));
    if (during) during();
  }
};

TEST(Signal, RunsInOrderAndTheLastTakesTheRemovedOnesPlace) {
  std::vector<std::string> log;
  Signal<int> signal("Test.signal");
  Listener a{log, "a", {}}, b{log, "b", {}}, c{log, "c", {}};
  auto ha = signal.add(&a, &Listener::hear);
  auto hb = signal.add(&b, &Listener::hear);
  auto hc = signal.add(&c, &Listener::hear);
  EXPECT_THROW((void)signal.add(&a, &Listener::hear), std::invalid_argument);
  signal.execute(1);
  // With a, b, c in place, removing a moves c to the front, hence c2 before b2.
  signal.remove(&a, &Listener::hear);
  EXPECT_FALSE(signal.hasCallback(&a, &Listener::hear));
  signal.execute(2);
  EXPECT_THAT(log, ElementsAre("a1", "b1", "c1", "c2", "b2"));
}

TEST(Signal, ChangesDuringAnExecuteTakeEffectAtItsEnd) {
  std::vector<std::string> log;
  Signal<int> signal;
  Listener a{log, "a", {}}, b{log, "b", {}}, late{log, "late", {}};
  Handle added;
  auto ha = signal.add(&a, &Listener::hear);
  auto hb = signal.add(&b, &Listener::hear);
  a.during = [&] {
    signal.remove(&b, &Listener::hear);
    // Runs in the second round as well, where adding late again would throw as a duplicate.
    if (!added) added = signal.add(&late, &Listener::hear);
  };
  signal.execute(1);
  EXPECT_THAT(log, ElementsAre("a1", "b1"));  // removed meanwhile, and still called
  log.clear();
  signal.execute(2);
  EXPECT_THAT(log, ElementsAre("a2", "late2"));
  // Adding a callback that waits to be removed cancels the removal.
  log.clear();
  a.during = [&] {
    signal.remove(&late, &Listener::hear);
    auto again = signal.add(&late, &Listener::hear);
    // Otherwise the handle would die with this lambda and unhook late again.
    again.release();
  };
  signal.execute(3);
  signal.execute(4);
  EXPECT_THAT(log, ElementsAre("a3", "late3", "a4", "late4"));
}

TEST(Signal, AddingAgainOutlivesTheHandleOfTheRemovedOne) {
  std::vector<std::string> log;
  Signal<int> signal;
  Listener a{log, "a", {}};
  Handle hook = signal.add(&a, &Listener::hear);
  a.during = [&] {
    signal.remove(&a, &Listener::hear);
    // The new handle is made before the assignment ends the old one, whose end must not take the
    // new hook with it.
    hook = signal.add(&a, &Listener::hear);
  };
  signal.execute(1);
  signal.execute(2);
  EXPECT_THAT(log, ElementsAre("a1", "a2"));
}

TEST(Signal, ACallbackMayOwnWhatIsHookedIntoTheSameSignal) {
  Signal<> signal;
  int calls = 0;
  struct Owner {
    Handle hook;
  };
  auto owner = std::make_shared<Owner>();
  Handle outer = signal.add([owner] {});
  owner->hook = signal.add([&] { ++calls; });
  Handle last = signal.add([&] { ++calls; });
  // Now the first callback alone keeps the owner alive. Resetting outer destroys that callback and
  // with it a second handle, in the middle of the first removal; only last is left to count.
  owner = nullptr;
  outer.reset();
  signal.execute();
  EXPECT_EQ(calls, 1);
}

TEST(Signal, ADyingHandleSilencesAtOnceAndTheSignalMayGoInItsOwnRound) {
  std::vector<std::string> log;
  auto signal = std::make_unique<Signal<int>>();
  Listener a{log, "a", {}}, b{log, "b", {}};
  auto ha = signal->add(&a, &Listener::hear);
  auto hb = signal->add(&b, &Listener::hear);
  a.during = [&] {
    // Unlike remove, which lets b finish the round, a reset handle silences it at once.
    hb.reset();
    signal.reset();
  };
  signal->execute(1);
  EXPECT_THAT(log, ElementsAre("a1"));
  ha.reset();  // after its signal: nothing happens
}

TEST(Application, EndsServicesInReverseAndReplacesOne) {
  // Static, because the local classes below cannot reach a function's ordinary variables.
  static std::vector<std::string> log;
  struct First {
    ~First() { log.push_back("first"); }
  };
  struct Second {
    ~Second() {
      log.push_back(Application::find<First>() ? "second, first alive" : "second alone");
      EXPECT_EQ(Application::find<Second>(), nullptr);
    }
  };
  log.clear();
  {
    Application app;
    app.create<First>();
    app.create<Second>();
    // The former Second ends here, while First is alive, and can no longer be found from its own
    // destructor.
    app.create<Second>();
    EXPECT_THAT(log, ElementsAre("second, first alive"));
    {
      // The inner application hides the outer one's services until it ends.
      Application inner;
      EXPECT_EQ(Application::find<First>(), nullptr);
    }
    EXPECT_NE(Application::find<First>(), nullptr);
  }
  EXPECT_THAT(log, ElementsAre("second, first alive", "second, first alive", "first"));
  EXPECT_EQ(Application::current(), nullptr);
}

TEST(Graveyard, KeepsTheBuriedUntilTheFrameEnds) {
  Application app;
  auto object = std::make_shared<int>(1);
  std::weak_ptr<int> weak = object;
  // The graveyard takes the last owning reference, so weak shows exactly when it lets go.
  Graveyard::bury(std::move(object));
  EXPECT_FALSE(weak.expired());
  Graveyard::empty();
  EXPECT_TRUE(weak.expired());
}

}  // namespace
}  // namespace karvo
