/*
 * Leads a player through a battle: checks whether the map, level, rank and energy allow it, takes
 * a seat at the battle host, charges for it, and pays out when the host reports the outcome. The
 * join handlers charge after a seat is found, so a failed join costs nothing. A death match takes
 * two requests, with the chosen map waiting in lobby.deathMatches between them. finishBattle notes
 * the old level, rank and position, pays, and then describes the new state, so its steps can't be
 * swapped. addBattleRules connects all this to the lobby's messages and to the host's callbacks.
 */
#include "server/lobby/battles/BattleRules.h"

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "base/GameSteps.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "server/lobby/Player.h"
#include "server/lobby/battles/Activities.h"
#include "server/lobby/clan/ClanNews.h"
#include "server/lobby/clan/Clans.h"
#include "server/lobby/garage/Techs.h"
#include "server/lobby/progress/Progress.h"
#include "system/Random.h"

namespace karvo {

namespace {

constexpr char noMap[] = "SERVER_ERROR_NO_MAP";

// Why the player cannot fight there, or "".
std::string missingFor(Call& call, uint32_t type, uint32_t map, uint32_t activity = 0) {
  const auto row = call.lobby.content.table("map_info").find("map_id", map);
  if (!row["sale_in"].truth()) return noMap;
  if (activity) {
    // It asks for a level of its own, and takes its players to maps that they do not know yet.
    if (!isPlayedOn(activity, map)) return noMap;
  } else {
    if (levelOf(call.lobby, call.player) < row.whole("level_required")) return "SERVER_ERROR_LEVEL_TOO_LOW";
    if (rankOf(call.lobby, call.player) < row.whole("rank_required")) return "SERVER_ERROR_RANK_TOO_LOW";
  }
  // Energy is compared here but not taken; chargeEnergy does that after the seat is found.
  const uint32_t cost = energyCost(call.lobby, call.player, type, activity);
  return energyOf(call.lobby, call.player) < cost ? "SERVER_ERROR_NOT_ENOUGH_OF_ENERGY" : "";
}

// Who has not fought yet learns it alone and for free.
bool isNewcomer(const StoredPlayer& player) {
  return player.new_status == GAMESTEP::START || player.new_status == GAMESTEP::WELCOME;
}

// Fills in the seat and returns "", or returns the error text that the client gets.
std::string onJoin(Call& call, const XMO_Join_Battlefield& ask, XMO_Battlefield_BattleServerInfo& info) {
  auto& [lobby, peer, player] = call;
  const uint32_t type = ask.battle_type;
  const uint32_t activity = ask.activity_id;
  info.role_id = player.role_id;
  if (isNewcomer(player)) {
    // Whatever type or activity was asked for, the first battle is a plain one without activity.
    // This path skips the level and energy checks and returns before anything is charged.
    const auto seats =
        lobby.battles.joinFirst(battleOf(BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, ask.map_id, 0), fighterOf(lobby, player));
    if (seats.empty()) return noMap;
    describeSeat(lobby, seats[0], info);
    return {};
  }
  if (auto missing = missingFor(call, type, ask.map_id, activity); !missing.empty()) return missing;
  if (activity) {
    if (auto missing = missingForEvent(lobby, player, activity, type); !missing.empty()) return missing;
  }
  const auto seats = lobby.battles.join(battleOf(type, ask.map_id, activity), {fighterOf(lobby, player)});
  if (seats.empty()) return noMap;
  // Ticket and energy go after the seat exists. Charging before the join would take them even
  // where the host has no place.
  if (activity) useTicket(lobby, player, activity, type);
  chargeEnergy(lobby, player, type, activity);
  describeSeat(lobby, seats[0], info);
  return {};
}

// Without maps the leader of a team means the team's battle.
void onDeathMatch(Call& call, const XMO_Join_Battlefield_Death_Match& ask) {
  auto& [lobby, peer, player] = call;
  std::vector<uint32_t> maps;
  for (const auto& map :
       ask.avai_map_list.value_or(std::vector<XMO_Join_Battlefield_Death_Match_avai_map_list_map_info>())) {
    // Keeps the maps on which the player could fight now. If none remains the refusal is noMap,
    // whatever was missing on them, be it level, rank or energy.
    if (missingFor(call, BATTLE_TYPE::DEATH_MATCH_TYPE, map.map_id).empty()) maps.push_back(map.map_id);
  }
  // A list that is absent differs from one that is empty: the first starts the team, the second is
  // refused. startTeam changes the team when it succeeds, so it must run once, and not at all when
  // maps were sent.
  const auto refusal = !ask.avai_map_list ? startTeam(lobby, player.role_id) : maps.empty() ? noMap : "";
  if (!refusal.empty()) return lobby.refuse(peer, ask, refusal);
  if (!maps.empty()) {
    auto* chance = Random::instance();
    // Without a random source the first map is taken.
    const int index = chance ? chance->below(static_cast<int>(maps.size())) : 0;
    // No seat is taken yet. The map waits here for onServerRequest, and a repeated request
    // replaces it.
    lobby.deathMatches[player.role_id] = maps[static_cast<size_t>(index)];
  }
  XMO_Join_Battlefield_Death_Match_Result accepted;
  lobby.send(player, accepted);
  // Sent after the acceptance, so that the leader has the answer before the team's new status
  // arrives.
  if (!ask.avai_map_list) tellTeam(lobby, player.role_id);
}

// The battle loader asks for the server once its countdown is over.
void onServerRequest(Call& call, const XMO_Team_Base_Request_Battle_Server_Info& ask) {
  auto& [lobby, peer, player] = call;
  // Taking the entry out makes one acceptance good for one seat; a second request without a new
  // one is refused. The entry is also gone when the join below fails.
  const auto waiting = lobby.deathMatches.extract(player.role_id);
  if (waiting.empty()) return lobby.refuse(peer, ask, "SERVER_ERROR_TEAM_CAN_NOT_JOIN");
  constexpr uint32_t type = BATTLE_TYPE::DEATH_MATCH_TYPE;
  const auto seats = lobby.battles.join(battleOf(type, waiting.mapped(), 0), {fighterOf(lobby, player)});
  if (seats.empty()) return lobby.refuse(peer, ask, noMap);
  chargeEnergy(lobby, player, type);
  XMO_Team_Base_Battle_Server_Info info;
  describeSeat(lobby, seats[0], info);
  info.battle_type = type;
  lobby.send(player, info);
}

// Lists maps on sale even if the player's level or rank is too low for them; missingFor checks
// that at the join. The cost shown is that of the plain battle type.
std::string onMapList(Call& call, XMO_Battlefield_MapList& list) {
  list.role_energy = energyOf(call.lobby, call.player);
  for (const auto& row : call.lobby.content.table("map_info")) {
    if (!row["sale_in"].truth()) continue;
    auto& map = list.maps.emplace_back();
    map.map_id = row.whole("map_id");
    map.map_name = map.map_resource = row["name"].text();
    map.cost_energy = energyCost(call.lobby, call.player, BATTLE_TYPE::FREE_MULTI_PLAY_TYPE);
  }
  return {};
}

// Adds one battle to one set of totals. finishBattle calls it for each set that the player has.
// The best streak is a maximum rather than a sum, and the victory flag adds 1 or 0.
void count(StoredStatistics& statistics, const FighterResult& result, bool isVictory) {
  statistics.total_killed += static_cast<uint32_t>(result.kills);
  statistics.total_dead += static_cast<uint32_t>(result.deaths);
  statistics.total_war_count += 1;
  statistics.be_hit_times += static_cast<uint32_t>(result.hitsTaken);
  statistics.fire_count += static_cast<uint32_t>(result.shots);
  statistics.score_count += static_cast<uint32_t>(result.hits);
  statistics.help_killed += static_cast<uint32_t>(result.assists);
  statistics.one_shot_killed += static_cast<uint32_t>(result.oneShotKills);
  statistics.run_distance += static_cast<uint32_t>(result.distance);
  statistics.hit_value += static_cast<uint32_t>(result.damageDealt);
  statistics.be_hit_value += static_cast<uint32_t>(result.damageTaken);
  statistics.best_streak = std::max(statistics.best_streak, static_cast<uint32_t>(result.bestStreak));
  statistics.victories += isVictory;
}

// The player's way up in the ranking: whoever was passed, and a neighbour at either end.
void describeRanking(const Lobby& lobby, XMO_GameResult_200& result) {
  constexpr uint32_t mostRows = 8;
  // Someone who rose from 12 to 9 sees places 8 to 13. At place 1 the maximum with 2 makes the
  // list begin at 1 and not at 0.
  const uint32_t first = std::max(result.role_new_serial, 2u) - 1;
  const uint32_t last = std::max(result.role_old_serial, result.role_new_serial) + 1;
  for (const auto& player : lobby.world.players) {
    const uint32_t at = positionOf(lobby, player, true);
    // Whoever rose from 40 to 9 would need 8 to 41; the limit of rows cuts that to 8 to 15, so the
    // player's new place stays in view and the far end is dropped.
    if (at < first || at > std::min(last, first + mostRows - 1)) continue;
    auto& row = result.rank.emplace_back();
    copyMembers(player, row);
    row.serial_number = at;
    row.role_nickname = player.nickname;
    row.role_nationality = player.nationality;
    row.rank_level = rankOf(lobby, player);
    row.exploit = player.season_exploit;
  }
  // Rows were gathered in the order in which the world stores its players, which need not be that
  // of the ranking.
  std::sort(result.rank.begin(), result.rank.end(),
            [](const auto& a, const auto& b) { return a.serial_number < b.serial_number; });
}

// What a battle is worth, before bonuses.
struct Pay {
  uint32_t fund, exp, score;
};
Pay payFor(const Lobby& lobby, const StoredPlayer& player, const FighterResult& result, bool isVictory) {
  // Whoever left early gets zeros throughout.
  if (result.isOffline) return {};
  const auto kills = static_cast<uint32_t>(result.kills);
  const auto limit =
      lobby.content.economy.levels.find("level_value", levelOf(lobby, player)).whole("max_can_obtain_fund");
  // A victory with 4 kills and 2 assists makes 60 + 100 + 20 + 80 = 260. The limit of the player's
  // level applies to this sum alone; what was picked up and the bonuses come on top in payOut.
  const uint32_t fund = 60 + 25 * kills + 10 * static_cast<uint32_t>(result.assists) + (isVictory ? 80 : 0);
  // A negative score counts as 0, since the cast would turn it into a huge number.
  return {std::min(limit, fund), kills + (isVictory ? 2 : 0), static_cast<uint32_t>(std::max(0, result.score))};
}

bool isHunt(uint32_t type) {
  return type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
}

// What leagues add to the pay. Whoever hunts keeps what was found, and nothing else.
void addLeagues(const Lobby& lobby, const StoredPlayer& player, const BattleOutcome& outcome, bool isVictory,
                XMO_GameResult_200& result) {
  // Expects total_fund to be set already, because it only adds to it. As payOut calls it after the
  // event and VIP factors, league money is not multiplied by either.
  if (outcome.result.isOffline || isHunt(result.battle_type)) return;
  // The rank from before the battle decides the league, so a rise in this battle pays off from the
  // next one.
  const auto league = leagueOf(result.rank_level_old);
  result.main_group = league.main_group;
  result.secondary_group = league.secondary_group;
  auto& pay = result.season_groups.emplace_back();
  pay.id = 1;
  pay.main_group = league.main_group;
  pay.secondary_group = league.secondary_group;
  pay.reward_type = REWARD_TYPE::FUND;
  pay.reward_number = leaguePay(league);
  result.total_fund += pay.reward_number;
  if (result.battle_type != BATTLE_TYPE::LEGION_VS_LEGION_TYPE) return;
  const auto* army = lobby.world.army(player.army_id);
  // Without a clan, or in a clan that has no group yet, the lowest group is shown.
  result.lvl_group_type = army && army->group_type ? army->group_type : clanLeague::Lowest;
  result.lvl_battle_fund = isVictory ? 100 : 40;
  // Only recorded here; finishBattle adds the cups to the clan member.
  result.lvl_cup = clanLeague::cupsFor(isVictory);
  result.total_fund += result.lvl_battle_fund;
}

// Pays for the battle, and tells in the result what came of it.
void payOut(Lobby& lobby, StoredPlayer& player, const BattleOutcome& outcome, bool isVictory,
            XMO_GameResult_200& result) {
  const auto& own = outcome.result;
  const auto pay = payFor(lobby, player, own, isVictory);
  // A factor of 1 or 0, which drops the VIP bonuses without a branch for each.
  const double vip = vipLeft(lobby, player) > 0 ? 1 : 0;
  result.vip_exp = toUint32(pay.exp * vip * lobby.content.number("vip_exp_bonus"));
  result.vip_exploit = toUint32(pay.score * vip * lobby.content.number("vip_score_bonus"));
  result.pick_fund = static_cast<uint32_t>(own.pickedFund);
  result.pick_money = static_cast<uint32_t>(own.pickedDiamond);
  // A hunt pays what was picked up. Other battles add the computed pay to it.
  result.fund = result.pick_fund + (isHunt(result.battle_type) ? 0 : pay.fund);
  result.money = result.pick_money;
  result.EXP = pay.exp + result.vip_exp;
  // Activity 0 finds nothing and leaves the sums alone. Otherwise the event's rate comes before
  // the VIP share of the fund: 260 at 200 per cent is 520, and a VIP bonus of 0.5 then adds 260
  // more. Experience differs, as its VIP share is already in the sum that is multiplied.
  if (const auto* event = findActivity(outcome.setup.activityID)) {
    if (event->bonus_type == REWARD_TYPE::FUND) result.fund = result.fund * event->bonus_rate / 100;
    if (event->bonus_type == REWARD_TYPE::EXP) result.EXP = result.EXP * event->bonus_rate / 100;
  }
  result.vip_fund = toUint32(result.fund * vip * lobby.content.number("vip_fund_bonus"));
  result.total_fund = result.fund + result.vip_fund;
  addLeagues(lobby, player, outcome, isVictory, result);
  result.exploit = pay.score + result.vip_exploit;
  const Reward rewards[] = {{REWARD_TYPE::FUND, result.total_fund},
                            {REWARD_TYPE::DIAMOND, result.money},
                            {REWARD_TYPE::EXP, result.EXP},
                            {REWARD_TYPE::SCORE, result.exploit}};
  // From here on the player's level and rank may be higher. Code that needs the old ones reads
  // them from the result, where finishBattle put them.
  result.level_up_bonus_list = give(lobby, player, rewards).level_up_bonus_list;
  // Adds up the diamonds that came with new levels, so that the client can show them apart from
  // those found in battle.
  for (const auto& step : result.level_up_bonus_list) {
    for (const auto& change : step.resources_change_list) {
      if (change.type == REWARD_TYPE::DIAMOND) result.level_up_money += static_cast<uint32_t>(change.number);
    }
  }

  // Who has a laboratory finds plans for it.
  const auto& techs = lobby.content.table("tech");
  // The check for an empty table also keeps the remainder below from dividing by zero.
  if (own.isOffline || result.rank_level_old < lobby.content.number("min_tech_rank") || techs.empty()) return;
  // The battle's id for this role picks the plan: id 7 among 5 techs takes index 2. A victory
  // brings two of it, a defeat one.
  const Reward plans{REWARD_TYPE::PLAN, isVictory ? 2u : 1u, techs[outcome.role_battle_id % techs.size()].whole("id")};
  result.resources_change_list = give(lobby, player, std::span(&plans, 1)).resources_change_list;
  // Each is told once an account.
  result.first_check_box = isVictory && !std::exchange(player.has_won_with_techs, 1);
  // std::exchange returns the old flag and sets it, so this is true once. In the line above, a
  // defeat stops at && before the exchange and leaves the flag for the first victory.
  result.first_get_box = !std::exchange(player.has_found_plans, 1);
}

// What the player did, and where that leads.
void describeOutcome(const Lobby& lobby, const StoredPlayer& player, const BattleOutcome& outcome, bool isVictory,
                     XMO_GameResult_200& result) {
  // Must run after the pay, since level, rank, position and totals are read as they stand now. It
  // also overwrites the running totals that finishBattle copied into the result with the numbers
  // of this battle.
  const auto& own = outcome.result;
  result.winner = static_cast<uint32_t>(outcome.winner);
  result.person_winner = isVictory;
  result.order = static_cast<int32_t>(outcome.place);
  result.role_level_new = levelOf(lobby, player);
  result.rank_level_new = rankOf(lobby, player);
  // Experience is kept as a number of kills, hence the comparison with killsFor the next level.
  result.current_exp = player.killed;
  result.requirement = lobby.content.killsFor(result.role_level_new + 1);
  result.current_exploit = player.exploit;
  result.exploit_next = lobby.content.exploitFor(result.rank_level_new + 1);
  result.rank_name = lobby.content.rankName(result.rank_level_new);
  result.rank_name_next = lobby.content.rankName(result.rank_level_new + 1);
  result.killed = static_cast<uint32_t>(own.kills);
  result.dead = static_cast<uint32_t>(own.deaths);
  result.help_killed = static_cast<uint32_t>(own.assists);
  result.fire_count = static_cast<uint32_t>(own.shots);
  result.score_count = static_cast<uint32_t>(own.hits);
  result.be_hit_times = static_cast<uint32_t>(own.hitsTaken);
  result.one_shot_killed = static_cast<uint32_t>(own.oneShotKills);
  result.run_distance = static_cast<uint32_t>(own.distance);
  result.hit_value = static_cast<uint32_t>(own.damageDealt);
  result.be_hit_value = static_cast<uint32_t>(own.damageTaken);
  result.total_battle_count = player.statistics[0].total_war_count;
  // Stored time ends at the last login, so the session still going on is added.
  result.rank_up_time = player.online_time + lobby.secondsSince(player.login_at);
  result.role_new_serial = positionOf(lobby, player, true);
  result.is_offline = own.isOffline;
  result.role_battle_id = outcome.role_battle_id;
}

}  // namespace

Fighter fighterOf(const Lobby& lobby, const StoredPlayer& player) {
  // The cast is needed because usedTank takes a player that may be changed. Robots go through here
  // too.
  const auto& tank = usedTank(const_cast<StoredPlayer&>(player));
  const auto total = [&](int attribute) { return totalAttribute(lobby, player, tank, attribute); };
  Fighter fighter;
  fighter.role_id = player.role_id;
  fighter.nickname = player.nickname;
  fighter.country = player.nationality;
  fighter.rankLevel = rankOf(lobby, player);
  if (const auto* army = lobby.world.army(player.army_id)) {
    fighter.army_id = army->army_id;
    fighter.army_name = army->army_name;
    fighter.army_icon = army->army_icon;
  }
  fighter.tank.tankModelID = tank.model_id;
  fighter.tank.tankPatternID = usedPaint(tank.patterns);
  fighter.tank.tankDecalID = usedPaint(tank.decals);
  fighter.tank.tankPatternDurability = fighter.tank.tankDecalDurability = 1;
  // Gold counts as 1 while some time is left on it, otherwise as 0.
  fighter.tank.tankGoldDurability = goldLeft(lobby, tank) > 0;
  fighter.hp = total(ATTR_TYPE::ARMOR);
  fighter.damage = total(ATTR_TYPE::ATTACK);
  // Movement and fire speed stand in tenths: 118 drives as the physics' own tank does, 45 fires every 33 frames.
  fighter.lineFactor = total(ATTR_TYPE::MOVEMENT) * 15'000 / 118;
  // The minimum of 1 avoids a division by zero for a tank without fire speed. More speed means a
  // shorter wait: 70 gives 21 frames.
  fighter.coolDownFrames = 1500 / std::max(total(ATTR_TYPE::FIRESPEED), 1u);
  fighter.techs = techsInBattle(lobby.content, player, tank);
  return fighter;
}

BattleSetup battleOf(uint32_t type, uint32_t map, uint32_t activity) {
  BattleSetup setup;
  setup.mapID = map;
  setup.type = static_cast<int>(type);
  // Other battle types get 0 as they have no such number of kills to reach.
  setup.deathMatchTarget = type == BATTLE_TYPE::DEATH_MATCH_TYPE ? deathMatchKills : 0;
  setup.activityID = activity;
  if (const auto* event = findActivity(activity)) setup.fallRate = event->fall_rate;
  // The price that canPayForRebirth and payForRebirth read from the setup later.
  setup.rebornPayMoney = 1;
  return setup;
}

uint32_t energyCost(const Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t activity) {
  // An event has a fixed price, which replaces that of the tank and its sales. Activity 0 matches
  // no event.
  if (const auto* event = findActivity(activity)) return event->fuel_cost;
  return lobby.content.economy.battleEnergy(usedTank(player).model_id, lobby.sales.ofBattle(lobby.now(), type));
}

void chargeEnergy(const Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t activity) {
  const uint32_t energy = energyOf(lobby, player);
  // Takes at most what is there: 3 energy at a cost of 5 ends at 0, where an unsigned difference
  // would wrap. The cost may have risen since it was checked.
  setEnergy(lobby, player, energy - std::min(energy, energyCost(lobby, player, type, activity)));
}

// Runs once for each fighter whose outcome the host reports. Roles that the world does not know
// are ignored.
void finishBattle(Lobby& lobby, const BattleOutcome& outcome) {
  auto* known = lobby.world.player(outcome.result.role_id);
  if (!known) return;
  auto& player = *known;
  const auto& own = outcome.result;
  const bool isTeam = BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(outcome.setup.type));
  // Where everybody fights alone, the best three of eight have won.
  const uint32_t lastWinner = std::max(1u, outcome.fighters * 3 / 8);
  const bool isVictory =
      !own.isOffline && (isTeam ? outcome.winner == static_cast<int>(own.team) : outcome.place <= lastWinner);

