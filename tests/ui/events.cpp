/*
 * Checks how events travel from a view up through its containers, and what listeners may do on the
 * way. Listeners write letters into one string, so the order of calls can be read off it. Some
 * tests change the listeners or remove views while an event is being sent, which the dispatcher
 * has to survive. The last one asks a touch event which touches belong to which view.
 */
#include "tests/ui/Fixture.h"
#include "ui/events/UITouch.h"

namespace karvo {
namespace {

// Several ears share one string, and each adds its name to the end.
struct Ear {
  void hear() { heard += name; }
  void hearData(UIEvent&, double data) { heard += name + std::to_string(static_cast<int>(data)); }
  void stop(UIEvent& event) { hear(), event.stopsPropagation = true; }
  void stopAtOnce(UIEvent& event) { hear(), event.stopsImmediatePropagation = true; }

  std::string name;
  std::string& heard;
};

constexpr auto type = UIEventType::SCROLL_COMPLETE;

class EventTest : public UITest {
 protected:
  EventTest() {
    outer = add(*window, "outer", {0, 0, 100, 100});
    inner = add(*outer, "inner", {0, 0, 50, 50});
  }
  // Empties the string first, so the result holds only what this one event caused.
  std::string send(UIEventDispatcher& from, bool bubbles = true, double data = 0) {
    heard.clear();
    from.dispatchEventWith(type, bubbles, data);
    return heard;
  }

  std::shared_ptr<UIViewContainer> outer, inner;
  std::string heard;
  // The ears keep a reference to heard, which therefore has to be declared before them.
  Ear a{"a", heard}, b{"b", heard}, c{"c", heard};
};

TEST_F(EventTest, TravelsUpUntilAListenerStopsIt) {
  inner->addEventListener(type, &a, &Ear::hear);
  // The same object with the same method counts once, so "a" is heard a single time below.
  inner->addEventListener(type, &a, &Ear::hear);
  inner->addEventListener(type, &b, &Ear::hearData);
  outer->addEventListener(type, &c, &Ear::hear);
  EXPECT_EQ(send(*inner, true, 7), "ab7c");
  EXPECT_EQ(send(*inner, false, 7), "ab7");

  inner->addEventListener(type, &c, &Ear::stop);
  // Another method of the same object is a listener of its own. That gives two c's from the inner
  // view; the one on the outer view would make a third.
  inner->addEventListener(type, &c, &Ear::hear);
  EXPECT_EQ(send(*inner), "ab0cc") << "the same dispatcher's other listeners still hear it";
  inner->removeEventListeners();
  inner->addEventListener(type, &a, &Ear::stopAtOnce);
  inner->addEventListener(type, &b, &Ear::hear);
  EXPECT_EQ(send(*inner), "a");
}

TEST_F(EventTest, ChangesMadeWhileSendingCountFromTheNextEvent) {
  // The running event keeps the listeners it started with: "a" is still heard although it was just
  // removed, and "b" has to wait for the second event.
  auto first = inner->listen(type, [&](UIEvent&) {
    inner->removeEventListener(type, &a, &Ear::hear);
    inner->addEventListener(type, &b, &Ear::hear);
  });
  inner->addEventListener(type, &a, &Ear::hear);
  EXPECT_EQ(send(*inner), "a");
  EXPECT_EQ(send(*inner), "b");
}

TEST_F(EventTest, AHandleSilencesItsListenerAtOnce) {
  Handle second;
  // Unlike removal by method, resetting a handle works at once, even for a listener whose turn in
  // the same event is still to come.
  auto first = inner->listen(type, [&](UIEvent&) { second.reset(); });
  second = inner->listen(type, [&](UIEvent&) { heard += "x"; });
  EXPECT_EQ(send(*inner), "");
}

TEST_F(EventTest, ListenersMayDisposeTheViewsOfTheChain) {
  auto hook = inner->listen(type, [&](UIEvent&) {
    // The fixture gives up its pointers, so the views of the chain are held by locals alone while
    // the event is under way.
    auto going = std::exchange(outer, nullptr);
    going->removeFromParent(true);
  });
  outer->addEventListener(type, &a, &Ear::hear);
  auto view = std::exchange(inner, nullptr);
  view->dispatchEventWith(type, true);
  EXPECT_TRUE(view->disposed());
  EXPECT_EQ(window->child("outer"), nullptr);
}

TEST_F(EventTest, TheTargetIsTheFirstOne) {
  UIEvent event(type, true);
  auto again = outer->listen(type, [&](UIEvent& passing) {
    // Sends the same event on to the window in the middle of its way; the target has to stay the
    // inner view.
    if (passing.target != window) window->dispatchEvent(passing);
  });
  inner->dispatchEvent(event);
  EXPECT_EQ(event.target, static_cast<UIEventDispatcher*>(inner.get()));
  EXPECT_EQ(event.toString(), "[UIEvent type=\"scrollComplete\" bubbles=true]");
}

TEST_F(EventTest, TouchesBelongToTheirViewAndItsContainers) {
  auto other = add(*window, "other", {200, 0, 50, 50});
  UITouches touches{std::make_shared<UITouch>(1, Point2D(5, 5), UITouchPhase::STATIONARY, inner),
                    std::make_shared<UITouch>(2, Point2D(9, 9), UITouchPhase::ENDED, other)};
  UITouchEvent event(touches);
  EXPECT_EQ(event.getTouch(inner.get()), touches[0].get());
  EXPECT_EQ(event.getTouch(inner.get(), UITouchPhase::MOVED), nullptr);
  EXPECT_EQ(event.getTouches(outer.get()).size(), 1u);
  EXPECT_EQ(event.getTouches(window).size(), 2u);
  EXPECT_TRUE(event.interactsWith(outer.get()));
  // The touch on this view has ended and no longer counts as interaction, though getTouches()
  // still lists it for the window.
  EXPECT_FALSE(event.interactsWith(other.get()));

  touches[0]->setPos({8, 5});
  touches[0]->setPos({9, 7});
  EXPECT_EQ(touches[0]->prevPos(), Point2D(8, 5));
  // The delta is taken from the last position, (9, 7) - (8, 5), not from where the touch began.
  EXPECT_EQ(touches[0]->moveDelta(), Point2D(1, 2));
}

}  // namespace
}  // namespace karvo
