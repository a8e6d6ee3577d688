#pragma once

#include <cstdint>
#include <string>

#include "server/lobby/Lobby.h"

namespace karvo {

// Battles at set hours, which pay more. Each player has a few tickets for a session.
struct Activity {
  uint32_t activity_id;
  const char* week_number;  // the digits of its days, 7 is Sunday
  uint32_t day_begin_time;  // seconds after midnight, UTC
  uint32_t interval;
  uint32_t duration;
  const char* map_ids;
  uint32_t battle_type;
  uint32_t bonus_type;  // of REWARD_TYPE
  uint32_t bonus_rate;  // per cent, like the next
  uint32_t fall_rate;   // of pickups on the battlefield
  uint32_t min_join_level;
  uint32_t normal_ticket;
  uint32_t vip_ticket;
  uint32_t fuel_cost;
};
const Activity* findActivity(uint32_t id);
bool isPlayedOn(uint32_t activityID, uint32_t map);

// Why the player cannot take part now, or "".
std::string missingForEvent(const Lobby& lobby, StoredPlayer& player, uint32_t activityID, uint32_t type);
// Takes a ticket where nothing is missing.
void useTicket(Lobby& lobby, StoredPlayer& player, uint32_t activityID, uint32_t type);

void sendActivities(Lobby& lobby, StoredPlayer& player);
void sendTickets(Lobby& lobby, StoredPlayer& player);

}  // namespace karvo
