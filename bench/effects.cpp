// What effects cost at 1280 × 720, in a battle of sixteen tanks at its worst second. content/build must have made the
// game's content.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <ctime>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/particles/ParticleCensus.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/particles/cpu/ParticleEmitter.h"
#include "engine/particles/cpu/ParticleGeometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "entry/scenes/Battlefield.h"
#include "media/Stage.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"

namespace karvo {
namespace {

// The step of the simulation in seconds. The clock goes on by 33 ms beside it, which is nearly the
// same.
constexpr double kSeconds = 1.0 / 30;

// A battlefield on a stage without a visible window, ready to be drawn when the constructor
// returns. pass() moves the battle on and draw() makes a picture of it, so the two can be called
// separately.
struct Drawn {
  Application application;
  FakeClock& clock = static_cast<FakeClock&>(application.own<Clock>(std::make_unique<FakeClock>()));
  std::shared_ptr<Scene> scene;
  Viewport* viewport;
  std::unique_ptr<Battlefield> field;

  explicit Drawn(const std::string& map) {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    application.create<Files>(KARVO_ROOT, folder, folder);
    application.create<Device>();
    application.own<Random>(std::make_unique<Random>(1));
    application.create<Tasks>();
    application.create<Timers>();
    StageOptions options;
    options.width = 1280;
    options.height = 720;
    options.isHeadless = true;
    GraphicsController::instance()->setStage(application.create<Stage>(options));
    viewport = GraphicsController::instance()->viewport();
    scene = std::make_shared<Scene>();
    field = std::make_unique<Battlefield>(scene, map, 16);
    // update() returns false until the field is ready. A step of 0 keeps the battle from advancing
    // while tasks, timers and the clock are driven by hand to bring the loading to its end.
    while (!field->update(0)) {
      clock.advance(33);
      Tasks::instance()->finish();
      Tasks::instance()->deliver();
      Timers::instance()->run();
      Graveyard::empty();
    }
  }
  // What uses the stage goes first: the field, the scene, whatever they left in the Graveyard,
  // then the controller that was given the stage, and the stage last.
  ~Drawn() {
    field = nullptr;
    scene = nullptr;
    Graveyard::empty();
    application.drop<GraphicsController>();
    application.drop<Stage>();
  }
  void draw() {
    scene->render(*viewport);
    // Waits until the GL commands are carried out. Without it the clock could be read while pixels
    // are still being drawn.
    glFinish();
  }
  void pass() {
    clock.advance(33);
    field->update(kSeconds);
  }
};

// Milliseconds of the wall's clock, of this thread's work, and of that of all threads, which draw the pixels.
struct Moment {
  double wall, thread, all;

