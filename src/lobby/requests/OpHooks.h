#pragma once

#include <cstdint>
#include <functional>

namespace karvo::op {

// What the operations tell the game by themselves, beyond their callbacks. Start-up fills it.
struct OpHooks {
  static OpHooks& instance();

  std::function<void(uint32_t diamond, uint32_t energy, uint32_t serial)> setBalances;
  std::function<void(uint32_t roleBattleID)> setBattleID;
  // Whether the day's bonuses for connecting and for inviting were received.
  std::function<void(bool sign, bool invite)> setFacebookBonuses;
};

}  // namespace karvo::op
