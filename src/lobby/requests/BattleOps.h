#pragma once

#include <optional>
#include <vector>

#include "lobby/requests/NetOp.h"

namespace karvo::op {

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

// Teams for team battles. The callbacks of a success get no message.
class LegionTeam : public NetOp {
 public:
  explicit LegionTeam(Connection* connection, bool ignoreNetworkError = true);
  void createLegionTeam(uint32_t mapID, uint32_t activityID, uint32_t battleType, const std::vector<uint32_t>& mapIDs,
                        Callback succeed = {}, Callback failed = {});
  void joinLegionTeam(uint32_t teamID, const std::vector<uint32_t>& mapIDs, Callback succeed = {},
                      Callback failed = {});
  void prepareLegionTeam(Callback succeed = {}, Callback failed = {});
  void leaveLegionTeam(Callback succeed = {}, Callback failed = {});
  void unPrepareLegionTeam(Callback succeed = {}, Callback failed = {});
  void refuseJoinTeam(uint32_t teamID, Callback succeed = {}, Callback failed = {});

  // Invites the legion on the lobby session, where that is online.
  static void inviteLegionTeam();

  // Set while an unprepare is outstanding: a battle server pushed meanwhile is not published.
  static bool isUnPrepare();
  static void setUnPrepare(bool value);

 protected:
  const Rules& rules() const override;
};

// Teams with which one clan challenges another.
class GageTeam : public NetOp {
 public:
  explicit GageTeam(Connection* connection, bool ignoreNetworkError = true);
  void requestGageTeam(uint32_t armyID, Callback succeed = {}, Callback failed = {});
  void acceptGageTeam(uint32_t teamID, Callback succeed = {}, Callback failed = {});
  void refuseGageTeam(uint32_t teamID, Callback succeed = {}, Callback failed = {});
  void startGageTeam(uint32_t teamID, Callback succeed = {}, Callback failed = {});
  void disbandGageTeam(uint32_t teamID, Callback succeed = {}, Callback failed = {});
  void quitTeam(uint32_t teamID, Callback succeed = {}, Callback failed = {});
  void requestJoinGageTeam(uint32_t msgID, uint32_t teamID, Callback succeed = {}, Callback failed = {});
  void refuseJoinGageTeam(uint32_t msgID, uint32_t teamID, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;

 private:
  template <class Request>
  void requestTeam(uint32_t teamID, Callback succeed, Callback failed);
};

}  // namespace karvo::op
