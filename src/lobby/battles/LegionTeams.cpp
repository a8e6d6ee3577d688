#include <algorithm>

#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/requests/GameDataManager.h"
#include "net/packet/Clan.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"

namespace karvo {

namespace {

// The members found each other and are on their way: nobody can join any more.
bool isUnderWay(const XMO_Team_Base_Info& team) {
  return team.battle_type == BATTLE_TYPE::LEGION_ENCOUNTER_TYPE && team.team_status != 0;
}

// The battle list, once it has rows.
BattleUIBase* battleList() {
  auto* screen = BattleUIBase::instance();
  return screen && screen->isLoadResourcesCompleted() ? screen : nullptr;
}

// The row that the player's team belongs to in the tab that is open.
BattleListItem* rowOf(const XMO_Team_Base_Info& team, uint32_t playMode) {
  auto* screen = battleList();
  if (!screen) return nullptr;
  for (auto* item : screen->items()) {
    if (item->playMode() != playMode) continue;
    if (playMode == BATTLE_PLAY_MODE::TEAM && item->map_id() == static_cast<uint32_t>(team.map_id)) return item;
    if (playMode == BATTLE_PLAY_MODE::EVENT && item->activityID() == static_cast<uint32_t>(team.activity_id)) {
      return item;
    }
    if (playMode == BATTLE_PLAY_MODE::DEATH_MATCH) return item;
  }
  return nullptr;
}

}  // namespace

Shared<XMO_Team_Base_Info> GameManager::myLegionTeam() const {
  auto mine =
      std::find_if(legionTeamList.begin(), legionTeamList.end(), [](const auto& team) { return team->has_self != 0; });
  return mine == legionTeamList.end() ? nullptr : *mine;
}

void GameManager::showQuitTeamDialog(std::function<void()> callback) {
  quitTeamCallback_ = std::move(callback);
  Presenter::instance().createDialog({.content = "BATTLE_OUT_TEAM", .mode = 3, .style = 1, .yes = [] {
                                        if (auto* game = instance()) game->quitTeam();
                                      }});
}

void GameManager::quitTeam() {
  if (!haveAnyTeam()) return;
  Presenter::instance().createWaiting();
  GameDataManager::requestData(
      GameDataManager::LEGION_TEAM_LEAVE_TYPE, true,
      [](const op::Reply&) {
        Presenter::instance().setWaitingPrepared();
        auto* game = instance();
        if (!game) return;
        if (const auto callback = game->quitTeamCallback_) callback();
      },
      [](const op::Reply&) { Presenter::instance().destoryWaiting(); });
}

void GameManager::handlerXMOLegionTeamInfos(const XMO_Team_Base_Infos& teams) {
  legionTeamList.clear();
  for (const auto& team : teams.team_list) {
    if (!isUnderWay(team)) legionTeamList.push_back(std::make_shared<XMO_Team_Base_Info>(team));
  }
  auto* screen = battleList();
  if (screen && last_select_battle_play_mode == BATTLE_PLAY_MODE::LEGION_TEAMS) {
    screen->enterListViewByMode(BATTLE_PLAY_MODE::LEGION_TEAMS);
  }
}

void GameManager::handlerXMOLegionTeamInfo(const Shared<XMO_Team_Base_Info>& team) {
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
    auto* states = StateController::instance();
    auto* lobby = ExhibitionUIBase::instance();
    if (team->team_status != 0 && !BattleUIBase::instance() && lobby && states &&
        states->currentId() == StateId::ExhibitionState) {
      lobby->enterBattleUI();
    }
    if (auto* row = rowOf(*team, last_select_battle_play_mode)) row->showLegionTeam(team);
  }
  if (isUnderWay(*team)) std::erase(legionTeamList, team);
}

void GameManager::handlerXMOLegionTeamRemove(const XMO_Team_Base_Remove& push) {
  const auto mine = myLegionTeam();
  if (auto* screen = battleList(); screen && mine && mine->team_id == push.team_id) {
    for (auto* item : screen->items()) item->showLegionTeam(nullptr);
  }
  delTeamByTeamID(push.team_id);
}

size_t GameManager::delTeamByTeamID(int32_t teamId) {
  auto team = std::find_if(legionTeamList.begin(), legionTeamList.end(),
                           [&](const auto& other) { return other->team_id == teamId; });
  const auto index = static_cast<size_t>(team - legionTeamList.begin());
  if (team != legionTeamList.end()) legionTeamList.erase(team);
  return index;
}

}  // namespace karvo
