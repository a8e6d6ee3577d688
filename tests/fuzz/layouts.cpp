// Layouts of offers, which a server may send at any time: each becomes views that are shown and tapped.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "base/Log.h"
#include "base/NotifyCenter.h"
#include "base/ZQUtility.h"
#include "engine/resource/LTOption.h"
#include "media/Input.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "system/Xml.h"
#include "tests/support/FakeNetwork.h"
#include "ui/UISprite.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

using namespace karvo;

// Builds an application around a fake clock and a fake network once, then turns each input into a
// layout, shows it in the window, taps it and takes it down again. The window, the controllers and
// the application outlive the inputs, so each run ends by answering its requests, finishing its
// tasks and emptying the graveyard. The clock is kept here because the runs must move it by hand.
static FakeClock* fakeClock;

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  auto* app = new Application();  // for the whole run
  fakeClock = &static_cast<FakeClock&>(app->own<Clock>(std::make_unique<FakeClock>()));
  // With folders that do not exist, a layout finds no files to load.
  app->own<Files>(std::make_unique<Files>("/nonexistent", "/nonexistent", "/nonexistent"));
  app->own<Network>(std::make_unique<FakeNetwork>());
  app->create<Timers>();
  app->create<Tasks>(1);
  setLogSink([](LogLevel, std::string_view) {});
  app->ensure<AssertHandler>().report = [](std::string_view) {};
  LTOption::setStyleSheet(R"({"T": {"size": 26, "color": "EAE8D6"}})");
  NotifyCenter::createInstance();
  UIViewManager::createInstance();
  UIWindow::createInstance()->setResolution(Point2D(1280, 720));
  InputController::createInstance();
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Bounds the time that a single input can take.
  if (size > 20'000) return 0;
  const auto layout = parseXml(textOf({data, size}));
  if (!layout) return 0;
  auto* window = UIWindow::instance();
  const auto screen = make<UISprite>();
  UIViewFactory::instace().loadFromDownloadedXml(*screen, layout);
  screen->setName("screen");
  window->addChild(screen);
  for (const auto phase : {PointerPhase::Down, PointerPhase::Move, PointerPhase::Up}) {
    // The middle of the 1280 by 720 window, where the pointer goes down, moves and comes up in
    // three successive frames.
    InputController::instance()->onPointer({phase, 0, 640, 360, true});
    // The clock counts milliseconds and the updates below take seconds, so both move by the same
    // 33 ms.
    fakeClock->advance(33);
    Timers::instance()->run();
    InputController::instance()->update(0.033);
    window->update(0.033);
  }
  screen->removeFromParent(true);
  // No picture comes from anywhere.
  auto& requests = static_cast<FakeNetwork*>(Network::instance())->requests;
  // The list is emptied before the answers are given, so a callback that asks again does not add
  // to the list being walked.
  for (const auto& request : std::exchange(requests, {})) request.done({.status = 404});
  Tasks::instance()->finish();
  Tasks::instance()->deliver();
  Graveyard::empty();
  return 0;
}
