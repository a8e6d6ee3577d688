/*
 * Sends the requests for daily missions, achievements and the month's sign-in, and gives NetOp a
 * static table per class of the replies to expect and which of them are refusals. The day's
 * mission list takes another path: it is asked for directly on the lobby session, and that session
 * is remembered so that it is asked only once. The sign-in sends its check as soon as it is made
 * and decides from the answer how to go on.
 */
#include "lobby/requests/RewardOps.h"

#include "base/Application.h"
#include "lobby/requests/NetOp.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Lists.h"
#include "net/packet/Record.h"

namespace karvo::op {

namespace {

// Which session was asked for the day's list; a new one must be asked anew.
struct DayChallengeRequest {
  // Weak, so that remembering the session doesn't keep it alive. Once the session is destroyed the
  // pointer expires, which counts as not asked.
  std::weak_ptr<Connection> session;
};

std::weak_ptr<Connection>& askedSession() { return Application::current()->ensure<DayChallengeRequest>().session; }

}  // namespace

const NetOp::Rules& DayChallenge::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_DayChallenge_Get_Succeed_200::record},
      {&XMO_DayChallenge_Get_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"DayChallenge", Send::HasError, false, replies};
  return rules;
}

DayChallenge::DayChallenge(Connection* connection, bool ignoreNetworkError)
    : NetOp(connection, {}, {}, ignoreNetworkError) {
  // Making an operation, even one for a single reward, forgets the session that was asked, so the
  // next getDayChallenge() sends again.
  clearSendGetDayChallenge();
}

void DayChallenge::requestDayChallengeGet(uint32_t missionID, Callback succeed, Callback failed) {
  XMO_DayChallenge_Get message;
  message.mission_id = missionID;
  request(message, std::move(succeed), std::move(failed));
}

bool DayChallenge::isSendGetDayChallenge() { return !askedSession().expired(); }
void DayChallenge::clearSendGetDayChallenge() { askedSession().reset(); }

void DayChallenge::getDayChallenge() {
  auto* sessions = SessionManager::instance();
  if (isSendGetDayChallenge() || !sessions) return;
  askedSession() = sessions->gamehallSession()->reference();
  sessions->gamehallSession()->sendMessage(XMO_Day_Challenge_Get());
}

const NetOp::Rules& Achievement::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Achievement_Data::record},
      {&XMO_Achievement_Get_Reward_Succeed_200::record},
      {&XMO_Achievement_Get_Reward_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Achievement_Get_Data_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Achievement", Send::HasError, false, replies};
  return rules;
}

Achievement::Achievement(Connection* connection, Callback succeed, Callback failed)
    : NetOp(connection, std::move(succeed), std::move(failed)) {}

void Achievement::getAchievementList(Callback succeed, Callback failed) {
  request(XMO_Achievement_Get_Data(), std::move(succeed), std::move(failed));
}

void Achievement::getAchievementReward(uint32_t achievementID, Callback succeed, Callback failed) {
  XMO_Achievement_Get_Reward message;
  message.achievement_id = achievementID;
  request(message, std::move(succeed), std::move(failed));
}

const NetOp::Rules& DayMonthSignIn::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_MonthSignIn_Succeed_200::record},
      {&XMO_MonthSignIn_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"DayMonthSignIn", Send::Quiet, false, replies};
  return rules;
}

DayMonthSignIn::DayMonthSignIn(Connection* connection, bool autoSignIn, Callback failed, Callback checkout,
                               Callback succeed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError),
      autoSignIn_(autoSignIn),
      checkout_(std::move(checkout)) {
  request(XMO_MonthSignIn_Check());
}

void DayMonthSignIn::signin() { request(XMO_MonthSignIn()); }

void DayMonthSignIn::onServerResponsed(const MessagePtr& message) {
  // The checkout message isn't among the rules, so it is handled here and everything else goes to
  // NetOp. With autoSignIn_ it only leads on to the sign-in, and checkout_ isn't called.
  if (!as<XMO_MonthSignIn_Checkout>(message.get())) {
    NetOp::onServerResponsed(message);
  } else if (autoSignIn_) {
    signin();
  } else {
    removeAllSignal();
    // Copied because the callback may destroy this operation and checkout_ with it; no member is
    // touched after the call.
    const auto callback = checkout_;
    if (callback) callback({.message = message});
  }
}

}  // namespace karvo::op
