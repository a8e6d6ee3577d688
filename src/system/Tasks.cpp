#include "system/Tasks.h"

#include <malloc.h>

#include "base/Application.h"

namespace karvo {

Tasks* Tasks::instance() { return Application::find<Tasks>(); }

Tasks::Tasks(int workers) {
#ifdef __GLIBC__
  // With a heap for each thread, what one of them frees would be of no use to the others: 25 MB.
  mallopt(M_ARENA_MAX, 1);
#endif
  for (int i = 0; i < workers; ++i) threads_.emplace_back([this] { loop(); });
}

Tasks::~Tasks() {
  {
    std::lock_guard lock(mutex_);
    ending_ = true;
    jobs_.clear();
  }
  wake_.notify_all();
  for (auto& thread : threads_) thread.join();
}

Handle Tasks::start(std::function<void()> work, std::function<void()> done) {
  auto wanted = std::make_shared<bool>(true);
  {
    std::lock_guard lock(mutex_);
    jobs_.push_back({std::move(work), std::move(done), wanted});
  }
  wake_.notify_one();
  return Handle([wanted] { *wanted = false; });
}

void Tasks::post(std::function<void()> callback) {
  std::lock_guard lock(mutex_);
  ready_.push_back(std::move(callback));
}

void Tasks::deliver() {
  std::unique_lock lock(mutex_);
  // What the callbacks post waits for the next frame.
  for (size_t left = ready_.size(); left > 0; --left) {
    auto callback = std::move(ready_.front());
    ready_.pop_front();
    lock.unlock();
    callback();
    callback = nullptr;
    lock.lock();
  }
}

void Tasks::finish() {
  std::unique_lock lock(mutex_);
  rest_.wait(lock, [this] { return jobs_.empty() && working_ == 0; });
}

void Tasks::loop() {
  while (true) {
    Job job;
    {
      std::unique_lock lock(mutex_);
      wake_.wait(lock, [this] { return ending_ || !jobs_.empty(); });
      if (ending_) return;
      job = std::move(jobs_.front());
      jobs_.pop_front();
      ++working_;
    }
    std::exception_ptr error;
    try {
      job.work();
    } catch (...) {
      error = std::current_exception();
    }
    job.work = nullptr;
    // `wanted` is only read on the frame's thread, where handles die.
    post([done = std::move(job.done), wanted = std::move(job.wanted), error] {
      if (!*wanted) return;
      if (error) std::rethrow_exception(error);
      done();
    });
    {
      std::lock_guard lock(mutex_);
      --working_;
    }
    rest_.notify_all();
  }
}

}  // namespace karvo
