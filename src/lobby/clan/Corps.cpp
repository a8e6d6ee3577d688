/*
 * Holds the model of the player's own clan and its line to the server. initiate() listens to the
 * connection, onMessageArrival() applies what comes in, and push() files each new message in the
 * list of its kind and in the shared channel, both kept within message_limit_count. The lists
 * share the message objects, so pointers in them must not be null. Removing and banning change
 * data without telling the hooks, which is left to the callers.
 */
#include "lobby/clan/Corps.h"

#include <algorithm>

#include "lobby/GameTexts.h"
#include "net/Connection.h"
#include "net/ServerLog.h"
#include "net/packet/Clan.h"
#include "net/packet/Copy.h"
#include "net/packet/Record.h"
#include "system/Clock.h"

namespace karvo {

int32_t newsId(const LegionNewsXMO& news) {
  return std::visit([](const auto& message) { return message->msg_id; }, news);
}

const std::string& newsTime(const LegionNewsXMO& news) {
  // The return type is spelled out because a plain lambda would return a copy, and the reference
  // handed on would then dangle.
  return std::visit([](const auto& message) -> const std::string& { return message->send_time; }, news);
}

// Starts from an empty model. The connection is held weakly, so Corps, which outlives the session,
// does not keep it alive.
void Corps::initiate(Connection* connection) {
  resetValues();
  connection_ = connection ? connection->reference() : std::weak_ptr<Connection>();
  hook_ = {};
  if (connection) hook_ = connection->signalMessageArrival.add(this, &Corps::onMessageArrival);
}

// Unlike the hooks, the signals keep their listeners, and the reset still executes signalCleared.
// Banned numbers and the local counter survive too.
void Corps::terminate() {
  eventAddMessage = eventChangeMessage = nullptr;
  eventRemoveMessage = nullptr;
  eventOnArmyRefresh = nullptr;
  eventInfoChanged = eventMemberChanged = nullptr;
  resetValues();
  hook_ = {};
  connection_.reset();
}

void Corps::resetValues() {
  role = {};
  leaveClan();
}

// Role, backup and banned numbers stay. The signal comes last, so its listeners find the lists
// already empty.
void Corps::leaveClan() {
  id = 0;
  info = nullptr;
  members.clear();
  hasAllMembers = false;
  messages.clear();
  gage_messages.clear();
  legion_team_messages.clear();
  legion_history_messages = {};
  legion_messages.clear();
  signalCleared.execute();
}

bool Corps::sendChatMessage(const std::string& text) {
  if (text.empty()) return false;
  XMO_Army_Message message;
  message.msg_id = nextLocalId();
  message.army_id = id;
  message.sender_id = role.id;
  message.sender_nickname = role.nickname;
  message.sender_nationality = role.nationality;
  message.sender_rank_level = role.rankLevel;
  message.msg_type = MSG_TYPE_CHITCHAT;
  message.msg_matter = text;
  message.send_time = utcDateText(wallClockMilliseconds());
  // The line appears when the server relays it to the clan.
  return sendMessageToGameServer(message);
}

bool Corps::sendMessageToGameServer(const XMO_Interface& message) {
  const auto connection = connection_.lock();
  const bool isOnline = connection && connection->isOnline();
  if (isOnline) connection->sendMessage(message);
  return isOnline;
}

// Trimming its own list is silent; only what leaves the channel is announced.
template <class Message>
void Corps::push(std::vector<std::shared_ptr<Message>>& list, const std::shared_ptr<Message>& message) {
  list.push_back(message);
  trim(list);
  legion_messages.emplace_back(message);
  while (message_limit_count != 0 && legion_messages.size() > message_limit_count) {
    // A copy, so the entry stays valid whatever the hook does. The hook may even clear the
    // channel, hence the test before erasing.
    const LegionNewsXMO oldest = legion_messages.front();
    raise(eventRemoveMessage, &oldest);
    if (!legion_messages.empty()) legion_messages.erase(legion_messages.begin());
  }
}

// The body of push() is visible only here, while the header calls it for these three types.
// Another message type needs its own line, or linking fails.
template void Corps::push(std::vector<std::shared_ptr<XMO_Army_Message>>&, const std::shared_ptr<XMO_Army_Message>&);
template void Corps::push(std::vector<std::shared_ptr<XMO_Army_Gage_Message>>&,
                          const std::shared_ptr<XMO_Army_Gage_Message>&);
template void Corps::push(std::vector<std::shared_ptr<XMO_Legion_Arena_Message>>&,
                          const std::shared_ptr<XMO_Legion_Arena_Message>&);

void Corps::pushLegionArenaResultMessage(const XMO_Legion_Arena_Result_Message& message) {
  auto& results = legion_history_messages.result_messages;
  copyMembers(message, results.emplace_back());
  trim(results);
}

// In the channel the kind is compared too, so a challenge or arena entry with the same number
// stays.
void Corps::removeMessage(int32_t messageId) {
  const auto isIt = [messageId](const auto& message) { return message->msg_id == messageId; };
  const auto kept = std::find_if(messages.begin(), messages.end(), isIt);
  if (kept != messages.end()) messages.erase(kept);
  const auto entry = std::find_if(legion_messages.begin(), legion_messages.end(), [&](const auto& news) {
    const auto* message = std::get_if<std::shared_ptr<XMO_Army_Message>>(&news);
    return message && isIt(*message);
  });
  if (entry != legion_messages.end()) legion_messages.erase(entry);
}

void Corps::ban(int32_t messageId) {
  if (!isMsgBanned(messageId)) banList_.push_back(messageId);
}

bool Corps::isMsgBanned(int32_t messageId) const {
  return std::find(banList_.begin(), banList_.end(), messageId) != banList_.end();
}

// False where either time cannot be read, so a stable sort leaves such a pair in place.
static bool isEarlier(std::string_view timeA, std::string_view timeB) {
  const auto a = GameTexts::parseDate(timeA);
  const auto b = GameTexts::parseDate(timeB);
  return a && b && *a < *b;
}

bool Corps::isBefore(int32_t idA, std::string_view timeA, int32_t idB, std::string_view timeB) {
  // Numbers 7 and 9 compare as numbers; -1 and 9 compare by time, as -1 was made by the client.
  return idA > 0 && idB > 0 ? idA < idB : isEarlier(timeA, timeB);
}

bool Corps::sortLegionNewsInfo(const LegionNewsXMO& a, const LegionNewsXMO& b) {
  return isEarlier(newsTime(a), newsTime(b));
}

}  // namespace karvo
