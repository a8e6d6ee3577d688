/*
 * Fills the messages about a player or role and leaves sending, matching and reporting to NetOp.
 * Attribute, RoleFlags, GameStep and OfflineMessage send from their constructors, while UserInfo
 * and StateData wait for a call. The first three keep their argument, so that `retry` can build
 * the same message again. The rules here keep the callbacks after a reply, and `request(message)`
 * uses the held ones again.
 */
#include "lobby/requests/PlayerOps.h"

#include "lobby/requests/NetOp.h"
#include "net/Connection.h"
#include "net/ServerLog.h"
#include "net/packet/Player.h"
#include "net/packet/Record.h"

namespace karvo::op {

const NetOp::Rules& Attribute::rules() const {
  // Both tables must be static: the rules hold only a span over the replies, and the caller gets a
  // reference. With no outcome given, the reply counts as a success, so `failed` can run only for
  // an offline refusal or a network failure.
  static constexpr ReplyRule replies[] = {{&XMO_Attribute_Info_200::record}};
  static constexpr Rules rules{"Attribute", Send::Quiet, false, replies};
  return rules;
}

Attribute::Attribute(Connection* connection, uint32_t session, Callback succeed, Callback failed,
                     bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError), session_(session) {
  // `request` calls the virtual `rules()`, which already resolves to this class in the constructor
  // body. When offline with network errors not ignored, `failed` runs before the constructor
  // returns, so it must not rely on the caller's pointer to the new object.
  retry();
}

void Attribute::retry() {
  XMO_Attribute message;
  message.session = session_;
  request(message);
}

const NetOp::Rules& UserInfo::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_UserInfo_Change::record},
      {&XMO_UserInfo_Change_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Sign_Info_Change_Succeed::record},
      {&XMO_Sign_Info_Change_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  // HasError with network errors ignored sends even while offline. There is no busy test and both
  // kinds of change share one pair of callbacks, so a signature change sent while a nickname
  // change is awaited takes over its callbacks.
  static constexpr Rules rules{"UserInfo", Send::HasError, false, replies};
  return rules;
}

UserInfo::UserInfo(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

void UserInfo::changeInfo(const std::string& nickname, const std::string& nationality, Callback succeed,
                          Callback failed) {
  XMO_UserInfo_Change message;
  message.role_nickname = nickname;
  message.nationality = nationality;
  request(message, std::move(succeed), std::move(failed));
}

void UserInfo::changeSignInfo(const std::string& signature, Callback succeed, Callback failed) {
  XMO_Sign_Info_Change message;
  message.sign_info = signature;
  request(message, std::move(succeed), std::move(failed));
}

const NetOp::Rules& RoleFlags::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Update_Flags::record}};
  // Loud reports an offline refusal although the base constructor is left to ignore network
  // errors. A connection lost after sending ends the wait without a report.
  static constexpr Rules rules{"RoleFlags", Send::Loud, false, replies};
  return rules;
}

RoleFlags::RoleFlags(Connection* connection, uint32_t flags, Callback succeed, Callback failed)
    : NetOp(connection, std::move(succeed), std::move(failed)), flags_(flags) {
  retry();
}

void RoleFlags::retry() {
  XMO_Update_Flags message;
  // The bits go out as given, with no merging here: 1 and 4 are sent as 5.
  message.flags = flags_;
  request(message);
}

const NetOp::Rules& GameStep::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Update_New_Status::record}};
  static constexpr Rules rules{"GameStep", Send::Loud, false, replies};
  return rules;
}

GameStep::GameStep(Connection* connection, std::string step, Callback succeed, Callback failed)
    : NetOp(connection, std::move(succeed), std::move(failed)), step_(std::move(step)) {
  retry();
}

void GameStep::retry() {
  XMO_Update_New_Status message;
  message.new_status = step_;
  request(message);
}

const NetOp::Rules& StateData::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_State_Data::record}};
  static constexpr Rules rules{"StateData", Send::Blind, false, replies};
  return rules;
}

StateData::StateData(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {}

void StateData::requestStateData(uint32_t roleID, bool isSeason) {
  roleID_ = roleID;
  XMO_State_Get_Data message;
  message.role_id = roleID;
  message.is_season = isSeason;
  request(message);
}

void StateData::onServerResponsed(const MessagePtr& message) {
  // A mismatch is only logged; the reply still reaches the callback, which must compare `role_id`
  // itself if it matters. After requests for 7 and then 9, an answer for 7 logs request 9 and
  // response 7. The base call stays last because the callback may destroy this object.
  if (const auto* data = as<XMO_State_Data>(message.get()); data && data->role_id != roleID_) {
    ServerLog::pushLog(
        ServerLog::TYPE_ERROR, "XMO_State_Data",
        fmt::format("XMO_State_Data error.Request role id:{}.Response role id:{}.", roleID_, data->role_id));
  }
  NetOp::onServerResponsed(message);
}

const NetOp::Rules& OfflineMessage::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Offline_Message::record}};
  static constexpr Rules rules{"OfflineMessage", Send::Blind, false, replies};
  return rules;
}

OfflineMessage::OfflineMessage(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {
  request(XMO_Offline_GetMessage());
}

}  // namespace karvo::op
