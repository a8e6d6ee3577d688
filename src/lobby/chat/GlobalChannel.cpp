/*
 * Receives the shared chat from the lobby connection, keeps a limited number of lines and sends
 * the player's own. initiate hooks into the connection's messages, keep turns each chat message
 * into a line and signals it, and terminate drops it all. Reports work on backup_messages, a
 * separate copy, so lines that arrive or expire meanwhile do not disturb them.
 */
#include "lobby/chat/GlobalChannel.h"

#include <algorithm>

#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/chat/ReportAbuse.h"
#include "lobby/clan/Corps.h"
#include "net/Connection.h"
#include "net/ServerLog.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Clock.h"

namespace karvo {

void GlobalChannel::initiate(Connection* connection) {
  // Ends the previous session first, so its hook and lines do not mix with the new one, even if
  // there is no new connection.
  terminate();
  if (!connection) return;
  connection_ = connection->reference();
  hook_ = connection->signalMessageArrival.add(this, &GlobalChannel::onMessageArrival);
}

void GlobalChannel::terminate() {
  // Listeners hear of the end while the lines are still there. Numbering then starts again, so a
  // line's id is unique only within one session.
  signalEnd.execute();
  messages_.clear();
  backup_messages.clear();
  lastId_ = 0;
  hook_ = {};
  connection_.reset();
}

bool GlobalChannel::sendChatMessage(const std::string& text) {
  const auto connection = connection_.lock();
  // Nothing is added to messages_ here; a sent line comes in through onMessageArrival like all
  // others.
  if (text.empty() || !connection || !connection->isOnline()) return false;
  XMO_Chat_Message message;
  message.msg_type = MSG_TYPE_CHITCHAT;
  message.sender_id = RoleManager::currentRoleID();
  if (const auto* player = PlayerAccount::player()) {
    message.sender_nickname = player->nickname;
    message.sender_level = player->level;
    message.sender_rank = player->rank_level;
    message.sender_nationality = player->nationality;
  }
  message.sender_army_id = Corps::instance().id;
  message.msg_matter = text;
  message.msg_time = utcDateText(wallClockMilliseconds());
  connection->sendMessage(message);
  return true;
}

void GlobalChannel::onMessageArrival(Connection&, const MessagePtr& message) {
  if (const auto line = as<XMO_Chat_Message>(message)) keep(*line);
}

void GlobalChannel::keep(const XMO_Chat_Message& arrived) {
  ChatMessage message;
  // The ids are given here, from 1 upwards in order of arrival, and are what reports and
  // signalGone refer to.
  message.msg_id = ++lastId_;
  message.msg_type = arrived.msg_type;
  message.sender_id = arrived.sender_id;
  message.sender_nickname = arrived.sender_nickname;
  message.sender_level = arrived.sender_level;
  message.sender_rank = arrived.sender_rank;
  message.sender_nationality = arrived.sender_nationality;
  message.sender_army_id = arrived.sender_army_id;
  message.sender_army_name = arrived.sender_army_name;
  message.msg_matter = arrived.msg_matter;
  // The player's own clock: the server's would make lines look new, or old.
  message.msg_time = utcDateText(wallClockMilliseconds());
  messages_.push_back(std::move(message));
  // With a limit of 50 the 51st line pushes out the oldest. The signal goes first, because after
  // the erase the front is another line. If the limit was lowered, several lines go at once.
  while (message_limit_count != 0 && messages_.size() > message_limit_count) {
    signalGone.execute(messages_.front().msg_id);
    messages_.erase(messages_.begin());
  }
  // The new line is still the last one, since a limit other than 0 leaves at least one line.
  signalLine.execute(messages_.back());
}

int64_t GlobalChannel::newestTime() const {
  return messages_.empty() ? 0 : GameTexts::parseDate(messages_.back().msg_time).value_or(0);
}

// ---- Reports

void GlobalChannel::onGetRemoveList(const std::vector<int32_t>& reported) {
  auto lines = std::exchange(backup_messages, {});
  // Must happen before describe, whose indexes count positions in the list that is sent.
  std::erase_if(lines, [](const auto& line) { return line.msg_type != MSG_TYPE_CHITCHAT; });
  for (const auto& line : lines) {
    if (std::ranges::find(reported, line.msg_id) == reported.end()) continue;
    // Only reported ids that are also in the backup as chat lines are dropped from the kept
    // messages.
    std::erase_if(messages_, [&](const auto& kept) { return kept.msg_id == line.msg_id; });
  }
  // The receiver knows the senders' clans.
  for (auto& line : lines) line.sender_army_id = 0;
  ReportAbuse::send(ReportAbuse::describe(AbuseInfo::MSG_CHANNEL_GLOBAL, std::move(lines), reported));
}

}  // namespace karvo
