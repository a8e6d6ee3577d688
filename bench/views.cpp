/*
 * Times the tree of views by itself, with no stage set up here and nothing rendered by the loops.
 * An Interface registers the services first and then the view manager, window and input controller
 * that sit on them; its frame delivers tasks, runs timers and updates the window. One benchmark
 * updates a large tree with some views moving, the other opens a dialog and runs its first frame.
 */
#include <benchmark/benchmark.h>

#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/input/InputController.h"

namespace karvo {
namespace {

struct Interface {
  explicit Interface(const std::string& folder = KARVO_ROOT) {
    app.own<Clock>(std::make_unique<SystemClock>());
    app.own<Files>(std::make_unique<Files>(folder, "/nonexistent", "/nonexistent"));
    app.create<Timers>();
    app.create<Tasks>();
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    InputController::createInstance();
    configuration().isMobileDevice = true;
    window->setResolution(Point2D(1280, 720));
  }
  void frame() {
    Tasks::instance()->deliver();
    Timers::instance()->run();
    window->update(1.0 / 30);
    // Last in the frame, when tasks, timers and the update are done with whatever they removed.
    Graveyard::empty();
  }

  Application app;
  UIWindow* window;
};

// A hundred containers of a hundred views; the argument is how many of the views move.
void updateViews(benchmark::State& state) {
  Interface interface;
  std::vector<std::shared_ptr<UIView>> views;
  for (int i = 0; i < 100; ++i) {
    auto box = make<UIViewContainer>();
    box->setName("box");
    interface.window->addChild(box);
    for (int j = 0; j < 100; ++j) {
      views.push_back(make<UIView>());
      views.back()->setName("view");
      views.back()->addToParent(box.get());
    }
  }
  double x = 0;
  for (auto _ : state) {
    x += 1;
    // 7 and 10,000 have no common factor, so no view is picked twice. A thousand moves reach
    // indices 0 to 6993, spread over 70 of the containers. Since x grows in each iteration, every
    // setX brings a new value.
    for (int64_t i = 0; i < state.range(0); ++i) views[static_cast<size_t>(i) * 7 % views.size()]->setX(x);
    interface.window->update(1.0 / 30);
  }
}
BENCHMARK(updateViews)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);

// With its pictures and texts loaded, as they are in the lobby.
void openDialog(benchmark::State& state) {
  Interface interface;
  LTOption::setStyleSheet(textOf(*readFile(KARVO_ROOT "/tests/fixtures/ui/style.json")));
  DialogUIBase::preloadResource();
  auto* manager = UIViewManager::instance();
  // A first dialog and a hundred frames give loading time to finish, so that the timed dialogs
  // need not pay for it.
  manager->createDialog("warm", 2, "", "up");
  for (int i = 0; i < 100; ++i) {
    interface.frame();
    Clock::instance();
  }
  manager->clear();
  const std::string text = "Your tank is ready for battle.\nChoose a map, or join your legion.\nGood luck, commander!";
  for (auto _ : state) {
    manager->createDialog("demo", 2, "", text);
    interface.frame();
    // Closing is left out of the time. The extra frame clears away the old dialog, so the next one
    // starts from an empty manager.
    state.PauseTiming();
    manager->clear();
    interface.frame();
    state.ResumeTiming();
  }
}
BENCHMARK(openDialog)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
