#include "screens/social/NewsAnswers.h"

#include <utility>

#include "base/ConstTypes.h"
#include "lobby/Presenter.h"
#include "lobby/battles/BattleMaps.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/JoinChecks.h"
#include "lobby/requests/WaitingRequest.h"
#include "net/packet/Clan.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/social/ChatUIBase.h"

namespace karvo {

namespace {

// The tab of the battle list on which the team stands; nothing for a kind that has none.
void choosePlayMode(const XMO_Legion_Arena_Message& team) {
  auto& mode = Battles::instance().last_select_battle_play_mode;
  if (team.activity_id != 0 || team.battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) {
    mode = BATTLE_PLAY_MODE::EVENT;
  } else if (team.battle_type == BATTLE_TYPE::LEGION_ENCOUNTER_TYPE) {
    mode = BATTLE_PLAY_MODE::TEAM;
  } else if (team.battle_type == BATTLE_TYPE::DEATH_MATCH_TYPE) {
    mode = BATTLE_PLAY_MODE::DEATH_MATCH;
  }
}

void prepareJoinTeam(const XMO_Legion_Arena_Message& team) {
  requestWaiting(GameDataManager::LEGION_TEAM_JOIN_TYPE, {team.team_id, BattleMaps::getCanPlayMaps()}, [team] {
    if (auto* panel = ExclamationUIBase::instance()) panel->dispose();
    choosePlayMode(team);
    Presenter::instance().open(Screen::Battle);
  });
}

}  // namespace

void answerRequest(int32_t messageId, bool isWelcome) {
  if (!ChatUIBase::takesTap(isWelcome ? "AllowButton" : "refuseButton")) return;
  requestWaiting(isWelcome ? GameDataManager::ALLOW_JOIN_ARMY_TYPE : GameDataManager::DIFFUSE_JOIN_ARMY_TYPE,
                 {messageId});
}

void joinTeam(const XMO_Legion_Arena_Message& invitation) {
  if (!ChatUIBase::takesTap("AllowButton")) return;
  const auto again = [invitation] { joinTeam(invitation); };
  const auto join = [invitation] { prepareJoinTeam(invitation); };
  if (JoinChecks::canJoinTeam(invitation, again, join)) join();
}

void refuseTeam(uint32_t teamId) {
  if (ChatUIBase::takesTap("refuseButton")) requestWaiting(GameDataManager::LEGION_TEAM_REFUSE_JOIN_TYPE, {teamId});
}

}  // namespace karvo
