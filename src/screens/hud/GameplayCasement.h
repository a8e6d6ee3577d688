#pragma once

#include <utility>

#include "ui/UIView.h"

namespace karvo {

class FollowCamera;
class UITouchEvent;

// The invisible area below everything else on a battle's screen. A drag over it turns the turret while the player looks
// through the scope, and two fingers zoom there.
class GameplayCasement : public UIView {
 public:
  // Without a camera there is nothing to move.
  explicit GameplayCasement(FollowCamera* camera);

  void setCameraController(FollowCamera* camera) { camera_ = camera; }
  bool pressed() const { return isPressed_; }
  void setPressed(bool pressed);
  void zoom(double factor);  // above 1 the target comes nearer

 private:
  void onTouch(UITouchEvent& event);

  FollowCamera* camera_;
  bool isPressed_ = false;
  std::pair<Point2D, Point2D> pinch_;  // where its fingers were last
};

}  // namespace karvo
