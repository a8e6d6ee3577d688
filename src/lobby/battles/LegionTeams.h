#pragma once

#include <cstdint>
#include <functional>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

struct BattleServerInfo;

// Teams of clan mates who go into battle together.
class LegionTeams {
 public:
  static LegionTeams& instance() { return Application::current()->ensure<LegionTeams>(); }
  LegionTeams();

  SharedList<XMO_Team_Base_Info> legionTeamList;
  Shared<BattleServerInfo> battleServerInfo;  // of a team's battle, until the loader takes it
  Shared<XMO_Team_Base_Info> startedTeam;     // the player's own, until the battle list has shown its start

  Shared<XMO_Team_Base_Info> myLegionTeam() const;
  bool haveAnyTeam() const { return myLegionTeam() != nullptr; }
  // The tab of the battle list, of BATTLE_PLAY_MODE, on which the team stands.
  static uint32_t playMode(const XMO_Team_Base_Info& team);
  // Asks first; the callback runs once the team is left.
  void showQuitTeamDialog(std::function<void()> callback);
  void joinTeam() {}  // joining is a request: LEGION_TEAM_JOIN_TYPE
  void quitTeam();
  void handlerXMOLegionTeamInfos(const XMO_Team_Base_Infos& teams);
  void handlerXMOLegionTeamInfo(const Shared<XMO_Team_Base_Info>& team);
  void handlerXMOLegionTeamRemove(const XMO_Team_Base_Remove& push);
  size_t delTeamByTeamID(int32_t teamId);

  Signal<const Shared<XMO_Team_Base_Info>&> signalOwnTeam{"LegionTeams.ownTeam"};  // null: it is gone
  Signal<> signalStartFailed{"LegionTeams.startFailed"};                           // no battle server for the team

 private:
  std::function<void()> quitTeamCallback_;
  Handle clan_;  // whose teams go with it
};

}  // namespace karvo
