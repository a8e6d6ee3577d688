/*
 * Feeds raw pointer, key and wheel input to the controller and checks which views hear of it, in
 * which order and with which phases. Touches are worked off in update, so a test queues several
 * steps and then calls take, which runs one update and hands back the text gathered so far. Both
 * listeners write to that one text, so the order between views shows too.
 */
#include "media/Stage.h"
#include "tests/ui/Fixture.h"
#include "ui/events/UITouch.h"

namespace karvo {
namespace {

class InputTest : public UITest {
 protected:
  // Writes down the phases of all touches of each event.
  struct Listener {
    void onTouch(UITouchEvent& event) {
      log += name + ":";
      for (auto& touch : event.touches()) log += std::string(phaseName(touch->phase)) + ",";
      log += " ";
      // The reaction runs after the text is written, so whatever it sets off is logged behind the
      // event that caused it.
      if (react) react(event);
    }
    std::string name;
    std::string& log;
    std::function<void(UITouchEvent&)> react = {};
  };

  std::shared_ptr<UIViewContainer2D> target(Listener& listener, Rectangle rect) {
    auto view = add<UIViewContainer2D>(*window, listener.name, rect);
    view->addEventListener(UIEventType::TOUCH, &listener, &Listener::onTouch);
    return view;
  }
  std::string take() {
    input->update(0);
    return std::exchange(heard, {});
  }

