#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// What the clan screens last asked for. The player's own clan is Corps.
struct ClanRecords {
  static ClanRecords& instance() { return Application::current()->ensure<ClanRecords>(); }

  Shared<XMO_Army_Create_Succeed> army;
  Shared<XMO_Army_List> army_list;
  Shared<XMO_Army_List> search_army_list;
  Shared<XMO_Player_List> search_player_list;
  std::string search_key;
  std::string found_clans_key, found_players_key;  // that the two lists answer
  bool search_first_army = false;
  uint32_t army_detail_id = 0;
  Shared<XMO_Army_Info> army_details;  // of the clan viewed last
  Shared<XMO_Legion_Vs_Legion_List> legionVsLegionList;
  Shared<XMO_Legion_Arena_Cup_Info> legionArenaCupInfo;
  Shared<XMO_Legion_Arena_Fight_Info> legionArenaFightInfo;
  bool needShowFightInfo = false;
};

}  // namespace karvo
