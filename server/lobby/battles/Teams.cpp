/*
 * Keeps the teams with which clan mates go into battle together, from the invitation to the moment
 * when clients let go of them. A team goes from Gathering to Started by startTeam, and from there
 * enterBattle makes it Leaving; tickTeams drives what depends on time by comparing nextAt with the
 * clock. The first member is the leader and also determines the clan, so a team in the list must
 * never be empty. Teams lie in one vector, so pointers to them end when a team is added or
 * removed. Client requests run through addTeamRule, which answers and then tells the clan.
 */
#include "server/lobby/battles/Teams.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "net/packet/Clan.h"
#include "server/lobby/Player.h"
#include "server/lobby/battles/Activities.h"
#include "server/lobby/battles/BattleRules.h"
#include "server/lobby/clan/ClanNews.h"
#include "server/lobby/clan/Clans.h"

namespace karvo {

namespace {

constexpr char notPossible[] = "SERVER_ERROR_TEAM_CAN_NOT_JOIN";
constexpr size_t mostMembers = 4;
constexpr uint32_t searchSeconds = 5;     // for an opponent
constexpr uint32_t leavingSeconds = 15;   // clients count down while they still see the team
constexpr uint32_t courtesySeconds = 15;  // in which robots leave places to players
constexpr uint32_t robotsPatience = 300;  // for a player who joins their team

// Finds the team of a role. The first match is enough, because creating and joining both refuse
// someone who has a team.
Team* teamOf(Lobby& lobby, uint32_t roleID) {
  for (auto& team : lobby.teams) {
    if (std::find(team.members.begin(), team.members.end(), roleID) != team.members.end()) return &team;
  }
  return nullptr;
}

Team* teamByID(Lobby& lobby, int32_t id) {
  const auto team = std::find_if(lobby.teams.begin(), lobby.teams.end(), [&](const auto& t) { return t.id == id; });
  return team == lobby.teams.end() ? nullptr : &*team;
}

bool isInClanOf(Lobby& lobby, const Team& team, const StoredPlayer& player) {
  // The check for 0 keeps players without a clan from counting as mates of each other.
  return player.army_id && lobby.world.player(team.members.front())->army_id == player.army_id;
}

// Depends on the reader: has_self is true for members alone, so the message is built anew for each
// recipient.
XMO_Team_Base_Info describe(Lobby& lobby, const Team& team, uint32_t forRole) {
  XMO_Team_Base_Info info;
  info.team_id = team.id;
  info.map_id = static_cast<int32_t>(team.map);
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
    // Read after the member was added, so places count from 1.
    member.join_idx = static_cast<uint32_t>(info.members.size());
    info.has_self |= role == forRole;
  }
  return info;
}

// Those who may see the team: its clan.
template <class Function>
void eachWatcher(Lobby& lobby, const Team& team, Function function) {
  const auto* leader = lobby.world.player(team.members.front());
  for (const uint32_t role : lobby.online()) {
    if (lobby.world.player(role)->army_id == leader->army_id) function(*lobby.world.player(role));
  }
}

void tell(Lobby& lobby, const Team& team) {
  // A team that is leaving has had its last news from enterBattle, which must not be replaced by
  // an invitation.
  if (team.status != Team::Leaving) {
    changeTeamNews(lobby, team,
                   team.status == Team::Started         ? MSG_TYPE_ELAMT_Prepare
                   : team.members.size() >= mostMembers ? MSG_TYPE_ELAMT_Full
                                                        : MSG_TYPE_ELAMT_Invite);
  }
  eachWatcher(lobby, team, [&](StoredPlayer& player) {
    auto info = describe(lobby, team, player.role_id);
    lobby.send(player, info);
  });
}

void remove(Lobby& lobby, int32_t id) {
  // Takes an id and looks the team up again, as a pointer kept by the caller may no longer fit. An
  // id that is gone is ignored.
  const auto* team = teamByID(lobby, id);
  if (!team) return;
  if (team->status != Team::Leaving) changeTeamNews(lobby, *team, MSG_TYPE_ELAMT_Close);
  // Has to come before the erase, because the watchers are found through the team's leader.
  eachWatcher(lobby, *team, [&](StoredPlayer& player) {
    XMO_Team_Base_Remove gone;
    gone.team_id = id;
    lobby.send(player, gone);
  });
  lobby.teams.erase(lobby.teams.begin() + (team - lobby.teams.data()));
}

std::string join(Lobby& lobby, Team* team, const StoredPlayer& player) {
  const auto* leader = team ? lobby.world.player(team->members.front()) : nullptr;
  // The order matters: a null team stops the check at once, and the clan is compared only for a
  // team that is still gathering and has a place. A player who already belongs to a team is
  // refused, even if it is this one.
  const bool isPossible = team && team->status == Team::Gathering && team->members.size() < mostMembers &&
                          isInClanOf(lobby, *team, player) && !teamOf(lobby, player.role_id);
  if (!isPossible) return notPossible;
  // No robot leads players.
  const bool leads = leader->is_robot && !player.is_robot;
  // Ends the long wait set by letRobotInvite, so the robots that were invited start to come with
  // the next tick.
  if (leads) team->nextAt = lobby.now();
  team->members.insert(leads ? team->members.begin() : team->members.end(), player.role_id);
  postAnswer(lobby, *team, player, MSG_TYPE_ELAMT_Join);
  return {};
}

// The clan reads the invitation in its news; the robots come one after another, where players leave them a place.
void invite(Lobby& lobby, const StoredPlayer& player) {
  auto* team = teamOf(lobby, player.role_id);
  const auto* army = lobby.world.army(player.army_id);
  // Only the leader's invitation counts.
  if (!team || !army || team->members.front() != player.role_id) return;
  postInvitation(lobby, *team);
  // A new invitation builds the queue afresh, so nobody stands in it twice.
  team->coming.clear();
  for (const auto& member : army->members) {
    const auto* mate = lobby.world.player(member.role_id);
    // Skips the leader as well, who is in a team by now.
    if (!mate || teamOf(lobby, mate->role_id)) continue;
    if (mate->is_robot) team->coming.push_back(mate->role_id);
    // One free mate online is enough to hold the robots back. If there is none, nextAt stays as it
    // is.
    if (lobby.isOnline(mate->role_id)) team->nextAt = lobby.now() + courtesySeconds;
  }
}

std::string onCreate(Call& call, const XMO_Team_Base_Create& ask, XMO_Team_Base_Create_Result&) {
  auto& [lobby, peer, player] = call;
  const bool isMap = lobby.content.table("map_info").find("map_id", ask.cur_map_id)["sale_in"].truth();
  const bool isDeathMatch = ask.battle_type == BATTLE_TYPE::DEATH_MATCH_TYPE;
  if (!player.army_id || teamOf(lobby, player.role_id) || !BATTLE_TYPE::isTeamBattleType(ask.battle_type)) {
    return notPossible;
  }
  uint32_t map = ask.cur_map_id;
  // A death match may come without a valid current map; the first map of its list then takes its
  // place.
  if (!isMap && isDeathMatch && !ask.map_ids.empty()) map = ask.map_ids.front().map_id;
  if (!isMap && !isDeathMatch) return "SERVER_ERROR_NO_MAP";
  const auto* event = findActivity(ask.activity_id);
  // An activity must exist and have the battle type that was asked for.
  if (ask.activity_id && (!event || event->battle_type != ask.battle_type)) return notPossible;
  lobby.teams.push_back({.id = static_cast<int32_t>(lobby.world.newID()),
                         .activity = ask.activity_id,
                         .type = ask.battle_type,
                         .map = map,
                         .members = {player.role_id},
                         .coming = {}});
  // Follows the push, since invite finds the team through its member. The clan hears of it from
  // addTeamRule afterwards.
  invite(lobby, player);
  return {};
}

void letNextComeIn(Lobby& lobby, Team& team) {
  if (team.coming.empty()) return;
  const auto* mate = lobby.world.player(team.coming.front());
  // Taken from the queue before the attempt, so a robot that cannot join is not tried again.
  // nextAt stays put, which lets one robot in per tick.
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
      if (player && player->is_robot && fighters.size() < team.members.size()) fighters.push_back(player);
    }
    // Strictly more is needed to replace the best, so the higher rank wins a tie. For a team of
    // three, clans with 2, 3 and 3 robots give the second. The result may be smaller than the
    // team, or empty.
    if (army->army_id != own && fighters.size() > best.size()) best = fighters;
  }
  return best;
}

