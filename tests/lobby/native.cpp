/*
 * Checks how the names that callers use map to the screen's own, and how a registered handler
 * restricts the turns.
 */
#include "lobby/services/Native.h"
#include "base/Application.h"
#include "system/ScreenOrientation.h"

#include <gmock/gmock.h>

namespace karvo {

TEST(Orientation, StaysInLandscapeWhileSomebodyListens) {
  Application app;
  EXPECT_FALSE(Orientation::isOrientationSupported());
  EXPECT_EQ(Orientation::getCurrentOrientation(), "UNKNOWN");
  auto& screen = app.create<ScreenOrientation>();
  screen.turn("default");
  EXPECT_EQ(Orientation::getCurrentOrientation(), "DEFAULT");
  Orientation::setOrientation("ROTATED_RIGHT");
  // An unknown name changes nothing.
  Orientation::setOrientation("SIDEWAYS");
  EXPECT_EQ(screen.current(), "rotatedRight");

  std::vector<std::string> turns;
  Orientation::addChangingHandler([&](auto&) { turns.push_back("of the first handler"); });
  Orientation::addChangingHandler([&](auto& name) { turns.push_back(name); });
  // With a handler set, upsideDown and default are refused; just the landscape turn arrives, and
  // at the second handler alone, which has replaced the first.
  for (const char* way : {"upsideDown", "rotatedLeft", "default"}) screen.turn(way);
  EXPECT_EQ(screen.current(), "rotatedLeft");
  screen.turn("unknown");
  EXPECT_EQ(Orientation::getCurrentOrientation(), "UNKNOWN");
  EXPECT_THAT(turns, testing::ElementsAre("ROTATED_LEFT"));
  Orientation::removeChangingHandler();
  screen.turn("upsideDown");
  EXPECT_EQ(Orientation::getCurrentOrientation(), "UPSIDE_DOWN");

  screen.followsDevice = false;
  // Added while the screen does not follow the device, the handler is dropped and stays silent
  // afterwards too.
  Orientation::addChangingHandler([&](auto&) { ADD_FAILURE(); });
  screen.followsDevice = true;
  screen.turn("rotatedLeft");
}

}  // namespace karvo
