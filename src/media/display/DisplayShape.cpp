/*
 * Gathers figures, each with the fill and line in force when it was begun, and turns them into
 * pieces to draw. While all figures are rectangles without a line, each becomes a flat coloured
 * piece; a single other figure makes the whole shape one picture, drawn by dots for the wanted
 * scale. Each change to the figures drops that picture and reports a changed shape, because the
 * number of pieces may differ. Lines drawn with lineTo() extend the last figure as long as isOpen_
 * holds.
 */
#include "media/display/DisplayShape.h"

#include <numbers>

#include "media/display/Coverage.h"
#include "media/display/ScaledPicture.h"

namespace karvo {

// Only declared in the header, which so needs no ScaledPicture.
struct DisplayShape::Drawn {
  ScaledPicture picture;
};

namespace {

// Larger shapes are drawn by dots at a coarser scale.
constexpr double kMaxSide = 2048;

// A quarter or more of an ellipse about (x, y), from one angle to another, in degrees clockwise from the right.
void appendArc(std::vector<Point2D>& points, double x, double y, double radiusX, double radiusY, double from,
               double to) {
  // Fine enough to look round at a few times its size.
  double radius = std::max(radiusX, radiusY);
  // The steps grow with the root of the radius: a quarter of radius 16 takes 4 * 4 = 16, a full
  // circle 64. Both ends are included, so there is one point more than steps.
  int steps = std::clamp(static_cast<int>(std::sqrt(radius) * 4 * std::abs(to - from) / 90), 2, 720);
  for (int i = 0; i <= steps; ++i) {
    double angle = (from + (to - from) * i / steps) * std::numbers::pi / 180;
    points.push_back({x + radiusX * std::cos(angle), y + radiusY * std::sin(angle)});
  }
}

// Packs 0xRRGGBBAA: 0xFF8000 with alpha 0.5 becomes 0xFF800080, as 127.5 rounds up to 128.
uint32_t colorOf(uint32_t rgb, double alpha) {
  return rgb << 8 | static_cast<uint32_t>(std::lround(std::clamp(alpha, 0.0, 1.0) * 255));
}

// Lays the colour over the image, premultiplied, wherever there is coverage. The coverage's place
// is counted from the same origin as left and top. It checks no bounds, so the coverage has to lie
// within the image.
void blend(Image& image, const Coverage& coverage, uint32_t color, int left, int top) {
  const uint32_t alpha = color & 255;
  for (int y = 0; y < coverage.height; ++y) {
    for (int x = 0; x < coverage.width; ++x) {
      // Coverage times alpha runs to 255 * 255 = 65025, the divisor below; 32512 is half of that,
      // for rounding. The largest sum, 255 * 65025, fits easily into 32 bits.
      uint32_t a = coverage.bytes[static_cast<size_t>(y) * coverage.width + x] * alpha;
      if (a == 0) continue;
      uint8_t* to = image.at(coverage.x - left + x, coverage.y - top + y);
      for (int i = 0; i < 4; ++i) {
        // Alpha is blended as a full channel, so it ends up as the share itself: coverage 128 at
        // full alpha over nothing gives 128.
        uint32_t channel = i == 3 ? 255 : color >> (24 - 8 * i) & 255;
        to[i] = static_cast<uint8_t>((channel * a + to[i] * (65025 - a) + 32512) / 65025);
      }
    }
  }
}

}  // namespace

// The fill and line that were set stay in force.
void DisplayShape::clear() {
  figures_.clear();
  isOpen_ = false;
  drawn_ = nullptr;
  changedShape();
}

// Figures already there keep their ink. The open one is ended, so a lineTo() that follows starts a
// new figure at (0, 0) unless moveTo() comes first.
void DisplayShape::setFill(uint32_t rgb, double alpha) {
  fill_ = Ink{colorOf(rgb, alpha), 0};
  isOpen_ = false;
}

void DisplayShape::setLine(double thickness, uint32_t rgb, double alpha) {
  line_ = Ink{colorOf(rgb, alpha), std::max(0.0, thickness)};
  isOpen_ = false;
}

// All figures come through here and take a copy of the current inks. One point that is not finite
// rejects the whole figure and leaves the shape as it was.
void DisplayShape::add(std::vector<Point2D> points, bool isRectangle) {
  for (auto point : points) {
    if (!std::isfinite(point.x) || !std::isfinite(point.y)) return;
  }
  // An outlined rectangle does not count as one, because its line has to be drawn by dots.
  figures_.push_back({std::move(points), fill_, line_, true, isRectangle && !line_});
  isOpen_ = false;
  drawn_ = nullptr;
  changedShape();
}

void DisplayShape::rectangle(double x, double y, double width, double height) {
  if (width <= 0 || height <= 0) return;
  // The order matters: appendPieces() reads points 0 and 2 as opposite corners.
  add({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}}, true);
}

