/*
 * Gathers what the local player wants in one tick as a stick position and a set of pressed keys.
 * The controller fills them from the keyboard or from the overlay's stick, and in scope mode the
 * camera's yaw is then turned into a stick value too. setController() has to come before update()
 * and overlay(), as both go through controller_. A key stays pressed until release() takes it back
 * or clear() empties everything.
 */
#include "world/battle/Joystick.h"

#include <algorithm>

#include "base/NotifyCenter.h"
#include "media/Input.h"
#include "ui/input/InputController.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"

namespace karvo {

Joystick::Joystick(Player& player) : player_(player) {}
Joystick::~Joystick() = default;

void Joystick::setController(std::unique_ptr<AbstractJoystickController> controller) {
  controller_ = std::move(controller);
}

ControlOverlay& Joystick::overlay() const { return controller_->overlay(); }

// The controller has to run first, so that aimThroughScope() can weigh its turn against this
// tick's stick and the score button shows this tick's key. Clearing wasCast_ last lets each skill
// be cast again.
void Joystick::update(double dt) {
  controller_->update(dt);
  aimThroughScope();
  overlay().scoreButton(isPressed(SCORE_KEY));
  wasCast_.fill(false);
}

// A drag over the battle turns the turret, tick by tick, for as much as it can.
void Joystick::aimThroughScope() {
  auto& camera = player_.cameraController();
  if (!player_.scopeMode()) return camera.clearYaw();
  const auto wanted = player_.turretObject().getControlValueFrom(camera.yaw());
  if (!wanted) return;
  const double turn = wanted->control * STICK_MAX_VALUE;
  const bool isSameWay = turn * x_ > 0;
  // Turns in opposite directions add up, while of two in the same direction the larger counts.
  // With x_ at 30 a turn of 45 gives 45, not 75; with x_ at -30 it gives 15.
  setX(!isSameWay ? x_ + turn : std::abs(turn) > std::abs(x_) ? turn : x_);
  // What the stick passes on to the turret leaves the camera's yaw, or the next tick would ask for
  // the same angle again.
  camera.destYaw -= wanted->ang;
  camera.setYaw(camera.yaw() - wanted->ang);
}

void Joystick::setX(double x) {
  x_ = TurnAccumulator::wrap(x, TOUCH_MAX_VALUE);
  if (x_ != 0 && !std::exchange(hasSteered_, true)) overlay().prompt(DIR_KEY);
}

void Joystick::setY(double y) {
  y_ = TurnAccumulator::wrap(y, STICK_MAX_VALUE);
  if (y_ != 0 && !std::exchange(hasSteered_, true)) overlay().prompt(DIR_KEY);
}

// turn_ is left alone, so a held direction goes on building up from tick to tick until
// clearAccState().
void Joystick::clear() {
  x_ = y_ = 0;
  pressed_.fill(false);
}

bool Joystick::haveInput() const { return x_ != 0 || y_ != 0 || std::ranges::count(pressed_, true) > 0; }

void Joystick::press(Key key) {
  if (key != FIRE_KEY || !std::exchange(hasFired_, true)) overlay().prompt(key);
  // A skill's second press before update() ends is dropped, for instance when 2 and its numpad
  // twin go down together. SKILL_2_KEY - SKILL_1_KEY + 1 gives skill number 2.
  if (key < SKILL_1_KEY) {
    pressed_[key] = true;
  } else if (!std::exchange(wasCast_[key], true)) {
    pressed_[key] = true;
    skill(key - SKILL_1_KEY + 1, false);
  }
}

void Joystick::enable(bool isEnabled) { controller_->enable(isEnabled); }

AbstractJoystickController::AbstractJoystickController(Joystick& joystick, std::shared_ptr<ControlOverlay> overlay)
    : joystick_(joystick), overlay_(overlay ? std::move(overlay) : std::make_shared<ControlOverlay>()) {}

void TouchController::update(double dt) {
  joystick_.accX(overlay().joystickX(), dt);
  joystick_.setY(overlay().joystickY());
}

namespace {

struct Button {
  Joystick::Key key;
  int codes[2];
};
constexpr int forward[] = {Key::Up, 'W'};
constexpr int backward[] = {Key::Down, 'S'};
constexpr int left[] = {Key::Left, 'A'};
constexpr int right[] = {Key::Right, 'D'};
constexpr Button buttons[] = {{Joystick::FIRE_KEY, {Key::Space, Key::Enter}},
                              {Joystick::MINE_KEY, {'E'}},
                              {Joystick::N2O_KEY, {'R'}},
                              {Joystick::SCOPE_KEY, {'Q'}},
                              {Joystick::SCORE_KEY, {'T'}},
                              {Joystick::SKILL_1_KEY, {'1', Key::Numpad0 + 1}},
                              {Joystick::SKILL_2_KEY, {'2', Key::Numpad0 + 2}},
                              {Joystick::SKILL_3_KEY, {'3', Key::Numpad0 + 3}}};

}  // namespace

void KeyboardPlayerController::update(double dt) {
  const auto* input = InputController::instance();
  if (!input) return;
  const auto held = [input](const auto& codes) {
    return std::ranges::count_if(codes, [input](int code) { return input->isKeyHaveDown(code); });
  };
  // Nothing here puts y back to 0, which is left to Joystick::clear(). With both directions held
  // backward wins, as it is set last.
  if (held(forward)) joystick_.setY(Joystick::STICK_MAX_VALUE);
  if (held(backward)) joystick_.setY(-Joystick::STICK_MAX_VALUE);
  // Both keys of one direction turn twice as fast.
  const auto toLeft = held(left), toRight = held(right);
  for (auto i = toLeft; i > 0; --i) joystick_.accX(Joystick::STICK_MAX_VALUE, dt);
  for (auto i = toRight; i > 0; --i) joystick_.accX(-Joystick::STICK_MAX_VALUE, dt);
  if (toLeft + toRight == 0) joystick_.accX(0, dt);

  for (const auto& button : buttons) {
    for (const int code : button.codes) {
      // Or tapped: down and up again between two ticks.
      const bool isTapped = input->isKeyReleased(code) && input->isKeyHaveDown(code);
      if (!input->isKeyPressed(code) && !isTapped) continue;
      // SCORE_KEY gives 0 and N2O_KEY -2, so the overlay is asked about readiness for skills 1 to
      // 3 alone.
      const int skill = button.key - Joystick::SKILL_1_KEY + 1;
      if (skill > 0 && !overlay().isSkillReady(skill)) continue;
      joystick_.press(button.key);
      auto* events = NotifyCenter::instance();
      if (button.key == Joystick::FIRE_KEY && events && joystick_.player().world().tutorial()) events->fireEvent();
    }
  }
}

}  // namespace karvo
