// The garage, its upgrades and the player's own showroom.
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/StepTargets.h"
#include "screens/garage/GarageUIBase.h"
#include "screens/garage/InformationUIBase.h"
#include "screens/garage/PlanShowItemUIBase.h"
#include "screens/garage/TankShowRoomUIBase.h"
#include "screens/garage/UpgradeUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::StartsWith;
using G = GarageManager;

// A hidden text reads as "", just like an empty one, so comparing with "" does not tell the two
// apart.
std::string textOf(const UIView& parent, std::string_view path) {
  const auto& text = parent.at<UIText>(path);
  return text.visible() ? text.text() : "";
}

// The player owns model 1, which is in use, and the other models each stand for a case: 2 costs
// money and takes 600 seconds to arrive, 3 and the golden 101 link to each other, 4 needs level 9
// and 5 is not sold. Tests enter the garage, choose a model with look(), and answer the messages
// that their taps send.
class GarageScreens : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    if (IsSkipped()) return;
    table("tank_model", R"([
      {"model_id": 1, "model_name": "apus", "serial_number": 10, "group_id": 1, "sale_in": 7, "upgrade_limit": 10,
       "upgrade_time_quotiety": 1, "upgrade_fund_quotiety": 1, "armor": 50, "movement": 115, "price_fund": 500},
      {"model_id": 2, "model_name": "wolf", "serial_number": 20, "group_id": 1, "sale_in": 7, "upgrade_limit": 10,
       "upgrade_time_quotiety": 2, "haul_seconds": 600, "armor": 60, "movement": 120, "price_money": 999},
      {"model_id": 3, "model_name": "bear", "serial_number": 30, "group_id": 1, "sale_in": 7, "price_fund": 400,
       "link_model_id": 101, "upgrade_limit": 10},
      {"model_id": 4, "model_name": "boar", "serial_number": 40, "group_id": 1, "sale_in": 7, "level_required": 9},
      {"model_id": 5, "model_name": "gone", "serial_number": 50, "group_id": 1, "sale_in": 0},
      {"model_id": 101, "model_name": "gold", "serial_number": 60, "group_id": 1, "sale_in": 7, "is_super_tank": 1,
       "link_model_id": 3, "upgrade_limit": 10}])");
    table("upgrade_type", R"([{"type_id": 1}, {"type_id": 2}, {"type_id": 3}, {"type_id": 4}, {"type_id": 5}])");
    enterLobby(R"({"role_id": 7, "money": 100, "fund": 1000, "level": 5, "rank_level": 2, "tanks": [{"tank_id": 1,
      "model_id": 1, "is_default": 1, "haul_off": 1, "patterns": [{"model_id": 0, "is_using": 1}],
      "decals": [{"model_id": 0, "is_using": 1}], "upgrades": [
        {"upgrade_type_id": 1, "upgrade_level": 1, "is_started": 0},
        {"upgrade_type_id": 2, "upgrade_level": 1, "is_started": 0},
        {"upgrade_type_id": 3, "upgrade_level": 1, "is_started": 0}]}]})");
  }
  // percent is the share that is still to be paid, not the part taken off. The sale runs for 3600
  // seconds, so a test ends it by passing a little more than that.
  void sale(uint32_t model, uint32_t percent, uint32_t count = 0) {
    XMO_Sales_Promotion_List list;
    auto& entry = list.sales_map.emplace_back();
    entry.sales_type = GARAGE_TYPE::TANK;
    entry.sales_model_id = model;
    entry.discount = percent;
    entry.end_seconds = 3600;
    entry.keyword = "sale" + std::to_string(model);
    entry.lmt_act_max_count = count;
    peer->send(list);
    frames(1);
  }
  GarageUIBase& enterGarage() {
    lobbyUI->enterGarageUI();
    settle();
    return *GarageUIBase::instance();
  }
  UIView& panel() { return GarageUIBase::instance()->at("use_buy_button"); }
  // The strip comes to rest on the tank.
  void look(uint32_t model) {
    // A model without a button in the strip, such as 5 or 101, leaves the selection as it was and
    // reports no failure. Check selected() where that matters.
    for (auto* button : GarageUIBase::instance()->buttons()) {
      if (UIView::paramAs<uint32_t>(button->param1) == model) GarageUIBase::instance()->onButton_Clicked(button);
    }
    settle();
  }
};

