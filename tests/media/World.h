/*
 * Sets up a headless stage of 200 by 100 for each test and gives two helpers: one reads a pixel as
 * a number, the other makes a filled rectangle.
 */
#pragma once

#include <gtest/gtest.h>

#include "base/Application.h"
#include "media/Stage.h"
#include "media/display/DisplayNode.h"
#include "media/display/DisplayShape.h"
#include "system/Clock.h"
#include "system/Tasks.h"
#include "system/Timers.h"

namespace karvo {

// A stage without a window, on a clock that moves one frame at a time.
class MediaWorld : public testing::Test {
 protected:
  static StageOptions options(FakeClock& clock) {
    StageOptions options;
    options.width = 200;
    options.height = 100;
    options.isHeadless = true;
    options.fixedClock = &clock;
    return options;
  }

  // The order counts: members are built from top to bottom, and stage takes the address of clock
  // through options(), so clock must come first.
  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Timers& timers = app.create<Timers>();
  Tasks& tasks = app.create<Tasks>(1);
  Stage& stage = app.create<Stage>(options(clock));
};

// Red sits in the top byte and alpha in the lowest, so opaque red reads 0xFF0000FF.
inline uint32_t pixel(const Image& image, int x, int y) {
  const uint8_t* p = image.at(x, y);
  return static_cast<uint32_t>(p[0]) << 24 | p[1] << 16 | p[2] << 8 | p[3];
}

inline std::shared_ptr<DisplayShape> box(uint32_t rgb, double x, double y, double width, double height) {
  auto shape = std::make_shared<DisplayShape>();
  shape->setFill(rgb);
  shape->rectangle(x, y, width, height);
  return shape;
}

}  // namespace karvo
