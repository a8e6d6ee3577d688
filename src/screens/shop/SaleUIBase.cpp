/*
 * Fills a pop-up with a strip of pages, either for offers or for promotions, depending on the mode
 * it was opened with. fill() creates the pages and their dots first and then starts loading them.
 * A page that is built reports to addListCompleted, and the last report lays out the strip and
 * looks for the offer named in the arguments. Until it reports, a page hangs only in pages_, so
 * dispose() has to look after it. Signals from Sales close the pop-up or open it anew.
 */
#include "screens/shop/SaleUIBase.h"

#include <algorithm>

#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceLibraryIcon.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/Screens.h"
#include "screens/shop/SaleListUIBase.h"
#include "ui/Layout.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

namespace {

constexpr double dotDistance = 15;
constexpr char frameOfEvents[] = "assets/baseui/sale/Sale_Background_Border.png";
constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Sale_Background_Border", "assets/baseui/sign/Sign_Background.png"},
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"Default_Page", "assets/baseui/sale/Default_Page.png"},
    {"Current_Page", "assets/baseui/sale/Current_Page.png"},
};
// The rows are taken by index, so a change of order in pictures has to be followed here. The frame
// keeps its name and changes only its file, which lets one layout serve both modes.
constexpr LobbyPopUp::PictureRow picturesOfEvents[] = {
    pictures[0], {"Sale_Background_Border", frameOfEvents}, pictures[2], pictures[3], pictures[4], pictures[5],
};

}  // namespace

const Handlers& SaleUIBase::handlers() const {
  static const Handlers table{{"onCloseButtonClicked", &SaleUIBase::onCloseButtonClicked}};
  return table;
}

SaleUIBase::SaleUIBase(const ScreenArguments& arguments)
    : LobbyPopUp(Screen::Sale,
                 arguments.mode == SCREEN_MODE::PROMOTIONS ? std::span(picturesOfEvents) : std::span(pictures)),
      arguments_(arguments) {}

void SaleUIBase::preloadResource() {
  for (const auto& picture : pictures) ByteArrayLoader::load(picture.url);
  ByteArrayLoader::load(frameOfEvents);
}

void SaleUIBase::startLoading() {
  auto& sales = Sales::instance();
  hooks_.push_back(sales.signalSales.add(this, &SaleUIBase::onSalesChanged));
  hooks_.push_back(sales.signalNewSales.add(this, &SaleUIBase::onSalesChanged));
  hooks_.push_back(sales.signalActives.add(this, &SaleUIBase::onActivesChanged));
  LobbyPopUp::startLoading();
}

void SaleUIBase::dispose() {
  // The signals are cut off first, so that none reaches the pop-up while it is taken apart.
  hooks_.clear();
  // Those that still load hang nowhere yet.
  for (auto& page : std::exchange(pages_, {})) {
    // The exchange has already emptied pages_, so whatever a page sets off here finds no pages
    // left. A page in the scroll bar has a parent and is passed over.
    if (!page->parent() && !page->disposed()) page->dispose();
  }
  LobbyPopUp::dispose();
}

void SaleUIBase::closeUI() {
  if (mode() == SCREEN_MODE::PROMOTIONS) {
    AnalyticsIOS::logClickActivityClose(static_cast<int>(ResourceLibraryIcon::instance()->remainXmlNetImage()));
  }
  LobbyPopUp::closeUI();
}

void SaleUIBase::onSalesChanged() {
  if (mode() != SCREEN_MODE::SALES) return;
  if (Sales::instance().salesMessageOfPromotions.empty()) return closeUI();
  // Only the mode is passed on, not the type, sub type and model that picked an offer.
  Presenter::instance().open(Screen::Sale, {.mode = SCREEN_MODE::SALES});
}

// An event that is over takes the pop-up with it.
void SaleUIBase::onActivesChanged() {
  const auto& running = Sales::instance().activeMessageOfPromotions;
  // Pages without a promotion are skipped. One ended promotion is enough, even if others on the
  // strip still run.
  const bool isOver = std::ranges::any_of(pages_, [&](const auto& page) {
    return page->active() && std::ranges::find(running, page->active()) == running.end();
  });
  if (mode() == SCREEN_MODE::PROMOTIONS && isOver) closeUI();
}

// ---- Building

std::shared_ptr<XmlNode> SaleUIBase::layout() const {
  const auto layout = LobbyPopUp::layout();
  return addTemplates(getTemplates(layout, "background"), layout, "background");
}

