#pragma once

#include "base/Rectangle.h"
#include "ui/UIViewContainer.h"

namespace karvo {

// The arrow of a tutorial. It stands beside a control and nods at it.
class ShowHLBorder : public UIViewContainer2D {
 public:
  // The control's rectangle, in design units. One in the upper half is pointed at from below, or from its right.
  explicit ShowHLBorder(const Rectangle& control, bool isFromRight = false);

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;

 private:
  struct Place;
  const Place& place() const;

  Rectangle control_;
  bool isFromRight_;
  UIView* arrow_ = nullptr;
  double time_ = 0;
};

}  // namespace karvo
