// What a row's buttons do: the way into its battle, alone or with a team.
#include <algorithm>

#include "base/ConstTypes.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/account/Energy.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleMaps.h"
#include "lobby/battles/JoinChecks.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/WaitingRequest.h"
#include "net/packet/Clan.h"
#include "screens/battles/BattleLegionTeamUIBase.h"
#include "screens/battles/BattleListItem.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/frame/MenuBar.h"
#include "ui/display/UIImage.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

// The keys are the names that buttons carry as their callback. startLoading sets one of them,
// "onCreateTeamClicked", from code, so a renamed key must be changed there too.
const Handlers& BattleListItem::handlers() const {
  using B = BattleListItem;
  static const Handlers table{
      {"onJoinBattleButtonClicked", &B::onJoinBattleButtonClicked},
      {"onCreateTeamClicked", &B::onCreateTeamClicked},
      {"onTeamJoinBattleClicked", &B::onTeamJoinBattleClicked},
      {"onInviteButtonClicked", &B::onInviteButtonClicked},
      {"onStopMatchingClicked", &B::onStopMatchingClicked},
  };
  return table;
}

// Lets the handlers ignore a tap that belongs to a drag of the list. A row outside a list has
// never scrolled.
bool BattleListItem::hasScrolled() const {
  const auto* list = scrollBar();
  return list && list->dragHappened();
}

uint32_t BattleListItem::cost() const {
  // An event has its own price; other battles cost what their type costs.
  return activity_ ? activity_->date.fuel_cost : Energy::instance().energyCost(types().shown);
}

// Holds the row weakly, because a dialog or an answer from the server can outlast the list. The
// tapped view is handed on only while the row still lives and is not disposed of.
std::function<void()> BattleListItem::again(Handler handler, UIView* tapped) {
  return [row = weak_from_this(), handler, tapped] {
    const auto self = std::static_pointer_cast<BattleListItem>(row.lock());
    if (self && !self->disposed()) std::invoke(handler, *self, tapped);
  };
}

// ---- Into the battle

void BattleListItem::onJoinBattleButtonClicked(UIView* tapped) {
  if (hasScrolled()) return;
  // A callback that the tutorial has waiting takes this tap in place of the join.
  if (const auto completed = GameStepManager::instance().show_hl_completed()) return completed();
  const auto join = &BattleListItem::onJoinBattleButtonClicked;
  // Each check that fails keeps the retry and ends the tap here; the retry then runs all checks
  // from the start. The one for energy passes no view, so a join that goes on after it makes no
  // tap sound.
  if (!JoinChecks::isWithoutTeam(again(join, tapped)) || !JoinChecks::hasEnergy(cost(), again(join))) return;
  // Only FFA and TEAM rows check their map here.
  if (kind_ <= TEAM && !JoinChecks::canPlay(mapId())) return;
  // Only now: a tap that leads to a question makes the question's sound.
  if (tapped) Presenter::instance().playSound(tapped->soundname);
  enterBattle();
}

void BattleListItem::enterBattle() {
  if (kind_ != DEATH_MATCH) {
    // Sends the type for playing alone, which for a TEAM row is not the one it shows. The activity
    // is 0 when this is no event.
    return requestWaiting(GameDataManager::BATTLE_JOIN_TYPE, {types().alone, mapId(), activityId()},
                          [] { Presenter::instance().playSound("enter_battle"); });
  }
  // The server picks the map, so it gets all those that can be played. Its answer starts the
  // countdown here, while the other kinds only play a sound.
  requestWaiting(GameDataManager::BATTLE_JOIN_DEATH_MATCH_TYPE, {Value(BattleMaps::getCanPlayMaps())},
                 [row = weak_from_this()] {
                   const auto self = std::static_pointer_cast<BattleListItem>(row.lock());
                   if (self && !self->disposed()) self->playCountDown(true);
                 });
}

void BattleListItem::playCountDown(bool isAlone) {
  screen_.playCountDown({mapId(), types().shown, activityId(), isAlone});
}

// ---- The team

