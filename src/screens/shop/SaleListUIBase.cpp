/*
 * Builds one page of the sale pop-up, in one of two forms. Sales of small items become cards,
 * cloned from a template in the layout before it is loaded and then filled with picture, prices
 * and discount. Any other sale, or an activity, gets a `SaleBigList`, whose layout is downloaded;
 * a spinner turns until that is built, and only then is it added as a child. Both forms rewrite
 * their remaining time once a second at most, and a button that shows an offer closes the pop-up
 * and tells the lobby.
 */
#include "screens/shop/SaleListUIBase.h"

#include <fmt/format.h>

#include <cmath>

#include "base/Log.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "media/display/DisplayNode.h"
#include "rules/Economy.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/shop/SaleUIBase.h"
#include "system/Network.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {
    "DownLoad", "Sale_Button_Background", "Buy_Button", "Buy_Button_Pressed", "Red_Line", "Text_Bg", "Sale_Background"};

}  // namespace

// ---- A layout of its own

const Handlers& SaleBigList::handlers() const {
  static const Handlers table{{"onShowButtonClick", &SaleBigList::onShowButtonClick}};
  return table;
}

void SaleBigList::startLoading() {
  setName("big_list");
  // One of the two must be set, and the sale goes first. If the address is not a web address,
  // nothing is loaded and `isBuilt_` is not set here.
  const auto address = getUrlForLanguageSince1_8_0(sale_ ? sale_->info.xml_conf : active_->info.xml_conf);
  if (!isWebAddress(address)) return;
  // The download can outlast the view, so only a weak pointer is kept, and a view that is gone or
  // disposed of is left alone.
  ByteArrayLoader::loadXML(address, [weak = weak_from_this()](ByteArrayLoader& loader) {
    const auto view = std::dynamic_pointer_cast<SaleBigList>(weak.lock());
    if (!view || view->disposed()) return;
    view->isBuilt_ = UIViewFactory::instace().loadFromDownloadedXml(*view, ByteArrayLoader::getXML(loader.byteArray()));
  });
}

void SaleBigList::update(double seconds) {
  UISprite::update(seconds);
  auto* text = child<UIText>("time_text");
  // The downloaded layout decides whether there is a countdown. Until it has arrived, there is no
  // text to write either.
  if (!text || !text->xml()) return;
  const int64_t left = sale_ ? sale_->endTime() : active_->endTime();
  if (std::exchange(shownSecond_, left / 1000) == left / 1000) return;
  // The names of the styles come from the downloaded layout, so each is looked up before use. An
  // unknown colour or alignment is dropped, and an unknown size becomes `T22`.
  const auto styled = [&look = *text->xml()](const std::string& value, const char* size, const char* colour) {
    const std::string& style = look.get(size);
    LTOptions options;
    for (const char* name : {colour, "ltAlign"}) {
      if (LTOption::style(look.get(name))) options.names.push_back(look.get(name));
    }
    return LT(value, LTOption::style(style) ? style : LTOption::T22, options);
  };
  text->setText(joined({styled(LTString(text->xml()->get("text")) + ": ", "ltSize", "ltColor"),
                        styled(GameTexts::getShowTimeString(double(left)), "ltSubSize", "ltSubColor")}));
}

void SaleBigList::onShowButtonClick() {
  auto* lobby = ExhibitionUIBase::instance();
  // A list made for an activity has no sale, and its button does nothing.
  if (!sale_ || !lobby) return;
  lobby->onSalesPromotionGot(*sale_);
  popUp_.onCloseButtonClicked();
}

// ---- The page

const Handlers& SaleListUIBase::handlers() const {
  static const Handlers table{{"onShowButtonClick", &SaleListUIBase::onShowButtonClick},
                              {"onSeasonScroll", &SaleListUIBase::onSeasonScroll}};
  return table;
}

SaleListUIBase::SaleListUIBase(SaleUIBase& saleUIView, const SharedList<SaleInfo>& sales)
    : saleUIView_(saleUIView), sales_(sales) {}

SaleListUIBase::SaleListUIBase(SaleUIBase& saleUIView, Shared<ActiveInfo> active)
    : saleUIView_(saleUIView), active_(std::move(active)) {}

bool SaleListUIBase::hasCards() const {
  // The first sale speaks for the whole page, so sales of different kinds must not share one.
  return !sales_.empty() && Sales::isSmallItemSalesType(sales_.front()->info.sales_type);
}

