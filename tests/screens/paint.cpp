// Patterns and decals: bought, worn, and renewed before they wear off.
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/progress/Rewards.h"
#include "screens/garage/CustomizeUIBase.h"
#include "screens/garage/PatternDecalCountdownUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {
namespace {

// In milliseconds, the unit that pass() takes.
constexpr int64_t minute = 60'000;
// U+FDEF is a Unicode noncharacter, so no ordinary text on a button can be mistaken for it.
constexpr char price[] = "\uFDEF";  // stands for a number that is drawn

// Pattern 5 lasts for an hour and costs 100 fund.
class PaintShop : public Screens {
 protected:
  // The table goes in before the base set-up, the settings and the tank after it. A useful_life of
  // -1 never ends, 60 is an hour and 43200 is thirty days. Pattern 7 has a sale_in of 0 and is not
  // offered, which leaves three buttons: bare steel at place 0, pattern 5 at 1 and pattern 6 at 2.
  void SetUp() override {
    table("pattern_model", R"([{"model_id": 0, "useful_life": -1, "serial_number": 0, "sale_in": 7},
      {"model_id": 5, "useful_life": 60, "serial_number": 1, "attack": 5, "price_fund": 100, "sale_in": 7},
      {"model_id": 6, "useful_life": 43200, "serial_number": 2, "armor": 5, "price_money": 10, "sale_in": 7,
       "level_required": 9}, {"model_id": 7, "useful_life": -1, "sale_in": 0}])");
    Screens::SetUp();
    settings(R"({"pattern_price_mul": 1, "renewals_time": 0.5, "renewals_discount": 1})");
    OwnedTanks::instance().remnant_seconds = {std::make_shared<TankRmnants>(1, 0)};
    PlayerAccount::player()->role_flags |= 2;
  }
  // The messages of opening are thrown away at the end, because buy() insists on finding the
  // purchase and nothing else.
  PatternUIBase& open() {
    lobbyUI->enterPatternUI();
    settle();
    sent();
    return *PatternUIBase::instance();
  }
  static void rest(PatternUIBase& screen, size_t place) { screen.onButton_Clicked(screen.buttons()[place]); }
  static UIButton& buyButton(const UIView& screen) { return screen.at<UIButton>("use_buy_button/buy_button"); }
  // A hidden label counts as empty, so a text left in it from an earlier choice does not pass for
  // what the player reads.
  static std::string written(const UIView& screen, const char* view = "text") {
    auto& text = screen.at<UIText>(std::string("use_buy_button/") + view);
    return text.visible() ? text.text() : "";
  }
  // Plays the server's side of a purchase. The client must have sent exactly one message since the
  // last look, so a double order fails here. The frames after the reply let the screen catch up.
  void buy() {
    EXPECT_THAT(sent(), testing::ElementsAre(testing::StartsWith("Pattern_Buy")));
    reply<XMO_Pattern_Buy_Succeed>(R"({"model_id": 5, "money_current": 100, "fund_current": 900,
      "role_message_id": 9})");
    frames(2);
  }
};

TEST_F(PaintShop, IsBoughtWornAndRenewedInTime) {
  auto& screen = open();
  ASSERT_EQ(screen.buttons().size(), 3u) << "what is not sold is not there";
  EXPECT_EQ(written(screen), "GARAGE_EQUIPPED") << "bare steel lasts for ever";
  // Pattern 6 asks for level 9. The button then names the level in place of the price, and the
  // tile is masked.
  rest(screen, 2);
  EXPECT_TRUE(buyButton(screen).isDisabled());
  EXPECT_EQ(written(screen), "LVL.9");
  EXPECT_TRUE(screen.buttons()[2]->at("mask").visible());

  rest(screen, 1);
  EXPECT_EQ(written(screen), price);
  screen.onBuyButton_Clicked();
  buy();
  // Buying also puts the pattern on: no separate order to wear it was sent.
  EXPECT_EQ(PlayerGoods::defaultPatternID(), 5u);
  EXPECT_TRUE(buyButton(screen).isDisabled());
  // A moment of the full hour has already gone, and what is left is rounded down to whole seconds.
  EXPECT_EQ(written(screen, "upgrade_text"), "GARAGE_TIME_REMAIN 59m 59s");

  pass(500);                                    // this is no double tap
  // With 59m 59s left the button was closed. With 15 left of a life of 60 it opens again and shows
  // the price, although the pattern is still worn.
  OwnedTanks::instance().addNewPattern(5, 15);  // that is left of it
  frames(1);
  EXPECT_FALSE(buyButton(screen).isDisabled());
  EXPECT_EQ(written(screen), price);
  screen.onBuyButton_Clicked();
  buy();
  EXPECT_TRUE(buyButton(screen).isDisabled());
  EXPECT_EQ(written(screen), "GARAGE_EQUIPPED");

  // Taking the pattern off does not lose it: back at place 1 the button offers to wear it and asks
  // for no price.
  rest(screen, 0);
  screen.onUseButton_Clicked();
  reply<XMO_Pattern_SetUse_Succeed>(R"({"model_id": 0})");
  EXPECT_EQ(PlayerGoods::defaultPatternID(), 0u);
  rest(screen, 1);
  EXPECT_EQ(written(screen), "GARAGE_EQUIP");
}

