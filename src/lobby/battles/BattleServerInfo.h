#pragma once

#include <cstdint>
#include <string>

#include "net/packet/Forward.h"

namespace karvo {

// What it takes to log in to a battle server. The session id is a key: never log it.
struct BattleServerInfo {
  uint32_t role_id = 0;
  uint32_t session_id = 0;
  std::string bs_ip;
  uint32_t bs_port = 0;

  static BattleServerInfo of(const XMO_Battlefield_BattleServerInfo& reply);
  // A team's message does not name the role: it is the player's own.
  static BattleServerInfo of(const XMO_Team_Base_Battle_Server_Info& push);
};

}  // namespace karvo
