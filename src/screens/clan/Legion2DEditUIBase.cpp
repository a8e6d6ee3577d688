/*
 * Turns the founding form into one for the player's existing clan. build() fills it from Corps,
 * and events about a changed name or mode write to it again while it is open. The flag and the
 * type go out together on confirming, after which the clan's page is opened; the name has a dialog
 * of its own.
 */
#include "screens/clan/Legion2DEditUIBase.h"

#include "engine/resource/LT.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/UIViewManager.h"

namespace karvo {

const Handlers& Legion2DEditUIBase::handlers() const {
  using E = Legion2DEditUIBase;
  // Starts from the founding table and so keeps browsing and the three types.
  // onCancelLegionClicked is hidden by this class, not overridden, so it takes this entry to reach
  // the version here.
  static const Handlers table(Legion2DCreatUIBase::handlers(),
                              {{"onLegionNameEditClicked", &E::onLegionNameEditClicked},
                               {"onConfirmLegionClicked", &E::onConfirmLegionClicked},
                               {"onCancelLegionClicked", &E::onCancelLegionClicked}});
  return table;
}

void Legion2DEditUIBase::build() {
  // Calls writeForm() and not the founding build(), which would hide the editing views and lock
  // the form by rank.
  writeForm();
  for (const char* ofFounding : {"creat/name_text", "creat/name_title_background", "creat/comfirm"}) {
    at(ofFounding).setVisible(false);
  }
  const auto label = [this](const char* button, const char* key, const char* color) {
    auto& text = at<UIText>(std::string("creat/") + button + "/text");
    writeShrunk(text, text.composeWidth(), LT(LTString(key), LTOption::T22, color));
  };
  label("edit_button", "STATS_EDIT", LTOption::COLOR_LIGHTKHAKI);
  label("edit_canel", "COUNTRY_CANCEL", LTOption::COLOR_LIGHTKHAKI);
  label("edit_ok", "COUNTRY_CONFIRM", LTOption::COLOR_BLACK);
  if (const auto& clan = Corps::instance().info) {
    legionType_ = clan->army_mode;
    setLegionIcon(clan->army_icon);
  }
  writeName();
}

void Legion2DEditUIBase::writeName() {
  const auto& clan = Corps::instance().info;
  if (!clan) return;
  auto& name = at<UIText>("creat/name_text_show");
  writeShrunk(name, name.composeWidth(),
              LT(LTPlain(clan->army_name), LTOption::T30,
                 {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
}

void Legion2DEditUIBase::load() {
  follow([this](Corps::Event event) { onGetEventInfoChanged(event); });
}

void Legion2DEditUIBase::onGetEventInfoChanged(Corps::Event event) {
  const auto& clan = Corps::instance().info;
  if (event == Corps::EVENT_TYPE_NAME_CHANGED) writeName();
  if (event != Corps::EVENT_TYPE_MODE_CHANGED || !clan) return;
  legionType_ = clan->army_mode;
  // The clan's flag replaces one that was picked here but not yet confirmed.
  setLegionIcon(clan->army_icon);
}

void Legion2DEditUIBase::onLegionNameEditClicked() {
  const auto text = LT(LTString("AVATAR_CHANGE_LEGION_NAME"), LTOption::T30_4, LTOption::COLOR_LIGHTKHAKI);
  auto* views = UIViewManager::instance();
  views->createThisDialog(views->createAvatar({.valueKey = "AVATAR_CHANGE_NAME",
                                               .value = std::make_shared<StyledText>(text),
                                               .mode = AvatarUIBase::CHANGE_LEGION_MODE}));
}

void Legion2DEditUIBase::onConfirmLegionClicked() {
  ask(GameDataManager::SET_ARMY_MODE_TYPE, {legionType(), legionIcon()}, [this](const op::Reply&) {
    // The clan's page opens anew in the place of the one that the way back knows.
    if (auto* lobby = ExhibitionUIBase::instance(); lobby && !lobby->prevModeList.empty()) {
      lobby->prevModeList.pop_back();
    }
    // Cleared before the change of page, so that it already holds if the change disposes this one.
    saveWhenDispose = false;
    parentView().enterCreatMode();
  });
}

}  // namespace karvo
