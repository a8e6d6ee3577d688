#include "screens/advisor/CountryUIBase.h"

#include <fmt/format.h>

#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "net/packet/Player.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/frame/Fitting.h"
#include "ui/Layout.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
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
};

constexpr double listWidth = 622, listHeight = 425;

}  // namespace

CountryUIBase::CountryUIBase(Choice choice)
    : LobbyPopUp(XMLResourcesBase::COUNTRY2D, pictures), choice_(std::move(choice)) {
  setName("countryui");
}

const Handlers& CountryUIBase::handlers() const {
  using C = CountryUIBase;
  static const Handlers table{{"onButtonClicked", &C::onButtonClicked},
                              {"onNationalityButtonClicked", &C::onNationalityButtonClicked},
                              {"onConfirmClicked", &C::onConfirmClicked},
                              {"onCancelClicked", &C::onCancelClicked}};
  return table;
}

// ---- The list

std::shared_ptr<XmlNode> CountryUIBase::layout() const {
  const auto layout = LobbyPopUp::layout();
  const auto button = getTemplate(layout, choice_.isZone ? "zone_button" : "country_button");
  const auto content = findView(layout, "content");
  const double pitch = button->number("heigh");
  for (const auto& row : choice_.isZone ? GameTables::ZONE() : GameTables::NATIONALITY()) {
    if (!choice_.isZone && row.whole("zone_id") != choice_.zone) continue;
    const auto number = content->children.size();
    const auto one = button->clone();
    one->set("name", fmt::format("country_button_{}", number));
    one->set("param1", row[choice_.isZone ? "zone_id" : "code"].text());
    one->set("param2", row["name"].text());
    one->set("y", fmt::format("{}", pitch * static_cast<double>(number)));
    content->children.push_back(one);
  }
  return layout;
}

UIScrollBar2D& CountryUIBase::list() const { return at<UIScrollBar2D>("group/content_group"); }

void CountryUIBase::fill() {
  const auto label = [this](const char* button, const char* key, const char* color) {
    at<UIText>(fmt::format("group/{}/text", button)).setText(LT(LTString(key), LTOption::T22, color));
  };
  label("cancel", "COUNTRY_CANCEL", LTOption::COLOR_LIGHTKHAKI);
  label("confirm", "COUNTRY_CONFIRM", LTOption::COLOR_BROWNGREEN);
  list().init(listWidth, listHeight);
  for (const auto& row : list().content()->children()) {
    row->at<UIText>("text").setText(
        LT(LTString(paramAs<std::string>(row->param2)), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
    if (!choice_.isZone) showCountryFlag(row->at<UIImage2D>("country_flag"), paramAs<std::string>(row->param1));
  }
}

// ---- Answers

void CountryUIBase::onButtonClicked(UIButton2D* row) {
  if (!row || list().dragHappened()) return;
  Choice next = choice_;
  next.zone = toUint32(parseNumber(paramAs<std::string>(row->param1)).value_or(0));
  next.isZone = false;
  go(std::move(next));
}

void CountryUIBase::onNationalityButtonClicked(UIButton2D* row) {
  if (!row || list().dragHappened()) return;
  if (selected_) selected_->setDefault();
  selected_ = row;
  row->setDisabled();  // which looks pressed
}

void CountryUIBase::onConfirmClicked() {
  const auto* player = PlayerAccount::player();
  askAgain(selected_ ? paramAs<std::string>(selected_->param1) : player ? player->nationality : "", LTOption::AVATAR);
}

void CountryUIBase::closeUI() {
  if (choice_.isZone) return askAgain(choice_.country, LTOption::T30_4);
  Choice back = choice_;
  back.zone = 0;
  back.isZone = true;
  go(std::move(back));
}

void CountryUIBase::go(Choice next) {
  PopUI::closeUI();
  UIViewManager::instance()->createThisDialog(make<CountryUIBase>(std::move(next)));
}

void CountryUIBase::askAgain(const std::string& country, const char* style) {
  PopUI::closeUI();
  const char* key =
      choice_.advisorMode == AvatarUIBase::CHANGE_PLAYER_MODE ? "AVATAR_CHANGE_NAME" : "NEW_GAMESTEP_NAME";
  auto* views = UIViewManager::instance();
  views->createThisDialog(
      views->createAvatar({.valueKey = key,
                           .value = std::make_shared<StyledText>(LT(LTString(key), style, LTOption::COLOR_LIGHTKHAKI)),
                           .mode = choice_.advisorMode,
                           .nickname = choice_.nickname,
                           .country = country}));
}

}  // namespace karvo
