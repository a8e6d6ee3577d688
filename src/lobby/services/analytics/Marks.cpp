/*
 * Turns seconds into the texts that events carry, and keeps in LocalData the few marks that must
 * outlast a run. Times are stored as text in seconds of the wall clock. Some calls that look like
 * questions also write: getFirstStartTime() when its mark is missing, refreshLastTankEventTime()
 * at each call, and completeGuide() when it finds no mark.
 */
#include "lobby/services/analytics/Marks.h"

#include <fmt/chrono.h>

#include "engine/resource/LocalData.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "system/Clock.h"

namespace karvo::analytics {

namespace {

constexpr char FIRST_START_TIME[] = "first_start.dt";
constexpr char PLAYGAMECOUNT[] = "play_game_amonut.dt";
constexpr char LAST_GUIDE_STEP[] = "last_guide.st";
constexpr char COMPLETED_GUIDE_TIME[] = "complete_guide.dt";
constexpr char LAST_TANK_EVENT_TIME[] = "last_tank_event.dt";

constexpr uint32_t minute = 60, hour = 60 * minute, day = 24 * hour;

std::string composed(uint32_t seconds) {
  const uint32_t parts[] = {seconds / day, seconds % day / hour, seconds % hour / minute, seconds % minute};
  std::string text;
  for (size_t i = 0; i < std::size(parts); ++i) {
    if (!text.empty()) text += ' ';
    // Begins at the largest unit that isn't zero and then writes every smaller one: 3605 has the
    // parts 0, 1, 0, 5 and becomes "1h 0m 5s".
    if (!text.empty() || parts[i] > 0 || i == 3) text += fmt::format("{}{}", parts[i], "dhms"[i]);
  }
  return text;
}

}  // namespace

std::string getTimeMarkBySeconds(uint32_t seconds, std::string_view format) {
  if (seconds == 0) return format == "default" ? "0s" : "0";
  if (format == "s") return std::to_string(seconds);
  // Whole units only: 119 seconds are "1" minute. An unknown format falls through to composed().
  if (format == "m") return std::to_string(seconds / minute);
  if (format == "h") return std::to_string(seconds / hour);
  if (format == "d") return std::to_string(seconds / day);
  return composed(seconds);
}

std::string getTimeMarkBySecondsEx(uint32_t seconds, std::string_view format) {
  if (seconds == 0) return "0";
  // 125 seconds give "5" here, while "d" gives the composed text: 90000 becomes "1d 1h 0m 0s".
  if (format == "s") return std::to_string(seconds % minute);
  return getTimeMarkBySeconds(seconds, format == "d" ? "default" : format);
}

std::string getTime(int64_t wallMilliseconds) {
  // The zone's offset is added first, so that gmtime() yields the local day.
  const std::time_t local = wallMilliseconds / 1000 + Clock::instance()->zoneOffsetMinutes() * 60;
  return fmt::format("{:%Y%m%d}", fmt::gmtime(local));
}

double wallSeconds() { return static_cast<double>(wallClockMilliseconds()) / 1000; }

uint32_t Countdown::getCurrentRemanentSeconds() const {
  if (recorded == 0 || left == 0) return 0;
  // With 30 left at second 100, second 110 gives 20 and second 140 gives 0.
  return toUint32(std::max(0.0, left - (wallSeconds() - recorded)));
}

double getFirstStartTime() {
  const auto known = LocalData::loadString(FIRST_START_TIME);
  // An unreadable mark counts as 0 and is not replaced.
  if (!known.empty()) return parseNumber(known).value_or(0);
  AnalyticsIOS::state().isFirstTimeOpenApp = true;
  const double now = wallSeconds();
  LocalData::saveString(FIRST_START_TIME, numberText(now));
  return now;
}

uint32_t refreshLastTankEventTime() {
  const double now = wallSeconds();
  // With no mark yet, the time before is now, and the result 0.
  const double before = parseNumber(LocalData::loadString(LAST_TANK_EVENT_TIME)).value_or(now);
  LocalData::saveString(LAST_TANK_EVENT_TIME, numberText(now));
  return toUint32(std::max(0.0, now - before));
}

uint32_t currentBattleCount() { return toUint32(parseNumber(LocalData::loadString(PLAYGAMECOUNT)).value_or(0)); }
void currentBattleCount(uint32_t battles) { LocalData::saveString(PLAYGAMECOUNT, std::to_string(battles)); }

std::string getLastGuideStep() { return LocalData::loadString(LAST_GUIDE_STEP); }
void setLastGuideStep(const std::string& step) { LocalData::saveString(LAST_GUIDE_STEP, step); }

bool completeGuide(double now) {
  return LocalData::loadString(COMPLETED_GUIDE_TIME).empty() &&
         LocalData::saveString(COMPLETED_GUIDE_TIME, numberText(now));
}

}  // namespace karvo::analytics
