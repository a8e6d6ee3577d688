#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "base/ConstTypes.h"
#include "server/lobby/Lobby.h"

// Rewards, levels and ranks, achievements, the season.
namespace karvo {

// Of a REWARD_TYPE; patterns and decals last so many minutes, VIP time so many hours.
struct Reward {
  uint32_t type = 0;
  uint32_t number = 0;
  uint32_t id = 0;
};

// What a player was given, as clients want to hear of it.
struct Gains {
  std::vector<XMO_Resources_Change> resources_change_list;
  std::vector<XMO_Level_Up_Bonus_200> level_up_bonus_list;
};
// New levels and ranks bring their own bonuses.
Gains give(Lobby& lobby, StoredPlayer& player, std::span<const Reward> rewards);
// Gives one reward and tells in the answer what it brought.
template <class Answer>
void give(Lobby& lobby, StoredPlayer& player, const Reward& reward, Answer& answer) {
  auto gains = give(lobby, player, std::span(&reward, 1));
  answer.resources_change_list = std::move(gains.resources_change_list);
  answer.level_up_bonus_list = std::move(gains.level_up_bonus_list);
}

// What achievements and missions count, by the numbers of the table new_achievement_type.
enum class Deed : uint32_t {
  Kills = 1,
  Battles,
  Victories,
  Streak,
  Assists,
  OneShotKills,
  Kilometres,
  Tanks,
  Upgrades,
  Patterns,
  Rank,
  BestSeason,
  SignIns,
  Challenges,  // days on which all were met
};

// How far the player is with a row of the achievements.
uint32_t achievementProgress(const Lobby& lobby, const StoredPlayer& player, const DataRow& row);
// Tells the client of each achievement that has just been reached.
void watchAchievements(Lobby& lobby, StoredPlayer& player);

// The missions of the day, made anew on the first look at a day.
void refreshMissions(const Lobby& lobby, StoredPlayer& player);
void countMission(const Lobby& lobby, StoredPlayer& player, Deed deed, uint32_t number);
void sendMissions(Lobby& lobby, StoredPlayer& player);

// The league that a rank belongs to, of which 1 is the highest and 5 the lowest, and its division, of which I is the
// best.
struct League {
  uint32_t main_group = 1;
  uint32_t secondary_group = 1;
};
constexpr League leagueOf(uint32_t rank) { return {5 - std::min((rank - 1) / 4, 4u), 4 - (rank - 1) % 4}; }
// What the league adds to the pay of each battle.
constexpr uint32_t leaguePay(const League& league) { return 10 * (6 - league.main_group); }

// What the best of a season win, by their places.
struct SeasonPrize {
  uint32_t from = 0;
  uint32_t to = 0;
  Reward reward;
};
extern const std::span<const SeasonPrize> seasonPrizes;
extern const std::span<const SeasonPrize> clanPrizes;  // for each member
// Who leads, for the main screen.
void sendBoards(Lobby& lobby, StoredPlayer& player);
// Tells the player which league a new season is fought in.
void tellLeague(Lobby& lobby, StoredPlayer& player);
// What a season brought the player, who may have been away when it ended.
void handOverPrizes(Lobby& lobby, StoredPlayer& player);
// So many players and clans keep a cup until the next season ends.
inline constexpr uint32_t seasonCups = 3;
inline constexpr uint32_t seasonSeconds = 14 * ARY_TYPE::DAYS_TO_SECONDS;
// Everybody's season scores and positions start anew when the season is over.
void endSeason(Lobby& lobby);

// A player's place among all, from 1; by the season's score or by the whole one.
uint32_t positionOf(const Lobby& lobby, const StoredPlayer& player, bool isSeason);

}  // namespace karvo
