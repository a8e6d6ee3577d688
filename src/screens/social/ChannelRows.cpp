/*
 * Keeps two lists of chat rows, one for all players and one for the clan, in step with their
 * channels. The rows themselves come from createRow, which the owner sets; while it is empty, news
 * adds no rows. The addAll methods rebuild a list from the messages that the channel holds.
 */
#include "screens/social/ChannelRows.h"

#include "lobby/GameTexts.h"
#include "lobby/chat/GlobalChannel.h"

namespace karvo {

// ---- All players

GlobalRows::GlobalRows() {
  auto& channel = GlobalChannel::instance();
  hooks_[0] = channel.signalLine.add([this](const ChatMessage& message) {
    if (createRow) addGlobleNews(message);
  });
  hooks_[1] = channel.signalGone.add([this](int32_t id) {
    // The first argument is the kind, as in removeLegionNews. Global lines are added without one.
    if (createRow) chat_globle_list.remove(0, id);
  });
  hooks_[2] = channel.signalEnd.add([this] {
    // Forgetting the maker of rows keeps later messages out until a new one is set.
    createRow = nullptr;
    chat_globle_list.clear();
  });
}

void GlobalRows::addGlobleNews(const ChatMessage& message) {
  const NewsList::Line line{
      .id = message.msg_id, .time = GameTexts::parseDate(message.msg_time), .sender = message.sender_id};
  chat_globle_list.add(line, createRow(message));
}

void GlobalRows::addAllGlobleNews() {
  chat_globle_list.clear();
  if (!createRow) return;
  for (const auto& message : GlobalChannel::instance().messages()) addGlobleNews(message);
}

// ---- The clan

ClanRows::ClanRows() {
  auto& corps = Corps::instance();
  hooks_[0] = corps.signalCleared.add(this, &ClanRows::removeLegionAllNews);
  hooks_[1] = corps.signalMayAdmit.add([this](bool mayAdmit) { chat_legion_list.showAnswers(mayAdmit); });
}

// Only clan messages share a name.
static NewsList::Line lineOf(const LegionNewsXMO& news) {
  const auto* message = std::get_if<std::shared_ptr<XMO_Army_Message>>(&news);
  // Kind and id together find a line again, so both must be formed here just as removeLegionNews
  // forms them.
  return {.kind = news.index(),
          .id = newsId(news),
          .time = GameTexts::parseDate(newsTime(news)),
          .sender = message ? (*message)->sender_id : 0};
}

void ClanRows::addLegionNews(const LegionNewsXMO& news, bool isOldest) {
  auto view = createRow ? createRow(news) : nullptr;
  // createRow may also return nothing for a piece of news, which then gets no line.
  if (!view) return;
  chat_legion_list.add(lineOf(news), std::move(view), isOldest);
}

void ClanRows::changeLegionNews(const LegionNewsXMO& news) {
  const bool keepsLook = !std::holds_alternative<std::shared_ptr<XMO_Legion_Arena_Message>>(news);
  if (auto view = createRow ? createRow(news) : nullptr) {
    chat_legion_list.replace(lineOf(news), std::move(view), keepsLook);
  }
}

void ClanRows::removeLegionNews(const LegionNewsXMO* news) {
  if (!news) return removeLegionAllNews();
  chat_legion_list.remove(news->index(), newsId(*news));
}

void ClanRows::removeLegionAllNews() { chat_legion_list.clear(); }

void ClanRows::addAllLegionNews() {
  removeLegionAllNews();
  for (const auto& news : Corps::instance().legion_messages) addLegionNews(news);
}

void ClanRows::renewAllList() {
  removeLegionAllNews();
  const auto& corps = Corps::instance();
  // Unlike addAllLegionNews, this adds no rows itself: it raises the event for each message again,
  // and the rows are left to those who listen.
  for (const auto& news : corps.legion_messages) Corps::raise(corps.eventAddMessage, news);
}

}  // namespace karvo
