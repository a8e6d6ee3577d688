#pragma once

#include <memory>
#include <span>

#include "media/display/Geometry2D.h"
#include "system/Image.h"

namespace karvo {

struct AtlasArea;

// Pixels with premultiplied alpha that any number of nodes may show. The GPU's copy is made when the
// picture is first drawn.
class Picture {
 public:
  // A picture drawn at double size, for fine screens, has a scale of 2 and reports half its pixels. Without one it
  // has the image's own.
  explicit Picture(Image image);
  Picture(Image image, double scale);
  ~Picture();
  Picture(const Picture&) = delete;
  Picture& operator=(const Picture&) = delete;

  double width() const { return image_.width / scale_; }  // in design units
  double height() const { return image_.height / scale_; }
  double scale() const { return scale_; }
  const Image& image() const { return image_; }

  // The picture at half its size, for drawing it small without flicker; made once.
  const std::shared_ptr<Picture>& half() const;

 private:
  friend class PictureAtlas;

  Image image_;
  double scale_;
  mutable std::shared_ptr<Picture> half_;
  mutable std::unique_ptr<AtlasArea> area_;
};

using PicturePtr = std::shared_ptr<Picture>;

// Null where the bytes are no picture.
PicturePtr decodePicture(std::span<const uint8_t> bytes);

}  // namespace karvo
