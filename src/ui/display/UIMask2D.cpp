/*
 * Draws a shape and hangs it as the mask on the sprite group of the parent image, so only what the
 * shape covers is shown. createMask rebuilds the shape from the mode, value, flips and size
 * whenever one of the setters changes something, and setFromXml calls it once after reading all
 * attributes. The same shape object is kept throughout, so the image needs no new mask after a
 * redraw. Sizes and positions are in design units, as the image's group is.
 */
#include "ui/display/UIMask2D.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/ZQUtility.h"
#include "media/display/DisplayShape.h"
#include "ui/display/UIImage2D.h"

namespace karvo {

using ZQUtility::ReleaseAssert;

// For a square of 100 and a value of 0.25 the hand points right: it has passed only the top right
// corner, and the polygon is (50,50), (50,0), (100,0), (100,50).
std::vector<Point2D> sweptPolygon(double width, double height, double value) {
  const Point2D center{width / 2, height / 2};
  // An empty list means that nothing is swept; callers must not draw it as a polygon.
  if (value <= 0 || width <= 0 || height <= 0) return {};
  // The corners that the hand has passed, and where it meets the border.
  std::vector<Point2D> points{center, {center.x, 0}};
  const Point2D corners[] = {{width, 0}, {width, height}, {0, height}, {0, 0}};
  const double angle = std::min(value, 1.0) * 2 * std::numbers::pi;
  const double first = std::atan2(center.x, center.y);  // to the top right corner
  // The angles rise clockwise in the order of the corners, so the loop can stop at the first one
  // not yet passed.
  const double passed[] = {first, std::numbers::pi - first, std::numbers::pi + first, 2 * std::numbers::pi - first};
  for (int i = 0; i < 4 && angle > passed[i]; ++i) points.push_back(corners[i]);
  const Point2D hand{std::sin(angle), -std::cos(angle)};
  // The hand ends at whichever border it meets first. An infinite distance rules out the borders
  // it runs parallel to, without dividing by zero.
  const double reach = std::min(hand.x == 0 ? INFINITY : center.x / std::abs(hand.x),
                                hand.y == 0 ? INFINITY : center.y / std::abs(hand.y));
  points.push_back(center + hand * reach);
  return points;
}

UIMask2D::UIMask2D() : mask_(std::make_shared<DisplayShape>()) {}

UIMask2D::~UIMask2D() = default;

void UIMask2D::setValue(double value) {
  value = ZQUtility::clamp(value, 0, 1);
  // Repeated values, including those clamped to the same end, cost no redraw.
  if (value == value_) return;
  value_ = value;
  createMask();
}

void UIMask2D::setFlipu(bool flip) {
  if (flip == flipU_) return;
  flipU_ = flip;
  createMask();
}

void UIMask2D::setFlipv(bool flip) {
  if (flip == flipV_) return;
  flipV_ = flip;
  createMask();
}

void UIMask2D::createMask() {
  // The size is read anew at each call, so a change of size shows in the mask only after another
  // call.
  const double w = getAntiAdaptX(width()), h = getAntiAdaptY(height());
  mask_->clear();
  mask_->setFill(0xFFFFFF);
  if (mode_ == "rect") {
    if (subMode_ == "horizontal") {
      // With a width of 200 and a value of 0.25 the strip is 50 wide; it starts at 0, or at 150
      // when flipped.
      mask_->rectangle(flipU_ ? w * (1 - value_) : 0, 0, w * value_, h);
    } else if (subMode_ == "vertical") {
      mask_->rectangle(0, flipV_ ? h * (1 - value_) : 0, w, h * value_);
    } else if (subMode_ == "radial") {
      auto points = sweptPolygon(w, h, value_);
      for (auto& point : points) {
        // The sweep is always computed clockwise from the top and mirrored afterwards, so one flip
        // makes it run the other way.
        if (flipU_) point.x = w - point.x;
        if (flipV_) point.y = h - point.y;
      }
      if (!points.empty()) mask_->polygon(std::move(points));
    }
  } else if (mode_ == "circle") {
    // This and the shapes below take no account of the value or the flips.
    mask_->circle(w / 2, h / 2, radius_);
  } else if (mode_ == "ellipse") {
    mask_->ellipse(0, 0, w, h);
  } else if (mode_ == "roundrect") {
    mask_->roundRectangle(0, 0, w, h, ellipseWidth_, ellipseHeight_);
  } else {
    ReleaseAssert(false, "[UIMask2D][setFromXml] UIMask2D can not has't mode!");
  }
}

void UIMask2D::setFromXml(const XmlNode& layout) {
  UIView::setFromXml(layout);
  // Without an image as parent this is null, and the size stays as the base class read it.
  auto* image = dynamic_cast<UIImage2D*>(parent());
  if (image && !layout.has("width")) setWidth(image->width());
  if (image && !layout.has("height")) setHeight(image->height());
  // The fields are set directly, because the setters would redraw the mask for each of them.
  flipU_ = layout.get("flipu") == "true";
  flipV_ = layout.get("flipv") == "true";
  if (layout.has("mode")) mode_ = layout.get("mode");
  if (layout.has("subMode")) subMode_ = layout.get("subMode");
  // Without the attribute the value is 1, which leaves the whole area uncovered by the "rect"
  // modes' cut.
  value_ = ZQUtility::clamp(layout.number("value", 1), 0, 1);
  radius_ = layout.number("radius");
  ellipseWidth_ = layout.number("ellipseWidth");
  ellipseHeight_ = layout.number("ellipseHeight");
  if (image) image->sprite().setMask(mask_);
  createMask();
}

void UIMask2D::addToParent(UIView* parent) {
  auto* image = dynamic_cast<UIImage2D*>(parent);
  // Checked before the base class attaches the view, since the next steps need the image.
  ReleaseAssert(image, "[UIMask2D][addToParent] UIMask2D parent is not UIImage2D!");
  UIView::addToParent(parent);
  image->sprite().setMask(mask_);
}

void UIMask2D::updatePrimitive() {
  UIView::updatePrimitive();
  // Moving the mask needs no redraw, as the shape is drawn from its own origin.
  mask_->setPosition(getAntiAdaptX(x()), getAntiAdaptY(y()));
}

std::optional<double> UIMask2D::tweenField(TweenField field) const {
  return field == TweenField::value ? value_ : UIView::tweenField(field);
}

void UIMask2D::setTweenField(TweenField field, double value) {
  // Goes through setValue, so a tween that overshoots is held between 0 and 1 and the mask follows
  // each step.
  if (field == TweenField::value) return setValue(value);
  UIView::setTweenField(field, value);
}

}  // namespace karvo
