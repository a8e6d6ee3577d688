/*
 * Drives a bare Scroller, without any widgets, through touches, throws, wheel steps and screen
 * changes. Touch events only report where the finger is; the position follows when a frame passes
 * and update() runs, while throws and bounces advance with the window's juggler. The fixture wraps
 * these steps in helpers and records events as words in one string, so a test can compare both
 * their order and their number. Expected positions and times are worked out by hand from the
 * length of the strip, the viewport and the release speed.
 */
#include "ui/widgets/Scroller.h"

#include <cmath>

#include "tests/ui/Fixture.h"

namespace karvo {
namespace {

class ScrollerTest : public UITest {
 protected:
  ScrollerTest() {
    const std::pair<UIEventType, const char*> types[] = {
        {UIEventType::BEGIN_INTERACTION, "begin"},
        {UIEventType::END_INTERACTION, "end"},
        {UIEventType::SCROLL_COMPLETE, "complete"},
        {UIEventType::HORIZONTAL_LOOPED, "looped"},
    };
    for (auto& [type, word] : types) {
      // The word is copied into the closure because the table it comes from is gone when the
      // constructor ends. A data value other than zero is added as a whole number, so one turn
      // backwards reads "looped-1".
      hooks.push_back(scroller.listen(type, [this, name = std::string(word)](UIEvent& event) {
        events += name + (event.data == 0 ? "" : std::to_string(static_cast<int>(event.data))) + " ";
      }));
    }
  }

