#include "lobby/clan/ClanChannel.h"

#include <algorithm>
#include <cstdlib>

#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/account/RoleManager.h"
#include "lobby/chat/AbuseInfo.h"
#include "lobby/chat/ChatTimes.h"

namespace karvo {

namespace {

using Row = ClanChannel::LegionNews;

const XMO_Army_Message* clanMessage(const Row& row) {
  const auto* message = std::get_if<std::shared_ptr<XMO_Army_Message>>(&row.news);
  return message ? message->get() : nullptr;
}

void setTitle(Row& row, bool isShown) {
  if (std::holds_alternative<std::shared_ptr<XMO_Army_Gage_Message>>(row.news) || row.hasTitle == isShown) return;
  row.view->showTitle(row.hasTitle = isShown);
}

void setDividingLine(Row& row, bool isShown) {
  if (row.hasDividingLine != isShown) row.view->showDividingLine(row.hasDividingLine = isShown);
}

// Decides what the two share: the time above the older, the name above the newer.
void group(Row& older, Row& newer) {
  const auto from = GameTexts::parseDate(newsTime(older.news));
  const auto to = GameTexts::parseDate(newsTime(newer.news));
  const bool isNear = from && to && std::abs(*to - *from) < ClanChannel::MERGER_TIME;
  const auto* one = clanMessage(older);
  const auto* other = clanMessage(newer);
  setDividingLine(newer, !isNear);
  setTitle(older, !(isNear && one && other && one->sender_id == other->sender_id));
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

std::vector<Row>::iterator ClanChannel::find(const LegionNewsXMO& news) {
  return std::find_if(rows_.begin(), rows_.end(), [&](const Row& row) {
    return row.news.index() == news.index() && newsId(row.news) == newsId(news);
  });
}

void ClanChannel::noteView() const {
  if (!isInSight) return;
  constexpr uint32_t clanChat = 3;
  const auto& all = Corps::instance().legion_messages;
  for (auto entry = all.rbegin(); entry != all.rend(); ++entry) {
    const auto time = GameTexts::parseDate(newsTime(*entry));
    if (!time) continue;
    return ChatTimes::savelastViewMessages(clanChat, static_cast<double>(*time));
  }
}

void ClanChannel::noteChange() {
  noteView();
  legionHasChanged = true;
}

void ClanChannel::addLegionNews(const LegionNewsXMO& news, bool isOldest) {
  auto view = createRow ? createRow(news) : nullptr;
  if (!view) return;
  listElement_->insert(isOldest ? listElement_->items().size() : 0, view->item());
  const auto row = rows_.insert(isOldest ? rows_.begin() : rows_.end(), Row{news, std::move(view)});
  if (row == rows_.begin()) {
    setDividingLine(*row, true);
  } else {
    group(row[-1], *row);
  }
  if (row + 1 == rows_.end()) {
    setTitle(*row, true);
  } else {
    group(*row, row[1]);
  }
  noteChange();
}

void ClanChannel::changeLegionNews(const LegionNewsXMO& news) {
  const auto row = find(news);
  if (auto view = row != rows_.end() && createRow ? createRow(news) : nullptr) {
    const Row old = std::exchange(*row, Row{news, std::move(view)});
    listElement_->replace(static_cast<size_t>(rows_.end() - row) - 1, row->view->item());
    if (!std::holds_alternative<std::shared_ptr<XMO_Legion_Arena_Message>>(news)) {
      setTitle(*row, old.hasTitle);
      setDividingLine(*row, old.hasDividingLine);
    }
  }
  noteChange();
}

void ClanChannel::removeLegionNews(const LegionNewsXMO* news) {
  if (!news) return removeLegionAllNews();
  const auto found = find(*news);
  if (found != rows_.end()) {
    listElement_->remove(found->view->item());
    const auto next = rows_.erase(found);
    if (next != rows_.begin() && next != rows_.end()) {
      group(next[-1], *next);
    } else if (next != rows_.end()) {
      setDividingLine(*next, true);
    } else if (!rows_.empty()) {
      setTitle(rows_.back(), true);
    }
  }
  noteChange();
}

void ClanChannel::removeLegionAllNews() {
  listElement_->removeAll();
  rows_.clear();
  noteView();
}

void ClanChannel::addAllLegionNews() {
  removeLegionAllNews();
  for (const auto& news : Corps::instance().legion_messages) addLegionNews(news);
}

void ClanChannel::renewAllList() {
  removeLegionAllNews();
  const auto& corps = Corps::instance();
  for (const auto& news : corps.legion_messages) Corps::raise(corps.eventAddMessage, news);
  legionHasChanged = true;
}

void ClanChannel::addAllFlags() {
  for (auto& row : rows_) {
    if (clanMessage(row) && row.hasTitle) row.view->showFlag(true);
  }
}

void ClanChannel::removeAllFlags() {
  for (auto& row : rows_) {
    if (clanMessage(row)) row.view->showFlag(false);
  }
}

void ClanChannel::showAnswers(bool isShown) {
  for (auto& row : rows_) {
    const auto* message = clanMessage(row);
    if (message && message->msg_type == MSG_TYPE_REQUEST_JOIN) row.view->showAnswers(isShown);
  }
  legionHasChanged = true;
}

void ClanChannel::onGetRemoveList(const std::vector<int32_t>& reported) {
  auto& corps = Corps::instance();
  AbuseInfo report;
  report.reporter_role_id = RoleManager::currentRoleID();
  report.reporter_army_id = corps.id;
  report.msg_channel = AbuseInfo::MSG_CHANNEL_LEGION;
  if (!reported.empty()) report.index_top_msg = report.index_bottom_msg = NOT_SET;
  const auto kept = reported.empty() ? SharedList<XMO_Army_Message>() : corps.backup_messages;
  for (const auto& message : kept) {
    const auto index = static_cast<uint32_t>(report.msg_list.size());
    report.msg_list.push_back(reportOf(*message));
    if (std::find(reported.begin(), reported.end(), message->msg_id) == reported.end()) continue;
    corps.removeMessage(message->msg_id);
    const LegionNewsXMO entry = message;
    Corps::raise(corps.eventRemoveMessage, &entry);
    if (report.index_top_msg == NOT_SET) report.index_top_msg = index;
    report.index_bottom_msg = index;
  }
  if (sendReport) sendReport(report);
  for (const int32_t id : reported) {
    if (id > 0) corps.ban(id);
  }
  legionHasChanged = true;
}

}  // namespace karvo
