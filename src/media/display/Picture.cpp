/*
 * Keeps a picture's pixels with the scale that turns them into design units, and makes smaller
 * copies on demand. A copy has a half() of its own, so the copies form a chain, built only as far
 * as callers ask.
 */
#include "media/display/Picture.h"

#include <stdexcept>

#include "media/display/PictureAtlas.h"

namespace karvo {

// The scale is read from image_, not from the emptied argument; this needs image_ to be declared
// before scale_.
Picture::Picture(Image image) : image_(std::move(image)), scale_(image_.scale) {}

Picture::Picture(Image image, double scale) : image_(std::move(image)), scale_(scale) {
  if (scale <= 0) throw std::invalid_argument("A picture's scale must be above 0.");
}

Picture::~Picture() = default;

const std::shared_ptr<Picture>& Picture::half() const {
  if (half_) return half_;
  Image small(std::max(1, (image_.width + 1) / 2), std::max(1, (image_.height + 1) / 2));
  for (int y = 0; y < small.height; ++y) {
    // Odd sides round up: 5 rows become 3, and the last would read rows 4 and 5, so the clamp
    // takes row 4 twice.
    const int y1 = std::min(2 * y, image_.height - 1), y2 = std::min(2 * y + 1, image_.height - 1);
    for (int x = 0; x < small.width; ++x) {
      const int x1 = std::min(2 * x, image_.width - 1), x2 = std::min(2 * x + 1, image_.width - 1);
      const uint8_t* from[] = {image_.at(x1, y1), image_.at(x2, y1), image_.at(x1, y2), image_.at(x2, y2)};
      for (int i = 0; i < 4; ++i) {
        small.at(x, y)[i] = static_cast<uint8_t>((from[0][i] + from[1][i] + from[2][i] + from[3][i] + 2) / 4);
      }
    }
  }
  half_ = std::make_shared<Picture>(std::move(small), scale_ / 2);
  return half_;
}

PicturePtr decodePicture(std::span<const uint8_t> bytes) {
  auto image = decodeImage(bytes, Alpha::Premultiplied);
  return image ? std::make_shared<Picture>(std::move(*image)) : nullptr;
}

}  // namespace karvo
