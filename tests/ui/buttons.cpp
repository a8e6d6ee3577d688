/*
 * Checks buttons, press buttons, the joystick and sliders by building a small layout from XML and
 * touching it at window coordinates. A handler leaves the name of its widget in the screen's taps,
 * and takeTaps() empties them while reading, so each expectation covers the touches since the last
 * one. The drag helpers run a frame after each event; where a test leaves out a move, the widget
 * learns the new place from the release alone.
 */
#include "ui/widgets/UIButton.h"

#include "tests/ui/Widgets.h"
#include "ui/ApplicationManager.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIJoystick.h"
#include "ui/widgets/UISlider.h"

namespace karvo {
namespace {

using ButtonTest = WidgetTest;

// The first gap takes more attributes of the button, the second more views inside it; both need an
// argument, even an empty one. The button spans 100 to 200 by 100 to 140, so the touches at (150,
// 120) hit its centre.
constexpr char button[] = R"(<view type="button" name="b" x="100" y="100" width="100" height="40" callback="onTap" {}>
    <view type="image" name="default" mode="default" filename="1" width="100" height="40"/>
    <view type="image" name="pressed" mode="pressed" filename="2"/>
    <view type="image" name="focused" mode="focused" filename="3"/>
    <view type="image" name="normal" mode="normal" filename="4"/>{}</view>)";

// Names the visible pictures directly inside the view, in child order with a space after each.
// Other children, such as texts, are left out.
std::string shown(const UIView& view) {
  std::string names;
  for (auto& child : view.children()) {
    if (child->visible() && dynamic_cast<UIImage*>(child.get())) names += child->name() + " ";
  }
  return names;
}

TEST_F(ButtonTest, ShowsItsModeAndCallsItsHandler) {
  build(fmt::format(button, "", ""));
  auto& b = at<UIButton>("b");
  EXPECT_EQ(shown(b), "default normal ");
  pressAt(150, 120);
  EXPECT_EQ(shown(b), "pressed normal ");
  // Focus adds its picture to the pressed one and does not replace it.
  b.setFocused(true);
  frame();
  EXPECT_EQ(shown(b), "pressed focused normal ");
  releaseAt(150, 120);
  EXPECT_EQ(takeTaps(), "b ");
  EXPECT_EQ(sounds, std::vector<std::string>{"clicked"});

  // Up to fifty units outside is still a tap; further out it is none, even with a return.
  pressAt(150, 120);
  // The right edge is at 200, so 240 is 40 units outside and still counts, while 251 is 51 outside
  // and does not.
  dragTo(240, 120);
  releaseAt(240, 120);
  EXPECT_EQ(takeTaps(), "b ");
  pressAt(150, 120);
  dragTo(251, 120);
  dragTo(150, 120);
  releaseAt(150, 120);
  EXPECT_EQ(takeTaps(), "");
  pressAt(150, 120);
  releaseAt(251, 120);
  EXPECT_EQ(takeTaps(), "") << "a quick finger, of which no movement was seen";
}

TEST_F(ButtonTest, DisabledOnesAreGreyOrHaveAPicture) {
  build(fmt::format(button, "", R"(<view type="text" name="t" colorfull="true"/>)"));
  auto& b = at<UIButton>("b");
  b.setDisabled();
  frame();
  EXPECT_EQ(shown(b), "default normal ");
  tap(150, 120);
  // Calling the button directly has to be as fruitless as touching it.
  b.callback();
  EXPECT_EQ(takeTaps(), "");

  build(fmt::format(button, "", R"(<view type="image" name="off" mode="disabled" filename="5"/>)"));
  at<UIButton>("b").setDisabled();
  frame();
  // A picture of its own for the disabled mode takes the place of the default one; without such a
  // picture the default stays, as above.
  EXPECT_EQ(shown(at<UIButton>("b")), "normal off ");
  at<UIButton>("b").setDefault();
  frame();
  EXPECT_EQ(shown(at<UIButton>("b")), "default normal ");
}

TEST_F(ButtonTest, SoundsAndBreadcrumbs) {
  configuration().serverSetting.set("save_client_event_sec", 100);
  // Both hooks give fixed answers, so the time in the expected event is "5s" whatever the clock
  // says.
  UIHooks::instance().playTime = [] { return 5.0; };
  UIHooks::instance().showTime = [](double) { return "5s"; };
  build(fmt::format(button, R"(soundname="boom")", "") +
        R"(<view type="button" name="quiet" y="300" width="50" height="50" enablesound="false" callback="onTap"/>
           <view type="button" name="idle" y="400" width="50" height="50"/>
           <view type="sprite2d" name="dialog" y="500" width="50" height="50">
             <view type="button2d" name="yes" width="50" height="50" callback="onTap"/></view>)");
  tap(150, 120);
  tap(10, 310);
  tap(10, 410);
  tap(10, 510);
  EXPECT_EQ(takeTaps(), "b quiet yes ");
  // Four taps make three sounds: "quiet" has its sound turned off, while "idle" clicks although it
  // has no handler.
  EXPECT_EQ(sounds, (std::vector<std::string>{"boom", "clicked", "clicked"}));
  ASSERT_EQ(ApplicationManager::events().size(), 3u) << "a tap without a handler leaves no trace";
  EXPECT_EQ(ApplicationManager::events()[0].event_log, "Time:5s State: ParentName:main,ButtonName:b,Callback:onTap");
}

TEST_F(ButtonTest, HandlersMayCloseTheirScreen) {
  // The handler removes the screen, and with it the button that is still busy with the tap. The
  // sound has to come exactly once all the same.
  build(R"(<view type="button" name="b" width="50" height="50" callback="onClose"/>)");
  tap(10, 10);
  EXPECT_TRUE(window->children().empty());
  EXPECT_EQ(sounds, std::vector<std::string>{"clicked"});
}

TEST_F(ButtonTest, SimulatedTapLocksTheScreenUntilItEnds) {
  build(fmt::format(button, "", ""));
  int calls = 0;
  at<UIButton>("b").palyTouchAnimation([&] { ++calls; });
  frame();
  EXPECT_EQ(shown(at<UIButton>("b")), "pressed normal ");
  // While the simulated tap runs, a real one on the same button is lost. Ten frames of 33 ms are
  // enough for it to end and for the callback to run once.
  tap(150, 120);
  EXPECT_EQ(takeTaps(), "");
  for (int i = 0; i < 10; ++i) frame();
  EXPECT_EQ(calls, 1);
  tap(150, 120);
  EXPECT_EQ(takeTaps(), "b ");

  at<UIButton>("b").palyTouchAnimation([&] { ++calls; });
  // Removing the button in the middle of the animation has to unlock the window and drop the
  // callback, so calls stays at 1.
  at<UIButton>("b").removeFromParent(true);
  EXPECT_TRUE(window->touchable()) << "given back with the button";
  for (int i = 0; i < 10; ++i) frame();
  EXPECT_EQ(calls, 1);
}

TEST_F(ButtonTest, PressButtonsActAtOnce) {
  build(R"(<view type="pressbutton" name="fixed" fixed="true" width="50" height="50" callback="onTap"
             x="5" validrange="20"/>
           <view type="vector" name="half" x="640" y="360" width="640" height="360">
             <view type="pressbutton" name="fire" x="460" y="240" width="80" height="80" callback="onTap"/></view>)");
  // The handler runs on the press; the release adds nothing, and there is no sound.
  pressAt(10, 10);
  EXPECT_EQ(takeTaps(), "fixed ");
  releaseAt(10, 10);
  EXPECT_EQ(takeTaps(), "");
  EXPECT_TRUE(sounds.empty());
  // The finger is far from where the layout puts "fire", yet the button answers and moves its
  // centre there. At x 790 it no longer does, although "half" begins at 640.
  pressAt(820, 460);
  EXPECT_EQ(takeTaps(), "fire ");
  EXPECT_EQ(at<UIView>("half/fire").absCenterPos(), Point2D(820, 460)) << "it comes to the finger";
  releaseAt(820, 460);
  tap(790, 460);
  EXPECT_EQ(takeTaps(), "") << "only in the lower right";
  auto& fixed = at<UIPressButton>("fixed");
  // The place is scaled by axis, 5 * 2 and 0 * 3, but the range takes the larger factor: 20 * 3 =
  // 60.
  fixed.screenAdapt(2, 3);
  EXPECT_EQ(fixed.originPoint(), Point2D(10, 0));
  EXPECT_EQ(fixed.validRange(), 60);
}

// ---- Joystick

TEST_F(ButtonTest, JoystickSteers) {
  build(R"(<view type="joystick" name="j" width="200" height="200" validrange="75" invalidrange="24" errorrange="24"
             uirange="30"><view type="image" name="bg" info="background" filename="JoyStick_BG.png"/>
             <view type="image" name="s" info="stick" layout="center" filename="JoyStick.png"/></view>)");
  auto& stick = at<UIJoystick>("j");
  struct Case {
    double x, y, steerX, steerY;
  };
  // Steering is the offset * 30 / (75 - 30), at most 30, with both signs turned: 30 gives -20 and
  // 500 gives -30. A weaker axis inside the error range is dropped, such as x 20 beside y 60; of
  // the even pair 10 and 10 only x is left, with -20/3.
  for (auto& [x, y, steerX, steerY] : {Case{-20, -60, 0, 30}, Case{10, 10, -20.0 / 3, 0}, Case{500, 0, -30, 0},
                                       Case{0, 30, 0, -20}, Case{-30, -30, 20, 20}}) {
    pressAt(100, 100);
    EXPECT_EQ(at<UIImage>("j/s").filename, "JoyStick_HL.png");
    dragTo(100 + x, 100 + y);
    EXPECT_NEAR(stick.joystickX(), steerX, 1e-9) << x;
    EXPECT_NEAR(stick.joystickY(), steerY, 1e-9) << y;
    // The picture of the stick stays within 75 * 0.75 = 56.25 units, even when the finger is 500
    // away.
    EXPECT_LE(glm::length(at<UIView>("j/s").alignPointPosition()), 75 * 0.75 + 1e-9);
    releaseAt(100, 100);
    EXPECT_EQ(stick.joystickX(), 0);
  }
  EXPECT_EQ(at<UIImage>("j/s").filename, "JoyStick.png");

  pressAt(100, 100);
  dragTo(100, 40);
  auto dialog = make<UIViewContainer2D>();
  dialog->setName("dialog");
  dialog->layer = UIViewManager::DIALOG_LAYER;
  manager->createThisDialog(dialog);
  frame();
  EXPECT_EQ(stick.joystickY(), 0) << "let go under a dialog";
  manager->destoryThisDialog(dialog.get());
  releaseAt(100, 40);

  pressAt(100, 100);
  dragTo(100, 40);
  auto brief = make<UIViewContainer2D>();
  brief->setName("brief");
  brief->layer = UIViewManager::DIALOG_LAYER;
  manager->createThisDialog(brief);
  // No frame runs between opening and closing, so looking for open dialogs once per frame would
  // miss this one.
  manager->destoryThisDialog(brief.get());
  frame();
  EXPECT_EQ(stick.joystickY(), 0) << "and under one that is gone before the next frame";
  releaseAt(100, 40);

  stick.screenAdapt(2, 2);
  pressAt(100, 100);
  dragTo(160, 100);
  EXPECT_NEAR(stick.joystickX(), -15, 1e-9) << "60 of 150 - 30";
}

// ---- Sliders

TEST_F(ButtonTest, SlidersStepByHundredths) {
  const std::string slider = R"(<view type="sprite2d" name="d" width="600" height="60">
      <view type="slider2d" name="s" info="horizontal">
        <view type="sliderbar2d" name="bar" width="400" height="20"/>
        <view type="sliderbutton2d" name="knob" width="40" height="40" callback="onTap"/></view></view>)";
  build(slider);
  auto& s = at<UISlider2D>("d/s");
  EXPECT_EQ(s.percent(), 0);
  s.setPercent(0.456);
  // The value is rounded to hundredths before the knob is placed: 0.456 becomes 0.46, and 0.46 *
  // 400 = 184.
  EXPECT_NEAR(s.sliderButton()->centerX(), 184, 1e-9);
  EXPECT_EQ(s.sliderButton()->centerY(), 10);
  EXPECT_NEAR(s.percent(), 0.46, 1e-9);
  s.setPercent(1.2);
  EXPECT_NEAR(s.sliderButton()->centerX(), 480, 1e-9) << "only fingers are limited";

