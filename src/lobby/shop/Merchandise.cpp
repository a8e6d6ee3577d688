/*
 * Reads the VIP offers from the "merchandise" table and works out what each costs now. Each call
 * to all() or find() goes through the table again, and priceNow() asks Sales for a running offer.
 */
#include "lobby/shop/Merchandise.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "rules/Economy.h"

namespace karvo {

std::vector<Merchandise> Merchandise::all() {
  std::vector<Merchandise> goods;
  for (const auto& row : *StaticDataMapping::instance()->getDataMapping("merchandise")) {
    const Merchandise one{row.whole("merchandise_id"), row.whole("serial_number"), row.whole("number"),
                          row.whole("price_money")};
    if (one.hours > 0 && one.price > 0) goods.push_back(one);
  }
  // Stable, so rows with the same serial number keep their order from the table.
  std::ranges::stable_sort(goods, {}, &Merchandise::serialNumber);
  return goods;
}

Merchandise Merchandise::find(uint32_t id) {
  const auto goods = all();
  const auto found = std::ranges::find(goods, id, &Merchandise::id);
  return found == goods.end() ? Merchandise() : *found;
}

Shared<SaleInfo> Merchandise::sale() const { return Sales::instance().getSalesMessage(GARAGE_TYPE::VIP, id); }

uint32_t Merchandise::priceNow() const {
  const auto offer = sale();
  // The discount is a percentage of the price: 80 is passed on as 0.8. Without an offer the full
  // price holds.
  return offer ? Economy::discounted(price, offer->info.discount / 100.0) : price;
}

}  // namespace karvo
