#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "base/Application.h"
#include "system/Clock.h"
#include "system/Timers.h"

namespace karvo {

// The local time for debug lines: "[9:5:3.42]" is 42 milliseconds after 9:05:03.
inline std::string getTime() {
  constexpr int64_t minute = 60'000, hour = 60 * minute;
  const int zone = Clock::instance() ? Clock::instance()->zoneOffsetMinutes() : 0;
  const int64_t now = wallClockMilliseconds() + zone * minute;
  return fmt::format("[{}:{}:{}.{}]", now / hour % 24, now / minute % 60, now / 1000 % 60, now % 1000);
}

// A call after a delay that nobody needs to stop.
struct ZQTimer {
  static void delayCall(std::function<void()> callback, int64_t delay) {
    Timers::instance()->after(delay, std::move(callback)).release();
  }
};

// Delayed calls that keep their order: whichever delay ends first runs all that wait.
class ZQTimer2 {
 public:
  static void delayCall(std::function<void()> callback, int64_t delay) {
    auto& service = Application::current()->ensure<ZQTimer2>();
    service.waiting_.push_back(std::move(callback));
    ZQTimer::delayCall(
        [] {
          auto* self = Application::find<ZQTimer2>();
          if (!self) return;
          for (auto& call : std::exchange(self->waiting_, {})) call();
        },
        delay);
  }

 private:
  std::vector<std::function<void()>> waiting_;
};

}  // namespace karvo
