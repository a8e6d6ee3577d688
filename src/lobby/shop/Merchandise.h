#pragma once

#include <cstdint>
#include <vector>

#include "lobby/Lists.h"

namespace karvo {

class SaleInfo;

// VIP time that the store sells for diamonds.
struct Merchandise {
  uint32_t id = 0, serialNumber = 0;
  uint32_t hours = 0;
  uint32_t price = 0;

  // In the order of the shelf; rows without an amount or a price are none.
  static std::vector<Merchandise> all();
  static Merchandise find(uint32_t id);  // one without hours where there is none
  Shared<SaleInfo> sale() const;         // the offer that runs for it, or null
  uint32_t priceNow() const;
};

}  // namespace karvo
