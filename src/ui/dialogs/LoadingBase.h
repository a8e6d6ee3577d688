#pragma once

#include "media/display/DisplayClip.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class DisplayShape;

// The loading bar: frame n shows n per cent, and frame 100 is full. It begins stopped, at 1.
class LoadBar : public DisplayClip {
 public:
  static constexpr double WIDTH = 560, HEIGHT = 26;
  LoadBar();
};

// The bar with its caption over a loading background. It creeps towards its target: fast when it is far behind, frame
// by frame when it is near. UIViewManager makes and removes it.
class LoadingBase : public UIViewContainer2D {
 public:
  enum UIMode : uint32_t { SPLASH_MODE = 1, GAMEPLAY_MODE = 2 };
  enum LoadMode : uint32_t { Load_MODE = 1, Download_MODE = 2 };

  LoadingBase(uint32_t uiMode, uint32_t loadMode);

  // Raises the target by so many per cent.
  void play(double amount);
  void reset();
  int frame() const { return bar_->currentFrame(); }

  void startLoading() override;
  void display() override;
  void dismiss() override;
  void update(double seconds) override;
  void resized(double width, double height) override;
  void dispose() override;

 private:
  void place();  // low in the middle of the screen

  uint32_t uiMode_, loadMode_;
  std::shared_ptr<LoadBar> bar_;
  double target_ = 0;
  int pace_ = 0;           // updates since the bar last moved
  int continuedFrom_ = 0;  // where the loading before this one stopped
};

}  // namespace karvo
