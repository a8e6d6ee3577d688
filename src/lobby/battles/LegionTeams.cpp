/*
 * Keeps the list of clan teams in step with the server's messages and tells listeners what became
 * of the player's own team. A full list replaces everything, a single team is added or replaced by
 * its id, and a removal takes one out. Leaving runs from the dialog through quitTeam and its
 * request to the stored callback.
 */
#include "lobby/battles/LegionTeams.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "lobby/Lists.h"
#include "lobby/Presenter.h"
#include "lobby/battles/Battles.h"
#include "lobby/requests/WaitingRequest.h"
#include "net/packet/Clan.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

namespace {

// The members found each other and are on their way: nobody can join any more.
bool isUnderWay(const XMO_Team_Base_Info& team) {
  return team.battle_type == BATTLE_TYPE::LEGION_ENCOUNTER_TYPE && team.team_status != 0;
}

}  // namespace

// The player's team is the first one marked has_self, and null if there is none; haveAnyTeam rests
// on this.
Shared<XMO_Team_Base_Info> LegionTeams::myLegionTeam() const {
  auto mine =
      std::find_if(legionTeamList.begin(), legionTeamList.end(), [](const auto& team) { return team->has_self != 0; });
  return mine == legionTeamList.end() ? nullptr : *mine;
}

uint32_t LegionTeams::playMode(const XMO_Team_Base_Info& team) {
  // The event test comes first, so a death match that belongs to an activity stands under EVENT,
  // not DEATH_MATCH.
  if (team.activity_id != 0 || team.battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) return BATTLE_PLAY_MODE::EVENT;
  return team.battle_type == BATTLE_TYPE::DEATH_MATCH_TYPE ? BATTLE_PLAY_MODE::DEATH_MATCH : BATTLE_PLAY_MODE::TEAM;
}

void LegionTeams::showQuitTeamDialog(std::function<void()> callback) {
  // There is room for one callback; a later call replaces it.
  quitTeamCallback_ = std::move(callback);
  Presenter::instance().createDialog(
      {.content = "BATTLE_OUT_TEAM", .mode = DialogModes::DIALOG_NO_MODE, .style = 1, .yes = [] {
         LegionTeams::instance().quitTeam();
       }});
}

void LegionTeams::quitTeam() {
  if (!haveAnyTeam()) return;
  requestWaiting(GameDataManager::LEGION_TEAM_LEAVE_TYPE, {}, [] {
    // The callback is copied before it runs, because it may itself lead to showQuitTeamDialog,
    // which would overwrite the function while it is being executed.
    if (const auto callback = LegionTeams::instance().quitTeamCallback_) callback();
  });
}

void LegionTeams::handlerXMOLegionTeamInfos(const XMO_Team_Base_Infos& teams) {
  legionTeamList.clear();
  for (const auto& team : teams.team_list) {
    if (!isUnderWay(team)) legionTeamList.push_back(std::make_shared<XMO_Team_Base_Info>(team));
  }
  // Raised even when nothing changed, and with null if the player's team is missing or was just
  // left out as under way.
  signalOwnTeam.execute(myLegionTeam());
}

void LegionTeams::handlerXMOLegionTeamInfo(const Shared<XMO_Team_Base_Info>& team) {
  std::stable_sort(team->members.begin(), team->members.end(),
                   [](const auto& a, const auto& b) { return a.join_idx < b.join_idx; });
  auto listed = std::find_if(legionTeamList.begin(), legionTeamList.end(),
                             [&](const auto& other) { return other->team_id == team->team_id; });
  if (listed == legionTeamList.end()) {
    legionTeamList.push_back(team);
  } else {
    *listed = team;
  }
  if (team->has_self) {
    const auto* states = FiniteStateMachine::instance();
    const bool isInLobby = states && states->currentId() == StateId::ExhibitionState;
    auto& presenter = Presenter::instance();
    // Any update of the own team that is not started, or that arrives outside the lobby, clears an
    // earlier start.
    startedTeam = team->team_status != 0 && isInLobby ? team : nullptr;
    if (startedTeam && !presenter.isOpen(Screen::Battle)) {
      Battles::instance().last_select_battle_play_mode = playMode(*team);
      presenter.open(Screen::Battle);
    }
    signalOwnTeam.execute(team);
  }
  // Removed only after the signal, so listeners still find the team in the list. The comparison is
  // by pointer, which works because this very pointer was stored above.
  if (isUnderWay(*team)) std::erase(legionTeamList, team);
}

void LegionTeams::handlerXMOLegionTeamRemove(const XMO_Team_Base_Remove& push) {
  // Looked up before the deletion, since afterwards the own team could no longer be found.
  const auto mine = myLegionTeam();
  // The list first: who hears the signal looks there.
  delTeamByTeamID(push.team_id);
  if (mine && mine->team_id == push.team_id) signalOwnTeam.execute(nullptr);
}

size_t LegionTeams::delTeamByTeamID(int32_t teamId) {
  auto team = std::find_if(legionTeamList.begin(), legionTeamList.end(),
                           [&](const auto& other) { return other->team_id == teamId; });
  // The position must be taken before erasing, which invalidates the iterator. For an unknown id
  // it equals the size of the list: 3 with three teams.
  const auto index = static_cast<size_t>(team - legionTeamList.begin());
  if (team != legionTeamList.end()) legionTeamList.erase(team);
  return index;
}

}  // namespace karvo
