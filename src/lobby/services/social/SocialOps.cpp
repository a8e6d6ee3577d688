/*
 * Sends the requests about a Facebook account to the lobby server and says which replies settle
 * them. A public method fills a message and hands it to start or send, while rules() names the
 * records that count as an answer. Offline, start drops the success callback before sending, and
 * the bonus requests other than the log-out call it first with an empty bonus. A bonus that
 * arrives once that callback is gone goes into RunState instead.
 */
#include "lobby/services/social/SocialOps.h"

#include "lobby/RunState.h"
#include "lobby/requests/NetOp.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/Connection.h"
#include "net/NetHooks.h"
#include "net/packet/Record.h"
#include "net/packet/Social.h"

namespace karvo::op {

SocialOp::SocialOp(Connection* connection, Callback succeed, Callback failed)
    : NetOp(connection, std::move(succeed), std::move(failed)) {}

void SocialOp::start(const XMO_Interface& message) {
  // Offline the caller is not told of a success, but the message is still handed to send.
  if (!isOnline()) succeed_ = nullptr;
  send(message);
}

const NetOp::Rules& Facebook_Commit::rules() const {
  // Static, because the rules built on this table are returned by reference and must outlive the
  // call.
  static constexpr ReplyRule replies[] = {
      {&XMO_Facebook_CommitFriends_S2c::record},
      {&XMO_Facebook_Friends_Err_S2c::record, ReplyRule::Succeed, "error_str"},
  };
  static constexpr Rules rules{"Facebook_Commit", Send::Blind, true, replies};
  return rules;
}

Facebook_Commit::Facebook_Commit(Connection* connection, Callback succeed) : SocialOp(connection, std::move(succeed)) {}

void Facebook_Commit::commitFriends(const XMO_Facebook_CommitFriends& list) { start(list); }

const NetOp::Rules& Facebook_Query::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Facebook_Friends_S2c::record},
      {&XMO_Facebook_Friends_Err_S2c::record, ReplyRule::Succeed, "error_str"},
  };
  static constexpr Rules rules{"Facebook_Query", Send::Blind, true, replies};
  return rules;
}

Facebook_Query::Facebook_Query(Connection* connection, Callback succeed) : SocialOp(connection, std::move(succeed)) {}

void Facebook_Query::queryFriendsByPage(uint32_t findex, uint32_t tindex) {
  XMO_Facebook_Friends_C2s message;
  message.findex = findex;
  message.tindex = tindex;
  start(message);
}

const NetOp::Rules& Facebook_Obtain::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Facebook_Friends_Fund_Add_S2c::record},
      {&XMO_Facebook_Friends_Err_S2c::record, ReplyRule::Succeed, "error_str"},
  };
  static constexpr Rules rules{"Facebook_Obtain", Send::Blind, true, replies};
  return rules;
}

Facebook_Obtain::Facebook_Obtain(Connection* connection, Callback succeed, Callback failed)
    : SocialOp(connection, std::move(succeed), std::move(failed)) {}

void Facebook_Obtain::obtainFriendMoney(uint32_t roleID) {
  XMO_Facebook_Friends_Obtain_C2s message;
  message.role_id = roleID;
  // The friend's network id is looked up here, so a caller needs only the role id.
  message.facebook_id = SocialIOS::findFriendUid(roleID);
  start(message);
}

const NetOp::Rules& Facebook_Ex::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Facebook_Bonus::record}};
  static constexpr Rules rules{"Facebook_Ex", Send::Blind, true, replies};
  return rules;
}

Facebook_Ex::Facebook_Ex(Connection* connection, Callback succeed) : SocialOp(connection, std::move(succeed)) {}

namespace {

template <class Request>
Request ofRole() {
  const auto& hooks = NetHooks::instance();
  Request message;
  // The hook may be unset; role_id then keeps the default of the message.
  if (hooks.currentRoleID) message.role_id = hooks.currentRoleID();
  return message;
}

}  // namespace

// True whenever offline, even with no callback left. The callback leaves succeed_ before it runs,
// so it runs once at most, and a bonus that comes later finds succeed_ empty and is recorded by
// onServerResponsed.
bool Facebook_Ex::isAnsweredOffline() {
  if (isOnline()) return false;
  if (const auto callback = std::exchange(succeed_, nullptr)) {
    callback({.message = std::make_shared<XMO_Facebook_Bonus>()});
  }
  return true;
}

void Facebook_Ex::check() {
  if (!isAnsweredOffline()) send(ofRole<XMO_Facebook_Check>());
}

void Facebook_Ex::signin() {
  if (!isAnsweredOffline()) send(ofRole<XMO_Facebook_Sign>());
}

// These two go on listening offline, for a bonus that the server may still grant.
void Facebook_Ex::invite() {
  isAnsweredOffline();
  send(ofRole<XMO_Facebook_Invited>());
}

void Facebook_Ex::like() {
  isAnsweredOffline();
  send(ofRole<XMO_Facebook_Like>());
}

void Facebook_Ex::logout() { start(XMO_Facebook_Logout()); }

void Facebook_Ex::onServerResponsed(const MessagePtr& message) {
  const auto bonus = as<XMO_Facebook_Bonus>(message);
  // Without a callback the flags are set here. An amount of 0 means nothing is left to earn: money
  // 50 and energy 0 make the sign-in flag false and the invitation flag true.
  if (bonus && !succeed_) {
    auto& run = RunState::instance();
    run.isFacebookSignBonusReceived = bonus->bonus_money == 0;
    run.isFacebookInviteBonusReceived = bonus->bonus_energy == 0;
  }
  NetOp::onServerResponsed(message);
}

}  // namespace karvo::op
