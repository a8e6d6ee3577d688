/*
 * Settles a finished battle between two clans and, at the end of a season, moves clans between
 * leagues. A settled battle leaves the lobby's list, gives both clans cups and writes a result
 * into the history of each. The cups order the clans within a league, and from that order come the
 * places and the ranges of places that rise or fall. endSeason() sets the cups back to zero once
 * it has read them.
 */
#include "server/lobby/clan/Arena.h"

#include <algorithm>

#include "net/ServerLog.h"
#include "server/lobby/clan/ClanNews.h"
#include "server/lobby/clan/Clans.h"
#include "system/Clock.h"

namespace karvo {

namespace {

constexpr size_t mostResults = 50;
constexpr uint32_t movers = 2;  // at either end of a league

// Winner 0 is a draw; otherwise winner counts the sides from 1 while side counts from 0. With
// winner 2, side 1 wins and side 0 loses.
ArenaNews outcomeFor(size_t side, int winner) {
  return winner == 0                            ? MSG_TYPE_ELAMT_Equal
         : winner == static_cast<int>(side) + 1 ? MSG_TYPE_ELAMT_Win
                                                : MSG_TYPE_ELAMT_Lose;
}

// Writes the battle as one side saw it, so it runs once for each side. Both clans must still
// exist, which endClanBattle() checks first.
void keepResult(Lobby& lobby, const ClanBattle& battle, size_t side, int winner) {
  auto& army = *lobby.world.army(battle.sides[side].army_id);
  const auto& other = *lobby.world.army(battle.sides[1 - side].army_id);
  XMO_Legion_Arena_Result_Message result;
  copyMembers(army, result);
  result.members.clear();
  result.msg_id = static_cast<int32_t>(lobby.world.newID());
  result.msg_type = outcomeFor(side, winner);
  result.send_time = utcDateText(wallClockMilliseconds());
  result.match_army_id = other.army_id;
  result.match_army_name = other.army_name;
  result.match_army_icon = other.army_icon;
  result.match_lvl_cup = other.lvl_cup;
  result.battle_type = battle.type;
  for (const uint32_t role : battle.sides[side].roles) {
    result.members.push_back({lobby.world.player(role)->nickname});
  }
  for (const uint32_t role : battle.sides[1 - side].roles) {
    result.match_members.push_back({lobby.world.player(role)->nickname});
  }
  auto& history = army.result_messages;
  if (history.size() >= mostResults) history.erase(history.begin());
  copyMembers(result, history.emplace_back());
  tellMembers(lobby, army, result);
}

}  // namespace

void endClanBattle(Lobby& lobby, uint32_t id, int winner) {
  // The battle is taken out of the map first, so a second call with the same id finds nothing and
  // gives no cups twice.
  const auto running = lobby.clanBattles.extract(id);
  if (running.empty()) return;
  const auto& battle = running.mapped();
  endTeamNews(lobby, battle.news, outcomeFor(0, winner));
  // A clan may have broken up meanwhile.
  for (const auto& side : battle.sides) {
    if (!lobby.world.army(side.army_id)) return;
  }
  for (size_t side = 0; side < std::size(battle.sides); ++side) {
    auto& army = *lobby.world.army(battle.sides[side].army_id);
    const uint32_t cups = clanLeague::cupsFor(winner == static_cast<int>(side) + 1);
    if (army.group_type == 0) army.group_type = clanLeague::Lowest;
    army.lvl_cup += cups;
    // Players get theirs with their pay.
    for (const uint32_t role : battle.sides[side].roles) {
      auto* member = lobby.world.player(role)->is_robot ? memberOf(army, role) : nullptr;
      if (member) member->lvl_cup += cups;
    }
  }
  // This needs a loop of its own, because each result also shows the other clan's cups, which must
  // already include this battle.
  for (size_t side = 0; side < std::size(battle.sides); ++side) keepResult(lobby, battle, side, winner);
  lobby.world.hasChanged = true;
}

std::vector<const StoredArmy*> clanLeague::clansOf(const Lobby& lobby, uint32_t group) {
  std::vector<const StoredArmy*> clans;
  for (const auto& army : lobby.world.armies) {
    if (army.group_type == group) clans.push_back(&army);
  }
  std::stable_sort(clans.begin(), clans.end(), [](const auto* a, const auto* b) { return a->lvl_cup > b->lvl_cup; });
  return clans;
}

uint32_t clanLeague::placeOf(const Lobby& lobby, const StoredArmy& army) {
  if (army.group_type == 0) return 0;
  const auto clans = clansOf(lobby, army.group_type);
  // The search compares addresses, so army must be the object stored in the world and not a copy.
  return static_cast<uint32_t>(std::find(clans.begin(), clans.end(), &army) - clans.begin()) + 1;
}

clanLeague::Moves clanLeague::movesOf(const Lobby& lobby, uint32_t group) {
  const auto count = static_cast<uint32_t>(clansOf(lobby, group).size());
  Moves moves;
  if (group > Highest && count > 0) {
    moves.riseFrom = 1;
    moves.riseTo = std::min(movers, count);
  }
  // Nobody rises and falls at once.
  if (group < Lowest && count >= 2 * movers) {
    moves.fallFrom = count - movers + 1;
    moves.fallTo = count;
  }
  return moves;
}

void clanLeague::endSeason(Lobby& lobby) {
  // The new leagues wait here until all places are read. A clan moved from league 1 to 2 at once
  // would be counted again in league 2.
  std::vector<std::pair<uint32_t, uint32_t>> groups;  // by clan
  for (uint32_t group = Highest; group <= Lowest; ++group) {
    const auto moves = movesOf(lobby, group);
    uint32_t place = 0;
    for (const auto* army : clansOf(lobby, group)) {
      ++place;
      const bool rises = place >= moves.riseFrom && place <= moves.riseTo && army->lvl_cup > 0;
      const bool falls = place >= moves.fallFrom && place <= moves.fallTo;
      lobby.world.army(army->army_id)->last_lvl_serial = place;
      groups.emplace_back(army->army_id, group - rises + falls);
    }
  }
  for (const auto& [id, group] : groups) lobby.world.army(id)->group_type = group;
  for (auto& army : lobby.world.armies) {
    army.lvl_cup = 0;
    for (auto& member : army.members) member.lvl_cup = 0;
  }
}

}  // namespace karvo
