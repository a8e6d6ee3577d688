#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/UIView.h"

namespace karvo {

class DisplayShape;

// Shows only a part of the UIImage2D that it lies in ("mask2d"): a share of its width or height, a clock-hand sweep,
// or what is inside a shape.
class UIMask2D : public UIView {
 public:
  UIMask2D();
  ~UIMask2D() override;

  double value() const { return value_; }  // 0 to 1
  void setValue(double value);
  bool flipu() const { return flipU_; }
  bool flipv() const { return flipV_; }
  void setFlipu(bool flip);
  void setFlipv(bool flip);
  DisplayShape& mask() { return *mask_; }
  void createMask();

  void setFromXml(const XmlNode& layout) override;
  void addToParent(UIView* parent) override;
  void updatePrimitive() override;
  std::optional<double> tweenField(TweenField field) const override;
  void setTweenField(TweenField field, double value) override;

 private:
  std::string mode_ = "rect";           // or "circle", "ellipse", "roundrect"
  std::string subMode_ = "horizontal";  // of "rect"; or "vertical", "radial"
  double value_ = 1;
  bool flipU_ = false, flipV_ = false;
  double radius_ = 0, ellipseWidth_ = 0, ellipseHeight_ = 0;
  std::shared_ptr<DisplayShape> mask_;
};

// The polygon that a clock hand sweeps in a rectangle of that size, from the top, clockwise; 1 is a full turn.
std::vector<Point2D> sweptPolygon(double width, double height, double value);

}  // namespace karvo