  static Moment now() {
    const auto read = [](clockid_t clock) {
      timespec time{};
      clock_gettime(clock, &time);
      // In milliseconds: 2 s and 500,000,000 ns give 2,500.
      return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    };
    return {read(CLOCK_MONOTONIC), read(CLOCK_THREAD_CPUTIME_ID), read(CLOCK_PROCESS_CPUTIME_ID)};
  }
};

// Takes a copy, because nth_element reorders it. The list must not be empty. With an even count it
// gives the upper of the two middle values, so 4, 1, 3, 2 give 3.
double median(std::vector<double> values) {
  std::nth_element(values.begin(), values.begin() + values.size() / 2, values.end());
  return values[values.size() / 2];
}

// Each frame is drawn with its effects and then without, so that whatever else the machine does hits both.
void Battle(benchmark::State& state, const char* map) {
  Drawn world(map);
  world.field->playHeavySecond();
  // 150 steps of a thirtieth of a second let five seconds of the battle go by before anything is
  // measured.
  for (int i = 0; i < 150; ++i) {
    world.pass();
    world.draw();
  }
  ParticleCensus most;
  std::vector<double> plain, wall, thread, all;
  for (auto _ : state) {
    const auto begin = Moment::now();
    world.pass();
    world.draw();
    const auto middle = Moment::now();
    // Counted between two readings of the clocks, so the count costs no measured time, and before
    // the effects are hidden. Each maximum is kept by itself and may come from a different frame.
    const auto now = countParticles(*world.field->world(), *world.field->camera());
    most = {std::max(most.emitters, now.emitters), std::max(most.particles, now.particles),
            std::max(most.screens, now.screens)};
    // Remembers just the effects that are visible now. Those already hidden stay hidden when the
    // others are shown again.
    std::vector<std::shared_ptr<ParticleEffect>> shown;
    for (auto& effect : world.field->world()->getDescendantsByType<ParticleEffect>()) {
      if (effect->visible()) shown.push_back(effect);
    }
    for (const auto& effect : shown) effect->setVisible(false);
    const auto again = Moment::now();
    // The same moment of the battle once more, as there is no pass() before it. The difference
    // between the two measurements therefore holds the whole of pass() as well as the drawing of
    // the effects.
    world.draw();
    const auto end = Moment::now();
    for (const auto& effect : shown) effect->setVisible(true);

    // Manual time is given in seconds. It covers pass() and the picture with effects, and leaves
    // out the second picture.
    state.SetIterationTime((middle.wall - begin.wall) / 1e3);
    plain.push_back(end.wall - again.wall);
    // If the first part takes 20 ms and the picture without effects 12, this stores 8. The plain
    // time must be pushed first, since back() reads it.
    wall.push_back(middle.wall - begin.wall - plain.back());
    thread.push_back(middle.thread - begin.thread - (end.thread - again.thread));
    all.push_back(middle.all - begin.all - (end.all - again.all));
  }
  // Medians, so that a few frames disturbed by other work on the machine hardly change the result.
  state.counters["without_ms"] = median(plain);
  state.counters["effects_ms"] = median(wall);
  state.counters["of_the_thread_ms"] = median(thread);
  state.counters["of_all_threads_ms"] = median(all);
  state.counters["draws"] = static_cast<double>(most.emitters);
  state.counters["particles"] = static_cast<double>(most.particles);
  state.counters["screens"] = most.screens;
}
BENCHMARK_CAPTURE(Battle, sandstone, "sandstone")->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK_CAPTURE(Battle, frostport, "frostport")->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK_CAPTURE(Battle, ironworks, "ironworks")->Unit(benchmark::kMillisecond)->UseManualTime();

// Ten emitters at their limit: smoke that turns, grows, fades and is slowed down.
void MoveTenThousandParticles(benchmark::State& state) {
  Application application;
  auto record = std::make_shared<EmitterRecord>();
  record->loop = true;
  record->emission = 100;
  record->velocity = 5;
  auto& look = record->particles;
  look.liftTime = 60;
  look.liftTimeRandom = 30;
  look.red = look.green = look.blue = ParticleCurve({{0, 90}, {60, 160}}, 90);
  look.alpha = ParticleCurve({{0, 0}, {6, 200}, {60, 1}}, 0);
  look.baseSizeX = look.baseSizeY = 2;
  look.sizeX = look.sizeY = ParticleCurve({{0, 0.5}, {60, 1.8}}, 0.5);
  look.rotationZ = ParticleCurve({{0, 0}, {60, 1}}, 0);
  look.baseRotationZ = 6;
  look.baseRotationRandomZ = 100;
  auto& drag = look.affectors.emplace_back();
  drag.type = ParticleAffectorType::ACCELERATOR;
  drag.strength = 0.94f;

  // Ten copies of one emitter, made once the record is filled in. Geometry is generated afterwards
  // for each copy.
  std::vector<cpuparticle::ParticleEmitter> emitters(10, cpuparticle::ParticleEmitter(record));
  for (auto& emitter : emitters) emitter.generateGeometry();
  Mesh mesh;
  double time = 0;
  size_t alive = 0;
  const auto step = [&] {
    // The emitters are given the time since the start, not the length of the step, so it has to
    // keep growing from the warm-up into the timed loop.
    time += kSeconds;
    for (auto& emitter : emitters) emitter.update(time, mesh);
  };
  // Three seconds of warm-up, so that the timing does not begin with emitters that are still
  // empty.
  for (int i = 0; i < 90; ++i) step();
  for (auto _ : state) step();
  for (const auto& emitter : emitters) {
    // The list can also hold dead particles, so its size is not the count. Each living one adds 1,
    // as they stand after the last step.
    for (const auto& particle : emitter.particles()) alive += !particle.isDead;
  }
  state.counters["particles"] = static_cast<double>(alive);
}
BENCHMARK(MoveTenThousandParticles)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
