#pragma once

#include <memory>
#include <vector>

namespace karvo {

// Keeps disposed objects alive until the frame ends, because code often runs on after its own
// screen, state or operation was closed.
class Graveyard {
 public:
  static void bury(std::shared_ptr<void> object);
  template <class T>
  static void bury(std::unique_ptr<T> object) {
    if (object) bury(std::shared_ptr<void>(std::move(object)));
  }
  // Called by the frame loop, outside all callbacks.
  static void empty();
};

}  // namespace karvo
