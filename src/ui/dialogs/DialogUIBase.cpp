/*
 * Builds a message or question box from a layout chosen by its mode, fills in its texts and turns
 * the player's reaction into one of two callbacks. startLoading asks for the pictures; once they
 * are there, onloadResourcesCompleted registers them, builds the layout and writes labels, title
 * and content. From then on, the buttons, the back key and touches outside end in onYesClicked or
 * onNoClicked. The energy box alone goes on changing, as update compares the current energy with
 * what is shown. Sizes written here are design units, which getAdaptX and getAdaptY convert for
 * the views.
 */
#include "ui/dialogs/DialogUIBase.h"

#include <fmt/format.h>

#include <stdexcept>

#include "base/Configuration.h"
#include "engine/resource/ByteArrayLoader.h"
#include "media/Input.h"
#include "ui/ApplicationManager.h"
#include "ui/UIHooks.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {
// From the top of a box to where its content may begin, in design units.
constexpr double titleHeight = 65;
}

// A null text means that the label is not written from the table; in ENERGY_MODE updateEnergy
// writes the one on the yes button.
struct DialogUIBase::Row {
  uint32_t mode;
  std::string_view layout;
  bool answersYes;  // to the back key and to a touch outside
  const char* yesText;
  const char* noText;
};

const DialogUIBase::Row& DialogUIBase::row(uint32_t mode) {
  static constexpr Row rows[] = {
      {ALERT_MODE, XMLResourcesBase::ALERT, true, "DIALOG_OK", nullptr},
      {DIALOG_YES_MODE, XMLResourcesBase::DIALOG, false, "DIALOG_YES", "DIALOG_NO"},
      {DIALOG_NO_MODE, XMLResourcesBase::DIALOG, false, "DIALOG_YES", "DIALOG_NO"},
      {ENJOY_MODE, XMLResourcesBase::ENJOY, false, "AVATAR_RATE_BUTTON2", "AVATAR_RATE_BUTTON1"},
      {ENERGY_MODE, XMLResourcesBase::DIALOG_ENERGY, false, nullptr, nullptr},
      {NO_CLOSE_MODE, XMLResourcesBase::ALERT, true, "DIALOG_OK", nullptr},
      {CHANGE_ACCOUNT_MODE, XMLResourcesBase::DIALOG, false, "DIALOG_YES", "DIALOG_NO"},
      {SERVER_BONUS_MODE, XMLResourcesBase::ALERT, true, "DIALOG_COLLECT", nullptr},
      {BIND_ACCOUNT_MODE, XMLResourcesBase::DIALOG, false, "DIALOG_YES", "DIALOG_NO"},
  };
  // The mode numbers have gaps, so the row is searched for and not indexed.
  for (auto& one : rows) {
    if (one.mode == mode) return one;
  }
  throw std::invalid_argument(fmt::format("No dialog has the mode {}", mode));
}

// The mode is read back from its row, so an unknown one throws here, before the key listener is
// added, and later lookups find their row.
DialogUIBase::DialogUIBase(std::string contentKey, uint32_t mode, std::string title, std::string content,
                           uint32_t style, std::function<void()> callback1, std::function<void()> callback2,
                           DialogExtras extras)
    : contentKey_(std::move(contentKey)),
      mode_(row(mode).mode),
      title_(std::move(title)),
      content_(std::move(content)),
      style_(style),
      callback1_(std::move(callback1)),
      callback2_(std::move(callback2)),
      extras_(std::move(extras)),
      outside_(*this, [this] {
        if (auto* manager = UIViewManager::instance()) manager->playSound("clicked");
        ApplicationManager::saveOperating(name(), name(), "handleTouchEvent");
        answerBack();
      }) {
  isMolecule = true;
  setName("dialog");
  layer = extras_.layer;
  layoutBorder = CENTER_BORDER;
  addEventListener(UIEventType::KEYBOARD, this, &DialogUIBase::onBack);
}

