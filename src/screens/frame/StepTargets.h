#pragma once

#include <optional>

#include "base/Rectangle.h"
#include "lobby/progress/GameStepManager.h"

namespace karvo {

class UIView;

// What a step of a tutorial leaves usable, and how it is shown.
struct StepTarget {
  UIView* control;
  Rectangle bright;      // in design units
  bool isWhite = false;  // how it pulses: white, or a light beige
  bool locksOthers = true;
  bool hasMask = true, hasFill = true, hasPointer = true;
};

// None while the control's screen is not there.
std::optional<StepTarget> findStepTarget(StepControl control);

}  // namespace karvo
