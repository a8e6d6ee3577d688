// The search page of the clan screen: a list of 1,000 clans must show as fast as one of 20, and scroll within a frame.
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/requests/Request.h"
#include "net/SessionManager.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

struct World {
  explicit World(int64_t clans) {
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
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    XMO_Attribute_Info_200 record;
    record.role_id = 7;
    reply::onAttributes({.message = std::make_shared<XMO_Attribute_Info_200>(record)}, {});
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    window->setResolution(Point2D(1280, 720));
    lobby = ExhibitionUIBase::createInstance(nullptr);
    window->addChild(lobby);
    found(clans);
    screen = LegionUIBase::createInstance(ScreenArguments{.mode = SCREEN_MODE::LEGION_PERSONAL});
    for (int i = 0; i < 100; ++i) tick();
    window->addChild(screen);
    open();
    for (int i = 0; i < 100; ++i) tick();  // the flags
  }
  ~World() { window->removeAllChildren(true); }

  // The reply to a search.
  static void found(int64_t clans) {
    auto list = std::make_shared<XMO_Army_List>();
    for (uint32_t id = 1; id <= clans; ++id) {
      auto& clan = list->armies.emplace_back();
      clan.army_id = id;
      clan.army_icon = 1 + id % 20;
      clan.army_name = "Clan " + std::to_string(id);
      clan.total_member = id % 31;
      clan.limit_member = 30;
    }
    ClanRecords::instance().army_list = list;
  }
  // As the way back does it, which need not ask the server.
  void open() {
    PrevLegion2DStatus status;
    status.legion2DUIMode = Legion2DUIBase::SEARCH_LEGION_MODE;
    status.select_button = LegionUIBase::SEARCH_BUTTON;
    status.scroller_position = 0;
    screen->setSaveWhenDispose(false);
    screen->enterLegion2DStatusMode(status);
    Graveyard::empty();
  }
  void tick() {
    clock.advance(33);
    Timers::instance()->run();
    Tasks::instance()->finish();
    Tasks::instance()->deliver();
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  UIWindow* window = nullptr;
  std::shared_ptr<ExhibitionUIBase> lobby;
  std::shared_ptr<LegionUIBase> screen;
};

void openSearch(benchmark::State& state) {
  World world(state.range());
  for (auto _ : state) world.open();
  state.counters["rows"] = static_cast<double>(world.screen->LegionContent()->scrollbar()->rowCount());
}
BENCHMARK(openSearch)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);

// By one row.
void scroll(benchmark::State& state) {
  World world(1000);
  auto* list = world.screen->LegionContent()->scrollbar();
  size_t entry = 10;
  for (auto _ : state) list->moveToEntry(entry = entry < 900 ? entry + 1 : 10);
}
BENCHMARK(scroll)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
