/*
 * Unpacks blocks of 4 × 4 pixels into plain rows of four bytes a pixel. decodeDxt walks the blocks
 * row by row and draws them from one reader, so the order of its reads is the layout of the data.
 * A block yields a small table of colours, for Dxt5 also one of alphas, and the codes that follow
 * choose from them.
 */
#include "media/gpu/DecodeDxt.h"

#include <algorithm>
#include <array>

namespace karvo {

namespace {

using Color = std::array<uint8_t, 4>;

// The top bits are repeated below, so the full range is reached: 31 gives 248 | 7 = 255, and 0
// stays 0.
Color unpack(unsigned packed) {
  const unsigned r = packed >> 11, g = packed >> 5 & 63, b = packed & 31;
  const auto byte = [](unsigned value) { return static_cast<uint8_t>(value); };
  return {byte(r << 3 | r >> 2), byte(g << 2 | g >> 4), byte(b << 3 | b >> 2), 255};
}

Color mix(const Color& a, const Color& b, int partsA, int partsB) {
  Color result{0, 0, 0, 255};
  for (int c = 0; c < 3; ++c) result[c] = static_cast<uint8_t>((a[c] * partsA + b[c] * partsB) / (partsA + partsB));
  return result;
}

// Two end colours and what lies between them; the last may be nothing.
std::array<Color, 4> palette(unsigned first, unsigned second, bool mayHaveGap) {
  const Color a = unpack(first), b = unpack(second);
  // The order of the two end values picks the mode; with first <= second, code 3 means a clear
  // pixel.
  if (mayHaveGap && first <= second) return {a, b, mix(a, b, 1, 1), Color{0, 0, 0, 0}};
  return {a, b, mix(a, b, 2, 1), mix(a, b, 1, 2)};
}

std::array<uint8_t, 8> alphas(int first, int second) {
  std::array<uint8_t, 8> table{static_cast<uint8_t>(first), static_cast<uint8_t>(second)};
  const int steps = first > second ? 7 : 5;
  // From 255 and 0 the first step is 6 * 255 / 7 = 218. With five steps, entries 6 and 7 are left
  // for 0 and 255.
  for (int i = 1; i < steps; ++i) table[i + 1] = static_cast<uint8_t>(((steps - i) * first + i * second) / steps);
  if (steps == 5) table[6] = 0, table[7] = 255;
  return table;
}

}  // namespace

Bytes decodeDxt(PixelFormat format, int width, int height, std::span<const uint8_t> blocks) {
  Bytes pixels(static_cast<size_t>(width) * height * 4);
  ByteReader in(blocks);
  for (int top = 0; top < height; top += 4) {
    for (int left = 0; left < width; left += 4) {
      std::array<uint8_t, 8> alpha{};
      uint64_t alphaCodes = 0;
      if (format == PixelFormat::Dxt5) {
        const int first = in.u8();
        alpha = alphas(first, in.u8());
        alphaCodes = in.u16();
        alphaCodes |= static_cast<uint64_t>(in.u32()) << 16;
      }
      const unsigned first = in.u16();
      const auto colors = palette(first, in.u16(), format == PixelFormat::Dxt1);
      uint32_t codes = in.u32();
      for (int i = 0; i < 16; ++i, codes >>= 2, alphaCodes >>= 3) {
        const int x = left + i % 4, y = top + i / 4;
        // Skipping still shifts both codes, as the loop's header does that.
        if (x >= width || y >= height) continue;
        Color color = colors[codes & 3];
        if (format == PixelFormat::Dxt5) color[3] = alpha[alphaCodes & 7];
        std::copy(color.begin(), color.end(), pixels.begin() + (static_cast<ptrdiff_t>(y) * width + x) * 4);
      }
    }
  }
  return pixels;
}

}  // namespace karvo
