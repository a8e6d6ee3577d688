/*
 * Lays glows and shadows below a drawn image and changes its colours, on pixels whose colours are
 * already multiplied by their alpha. applyFilters() runs the list on one image, so a later filter
 * also works on what an earlier one added. Glow and shadow share putBelow(), which blurs a copy of
 * the alpha and fills in behind the pixels. The image does not grow here, so the caller must first
 * leave the room that filterMargin() asks for.
 */
#include "media/text/TextFilters.h"

#include <numbers>

namespace karvo {

namespace {

// One plane of values with a border of nothing.
struct Plane {
  int width, height;
  std::vector<float> values;
};

// The mean over `size` pixels around each one, along rows that lie `step` apart.
void blurRows(Plane& plane, double size, bool isVertical) {
  // Rows begin `next` apart, so one loop serves both directions: step 1 and next width across, the
  // reverse down.
  const int length = isVertical ? plane.height : plane.width, rows = isVertical ? plane.width : plane.height;
  const int step = isVertical ? plane.width : 1, next = isVertical ? 1 : plane.width;
  const double reach = (size - 1) / 2;
  if (reach <= 0) return;
  // The window holds 2 * whole + 1 full pixels and a part of one more at either end. Size 4 gives
  // reach 1.5, whole 1 and part 0.5: weights 0.5, 1, 1, 1, 0.5, which add up to 4.
  const int whole = static_cast<int>(reach);
  const auto part = static_cast<float>(reach - whole);
  const auto factor = static_cast<float>(1 / size);
  // Values before the row, the row, and values behind it, so that the loop needs no tests.
  std::vector<float> row(static_cast<size_t>(length) + 2 * whole + 3);
  for (int r = 0; r < rows; ++r) {
    float* values = plane.values.data() + static_cast<ptrdiff_t>(r) * next;
    // Copied because the means are written back into the plane. Only the middle is overwritten, so
    // the zeros at both ends serve each row.
    for (int i = 0; i < length; ++i) row[whole + 1 + i] = values[static_cast<ptrdiff_t>(i) * step];
    float sum = 0;
    for (int i = 1; i <= 2 * whole + 1; ++i) sum += row[i];
    for (int i = 0; i < length; ++i) {
      values[static_cast<ptrdiff_t>(i) * step] = (sum + part * (row[i] + row[i + 2 * whole + 2])) * factor;
      // Slides the window by one pixel, so the cost for a pixel does not grow with the size.
      sum += row[i + 2 * whole + 2] - row[i + 1];
    }
  }
}

// Together the passes reach (x - 1) / 2 to each side. For x = 5 both have size 3, and the weights
// become 1, 2, 3, 2, 1 over 9.
void blur(Plane& plane, double x, double y) {
  // Two passes of the half size look rounder than one.
  for (int pass = 0; pass < 2; ++pass) {
    blurRows(plane, 1 + (x - 1) / 2, false);
    blurRows(plane, 1 + (y - 1) / 2, true);
  }
}

// Puts a blurred, coloured copy of the picture's outline below it.
void putBelow(Image& image, double blurX, double blurY, double moveX, double moveY, uint32_t color, double alpha,
              double strength) {
  Plane plane{image.width, image.height, std::vector<float>(static_cast<size_t>(image.width) * image.height)};
  for (size_t i = 0; i < plane.values.size(); ++i) plane.values[i] = image.pixels[i * 4 + 3];
  blur(plane, std::max(1.0, blurX), std::max(1.0, blurY));
  const int dx = static_cast<int>(std::lround(moveX)), dy = static_cast<int>(std::lround(moveY));
  const float channel[3] = {static_cast<float>(color >> 16 & 255) / 255, static_cast<float>(color >> 8 & 255) / 255,
                            static_cast<float>(color & 255) / 255};
  for (int y = 0; y < image.height; ++y) {
    const int fromY = y - dy;
    if (fromY < 0 || fromY >= image.height) continue;
    // Keeps x - dx inside the row: for width 10 and dx 3, x runs from 3 to 9 and reads 0 to 6.
    for (int x = std::max(0, dx); x < std::min(image.width, image.width + dx); ++x) {
      float below = plane.values[static_cast<size_t>(fromY) * image.width + (x - dx)];
      if (below <= 0) continue;
      uint8_t* pixel = image.at(x, y);
      // Fills only what the pixel leaves open. A blurred 8 at strength 16 becomes 128; behind
      // alpha 127 about 64 of it shows, and the pixel's alpha rises to 191. Opaque pixels stay as
      // they are.
      below = std::min(255.0F, below * static_cast<float>(strength)) * static_cast<float>(alpha) *
              static_cast<float>(255 - pixel[3]) / 255;
      for (int i = 0; i < 3; ++i)
        pixel[i] = static_cast<uint8_t>(static_cast<float>(pixel[i]) + below * channel[i] + 0.5F);
      pixel[3] = static_cast<uint8_t>(static_cast<float>(pixel[3]) + below + 0.5F);
    }
  }
}

void recolor(Image& image, const ColorFilter& filter) {
  for (size_t i = 0; i < image.pixels.size(); i += 4) {
    uint8_t* pixel = &image.pixels[i];
    // Avoids dividing by zero; it also means that a constant in the alpha row does not fill empty
    // pixels.
    if (pixel[3] == 0) continue;
    const float alpha = pixel[3];
    const float old[4] = {pixel[0] * 255 / alpha, pixel[1] * 255 / alpha, pixel[2] * 255 / alpha, alpha};
    float made[4];
    for (int row = 0; row < 4; ++row) {
      const float* factors = &filter.rows[row * 5];
      made[row] = factors[4];
      for (int column = 0; column < 4; ++column) made[row] += factors[column] * old[column];
      made[row] = std::clamp(made[row], 0.0F, 255.0F);
    }
    // The colours are multiplied by the new alpha, so all four rows must be worked out first.
    for (int channel = 0; channel < 3; ++channel)
      pixel[channel] = static_cast<uint8_t>(made[channel] * made[3] / 255 + 0.5F);
    pixel[3] = static_cast<uint8_t>(made[3] + 0.5F);
  }
}

Point2D shadowMove(const ShadowFilter& shadow) {
  const double angle = shadow.angle * std::numbers::pi / 180;
  return {shadow.distance * std::cos(angle), shadow.distance * std::sin(angle)};
}

}  // namespace

// The margins add up, because each glow or shadow spreads what the one before left. At scale 2 a
// glow of blur 4 needs 5, and a shadow of blur 4 and distance 4 needs 13: 18 in all.
int filterMargin(const TextFilters& filters, double scaleX, double scaleY) {
  double margin = 0;
  for (auto& filter : filters) {
    if (auto* glow = std::get_if<GlowFilter>(&filter)) {
      margin += std::max(glow->blurX * scaleX, glow->blurY * scaleY) / 2 + 1;
    } else if (auto* shadow = std::get_if<ShadowFilter>(&filter)) {
      margin += std::max(shadow->blurX * scaleX, shadow->blurY * scaleY) / 2 + 1 +
                shadow->distance * std::max(scaleX, scaleY);
    }
  }
  return static_cast<int>(std::ceil(std::clamp(margin, 0.0, 256.0)));
}

void applyFilters(Image& image, const TextFilters& filters, double scaleX, double scaleY) {
  for (auto& filter : filters) {
    if (auto* glow = std::get_if<GlowFilter>(&filter)) {
      putBelow(image, glow->blurX * scaleX, glow->blurY * scaleY, 0, 0, glow->color, glow->alpha, glow->strength);
    } else if (auto* shadow = std::get_if<ShadowFilter>(&filter)) {
      Point2D move = shadowMove(*shadow);
      putBelow(image, shadow->blurX * scaleX, shadow->blurY * scaleY, move.x * scaleX, move.y * scaleY, shadow->color,
               shadow->alpha, shadow->strength);
    } else {
      // The last alternative is taken for granted; a new kind of filter needs a branch of its own,
      // or std::get throws.
      recolor(image, std::get<ColorFilter>(filter));
    }
  }
}

}  // namespace karvo
