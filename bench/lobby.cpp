/*
 * Every benchmark here builds a new World, which passes one very large player record through
 * synchronise, so tanks, goods and countdowns are filled in before the timed loop starts. The
 * loops then drive one path apiece: the game's update, the upgrades' progress, the same record
 * arriving again, the sum of attributes, or a battle result sent through the lobby's arrival
 * signal.
 */
#include <benchmark/benchmark.h>

#include "bench/LobbyWorld.h"
#include "lobby/GameTables.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/services/Loopbacks.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "net/packet/Lists.h"
#include "system/Device.h"
#include "system/Extensions.h"

// The lobby controller of a player who owns everything: 200 tanks, each with every pattern and decal and
// an upgrade under way. The tables are the game's own.
namespace karvo {
namespace {

XMO_Attribute_Info_200 rich() {
  XMO_Attribute_Info_200 record;
  record.role_id = 7;
  record.level = record.rank_level = 30;
  record.fund = 1'000'000;
  for (uint32_t id = 1; id <= 200; ++id) {
    auto& tank = record.tanks.emplace_back();
    tank.tank_id = tank.model_id = id;
    tank.is_default = id == 1;
    // Generic because patterns and decals are lists of different types that share these three
    // fields.
    const auto paint = [](const DataTable& table, auto& entries) {
      for (const auto& row : table) {
        auto& entry = entries.emplace_back();
        entry.model_id = row.whole("model_id");
        entry.remnant_second = 1'000'000'000;
        // The entry is already in the list when its size is read, so the first row sees 1 and is
        // the one in use; later rows see 2 or more.
        entry.is_using = entries.size() == 1;
      }
    };
    paint(GameTables::PATTERN_MODEL(), tank.patterns);
    paint(GameTables::DECAL_MODEL(), tank.decals);
    for (uint32_t type = 1; type <= 5; ++type) {
      auto& upgrade = tank.upgrades.emplace_back();
      upgrade.upgrade_type_id = type;
      upgrade.upgrade_level = 4;
      // One of five types runs on each tank, which makes 200 upgrades under way at once.
      upgrade.is_started = type == 3;
      upgrade.full_time = upgrade.finish_time = 100'000;
    }
  }
  return record;
}

struct World : LobbyWorld {
  // The base is constructed first, then record, and only then does this body run, so the record is
  // complete when it is synchronised.
  World() { synchronise(record); }
  const XMO_Attribute_Info_200 record = rich();
};

void lobbyFrame(benchmark::State& state) {
  World world;
  for (auto _ : state) world.game->update(0.033);
}
BENCHMARK(lobbyFrame);

// What runs once a second besides.
void slowTick(benchmark::State& state) {
  World world;
  if (OwnedTanks::instance().patterns.empty()) state.SkipWithError("no content");
  for (auto _ : state) {
    // The clock counts milliseconds and update takes seconds, so both move by the same second.
    world.clock.advance(1000);
    world.game->update(1);
  }
  // rich() gives all tanks the same patterns and decals, so the first tank's count times the
  // number of tanks is the total. It needs at least one tank.
  state.counters["countdowns"] =
      static_cast<double>(OwnedTanks::instance().remnant_seconds.size() *
                          (OwnedTanks::instance().remnant_seconds[0]->pattern_remnants.size() +
                           OwnedTanks::instance().remnant_seconds[0]->decal_remnants.size()));
}
BENCHMARK(slowTick)->Unit(benchmark::kMicrosecond);

// And this, while the list of owned tanks is open.
void upgradeProgress(benchmark::State& state) {
  World world;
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
  // World has synchronised this record once already, so the loop times a repeated arrival over
  // filled state, not the first one.
  for (auto _ : state) world.synchronise(world.record);
}
BENCHMARK(attributeReply)->Unit(benchmark::kMicrosecond);

void totalAttribute(benchmark::State& state) {
  World world;
  for (auto _ : state) benchmark::DoNotOptimize(PlayerGoods::getRoughTotalAttribute(0, TOTAL_ATTR_TYPE::DEFAULT));
}
BENCHMARK(totalAttribute);

// What the analytics make of an ordinary battle's result: on a desktop, and on a telephone with its services.
void reportBattle(benchmark::State& state, const char* device, const char* bundle) {
  World world;
  world.app.create<Device>(device);
  world.app.create<Extensions>();
  world.app.create<Loopbacks>(bundle);
  // The bundle decides the platform by its first character: an empty one means no Android and type
  // 1, any other means Android and type 9.
  configuration().isAndroidDevice = *bundle != 0;
  configuration().ANALYTICS_TYPE = *bundle ? 9 : 1;
  auto& lobby = *SessionManager::lobby();
  AnalyticsIOS::initiate(&lobby);
  AnalyticsIOS::init();
  AnalyticsIOS::state().currentBattleMapId = 1;
  auto result = std::make_shared<XMO_GameResult_200>();
  result->total_battle_count = 1234;
  result->fund = result->exploit = 500;
  result->pick_fund = 20;
  // Old and new levels are equal, so the result carries no promotion.
  result->rank_level_old = result->rank_level_new = result->role_level_old = result->role_level_new = 30;
  for (auto _ : state) lobby.signalMessageArrival.execute(lobby, result);
}
BENCHMARK_CAPTURE(reportBattle, desktop, "linux", "");
BENCHMARK_CAPTURE(reportBattle, android, "android-arm", "com.karvo.tanks")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
