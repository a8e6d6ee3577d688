/*
 * Fills a battle with robots and ticks it without waiting for real time, while a report looks at
 * the tanks after each tick. When the battle is over, the report prints its figures and, if a file
 * is named, draws the tracks. The exit code is 1 when the field does not load or the plot fails,
 * else 0.
 */
#include "server/battle/FastBattle.h"

#include <chrono>

#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"
#include "server/battle/Report.h"

namespace karvo {

int playFastBattle(const FastBattleOptions& options) {
  const bool isFile = options.map.ends_with(".svg");
  const std::string name = options.map + "/" + options.map + ".svg";
  const auto field =
      Battleground::load(isFile ? std::filesystem::path(options.map) : options.assets / "assets/model/scene" / name);
  if (!field) return 1;

  const auto start = std::chrono::steady_clock::now();
  BattleSetup setup;
  setup.type = options.type;
  setup.seed = options.seed;
  setup.totalFrames = options.seconds * Configuration::FRAMES_PER_SECOND;
  if (options.type == BATTLE_TYPE::DEATH_MATCH_TYPE) setup.deathMatchTarget = deathMatchKills;
  Battle battle(setup, field, nullptr);
  Report report(battle);
  for (int i = 0; i < options.robots; ++i) {
    Fighter fighter;
    fighter.nickname = "robot " + std::to_string(i + 1);
    if (BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(options.type)))
      fighter.team = static_cast<uint32_t>(1 + i % 2);
    // Five robots get the skills 0, 1, 2, 0, 1 and, in a team battle, the teams 1, 2, 1, 2, 1.
    battle.addRobot(fighter, static_cast<RobotSkill>(i % 3));
  }
  while (!battle.isOver()) {
    battle.tick();
    report.watch();
  }
  report.print(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  return options.plot.empty() || report.plot(options.plot) ? 0 : 1;
}

}  // namespace karvo
