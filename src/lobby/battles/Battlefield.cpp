#include "lobby/battles/Battlefield.h"

#include "base/ConstTypes.h"
#include "lobby/battles/Battles.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/analytics/Burstly.h"
#include "net/Connection.h"
#include "net/packet/Battle.h"
#include "net/packet/Lists.h"
#include "net/packet/Record.h"

namespace karvo::op {

const NetOp::Rules& Battlefield::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Battlefield_Operate_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Battlefield_MapList::record},
      {&XMO_BC_Battlefield_JoinWar_Succeed::record},
      {&XMO_Battlefield_BattleServerInfo::record},
      {&XMO_Join_Battlefield_Death_Match_Result::record, ReplyRule::Result, "err_info"},
  };
  static constexpr Rules rules{"Battlefield", Send::Standard, false, replies};
  return rules;
}

Battlefield::Battlefield(Connection* connection, bool ignoreNetworkError)
    : NetOp(connection, {}, {}, ignoreNetworkError) {}

void Battlefield::getList(Callback succeed, Callback failed) {
  request(XMO_Battlefield_GetList(), std::move(succeed), std::move(failed));
}

void Battlefield::renewList(uint32_t battlefieldType, Callback succeed, Callback failed) {
  XMO_Battlefield_RenewList message;
  message.battlefield_type_id = battlefieldType;
  request(message, std::move(succeed), std::move(failed));
}

void Battlefield::joinWar(uint32_t type, uint32_t map, uint32_t activityID, Callback succeed, Callback failed) {
  XMO_Join_Battlefield message;
  message.battle_type = type;
  message.map_id = map;
  message.activity_id = activityID;
  if (!request(message, std::move(succeed), std::move(failed))) return;
  battleType = type;
  mapID = map;
  auto& analytics = AnalyticsIOS::state();
  analytics.currentBattleMapId = map;
  if (BATTLE_TYPE::isTeamBattleType(type)) {
    analytics.currentBattleTypeUint = 1;
    analytics.currentBattleType = "Team";
  } else if (type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE) {
    analytics.currentBattleTypeUint = 3;
    analytics.currentBattleType = "FandK";
  } else if (type == BATTLE_TYPE::FREE_MULTI_PLAY_TYPE) {
    analytics.currentBattleTypeUint = 2;
    analytics.currentBattleType = "Free For All";
  }
}

void Battlefield::joinDeathMatchWar(const std::optional<std::vector<uint32_t>>& mapIDs, Callback succeed,
                                    Callback failed) {
  XMO_Join_Battlefield_Death_Match message;
  if (mapIDs) {
    auto& maps = message.avai_map_list.emplace();
    for (const uint32_t id : *mapIDs) maps.emplace_back().map_id = id;
  }
  request(message, std::move(succeed), std::move(failed));
}

void Battlefield::complete(Reply& reply) {
  if (!reply.as<XMO_Battlefield_BattleServerInfo>()) return;
  reply.number = mapID;
  reply.battleType = battleType;
}

void Battlefield::onServerResponsed(const MessagePtr& message) {
  NetOp::onServerResponsed(message);
  // From here on this operation may be gone.
  const auto server = as<XMO_Battlefield_BattleServerInfo>(message);
  if (!server && !as<XMO_BC_Battlefield_JoinWar_Succeed>(message.get())) return;
  // The next results screen may report scores and show an advert again.
  GameCenterIOS::state().isScoresReported = false;
  Burstly::isInterstitialTakeover() = false;
  if (server) Battles::instance().battleID = server->role_battle_id;
}

uint32_t Battlefield::getBonusType(uint32_t bonusID) {
  if (bonusID == 0 || bonusID > 60) return BONUS_TYPE_UNKNOWN;
  return bonusID <= 20 ? BONUS_TYPE_STANDARD : (bonusID - 1) / 10;
}

bool Battlefield::isBonusDouble(uint32_t bonusID) { return bonusID % 10 == 2; }

uint32_t Battlefield::getBetType(uint32_t bonusID) {
  if (bonusID <= 100 || bonusID > 300) return BET_TYPE_UNKNOWN;
  return bonusID <= 200 ? BET_TYPE_FUND : BET_TYPE_MONEY;
}

}  // namespace karvo::op
