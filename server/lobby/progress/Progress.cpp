/*
 * Pays rewards, measures achievements and closes seasons for the stored players of a lobby. A gift
 * passes through giveOne, which changes the player and returns the notice for the client; give
 * wraps it and adds the bonuses for levels and ranks that the gifts brought. endSeason ranks by
 * the season scores, pays through award, which calls give and queues the notices in player.prizes,
 * and clears the scores last. handOverPrizes empties that queue when the player can be told.
 */
#include "server/lobby/progress/Progress.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "net/packet/Lists.h"
#include "net/packet/Social.h"
#include "server/lobby/Player.h"
#include "server/lobby/clan/Clans.h"
#include "server/lobby/garage/Garage.h"

namespace karvo {

namespace {

// Total refers to cur_number, so each case writes the new balance straight into the notice. A type
// without a case gives nothing and leaves cur_number as it was made.
XMO_Resources_Change giveOne(Lobby& lobby, StoredPlayer& player, const Reward& reward) {
  XMO_Resources_Change change;
  change.type = reward.type;
  change.id = reward.id;
  change.number = static_cast<int32_t>(reward.number);
  auto& total = change.cur_number;
  switch (reward.type) {
    case REWARD_TYPE::DIAMOND:
      earn(player, {.money = reward.number});
      total = player.money;
      break;
    case REWARD_TYPE::FUND:
      earn(player, {.fund = reward.number});
      total = player.fund;
      break;
    case REWARD_TYPE::SCORE:
      // Season score and whole score grow together. The clan holds copies of both for each member,
      // which must grow by the same number or they drift apart from the player's.
      player.season_exploit += reward.number;
      total = player.exploit += reward.number;
      if (auto* army = lobby.world.army(player.army_id)) {
        for (auto& member : army->members) {
          if (member.role_id != player.role_id) continue;
          member.exploit_score += reward.number;
          member.season_score += reward.number;
        }
      }
      break;
    case REWARD_TYPE::EXP:
      total = player.killed += reward.number;
      break;
    case REWARD_TYPE::FUEL:
      // Fuel fills up to the maximum but never takes away what already lies above it: with a
      // maximum of 30, 28 + 5 gives 30, while 35 stays 35.
      setEnergy(lobby, player, std::max(player.energy, std::min(energyMax(player), player.energy + reward.number)));
      total = player.energy;
      break;
    case REWARD_TYPE::ENERGY_12:
      player.has_energy_12 = 1;
      total = energyMax(player);
      break;
    case REWARD_TYPE::PLAN: {
      auto& plans = player.tech_part_list;
      auto plan = std::find_if(plans.begin(), plans.end(), [&](const auto& p) { return p.tech_type == reward.id; });
      // The first plans for a technology make its entry, later ones add to it.
      if (plan == plans.end()) {
        plan = plans.emplace(plans.end());
        plan->tech_type = reward.id;
      }
      total = plan->cur_number += reward.number;
      break;
    }
    case REWARD_TYPE::TANK:
      // A tank the player already has is not added again, yet the notice is the same.
      if (!findTank(player, reward.id)) addTank(lobby, player, reward.id, 0);
      change.haul_off = 1;
      total = 1;
      break;
    case REWARD_TYPE::PATTERN:
    case REWARD_TYPE::DECAL: {
      // Paint goes to the tank in use, so a reward given after a change of tank lands on another
      // one. The number is in minutes and the notice in seconds: 4320 becomes 259200.
      auto& tank = usedTank(player);
      addPaint(lobby, reward.type == REWARD_TYPE::PATTERN ? tank.patterns : tank.decals, reward.id, reward.number);
      change.remnant_second = static_cast<int32_t>(reward.number * 60);
      total = 1;
      break;
    }
    case REWARD_TYPE::VIP:
      addVip(lobby, player, 1, reward.number);
      sendCountdowns(lobby, player);
      total = vipLeft(lobby, player);
      break;
    default:
      break;
  }
  return change;
}

// Works out the bonus for a single level or rank without giving it. The FUND part grows with the
// height reached: level 4 brings 600, rank 4 brings 1600.
std::vector<Reward> bonusOf(const Lobby& lobby, uint32_t kind, uint32_t reached) {
  const auto diamonds = [&](const char* key) { return static_cast<uint32_t>(lobby.content.number(key)); };
  if (kind == RANK_LEVEL_UP_TYPE::LEVEL) {
    return {{REWARD_TYPE::DIAMOND, diamonds("level_diamond_bonus")}, {REWARD_TYPE::FUND, 150 * reached}};
  }
  std::vector<Reward> bonus{{REWARD_TYPE::DIAMOND, diamonds("rank_diamond_bonus")}, {REWARD_TYPE::FUND, 400 * reached}};
  // From the rank that opens the laboratory on, plans for one technology after the other.
  const auto& techs = lobby.content.table("tech");
  if (reached >= lobby.content.number("min_tech_rank") && !techs.empty()) {
    // The remainder walks through the table and starts over at its end: with 10 technologies, rank
    // 12 takes the row at index 2. The check for an empty table above also keeps this from
    // dividing by zero.
    bonus.push_back({REWARD_TYPE::PLAN, 5, techs[reached % techs.size()].whole("id")});
  }
  return bonus;
}

// Reads the count for a deed from the lasting numbers. statistics[0] is used because endSeason
// empties statistics[1].
uint32_t progressOf(const Lobby& lobby, const StoredPlayer& player, Deed deed) {
  const auto& all = player.statistics[0];
  const auto count = [&](auto ofTank) {
    uint32_t sum = 0;
    for (const auto& tank : player.tanks) sum += ofTank(tank);
    return sum;
  };
  switch (deed) {
    case Deed::Kills:
      return all.total_killed;
    case Deed::Battles:
      return all.total_war_count;
    case Deed::Victories:
      return all.victories;
    case Deed::Streak:
      return all.best_streak;
    case Deed::Assists:
      return all.help_killed;
    case Deed::OneShotKills:
      return all.one_shot_killed;
    case Deed::Kilometres:
      return all.run_distance / 1000;
    case Deed::Tanks:
      return count([](const auto& tank) { return tank.haul_off; });
    case Deed::Upgrades:
      return count([](const auto& tank) {
        uint32_t steps = 0;
        // Level 1 counts as no step, so levels 3, 1 and 2 make three steps. A stored level must be
        // at least 1, or the unsigned sum would wrap.
        for (const auto& upgrade : tank.upgrades) steps += upgrade.upgrade_level - 1;
        return steps;
      });
    case Deed::Patterns:
      // The first pattern is not counted, so a tank's list must hold at least one.
      return count([](const auto& tank) { return static_cast<uint32_t>(tank.patterns.size() - 1); });
    case Deed::Rank:
      return rankOf(lobby, player);
    case Deed::BestSeason:
      return player.best_season;
    case Deed::SignIns:
      return player.sign_total;
    case Deed::Challenges:
      return player.mission_total;
  }
  // Reached when the table holds a number that is no Deed, since achievementProgress casts without
  // a check.
  return 0;
}

}  // namespace

Gains give(Lobby& lobby, StoredPlayer& player, std::span<const Reward> rewards) {
  Gains gains;
  // Both heights must be read before the rewards are paid; otherwise climb would see no difference
  // and give no bonus.
  const uint32_t oldLevel = levelOf(lobby, player);
  const uint32_t oldRank = rankOf(lobby, player);
  for (const auto& reward : rewards) gains.resources_change_list.push_back(giveOne(lobby, player, reward));

  // Gives a bonus for each step passed, not just the last: from level 4 to 6 it pays for 5 and for
  // 6. Bonuses go through giveOne and not through give, so they start no climb of their own.
  const auto climb = [&](uint32_t kind, uint32_t from, uint32_t to) {
    for (uint32_t reached = from + 1; reached <= to; ++reached) {
      auto& step = gains.level_up_bonus_list.emplace_back();
      step.level_up_type = kind;
      step.bonus_level = reached;
      for (const auto& reward : bonusOf(lobby, kind, reached)) {
        step.resources_change_list.push_back(giveOne(lobby, player, reward));
      }
    }
  };
  climb(RANK_LEVEL_UP_TYPE::LEVEL, oldLevel, levelOf(lobby, player));
  climb(RANK_LEVEL_UP_TYPE::RANK, oldRank, rankOf(lobby, player));
  return gains;
}

uint32_t achievementProgress(const Lobby& lobby, const StoredPlayer& player, const DataRow& row) {
  return progressOf(lobby, player, static_cast<Deed>(row.whole("type")));
}

namespace {
bool isReached(const Lobby& lobby, const StoredPlayer& player, const DataRow& row) {
  const uint32_t progress = achievementProgress(lobby, player, row);
  const uint32_t target = row.whole("target_value");
  const auto kind = lobby.content.table("new_achievement_type").find("type", row["type"]);
  // For an antitone kind a lower number is better, and 0 means there is none yet. With a target of
  // 10, place 3 reaches it, while 12 and 0 do not.
  return kind["antitone_tag"].truth() ? progress != 0 && progress <= target : progress >= target;
}
}  // namespace

void watchAchievements(Lobby& lobby, StoredPlayer& player) {
  for (const auto& row : lobby.content.table("new_achievement")) {
    const uint32_t id = row.whole("id");
    const auto& known = player.achievements;
    // An entry in player.achievements marks the achievement as announced, whether or not its
    // reward was taken. So it is told once, and stays reached even if the progress later falls
    // short.
    if (std::any_of(known.begin(), known.end(), [&](const auto& a) { return a.achievement_id == id; })) continue;
    if (!isReached(lobby, player, row)) continue;
    player.achievements.push_back({.achievement_id = id, .state = ACHIEVEMENT_STATE::CAN_GET});
    XMO_Achievement_Finish finish;
    finish.achievement_id = id;
    lobby.send(player, finish);
  }
}

// Counts those ahead and adds one, which walks through all players on each call. On equal scores
// the lower role_id is ahead, so no two players share a place.
uint32_t positionOf(const Lobby& lobby, const StoredPlayer& player, bool isSeason) {
  const auto score = [&](const StoredPlayer& p) { return isSeason ? p.season_exploit : p.exploit; };
  return 1 + static_cast<uint32_t>(
                 std::count_if(lobby.world.players.begin(), lobby.world.players.end(), [&](const auto& other) {
                   return score(other) > score(player) ||
                          (score(other) == score(player) && other.role_id < player.role_id);
                 }));
}

void tellLeague(Lobby& lobby, StoredPlayer& player) {
  const auto league = leagueOf(rankOf(lobby, player));
  XMO_Group_Notice news;
  news.main_group = league.main_group;
  news.secondary_group = league.secondary_group;
  lobby.send(player, news);
}

void handOverPrizes(Lobby& lobby, StoredPlayer& player) {
  if (player.prizes.empty()) return;
  XMO_Server_Bonus_200 bonus;
  // The queue is emptied as it is taken, so a second call sends nothing.
  bonus.resources_change_list = std::exchange(player.prizes, {});
  // More may have come since.
  for (auto& gain : bonus.resources_change_list) {
    if (gain.type == REWARD_TYPE::DIAMOND) gain.cur_number = player.money;
    if (gain.type == REWARD_TYPE::FUND) gain.cur_number = player.fund;
  }
  lobby.send(player, bonus);
}

// What the place won, and where there are cups, one for the best three.
static void award(Lobby& lobby, StoredPlayer& player, std::span<const SeasonPrize> prizes, uint32_t place,
                  int cupType) {
  // The first band that holds the place wins; a place behind the last band gets neither prize nor
  // cup.
  const auto prize =
      std::find_if(prizes.begin(), prizes.end(), [place](const auto& p) { return place >= p.from && place <= p.to; });
  if (prize == prizes.end()) return;
  // The prize is paid here and now, also to players who are away. What goes into player.prizes is
  // only the notice, so handing it over must not pay again.
  const auto gains = give(lobby, player, std::span(&prize->reward, 1)).resources_change_list;
  if (player.is_robot) return;
  player.prizes.insert(player.prizes.end(), gains.begin(), gains.end());
  // The cup is an entry in the notice and does not pass through give; the lasting flags are set in
  // endSeason.
  if (place <= seasonCups && cupType != 0) {
    auto& cup = player.prizes.emplace_back();
    cup.type = cupType;
    cup.number = 1;
  }
  if (lobby.isOnline(player.role_id)) handOverPrizes(lobby, player);
}

void endSeason(Lobby& lobby) {
  auto& world = lobby.world;
  if (lobby.now() < world.season_until) return;
  // A season_until of 0 means that no season was ever set up. One is then begun that is already a
  // third over, and no prizes are paid.
  const bool isFirst = world.season_until == 0;
  if (isFirst) {
    // It has run for a while, so that its lists are full.
    world.season_from = lobby.now() - seasonSeconds / 3;
  } else {
    // Must come before places are worked out, so that what robots earn here counts for the season
    // that ends.
    letRobotsEarn(lobby);
    // One follows the other, also while nobody was here.
    world.season_from = lobby.now() - (lobby.now() - world.season_until) % seasonSeconds;
  }
  // Seasons missed entirely are skipped and pay nothing: if the last one ended on day 100 and it
  // is day 131, the remainder is 3 days, and the new season runs from day 128 to 142.
  world.season_until = world.season_from + seasonSeconds;
  world.hasChanged = true;
  if (isFirst) return;

  // All places are fixed before anything is paid, so no payment can shift those that follow.
  // Players without a season score get no place.
  std::vector<std::pair<uint32_t, uint32_t>> places;  // and roles
  for (const auto& player : world.players) {
    if (player.season_exploit > 0) places.emplace_back(positionOf(lobby, player, true), player.role_id);
  }
  // Cleared for everybody first, because last season's holders may have no place this time and the
  // loop below would pass them by.
  for (auto& player : world.players) player.has_person_cup = 0;
  for (const auto& [place, role] : places) {
    auto& player = *world.player(role);
    // Here 0 stands for no place yet, so it must not count as better than a real one.
    if (player.best_season == 0 || place < player.best_season) player.best_season = place;
    player.has_person_cup = place <= seasonCups;
    award(lobby, player, seasonPrizes, place, REWARD_TYPE::PERSON_CUP);
  }
  const auto awardClan = [&](const StoredArmy& army, uint32_t place, int cupType) {
    for (const auto& member : army.members) {
      // Each member's role must belong to a stored player, as the result is used without a check.
      award(lobby, *world.player(member.role_id), clanPrizes, place, cupType);
    }
  };
  uint32_t place = 0;
  for (const auto* ranked : rankedArmies(lobby, true)) {
    const bool hasFought = scoreOf(*ranked, true) > 0;
    // The place advances only for clans that have scored, since the right side is not evaluated
    // for others. Writing the flag for each ranked clan also takes the cup from those that had it.
    world.army(ranked->army_id)->has_legion_cup = hasFought && ++place <= seasonCups;
    if (hasFought) awardClan(*ranked, place, REWARD_TYPE::LEGION_CUP);
  }
  // A second round of clanPrizes, now within each league group and by lvl_cup. A clan may win in
  // both rounds; cup type 0 keeps this one from adding cups.
  for (uint32_t group = clanLeague::Highest; group <= clanLeague::Lowest; ++group) {
    place = 0;
    for (const auto* ranked : clanLeague::clansOf(lobby, group)) {
      if (ranked->lvl_cup > 0) awardClan(*ranked, ++place, 0);
    }
  }
  // Stands after the groups were read for prizes and before the season scores are cleared.
  clanLeague::endSeason(lobby);
  // Clearing comes last, because everything above still reads these scores. The members' copies in
  // the clans have to be cleared with them.
  for (auto& player : world.players) {
    player.season_exploit = 0;
    player.statistics[1] = {};
    if (lobby.isOnline(player.role_id)) tellLeague(lobby, player);
  }
  for (auto& army : world.armies) {
    for (auto& member : army.members) member.season_score = 0;
  }
}

}  // namespace karvo
