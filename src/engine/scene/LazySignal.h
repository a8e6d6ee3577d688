#pragma once

#include <memory>

#include "base/Signal.h"

namespace karvo {

// A signal that costs one pointer until somebody asks for it: a scene holds thousands of nodes, and
// hardly any of them is listened to.
template <class... Args>
class LazySignal {
 public:
  Signal<Args...>& get(const char* name) {
    if (!signal_) signal_ = std::make_unique<Signal<Args...>>(name);
    return *signal_;
  }
  void execute(Args... args) {
    if (signal_) signal_->execute(args...);
  }

 private:
  std::unique_ptr<Signal<Args...>> signal_;
};

}  // namespace karvo
