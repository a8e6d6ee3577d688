/*
 * Reads the system's clocks and offers the time of the application's Clock to callers, who get 0
 * where there is none.
 */
#include "system/Clock.h"

#include <chrono>
#include <ctime>

#include "base/Application.h"

namespace karvo {

namespace {
int64_t steadyMilliseconds() {
  using namespace std::chrono;
  // Steady, so setting the system's time does not disturb it.
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}
}  // namespace

Clock* Clock::instance() { return Application::find<Clock>(); }

SystemClock::SystemClock() : start_(steadyMilliseconds()) {}

int64_t SystemClock::milliseconds() const { return steadyMilliseconds() - start_; }

int64_t SystemClock::wallMilliseconds() const {
  using namespace std::chrono;
  // Spelled out because plain milliseconds would mean the member function here.
  return duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
}

int SystemClock::zoneOffsetMinutes() const {
  std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  // tm_gmtoff is in seconds east of UTC and includes summer time: 7200 gives 120.
  return static_cast<int>(local.tm_gmtoff / 60);
}

int64_t clockMilliseconds() {
  auto* clock = Clock::instance();
  return clock ? clock->milliseconds() : 0;
}

int64_t wallClockMilliseconds() {
  auto* clock = Clock::instance();
  return clock ? clock->wallMilliseconds() : 0;
}

int64_t frameTime() {
  auto* clock = Clock::instance();
  return clock ? clock->frameTime() : 0;
}

}  // namespace karvo