  s.setPercent(0.5);
  tap(20, 10);
  EXPECT_NEAR(s.percent(), 0.5, 1e-9) << "the bar takes no touches";
  pressAt(200, 10);
  dragTo(1200, 10);
  EXPECT_NEAR(s.percent(), 1, 1e-9);
  // 500 is still beyond the bar's end at 400, so the knob waits there; at 300 it follows again,
  // and 300 / 400 = 0.75.
  dragTo(500, 10);
  EXPECT_NEAR(s.percent(), 1, 1e-9) << "until the finger is back at the end";
  dragTo(300, 10);
  EXPECT_NEAR(s.percent(), 0.75, 1e-9);
  dragTo(1200, 10);
  EXPECT_TRUE(s.sliderButton()->isPressed()) << "however far the finger goes";
  releaseAt(1200, 10);
  // The knob calls its handler although the finger was lifted 800 units past the end, where a
  // plain button would have given up the tap.
  EXPECT_EQ(takeTaps(), "knob ");
  s.setVisible(false);
  tap(400, 10);
  EXPECT_EQ(takeTaps(), "");
}

TEST_F(ButtonTest, SliderStylesDifferAtTheEnds) {
  // In the centre style the middle of the knob reaches the bar's end at 400; in the border style
  // its edge does, so the middle stops at 400 - 40 / 2 = 380. Both count as 100 percent.
  for (auto& [style, center] : {std::pair{"center_style", 400.0}, std::pair{"border_style", 380.0}}) {
    build(fmt::format(R"(<view type="slider" name="s" info="horizontal" style="{}" width="400" height="20">
        <view type="sliderbar" name="bar" width="400" height="20"/>
        <view type="sliderbutton" name="knob" width="40" height="20" rect="false"/></view>)",
                      style));
    auto& s = at<UISlider>("s");
    const double x = s.sliderButton()->absCenterX();
    // The knob's middle can lie on the window's left edge, so the press is kept at least one unit
    // inside.
    pressAt(std::max(1.0, x), 10);
    dragTo(2000, 10);
    EXPECT_EQ(s.sliderButton()->centerX(), center);
    EXPECT_NEAR(s.percent(), 1, 1e-9);
    releaseAt(2000, 10);
    EXPECT_EQ(takeTaps(), "");
  }
}

}  // namespace
}  // namespace karvo
