#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/GameTables.h"
#include "lobby/NotificationManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/requests/Request.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"

// The lobby controller of a player who owns everything: 200 tanks, each with every pattern and decal and
// an upgrade under way. The tables are the game's own.
namespace karvo {
namespace {

struct World {
  World() {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    app.own<Network>(createNetwork());
    StaticDataMapping::instance()->loadAll();
    while (AssetFile::instance()->getCurrentTaskCount() > 0) {
      clock.advance(33);
      Timers::instance()->run();
    }
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    game = &GameManager::createInstance();
    synchronise();
  }

  void synchronise() { reply::onAttributes({.message = std::make_shared<XMO_Attribute_Info_200>(record)}, {}); }

  static XMO_Attribute_Info_200 rich() {
    XMO_Attribute_Info_200 record;
    record.role_id = 7;
    record.level = record.rank_level = 30;
    record.fund = 1'000'000;
    for (uint32_t id = 1; id <= 200; ++id) {
      auto& tank = record.tanks.emplace_back();
      tank.tank_id = tank.model_id = id;
      tank.is_default = id == 1;
      const auto paint = [](const DataTable& table, auto& entries) {
        for (const auto& row : table) {
          auto& entry = entries.emplace_back();
          entry.model_id = row.whole("model_id");
          entry.remnant_second = 1'000'000'000;
          entry.is_using = entries.size() == 1;
        }
      };
      paint(GameTables::PATTERN_MODEL(), tank.patterns);
      paint(GameTables::DECAL_MODEL(), tank.decals);
      for (uint32_t type = 1; type <= 5; ++type) {
        auto& upgrade = tank.upgrades.emplace_back();
        upgrade.upgrade_type_id = type;
        upgrade.upgrade_level = 4;
        upgrade.is_started = type == 3;
        upgrade.full_time = upgrade.finish_time = 100'000;
      }
    }
    return record;
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  GameManager* game = nullptr;
  XMO_Attribute_Info_200 record;
};

void lobbyFrame(benchmark::State& state) {
  World world;
  world.record = World::rich();
  world.synchronise();
  for (auto _ : state) world.game->update(0.033);
}
BENCHMARK(lobbyFrame);

// What runs once a second besides.
void slowTick(benchmark::State& state) {
  World world;
  world.record = World::rich();
  world.synchronise();
  if (OwnedTanks::instance().patterns.empty()) state.SkipWithError("no content");
  for (auto _ : state) {
    world.clock.advance(1000);
    world.game->update(1);
  }
  state.counters["countdowns"] =
      static_cast<double>(OwnedTanks::instance().remnant_seconds.size() *
                          (OwnedTanks::instance().remnant_seconds[0]->pattern_remnants.size() +
                           OwnedTanks::instance().remnant_seconds[0]->decal_remnants.size()));
}
BENCHMARK(slowTick)->Unit(benchmark::kMicrosecond);

// And this, while the list of owned tanks is open.
void upgradeProgress(benchmark::State& state) {
  World world;
  world.record = World::rich();
  world.synchronise();
  for (auto _ : state) {
    for (const auto& tank : OwnedTanks::instance().remnant_seconds) {
      benchmark::DoNotOptimize(OwnedTanks::instance().getTankUpgradeValues(*tank));
    }
  }
}
BENCHMARK(upgradeProgress)->Unit(benchmark::kMicrosecond);

// The player's whole record arrives.
void attributeReply(benchmark::State& state) {
  World world;
  world.record = World::rich();
  for (auto _ : state) world.synchronise();
}
BENCHMARK(attributeReply)->Unit(benchmark::kMicrosecond);

void totalAttribute(benchmark::State& state) {
  World world;
  world.record = World::rich();
  world.synchronise();
  for (auto _ : state) benchmark::DoNotOptimize(PlayerGoods::getRoughTotalAttribute(0, TOTAL_ATTR_TYPE::DEFAULT));
}
BENCHMARK(totalAttribute);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
