#pragma once

#include "net/packet/Battle.h"

namespace karvo {

class GameplayWorld;
class Player;

// What the server decides about one tank, applied on its frame; and, of the local player, the way of its commands.
class PlayerNetworkObject {
 public:
  explicit PlayerNetworkObject(Player& player);

  // Once the batch is complete.
  void sendPendingMoves();

  void gettingShotHandler(const XMO_BC_PlayerGettingShot& shot);
  void rebornHandler(const XMO_BC_PlayerReborn& rebirth);
  void effectHandler(const XMO_BC_PlayerEffect& effect);
  void rewardHandler(const XMO_BC_PlayerReward& reward);
  void itemHandler(const XMO_BC_PlayerItem& item);
  void explosionHandler(const XMO_BC_Explosion& explosion);
  void dismissHandler(const XMO_BC_PlayerDismiss& dismissal);
  void techTriggedHandler(const XMO_BC_TechTrigged& trigger);

 private:
  void gettingShot(const XMO_BC_PlayerGettingShot& shot, Player* shooter);
  void die(const XMO_BC_PlayerGettingShot& shot, Player* shooter);

  Player& player_;
  GameplayWorld& world_;
};

}  // namespace karvo
