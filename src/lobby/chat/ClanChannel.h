#pragma once

#include <cstdint>
#include <vector>

namespace karvo {

// The clan's news as a channel of the chat. Corps keeps them, and the screen has their rows.
struct ClanChannel {
  // Reports these messages of Corps::backup_messages. They are not shown again in this run.
  static void onGetRemoveList(const std::vector<int32_t>& reported);
  static int64_t newestTime();  // in milliseconds since 1970; 0 without news
};

}  // namespace karvo
