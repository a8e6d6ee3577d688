#pragma once

#include <functional>

#include "media/display/DisplayNode.h"

namespace karvo {

// Something that is drawn by dots for the scale at which it is seen: texts and curved shapes. While the
// scale changes from frame to frame, the last picture is stretched; it is drawn anew where the change stops.
class ScaledPicture {
 public:
  // Draws for a scale; also gives the place of the picture's upper left corner, in pixels from the origin.
  using Draw = std::function<PicturePtr(const DisplayScale& scale, Point2D& corner)>;

  void forget() {
    picture_ = nullptr;
    hasDrawn_ = false;
  }
  // True when the node must be asked again in the next frame.
  bool update(const DisplayScale& scale, const Draw& draw);
  // A piece in the node's units; without a picture, one that shows nothing.
  DisplayPiece piece() const;

 private:
  PicturePtr picture_;
  Point2D corner_{0, 0};
  DisplayScale drawn_, seen_;
  bool hasDrawn_ = false;
};

}  // namespace karvo
