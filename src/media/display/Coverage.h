#pragma once

#include <cstdint>
#include <vector>

#include "media/display/Geometry2D.h"

namespace karvo {

// How much of each pixel a figure covers, 0 to 255. (x, y) is the place of its upper left pixel.
struct Coverage {
  int x = 0;
  int y = 0;
  int width = 0;
  int height = 0;
  std::vector<uint8_t> bytes;

  bool isEmpty() const { return width <= 0 || height <= 0; }
  uint8_t at(int px, int py) const {
    if (px < x || py < y || px >= x + width || py >= y + height) return 0;
    return bytes[static_cast<size_t>(py - y) * width + (px - x)];
  }
};

enum class FillRule { EvenOdd, NonZero };

// The part of the figure inside the frame, which is in pixels.
Coverage fillOutlines(const Outlines& outlines, const Matrix2D& matrix, FillRule rule, const Rectangle& frame);
// A line along the figures, with round joints. The thickness is in pixels.
Coverage strokeOutlines(const Outlines& outlines, bool isClosed, const Matrix2D& matrix, double thickness,
                        const Rectangle& frame);
// The upright rectangle in whole pixels that the outlines are after the matrix; false where they are none.
bool isRectangle(const Outlines& outlines, const Matrix2D& matrix, Rectangle& result);

}  // namespace karvo
