/*
 * Checks the view tree: naming, parents, anchoring, zoom, inherited looks, hit tests, disposal,
 * and the calls from widgets to their screen. The fixture's window is the root below which the
 * views are hung, and many results depend on that chain, since alpha, visibility, layer and zoom
 * come down from the parents. Disposal has two steps: a view leaves the tree at once but is
 * destroyed only when the graveyard is emptied.
 */
#include "media/display/DisplayNode.h"
#include "tests/ui/Fixture.h"
#include "ui/UIViewContainer.h"

namespace karvo {
namespace {

class ViewTest : public UITest {};

TEST_F(ViewTest, RepeatedNamesGetTheFirstFreeNumber) {
  auto list = add(*window, "list", {0, 0, 10, 10});
  for (int i = 0; i < 3; ++i) add(*list, "row", {});
  ASSERT_TRUE(list->child("row") && list->child("row1") && list->child("row2"));
  list->removeChildByName("row1", true);
  // The gap left by row1 is filled first; then the next free number is 3, as row, row1 and row2
  // are taken.
  EXPECT_EQ(add(*list, "row", {})->name(), "row1");
  EXPECT_EQ(add(*list, "row", {})->name(), "row3");
  // Only the whole name counts, so "rows" is no repetition of "row".
  EXPECT_EQ(add(*list, "rows", {})->name(), "rows");
  // A slash leads on to the children. For a missing view child gives null, while at throws.
  EXPECT_EQ(window->child("list/row2"), list->child("row2"));
  EXPECT_THROW(window->at("list/none"), std::out_of_range);
}

TEST_F(ViewTest, AViewHasOneParent) {
  auto first = add(*window, "first", {}), second = add(*window, "second", {});
  auto view = add(*first, "view", {});
  // The second round adds the view to the parent it already has, which must not list it twice.
  for (int i = 0; i < 2; ++i) {
    view->addToParent(second.get());
    EXPECT_TRUE(first->children().empty());
    EXPECT_EQ(second->children().size(), 1u);
    EXPECT_EQ(second->child("view"), view.get());
  }
}

TEST_F(ViewTest, AnchorsHoldTheirEdges) {
  struct Case {
    const char* layout;
    double x, y, wider;  // at an offset of (10, 20), then after the view grew from 100 to 140
  };
  // The parent is 500 by 300 and the view 100 by 50. Centred, x is (500 - 100) / 2 + 10 = 210; at
  // the east the offset counts inwards, 500 - 100 - 10 = 390. At a width of 140 these become 190
  // and 350, so the anchored edge or middle stays put.
  const Case cases[] = {
      {"", 10, 20, 10},           {"center", 210, 145, 190}, {"east", 390, 145, 350},     {"south", 210, 230, 190},
      {"west", 10, 145, 10},      {"north", 210, 20, 190},   {"eastnorth", 390, 20, 350}, {"eastsouth", 390, 230, 350},
      {"westsouth", 10, 230, 10}, {"westnorth", 10, 20, 10},
  };
  auto parent = add(*window, "parent", {0, 0, 500, 300});
  for (auto& one : cases) {
    auto view = make<UIView>();
    view->setName("view");
    view->rectContribute = false;
    view->initRect({0, 0, 100, 50});
    view->setLayoutBorder(one.layout);
    view->addToParent(parent.get());
    view->setAlignPointPosition({10, 20});
    EXPECT_EQ(view->position(), Point2D(one.x, one.y)) << one.layout;
    view->setWidth(140);
    EXPECT_EQ(view->x(), one.wider) << one.layout;
    // Moving the view directly works out a new offset from its place, so setting that offset again
    // changes nothing.
    view->setX(300);
    EXPECT_EQ(view->x(), 300);
    view->setAlignPointX(view->alignPointX());
    EXPECT_EQ(view->x(), 300) << "the offset follows the place, " << one.layout;
  }
  // An unknown layout is reported and does not throw.
  make<UIView>()->setLayoutBorder("middle");
  EXPECT_EQ(reports.size(), 1u);
}

TEST_F(ViewTest, TheZoomReachesTheWholeTree) {
  auto parent = make<UIViewContainer>();
  parent->setName("parent");
  auto view = make<UIView>();
  view->setName("view");
  view->initRect({10, 20, 30, 40}, true);
  view->setTouchRect(Rectangle{1, 2, 3, 4});
  view->addToParent(parent.get());
  EXPECT_EQ(parent->width(), 40) << "a parent grows to cover its children";
  parent->initRect({100, 100, 200, 200}, true);

  parent->screenAdapt(2, 3);
  // The same zoom again must not multiply twice: 10, 20, 30, 40 become 20, 60, 60, 120, and stay
  // so.
  parent->screenAdapt(2, 3);
  EXPECT_EQ(view->rect(), (Rectangle{20, 60, 60, 120}));
  EXPECT_EQ(view->touchRect(), (Rectangle{2, 6, 6, 12}));
  // The parent's zoomed place, (200, 300), plus the view's own (20, 60).
  EXPECT_EQ(view->absPosition(), Point2D(220, 360));
  EXPECT_EQ(view->getAdaptX(5), 10);
  EXPECT_EQ(view->getAntiAdaptY(9), 3);
  parent->setScaleX(0);
  parent->setScaleX(1);
  EXPECT_NEAR(view->width(), 60, 1e-6) << "a view comes back from a scale of 0";
}

TEST_F(ViewTest, LooksComeFromTheWholeChain) {
  auto outer = add(*window, "outer", {0, 0, 100, 100});
  auto inner = add(*outer, "inner", {10, 10, 20, 20});
  outer->setAlpha(0.5);
  inner->setAlpha(0.5);
  // The product of the chain, 0.5 * 0.5. Visibility is combined likewise, while each view keeps
  // its own flag.
  EXPECT_EQ(inner->computedAlpha(), 0.25);
  outer->setVisible(false);
  EXPECT_FALSE(inner->computedVisible());
  EXPECT_TRUE(inner->visible());
  outer->layer = 5;
  EXPECT_EQ(inner->effectiveLayer(), 5u);
  outer->setSaveRatio(true);
  EXPECT_TRUE(inner->saveRatio());

  inner->enableTouchHelper = true;
  // The helper widens the area for touches from 20 by 20 to 40 by 40.
  EXPECT_EQ(inner->touchRect(), (Rectangle{0, 0, 40, 40}));
  inner->touchHelperParam = 0;
  EXPECT_EQ(inner->hitTest({20, 20}), nullptr);
}

TEST_F(ViewTest, TouchesFallThroughTheEmptyPartsOfScreens) {
  auto below = add<UISprite>(*window, "below", {0, 0, 1280, 720});
  auto button = add<UIViewContainer2D>(*below, "button", {100, 100, 50, 50});
  auto above = add<UISprite>(*window, "above", {0, 0, 1280, 720});
  auto panel = add<UIViewContainer2D>(*above, "panel", {400, 400, 50, 50});
  // The upper screen covers this point too, but has no widget there, so the touch reaches the
  // button below. Where no screen has one, the window itself is hit.
  EXPECT_EQ(window->hitTest({110, 110}), button.get());
  EXPECT_EQ(window->hitTest({410, 410}), panel.get());
  EXPECT_EQ(window->hitTest({700, 110}), window);

  auto later = add<UIViewContainer2D>(*above, "later", {400, 400, 50, 50});
  EXPECT_EQ(window->hitTest({410, 410}), later.get()) << "what was added last lies on top";
  // A higher layer beats the order of adding.
  panel->layer = 3;
  EXPECT_EQ(window->hitTest({410, 410}), panel.get());
  panel->setTouchable(false);
  EXPECT_EQ(window->hitTest({410, 410}), later.get());
  EXPECT_EQ(window->wheelTest({410, 410}), panel.get()) << "the wheel does not ask who takes touches";
  window->setTouchable(false);
  // An untouchable window shuts out everything below it.
  EXPECT_EQ(window->hitTest({410, 410}), nullptr);
}

TEST_F(ViewTest, DisposedOnceAndGoneWhenTheFrameEnds) {
  auto parent = add(*window, "parent", {});
  std::weak_ptr<UIView> child = add(*parent, "child", {});
  std::weak_ptr<UIView> weak = parent;
  parent->dispose();
  // A second dispose is an error and is not ignored.
  EXPECT_THROW(parent->dispose(), std::invalid_argument);
  EXPECT_EQ(window->child("parent"), nullptr);
  // Drops the test's own reference; from here on only the graveyard keeps the two views alive.
  parent = nullptr;
  EXPECT_TRUE(child.lock()->disposed()) << "code that still runs finds its views";
  Graveyard::empty();
  EXPECT_TRUE(weak.expired() && child.expired());
}

TEST_F(ViewTest, PopUpsHangThemselvesBelowTheWindow) {
  auto pop = make<UIViewContainer2D>();
  pop->setName("pop");
  pop->display();
  EXPECT_EQ(pop->parent(), window);
  // Displaying and dismissing must take turns; either one twice in a row throws.
  EXPECT_THROW(pop->display(), std::invalid_argument);
  pop->dismiss();
  EXPECT_EQ(pop->parent(), nullptr);
  EXPECT_THROW(pop->dismiss(), std::invalid_argument);

  auto screen = make<UISprite>();
  screen->setName("screen");
  screen->display();
  EXPECT_EQ(screen->parent(), nullptr) << "a screen waits for its owner";
  EXPECT_EQ(manager->getViewInfo(nullptr), "NULL");
}

TEST_F(ViewTest, DialogsLieBelowWhateverStandsHigher) {
  auto pop = [&](const char* name, uint32_t layer) {
    auto view = make<UIViewContainer2D>();
    view->setName(name);
    view->layer = layer;
    return view;
  };
  auto top = pop("top", 7), dialog = pop("dialog", 5);
  // The higher one is there first. If the order of adding decided, the later dialog would cover
  // it; its layer of 5 against 7 puts it below.
  manager->createThisDialog(top);
  dialog->display();
  auto& group = window->group2D();
  EXPECT_LT(group.indexOf(dialog->group2D()), group.indexOf(top->group2D()));
}

TEST_F(ViewTest, TellsWhenAClockTextIsDue) {
  auto view = make<UIView>();
  // True if the value differs from the last one given, so a text is renewed once for each second:
  // 10 is news, 10 again is not, 9 is.
  EXPECT_TRUE(view->callbackPerSecond("TIME", 10));
  EXPECT_FALSE(view->callbackPerSecond("TIME", 10));
  EXPECT_TRUE(view->callbackPerSecond("TIME", 9));
}

struct Screen : UISprite {
  const Handlers& handlers() const override {
    // Built at the first call and shared by all screens of this type. Handlers may take the
    // calling widget or nothing.
    static const Handlers table{{"onTap", &Screen::onTap}, {"onAny", &Screen::onAny}};
    return table;
  }
  virtual void onTap(UIViewContainer2D* widget) { tapped = widget; }
  void onAny() { ++count; }
  UIView* tapped = nullptr;
  int count = 0;
};
struct MobileScreen : Screen {
  const Handlers& handlers() const override {
    // Starts from a copy of the parent's table. The qualified call is needed, since a virtual one
    // would come back to this very function.
    static const Handlers table(Screen::handlers(), {{"onMore", &MobileScreen::onMore}});
    return table;
  }
  // Not entered in the table again: the parent's entry points to a virtual method, so the call
  // ends up here.
  void onTap(UIViewContainer2D*) override { count += 10; }
  void onMore() { count += 100; }
};

TEST_F(ViewTest, WidgetsCallTheHandlersOfTheirLayout) {
  auto screen = make<Screen>();
  // Makes the screen the one whose handlers its widgets find.
  screen->haveCallbackFuncs = true;
  auto widget = add<UIViewContainer2D>(*screen, "widget", {});
  EXPECT_TRUE(widget->invokeCallback("onTap"));
  EXPECT_EQ(screen->tapped, widget.get());
  // Its table has no such name, which gives false and no exception.
  EXPECT_FALSE(widget->invokeCallback("onMore"));

  auto mobile = make<MobileScreen>();
  mobile->haveCallbackFuncs = true;
  for (auto* name : {"onTap", "onAny", "onMore"}) EXPECT_TRUE(mobile->invokeCallback(name)) << name;
  // 10 from the overriding onTap, 1 from the inherited onAny and 100 from onMore.
  EXPECT_EQ(mobile->count, 111);
}

}  // namespace
}  // namespace karvo
