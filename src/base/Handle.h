#pragma once

#include <functional>
#include <utility>

namespace karvo {

// Undoes a hook (a signal callback, timer, tween, effect or load) when it dies.
class Handle {
 public:
  Handle() = default;
  explicit Handle(std::function<void()> undo) : undo_(std::move(undo)) {}
  Handle(Handle&& other) noexcept : undo_(std::exchange(other.undo_, nullptr)) {}
  Handle& operator=(Handle&& other) noexcept {
    if (this != &other) {
      reset();
      undo_ = std::exchange(other.undo_, nullptr);
    }
    return *this;
  }
  Handle(const Handle&) = delete;
  Handle& operator=(const Handle&) = delete;
  ~Handle() { reset(); }

  void reset() {
    if (auto undo = std::exchange(undo_, nullptr)) undo();
  }
  // Leaves the hook in place for good.
  void release() { undo_ = nullptr; }
  explicit operator bool() const { return undo_ != nullptr; }

 private:
  std::function<void()> undo_;
};

}  // namespace karvo