const Handlers& DialogUIBase::handlers() const {
  static const Handlers table{{"onYesClicked", &DialogUIBase::onYesClicked},
                              {"onNoClicked", &DialogUIBase::onNoClicked}};
  return table;
}

// ---- Files

std::vector<UIViewResource> DialogUIBase::pictures() {
  std::vector<UIViewResource> list;
  auto add = [&](std::string key, const std::string& file) {
    list.push_back({std::move(key), "assets/baseui/" + file + ".png"});
  };
  for (auto* name : {"Halo", "BackGround_Big", "BackGround_Small", "BackGround_Mini", "Dialog_Button_Disable",
                     "Dialog_NoButton_BackGround", "Dialog_NoButton_Pressed", "Dialog_YesButton_BackGround",
                     "Dialog_YesButton_Pressed", "Girl", "Star", "About_Button_BackGround", "About_Button_Press",
                     "EnergyButton_BackGround", "EnergyButton_Disable", "EnergyButton_Press", "BackGround_Energy"}) {
    add(name, std::string("dialog/") + name);
  }
  // The key is the same for either file, so whatever asks for it need not know which one was
  // chosen.
  auto& usesSina = UIHooks::instance().usesSinaIcon;
  add("FaceBook_Icon", usesSina && usesSina() ? "dialog/sina_icon" : "dialog/FaceBook_Icon");
  if (configuration().isAndroidDevice) add("Google_Icon", "dialog/Google_Icon");
  return list;
}

std::vector<std::string> DialogUIBase::resourcesURL() {
  std::vector<std::string> urls;
  for (auto& picture : pictures()) urls.push_back(picture.url);
  // pictures() names this file on Android alone. With this line the list holds it once on either
  // platform.
  if (!configuration().isAndroidDevice) urls.push_back("assets/baseui/dialog/Google_Icon.png");
  return urls;
}

void DialogUIBase::preloadResource() {
  for (auto& picture : pictures()) ByteArrayLoader::load(picture.url);
}

// All that the lobby and battles keep at hand, so that the dialog appears at once, and what only one kind has.
std::vector<UIViewResource> DialogUIBase::ownPictures() const {
  // Used both to ask for the pictures and to register them, so both calls must give the same keys.
  auto list = pictures();
  if (mode_ != ENERGY_MODE) return list;
  for (const char* key : {"Close_Button", "Close_Button_Pressed"}) {
    list.push_back({key, fmt::format("assets/baseui/sign/{}.png", key)});
  }
  return list;
}

void DialogUIBase::startLoading() { loadResources(ownPictures()); }

// ---- Building

void DialogUIBase::onloadResourcesCompleted() {
  // Registered before the layout is loaded, so that the views built from it can find their
  // pictures. Girl and Star get further keys as well: Star_1 to Star_5 share one picture.
  for (auto& picture : ownPictures()) addResource(picture.key, getBitmapDataResource(picture.key));
  addResource("Dialog_Girl", getBitmapDataResource("Girl"));
  for (int i = 1; i <= 5; ++i) addResource(fmt::format("Star_{}", i), getBitmapDataResource("Star"));

  const Row& form = row(mode_);
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(form.layout));
  // A layout may lack her, so the result is tested for null.
  if (auto* girl = child("gril")) {
    girl->setVisible(haveGirl());
    // Without her the room over the box is empty, and the box alone takes the middle.
    if (!haveGirl()) setAlignPointY(-at("background_big").y() / 2);
  }
  // The rating box keeps the texts of its row. In other modes a caller's text takes precedence,
  // provided the row has a text for that button.
  const bool isFixed = mode_ == ENJOY_MODE;
  if (form.yesText) label("yes", isFixed || extras_.yesText.empty() ? form.yesText : extras_.yesText);
  if (form.noText) label("no", isFixed || extras_.noText.empty() ? form.noText : extras_.noText);

  // Only the pictures change places here, not the handlers; label() swaps the text colours to
  // match.
  if (mode_ == DIALOG_NO_MODE) {
    for (auto [button, kind] : {std::pair("yes", "No"), std::pair("no", "Yes")}) {
      at<UIImage2D>(fmt::format("{}/default", button)).setFileName(fmt::format("Dialog_{}Button_BackGround", kind));
      at<UIImage2D>(fmt::format("{}/pressed", button)).setFileName(fmt::format("Dialog_{}Button_Pressed", kind));
    }
  }
  if (mode_ == ENERGY_MODE) {
    at("yes").setY(getAdaptY(200));
    at("background_small").setVisible(true);
    at("background_big").setVisible(false);
  }
  showTitle();
  // showContent puts the halo round the box it picks, but returns earlier in ENJOY_MODE, in
  // ENERGY_MODE and for an empty content. The halo then stays as it is set here.
  surround(at(mode_ == ENERGY_MODE ? "background_small" : "background_big"));
  showContent();
  // Comes after showContent, whose text stands in until the current energy is known.
  if (mode_ == ENERGY_MODE) updateEnergy();
  reCalcRect();
  UIViewContainer2D::onloadResourcesCompleted();
}

