/*
 * Lays out the about screen once its resources are loaded, writes the centre text and keeps the
 * addresses of the legal pages in pages_. The handlers table ties button names to methods, and a
 * click passes the stored address, or the credits screen, to the Presenter.
 */
#include "screens/options/AboutUIBase.h"

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "screens/frame/Screens.h"
#include "screens/options/Wall.h"
#include "ui/display/UIText.h"

namespace karvo {

const Handlers& AboutUIBase::handlers() const {
  static const Handlers table{{"onEula_Clicked", &AboutUIBase::onEula_Clicked},
                              {"onPrivicyPolicy_Clicked", &AboutUIBase::onPrivicyPolicy_Clicked},
                              {"onTermsOfService_Clicked", &AboutUIBase::onTermsOfService_Clicked},
                              {"onCredit_Clicked", &AboutUIBase::onCredit_Clicked}};
  return table;
}

void AboutUIBase::startLoading() { loadResources({Wall::description}); }

void AboutUIBase::onloadResourcesCompleted() {
  // The views must be built before at() can find the text among them.
  Wall::build(*this, ScreenTable::layout(Screen::About));
  at<UIText>("content/about_text")
      .setText(LT(LTString("ABOUT_CENTER"), LTOption::T26, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_JUSTIFY}));
  // Read here once, so the buttons open what was current when the screen was built.
  pages_ = LegalPages::current();
  OnlyOne::onloadResourcesCompleted();
}

void AboutUIBase::onEula_Clicked() { Presenter::instance().openAddress(pages_.EULAURL); }
void AboutUIBase::onPrivicyPolicy_Clicked() { Presenter::instance().openAddress(pages_.PPURL); }
void AboutUIBase::onTermsOfService_Clicked() { Presenter::instance().openAddress(pages_.TOSURL); }
void AboutUIBase::onCredit_Clicked() {
  // In a web browser a click here does nothing.
  if (!configuration().isWebBrowser) Presenter::instance().open(Screen::Credit);
}

}  // namespace karvo
