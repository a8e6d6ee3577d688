/*
 * Keeps the running discounts and tells what share of the normal price is to be paid. Both kinds
 * of offer are built by makeEntry, stored with their end time and sent to everybody online; the
 * lookups return the first one that fits and still runs, or 1 for the full price. Offers that are
 * over stay in the lists, so whatever reads them has to compare until with now.
 */
#include "server/lobby/Sales.h"

#include <cmath>

#include "base/ConstTypes.h"
#include "server/lobby/Player.h"

namespace karvo {

namespace {

const DataTable& goods(const Lobby& lobby, uint32_t type) {
  const auto& economy = lobby.content.economy;
  return type == GARAGE_TYPE::PATTERN ? economy.patterns : type == GARAGE_TYPE::DECAL ? economy.decals : economy.tanks;
}

template <class Entry>
Entry makeEntry(const Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds) {
  Entry entry;
  entry.sales_type = type;
  entry.sales_model_id = modelID;
  // This is the part that remains to be paid, not the part taken off: 80 makes 1000 cost 800.
  entry.discount = percent;
  entry.start_time = dateText(lobby.now());
  entry.end_time = dateText(lobby.now() + seconds);
  // For higher types goods would fall back to the tanks, so their prices are not looked up.
  if (type <= GARAGE_TYPE::DECAL) {
    const auto row = goods(lobby, type).find("model_id", modelID);
    entry.original_price_fund = row.whole("price_fund");
    entry.original_price_money = row.whole("price_money");
    // Rounded up: 15 at 50 percent is 7.5 and costs 8.
    entry.current_price_fund = toUint32(std::ceil(entry.original_price_fund * percent / 100.0));
    entry.current_price_money = toUint32(std::ceil(entry.original_price_money * percent / 100.0));
  }
  return entry;
}

template <class List, class Message, class Entries>
Message listed(const List& running, Entries Message::*entries, uint32_t now) {
  Message message;
  for (const auto& [entry, until] : running) {
    // An offer is over in the very second of until, so the subtraction below gives at least 1 and
    // cannot wrap.
    if (until <= now) continue;
    (message.*entries).push_back(entry);
    (message.*entries).back().end_seconds = until - now;
  }
  return message;
}

}  // namespace

double Sales::ofThing(uint32_t now, uint32_t type, uint32_t modelID, const std::string& keyword) const {
  for (const auto& [sale, until] : sales_) {
    // The keyword must match too, so a sale does nothing for a buyer who does not name it.
    if (until > now && sale.sales_type == type && sale.sales_model_id == modelID && sale.keyword == keyword) {
      return sale.discount / 100.0;
    }
  }
  return 1;
}

double Sales::ofKind(uint32_t now, uint32_t type) const {
  for (const auto& [active, until] : actives_) {
    if (until > now && active.sales_type == type) return active.discount / 100.0;
  }
  return 1;
}

double Sales::ofBattle(uint32_t now, uint32_t battleType) const {
  for (const auto& [active, until] : actives_) {
    // Here sales_model_id is no model but a set of flags, tested for the one of this battle type.
    const bool isMeant = active.sales_model_id & BATTLE_TYPE_FLAG::of(battleType);
    if (until > now && active.sales_type == GARAGE_TYPE::ENERGY && isMeant) return active.discount / 100.0;
  }
  return 1;
}

void Sales::addSale(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds) {
  auto entry = makeEntry<XMO_Sales_Promotion_List_sales_map_sales_info>(lobby, type, modelID, percent, seconds);
  // Has to be set before the entry is copied into the list. The counter goes up first, so the
  // first keyword is sale1.
  entry.keyword = "sale" + std::to_string(++lastKeyword_);
  sales_.push_back({entry, lobby.now() + seconds});
  const auto list = sales(lobby.now());
  for (const uint32_t role : lobby.online()) lobby.find(role)->send(list);
}

void Sales::addActive(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds) {
  const auto entry =
      makeEntry<XMO_Active_Promotion_List_active_map_active_info>(lobby, type, modelID, percent, seconds);
  actives_.push_back({entry, lobby.now() + seconds});
  const auto list = actives(lobby.now());
  for (const uint32_t role : lobby.online()) lobby.find(role)->send(list);
}

XMO_Sales_Promotion_List Sales::sales(uint32_t now) const {
  return listed(sales_, &XMO_Sales_Promotion_List::sales_map, now);
}

XMO_Active_Promotion_List Sales::actives(uint32_t now) const {
  return listed(actives_, &XMO_Active_Promotion_List::active_map, now);
}

}  // namespace karvo
