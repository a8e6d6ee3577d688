#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "system/ByteArray.h"

namespace karvo {

// Pixels from the top left, four bytes each: red, green, blue, alpha.
struct Image {
  int width = 0;
  int height = 0;
  double scale = 1;  // pixels a design unit, by the file's resolution: 144 dots an inch are 2
  Bytes pixels;

  Image() = default;
  Image(int w, int h) : width(w), height(h), pixels(static_cast<size_t>(w) * h * 4) {}
  uint8_t* at(int x, int y) { return pixels.data() + (static_cast<size_t>(y) * width + x) * 4; }
  const uint8_t* at(int x, int y) const { return pixels.data() + (static_cast<size_t>(y) * width + x) * 4; }
};

enum class Alpha { Straight, Premultiplied };

// PNG or JPEG. Nothing for a broken picture or one with more pixels than the limit.
std::optional<Image> decodeImage(std::span<const uint8_t> bytes, Alpha alpha, size_t pixelLimit = 4096 * 4096);
// Takes straight alpha.
Bytes encodePng(const Image& image);

}  // namespace karvo
