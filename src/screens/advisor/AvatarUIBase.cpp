/*
 * Shows the advisor as a dialog that either talks or asks for a text and sends it. The mode picks
 * one Row, whose layout, checks, messages and request kind steer everything after; fill builds
 * from it, and without an allowed set of characters input_ stays null and update has nothing to
 * check. An answer goes through confirm, which checks it and sends it, and succeeded, which closes
 * the dialog and moves on. leave just closes, while closeUI also runs the callback that was given.
 */
#include "screens/advisor/AvatarUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Player.h"
#include "screens/advisor/CountryUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "ui/ApplicationManager.h"
#include "ui/XMLResourcesBase.h"
#include "ui/clips/Clip.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"Avatar_BackGround", "assets/baseui/avatar/BackGround.png"},
    {"Avatar_Frame", "assets/baseui/avatar/Avatar_Frame.png"},
    {"Avatar_Panel", "assets/baseui/avatar/Avatar_Panel.png"},
    {"Avatar_Panel_Big", "assets/baseui/avatar/Avatar_Panel_Big.png"},
    {"Name_BackGround", "assets/baseui/avatar/Name_BackGround.png"},
    {"Country_BackGround", "assets/baseui/avatar/Country_BackGround.png"},
    {"Country_Press", "assets/baseui/avatar/Country_Press.png"},
    {"Confirm_BackGround", "assets/baseui/country/Confirm_BackGround.png"},
    {"Confirm_Press", "assets/baseui/country/Confirm_Press.png"},
    {"Confirm_Disable", "assets/baseui/country/Confirm_Disable.png"},
    {"Cancel_Button_BackGround", "assets/baseui/country/Cancel_Button_BackGround.png"},
    {"Cancel_Button_Press", "assets/baseui/country/Cancel_Button_Press.png"},
    {"Text_BackGround", "assets/baseui/legion/Text_BackGround.png"},
};

using D = GameDataManager;

}  // namespace

// The settings of one mode. CHANGE_LEGION_MODE has no tooLong, which switches off the check while
// typing, so its text is judged on confirm.
struct AvatarUIBase::Row {
  Mode mode;
  std::string_view layout;
  // What is asked for; nothing in the mode that only talks.
  const char* allowed = nullptr;
  double letters = 0;  // their size
  uint32_t (*check)(std::string_view) = nullptr;
  // Why a text cannot be sent: under the field while it is typed, and in a dialog.
  const char *tooShort = "", *tooLong = "";
  const char *alertShort = "", *alertLong = "", *alertTitle = "";
  D::Kind request = D::KIND_COUNT;

  bool asksName() const { return mode == NAMED_MODE || mode == CHANGE_PLAYER_MODE; }
};

// Gives a reference into a static table, so row_ stays valid for as long as the dialog lives.
const AvatarUIBase::Row& AvatarUIBase::row(uint32_t mode) {
  using X = XMLResourcesBase;
  constexpr auto name = GameTexts::checkNameLegal;
  constexpr auto text = GameTexts::checkSignInfo;
  static const Row rows[] = {
      {NORMAL_MODE, X::AVATAR},
      {NAMED_MODE, X::AVATAR_NAMED, GameTexts::INPUT_LIMIT, 30, name, "ATAVAR_NAME_CANNOT_TOO_SHORT",
       "ATAVAR_NAME_CANNOT_TOO_LONG", "DIALOG_NICKNAME_ILLEGAL_LESS", "DIALOG_NICKNAME_ILLEGAL_MORE", "DIALOG_TITLE",
       D::USERINFO_CHANGE_TYPE},
      {CHANGE_PLAYER_MODE, X::AVATAR_NAMED, GameTexts::INPUT_LIMIT, 30, name, "ATAVAR_NAME_CANNOT_TOO_SHORT",
       "ATAVAR_NAME_CANNOT_TOO_LONG", "DIALOG_NICKNAME_ILLEGAL_LESS", "DIALOG_NICKNAME_ILLEGAL_MORE", "DIALOG_TITLE",
       D::USERINFO_CHANGE_TYPE},
      {CHANGE_LEGION_MODE, X::AVATAR_CHANGE_LEGION, GameTexts::INPUT_LIMIT, 24, name, "", "", "ARMY_CREAT_NAME_SHORT",
       "ARMY_CREAT_NAME_LONG", "", D::LEGIONNAME_CHANGE_TYPE},
      {CHANGE_LEGION_ANNOUNCEMENT_MODE, X::AVATAR_CHANGE_LEGION, GameTexts::INPUT_LIMIT_ANNOUNCEMENT_SIGNATURE, 16,
       text, "", "DIALOG_ANNOUNCEMENT_ILLEGAL_MORE", "", "DIALOG_ANNOUNCEMENT_ILLEGAL_MORE", "", D::CHANGE_ARMY_NOTICE},
      {CHANGE_PLAYER_SIGNATURE_MODE, X::AVATAR_CHANGE_LEGION, GameTexts::INPUT_LIMIT_ANNOUNCEMENT_SIGNATURE, 16, text,
       "", "DIALOG_SIGNATURE_ILLEGAL_MORE", "", "DIALOG_SIGNATURE_ILLEGAL_MORE", "", D::CHANGE_SIGN_INFO},
  };
  const auto found = std::ranges::find(rows, mode, &Row::mode);
  if (found == std::end(rows)) throw std::invalid_argument(fmt::format("The advisor has no mode {}", mode));
  return *found;
}

