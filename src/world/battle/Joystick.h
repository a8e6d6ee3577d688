#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "rules/TurnAccumulator.h"

namespace karvo {

class Player;

// The controls that lie over a battle. This one shows none. Its buttons press the joystick's keys.
class ControlOverlay {
 public:
  virtual ~ControlOverlay() = default;
  virtual void dispose() {}  // takes itself off the screen

  // The stick from -30 to 30, 0 while nobody holds it; positive when pushed left, and up.
  virtual int joystickX() const { return 0; }
  virtual int joystickY() const { return 0; }
  // Skills 1 to 3: the button is there and has cooled down. Without an overlay the server decides.
  virtual bool isSkillReady(int /*number*/) const { return true; }

  virtual void enable(bool /*isEnabled*/) {}  // of the touch controls: whether they are shown
  virtual void prompt(int /*key*/) {}         // one of Joystick::Key was used: its hint may go
  virtual void mineKeyEnable(bool /*isEnabled*/) {}
  virtual void mineCnt(int /*count*/) {}
  virtual void N2OKeyEnable(bool /*isEnabled*/) {}
  virtual void N2OCnt(int /*count*/) {}
  virtual void N2OLastSec(double /*seconds*/) {}  // of a running boost; 0 ends it
  virtual void scopeButton(bool /*isInScope*/) {}
  virtual void scoreButton(bool /*isPressed*/) {}          // every tick
  virtual void skill(int /*number*/, bool /*isReady*/) {}  // false: it cools down from now on

  // What the first steps ask for.
  virtual void setScoreButtonVisible(bool /*isVisible*/) {}
  virtual void setScopeButtonVisible(bool /*isVisible*/) {}
  virtual void setFireButtonVisible(bool /*isVisible*/) {}
  virtual void showMoveAnimation() {}
  virtual void hideMoveAnimation() {}
  virtual void showFireHighLightAnimation() {}
  virtual void hideFireAnimation() {}
};

class AbstractJoystickController;

// What the local player wants in this tick. The world updates it before the tick and clears it afterwards.
class Joystick {
 public:
  static constexpr int STICK_MAX_VALUE = 30;
  static constexpr int TOUCH_MAX_VALUE = 2000;  // of x, which only the scope reaches
  static constexpr int ZERO_VALUE = 0;
  enum Key {
    DIR_KEY = 1,  // only a hint's name, as the stick has x and y
    FIRE_KEY,
    MINE_KEY,
    N2O_KEY,
    SCOPE_KEY,
    SCORE_KEY,
    SKILL_1_KEY,
    SKILL_2_KEY,
    SKILL_3_KEY,
    KEY_COUNT
  };

  explicit Joystick(Player& player);
  ~Joystick();

  Player& player() const { return player_; }
  void setController(std::unique_ptr<AbstractJoystickController> controller);
  ControlOverlay& overlay() const;  // one that shows nothing where there is no other

  void update(double dt);
  void clear();
  // Ends the turn that a held direction has built up.
  void clearAccState() { turn_.clear(); }
  bool haveInput() const;

  int x() const { return x_; }  // turns the turret, positive to the left
  int y() const { return y_; }  // drives, positive forward
  void setX(double x);
  void setY(double y);
  void accX(double acceleration, double dt) { setX(turn_.accX(acceleration, dt)); }

  bool isPressed(Key key) const { return pressed_[key]; }
  // A skill counts once between two updates, and its button cools down.
  void press(Key key);
  void release(Key key) { pressed_[key] = false; }

  void enable(bool isEnabled);  // false while a board lies over the battle or the tank is a wreck
  void skill(int number, bool isReady) const { overlay().skill(number, isReady); }

 private:
  void aimThroughScope();
  void prompt(Key key);

  Player& player_;
  std::unique_ptr<AbstractJoystickController> controller_;
  TurnAccumulator turn_;
  int x_ = 0;
  int y_ = 0;
  std::array<bool, KEY_COUNT> pressed_{};
  std::array<bool, KEY_COUNT> wasCast_{};  // since the last update
  bool hasSteered_ = false;                // in this battle
  bool hasFired_ = false;
};

// Fills a joystick, from the keyboard or from an overlay, and owns the overlay.
class AbstractJoystickController {
 public:
  AbstractJoystickController(Joystick& joystick, std::shared_ptr<ControlOverlay> overlay);
  virtual ~AbstractJoystickController() { overlay_->dispose(); }
  virtual void update(double dt) = 0;
  virtual void enable(bool /*isEnabled*/) {}
  ControlOverlay& overlay() const { return *overlay_; }

 protected:
  Joystick& joystick_;

 private:
  std::shared_ptr<ControlOverlay> overlay_;
};

class TouchController : public AbstractJoystickController {
 public:
  using AbstractJoystickController::AbstractJoystickController;
  void update(double dt) override;
  void enable(bool isEnabled) override { overlay().enable(isEnabled); }
};

class KeyboardPlayerController : public AbstractJoystickController {
 public:
  using AbstractJoystickController::AbstractJoystickController;
  void update(double dt) override;
};

}  // namespace karvo
