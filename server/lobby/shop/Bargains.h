#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "net/packet/Social.h"

namespace karvo {

class Lobby;
class Peer;
struct StoredPlayer;

// What is cheaper for a while. Sales are for one thing and bought by their keyword; actives hold for all
// purchases of their kind.
class Bargains {
 public:
  // The share of the normal price that the player is to pay.
  double ofThing(uint32_t now, uint32_t role, uint32_t type, uint32_t modelID, const std::string& keyword) const;
  double ofKind(uint32_t now, uint32_t type) const;
  // Of the energy that a battle costs; an active names a set of BATTLE_TYPE_FLAG.
  double ofBattle(uint32_t now, uint32_t battleType) const;

  // Both last so many seconds from now on and are told to everybody. Each player may use the sale so many times; 0 is
  // without end.
  void addSale(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds, uint32_t count = 0);
  void addActive(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds);

  // The player has bought the thing, and learns how often the sale still holds.
  void count(Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t modelID, const std::string& keyword);

  // Each day (UTC) brings offers of its own, which follow from the date; called as often as the loop turns.
  void planDay(Lobby& lobby);
  bool hasPlan = true;

  // The running sales one by one, from that place on, as reports of purchases want them.
  void tellEach(const Lobby& lobby, const StoredPlayer& player, size_t first = 0) const;

  // The sales that run for the player, who may have grown into more, and what was used of them.
  void tell(const Lobby& lobby, const StoredPlayer& player) const;
  // What runs, with the seconds that are left.
  XMO_Active_Promotion_List actives(uint32_t now) const;

 private:
  template <class Entry>
  struct Running {
    Entry entry;
    uint32_t until;
  };
  using Sale = Running<XMO_Sales_Promotion_List_sales_map_sales_info>;
  const Sale* find(uint32_t now, uint32_t type, uint32_t modelID, const std::string& keyword) const;
  void tellSales(Lobby& lobby) const;
  void tellEach(Lobby& lobby, size_t first) const;
  uint32_t timesUsed(uint32_t role, const std::string& keyword) const;

  std::vector<Sale> sales_;
  std::vector<Running<XMO_Active_Promotion_List_active_map_active_info>> actives_;
  std::map<std::pair<uint32_t, std::string>, uint32_t> used_;  // how often, by role and keyword
  uint32_t lastKeyword_ = 0;
  uint32_t plannedDay_ = 0;
};

}  // namespace karvo
