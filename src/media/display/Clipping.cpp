/*
 * Works out which pixels a mask node leaves visible, on top of what outer masks left. The outlines
 * of the mask's whole subtree are first gathered in pixel space. An upright rectangle then just
 * narrows the frame, while another shape is rasterised inside the outer frame and multiplied with
 * the outer coverage. The rectangle path keeps the outer coverage unchanged, so frame and coverage
 * count together.
 */
#include "media/display/Clipping.h"

namespace karvo {

namespace {

void collect(const DisplayNode& node, const Matrix2D& matrix, Outlines& outlines) {
  if (auto* children = node.childNodes()) {
    for (auto& child : *children) collect(*child, matrix * child->matrix(), outlines);
    return;
  }
  size_t first = outlines.size();
  node.appendOutlines(outlines);
  for (size_t i = first; i < outlines.size(); ++i) {
    double area = 0;
    for (auto& point : outlines[i]) point = matrix * point;
    // Summed after the transform, because a mirroring matrix reverses the turn. The square (0,0),
    // (1,0), (1,1), (0,1) gives 2, twice its area.
    for (size_t k = 0, before = outlines[i].size() - 1; k < outlines[i].size(); before = k++) {
      area += outlines[i][before].x * outlines[i][k].y - outlines[i][k].x * outlines[i][before].y;
    }
    // All turn the same way, so that overlapping figures join.
    if (area < 0) std::reverse(outlines[i].begin(), outlines[i].end());
  }
}

}  // namespace

Matrix2D maskMatrix(const DisplayNode& node, const Matrix2D& world, const Matrix2D& stage) {
  const DisplayNode& mask = *node.mask();
  return mask.parent() ? stage * mask.stageMatrix() : world * mask.matrix();
}

Clipping clip(const Clipping& outer, const DisplayNode& mask, const Matrix2D& matrix) {
  Outlines outlines;
  collect(mask, matrix, outlines);
  Clipping result = outer;
  Rectangle rectangle;
  if (isRectangle(outlines, {}, rectangle)) {
    result.frame = intersect(outer.frame, rectangle);
    return result;
  }
  // A mask without outlines gives an empty coverage, so nothing is left.
  auto coverage = std::make_shared<Coverage>(fillOutlines(outlines, {}, FillRule::NonZero, outer.frame));
  if (outer.coverage) {
    for (int y = 0; y < coverage->height; ++y) {
      for (int x = 0; x < coverage->width; ++x) {
        auto& byte = coverage->bytes[static_cast<size_t>(y) * coverage->width + x];
        // 128 under 128 leaves 128 * 128 / 255 = 64.
        byte = static_cast<uint8_t>(byte * outer.coverage->at(coverage->x + x, coverage->y + y) / 255);
      }
    }
  }
  result.frame = {static_cast<double>(coverage->x), static_cast<double>(coverage->y),
                  static_cast<double>(coverage->width), static_cast<double>(coverage->height)};
  result.coverage = std::move(coverage);
  return result;
}

}  // namespace karvo
