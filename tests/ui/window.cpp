/*
 * Checks how the window turns a screen's resolution into a design size and how it then scales what
 * it shows. The layout tests first call setResolution, which picks the design and the wide and
 * high classes, and then onResized, which brings the real size that views are fitted to. The
 * desktop and browser flags choose between sets of rules, so they are set before either call. The
 * last tests cover resource names, screen sizes in inches and the refusal of a second window.
 */
#include "engine/graphics/GraphicsController.h"
#include "media/display/DisplayNode.h"
#include "system/Device.h"
#include "tests/ui/Fixture.h"

namespace karvo {
namespace {

class WindowTest : public UITest {};

TEST_F(WindowTest, DeviceClasses) {
  struct Case {
    double width, height, designWidth, designHeight;
    bool isWide, isHigh, hasZoom;
  };
  // A zoom is expected where one factor nearly fits both axes: 1334x750 over 1136x640 gives 1.174
  // and 1.172. For 800x480 over 1136x720 the factors are 0.704 and 0.667, and there is none.
  const Case cases[] = {
      {2048, 1536, 1024, 768, false, false, true},
      {1136, 640, 1136, 640, true, false, true},
      {1920, 1080, 1280, 720, true, false, true},
      {1334, 750, 1136, 640, true, false, true},
      {2208, 1242, 1280, 720, true, false, true},
      {1920, 1200, 1280, 800, true, true, true},
      {1920, 1280, 960, 640, false, false, true},
      {1280, 800, 1280, 800, true, true, true},
      {1920, 1240, 1136, 720, false, false, false},
      {800, 480, 1136, 720, false, false, false},
      // Shapes without a class, which would be stretched by more than a tenth.
      {2340, 1080, 1560, 720, true, false, true},
      {2400, 1080, 1600, 720, true, false, true},
      {2160, 1080, 1440, 720, true, false, true},
      {3840, 2160, 1280, 720, true, false, true},
      {2224, 1668, 1024, 768, false, false, true},
  };
  // One window goes through the whole table, so no class may survive from the row before:
  // 1920x1200 sets both flags, and 1920x1280 right after it expects neither.
  for (auto& one : cases) {
    window->setResolution(Point2D(one.width, one.height));
    const auto design = window->defaultScreenResolution();
    EXPECT_NEAR(design.x, one.designWidth, 1e-9) << one.width << "x" << one.height;
    EXPECT_NEAR(design.y, one.designHeight, 1e-9) << one.width << "x" << one.height;
    EXPECT_EQ(window->isWideScreen(), one.isWide) << one.width << "x" << one.height;
    EXPECT_EQ(window->isHighScreen(), one.isHigh) << one.width << "x" << one.height;
    EXPECT_EQ(window->fixedZoomFactor().has_value(), one.hasZoom) << one.width << "x" << one.height;
  }
  window->setResolution(Point2D(800, 480));
  window->onResized(800, 480);
  EXPECT_DOUBLE_EQ(window->getAdaptX(1136), 800) << "without a class the design is stretched to the screen";
  EXPECT_DOUBLE_EQ(window->getAdaptY(720), 480);
}

TEST_F(WindowTest, ADesktopWindowKeepsItsDesignWhenItIsResized) {
  configuration().isMobileDevice = false;
  window->setResolution(Point2D(1366, 768));
  EXPECT_EQ(window->defaultScreenResolution(), Point2D(1280, 720));
  auto view = add(*window, "view", {100, 100, 200, 100});
  // 1920 / 1280 is 1.5, so 100 becomes 150 and 200 becomes 300. Going back to 1280x720 must
  // restore the first numbers exactly, which shows that scaling does not add up.
  window->onResized(1920, 1080);
  EXPECT_EQ(view->rect(), (Rectangle{150, 150, 300, 150}));
  EXPECT_EQ(window->group2D().scaleX(), 1.5);
  window->onResized(1280, 720);
  EXPECT_EQ(view->rect(), (Rectangle{100, 100, 200, 100}));
  // An empty size must leave the layout as it was, or the view would shrink to nothing.
  window->onResized(0, 0);
  EXPECT_EQ(view->width(), 200);
}

TEST_F(WindowTest, ASmallDesktopWindowShowsWholeScreens) {
  configuration().isMobileDevice = false;
  window->setResolution(Point2D(960, 640));
  EXPECT_EQ(window->defaultScreenResolution().x, 1024);
  // The height is 682.67, two thirds of 1024, so it is compared three times over to avoid a
  // rounded constant. The factor is then 960 / 1024 = 0.9375, and 512 becomes 480.
  EXPECT_DOUBLE_EQ(window->defaultScreenResolution().y * 3, 1024 * 2);
  auto view = add(*window, "view", {0, 0, 512, 100});
  window->onResized(960, 640);
  EXPECT_DOUBLE_EQ(view->width(), 480);
}

TEST_F(WindowTest, ABrowserPageIsItsOwnDesign) {
  struct Resized : UIViewContainer {
    void resized(double w, double h) override { size = {w, h}; }
    Point2D size{0, 0};
  };
  configuration().isMobileDevice = false;
  configuration().isWebBrowser = true;
  auto view = make<Resized>();
  view->setName("view");
  window->addChild(view);
  window->setResolution();
  auto screen = add(*window, "screen", {0, 0, 1, 1});
  screen->initRectFullScreen();
  window->onResized(1400, 900);
  EXPECT_EQ(screen->rect(), Rectangle(0, 0, 1400, 900));
  EXPECT_EQ(window->defaultScreenResolution(), Point2D(1400, 900));
  EXPECT_EQ(view->size, Point2D(1400, 900));
  EXPECT_EQ(GraphicsController::instance()->designScreen, Point2D(1400, 900)) << "to which pictures are cut";
  EXPECT_FALSE(window->isWideScreen() || window->isHighScreen());
}

TEST_F(WindowTest, ResourcePaths) {
  // The M goes in where the last @ stands right before the extension's dot. An @ followed by other
  // letters, or one without an extension, leaves the path alone.
  for (auto [path, expected] : {std::pair("ui/a@.png", "ui/a@M.png"),
                                {"ui/a.png", "ui/a.png"},
                                {"ui/a@x.png", "ui/a@x.png"},
                                {"ui/a@.b@.png", "ui/a@.b@M.png"},
                                {"a@", "a@"}}) {
    EXPECT_EQ(window->getResourcePath(path), expected);
  }
}

TEST_F(WindowTest, ScreenSizesInInches) {
  auto& device = app.create<Device>("linux");
  device.screenWidth = 300;
  device.screenHeight = 400;
  // 300 by 400 has a diagonal of 500 pixels. At a density of 125 that is exactly 4 inches and
  // still small, at 124 it is 4.03 and middle, at 72 it is 6.94, and at 71 it is 7.04 and big.
  for (auto [density, size] : {std::pair(125, UIWindow::SMALL_SCREEN),
                               {124, UIWindow::MIDDLE_SCREEN},
                               {72, UIWindow::MIDDLE_SCREEN},
                               {71, UIWindow::BIG_SCREEN}}) {
    device.screenDensity = density;
    EXPECT_EQ(window->getScreenSize(), size) << density;
  }
}

TEST_F(WindowTest, ThereIsOne) { EXPECT_THROW(UIWindow(), std::logic_error); }

}  // namespace
}  // namespace karvo
