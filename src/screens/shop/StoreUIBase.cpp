/*
 * Runs a store of three tabs that share the same four cards. showTab empties the cards and fills
 * them either with ways to earn, each leading to another screen, or with goods for sale. Goods go
 * through showGoods to showOffer, which sets price and discount, and on to showTime for the
 * countdown. update() keeps countdowns going and notices offers that end, while signalStore and a
 * completed purchase refresh the prices. What a tap on a card does depends on mode_ and on the
 * card's index.
 */
#include "screens/shop/StoreUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/services/Burstly.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Purchase.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/Screens.h"
#include "screens/options/Wall.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

// Each name is both the name of the resource and that of its file, so loading and registering walk
// the same list.
constexpr const char* pictures[] = {
    "Card",        "Card_Selected",      "Price_Button", "Price_Button_Pressed", "Price_Button_Off",
    "Free_Button", "Free_Button_Pressed"};
constexpr uint32_t tabLayer = 55;  // below the top bar

struct Tab {
  const char *title, *explanation;
};
// Indexed by mode. The constructor caps the mode at the last index, so an argument of 7 opens tab
// 2.
constexpr Tab tabs[] = {
    {"STORE_TAB_0", "STORE_EARN_DIAMOND"}, {"STORE_TAB_1", "STORE_EARN_FUND"}, {"STORE_TAB_2", "STORE_VIP_TEXT"}};

// The calendar opens over the main screen only.
void enterCalendar(ExhibitionUIBase& lobby) {
  lobby.enterMainUI();
  // The lobby is asked for again when the callback runs, since it may be gone by then.
  UIViewManager::instance()->createWaitingResource([] {
    if (auto* still = ExhibitionUIBase::instance()) still->enterSignInUI();
  });
}

// How diamonds and fund are earned, by card.
struct Way {
  Screen screen;
  void (*enter)(ExhibitionUIBase& lobby);
  bool isOpen() const { return screen != Screen::Achievement || PlayerAccount::instance().hasUnlockedAchievement(); }
};
// The index is that of the card, so there must be as many rows as cards, and their order has to
// match the numbered texts and pictures: the first row goes with STORE_WAY_1 and Way_0_1.
constexpr Way ways[] = {
    {Screen::Battle, [](ExhibitionUIBase& lobby) { lobby.enterBattleUI(); }},
    {Screen::TaskDialog, [](ExhibitionUIBase& lobby) { lobby.enterTaskDialogUI(); }},
    {Screen::Sign, enterCalendar},
    {Screen::Achievement, [](ExhibitionUIBase& lobby) { lobby.enterAchievementUIByGetrAchievementDate(); }},
};

}  // namespace

const Handlers& StoreUIBase::handlers() const {
  static const Handlers table{{"onTabClicked", &StoreUIBase::onTabClicked},
                              {"onCardClicked", &StoreUIBase::onCardClicked},
                              {"onFreeDiamondClicked", &StoreUIBase::onFreeDiamondClicked}};
  return table;
}

// The store before this one forgets the choice as it goes, which is after this.
StoreUIBase::StoreUIBase(const ScreenArguments& arguments)
    : mode_(std::min<uint32_t>(arguments.mode, std::size(tabs) - 1)),
      selected_(ExhibitionUIBase::instance() ? ExhibitionUIBase::instance()->prevSelectedStore
                                             : ExhibitionUIBase::NO_STORE_ITEM) {}

void StoreUIBase::startLoading() {
  std::vector<UIViewResource> files{Wall::description,
                                    {"TAB_JSON", "assets/ui/MainUI/option.json"},
                                    {"Sale_Background", "assets/baseui/sale/Sale_Background.png"},
                                    {"Red_Line", "assets/baseui/sale/Red_Line.png"}};
  for (const std::string picture : pictures) {
    files.push_back({picture, fmt::format("assets/baseui/store/{}.png", picture)});
  }
  loadResources(files);
}

void StoreUIBase::onloadResourcesCompleted() {
  // The pictures are registered before the layout is built, and the texts follow, as at() needs
  // the finished views.
  for (const char* picture : {"Sale_Background", "Red_Line"}) addResource(picture, getBitmapDataResource(picture));
  for (const char* picture : pictures) addResource(picture, getBitmapDataResource(picture));
  addAtlasTextureRes(getJSONResource("TAB_JSON"), "assets/ui/MainUI/option.png", 0, tabLayer);
  Wall::build(*this, ScreenTable::layout(Screen::Store));
  for (size_t i = 0; i < std::size(tabs); ++i) {
    at<UIText>(fmt::format("tabs/tab_{}/text", i))
        .setText(LT(LTString(tabs[i].title), LTOption::T24, LTOption::COLOR_WHITE));
  }
  at<UIText>("free_diamond/text")
      .setText(LT(LTString("STORE_FREE_DIAMOND"), LTOption::T24, LTOption::COLOR_BROWNGREEN));
  offers_ = Sales::instance().signalStore.add(this, &StoreUIBase::setAllButtonsInfo);
  OnlyOne::onloadResourcesCompleted();
}

