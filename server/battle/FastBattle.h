#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace karvo {

struct FastBattleOptions {
  std::string map;  // a name below assets, or a drawing
  std::filesystem::path assets;
  int robots = 8;
  int seconds = 180;
  uint32_t seed = 1;
  int type = 0;
  std::string plot;
};

// Plays a whole battle between robots as fast as it can, and prints what happened. Returns an exit code.
int playFastBattle(const FastBattleOptions& options);

}  // namespace karvo
