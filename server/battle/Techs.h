#pragma once

#include <cstdint>

namespace karvo {

// The technologies, by their ids in the table.
enum class Tech : uint32_t { None, Repair, Bomber, Shield, Jamming, Marksman, Incendiary, Plating, Hunter };

// One that a tank carries, with what its level does.
struct CarriedTech {
  Tech type = Tech::None;
  uint32_t level = 1;
  bool isActive = false;       // waits for its button; the others work by themselves
  int32_t firstFrames = 0;     // before its first use
  int32_t coolDownFrames = 0;  // between two
  int32_t frames = 0;          // that it lasts
  double value = 0;
  double range = 0;         // units
  int probability = 10000;  // in ten thousandths
};

}  // namespace karvo