// The line-up that both sides see before clans fight each other.
void showOpponents(Lobby& lobby, const Team& team) {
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
  // enterBattle asks for the opponents again in the same tick; both calls must choose alike, or
  // the line-up shown would differ from the battle.
  for (const auto* opponent : opponentsOf(lobby, team)) {
    const auto* army = lobby.world.army(opponent->army_id);
    info.match_army_name = army->army_name;
    info.match_army_icon = army->army_icon;
    add(info.match_members, opponent->role_id);
  }
  for (const uint32_t role : team.members) lobby.send(*lobby.world.player(role), info);
}

void enterBattle(Lobby& lobby, Team& team) {
  std::vector<Fighter> party;
  BattleHost::Robots robots;
  // Players go into the party and robots among the friends. The seats returned follow the party,
  // so its order must stay as built here.
  for (const uint32_t role : team.members) {
    const auto& player = *lobby.world.player(role);
    (player.is_robot ? robots.friends : party).push_back(fighterOf(lobby, player));
  }
  auto setup = battleOf(team.type, team.map, team.activity);
  std::vector<const StoredPlayer*> opponents;
  if (team.type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) {
    // The first side is this team; the second is filled from the opponents below.
    ClanBattle battle{team.type, {{lobby.world.player(team.members.front())->army_id, team.members}, {}}, team.news};
    opponents = opponentsOf(lobby, team);
    for (const auto* opponent : opponents) {
      robots.opponents.push_back(fighterOf(lobby, *opponent));
      battle.sides[1].army_id = opponent->army_id;
      battle.sides[1].roles.push_back(opponent->role_id);
    }
    setup.clanBattle = lobby.world.newID();
    // Stored under its id before the join, so that the entry exists by the time the host reports
    // the end of the clan battle. A failed join takes it out again.
    lobby.clanBattles[setup.clanBattle] = std::move(battle);
  }
  const auto seats = lobby.battles.join(setup, party, robots);
  if (seats.empty()) {
    lobby.clanBattles.erase(setup.clanBattle);
    changeTeamNews(lobby, team, MSG_TYPE_ELAMT_Close);
  } else {
    postBattle(lobby, team, opponents);
  }
  // Goes over the players alone, so robots pay no energy and use no ticket.
  for (size_t i = 0; i < party.size(); ++i) {
    auto& player = *lobby.world.player(party[i].role_id);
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
  // Also set when no seat was found, so the team is removed after the delay in either case.
  team.status = Team::Leaving;
  team.nextAt = lobby.now() + leavingSeconds;
}

// Answers first, then tells the clan how the team stands.
template <class Ask, class Answer, class Rule>
void addTeamRule(Lobby& lobby, Rule rule) {
  lobby.take<Ask>([rule](Call& call, const Ask& ask) {
    Answer answer;
    // The rule returns "" for success; any other text makes the error code 1.
    answer.err_info = rule(call, ask, answer);
    answer.err_code = !answer.err_info.empty();
    call.lobby.send(call.player, answer);
    // Looked up after the rule has run, because the rule may have created, joined or left a team.
    // After leaving there is none, and leaveTeam has told the clan itself.
    const auto* team = teamOf(call.lobby, call.player.role_id);
    if (answer.err_code == 0 && team) tell(call.lobby, *team);
  });
}

}  // namespace

