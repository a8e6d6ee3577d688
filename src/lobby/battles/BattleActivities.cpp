/*
 * Turns the server's schedules of battle activities into a short list of the next starts, nearest
 * first. Schedules and tickets arrive in separate packets, and each arrival, like a change of clan
 * membership, rebuilds the whole list through renewBattleActivitys. getBattleActivity builds it
 * with findStart for a schedule's first entry and steps on from there for later ones.
 * updateBattleActivitys has to be called repeatedly, as it notices when an entry has ended or the
 * local day has changed. Packet times are in seconds, and the calculations here are in
 * milliseconds.
 */
#include "lobby/battles/BattleActivities.h"

#include <algorithm>
#include <optional>

#include "base/ConstTypes.h"
#include "lobby/Lists.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/PlayerGoods.h"
#include "net/packet/Lists.h"
#include "system/Clock.h"

namespace karvo {

namespace {

constexpr int64_t dayLength = ARY_TYPE::DAYS_TO_MILLISEC;
constexpr size_t listed = 3;

// Sunday is 0 and Saturday 6. Day 0 gives 4, a Thursday, and day 3 gives 7 % 7 = 0.
int weekDay(int64_t time) { return static_cast<int>((time / dayLength + 4) % 7); }  // 1970 began on a Thursday

int localWeekDay(int64_t time) {
  const auto* clock = Clock::instance();
  return weekDay(time + int64_t{clock ? clock->zoneOffsetMinutes() : 0} * 60'000);
}

// Midnight of the first day from this one on whose digit is among the weekdays; nothing where there is none.
std::optional<int64_t> allowedDay(int64_t time, const std::string& days) {
  // Seven rounds test each weekday once, beginning with the day of time itself. For "06" on a
  // Wednesday, digit 3, the answer is Saturday's midnight, three days on. An empty string gives
  // nothing.
  int64_t day = time - time % dayLength;
  for (int i = 0; i < 7; ++i, day += dayLength) {
    if (days.find(static_cast<char>('0' + weekDay(day))) != std::string::npos) return day;
  }
  return {};
}

// A start that has slipped into another day begins that schedule's next day.
std::optional<int64_t> onAllowedDay(int64_t start, int64_t before, const BattleActivityInfo& activity) {
  // With a daily begin at 10:00 and steps of three hours, the start after 22:00 would be 01:00.
  // That is another day, so it moves to 10:00 there, or to the next allowed day.
  if (weekDay(start) == weekDay(before)) return start;
  const auto day = allowedDay(start, activity.weekNumber);
  return day ? std::optional(*day + int64_t{activity.date.day_begin_time} * 1000) : std::nullopt;
}

// The next start of a schedule that runs now. `isUsedUp` tells of an end that the player has no tickets for.
template <class Test>
std::optional<int64_t> findStart(const BattleActivityInfo& activity, int64_t now, Test isUsedUp) {
  const auto& date = activity.date;
  // Widened before the multiplication, since today's seconds times 1000 do not fit into 32 bits.
  const int64_t step = int64_t{date.interval} * 1000;
  const int64_t duration = int64_t{date.duration} * 1000;
  const auto day = allowedDay(now, activity.weekNumber);
  // Besides marking a schedule that does not repeat, a zero step would be a division by zero
  // below.
  if (!day || step == 0) return {};
  int64_t start = *day + int64_t{date.day_begin_time} * 1000;
  if (start >= int64_t{date.end_time} * 1000) return {};
  // Bounds the search when start after start is used up: eight days ahead reach every weekday
  // again.
  const int64_t latest = now + 8 * dayLength;
  while (start <= latest) {
    const bool isNear = now - start <= step && now < start + duration;
    if (isNear && !isUsedUp(start + duration)) return start;
    // Whole steps that are over are left out at once.
    const int64_t over = (std::max(now - step, now - duration) - start) / step;
    const int64_t next = start + std::max<int64_t>(1, over) * step;
    const auto allowed = onAllowedDay(next, now, activity);
    // Another day's first start is the only one that counts; when that will not do, none will.
    if (!allowed || *allowed <= start) return {};
    start = *allowed;
  }
  return {};
}

}  // namespace

BattleActivities::BattleActivities()
    : membership_(Corps::instance().signalMembership.add(this, &BattleActivities::renewBattleActivitys)) {}

void BattleActivities::battleActivitys(SharedList<BattleActivityInfo> list) {
  battleActivitys_ = std::move(list);
  signalActivities.execute();
}

// Entries are matched by activity and exact end, so each run has its own count. Nothing means that
// the server has not told, which differs from a told 0.
std::optional<uint32_t> BattleActivities::toldTickets(uint32_t activityId, int64_t end) const {
  if (!battleActivityTicket_) return {};
  for (const auto& ticket : battleActivityTicket_->tickets) {
    if (ticket.activity_id == activityId && int64_t{ticket.expire_time} * 1000 == end) return ticket.left_ticket;
  }
  return {};
}

SharedList<BattleActivityInfo> BattleActivities::getBattleActivity() {
  const auto clock = PlayerGoods::nowDate();
  if (!clock) return {};
  const int64_t now = *clock;
  // Noted before the schedules are looked at, so the change of day is watched even while there are
  // none.
  lastDay_ = localWeekDay(now);
  if (!battleActivityData) return {};

  SharedList<BattleActivityInfo> list;
  // Each pass adds the nearest start not yet taken. With one schedule at 10:00 and 12:00 and
  // another at 11:00, the list becomes 10:00, 11:00, 12:00.
  for (size_t pass = 0; pass < listed; ++pass) {
    Shared<BattleActivityInfo> nearest;
    for (const auto& schedule : battleActivityData->activitys) {
      auto activity = std::make_shared<BattleActivityInfo>(schedule);
      const int64_t begin = int64_t{schedule.start_time} * 1000;
      const int64_t step = int64_t{schedule.interval} * 1000;
      std::optional<int64_t> start;
      // Searched from the back to find the schedule's latest entry, from which the next step is
      // counted.
      const auto last = std::find_if(list.rbegin(), list.rend(),
                                     [&](const auto& other) { return other->activityID == activity->activityID; });
      if (now < begin) {
        start = begin + int64_t{schedule.day_begin_time} * 1000;
      } else if (now > int64_t{schedule.end_time} * 1000) {
        continue;
      } else if (last != list.rend()) {
        if (step > 0) start = onAllowedDay((*last)->activityStartTime + step, (*last)->activityStartTime, *activity);
      } else {
        // A run without a told count compares unequal to 0 and so stays in; only one told to have
        // no tickets left is skipped.
        start = findStart(*activity, now, [&](int64_t end) { return toldTickets(schedule.activity_id, end) == 0; });
      }
      if (!start) continue;
      activity->activityStartTime = *start;
      activity->ticket =
          toldTickets(activity->activityID, activity->activityEndTime()).value_or(activity->total_ticket());
      // With equal starts the schedule that comes first in the packet wins.
      if (!nearest || activity->activityStartTime < nearest->activityStartTime) nearest = activity;
    }
    if (nearest) list.push_back(nearest);
  }
  return list;
}

Shared<BattleActivityInfo> BattleActivities::getBattleActivityInfo(uint32_t id) const {
  auto found = std::find_if(battleActivitys_.begin(), battleActivitys_.end(),
                            [&](const auto& activity) { return activity->activityID == id; });
  return found == battleActivitys_.end() ? nullptr : *found;
}

// The normal cost of the battle type holds unless a schedule with this id names its own. An id of
// 0 stands for no activity.
uint32_t BattleActivities::energyCost(uint32_t battleType, uint32_t activityId) {
  uint32_t cost = Energy::instance().energyCost(battleType);
  const auto& schedules = instance().battleActivityData;
  if (!schedules || activityId == 0) return cost;
  for (const auto& schedule : schedules->activitys) {
    if (schedule.activity_id == activityId) cost = schedule.fuel_cost;
  }
  return cost;
}

void BattleActivities::setBattleActivityData(const Shared<XMO_Battle_Activity_Data>& data) {
  battleActivityData = data;
  renewBattleActivitys();
}

void BattleActivities::setBattleActivityTicket(const Shared<XMO_Battle_Activity_Ticket>& ticket) {
  // The packet's time goes to PlayerGoods first, because the renewal asks it for the present time.
  // The ticket must not be null here, while null schedule data is allowed and gives an empty list.
  PlayerGoods::nowTime(ticket->current_time);
  battleActivityTicket_ = ticket;
  renewBattleActivitys();
}

void BattleActivities::renewBattleActivitys() { battleActivitys(getBattleActivity()); }

void BattleActivities::updateBattleActivitys() {
  const auto now = PlayerGoods::nowDate();
  if (!now) return;
  const bool hasEnded = std::any_of(battleActivitys_.begin(), battleActivitys_.end(),
                                    [&](const auto& activity) { return activity->activityEndTime() < *now; });
  if (hasEnded || (lastDay_ >= 0 && localWeekDay(*now) != lastDay_)) renewBattleActivitys();
}

}  // namespace karvo
