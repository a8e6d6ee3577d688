#pragma once

#include <string>

#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

// The knobs ("sliderbutton", "sliderbutton2d") follow the finger until it is lifted; the bars hold pictures.
class UISlider;
class UISlider2D;

class UISliderButton : public UIButton {
 public:
  UISlider* slider() const;
  void callback() override;

 protected:
  void touchBegan(UITouch& touch) override;
  void touchMoved(UITouch& touch) override;

 private:
  Point2D grip_{0, 0};  // from the finger to the centre
};

class UISliderButton2D : public UIButton2D {
 public:
  UISlider2D* slider() const;

 protected:
  void touchBegan(UITouch& touch) override;
  void touchMoved(UITouch& touch) override;

 private:
  Point2D grip_{0, 0};  // from the finger to the centre
};

class UISliderBar : public UIViewContainer {};
class UISliderBar2D : public UIViewContainer2D {};

// A knob on a bar; `info` is "horizontal" or "vertical".
template <class Container, class Bar, class Knob>
class SliderOf : public Container {
 public:
  static constexpr char MODE_VERTICAL[] = "vertical";
  static constexpr char MODE_HORIZONTAL[] = "horizontal";

  bool isVertical() const { return this->info == MODE_VERTICAL; }
  bool isHorizontal() const { return this->info == MODE_HORIZONTAL; }
  // The knob stays inside the slider with both ends, instead of with its centre.
  virtual bool isBorderStyle() const { return false; }
  // Of the way that the knob can go.
  double length() const;

  // Where the knob stands, in steps of a hundredth; what is set is not limited to 0 to 1.
  double percent() const;
  void setPercent(double percent);

  // Null before the layout is built.
  Knob* sliderButton() const;
  Bar* sliderBar() const;

  // The nearest step.
  virtual double precisionfilter(double value, double precision = 0.01) const;

  UIView* hitTest(Point2D point) override;
  void process() override;
};

extern template class SliderOf<UIViewContainer, UISliderBar, UISliderButton>;
extern template class SliderOf<UIViewContainer2D, UISliderBar2D, UISliderButton2D>;

class UISlider : public SliderOf<UIViewContainer, UISliderBar, UISliderButton> {
 public:
  static constexpr char STYLE_CENTER[] = "center_style";
  static constexpr char STYLE_BORDER[] = "border_style";

  const std::string& style() const { return style_; }
  bool isCenterStyle() const { return style_ == STYLE_CENTER; }
  bool isBorderStyle() const override { return style_ == STYLE_BORDER; }
  void setFromXml(const XmlNode& layout) override;
  // In a browser the value stays as it is.
  double precisionfilter(double value, double precision = 0.01) const override;

 private:
  std::string style_ = STYLE_CENTER;
};

class UISlider2D : public SliderOf<UIViewContainer2D, UISliderBar2D, UISliderButton2D> {};

}  // namespace karvo
