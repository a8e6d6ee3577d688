/*
 * Checks what a stage does in one frame and in which order: due timers, then injected input, then
 * the frame signal, then the burial of objects given up. Tests inject events, call runFrame and
 * compare a shared log written by the listeners, so a missing, doubled or misplaced call shows.
 * The last test maps key names to codes.
 */
#include "base/Graveyard.h"
#include "media/text/TextField.h"
#include "tests/media/World.h"

namespace karvo {
namespace {

class StageTest : public MediaWorld {
 protected:
  std::vector<std::string> log;
  // Dropped before log and before what MediaWorld holds, since members go in reverse order and
  // ahead of the base.
  std::vector<Handle> hooks;

  void note(std::string text) { log.push_back(std::move(text)); }
  void pointer(PointerPhase phase, double x, double y) { stage.inject(PointerEvent{phase, 0, x, y, true}); }
};

TEST_F(StageTest, aFrameDeliversThenReadsInputThenRunsTheGameThenBuries) {
  struct Buried {
    std::vector<std::string>& seen;
    ~Buried() { seen.push_back("grave"); }
  };
  hooks.push_back(timers.after(0, [this] { note("timer"); }));
  hooks.push_back(stage.signalKey.add([this](const KeyEvent&) { note("key"); }));
  hooks.push_back(stage.signalFrame.add([this] {
    note("frame");
    // The log holds timer, key and frame by now, so its size is 3. Were one missing, nothing would
    // be buried and the last word would be absent.
    if (log.size() == 3) Graveyard::bury(std::make_unique<Buried>(log));
  }));
  // This just queues the key: called at once, its listener would write ahead of the timer.
  stage.inject(KeyEvent{'A', true, false});
  stage.runFrame();
  EXPECT_EQ(log, (std::vector<std::string>{"timer", "key", "frame", "grave"}));
}

TEST_F(StageTest, aFixedClockMovesByWholeFrames) {
  for (int i = 0; i < 30; ++i) stage.runFrame();
  // 30 frames make a second, so a step is 33 1/3 ms. Adding a rounded 33 each time would give 990
  // here; frame 31 is at 1033.3, read as 1033.
  EXPECT_EQ(clock.milliseconds(), 1000);
  stage.runFrame();
  EXPECT_EQ(clock.milliseconds(), 1033);
}

TEST_F(StageTest, anErrorEndsOneStepAndTheFrameGoesOn) {
  hooks.push_back(stage.signalKey.add([](const KeyEvent&) { throw std::runtime_error("broken key"); }));
  hooks.push_back(stage.signalFrame.add([this] { note("frame"); }));
  stage.inject(KeyEvent{'A', true, false});
  // The exception leaves runFrame before the frame signal, hence one frame in the log below for
  // two calls.
  EXPECT_THROW(stage.runFrame(), std::runtime_error) << "nobody listens for errors";
  hooks.push_back(stage.signalError.add([this](const std::string& text) { note(text); }));
  stage.inject(KeyEvent{'A', true, false});
  stage.runFrame();
  EXPECT_EQ(log, (std::vector<std::string>{"broken key", "frame"}));
}

TEST_F(StageTest, exitEndsTheLoopWithItsCode) {
  hooks.push_back(stage.signalFrame.add([this] {
    // The first code stays: run returns 3, and signalExiting comes once for both calls.
    stage.exit(3);
    stage.exit(4);
  }));
  hooks.push_back(stage.signalExiting.add([this] { note("exiting"); }));
  EXPECT_EQ(stage.run(), 3);
  EXPECT_EQ(log, (std::vector<std::string>{"exiting"}));
}

TEST_F(StageTest, tellsWhenItGoesToTheBackgroundOnce) {
  hooks.push_back(stage.signalDeactivate.add([this] { note("away"); }));
  hooks.push_back(stage.signalActivate.add([this] { note("back"); }));
  // The stage counts as active from the start, so the first true and the second false change
  // nothing and stay silent.
  for (bool isActive : {true, false, false, true}) stage.injectActive(isActive);
  stage.runFrame();
  EXPECT_EQ(log, (std::vector<std::string>{"away", "back"}));
}

TEST_F(StageTest, resizingTellsTheNewSizeAndTheListFillsIt) {
  hooks.push_back(stage.signalResize.add([this](int w, int h) { note(fmt::format("{}x{}", w, h)); }));
  stage.display().add(box(0xFF0000, 0, 0, 1000, 1000));
  stage.runFrame();
  stage.resize(320, 240);
  stage.resize(320, 240);
  stage.runFrame();
  EXPECT_EQ(log, (std::vector<std::string>{"320x240"}));
  Image image = stage.picture();
  ASSERT_EQ(image.width, 320);
  EXPECT_EQ(pixel(image, 319, 239), 0xFF0000FFu);
}

TEST_F(StageTest, aTapNeedsPressAndReleaseOnTheSameNode) {
  auto holder = std::make_shared<DisplayGroup>();
  holder->add(box(0, 10, 10, 20, 20));
  // Captured by reference: a copy of holder stored in its own callback would make the node own
  // itself.
  holder->onTap = [&] {
    note("tap");
    holder->removeFromParent();
  };
  stage.display().add(holder);
  hooks.push_back(stage.signalPointer.add([this](const PointerEvent&) { note("event"); }));
  pointer(PointerPhase::Down, 15, 15);
  pointer(PointerPhase::Up, 50, 50);
  stage.runFrame();
  EXPECT_EQ(log, (std::vector<std::string>{"event", "event"}));
  log.clear();
  pointer(PointerPhase::Down, 15, 15);
  pointer(PointerPhase::Up, 25, 25);
  pointer(PointerPhase::Down, 15, 15);
  pointer(PointerPhase::Up, 15, 15);
  stage.runFrame();
  // The tap stands before the event of its own release, as onTap runs ahead of signalPointer. The
  // second press finds the node gone and gives events alone.
  EXPECT_EQ(log, (std::vector<std::string>{"event", "tap", "event", "event", "event"}));
}

TEST(Keys, namesGiveTheGamesCodes) {
  // Letters give the code of their capital in either case; unknown names, f13 and the empty one
  // give 0.
  for (auto [name, code] : std::initializer_list<std::pair<const char*, int>>{{"a", 65},
                                                                              {"Z", 90},
                                                                              {"7", 55},
                                                                              {"escape", 27},
                                                                              {"left", 37},
                                                                              {"f12", 123},
                                                                              {"f13", 0},
                                                                              {"numpad3", 99},
                                                                              {"back", 16777238},
                                                                              {"menu", 16777234},
                                                                              {"", 0},
                                                                              {"nonsense", 0}}) {
    EXPECT_EQ(keyCode(name), code) << name;
  }
}

}  // namespace
}  // namespace karvo