  XMO_GameResult_200 result;
  // Copied before count changes the totals. Whoever was offline starts from blank ones.
  copyMembers(own.isOffline ? StoredStatistics() : player.statistics[0], result);
  result.battle_type = static_cast<uint32_t>(outcome.setup.type);
  // Old level, rank and position have to be taken before payOut, or the result would show no rise.
  result.role_level_old = levelOf(lobby, player);
  result.rank_level_old = rankOf(lobby, player);
  result.role_old_serial = positionOf(lobby, player, true);
  // The first battle counts once, however often it is played.
  const bool counts = !outcome.isFirst || !std::exchange(player.has_first_battle, 1);
  if (counts) {
    for (auto& statistics : player.statistics) count(statistics, own, isVictory);
    payOut(lobby, player, outcome, isVictory, result);
    auto* army = lobby.world.army(player.army_id);
    // The cups are those that addLeagues set for a clan battle.
    if (auto* member = army ? memberOf(*army, player.role_id) : nullptr) member->lvl_cup += result.lvl_cup;
  }
  describeOutcome(lobby, player, outcome, isVictory, result);
  describeRanking(lobby, result);
  lobby.send(player, result);
  endBattleNews(lobby, player.role_id);
  // A repeated first battle has shown its result by now, but moves no missions or achievements.
  if (!counts) return;

