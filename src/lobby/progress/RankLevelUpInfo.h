#pragma once

#include <cstdint>
#include <vector>

namespace karvo {

struct RankLevelUpInfoBonusList {
  uint32_t bonus_type = 0;  // of REWARD_TYPE
  uint32_t bonus_id = 0;    // a model, or the technology of plans
  uint32_t bonus_number = 0;
  uint32_t number_current = 0;  // the player's new total
  uint32_t haul_seconds = 0;
  uint32_t haul_off = 0;
  int32_t remnant_second = 0;
};

// A new rank or level with its rewards, for the level-up screen.
struct RankLevelUpInfo {
  uint32_t id = 0;             // the serial number of the message that brought it
  uint32_t level_up_type = 0;  // of RANK_LEVEL_UP_TYPE
  uint32_t bonus_level = 0;
  std::vector<RankLevelUpInfoBonusList> bonus_list;
};

}  // namespace karvo
