#pragma once

#include <cstdint>
#include <vector>

#include "media/display/DisplayClip.h"
#include "system/Timers.h"

namespace karvo {

enum class ClipKind : uint8_t {
  Loop,           // a light that runs around the energy button
  NextHighLight,  // a gleam on the button that leads on, every three seconds
  StoreButtonHL,  // … on the store button, every five
  FreeHighLight,
  AvatarNext,    // the arrow that invites to read on
  MapDownLoad,   // an arrow that drops into a box, again and again
  DiamondLight,  // rays behind a reward
  EnergyLight,
  FundLight,
  RankLight,
  XpLight,
  Waiting,              // the spinner
  GameResultHighLight,  // around the player's row in the ranking
};

// The game's small animations. Their origin is their centre. They play from the moment they are made; what turns in
// them turns as long as they exist, also while they are hidden or stopped.
class Clip : public DisplayClip {
 public:
  explicit Clip(ClipKind kind);

  // Degrees a frame, for every clip of the kind Loop.
  static void setLoopRate(double degrees);

  // What the clip turns or moves.
  const std::vector<std::shared_ptr<DisplayGroup>>& parts() const { return parts_; }

 private:
  struct Row;
  static const Row& row(ClipKind kind);

  std::vector<std::shared_ptr<DisplayGroup>> parts_;
  Handle timer_;
};

}  // namespace karvo