void leaveTeam(Lobby& lobby, uint32_t roleID) {
  auto* team = teamOf(lobby, roleID);
  if (!team) return;
  std::erase(team->members, roleID);
  // Looks for the first player among those who remain. If a player already leads, that is the one
  // found, and the rotation changes nothing.
  const auto heir = std::find_if(team->members.begin(), team->members.end(),
                                 [&](uint32_t role) { return !lobby.world.player(role)->is_robot; });
  if (heir != team->members.end()) {
    // Robots A and B, player C and robot D become C, A, B, D: the heir moves to the front and the
    // others keep their order.
    std::rotate(team->members.begin(), heir, heir + 1);  // no robot leads
    XMO_Team_Base_Remove gone;
    gone.team_id = team->id;
    lobby.send(*lobby.world.player(roleID), gone);
    tell(lobby, *team);
    forgetAnswer(lobby, *team, roleID);
  } else {
    // With no player left the team ends. The leaver is put back because remove reads the clan from
    // the first member.
    team->members = {roleID};
    remove(lobby, team->id);
  }
}

std::string startTeam(Lobby& lobby, uint32_t roleID) {
  auto* team = teamOf(lobby, roleID);
  if (!team || team->members.front() != roleID || team->status != Team::Gathering) return notPossible;
  // Every player is checked before the team changes, so a refusal leaves it gathering with its
  // queue intact. Robots need neither energy nor tickets.
  for (const uint32_t role : team->members) {
    auto& player = *lobby.world.player(role);
    if (player.is_robot) continue;
    if (energyOf(lobby, player) < energyCost(lobby, player, team->type, team->activity)) {
      return "SERVER_ERROR_NOT_ENOUGH_OF_ENERGY";
    }
    auto missing = team->activity ? missingForEvent(lobby, player, team->activity, team->type) : "";
    if (!missing.empty()) return missing;
  }
  team->coming.clear();
  team->status = Team::Started;
  const bool searches = team->type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  // A clan battle waits five seconds, in which a member can still call it off; other types enter
  // at the next tick.
  team->nextAt = lobby.now() + (searches ? searchSeconds : 0);
  return {};
}

void tellTeam(Lobby& lobby, uint32_t roleID) {
  if (const auto* team = teamOf(lobby, roleID)) tell(lobby, *team);
}

