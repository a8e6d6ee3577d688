// Whole frames of the interface at 1280 × 720 in software: what a frame of 60 a second may cost is 16 ms.
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/scene/Scene.h"
#include "media/Stage.h"
#include "media/display/DisplayNode.h"
#include "media/display/Picture.h"
#include "media/gpu/Context3DResource.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UISimpleImageText.h"
#include "ui/widgets/UIScrollBar2D.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {
namespace {

// Runs whole frames on a headless stage. Each runFrame fires the signal, whose handler updates the
// window and renders the scene, and the stage's display holds the window's 2D views. The
// benchmarks build their views with build(), change something, then call frame().
struct World {
  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Stage* stage;
  UIWindow* window;
  std::shared_ptr<Scene> scene;
  Handle onFrame;

  World() {
    app.own<Files>(std::make_unique<Files>(KARVO_ROOT, "/nonexistent", "/nonexistent"));
    app.create<Timers>();
    app.create<Tasks>();
    StageOptions options;
    options.isHeadless = true;
    // The stage gets the application's own fake clock, so both keep the same time.
    options.fixedClock = &clock;
    stage = &app.create<Stage>(options);
    GraphicsController::instance()->setStage(*stage);
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    window->setResolution();
    scene = std::make_shared<Scene>();
    // The window has two outlets: its 3D group is drawn as part of the scene, its 2D group by the
    // stage's display. Leaving one out would hide the views of that kind.
    scene->addChild(window->group3D());
    stage->display().add(window->sharedGroup2D());
    // The handler captures this, so the handle must be released before the window and scene go.
    onFrame = stage->signalFrame.add([this] {
      window->update(1.0 / 60);
      scene->render(*GraphicsController::instance()->viewport());
    });
    // A few frames pass before anything is measured, so that first-time work stays out of the
    // figures.
    for (int i = 0; i < 3; ++i) stage->runFrame();
  }
  ~World() {
    // The order matters: first no frame may call back, then the views and the scene go, then the
    // window. The graveyard is emptied before the graphics controller and stage are dropped, so
    // that what it still holds is destroyed while they exist.
    onFrame.reset();
    window->removeAllChildren(true);
    scene = nullptr;
    app.drop<UIWindow>();
    Graveyard::empty();
    app.drop<GraphicsController>();
    app.drop<Stage>();
  }

