#pragma once

#include <optional>
#include <vector>

#include "lobby/requests/NetOp.h"

namespace karvo::op {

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
