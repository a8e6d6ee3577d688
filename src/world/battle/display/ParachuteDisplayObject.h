#pragma once

#include <memory>

#include "world/battle/EffectHandle.h"
#include "world/battle/EntityMarks.h"
#include "world/battle/display/ZQAnimationAgent.h"

namespace karvo {

class Parachute;

// Sinks from the sky onto its place, swinging, in three seconds; an icon at the screen's edge points there.
class ParachuteDisplayObject : public ParachuteMark {
 public:
  static constexpr double PARACHUTE_HEIGHT = 6;  // of what the icon points at
  static constexpr double PARACHUTE_START_HEIGHT = 30;
  static constexpr double PARACHUTE_VEL = 10;
  static constexpr double PARACHUTE_RADIUS = 10;

  explicit ParachuteDisplayObject(Parachute& parachute);
  void update(double seconds, bool isInView) override;

 private:
  Parachute& parachute_;
  EffectHandle model_, shadow_;
  std::unique_ptr<EdgeIcon> icon_;
  ZQAnimationAgent swing_;
};

}  // namespace karvo