// ---- Attributes

TEST_F(GarageScreens, AttributesAreComparedInTheirUnits) {
  settings(R"({"max_property": {"max_movement": 600}})");
  auto& information = *InformationUIBase::createInstance();
  settle();
  const auto row = [&](const char* view) { return textOf(information, std::string("movement/") + view); };
  const auto bar = [&](const char* colour) {
    const auto& image = information.at<UIImage>(std::string("movement/movement_bar_") + colour);
    // A hidden bar counts as 0, so expecting 0 means that the colour is not shown at all.
    return image.visible() ? image.widthPercent() : 0;
  };
  // The first set of values is the one looked at, the second the one it is measured against.
  // Movement is kept in tenths: 120 - 115 = 5 reads "+0.5". Blue covers what both have, 115 of
  // 600, and green reaches to the gain.
  information.infoCompare(2, {.movement = 120}, {.movement = 115});
  EXPECT_THAT(row("total_movement_text"), StartsWith("12.0"));
  EXPECT_EQ(row("sub_movement_text"), "+0.5");
  EXPECT_DOUBLE_EQ(bar("blue"), 115 / 600.0);
  EXPECT_DOUBLE_EQ(bar("green"), 120 / 600.0 + 0.03) << "too small a gain to see is drawn larger";
  EXPECT_EQ(bar("red"), 0);
  // A loss turns it round: 80 - 380 = -300 reads "-30.0", blue ends at the smaller 80 of 600 and
  // red at the larger 380.
  information.infoCompare(2, {.movement = 80}, {.movement = 380});
  EXPECT_EQ(row("sub_movement_text"), "-30.0");
  EXPECT_DOUBLE_EQ(bar("red"), 380 / 600.0);
  EXPECT_DOUBLE_EQ(bar("blue"), 80 / 600.0);
  // 900 of 600 would be 1.5 and is held at 1. Equal values leave the difference empty.
  information.infoCompare(10, {.movement = 900}, {.movement = 900});
  EXPECT_EQ(row("sub_movement_text"), "");
  EXPECT_EQ(bar("blue"), 1) << "more than a full bar";
  EXPECT_TRUE(information.at("snap_shot_text").visible());
}

// ---- The garage

TEST_F(GarageScreens, TheStripHoldsWhatCanBeHad) {
  auto& garage = enterGarage();
  std::vector<uint32_t> models;
  for (auto* button : garage.buttons()) models.push_back(UIView::paramAs<uint32_t>(button->param1));
  EXPECT_THAT(models, ElementsAre(1, 2, 3, 4)) << "no golden tank, and none that is not sold";
  EXPECT_FALSE(garage.buttons()[1]->at("mask").visible());
  // Model 4 asks for level 9 and the player has 5. Such a tank stays in the strip and can be
  // selected, but its buy button is disabled.
  EXPECT_TRUE(garage.buttons()[3]->at("mask").visible()) << "the player's level is too low";
  look(4);
  EXPECT_TRUE(panel().at<UIButton>("buy_button").isDisabled());
}

