/*
 * Shows a banner whose two halves slide apart, reveal a text, and slide back. startLoading fills
 * in the text first, because its width decides how far open moves the halves. The end of that
 * slide shows the text and, except for a mission, starts the countdown that update runs. At its
 * end close hides the text and slides the halves back, and then setRemove disposes of the banner
 * and calls back. A mission stays until setRemove is called from outside.
 */
#include "screens/hud/BattleTipsUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/Reports.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "engine/sound/SoundController.h"
#include "lobby/GameTables.h"
#include "lobby/battles/BattleMaps.h"
#include "net/packet/Clan.h"
#include "screens/hud/HUDBase.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

namespace {

constexpr double slideSeconds = 0.25, holdSeconds = 3;
constexpr double edge = 50;         // of a half that is always seen, and beside the text
constexpr double mostText = 620;    // between the chevrons
constexpr double tutorialTop = 20;  // where no top bar is
constexpr double flagGap = 15;

// Without the marker the text comes back unchanged.
std::string replaceFirst(std::string text, std::string_view what, const std::string& with) {
  const size_t at = text.find(what);
  return at == text.npos ? text : text.replace(at, what.size(), with);
}

}  // namespace

BattleTipsUIBase::BattleTipsUIBase(HUDBase& hud, uint32_t mode, BattleTipsInfo tips, std::function<void()> callback)
    : hud_(hud), mode_(mode), tipsInfo_(std::move(tips)), callback_(std::move(callback)) {}

void BattleTipsUIBase::startLoading() {
  setParent(&hud_);  // which lends it the pictures
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::BATTLE_TIPS));
  addToParent(&hud_);
  const auto* world = hud_.world();
  if (world && world->tutorial()) setAlignPointY(getAdaptY(tutorialTop));
  const double textWidth = mode_ == FIGHT_INFO_MODE ? setFightInfo() : setText();
  // Leaves 50 units of each half in view. This must come before open, which reckons its target
  // from where the left half stands.
  for (const char* side : {"left", "right"}) half(side).setAlignPointX(getAdaptX(edge) - half(side).width());
  showMessage(false);
  open(textWidth);
}

UIImage& BattleTipsUIBase::half(const char* side) const {
  return at<UIImage>(fmt::format("tips/{0}_mask/background_{0}", side));
}

// -- what it says ---------------------------------------------------------------------------------------------

double BattleTipsUIBase::setFightInfo() {
  // Fight mode needs this record, as the pointer is followed without a test. An icon of 0 is
  // replaced by 1 in the record itself, so later readers of it see 1 as well.
  auto& fight = *tipsInfo_.fightInfoXMO;
  if (fight.match_army_icon == 0) {
    fight.match_army_icon = 1;
    ClientLog::push("ERROR", "XMO_Legion_Arena_Fight_Info", "match_army_icon is 0!");
  }
  auto& icon = at<UIImage2D>("tips/icon");
  auto& name = at<UIText>("tips/corps_name");
  icon.loadLegionIcon(fight.match_army_icon, "30");
  name.setText(LT(LTPlain(fight.match_army_name), LTOption::T22, LTOption::COLOR_WHITE));
  // Uses the width of the name, so the name must have its text by now. A name 100 wide puts the
  // icon at -50.
  icon.setAlignPointX(-name.width() / 2);
  name.setAlignPointX(getAdaptX(flagGap));

  auto& text = at<UIText>("tips/text");
  const auto& maps = GameTables::MAP_INFO();
  // Row 0 of the table is passed over. If no row has the map's id, the text stays as the layout
  // gave it.
  for (size_t i = 1; i < maps.size(); ++i) {
    if (maps[i].whole("map_id") != fight.map_id) continue;
    const auto map = BattleMaps::name(maps[i]);
    text.setText(
        LT(replaceFirst(LTString("SKIRMISH_UNDERATTACK"), "#{map name}", map), LTOption::T20, LTOption::COLOR_WHITE));
  }
  return std::max(text.width(), name.width() + 2 * icon.width());
}

double BattleTipsUIBase::setText() {
  // A banner in mission mode that has no mission falls back to the plain text.
  if (mode_ == MISSION_MODE && tipsInfo_.mission) {
    setMissionProgress(tipsInfo_.mission->currentValue());
  } else {
    write(tipsInfo_.text);
  }
  return at("tips/onlytext").width();
}

