/*
 * Works out what a player has at this moment from stored amounts and the moments at which they
 * were last settled. Nothing here counts down in the background: energy, jobs and VIP time are
 * compared with the lobby's clock whenever somebody asks. Where the rate or the clock itself
 * changes, addVip and forgetFuture rewrite the stored moments so that later readings stay right.
 * Tanks and paints follow one pattern, with one entry of each list marked as in use.
 */
#include "server/lobby/Player.h"

#include <chrono>
#include <cmath>
#include <ctime>

#include "base/ConstTypes.h"
#include "base/Utf8.h"
#include "rules/Names.h"

namespace karvo {

bool pay(StoredPlayer& player, Price price) {
  // Both balances are checked before either is touched. With 5 money and 100 fund, a price of 3
  // and 200 takes nothing; subtracting regardless would wrap the fund round.
  if (player.money < price.money || player.fund < price.fund) return false;
  player.money -= price.money;
  player.fund -= price.fund;
  player.expenses_diamond += static_cast<int32_t>(price.money);
  player.expenses_fund += static_cast<int32_t>(price.fund);
  return true;
}

// The totals of income only grow here, as those of expenses do in pay. A balance changed directly
// would be missing from them.
void earn(StoredPlayer& player, Price income) {
  player.money += income.money;
  player.fund += income.fund;
  player.income_diamond += static_cast<int32_t>(income.money);
  player.income_fund += static_cast<int32_t>(income.fund);
}

uint32_t energyMax(const StoredPlayer& player) { return player.has_energy_12 ? 12 : 10; }

uint32_t energyOf(const Lobby& lobby, StoredPlayer& player) {
  // The setting is in minutes and must come to at least one second, as it divides below.
  const auto secondsPerPoint = static_cast<uint32_t>(lobby.content.number("energyResumeMin") * 60);
  const uint32_t points = lobby.secondsSince(player.energy_since) / secondsPerPoint;
  // While energy is full the waiting time restarts at each reading, so hours spent full are not
  // paid out later. Energy above the maximum is kept, not cut.
  if (player.energy >= energyMax(player)) {
    player.energy_since = lobby.now();
  } else if (points > 0) {
    player.energy = std::min(energyMax(player), player.energy + points);
    // Moves on by whole points only, which keeps the remainder. At 300 seconds a point, 700
    // seconds bring 2 points, and the 100 left over count towards the third.
    player.energy_since += points * secondsPerPoint;
  }
  return player.energy;
}

void setEnergy(const Lobby& lobby, StoredPlayer& player, uint32_t energy) {
  // Settles the old amount first. Otherwise a player who was full for hours would get back at once
  // what is now being spent.
  energyOf(lobby, player);
  player.energy = energy;
}

uint32_t secondsToNextEnergy(const Lobby& lobby, StoredPlayer& player) {
  // Afterwards less than one interval has passed, so the subtraction cannot wrap. A full player
  // gets the whole interval.
  energyOf(lobby, player);
  return static_cast<uint32_t>(lobby.content.number("energyResumeMin") * 60) - lobby.secondsSince(player.energy_since);
}

uint32_t levelOf(const Lobby& lobby, const StoredPlayer& player) { return lobby.content.levelAt(player.killed); }
uint32_t rankOf(const Lobby& lobby, const StoredPlayer& player) { return lobby.content.rankAt(player.exploit); }

uint32_t vipLeft(const Lobby& lobby, const StoredPlayer& player) {
  return player.vip_until > lobby.now() ? player.vip_until - lobby.now() : 0;
}

uint32_t workLeft(const Lobby& lobby, const StoredPlayer& player, Work kind, uint32_t left, uint32_t since) {
  // In the order of Work, whose value is the index; the two have to change together.
  const char* rates[] = {"vip_upgrade_rate", "vip_hual_rate", "vip_tech_upgrade_rate"};
  const uint32_t passed = lobby.secondsSince(since);
  // Counts VIP time as unbroken from the start of the job to vip_until, which holds because addVip
  // settles the jobs before it extends that.
  const uint32_t asVip = player.vip_until > since ? std::min(passed, player.vip_until - since) : 0;
  // With a rate of 0.5, a job of 600 seconds begun at 1000 and VIP time until 1200, the reading at
  // 1300 is 300 + 200 * 0.5 = 400 done and 200 left.
  const double done = passed + asVip * lobby.content.number(rates[static_cast<int>(kind)]);
  // Rounded up, so that half a second left reads as 1 and not yet as finished.
  return done >= left ? 0 : static_cast<uint32_t>(std::ceil(left - done));
}

namespace {

// Tanks, upgrades and techs are of different types but all have left and since, so the function
// has to be generic. A tank is itself the job of its delivery.
template <class Function>
void eachJob(StoredPlayer& player, Function function) {
  for (auto& tank : player.tanks) {
    function(Work::Delivery, tank);
    for (auto& upgrade : tank.upgrades) function(Work::Upgrade, upgrade);
  }
  for (auto& tech : player.techs) function(Work::Research, tech);
}

}  // namespace

void forgetFuture(Lobby& lobby) {
  const uint32_t now = lobby.now();
  // A season that would begin in the future gets its end put into the past.
  if (lobby.world.season_from > now) lobby.world.season_until = 0;
  lobby.nextChat = 0;
  for (auto& player : lobby.world.players) {
    // Earlier moments stay as they are: with now at 300, a job begun at 500 starts at 300, one
    // begun at 200 keeps its start.
    eachJob(player, [now](Work, auto& job) { job.since = std::min(job.since, now); });
    for (auto* moment : {&player.energy_since, &player.login_at}) *moment = std::min(*moment, now);
  }
  lobby.world.hasChanged = true;
}

void addVip(Lobby& lobby, StoredPlayer& player, uint32_t vipID, uint32_t hours) {
  // What has passed keeps its rate.
  eachJob(player, [&](Work kind, auto& job) {
    // Has to run before since and vip_until change. If VIP time ended at 1200 and is bought again
    // at 2000, a job begun at 1000 would otherwise count the gap as VIP time too.
    job.left = workLeft(lobby, player, kind, job);
    job.since = lobby.now();
  });
  player.vip_id = vipID;
  // New hours follow on what is left, or start now if the old time has run out.
  player.vip_until = std::max(player.vip_until, lobby.now()) + hours * ARY_TYPE::HOURS_TO_SECONDS;
}

StoredTank* findTank(StoredPlayer& player, uint32_t modelID) {
  const auto found = std::find_if(player.tanks.begin(), player.tanks.end(),
                                  [&](const auto& tank) { return tank.model_id == modelID; });
  return found == player.tanks.end() ? nullptr : &*found;
}

StoredTank& usedTank(StoredPlayer& player) {
  for (auto& tank : player.tanks) {
    if (tank.is_default) return tank;
  }
  // Falls back on the first tank where none is marked; the player must have at least one.
  return player.tanks.front();
}

StoredTank* tankByID(StoredPlayer& player, uint32_t tankID) {
  if (tankID == 0) return &usedTank(player);
  for (auto& tank : player.tanks) {
    if (tank.tank_id == tankID) return &tank;
  }
  return nullptr;
}

void useTank(StoredPlayer& player, StoredTank& tank) {
  // Clearing all marks first leaves exactly one, also where this tank was already in use. The tank
  // has to be one of this player's.
  for (auto& other : player.tanks) other.is_default = 0;
  tank.is_default = 1;
}

StoredTank& addTank(Lobby& lobby, StoredPlayer& player, uint32_t modelID, uint32_t seconds) {
  // May move the whole list, so references and pointers to the player's other tanks are no longer
  // valid after this call.
  auto& tank = player.tanks.emplace_back();
  tank.tank_id = lobby.world.newID();
  tank.model_id = modelID;
  tank.haul_off = seconds == 0;
  startJob(lobby, tank, seconds);
  for (auto* paints : {&tank.patterns, &tank.decals}) paints->push_back({.id = lobby.world.newID(), .is_using = 1});
  // Components are numbered from 1 to 5; totalAttribute and describeTank use the number less 1 as
  // an index.
  for (uint32_t component = 1; component <= 5; ++component) {
    tank.upgrades.push_back({.upgrade_type_id = component, .upgrade_level = 1});
  }
  if (player.tanks.size() == 1) tank.is_default = 1;
  return tank;
}

uint32_t goldLeft(const Lobby& lobby, const StoredTank& tank) {
  if (!lobby.content.economy.tankRow(tank.model_id)["is_super_tank"].truth()) return 0;
  // At least 1 for a golden tank, even where the season's end has passed: with an end at 900 and
  // now at 1000 it is 1001 - 1000.
  return std::max(lobby.world.season_until, lobby.now() + 1) - lobby.now();
}

void addPaint(Lobby& lobby, std::vector<StoredPaint>& paints, uint32_t modelID, uint32_t minutes) {
  // A paint that is already there is renewed rather than added twice.
  auto paint = std::find_if(paints.begin(), paints.end(), [&](const auto& p) { return p.model_id == modelID; });
  if (paint == paints.end()) {
    paint = paints.insert(paints.end(), StoredPaint{.id = lobby.world.newID(), .model_id = modelID});
  }
  for (auto& other : paints) other.is_using = 0;
  paint->is_using = 1;
  // The term starts now and replaces the old one: 30 minutes end at now + 1800, whatever was left.
  // 0 stands for no end.
  paint->expires_at = minutes ? lobby.now() + minutes * 60 : 0;
}

void removeExpired(const Lobby& lobby, StoredPlayer& player) {
  for (auto& tank : player.tanks) {
    for (auto* paints : {&tank.patterns, &tank.decals}) {
      std::erase_if(*paints, [&](const auto& p) { return p.expires_at != 0 && p.expires_at <= lobby.now(); });
      if (std::none_of(paints->begin(), paints->end(), [](const auto& p) { return p.is_using != 0; })) {
        // The first entry takes over when the one in use has expired. Each list therefore needs an
        // entry without an end.
        paints->front().is_using = 1;
      }
    }
  }
}

uint32_t usedPaint(const std::vector<StoredPaint>& paints) {
  for (const auto& paint : paints) {
    if (paint.is_using) return paint.model_id;
  }
  return 0;
}

uint32_t totalAttribute(const Lobby& lobby, const StoredPlayer& player, const StoredTank& tank, int attribute,
                        uint32_t component, uint32_t level) {
  int levels[5] = {1, 1, 1, 1, 1};
  for (const auto& upgrade : tank.upgrades) {
    if (upgrade.upgrade_type_id < 1 || upgrade.upgrade_type_id > 5) continue;
    // The default component 0 matches no upgrade, so the real levels count. Asked for component 3
    // at level 7, a tank that has it at 4 is reckoned with 7.
    const bool isAsked = upgrade.upgrade_type_id == component;
    levels[upgrade.upgrade_type_id - 1] = static_cast<int>(isAsked ? level : upgrade.upgrade_level);
  }
  return static_cast<uint32_t>(lobby.content.economy.totalAttribute(
      attribute,
      {static_cast<int>(levelOf(lobby, player)), static_cast<int>(tank.model_id), levels[0], levels[1], levels[2],
       levels[3], levels[4], static_cast<int>(usedPaint(tank.patterns)), static_cast<int>(usedPaint(tank.decals))}));
}

Today today(const Lobby& lobby, const StoredPlayer& player) {
  using namespace std::chrono;
  // Shifts the clock by the player's zone, held between UTC-12 and UTC+14, and then reads it as if
  // it were UTC. At 23:30 UTC a zone of 60 minutes gives 00:30 of the next day, with 84600 seconds
  // left.
  const sys_seconds now{seconds(lobby.now() + std::clamp(player.zone_minutes, -720, 840) * 60)};
  const auto day = floor<days>(now);
  const year_month_day date{day};
  // Adding to year and month carries over the year's end: December 2024 leads to 1 January 2025.
  const sys_days nextMonth{(date.year() / date.month() + months(1)) / 1};
  return {
      .day = static_cast<uint32_t>(day.time_since_epoch().count()),
      .month = static_cast<uint32_t>(int(date.year()) * 12) + unsigned(date.month()),
      .daysOfMonth = unsigned((date.year() / date.month() / last).day()),
      .secondsLeft = static_cast<uint32_t>((day + days(1) - now).count()),
      .secondsOfMonthLeft = static_cast<uint32_t>((nextMonth - now).count()),
  };
}

std::string checkName(const std::string& name) {
  const auto width = textWidth(name);
  const auto signs = decodeUtf8(name);
  const auto isBlank = [](char32_t c) { return c == U' ' || c == U'\u3000'; };
  // The width is tested first, so that with shortestName above 0 an empty name never gets to
  // front() and back(). The blanks refused at either end include the wide one, U+3000.
  const bool isLegal = width >= shortestName && width <= longestName && !isBlank(signs.front()) &&
                       !isBlank(signs.back()) && signs.find(U'#') == signs.npos && !hasUnseenSigns(name);
  // Clients translate these two.
  return isLegal && name != "SERVER_ROOKIE" && name != "NEW_NICKNAME" ? "" : "SERVER_ERROR_NAME_ILLEGAL";
}

std::string dateText(uint32_t seconds) {
  const std::time_t time = seconds;
  std::tm date{};
  gmtime_r(&time, &date);
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &date);
  return text;
}

bool hasLegionCup(const Lobby& lobby, const StoredPlayer& player) {
  const auto* army = lobby.world.army(player.army_id);
  return army && army->has_legion_cup;
}

}  // namespace karvo
