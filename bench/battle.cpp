/*
 * Times two sides of a battle on the same field: the server's tick, and a client's simulation of
 * 2,700 frames in one go. field() lays out the walls and starting places. Match puts sixteen
 * robots into a Battle there, which serverTick advances by one tick per iteration, with or without
 * a listening player. catchUp uses no Battle: it builds a physics world and its tanks anew in each
 * iteration and drives them directly.
 */
#include <benchmark/benchmark.h>

#include "lobby/requests/BattleOps.h"
#include "net/Frame.h"
#include "net/packet/Battle.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"

// The largest battle: 16 tanks between 300 walls.
namespace karvo {
namespace {

constexpr int tanks = 16;
constexpr int32_t battleFrames = 180 * 15;

std::shared_ptr<const Battleground> field() {
  CollisionMap map;
  for (int i = 0; i < 300; ++i) {
    // Whole-number arithmetic puts the walls in a grid of 20 columns and 15 rows, x from -200 to
    // 180 and y from -150 to 130. Each is 6 by 4, which leaves gaps of 14 and 16.
    const glm::dvec2 at(i % 20 * 20 - 200, i / 20 * 20 - 150);
    map.walls.push_back({{at, at + glm::dvec2(6, 0), at + glm::dvec2(6, 4), at + glm::dvec2(0, 4)}, WallKind::High});
  }
  for (int i = 0; i < tanks; ++i) {
    // The middle of a gap, so that no tank starts in a wall. The first is at (-187, -138): 7 from
    // the walls that end at x = -194 and begin at -180, and 8 from those at y = -146 and -130.
    const glm::dvec2 between(i % 4 * 80 - 187, i / 4 * 60 - 138);
    map.playerSpawnPoints.push_back({"", 1 + static_cast<uint32_t>(i % 2), between, 0});
  }
  return std::make_shared<Battleground>(std::move(map));
}

struct Match {
  // The frame limit is huge so that the battle does not reach it while ticks are being timed, and
  // the fixed seed gives each run the same start.
  Match() : battle({.totalFrames = 1 << 30, .seed = 1}, field(), nullptr) {
    Fighter robot;
    robot.techs = {{.type = Tech::Bomber, .isActive = true, .coolDownFrames = 900, .value = 150, .range = 12},
                   {.type = Tech::Incendiary, .value = 40, .probability = 1000}};
    for (int i = 0; i < tanks; ++i) battle.addRobot(robot, static_cast<RobotSkill>(i % 3));
  }
  Battle battle;
};

void serverTick(benchmark::State& state) {
  Match match;
  // With players who listen, each tick has its relay.
  size_t bytes = 0;
  for (int64_t i = 0; i < state.range(0); ++i) {
    Fighter player;
    player.role_id = static_cast<uint32_t>(i + 1);
    const uint32_t id = match.battle.addPlayer(player);
    // The listener encodes each message it gets as a frame, so the cost of writing it counts too,
    // and adds up the sizes. The counter below divides the sum by the iterations.
    match.battle.connect(id, [&bytes](const XMO_Interface& message) {
      Bytes frame;
      writeFrame(message, MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE, frame);
      bytes += frame.size();
    });
    match.battle.receive(id, XMO_BC_PlayerStartGame());
  }
  for (auto _ : state) match.battle.tick();
  double kills = 0;
  for (const auto& result : match.battle.results()) kills += result.kills;
  state.counters["kills"] = kills;
  state.counters["bytes"] = benchmark::Counter(static_cast<double>(bytes), benchmark::Counter::kAvgIterations);
}
BENCHMARK(serverTick)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// A client that needed the whole battle to load makes up for it in quick steps.
void catchUp(benchmark::State& state) {
  const auto ground = field();
  for (auto _ : state) {
    // Declared before the tanks, which refer to it, and so destroyed after them.
    PhysicsWorld world;
    createWalls(world, ground->map().walls);
    std::vector<std::unique_ptr<Tank>> owned;
    std::vector<Tank*> all;
    for (int i = 0; i < tanks; ++i) {
      auto& tank = *owned.emplace_back(std::make_unique<Tank>(world, 101 + i, 0, TankInfo(), nullptr));
      tank.numbers.defaultLineAccFactor = 15;
      tank.numbers.defaultAngAccFactor = 0.9;
      tank.numbers.defaultTurretAccFactor = 1.5;
      tank.numbers.reset2DefaultValue();
      tank.setActive(true);
      all.push_back(&tank);
    }
    for (int32_t frame = 0; frame < battleFrames; ++frame) {
      // Every tank gets its input before the one shared step, and is finished after it. The second
      // argument runs from -20 to 19 and starts again every 40 frames.
      for (auto* tank : all) tank->drive(NetworkFrameSync::SECONDS_PER_FRAME, frame % 40 - 20, 30);
      stepTanks(world, all, {}, NetworkFrameSync::SECONDS_PER_FRAME, true);
      for (auto* tank : all) tank->finishDrive();
    }
  }
}
BENCHMARK(catchUp)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
