/*
 * Fills the pop-up that explains the leagues of clan battles. fill() writes the fixed texts first,
 * then goes through the records in ClanRecords and writes the places that rise and fall in each
 * league through showRange(). The rows are found by names built from the league's number, so the
 * layout has to keep to that numbering.
 */
#include "screens/clan/LegionVsLegionIntroduce.h"

#include <fmt/format.h>

#include <string>

#include "engine/resource/LT.h"
#include "lobby/clan/ClanRecords.h"
#include "net/packet/Lists.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Introduce_BackGround", "assets/baseui/legion/Introduce_BackGround.png"},
    {"LVsL_Introduce_Bg", "assets/baseui/legion/LVsL_Introduce_Bg.png"},
    {"Up_Icon", "assets/baseui/legion/Up_Icon.png"},
    {"Down_Icon", "assets/baseui/legion/Down_Icon.png"},
};
constexpr uint32_t leagues = 5;
constexpr double lineHeight = 20;  // design units

}  // namespace

LegionVsLegionIntroduceUIBase::LegionVsLegionIntroduceUIBase()
    : LobbyPopUp(Screen::LegionVsLegionIntroduce, pictures) {}

const Handlers& LegionVsLegionIntroduceUIBase::handlers() const {
  static const Handlers table{{"onCloseButtonClicked", &LegionVsLegionIntroduceUIBase::onCloseButtonClicked}};
  return table;
}

void LegionVsLegionIntroduceUIBase::fill() {
  at<UIText>("group/title").setText(LT(LTString("LEGION_VS_LEGION"), LTOption::T24, LTOption::COLOR_WHITE));
  at<UIText>("group/tips")
      .setText(LT(LTString("BATTLE_L_VS_L_TIPS"), LTOption::T20, {LTOption::COLOR_GRAY, LTOption::ALIGN_LEFT}));
  // Leagues count from 1, in the row names as in the text keys: "group/season_1" to
  // "group/season_5".
  for (uint32_t league = 1; league <= leagues; ++league) {
    at<UIText>(fmt::format("group/season_{}", league))
        .setText(LT(LTString(fmt::format("ARMY_LEAGUE_{}", league)), LTOption::T17, LTOption::COLOR_LIGHTKHAKI));
  }
  const auto& list = ClanRecords::instance().legionVsLegionList;
  // Without the list the titles stand alone and no range is written.
  if (!list) return;
  for (const auto& moves : list->rise_fall_datas) {
    // There are rows for leagues 1 to 5 only; at() is not asked for others.
    if (moves.group < 1 || moves.group > leagues) continue;
    const std::string rise = fmt::format("group/rise_group_{}", moves.group);
    const std::string fall = fmt::format("group/fall_group_{}", moves.group);
    // Places count from 1, so a zero at either end means that nobody rises from this league.
    if (moves.rise_start_index && moves.rise_end_index) {
      showRange(rise, moves.rise_start_index, moves.rise_end_index);
    } else {
      auto& row = at(fall);  // takes the place of the other
      row.setY(row.y() - row.getAdaptY(lineHeight));
    }
    if (moves.fall_start_index && moves.fall_end_index) showRange(fall, moves.fall_start_index, moves.fall_end_index);
  }
}

// Makes the row visible and writes both ends into it: 1 and 10 become "1-10".
void LegionVsLegionIntroduceUIBase::showRange(const std::string& row, uint32_t from, uint32_t to) {
  auto& view = at(row);
  view.setVisible(true);
  view.at<UIText>("value").setText(LT(fmt::format("{}-{}", from, to), LTOption::T20,
                                      {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_EN, LTOption::ALIGN_LEFT}));
  view.reCalcRect();
}

}  // namespace karvo
