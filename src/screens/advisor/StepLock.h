#pragma once

#include <memory>
#include <vector>

#include "lobby/progress/GameStepManager.h"
#include "screens/frame/StepTargets.h"

namespace karvo {

class DisplayShape;
class ShowHLBorder;
class Tween;
class UIView;

// The lock of the tutorials. One control stays bright and usable, everything else is dark and rests, and a pointer nods
// at the control. It is looked for in every frame: its screen may come later, and the control may move. As long as it
// is not there, nothing is locked.
class StepLock : public StepOverlay {
 public:
  StepLock();
  ~StepLock() override;

  void lockExcept(StepControl control) override;
  void unlockExcept() override;

  // What is on the screen now.
  const std::shared_ptr<DisplayShape>& mask() const { return mask_; }
  const std::shared_ptr<DisplayShape>& fill() const { return fill_; }
  const std::shared_ptr<ShowHLBorder>& pointer() const { return pointer_; }

 private:
  void update();
  void show(const StepTarget& target);
  void hide();
  // Buttons, texts that can be tapped and lists take no touches any more, but for what the target needs.
  void restOthers(const UIView& below, const StepTarget& target);
  void wakeOthers();

  StepControl control_{};
  std::shared_ptr<Tween> pulse_;  // runs as long as the lock does
  std::shared_ptr<DisplayShape> mask_, fill_;
  std::shared_ptr<ShowHLBorder> pointer_;
  Rectangle shownAt_;
  std::vector<std::weak_ptr<UIView>> resting_;  // what was usable before
};

}  // namespace karvo
