#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "framework/utils/Application.h"
#include "runtime/system/Timers.h"

namespace karvo {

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
