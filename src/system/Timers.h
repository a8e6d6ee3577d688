#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/Handle.h"

namespace karvo {

// One-shot and repeating timers on the frame's thread. They fire between frames, never inside the
// call that armed them, and a repeating timer delivers every tick that is due.
class Timers {
 public:
  static Timers* instance();

  [[nodiscard]] Handle after(int64_t delay, std::function<void()> callback);
  // A count of 0 repeats until the handle dies.
  [[nodiscard]] Handle every(int64_t interval, std::function<void()> callback, int count = 0);

  // Fires what is due; the frame loop calls it.
  void run();

 private:
  struct Timer {
    int64_t due = 0;
    int64_t interval = 0;
    int left = 0;  // ticks still to come; 0 is without end
    uint64_t order = 0;
    bool dead = false;
    std::function<void()> callback;
  };
  Handle add(int64_t delay, std::function<void()> callback, int count);

  std::vector<std::shared_ptr<Timer>> timers_;
  uint64_t nextOrder_ = 0;
};

}  // namespace karvo
