/*
 * Runs the touch controls and teaches them through hints and two looping animations. Each frame
 * update reads the stick: moving it sets the idle clock back and ends the move lesson, while use
 * does the same for the other keys and for the fire lesson. After 15 idle seconds the hints return
 * for buttons that are visible and unlocked. The animations restart themselves from tween
 * callbacks and stop once their view is hidden, so the hide methods must both hide the view and
 * remove its tweens.
 */
#include "screens/hud/JoystickUIBase.h"

#include <cmath>

#include "base/NotifyCenter.h"
#include "engine/resource/LT.h"
#include "engine/sound/SoundController.h"
#include "screens/hud/HUDBase.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/widgets/UIJoystick.h"
#include "world/battle/BattleLobby.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

namespace {

constexpr double idleSeconds = 15;
constexpr double pulseSeconds = 0.7, leastLight = 0.1;
constexpr double arrowSeconds = 1.4, arrowFrom = 60, arrowTo = 90;  // above the stick

constexpr char moveLight[] = "joystick/hl", moveArrow[] = "joystick/move_icon", fireLight[] = "fire_button/hl";

}  // namespace

std::string_view JoystickUIBase::layout() const { return XMLResourcesBase::JOYSTICK; }

std::span<const ControlUIBase::Hint> JoystickUIBase::hints() const {
  using J = Joystick;
  static constexpr Hint all[] = {
      {J::DIR_KEY, "move"},     {J::FIRE_KEY, "fire"},    {J::MINE_KEY, "mine"},  {J::N2O_KEY, "speed"},
      {J::SCOPE_KEY, "exit"},   {J::SCOPE_KEY, "scope"},  {J::SCORE_KEY, "move"}, {J::SKILL_1_KEY, "move"},
      {J::SKILL_2_KEY, "move"}, {J::SKILL_3_KEY, "move"},
  };
  return all;
}

void JoystickUIBase::prepare() {
  // Thumbs reach farther in on a small glass.
  const auto size = UIWindow::instance()->getScreenSize();
  // The bonus button moves twice as far as the n2o button. On a small screen their x values grow
  // by 15 and 30, on a big one they shrink by 15 and 30, and otherwise they stay.
  const double nearer = size == UIWindow::BIG_SCREEN ? 15 : size == UIWindow::SMALL_SCREEN ? -15 : 0;
  at("n2o_button").setAlignPointX(at("n2o_button").alignPointX() - nearer);
  at("bonus_button").setAlignPointX(at("bonus_button").alignPointX() - 2 * nearer);
  for (const char* view : {"exit", "mine"}) show(view, false);
  if (!BattleLobby::isScopeUnlock()) {
    for (const char* view : {"optical_sight_Back", "scope"}) show(view, false);
  }
}

const char* JoystickUIBase::countStyle() const { return LTOption::T22; }

const char* JoystickUIBase::lockText(Joystick::Key key) const {
  return key == Joystick::N2O_KEY ? "HUD_N2O_EXP_LEVEL_LOCK" : "HUD_SCOPE_EXP_LEVEL_LOCK";
}

// The cast cuts fractions, so a deflection of 0.9 reads as 0 and update takes the stick to be at
// rest.
int JoystickUIBase::joystickX() const { return static_cast<int>(at<UIJoystick>("joystick").joystickX()); }
int JoystickUIBase::joystickY() const { return static_cast<int>(at<UIJoystick>("joystick").joystickY()); }

void JoystickUIBase::use(Joystick::Key key) {
  ControlUIBase::use(key);
  mainIdleTime_ = 0;
  // Only firing goes further: it ends the fire lesson and, in a tutorial, reports the shot.
  if (key != Joystick::FIRE_KEY) return;
  show("fire", false);
  hideFireAnimation();
  const auto* world = hud().world();
  auto* events = NotifyCenter::instance();
  if (events && world && world->tutorial()) events->fireEvent();
}

void JoystickUIBase::update(double seconds) {
  ControlUIBase::update(seconds);
  if (joystickX() != 0 || joystickY() != 0) {
    mainIdleTime_ = 0;
    show("move", false);
    // hideMoveAnimation clears this flag, so the tutorial hears of the movement once per lesson
    // and not in each frame the stick is held.
    if (isMoveShown_) {
      hideMoveAnimation();
      const auto* world = hud().world();
      auto* events = NotifyCenter::instance();
      if (events && world && world->tutorial()) events->joyStickMoveEvent();
    }
  }
  mainIdleTime_ += seconds;
  // The clock is not set back here, so the hints are shown again in each frame until a control is
  // used.
  if (mainIdleTime_ > idleSeconds) showIdleHints();
}

