/*
 * Wraps an encoded picture in a ten-byte texture header and unwraps it again. Writing from an
 * Image first prepares its alpha and colours, encodes it as PNG and passes the result to the
 * overload that puts the header before it. Reading checks the header against the size limit before
 * the picture is decoded. The header holds each side as a power of two, so its sizes may differ
 * from the picture's own.
 */
#include "engine/model/TextureFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace karvo {

namespace {
// Three letters, three zero bytes, then one byte each for the kind, the two sides and the number
// of levels.
constexpr size_t kHeader = 10;

// Gives transparent pixels the colour of the nearest ones that show, or filters would mix their edges
// with black.
void spreadColors(Image& image) {
  // Each pass reaches one pixel further, diagonals included, so colours spread eight pixels at
  // most.
  constexpr int kSteps = 8;
  std::vector<bool> known(static_cast<size_t>(image.width) * image.height);
  for (size_t i = 0; i < known.size(); ++i) known[i] = image.pixels[i * 4 + 3] > 0;
  for (int step = 0; step < kSteps; ++step) {
    // Neighbours are judged by the state before the pass. Otherwise colours just filled in would
    // run on in the direction of the scan.
    auto before = known;
    bool hasChanged = false;
    for (int y = 0; y < image.height; ++y) {
      for (int x = 0; x < image.width; ++x) {
        size_t here = static_cast<size_t>(y) * image.width + x;
        if (before[here]) continue;
        int sum[3] = {0, 0, 0}, count = 0;
        for (int ny = std::max(0, y - 1); ny <= std::min(image.height - 1, y + 1); ++ny) {
          for (int nx = std::max(0, x - 1); nx <= std::min(image.width - 1, x + 1); ++nx) {
            if (!before[static_cast<size_t>(ny) * image.width + nx]) continue;
            for (int c = 0; c < 3; ++c) sum[c] += image.at(nx, ny)[c];
            ++count;
          }
        }
        if (count == 0) continue;
        // The rounded-down mean of the known neighbours: reds of 100 and 201 give 150. Alpha stays
        // 0.
        for (int c = 0; c < 3; ++c) image.at(x, y)[c] = static_cast<uint8_t>(sum[c] / count);
        known[here] = hasChanged = true;
      }
    }
    if (!hasChanged) break;
  }
}
}  // namespace

bool isTextureFile(std::span<const uint8_t> bytes) { return textOf(bytes).substr(0, 3) == "ATF"; }

TextureFile readTextureFile(std::span<const uint8_t> bytes, uint32_t maxSize) {
  if (!isTextureFile(bytes) || bytes.size() < kHeader) throw std::runtime_error("This is no texture file.");
  auto side = [&](size_t at) {
    // The first test keeps the shift within 32 bits. With a limit of 2048, an exponent of 11
    // passes and 12 throws.
    if (bytes[at] > 30 || (1u << bytes[at]) > maxSize) {
      throw std::runtime_error(
          fmt::format("The texture has a side of 2^{}, over the limit of {}.", bytes[at], maxSize));
    }
    return 1u << bytes[at];
  };
  TextureFile file;
  file.code = bytes[6] & 7;
  file.width = side(7);
  file.height = side(8);
  file.isMipMapped = bytes[9] > 1;
  // The picture has its own size, so it gets its own limit in pixels. The product is taken in
  // size_t, as 32 bits could overflow.
  auto picture = decodeImage(bytes.subspan(kHeader), Alpha::Straight, size_t{maxSize} * maxSize);
  if (!picture) throw std::runtime_error("The picture in the texture file is broken.");
  file.picture = std::move(*picture);
  return file;
}

Bytes writeTextureFile(const Image& picture, bool hasAlpha, bool mipMaps) {
  Image copy = picture;
  if (hasAlpha) {
    spreadColors(copy);
  } else {
    for (size_t i = 3; i < copy.pixels.size(); i += 4) copy.pixels[i] = 255;
  }
  return writeTextureFile(encodePng(copy), static_cast<uint32_t>(copy.width), static_cast<uint32_t>(copy.height),
                          hasAlpha, mipMaps);
}

Bytes writeTextureFile(std::span<const uint8_t> file, uint32_t width, uint32_t height, bool hasAlpha, bool mipMaps) {
  // A side of 0 would wrap to the largest number in the logarithm below.
  if (width == 0 || height == 0) throw std::invalid_argument("A texture needs a size.");
  // Rounds up to the next power of two: 256 gives 8, 300 gives 9 and 1 gives 0.
  auto logarithm = [](uint32_t side) { return static_cast<uint8_t>(std::bit_width(side - 1)); };
  uint8_t w = logarithm(width), h = logarithm(height);
  // A full chain goes down to one pixel: 256 by 64 has 8 + 1 = 9 levels. A texture of 1 by 1 has
  // one level either way and reads back as not mipmapped.
  auto levels = static_cast<uint8_t>(mipMaps ? std::max(w, h) + 1 : 1);
  Bytes bytes = {'A', 'T', 'F', 0, 0, 0, hasAlpha ? TextureFile::ALPHA : TextureFile::OPAQUE, w, h, levels};
  bytes.resize(kHeader + file.size());
  std::copy(file.begin(), file.end(), bytes.begin() + kHeader);
  return bytes;
}

}  // namespace karvo
