#pragma once

#include <cstdint>

#include "media/display/Geometry2D.h"

namespace karvo {

class UIImage2D;
struct RewardKind;

// The picture's size, in design units, when it fills the box as far as its shape allows.
Point2D pictureSize(const RewardKind& kind, Point2D box);
// Loads the picture into the view, at that size; without a box at its own.
void showReward(UIImage2D& view, const RewardKind& kind, uint32_t id, Point2D box = {0, 0});

}  // namespace karvo
