// The client's half of the largest battle: 16 tanks, played over a line without delay.
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/resource/ResourceLibrary.h"
#include "engine/scene/Group.h"
#include "media/gpu/GpuLayer.h"
#include "rules/TankInfo.h"
#include "tests/support/RecordingDriver.h"
#include "tests/world/BattleLine.h"
#include "world/battle/display/PlayerDisplayObject.h"
#include "world/battle/display/PlayerFollowCameraController.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {
namespace {

constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;

// Sets up a battle that is already running, for both benchmarks. Tank table, asset links and
// graphics layer are in place before the line opens, and the battle plays on only once all
// resources are loaded.
struct Field {
  explicit Field(BattleParts parts = {}) : line({}, {.totalFrames = 1 << 20, .seed = 4}, 15, std::move(parts)) {
    // Whoever says nothing of a tank drives the first.
    TankInfoManager::instance()->init(
        parseJson(R"([{"model_id": 0, "name": "badger", "body_width": 3, "body_length": 6}])")->list(), {}, {});
    const auto assets = line.net.folder / "application/assets";
    std::filesystem::create_directories(assets / "image");
    // Links instead of copies. The call throws when the link exists already, so each Field needs a
    // folder that has none yet.
    for (const char* tanks : {"model/tank", "image/tank"}) {
      std::filesystem::create_directory_symlink(std::filesystem::absolute(KARVO_ROOT "/assets") / tanks,
                                                assets / tanks);
    }
    // The context is a plain yes and the driver comes from the tests, so no graphics hardware is
    // needed.
    GpuLayer::Platform platform;
    platform.makeContext = [](GpuProfile) { return true; };
    platform.driver = [] { return std::make_shared<RecordingDriver>(); };
    line.net.app.create<GpuLayer>(std::move(platform));
    line.open();
    while (!ResourceLibrary::instance()->isCompleted()) {
      Tasks::instance()->finish();
      Tasks::instance()->deliver();
      line.net.timers.run();
    }
    // W is not released here, so it is still held when the measured loop begins.
    line.key('W', true);
    line.play(10);
  }
  BattleLine line;
};

// Input, rules, replay of the others, and messages.
void worldTick(benchmark::State& state) {
  Field field;
  std::chrono::steady_clock::time_point start;
  std::chrono::duration<double> spent{};
  bool isDone = false;
  // Only the stretch between the two callbacks counts, not what else a pass does.
  field.line.onTick = [&](int) { start = std::chrono::steady_clock::now(); };
  field.line.onTicked = [&] {
    spent = std::chrono::steady_clock::now() - start;
    isDone = true;
  };
  for (auto _ : state) {
    // A pass need not bring a tick, so passes repeat until one has ended.
    isDone = false;
    while (!isDone) field.line.pass();
    state.SetIterationTime(spent.count());
  }
}
BENCHMARK(worldTick)->UseManualTime()->Unit(benchmark::kMicrosecond);

// Where everybody is seen between two ticks, and whom the gun points at.
void worldDisplay(benchmark::State& state) {
  Field field({.camera = [](GameplayWorld& world) { return std::make_unique<PlayerFollowCameraController>(world); },
               .player = [](Player& player) { return std::make_unique<PlayerDisplayObject>(player); }});
  double interpolation = 0;
  for (auto _ : state) {
    // Climbs by tenths to just under 1, then returns to 0. Nine additions of 0.1 give slightly
    // less than 0.9, so the tenth still happens.
    interpolation = interpolation > 0.9 ? 0 : interpolation + 0.1;
    field.line.world->updateDisplay(dt / 2, interpolation);
  }
  // Counted after the loop, outside the measured time. It tells a run with loaded body models from
  // one that had none to show.
  for (const auto& node : field.line.world->displayObject()->children()) {
    const auto* tank = dynamic_cast<const TankDisplayObject*>(node.get());
    if (tank && tank->bodyModel()) state.counters["tanks"] += 1;
  }
}
BENCHMARK(worldDisplay)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
