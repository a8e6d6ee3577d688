/*
 * Loads the garage's pictures and layout and builds the views of a screen from them. Once the
 * resources are there, the derived screen adds its buttons and templates to the layout in
 * addParts(), the factory turns the whole into views, and built() lets the screen work with them.
 * The sale badge and its one-line discount text are shared by the derived screens.
 */
#include "screens/garage/GarageScreen.h"

#include "base/EngineSettings.h"
#include "engine/resource/LT.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/shop/Promotions.h"
#include "screens/frame/Fitting.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

void GarageScreen::startLoading() { loadResources({{"GarageUI_JSON", "assets/ui/MainUI/garage.json"}}); }

void GarageScreen::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("GarageUI_JSON"), "assets/ui/MainUI/garage.png", TextureFormat::PLAIN,
                     RenderLayer::SPRITE2D_FOREGROUND_LAYER);
  const Xml layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::GARAGE);
  // Five fit on a wide screen, and the next ones look in at its sides.
  constexpr double buttonWidth = 1136 / 5.0;
  // A fraction is intended: a width of 1136 gives exactly 5 buttons, one of 960 about 4.2.
  const double shown = UIWindow::instance()->defaultScreenResolution().x / buttonWidth;
  findView(layout, "scrollbar")->set("showcnt", std::to_string(shown));
  // Has to come before loadFromXml(), which makes views of what the layout holds by then; built()
  // in turn needs those views.
  addParts(layout);
  UIViewFactory::instace().loadFromXml(*this, layout);
  built();
  LobbyScreen::onloadResourcesCompleted();
}

UIScrollBar* GarageScreen::scrollbar() const { return child<UIScrollBar>("scrollbar"); }

std::vector<UIScrollBarButton*> GarageScreen::buttons() const {
  auto* bar = scrollbar();
  return bar ? bar->buttons() : std::vector<UIScrollBarButton*>();
}

Xml GarageScreen::addStripButton(const Xml& layout, const StripButton& button) {
  Xml view = getTemplate(layout, "sbutton");
  view->set("name", button.name);
  view->set("serialno", std::to_string(button.serialNO));
  view->set("soundname", button.soundname);
  findView(view, "text_background")->set("filename", button.textBackground);
  findView(layout, "scrollbar")->children.push_back(view);
  return view;
}

void GarageScreen::addTemplates(const Xml& layout, std::initializer_list<const char*> names) {
  for (const char* name : names) karvo::addTemplates(getTemplates(layout, name), layout);
}

std::string discountLine(uint32_t discount) {
  std::string text = GarageManager::getDiscountString(discount);
  // The discount text may hold line breaks, and the badge has one line, so they become spaces.
  for (char& letter : text) letter = letter == '\n' ? ' ' : letter;
  return text;
}

void GarageScreen::showSale(UIScrollBarButton& button, const SaleInfo* sale) {
  auto& badge = button.at("sale");
  const std::string left = !sale ? "" : sale->hasTimeLimit() ? sale->timeNum() : "0";
  // The badge keeps in param1 what it was written for: "" without a sale, "0" for a sale without
  // limit, otherwise the number left. If that and the visibility still match, the costly text
  // layout is skipped.
  if (badge.visible() == (sale != nullptr) && paramAs<std::string>(badge.param1) == left) return;
  badge.param1 = left;
  badge.setVisible(sale);
  if (!sale) return;
  auto& text = badge.at<UIText>("sale_text");
  text.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  const auto written = [&](const char* size) {
    auto discount = LT(discountLine(sale->info.discount), size, LTOption::COLOR_WHITE);
    if (!sale->hasTimeLimit()) return discount;
    return joined({discount, LT(" " + sale->timeLimit(), size, {LTOption::COLOR_WHITE, LTOption::FONT_EN})});
  };
  writeFitting(text, text.composeWidth(), {written(LTOption::T20), written(LTOption::T17)});
}

}  // namespace karvo
