/*
 * Shows the running events as pages that turn, with one button for the event in view. Events and
 * pages share their index: addPages() makes a page for each event, and setText() fills them in the
 * same order. Each page keeps its event in the param1 of its own "go_button"; onScroll() copies it
 * to the panel's button, from which onGoButtonClicked() opens the sale.
 */
#include "screens/frame/Billboard.h"

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

namespace {

constexpr TurningPanel::Look look{
    .layout = XMLResourcesBase::BILLBOARD,
    .pictures = {"Main_Left_Button_BackGround", "Main_Left_Button_BackGround2", "Main_Left_Button_Pressed"},
    .pages = "scrollbar",
    .firstTurn = 5000,
};

// How an event's text may stand, the best first.
struct TextFit {
  const char* size;
  size_t lines;
};
// Tried in this order until the text keeps within the lines; if none fits, the last one stays.
constexpr TextFit textFits[] = {
    {LTOption::T24, 1}, {LTOption::T20, 1}, {LTOption::T18, 1}, {LTOption::T20, 2}, {LTOption::T17, 2}};

}  // namespace

const Handlers& BillboardUIBase::handlers() const {
  static const Handlers table{{"onScroll", &BillboardUIBase::onScroll},
                              {"onGoButtonClicked", &BillboardUIBase::onGoButtonClicked}};
  return table;
}

BillboardUIBase::BillboardUIBase(MainUIBase& parentView)
    : TurningPanel(parentView, look), events_(Sales::instance().activeMessageOfPromotions) {}

void BillboardUIBase::addPages(const Xml& layout) {
  for (size_t i = 0; i < events_.size(); ++i) addPage(layout, "sbutton");
}

void BillboardUIBase::fill() {
  setText();
  auto& tab = at("go_button");
  auto& go = tab.at<UIText>("go_text");
  go.setShadow(ShadowFilter{});
  go.setText(LT("GO", LTOption::T35, {LTOption::COLOR_WHITE, LTOption::FONT_EN, LTOption::ALIGN_CENTER}));
  // The first page is in view before any scrolling. front() needs at least one event.
  tab.param1 = events_.front();
  // The pages take the rest.
  const double width = getAdaptX(66);
  // Only the right end takes touches: at scale 1, a button at 100 and 300 wide answers from 334 to
  // 400.
  tab.setTouchRect(Rectangle{tab.x() + tab.width() - width, tab.y(), width, tab.height()});
}

void BillboardUIBase::setText() {
  for (size_t i = 0; i < events_.size(); ++i) {
    const auto& event = events_[i]->info;
    const auto& page = *pages()[i];
    auto& title = page.at<UIText>("title");
    // The room is wanted in design units, so the width on screen is converted back.
    writeShrunk(title, title.getAntiAdaptX(title.width()),
                LT(LTString(event.topic_title), LTOption::T26, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
    const std::string kind = LTString("SALE_TYPE_" + std::to_string(event.sales_type));
    const std::string text = GameTexts::fill(event.introduction, "#{name}", kind);
    auto& content = page.at<UIText>("content");
    for (const auto& [size, lines] : textFits) {
      content.setText(LT(text, size, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
      // A text that takes two lines at T24, T20 and T18 is set at T20 again, where two are
      // allowed.
      if (content.numLines() <= lines) break;
    }
    page.at("go_button").param1 = events_[i];
  }
}

void BillboardUIBase::onScroll(UIScrollBarSprite* page) {
  if (page) at("go_button").param1 = page->at("go_button").param1;
}

void BillboardUIBase::onGoButtonClicked(UIButton2D* button) {
  const auto event = button ? paramAs<Shared<ActiveInfo>>(button->param1) : nullptr;
  auto* lobby = ExhibitionUIBase::instance();
  // A drag that ends on the button turns the page and must not open the sale.
  if (!event || !lobby || scrollbar().dragHappened()) return;
  UIViewManager::instance()->playSound(button->soundname);
  lobby->enterSaleUI(SCREEN_MODE::PROMOTIONS, event->info.sales_type, event->info.sales_sub_type,
                     event->info.sales_model_id);
}

}  // namespace karvo