void SaleListUIBase::startLoading() {
  std::vector<UIViewResource> files;
  for (const std::string picture : pictures) {
    files.push_back({picture, fmt::format("assets/baseui/sale/{}.png", picture)});
    // "DownLoad" stands first in the table because it is the one picture that a page without cards
    // loads.
    if (!hasCards()) break;  // the others are for cards
  }
  loadResources(files);
}

void SaleListUIBase::onloadResourcesCompleted() {
  for (const char* picture : pictures) {
    // Pictures that were not asked for have no loader and are passed over.
    if (loader(picture)) addResource(picture, getBitmapDataResource(picture));
  }
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::SALE_LIST_ITEM);
  if (hasCards()) {
    for (size_t i = 0; i < sales_.size(); ++i) {
      const auto card = getTemplate(layout, "sale_button");
      card->set("name", "sale_button" + std::to_string(i + 1));
      // Cards stand 267 apart, starting at 7: 7, 274, 541. The names count from one, and the loop
      // after loading finds the cards by them.
      card->set("x", std::to_string(7 + i * 267));
      addTemplate(card, layout);
    }
  }
  // The page's number is kept across the loading and put back, because `onSeasonScroll` later
  // names the page by it.
  const uint32_t place = serialNO;
  setName("sale_list_item_" + std::to_string(place + 1));
  UIViewFactory::instace().loadFromXml(*this, layout);
  serialNO = place;

  for (size_t i = 0; hasCards() && i < sales_.size(); ++i) {
    auto& card = at("sale_button" + std::to_string(i + 1));
    // The buttons are stored in the order of `sales_`, and `showTimes` relies on equal indices.
    sale_buttons_.push_back(&card);
    const SaleInfo& sale = *sales_[i];
    sale.info.sales_type == GARAGE_TYPE::TANK ? showTank(card, sale) : showPaint(card, sale);
    showDiscount(card, sale);
    card.at("buy_button").param2 = sales_[i];
  }
  showTimes();
  if (!hasCards()) {
    spinner_ = &at<UIImage2D>("download");
    spinner_->setVisible(true);
    saleBigList_ = make<SaleBigList>(saleUIView_, sales_.empty() ? nullptr : sales_.front(), active_);
  }
  UIScrollBarSprite::onloadResourcesCompleted();
  saleUIView_.addListCompleted(*this);
}

void SaleListUIBase::dispose() {
  // Until it is built the big list has no parent, so it has to be disposed of here. One that was
  // already added is left to the base class.
  if (saleBigList_ && !saleBigList_->parent() && !saleBigList_->disposed()) saleBigList_->dispose();
  saleBigList_ = nullptr;
  UIScrollBarSprite::dispose();
}

namespace {

void showPrices(UIView& card, uint32_t full, uint32_t reduced, const std::string& currency) {
  card.at<UIText>("old_money_text").setText(LT(full, currency, {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_CENTER}));
  card.at<UIText>("buy_button/text")
      .setText(LT(reduced, currency, {LTOption::NUMBER_COLOR_BLACK, LTOption::ALIGN_CENTER}));
}

}  // namespace

void SaleListUIBase::showTank(UIView& card, const SaleInfo& sale) {
  const auto row = GameTables::TANK_MODEL().find("model_id", sale.info.sales_model_id);
  if (!row) return;
  // A price in `price_money` goes before one in `price_fund`, and the same test picks the currency
  // below, so number and icon agree.
  const uint32_t money = row.whole("price_money"), price = money != 0 ? money : row.whole("price_fund");
  const std::string model = row["model_id"].text();
  // The division has to be by 100.0: a discount of 25 gives 0.25, where whole numbers would give
  // 0.
  showPrices(card, price, Economy::discounted(price, sale.info.discount / 100.0),
             money != 0 ? LTOption::NUMBER_DIAMOND : LTOption::NUMBER_FUND);
  card.at<UIImage2D>("icon").loadImage("Tank_" + model, "assets/ui/icon/tank/TankPhoto_" + model + ".png", {}, true);
  std::string name = row["model_name"].text();
  // `std::toupper` is undefined for negative values, hence the unsigned char.
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
  card.at<UIText>("name_text").setText(LT(LTString("TANK_NAME_" + name), LTOption::T24, LTOption::COLOR_WHITE));
}

