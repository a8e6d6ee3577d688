#pragma once

#include <cstdint>

#include "engine/resource/LT.h"

namespace karvo {

// What the player is on the way to: the achievement's name and level, and how many days it still takes or took. Nothing
// before achievements are open to the player, and for one that is none.
StyledText achievementTip(const char* key, const char* size, uint32_t achievement, uint32_t day);

}  // namespace karvo
