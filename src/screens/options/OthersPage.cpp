/*
 * Shows the rolling credits and three buttons for the legal pages. The constant credits does the
 * work for the rows: it adds them to the layout in addRows and writes them in setDefault. The
 * addresses are taken into pages_ once, and serve both to enable the buttons and to open a page.
 * update keeps the credits moving upward.
 */
#include "screens/options/OthersPage.h"

#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"About_Text_Bg", "Bg_Line", "Option_Button_Default", "Option_Button_Pressed",
                                    "Option_Button_Disabled"};
constexpr Credits credits{"about_text_button", "content", 32, LTOption::T22};

}  // namespace

OthersPage::OthersPage(OptionUIBase& optionView) : OptionViewItem(optionView, {"others_item", pictures}) {}

const Handlers& OthersPage::handlers() const {
  static const Handlers table{{"onEula_Clicked", &OthersPage::onEula_Clicked},
                              {"onPrivicyPolicy_Clicked", &OthersPage::onPrivicyPolicy_Clicked},
                              {"onTermsOfService_Clicked", &OthersPage::onTermsOfService_Clicked}};
  return table;
}

void OthersPage::addRows(const Xml& layout) { credits.addRows(layout); }

void OthersPage::setDefault() {
  pages_ = LegalPages::current();
  scrollbar_ = &at<UIScrollBar2D>("about_list");
  scrollbar_->init(386, parentHeight());
  credits.write(*scrollbar_->content());
  at<UIText>("protocol_text")
      .setText(LT(LTString("ABOUT_CENTER"), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  for (const auto& [name, key, address] : {std::tuple{"user_button", "ABOUT_EULA", &LegalPages::EULAURL},
                                           {"seccecy_button", "ABOUT_PRIVICY_POLICY", &LegalPages::PPURL},
                                           {"service_button", "ABOUT_TERMS_OF_SERVICE", &LegalPages::TOSURL}}) {
    auto& button = at<UIButton2D>(name);
    button.at<UIText>("text").setText(LT(LTString(key), LTOption::T22, LTOption::COLOR_BROWNGREEN));
    // An empty address disables its button, as its handler would have nothing to open.
    button.setEnabled(!(pages_.*address).empty());
  }
}

void OthersPage::update(double seconds) {
  constexpr double speed = 100, pause = 50;
  // Null until setDefault has run, so an update before that moves nothing.
  auto* rows = scrollbar_ ? scrollbar_->content() : nullptr;
  if (rows) {
    // The step depends on time, not on frames: at 100 design units a second, 0.02 seconds move the
    // rows up by 2.
    rows->setY(rows->y() - rows->getAdaptY(speed * seconds));
    // Once the whole content has passed the top edge, it starts again 50 units below the bottom
    // one, which leaves a short pause.
    if (rows->y() < -rows->height()) rows->setY(scrollbar_->height() + rows->getAdaptY(pause));
  }
  OptionViewItem::update(seconds);
}

void OthersPage::onEula_Clicked() { Presenter::instance().openAddress(pages_.EULAURL); }
void OthersPage::onPrivicyPolicy_Clicked() { Presenter::instance().openAddress(pages_.PPURL); }
void OthersPage::onTermsOfService_Clicked() { Presenter::instance().openAddress(pages_.TOSURL); }

}  // namespace karvo
