/*
 * Turns a knob's place on a bar into a fraction and back. The value is not stored: dragging moves
 * the knob through follow, and percent reads it from where the knob stands. A table of member
 * pointers lets the same code serve both directions, and a template serves both kinds of
 * container. The bar gives the line on which the knob is centred and, on the display list, the
 * length too.
 */
#include "ui/widgets/UISlider.h"

#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "ui/events/UITouch.h"

namespace karvo {

namespace {

// A direction of the slider: its own length, and the knob's place in it.
struct Along {
  // Pointers to members of UIView, so they work for knob, bar and slider alike.
  double (UIView::*length)() const;
  double (UIView::*start)() const;
  double (UIView::*center)() const;
  void (UIView::*setStart)(double);
  void (UIView::*setCenter)(double);
  double Point2D::*component;
};
constexpr Along across{&UIView::width, &UIView::x, &UIView::centerX, &UIView::setX, &UIView::setCenterX, &Point2D::x};
constexpr Along down{&UIView::height, &UIView::y, &UIView::centerY, &UIView::setY, &UIView::setCenterY, &Point2D::y};

// Under the finger, however far that strays and comes back.
template <class Knob>
void follow(Knob& knob, Point2D place) {
  auto* slider = knob.slider();
  if (!slider || (!slider->isHorizontal() && !slider->isVertical())) return;
  const Along& way = slider->isHorizontal() ? across : down;
  // In a slider of 200, a knob of 40 keeps its centre between 20 and 180 in border style, and
  // between 0 and 200 otherwise. The max below keeps the upper limit from falling under the lower
  // one when the knob is longer than the slider, which std::clamp does not allow.
  const double edge = slider->isBorderStyle() ? (knob.*way.length)() / 2 : 0;
  (knob.*way.setCenter)(std::clamp(place.*way.component, edge, std::max(edge, slider->length() - edge)));
}

}  // namespace

UISlider* UISliderButton::slider() const { return dynamic_cast<UISlider*>(parent()); }
UISlider2D* UISliderButton2D::slider() const { return dynamic_cast<UISlider2D*>(parent()); }

void UISliderButton::touchBegan(UITouch& touch) {
  UIButton::touchBegan(touch);
  // Keeps the knob from jumping to the finger. Gripped at 95 with its centre at 100, it goes to
  // 125 when the finger reaches 120.
  grip_ = centerPos() - touch.pos();
}

void UISliderButton2D::touchBegan(UITouch& touch) {
  UIButton2D::touchBegan(touch);
  grip_ = centerPos() - touch.pos();
}

void UISliderButton::touchMoved(UITouch& touch) { follow(*this, touch.pos() + grip_); }
void UISliderButton2D::touchMoved(UITouch& touch) { follow(*this, touch.pos() + grip_); }

void UISliderButton::callback() {
  setDefault();
  playWidgetSound(soundname);
}

template <class Container, class Bar, class Knob>
Knob* SliderOf<Container, Bar, Knob>::sliderButton() const {
  // Found by type and not by name; with several, the first child counts.
  for (auto& child : this->children()) {
    if (auto* knob = dynamic_cast<Knob*>(child.get())) return knob;
  }
  return nullptr;
}

template <class Container, class Bar, class Knob>
Bar* SliderOf<Container, Bar, Knob>::sliderBar() const {
  for (auto& child : this->children()) {
    if (auto* bar = dynamic_cast<Bar*>(child.get())) return bar;
  }
  return nullptr;
}

template <class Container, class Bar, class Knob>
double SliderOf<Container, Bar, Knob>::length() const {
  // On the display list the knob may make its slider longer than the bar.
  const UIView* bar = std::is_same_v<Container, UIViewContainer2D> ? sliderBar() : nullptr;
  // Falls back to the slider itself when there is no bar. Any info but "horizontal" is measured
  // downwards.
  return ((bar ? bar : this)->*(isHorizontal() ? across : down).length)();
}

template <class Container, class Bar, class Knob>
double SliderOf<Container, Bar, Knob>::precisionfilter(double value, double precision) const {
  // Adding half a step before cutting off rounds to the nearest one: 0.337 becomes 0.342, which is
  // 34 whole steps, so 0.34.
  return std::trunc((value + precision / 2) / precision) * precision;
}

template <class Container, class Bar, class Knob>
double SliderOf<Container, Bar, Knob>::percent() const {
  const UIView* knob = sliderButton();
  if (!knob) return 0;
  const Along& way = isHorizontal() ? across : down;
  // In border style the knob's own length is no part of the way. With 200 and a knob of 40 the
  // room is 160, so a start at 80 reads 0.5. No room reads 0 instead of dividing by it.
  const double room = isBorderStyle() ? length() - (knob->*way.length)() : length();
  return room > 0 ? precisionfilter((isBorderStyle() ? (knob->*way.start)() : (knob->*way.center)()) / room) : 0;
}

template <class Container, class Bar, class Knob>
void SliderOf<Container, Bar, Knob>::setPercent(double percent) {
  UIView* knob = sliderButton();
  const UIView* bar = sliderBar();
  // The bar is needed for centring the knob across the way, so without one nothing is set, though
  // percent can still be read.
  if (!knob || !bar) return;
  const double value = precisionfilter(percent);
  const Along& way = isHorizontal() ? across : down;
  const Along& other = isHorizontal() ? down : across;
  (knob->*other.setCenter)((bar->*other.center)());
  // Must use the same point and room as percent, or a value set would not read back. At 0.25 the
  // knob of 40 in a slider of 200 starts at 40, and 40 / 160 is 0.25 again.
  if (isBorderStyle()) {
    (knob->*way.setStart)((length() - (knob->*way.length)()) * value);
  } else {
    (knob->*way.setCenter)(length() * value);
  }
}

template <class Container, class Bar, class Knob>
UIView* SliderOf<Container, Bar, Knob>::hitTest(Point2D point) {
  auto* knob = sliderButton();
  // Only the knob can be hit, so a tap elsewhere on the bar does not move it. The point is made
  // relative to the slider, in which the knob's place is given.
  return knob && this->visible() ? knob->hitTest(point - this->position()) : nullptr;
}

template <class Container, class Bar, class Knob>
void SliderOf<Container, Bar, Knob>::process() {
  Container::process();
  // Each run puts the knob back to the start, so a value has to be set after process.
  setPercent(0);
}

// The template's methods are defined in this file, so another combination of types needs a line
// here and an extern one in the header.
template class SliderOf<UIViewContainer, UISliderBar, UISliderButton>;
template class SliderOf<UIViewContainer2D, UISliderBar2D, UISliderButton2D>;

void UISlider::setFromXml(const XmlNode& layout) {
  SliderOf::setFromXml(layout);
  // Without a style in the layout the present one stays, at first the centre style.
  if (auto& style = layout.get("style"); !style.empty()) style_ = style;
}

double UISlider::precisionfilter(double value, double precision) const {
  // The qualified call reaches the base's rounding; a plain one would call this method again
  // without end.
  return configuration().isWebBrowser ? value : SliderOf::precisionfilter(value, precision);
}

}  // namespace karvo
