/*
 * Draws the loading of the own gun from two sources. playCoolDown runs the scope's bar as an
 * animation in milliseconds, with a timer for the seconds, while setCooling places the bar on top
 * and stores right_, which updateCoolingText reads to show or hide the word below the sight.
 * showFullCooldown fills both bars and shows the whole magazine. setTankAmmoNumber has to come
 * before setCurrentAmmoCount, which changes nothing while the magazine size is 0.
 */
#include "screens/hud/GunGauge.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "engine/scene/Animation.h"
#include "system/Timers.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr double dotSeconds = 0.5;
constexpr double belowSight = 42.5;
constexpr double lonelyShell = 15;  // where the only shell of a magazine lies

}  // namespace

GunGauge::GunGauge(const UIView& hud)
    : hud_(hud),
      top_(hud.at<UIImage>("top/top_bg/fire_cool")),
      seconds_(hud.at<UIText>("scope/cool_text")),
      rise_(
          std::make_shared<ScalarTimeline>("verticalPercent", std::vector<double>{0, 1000}, std::vector<double>{0, 1})),
      filling_(std::make_shared<AnimationController>(std::vector<std::shared_ptr<Timeline>>{rise_})) {
  hud.at<UIImage>("scope/cool").sprite2D()->addController(filling_);
  seconds_.setFormat(LTOption::FONT_EN_CFF, LTSize(LTOption::T26), LTColor(LTOption::COLOR_WHITE), "center");
  seconds_.setOutline(GlowFilter{0x14181A, 1, 2, 2, 16});
  seconds_.setPattern("0123456789.S");
  seconds_.setVisible(false);
  // The longest text, with three dots, is written first, so that the width fixed below has room
  // for it.
  writeCooling(3);
  auto& cooling = hud.at<UIText>("cooling/cooling_text");
  cooling.setComposeWidthWithAdapt(cooling.width());  // the dots that come and go don't move it
}

void GunGauge::setTankAmmoNumber(uint32_t magazineSize) {
  magazineSize_ = std::min(magazineSize, 2u);
  if (magazineSize_ == 1) {
    for (const char* mark : {"scope/scope_bullet_bg_", "scope/scope_bullet_"}) {
      hud_.at(fmt::format("{}2", mark)).setVisible(false);
      hud_.at(fmt::format("{}1", mark)).setAlignPointX(hud_.getAdaptX(lonelyShell));
    }
  }
  setCurrentAmmoCount(magazineSize_);
}

void GunGauge::setCurrentAmmoCount(uint32_t count) {
  for (uint32_t i = 1; i <= magazineSize_; ++i) hud_.at(fmt::format("scope/scope_bullet_{}", i)).setVisible(i <= count);
}

void GunGauge::playCoolDown(double owedSeconds, double fullSeconds) {
  if (!(fullSeconds > 0)) return showFullCooldown();
  // With 3 of 10 seconds owed, full is 10000 and loaded 7000, so the bar starts at 70 percent and
  // runs through the last 3 seconds. The clamp turns a debt above the full time into an empty bar.
  const double full = fullSeconds * 1000, loaded = std::clamp(full - owedSeconds * 1000, 0.0, full);
  filling_->stop();
  rise_->times.back() = full;
  filling_->setTotalTime(full);
  filling_->setPlaybackWindow(loaded, full).seek(loaded).play();

  if (owedSeconds <= 0) return;
  tenths_ = static_cast<int>(owedSeconds) * 10;
  showSeconds();
  countdown_ = Timers::instance()->every(100, [this] {
    if (--tenths_ > 0) return showSeconds();
    seconds_.setVisible(false);
    countdown_.reset();
  });
}

void GunGauge::showSeconds() {
  seconds_.setText(fmt::format("{:g}S", tenths_ / 10.0));
  seconds_.setVisible(true);
}

void GunGauge::setCooling(double top, double right) {
  top_.sprite2D()->setHorizontalPercent(top);
  right_ = right;
}

void GunGauge::showFullCooldown() {
  setCooling(1, 1);
  filling_->stop();
  hud_.at<UIImage>("scope/cool").sprite2D()->setVerticalPercent(1);
  setCurrentAmmoCount(magazineSize_);
}

void GunGauge::writeCooling(int dots) {
  hud_.at<UIText>("cooling/cooling_text")
      .setText(LT(LTString("HUD_COOLING") + std::string(static_cast<size_t>(dots), '.'), LTOption::T26,
                  {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
}

void GunGauge::updateCoolingText(double seconds, const UIView& cursor) {
  auto& cooling = hud_.at("cooling");
  if (right_ >= 1) {
    if (!cooling.visible()) return;
    cooling.setVisible(false);
    sinceDot_ = 0;
    dots_ = 1;
    return;
  }
  cooling.setY(cursor.centerY() + hud_.getAdaptY(belowSight));
  if (sinceDot_ <= dotSeconds) {
    sinceDot_ += seconds;
    return;
  }
  sinceDot_ = 0;
  cooling.setVisible(true);
  writeCooling(dots_);
  // The word appears after the first interval with one dot, then goes through two and three and
  // back to one.
  dots_ = dots_ % 3 + 1;
}

}  // namespace karvo
