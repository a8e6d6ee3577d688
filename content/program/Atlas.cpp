/*
 * Packs many pictures into one and describes where each lies. Sizes go from pixels to design
 * units, are arranged in rows for a series of trial widths, and go back to pixels when the frames
 * are copied. The list of spots runs parallel to the list of frames, so index i means the same
 * picture in both and the arranging must not reorder it.
 */
#include "content/program/Atlas.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <stdexcept>

#include "content/program/Textures.h"

namespace karvo {

namespace {

struct Spot {
  int x = 0, y = 0, width = 0, height = 0;  // in design units
};

// Fills rows of falling height. Nothing when the frames do not fit.
std::optional<int> place(std::vector<Spot>& spots, int gap, int width, int height) {
  // Pointers are sorted, so that the spots themselves keep the order of the frames. Equal heights
  // stay in input order.
  std::vector<Spot*> order;
  order.reserve(spots.size());
  for (auto& spot : spots) order.push_back(&spot);
  std::stable_sort(order.begin(), order.end(), [](const Spot* a, const Spot* b) { return a->height > b->height; });
  int x = gap;
  int y = gap;
  int row = 0;
  for (Spot* spot : order) {
    // With gap 2 and width 32, a spot 14 wide lies at x 2 and the next would start at 18. As 18 +
    // 14 + 2 is 34, it opens a new row.
    if (x + spot->width + gap > width) {
      x = gap;
      y += row + gap;
      row = 0;
    }
    // Too wide even for an empty row.
    if (x + spot->width + gap > width) return std::nullopt;
    row = std::max(row, spot->height);
    spot->x = x;
    spot->y = y;
    x += spot->width + gap;
  }
  return y + row + gap <= height ? std::optional(y + row + gap) : std::nullopt;
}

// The smallest picture that holds them all. What is left empty would still take memory.
Spot arrange(std::vector<Spot>& spots, const AtlasForm& form) {
  const int most = static_cast<int>(form.largest / form.scale);
  Spot best;
  for (int width = 32; width <= most; width += 4) {
    const auto height = place(spots, form.gap, width, most);
    if (height && (best.width == 0 || width * *height < best.width * best.height)) best = {0, 0, width, *height};
  }
  // Each trial overwrote the positions, so the best width is placed once more. If none fitted, the
  // width is still 0 and this fails as well.
  if (!place(spots, form.gap, best.width, most)) {
    throw std::runtime_error(fmt::format("the frames do not fit into {0} x {0} pixels", form.largest));
  }
  return best;
}

// Copies a frame and draws its edges out into the gap, so that smoothing finds no neighbour there.
void paste(const Image& from, Image& to, int left, int top, int border) {
  for (int y = -border; y < from.height + border; ++y) {
    for (int x = -border; x < from.width + border; ++x) {
      const uint8_t* pixel = from.at(std::clamp(x, 0, from.width - 1), std::clamp(y, 0, from.height - 1));
      std::copy_n(pixel, 4, to.at(left + x, top + y));
    }
  }
}

}  // namespace

Atlas packAtlas(const std::vector<AtlasFrame>& frames, const AtlasForm& form) {
  const auto units = [&](int pixels) { return static_cast<int>(std::ceil(pixels / form.scale)); };
  const auto pixels = [&](int length) { return static_cast<int>(length * form.scale); };
  std::vector<Spot> spots;
  spots.reserve(frames.size());
  for (const auto& frame : frames) spots.push_back({0, 0, units(frame.image.width), units(frame.image.height)});
  const Spot whole = arrange(spots, form);
  Image image(pixels(whole.width), pixels(whole.height));
  // Where no frame has alpha, the space between them is made opaque too, so that it brings none
  // in.
  if (std::none_of(frames.begin(), frames.end(), [](const AtlasFrame& frame) { return hasAlpha(frame.image); })) {
    for (size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
  }
  Value places{Value::Object{}};
  for (size_t i = 0; i < frames.size(); ++i) {
    const Spot& spot = spots[i];
    // Each frame gets half the gap as border: a gap of 8 pixels leaves 4 to either neighbour, and
    // the borders meet without overlapping.
    paste(frames[i].image, image, pixels(spot.x), pixels(spot.y), pixels(form.gap) / 2);
    places.set(
        frames[i].name,
        Value::Object{{"frame", Value::Object{{"x", spot.x}, {"y", spot.y}, {"w", spot.width}, {"h", spot.height}}},
                      {"sourceSize", Value::Object{{"w", spot.width}, {"h", spot.height}}}});
  }
  const Value size = Value::Object{{"w", whole.width}, {"h", whole.height}};
  return {Value::Object{{"frames", places}, {"meta", Value::Object{{"size", size}}}}, std::move(image)};
}

}  // namespace karvo
