#pragma once

#include <glm/vec2.hpp>

#include "world/battle/EffectHandle.h"
#include "world/battle/EntityMarks.h"

namespace karvo {

class Prop;

// What turns over a tank or a pickup: what a hunter carries, or the arrow that marks a target.
class HeadIcon3D {
 public:
  static constexpr double HEAD_ICON_HEIGHT = 3;
  static constexpr double PLAYER_ARROW_HEIGHT = -4;
  static constexpr double PROP_ARROW_HEIGHT = -2;

  explicit HeadIcon3D(const GameplayWorld& world) : world_(world) {}

  // The mode is of HEAD_ICON_TYPE. One that is shown already stays.
  void createHeadIcon(bool isOwner, int mode, Transform3D& above, double height);
  void removeHeadIcon();
  void updateHeadIconTransform(glm::dvec2 place);
  void updateHeadIcon(double seconds);

 private:
  const GameplayWorld& world_;
  EffectHandle icon_, glow_;
  double rotateY_ = 0;  // goes on from one icon to the next
  int mode_ = 0;
};

class PropArrow : public ArrowMark {
 public:
  explicit PropArrow(const Prop& prop);
  void updateHeadIcon(double seconds) override { icon_.updateHeadIcon(seconds); }

 private:
  HeadIcon3D icon_;
};

}  // namespace karvo
