#pragma once

#include "media/display/DisplayNode.h"

namespace karvo {

// Shows a picture, or a part of it.
class DisplayBitmap : public DisplayNode {
 public:
  explicit DisplayBitmap(PicturePtr picture = nullptr) { setPicture(std::move(picture)); }
  // The part is in the picture's design units. Nine such bitmaps make a frame that stretches.
  DisplayBitmap(PicturePtr picture, const Rectangle& part) { setPicture(std::move(picture), part); }

  const PicturePtr& picture() const { return picture_; }
  void setPicture(PicturePtr picture);
  void setPicture(PicturePtr picture, const Rectangle& part);

  // 0xRRGGBB; each channel is multiplied by it.
  void setTint(uint32_t rgb);
  // Whether its dots run into each other where it is enlarged; on unless switched off.
  void setSmooth(bool isSmooth);

  Rectangle ownBounds() const override { return {0, 0, part_.width, part_.height}; }
  size_t pieceCount() const override { return 1; }
  void appendPieces(const DisplayScale& scale, std::vector<DisplayPiece>& pieces) override;

 private:
  PicturePtr picture_;
  Rectangle part_;
  uint32_t color_ = 0xFFFFFFFF;
  bool isSmooth_ = true;
};

}  // namespace karvo
