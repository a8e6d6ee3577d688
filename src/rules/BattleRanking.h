#pragma once

#include <array>

#include "base/ConstTypes.h"

namespace karvo {

// What somebody has reached in a battle.
struct BattleScore {
  int pickedDiamond = 0;
  int pickedFund = 0;
  int score = 0;
  int kills = 0;
  int deaths = 0;
};

// Whether the board of that kind of battle shows `a` above `b`.
inline bool isRankedAbove(const BattleScore& a, const BattleScore& b, int battleType) {
  const auto key = [battleType](const BattleScore& s) -> std::array<int, 5> {
    switch (battleType) {
      case BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE:
      case BATTLE_TYPE::FREE_FAK_FUND_TYPE:
        return {s.pickedDiamond, s.pickedFund, s.score, s.kills, -s.deaths};
      case BATTLE_TYPE::DEATH_MATCH_TYPE:
        return {s.kills, -s.deaths, s.score};
      default:
        return {s.score, s.kills, -s.deaths};
    }
  };
  return key(a) > key(b);
}

}  // namespace karvo
