#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "engine/resource/LT.h"
#include "lobby/clan/Corps.h"

namespace karvo {

struct ChatMessage;

// What a line of the chat says, and what can be done with it.
struct News {
  std::string id;          // by which a report names it; "" for what nobody typed
  uint32_t senderId = 0;   // 0: nobody, then there is no title
  std::string senderName;  // ready for LT, as the clan's name is
  std::string senderCountry;
  uint32_t clanId = 0;
  std::string clanName;

  StyledText text;
  std::string time;
  const char* timeStyle = LTOption::T16;
  double avatarSide = 36;  // of a picture from a social network

  // A question has answers, which not everybody may give.
  std::function<void()> accept = {}, refuse = {};
  bool canAnswer = false;

  bool isOwn() const;
};

News newsOf(const ChatMessage& message);
// Nothing for a kind of challenge that this version does not know.
std::optional<News> newsOf(const LegionNewsXMO& news);

// What a clan calls a member of that level.
std::string getDutyString(uint32_t access);

}  // namespace karvo
