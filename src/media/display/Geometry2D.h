#pragma once

#include <algorithm>
#include <cmath>
#include <glm/vec2.hpp>
#include <vector>

#include "base/Rectangle.h"

namespace karvo {

using Point2D = glm::dvec2;
using Outlines = std::vector<std::vector<Point2D>>;  // closed polygons

inline bool isEmpty(const Rectangle& r) { return r.width <= 0 || r.height <= 0; }

// Around both; an empty rectangle adds nothing.
inline Rectangle unite(const Rectangle& one, const Rectangle& other) {
  if (isEmpty(one)) return other;
  if (isEmpty(other)) return one;
  double left = std::min(one.x, other.x), top = std::min(one.y, other.y);
  return {left, top, std::max(one.right(), other.right()) - left, std::max(one.bottom(), other.bottom()) - top};
}

inline Rectangle intersect(const Rectangle& one, const Rectangle& other) {
  double left = std::max(one.x, other.x), top = std::max(one.y, other.y);
  return {left, top, std::max(0.0, std::min(one.right(), other.right()) - left),
          std::max(0.0, std::min(one.bottom(), other.bottom()) - top)};
}

// Turns (x, y) into (a x + c y + tx, b x + d y + ty).
struct Matrix2D {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  static Matrix2D scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }
  bool operator==(const Matrix2D&) const = default;

  Point2D operator*(Point2D p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // The right one comes first.
  Matrix2D operator*(const Matrix2D& m) const {
    return {a * m.a + c * m.b, b * m.a + d * m.b,        a * m.c + c * m.d,
            b * m.c + d * m.d, a * m.tx + c * m.ty + tx, b * m.tx + d * m.ty + ty};
  }
  // The rectangle around the turned one.
  Rectangle around(const Rectangle& r) const {
    double x1 = a * r.x, x2 = a * r.right(), x3 = c * r.y, x4 = c * r.bottom();
    double y1 = b * r.x, y2 = b * r.right(), y3 = d * r.y, y4 = d * r.bottom();
    double left = std::min(x1, x2) + std::min(x3, x4) + tx, top = std::min(y1, y2) + std::min(y3, y4) + ty;
    return {left, top, std::max(x1, x2) + std::max(x3, x4) + tx - left, std::max(y1, y2) + std::max(y3, y4) + ty - top};
  }
  // A matrix that flattens everything has none; it then gives the zero matrix.
  Matrix2D inverse() const {
    double det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
  }
  double lengthX() const { return std::hypot(a, b); }
  double lengthY() const { return std::hypot(c, d); }
  bool isUpright() const { return b == 0 && c == 0; }
};

}  // namespace karvo