void tickTeams(Lobby& lobby) {
  // Ids are collected and removed after the loop, since erasing within it would shift the teams
  // being walked over.
  std::vector<int32_t> gone;
  for (auto& team : lobby.teams) {
    if (lobby.now() < team.nextAt) continue;
    // A robot still leads when the time is up, so no player has joined; join would have put one in
    // front.
    const bool isAbandoned = team.status == Team::Gathering && lobby.world.player(team.members.front())->is_robot;
    if (team.status == Team::Leaving || isAbandoned) {
      gone.push_back(team.id);
      continue;
    }
    if (team.status == Team::Gathering) {
      letNextComeIn(lobby, team);
      continue;
    }
    if (team.type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) showOpponents(lobby, team);
    // Changes the status to Leaving and sets nextAt, so a later tick removes the team.
    enterBattle(lobby, team);
  }
  for (const int32_t id : gone) remove(lobby, id);
}

bool letRobotInvite(Lobby& lobby, const StoredPlayer& player, uint32_t type) {
  const auto* army = lobby.world.army(player.army_id);
  if (!army || !BATTLE_TYPE::isTeamBattleType(type)) return false;
  uint32_t map = 0;
  for (const auto& row : lobby.content.table("map_info")) {
    const bool isOpen = row["sale_in"].truth() && row["level_required"].number() <= levelOf(lobby, player);
    // The first map on sale that the player's level allows is kept.
    if (isOpen && map == 0) map = row.whole("map_id");
  }
  for (const auto& member : army->members) {
    const auto* mate = lobby.world.player(member.role_id);
    // The first robot of the clan without a team becomes the leader, and one team is opened per
    // call.
    if (!mate->is_robot || teamOf(lobby, mate->role_id)) continue;
    auto& team = lobby.teams.emplace_back();
    team.id = static_cast<int32_t>(lobby.world.newID());
    team.type = type;
    team.map = map;
    team.members = {mate->role_id};
    invite(lobby, *mate);
    // Set after invite, which may have written the shorter courtesy time. The robots in the queue
    // then wait until a player joins and takes the lead.
    team.nextAt = lobby.now() + robotsPatience;
    tell(lobby, team);
    return true;
  }
  return false;
}

void sendTeams(Lobby& lobby, StoredPlayer& player) {
  XMO_Team_Base_Infos list;
  for (const auto& team : lobby.teams) {
    if (isInClanOf(lobby, team, player)) {
      list.team_list.push_back(describe(lobby, team, player.role_id));
    }
  }
  lobby.send(player, list);
}

void addTeamRules(Lobby& lobby) {
  addTeamRule<XMO_Team_Base_Create, XMO_Team_Base_Create_Result>(lobby, onCreate);
  addTeamRule<XMO_Team_Base_Join, XMO_Team_Base_Join_Result>(lobby, [](Call& call, const auto& ask, auto&) {
    return join(call.lobby, teamByID(call.lobby, ask.team_id), call.player);
  });
  addTeamRule<XMO_Team_Base_Prepare, XMO_Team_Base_Prepare_Result>(
      lobby, [](Call& call, const auto&, auto&) { return startTeam(call.lobby, call.player.role_id); });
  addTeamRule<XMO_Team_LegionVsLegion_Unprepare, XMO_Team_LegionVsLegion_Unprepare_Result>(
      lobby, [](Call& call, const auto&, auto&) {
        auto* team = teamOf(call.lobby, call.player.role_id);
        if (!team || team->status != Team::Started) return std::string(notPossible);
        // startTeam emptied the queue, so no more robots come unless the leader invites again.
        team->status = Team::Gathering;
        return std::string();
      });
  // Whoever leaves must have lost the team before the answer comes, or is asked again whether to leave it.
  addTeamRule<XMO_Team_Base_Leave, XMO_Team_Base_Leave_Result>(lobby, [](Call& call, const auto&, auto&) {
    leaveTeam(call.lobby, call.player.role_id);
    return std::string();
  });
  addTeamRule<XMO_Team_Base_Refuse_Join, XMO_Team_Base_Refuse_Join_Result>(
      lobby, [](Call& call, const auto& ask, auto&) {
        const auto* team = teamByID(call.lobby, ask.team_id);
        // A refusal is posted only for someone who could have been asked: a clan mate without a
        // team, while the team gathers. Otherwise it is ignored, and the answer is still a
        // success.
        const bool isAsked = team && team->status == Team::Gathering && !teamOf(call.lobby, call.player.role_id);
        if (isAsked && isInClanOf(call.lobby, *team, call.player)) {
          postAnswer(call.lobby, *team, call.player, MSG_TYPE_ELAMT_Refuse);
        }
        return std::string();
      });
  lobby.take<XMO_Team_Base_Invite>([](Call& call, const XMO_Team_Base_Invite&) { invite(call.lobby, call.player); });
}

}  // namespace karvo
