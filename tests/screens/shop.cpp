// Offers: the pop-up with its pages, and the strip on the main screen.
#include "lobby/garage/GarageManager.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/MainUIBase.h"
#include "screens/shop/SaleListUIBase.h"
#include "screens/shop/SaleUIBase.h"
#include "screens/shop/StoreUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {
namespace {

// Feeds offers to the lobby as server pushes and looks at the three places where they appear: the
// pop-up, the strip on the main screen and the store's cards. strip() and cards() go through
// popUp(), so they need the pop-up to be open.
class Offers : public Screens {
 protected:
  struct Offer {
    uint32_t type, model, percent = 75;
    const char* layout = "";
  };
  // A push adds to the offers already known instead of replacing them. Every offer in one call
  // gets the same time to run.
  void offer(const std::vector<Offer>& offers, uint32_t seconds = 3600) {
    std::string list;
    for (const auto& [type, model, percent, layout] : offers) {
      // The keyword is made of type and model, such as 15-2, so that a test can recognise the
      // offer in a later request.
      list += fmt::format(R"({}{{"sales_type": {}, "sales_model_id": {}, "discount": {}, "xml_conf": "{}",
        "end_seconds": {}, "keyword": "{}-{}"}})",
                          list.empty() ? "" : ",", type, model, percent, layout, seconds, type, model);
    }
    push<XMO_Sales_Promotion_List>(R"({"sales_map": [)" + list + "]}");
    frames(2);
  }
  // Null when no pop-up is open, or when the view of that name is of another class.
  SaleUIBase* popUp() const { return dynamic_cast<SaleUIBase*>(window->child("sale")); }
  UIScrollBarView& strip() const { return popUp()->at<UIScrollBarView>("scrollbar"); }
  std::vector<size_t> cards() const {
    std::vector<size_t> counts;
    for (const auto* page : strip().views()) {
      // Casting to a reference throws if a page is of another class, so a wrong page fails the
      // test instead of being left out.
      counts.push_back(dynamic_cast<const SaleListUIBase&>(*page).sales().size());
    }
    return counts;
  }
  void open(const ScreenArguments& wanted = {.mode = SCREEN_MODE::SALES}) {
    lobbyUI->open(Screen::Sale, wanted);
    settle();
  }
};

// Lies on the test machine itself, so no outside server is involved.
constexpr char conf[] = "http://127.0.0.1:1/a.xml";

TEST_F(Offers, SharePagesByThrees) {
  open();
  EXPECT_TRUE(strip().views().empty()) << "nothing is on sale";
  using Counts = std::vector<size_t>;
  // Those without a card or a layout of their own have no page.
  offer({{2, 1}, {3, 1}, {7, 0, 75, conf}, {2, 2}, {6, 1}, {3, 2}, {15, 1, 50, conf}, {2, 3}, {3, 3}});
  settle();
  EXPECT_EQ(cards(), (Counts{3, 3, 1, 1}));
  EXPECT_EQ(popUp()->at("page_icons").children().size(), 5u) << "a dot a page, and the mark";
  EXPECT_EQ(strip().horizontalPageIndex(), 0);

  // Model 2 of type 3 is on the second page, which has index 1. An unknown model, as below, falls
  // back to the first page.
  open({.mode = SCREEN_MODE::SALES, .type = 3, .subType = 0, .modelId = 2});
  EXPECT_EQ(strip().horizontalPageIndex(), 1);
  open({.mode = SCREEN_MODE::SALES, .type = 3, .subType = 0, .modelId = 99});
  EXPECT_EQ(strip().horizontalPageIndex(), 0);
}

TEST_F(Offers, OpenThePopUpAnewOnceAList) {
  offer({{2, 1}});
  open();
  const auto* before = popUp();
  offer({{2, 2}, {2, 3}});
  settle();
  EXPECT_NE(popUp(), before);
  // One offer from the first push and two from the second share a page.
  EXPECT_EQ(cards(), std::vector<size_t>{3});
  // The last one ends, and the pop-up with it.
  Sales::instance().salesMessageOfPromotions.clear();
  // Clearing the list alone changes nothing on the screen; this call makes the views follow it.
  Sales::instance().enterSaleUI(true);
  frames(2);
  EXPECT_FALSE(UIViewManager::instance()->haveDialog());
}

