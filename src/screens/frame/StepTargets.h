#pragma once

#include <optional>

#include "base/Rectangle.h"
#include "lobby/progress/GameStepManager.h"

namespace karvo {

class UIView;

// The control that a step of a tutorial leaves usable, and what stays bright around it, in design units.
struct StepTarget {
  UIView* control;
  Rectangle bright;
  bool isWhite = false;  // how it pulses: white, or a light beige
};

// Of the top bar, the lobby's two menus and the garage; none while its screen is not there.
std::optional<StepTarget> findStepTarget(StepControl control);

}  // namespace karvo
