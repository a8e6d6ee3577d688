#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/ConstTypes.h"

namespace karvo {

// A line of a chat channel, as a report holds it.
struct ChatMessage {
  int32_t msg_id = 0;
  uint32_t msg_type = 0;
  uint32_t sender_id = 0;
  std::string sender_nickname;
  uint32_t sender_level = 0;
  uint32_t sender_rank = 0;
  std::string sender_nationality;
  uint32_t sender_army_id = 0;
  std::string sender_army_name;
  std::string msg_matter;
  std::string msg_time;
};

// What a player reports: everything that the channel held, and from where to where it is abusive.
struct AbuseInfo {
  static constexpr uint32_t MSG_CHANNEL_GLOBAL = 0;
  static constexpr uint32_t MSG_CHANNEL_LEGION = 1;

  std::vector<ChatMessage> msg_list;
  uint32_t reporter_role_id = 0;
  uint32_t reporter_army_id = 0;
  uint32_t msg_channel = MSG_CHANNEL_GLOBAL;
  uint32_t index_top_msg = 0;  // NOT_SET where nothing of what was reported is left
  uint32_t index_bottom_msg = 0;
};

}  // namespace karvo
