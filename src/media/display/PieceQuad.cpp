#include "media/display/PieceQuad.h"

namespace karvo {

namespace {

// Whole pixels for the edges from `from` to `to`, at least one of them.
void snap(double& from, double& to) {
  double low = std::round(std::min(from, to)), high = std::round(std::max(from, to));
  if (high == low && from != to) high = low + 1;
  bool isMirrored = from > to;
  from = isMirrored ? high : low;
  to = isMirrored ? low : high;
}

}  // namespace

PieceQuad::PieceQuad(const DisplayPiece& piece, const Matrix2D& world, double alpha)
    : picture(piece.picture), source(piece.source) {
  const double opacity = (piece.color & 255) * alpha / 255;
  for (int i = 0; i < 3; ++i) {
    color[i] = static_cast<uint8_t>(std::lround((piece.color >> (24 - 8 * i) & 255) * opacity));
  }
  color[3] = static_cast<uint8_t>(std::lround(255 * opacity));

  const Rectangle& a = piece.area;
  if (!world.isUpright()) {
    corners = {world * Point2D{a.x, a.y}, world * Point2D{a.right(), a.y}, world * Point2D{a.x, a.bottom()},
               world * Point2D{a.right(), a.bottom()}};
  } else {
    double left = world.a * a.x + world.tx, right = world.a * a.right() + world.tx;
    double top = world.d * a.y + world.ty, bottom = world.d * a.bottom() + world.ty;
    if (!picture) {
      snap(left, right);
      snap(top, bottom);
    } else {
      // One dot of the picture for each pixel stays sharp only on whole pixels.
      const double near = piece.isExact ? 0.6 : 0.01;
      if (std::abs(right - left - source.width) < near && std::abs(bottom - top - source.height) < near) {
        left = std::round(left);
        top = std::round(top);
        right = left + source.width;
        bottom = top + source.height;
      }
    }
    corners = {Point2D{left, top}, Point2D{right, top}, Point2D{left, bottom}, Point2D{right, bottom}};
  }

  if (!picture) return;
  // Smooth sampling looks at two dots each way, so a picture drawn smaller needs fewer dots. The way that shrinks less
  // decides: the sides of a frame in slices, squeezed along their length, stay as sharp as its corners.
  constexpr double kSmallest = 0.55, kEnlarged = 1.01;
  double shrink = std::max(std::hypot(corners[1].x - corners[0].x, corners[1].y - corners[0].y) / source.width,
                           std::hypot(corners[2].x - corners[0].x, corners[2].y - corners[0].y) / source.height);
  if (shrink > kEnlarged) dots = piece.isSmooth ? Dots::SMOOTH : Dots::SQUARE;
  while (shrink > 0 && shrink < kSmallest && std::min(picture->image().width, picture->image().height) > 1) {
    picture = picture->half();
    source = {source.x / 2, source.y / 2, source.width / 2, source.height / 2};
    shrink *= 2;
  }
}

}  // namespace karvo
