/*
 * Fills a turning panel with one page for each sale and passes a tap on to the sale screen.
 * `TurningPanel` has the pages added and filled through the overrides here, and `update` then
 * keeps the countdowns going. Pages and sales are matched by index alone, so `sales_` must keep
 * its order.
 */
#include "screens/shop/MainSaleButtonUIBase.h"

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/TopUIBase.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

namespace {

constexpr TurningPanel::Look look{
    .layout = XMLResourcesBase::MAIN_SALE_BUTTON,
    .pictures = {"Main_Left_Sale_Icon", "Main_Left_Sale_Icon2"},
    .pages = "scrollbar",
    .firstTurn = 5000,
};

}  // namespace

const Handlers& MainSaleButtonUIBase::handlers() const {
  static const Handlers table{{"onSaleButtonClicked", &MainSaleButtonUIBase::onSaleButtonClicked}};
  return table;
}

MainSaleButtonUIBase::MainSaleButtonUIBase(MainUIBase& parentView)
    : TurningPanel(parentView, look), sales_(Sales::instance().salesMessageOfPromotions) {}

void MainSaleButtonUIBase::addPages(const Xml& layout) {
  for (size_t i = 0; i < sales_.size(); ++i) addPage(layout, "sbutton");
}

void MainSaleButtonUIBase::fill() {
  for (size_t i = 0; i < sales_.size(); ++i) {
    const auto* page = pages()[i];
    const auto& sale = sales_[i];
    const uint32_t discount = sale->info.discount;
    const auto percent = [&](const char* style) {
      // From 100 percent on, a fixed title takes the place of the number.
      return LT(discount >= 100 ? LTString("DISCOUNT_TITLE_2") : GarageManager::getDiscountString(discount), style,
                {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT});
    };
    writeFitting(page->at<UIText>("discount"), 100,
                 {percent(LTOption::T24), percent(LTOption::T20), percent(LTOption::T17)});
    const auto title = [&](const char* style) {
      return LT(LTString(sale->info.topic_title), style,
                {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT});
    };
    writeFitting(page->at<UIText>("content"), 160, {title(LTOption::T24), title(LTOption::T20), title(LTOption::T17)});
    page->at<UIText>("time").setShadow(ShadowFilter{});
    // The button carries its sale, so the click handler needs no page number.
    page->at("go_button").param1 = sale;
  }
}

void MainSaleButtonUIBase::update(double seconds) {
  TurningPanel::update(seconds);
  if (!isBuilt() || pages().empty()) return;
  // This asks the current list of promotions and not `sales_`, so the panel can vanish while its
  // pages remain. One sale of small items, or one with a layout of its own, is enough to keep it
  // visible.
  scrollbar().setVisible(std::ranges::any_of(Sales::instance().salesMessageOfPromotions, [](const auto& sale) {
    return Sales::isSmallItemSalesType(sale->info.sales_type) || !sale->info.xml_conf.empty();
  }));
  updateText();
}

void MainSaleButtonUIBase::updateText() {
  // The time is in milliseconds: 4999 and 4000 both give second 4, and the texts are left alone.
  // The first sale sets the beat for all pages. `front` needs a sale, which the test for pages in
  // `update` ensures.
  const int64_t second = sales_.front()->endTime() / 1000;
  if (std::exchange(shownSecond_, second) == second) return;
  for (size_t i = 0; i < sales_.size(); ++i) {
    pages()[i]->at<UIText>("time").setText(LT(GameTexts::getShowTimeString(double(sales_[i]->endTime())), LTOption::T20,
                                              {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  }
}

void MainSaleButtonUIBase::onSaleButtonClicked(UIButton2D* button) {
  const auto sale = button ? paramAs<Shared<SaleInfo>>(button->param1) : nullptr;
  const auto* top = TopUIBase::instance();
  // Letting go after a drag must not count as a tap on the offer, and nothing opens while the top
  // bar is in camera mode.
  if (!sale || scrollbar().dragHappened() || (top && top->isCamera)) return;
  Presenter::instance().open(Screen::Sale, {.mode = SCREEN_MODE::SALES,
                                            .type = sale->info.sales_type,
                                            .subType = sale->info.sales_sub_type,
                                            .modelId = sale->info.sales_model_id});
}

}  // namespace karvo
