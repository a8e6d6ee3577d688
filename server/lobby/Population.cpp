#include "base/ConstTypes.h"
#include "server/lobby/Clans.h"
#include "server/lobby/Player.h"
#include "system/Random.h"

namespace karvo {

namespace {

constexpr const char* names[] = {
    "Brannok",   "Salka",     "Dorrin",    "Mirelle", "Ostrav",  "Kettle",    "Vashka",    "Tomkin",
    "Ironpeg",   "Halvard",   "Quillon",   "Serrano", "Bexley",  "Nadiri",    "Corvane",   "Pashko",
    "Wrenfield", "Gorlan",    "Amberley",  "Tarquin", "Rostova", "Duskrow",   "Felmar",    "Juniper7",
    "Kazimir",   "Lundqvist", "Mortarman", "Noctis",  "Oakhelm", "Petrograd", "Rivetta",   "Stonejaw",
    "Thessaly",  "Umbrix",    "Valdemar",  "Wickham", "Xandria", "Yarrow",    "Zephyrine", "Aldous",
    "Brisk",     "Cinder",    "Drumlin",   "Evander", "Fennick", "Gascoigne", "Hollowell", "Ilsabet",
};
constexpr const char* countries[] = {"DE", "FR", "BR", "JP", "KR", "PL", "SE",
                                     "IT", "ES", "TR", "CA", "MX", "FI", "CN"};

struct Clan {
  const char* name;
  uint32_t icon;
  const char* notice;
};
constexpr Clan clans[] = {
    {"Iron Tide", 17, "We roll at dusk. Bring fuel and friends."},
    {"Night Oaks", 18, "New crews are welcome. Ask for help, you will get it."},
    {"Red Anvil", 16, "Practice every evening on Ironworks."},
    {"Snow Foxes", 22, "Frostport is ours. Come and hold it with us."},
    {"Dust Devils", 21, "First one to the market square buys the tea."},
};

}  // namespace

void populate(Lobby& lobby) {
  auto* chance = Random::instance();
  const auto below = [&](uint32_t count) {
    return chance ? static_cast<uint32_t>(chance->below(int(count))) : count / 2;
  };
  const auto& content = lobby.content;
  uint32_t place = 0;
  for (const char* name : names) {
    auto& player = lobby.world.addPlayer();
    player.is_robot = 1;
    player.nickname = name;
    player.nationality = countries[below(std::size(countries))];
    player.created_at = lobby.now() - (20 + below(300)) * ARY_TYPE::DAYS_TO_SECONDS;
    // From veterans to beginners, each a little worse than the one before.
    const double skill = 1 - static_cast<double>(place++) / std::size(names);
    player.exploit = static_cast<uint32_t>(22'000 * skill * skill) + below(200);
    player.season_exploit = player.exploit / 12 + below(60);
    player.killed = static_cast<uint32_t>(3500 * skill * skill) + below(12);
    auto& all = player.statistics[0];
    all.total_killed = player.killed;
    all.total_dead = static_cast<uint32_t>(player.killed * (1.4 - skill * 0.6));
    all.total_war_count = 1 + player.killed / 6;
    all.victories = all.total_war_count / 3;
    all.score_count = player.killed * 4;
    all.fire_count = player.killed * 7;
    uint32_t best = 0;
    for (const auto& row : content.economy.tanks) {
      const bool isFit = !row["is_super_tank"].truth() && row["level_required"].number() <= levelOf(lobby, player) &&
                         row["rank_required"].number() <= rankOf(lobby, player);
      if (isFit) best = row.whole("model_id");
    }
    auto& tank = addTank(lobby, player, best, 0);
    for (auto& upgrade : tank.upgrades) {
      upgrade.upgrade_level = 1 + below(content.economy.levelCount(upgrade.upgrade_type_id, best));
    }
  }
  constexpr uint32_t perClan = 8;
  uint32_t next = 0;
  for (const auto& [name, icon, notice] : clans) {
    auto& army = lobby.world.addArmy();
    army.army_name = name;
    army.army_icon = icon;
    army.army_mode = clan::Public;
    army.army_notice = notice;
    army.created_at = lobby.now() - 200 * ARY_TYPE::DAYS_TO_SECONDS;
    for (uint32_t i = 0; i < perClan; ++i) {
      // Every clan has good and weak players.
      auto& player = lobby.world.players[next + i * std::size(clans)];
      addMember(lobby, army, player, i == 0 ? clan::Founder : i == 1 ? clan::Manager : clan::Member);
      army.members.back().exploit_score = player.exploit;
      army.members.back().season_score = player.season_exploit;
    }
    army.founder_name = lobby.world.player(army.members.front().role_id)->nickname;
    ++next;
  }
}

}  // namespace karvo
