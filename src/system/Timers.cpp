#include "system/Timers.h"

#include <algorithm>

#include "base/Application.h"
#include "system/Clock.h"

namespace karvo {

Timers* Timers::instance() { return Application::find<Timers>(); }

Handle Timers::after(int64_t delay, std::function<void()> callback) { return add(delay, std::move(callback), 1); }

Handle Timers::every(int64_t interval, std::function<void()> callback, int count) {
  return add(interval, std::move(callback), count);
}

Handle Timers::add(int64_t delay, std::function<void()> callback, int count) {
  auto timer = std::make_shared<Timer>();
  timer->interval = std::max<int64_t>(delay, 0);
  timer->due = clockMilliseconds() + timer->interval;
  timer->left = count;
  timer->order = nextOrder_++;
  timer->callback = std::move(callback);
  timers_.push_back(timer);
  return Handle([weak = std::weak_ptr<Timer>(timer)] {
    if (auto ended = weak.lock()) ended->dead = true;
  });
}

void Timers::run() {
  const int64_t now = clockMilliseconds();
  const uint64_t armedBefore = nextOrder_;
  while (true) {
    // The earliest first, and timers of one instant in the order in which they were armed.
    std::shared_ptr<Timer> next;
    for (auto& timer : timers_) {
      if (timer->dead || timer->due > now || timer->order >= armedBefore) continue;
      if (!next || timer->due < next->due || (timer->due == next->due && timer->order < next->order)) next = timer;
    }
    if (!next) break;
    if (next->left == 1) {
      next->dead = true;
    } else {
      if (next->left > 1) --next->left;
      // An interval of 0 ticks once a run, or it would never end.
      next->due = next->interval > 0 ? next->due + next->interval : now + 1;
    }
    next->callback();
  }
  // These go when the list is in order: what their callbacks held may arm timers as it ends.
  std::vector<std::shared_ptr<Timer>> ended;
  std::erase_if(timers_, [&](auto& timer) {
    if (!timer->dead) return false;
    ended.push_back(std::move(timer));
    return true;
  });
}

}  // namespace karvo
