/*
 * Fills a small pop-up for one kind of reward with a hint, the caption of its OK button and the
 * sign of that kind. The constructor hands the pictures to the base class and keeps the kind,
 * fill() writes the texts, and handlers() lets the layout reach the method that closes the pop-up.
 */
#include "screens/garage/PlanShowItemUIBase.h"

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/progress/Rewards.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"BackGround", "assets/baseui/country/BackGround.png"},
    {"icon_BackGround", "assets/baseui/plan_show_room/Plan_Show_Icon_Bg.png"},
    {"Plan_Show_Button", "assets/baseui/plan_show_room/Plan_Show_Button.png"},
    {"Plan_Show_Button_Pressed", "assets/baseui/plan_show_room/Plan_Show_Button_Pressed.png"},
    {"Plan_Show_Text_Bg", "assets/baseui/plan_show_room/Plan_Show_Text_Bg.png"},
};

}  // namespace

const Handlers& PlanShowItemUIBase::handlers() const {
  // Built on the first call and shared by the instances, so it must not hold anything that belongs
  // to one object.
  static const Handlers table{{"onCompoundButtonClicked", &PlanShowItemUIBase::onCompoundButtonClicked}};
  return table;
}

PlanShowItemUIBase::PlanShowItemUIBase(uint32_t type) : LobbyPopUp(Screen::PlanShowItem, pictures), type_(type) {}

void PlanShowItemUIBase::fill() {
  const auto write = [this](const char* view, const char* key, const char* size, const char* colour) {
    at<UIText>(view).setText(LT(LTString(key), size, {LTOption::ALIGN_CENTER, colour}));
  };
  write("group/select_text", "PLAN_COMPOUND_TIPS", LTOption::T18, LTOption::COLOR_LIGHTKHAKI);
  write("group/compound_button/text", "DIALOG_OK", LTOption::T24, LTOption::COLOR_BROWNGREEN);
  // A plan is told by its kind alone; the first technology's stands for all.
  constexpr uint32_t firstTechnology = 1;
  const std::string sign = Rewards::getImageNumberTypeForRewardType(type_, firstTechnology);
  // A kind without a sign leaves the icon as the layout made it; the two texts are written by
  // then.
  if (sign.empty()) return;
  at<UIText>("group/select_icon")
      .setText(LT("", sign, {LTOption::NUMBER_ICON_ONLY, LTOption::ALIGN_CENTER, LTOption::NUMBER_MODE_BIG}));
}

}  // namespace karvo