void DialogUIBase::label(std::string_view button, const std::string& key, const LTValues& values) {
  // The yes button has the dark letters in the usual modes, the no button in DIALOG_NO_MODE,
  // because there each has the other's picture.
  const bool isDark = (button == "yes") != (mode_ == DIALOG_NO_MODE);
  at<UIText>(fmt::format("{}/text", button))
      .setText(
          LT(LTString(key), LTOption::T26, isDark ? LTOption::COLOR_BROWNGREEN : LTOption::COLOR_LIGHTKHAKI, values));
}

void DialogUIBase::showTitle() {
  auto& view = at<UIText>("titletext");
  const bool isRating = mode_ == ENJOY_MODE || mode_ == ENERGY_MODE;
  const bool isAccount = mode_ == CHANGE_ACCOUNT_MODE || mode_ == BIND_ACCOUNT_MODE;
  const bool isJapanese = mode_ == ENJOY_MODE && LTOption::getCurrentLanguageCode() == "ja" && !title_.empty();
  LTOptions options{LTOption::COLOR_WHITE};
  // Account questions, and rating or energy boxes without a title, align right at the place the
  // layout gives. A rating or energy box with a title gets no alignment at all. The other modes
  // are placed here, with a narrower line beside the girl: 309 units in place of 443.
  if (isAccount || (isRating && title_.empty())) {
    options.names.push_back(LTOption::ALIGN_RIGHT);
  } else if (!isRating) {
    options.names.push_back(haveGirl() ? LTOption::ALIGN_RIGHT : LTOption::ALIGN_CENTER);
    view.setX(getAdaptX(haveGirl() ? 180.5 : 45));
    view.setComposeWidth(haveGirl() ? 309 : 443);
  }
  // Tries smaller letters until the title fits its line. T30 is the last and stays even if the
  // title is still too wide.
  for (const char* size : {isJapanese ? LTOption::T40 : LTOption::T45, LTOption::T40, LTOption::T35, LTOption::T30}) {
    view.setText(LT(LTString(title_.empty() ? usualTitle() : title_), size, options));
    if (view.textWidth() <= view.composeWidth()) break;
  }
}

// What is no danger has a title of its own, such as PHOTO_SAVED_TITLE.
std::string DialogUIBase::usualTitle() const {
  const std::string own = contentKey_ + "_TITLE";
  // A text equal to its key is taken as missing. What is returned is again a key, which showTitle
  // looks up.
  return LTString(own) == own ? "DIALOG_TITLE" : own;
}