  // A strip of that length, seen through a window, with the position somewhere on it.
  void strip(double length, double viewport, double position = 0, int pages = 0) {
    // Both heights are zero, which leaves the vertical way nothing to scroll. The position can run
    // from 0 to length minus viewport, for example to 5000 for a strip of 5100 seen through 100.
    scroller.init(Rectangle{position, 0, viewport, 0}, Rectangle{0, 0, length, 0}, pages);
  }
  double position() const { return scroller.horizontal().position; }
  // The time must pass before update(), which is what turns the last reported finger position into
  // movement.
  void step(int milliseconds = 20) {
    frame(milliseconds / 1000.0);
    scroller.update();
  }
  // Presses, and goes there in one step.
  void drag(double x, double y = 0) {
    scroller.onTouchBegan({0, 0});
    moveTo(x, y);
  }
  void moveTo(double x, double y = 0) {
    scroller.onTouchMoved({x, y});
    step();
  }
  // Seconds until everything rests, to a millisecond.
  double rest() {
    // Gives up after 10,000 steps, which is ten seconds, so a scroller that does not stop fails a
    // comparison instead of hanging the test.
    int count = 0;
    while (!scroller.isStopped() && count < 10'000) window->juggler().advanceTime(0.001), ++count;
    return count / 1000.0;
  }
  // Returns the record and empties it, so each comparison covers just what happened since the
  // previous one.
  std::string takeEvents() { return std::exchange(events, {}); }

  Scroller scroller;
  std::string events;
  std::vector<Handle> hooks;
};

TEST_F(ScrollerTest, DragsFromTenUnitsOn) {
  strip(1000, 100, 500);
  // One unit short of the threshold: the touch counts as happened, but no drag begins, and so
  // "end" comes without a "begin".
  drag(9);
  scroller.onTouchEnd();
  EXPECT_EQ(position(), 500);
  EXPECT_FALSE(scroller.horizontal().dragHappened);
  EXPECT_TRUE(scroller.horizontal().happened);
  EXPECT_EQ(takeEvents(), "end ");

  scroller.onTouchBegan({0, 0});
  scroller.onTouchMoved({30, 0});
  EXPECT_TRUE(scroller.horizontal().dragHappened) << "whoever lets go of a button before the next frame did not tap it";
  scroller.onTouchEnd();

  drag(10);
  EXPECT_TRUE(scroller.horizontal().isDragging);
  EXPECT_FALSE(scroller.horizontal().dragHappened) << "needs more than ten";
  // The drag began at 10, so the finger has gone 30 to the left and the strip moves from 500 to
  // 530.
  moveTo(-20);
  EXPECT_EQ(position(), 530) << "counted from where the drag began";
  scroller.onTouchEnd();

  takeEvents();
  scroller.stopScrolling();
  drag(10.5);
  EXPECT_TRUE(scroller.horizontal().isDragging && scroller.horizontal().dragHappened);
  EXPECT_EQ(takeEvents(), "begin ");
}

TEST_F(ScrollerTest, PolicyDecidesWhichWayMoves) {
  struct Case {
    ScrollPolicy policy;
    double length;
    bool isDragged;
  };
  // AUTO moves only what is longer than its viewport, hence 100 against 101 with a viewport of
  // 100. ON moves even a strip that fits.
  for (auto& [policy, length, isDragged] : {Case{ScrollPolicy::OFF, 1000, false}, Case{ScrollPolicy::AUTO, 100, false},
                                            Case{ScrollPolicy::AUTO, 101, true}, Case{ScrollPolicy::ON, 100, true}}) {
    strip(length, 100);
    scroller.setPolicy(Scroller::HORIZONTAL, policy);
    drag(-30);
    EXPECT_EQ(scroller.horizontal().isDragging, isDragged) << length;
    EXPECT_TRUE(scroller.horizontal().dragHappened) << "buttons must know in any case";
    scroller.onTouchEnd();
    scroller.stopScrolling();
  }
  // Both ways at once begin one interaction.
  scroller.setPolicy(Scroller::VERTICAL, ScrollPolicy::ON);
  takeEvents();
  drag(50, 50);
  EXPECT_EQ(takeEvents(), "begin ");
}

TEST_F(ScrollerTest, ElasticEdgeGivesAThirdAndBouncesBack) {
  strip(1000, 100);
  drag(10);
  moveTo(40);
  // The drag began at 10, so the finger pulls 30 past the edge, and 30 * 0.33 is 9.9.
  EXPECT_NEAR(position(), -9.9, 1e-9);
  scroller.onTouchEnd();
  EXPECT_EQ(takeEvents(), "begin end ");
  window->juggler().advanceTime(0.12);
  // Half of the 0.24 seconds is over, and (1 - 0.5)^3 = 0.125 of the way is left.
  EXPECT_NEAR(position(), -9.9 * 0.125, 1e-9) << "a cubic way out";
  EXPECT_NEAR(rest() + 0.12, 0.24, 0.0011);
  EXPECT_EQ(position(), 0);
  EXPECT_EQ(takeEvents(), "complete ");

  scroller.hasElasticEdges = false;
  drag(10);
  moveTo(40);
  EXPECT_EQ(position(), 0);
}

TEST_F(ScrollerTest, RingWrapsPastItsEnds) {
  strip(500, 100);
  scroller.setLooped(Scroller::HORIZONTAL, true);
  drag(10);
  moveTo(130);
  // The ring turns by its maximum of 400, not by the length of 500: the finger went 120 back from
  // 0, and -120 + 400 = 280.
  EXPECT_EQ(position(), 280);
  EXPECT_EQ(takeEvents(), "begin looped-1 ");
  moveTo(120);
  EXPECT_EQ(position(), 290) << "the drag goes on from there";
  scroller.onTouchEnd();
  scroller.resetPosition(400);
  drag(-10);
  moveTo(-530);
  // The finger goes 520 after the drag began, so 400 + 520 = 920, and two turns of 400 leave 120.
  // The event carries both turns as one number.
  EXPECT_EQ(position(), 120);
  EXPECT_EQ(takeEvents(), "end begin looped2 ");

  strip(100, 100);
  scroller.setPolicy(Scroller::HORIZONTAL, ScrollPolicy::ON);
  drag(60);
  moveTo(90);
  // The maximum is 0 here, so wrapping by it must not divide by zero.
  EXPECT_TRUE(std::isfinite(position())) << "a ring of one item";
}

TEST_F(ScrollerTest, ThrowsWithoutPages) {
  struct Case {
    double velocity, from, to, seconds;
  };
  // A positive velocity lowers the position. It falls by the factor 0.998 each millisecond until
  // it reaches 0.02, so velocity 1 covers 0.98 / -ln(0.998) = 489.51 units in ln(0.02) / ln(0.998)
  // = 1954 ms. Velocity 3 takes longer but is expected to land in the same place. At 0.02, or with
  // no number at all, nothing moves, yet the throw is still reported as complete.
  const Case cases[] = {
      {1, 1000, 510.49, 1.954}, {-1, 1000, 1509.49, 1.954},    {3, 1000, 510.49, 2.503},
      {0.02, 1000, 1000, 0},    {std::nan(""), 1000, 1000, 0},
  };
  for (auto& [velocity, from, to, seconds] : cases) {
    strip(5100, 100, from);
    takeEvents();
    scroller.throwHorizontally(velocity);
    EXPECT_NEAR(rest(), seconds, 0.002) << velocity;
    EXPECT_NEAR(position(), to, 0.01) << velocity;
    EXPECT_EQ(takeEvents(), "complete ");
  }

  strip(5100, 100, 100);
  scroller.throwHorizontally(1);
  double lowest = 0;
  while (!scroller.isStopped()) {
    window->juggler().advanceTime(0.001);
    lowest = std::min(lowest, position());
  }
  EXPECT_LT(lowest, -5) << "over the edge";
  EXPECT_GT(lowest, -60);
  EXPECT_EQ(position(), 0) << "and back";

  scroller.hasElasticEdges = false;
  strip(5100, 100, 100);
  scroller.throwHorizontally(1);
  const double seconds = rest();
  // Covering 100 units from velocity 1 takes about 112 ms with the same decay.
  EXPECT_NEAR(seconds, 0.112, 0.003) << "ends with the step that reaches the edge";
  EXPECT_EQ(position(), 0);
}

TEST_F(ScrollerTest, ReleaseVelocityWeighsTheLastSamples) {
  strip(10'000, 100, 5000);
  scroller.onTouchBegan({0, 0});
  // Six steps of 20 units in 20 ms each, a steady pace of one unit per millisecond.
  for (int i = 1; i <= 6; ++i) moveTo(i * 20);
  const double before = position();
  scroller.onTouchEnd();
  const double seconds = rest();
  // About 0.694, which gives a way of roughly 336.9 units and a time of about 1.77 seconds by the
  // formulas below.
  const double velocity = 8.32 / 5.99 * 0.5;
  EXPECT_NEAR(before - position(), (velocity - 0.02) / -std::log(0.998), 0.01);
  EXPECT_NEAR(seconds, std::log(0.02 / velocity) / std::log(0.998) / 1000, 0.002);
}

TEST_F(ScrollerTest, ThrowsToPages) {
  struct Case {
    double velocity, to, seconds;
    int page;
  };
  scroller.snapToPages = true;
  // From 420 the pages at 300 and 600 are 120 and 180 away. The time is half a second for a whole
  // page, scaled by the way: 120 / 300 * 0.5 = 0.2 and 180 / 300 * 0.5 = 0.3. A velocity of -0.006
  // is enough to reach page 2 although page 1 is nearer.
  for (auto& [velocity, to, seconds, page] : {Case{0.004, 300, 0.2, 1}, Case{0.006, 300, 0.2, 1},
                                              Case{-0.006, 600, 0.3, 2}, Case{std::nan(""), 300, 0.2, 1}}) {
    strip(1200, 300, 420, 4);
    scroller.throwHorizontally(velocity);
    EXPECT_NEAR(rest(), seconds, 0.0011);
    EXPECT_NEAR(position(), to, 1e-9);
    EXPECT_EQ(scroller.horizontalPageIndex(), page);
  }
  takeEvents();
  strip(1200, 300, 300, 4);
  scroller.throwToPage(1);
  EXPECT_TRUE(scroller.isStopped());
  // Only the start of the record is compared, so whatever may follow the completion is left open.
  EXPECT_EQ(takeEvents().substr(0, 9), "complete ") << "it was there already";

  // Halfway between two pages the lower one counts.
  strip(1200, 300, 0, 4);
  // 450 / 300 is 1.5, exactly between pages 1 and 2.
  scroller.throwTo(450, {}, 0.1);
  rest();
  EXPECT_EQ(scroller.horizontalPageIndex(), 1);

  // A flick that ends before the next frame has seen it move.
  strip(1200, 300, 300, 4);
  drag(-15);
  // No step follows this move, so the release has to take the last finger position into account by
  // itself.
  scroller.onTouchMoved({-60, 0});
  scroller.onTouchEnd();
  rest();
  EXPECT_EQ(position(), 600);

  // One so short that the row does not move at all.
  strip(1200, 300, 300, 4);
  takeEvents();
  // The drag begins at -15 and measures from there, so the strip is still at 300 when the finger
  // lifts.
  drag(-15);
  scroller.onTouchEnd();
  EXPECT_TRUE(scroller.isStopped());
  EXPECT_EQ(position(), 300);
  EXPECT_EQ(takeEvents().substr(0, 19), "begin end complete ");

  // Beyond the last page, until somebody touches it.
  scroller.setToPage(7);
  // Page 7 lies at 7 * 300 = 2100, far past the maximum of 900, and setToPage() does not limit it.
  // The touch below brings it back to the last page.
  EXPECT_EQ(position(), 2100);
  scroller.onTouchBegan({0, 0});
  scroller.onTouchEnd();
  rest();
  EXPECT_EQ(position(), 900);
  EXPECT_EQ(scroller.horizontalPageIndex(), 3);
}

TEST_F(ScrollerTest, TouchCatchesAThrow) {
  strip(5100, 100, 3000);
  drag(10);
  for (int i = 2; i < 6; ++i) moveTo(i * 20);
  scroller.onTouchEnd();
  window->juggler().advanceTime(0.1);
  const double caught = position();
  scroller.onTouchBegan({0, 0});
  window->juggler().advanceTime(0.1);
  EXPECT_EQ(position(), caught);
  moveTo(2);
  EXPECT_EQ(position(), caught - 2) << "at once, without a threshold";
  EXPECT_TRUE(scroller.horizontal().dragHappened) << "whoever stops it taps nothing on it";
  scroller.onTouchEnd();
  rest();

  scroller.throwTo(position() + 100, {}, 0.5);
  // Late in the throw, when little speed is left, a touch counts as a possible tap again.
  window->juggler().advanceTime(0.4);
  scroller.onTouchBegan({0, 0});
  EXPECT_FALSE(scroller.horizontal().dragHappened) << "it looks still";
  scroller.onTouchEnd();
  rest();

  // A throw by program is stopped, and the finger rests while the page snaps in.
  scroller.snapToPages = true;
  strip(1200, 300, 0, 4);
  scroller.throwToPage(2);
  window->juggler().advanceTime(0.05);
  scroller.onTouchBegan({0, 0});
  step();
  rest();
  // Where the throw was caught is left open; the position only has to be a whole number of pages.
  EXPECT_EQ(position(), 300 * std::round(position() / 300));
}

TEST_F(ScrollerTest, ShiftsUnderARunningThrow) {
  scroller.init(Rectangle{0, 100, 0, 100}, Rectangle{0, 0, 0, 5100});
  scroller.throwTo({}, 600, 1);
  window->juggler().advanceTime(0.2);
  const double before = scroller.vertical().position;
  scroller.changeVerticalScrollPosition(50);
  EXPECT_NEAR(scroller.vertical().position, before + 50, 1e-9);
  rest();
  EXPECT_NEAR(scroller.vertical().position, 650, 1e-9);
  // The maximum is 5000, so from 650 there are 4350 units left one way and 650 the other. The
  // result is a distance, not a position.
  EXPECT_EQ(scroller.getValidDelta(1e9), 4350);
  EXPECT_EQ(scroller.getValidDelta(-1e9), -650);
}

TEST_F(ScrollerTest, AdaptsToTheScreen) {
  strip(1100, 100, 200);
  scroller.throwTo(500, {}, 1);
  takeEvents();
  scroller.screenAdapt(2, 3);
  EXPECT_TRUE(scroller.isStopped());
  EXPECT_EQ(takeEvents(), "");
  // The throw towards 500 is dropped without an event, and the position at that moment, 200, is
  // doubled. The horizontal way uses the first factor, not the 3.
  EXPECT_EQ(position(), 400);
  EXPECT_EQ(scroller.horizontal().max, 2000);
  drag(15);
  EXPECT_FALSE(scroller.horizontal().isDragging) << "ten units are twenty pixels";
  EXPECT_THROW(scroller.setHorizontalScrollPosition(std::nan("")), std::invalid_argument);
}

TEST_F(ScrollerTest, WheelStepsAddUp) {
  strip(1100, 100, 0);
  scroller.onWheel(Scroller::HORIZONTAL, 100);
  // The second step adds to the target of the first one, not to the position reached so far, which
  // is still 0 because no time has passed.
  scroller.onWheel(Scroller::HORIZONTAL, 100);
  rest();
  EXPECT_NEAR(position(), 200, 1e-9);
  scroller.onWheel(Scroller::HORIZONTAL, -1000);
  rest();
  EXPECT_EQ(position(), 0);

  // By pages.
  scroller.snapToPages = true;
  strip(1200, 300, 0, 4);
  // The steps come 0.06 seconds apart, and the page turns only with those at 0, 0.12 and 0.30
  // seconds. One turn of the wheel sends many steps, which must not run through a page each.
  for (int page : {1, 1, 2, 2, 2, 3}) {
    scroller.onWheel(Scroller::HORIZONTAL, 36);
    EXPECT_EQ(scroller.horizontalPageIndex(), page);
    window->juggler().advanceTime(0.06);
  }
  rest();
  EXPECT_EQ(position(), 900);
}

}  // namespace
}  // namespace karvo