TEST_F(GarageScreens, ItOpensOnWhatMattersMost) {
  // The order of the steps matters, as each adds a reason that beats those before it. The sales
  // are not ended, so model 3 would still be a candidate when the followed tank and the newcomer's
  // tank win.
  EXPECT_EQ(enterGarage().selected(), 1u) << "the tank in use";
  G::instance().prevSelected(GARAGE_TYPE::PATTERN, 2);
  EXPECT_EQ(enterGarage().selected(), 1u) << "a pattern's id is no tank's";
  G::instance().prevSelected(GARAGE_TYPE::TANK, 101);
  EXPECT_EQ(enterGarage().selected(), 101u);
  EXPECT_TRUE(GarageUIBase::instance()->isSuper());
  // Model 101 has no button of its own. Its link_model_id is 3, whose button is the third, index 2
  // counted from 0.
  EXPECT_EQ(GarageUIBase::instance()->scrollbar()->horizontalPageIndex(), 2) << "at the tank that it is made from";
  sale(2, 75);
  sale(3, 50);
  EXPECT_EQ(enterGarage().selected(), 3u) << "the best tank that is on sale";
  lobbyUI->prevSelected = 2;
  G::instance().prevSelected(GARAGE_TYPE::TANK, 2);
  EXPECT_EQ(enterGarage().selected(), 2u) << "the one that the player followed";
  lobbyUI->forgetPrevSelected();

  GameStepManager::instance().currentRookieStepName(GAMESTEP::BUYTANK);
  // Clears the remembered tank, so that the 2 expected below comes from the newcomer's settings
  // and not from the step before.
  G::instance().forgetPrevSelected();
  settings(R"({"rookie_tanks": [1, 2], "rookie_tank_model_id_ios": 2})");
  OwnedTanks::instance().rookie_tank_model_id(2);
  EXPECT_EQ(enterGarage().selected(), 2u) << "what a newcomer is to buy";
  // Only the models in rookie_tanks are offered, two instead of the usual four.
  EXPECT_EQ(GarageUIBase::instance()->buttons().size(), 2u);
  const auto target = findStepTarget(StepControl::BuyTankButton);
  ASSERT_TRUE(target);
  EXPECT_EQ(target->control, &panel().at("buy_button"));
}

TEST_F(GarageScreens, ASaleShowsItsPriceAndHowOftenItHolds) {
  // It begins and ends while its tank is selected.
  enterGarage();
  look(2);
  sale(2, 75, 3);
  // 999 * 75 / 100 is 749.25, which is rounded up to 750.
  EXPECT_EQ(GarageUIBase::instance()->item().merchandise_new, 750u) << "999 less a quarter, and never less than that";
  auto& badge = GarageUIBase::instance()->buttons()[1]->at("sale");
  EXPECT_TRUE(badge.visible());
  EXPECT_THAT(textOf(badge, "sale_text"), testing::HasSubstr("(3 / 3)"));
  EXPECT_FALSE(GarageUIBase::instance()->buttons()[0]->at("sale").visible());

  // One second past the 3600 of the sale. The garage is not entered again, so the open screen has
  // to drop the badge and restore the price by itself.
  pass(3'601'000);
  frames(40);
  EXPECT_FALSE(badge.visible());
  EXPECT_EQ(GarageUIBase::instance()->item().merchandise_new, 999u) << "a tap would pay that";
}

