#pragma once

#include <memory>

#include "ui/UIViewContainer.h"

namespace karvo {

class Tween;

// The mark of a tap that nobody made. It grows, fades and goes.
class ShowTouchAnimation : public UIViewContainer2D {
 public:
  explicit ShowTouchAnimation(Point2D centre) : centre_(centre) {}  // in design units

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void dispose() override;

 private:
  Point2D centre_;
  std::shared_ptr<Tween> growing_;
};

}  // namespace karvo
