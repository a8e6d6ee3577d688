/*
 * Takes a clan's team from its creation into a battle and out of the list again. The teams stand
 * in lobby.teams, and each goes from Gathering to Started to Leaving. Requests registered in
 * addTeamRules change members and status, while tickTeams does what needs time: it lets robots in,
 * starts battles and removes teams that are done. The first member leads, and his clan decides who
 * is told of changes. Nearly everything here reads members.front() unchecked, so a team in the
 * list must have a member at all times.
 */
#include "server/lobby/Teams.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "net/packet/Clan.h"
#include "server/lobby/Activities.h"
#include "server/lobby/BattleRules.h"
#include "server/lobby/Clans.h"
#include "server/lobby/Player.h"

namespace karvo {

namespace {

// Rules return a text for a refusal and an empty string for success, so a refusal must not be
// empty.
constexpr char notPossible[] = "SERVER_ERROR_TEAM_CAN_NOT_JOIN";
constexpr size_t mostMembers = 4;
constexpr uint32_t searchSeconds = 5;    // for an opponent
constexpr uint32_t leavingSeconds = 15;  // clients count down while they still see the team

// Null for a player without a team. onCreate and join both ask here first, which keeps a player in
// one team at most. The result points into lobby.teams, so do not hold it while teams are added or
// removed.
Team* teamOf(Lobby& lobby, uint32_t roleID) {
  for (auto& team : lobby.teams) {
    if (std::find(team.members.begin(), team.members.end(), roleID) != team.members.end()) return &team;
  }
  return nullptr;
}

// The description depends on who receives it, since has_self is set only where forRole is a
// member. It has to be made anew for each recipient.
XMO_Team_Base_Info describe(Lobby& lobby, const Team& team, uint32_t forRole) {
  XMO_Team_Base_Info info;
  info.team_id = team.id;
  info.map_id = static_cast<int32_t>(team.map);
  // 0 while the team gathers; Started and Leaving both go out as 1.
  info.team_status = team.status != Team::Gathering;
  info.activity_id = static_cast<int32_t>(team.activity);
  info.battle_type = static_cast<int32_t>(team.type);
  info.ref_match_time = searchSeconds;
  for (const uint32_t role : team.members) {
    auto& player = *lobby.world.player(role);
    auto& member = info.members.emplace_back();
    member.role_id = role;
    member.role_nickname = player.nickname;
    member.role_nationality = player.nationality;
    member.rank_level = rankOf(lobby, player);
    member.tank_model_id = usedTank(player).model_id;
    member.is_team_leader = role == team.members.front();
    // Taken after the member was added, so the leader has 1 and the last of four has 4.
    member.join_idx = static_cast<uint32_t>(info.members.size());
    info.has_self |= role == forRole;
  }
  return info;
}

// Those who may see the team: its clan.
template <class Function>
void eachWatcher(Lobby& lobby, const Team& team, Function function) {
  // join admits only players of the leader's clan, so his army_id stands for the whole team.
  const auto* leader = lobby.world.player(team.members.front());
  for (const uint32_t role : lobby.online()) {
    if (lobby.world.player(role)->army_id == leader->army_id) function(*lobby.world.player(role));
  }
}

void tell(Lobby& lobby, const Team& team) {
  eachWatcher(lobby, team, [&](StoredPlayer& player) {
    auto info = describe(lobby, team, player.role_id);
    lobby.send(player, info);
  });
}

// An unknown id is ignored. The watchers are found through the team's leader, so they must be told
// before the team is erased.
void remove(Lobby& lobby, int32_t id) {
  const auto team = std::find_if(lobby.teams.begin(), lobby.teams.end(), [&](const auto& t) { return t.id == id; });
  if (team == lobby.teams.end()) return;
  eachWatcher(lobby, *team, [&](StoredPlayer& player) {
    XMO_Team_Base_Remove gone;
    gone.team_id = id;
    lobby.send(player, gone);
  });
  lobby.teams.erase(team);
}

// Returns why the player cannot join, or an empty string once he is a member. A null team is
// allowed and refused like the rest: the conditions below test it first, so leader is not read
// then. A team of three takes one more, a team of four nobody. Telling the clan is left to the
// caller.
std::string join(Lobby& lobby, Team* team, const StoredPlayer& player) {
  const auto* leader = team ? lobby.world.player(team->members.front()) : nullptr;
  const bool isPossible = team && team->status == Team::Gathering && team->members.size() < mostMembers &&
                          leader->army_id == player.army_id && !teamOf(lobby, player.role_id);
  if (!isPossible) return notPossible;
  team->members.push_back(player.role_id);
  return {};
}

// Clan mates who are there see the invitation in their news; the robots among them come one after another.
void invite(Lobby& lobby, const StoredPlayer& player) {
  auto* team = teamOf(lobby, player.role_id);
  const auto* army = lobby.world.army(player.army_id);
  // Only the leader invites. Others are ignored without an answer, as is a player without a team
  // or clan.
  if (!team || !army || team->members.front() != player.role_id) return;
  XMO_Legion_Arena_Message news;
  copyMembers(*army, news);
  news.sender_id = player.role_id;
  news.sender_nickname = player.nickname;
  news.sender_nationality = player.nationality;
  news.sender_rank_level = rankOf(lobby, player);
  news.msg_id = static_cast<int32_t>(lobby.world.newID());
  news.msg_type = MSG_TYPE_ELAMT_Invite;
  news.team_id = static_cast<uint32_t>(team->id);
  news.send_time = dateText(lobby.now());
  news.int_send_time = lobby.now();
  news.map_id = team->map;
  news.activity_id = team->activity;
  news.battle_type = team->type;
  // A repeated invitation starts the queue anew, so no robot waits in it twice.
  team->coming.clear();
  for (const auto& member : army->members) {
    auto* mate = lobby.world.player(member.role_id);
    if (!mate || mate == &player) continue;
    // Robots only queue up here. letNextComeIn brings them in, and join checks each again, since
    // the team may be full by then.
    if (mate->is_robot && !teamOf(lobby, mate->role_id)) team->coming.push_back(mate->role_id);
    lobby.send(*mate, news);
  }
}

std::string onCreate(Call& call, const XMO_Team_Base_Create& ask, XMO_Team_Base_Create_Result&) {
  auto& [lobby, peer, player] = call;
  // A map counts only if the table marks it with sale_in.
  const bool isMap = lobby.content.table("map_info").find("map_id", ask.cur_map_id)["sale_in"].truth();
  const bool isDeathMatch = ask.battle_type == BATTLE_TYPE::DEATH_MATCH_TYPE;
  if (!player.army_id || teamOf(lobby, player.role_id) || !BATTLE_TYPE::isTeamBattleType(ask.battle_type)) {
    return notPossible;
  }
  uint32_t map = ask.cur_map_id;
  // A death match may name its maps in a list instead. Where cur_map_id is not for sale and
  // map_ids holds 7 and 9, the team gets 7. Other types are refused below without a map for sale.
  if (!isMap && isDeathMatch && !ask.map_ids.empty()) map = ask.map_ids.front().map_id;
  if (!isMap && !isDeathMatch) return "SERVER_ERROR_NO_MAP";
  const auto* event = findActivity(ask.activity_id);
  // Activity 0 means none. Any other must be known and belong to the battle type asked for.
  if (ask.activity_id && (!event || event->battle_type != ask.battle_type)) return notPossible;
  // The creator is the sole member and so the leader, which invite below requires. The team must
  // therefore be in the list before invite is called.
  lobby.teams.push_back({.id = static_cast<int32_t>(lobby.world.newID()),
                         .activity = ask.activity_id,
                         .type = ask.battle_type,
                         .map = map,
                         .members = {player.role_id},
                         .coming = {}});
  invite(lobby, player);
  return {};
}

// At most one robot a call, so a tick adds one. It leaves the queue whether or not it gets in;
// otherwise one that cannot join would block those behind it.
void letNextComeIn(Lobby& lobby, Team& team) {
  if (team.coming.empty()) return;
  const auto* mate = lobby.world.player(team.coming.front());
  team.coming.erase(team.coming.begin());
  if (mate && join(lobby, &team, *mate).empty()) tell(lobby, team);
}

// The best other clan that can send as many robots.
std::vector<const StoredPlayer*> opponentsOf(const Lobby& lobby, const Team& team) {
  const uint32_t own = lobby.world.player(team.members.front())->army_id;
  std::vector<const StoredPlayer*> best;
  for (const auto* army : rankedArmies(lobby, true)) {
    std::vector<const StoredPlayer*> fighters;
    for (const auto& member : army->members) {
      const auto* player = lobby.world.player(member.role_id);
      // Robots beyond the team's own size are not taken, so the opponents never outnumber the
      // team.
      if (player && player->is_robot && fighters.size() < team.members.size()) fighters.push_back(player);
    }
    // Only a larger group replaces the best so far, so the earlier clan wins a tie. For a team of
    // three, clans with 2, 3 and 3 robots yield the second. With no clan large enough the result
    // is shorter than the team, and it is empty if no other clan has robots.
    if (army->army_id != own && fighters.size() > best.size()) best = fighters;
  }
  return best;
}

// The line-up that both sides see before clans fight each other.
void showOpponents(Lobby& lobby, const Team& team) {
  // Works the opponents out by itself, as enterBattle does afterwards. Both must use opponentsOf,
  // or the line-up shown would not be the one that fights.
  const auto& leader = *lobby.world.player(team.members.front());
  XMO_Legion_Arena_Fight_Info info;
  info.map_id = team.map;
  info.battle_type = team.type;
  if (const auto* army = lobby.world.army(leader.army_id)) {
    info.army_name = army->army_name;
    info.army_icon = army->army_icon;
  }
  const auto add = [&](auto& members, uint32_t role) {
    auto& player = *lobby.world.player(role);
    members.push_back({player.nickname, usedTank(player).model_id, rankOf(lobby, player)});
  };
  for (const uint32_t role : team.members) add(info.members, role);
  for (const auto* opponent : opponentsOf(lobby, team)) {
    const auto* army = lobby.world.army(opponent->army_id);
    // Set again for each opponent, but they all come from one clan. Without opponents that side
    // stays blank.
    info.match_army_name = army->army_name;
    info.match_army_icon = army->army_icon;
    add(info.match_members, opponent->role_id);
  }
  for (const uint32_t role : team.members) lobby.send(*lobby.world.player(role), info);
}

// Asks for seats for the people in the team and hands the robots over separately. Call it once for
// a Started team whose time has come: it charges the players and moves the team on to Leaving.
void enterBattle(Lobby& lobby, Team& team) {
  std::vector<Fighter> party;
  Battles::Robots robots;
  for (const uint32_t role : team.members) {
    const auto& player = *lobby.world.player(role);
    (player.is_robot ? robots.friends : party).push_back(fighterOf(lobby, player));
  }
  auto setup = battleOf(team.type, team.map, team.activity);
  if (team.type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) {
    // The first side is the team with its robots, the second is filled from the opponents below.
    ClanBattle battle{team.type, {{lobby.world.player(team.members.front())->army_id, team.members}, {}}};
    for (const auto* opponent : opponentsOf(lobby, team)) {
      robots.opponents.push_back(fighterOf(lobby, *opponent));
      battle.sides[1].army_id = opponent->army_id;
      battle.sides[1].roles.push_back(opponent->role_id);
    }
    // The id ties the battle to its record in lobby.clanBattles. The record is dropped again below
    // if there are no seats.
    setup.clanBattle = lobby.world.newID();
    lobby.clanBattles[setup.clanBattle] = std::move(battle);
  }
  const auto seats = lobby.battles.join(setup, party, robots);
  if (seats.empty()) lobby.clanBattles.erase(setup.clanBattle);
  // seats[i] belongs to party[i], so the order of party must not change after the join.
  for (size_t i = 0; i < party.size(); ++i) {
    auto& player = *lobby.world.player(party[i].role_id);
    // Without seats everyone is refused and nobody pays energy or a ticket.
    if (seats.empty()) {
      XMO_Team_Base_Request_Battle_Server_Info_Result refusal;
      refusal.err_code = 1;
      refusal.err_info = "SERVER_ERROR_NO_MAP";
      lobby.send(player, refusal);
      continue;
    }
    chargeEnergy(lobby, player, team.type, team.activity);
    if (team.activity) useTicket(lobby, player, team.activity, team.type);
    XMO_Team_Base_Battle_Server_Info info;
    describeSeat(lobby, seats[i], info);
    info.battle_type = team.type;
    info.activity_id = team.activity;
    lobby.send(player, info);
  }
  // Also after a refusal, so that tickTeams clears the team away. Entered at 1000, it is removed
  // from 1015 on.
  team.status = Team::Leaving;
  team.nextAt = lobby.now() + leavingSeconds;
}

// Answers first, then tells the clan how the team stands.
template <class Ask, class Answer, class Rule>
void addTeamRule(Lobby& lobby, Rule rule) {
  // The rule is copied into the handler, which outlives this call.
  lobby.take<Ask>([rule](Call& call, const Ask& ask) {
    Answer answer;
    answer.err_info = rule(call, ask, answer);
    answer.err_code = !answer.err_info.empty();
    call.lobby.send(call.player, answer);
    // Looked up only after the rule has run, since the rule may have created, joined or left the
    // team. Whoever has left has none now, so leaveTeam tells the others itself.
    const auto* team = teamOf(call.lobby, call.player.role_id);
    if (answer.err_code == 0 && team) tell(call.lobby, *team);
  });
}

}  // namespace

// Works in any status and does nothing for a player without a team. The team goes on while a
// person is left in it and is removed when only robots or nobody remain.
void leaveTeam(Lobby& lobby, uint32_t roleID) {
  auto* team = teamOf(lobby, roleID);
  if (!team) return;
  std::erase(team->members, roleID);
  const auto heir = std::find_if(team->members.begin(), team->members.end(),
                                 [&](uint32_t role) { return !lobby.world.player(role)->is_robot; });
  if (heir != team->members.end()) {
    // Moves the first person to the front and keeps the others in order: robot A, robot B, person
    // C becomes C, A, B. If a person leads already, nothing moves.
    std::rotate(team->members.begin(), heir, heir + 1);  // no robot leads
    XMO_Team_Base_Remove gone;
    gone.team_id = team->id;
    // Before tell, because the leaver may still watch as a clan mate: he loses his own team first,
    // then sees it as one without him.
    lobby.send(*lobby.world.player(roleID), gone);
    tell(lobby, *team);
  } else {
    // remove finds the watchers through the first member, so the leaver is put back for that last
    // message.
    team->members = {roleID};
    remove(lobby, team->id);
  }
}

// Returns an empty string once the team is Started. Only the leader can start it, and only while
// it gathers. Everyone is checked before anything changes, so one player without energy leaves the
// team as it was.
std::string startTeam(Lobby& lobby, uint32_t roleID) {
  auto* team = teamOf(lobby, roleID);
  if (!team || team->members.front() != roleID || team->status != Team::Gathering) return notPossible;
  for (const uint32_t role : team->members) {
    auto& player = *lobby.world.player(role);
    // Robots are not checked, as enterBattle charges only people.
    if (player.is_robot) continue;
    if (energyOf(lobby, player) < energyCost(lobby, player, team->type, team->activity)) {
      return "SERVER_ERROR_NOT_ENOUGH_OF_ENERGY";
    }
    auto missing = team->activity ? missingForEvent(lobby, player, team->activity, team->type) : "";
    if (!missing.empty()) return missing;
  }
  // Robots still on their way no longer come, not even if the start is taken back; that takes a
  // new invitation.
  team->coming.clear();
  team->status = Team::Started;
  const bool searches = team->type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  // A clan battle started at 1000 begins from 1005 on, and until then it can be called off. Other
  // types are due at the next tick.
  team->nextAt = lobby.now() + (searches ? searchSeconds : 0);
  return {};
}

void tellTeam(Lobby& lobby, uint32_t roleID) {
  if (const auto* team = teamOf(lobby, roleID)) tell(lobby, *team);
}

void tickTeams(Lobby& lobby) {
  // remove erases from lobby.teams, which would upset the loop over it, so the ids are collected
  // first.
  std::vector<int32_t> gone;
  for (auto& team : lobby.teams) {
    if (team.status == Team::Gathering) letNextComeIn(lobby, team);
    // nextAt counts only once the team has started: first as the time of the battle, then as the
    // time of removal.
    if (team.status == Team::Gathering || lobby.now() < team.nextAt) continue;
    if (team.status == Team::Leaving) {
      gone.push_back(team.id);
      continue;
    }
    if (team.type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) showOpponents(lobby, team);
    enterBattle(lobby, team);
  }
  for (const int32_t id : gone) remove(lobby, id);
}

void sendTeams(Lobby& lobby, StoredPlayer& player) {
  XMO_Team_Base_Infos list;
  for (const auto& team : lobby.teams) {
    const auto* leader = lobby.world.player(team.members.front());
    // Without the first test, a player in no clan would match any leader whose army_id is 0 as
    // well. He gets an empty list instead.
    if (player.army_id && leader->army_id == player.army_id) {
      list.team_list.push_back(describe(lobby, team, player.role_id));
    }
  }
  lobby.send(player, list);
}

void addTeamRules(Lobby& lobby) {
  addTeamRule<XMO_Team_Base_Create, XMO_Team_Base_Create_Result>(lobby, onCreate);
  addTeamRule<XMO_Team_Base_Join, XMO_Team_Base_Join_Result>(lobby, [](Call& call, const auto& ask, auto&) {
    auto& teams = call.lobby.teams;
    // An unknown id becomes a null team, which join refuses.
    const auto team = std::find_if(teams.begin(), teams.end(), [&](const auto& t) { return t.id == ask.team_id; });
    return join(call.lobby, team == teams.end() ? nullptr : &*team, call.player);
  });
  addTeamRule<XMO_Team_Base_Prepare, XMO_Team_Base_Prepare_Result>(
      lobby, [](Call& call, const auto&, auto&) { return startTeam(call.lobby, call.player.role_id); });
  addTeamRule<XMO_Team_LegionVsLegion_Unprepare, XMO_Team_LegionVsLegion_Unprepare_Result>(
      lobby, [](Call& call, const auto&, auto&) {
        auto* team = teamOf(call.lobby, call.player.role_id);
        // Any member may call the start off, but not once the team is Leaving, because enterBattle
        // has run by then.
        if (!team || team->status != Team::Started) return std::string(notPossible);
        team->status = Team::Gathering;
        return std::string();
      });
  // Whoever leaves must have lost the team before the answer comes, or is asked again whether to leave it.
  addTeamRule<XMO_Team_Base_Leave, XMO_Team_Base_Leave_Result>(lobby, [](Call& call, const auto&, auto&) {
    leaveTeam(call.lobby, call.player.role_id);
    return std::string();
  });
  // Changes nothing and just confirms.
  addTeamRule<XMO_Team_Base_Refuse_Join, XMO_Team_Base_Refuse_Join_Result>(
      lobby, [](Call&, const auto&, auto&) { return std::string(); });
  // Has no answer of its own, so it is not registered through addTeamRule.
  lobby.take<XMO_Team_Base_Invite>([](Call& call, const XMO_Team_Base_Invite&) { invite(call.lobby, call.player); });
}

}  // namespace karvo
