#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "base/Handle.h"

namespace karvo {

// Work off the frame's thread whose result comes back on it, between frames.
class Tasks {
 public:
  static Tasks* instance();
  explicit Tasks(int workers = 2);
  ~Tasks();

  // `work` runs on another thread and must touch nothing that the game uses; `done` runs on the
  // frame's thread unless the handle died before. What `work` throws comes out of deliver().
  template <class Result>
  [[nodiscard]] Handle run(std::function<Result()> work, std::function<void(Result)> done) {
    auto result = std::make_shared<std::optional<Result>>();
    return start([result, work = std::move(work)] { result->emplace(work()); },
                 [result, done = std::move(done)] { done(std::move(**result)); });
  }

  // From any thread: runs on the frame's thread between frames.
  void post(std::function<void()> callback);
  // Runs what is ready; the frame loop calls it. When a callback throws, the next call runs the rest.
  void deliver();
  // Waits for all the work at hand, so that a run with a fixed clock is the same every time.
  void finish();

 private:
  struct Job {
    std::function<void()> work;
    std::function<void()> done;
    std::shared_ptr<bool> wanted;
  };
  Handle start(std::function<void()> work, std::function<void()> done);
  void loop();

  std::mutex mutex_;
  std::condition_variable wake_, rest_;
  std::deque<Job> jobs_;
  std::deque<std::function<void()>> ready_;
  size_t working_ = 0;
  bool ending_ = false;
  std::vector<std::thread> threads_;
};

}  // namespace karvo
