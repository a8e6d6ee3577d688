// What the lobby answers about the calendar, the daily challenges and achievements.

#include "lobby/progress/Achievements.h"
#include "lobby/progress/Rewards.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/requests/Rows.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"

namespace karvo {

// The packet brings spans, which become points in time here: a span of 5'000 taken at 10'000 ends
// at 15'000. Widening to 64 bits before the addition keeps the sum from wrapping.
void SignIn::takeCalendar(const Shared<XMO_MonthSignIn_Checkout>& calendar) {
  expiredTime = signInEnd = frameTime() + int64_t{calendar->expiredTime};
  expiredDayTime = signInDayEnd = frameTime() + int64_t{calendar->tommorrowTime};
  // From here on the packet holds end times as well, so the same calendar must not be taken twice:
  // the current time would be added again.
  calendar->expiredTime = static_cast<uint32_t>(signInEnd);
  calendar->tommorrowTime = static_cast<uint32_t>(signInDayEnd);
  isSignUp = calendar->isSigned != 0;
  dayCount = calendar->dayCount;
  expiredDayCount = calendar->expiredDayCount;
  signIn = calendar;
}

// The answer to a sign-in, which updates the state without asking for the calendar again.
void SignIn::takeDay(const XMO_MonthSignIn_Succeed_200& day) {
  isSignUp = true;
  dayCount = day.current_day_count;
  // The day's own state is already noted above; only the details below need a calendar to be
  // written into.
  if (!signIn) return;
  signIn->achievement_id = day.achievement_id;
  signIn->day = day.day;
}

// Plain rewards are credited before the level-up steps, and all carry the serial number of the
// same message. They go through setBouns with its default highlight, while the steps bring their
// own screen.
void Rewards::takeMission(const XMO_DayChallenge_Get_Succeed_200& mission) {
  for (const auto& change : mission.resources_change_list) setBouns(change, mission.role_message_id);
  setRankExpLevelUp(mission.level_up_bonus_list, mission.role_message_id);
}

namespace {

// clang-format off
const Row rows[] = {
    Row(D::DAY_MONTH_CKECK_TYPE, F::DayMonthSignIn, MAKE(DayMonthSignIn, false, c.failed, c.succeed))
        .by<XMO_MonthSignIn_Checkout, XMO_MonthSignIn_Failed>().does<&SignIn::takeCalendar>(),
    Row(D::DAY_MONTH_SIGN_IN_TYPE, F::DayMonthSignIn,
        MAKE(DayMonthSignIn, true, c.failed, op::Callback(), c.succeed))
        .by<XMO_MonthSignIn_Succeed_200, XMO_MonthSignIn_Failed>().does<&SignIn::takeDay>()
        .tells(Message).is(DropsFailed),
    Row(D::DAY_CHALLENGE_GET_REWARD_TYPE, F::DayChallenge,
        SEND(DayChallenge, requestDayChallengeGet(c.id(0), REPLIES)))
        .by<XMO_DayChallenge_Get_Succeed_200, XMO_DayChallenge_Get_Failed>().then<&Rewards::takeMission>(),
    Row(D::GET_ACHIEVEMENT_TYPE, F::Achievement, SEND(Achievement, getAchievementList(REPLIES)))
        .by<XMO_Achievement_Data, XMO_Achievement_Get_Data_Failed>().does<&Achievements::setAchievement>(),
    Row(D::GET_ACHIEVEMENT_REWARD_TYPE, F::Achievement, SEND(Achievement, getAchievementReward(c.id(0), REPLIES)))
        .by<XMO_Achievement_Get_Reward_Succeed_200, XMO_Achievement_Get_Reward_Failed>()
        .then<&Achievements::getAchievementRewardSucceed>(),
};
// clang-format on

}  // namespace

// The rows are local to this source file, so this is the way for the table to get them. They have
// static storage and outlive the call.
void Rewards::addRequests(RequestTable& table) { table.add(rows); }

}  // namespace karvo
