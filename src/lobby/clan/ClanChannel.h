#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/Application.h"
#include "lobby/chat/NewsList.h"
#include "lobby/clan/Corps.h"

namespace karvo {

// The rows of the clan's news, while the chat screen shows them.
class ClanChannel {
 public:
  static ClanChannel& instance() { return Application::current()->ensure<ClanChannel>(); }

  // Without it there are no rows. Null for news that has none.
  std::function<std::unique_ptr<NewsRow>(const LegionNewsXMO&)> createRow;
  NewsList chat_legion_list;

  // The hooks of Corps for the time that the chat is open. An older entry than all others goes below them.
  void addLegionNews(const LegionNewsXMO& news, bool isOldest = false);
  void changeLegionNews(const LegionNewsXMO& news);
  void removeLegionNews(const LegionNewsXMO* news);  // null: all of them

  void addAllLegionNews();  // anew
  void removeLegionAllNews();
  void renewAllList();  // in another language

  // Reports these messages of Corps::backup_messages. They are not shown again in this run.
  void onGetRemoveList(const std::vector<int32_t>& reported);
  static int64_t newestTime();  // in milliseconds since 1970; 0 without news
};

}  // namespace karvo
