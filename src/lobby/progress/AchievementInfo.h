#pragma once

#include <cstdint>
#include <string>

#include "net/packet/Lists.h"
#include "system/DataTable.h"

namespace karvo {

// One level of an achievement: the player's progress joined with the tables.
class AchievementInfo {
 public:
  using Entry = XMO_Achievement_Data_achievement_list_achievement_info;
  // `row` is of NEW_ACHIEVEMENT, `kind` the one of its type in NEW_ACHIEVEMENT_TYPE.
  AchievementInfo(const Entry& entry, const DataRow& row, const DataRow& kind);

  uint32_t id;
  uint32_t value;
  uint32_t targetValue;
  uint32_t state;  // of ACHIEVEMENT_STATE
  uint32_t level;
  uint32_t maxlevel = 0;
  uint32_t rewardValue;
  uint32_t rewardType;
  uint32_t achievementPoint;
  std::string icon;
  uint32_t type;
  std::string typeName;
  std::string typeContent;
  uint32_t typeSerialNumber;

  // Complete where there is no target.
  double progress() const { return targetValue ? double(value) / targetValue : 1; }
};

}  // namespace karvo
