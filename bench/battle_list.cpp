// The battle list with 20 rows. A change of its tab must fit into a frame of 33 ms, and a frame in which nothing
// changes must cost next to nothing.
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/GameTables.h"
#include "lobby/NotificationManager.h"
#include "lobby/clan/Corps.h"
#include "lobby/requests/Request.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleUIBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Json.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"

namespace karvo {
namespace {

// Holds everything the list needs: services, tables, a player of level 18 and the window. When the
// constructor returns, the list has its scrollbar and is in the window, so the benchmarks time
// none of the loading.
struct World {
  World() {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    app.own<Network>(createNetwork());
    StaticDataMapping::instance()->loadAll();
    while (AssetFile::instance()->getCurrentTaskCount() > 0) tick();
    for (const char* sheet : {"base", "en"}) {
      LTOption::setStyleSheet(textOf(*readFile(std::string(KARVO_ROOT "/assets/ui/style/") + sheet + ".json")));
    }
    // Must follow the loading above, because it reads rows of the loaded map table and then fills
    // that table anew.
    addMaps();
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    XMO_Attribute_Info_200 record;
    record.role_id = 7;
    record.level = record.rank_level = 18;
    auto& tank = record.tanks.emplace_back();
    tank.tank_id = tank.model_id = tank.is_default = 1;
    reply::onAttributes({.message = std::make_shared<XMO_Attribute_Info_200>(record)}, {});
    Corps::instance().id = 1;
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    window->setResolution(Point2D(1280, 720));
    for (const std::string atlas : {"assets/ui/MainUI/ui", "assets/ui/MainUI/rank"}) {
      window->addAtlasTextureRes(parseTable(textOf(*readFile(KARVO_ROOT "/" + atlas + ".json"))), atlas + ".png", 0,
                                 70);
    }
    // The list is not complete when it is created. Ticks run until it has its scrollbar, and only
    // then is it added to the window and set to its default state.
    list = BattleUIBase::createInstance();
    while (!list->scrollbar()) tick();
    window->addChild(list);
    list->setdefault();
  }
  // The body of a destructor runs before the members are destroyed, so the views leave the window
  // while app and its services still exist.
  ~World() { window->removeAllChildren(true); }

  // Finishes the waiting tasks and then delivers their results. The window is not updated here and
  // the Graveyard is not emptied.
  void tick() {
    clock.advance(33);
    Timers::instance()->run();
    Tasks::instance()->finish();
    Tasks::instance()->deliver();
  }
  // The table as the game has it, with one of its maps 20 times.
  static void addMaps() {
    const auto& maps = GameTables::MAP_INFO();
    Value::List columns, rows;
    for (const char* column : {"map_id", "name", "level_required", "sale_in", "resource_conf"})
      columns.emplace_back(column);
    // Makes 21 rows: i = 0 copies the first row of the loaded table, and 1 to 20 all copy the
    // second, with the same map_id. The loaded table must therefore have at least two rows. Cells
    // are read in the order of columns, which is also the order given as "field" below, so the two
    // must stay in step.
    for (int i = 0; i <= 20; ++i) {
      Value::List cells;
      for (const auto& column : columns) cells.push_back(maps[i > 0][column.text()]);
      rows.emplace_back(std::move(cells));
    }
    // The new content is complete before the fill, since maps refers to the table that is being
    // read. Both lists are moved here, after their last use.
    StaticDataMapping::instance()
        ->getDataMapping("map_info")
        ->fill(Value::Object{{"name", "map_info"}, {"field", std::move(columns)}, {"data", std::move(rows)}});
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  UIWindow* window = nullptr;
  std::shared_ptr<BattleUIBase> list;
};

void changeTab(benchmark::State& state) {
  World world;
  uint32_t mode = 0;
  for (auto _ : state) {
    // The mode goes 1, 0, 1 and so on, so no iteration asks for the tab that is already shown.
    // Emptying the Graveyard is inside the loop, which makes the disposal of old objects part of
    // the price.
    world.list->enterListViewByMode(mode = 1 - mode);
    Graveyard::empty();
  }
  state.counters["rows"] = static_cast<double>(world.list->rows().size());
}
BENCHMARK(changeTab)->Unit(benchmark::kMillisecond);

void updateWithoutChange(benchmark::State& state) {
  World world;
  // Neither the clock nor the tasks move between the updates, so nothing new can arrive from them.
  for (auto _ : state) world.list->update(0.033);
}
BENCHMARK(updateWithoutChange)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
