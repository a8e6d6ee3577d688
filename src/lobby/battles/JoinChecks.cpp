/*
 * Decides whether the player may enter a battle or a team. A check returns true when the way is
 * free; otherwise it shows a dialog or passes a callback to whatever removes the obstacle, and
 * returns false. canJoinTeam chains the checks with short-circuiting, so the player meets one
 * obstacle at a time.
 */
#include "lobby/battles/JoinChecks.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleMaps.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/PlayerGoods.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

// Returns false so that a check can be written as a condition followed by || and the refusal.
bool refuse(const char* reason) {
  Presenter::instance().createDialog({.content = reason});
  return false;
}

}  // namespace

bool JoinChecks::isWithoutTeam(Again again) {
  if (!LegionTeams::instance().haveAnyTeam()) return true;
  LegionTeams::instance().showQuitTeamDialog(std::move(again));
  return false;
}

// A price that is not loaded yet does not hold the player back. A cost equal to the current energy
// passes: 10 of 10 is enough, while 11 opens the refill.
bool JoinChecks::hasEnergy(uint32_t cost, Again again) {
  const auto& price = Energy::instance().energyPrice;
  if (!price || cost <= price->energy_current) return true;
  Energy::instance().fillEnergy(std::move(again));
  return false;
}

bool JoinChecks::canPlay(uint32_t mapId) {
  return BattleMaps::canPlay(mapId) || refuse("SERVER_ERROR_TEAM_CAN_NOT_JOIN");
}

bool JoinChecks::canFightForClan(const BattleActivityInfo& activity) {
  const auto* player = PlayerAccount::player();
  if (!player || Corps::instance().id == 0) return refuse("LEGION_VS_LEGION_JOIN_BATTLE_NO_CORPS");
  // The joining time is in seconds and the start in milliseconds. The comparison is strict: who
  // joined at second 1,000 may fight in an event that starts at 1,000,001, but not in one that
  // starts at 1,000,000.
  return int64_t{player->join_army_time} * 1000 < activity.activityStartTime ||
         refuse("LEGION_VS_LEGION_JOIN_BATTLE_NEW_JOIN_ARMY");
}

namespace {

bool canPlayThere(const XMO_Legion_Arena_Message& invitation) {
  const auto map = GameTables::MAP_INFO().find("map_id", invitation.map_id);
  const auto* player = PlayerAccount::player();
  // Events bring their own level, and wars of clans their own map.
  const bool isOpen = invitation.activity_id != 0 || (player && player->level >= map.whole("level_required"));
  const bool isThere = invitation.battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE ||
                       (map && BattleMaps::isDownloaded(invitation.map_id));
  return (isOpen && isThere) || refuse("SERVER_ERROR_TEAM_CAN_NOT_JOIN");
}

// Passes when no war of clans is running. Without a known date, now is 0, which lies before every
// start time above 0.
bool canFightInRunningWar() {
  const int64_t now = PlayerGoods::nowDate().value_or(0);
  return std::ranges::all_of(BattleActivities::instance().battleActivitys(), [now](const auto& activity) {
    const bool runs = activity->activityStartTime <= now && now <= activity->activityEndTime();
    return !runs || activity->date.battle_type != BATTLE_TYPE::LEGION_VS_LEGION_TYPE ||
           JoinChecks::canFightForClan(*activity);
  });
}

}  // namespace

bool JoinChecks::canJoinTeam(const XMO_Legion_Arena_Message& invitation, Again again, Again join) {
  // The team comes before the energy, so nobody is asked to refill while still bound to another
  // team. Each obstacle gets its own callback: again after leaving the team, join after the
  // refill.
  if (!isWithoutTeam(std::move(again)) ||
      !hasEnergy(BattleActivities::energyCost(invitation.battle_type, invitation.activity_id), std::move(join)))
    return false;
  const bool isWar = invitation.battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  return (!isWar || canFightInRunningWar()) && canPlayThere(invitation);
}

}  // namespace karvo