TEST_F(GarageScreens, ABoughtTankIsUsedOnceItIsThere) {
  enterGarage();
  look(2);
  GarageUIBase::instance()->onBuyButton_Clicked();
  EXPECT_THAT(sent(), Contains(StartsWith("Tank_Buy")));
  reply<XMO_Tank_Buy_Succeed>(R"({"tank_id": 20, "model_id": 2, "money_current": 1, "haul_seconds": 600})");
  settle();
  // Buying alone does not change the tank in use, because the new one has 600 seconds to go.
  EXPECT_EQ(PlayerGoods::defaultTankId(), 1u);
  EXPECT_EQ(GarageUIBase::instance()->item().status, G::GARAGE_DEVELOPING);
  EXPECT_EQ(textOf(panel(), "upgrade_text"), "UPGRADE_FINISH_NOW 9m 59s");

  // The server's own countdown finds the tank by its id.
  push<XMO_Simply_Tank_Info>(R"({"tanks": [{"tank_id": 20, "haul_seconds": 60}]})");
  // The message carries only the tank's id, 20, and no model. It cuts the time left to 60 seconds.
  frames(2);
  EXPECT_EQ(textOf(panel(), "upgrade_text"), "UPGRADE_FINISH_NOW 59s");
  // With 60 of 600 seconds left, 540 / 600 = 0.9 is done. The tolerance of 0.01 is 6 seconds and
  // covers the frames that have run since.
  EXPECT_NEAR(panel().at<UIImage>("buy_button/background").widthPercent(), 0.9, 0.01);
  pass(61'000);
  frames(1);
  EXPECT_EQ(textOf(panel(), "text"), "UPGRADE_DELIVER");
  // The same button now collects the tank: with the wait over, a tap sends Tank_Haul and no second
  // purchase.
  GarageUIBase::instance()->onBuyButton_Clicked();
  EXPECT_THAT(sent(), Contains(StartsWith("Tank_Haul")));
  reply<XMO_Tank_Haul_Succeed>(R"({"model_id": 2, "haul_off": 1})");
  settle();
  // The number compared here is the model, 2, and not the tank's own id, 20.
  EXPECT_EQ(PlayerGoods::defaultTankId(), 2u) << "as the server has it";
  EXPECT_EQ(textOf(panel(), "text"), "GARAGE_EQUIPPED");
  EXPECT_EQ(player().tanks.size(), 2u);
}

TEST_F(GarageScreens, WhoHasABetterTankIsAskedFirst) {
  OwnedTanks::instance().addNewTank(2, 0, 1, true, 20);
  enterGarage();
  look(3);
  GarageUIBase::instance()->onBuyButton_Clicked();
  EXPECT_THAT(sent(), Contains(StartsWith("Tank_Buy")));  // this one is better still
  reply<XMO_Tank_Buy_Failed>(R"({"failed_description": "SERVER_ERROR_NOT_ENOUGH_OF_MONEY"})");
  settle();
  EXPECT_FALSE(presenter->haveDialog());
  EXPECT_TRUE(presenter->isOpen(Screen::Store)) << "it is offered instead";
  // The store lies over the garage after the refusal and has to be left before a tank can be
  // selected again.
  lobbyUI->backUI();
  settle();
  look(3);
  // Now the player owns model 4, which ranks above 3, so the tap brings a question first.
  // Answering no must keep Tank_Buy from being sent.
  OwnedTanks::instance().addNewTank(4, 0, 1, true, 40);
  enterGarage();
  look(3);
  GarageUIBase::instance()->onBuyButton_Clicked();
  EXPECT_EQ(presenter->answer(false), "GARAGE_HAS_BETTER_TANK");
  EXPECT_THAT(sent(), testing::Not(Contains(StartsWith("Tank_Buy"))));
}

// ---- Upgrades

class Upgrades : public GarageScreens {
 protected:
  void SetUp() override {
    GarageScreens::SetUp();
    if (IsSkipped()) return;
    // The levels go in before the screen opens. Type 1 stands at 10, the upgrade_limit of model 1,
    // type 2 is in the middle and the rest are at the start.
    levels(R"([{"type": 1, "level": 10}, {"type": 2, "level": 3}, {"type": 3, "level": 1}, {"type": 4, "level": 1},
      {"type": 5, "level": 1}])");
    lobbyUI->enterUpgradeUI();
    settle();
  }
  // As the server tells the levels of the tank in use.
  void levels(const std::string& components) {
    XMO_Upgrade_Price prices;
    const auto parsed = parseJson(components);
    for (const Value& one : parsed->list()) {
      auto& price = prices.list.emplace_back();
      price.type_id = toUint32(one["type"].number());
      price.current_component_level = toUint32(one["level"].number());
      price.full_time = 100;
      price.finish_time = toUint32(one["left"].number());
      // An entry with "left" is an upgrade under way with that many seconds to go; one without it
      // is idle.
      price.is_started = one["left"] ? 1 : 0;
    }
    // The request comes first, so that the prices arrive as its answer. The sent() at the end
    // drops it, and tests then see only the messages of their own taps.
    GameDataManager::requestData(GameDataManager::UPGRADE_REQUEST_TYPE, true);
    peer->send(prices);
    frames(1);
    sent();
  }
  UpgradeUIBase& screen() { return *UpgradeUIBase::instance(); }
  UIView& group() { return screen().at("level/upgrade_use_buy_button"); }
  UIButton& arrow(const char* side) { return screen().at<UIButton>(std::string("upgrade/levelbutton_") + side); }
  // Buttons count from 0 but type ids from 1, so mark(2) belongs to type 3. setButtonToCenter()
  // takes the type id instead.
  UIView& mark(size_t button) { return screen().buttons()[button]->at("update"); }
};