  const std::pair<Deed, int> deeds[] = {{Deed::Kills, own.kills},     {Deed::Battles, 1},
                                        {Deed::Victories, isVictory}, {Deed::Streak, own.bestStreak},
                                        {Deed::Assists, own.assists}, {Deed::OneShotKills, own.oneShotKills}};
  // The streak is passed as the best of this battle, the others as what this battle adds.
  for (const auto& [deed, number] : deeds) countMission(lobby, player, deed, static_cast<uint32_t>(number));
  sendMissions(lobby, player);
  const bool hasRisen = result.role_level_new > result.role_level_old || result.rank_level_new > result.rank_level_old;
  // Sales are sent again after a rise in level or rank.
  if (hasRisen) lobby.sales.tell(lobby, player);
  watchAchievements(lobby, player);
  lobby.world.hasChanged = true;
}

namespace {

// The robots whose tanks are worth most nearly as much in battle as the player's.
std::vector<const StoredPlayer*> matchesFor(const Lobby& lobby, const Fighter& player) {
  constexpr size_t most = 30;
  // The logarithm compares ratios: a robot worth twice as much is as far away as one worth half,
  // about 0.69 each. The minimum of 1 avoids the logarithm of zero.
  const auto worth = [](double hp, double damage) { return std::log(std::max(hp * damage, 1.0)); };
  const double wanted = worth(player.hp, player.damage);
  std::vector<std::pair<double, const StoredPlayer*>> robots;
  for (const auto& robot : lobby.world.players) {
    if (!robot.is_robot) continue;
    const auto& tank = usedTank(const_cast<StoredPlayer&>(robot));
    const auto total = [&](int attribute) { return totalAttribute(lobby, robot, tank, attribute); };
    robots.emplace_back(std::abs(worth(total(ATTR_TYPE::ARMOR), total(ATTR_TYPE::ATTACK)) - wanted), &robot);
  }
  // Pairs sort by distance first, so the nearest robots come to the front. The pointers refer to
  // the world's own players and hold until that list changes its storage.
  std::ranges::sort(robots);
  std::vector<const StoredPlayer*> matches;
  for (size_t i = 0; i < std::min(most, robots.size()); ++i) matches.push_back(robots[i].second);
  return matches;
}

}  // namespace

