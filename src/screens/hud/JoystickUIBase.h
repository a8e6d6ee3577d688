#pragma once

#include <memory>

#include "screens/hud/ControlUIBase.h"

namespace karvo {

class Tween;

// The controls for two thumbs. Who does not use them for a while is told again what they do.
class JoystickUIBase : public ControlUIBase {
 public:
  using ControlUIBase::ControlUIBase;

  void update(double seconds) override;
  int joystickX() const override;
  int joystickY() const override;
  void enable(bool isEnabled) override { setVisible(isEnabled); }
  void mineKeyEnable(bool isEnabled) override;
  void scopeButton(bool isInScope) override;
  void scoreButton(bool isPressed) override;

  void setFireButtonVisible(bool isVisible) override;
  void showMoveAnimation() override;
  void hideMoveAnimation() override;
  void showFireHighLightAnimation() override;
  void hideFireAnimation() override;

 protected:
  std::string_view layout() const override;
  std::span<const Hint> hints() const override;
  void retire(UIView& hint) override { hint.setVisible(false); }
  void prepare() override;
  void use(Joystick::Key key) override;
  double boostMask(double share) const override { return 1 - share; }
  const char* countStyle() const override;
  const char* lockText(Joystick::Key key) const override;

 private:
  void showIdleHints() const;
  void pulse(UIView& light, bool isRising);
  void raiseArrow();

  double mainIdleTime_ = 0;  // seconds since a control was used
  bool firstTimeMine_ = true, firstTimeExit_ = true;
  bool isMoveShown_ = false, isFireShown_ = false;  // the animations of the first steps
};

}  // namespace karvo
