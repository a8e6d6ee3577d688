#pragma once

namespace karvo {

// What lies on a battlefield to be picked up.
namespace PROP_TYPE {
inline constexpr int ARMOR = 1;  // heals
inline constexpr int COOL_DOWN = 2;
inline constexpr int ATTACK = 3;
inline constexpr int ITEM_MINE = 4;
inline constexpr int MOVEMENT = 5;  // a charge of nitro
inline constexpr int DIAMOND = 6;
inline constexpr int FUND = 7;
inline constexpr int SCORE = 8;
inline constexpr int FUEL = 9;
inline constexpr int TARGET = 10;  // of the battle that teaches
}  // namespace PROP_TYPE

}  // namespace karvo
