#include "lobby/battles/JoinChecks.h"

#include "base/ConstTypes.h"
#include "lobby/Presenter.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleMaps.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Corps.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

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
  return int64_t{player->join_army_time} * 1000 < activity.activityStartTime ||
         refuse("LEGION_VS_LEGION_JOIN_BATTLE_NEW_JOIN_ARMY");
}

bool JoinChecks::canJoinTeam(const XMO_Team_Base_Info& team, const Again& again) {
  const auto type = static_cast<uint32_t>(team.battle_type);
  const auto activity = BattleActivities::instance().getBattleActivityInfo(static_cast<uint32_t>(team.activity_id));
  const uint32_t cost = activity ? activity->date.fuel_cost : Energy::instance().energyCost(type);
  return isWithoutTeam(again) &&
         (type == BATTLE_TYPE::DEATH_MATCH_TYPE || canPlay(static_cast<uint32_t>(team.map_id))) &&
         hasEnergy(cost, again) &&
         (!activity || activity->date.battle_type != BATTLE_TYPE::LEGION_VS_LEGION_TYPE || canFightForClan(*activity));
}

}  // namespace karvo
