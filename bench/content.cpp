/*
 * Measures the loading of tables and a language, and then single lookups in what was loaded: a
 * table row, a text by its key, and a styled text. The services come up in World's constructor,
 * while load() is a separate step that waits for the files by moving the clock. The first
 * benchmark repeats both in every iteration; the others do them once before their timing starts.
 */
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "base/Configuration.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LT.h"
#include "engine/resource/StaticDataMapping.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/Timers.h"

// Tables, texts and styles over the game's own content, which content/build must have made.
namespace karvo {
namespace {

struct World {
  World() {
    auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Device>();
    app.create<Timers>();
  }
  void load() {
    LTOption::init();
    StaticDataMapping::instance()->loadAll();
    LTOption::setCurrentLanguageCode("ru");
    LTOption::setLanguage();
    // The clock stands still unless it is moved here, so timers would not come due without the
    // advance.
    while (AssetFile::instance()->getCurrentTaskCount() > 0) {
      clock.advance(33);
      Timers::instance()->run();
    }
  }
  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
};

void startUpTablesAndOneLanguage(benchmark::State& state) {
  for (auto _ : state) {
    // Made inside the loop, so each iteration starts with new services, and their creation and
    // destruction are timed as well.
    World world;
    world.load();
    if (StaticDataMapping::instance()->getDataMapping("tank_model")->empty()) state.SkipWithError("no content");
  }
}
BENCHMARK(startUpTablesAndOneLanguage)->Unit(benchmark::kMillisecond);

void getStaticObj(benchmark::State& state) {
  World world;
  world.load();
  auto table = StaticDataMapping::instance()->getDataMapping("upgrade_map");
  int level = 0;
  for (auto _ : state) {
    // The level cycles through 1 to 25, so consecutive lookups differ. DoNotOptimize keeps the
    // compiler from dropping a result that is not used.
    benchmark::DoNotOptimize(table->find({{"upgrade_level", level++ % 25 + 1}, {"upgrade_type", 5}}));
  }
}
BENCHMARK(getStaticObj);

void stringOfAKey(benchmark::State& state) {
  World world;
  world.load();
  const std::string key = "NETWORK_ERROR_CONNECT_FAILED";
  for (auto _ : state) benchmark::DoNotOptimize(LTString(key));
}
BENCHMARK(stringOfAKey);

void styledText(benchmark::State& state) {
  World world;
  world.load();
  const std::string text = "Level 12 of 50, 3 h left";
  for (auto _ : state) {
    benchmark::DoNotOptimize(LT(text, LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  }
}
BENCHMARK(styledText);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
