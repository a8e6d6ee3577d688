/*
 * Shows which key does what beside the clickable buttons, and lets the score key open and close
 * the board. The hints are one table of key and view, which is also used to show or hide what
 * belongs to the fire key. Labels are written once in prepare, where the scope's button and hints
 * are hidden while the scope is locked. The overrides for mine, scope and score button first let
 * the base class act and then adjust the hints.
 */
#include "screens/hud/KeyboardUIBase.h"

#include "engine/resource/LT.h"
#include "screens/hud/HUDBase.h"
#include "screens/hud/ScoreUIBase.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "world/battle/BattleLobby.h"

namespace karvo {

namespace {

// One row per caption: the view to fill, the key handed to LTString and the text size. Colour and
// alignment are the same for all and are set in prepare.
struct Label {
  const char* view;
  const char* text;
  const char* size;
};
constexpr Label labels[] = {
    {"move_text_or", "or", LTOption::T22},         {"fire_text_or", "or", LTOption::T20},
    {"move_text", "move", LTOption::T26},          {"fire_text", "fire", LTOption::T26},
    {"scope_text", "HUD_SCOPE", LTOption::T20},    {"mine_text", "HUD_MINE", LTOption::T20},
    {"speed_text", "HUD_SPEED_UP", LTOption::T20}, {"score_text", "HUD_SCORE", LTOption::T20},
};

}  // namespace

std::string_view KeyboardUIBase::layout() const { return XMLResourcesBase::KEYBOARD; }

std::span<const ControlUIBase::Hint> KeyboardUIBase::hints() const {
  using J = Joystick;
  static constexpr const char* driving[] = {"move_img_prompt_direction", "move_img_prompt_wsad", "move_text_or",
                                            "move_text"};
  // Built on the first call and kept for the whole run, because the returned span only points into
  // it and must not outlive the list.
  static const auto all = [] {
    std::vector<Hint> list{
        {J::FIRE_KEY, "fire_img_prompt_space"},
        {J::FIRE_KEY, "fire_img_prompt_enter"},
        {J::FIRE_KEY, "fire_text_or"},
        {J::FIRE_KEY, "fire_text"},
        {J::MINE_KEY, "mine", true},
        {J::MINE_KEY, "mine_img_prompt", true},
        {J::MINE_KEY, "mine_text", true},
        {J::N2O_KEY, "speed", true},
        {J::N2O_KEY, "speed_img_prompt"},
        {J::N2O_KEY, "speed_text"},
        {J::SCOPE_KEY, "exit", true},
        {J::SCOPE_KEY, "scope_img_prompt"},
        {J::SCOPE_KEY, "scope_text"},
        {J::SCORE_KEY, "score_img_prompt"},
        {J::SCORE_KEY, "score_text"},
    };
    // The skill keys share the driving hints, so using one of them counts as having learned to
    // drive. Four keys with four views add 16 entries to the 15 above.
    for (const auto key : {J::DIR_KEY, J::SKILL_1_KEY, J::SKILL_2_KEY, J::SKILL_3_KEY}) {
      for (const char* view : driving) list.push_back({key, view});
    }
    return list;
  }();
  return all;
}

void KeyboardUIBase::prepare() {
  for (const auto& label : labels) {
    at<UIText>(label.view)
        .setText(LT(LTString(label.text), label.size, {LTOption::COLOR_BlUE, LTOption::ALIGN_CENTER}));
  }
  // Nobody learns a key that does nothing yet.
  if (!BattleLobby::isScopeUnlock()) {
    for (const char* view : {"optical_sight", "optical_sight_Back", "scope_img_prompt", "scope_text"})
      show(view, false);
  }
}

const char* KeyboardUIBase::countStyle() const { return LTOption::T26; }

const char* KeyboardUIBase::lockText(Joystick::Key key) const {
  return key == Joystick::N2O_KEY ? "HUD_N2O_LOCK" : "HUD_SCOPE_LOCK";
}

void KeyboardUIBase::mineKeyEnable(bool isEnabled) {
  ControlUIBase::mineKeyEnable(isEnabled);
  for (const char* view : {"mine", "mine_img_prompt", "mine_text"}) show(view, true);
}

void KeyboardUIBase::scopeButton(bool isInScope) {
  ControlUIBase::scopeButton(isInScope);
  // The way out is explained only while the player looks through an unlocked scope.
  if (BattleLobby::isScopeUnlock()) show("exit", isInScope);
}

void KeyboardUIBase::scoreButton(bool isPressed) {
  // Only the press counts; the release would otherwise close the board that the press has just
  // opened.
  if (!isPressed) return;
  const auto* board = hud().scoreView();
  if (!board || !board->visible()) return hud().displayScoreDialog();
  // Who waits for the next life would not find the board again.
  if (!board->isGameOver() && !board->isdead()) hud().dismissScoreDialog();
}

// The key's hint goes with the button.
void KeyboardUIBase::setScoreButtonVisible(bool isVisible) {
  ControlUIBase::setScoreButtonVisible(isVisible);
  for (const char* view : {"score_img_prompt", "score_text"}) show(view, isVisible);
}

void KeyboardUIBase::setFireButtonVisible(bool isVisible) {
  // Going through the table catches both key pictures, the "or" between them and the caption, and
  // would catch fire hints added later.
  for (const auto& hint : hints()) {
    if (hint.key == Joystick::FIRE_KEY) show(hint.view, isVisible);
  }
}

}  // namespace karvo
