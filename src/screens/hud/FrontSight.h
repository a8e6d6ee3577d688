#pragma once

#include "media/display/Geometry2D.h"

namespace karvo {

class UIImage;
class UIView;

// Where the gun points: rings that widen with the aim's error, and a cursor that glides to the tank under the fire
// line and leans to the side where the shell will hit. In the scope, a red point says that it will hit the middle.
// Places are pixels of the window. It moves by one step a frame.
class FrontSight {
 public:
  explicit FrontSight(const UIView& hud);

  void setFrontSight(int x, int y, double errorDegree, double hitAddition, double hitSide, bool needUpdate);
  void resetFrontSight(double errorDegree);  // it points at nobody
  void disvisibleFrontSight();
  void enable() { isDisabled_ = false; }
  void setScope(bool isOn);
  void showCursor(bool isShown);
  void updateFireCursor();

  double getFrontSightSizeByErrorDegree(double errorDegree) const;
  const UIView& cursor() const { return cursor_; }

 private:
  void drawsFrontSight(double errorDegree);
  void setFireCursorGroupRotation(double degrees);
  Point2D center() const;
  Point2D restPosition() const;

  struct Aim {
    int x = 0, y = 0;
    double errorDegree = 0, hitSide = 0;
    bool operator==(const Aim&) const = default;
  };

  const UIView& hud_;
  UIView& cursor_;
  UIImage &ring_, &cross_, &scopeRing_, &point_;
  Aim aim_;
  bool isInScope_ = false;
  bool isDisabled_ = false;
  bool hasAim_ = false;
  bool isJumpPending_ = false;  // the next aim places the cursor at once
  double size_ = 0;             // of the rings, as last drawn
  double tilt_ = 0, targetTilt_ = 0;
};

}  // namespace karvo