// The base needs the layout before row_ exists, hence the second lookup; an unknown mode throws
// before anything is built.
AvatarUIBase::AvatarUIBase(AvatarArguments arguments)
    : LobbyPopUp(row(arguments.mode).layout, pictures), row_(row(arguments.mode)), given_(std::move(arguments)) {
  const auto* player = PlayerAccount::player();
  // A country handed over wins, such as one just picked in CountryUIBase; without a player it can
  // stay empty.
  if (given_.country.empty() && player) given_.country = player->nationality;
}

const Handlers& AvatarUIBase::handlers() const {
  using A = AvatarUIBase;
  static const Handlers table{{"onCountryClicked", &A::onCountryClicked},
                              {"onNextClicked", &A::onNextClicked},
                              {"onOkClicked", &A::onOkClicked},
                              {"onCancelClicked", &A::onCancelClicked}};
  return table;
}

// ---- Building

void AvatarUIBase::fill() {
  at("background").setVisible(given_.style != NO_BACKGROUND_STYLE);
  auto& said = at<UIText>(row_.allowed ? "group/titletext" : "group/content");
  said.setBalanced(true);
  if (given_.value) said.setText(*given_.value);
  if (row_.allowed) return fillInput();
  auto next = std::make_shared<Clip>(ClipKind::AvatarNext);
  next->setTouchable(false);
  next->setScale(0.5, 0.5);
  auto& group = at("group");
  constexpr double fromRight = 54, fromBottom = 62;
  // Counted from the lower right corner: a converted width of 600 gives x 546.
  next->setPosition(getAntiAdaptX(group.width()) - fromRight, getAntiAdaptY(group.height()) - fromBottom);
  group.group2D().add(next);
}

void AvatarUIBase::fillInput() {
  const auto label = [this](const std::string& button, const char* key) {
    auto* text = child<UIText>("group/" + button + "/text");
    const char* color = button == "cancel" ? LTOption::COLOR_LIGHTKHAKI : LTOption::COLOR_BROWNGREEN;
    if (text) text->setText(LT(LTString(key), LTOption::T24, color));
  };
  label("cancel", "DIALOG_CANCEL");
  label("ok", "DIALOG_OK");
  label("next", "AVATAR_Confirm");
  input_ = &at<UIInputText>("group/nametext");
  auto& field = input_->textField();
  input_->setDefaultTextFormat({"", row_.letters, 0xFFFFFF});
  field.restrict = row_.allowed;
  // Submitting the field takes the same way as the ok and next buttons.
  submitted_ = field.signalSubmit.add(this, &AvatarUIBase::confirm);
  if (!row_.asksName()) return;
  // Both name modes share a layout: a first name offers only next, a later change ok and cancel.
  const bool isFirst = row_.mode == NAMED_MODE;
  at("group/next").setVisible(isFirst);
  at("group/ok").setVisible(!isFirst);
  at("group/cancel").setVisible(!isFirst);
  at("group/free_tips").setVisible(isFirst && !GameStepManager::isOutOfGamestep());
  field.setText(suggestedName());
  showCountryFlag(at<UIImage2D>("group/country_flag"), given_.country);
}

std::string AvatarUIBase::suggestedName() const {
  const bool isRookie = row_.mode == NAMED_MODE && !GameStepManager::isOutOfGamestep();
  // A name that was handed over, as on the way back from the country list, is kept; outside the
  // rookie steps an empty one stays empty.
  if (!given_.nickname.empty() || !isRookie) return given_.nickname;
  // A store's edition draws one, where there are any to draw from.
  const bool draws =
      configuration().PACKAGE_PLATFORM != 0 && !std::exchange(RunState::instance().bPellocRandomName, true);
  // The exchange sets the flag as it reads it, so while it stays set the next call falls back to
  // NEW_NICKNAME. On platform 0 the flag is left untouched.
  const std::string drawn = draws ? GameTexts::random_pelloc_name() : "";
  return drawn.empty() ? LTString("NEW_NICKNAME") : drawn;
}

// ---- The frame

void AvatarUIBase::update(double seconds) {
  PopUI::update(seconds);
  if (!input_) return;
  takeKeys();
  checkInput();
}

// Who has a keyboard types at once, over what was suggested.
void AvatarUIBase::takeKeys() {
  const bool hasKeys = configuration().controllerType == Configuration::Controller::Keyboard;
  // Tried on each frame until the field is visible and on the effective layer, then not again, so
  // a later selection by the player is left alone.
  if (hasTakenKeys_ || !hasKeys || !input_->isEffectiveLayer() || !input_->computedVisible()) return;
  hasTakenKeys_ = true;
  auto& field = input_->textField();
  const size_t end = field.text().size();
  field.focus();
  // A suggestion of 8 bytes is selected from 0 to 8 and the first key replaces it; a name that was
  // handed over gets the cursor at 8 instead.
  field.select(given_.nickname.empty() ? 0 : end, end);
}