TEST_F(Upgrades, LevelsThatAreReachedCanBeLookedAt) {
  screen().setButtonToCenter(1);
  EXPECT_EQ(textOf(group(), "text"), "UPGRADE_MAX");
  EXPECT_TRUE(arrow("right").isDisabled());
  // The screen opens on the level after the one reached. Type 3 has level 1, so it shows 2, which
  // is also the lowest that can be looked at.
  screen().setButtonToCenter(3);
  EXPECT_EQ(screen().selectedLevel(), 2u);
  EXPECT_TRUE(arrow("left").isDisabled());
  // Type 2 has level 3 and opens on 4. Level 5 stays closed until 4 is done.
  screen().setButtonToCenter(2);
  EXPECT_EQ(screen().selectedLevel(), 4u);
  EXPECT_EQ(screen().status(), UpgradeUIBase::Undeveloped);
  EXPECT_TRUE(arrow("right").isDisabled()) << "one after the other";
  // More taps than there are levels: 4 goes to 3 and then 2, and the other three change nothing.
  for (int i = 0; i < 5; ++i) screen().onLevelButton_Clicked(&arrow("left"));
  EXPECT_EQ(screen().selectedLevel(), 2u);
  EXPECT_EQ(screen().status(), UpgradeUIBase::Equipped);
  EXPECT_EQ(textOf(group(), "text"), "UPGRADE_EQUIPED");
  // Level 2 is long reached, so there is nothing to buy and no message may go out.
  screen().onBuyButton_Clicked();
  EXPECT_TRUE(sent().empty());
}