  std::string heard;
  Listener left{"left", heard}, right{"right", heard};
};

TEST_F(InputTest, HeldKeysCountTheirUpdates) {
  // Runs one update, then prints d, p, r and h for the four key queries in that order, with a dash
  // for each that is false.
  auto states = [&] {
    input->update(0);
    return std::string() + (input->isKeyDown(65) ? "d" : "-") + (input->isKeyPressed(65) ? "p" : "-") +
           (input->isKeyReleased(65) ? "r" : "-") + (input->isKeyHaveDown(65) ? "h" : "-");
  };
  input->onKey({65, true, false});
  EXPECT_EQ(states(), "dp-h");
  input->onKey({65, true, true});
  EXPECT_EQ(states(), "d--h");
  EXPECT_EQ(states(), "d--h");
  input->onKey({65, false, false});
  EXPECT_EQ(states(), "--r-");
  EXPECT_EQ(states(), "----");

  key(65);
  EXPECT_EQ(states(), "--rh") << "a tap between two updates";
  EXPECT_EQ(states(), "----");
  key(65);
  // A press that follows the tap before the same update wins: its p shows and the r of the tap
  // does not.
  input->onKey({65, true, false});
  EXPECT_EQ(states(), "dp-h");

  input->forgetKeys();
  EXPECT_EQ(states(), "----") << "a lost focus is no release";
  input->onKey({Key::Back, true, false});
  EXPECT_FALSE(input->isKeyDown(Key::Back));
  EXPECT_THROW(InputController(), std::logic_error);
}

TEST_F(InputTest, EachPassTellsOneChangeOfATouch) {
  auto view = target(left, {0, 0, 100, 100});
  press(10, 10);
  move(20, 10);
  move(200, 10);
  EXPECT_EQ(take(), "left:began, left:moved, left:moved, ");
  release(300, 10);
  press(310, 10);
  release(310, 10);
  EXPECT_EQ(take(), "left:ended, ") << "the target stays, wherever the finger goes";
  input->onPointer({PointerPhase::Move, 0, 10, 10, false});
  EXPECT_EQ(take(), "");
}

TEST_F(InputTest, FingersComeTogether) {
  auto below = target(right, {0, 0, 300, 100}), above = target(left, {0, 0, 100, 100});
  press(10, 10, 1);
  press(210, 10, 2);
  EXPECT_EQ(take(), "left:began,began, right:began,began, ");
  // Finger 2 moves and belongs to right, which hears of both fingers. Left gets no event, as its
  // own finger did not change.
  move(211, 10, 2);
  EXPECT_EQ(take(), "right:stationary,moved, ");
  above->removeFromParent(true);
  move(220, 20, 1);
  release(220, 20, 1);
  EXPECT_EQ(take(), "right:moved,stationary, right:ended,stationary, ") << "a touch without its view falls on the next";
}

TEST_F(InputTest, WithoutMultitouchTheFirstFingerCounts) {
  auto one = target(left, {0, 0, 100, 100}), two = target(right, {200, 0, 100, 100});
  press(10, 10, 1);
  press(210, 10, 2);
  take();
  // Both fingers are still down here, so each view is told deactived for them. Whatever their
  // later lifts may log is thrown away by the second bare take.
  input->setMultitouchEnabled(false);
  EXPECT_EQ(take(), "left:deactived,deactived, right:deactived,deactived, ");
  release(10, 10, 1);
  release(210, 10, 2);
  take();
  press(210, 10, 3);
  // Finger 3 is already down, so finger 4 is ignored from press to lift, although it hits left.
  press(10, 10, 4);
  release(10, 10, 4);
  release(210, 10, 3);
  EXPECT_EQ(take(), "right:began, right:ended, ");
  EXPECT_TRUE(input->touches().currentTouches().empty());
}

TEST_F(InputTest, OpeningADialogEndsAllTouches) {
  auto one = target(left, {0, 0, 100, 100}), two = target(right, {200, 0, 100, 100});
  left.react = [&](UITouchEvent& event) {
    if (event.getTouch(one.get(), UITouchPhase::ENDED)) manager->createThisDialog(nullptr);
  };
  press(10, 10, 1);
  press(210, 10, 2);
  take();
  // Lift and move reach left as one event. Its reaction opens the dialog at once, so right gets no
  // moved of its own, just the deactived.
  release(10, 10, 1);
  move(220, 10, 2);
  EXPECT_EQ(take(), "left:ended,moved, left:deactived,deactived, right:deactived,deactived, ");
  move(230, 10, 2);
  release(230, 10, 2);
  EXPECT_EQ(take(), "");
}

TEST_F(InputTest, KeysGoToTheTopmostListener) {
  struct Keys {
    void onKey(UIKeyBoardEvent& event) { codes.push_back(event.getKeyBoard(view)->keycode); }
    UIView* view;
    std::vector<int> codes;
  };
  auto screen = add<UISprite>(*window, "screen", {0, 0, 1280, 720});
  auto dialog = make<UIViewContainer2D>();
  dialog->setName("dialog");
  dialog->layer = 5;
  Keys below{screen.get(), {}}, above{dialog.get(), {}};
  screen->addEventListener(UIEventType::KEYBOARD, &below, &Keys::onKey);
  dialog->addEventListener(UIEventType::KEYBOARD, &above, &Keys::onKey);
  key(Key::Escape);
  // While the dialog is open the keys no longer reach screen: the first Escape goes to below, the
  // second to above, and 65 to below again.
  manager->createThisDialog(dialog);
  key(Key::Escape);
  manager->destoryThisDialog(dialog.get());
  key(65);
  EXPECT_EQ(below.codes, (std::vector{27, 65}));
  EXPECT_EQ(above.codes, (std::vector{27}));

  configuration().isAndroidDevice = true;
  key(Key::Back);
  EXPECT_EQ(below.codes.back(), 27);
  configuration().isAndroidDevice = false;
  configuration().isIOSDevice = true;
  key(66);
  EXPECT_EQ(below.codes.size(), 3u);
}

TEST_F(InputTest, TheWheelReachesWhatLiesUnderIt) {
  auto view = add<UIViewContainer2D>(*window, "view", {0, 0, 100, 100});
  view->setTouchable(false);
  int delta = 0;
  auto hook = view->listen(UIEventType::MOUSE_WHEEL, [&](UIEvent& event) {
    delta = dynamic_cast<UIMouseWheelEvent&>(event).getMouseWheel(view.get())->delta;
  });
  input->onWheel({10, 10, -3});
  EXPECT_EQ(delta, -3);
  input->onWheel({500, 10, 9});
  EXPECT_EQ(delta, -3);
  // The quarters are summed until a whole step is there: 4 * 0.25 = 1.
  for (int i = 0; i < 4; ++i) input->onWheel({10, 10, 0.25});
  EXPECT_EQ(delta, 1) << "a touchpad turns by parts of a step";
}

TEST_F(InputTest, TheEventCentreHearsOfATouchBeforeItsTarget) {
  auto view = target(left, {0, 0, 100, 100});
  auto hook = NotifyCenter::instance()->touchEvent.add(
      [&](UITouch* touch) { heard += touch->target == view ? "centre " : "? "; });
  press(10, 10);
  press(900, 10, 2);
  // The centre is told touch by touch, so the second touch, which hits no view, comes after left
  // was served.
  EXPECT_EQ(take(), "centre left:began,began, ? ");
}

}  // namespace
}  // namespace karvo
