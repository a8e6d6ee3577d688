/*
 * Sets up a pop-up whose list the derived class fills, and keeps track of the one button picked in
 * it. The choice is held as a plain pointer to that button, and its value is read from `param1`
 * only when `selected()` is called, so the buttons must stay alive as long as the choice does.
 */
#include "screens/frame/ChoicePopUp.h"

#include "engine/resource/LT.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Big_BackGround", "assets/baseui/country/Big_BackGround.png"},
    {"Confirm_BackGround", "assets/baseui/country/Confirm_BackGround.png"},
    {"Confirm_Press", "assets/baseui/country/Confirm_Press.png"},
    {"Cancel_Button_BackGround", "assets/baseui/country/Cancel_Button_BackGround.png"},
    {"Cancel_Button_Press", "assets/baseui/country/Cancel_Button_Press.png"},
    {"Region_Button_BackGround", "assets/baseui/country/Region_Button_BackGround.png"},
    {"Region_Button_Press", "assets/baseui/country/Region_Button_Press.png"},
    {"Country_Button_BackGround", "assets/baseui/country/Country_Button_BackGround.png"},
    {"Country_Button_Press", "assets/baseui/country/Country_Button_Press.png"},
    {"LegionFlagButton", "assets/baseui/legion/LegionFlagButton.png"},
    {"Legion_Frame", "assets/baseui/legion/Flag_Line.png"},
};

}  // namespace

ChoicePopUp::ChoicePopUp() : LobbyPopUp(XMLResourcesBase::COUNTRY2D, pictures) {}

// Looks its views up by path, so the layout must already hold them. The list only scrolls
// vertically.
void ChoicePopUp::fill() {
  constexpr double listWidth = 622, listHeight = 425;
  at<UIText>("group/cancel/text").setText(LT(LTString("COUNTRY_CANCEL"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
  at<UIText>("group/confirm/text").setText(LT(LTString("COUNTRY_CONFIRM"), LTOption::T22, LTOption::COLOR_BROWNGREEN));
  list().init(listWidth, listHeight);
  list().disableHorizontal(true);
}

UIScrollBar2D& ChoicePopUp::list() const { return at<UIScrollBar2D>("group/content_group"); }

// The old button is reset before the new one is set. In this order, picking the same button twice
// leaves it pressed.
void ChoicePopUp::select(UIButton2D& button) {
  if (selected_) selected_->setDefault();
  selected_ = &button;
  button.setDisabled();  // which looks pressed
}

std::string ChoicePopUp::selected() const { return selected_ ? paramAs<std::string>(selected_->param1) : ""; }

}  // namespace karvo
