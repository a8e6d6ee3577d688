/*
 * Builds the interface around a fake clock, so that a test decides when time passes. The
 * constructor puts the system parts into the application first and creates the window, view
 * manager and input afterwards. Pointer and key helpers hand events straight to the input; frame()
 * then moves clock, input and window on together. Log lines, failed assertions and sounds end up
 * in vectors which a test can compare.
 */
#pragma once

#include <gtest/gtest.h>

#include "base/Configuration.h"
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
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {

// An application with a window of the interface, but without a stage or a GPU.
class UITest : public testing::Test {
 protected:
  explicit UITest(const std::string& applicationFolder = KARVO_ROOT "/tests/fixtures/ui")
      : clock(static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()))) {
    app.own<Files>(std::make_unique<Files>(applicationFolder, "/nonexistent", "/nonexistent"));
    app.create<Timers>();
    app.create<Tasks>();
    setLogSink([this](LogLevel, std::string_view text) { log.emplace_back(text); });
    app.ensure<AssertHandler>().report = [this](std::string_view text) { reports.emplace_back(text); };
    LTOption::setStyleSheet(textOf(*readFile(KARVO_ROOT "/tests/fixtures/ui/style.json")));
    NotifyCenter::createInstance();
    manager = UIViewManager::createInstance();
    window = UIWindow::createInstance();
    input = InputController::createInstance();
    // A phone of design size: one unit is one pixel.
    configuration().isMobileDevice = true;
    window->setResolution(Point2D(1280, 720));
    UIHooks::instance().playSound = [this](const std::string& name) { sounds.push_back(name); };
  }

  // The sink holds a pointer to this fixture but is set through a free function, so it has to be
  // emptied before the fixture goes.
  ~UITest() override { setLogSink({}); }

  // The clock takes whole milliseconds: the default 1/30 s moves it by 33, while input and window
  // get the exact fraction.
  void frame(double seconds = 1.0 / 30) {
    clock.advance(static_cast<int64_t>(seconds * 1000));
    input->update(seconds);
    window->update(seconds);
    Graveyard::empty();
  }
  // Frames until files have arrived, at most a few.
  void settle() {
    // Ten rounds of one millisecond each, so a timer of more than about 10 ms does not run out
    // here.
    for (int i = 0; i < 10; ++i) {
      app.find<Tasks>()->finish();
      app.find<Tasks>()->deliver();
      app.find<Timers>()->run();
      frame(0.001);
    }
  }
  void press(double x, double y, int id = 0) { input->onPointer({PointerPhase::Down, id, x, y, true}); }
  void move(double x, double y, int id = 0) { input->onPointer({PointerPhase::Move, id, x, y, true}); }
  void release(double x, double y, int id = 0) { input->onPointer({PointerPhase::Up, id, x, y, true}); }
  void tap(double x, double y) {
    press(x, y);
    release(x, y);
    frame();
  }
  void key(int code) {
    input->onKey({code, true, false});
    input->onKey({code, false, false});
  }

  template <class T = UIViewContainer>
  std::shared_ptr<T> add(UIContainer& parent, const std::string& name, Rectangle rect) {
    auto view = make<T>();
    view->setName(name);
    view->initRect(rect, true);
    parent.addChild(view);
    return view;
  }

  Application app;
  // Refers to an object that app owns, so app has to be declared before it.
  FakeClock& clock;
  UIViewManager* manager;
  UIWindow* window;
  InputController* input;
  std::vector<std::string> log;
  std::vector<std::string> reports;  // failed assertions
  std::vector<std::string> sounds;
};

}  // namespace karvo