void StoreUIBase::dispose() {
  // Released first, so that a change of offers no longer calls into a store that is closing.
  offers_.reset();
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->prevSelectedStore = ExhibitionUIBase::NO_STORE_ITEM;
  OnlyOne::dispose();
}

// ---- Tabs

void StoreUIBase::showTab(uint32_t mode) {
  mode_ = mode;
  for (uint32_t i = 0; i < std::size(tabs); ++i) {
    auto& tab = at<UIButton>(fmt::format("tabs/tab_{}", i));
    // The open tab is disabled, so a tap on it does not build the cards again.
    tab.setEnabled(i != mode);
    tab.setY(tab.getAdaptY(i == mode ? 55 : 35));
  }
  const auto explain = [&](const char* style) {
    return LT(LTString(tabs[mode].explanation), style, LTOption::COLOR_LIGHTKHAKI);
  };
  writeFitting(at<UIText>("explanation"), 960,
               {explain(LTOption::T24), explain(LTOption::T20), explain(LTOption::T17)});
  at("free_diamond")
      .setVisible(mode == SCREEN_MODE::STORE_DIAMOND && Burstly::isOfferWallAllow() && Burstly::isSupported());
  // On the other tabs the list is empty, so the goods of each card keep zero hours. With fewer
  // goods than cards the rest are hidden by showGoods; goods beyond the fourth are not shown.
  const auto goods = mode == SCREEN_MODE::STORE_VIP ? Merchandise::all() : std::vector<Merchandise>();
  for (size_t i = 0; i < cards; ++i) {
    // Drops the old offer too. Otherwise update() would go on writing prices over a card that now
    // shows a way to earn.
    cards_[i] = {};
    if (i < goods.size()) cards_[i].goods = goods[i];
    mode == SCREEN_MODE::STORE_VIP ? showGoods(i) : showWay(i);
  }
}

void StoreUIBase::setPicture(UIView& card, const std::string& name) {
  card.at<UIImage2D>("picture").loadImage(name, fmt::format("assets/baseui/store/{}.png", name), {}, true);
}

void StoreUIBase::showWay(size_t index) {
  auto& card = view(index);
  card.setVisible(true);
  card.at("selected").setVisible(false);
  card.at("sale").setVisible(false);
  // The picture depends on the tab, the texts below do not: card 2 shows Way_0_2 for diamonds and
  // Way_1_2 for fund, with STORE_WAY_2 on both.
  setPicture(card, fmt::format("Way_{}_{}", mode_, index + 1));
  const auto write = [&](const char* text, const std::string& key, double room, const char* colour,
                         std::initializer_list<const char*> styles) {
    // Tries the styles in turn and stops at the first that fits the room. If none does, the last
    // one stays.
    for (const char* style : styles) {
      card.at<UIText>(text).setText(LT(LTString(key), style, colour));
      if (card.at<UIText>(text).textWidth() <= room) return;
    }
  };
  write("title", fmt::format("STORE_WAY_{}", index + 1), 212, LTOption::COLOR_WHITE, {LTOption::T26, LTOption::T20});
  write("explanation", fmt::format("STORE_WAY_TEXT_{}", index + 1), 204, LTOption::COLOR_LIGHTKHAKI, {LTOption::T22});
  write("button/text", "STORE_GO", 190, LTOption::COLOR_BROWNGREEN, {LTOption::T26});
  card.at<UIButton2D>("button").setEnabled(ways[index].isOpen());
}

void StoreUIBase::showGoods(size_t index) {
  auto& card = view(index);
  const auto& goods = cards_[index].goods;
  card.setVisible(goods.hours > 0);
  if (goods.hours == 0) return;
  card.at("selected").setVisible(static_cast<int>(goods.serialNumber) == selected_);
  setPicture(card, fmt::format("Vip_{}", index + 1));
  const std::string title =
      GameTexts::fill("SALE_PACKAGE_MESSAGE_TYPE_14_NEW", "#{number}", GameTexts::getVipText(goods.hours, true));
  writeFitting(card.at<UIText>("title"), 212,
               {LT(title, LTOption::T26, LTOption::COLOR_WHITE), LT(title, LTOption::T20, LTOption::COLOR_WHITE)});
  card.at<UIText>("explanation").clear();
  // showWay may have disabled this button when the card showed a way, so its state is set anew.
  card.at<UIButton2D>("button").setDefault();
  showOffer(index);
}

// ---- Offers

