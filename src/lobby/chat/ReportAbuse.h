#pragma once

#include <cstdint>
#include <vector>

#include "lobby/chat/AbuseInfo.h"

namespace karvo {

struct ReportAbuse {
  // All lines that the channel held, with the places of those whose numbers are reported; without such, an empty one.
  static AbuseInfo describe(uint32_t channel, std::vector<ChatMessage> lines, const std::vector<int32_t>& reported);
  // To the address that the server names. The player hears nothing of it, and neither does a failure.
  static void send(const AbuseInfo& report);
};

}  // namespace karvo