TEST_F(Upgrades, AMarkSaysWhatCanBePaidOrCollected) {
  const uint32_t price = PlayerGoods::getUpgradeFund(200);  // of a second level
  // Having exactly the price does not bring the mark up; it takes one more.
  PlayerAccount::instance().setFund(price);
  frames(1);
  EXPECT_FALSE(mark(2).visible());
  PlayerAccount::instance().setFund(price + 1);
  frames(1);
  EXPECT_TRUE(mark(2).at("up_image").visible());
  EXPECT_FALSE(mark(0).visible()) << "the last level is reached";
  // Type 2 is now being upgraded. Type 3 could still be paid for, yet loses its mark until that
  // work is over.
  levels(R"([{"type": 1, "level": 10}, {"type": 2, "level": 3, "left": 60}, {"type": 3, "level": 1}])");
  frames(1);
  EXPECT_FALSE(mark(2).visible()) << "the mechanics are busy";
  // Once the 60 seconds have run out, type 2 is marked for collecting and type 3 as payable again.
  pass(61'000);
  frames(1);
  EXPECT_TRUE(mark(1).at("update_prompt").visible());
  EXPECT_TRUE(mark(2).visible());
}

TEST_F(Upgrades, ACountdownThatEndsCanBeCollected) {
  levels(R"([{"type": 2, "level": 3, "left": 60}])");
  screen().setButtonToCenter(2);
  EXPECT_EQ(textOf(group(), "upgrade_text"), "UPGRADE_FINISH_NOW 59s");
  // Level 3 is already reached, so it shows no countdown. Going back to level 4 must find the
  // upgrade still running.
  screen().onLevelButton_Clicked(&arrow("left"));
  EXPECT_EQ(textOf(group(), "upgrade_text"), "");
  screen().onLevelButton_Clicked(&arrow("right"));
  EXPECT_EQ(screen().status(), UpgradeUIBase::Developing);
  pass(61'000);
  frames(1);
  EXPECT_EQ(textOf(group(), "text"), "UPGRADE_DELIVER");
  EXPECT_FALSE(group().at("upgrade_text").visible());
}

TEST_F(Upgrades, ARefusalLeadsToWhatIsUnderWayAndFreesTheButton) {
  levels(R"([{"type": 2, "level": 3, "left": 60}, {"type": 3, "level": 1}])");
  screen().setButtonToCenter(3);
  screen().onUseButton_Clicked();
  EXPECT_TRUE(sent().empty()) << "the strip still moves";
  // Lets the strip come to rest, as taps are ignored while it moves.
  frames(30);
  screen().onUseButton_Clicked();
  screen().onUseButton_Clicked();
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Upgrade_Buy"))) << "one at a time";
  reply<XMO_Upgrade_Buy_Failed>(R"({"failed_description": "SERVER_ERROR_LESS_UPGRADE_THREAD"})");
  settle();
  // Agreeing to the message moves the selection from type 3 to type 2, the one that is being
  // upgraded.
  EXPECT_EQ(presenter->answer(true), "SERVER_ERROR_LESS_UPGRADE_THREAD");
  EXPECT_EQ(screen().selectedTypeId(), 2u);
  frames(30);
  // The earlier request blocked a second tap. That this one is sent shows that the refusal has
  // lifted the block.
  screen().onBuyButton_Clicked();
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Upgrade_Buy")));
}

// ---- The player's own showroom

TEST_F(GarageScreens, TheShowroomHasTheBestTankFirst) {
  // This tank still has 600 seconds to go, while model 3 below is ready for use.
  OwnedTanks::instance().addNewTank(2, 600, 0, false, 20);
  OwnedTanks::instance().addNewTank(3, 0, 1, true, 30);
  lobbyUI->enterMyShowRoomUI(0);
  settle();
  auto& room = *TankShowRoomUIBase::instance();
  const auto button = [&](int place) { return room.child("scrollbar/content/tank_button_" + std::to_string(place)); };
  std::vector<uint32_t> models;
  // child() gives null for a place that has no button, which ends the loop.
  for (int i = 0; button(i); ++i) models.push_back(UIView::paramAs<uint32_t>(button(i)->param1));
  EXPECT_THAT(models, ElementsAre(3, 2, 1));

  const auto progress = [&](UpgradePercentInfo upgrades) {
    // The signal is for model 1, the last in the order 3, 2, 1, and so its button is at place 2.
    OwnedTanks::instance().signalUpgrade.execute(1, upgrades);
    return textOf(*button(2), "upgrade_text") + (button(2)->at("upgrade_icon").visible() ? " icon" : "");
  };
  // The percentage is cut, not rounded: 42.7 shows as 42% and 0.1 as 0%.
  EXPECT_EQ(progress({.percent = 42.7}), "42% icon");
  EXPECT_EQ(progress({.percent = 0.1}), "0% icon");
  // With nothing to count, the text is a single space and the icon is hidden. A text that was
  // itself hidden would read as "" here.
  EXPECT_EQ(progress({.allMax = true}), " ");
  EXPECT_TRUE(button(2)->at("upgrade_max").visible());
  // A finished upgrade waiting to be collected shows the update mark in place of "100%".
  EXPECT_EQ(progress({.upgradeCompletedCount = 1, .percent = 100}), " ");
  EXPECT_TRUE(button(2)->at("update").visible());

  // Place 1 holds model 2. As it cannot be used yet, the tap sends nothing and opens the garage at
  // that tank.
  room.onButtonClicked(button(1));  // still on its way
  settle();
  EXPECT_TRUE(sent().empty());
  ASSERT_TRUE(GarageUIBase::instance());
  EXPECT_EQ(GarageUIBase::instance()->selected(), 2u);
}

TEST_F(GarageScreens, ATankOfTheShowroomGoesIntoUse) {
  OwnedTanks::instance().addNewTank(3, 0, 1, true, 30);
  lobbyUI->enterMyShowRoomUI(0);
  settle();
  auto& room = *TankShowRoomUIBase::instance();
  // With model 3 ahead of it, model 1 is at place 1. The tank goes into use when the server has
  // agreed, and the lobby then returns to its bottom screen.
  room.onButtonClicked(room.child("scrollbar/content/tank_button_1"));
  EXPECT_THAT(sent(), Contains(StartsWith("Tank_SetDefault")));
  reply<XMO_Tank_SetDefault_Succeed>();
  frames(2);
  settle();
  EXPECT_EQ(PlayerGoods::defaultTankId(), 1u);
  EXPECT_EQ(lobbyUI->currentUIName(), ExhibitionUIBase::BOTTOM_UI_STR);
}

TEST_F(GarageScreens, OnePopUpOfPlansIsEnough) {
  lobbyUI->enterPlanShowItemUI(REWARD_TYPE::FUND);
  settle();
  // Another kind of reward is asked for while the first pop-up is open, and there must still be
  // only one dialog.
  lobbyUI->enterPlanShowItemUI(REWARD_TYPE::DECAL);
  settle();
  EXPECT_EQ(UIViewManager::instance()->dialogViews().size(), 1u);
}

}  // namespace
}  // namespace karvo
