#pragma once

#include <functional>
#include <optional>

#include "base/Handle.h"
#include "ui/widgets/ButtonOf.h"

namespace karvo {

// A button whose pictures the GPU draws ("button").
class UIButton : public ButtonOf<UIViewContainer, UIImage> {
 public:
  enum Kind { NORMAL_BUTTON, SCROLLBAR_BUTTON, SCROLLBAR_SCROLLBUTTON, SLIDER_BUTTON, JOYSITCK_BUTTON };

  UIButton();

  // What a tap does: the handler, then the sound. Nothing while the button is disabled.
  virtual void callback();
  // Shows a tap that nobody made; the screen takes no touches meanwhile.
  void palyTouchAnimation(std::function<void()> callback = {});
  // Shifts the area in which a press lasts.
  std::optional<Point2D> touchDifferenceRect;

  void setEffective(bool effective) override;
  void dispose() override;

 protected:
  void touchEnded() override { callback(); }
  Rectangle dragRect() const override;

 private:
  Handle touchAnimation_;
};

// Records the tap on a widget and calls its handler, where it has one.
void callHandler(UIView& widget, const std::string& handler);
void playWidgetSound(const std::string& name);

// Acts when it is touched, not when it is let go ("pressbutton", "joystickbutton"): the battle's fire and nitro
// buttons. Unless it is fixed, it comes to wherever the lower right of the screen is touched.
class UIPressButton : public UIButton {
 public:
  bool fixed = false;
  // Where the layout puts the button, and how far from there it may serve; for screens, nothing here asks.
  void initExt(Point2D origin, double range);
  Point2D originPoint() const { return origin_; }
  double validRange() const { return validRange_; }

  UIView* hitTest(Point2D point) override;
  void onTouch(UITouchEvent& event) override;
  void setDefault() override;
  void callback() override;
  void setFromXml(const XmlNode& layout) override;
  void screenAdapt(double ws, double hs) override;

 protected:
  void touchBegan(UITouch& touch) override;
  void touchEnded() override { setDefault(); }
  Rectangle dragRect() const override { return growForDrag(*this, absRect()); }

 private:
  bool isShown_ = false;  // under a finger, away from its place
  Point2D origin_{0, 0};
  double validRange_ = 0;
};

}  // namespace karvo
