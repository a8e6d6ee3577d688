#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace karvo::analytics {

// Seconds as "1h 0m 5s", or as whole seconds, minutes, hours or days with the format "s", "m", "h" or "d".
std::string getTimeMarkBySeconds(uint32_t seconds, std::string_view format = "default");
// Knows no days by themselves, and its "s" are those beyond the last minute.
std::string getTimeMarkBySecondsEx(uint32_t seconds, std::string_view format = "default");
std::string getTime(int64_t wallMilliseconds);  // the local day, as "20240305"

// Times are seconds of the wall clock.
double wallSeconds();

// What was left of something when the server said so.
struct Countdown {
  double recorded = 0;
  double left = 0;
  uint32_t getCurrentRemanentSeconds() const;
};

// Five marks in the player's folder say what was reported already, in this run or one before.
double getFirstStartTime();           // the first call ever makes it
uint32_t refreshLastTankEventTime();  // seconds since the call before
uint32_t currentBattleCount();        // at the last change of rank or level
void currentBattleCount(uint32_t battles);
std::string getLastGuideStep();
void setLastGuideStep(const std::string& step);
bool completeGuide(double now);  // true the first time

}  // namespace karvo::analytics
