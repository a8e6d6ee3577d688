// What a frame of the 2D display list costs at 1280 × 720, and texts and sounds before they are seen and heard.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>

#include "base/Application.h"
#include "media/Stage.h"
#include "media/display/DisplayBitmap.h"
#include "media/gpu/Context3DResource.h"
#include "media/gpu/GpuLayer.h"
#include "media/sound/Sound.h"
#include "media/text/DisplayText.h"
#include "media/text/Fonts.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"
#include "tests/support/RecordingDriver.h"

namespace karvo {
namespace {

enum class Gpu {
  Software,  // Mesa's, whose work is part of the time
  None,      // the list's own work alone, as with a real GPU
};

struct World {
  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Stage* stage;

  explicit World(Gpu gpu = Gpu::Software) {
    StageOptions options;
    options.isHeadless = true;
    options.fixedClock = &clock;
    stage = &app.create<Stage>(options);
    if (gpu == Gpu::Software) return;
    GpuLayer::Platform platform;
    platform.makeContext = [](GpuProfile) { return true; };
    platform.driver = [] { return std::make_shared<RecordingDriver>(); };
    app.create<GpuLayer>(std::move(platform));
  }
  std::vector<DisplayPtr> fill(int count, double size) {
    Image image(64, 64);
    for (size_t i = 0; i < image.pixels.size(); ++i) image.pixels[i] = i % 4 == 3 ? 255 : static_cast<uint8_t>(i / 40);
    auto atlas = std::make_shared<Picture>(std::move(image));
    std::vector<DisplayPtr> nodes;
    for (int i = 0; i < count; ++i) {
      auto node = std::make_shared<DisplayBitmap>(atlas, Rectangle{i % 4 * 16.0, i / 4 % 4 * 16.0, 16, 16});
      node->setScale(size / 16, size / 16);
      node->setPosition(i * 13 % 1270, i * 7 % 710);
      stage->display().add(node);
      nodes.push_back(node);
    }
    return nodes;
  }
  // The time that the display list takes until everything is handed to the GPU.
  void frame(benchmark::State& state) {
    stage->runFrame();
    state.SetIterationTime(stage->cost().display / 1000);
  }
};

// The second number is how many of the nodes move in every frame.
void Nodes(benchmark::State& state, Gpu gpu) {
  World world(gpu);
  auto nodes = world.fill(static_cast<int>(state.range(0)), 6);
  for (int i = 0; i < 3; ++i) world.stage->runFrame();
  double x = 0;
  for (auto _ : state) {
    x += 0.5;
    for (int i = 0; i < state.range(1); ++i) nodes[static_cast<size_t>(i)]->setX(std::fmod(x + i * 13, 1270));
    Context3DResource::instance()->resetStats();
    world.frame(state);
  }
  state.counters["draw calls"] = Context3DResource::instance()->stats().drawCalls;
}
#define NODES(gpu)                        \
  BENCHMARK_CAPTURE(Nodes, gpu, Gpu::gpu) \
      ->Args({10000, 0})                  \
      ->Args({10000, 1})                  \
      ->Args({2000, 2000})                \
      ->UseManualTime()                   \
      ->Unit(benchmark::kMillisecond)
NODES(None);
NODES(Software);

// A node comes or goes, so the list is built anew.
void NodesRebuilt(benchmark::State& state) {
  World world(Gpu::None);
  auto nodes = world.fill(10000, 6);
  for (auto _ : state) {
    nodes[5000]->setVisible(!nodes[5000]->isVisible());
    world.frame(state);
  }
}
BENCHMARK(NodesRebuilt)->UseManualTime()->Unit(benchmark::kMillisecond);

// 2,000 characters, 600 of them different, as in a long Chinese text; new ones on every page.
std::string page(int number) {
  std::u32string characters;
  for (int i = 0; i < 2000; ++i) {
    characters += i % 25 == 24 ? U'。' : static_cast<char32_t>(0x4E00 + (number * 600 + i * 37 % 600) % 20000);
  }
  std::string text;
  for (char32_t c : characters) {
    text += static_cast<char>(0xE0 | c >> 12);
    text += static_cast<char>(0x80 | (c >> 6 & 63));
    text += static_cast<char>(0x80 | (c & 63));
  }
  return text;
}

void PageLaidOut(benchmark::State& state) {
  Application app;
  Fonts::instance().chain("Heiti SC");
  int number = 0;
  for (auto _ : state) {
    DisplayText text(TextContent(page(number++), {"Heiti SC", 20, 0xFFFFFF}), 1000);
    benchmark::DoNotOptimize(text.lines().size());
  }
}
BENCHMARK(PageLaidOut)->Unit(benchmark::kMillisecond);

// The same with every glyph drawn, as it is first seen.
void PageSeen(benchmark::State& state) {
  World world;
  world.fill(1, 10);
  world.stage->runFrame();
  int number = 0;
  for (auto _ : state) {
    auto text = std::make_shared<DisplayText>(TextContent(page(number++), {"Heiti SC", 18, 0xFFFFFF}), 1270);
    world.stage->display().removeAll();
    world.stage->display().add(text);
    world.frame(state);
  }
}
BENCHMARK(PageSeen)->UseManualTime()->Unit(benchmark::kMillisecond);

// The half second of the tests, again and again, without its first frame, which tells its length.
Bytes threeMinutes() {
  const Bytes tone = readFile(KARVO_ROOT "/tests/fixtures/media/tone.mp3").value();
  const uint8_t head[] = {tone[0], tone[1]};
  const auto second = std::search(tone.begin() + 4, tone.end(), head, head + 2);
  Bytes mp3;
  for (int i = 0; i < 360; ++i) mp3.insert(mp3.end(), second, tone.end());
  return mp3;
}

// The longest frame while a sound of three minutes is decoded.
void FrameWhileDecoding(benchmark::State& state) {
  World world;
  world.app.create<Tasks>();
  auto& mixer = world.app.create<SoundMixer>(SoundMixer::Output::Clock);
  const Bytes mp3 = threeMinutes();
  for (int i = 0; i < 3; ++i) world.stage->runFrame();
  double decoding = 0, seconds = 0;
  for (auto _ : state) {
    const auto start = std::chrono::steady_clock::now();
    auto sound = mixer.decode(mp3);
    double longest = 0;
    while (!sound->isLoaded()) {
      const auto from = std::chrono::steady_clock::now();
      world.stage->runFrame();
      longest = std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - from).count());
    }
    decoding = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    state.SetIterationTime(longest);
    seconds = sound->length() / 1000;
  }
  state.counters["seconds of sound"] = seconds;
  state.counters["decoding ms"] = decoding;
}
BENCHMARK(FrameWhileDecoding)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