TEST_F(PaintShop, AGiftReachesTheOpenScreen) {
  auto& screen = open();
  rest(screen, 1);
  EXPECT_FALSE(buyButton(screen).isDisabled());
  // The rewards are announced first, then the server's full account of the player arrives with the
  // tank already wearing pattern 5. The open screen has to follow without a purchase. The 3600
  // seconds are the full hour, so there is nothing to renew either.
  Rewards::instance().setBouns(REWARD_TYPE::PATTERN, 0, 1, 5, 9, false);
  Rewards::instance().setBouns(REWARD_TYPE::FUND, 2000, 1000, 0, 10, false);
  push<XMO_Attribute_Info_200>(R"({"role_id": 7, "money": 100, "fund": 2000, "level": 5, "rank_level": 2,
    "tanks": [{"tank_id": 1, "model_id": 1, "is_default": 1, "decals": [{"model_id": 0, "is_using": 1}],
      "patterns": [{"model_id": 0}, {"model_id": 5, "is_using": 1, "remnant_second": 3600}]}]})");
  frames(2);
  EXPECT_TRUE(buyButton(screen).isDisabled()) << "the tank wears it";
  EXPECT_EQ(written(screen), "GARAGE_EQUIPPED");

  // What is done after it counts, too.
  rest(screen, 0);
  // The account above said that pattern 5 is in use. The later reply has to win over it, or the
  // screen would go back to the gift.
  screen.onUseButton_Clicked();
  reply<XMO_Pattern_SetUse_Succeed>(R"({"model_id": 0})");
  frames(2);
  EXPECT_EQ(written(screen), "GARAGE_EQUIPPED");
}

TEST_F(PaintShop, RemembersWhatWasLookedAtButNotOverTheTabs) {
  // Pattern 5 is looked at but not bought. Coming back from another screen selects it again,
  // although the tank still wears bare steel.
  rest(open(), 1);
  lobbyUI->enterBottomUI();
  settle();
  EXPECT_EQ(open().lastSelectedInfo()->modelID(), 5u);
  // Changing over by the tabs forgets the selection, so the patterns open at the worn one, model
  // 0.
  PatternUIBase::instance()->onDecalButtonClicked();
  settle();
  EXPECT_TRUE(DecalUIBase::instance());
  EXPECT_FALSE(PatternUIBase::instance());
  EXPECT_FALSE(GarageManager::instance().havePrevSelected(GARAGE_TYPE::PATTERN));
  DecalUIBase::instance()->onPatternButtonClicked();
  settle();
  EXPECT_EQ(PatternUIBase::instance()->lastSelectedInfo()->modelID(), 0u);
  // The tabs leave no trace on the way back, else going back would lead through each tab visited.
  EXPECT_THAT(wayBack(), testing::Not(testing::Contains("_decalUI")));
}

TEST_F(PaintShop, ACountdownOffersTheRenewalAndClosesAtTheEnd) {
  // Little enough is left for the renewal to be open, which the enabled button below confirms.
  OwnedTanks::instance().addNewPattern(5, 20);
  lobbyUI->enterPatternDecalCountdownUI(1);
  settle();
  auto* popUp = UIViewManager::instance()->topDialog();
  ASSERT_TRUE(popUp);
  auto& button = popUp->at<UIButton2D>("group/bottom_btn");
  EXPECT_FALSE(button.isDisabled());
  EXPECT_EQ(button.at<UIText>("text").text(), price);
  // The pop-up sends the same order as the shop, so buy() can answer it.
  button.onButtonClicked();
  buy();
  EXPECT_TRUE(button.isDisabled());
  EXPECT_EQ(button.at<UIText>("text").text(), "GARAGE_EQUIPPED");
  // One minute more than the renewed hour. The frames let the pop-up notice the end and close, and
  // the tank falls back to bare steel.
  pass(61 * minute);
  frames(40);
  EXPECT_EQ(PlayerGoods::defaultPatternID(), 0u);
  EXPECT_FALSE(UIViewManager::instance()->topDialog());
}

}  // namespace
}  // namespace karvo
