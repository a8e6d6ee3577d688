/*
 * Checks that a stage with a fixed aspect takes the largest size of that shape the window holds,
 * and the full height again at aspect 0.
 */
#include "tests/media/World.h"

namespace karvo {
namespace {

class AspectTest : public MediaWorld {};

TEST_F(AspectTest, thePictureKeepsItsShapeInAnyWindow) {
  struct Case {
    int windowWidth, windowHeight, width, height;
  };
  // The tighter side decides: 1000 / (16/9) = 562.5 gives 562, and 700 * 16/9 = 1244.4 gives 1244.
  // 1366 by 768 is so near the shape that it is used whole.
  const Case cases[] = {{1280, 720, 1280, 720}, {1000, 900, 1000, 562}, {1600, 700, 1244, 700}, {1366, 768, 1366, 768}};
  int resizes = 0;
  auto hook = stage.signalResize.add([&](int, int) { ++resizes; });
  stage.setAspect(16.0 / 9);
  for (auto& one : cases) {
    stage.resize(one.windowWidth, one.windowHeight);
    stage.runFrame();
    EXPECT_EQ(stage.width(), one.width) << one.windowWidth << "x" << one.windowHeight;
    EXPECT_EQ(stage.height(), one.height) << one.windowWidth << "x" << one.windowHeight;
    EXPECT_EQ(stage.picture().width, one.width);
  }
  // Counted afresh: one signal for the new window, one for dropping the aspect.
  resizes = 0;
  stage.resize(1000, 900);
  stage.setAspect(0);
  EXPECT_EQ(stage.height(), 900);
  EXPECT_EQ(resizes, 2);
}

}  // namespace
}  // namespace karvo
