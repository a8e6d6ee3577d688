/*
 * Shows queued prizes one at a time in three fading fields taken from the HUD's layout.
 * setScoreImageNumber adds to the queue; updateScoreImageNumber, called with the seconds that
 * passed, writes the front entry, holds it for stepSeconds and then drops it.
 */
#include "screens/hud/FloatingNumbers.h"

#include "engine/resource/LT.h"
#include "ui/display/UITextFade.h"

namespace karvo {

namespace {

constexpr double stepSeconds = 0.3;

}  // namespace

FloatingNumbers::FloatingNumbers(const UIView& hud)
    : icon_(hud.at<UITextFade>("imagenumber_icon")),
      number_(hud.at<UITextFade>("imagenumber_number")),
      text_(hud.at<UITextFade>("imagenumber_text")),
      step_(stepSeconds) {
  text_.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
}

void FloatingNumbers::updateScoreImageNumber(double seconds) {
  if (queue_.empty()) return;
  // step_ is reset by assignment from stepSeconds and not by adding to it, so this exact
  // comparison holds and marks the first update of an entry.
  if (step_ == stepSeconds) showScoreImageNumber(queue_.front());
  step_ -= seconds;
  if (step_ > 0) return;
  step_ = stepSeconds;
  queue_.pop_front();
}

void FloatingNumbers::showScoreImageNumber(const ScoreImageInfo& info) {
  using O = LTOption;
  icon_.setText(LT(info.value, info.type, {O::NUMBER_ICON_ONLY, O::NUMBER_MODE_BIG, O::ALIGN_CENTER}));
  number_.setText(LT(info.value, info.type, {O::NUMBER_ICON_NONE, O::NUMBER_MODE_BIG, O::ALIGN_CENTER}));
  text_.setText(LT(LTString(info.text), O::T26, {O::COLOR_LIGHTKHAKI, O::ALIGN_CENTER}));
  // An entry without a time leaves showtime as the fields had it.
  if (info.showTime == NOT_SET) return;
  for (auto* field : {&icon_, &number_, &text_}) field->showtime = info.showTime;
}

void FloatingNumbers::show(bool isShown) {
  for (auto* field : {&icon_, &number_, &text_}) {
    field->setVisible(isShown);
    field->isDisable = !isShown;
  }
}

void FloatingNumbers::hide() {
  for (auto* field : {&icon_, &number_, &text_}) field->setVisible(false);
}

}  // namespace karvo
