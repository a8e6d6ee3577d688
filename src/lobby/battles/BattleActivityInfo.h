#pragma once

#include <cstdint>
#include <string>

#include "net/packet/Lists.h"

namespace karvo {

// One occurrence of a timed battle activity. Its times are milliseconds since 1970 on the server's clock.
class BattleActivityInfo {
 public:
  using Schedule = XMO_Battle_Activity_Data_activitys_activity;
  explicit BattleActivityInfo(Schedule schedule, int64_t start = 0);

  const Schedule date;
  const std::string weekNumber;  // the digits of its days; Sunday is 0
  uint32_t activityID;
  int64_t activityStartTime;
  uint32_t ticket = 0;  // entries that the player has left

  uint32_t total_ticket() const;
  int64_t activityEndTime() const { return activityStartTime + int64_t{date.duration} * 1000; }
  uint32_t map_id() const;      // 0 where the schedule names none
  uint32_t eventState() const;  // of BATTLE_EVENT_TYPE
  int64_t time() const;         // until it ends while it runs, else until it begins
  void updateTicketByVipEnd();
};

}  // namespace karvo
