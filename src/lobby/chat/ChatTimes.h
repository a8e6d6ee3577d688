#pragma once

#include <cstdint>
#include <limits>

#include "base/Application.h"
#include "base/ConstTypes.h"

namespace karvo {

// When the player last looked into each channel of the chat, and how long ago wrote or searched.
class ChatTimes {
 public:
  static ChatTimes& instance() { return Application::current()->ensure<ChatTimes>(); }

  // Milliseconds since 1970; not a number until the login read them.
  double lastViewGlobeMessages = std::numeric_limits<double>::quiet_NaN();
  double lastViewLegionMessages = std::numeric_limits<double>::quiet_NaN();
  double lastViewLegionEventMessages = std::numeric_limits<double>::quiet_NaN();
  void readLastViews();
  static void sawMessages(uint32_t chatMode, double time);
  static void savelastViewMessages(uint32_t chatMode, double time);  // the same, for the next run too

  // Milliseconds since the player last did it; nothing is blocked before the first time.
  int64_t global_block_now = NOT_SET;
  int64_t legion_block_now = NOT_SET;
  int64_t legion_search_block_now = NOT_SET;
  int64_t person_search_block_now = NOT_SET;
  void updateChatUIBlock(int64_t elapsed);
  void updateSearchBlcok(int64_t elapsed);
};

}  // namespace karvo