void DisplayShape::rectangle(double x, double y, double width, double height, const std::array<double, 4>& radii) {
  if (width <= 0 || height <= 0) return;
  std::array<double, 4> r = radii;
  // At most half the shorter side, so neighbouring arcs cannot overlap: 100 by 40 allows 20.
  for (double& radius : r) radius = std::clamp(radius, 0.0, std::min(width, height) / 2);
  std::vector<Point2D> points;
  const Point2D corners[] = {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
  const Point2D inward[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
  for (int i = 0; i < 4; ++i) {
    if (r[i] == 0) {
      points.push_back(corners[i]);
    } else {
      Point2D center = corners[i] + inward[i] * r[i];
      // Each corner's arc begins where the one before ended: 180 to 270 at the top left, 270 to
      // 360 at the top right, and so on. Straight edges come from joining the arcs.
      appendArc(points, center.x, center.y, r[i], r[i], 180 + 90 * i, 270 + 90 * i);
    }
  }
  add(std::move(points));
}

void DisplayShape::roundRectangle(double x, double y, double width, double height, double ellipseWidth,
                                  double ellipseHeight) {
  // The ellipse is given by its full size, so a radius is half of it. If either is 0 the corners
  // are sharp, and a rectangle can do without a picture.
  double rx = std::clamp(ellipseWidth, 0.0, width) / 2, ry = std::clamp(ellipseHeight, 0.0, height) / 2;
  if (rx <= 0 || ry <= 0) {
    rectangle(x, y, width, height);
    return;
  }
  std::vector<Point2D> points;
  appendArc(points, x + rx, y + ry, rx, ry, 180, 270);
  appendArc(points, x + width - rx, y + ry, rx, ry, 270, 360);
  appendArc(points, x + width - rx, y + height - ry, rx, ry, 0, 90);
  appendArc(points, x + rx, y + height - ry, rx, ry, 90, 180);
  add(std::move(points));
}

void DisplayShape::circle(double x, double y, double radius) {
  ellipse(x - radius, y - radius, 2 * radius, 2 * radius);
}

void DisplayShape::ellipse(double x, double y, double width, double height) {
  if (width <= 0 || height <= 0) return;
  std::vector<Point2D> points;
  appendArc(points, x + width / 2, y + height / 2, width / 2, height / 2, 0, 360);
  // The point at 360 degrees repeats the one at 0, and the figure closes by itself.
  points.pop_back();
  add(std::move(points));
}

void DisplayShape::polygon(std::vector<Point2D> points) {
  if (points.size() >= 3) add(std::move(points));
}

void DisplayShape::moveTo(double x, double y) {
  add({{x, y}});
  if (figures_.empty()) return;
  // add() closes every figure, so this one is opened again for the lines to come.
  figures_.back().isClosed = false;
  isOpen_ = true;
}

void DisplayShape::lineTo(double x, double y) {
  // Without an open figure the line starts at the origin. A point that is not finite is then left
  // out, and the next line goes on from the last good one.
  if (!isOpen_) moveTo(0, 0);
  if (!std::isfinite(x) || !std::isfinite(y)) return;
  figures_.back().points.push_back({x, y});
  drawn_ = nullptr;
  changedShape();
}

Rectangle DisplayShape::ownBounds() const {
  Rectangle result;
  for (auto& figure : figures_) {
    double left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY;
    for (auto p : figure.points) {
      left = std::min(left, p.x);
      top = std::min(top, p.y);
      right = std::max(right, p.x);
      bottom = std::max(bottom, p.y);
    }
    // Half the line lies outside the points. The least thickness gives even a level hairline some
    // height, so its bounds are not empty.
    double margin = figure.line ? std::max(figure.line->thickness, 0.01) / 2 : 0;
    result = unite(result, {left - margin, top - margin, right - left + 2 * margin, bottom - top + 2 * margin});
  }
  return result;
}

DisplayNode* DisplayShape::hitTest(Point2D own) { return DisplayNode::hitTest(own) && covers(own) ? this : nullptr; }

// Each figure counts for itself, so overlapping ones do not cut holes into each other. Lines add
// nothing, and an open figure is taken as closed, since the first edge runs from the last point.
bool DisplayShape::covers(Point2D own) const {
  for (auto& figure : figures_) {
    // Inside when a ray to the right crosses the outline an odd number of times.
    bool isInside = false;
    auto& p = figure.points;
    for (size_t i = 0, before = p.size() - 1; i < p.size(); before = i++) {
      // One end above and the other not: a corner shared by two edges is not counted twice, and
      // level edges drop out before the division by their height. For (5, 5) in a square from 0 to
      // 10 only the right edge counts, so it is inside.
      if ((p[i].y > own.y) != (p[before].y > own.y) &&
          own.x < (p[before].x - p[i].x) * (own.y - p[i].y) / (p[before].y - p[i].y) + p[i].x) {
        isInside = !isInside;
      }
    }
    if (isInside) return true;
  }
  return false;
}

// Also true without figures, which then gives no pieces at all.
bool DisplayShape::isPlain() const {
  return std::all_of(figures_.begin(), figures_.end(), [](const Figure& figure) { return figure.isRectangle; });
}

size_t DisplayShape::pieceCount() const { return isPlain() ? figures_.size() : 1; }

void DisplayShape::appendPieces(const DisplayScale& scale, std::vector<DisplayPiece>& pieces) {
  if (isPlain()) {
    for (auto& figure : figures_) {
      DisplayPiece piece;
      // Without a fill the piece stays empty but is still added, to match pieceCount().
      if (figure.fill) {
        auto& p = figure.points;
        piece.area = {p[0].x, p[0].y, p[2].x - p[0].x, p[2].y - p[0].y};
        piece.color = figure.fill->color;
      }
      pieces.push_back(piece);
    }
    return;
  }
  if (!drawn_) drawn_ = std::make_shared<Drawn>();
  bool isPending = drawn_->picture.update(scale, [this](const DisplayScale& wanted, Point2D& corner) -> PicturePtr {
    Rectangle bounds = ownBounds();
    // Bounds 1000 wide at scale 4 would need 4000 dots, so they shrink by 0.512 to 2048. A size of
    // zero divides to infinity and leaves 1.
    double shrink = std::min(1.0, kMaxSide / std::max(bounds.width * wanted.x, bounds.height * wanted.y));
    Matrix2D matrix = Matrix2D::scaling(wanted.x * shrink, wanted.y * shrink);
    Rectangle around = matrix.around(bounds);
    // Thin lines are a pixel wide, and a transparent edge keeps a turned shape smooth.
    constexpr int kMargin = 2;
    const int left = static_cast<int>(std::floor(around.x)) - kMargin,
              top = static_cast<int>(std::floor(around.y)) - kMargin;
    Image image(static_cast<int>(std::ceil(around.right())) + kMargin - left,
                static_cast<int>(std::ceil(around.bottom())) + kMargin - top);
    // The image's own extent in the pixels of the matrix, so coverage is asked for only where
    // there are dots.
    Rectangle frame{static_cast<double>(left), static_cast<double>(top), static_cast<double>(image.width),
                    static_cast<double>(image.height)};
    for (auto& figure : figures_) {
      Outlines outlines{figure.points};
      // The fill goes first, so the inner half of the line lies on top of it.
      if (figure.fill) {
        blend(image, fillOutlines(outlines, matrix, FillRule::EvenOdd, frame), figure.fill->color, left, top);
      }
      if (figure.line) {
        // With unequal scales the line takes their geometric mean: 2 and 8 give 4.
        double thickness = std::max(1.0, figure.line->thickness * std::sqrt(matrix.a * matrix.d));
        blend(image, strokeOutlines(outlines, figure.isClosed, matrix, thickness, frame), figure.line->color, left,
              top);
      }
    }
    // Back to pixels of the wanted scale: -10 at a shrink of 0.5 is -20.
    corner = {left / shrink, top / shrink};
    return std::make_shared<Picture>(std::move(image), shrink);
  });
  pieces.push_back(drawn_->picture.piece());
  if (isPending) changedPlace();
}

void DisplayShape::appendOutlines(Outlines& outlines) const {
  // Fewer than three points enclose nothing.
  for (auto& figure : figures_) {
    if (figure.points.size() >= 3) outlines.push_back(figure.points);
  }
}

}  // namespace karvo
