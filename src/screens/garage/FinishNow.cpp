/*
 * Writes a countdown into the views of a button: the time, the filling bar and the price in
 * diamonds. show() compares with the time and price it wrote last and touches those texts when
 * they differ, while forget() drops both so that the next call writes again. writeTime() decides
 * whether the speed icon is visible, and update() starts or stops the blinking to match.
 */
#include "screens/garage/FinishNow.h"

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/garage/PlayerGoods.h"
#include "screens/frame/Fitting.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"

namespace karvo {

FinishNow::FinishNow(UIView& group, UIText& price, UIImage& bar, const Sizes& sizes)
    : group_(group),
      caption_(group.at<UIText>("upgrade_text")),
      vipTime_(group.at<UIText>("speed_upgrade_text")),
      icon_(group.at<UIImage>("speed_icon")),
      price_(price),
      bar_(bar),
      sizes_(sizes),
      shownPrice_(NOT_SET) {}

// Takes the tween off the window's juggler, since it works on icon_, which need not outlive this
// object.
FinishNow::~FinishNow() { blink(false); }

void FinishNow::show(int64_t millisecondsLeft, double done, uint32_t diamonds) {
  const std::string time = GameTexts::getShowTimeString(static_cast<double>(millisecondsLeft));
  if (time != shownTime_) writeTime(shownTime_ = time);
  bar_.setWidthPercent(done);
  if (diamonds == 0 || diamonds == shownPrice_) return;
  shownPrice_ = diamonds;
  price_.setOutline({});
  price_.setText(LT(diamonds, LTOption::NUMBER_DIAMOND, {LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK}));
  price_.setVisible(true);
}

void FinishNow::writeTime(const std::string& time) {
  const bool isFaster = PlayerGoods::hasVip();
  const std::string caption = LTString("UPGRADE_FINISH_NOW");
  caption_.setVisible(true);
  vipTime_.setVisible(isFaster);
  icon_.setVisible(isFaster);
  if (!isFaster) {
    const auto line = [&](const char* words, const char* number) {
      return joined({LT(caption + " ", words, LTOption::COLOR_LIGHTKHAKI),
                     LT(time, number, {LTOption::COLOR_WHITE, LTOption::FONT_EN})});
    };
    constexpr double margin = 8;
    // Three candidates for the width less 8 at each side: the styles of sizes_ first, T16 with T22
    // last.
    return writeFitting(
        caption_, caption_.composeWidth() - 2 * margin,
        {line(sizes_.caption, sizes_.time), line(LTOption::T20, LTOption::T26), line(LTOption::T16, LTOption::T22)});
  }
  // The empty second line is where the time stands.
  caption_.setText(joined({LT(caption + "\n", LTOption::T16, LTOption::COLOR_LIGHTKHAKI), LT(" ", sizes_.vipTime)}));
  vipTime_.setText(LT(time, sizes_.vipTime, {LTOption::COLOR_WHITE, LTOption::FONT_EN, LTOption::ALIGN_LEFT}));
  constexpr double gap = 6;
  centreTogether(group_.width() / 2, gap, {&icon_, &vipTime_});
}

void FinishNow::forget() {
  shownTime_.clear();
  shownPrice_ = NOT_SET;
}

void FinishNow::hideSpeed() {
  vipTime_.setVisible(false);
  icon_.setVisible(false);
}

void FinishNow::update() { blink(icon_.visible()); }

void FinishNow::blink(bool isBlinking) {
  // Nothing to do if the tween already is as wanted, so update() can call this each frame without
  // stacking tweens.
  if (isBlinking == (blinking_ != nullptr)) return;
  auto* window = UIWindow::instance();
  if (!isBlinking) {
    if (window) window->juggler().remove(blinking_.get());
    blinking_ = nullptr;
    return;
  }
  // A removed tween can leave the icon half faded, so a new one begins from full alpha.
  icon_.setAlpha(1);
  blinking_ = window->juggler().tween(&icon_, 0.7, {{TweenField::alpha, 0.1}});
  blinking_->reverse = true;
  blinking_->repeatCount = 0;
}

}  // namespace karvo