void SaleListUIBase::showPaint(UIView& card, const SaleInfo& sale) {
  const auto paint = PlayerGoods::getPatternDecalInfoByTypeAndID(sale.info.sales_type, sale.info.sales_model_id);
  if (!paint) return;
  auto& icon = card.at<UIImage2D>("icon");
  // The size is set twice, in layout units and adapted to the screen. The icon also moves up by 15
  // layout units.
  icon.setXmlWidth(144.9);
  icon.setXmlHeight(103.5);
  icon.setWidth(icon.getAdaptX(144.9));
  icon.setHeight(icon.getAdaptY(103.5));
  icon.setY(icon.y() - icon.getAdaptY(15));
  icon.loadImage(paint->nameString(), paint->resourcePath(), {}, true);
  // Unlike a tank, a paint brings its reduced price along, so nothing is calculated from the
  // sale's discount.
  showPrices(card, paint->priceInfo().number, paint->nowPriceInfo().number, paint->priceInfo().type);
  const std::string bonus = paint->getPatternDecalStrByInfo();
  writeFitting(card.at<UIText>("name_text"), 233,
               {LT(bonus, LTOption::T22, LTOption::COLOR_WHITE), LT(bonus, LTOption::T18, LTOption::COLOR_WHITE)});
}

void SaleListUIBase::showDiscount(UIView& card, const SaleInfo& sale) {
  std::string text = GarageManager::getDiscountString(sale.info.discount);
  if (sale.hasTimeLimit()) text += fmt::format(" ( {} / {} )", sale.timeNum(), sale.timeToal());
  const auto sized = [&](const char* style) { return LT(text, style, LTOption::COLOR_WHITE); };
  writeFitting(card.at<UIText>("sale/sale_text"), 118,
               {sized(LTOption::T22), sized(LTOption::T18), sized(LTOption::T16)});
}

void SaleListUIBase::showTimes() {
  if (sale_buttons_.empty()) return;
  const int64_t second = sales_.front()->endTime() / 1000;
  // The first sale sets the beat: all cards are rewritten when its whole second changes.
  if (std::exchange(shownSecond_, second) == second) return;
  for (size_t i = 0; i < sale_buttons_.size(); ++i) {
    sale_buttons_[i]
        ->at<UIText>("time_text")
        .setText(joined({LT(LTString("SALE_END_TIME") + ": ", LTOption::T22, LTOption::COLOR_LIGHTKHAKI),
                         LT(GameTexts::getShowTimeString(double(sales_[i]->endTime())), LTOption::T20,
                            LTOption::COLOR_LIGHTBLUE)}));
  }
}

void SaleListUIBase::update(double seconds) {
  UIScrollBarSprite::update(seconds);
  showTimes();
  // After `addChild` the list has a parent, so later updates stop here and the spinner is left
  // alone.
  if (!saleBigList_ || saleBigList_->parent()) return;
  turnSpinner();
  if (!saleBigList_->isBuilt()) return;
  spinner_->setVisible(false);
  addChild(saleBigList_);
}

// About its centre.
void SaleListUIBase::turnSpinner() {
  constexpr double step = 0.1, degrees = 180 / 3.14159265358979;
  // The angle grows by 0.1 radians with each update, whatever time has passed.
  turn_ += step;
  auto& picture = spinner_->sprite();
  const double x = spinner_->getAntiAdaptX(spinner_->width()) / 2, y = spinner_->getAntiAdaptY(spinner_->height()) / 2;
  const Point2D centre{spinner_->getAntiAdaptX(spinner_->x()) + x, spinner_->getAntiAdaptY(spinner_->y()) + y};
  picture.setRotation(turn_ * degrees);
  // The picture turns about its corner, so the corner is moved to hold the centre still. At angle
  // 0 it lies at the centre minus half the width and height; after a quarter turn it is half the
  // height to the right of the centre and half the width above it.
  picture.setPosition(centre.x - std::cos(turn_) * x + std::sin(turn_) * y,
                      centre.y - std::sin(turn_) * x - std::cos(turn_) * y);
}

void SaleListUIBase::onShowButtonClick(UIButton2D* button) {
  // The sale is held here by its own pointer, so it can still be passed to the lobby after the
  // pop-up has closed.
  const auto sale = button ? paramAs<Shared<SaleInfo>>(button->param2) : nullptr;
  auto* lobby = ExhibitionUIBase::instance();
  if (!sale || !lobby) return;
  saleUIView_.onCloseButtonClicked();
  lobby->onSalesPromotionGot(*sale);
}

void SaleListUIBase::onSeasonScroll() { saleUIView_.setCurrentPage(serialNO); }

}  // namespace karvo