void JoystickUIBase::showIdleHints() const {
  const auto teach = [this](const char* hint, const char* button, bool isUnlocked) {
    // A hint without its visible button would point at nothing. This also decides between "scope"
    // and "exit", which depend on different buttons.
    if (isUnlocked && at(button).visible()) show(hint, true);
  };
  teach("fire", "fire_button", true);
  teach("move", "joystick", true);
  teach("mine", "bonus_button", true);
  teach("scope", "optical_sight", BattleLobby::isScopeUnlock());
  teach("exit", "optical_sight_Back", BattleLobby::isScopeUnlock());
  teach("speed", "n2o_button", BattleLobby::isN2oUnlock());
}

void JoystickUIBase::mineKeyEnable(bool isEnabled) {
  ControlUIBase::mineKeyEnable(isEnabled);
  // The flag is tested second, so a call that disables the key does not use up the one showing.
  if (isEnabled && std::exchange(firstTimeMine_, false)) show("mine", true);
}

void JoystickUIBase::scopeButton(bool isInScope) {
  ControlUIBase::scopeButton(isInScope);
  if (!BattleLobby::isScopeUnlock()) return;
  // Both hints stand in one place.
  show(isInScope ? "scope" : "exit", false);
  if (isInScope && std::exchange(firstTimeExit_, false)) show("exit", true);
}

void JoystickUIBase::scoreButton(bool isPressed) {
  if (isPressed) hud().displayScoreDialog();
}

// -- the first steps ---------------------------------------------------------------------------------------------

void JoystickUIBase::setFireButtonVisible(bool isVisible) {
  for (const char* view : {"fire_button", "fire"}) show(view, isVisible);
}

// Swells and fades until it is hidden.
void JoystickUIBase::pulse(UIView& light, bool isRising) {
  // This ends the loop: each finished tween calls pulse again with the direction turned round, and
  // a hidden light starts no new one. One way takes 0.7 seconds, so the sound, played when a fade
  // begins, comes every 1.4 seconds.
  if (!light.visible()) return;
  auto* sounds = SoundController::instance();
  if (sounds && !isRising) sounds->play(SoundController::GET_ITEM_DEF, 0.3);
  UIWindow::instance()
      ->juggler()
      .tween(&light, pulseSeconds, {{TweenField::alpha, isRising ? 1 : leastLight}})
      ->onComplete = [this, &light, isRising] { pulse(light, !isRising); };
}

void JoystickUIBase::raiseArrow() {
  auto& arrow = at(moveArrow);
  if (!arrow.visible()) return;
  const double edge = at("joystick").height();
  arrow.setAlignPointY(edge + getAdaptY(arrowFrom));
  arrow.setAlpha(1);
  auto& juggler = UIWindow::instance()->juggler();
  juggler.tween(&arrow, arrowSeconds, {{TweenField::alpha, 0}})->setTransition("easeIn");
  // Both tweens last 1.4 seconds, but only this one restarts the round, or the rounds would
  // double. The arrow climbs from 60 to 90 above the stick, in adapted units, while it fades.
  juggler.tween(&arrow, arrowSeconds, {{TweenField::alignPointY, edge + getAdaptY(arrowTo)}})->onComplete = [this] {
    raiseArrow();
  };
}

void JoystickUIBase::showMoveAnimation() {
  isMoveShown_ = true;
  // Must come before raiseArrow and pulse, which return at once for a hidden view.
  for (const char* view : {moveLight, moveArrow}) show(view, true);
  raiseArrow();
  pulse(at(moveLight), false);
}

void JoystickUIBase::hideMoveAnimation() {
  isMoveShown_ = false;
  for (const char* view : {moveLight, moveArrow}) {
    show(view, false);
    UIWindow::instance()->juggler().removeTweens(&at(view));
  }
}

void JoystickUIBase::showFireHighLightAnimation() {
  isFireShown_ = true;
  at(fireLight).setVisible(true);
  // Starts dim and rises, so the first sound comes after 0.7 seconds. The move light starts with a
  // fade and sounds at once.
  at(fireLight).setAlpha(leastLight);
  pulse(at(fireLight), true);
}

void JoystickUIBase::hideFireAnimation() {
  // A call without a running fire lesson does nothing, so use may call this on each shot.
  if (!std::exchange(isFireShown_, false)) return;
  at(fireLight).setVisible(false);
  UIWindow::instance()->juggler().removeTweens(&at(fireLight));
}

}  // namespace karvo
