#pragma once

#include <cstdint>
#include <span>

#include "system/Image.h"

namespace karvo {

// The ".atf" texture files: "ATF", three bytes of 0, a format code, the base-2 logarithms of width and
// height, the number of mipmap levels, and then a PNG or JPEG file. Alpha is straight.
//
// The width and height are what layouts count with. The picture inside may be of any size.
struct TextureFile {
  static constexpr uint8_t OPAQUE = 3, ALPHA = 5;

  uint8_t code = 0;
  uint32_t width = 0, height = 0;
  bool isMipMapped = false;
  Image picture;
};

bool isTextureFile(std::span<const uint8_t> bytes);
// Throws std::runtime_error for a broken file, or one with a side above the limit.
TextureFile readTextureFile(std::span<const uint8_t> bytes, uint32_t maxSize);

// Takes straight alpha. Sides are rounded up to powers of two for the header. An opaque picture may be
// given as the JPEG or PNG file that it is.
Bytes writeTextureFile(const Image& picture, bool hasAlpha, bool mipMaps = true);
Bytes writeTextureFile(std::span<const uint8_t> file, uint32_t width, uint32_t height, bool hasAlpha,
                       bool mipMaps = true);

}  // namespace karvo
