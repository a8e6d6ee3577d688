// Lists of players and clans, and the season.

#include "base/ConstTypes.h"
#include "base/ZQUtility.h"
#include "net/packet/Lists.h"
#include "server/lobby/Player.h"
#include "server/lobby/clan/Clans.h"
#include "server/lobby/clan/Company.h"
#include "server/lobby/progress/Progress.h"

namespace karvo {

namespace {

// The upper limit for rows in one list, however many the client asks for.
constexpr uint32_t mostRows = 100;

// Sorts pointers and not players, so the result holds only as long as world.players is not
// changed. Equal scores keep the order of world.players; that matches positionOf, which goes by
// role_id, as long as the players are stored in that order.
std::vector<const StoredPlayer*> rankedPlayers(const Lobby& lobby, bool isSeason) {
  std::vector<const StoredPlayer*> players;
  for (const auto& player : lobby.world.players) players.push_back(&player);
  const auto score = [&](const auto* p) { return isSeason ? p->season_exploit : p->exploit; };
  std::stable_sort(players.begin(), players.end(), [&](const auto* a, const auto* b) { return score(a) > score(b); });
  return players;
}

template <class Row>
void describePlayer(const Lobby& lobby, const StoredPlayer& player, bool isSeason, Row& row) {
  // Works for any message with these field names. The field level carries the rank, and exploit
  // carries the season's score or the whole one.
  row.role_id = player.role_id;
  row.role_nickname = player.nickname;
  row.role_nationality = player.nationality;
  row.online_state = onlineStateOf(lobby, player);
  row.level = rankOf(lobby, player);
  row.exploit = isSeason ? player.season_exploit : player.exploit;
}

template <class Row>
void describeArmy(const StoredArmy& army, bool isSeason, Row& row) {
  // The members are copied first, so that the derived values below stand in the end. The row may
  // also be a whole message, as in onClanLeague.
  copyMembers(army, row);
  row.army_member = static_cast<uint32_t>(army.members.size());
  row.limit_member = memberLimit;
  row.exploit = scoreOf(army, isSeason);
}

// Calls back for the asked positions, counted from 1.
template <class List, class Function>
void eachRow(const List& ranked, uint32_t start, uint32_t count, Function function) {
  // A start of 0 is taken as 1 before the subtraction, which would wrap otherwise. Start 11 with
  // count 10 gives the indexes 10 to 19, told as places 11 to 20; a start behind the end gives no
  // rows.
  const size_t first = std::max(start, 1u) - 1;
  const size_t end = std::min<size_t>(ranked.size(), first + std::min(count, mostRows));
  for (size_t i = first; i < end; ++i) function(static_cast<uint32_t>(i + 1), *ranked[i]);
}

// Gives 0 for a clan that is not in the list, which is also the answer for a player without a
// clan.
uint32_t placeOf(const std::vector<const StoredArmy*>& ranked, uint32_t armyID) {
  const auto found = std::find_if(ranked.begin(), ranked.end(), [&](const auto* a) { return a->army_id == armyID; });
  return found == ranked.end() ? 0 : static_cast<uint32_t>(found - ranked.begin()) + 1;
}

void addPrizes(XMO_Toplist_List& list, uint32_t type, std::span<const SeasonPrize> prizes) {
  for (const auto& prize : prizes) {
    auto& next = list.season_nexts.emplace_back();
    // The size is read after the new entry was added, so ids begin at 1 and run on through a
    // second call: the four bands for players get 1 to 4, the three for clans 5 to 7.
    next.id = static_cast<uint32_t>(list.season_nexts.size());
    next.type = type;
    next.start_index = prize.from;
    next.end_index = prize.to;
    next.reward_type = prize.reward.type;
    next.reward_number = prize.reward.number;
  }
}

// Fills one answer with the asker's own standing, the asked rows of players and clans, the prizes
// and the table of leagues. The returned text is a fault, and empty when there is none.
std::string onTopList(Call& call, const XMO_Toplist_GetList& ask, XMO_Toplist_List& list) {
  auto& [lobby, peer, player] = call;
  const bool isSeason = ask.is_season != 0;
  const uint32_t rank = rankOf(lobby, player);
  const auto league = leagueOf(rank);
  list.season_begin_time = dateText(lobby.world.season_from);
  list.season_end_time = dateText(lobby.world.season_until);
  list.rank_update_time = list.army_update_time = dateText(lobby.now());
  list.role_id = player.role_id;
  list.role_nickname = player.nickname;
  list.role_nationality = player.nationality;
  list.role_rank_level = rank;
  list.role_rank_exploit = isSeason ? player.season_exploit : player.exploit;
  list.main_group = league.main_group;
  list.secondary_group = league.secondary_group;
  // At the highest rank there is no next league, and the next_ fields keep their defaults.
  if (rank < lobby.content.rankAt(NOT_SET)) {
    // The next rank may be only the next division: rank 3 leads to league 5, division 1, while
    // rank 4 leads to league 4, division 4.
    list.next_main_group = leagueOf(rank + 1).main_group;
    list.next_secondary_group = leagueOf(rank + 1).secondary_group;
  }

  auto players = rankedPlayers(lobby, isSeason);
  if (ask.is_group) {
    // Keeps the players of the asker's main league, whatever their division, so the places below
    // are counted within that league. Clans are not narrowed this way.
    std::erase_if(players, [&](const auto* p) { return leagueOf(rankOf(lobby, *p)).main_group != league.main_group; });
  }
  // The search compares addresses, so player has to be the stored one and not a copy. The filter
  // above cannot remove the asker, whose league is the one it keeps.
  list.role_serial = static_cast<uint32_t>(std::ranges::find(players, &player) - players.begin()) + 1;
  eachRow(players, ask.role_start, ask.role_count, [&](uint32_t place, const StoredPlayer& other) {
    auto& row = list.rank.emplace_back();
    row.serial_number = place;
    describePlayer(lobby, other, isSeason, row);
  });
  const auto armies = rankedArmies(lobby, isSeason);
  // Without a clan the army fields of the answer keep their defaults.
  if (const auto* army = lobby.world.army(player.army_id)) {
    copyMembers(*army, list);
    list.army_serial = placeOf(armies, army->army_id);
    list.army_member = static_cast<uint32_t>(army->members.size());
    list.limit_member = memberLimit;
    list.army_exploit = scoreOf(*army, isSeason);
  }
  eachRow(armies, ask.army_start, ask.army_count, [&](uint32_t place, const StoredArmy& army) {
    auto& row = list.army.emplace_back();
    row.serial_number = place;
    describeArmy(army, isSeason, row);
  });
  addPrizes(list, SEASON_NEXT_TYPE::PERSON_TYPE, seasonPrizes);
  addPrizes(list, SEASON_NEXT_TYPE::LEGION_TYPE, clanPrizes);
  // One row for each rank with the pay its league adds to a battle: rank 1 is in league 5 and
  // brings 10, rank 17 is in league 1 and brings 50.
  for (uint32_t step = 1; step <= lobby.content.rankAt(NOT_SET); ++step) {
    const auto group = leagueOf(step);
    list.season_groups.push_back({step, group.main_group, group.secondary_group, REWARD_TYPE::FUND, leaguePay(group)});
  }
  return {};
}

std::string onPlayerSearch(Call& call, const XMO_Player_GetList& ask, XMO_Player_List& list) {
  const auto keyword = ZQUtility::lowerCase(ask.keyword);
  for (const auto& player : call.lobby.world.players) {
    // Checked before a player is looked at, so a count of 0 gives an empty list and a long one
    // ends at mostRows.
    if (list.rank.size() >= std::min(ask.count, mostRows)) break;
    // An empty keyword finds nobody, though it would match every name. Both sides are put in lower
    // case, and the keyword may stand anywhere in the name. Hits come in the order of
    // world.players, not by score.
    if (keyword.empty() || ZQUtility::lowerCase(player.nickname).find(keyword) == std::string::npos) continue;
    describePlayer(call.lobby, player, false, list.rank.emplace_back());
  }
  return {};
}

// The short boards of the main screen.
void describeBoards(const Lobby& lobby, StoredPlayer& player, uint32_t start, uint32_t count,
                    XMO_Thumbnail_List& list) {
  constexpr uint32_t refresh = 600;  // seconds
  copyMembers(player, list);
  list.rank_level = rankOf(lobby, player);
  auto& people = list.individual_list.emplace_back();
  people.title = "SEASON_BOARD_PLAYERS";
  // The player's own place comes from positionOf and is told even when it lies outside the rows
  // asked for.
  people.role_serial = positionOf(lobby, player, true);
  // Tells a time ahead of now; nothing is kept here, and each call sorts the lists anew.
  people.update_time = lobby.now() + refresh;
  people.begin_time = dateText(lobby.world.season_from);
  people.end_time = dateText(lobby.world.season_until);
  eachRow(rankedPlayers(lobby, true), start, count, [&](uint32_t place, const StoredPlayer& other) {
    auto& row = people.rank_info.emplace_back();
    row.serial_number = place;
    describePlayer(lobby, other, true, row);
  });
  const auto armies = rankedArmies(lobby, true);
  auto& clans = list.legion_list.emplace_back();
  clans.title = "SEASON_BOARD_CLANS";
  // Becomes 0 for a player without a clan.
  clans.army_serial = placeOf(armies, player.army_id);
  clans.update_time = people.update_time;
  eachRow(armies, start, count, [&](uint32_t place, const StoredArmy& army) {
    auto& row = clans.rank_info.emplace_back();
    row.serial_number = place;
    describeArmy(army, true, row);
  });
}

std::string onBoards(Call& call, const XMO_Thumbnail_Get_List& ask, XMO_Thumbnail_List& list) {
  describeBoards(call.lobby, call.player, ask.start, ask.count, list);
  return {};
}

// Tells the player's own clan in the fields of the answer itself, then the clans of one group, the
// prizes, and which places move up or down in each group.
std::string onClanLeague(Call& call, const XMO_Legion_Vs_Legion_GetList&, XMO_Legion_Vs_Legion_List& list) {
  auto& [lobby, peer, player] = call;
  list.season_begin_time = dateText(lobby.world.season_from);
  list.season_end_time = dateText(lobby.world.season_until);
  const auto* own = lobby.world.army(player.army_id);
  if (own) {
    describeArmy(*own, true, list);
    list.legion_group_type = own->group_type;
  }
  // Who fights in none sees the best.
  const uint32_t shown = own && own->group_type ? own->group_type : clanLeague::Highest;
  eachRow(clanLeague::clansOf(lobby, shown), 1, mostRows, [&](uint32_t place, const StoredArmy& army) {
    auto& row = list.army.emplace_back();
    row.serial_number = place;
    describeArmy(army, true, row);
  });
  for (const auto& prize : clanPrizes) {
    list.rewards.push_back({prize.from, prize.to, prize.reward.type, prize.reward.number});
  }
  // Counts upwards from Highest to Lowest, so the number of the highest group must be the smaller
  // one.
  for (uint32_t group = clanLeague::Highest; group <= clanLeague::Lowest; ++group) {
    const auto moves = clanLeague::movesOf(lobby, group);
    list.rise_fall_datas.push_back({group, moves.riseFrom, moves.riseTo, moves.fallFrom, moves.fallTo});
  }
  return {};
}

std::string onClanHistory(Call& call, const XMO_Legion_Arena_Result_Message_Request& ask,
                          XMO_Legion_Arena_Result_Messages& history) {
  // An army_id of 0 asks for the player's own clan. Where no clan is found, the answer goes out
  // with its defaults and not as a fault.
  const auto* army = call.lobby.world.army(ask.army_id ? ask.army_id : call.player.army_id);
  if (army) copyMembers(*army, history);
  return {};
}

}  // namespace

// Sends the same list that onBoards answers with, but without being asked, beginning at the first
// place.
void sendBoards(Lobby& lobby, StoredPlayer& player) {
  constexpr uint32_t rows = 5;  // as many as clients ask for
  XMO_Thumbnail_List list;
  describeBoards(lobby, player, 1, rows, list);
  lobby.send(player, list);
}

// Ties each request to its handler and the type of its answer; until this has run, none of these
// lists is answered.
void addRankingRules(Lobby& lobby) {
  lobby.answer<XMO_Toplist_GetList, XMO_Toplist_List>(onTopList);
  lobby.answer<XMO_Player_GetList, XMO_Player_List>(onPlayerSearch);
  lobby.answer<XMO_Thumbnail_Get_List, XMO_Thumbnail_List>(onBoards);
  lobby.answer<XMO_Legion_Vs_Legion_GetList, XMO_Legion_Vs_Legion_List>(onClanLeague);
  lobby.answer<XMO_Legion_Arena_Result_Message_Request, XMO_Legion_Arena_Result_Messages>(onClanHistory);
}

}  // namespace karvo
