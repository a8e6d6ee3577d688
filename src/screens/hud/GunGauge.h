#pragma once

#include <cstdint>
#include <memory>

#include "base/Handle.h"

namespace karvo {

class AnimationController;
class ScalarTimeline;
class UIImage;
class UIText;
class UIView;

// The shells of the own gun: the bar on top, and in the scope a bar, the seconds and the shells that are ready.
class GunGauge {
 public:
  explicit GunGauge(const UIView& hud);

  void setTankAmmoNumber(uint32_t magazineSize);
  void setCurrentAmmoCount(uint32_t count);
  // The gun is full again after the owed seconds.
  void playCoolDown(double owedSeconds, double fullSeconds);
  void setCooling(double top, double right);
  void showFullCooldown();
  // The first steps name what the gun does, below the sight.
  void updateCoolingText(double seconds, const UIView& cursor);

 private:
  void showSeconds();
  void writeCooling(int dots);

  const UIView& hud_;
  UIImage& top_;
  UIText& seconds_;
  std::shared_ptr<ScalarTimeline> rise_;
  std::shared_ptr<AnimationController> filling_;
  uint32_t magazineSize_ = 0;
  int tenths_ = 0;  // that are still shown
  Handle countdown_;
  double right_ = 1;  // below 1 while a shell is loaded
  double sinceDot_ = 0;
  int dots_ = 1;
};

}  // namespace karvo