void BattleListItem::onCreateTeamClicked(UIView* tapped) {
  if (hasScrolled()) return;
  // The same button opens the panel and leaves it: when the panel already lies on this row, the
  // tap means leaving.
  if (screen_.hasTeam(*this)) {
    // The team may be gone before the answer comes; either way the panel ends closed.
    const auto close = [row = weak_from_this()] {
      const auto self = std::static_pointer_cast<BattleListItem>(row.lock());
      if (self && !self->disposed()) self->closeTeam();
    };
    // Without a team there is nothing to wait for and the panel closes at once. Otherwise the
    // check has been given the closing for later.
    if (JoinChecks::isWithoutTeam(close)) closeTeam();
    return;
  }
  const auto open = again(&BattleListItem::onCreateTeamClicked, tapped);
  if (!JoinChecks::isWithoutTeam(open) || !JoinChecks::hasEnergy(cost(), open)) return;
  // activity_ is set here, since only event rows can show this type.
  if (types().shown == BATTLE_TYPE::LEGION_VS_LEGION_TYPE && !JoinChecks::canFightForClan(*activity_)) return;
  openTeam();
  // The server knows of no team yet. One is created with the first invitation, so until then the
  // panel shows just the player.
  screen_.team().setVirtualTeamMember(types().shown);
}

void BattleListItem::openTeam() {
  // Comes first, as it gives the row that had the panel its poster back. It does nothing when the
  // panel is already here.
  screen_.addLegionTeamView(this);
  button().setVisible(false);
  if (auto* leave = child("legion_team_button")) {
    // Shown even where canFormTeam is false, as for a clan battle, because it is the way out of
    // the panel.
    leave->setVisible(true);
    leave->at<UIImage>("icon").setFrame("LegionTeam_Leave_Icon.png");
  }
  screen_.team().showTitle(title());
}

void BattleListItem::closeTeam() {
  // A late answer must not close the panel after it has moved to another row.
  if (screen_.hasTeam(*this)) screen_.addLegionTeamView(nullptr);
}

void BattleListItem::onTeamJoinBattleClicked(UIView* tapped) {
  if (hasScrolled()) return;
  const auto team = LegionTeams::instance().myLegionTeam();
  // A panel without a team behind it holds only the player, who then joins alone with all the
  // usual checks.
  if (!team) return onJoinBattleButtonClicked(tapped);
  // The team's own type decides and not this row's. A type that is neither of these sends nothing.
  if (team->battle_type == BATTLE_TYPE::DEATH_MATCH_TYPE) {
    requestWaiting(GameDataManager::LEGION_TEAM_DEATH_MATCH_PREPARE_TYPE);
  } else if (BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(team->battle_type))) {
    requestWaiting(GameDataManager::LEGION_TEAM_PREPARE_TYPE);
  }
}

void BattleListItem::onInviteButtonClicked(UIView*) {
  // The handler ignores its view, so the retry needs none.
  if (!JoinChecks::hasEnergy(cost(), again(&BattleListItem::onInviteButtonClicked))) return;
  // An existing team only needs the invitation; otherwise the team is created first, for this
  // row's battle.
  if (LegionTeams::instance().haveAnyTeam()) return op::LegionTeam::inviteLegionTeam();
  requestWaiting(GameDataManager::LEGION_TEAM_CREATE_TYPE,
                 {mapId(), activityId(), types().shown, BattleMaps::getCanPlayMaps()});
}

void BattleListItem::onStopMatchingClicked(UIView* tapped) {
  if (hasScrolled()) return;
  const auto team = LegionTeams::instance().myLegionTeam();
  const uint32_t own = RoleManager::currentRoleID();
  // The player leads when the member with their role id carries the leader mark.
  const bool isLeader = team && std::ranges::any_of(team->members, [own](const auto& member) {
                          return member.role_id == own && member.is_team_leader != 0;
                        });
  // The leader keeps the team, which then forms again.
  if (isLeader) return requestWaiting(GameDataManager::LEGION_TEAM_UNPREPARE_TYPE);
  // Other members leave the team instead. If that needs a question first, the retry comes back
  // here and closes the panel once there is no team.
  if (JoinChecks::isWithoutTeam(again(&BattleListItem::onStopMatchingClicked, tapped))) closeTeam();
}

}  // namespace karvo
