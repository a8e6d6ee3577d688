#pragma once

#include <cstdint>
#include <deque>
#include <vector>

#include "base/Handle.h"
#include "net/packet/Forward.h"
#include "net/packet/Record.h"
#include "world/World.h"

namespace karvo {

class GameplayWorld;

// Hears both servers for a battle. A message counts at once, or waits until the remote clock reaches its frame.
class GameplayWorldNetworkObject : public WorldNetworkObject {
 public:
  static constexpr size_t MOST_WAITING = 10'000;

  explicit GameplayWorldNetworkObject(GameplayWorld& world);

  // Begins a simulation step, and ends it. The loader calls update() alone while it waits for the battle.
  void preUpdate();
  void update(double dt) override;
  void dispose() override;

  void sendMsg(const XMO_Interface& message);
  void sendFrameSyncPkg();
  // A server that breaks the rules: the session ends with its usual error.
  void leave(const char* reason);

  void onDataReceived(const MessagePtr& message);
  size_t waiting() const { return pending_.size(); }

 private:
  struct Route;
  struct Pending {
    int32_t frame;
    MessagePtr message;
  };
  static const std::vector<Route>& routes();
  static const Route* find(const XMO_Interface& message);

  int32_t battleFrame(uint32_t frame) const;  // none lies beyond the battle's end
  int32_t getBulletFlyFrame(double distance, int32_t frame) const;
  bool isOwnPickup(const XMO_BC_EntityEvent& event) const;
  void receive(const MessagePtr& message);
  void queue(int32_t frame, const MessagePtr& message);
  void dispatch(const XMO_Interface& message);
  void drain();
  void updateNetworkTest(double dt);

  // What the battle is. These are in BattleInformation.cpp.
  void staticGameInfoHandler(const XMO_BC_StaticGameInfo_1_8_0& info);
  void staticPlayerInfoHandler(const XMO_BC_StaticPlayerInfo& info);
  void staticGameInfoOverHandler(const XMO_BC_StaticGameInfoOver& info);
  void dynamicGameInfoHandler(const XMO_BC_DynamicGameInfo& info);
  void dynamicPlayerInfoHandler(const XMO_BC_DynamicPlayerInfo& info);
  void playerStatusHandler(const XMO_BC_PlayerStatus& status);
  void playerSkillInfoHandler(const XMO_BC_PlayerSkillInfo& info);

  void loginFailedHandler(const XMO_Login_Failed& message);
  void disconnectedHandler(const XMO_BC_Disconnected& message);
  void refuse(const std::string& reason);
  void playerUserCmdsHandler(const XMO_BC_PlayerUserCmds& batch);
  void frameSyncHandler(const XMO_BC_FrameSync& sync);
  void playerMoveCorrectHandler(const XMO_BC_PlayerMoveCorrect& correction);
  void specialEventHandler(const XMO_BC_BattleSpecialEvent& event);
  void tutorialMissionHandler(const XMO_BC_Freshman_Mission_Info& mission);
  void tutorialMissionProgressHandler(const XMO_BC_Freshman_Mission_Progress& progress);
  void castSkillResponseHandler(const XMO_BC_CastSkillResponse& response);
  void gameOverHandler(const XMO_BC_GameOver& message);
  void specialEffectHandler(const XMO_BC_SpecialEffect& effect);
  void entityEventHandler(const XMO_BC_EntityEvent& event);
  void propInfoHandler(const XMO_BC_PropInfo& info);
  void mineInfoHandler(const XMO_BC_MineInfo& info);
  void arrowInfoEventHandler(const XMO_BC_Arrow_Info& info);
  void pathPointHandler(const XMO_BC_PathPoint& point);
  void aiStateHandler(const XMO_BC_AIState& state);

  GameplayWorld& world_;
  std::vector<Handle> hooks_;
  double frameSyncInterval_ = 0;  // seconds until the next one
  double netTestTimer_ = 0;       // seconds until an unstable line is open again
  std::deque<Pending> pending_;   // by their frames, and by their arrival within one
  bool isBroken_ = false;
};

}  // namespace karvo
