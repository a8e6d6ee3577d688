#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/packet/Social.h"

namespace karvo {

class Lobby;
struct StoredPlayer;

// What is cheaper for a while. Sales are for one thing and bought by their keyword; actives hold for all
// purchases of their kind.
class Sales {
 public:
  // The share of the normal price that this player is to pay.
  double ofThing(const Lobby& lobby, const StoredPlayer& player, uint32_t type, uint32_t modelID,
                 const std::string& keyword) const;
  // After a purchase: an offer that allows only so many has one less for this player, who hears of it.
  void use(Lobby& lobby, StoredPlayer& player, const std::string& keyword);
  double ofKind(uint32_t now, uint32_t type) const;
  // Of the energy that a battle costs; an active names a set of BATTLE_TYPE_FLAG.
  double ofBattle(uint32_t now, uint32_t battleType) const;

  // Both last so many seconds from now on and are told to everybody. Each player can use the sale `count` times; 0 is
  // without limit.
  void addSale(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds, uint32_t count = 0);
  void addActive(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds);

  // Each day (UTC) brings offers of its own, which follow from the date; called as often as the loop turns.
  void planDay(Lobby& lobby);
  bool hasPlan = true;

  // What runs, with the seconds that are left.
  XMO_Sales_Promotion_List sales(uint32_t now, const StoredPlayer& player) const;
  XMO_Active_Promotion_List actives(uint32_t now) const;

 private:
  template <class Entry>
  struct Running {
    Entry entry;
    uint32_t until;
  };
  void tellSales(Lobby& lobby) const;

  std::vector<Running<XMO_Sales_Promotion_List_sales_map_sales_info>> sales_;
  std::vector<Running<XMO_Active_Promotion_List_active_map_active_info>> actives_;
  uint32_t lastKeyword_ = 0;
  uint32_t plannedDay_ = 0;
};

}  // namespace karvo