void DialogUIBase::showContent() {
  // Without content the box keeps the size and button places of its layout.
  if (content_.empty()) return;
  auto& view = at<UIText>("content");
  const std::string& text = LTString(content_);
  const LTOptions khaki{LTOption::COLOR_LIGHTKHAKI}, mixed{LTOption::COLOR_LIGHTYELLOW, LTOption::FONT_MIX};
  auto& hooks = UIHooks::instance();

  if (mode_ == ENJOY_MODE) {
    const double most = hooks.energy ? hooks.energy().maximum : 0;
    view.setText(LT(text, LTOption::T26, khaki, {{"diamond", most, LTOption::NUMBER_FUEL}}));
    return;
  }
  // Wrapping has to be on before the text is set, because the number of lines decides the letter
  // and box size below.
  view.setWordWrap(true);
  view.setBalanced(true);
  if (mode_ == ENERGY_MODE) {
    view.setText(LT(text, LTOption::T26, khaki));
    return;
  }
  LTValues values;
  // A binding question shows the account from the hook, or an empty one without it. A change of
  // account shows the nickname and level that the caller passed in `extras_`.
  if (mode_ == CHANGE_ACCOUNT_MODE || mode_ == BIND_ACCOUNT_MODE) {
    UIHooks::Account account;
    if (mode_ == BIND_ACCOUNT_MODE) {
      if (hooks.account) account = hooks.account();
    } else {
      account.nickname = extras_.obj["nickname"].text();
      account.level = static_cast<uint32_t>(extras_.obj["level"].integer());
    }
    values = {
        {"nick", LTName(account.nickname), LTOption::T26, mixed},
        {"level",
         fmt::format("{}{}", LTString("TOP_LVL"), account.level),
         LTOption::T26,
         {LTOption::COLOR_LIGHTBLUE, LTOption::FONT_MIX}},
    };
    if (mode_ == BIND_ACCOUNT_MODE) {
      values.entries.push_back({"UserID", std::to_string(account.roleId), LTOption::T26, khaki});
      values.entries.push_back({"GameCenterName", account.gameCenterName, LTOption::T26, khaki});
    }
  }
  // A server's notice may be long: its letters shrink before its lines touch.
  struct Size {
    const char* style;
    size_t lines;
  };
  // Each style has a largest number of lines. A text that takes 8 lines in T22 goes on to T18,
  // which allows 9. T16 is kept even above its 12.
  for (auto [style, most] : {Size{LTOption::T26, 6}, {LTOption::T22, 7}, {LTOption::T18, 9}, {LTOption::T16, 12}}) {
    view.clear();
    view.setVSpaceRatio(UIText::SPACE_RATIO);
    view.setText(LT(text, style, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}, values));
    if (view.numLines() <= most) break;
  }
  fitToContent(view);
}

// The smallest box that holds the lines, and these in the middle between its title and its buttons.
void DialogUIBase::fitToContent(UIText& content) {
  struct Size {
    const char* background;
    double buttons;
  };
  const size_t lines = content.numLines();
  // Up to three lines take the mini box with buttons at 300, four the small one at 360. Five or
  // more take the big one at 410, and so does a text without lines.
  const Size size = lines >= 1 && lines <= 3 ? Size{"background_mini", 300}
                    : lines == 4             ? Size{"background_small", 360}
                                             : Size{"background_big", 410};
  for (auto* name : {"background_mini", "background_small", "background_big"}) {
    const bool isShown = std::string_view(name) == size.background;
    at(name).setVisible(isShown);
    // A hidden box must not count towards the dialog's own rectangle, or that would stay as large
    // as the biggest.
    at(name).rectContribute = isShown;
  }
  for (auto* name : {"yes", "no"}) {
    // A layout with a single button has no second one to move.
    if (auto* button = child(name)) button->setY(getAdaptY(size.buttons));
  }
  const auto& box = at<UIImage2D>(size.background);
  // The box stands in view units, so its top is turned back before design units are added. With a
  // top of 0, buttons at 300 and a text 75 high, the text starts at (65 + 300 - 75) / 2 = 145,
  // with 80 units free above and below.
  const double titleEnd = getAntiAdaptY(box.y()) + titleHeight;
  content.setX(box.x() + (box.width() - getAdaptX(content.textWidth())) / 2);
  content.setY(getAdaptY((titleEnd + size.buttons - content.textHeight()) / 2));
  surround(box);
}

