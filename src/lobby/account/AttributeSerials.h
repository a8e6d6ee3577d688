#pragma once

#include <cstdint>
#include <map>

#include "lobby/GameManager.h"

namespace karvo {

// The last serial number applied to each balance of one player record.
struct GameManager::Serials {
  uint32_t diamond = 0;
  uint32_t fund = 0;
  uint32_t energy = 0;
  uint32_t score = 0;
  uint32_t exp = 0;
  std::map<uint32_t, uint32_t> plans;  // by technology; those not sold here are not guarded
};

}  // namespace karvo