void SaleUIBase::fill() {
  const bool isSale = mode() != SCREEN_MODE::PROMOTIONS;
  // This dot is only a pattern: its picture and place are kept for addPage, which makes one dot
  // for each page.
  auto& dot = at<UIImage2D>("page_icons/default_page");
  dot_ = dot.imagename();
  firstDot_ = dot.x();
  dot.removeFromParent(true);
  marker_ = at<UIImage2D>("page_icons/current_page").imagename();

  scrollbar_ = &at<UIScrollBarView>("scrollbar");
  scrollbar_->setHeight(scrollbar_->getAdaptY(isSale ? 367 : 357));
  isSale ? addSales() : addActives();
  auto& dots = at("page_icons");
  // Centres the dots in the box, so the pages must have been added by now. Four pages take 4 * 15
  // = 60 units from the first dot on, and the row moves back by half of that, 30.
  dots.setX(dots.x() + dots.width() / 2 - firstDot_ - dots.getAdaptX(dotDistance * double(pages_.size()) / 2));
  clip(*scrollbar_);

  at<UIText>("title").setText(
      LT(LTString(isSale ? "SALE_TITLE" : "EVENT_TITLE"), LTOption::T32, LTOption::COLOR_WHITE));
  // Loading waits until all pages are in the list, because addListCompleted compares its count
  // with pages_.size() and would finish too early. The loop runs over a copy, so it stays valid if
  // pages_ is emptied meanwhile.
  for (const auto& page : SharedList<SaleListUIBase>(pages_)) page->startLoading();
}

// Small things share a page by threes, the others have one each; the kind of the first offer comes first.
void SaleUIBase::addSales() {
  constexpr size_t most = 3;
  const auto& sales = Sales::instance().salesMessageOfPromotions;
  if (sales.empty()) return;
  const auto isSmall = [](const auto& sale) { return Sales::isSmallItemSalesType(sale->info.sales_type); };
  SharedList<SaleInfo> small;
  std::ranges::copy_if(sales, std::back_inserter(small), isSmall);
  const auto addSmall = [&] {
    // Seven small offers give pages of 3, 3 and 1.
    for (size_t i = 0; i < small.size(); i += most) {
      const auto from = small.begin() + static_cast<ptrdiff_t>(i);
      addPage(std::make_shared<SaleListUIBase>(
          *this, SharedList<SaleInfo>(from, from + static_cast<ptrdiff_t>(std::min(most, small.size() - i)))));
    }
  };
  const bool isSmallFirst = isSmall(sales.front());
  if (isSmallFirst) addSmall();
  for (const auto& sale : sales) {
    // A large offer with an empty xml_conf gets no page.
    if (!isSmall(sale) && !sale->info.xml_conf.empty()) {
      addPage(std::make_shared<SaleListUIBase>(*this, SharedList<SaleInfo>{sale}));
    }
  }
  if (!isSmallFirst) addSmall();
}

void SaleUIBase::addActives() {
  for (const auto& active : Sales::instance().activeMessageOfPromotions) {
    addPage(std::make_shared<SaleListUIBase>(*this, active));
  }
}

namespace {

std::shared_ptr<UIImage2D> makeDot(const std::string& name, const std::string& picture, double x, UIView& parent) {
  const auto dot = make<UIImage2D>();
  dot->setName(name);
  dot->setParent(&parent);
  dot->setFileName(picture);
  dot->addToParent(&parent);
  dot->setX(x);
  return dot;
}

}  // namespace

void SaleUIBase::addPage(const std::shared_ptr<SaleListUIBase>& page) {
  // Taken before the push, so serial numbers count from 0, while the names of the dots count from
  // 1.
  const size_t index = pages_.size();
  page->serialNO = static_cast<uint32_t>(index);
  pages_.push_back(page);
  auto& dots = at("page_icons");
  makeDot("default_page_" + std::to_string(index + 1), dot_, firstDot_ + dots.getAdaptX(dotDistance * double(index)),
          dots);
}

void SaleUIBase::addListCompleted(SaleListUIBase& page) {
  // Pages arrive in the order in which they finish, which need not be that of pages_.
  scrollbar_->addChild(page.shared_from_this());
  if (++built_ < pages_.size()) return;
  scrollbar_->isDynamic = false;
  scrollbar_->process();
  setCurrentPage(0);
  showSelected();
}

void SaleUIBase::showSelected() {
  const auto isSelected = [this](const auto& promotion) {
    return promotion && promotion->info.sales_type == arguments_.type &&
           promotion->info.sales_sub_type == arguments_.subType && promotion->info.sales_model_id == arguments_.modelId;
  };
  // The loop does not stop at a match, so the last matching page wins. Without a match the marker
  // stays on the first dot, where addListCompleted has put it.
  for (size_t i = 0; i < pages_.size(); ++i) {
    if (!isSelected(pages_[i]->active()) && std::ranges::none_of(pages_[i]->sales(), isSelected)) continue;
    scrollbar_->setToPage(static_cast<int>(i));
    setCurrentPage(i);
  }
}

void SaleUIBase::setCurrentPage(size_t index) {
  auto& dots = at("page_icons");
  // The first call removes the marker that came with the layout, later ones that of the call
  // before.
  if (auto* old = dots.child("current_page")) old->removeFromParent(true);
  makeDot("current_page", marker_, firstDot_ + dots.getAdaptX(dotDistance * double(index)), dots);
}

}  // namespace karvo
