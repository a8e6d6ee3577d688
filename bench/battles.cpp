// The list of battles with twenty maps: a change of tab has a frame of 33 ms.
#include <benchmark/benchmark.h>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/Graveyard.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/Request.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {
namespace {

struct World {
  static constexpr uint32_t maps = 20;

  World() {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    app.own<Network>(createNetwork());
    UIViewManager::createInstance();
    auto* window = UIWindow::createInstance();
    InputController::createInstance();
    configuration().isMobileDevice = true;
    window->setResolution(Point2D(1280, 720));
    for (const char* sheet : {"base", "en"}) {
      LTOption::setStyleSheet(textOf(*readFile(std::string(KARVO_ROOT "/assets/ui/style/") + sheet + ".json")));
    }
    StaticDataMapping::instance()->loadAll();
    for (const std::string atlas : {"ui", "mobile_ui", "rank", "icon"}) {
      const auto path = "assets/ui/MainUI/" + atlas;
      window->addAtlasTextureRes(path + ".json", path + ".png", 0, RenderLayer::SPRITE2D_FOREGROUND_LAYER);
    }
    while (AssetFile::instance()->getCurrentTaskCount() > 0) frame();
    addMaps();
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    GameStepManager::instance()->setCurrentStepName(GAMESTEP::FINISHED);
    auto record = std::make_shared<XMO_Attribute_Info_200>();
    record->role_id = 7;
    record->level = record->rank_level = 10;
    reply::onAttributes({.message = record}, {});
    window->addChild(ExhibitionUIBase::createInstance(nullptr));
    ExhibitionUIBase::instance()->enterBattleUI();
    settle();
  }

  // The first row of the table stands for death match.
  static void addMaps() {
    Value::List rows;
    for (uint32_t map = 0; map <= maps; ++map) {
      rows.emplace_back(Value::List{map, "sandstone", "Sandstone.png", map == 0 ? 0 : 7, 1, 1});
    }
    StaticDataMapping::instance()
        ->getDataMapping("map_info")
        ->fill(Value::Object{
            {"name", "map_info"},
            {"field", Value::List{"map_id", "name", "resource_conf", "sale_in", "level_required", "rank_required"}},
            {"data", std::move(rows)}});
  }

  void frame() {
    clock.advance(33);
    Tasks::instance()->deliver();
    Timers::instance()->run();
    UIWindow::instance()->update(0.033);
    Graveyard::empty();
  }
  void settle() {
    for (int quiet = 0; quiet < 5; ++quiet) {
      Tasks::instance()->finish();
      frame();
      if (UIViewManager::instance()->haveWaitingView() || !ResourceLibrary::instance()->isCompleted()) quiet = 0;
    }
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
};

void changeTab(benchmark::State& state) {
  World world;
  auto& screen = *BattleUIBase::instance();
  uint32_t mode = 0;
  for (auto _ : state) {
    screen.enterListViewByMode(mode ^= 1);
    world.frame();
    state.PauseTiming();
    world.settle();
    state.ResumeTiming();
  }
  state.counters["rows"] = static_cast<double>(screen.rows().size());
}
BENCHMARK(changeTab)->Unit(benchmark::kMillisecond);

// Nothing has changed, and no text is set.
void updateList(benchmark::State& state) {
  World world;
  for (auto _ : state) BattleUIBase::instance()->update(0.033);
}
BENCHMARK(updateList)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
