// The list of battles with twenty maps: a change of tab has a frame of 33 ms.
#include <benchmark/benchmark.h>

#include "bench/LobbyWorld.h"
#include "lobby/GameTables.h"
#include "screens/battles/BattleUIBase.h"

namespace karvo {
namespace {

struct World : LobbyWorld {
  static constexpr uint32_t maps = 20;

  World() {
    addMaps();
    XMO_Attribute_Info_200 record;
    record.role_id = 7;
    record.level = record.rank_level = 10;
    synchronise(record);
    openScreens().enterBattleUI();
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
    GameTables::bind();
  }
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
