/*
 * Turns the entries of Corps::legion_messages into rows of a NewsList and carries out the player's
 * reports. An entry gets its view from createRow and its key of kind, number, time and sender from
 * lineOf; without a view no row is added or replaced. A rebuild walks the model from the oldest
 * entry on, either straight through addLegionNews or through the eventAddMessage hook. Reporting
 * uses up Corps::backup_messages, so these must be filled before onGetRemoveList runs.
 */
#include "lobby/clan/ClanChannel.h"

#include <algorithm>

#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/chat/ReportAbuse.h"

namespace karvo {

namespace {

// Only clan messages share a name.
NewsList::Line lineOf(const LegionNewsXMO& news) {
  const auto* message = std::get_if<std::shared_ptr<XMO_Army_Message>>(&news);
  return {.kind = news.index(),
          .id = newsId(news),
          .time = GameTexts::parseDate(newsTime(news)),
          .sender = message ? (*message)->sender_id : 0};
}

ChatMessage reportOf(const XMO_Army_Message& message) {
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

}  // namespace

// Looks at all entries rather than the last one, since a time that cannot be parsed counts as 0
// here and must not hide a real one.
int64_t ClanChannel::newestTime() {
  int64_t newest = 0;
  for (const auto& entry : Corps::instance().legion_messages) {
    newest = std::max(newest, GameTexts::parseDate(newsTime(entry)).value_or(0));
  }
  return newest;
}

void ClanChannel::addLegionNews(const LegionNewsXMO& news, bool isOldest) {
  auto view = createRow ? createRow(news) : nullptr;
  if (!view) return;
  chat_legion_list.add(lineOf(news), std::move(view), isOldest);
}

void ClanChannel::changeLegionNews(const LegionNewsXMO& news) {
  const bool keepsLook = !std::holds_alternative<std::shared_ptr<XMO_Legion_Arena_Message>>(news);
  if (auto view = createRow ? createRow(news) : nullptr) {
    chat_legion_list.replace(lineOf(news), std::move(view), keepsLook);
  }
}

// Kind and number go together: the number alone might also belong to an entry of another kind.
void ClanChannel::removeLegionNews(const LegionNewsXMO* news) {
  if (!news) return removeLegionAllNews();
  chat_legion_list.remove(news->index(), newsId(*news));
}

void ClanChannel::removeLegionAllNews() { chat_legion_list.clear(); }

void ClanChannel::addAllLegionNews() {
  removeLegionAllNews();
  for (const auto& news : Corps::instance().legion_messages) addLegionNews(news);
}

// Goes through the hook, so whoever listens there adds the rows; without a listener the list stays
// empty.
void ClanChannel::renewAllList() {
  removeLegionAllNews();
  const auto& corps = Corps::instance();
  for (const auto& news : corps.legion_messages) Corps::raise(corps.eventAddMessage, news);
}

void ClanChannel::onGetRemoveList(const std::vector<int32_t>& reported) {
  auto& corps = Corps::instance();
  std::vector<ChatMessage> lines;
  // Taking the backup out leaves it empty, so a second call has no lines to report or remove.
  for (const auto& message : std::exchange(corps.backup_messages, {})) {
    lines.push_back(reportOf(*message));
    if (std::ranges::find(reported, message->msg_id) == reported.end()) continue;
    corps.removeMessage(message->msg_id);
    const LegionNewsXMO entry = message;
    Corps::raise(corps.eventRemoveMessage, &entry);
  }
  ReportAbuse::send(ReportAbuse::describe(AbuseInfo::MSG_CHANNEL_LEGION, std::move(lines), reported));
  for (const int32_t id : reported) {
    // Numbers from Corps::nextLocalId are negative and unknown to the server, so they are not
    // banned.
    if (id > 0) corps.ban(id);
  }
}

}  // namespace karvo
