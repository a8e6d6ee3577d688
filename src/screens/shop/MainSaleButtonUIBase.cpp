#include "screens/shop/MainSaleButtonUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "media/display/DisplayShape.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/TopUIBase.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"Main_Left_Button_BackGround", "Main_Left_Button_BackGround2",
                                    "Main_Left_Button_Pressed", "Main_Left_Sale_Icon", "Main_Left_Sale_Icon2"};
constexpr int64_t THROW_PAGE_MILL_SEC = 10000, firstTurn = 5000;
constexpr double slideSeconds = 0.5;

}  // namespace

const Handlers& MainSaleButtonUIBase::handlers() const {
  static const Handlers table{{"onSaleButtonClicked", &MainSaleButtonUIBase::onSaleButtonClicked}};
  return table;
}

void MainSaleButtonUIBase::startLoading() {
  nextTurn_ = frameTime() + firstTurn;
  std::vector<UIViewResource> files;
  for (const std::string picture : pictures) {
    files.push_back({picture, fmt::format("assets/baseui/main/{}.png", picture)});
  }
  loadResources(files);
}

void MainSaleButtonUIBase::onloadResourcesCompleted() {
  for (const char* picture : pictures) addResource(picture, getBitmapDataResource(picture));
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::MAIN_SALE_BUTTON);
  sales_ = Sales::instance().salesMessageOfPromotions;
  for (size_t i = 0; i < sales_.size(); ++i) {
    const auto page = getTemplate(layout, "sbutton");
    page->set("name", fmt::format("button_{:02}", i + 1));
    page->set("serialno", std::to_string(i));
    addTemplate(page, layout, "scrollbar");
  }
  UIViewFactory::instace().loadFromXml(*this, layout);
  scrollbar_ = &at<UIScrollBarView>("scrollbar");
  setText();
  scrollbar_->scrollable = sales_.size() > 1;
  const auto mask = std::make_shared<DisplayShape>();
  mask->setFill(0xFFFFFF);
  mask->rectangle(0, 0, 225, 400);
  scrollbar_->group2D().add(mask);
  scrollbar_->group2D().setMask(mask);
  parentView_.addChild(shared_from_this());
  setX(-width());
  playShowAnimation();
  MainPanel::onloadResourcesCompleted();
}

void MainSaleButtonUIBase::setText() {
  for (auto* page : scrollbar_->views()) {
    const auto& sale = sales_[page->serialNO];
    const uint32_t discount = sale->info.discount;
    page->at<UIText>("discount")
        .setText(LT(discount >= 100 ? LTString("DISCOUNT_TITLE_2") : fmt::format("{:.1f}", discount / 10.0),
                    LTOption::T30, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
    const auto title = [&](const char* style) {
      return LT(LTString(sale->info.topic_title), style,
                {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT});
    };
    writeFitting(page->at<UIText>("content"), 160, {title(LTOption::T24), title(LTOption::T20), title(LTOption::T17)});
    page->at<UIText>("time").setShadow(ShadowFilter{});
    page->at("go_button").param1 = sale;
  }
}

void MainSaleButtonUIBase::update(double seconds) {
  MainPanel::update(seconds);
  if (!scrollbar_ || scrollbar_->views().empty()) return;
  scrollbar_->setVisible(std::ranges::any_of(Sales::instance().salesMessageOfPromotions, [](const auto& sale) {
    return Sales::isSmallItemSalesType(sale->info.sales_type) || !sale->info.xml_conf.empty();
  }));
  if (frameTime() >= nextTurn_) {
    nextTurn_ = frameTime() + THROW_PAGE_MILL_SEC;
    if (!scrollbar_->isPressed() && !scrollbar_->dragHappened()) turnPage();
  }
  updateText();
}

// The page in view becomes the first, and the next one slides in.
void MainSaleButtonUIBase::turnPage() {
  const auto pages = scrollbar_->views();
  if (pages.size() < 2) return;
  const auto shown = std::ranges::min_element(pages, {}, [](const auto* page) { return std::abs(page->x()); });
  const uint32_t first = (*shown)->serialNO, count = static_cast<uint32_t>(pages.size());
  for (auto* page : pages) page->serialNO = (page->serialNO + count - first) % count;
  scrollbar_->finishAddButtons();
  scrollbar_->throwToPage(1);
}

void MainSaleButtonUIBase::updateText() {
  const auto saleOf = [](const UIView& page) { return paramAs<Shared<SaleInfo>>(page.at("go_button").param1); };
  const auto pages = scrollbar_->views();
  const int64_t second = saleOf(*pages.front())->endTime() / 1000;
  if (std::exchange(shownSecond_, second) == second) return;
  for (auto* page : pages) {
    page->at<UIText>("time").setText(LT(GameTexts::getShowTimeString(double(saleOf(*page)->endTime())), LTOption::T20,
                                        {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  }
}

void MainSaleButtonUIBase::onSaleButtonClicked(UIButton2D* button) {
  const auto sale = button ? paramAs<Shared<SaleInfo>>(button->param1) : nullptr;
  const auto* top = TopUIBase::instance();
  if (!sale || scrollbar_->dragHappened() || (top && top->isCamera)) return;
  Presenter::instance().open(Screen::Sale, {.mode = SCREEN_MODE::SALES,
                                            .type = sale->info.sales_type,
                                            .subType = sale->info.sales_sub_type,
                                            .modelId = sale->info.sales_model_id});
}

// ---- Sliding in and out

void MainSaleButtonUIBase::playShowAnimation() {
  UIWindow::instance()->juggler().tween(this, slideSeconds, {{TweenField::x, 0}});
}

void MainSaleButtonUIBase::playHideAnimation(std::function<void()> hidden) {
  hidden_ = std::move(hidden);
  auto& juggler = UIWindow::instance()->juggler();
  juggler.removeTweens(this);
  juggler.tween(this, slideSeconds, {{TweenField::x, -width()}})->onComplete = [this] {
    if (!disposed()) dispose();
  };
}

void MainSaleButtonUIBase::dispose() {
  const auto hidden = std::exchange(hidden_, nullptr);
  UIWindow::instance()->juggler().removeTweens(this);
  MainPanel::dispose();
  if (hidden) hidden();
}

}  // namespace karvo
