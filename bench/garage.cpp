// What the screens of the garage cost each frame while nothing changes, of a player who owns the tanks and has one
// upgrade under way. The tables, layouts and pictures are the game's own.
#include <benchmark/benchmark.h>

#include "bench/LobbyWorld.h"
#include "lobby/garage/TechManager.h"

namespace karvo {
namespace {

XMO_Attribute_Info_200 owner() {
  XMO_Attribute_Info_200 record;
  record.role_id = 7;
  record.level = record.rank_level = 10;
  record.fund = 1'000'000;
  for (uint32_t id = 1; id <= 8; ++id) {
    auto& tank = record.tanks.emplace_back();
    tank.tank_id = tank.model_id = id;
    tank.is_default = id == 1;
    tank.haul_off = 1;
    for (uint32_t type = 1; type <= 5; ++type) {
      tank.upgrades.push_back({.upgrade_type_id = type,
                               .upgrade_level = 4,
                               .full_time = 100'000,
                               .finish_time = 100'000,
                               .is_started = type == 3});
    }
  }
  return record;
}

void updateScreen(benchmark::State& state, Screen screen) {
  LobbyWorld world;
  world.synchronise(owner());
  TechManager::instance().creatTankTechInfos(std::make_shared<XMO_Tech_Info>());
  auto& lobby = world.openScreens();
  if (!lobby.open(screen)) return state.SkipWithError("it does not open");
  world.settle();
  auto* shown = lobby.currentUI();
  if (!shown) return state.SkipWithError("it does not show");
  if (shown->children().empty()) return state.SkipWithError("its files are missing");
  for (auto _ : state) shown->update(0.033);
}
BENCHMARK_CAPTURE(updateScreen, garage, Screen::Garage)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(updateScreen, upgrades, Screen::Upgrade)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(updateScreen, technologies, Screen::Technology)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
