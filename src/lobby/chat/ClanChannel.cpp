/*
 * Finds the time of the newest clan news and turns reported clan messages into an abuse report.
 * The report carries the whole backup from Corps as context, while only the reported messages are
 * removed and banned.
 */
#include "lobby/chat/ClanChannel.h"

#include <algorithm>
#include <utility>

#include "lobby/GameTexts.h"
#include "lobby/chat/ReportAbuse.h"
#include "lobby/clan/Corps.h"

namespace karvo {

int64_t ClanChannel::newestTime() {
  int64_t newest = 0;
  for (const auto& entry : Corps::instance().legion_messages) {
    // A date that cannot be read counts as 0, and the maximum makes the order of the news
    // irrelevant.
    newest = std::max(newest, GameTexts::parseDate(newsTime(entry)).value_or(0));
  }
  return newest;
}

static ChatMessage reportOf(const XMO_Army_Message& message) {
  ChatMessage entry;
  entry.msg_id = message.msg_id;
  entry.msg_type = MSG_TYPE_CHITCHAT;
  entry.sender_id = message.sender_id;
  entry.sender_nickname = message.sender_nickname;
  entry.sender_rank = message.sender_rank_level;
  entry.sender_nationality = message.sender_nationality;
  entry.msg_matter = message.msg_matter;
  entry.msg_time = message.send_time;
  return entry;
}

void ClanChannel::onGetRemoveList(const std::vector<int32_t>& reported) {
  auto& corps = Corps::instance();
  std::vector<ChatMessage> lines;
  // Taking the backup leaves it empty, so the same lines are not reported twice.
  for (const auto& message : std::exchange(corps.backup_messages, {})) {
    lines.push_back(reportOf(*message));
    if (std::ranges::find(reported, message->msg_id) == reported.end()) continue;
    corps.removeMessage(message->msg_id);
    const LegionNewsXMO entry = message;
    Corps::raise(corps.eventRemoveMessage, &entry);
  }
  ReportAbuse::send(ReportAbuse::describe(AbuseInfo::MSG_CHANNEL_LEGION, std::move(lines), reported));
  for (const int32_t id : reported) {
    // Ids of 0 or below are not banned.
    if (id > 0) corps.ban(id);
  }
}

}  // namespace karvo
