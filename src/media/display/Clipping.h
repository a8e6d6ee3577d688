#pragma once

#include <memory>

#include "media/display/Coverage.h"
#include "media/display/DisplayNode.h"

namespace karvo {

// The pixels that masks leave: a frame of whole pixels and, where that is too coarse, how much of each.
struct Clipping {
  Rectangle frame;
  std::shared_ptr<const Coverage> coverage;

  double at(int x, int y) const { return coverage ? coverage->at(x, y) / 255.0 : 1; }
};

// The place of a node's mask, when the node itself is placed by `world`.
Matrix2D maskMatrix(const DisplayNode& node, const Matrix2D& world, const Matrix2D& stage);
// What is left when the mask is applied too.
Clipping clip(const Clipping& outer, const DisplayNode& mask, const Matrix2D& matrix);

}  // namespace karvo
