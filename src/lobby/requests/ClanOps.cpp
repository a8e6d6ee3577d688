/*
 * Sends what a player does with clans, and the change of a legion's name. Army's methods fill in a
 * message and pass it to start, which lets one request through at a time and drops the rest. When
 * the answer is in, finish detaches the callbacks from the object and then runs the one that fits
 * the outcome. LegionName has no such gate and hands its message straight to NetOp's request.
 */
#include "lobby/requests/ClanOps.h"

#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/packet/Clan.h"
#include "net/packet/Record.h"
#include "net/packet/Social.h"

namespace karvo::op {

const NetOp::Rules& Army::rules() const {
  // Not every request has a plain pair of answers. The list has no failure entry, XMO_Army_Info
  // answers a view whose failure is XMO_Army_ViewInfo_Failed, and a join can end in three ways.
  // For a clan that was left, the entry names army_id.
  static constexpr ReplyRule replies[] = {
      {&XMO_Army_Create_Succeed::record},
      {&XMO_Army_Create_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_SetMode_Succeed::record},
      {&XMO_Army_Set_Mode_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_List::record},
      {&XMO_Army_Info::record},
      {&XMO_Army_ViewInfo_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_Join_Succeed::record},
      {&XMO_Army_Join_WaittingResponse::record},
      {&XMO_Army_Join_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_Part_Succeed::record, ReplyRule::Succeed, "army_id"},
      {&XMO_Army_Part_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_Join_Accept_Succeed::record},
      {&XMO_Army_Join_Accept_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_Join_Refuse_Succeed::record},
      {&XMO_Army_Join_Refuse_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_Kick_Succeed::record},
      {&XMO_Army_Kick_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_SetAccess_Succeed::record},
      {&XMO_Army_SetAccess_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Army_Notice_Change_Succeed::record},
      {&XMO_Army_Notice_Change_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Army", Send::Blind, true, replies};
  return rules;
}

Army::Army(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

void Army::start(const XMO_Interface& message, Callback succeed, Callback failed) {
  // With neither callback nothing is sent, so the methods below do nothing when called without
  // any. A request made while another is pending, or from inside a callback, is dropped without a
  // report to its callbacks. One callback of the two is enough.
  if ((!succeed && !failed) || isBusy() || *isCalling_) return;
  request(message, std::move(succeed), std::move(failed));
}

void Army::finish(const Reply& reply, bool hasFailed) {
  // A request that the callback makes on this same object is dropped; the callback may also destroy it.
  const auto calling = isCalling_;
  removeAllSignal();
  // The callback is copied out and both members are emptied before it runs. If it destroys this
  // object, the function being run is still alive in the local copy, and neither callback can run
  // twice for one request.
  const auto callback = hasFailed ? failed_ : succeed_;
  succeed_ = failed_ = nullptr;
  *calling = true;
  // No member may be used after this call; the line that follows works on the local pointer alone.
  if (callback) callback(reply);
  *calling = false;
}

void Army::getTopList(uint32_t count, Callback succeed, Callback failed) {
  XMO_Army_GetList message;
  message.search_type = LIST_TOP;
  message.count = count;
  start(message, std::move(succeed), std::move(failed));
}

void Army::searchArmy(const std::string& keyword, uint32_t count, Callback succeed, Callback failed) {
  XMO_Army_GetList message;
  // An empty keyword asks for the whole list and not for a search that matches nothing: "wolf"
  // gives LIST_SEARCH, no text gives LIST_ALL. getTopList uses the same message with LIST_TOP, so
  // all three are answered by XMO_Army_List.
  message.search_type = keyword.empty() ? LIST_ALL : LIST_SEARCH;
  message.keyword = keyword;
  message.count = count;
  start(message, std::move(succeed), std::move(failed));
}

void Army::createArmy(const std::string& name, uint32_t icon, uint32_t mode, Callback succeed, Callback failed) {
  XMO_Army_Create message;
  message.army_name = name;
  message.army_icon = icon;
  message.army_mode = mode;
  start(message, std::move(succeed), std::move(failed));
}

// Mode and icon travel together in one message, so a caller that changes one has to pass the
// current value of the other.
void Army::setMode(uint32_t armyID, uint32_t mode, uint32_t icon, Callback succeed, Callback failed) {
  XMO_Army_SetMode message;
  message.army_id = armyID;
  message.army_icon = icon;
  message.army_mode = mode;
  start(message, std::move(succeed), std::move(failed));
}

void Army::viewArmy(uint32_t armyID, bool isSeason, Callback succeed, Callback failed) {
  XMO_Army_ViewInfo message;
  message.army_id = armyID;
  message.is_season = isSeason;
  start(message, std::move(succeed), std::move(failed));
}

// XMO_Army_Join_WaittingResponse has the same kind of entry in the table as XMO_Army_Join_Succeed,
// so the success callback has to look at the message to tell a member from an applicant who still
// waits.
void Army::joinArmy(uint32_t armyID, const std::string& requestMatter, Callback succeed, Callback failed) {
  XMO_Army_Join message;
  message.army_id = armyID;
  message.request_matter = requestMatter;
  start(message, std::move(succeed), std::move(failed));
}

void Army::partArmy(uint32_t armyID, Callback succeed, Callback failed) {
  XMO_Army_Part message;
  message.army_id = armyID;
  start(message, std::move(succeed), std::move(failed));
}

// Takes the id of the message that brought the request, not the id of the role that wants to join;
// refuseRequest does the same.
void Army::acceptRequest(int32_t msgID, Callback succeed, Callback failed) {
  XMO_Army_Join_Accept message;
  message.msg_id = msgID;
  start(message, std::move(succeed), std::move(failed));
}

void Army::refuseRequest(int32_t msgID, Callback succeed, Callback failed) {
  XMO_Army_Join_Refuse message;
  message.msg_id = msgID;
  start(message, std::move(succeed), std::move(failed));
}

// The member is named by both role id and account, as in setMemberAccess, so the two have to
// belong to the same role.
void Army::kickMember(uint32_t roleID, const std::string& roleAccount, Callback succeed, Callback failed) {
  XMO_Army_Kick message;
  message.role_id = roleID;
  message.role_account = roleAccount;
  start(message, std::move(succeed), std::move(failed));
}

void Army::setMemberAccess(uint32_t roleID, const std::string& roleAccount, uint32_t access, Callback succeed,
                           Callback failed) {
  XMO_Army_SetAccess message;
  message.role_id = roleID;
  message.role_account = roleAccount;
  message.access_value = access;
  start(message, std::move(succeed), std::move(failed));
}

void Army::changeArmyNotice(const std::string& notice, Callback succeed, Callback failed) {
  XMO_Army_Notice_Change message;
  message.army_notice = notice;
  start(message, std::move(succeed), std::move(failed));
}

const NetOp::Rules& LegionName::rules() const {
  // XMO_LegionName_Change is both the request and the answer to it: the server confirms a new name
  // with the same type of message that asked for it.
  static constexpr ReplyRule replies[] = {
      {&XMO_LegionName_Change::record},
      {&XMO_LegionName_Change_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"LegionName", Send::HasError, false, replies};
  return rules;
}

LegionName::LegionName(Connection* connection, bool ignoreNetworkError)
    : NetOp(connection, {}, {}, ignoreNetworkError) {}

void LegionName::changeLegionName(const std::string& legionName, Callback succeed, Callback failed) {
  XMO_LegionName_Change message;
  message.legion_name = legionName;
  // Calls request directly, so unlike Army's methods this is not held back when no callback is
  // given.
  request(message, std::move(succeed), std::move(failed));
}

}  // namespace karvo::op