void BattleTipsUIBase::setMissionProgress(uint32_t value) {
  if (!tipsInfo_.mission || isRemove_) return;
  const auto& mission = *tipsInfo_.mission;
  const auto target = std::to_string(mission.targetValue());
  // Works on a copy, so that repeated calls do not pile one progress onto another. A text given
  // with the tips takes precedence over the mission's own.
  auto message = tipsInfo_.text;
  if (message.runs.empty()) {
    message = LT(replaceFirst(LTString(mission.text()), "#{value}", target), LTOption::T26, LTOption::COLOR_LIGHTKHAKI);
  }
  // With a value of 1 and a target of 3 this appends " ( 1 / 3 )", the value in white.
  if (mission.needShowProgress() != 0) {
    const auto append = [&message](const std::string& text, const char* color) {
      const auto more = LT(text, LTOption::T26, {LTOption::FONT_EN, color});
      message.runs.insert(message.runs.end(), more.runs.begin(), more.runs.end());
    };
    append(" ( ", LTOption::COLOR_LIGHTKHAKI);
    append(std::to_string(value), LTOption::COLOR_WHITE);
    append(" / " + target + " )", LTOption::COLOR_LIGHTKHAKI);
  }
  write(std::move(message));
}

// A long text gets smaller letters.
void BattleTipsUIBase::write(StyledText text) const {
  auto& view = at<UIText>("tips/onlytext");
  // Set once at full size to measure it. If it is 800 wide, letters of size 26 become 26 * 620 /
  // 800 = 20.15, rounded down to 20.
  view.setText(text);
  const double width = view.textWidth();
  if (width <= mostText) return;
  for (auto& run : text.runs) run.size = std::floor(run.size * mostText / width);
  view.setText(text);
}

void BattleTipsUIBase::showMessage(bool isShown) {
  const bool isFight = mode_ == FIGHT_INFO_MODE;
  for (const char* view : {"tips/text", "tips/icon", "tips/corps_name"}) at(view).setVisible(isShown && isFight);
  at("tips/onlytext").setVisible(isShown && !isFight);
}

// -- how it moves ------------------------------------------------------------------------------------------------

void BattleTipsUIBase::slide(double offset, std::function<void()> then) {
  auto& juggler = UIWindow::instance()->juggler();
  for (const char* side : {"left", "right"}) {
    // A slide still under way would pull the half towards its old target.
    juggler.removeTweens(&half(side));
    auto tween = juggler.tween(&half(side), slideSeconds, {{TweenField::alignPointX, offset}});
    // The callback goes to the right half alone, so it runs once for the pair and is moved from
    // once.
    if (side[0] == 'r') tween->onComplete = std::move(then);
  }
}

void BattleTipsUIBase::open(double textWidth) {
  // With a scale of 1, a half 400 wide starts at -350. A text 300 wide gives -350 + 150 + 50 =
  // -150. The limit of 0 stops a long text from pulling the half beyond its full width.
  const double open = half("left").alignPointX() + textWidth / 2 + getAdaptX(edge);
  slide(std::min(0.0, std::trunc(open)), [this] {
    showMessage(true);
    if (mode_ != MISSION_MODE) showTime_ = holdSeconds;
  });
  if (auto* sounds = SoundController::instance()) sounds->play(SoundController::GET_ITEM_DEF);
}

void BattleTipsUIBase::close() {
  showMessage(false);
  slide(getAdaptX(edge) - half("left").width(), [this] { setRemove(); });
}

void BattleTipsUIBase::update(double seconds) {
  UISprite::update(seconds);
  for (const char* side : {"left", "right"}) {
    // The mask is given as an absolute rectangle, so it is set again in each update to follow the
    // parent.
    const auto area = half(side).parent()->absRect();
    half(side).sprite2D()->setMask(area.x, area.y, area.width, area.height);
  }
  if (showTime_ > 0) {
    showTime_ = std::max(0.0, showTime_ - seconds);
  } else if (showTime_ == 0) {
    // Zero means that time is up. Going to -1 at once makes close run a single time, while the
    // slide back is still going on.
    showTime_ = -1;
    close();
  }
}

void BattleTipsUIBase::setRemove() {
  // A second call, as when the owner removes a banner that is already closing, does nothing.
  if (std::exchange(isRemove_, true)) return;
  // Taken out before dispose, so that the call afterwards needs no member of this object.
  const auto callback = std::exchange(callback_, {});
  dispose();
  if (callback) callback();
}

}  // namespace karvo
