#pragma once

#include <optional>
#include <vector>

#include "lobby/requests/NetOp.h"

namespace karvo::op {

// The list of battles, and the way into one.
class Battlefield : public NetOp {
 public:
  static constexpr uint32_t BATTLEFIELD_TYPE_STANDARD = 1;
  static constexpr uint32_t BATTLEFIELD_TYPE_ELITE = 2;
  static constexpr uint32_t BATTLEFIELD_TYPE_CASINO = 3;
  static constexpr uint32_t BATTLEFIELD_TYPE_PERMIUM = 4;
  static constexpr uint32_t BONUS_TYPE_UNKNOWN = 0;
  static constexpr uint32_t BONUS_TYPE_STANDARD = 1;
  static constexpr uint32_t BONUS_TYPE_KILL = 2;
  static constexpr uint32_t BONUS_TYPE_FUND = 3;
  static constexpr uint32_t BONUS_TYPE_MONEY = 4;
  static constexpr uint32_t BONUS_TYPE_EXPLOIT = 5;
  static constexpr uint32_t BET_TYPE_UNKNOWN = 0;
  static constexpr uint32_t BET_TYPE_FUND = 1;
  static constexpr uint32_t BET_TYPE_MONEY = 2;

  explicit Battlefield(Connection* connection, bool ignoreNetworkError = true);
  void getList(Callback succeed = {}, Callback failed = {});
  void renewList(uint32_t battlefieldType, Callback succeed = {}, Callback failed = {});
  // Succeeds with an XMO_Battlefield_BattleServerInfo, the map as number and the battle type.
  void joinWar(uint32_t battleType, uint32_t mapID, uint32_t activityID, Callback succeed = {}, Callback failed = {});
  // Without maps the team's own are meant. Succeeds without a message; the battle server comes later.
  void joinDeathMatchWar(const std::optional<std::vector<uint32_t>>& mapIDs, Callback succeed = {},
                         Callback failed = {});

  static uint32_t getBonusType(uint32_t bonusID);
  static bool isBonusDouble(uint32_t bonusID);
  static uint32_t getBetType(uint32_t bonusID);

  uint32_t battleType = 0;  // of the last joinWar
  uint32_t mapID = 0;

 protected:
  const Rules& rules() const override;
  void complete(Reply& reply) override;
  void onServerResponsed(const MessagePtr& message) override;
};

}  // namespace karvo::op
