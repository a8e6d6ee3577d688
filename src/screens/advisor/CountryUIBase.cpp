/*
 * Lets the player pick a country in two lists, first the zones, then the nationalities of the
 * chosen zone. Each list is a dialog of its own: go closes one and opens the next with a changed
 * Choice, which carries the nickname and the advisor's mode along. Confirming, or closing the zone
 * list, ends in askAgain, which opens the advisor's dialog again with that name and a country.
 */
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
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

CountryUIBase::CountryUIBase(Choice choice) : choice_(std::move(choice)) { setName("countryui"); }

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
    // The rows placed so far, so that skipped nationalities leave no gap: with a pitch of 80,
    // number 2 stands at y 160.
    const auto number = content->children.size();
    const auto one = button->clone();
    one->set("name", fmt::format("country_button_{}", number));
    // What a row gives back later: onButtonClicked reads a zone's id from it, and fill takes a
    // country's flag from its code.
    one->set("param1", row[choice_.isZone ? "zone_id" : "code"].text());
    one->set("param2", row["name"].text());
    one->set("y", fmt::format("{}", pitch * static_cast<double>(number)));
    content->children.push_back(one);
  }
  return layout;
}

void CountryUIBase::fill() {
  ChoicePopUp::fill();
  for (const auto& row : list().content()->children()) {
    row->at<UIText>("text").setText(
        LT(LTString(paramAs<std::string>(row->param2)), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
    if (!choice_.isZone) showCountryFlag(row->at<UIImage2D>("country_flag"), paramAs<std::string>(row->param1));
  }
}

// ---- Answers

void CountryUIBase::onButtonClicked(UIButton2D* row) {
  // A drag of the list that ends on a row is not a choice.
  if (!row || list().dragHappened()) return;
  Choice next = choice_;
  next.zone = toUint32(parseNumber(paramAs<std::string>(row->param1)).value_or(0));
  next.isZone = false;
  go(std::move(next));
}

void CountryUIBase::onNationalityButtonClicked(UIButton2D* row) {
  if (row && !list().dragHappened()) select(*row);
}

void CountryUIBase::onConfirmClicked() {
  const auto* player = PlayerAccount::player();
  const auto picked = selected();
  // With nothing selected the player's present nationality is kept.
  askAgain(picked.empty() && player ? player->nationality : picked, LTOption::AVATAR);
}

void CountryUIBase::closeUI() {
  // Backing out of the zones keeps the country that came in; backing out of the nationalities
  // returns to the zones.
  if (choice_.isZone) return askAgain(choice_.country, LTOption::T30_4);
  Choice back = choice_;
  back.zone = 0;
  back.isZone = true;
  go(std::move(back));
}

void CountryUIBase::go(Choice next) {
  // Must be the base's closeUI: for the nationality list this class's own would call go again,
  // without end.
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
