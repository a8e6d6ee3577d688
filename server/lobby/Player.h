#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>

#include "server/lobby/Lobby.h"

// What a stored player has at this moment, and what changes it.
namespace karvo {

// Balances.
struct Price {
  uint32_t money = 0;
  uint32_t fund = 0;
};
// False, and nothing is taken, where the player has less.
bool pay(StoredPlayer& player, Price price);
void earn(StoredPlayer& player, Price income);

uint32_t energyMax(const StoredPlayer& player);
// Points come back by themselves, up to the maximum.
uint32_t energyOf(const Lobby& lobby, StoredPlayer& player);
void setEnergy(const Lobby& lobby, StoredPlayer& player, uint32_t energy);
uint32_t secondsToNextEnergy(const Lobby& lobby, StoredPlayer& player);

uint32_t levelOf(const Lobby& lobby, const StoredPlayer& player);
uint32_t rankOf(const Lobby& lobby, const StoredPlayer& player);

// VIP time makes upgrades, deliveries and research faster.
uint32_t vipLeft(const Lobby& lobby, const StoredPlayer& player);
void addVip(Lobby& lobby, StoredPlayer& player, uint32_t vipID, uint32_t hours);
// The clock was set back: what began later than now begins now, or it would stand still until then.
void forgetFuture(Lobby& lobby);

// Something that takes time: an upgrade, a delivery, research.
enum class Work { Upgrade, Delivery, Research };
template <class Job>
void startJob(const Lobby& lobby, Job& job, uint32_t seconds) {
  job.left = seconds;
  job.since = lobby.now();
}
// Seconds as they would pass without VIP time, as clients count them.
uint32_t workLeft(const Lobby& lobby, const StoredPlayer& player, Work kind, uint32_t left, uint32_t since);
template <class Job>
uint32_t workLeft(const Lobby& lobby, const StoredPlayer& player, Work kind, const Job& job) {
  return workLeft(lobby, player, kind, job.left, job.since);
}

// Tanks. A player always has one in use.
StoredTank* findTank(StoredPlayer& player, uint32_t modelID);
StoredTank& usedTank(StoredPlayer& player);
// 0 stands for the one in use; null for a tank of somebody else.
StoredTank* tankByID(StoredPlayer& player, uint32_t tankID);
void useTank(StoredPlayer& player, StoredTank& tank);
// Delivered after so many seconds; the player has none of this model yet.
StoredTank& addTank(Lobby& lobby, StoredPlayer& player, uint32_t modelID, uint32_t seconds);
// Seconds that a golden tank still shines, which it does until the season is over; 0 for all others.
uint32_t goldLeft(const Lobby& lobby, const StoredTank& tank);
void addPaint(Lobby& lobby, std::vector<StoredPaint>& paints, uint32_t modelID, uint32_t minutes);
// Takes worn out patterns and decals off.
void removeExpired(const Lobby& lobby, StoredPlayer& player);
uint32_t usedPaint(const std::vector<StoredPaint>& paints);
// The sum of one attribute of ATTR_TYPE. With a component and a level as if it had that.
uint32_t totalAttribute(const Lobby& lobby, const StoredPlayer& player, const StoredTank& tank, int attribute,
                        uint32_t component = 0, uint32_t level = 0);

// The calendar where the player lives.
struct Today {
  uint32_t day = 0;    // since 1970
  uint32_t month = 0;  // since the year 0
  uint32_t daysOfMonth = 0;
  uint32_t secondsLeft = 0;
  uint32_t secondsOfMonthLeft = 0;
};
Today today(const Lobby& lobby, const StoredPlayer& player);

// Why nobody can be called that, or "".
std::string checkName(const std::string& name);

// As the servers write dates: "2025-03-07 09:05:00", UTC.
std::string dateText(uint32_t seconds);

bool hasLegionCup(const Lobby& lobby, const StoredPlayer& player);

}  // namespace karvo
