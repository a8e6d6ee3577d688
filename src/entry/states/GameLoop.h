#pragma once

#include <cstdint>

namespace karvo {

// Posts the client's own reports while no battle runs: an entry of the log every 30 seconds' worth of
// frames, and an engine report a frame.
class GameLoop {
 public:
  static void mainLoop(bool isInBattle);

 private:
  uint32_t frames_ = 0;  // since the last entry
};

}  // namespace karvo