void StoreUIBase::showOffer(size_t index) {
  auto& card = view(index);
  auto& shown = cards_[index];
  shown.sale = shown.goods.sale();
  // No second is shown yet. This makes showTime write the text even if the new offer has as many
  // seconds left as the old one.
  shown.shownSecond = -1;
  const auto price = [&](uint32_t number, const LTOptions& options) {
    return LT(number, LTOption::NUMBER_DIAMOND, options);
  };
  card.at<UIText>("button/text")
      .setText(price(shown.goods.priceNow(), {LTOption::NUMBER_COLOR_BLACK, LTOption::ALIGN_CENTER}));
  auto& sale = card.at("sale");
  sale.setVisible(shown.sale != nullptr);
  // showTime reads the offer without a check, so a card without one must not get that far.
  if (!shown.sale) return;
  std::string percent = GarageManager::getDiscountString(shown.sale->info.discount);
  if (shown.sale->hasTimeLimit()) percent += " " + shown.sale->timeLimit();
  writeFitting(sale.at<UIText>("percent"), 116,
               {LT(percent, LTOption::T22, LTOption::COLOR_WHITE), LT(percent, LTOption::T16, LTOption::COLOR_WHITE)});
  sale.at<UIText>("price").setText(price(shown.goods.price, {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_CENTER}));
  showTime(index);
}

void StoreUIBase::showTime(size_t index) {
  auto& shown = cards_[index];
  const int64_t left = shown.sale->endTime();
  // Runs on each update, but writes only when the whole second changes. With 61900 and then 61200
  // milliseconds left both give 61, and the second call returns; 60999 gives 60 and is written.
  if (std::exchange(shown.shownSecond, left / 1000) == left / 1000) return;
  view(index)
      .at<UIText>("sale/time")
      .setText(joined({LT(LTString("SALE_END_TIME") + ": ", LTOption::T22, LTOption::COLOR_LIGHTKHAKI),
                       LT(GameTexts::getShowTimeString(double(left)), LTOption::T20, LTOption::COLOR_LIGHTBLUE)}));
}

void StoreUIBase::setAllButtonsInfo() {
  for (size_t i = 0; i < cards; ++i) {
    // Cards that show ways have zero hours, so a signal on those tabs changes nothing.
    if (cards_[i].goods.hours > 0) showOffer(i);
  }
}

// Nothing tells of an offer that has run out.
void StoreUIBase::update(double seconds) {
  for (size_t i = 0; i < cards; ++i) {
    const auto& card = cards_[i];
    if (!card.sale) continue;
    // An offer that has ended or been exchanged for another needs its price and label redone;
    // otherwise only the countdown moves. A card without an offer is skipped above and gets a new
    // one through setAllButtonsInfo.
    card.sale->endTime() <= 0 || card.sale != card.goods.sale() ? showOffer(i) : showTime(i);
  }
  OnlyOne::update(seconds);
}

// ---- Taps

void StoreUIBase::onTabClicked(UIButton* tab) {
  const std::string mode = tab ? paramAs<std::string>(tab->param1) : "";
  // The first character is the index of the tab, "2" giving 2. It has to be from 0 to 2, as
  // showTab uses it without a check.
  if (!mode.empty()) showTab(static_cast<uint32_t>(mode.front() - '0'));
}

void StoreUIBase::onCardClicked(UIButton2D* button) {
  const std::string number = button ? paramAs<std::string>(button->param1) : "";
  // Cards count from 1 in the layout, so "1" gives index 0. A missing number gives the count of
  // cards, and a character below '1' wraps round to a huge value; the check below refuses both.
  const size_t index = number.empty() ? cards : static_cast<size_t>(number.front() - '1');
  auto* lobby = ExhibitionUIBase::instance();
  if (index >= cards || !lobby) return;
  if (mode_ == SCREEN_MODE::STORE_VIP) return buy(cards_[index].goods);
  ways[index].enter(*lobby);
}

void StoreUIBase::buy(const Merchandise& goods) {
  if (goods.hours == 0) return;
  UIViewManager::instance()->createWaiting();
  // The answer may come after the store has closed, so the callbacks ask for instance() instead of
  // keeping this. Both end the waiting started above, or it would stay on screen.
  purchase(
      GameDataManager::BUY_VIP_TYPE,
      [](const op::Reply&) {
        UIViewManager::instance()->setWaitingPrepared();
        if (auto* store = instance()) store->setAllButtonsInfo();
      },
      [](const op::Reply& reply) {
        UIViewManager::instance()->setWaitingPrepared();
        // Only a lack of money is answered here, with a dialog that leads to the diamond tab.
        if (reply.text != "SERVER_ERROR_NOT_ENOUGH_OF_MONEY") return;
        // One tap away from what fills the purse.
        Presenter::instance().createDialog(
            {.content = "STORE_SHORTAGE", .mode = DialogModes::DIALOG_YES_MODE, .style = 1, .yes = [] {
               if (auto* store = instance()) store->showTab(SCREEN_MODE::STORE_DIAMOND);
             }});
      },
      {goods.id});
}

void StoreUIBase::onFreeDiamondClicked() { Burstly::showOfferWall(); }

}  // namespace karvo
