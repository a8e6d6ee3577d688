/*
 * Rasterises polygons into 8-bit coverage with FreeType, either filled or as a line along them.
 * Both paths transform the points, cut their bounds to whole pixels inside the frame, build an
 * FT_Outline relative to that cut and render it into a buffer of just that size. The rectangle
 * test needs no rasteriser and lets a caller skip the bitmap for upright boxes.
 */
#include "media/display/Coverage.h"

#include "media/text/FreeType.h"
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace karvo {

namespace {

// FreeType counts points in 16 bits and places them in 1/64 pixels.
constexpr size_t kMaxPoints = 32000;
constexpr double kMaxPlace = 16000;

// Signed in some versions of FreeType, unsigned in others.
using Tag = std::remove_pointer_t<decltype(FT_Outline::tags)>;
using Contour = std::remove_pointer_t<decltype(FT_Outline::contours)>;

// Owns the arrays that `outline` points into, so it must live as long as the outline is used.
struct OutlineMemory {
  std::vector<FT_Vector> points;
  std::vector<Tag> tags;
  std::vector<Contour> contours;
  FT_Outline outline{};

  OutlineMemory(const Outlines& outlines, const Matrix2D& matrix, const Rectangle& frame) {
    // Clamped before the cast, so a far-off point becomes at most 16000 * 64 = 1024000 units.
    auto place = [](double value) { return static_cast<FT_Pos>(std::clamp(value, -kMaxPlace, kMaxPlace) * 64); };
    for (auto& polygon : outlines) {
      // A polygon that would pass the limit is left out whole; a smaller one after it may still
      // fit.
      if (polygon.size() < 2 || points.size() + polygon.size() > kMaxPoints) continue;
      for (auto point : polygon) {
        Point2D p = matrix * point;
        // FreeType's y runs upwards.
        points.push_back({place(p.x - frame.x), place(frame.bottom() - p.y)});
        tags.push_back(FT_CURVE_TAG_ON);
      }
      // FreeType wants the index of each contour's last point: two squares give 3 and 7.
      contours.push_back(static_cast<Contour>(points.size() - 1));
    }
    outline.n_points = static_cast<short>(points.size());
    outline.n_contours = static_cast<short>(contours.size());
    // Taken after the last push_back, since a growing vector moves its storage.
    outline.points = points.data();
    outline.tags = tags.data();
    outline.contours = contours.data();
  }
};

Rectangle boundsOf(const Outlines& outlines, const Matrix2D& matrix) {
  double left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY;
  for (auto& polygon : outlines) {
    for (auto point : polygon) {
      Point2D p = matrix * point;
      left = std::min(left, p.x);
      top = std::min(top, p.y);
      right = std::max(right, p.x);
      bottom = std::max(bottom, p.y);
    }
  }
  // Without points left is still +infinity and right -infinity.
  if (!(left <= right)) return {};
  return {left, top, right - left, bottom - top};
}

// Whole pixels around the figure, inside the frame.
Rectangle pixelsAround(const Rectangle& bounds, double margin, const Rectangle& frame) {
  // Rounding outwards keeps partly covered edge pixels: 2.3 to 5.2 without margin becomes 2 to 6,
  // a width of 4.
  double left = std::floor(bounds.x - margin), top = std::floor(bounds.y - margin);
  Rectangle wanted{left, top, std::ceil(bounds.right() + margin) - left, std::ceil(bounds.bottom() + margin) - top};
  return intersect(wanted, {std::floor(frame.x), std::floor(frame.y), std::ceil(frame.width), std::ceil(frame.height)});
}

Coverage render(FT_Outline& outline, const Rectangle& pixels) {
  Coverage result{static_cast<int>(pixels.x),
                  static_cast<int>(pixels.y),
                  static_cast<int>(pixels.width),
                  static_cast<int>(pixels.height),
                  {}};
  if (result.isEmpty()) return {};
  // The bytes start at 0, which is what pixels outside the figure keep, and the whole result when
  // the outline has no points.
  result.bytes.resize(static_cast<size_t>(result.width) * result.height);
  FT_Bitmap bitmap{};
  bitmap.width = result.width;
  bitmap.rows = result.height;
  // A positive pitch puts the top row first in memory, which is the row order that Coverage::at
  // reads.
  bitmap.pitch = result.width;
  bitmap.buffer = result.bytes.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  if (outline.n_points > 0) FT_Outline_Get_Bitmap(FreeType::library(), &outline, &bitmap);
  return result;
}

}  // namespace

Coverage fillOutlines(const Outlines& outlines, const Matrix2D& matrix, FillRule rule, const Rectangle& frame) {
  Rectangle pixels = pixelsAround(boundsOf(outlines, matrix), 0, frame);
  if (isEmpty(pixels)) return {};
  OutlineMemory memory(outlines, matrix, pixels);
  // Without the even-odd flag FreeType fills by non-zero winding.
  memory.outline.flags = rule == FillRule::EvenOdd ? FT_OUTLINE_EVEN_ODD_FILL : FT_OUTLINE_NONE;
  return render(memory.outline, pixels);
}

Coverage strokeOutlines(const Outlines& outlines, bool isClosed, const Matrix2D& matrix, double thickness,
                        const Rectangle& frame) {
  // The line reaches half its thickness beyond the points, and one more pixel is spare: thickness
  // 3 widens the bounds by 2.5 on each side.
  Rectangle pixels = pixelsAround(boundsOf(outlines, matrix), thickness / 2 + 1, frame);
  if (isEmpty(pixels)) return {};
  OutlineMemory memory(outlines, matrix, pixels);
  FT_Stroker stroker = nullptr;
  if (FT_Stroker_New(FreeType::library(), &stroker)) return {};
  // The stroker takes a radius in 1/64 pixels, so the factor is 64 / 2: thickness 3 gives 96, or
  // 1.5 pixels. The points are already transformed, so the matrix does not scale the thickness.
  FT_Stroker_Set(stroker, static_cast<FT_Fixed>(thickness * 32), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND,
                 0);
  FT_UInt points = 0, contours = 0;
  std::vector<FT_Vector> strokePoints;
  std::vector<Tag> strokeTags;
  std::vector<Contour> strokeContours;
  FT_Outline stroke{};
  // If a step fails or the line needs too many points, `stroke` stays empty and the result is a
  // coverage of zeros.
  if (FT_Stroker_ParseOutline(stroker, &memory.outline, !isClosed) == 0 &&
      FT_Stroker_GetCounts(stroker, &points, &contours) == 0 && points <= kMaxPoints) {
    strokePoints.resize(points);
    strokeTags.resize(points);
    strokeContours.resize(contours);
    stroke.points = strokePoints.data();
    stroke.tags = strokeTags.data();
    stroke.contours = strokeContours.data();
    // Export appends to the outline and allocates nothing, so the arrays must already have the
    // sizes from GetCounts.
    FT_Stroker_Export(stroker, &stroke);
  }
  Coverage result = render(stroke, pixels);
  FT_Stroker_Done(stroker);
  return result;
}

bool isRectangle(const Outlines& outlines, const Matrix2D& matrix, Rectangle& result) {
  if (outlines.size() != 1 || outlines[0].size() != 4) return false;
  Point2D p[4];
  for (int i = 0; i < 4; ++i) p[i] = matrix * outlines[0][i];
  constexpr double kNear = 1e-3;
  // At each corner a horizontal edge must meet a vertical one, in either order, so mirrored boxes
  // and quarter turns pass too.
  for (int i = 0; i < 4; ++i) {
    Point2D from = p[i], to = p[(i + 1) % 4], next = p[(i + 2) % 4];
    bool isFlat = std::abs(from.y - to.y) < kNear && std::abs(to.x - next.x) < kNear;
    bool isSteep = std::abs(from.x - to.x) < kNear && std::abs(to.y - next.y) < kNear;
    if (!isFlat && !isSteep) return false;
  }
  // Opposite corners hold both extremes, whichever corner comes first. Edges snap to the nearest
  // pixel: 10.4 to 20.6 becomes 10 to 21.
  double left = std::round(std::min(p[0].x, p[2].x)), right = std::round(std::max(p[0].x, p[2].x));
  double top = std::round(std::min(p[0].y, p[2].y)), bottom = std::round(std::max(p[0].y, p[2].y));
  result = {left, top, right - left, bottom - top};
  return true;
}

}  // namespace karvo
