#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "tests/world/BattleLine.h"

namespace karvo {
namespace {

struct LineCase {
  const char* name;
  Line line;
  int lag;        // of the others' replay, in frames, at most
  int late;       // commands a minute that miss their frames
  int isStalled;  // for a moment
};

void PrintTo(const LineCase& one, std::ostream* out) { *out << one.name; }

struct SlowLines : testing::TestWithParam<LineCase> {};

TEST_P(SlowLines, TheTankObeysAndItsShotsCount) {
  const auto& expected = GetParam();
  constexpr int battles = 6;
  int shots = 0, lost = 0, corrections = 0, apart = 0;
  std::vector<double> errors;
  // Any battles will do: what chance decides in one is judged over all of them.
  for (uint32_t seed = 1; seed <= battles; ++seed) {
    BattleLine run(expected.line, {.totalFrames = 2700, .seed = seed});
    run.open();
    // It drives in bends from the first tick, and shoots whenever it can.
    run.onTick = [&](int tick) {
      const bool isOn = tick < 860;
      run.key('W', isOn);
      run.key('A', isOn && tick % 60 < 25);
      run.key('D', isOn && tick % 60 >= 40);
      run.key(Key::Space, isOn && tick % 2 == 0);
    };
    run.play(60);
    const auto& seen = run.world->figures;
    const FighterResult result = run.battle.results().front();
    shots += seen.shots;
    lost += seen.shots - result.shots;
    EXPECT_GT(result.distance, 100);
    // The others never stand still for a moment, nor hurry.
    EXPECT_LE(run.ticks - 1 - run.advances[1], 25 * expected.isStalled);
    EXPECT_LE(seen.lag, expected.lag);
    EXPECT_LE(run.lateCommands, expected.late);
    corrections += seen.corrections;
    // Only each sixth state travels.
    EXPECT_LE(seen.snaps, run.relayedStates / 6 * 0.03);
    errors.insert(errors.end(), run.errors.begin(), run.errors.end());
    const bool isAlive = run.player().isAlive() && run.serverTank().isAlive;
    apart += isAlive && glm::distance(run.player().position(), run.serverTank().physical.position()) > 0.3;
  }
  std::ranges::sort(errors);
  EXPECT_LT(errors[errors.size() * 95 / 100], 0.2) << "the others are seen where they are not";
  EXPECT_LE(corrections, 3 * battles);
  EXPECT_LE(apart, 1) << "the player's tank is not where it seems to be";
  // Whoever is dead already, but does not know it, shoots in vain.
  EXPECT_GT(shots, 18 * battles);
  EXPECT_LE(lost, 2 * battles) << "of " << shots;
}

INSTANTIATE_TEST_SUITE_P(, SlowLines,
                         testing::Values(LineCase{"0", {}, 6, 10, 0}, LineCase{"60", {60}, 8, 10, 0},
                                         LineCase{"130", {130}, 10, 10, 0}, LineCase{"200", {200}, 13, 10, 0},
                                         LineCase{"350", {350}, 18, 10, 0},
                                         LineCase{"60 to 120 and a stall", {60, 60, 30000, 700}, 22, 25, 1},
                                         LineCase{"130, byte by byte", {130, 0, 0, 0, true}, 10, 10, 0}));

}  // namespace
}  // namespace karvo
