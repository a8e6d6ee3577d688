/*
 * Asks for rankings, player searches, season lists and legion battles, with the replies handled by
 * NetOp. Most requests report to the callbacks given at construction, which stay held after a
 * reply and so serve repeated calls. A search brings its own success callback, and a legion
 * history request brings both. No request here is refused for being busy.
 */
#include "lobby/requests/RankingOps.h"

#include "lobby/requests/NetOp.h"
#include "net/Connection.h"
#include "net/packet/Lists.h"

namespace karvo::op {

const NetOp::Rules& TopList::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Toplist_List::record}};
  static constexpr Rules rules{"TopList", Send::Quiet, false, replies};
  return rules;
}

TopList::TopList(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {}

void TopList::getToplistData(bool isSeason, uint32_t roleStart, uint32_t roleCount, uint32_t armyStart,
                             uint32_t armyCount, uint32_t isGroup) {
  XMO_Toplist_GetList message;
  message.is_season = isSeason;
  message.role_start = roleStart;
  message.role_count = roleCount;
  message.army_start = armyStart;
  message.army_count = armyCount;
  message.is_group = isGroup;
  request(message);
}

const NetOp::Rules& PlayerList::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Player_List::record}};
  static constexpr Rules rules{"PlayerList", Send::Blind, false, replies};
  return rules;
}

PlayerList::PlayerList(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {}

void PlayerList::searchPlayer(const std::string& keyword, uint32_t count, Callback succeed) {
  // A search without a receiver is dropped before anything is sent or any held callback changes.
  if (!succeed) return;
  XMO_Player_GetList message;
  message.keyword = keyword;
  message.count = count;
  // Replaces the held success callback but passes the held `failed_` back in, so it is kept.
  // Replies carry no check against the keyword: if `abc` is searched while `ab` is still awaited,
  // the answer to `ab` goes to the callback of `abc`.
  request(message, std::move(succeed), failed_);
}

const NetOp::Rules& MainSeasonList::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Thumbnail_List::record}};
  static constexpr Rules rules{"MainSeasonList", Send::Quiet, false, replies};
  return rules;
}

MainSeasonList::MainSeasonList(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {}

void MainSeasonList::getSeasonList(uint32_t start, uint32_t count) {
  XMO_Thumbnail_Get_List message;
  message.start = start;
  message.count = count;
  // When offline with network errors ignored, this sends nothing and reports nothing, and the
  // false result is dropped here. If no earlier request is pending, `isListening()` then stays
  // false.
  request(message);
}

const NetOp::Rules& LegionVsLegion::rules() const {
  // Either kind ends the wait whichever request was sent, so a callback should test the kind with
  // `Reply::as`.
  static constexpr ReplyRule replies[] = {{&XMO_Legion_Vs_Legion_List::record},
                                          {&XMO_Legion_Arena_Result_Messages::record}};
  static constexpr Rules rules{"LegionVsLegion", Send::Quiet, false, replies};
  return rules;
}

LegionVsLegion::LegionVsLegion(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {}

void LegionVsLegion::getLegionVsLegionlistData() { request(XMO_Legion_Vs_Legion_GetList()); }

void LegionVsLegion::getLegionHistoryMessages(uint32_t armyID, Callback succeed, Callback failed) {
  XMO_Legion_Arena_Result_Message_Request message;
  message.army_id = armyID;
  // These callbacks replace the ones from the constructor and stay held, so a later
  // `getLegionVsLegionlistData` reports to them too. Unlike the Quiet list request, this one still
  // sends while offline if network errors are ignored.
  request(message, std::move(succeed), std::move(failed), Send::HasError);
}

}  // namespace karvo::op
