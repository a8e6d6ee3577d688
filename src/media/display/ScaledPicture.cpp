/*
 * Keeps a picture drawn for one scale and decides when it must be drawn again. update() compares
 * the new scale with the one last drawn and the one last seen; piece() then lays the kept picture
 * out in the node's units.
 */
#include "media/display/ScaledPicture.h"

namespace karvo {

namespace {
bool isNear(const DisplayScale& one, const DisplayScale& other, double factor) {
  auto near = [factor](double a, double b) { return a <= b * factor && b <= a * factor; };
  return near(one.x, other.x) && near(one.y, other.y);
}
}  // namespace

bool ScaledPicture::update(const DisplayScale& scale, const Draw& draw) {
  // Scales that differ by less than this give the same dots.
  constexpr double kSame = 1.0005;
  if (hasDrawn_ && isNear(drawn_, scale, kSame)) {
    seen_ = scale;
    return false;
  }
  bool isChanging = hasDrawn_ && !isNear(seen_, scale, kSame);
  seen_ = scale;
  // Drawn for 1 and now moving through 1.5, the picture is stretched; at 2.5 it is redrawn at
  // once. Returning true brings another call, in which an unchanged scale ends the wait.
  if (scale.mayWait && isChanging && isNear(drawn_, scale, 2)) return true;
  drawn_ = scale;
  hasDrawn_ = true;
  picture_ = draw(scale, corner_);
  return false;
}

DisplayPiece ScaledPicture::piece() const {
  DisplayPiece piece;
  if (!picture_ || drawn_.x <= 0 || drawn_.y <= 0) return piece;
  const Image& image = picture_->image();
  piece.picture = picture_;
  piece.source = {0, 0, static_cast<double>(image.width), static_cast<double>(image.height)};
  piece.area = {corner_.x / drawn_.x, corner_.y / drawn_.y, picture_->width() / drawn_.x,
                picture_->height() / drawn_.y};
  piece.isExact = true;
  return piece;
}

}  // namespace karvo
