/*
 * Checks what lies above the normal screen: the stack of dialogs, the waiting view, the loading
 * bar and pop-ups, and the log of operations kept for young accounts. The manager decides from the
 * top dialog and the waiting view which layers take input. A wait ends when its requests are
 * released by setWaitingPrepared and its files are read; input made while only files load is kept
 * back and may be delivered afterwards. Tests steer this by opening waits, ending slow files by
 * hand and then running frames.
 */
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceLibrary.h"
#include "tests/ui/Fixture.h"
#include "ui/ApplicationManager.h"
#include "ui/UIHooks.h"
#include "ui/dialogs/LoadingBase.h"
#include "ui/dialogs/PopUI.h"
#include "ui/dialogs/WaitingUIBase.h"
#include "ui/events/UITouch.h"

namespace karvo {
namespace {

class OverlayTest : public UITest {
 protected:
  template <class T = UIViewContainer2D>
  std::shared_ptr<T> dialog(const char* name, uint32_t layer = 5) {
    auto view = make<T>();
    view->setName(name);
    view->layer = layer;
    view->initRect({100, 100, 200, 200}, true);
    return view;
  }
  // A file that stays unread until the loader is told.
  struct Slow : ByteArrayLoader {
    // Keeps the name and starts no reading, so the file stays pending until end hands over empty
    // data.
    void startLoad(const std::string& url, int) override { name_ = url; }
    void end() { loaded({}); }
  };
  std::shared_ptr<Slow> slowFile() {
    auto loader = std::make_shared<Slow>();
    ResourceLibrary::instance()->addItem("slow" + std::to_string(slowFiles++), loader);
    return loader;
  }
  int slowFiles = 0;
};

TEST_F(OverlayTest, LayersThatTakeInput) {
  // The first eight digits tell which of the layers 0 to 7 take input, the ninth is the manager's
  // own layer. So 000001115 means that layers 5, 6 and 7 are open and the manager stands at 5.
  auto effective = [&] {
    std::string layers;
    for (uint32_t i = 0; i < 8; ++i) layers += manager->isEffectiveLayer(i) ? '1' : '0';
    return layers + std::to_string(manager->layer());
  };
  EXPECT_EQ(effective(), "111111112");
  auto low = dialog("low"), high = dialog("high", 7);
  manager->createThisDialog(low);
  EXPECT_EQ(effective(), "000001115");
  manager->createWaiting();
  EXPECT_EQ(effective(), "000000116");
  EXPECT_EQ(manager->topView()->name(), "waiting");
  manager->createThisDialog(high);
  EXPECT_EQ(effective(), "000000017");
  EXPECT_EQ(manager->topView(), high.get());
  // The new top has layer 5, so the 7 of high no longer counts and the 6 of the waiting view
  // decides.
  manager->createThisDialog(dialog("upper"));
  EXPECT_EQ(effective(), "000000116") << "only the top of the stack counts";
  manager->destoryWaiting();
  EXPECT_EQ(effective(), "000001115");
  manager->clear();
  EXPECT_EQ(effective(), "111111112");
  EXPECT_FALSE(manager->haveDialog());
}

TEST_F(OverlayTest, OnlyTheTopDialogIsShown) {
  auto first = dialog("first"), second = dialog("second"), third = dialog("third");
  for (auto& one : {first, second, third}) manager->createThisDialog(one);
  EXPECT_FALSE(first->isDisplayed() || second->isDisplayed());
  manager->destoryThisDialog(second.get());
  EXPECT_TRUE(third->isDisplayed());
  manager->destoryThisDialog(third.get());
  EXPECT_TRUE(first->isDisplayed() && first->parent() == window);
  manager->destoryThisDialog(nullptr);
  EXPECT_TRUE(reports.empty());
  manager->destoryThisDialog(third.get());
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_EQ(reports[0].find("[UIViewManager] [destoryThisDialog] destoryThisDialog conflict, _lastDialogStackTree:"),
            0u);
}

// A finger that is down while dialogs come and go belongs to nobody until it is lifted.
TEST_F(OverlayTest, DialogsOpenUnderAHeldFinger) {
  std::string events;
  auto note = [&](UIView& view) {
    return view.listen(UIEventType::TOUCH, [&](UIEvent& event) {
      for (auto* touch : dynamic_cast<UITouchEvent&>(event).getTouches(&view)) {
        events += view.name() + ":" + std::string(phaseName(touch->phase)) + " ";
      }
    });
  };
  auto button =
      add<UIViewContainer2D>(*add<UISprite>(*window, "screen", {0, 0, 1280, 720}), "button", {90, 90, 99, 99});
  auto first = dialog("first"), second = dialog("second");
  const Handle notes[] = {note(*button), note(*first), note(*second)};
  press(150, 150);
  frame();
  // The finger began on button, which is told deactived now. Its later move and lift reach neither
  // dialog, although both lie under it; the first new tap is heard by first.
  manager->createThisDialog(first);
  move(160, 150);
  frame();
  manager->createThisDialog(second);
  manager->destoryThisDialog(second.get());
  release(160, 150);
  tap(150, 150);
  manager->destoryThisDialog(first.get());
  tap(150, 150);
  EXPECT_EQ(events, "button:began button:deactived first:began first:ended button:began button:ended ");
}

TEST_F(OverlayTest, WaitsForEveryRequestAndForAllFiles) {
  std::string order;
  // The inner function takes name by value, since it runs after note has returned.
  auto note = [&](const char* name) { return [&order, name] { order += name; }; };
  auto file = slowFile();
  manager->createWaiting();
  manager->createWaitingResource(note("a"));
  manager->createWaiting(note("b"));
  // Two requests and one file are open. This call releases one request, the end of the file lets a
  // run, and the second call releases the last request and with it b.
  manager->setWaitingPrepared();
  frame();
  EXPECT_EQ(order, "");
  file->end();
  frame();
  EXPECT_EQ(order, "a") << "it waited for files only";
  EXPECT_TRUE(manager->haveWaitingView());
  manager->setWaitingPrepared();
  EXPECT_EQ(order, "ab");
  EXPECT_FALSE(manager->haveWaitingView());

  manager->createWaitingResource(note("c"));
  EXPECT_EQ(order, "abc") << "nothing to wait for: done within the call";
  manager->createWaiting(note("d"));
  // Destroying the wait drops its callback, so d is not run. The setWaitingPrepared below then
  // finds nothing to release and is reported.
  manager->destoryWaiting();
  EXPECT_EQ(order, "abc");
  EXPECT_TRUE(reports.empty());
  manager->setWaitingPrepared();
  EXPECT_EQ(reports.size(), 1u);
}

// Whoever buys a tank while its model still loads means it.
TEST_F(OverlayTest, WhatIsDoneWhileFilesLoadWaitsWithThem) {
  auto screen = add<UISprite>(*window, "screen", {0, 0, 1280, 720});
  std::string events;
  const auto note = [&](const char* name, double x) {
    auto view = add<UIViewContainer2D>(*screen, name, {x, 0, 99, 99});
    return view->listen(UIEventType::TOUCH, [&events, view = view.get()](UIEvent& event) {
      for (auto* touch : dynamic_cast<UITouchEvent&>(event).getTouches(view)) {
        events += view->name() + ":" + std::string(phaseName(touch->phase)) + " ";
      }
    });
  };
  const Handle notes[] = {note("buy", 100), note("use", 300),
                          screen->listen(UIEventType::KEYBOARD, [&](UIEvent&) { events += "back "; })};
  // Plays input under a wait for one unread file, checks that nothing is delivered meanwhile, then
  // ends the file and hands back what came through, leaving events empty for the next case.
  const auto whileLoading = [&](const std::function<void()>& act) {
    auto file = slowFile();
    manager->createWaitingResource();
    act();
    frame();
    EXPECT_EQ(events, "");
    file->end();
    frame();
    frame();
    return std::exchange(events, {});
  };
  EXPECT_EQ(whileLoading([&] { tap(150, 50); }), "buy:began buy:ended ");
  EXPECT_EQ(whileLoading([&] { press(150, 50); }), "buy:began ") << "still held";
  release(150, 50);
  frame();
  EXPECT_EQ(std::exchange(events, {}), "buy:ended ");

  // The last word counts.
  EXPECT_EQ(whileLoading([&] { tap(150, 50), tap(150, 50), tap(350, 50); }), "use:began use:ended ");
  EXPECT_EQ(whileLoading([&] { tap(150, 50), key(Key::Escape); }), "back ");
  EXPECT_EQ(whileLoading([&] { key(Key::Escape), tap(150, 50); }), "buy:began buy:ended ");

  // What comes next may be another screen, or the answer to the first tap.
  EXPECT_EQ(whileLoading([&] { manager->createWaitingResource([] {}), tap(150, 50), key(Key::Escape); }), "");
  EXPECT_EQ(whileLoading([&] {
              tap(150, 50);
              manager->createWaiting();
              frame();
              manager->setWaitingPrepared();
            }),
            "");
  EXPECT_EQ(whileLoading([&] { tap(150, 50), manager->createThisDialog(nullptr); }), "");
}

TEST_F(OverlayTest, ACallbackThatReleasesTheLastRequestRunsOnce) {
  int calls = 0, next = 0;
  auto file = slowFile();
  manager->createWaiting();
  manager->createWaitingResource([&] {
    ++calls;
    // Releases the last request from inside a callback of the same wait. The callback must not be
    // found and run again by this call, and the wait opened in the next line must not end together
    // with the old one, so next stays 0.
    manager->setWaitingPrepared();
    manager->createWaiting([&] { ++next; });
  });
  file->end();
  frame();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(next, 0);
  EXPECT_TRUE(manager->haveWaitingView()) << "the next wait is another view";
  manager->setWaitingPrepared();
  EXPECT_EQ(next, 1);
}

TEST_F(OverlayTest, APopUpClosesByTheBackKeyAndATouchOutside) {
  // Replaces the reaction to a touch outside with nothing, so of the two ways to close, the back
  // key is left.
  struct Score : PopUI {
    void onHitOut() override {}
  };
  auto outside = [&] { tap(600, 600); };
  auto first = dialog<PopUI>("first"), second = dialog<PopUI>("second");
  add(*first, "panel", {0, 0, 200, 200});
  manager->createThisDialog(first);
  outside();
  EXPECT_FALSE(first->disposed()) << "too early to be meant";
  frame(0.25);
  frame(0.25);
  tap(150, 150);
  EXPECT_FALSE(first->disposed());
  manager->createThisDialog(second);
  frame(0.5);
  outside();
  EXPECT_TRUE(second->disposed());
  EXPECT_FALSE(first->disposed()) << "what lies hidden does not react";
  // The half second of first had passed before second covered it, so it closes now without a new
  // delay.
  outside();
  EXPECT_TRUE(first->disposed());
  EXPECT_EQ(sounds, (std::vector<std::string>{"clicked", "clicked"}));

  auto third = dialog<Score>("third");
  manager->createThisDialog(third);
  frame(0.5);
  // Under the waiting view neither the touch nor Escape reaches the dialog. Once it is gone,
  // Escape closes the dialog.
  manager->createWaiting();
  outside();
  key(Key::Escape);
  manager->destoryWaiting();
  outside();
  key(65);
  EXPECT_FALSE(third->disposed());
  key(Key::Escape);
  EXPECT_TRUE(third->disposed());
}

TEST_F(OverlayTest, TheBarCreepsToItsTarget) {
  auto bar = make<LoadingBase>(LoadingBase::SPLASH_MODE, LoadingBase::Load_MODE);
  bar->display();
  for (int i = 0; i < 20; ++i) bar->update(0);
  EXPECT_EQ(bar->frame(), 2);

  bar->play(97);
  std::string steps;
  int updates = 0, before = bar->frame();
  for (; bar->frame() < 97 && updates < 100; ++updates) {
    bar->update(0);
    if (updates < 17) steps += std::to_string(bar->frame() - before);
    before = bar->frame();
  }
  // Each digit is a tenth of the way left, rounded down: from frame 2 there are 95 left, which
  // gives 9, then 86 gives 8 and 78 gives 7. These 17 steps add up to 76 and bring the bar to 78;
  // the last 19 frames take the other 38 updates.
  EXPECT_EQ(steps, "98776554443332222");
  EXPECT_EQ(updates, 55);
  bar->reset();
  EXPECT_EQ(bar->frame(), 1);
  EXPECT_THROW(bar->play(-1), std::invalid_argument);

  UIHooks::instance().takeLoadingFrame = [] { return std::optional(40); };
  auto next = make<LoadingBase>(LoadingBase::SPLASH_MODE, LoadingBase::Load_MODE);
  next->play(50);
  for (int i = 0; i < 200; ++i) next->update(0);
  // The hook hands over frame 40, and the result fits a target of 50 percent of the way from there
  // to 100: 40 + 60 * 0.5 = 70.
  EXPECT_EQ(next->frame(), 70);
}

TEST_F(OverlayTest, LoadingStandsOverItsBackground) {
  UIHooks::instance().createBattleLoading = [this] { return dialog("battle", 2); };
  manager->createLoading(UIViewManager::LoadingBackground::GamePlay, LoadingBase::Load_MODE);
  EXPECT_EQ(manager->layer(), 4u);
  manager->playLoadingBar(10);
  EXPECT_THROW(manager->createLoading(UIViewManager::LoadingBackground::GamePlay, 1), std::invalid_argument);
  EXPECT_TRUE(window->child("battle") && window->child("loading"));
  manager->destoryLoading();
  EXPECT_FALSE(window->child("battle") || window->child("loading"));
  // Without a loading view playLoadingBar throws, while a second destoryLoading only leaves a
  // report.
  EXPECT_THROW(manager->playLoadingBar(10), std::invalid_argument);
  manager->destoryLoading();
  EXPECT_EQ(reports.size(), 1u);
}

TEST_F(OverlayTest, BreadcrumbsOfYoungAccounts) {
  auto& hooks = UIHooks::instance();
  std::optional<double> played = 3900.7;
  hooks.playTime = [&] { return played; };
  hooks.showTime = [](double ms) { return std::to_string(static_cast<int>(ms)); };
  hooks.stateName = [] { return "ExhibitionState"; };
  hooks.currentUIName = [] { return " UI:_mainUI"; };
  auto& events = ApplicationManager::events();
  ApplicationManager::saveOperating("main", "next", "onNext");
  EXPECT_TRUE(events.empty());
  configuration().serverSetting.set("save_client_event_sec", 3901);
  ApplicationManager::saveOperating("main", "next", "onNext");
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].event_time_sec, 3900u);
  // The seconds are cut to whole ones before they become milliseconds: 3900.7 gives 3900 and then
  // 3900000.
  EXPECT_EQ(events[0].event_log,
            "Time:3900000 State:ExhibitionState UI:_mainUI ParentName:main,ButtonName:next,Callback:onNext");
  // The hook reads played by reference, so each round sets a new time. Just one of the three calls
  // adds an event, which fits a limit of 3901 compared with the uncut time: 3901.0 is still in and
  // 3901.5 is out. With cut seconds these two would count alike.
  for (auto time : {std::optional(3901.0), std::optional(3901.5), std::optional<double>()}) {
    played = time;
    ApplicationManager::saveOperating("x");
  }
  EXPECT_EQ(events.size(), 2u);
}

}  // namespace
}  // namespace karvo
