#pragma once

#include <array>

#include "media/display/DisplayNode.h"

namespace karvo {

// A piece as it lands on the pixels.
struct PieceQuad {
  // What becomes of the dots of an enlarged picture. Others look the same either way.
  enum class Dots { ANY, SMOOTH, SQUARE };

  std::array<Point2D, 4> corners;  // upper left, upper right, lower left, lower right
  std::array<uint8_t, 4> color;    // red, green, blue, premultiplied, and alpha
  PicturePtr picture;              // small enough for smooth sampling
  Rectangle source;                // in that picture's pixels
  Dots dots = Dots::ANY;

  PieceQuad(const DisplayPiece& piece, const Matrix2D& world, double alpha);

  Matrix2D unitMatrix() const {
    Point2D x = corners[1] - corners[0], y = corners[2] - corners[0];
    return {x.x, x.y, y.x, y.y, corners[0].x, corners[0].y};
  }
  Rectangle bounds() const { return unitMatrix().around({0, 0, 1, 1}); }
};

}  // namespace karvo