// A soft shadow lifts the box from whatever lies behind.
void DialogUIBase::surround(const UIView& box) {
  constexpr double edge = 44;
  auto& halo = at<UIImage2D>("halo");
  // The size is set in design units but the place in view units, hence the two directions of
  // conversion. A box 500 units wide gets a halo of 588 that starts 44 to its left.
  halo.setXmlWidth(getAntiAdaptX(box.width()) + 2 * edge);
  halo.setXmlHeight(getAntiAdaptY(box.height()) + 2 * edge);
  halo.setX(box.x() - getAdaptX(edge));
  halo.setY(box.y() - getAdaptY(edge));
}

// ---- Answers

void DialogUIBase::onYesClicked(UIView*) {
  // Copied out because dispose clears both callbacks, and the dialog may be disposed of before the
  // answer is called.
  auto answer = callback1_;
  // Off the stack first: an answer may open the next dialog.
  if (mode_ != NO_CLOSE_MODE) UIViewManager::instance()->destoryThisDialog(this);
  if (answer) answer();
}

void DialogUIBase::onNoClicked(UIView*) {
  auto answer = callback2_;
  UIViewManager::instance()->destoryThisDialog(this);
  if (answer) answer();
}

// Boxes with one button answer yes, questions answer no. NO_CLOSE_MODE answers yes, so the back
// key and a touch outside leave it open as well.
void DialogUIBase::answerBack() { row(mode_).answersYes ? onYesClicked(nullptr) : onNoClicked(nullptr); }

void DialogUIBase::onBack(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  if (!key) return;
  // The battle opens its quit question on either key, so either closes it.
  const bool isQuitting = contentKey_ == "HUD_GAMEOUT" || contentKey_ == "HUD_FAK_GAMEOUT";
  if (key->keycode == Key::Escape || (isQuitting && key->keycode == Key::Menu)) answerBack();
}

// ---- The frame

void DialogUIBase::update(double seconds) {
  UIViewContainer2D::update(seconds);
  outside_.update(seconds);
  // Frames can pass before the layout is built, and until then there is no yes button to write to.
  if (mode_ == ENERGY_MODE && child("yes")) updateEnergy();
}

// Runs at every frame, so it remembers the state and the time last shown and sets texts anew only
// when one of them changes.
void DialogUIBase::updateEnergy() {
  auto& hooks = UIHooks::instance();
  if (!hooks.energy) return;
  const auto energy = hooks.energy();
  auto& yes = at<UIButton2D>("yes");
  auto& content = at<UIText>("content");
  if (energy.current >= energy.maximum) {
    if (energyState_ == EnergyState::Full) return;
    energyState_ = EnergyState::Full;
    // Forgotten so that the countdown is written again once energy drops below the maximum, even
    // if it reads the same as before.
    lastTime_.clear();
    yes.setDisabled();
    content.setText(LT(LTString("ENERGY_FULL_CONTENT"), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
    label("yes", "ENERGY_FULL_TANK");
    return;
  }
  // Reached from None at the first call or from Full after energy was spent; the button becomes
  // usable again and shows the price.
  if (energyState_ != EnergyState::Restore) {
    energyState_ = EnergyState::Restore;
    yes.setDefault();
    label("yes", "ENERGY_CLICK_DIAMOND", {{"diamond", energy.price, LTOption::NUMBER_DIAMOND}});
  }
  const auto time = hooks.showTime ? hooks.showTime(energy.resumeTime) : std::string();
  if (time == lastTime_) return;
  lastTime_ = time;
  content.setText(LT(LTString("ENERGY_CLICK_TIME"), LTOption::T26, LTOption::COLOR_LIGHTKHAKI,
                     {{"time", time, LTOption::T26, LTOption::COLOR_WHITE}, {"energy", 1, LTOption::NUMBER_FUEL}}));
}

void DialogUIBase::dispose() {
  // The outside touch calls back into this dialog, so it stops before the callbacks are dropped
  // and the base is taken down.
  outside_.stop();
  callback1_ = callback2_ = nullptr;
  UIViewContainer2D::dispose();
}

}  // namespace karvo
