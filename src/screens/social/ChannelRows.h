#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "base/Application.h"
#include "base/Handle.h"
#include "lobby/chat/AbuseInfo.h"
#include "lobby/clan/Corps.h"
#include "screens/social/NewsList.h"

namespace karvo {

// The rows of the chat that all players share.
class GlobalRows {
 public:
  static GlobalRows& instance() { return Application::current()->ensure<GlobalRows>(); }
  GlobalRows();

  // Set for the time that the chat screen follows the channel; without it the rows stay as they are.
  std::function<std::unique_ptr<NewsRow>(const ChatMessage&)> createRow;
  NewsList chat_globle_list;
  void addAllGlobleNews();  // anew

 private:
  void addGlobleNews(const ChatMessage& message);

  Handle hooks_[3];
};

// The rows of the clan's news, while the chat screen shows them.
class ClanRows {
 public:
  static ClanRows& instance() { return Application::current()->ensure<ClanRows>(); }
  ClanRows();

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

 private:
  Handle hooks_[2];
};

}  // namespace karvo
