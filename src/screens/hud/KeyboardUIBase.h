#pragma once

#include "screens/hud/ControlUIBase.h"

namespace karvo {

// The controls beside a keyboard: which key does what, until it has been used, and buttons that can be clicked too. It
// stays under the boards.
class KeyboardUIBase : public ControlUIBase {
 public:
  using ControlUIBase::ControlUIBase;

  void mineKeyEnable(bool isEnabled) override;
  void scopeButton(bool isInScope) override;
  void scoreButton(bool isPressed) override;
  void setScoreButtonVisible(bool isVisible) override;
  void setFireButtonVisible(bool isVisible) override;

 protected:
  std::string_view layout() const override;
  std::span<const Hint> hints() const override;
  void retire(UIView& hint) override { hint.removeFromParent(true); }
  void prepare() override;
  double boostMask(double share) const override { return share; }
  const char* countStyle() const override;
  const char* lockText(Joystick::Key key) const override;
};

}  // namespace karvo
