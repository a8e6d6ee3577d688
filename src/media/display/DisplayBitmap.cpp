/*
 * Shows a picture, or a part of it, as exactly one display piece. Since that number is fixed, the
 * setters report a changed place and not a changed shape.
 */
#include "media/display/DisplayBitmap.h"

namespace karvo {

void DisplayBitmap::setPicture(PicturePtr picture) {
  Rectangle whole = picture ? Rectangle{0, 0, picture->width(), picture->height()} : Rectangle{};
  setPicture(std::move(picture), whole);
}

void DisplayBitmap::setPicture(PicturePtr picture, const Rectangle& part) {
  picture_ = std::move(picture);
  part_ = picture_ ? intersect(part, {0, 0, picture_->width(), picture_->height()}) : Rectangle{};
  changedPlace();
}

void DisplayBitmap::setTint(uint32_t rgb) {
  // The tint gets full alpha in the low byte: 0xFF8000 becomes 0xFF8000FF.
  color_ = rgb << 8 | 0xFF;
  changedPlace();
}

void DisplayBitmap::setSmooth(bool isSmooth) {
  if (isSmooth == isSmooth_) return;
  isSmooth_ = isSmooth;
  changedPlace();
}

void DisplayBitmap::appendPieces(const DisplayScale&, std::vector<DisplayPiece>& pieces) {
  // Without a picture the blank piece is still appended, because pieceCount() promises one.
  DisplayPiece piece;
  if (picture_ && !isEmpty(part_)) {
    // A part 10 units wide at scale 2 reads 20 pixels.
    double scale = picture_->scale();
    piece = {{0, 0, part_.width, part_.height},
             picture_,
             {part_.x * scale, part_.y * scale, part_.width * scale, part_.height * scale},
             color_,
             false,
             isSmooth_};
  }
  pieces.push_back(std::move(piece));
}

}  // namespace karvo
