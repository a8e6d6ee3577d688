/*
 * Works out from a fixed weekly timetable which bonus sessions run at a given moment, and how many
 * tickets a player has left for them. No session is stored: sessionEnd derives the running one
 * from the clock, and its end time marks the player's ticket entry as belonging to that session.
 * Joining code asks missingForEvent first and calls useTicket once a seat is found, and
 * sendTickets then tells the client what remains.
 */
#include "server/lobby/battles/Activities.h"

#include <fmt/format.h>

#include <algorithm>
#include <string_view>

#include "base/ConstTypes.h"
#include "net/packet/Lists.h"
#include "server/lobby/Player.h"

namespace karvo {

namespace {

constexpr uint32_t hour = ARY_TYPE::HOURS_TO_SECONDS;
// Values follow the member order of Activity. An interval must not be zero, as sessionEnd divides
// by it, and a session has to end by midnight, as the week day is that of the present moment.
constexpr Activity activities[] = {
    {1, "1234567", 0, 2 * hour, hour, "1,2,3", BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, REWARD_TYPE::FUND, 200, 100, 3, 3, 2,
     1},
    {2, "67", hour, 4 * hour, hour, "3,1,2", BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE, REWARD_TYPE::FUND, 100, 200, 6, 2, 1,
     2},
    {3, "1234567", hour, 2 * hour, hour, "2,3,1", BATTLE_TYPE::FREE_FAK_FUND_TYPE, REWARD_TYPE::FUND, 100, 100, 3, 3, 2,
     1},
    {4, "7", 3 * hour, 4 * hour, hour, "1,3", BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE, REWARD_TYPE::FUND, 100, 100, 6, 1, 1,
     2},
    // Clients list the three nearest sessions; this one is always among them.
    {5, "1234567", 0, hour, hour, "2,3,1", BATTLE_TYPE::LEGION_VS_LEGION_TYPE, REWARD_TYPE::FUND, 100, 100, 3, 3, 2, 1},
};

// When the session that runs now ends; 0 where none runs.
uint32_t sessionEnd(const Activity& activity, uint32_t now) {
  const uint32_t second = now % ARY_TYPE::DAYS_TO_SECONDS;
  // Day 0 gives 3 % 7 + 1 = 4, a Thursday, and day 3 gives 7, a Sunday.
  const uint32_t weekDay = (now / ARY_TYPE::DAYS_TO_SECONDS + 3) % 7 + 1;  // 1970 began on a Thursday
  const bool isDay =
      std::string_view(activity.week_number).find(static_cast<char>('0' + weekDay)) != std::string_view::npos;
  if (!isDay || second < activity.day_begin_time) return 0;
  // Activity 2 starts at 01:00 and again every four hours. At 09:20 the remainder is 1200 seconds,
  // below the duration of 3600, so the session ends at 10:00; at 10:30 it is 5400 and nothing
  // runs.
  const uint32_t passed = (second - activity.day_begin_time) % activity.interval;
  return passed < activity.duration ? now - passed + activity.duration : 0;
}

// Finds or adds the player's entry for the activity. One left from another session has a different
// end and is overwritten with none used, so no timer has to reset tickets. The reference holds
// until the list grows.
StoredTicket& ticketOf(StoredPlayer& player, const Activity& activity, uint32_t end) {
  auto& tickets = player.tickets;
  const auto found = std::find_if(tickets.begin(), tickets.end(),
                                  [&](const auto& t) { return t.activity_id == activity.activity_id; });
  auto& ticket = found == tickets.end() ? tickets.emplace_back() : *found;
  if (ticket.expire_time != end) ticket = {activity.activity_id, end, 0};
  return ticket;
}

uint32_t ticketsLeft(const Lobby& lobby, StoredPlayer& player, const Activity& activity, uint32_t end) {
  const uint32_t all = activity.normal_ticket + (vipLeft(lobby, player) ? activity.vip_ticket : 0);
  // VIP time may lapse during a session: with 4 used and 3 allowed, a plain unsigned difference
  // would wrap, while this gives 0.
  return all - std::min(all, ticketOf(player, activity, end).used);
}

}  // namespace

const Activity* findActivity(uint32_t id) {
  const auto found = std::find_if(std::begin(activities), std::end(activities),
                                  [id](const auto& activity) { return activity.activity_id == id; });
  return found == std::end(activities) ? nullptr : &*found;
}

bool isPlayedOn(uint32_t activityID, uint32_t map) {
  const auto* activity = findActivity(activityID);
  // The added commas keep map 1 from matching inside "11,2".
  return activity && fmt::format(",{},", activity->map_ids).find(fmt::format(",{},", map)) != std::string::npos;
}

std::string missingForEvent(const Lobby& lobby, StoredPlayer& player, uint32_t activityID, uint32_t type) {
  const auto* activity = findActivity(activityID);
  // An unknown activity also gets an end of 0, so the next line returns before it reads the null
  // pointer.
  const uint32_t end = activity ? sessionEnd(*activity, lobby.now()) : 0;
  if (end == 0 || activity->battle_type != type) return "SERVER_ERROR_NO_MAP";
  if (levelOf(lobby, player) < activity->min_join_level) return "SERVER_ERROR_LEVEL_TOO_LOW";
  return ticketsLeft(lobby, player, *activity, end) == 0 ? "SERVER_ERROR_NO_TICKET" : "";
}

void useTicket(Lobby& lobby, StoredPlayer& player, uint32_t activityID, uint32_t type) {
  if (!missingForEvent(lobby, player, activityID, type).empty()) return;
  const auto& activity = *findActivity(activityID);
  ++ticketOf(player, activity, sessionEnd(activity, lobby.now())).used;
  sendTickets(lobby, player);
}

void sendActivities(Lobby& lobby, StoredPlayer& player) {
  XMO_Battle_Activity_Data data;
  for (const auto& activity : activities) {
    auto& schedule = data.activitys.emplace_back();
    schedule.activity_id = activity.activity_id;
    schedule.week_number = activity.week_number;
    schedule.day_begin_time = activity.day_begin_time;
    schedule.interval = activity.interval;
    schedule.duration = activity.duration;
    schedule.start_time = 1;
    schedule.end_time = 0xFFFFFFFE;
    schedule.map_ids = activity.map_ids;
    schedule.battle_type = activity.battle_type;
    schedule.bonus_type = activity.bonus_type;
    schedule.bonus_rate = activity.bonus_rate;
    schedule.fall_rate = activity.fall_rate;
    schedule.min_join_level = activity.min_join_level;
    schedule.normal_ticket = activity.normal_ticket;
    schedule.vip_ticket = activity.vip_ticket;
    schedule.fuel_cost = activity.fuel_cost;
  }
  lobby.send(player, data);
  sendTickets(lobby, player);
}

void sendTickets(Lobby& lobby, StoredPlayer& player) {
  XMO_Battle_Activity_Ticket message;
  message.current_time = lobby.now();
  for (const auto& activity : activities) {
    // Counting renews outdated entries through ticketOf, which is why the player is not const
    // here.
    if (const uint32_t end = sessionEnd(activity, lobby.now())) {
      message.tickets.push_back({activity.activity_id, ticketsLeft(lobby, player, activity, end), end});
    }
  }
  lobby.send(player, message);
}

}  // namespace karvo