void AvatarUIBase::checkInput() {
  if (!*row_.tooLong) return;
  const uint32_t result = row_.check(input_->textField().text());
  // Results other than short and long count as no fault here; confirm is stricter and accepts
  // NAME_LEGAL alone.
  const char* fault = result == GameTexts::NAME_LLLEGAL_SHORT  ? row_.tooShort
                      : result == GameTexts::NAME_LLLEGAL_LONG ? row_.tooLong
                                                               : "";
  if (result != std::exchange(shownResult_, result)) {
    at<UIText>("group/error_text").setText(LT(*fault ? LTString(fault) : "", LTOption::T17, LTOption::COLOR_RED));
  }
  for (const char* name : {"group/ok", "group/next"}) {
    auto* button = child<UIButton2D>(name);
    // Runs on each frame, so a button skipped while pressed is brought up to date after its
    // release.
    if (button && !button->isPressed()) button->setEnabled(!*fault);
  }
}

// ---- Answers

void AvatarUIBase::confirm() {
  const std::string text = input_->textField().text();
  // Kept before the check, so nickname gives the typed text even if it is refused.
  given_.nickname = text;
  const uint32_t result = row_.check(text);
  if (result != GameTexts::NAME_LEGAL) {
    const char* fault = result == GameTexts::NAME_LLLEGAL_SHORT ? row_.alertShort : row_.alertLong;
    Presenter::instance().createDialog({.content = fault, .title = row_.alertTitle});
    return;
  }
  auto& presenter = Presenter::instance();
  // The waiting screen must be up before the request, as both replies act on it: one marks it
  // prepared, the other takes it down.
  presenter.createWaiting([weak = weak_from_this()] {
    // The dialog may be gone by now. If not, this pointer also keeps it alive while succeeded
    // closes it and goes on using its members.
    const auto self = std::static_pointer_cast<AvatarUIBase>(weak.lock());
    if (self && !self->disposed()) self->succeeded();
  });
  // Name modes send the text and then the country, the others the text alone.
  Value::List parameters{text};
  if (row_.asksName()) parameters.emplace_back(given_.country);
  // After a refusal the typed text is still there, below the dialog that tells why.
  D::requestData(
      row_.request, true, [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); },
      [](const op::Reply&) { Presenter::instance().destoryWaiting(); }, std::move(parameters));
}

void AvatarUIBase::succeeded() {
  const auto mode = row_.mode;
  // Not closeUI, so the callback for a dismissed dialog does not run after an answer.
  leave();
  auto* lobby = ExhibitionUIBase::instance();
  // Naming during the rookie steps finishes them; a name changed after those steps matches no
  // branch, and the dialog just closes.
  if (row_.asksName() && !GameStepManager::isOutOfGamestep()) {
    GameStepManager::instance().enterRookieGameStep(GAMESTEP::FINISHED);
  } else if (auto* clan = LegionUIBase::instance(); clan && mode == CHANGE_LEGION_ANNOUNCEMENT_MODE) {
    // Its page again, with the new notice.
    clan->setSaveWhenDispose(false);
    clan->enterCreatMode();
  } else if (mode == CHANGE_PLAYER_SIGNATURE_MODE && lobby) {
    constexpr uint32_t personal = 1, statistics = 4;
    auto page = std::make_shared<PrevLegion2DStatus>();
    page->parentViewType = personal;
    page->legion2DUIMode = statistics;
    page->key = std::to_string(RoleManager::currentRoleID());
    page->select_button = "personal_button";
    page->select_sub_button = "season_button";
    lobby->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL, false, std::move(page), false);
  }
}

void AvatarUIBase::onCountryClicked() {
  const std::string name = input_->textField().text();
  leave();
  UIViewManager::instance()->createThisDialog(make<CountryUIBase>(
      CountryUIBase::Choice{.country = given_.country, .nickname = name, .advisorMode = row_.mode, .isZone = true}));
}

// ---- Leaving

bool AvatarUIBase::mustAnswer() const {
  // Holds until the name step is complete. fillInput hides cancel in this mode, so back and a tap
  // outside are the ways left to block.
  return row_.mode == NAMED_MODE && !GameStepManager::isAvatarTutorialNameComplete();
}

void AvatarUIBase::onKeyboardBack() {
  if (!mustAnswer()) LobbyPopUp::onKeyboardBack();
}
void AvatarUIBase::onHitOut() {
  if (!mustAnswer()) LobbyPopUp::onHitOut();
}

// The callback is taken out before it runs, so closing twice calls it once. Cancel, a sent answer
// and the country button use leave and do not run it.
void AvatarUIBase::closeUI() {
  // Off the stack first: what follows may open the next dialog.
  const auto dismissed = std::exchange(given_.callback, nullptr);
  leave();
  if (dismissed) dismissed();
}

}  // namespace karvo
