// The search page of the clan screen: a list of 1,000 clans must show as fast as one of 20, and scroll within a frame.
#include <benchmark/benchmark.h>

#include "bench/LobbyWorld.h"
#include "lobby/clan/ClanRecords.h"
#include "net/packet/Clan.h"
#include "screens/clan/LegionUIBase.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

struct World : LobbyWorld {
  explicit World(int64_t clans) {
    synchronise({});
    openScreens();
    found(clans);
    screen = LegionUIBase::createInstance(ScreenArguments{.mode = SCREEN_MODE::LEGION_PERSONAL});
    settle();
    window->addChild(screen);
    open();
    settle();  // the flags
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
