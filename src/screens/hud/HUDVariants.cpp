/*
 * Adapts the common battle HUD to the death match and to the find-and-keep battles. Each variant
 * adds a template to the base layout, then listens to one more signal after the base class has set
 * up its own. The death match reads both teams' kills afresh at each signal and shows them as
 * numbers and bars against a target. Find and keep shows a total from its signal beside a running
 * amount of its own, and can mask the remaining time.
 */
#include "screens/hud/HUDVariants.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/battles/Battles.h"
#include "ui/Layout.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

namespace {

// The template is taken from the same layout to which it is then added, so the base layout must
// contain one of that name.
Xml withTemplate(const Xml& layout, std::string_view name) { return addTemplate(getTemplate(layout, name), layout); }

}  // namespace

// -- death match ----------------------------------------------------------------------------------------------

Xml HUDBaseDM::layout() const { return withTemplate(HUDBase::layout(), "death_match"); }

void HUDBaseDM::init() {
  HUDBase::init();
  for (const char* value : {"green_value", "total_value", "red_value"}) {
    at<UIText>(fmt::format("death_match_group/{}", value)).setOutline(GlowFilter{0x14181A, 1, 2, 2, 8});
  }
  at<UIText>("death_match_group/total_value")
      .setText(LT(std::to_string(world()->deathmatchtarget), LTOption::T30, LTOption::COLOR_LIGHTKHAKI));
  // Both sides start at zero, as numbers and bars otherwise change only with the first signal.
  showTeam("green", 0);
  showTeam("red", 0);
}

void HUDBaseDM::initEventListener() {
  HUDBase::initEventListener();
  if (auto* events = NotifyCenter::instance()) hear(events->refreshDMIndoEvent, [this] { showKills(); });
}

void HUDBaseDM::showKills() {
  const auto& totals = Battles::instance();
  // Green is the side of blueFlagTeam, whichever number that has. With 7 kills for team 1 and 4
  // for team 2, green shows 7 if it is TEAM_1, otherwise 4.
  const bool isFirst = world()->blueFlagTeam == TEAM_TYPE::TEAM_1;
  showTeam("green", isFirst ? totals.team1KillCount : totals.team2KillCount);
  showTeam("red", isFirst ? totals.team2KillCount : totals.team1KillCount);
}

void HUDBaseDM::showTeam(const char* color, uint32_t kills) {
  const auto name = fmt::format("{}_value", color);
  // When this returns false, number and bar both keep their last state.
  if (!callbackPerSecond(name, kills)) return;
  const bool isOwn = name == "green_value";
  at<UIText>("death_match_group/" + name)
      .setText(LT(std::to_string(kills), LTOption::T28, isOwn ? LTOption::COLOR_WHITE : "#a6a296"));
  // A double, so that the division below keeps its fraction: 15 of 50 fills 0.3 of the bar, and 60
  // of 50 is held at 1. A target of 0 leaves the bar empty instead of dividing by it.
  const double target = world()->deathmatchtarget;
  at<UIImage>(fmt::format("death_match_group/progress_{}", color))
      .sprite2D()
      ->setHorizontalPercent(target > 0 ? std::min(1.0, kills / target) : 0);
}

// -- find and keep ---------------------------------------------------------------------------------------------

bool HUDBaseFAK::isForDiamonds() const { return world()->battleType() == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE; }

Xml HUDBaseFAK::layout() const {
  return withTemplate(HUDBase::layout(), isForDiamonds() ? "findandkeepdiamond" : "findandkeepfund");
}

void HUDBaseFAK::initEventListener() {
  HUDBase::initEventListener();
  if (auto* events = NotifyCenter::instance()) {
    hear(events->fakTotalCntEvent, [this](int total) { handleFAKTotalCnt(total); });
  }
}

void HUDBaseFAK::write(const char* view, int64_t value, std::initializer_list<std::string_view> options) {
  at<UIText>(fmt::format("findandkeepgroup/{}", view))
      .setText(LT(value, isForDiamonds() ? LTOption::NUMBER_DIAMOND : LTOption::NUMBER_FUND, options));
}

void HUDBaseFAK::handleFAKTotalCnt(int total) {
  // A delta of 0 only writes the carried amount again, so both numbers are filled in before the
  // group becomes visible.
  updateFindAndKeepText(0);
  at("findandkeepgroup").setVisible(true);
  write("findandkeep_totle_text", total, {LTOption::NUMBER_ICON_NONE, LTOption::ALIGN_LEFT});
}

void HUDBaseFAK::updateFindAndKeepText(int32_t delta) {
  // Never below zero: 5 with a delta of -8 gives 0, and a later 3 counts up from there.
  carried_ = std::max<int64_t>(0, carried_ + delta);
  write("findandkeep_text", carried_, {LTOption::ALIGN_RIGHT, LTOption::NUMBER_ICON_NORMAL});
}

void HUDBaseFAK::updateTimeText() {
  // With a setting of 60, 60 seconds still show and 59 become question marks, until the countdown
  // has been played; from then on the time is readable again.
  const bool isHidden = !isCountdownPlayed() && secondsLeft() < GameSettings::number("find_and_keep_timer_hide_number");
  isHidden ? writeTime("??") : HUDBase::updateTimeText();
}

}  // namespace karvo
