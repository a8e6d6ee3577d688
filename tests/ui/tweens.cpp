/*
 * Checks how tweens turn elapsed time into values, and how a Juggler runs them together with
 * delayed calls. Time is handed in through advanceTime, so each result can be worked out exactly;
 * only the view test goes through the window's own juggler and whole frames. Much of it concerns
 * changes made from within callbacks, while the juggler is in the middle of a step.
 */
#include "tests/ui/Fixture.h"
#include "ui/animation/Juggler.h"

namespace karvo {
namespace {

struct Target : TweenTarget {
  // Fields without a value can't be animated; this is how a tween of alpha on this target comes to
  // be refused.
  std::optional<double> tweenField(TweenField field) const override {
    return field == TweenField::x ? std::optional(x) : std::nullopt;
  }
  void setTweenField(TweenField, double value) override { x = value; }
  double x = 0;
};

TEST(Tween, WaitsForItsDelayAndThenStartsFromWhereTheTargetIs) {
  Target target;
  int starts = 0;
  Tween tween(&target, 1);
  tween.animate(TweenField::x, 10).setDelay(0.5);
  tween.onStart = [&] { ++starts; };
  tween.advanceTime(0.3);
  target.x = 5;
  EXPECT_EQ(starts, 0);
  // 0.6 s in all, less the delay of 0.5, leaves 0.1 s of the run. It starts from the 5 set
  // meanwhile: 5 + (10 - 5) * 0.1 = 5.5.
  tween.advanceTime(0.3);
  EXPECT_EQ(starts, 1);
  EXPECT_NEAR(target.x, 5.5, 1e-9);
  tween.advanceTime(0);
  EXPECT_NEAR(target.x, 5.5, 1e-9);
}

TEST(Tween, LongFramesLoseNoTime) {
  struct Case {
    int repeat;
    bool reverse;
    double seconds, x;
    int repeats, completes;
  };
  // Time beyond the end of a run goes into the next one. Two runs with reverse at 1.5 s are half
  // way back, at 5; an endless tween, with a count of 0, at 7.5 s has repeated 7 times and stands
  // at 5. The last run of a limited tween reports its completion and not a repeat.
  const Case cases[] = {
      {1, false, 1.5, 10, 0, 1},   {2, true, 1.5, 5, 1, 0},  {2, true, 2.5, 0, 1, 1},
      {2, false, 1.25, 2.5, 1, 0}, {0, false, 7.5, 5, 7, 0},
  };
  for (auto& one : cases) {
    Target target;
    int repeats = 0, completes = 0;
    Tween tween(&target, 1);
    tween.animate(TweenField::x, 10);
    tween.repeatCount = one.repeat;
    tween.reverse = one.reverse;
    tween.onRepeat = [&] { ++repeats; };
    tween.onComplete = [&] { ++completes; };
    tween.advanceTime(one.seconds);
    EXPECT_NEAR(target.x, one.x, 1e-9) << one.repeat << " " << one.seconds;
    EXPECT_EQ(repeats, one.repeats);
    EXPECT_EQ(completes, one.completes);
  }
}

TEST(Tween, Curves) {
  struct Case {
    const char* name;
    double quarter, threeQuarters;
  };
  // The eased ones are cubic: 0.25 cubed is 0.015625, easeOut gives 1 - 0.75 cubed = 0.578125, and
  // easeInOut squeezes both into halves, 0.5 cubed / 2 = 0.0625.
  const Case cases[] = {
      {"linear", 0.25, 0.75},
      {"easeIn", 0.015625, 0.421875},
      {"easeOut", 0.578125, 0.984375},
      {"easeInOut", 0.0625, 0.9375},
  };
  for (auto& one : cases) {
    EXPECT_DOUBLE_EQ(findTransition(one.name)(0.25), one.quarter) << one.name;
    EXPECT_DOUBLE_EQ(findTransition(one.name)(0.75), one.threeQuarters) << one.name;
  }
  // Of these only the ends are checked: whatever happens on the way, a curve must lead from 0 to
  // 1.
  for (auto* family : {"Back", "Elastic", "Bounce"}) {
    for (auto* side : {"easeIn", "easeOut", "easeInOut", "easeOutIn"}) {
      auto curve = findTransition(std::string(side) + family);
      ASSERT_TRUE(curve) << side << family;
      EXPECT_NEAR(curve(0), 0, 1e-9) << side << family;
      EXPECT_NEAR(curve(1), 1, 1e-9) << side << family;
    }
  }
  Target target;
  try {
    Tween tween(&target, 1, "easeNever");
    FAIL();
  } catch (const std::invalid_argument& error) {
    EXPECT_STREQ(error.what(), "Invalid transiton: easeNever");
  }
  EXPECT_THROW(Tween(&target, 1).animate(TweenField::alpha, 0), std::invalid_argument);
}

TEST(Tween, RunsAgainAfterAReset) {
  Target target;
  int repeats = 0;
  Tween tween(&target, 1);
  tween.animate(TweenField::x, 10).setDelay(5);
  tween.onRepeat = [&] { ++repeats; };
  // Drops the delay of 5 s and the way to 10. Two runs of 0.5 s fill the second below exactly;
  // with the old delay nothing would have moved.
  tween.reset(&target, 0.5).animate(TweenField::x, 4);
  tween.repeatCount = 2;
  tween.advanceTime(1);
  EXPECT_EQ(target.x, 4);
  EXPECT_EQ(repeats, 1) << "what it does between two runs stays";
  EXPECT_TRUE(tween.isComplete());
}

TEST(Tween, RoundsHalvesUp) {
  // Half way to 5 is 2.5, which becomes 3; half way to -5 is -2.5, which becomes -2. std::round,
  // which goes away from zero, would give -3.
  for (auto [end, rounded] : {std::pair(5.0, 3.0), {-5.0, -2.0}}) {
    Target target;
    Tween tween(&target, 1);
    tween.roundToInt = true;
    tween.animate(TweenField::x, end).advanceTime(0.5);
    EXPECT_EQ(target.x, rounded);
  }
}

TEST(Juggler, RunsChainsAndMayBeChangedFromWithin) {
  Juggler juggler;
  Target target, other;
  std::string order;
  auto tween = [&](const char* name, double end) {
    auto made = std::make_shared<Tween>(&target, 0.1);
    made->animate(TweenField::x, end);
    made->onComplete = [&order, name] { order += name; };
    return made;
  };
  auto a = tween("a", 1), b = tween("b", 5), c = tween("c", 2);
  a->nextTween = b;
  b->nextTween = c;
  juggler.add(a);
  // Adding the same tween twice must not make it run twice.
  juggler.add(a);
  // Twice what the first tween needs, but the rest is not passed on: the next in the chain starts
  // with the following step.
  juggler.advanceTime(0.2);
  EXPECT_EQ(order, "a");
  juggler.advanceTime(0.05);
  // The second goes from 1 to 5, so half its time gives 1 + 4 * 0.5 = 3.
  EXPECT_DOUBLE_EQ(target.x, 3) << "the next one goes on from there";
  juggler.advanceTime(0.05);
  juggler.advanceTime(0.1);
  EXPECT_EQ(order, "abc");
  EXPECT_FALSE(juggler.contains(c.get()));

  auto endless = juggler.tween(&target, 1, {{TweenField::x, 9}});
  auto stays = juggler.tween(&other, 1, {{TweenField::x, 9}});
  endless->repeatCount = 0;
  // Removes the running tween from its own callback; the one after it must still get its step.
  endless->onRepeat = [&] { juggler.removeTweens(&target); };
  juggler.advanceTime(1);
  EXPECT_FALSE(juggler.contains(endless.get()));
  EXPECT_EQ(other.x, 9);
  juggler.remove(stays.get());
  juggler.purge();
}

TEST(Juggler, WhatIsAddedDuringAFrameWaitsForTheNext) {
  Juggler juggler;
  std::string order;
  Handle second;
  auto first = juggler.delayCall(
      [&] {
        order += "1";
        // Even a delay of 0 waits for the next step. The handle is kept outside, because letting
        // go of it would cancel the call.
        second = juggler.delayCall([&] { order += "2"; }, 0);
      },
      0.1);
  juggler.advanceTime(0.1);
  EXPECT_EQ(order, "1");
  juggler.advanceTime(0.01);
  EXPECT_EQ(order, "12");

  auto cancelled = juggler.delayCall([&] { order += "3"; }, 0.1);
  cancelled.reset();
  // Giving up the handle with release leaves the call in place, unlike the reset above.
  juggler.delayCall([&] { order += "4"; }, 0.1).release();
  juggler.advanceTime(1);
  EXPECT_EQ(order, "124");
  EXPECT_FALSE(juggler.delayCall(nullptr, 0));
  // The sum of the steps: 0.1 + 0.01 + 1.
  EXPECT_NEAR(juggler.elapsedTime(), 1.11, 1e-9);
}

TEST(Juggler, WhatDiesMayAddOthers) {
  Target target;
  // Four ways for a tween to end: removed itself, removed with its target, purged with the rest,
  // or run to its end.
  const std::function<void(Juggler&, Tween*)> ends[] = {
      [](Juggler& juggler, Tween* tween) { juggler.remove(tween); },
      [&](Juggler& juggler, Tween*) { juggler.removeTweens(&target); },
      [](Juggler& juggler, Tween*) { juggler.purge(); },
      [](Juggler& juggler, Tween*) { juggler.advanceTime(1); },
  };
  for (const auto& end : ends) {
    // Declared before the juggler and so destroyed after it, since the juggler's tweens point at
    // these targets.
    std::vector<Target> others(20);
    Juggler juggler;
    auto* tween = juggler.tween(&target, 1, {{TweenField::x, 1}}).get();
    const auto addOthers = [&](void*) {
      for (auto& other : others) juggler.tween(&other, 1, {{TweenField::x, 1}});
    };
    // The shared pointer holds nothing but its deleter, which runs when the last copy of the
    // callback is destroyed. So twenty tweens are added at the very moment the juggler lets go of
    // this one.
    tween->onComplete = [last = std::shared_ptr<void>(nullptr, addOthers)] {};
    end(juggler, tween);
    // The added tweens run their full second here, including those added while the juggler was
    // stepping.
    juggler.advanceTime(1);
    EXPECT_EQ(others.back().x, 1);
  }
}

class ViewTweenTest : public UITest {};

TEST_F(ViewTweenTest, EndWithTheirViewAndWithoutACall) {
  int calls = 0;
  auto view = add(*window, "view", {0, 0, 10, 10});
  window->juggler().tween(view.get(), 1, {{TweenField::alignPointX, 100}})->onComplete = [&] { ++calls; };
  frame(0.5);
  EXPECT_DOUBLE_EQ(view->x(), 50);
  // Disposing of the view ends its tween half way: x stays at 50 and onComplete is not called. The
  // local pointer keeps the view readable.
  view->removeFromParent(true);
  frame(1);
  EXPECT_DOUBLE_EQ(view->x(), 50);
  EXPECT_EQ(calls, 0);
}

}  // namespace
}  // namespace karvo
