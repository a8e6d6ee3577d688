/*
 * Runs the form that founds a clan. The flag and the type live in two fields, which the setters
 * keep in step with the picture and the buttons; the name stays in its input view until it is
 * read. Creating checks the name and sends all three in one request. The layout also serves
 * editing, so build() hides the views meant for that, while writeForm() and placeForm() hold what
 * both uses need.
 */
#include "screens/clan/Legion2DCreatUIBase.h"

#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "net/packet/Player.h"
#include "screens/clan/LegionFlagChooseBase.h"
#include "screens/frame/Fitting.h"
#include "screens/progress/ListRow.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage2D.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"

namespace karvo {

namespace {

constexpr double letters = 26, labelRoom = 140, buttonRoom = 250;
constexpr double besideForm = 184;  // of the screen's height

struct TypeRow {
  uint32_t type;
  const char* button;
  const char* label;
};
// writeForm() takes the labels from here and setLegionType() the buttons, so a type and its two
// views must stay in one row. The numbers are also those that the onType handlers pass.
constexpr TypeRow types[] = {
    {3, "creat/type_lefts", "creat/anyone"},
    {2, "creat/type_centers", "creat/need_verificate"},
    {1, "creat/type_rights", "creat/unallowed"},
};

}  // namespace

const Handlers& Legion2DCreatUIBase::handlers() const {
  using C = Legion2DCreatUIBase;
  // The entries for editing the name and for confirming point at virtual methods, so a call
  // through them reaches the override of a derived form.
  static const Handlers table{{"onBrowseClicked", &C::onBrowseClicked},
                              {"onTypeLeftsClicked", &C::onTypeLeftsClicked},
                              {"onTypeCentersClicked", &C::onTypeCentersClicked},
                              {"onTypeRightsClicked", &C::onTypeRightsClicked},
                              {"onCreateLegionClicked", &C::onCreateLegionClicked},
                              {"onLegionNameEditClicked", &C::onLegionNameEditClicked},
                              {"onConfirmLegionClicked", &C::onConfirmLegionClicked},
                              {"onCancelLegionClicked", &C::onCancelLegionClicked}};
  return table;
}

// ---- Building

void Legion2DCreatUIBase::placeForm() {
  auto& form = at("creat");
  // Counted in design units, hence the way back through getAntiAdaptY(): with a screen of 640 and
  // a form of 360, 640 - 184 - 360 leaves 96, and the form starts at 48.
  const double free =
      UIWindow::instance()->defaultScreenResolution().y - besideForm - form.getAntiAdaptY(form.height());
  form.setY(form.getAdaptY(free / 2));
}

void Legion2DCreatUIBase::resized(double width, double height) {
  // The base goes first; the form is then centred anew, since its place depends on the screen's
  // height.
  Legion2DUIBase::resized(width, height);
  placeForm();
}

void Legion2DCreatUIBase::writeForm() {
  placeForm();
  for (const auto& [view, key] : {std::pair{"creat/name_title", "ARMY_CREAT_LEGION_NAME"},
                                  {"creat/symbol_title", "ARMY_CREAT_SYMBOL"},
                                  {"creat/type_title", "ARMY_CREAT_LEGION_TYPE"}}) {
    writeFitting(at<UIText>(view), 290,
                 {LT(LTString(key), LTOption::T35, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}),
                  LT(LTString(key), LTOption::T26, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT})});
  }
  at<UIText>("creat/browse/text").setText(LT(LTString("ARMY_CREAT_BROWSE"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
  for (const auto& row : types) {
    writeShrunk(
        at<UIText>(row.label), labelRoom,
        LT(LTString(getLegionTypeString(row.type)), LTOption::T22, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  }
}

void Legion2DCreatUIBase::build() {
  writeForm();
  auto& input = at<UIInputText>("creat/name_text");
  input.setDefaultTextFormat({"", letters, 0xFFFFFF});
  input.textField().restrict = GameTexts::INPUT_LIMIT;
  for (const char* ofEditing : {"creat/name_text_show", "creat/edit_button", "creat/edit_canel", "creat/edit_ok"}) {
    at(ofEditing).setVisible(false);
  }
  // Passes the fields to their own setters for the sake of the views, which so show flag 1 and
  // type 3 unless these were changed before.
  setLegionIcon(legionIcon_);
  setLegionType(legionType_);
  lockUntilRank();
}

// Clans are founded from a certain rank on; until then the button shows it.
void Legion2DCreatUIBase::lockUntilRank() {
  const uint32_t needed = GameSettings::whole("create_army_rank_level");
  const auto* player = PlayerAccount::player();
  // Without a player the form is locked as well. With 5 needed, rank 4 locks it and shows
  // Rank_5.png beside the text of RANK_5, while rank 5 opens it.
  const bool isLocked = !player || player->rank_level < needed;
  auto& confirm = at<UIButton2D>("creat/comfirm");
  auto& text = confirm.at<UIText>("text");
  auto& rank = confirm.at<UIImage2D>("rank");
  confirm.setEnabled(!isLocked);
  at<UIButton2D>("creat/browse").setEnabled(!isLocked);
  rank.setVisible(isLocked);
  text.setOutline(isLocked ? std::optional(GlowFilter{LTOption::GLOW_BROWNGREEN}) : std::nullopt);
  if (isLocked) {
    const auto level = std::to_string(needed);
    rank.loadImage("Rank", "assets/ui/rank/Rank_" + level + ".png", {}, true);
    writeShrunk(text, buttonRoom,
                LT(LTString("RANK_" + level), LTOption::T26, {LTOption::COLOR_YELLOW_1, LTOption::ALIGN_LEFT}));
  } else {
    text.setText(LT(LTString("COUNTRY_CONFIRM"), LTOption::T22, {LTOption::COLOR_BLACK, LTOption::ALIGN_LEFT}));
  }
  // Comes after both branches, because the text to be centred differs between them.
  centreTogether(confirm.width() / 2, 8, {&rank, &text});
}

void Legion2DCreatUIBase::load() {
  follow(enterParentCreatLater);
  showFirstJoinArmyAvatar("AVATAR_FIRST_ARMY_2");
}

// ---- Choices

void Legion2DCreatUIBase::setLegionIcon(uint32_t icon) {
  // Keeps the number that is sent and the picture that is shown together, so change the flag only
  // through here.
  legionIcon_ = icon;
  at<UIImage2D>("creat/symbol").loadLegionIcon(icon, "80");
}

// The chosen one is disabled, which shows as a tick.
void Legion2DCreatUIBase::setLegionType(uint32_t type) {
  legionType_ = type;
  // Type 2 disables type_centers and enables the other two, which also releases the one chosen
  // before.
  for (const auto& row : types) at<UIButton2D>(row.button).setEnabled(row.type != type);
}

void Legion2DCreatUIBase::onBrowseClicked() {
  // The pop-up may call back when the page is gone or disposed, so it holds a weak pointer, and
  // both cases are tested.
  const auto take = [weak = weak_from_this()](uint32_t flag) {
    const auto self = std::static_pointer_cast<Legion2DCreatUIBase>(weak.lock());
    if (self && !self->disposed()) self->setLegionIcon(flag);
  };
  UIViewManager::instance()->createThisDialog(make<LegionFlagChooseBase>(legionIcon_, take));
}

void Legion2DCreatUIBase::onCreateLegionClicked() {
  const std::string name = at<UIInputText>("creat/name_text").textField().text();
  const uint32_t result = GameTexts::checkNameLegal(name);
  // Nothing is sent for a name that fails; a result other than too short is reported as too long.
  if (result != GameTexts::NAME_LEGAL) {
    const bool isShort = result == GameTexts::NAME_LLLEGAL_SHORT;
    Presenter::instance().createDialog({.content = isShort ? "ARMY_CREAT_NAME_SHORT" : "ARMY_CREAT_NAME_LONG"});
    return;
  }
  // The news of the new clan leads on to its page.
  follow(enterParentCreatLater);
  ask(GameDataManager::ARMY_CREAT_TYPE, {name, legionIcon_, legionType_});
}

}  // namespace karvo
