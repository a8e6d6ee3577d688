/*
 * Draws the four attributes of a selected thing against those of a reference, each as a number, a
 * signed difference and a set of coloured bars. The constructor fixes what a full bar stands for.
 * After that infoCompare() may bring values before or after the layout is built: they wait in the
 * fields, and draw() goes through the rows with whatever stands there. One table of rows drives
 * all of it, so the names in it must fit the layout, the settings and the tank table alike.
 */
#include "screens/garage/InformationUIBase.h"

#include <fmt/format.h>

#include <cmath>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/Screens.h"
#include "ui/UIViewFactory.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"

namespace karvo {

struct InformationUIBase::Row {
  // Serves as the path of the views, as the column of the tank table and, behind "max_", as the
  // key of the setting: "armor" gives "armor/total_armor_text" and "max_armor".
  const char* name;
  const char* label;
  // A pointer to a member, so that one row picks the same attribute out of selected_, reference_
  // and maxima_.
  double Attributes::*value;
  const char* unit;  // then the value comes in tenths
};

const std::array<InformationUIBase::Row, 4> InformationUIBase::rows{{
    {"armor", "INFORMATION_ARMOR", &Attributes::armor, ""},
    {"attack", "INFORMATION_ATTACK", &Attributes::attack, ""},
    {"movement", "INFORMATION_MOVEMENT", &Attributes::movement, "kmh"},
    {"firespeed", "INFORMATION_FIRESPEED", &Attributes::firespeed, "rpm"},
}};

namespace {

const char* textSize() { return configuration().isWebBrowser ? LTOption::T20 : LTOption::T17; }

// "12.0" of 120 tenths, "350" of whole units.
std::string numberOf(double value, bool isTenths) {
  return isTenths ? fmt::format("{:.1f}", value / 10) : fmt::format("{:.0f}", value);
}

}  // namespace

InformationUIBase::InformationUIBase() {
  // Without a word of the server, three times the best tank's.
  constexpr double generous = 3;
  const auto& told = configuration().setting("max_property");
  const auto& tanks = GameTables::TANK_MODEL();
  // The last row is taken for the best tank, so the table must have at least one.
  const DataRow best = tanks[tanks.size() - 1];
  for (const Row& row : rows) {
    const Value& most = told[std::string("max_") + row.name];
    // An entry that is no number falls back to the table: 200 there makes a maximum of 600.
    const double value = most.isNumber() ? most.number() : generous * best[row.name].number();
    // drawRow() divides by this, so zero and negative values become 1.
    maxima_.*row.value = value > 0 ? value : 1;
  }
}

void InformationUIBase::startLoading() { loadResources({{"GarageUI_JSON", "assets/ui/MainUI/garage.json"}}); }

void InformationUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("GarageUI_JSON"), "assets/ui/MainUI/garage.png", TextureFormat::PLAIN,
                     RenderLayer::SPRITE2D_FOREGROUND_LAYER);
  UIViewFactory::instace().loadFromXml(*this, ScreenTable::layout(Screen::Information));
  setTouchable(false);
  if (configuration().isWebBrowser) {
    auto& title = at<UIText>("title_text");
    title.setVisible(true);
    title.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
    title.setText(LT(LTString("WEB_TANK_ATTRIBUTE"), LTOption::T20_2, LTOption::COLOR_LIGHTKHAKI));
  }
  // There the font of the device is wider.
  const bool isWide = configuration().isAndroidDevice && LTOption::getCurrentLanguageCode() == LTOption::CODE_KO;
  for (const Row& row : rows) {
    at<UIText>(fmt::format("{0}/{0}_text", row.name))
        .setText(LT(LTString(row.label), textSize(), {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
    auto& difference = at(fmt::format("{0}/sub_{0}_text", row.name));
    // Counts from where the layout has put the view, so a second run over the same views would
    // shift them further.
    if (isWide) difference.setAlignPointX(difference.alignPointX() - getAdaptX(10));
  }
  // Shows what infoCompare() has left in the fields, or the zeros that they start with.
  draw();
  OnlyOne::onloadResourcesCompleted();
}

void InformationUIBase::infoCompare(uint32_t modelId, const Attributes& selected, const Attributes& reference) {
  modelId_ = modelId;
  selected_ = selected;
  reference_ = reference;
  // The armor row tells whether the layout has been built; draw() looks up views that exist only
  // then.
  if (child("armor")) draw();
}

void InformationUIBase::draw() {
  const bool hasNote = modelId_ == 10 || modelId_ == 17;  // two tanks with turrets of their own
  at("snap_shot_background").setVisible(hasNote);
  auto& note = at<UIText>("snap_shot_text");
  note.setVisible(hasNote);
  if (hasNote) note.setText(LT(LTString("TURRET_UPGRADE_L8"), textSize(), LTOption::COLOR_WHITE));
  for (const Row& row : rows) drawRow(row);
}

void InformationUIBase::drawRow(const Row& row) {
  // True when the unit has a first character: with "kmh" a value of 455 is written as 45.5, and
  // against a reference of 430 the difference reads +2.5.
  const bool isTenths = *row.unit;
  const double value = selected_.*row.value, reference = reference_.*row.value, most = maxima_.*row.value;
  const double difference = value - reference;
  const auto text = [&](const char* view) -> UIText& {
    return at<UIText>(fmt::format("{0}/{1}_{0}_text", row.name, view));
  };

  text("total").setText(
      joined({LT(numberOf(value, isTenths), textSize(), {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}),
              LT(row.unit, textSize(), {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_EN})}));

  auto& sub = text("sub");
  sub.setVisible(difference != 0);
  if (difference != 0) {
    sub.setText(LT((difference > 0 ? "+" : "-") + numberOf(std::abs(difference), isTenths), textSize(),
                   {difference > 0 ? "COLOR_GREEN" : LTOption::COLOR_ORANGE, LTOption::ALIGN_RIGHT}));
  }
  at(fmt::format("{0}/{0}_arrow", row.name)).setVisible(false);
  setbar(row, value / most, reference / most);
}

// Both shares are parts of a full bar. Blue takes the smaller one and green or red the larger, so
// the coloured end is the gain or the loss; equal shares leave blue alone. A gap under 0.03 is
// widened: 0.50 against 0.48 gives green 0.53 and blue 0.48, while 0.48 against 0.50 gives red
// 0.50 and blue 0.45.
void InformationUIBase::setbar(const Row& row, double share, double referenceShare) {
  constexpr double leastDifference = 0.03;  // that can be seen
  const auto bar = [&](const char* colour) -> UIImage& {
    return at<UIImage>(fmt::format("{0}/{0}_bar_{1}", row.name, colour));
  };
  const bool isMore = share > referenceShare, isLess = share < referenceShare;
  bar("green").setVisible(isMore);
  bar("red").setVisible(isLess);
  if (isMore) {
    bar("green").setWidthPercent(share - referenceShare >= leastDifference ? share : share + leastDifference);
  } else if (isLess) {
    bar("red").setWidthPercent(referenceShare);
  }
  const double least = isLess && referenceShare - share < leastDifference ? share - leastDifference : share;
  bar("blue").setWidthPercent(isMore ? referenceShare : least);
}

}  // namespace karvo