TEST_F(Offers, TakeTurnsOnTheMainScreen) {
  lobbyUI->enterMainUI();
  settle();
  EXPECT_EQ(MainUIBase::instance()->mainSaleButton(), nullptr);
  offer({{2, 1, 75}, {2, 2, 80}, {2, 3, 100}});
  EXPECT_EQ(MainUIBase::instance()->mainSaleButton(), nullptr) << "the strip grows only with the screen";
  MainUIBase::instance()->createMainSaleButton();
  // An update has to be harmless while the strip's files are still on their way.
  lobbyUI->updateMainSale();  // while it loads
  settle();
  auto& strip = MainUIBase::instance()->mainSaleButton()->at<UIScrollBarView>("scrollbar");
  const auto text = [&](const char* page) { return strip.at<UIText>(std::string(page) + "/discount").text(); };
  EXPECT_EQ(text("button_01"), GarageManager::getDiscountString(75)) << "as in the box that it opens";
  EXPECT_EQ(text("button_02"), GarageManager::getDiscountString(80));
  // A discount of 100 has a title of its own instead of a percentage.
  EXPECT_EQ(text("button_03"), "DISCOUNT_TITLE_2");
  frames(200);  // one turn
  // The page in sight is the one at x 0; the tolerance allows for the last bit of the slide.
  EXPECT_NEAR(strip.at("button_02").x(), 0, 1);
  frames(300);
  EXPECT_NEAR(strip.at("button_03").x(), 0, 1);

  // Without offers it slides away.
  Sales::instance().salesMessageOfPromotions.clear();
  Sales::instance().enterSaleUI(true);
  frames(40);
  EXPECT_EQ(MainUIBase::instance()->mainSaleButton(), nullptr);
  EXPECT_EQ(MainUIBase::instance()->child("sale_button"), nullptr);
}

TEST_F(Offers, ReachTheStoreAtOnce) {
  // Goods 2 stand first in the table but have serial number 2, so they belong on card_2. The last
  // two rows lack an amount or a price.
  table("merchandise", R"([
    {"merchandise_id": 2, "serial_number": 2, "number": 72, "price_money": 40},
    {"merchandise_id": 1, "serial_number": 1, "number": 24, "price_money": 15},
    {"merchandise_id": 3, "serial_number": 3, "number": 0, "price_money": 80},
    {"merchandise_id": 4, "serial_number": 4, "number": 9, "price_money": 0}])");
  lobbyUI->enterStoreUI(SCREEN_MODE::STORE_VIP);
  settle();
  auto& store = *StoreUIBase::instance();
  const auto isShown = [&](const char* view) { return store.at(std::string("cards/") + view).visible(); };
  EXPECT_TRUE(isShown("card_1") && isShown("card_2"));
  EXPECT_FALSE(isShown("card_3")) << "goods without an amount or a price are none";

  // Only goods 2 get a mark. The offer for 77 matches no goods and must not disturb the cards; the
  // three seconds let it run out within the test.
  offer({{15, 2, 50}, {15, 77, 50}}, 3);
  EXPECT_TRUE(isShown("card_2/sale"));
  EXPECT_FALSE(isShown("card_1/sale"));
  sent();
  store.onCardClicked(&store.at<UIButton2D>("cards/card_2/button"));
  EXPECT_THAT(sent(), testing::Contains(testing::HasSubstr("15-2"))) << "the offer's keyword goes with it";
  push<XMO_Buy_Vip_Failed>(R"({"vip_id": 2, "err_str": "SERVER_ERROR_NOT_ENOUGH_OF_MONEY"})");
  frames(2);
  // Being short of money leads to a question, and answering it takes the store to the diamonds.
  EXPECT_EQ(presenter->answer(), "STORE_SHORTAGE");
  settle();
  EXPECT_EQ(store.mode(), SCREEN_MODE::STORE_DIAMOND);
  // Back to the VIP cards, since the shortage changed the tab.
  store.onTabClicked(&store.at<UIButton>("tabs/tab_2"));
  frames(100);
  EXPECT_FALSE(isShown("card_2/sale")) << "it has run out";
}

}  // namespace
}  // namespace karvo
