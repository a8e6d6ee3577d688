#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "net/packet/Forward.h"

namespace karvo {

// The player's way up in the season's ranking.
struct RankClimb {
  // The ranking before the battle, as far as it is shown: those who are passed, and neighbours while there is room.
  std::vector<XMO_GameResult_200_rank_rank_list> rows;
  size_t from = 0, to = 0;  // the player's place in these rows, before and after
  uint32_t skipped = 0;     // places between the old one and the row above, which are only counted
};

// `ranking` is the one after the battle, with the player in it; at most `mostRows` of it are shown.
RankClimb climbOf(const std::vector<XMO_GameResult_200_rank_rank_list>& ranking, uint32_t role, uint32_t oldPlace,
                  size_t mostRows);

}  // namespace karvo
