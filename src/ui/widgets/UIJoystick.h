#pragma once

#include "ui/UIViewContainer.h"

namespace karvo {

class UIImage;
class UITouchEvent;

// The battle's thumb stick ("joystick"). It follows the finger that touches it, and turns the way from where that
// touch began into two steering values.
class UIJoystick : public UIViewContainer {
 public:
  UIJoystick();

  // -30 to 30: left and up are positive.
  double joystickX() const { return steer(offset_.x); }
  double joystickY() const { return steer(offset_.y); }
  void setDefault();
  void initExt(double validRange, double invalidRange, double errorRange, double uirange);

  void setFromXml(const XmlNode& layout) override;
  UIView* hitTest(Point2D point) override;
  void update(double seconds) override;
  void screenAdapt(double ws, double hs) override;

 private:
  void onTouch(UITouchEvent& event);
  void placeStick(Point2D offset);
  void showStick(const char* frame);
  double steer(double offset) const;

  double validRange_ = 0;    // how far the stick reaches
  double invalidRange_ = 0;  // a dead band along each axis
  double errorRange_ = 0;    // the sideways one counts beyond this length
  double uirange_ = 0;       // the last stretch steers no more
  bool isPressed_ = false;
  Point2D begin_{0, 0};
  Point2D offset_{0, 0};
};

}  // namespace karvo
