/*
 * Lists the supported languages and changes the game over to the one confirmed. addRows puts a row
 * per language into the layout, and setDefault later writes the names and marks the current one. A
 * click only moves selectedButton_ and the mark. Confirming loads the new texts first, then tells
 * the server, switches the language and at last rebuilds the screens that show old texts.
 */
#include "screens/options/LanguagePage.h"

#include <algorithm>
#include <cctype>

#include "engine/resource/LT.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/RewardOps.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/social/ChannelRows.h"
#include "ui/Layout.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"Bg_Line", "Option_Button_Default", "Option_Button_Pressed",
                                    "Current_Language_Icon"};
constexpr int rowHeight = 48;

// "zh-cn" as tables and styles have it: "zh_cn".
std::string columnOf(std::string code) {
  std::ranges::replace(code, '-', '_');
  return code;
}

// Everything that is on the screen has its texts in the old language.
void onSetLanguageSucceed() {
  auto* lobby = ExhibitionUIBase::instance();
  // Without a lobby there are no screens here to rebuild.
  if (!lobby) return;
  if (auto* top = TopUIBase::instance()) top->dispose();
  // The old views go before the options are entered again, on this same page, so that they are
  // made afresh with the new texts.
  lobby->removeUIinDictionary();
  lobby->enterOptionUI(OptionViewItem::LANGUAGE_VIEW);
  ClanRows::instance().renewAllList();
  // These come from the server as ready texts.
  op::DayChallenge::getDayChallenge();
  if (PlayerAccount::instance().hasUnlockedAchievement()) {
    GameDataManager::requestData(GameDataManager::GET_ACHIEVEMENT_TYPE, true);
  }
}

void changeLanguage(const std::string& code) {
  // Offline the server is not told, but the language still changes on the device.
  if (auto* session = SessionManager::lobby(); session && session->isOnline()) {
    XMO_Set_Language message;
    message.lang = code;
    session->sendMessage(message);
  }
  // The code is set before the switch starts; the screens are rebuilt from the callback, once that
  // has succeeded.
  LTOption::setCurrentLanguageCode(code, true);
  LTOption::setLanguage(onSetLanguageSucceed);
}

}  // namespace

LanguagePage::LanguagePage(OptionUIBase& optionView) : OptionViewItem(optionView, {"language_item", pictures, true}) {}

const Handlers& LanguagePage::handlers() const {
  static const Handlers table{{"onLanguageButtonClicked", &LanguagePage::onLanguageButtonClicked},
                              {"onConfirmClicked", &LanguagePage::onConfirmClicked}};
  return table;
}

void LanguagePage::addRows(const Xml& layout) {
  int rows = 0;
  const auto& languages = GameTables::LANGUAGE_LIST();
  for (size_t index = 0; index < languages.size(); ++index) {
    // Unsupported languages leave no gap, as rows counts only those shown while param2 keeps the
    // index in the table. If the second of three is left out, the third becomes row 1 at y 48,
    // with index 2.
    if (!languages[index]["is_support"].truth()) continue;
    const auto row = getTemplate(layout, "language_button");
    row->set("name", "language_button_" + std::to_string(rows));
    row->set("param1", languages[index]["code"].text());
    row->set("param2", std::to_string(index));
    row->set("y", std::to_string(rowHeight * rows++));
    addTemplate(row, layout, "content");
  }
}

void LanguagePage::setDefault() {
  at<UIText>("confirm/text").setText(LT(LTString("COUNTRY_CONFIRM"), LTOption::T22, LTOption::COLOR_BROWNGREEN));
  scrollbar_ = &at<UIScrollBar2D>("content_group");
  scrollbar_->init(width, parentHeight() - 80);
  for (const auto& view : scrollbar_->content()->children()) {
    // The content also holds views that are no rows, such as the icon that marks the current
    // language.
    auto* row = dynamic_cast<UIButton2D*>(view.get());
    if (!row) continue;
    const auto code = paramAs<std::string>(row->param1);
    const auto name = GameTables::LANGUAGE_LIST().find("code", code)["local_name"].text();
    // Each name is written in its own language's font, whatever the current one is: "zh-cn" gives
    // "FONT_ZH_CN". The cast to unsigned char is needed because toupper is undefined for negative
    // values.
    std::string font = "FONT_" + columnOf(code);
    std::ranges::transform(font, font.begin(), [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
    const auto write = [&](const char* text, const char* colour) {
      row->at<UIText>(text).setText(LT(name, LTOption::T24, {colour, font}));
    };
    write("text", LTOption::COLOR_LIGHTKHAKI);
    write("text_focused", LTOption::COLOR_WHITE);
    // Only the row of the current language goes on to be marked and scrolled to.
    if (code != LTOption::getCurrentLanguageCode()) continue;
    setLanguageButtonClicked(*row);
    showRow(*row);
  }
}

// In the middle of the list, as far as that goes.
void LanguagePage::showRow(const UIButton2D& row) {
  const double all = scrollbar_->content()->height(), seen = scrollbar_->height();
  // In a list of 960 with 400 in view, a row centred at 500 gives 300, one at 100 gives 0 and one
  // at 940 gives 560. The inner max keeps the upper bound from falling below zero when the list is
  // shorter than the view.
  const double offset = std::clamp(row.centerY() - seen / 2, 0.0, std::max(0.0, all - seen));
  scrollbar_->moveContent(-scrollbar_->getAntiAdaptY(offset));
}

void LanguagePage::onLanguageButtonClicked(UIButton2D* row) {
  // Letting go after a drag also ends on a row, and must not select it.
  if (!row || scrollbar_->dragHappened()) return;
  UIViewManager::instance()->playSound(row->soundname);
  setLanguageButtonClicked(*row);
}

// Shared by the click and by setDefault, which is why the sound is left to the click. The old row
// loses its highlight first, so choosing the same row again leaves it lit.
void LanguagePage::setLanguageButtonClicked(UIButton2D& row) {
  if (selectedButton_) selectedButton_->at("text_focused").setVisible(false);
  selectedButton_ = &row;
  auto& name = row.at<UIText>("text_focused");
  name.setVisible(true);
  auto& mark = scrollbar_->content()->at("current_language_icon");
  mark.setVisible(true);
  // The mark stands beside the name, not the button: a name 100 wide puts it 75 design units right
  // of the centre.
  mark.setX(row.centerX() + mark.getAdaptX(name.textWidth() / 2 + 25));
  mark.setY(row.y() + mark.getAdaptY(10));
}

void LanguagePage::onConfirmClicked() {
  // Nothing is selected if the current language has no row and none was clicked.
  if (!selectedButton_) return;
  // The code is copied into the callback, which therefore does not depend on the row still being
  // there when the texts arrive.
  const auto code = paramAs<std::string>(selectedButton_->param1);
  if (code.empty()) return;
  // The old language stays until the new one's texts are there.
  StaticDataMapping::instance()->loadMapping("string_" + columnOf(code), [code] { changeLanguage(code); });
}

}  // namespace karvo
