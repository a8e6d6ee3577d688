#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/packet/Social.h"

namespace karvo {

class Lobby;

// What is cheaper for a while. Sales are for one thing and bought by their keyword; actives hold for all
// purchases of their kind.
class Sales {
 public:
  // The share of the normal price that is to be paid.
  double ofThing(uint32_t now, uint32_t type, uint32_t modelID, const std::string& keyword) const;
  double ofKind(uint32_t now, uint32_t type) const;
  // Of the energy that a battle costs; an active names a set of BATTLE_TYPE_FLAG.
  double ofBattle(uint32_t now, uint32_t battleType) const;

  // Both last so many seconds from now on and are told to everybody.
  void addSale(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds);
  void addActive(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds);

  // What runs, with the seconds that are left.
  XMO_Sales_Promotion_List sales(uint32_t now) const;
  XMO_Active_Promotion_List actives(uint32_t now) const;

 private:
  template <class Entry>
  struct Running {
    Entry entry;
    uint32_t until;
  };
  std::vector<Running<XMO_Sales_Promotion_List_sales_map_sales_info>> sales_;
  std::vector<Running<XMO_Active_Promotion_List_active_map_active_info>> actives_;
  uint32_t lastKeyword_ = 0;
};

}  // namespace karvo