  // Reports the stage's own costs instead of the loop's time, so benchmarks that call it need
  // UseManualTime. Work done between frames, such as setting a text, is counted only as far as it
  // shows up in these four parts.
  void frame(benchmark::State& state) {
    stage->runFrame();
    auto& cost = stage->cost();
    // The costs are in milliseconds and the library wants seconds: 16 becomes 0.016.
    state.SetIterationTime((cost.events + cost.frame + cost.display + cost.show) / 1000);
  }
  std::shared_ptr<UISprite> build(const std::string& views) {
    auto screen = make<UISprite>();
    // The views are wrapped in one root of 1280 × 720, because the parser needs a single outer
    // element.
    UIViewFactory::instace().loadFromXml(
        *screen, parseXml(R"(<view name="screen" width="1280" height="720">)" + views + "</view>"));
    window->addChild(screen);
    return screen;
  }
};

StyledText line(const std::string& text) {
  StyledText run;
  run.runs.emplace_back();
  run.runs[0].text = text;
  run.runs[0].size = 22;
  run.runs[0].color = 0xFFFFFF;
  return run;
}

// A row has a stretched frame and two texts.
void ListScrolls(benchmark::State& state) {
  World world;
  auto screen = world.build(R"(<view type="scrollbar2d" name="list"><view type="sprite2d" name="content"/></view>)");
  auto& list = screen->at<UIScrollBar2D>("list");
  list.init(600, 700);
  Image frame(64, 48);
  // Each byte is 0x80, alpha included, so the frame is half transparent and has to be blended.
  std::fill(frame.pixels.begin(), frame.pixels.end(), 0x80);
  // Registered before the rows are made, since their images name it as their file.
  list.addResource("row", std::make_shared<Picture>(std::move(frame)));
  for (int i = 0; i < state.range(0); ++i) {
    auto row = make<UIViewContainer2D>();
    row->setParent(list.content());
    // Rows are 50 high and placed by their number: row 3 starts at 150. The slices keep 9 pixels
    // at each edge of the frame unstretched.
    UIViewFactory::instace().loadFromXml(*row, parseXml(fmt::format(
                                                   R"(<view name="row{}" y="{}" width="600" height="50">
          <view type="image2d" name="frame" width="596" height="46" sliceL="9" sliceR="9" sliceT="9" sliceB="9" filename="row"/>
          <view type="text" name="name" width="300" height="46"/><view type="text" name="score" x="400" width="190" height="46"/></view>)",
                                                   i, i * 50)));
    row->at<UIText>("name").setText(line(fmt::format("Commander {}", i)));
    row->at<UIText>("score").setText(line(std::to_string(90000 - i)));
    list.addList(row);
  }
  double way = 23;
  for (auto _ : state) {
    list.moveContent(-way);
    if (list.scroller().vertical().position > 40'000 || list.scroller().vertical().position < 100) way = -way;
    world.frame(state);
  }
}
BENCHMARK(ListScrolls)->Arg(10)->Arg(1000)->UseManualTime()->Unit(benchmark::kMillisecond);

// The same on the GPU.
void RowsScroll(benchmark::State& state) {
  World world;
  std::string rows;
  for (int i = 0; i < state.range(0); ++i) {
    // The number serves twice, as part of the name and as serialno, so both stay unique in the
    // list.
    rows += fmt::format(R"(<view type="scrollbarsprite" name="row{0}" serialno="{0}" width="600" height="50">
        <view type="image" name="frame" width="596" height="46" filename="assets/embedded/Number_1.png"/>
        <view type="text" name="name" width="300" height="46"/></view>)",
                        i);
  }
  auto screen = world.build(R"(<view type="scrollbarview" name="list" width="600" height="700" info="vertical"
      noPages="true" looped="false">)" +
                            rows + "</view>");
  auto& list = screen->at<UIScrollBarView>("list");
  // Texts are set after loading, through the views the list has made. The row's name goes in
  // whole, so one reads "Commander row12".
  for (auto* row : list.views()) row->at<UIText>("name").setText(line("Commander " + row->name()));
  double way = 23;
  for (auto _ : state) {
    const double position = list.scroller().vertical().position + way;
    // The scroller takes an absolute position, whereas moveContent in ListScrolls takes a shift.
    list.scroller().setVerticalScrollPosition(position);
    if (position > 40'000 || position < 100) way = -way;
    world.frame(state);
  }
}
BENCHMARK(RowsScroll)->Arg(10)->Arg(1000)->UseManualTime()->Unit(benchmark::kMillisecond);

// A second passes in every frame; the texture of the characters goes to the GPU once.
void TimersRun(benchmark::State& state) {
  World world;
  auto screen = world.build("");
  std::vector<std::shared_ptr<UISimpleImageText>> timers;
  for (int i = 0; i < state.range(0); ++i) {
    timers.push_back(make<UISimpleImageText>());
    timers.back()->setName("timer");
    timers.back()->setFormat("", 30, "#FFFFFF");
    // The texts set below use only these eleven characters.
    timers.back()->setPattern("0123456789:");
    screen->addChild(timers.back());
    // Ten to a line. The division is done in whole numbers before the multiplication, so timer 12
    // would stand at 240, 60.
    timers.back()->setPosition({i % 10 * 120.0, i / 10 * 60.0});
    timers.back()->setText("00:00");
  }
  // This frame sends the texture of the characters, and the reset after it keeps that upload out
  // of the counters.
  world.stage->runFrame();
  Context3DResource::instance()->resetStats();
  int second = 0;
  for (auto _ : state) {
    ++second;
    // Minutes wrap after an hour: 75 shows 01:15, and so does 3675.
    for (auto& timer : timers) timer->setText(fmt::format("{:02}:{:02}", second / 60 % 60, second % 60));
    world.frame(state);
  }
  auto& stats = Context3DResource::instance()->stats();
  // Divided by the number of iterations, so both counters are averages per frame.
  state.counters["uploads"] = benchmark::Counter(stats.uploads, benchmark::Counter::kAvgIterations);
  state.counters["bytes"] =
      benchmark::Counter(static_cast<double>(stats.uploadedBytes), benchmark::Counter::kAvgIterations);
}
BENCHMARK(TimersRun)->Arg(10)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