void addBattleRules(Lobby& lobby) {
  lobby.answer<XMO_Join_Battlefield, XMO_Battlefield_BattleServerInfo>(onJoin);
  lobby.take<XMO_Join_Battlefield_Death_Match>(onDeathMatch);
  lobby.take<XMO_Team_Base_Request_Battle_Server_Info>(onServerRequest);
  lobby.answer<XMO_Battlefield_GetList, XMO_Battlefield_MapList>(
      [](Call& call, const auto&, auto& list) { return onMapList(call, list); });
  lobby.answer<XMO_Battlefield_RenewList, XMO_Battlefield_MapList>(
      [](Call& call, const auto&, auto& list) { return onMapList(call, list); });
  lobby.battles.onOutcome = [&lobby](const BattleOutcome& outcome) { finishBattle(lobby, outcome); };
  lobby.battles.onClanBattle = [&lobby](uint32_t id, int winner) { endClanBattle(lobby, id, winner); };
  // Chooses a robot to fill a place, given a player to match and the names already in the battle.
  // The counter next lives on between calls, so successive battles do not begin with the same
  // robot.
  lobby.battles.createRobot = [&lobby, next = size_t{0}](const Fighter& player, const auto& there) mutable {
    const auto robots = matchesFor(lobby, player);
    // In a world without robots the player's own fighter is handed back.
    if (robots.empty()) return player;
    auto* chance = Random::instance();
    // Together with the step in the loop this moves on by 1 to 3 places.
    next += static_cast<size_t>(chance ? chance->below(3) : 0);
    // Nobody twice and, where there is a choice, another clan each time.
    for (const bool takesAnyClan : {false, true}) {
      // As many steps as there are robots visit each of them once per pass. The first pass wants a
      // clan that is not there yet, the second accepts any clan, and both refuse a nickname that
      // is already present.
      for (size_t i = 0; i < robots.size(); ++i) {
        const auto& robot = *robots[++next % robots.size()];
        const auto* clan = lobby.world.army(robot.army_id);
        const bool isNewClan = takesAnyClan || !clan || !there.contains(clan->army_name);
        if (isNewClan && !there.contains(robot.nickname)) return fighterOf(lobby, robot);
      }
    }
    // Reached when all candidates are in the battle already; then one appears twice.
    return fighterOf(lobby, *robots[next % robots.size()]);
  };
  // Looks without taking anything; payForRebirth below does the paying and can still fail.
  lobby.battles.canPayForRebirth = [&lobby](uint32_t role, const BattleSetup& setup) {
    const auto* player = lobby.world.player(role);
    return player && player->money >= setup.rebornPayMoney && player->fund >= setup.rebornPayFund;
  };
  lobby.battles.payForRebirth = [&lobby](uint32_t role, const BattleSetup& setup) {
    auto* player = lobby.world.player(role);
    if (!player || !pay(*player, {setup.rebornPayMoney, setup.rebornPayFund})) return false;
    // The assignment yields true, so this marks the world as changed and reports success at once.
    return lobby.world.hasChanged = true;
  };
}

}  // namespace karvo
