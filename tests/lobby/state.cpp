/*
 * Checks how the lobby's shared objects answer after a record, the settings or a setter has
 * changed them. A test usually enters the lobby with a player's record, feeds further records,
 * settings or lists as JSON, and reads the results back through G and the singletons. What one
 * step leaves in a singleton is where the next one starts, so the order of the lines inside a test
 * matters. Tests that ask before enterLobby, or without it, rely on answers that need no player.
 */
#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/LobbySession.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using D = GameDataManager;
// All questions about goods under one name.
struct G : GameTables, PlayerGoods {};

using State = Lobby;

TEST_F(State, TablesAreOrderedAndFindTheirFirstRow) {
  EXPECT_EQ(G::TANK_MODEL()[0]["model_id"].integer(), 1);
  EXPECT_EQ(G::MAP_INFO()[1]["map_id"].integer(), 21);
  // The value looked for may be text: "2" finds the row whose model_id is 2. A number without a
  // row gives an object that tests as false, so a caller can check it before reading a column.
  EXPECT_EQ(G::getStaticObj(G::TANK_MODEL(), "model_id", "2")["model_name"].text(), "wolf");
  EXPECT_FALSE(G::getStaticObj(G::TANK_MODEL(), "model_id", 99));
  EXPECT_FALSE(G::getStaticObj(G::VIP_191(), "id", 1));
  EXPECT_EQ(G::getTankNameByModelId(1), "TANK_NAME_APUS");
  // A model without a row still gets a group, 10, and no error.
  EXPECT_EQ(G::getTankGroup(99), 10u);
  EXPECT_EQ(G::getTankGroupNameByModelId(1), "light");
  EXPECT_EQ(G::getThisUpgradesCountForTank(1, 1), 10u);
  // Model 1 has ten upgrades of this component, the gold model 101 just one.
  EXPECT_EQ(G::getThisUpgradesCountForTank(1, 101), 1u);
  EXPECT_TRUE(G::hasGoldTank(1));
  EXPECT_TRUE(G::isGoldTank(101));
}

TEST_F(State, EditionsSellAndLockByTheirOwnBits) {
  struct Case {
    bool isIos, isAndroid;
    uint32_t channel;
    bool sells6, sells1, locks30, locks29, locks28;
  };
  auto& config = configuration();
  // Sales and locks follow the device flags, and on Android the locks follow the channel as well:
  // channel 3 moves the lock from bit 29 to bit 28 and leaves the sales alone. With neither flag
  // set the answers are those of iOS.
  for (const auto& c :
       {Case{true, false, 0, false, true, true, false, false}, Case{false, true, 0, true, false, false, true, false},
        Case{false, true, 3, true, false, false, false, true},
        Case{false, false, 0, false, true, true, false, false}}) {
    // All three fields are written for each case, since config refers to the shared configuration
    // and a field left out would keep the value of the case before.
    config.isIOSDevice = c.isIos;
    config.isAndroidDevice = c.isAndroid;
    config.PACKAGE_PLATFORM = c.channel;
    EXPECT_EQ(G::onSale(6), c.sells6);
    EXPECT_EQ(G::onSale(1), c.sells1);
    EXPECT_EQ(G::islockedTank(1u << 30), c.locks30);
    EXPECT_EQ(G::islockedTank(1u << 29), c.locks29);
    EXPECT_EQ(G::islockedTank(1u << 28), c.locks28);
  }
}

TEST_F(State, TheRecordFillsTheLists) {
  enterLobby();
  EXPECT_EQ(G::defaultTankId(), 1u);
  EXPECT_TRUE(G::hasTank(1));
  EXPECT_FALSE(G::hasTank(2));
  // An assertion that ends the test, because the next lines index the list and would read past the
  // end of a shorter one.
  ASSERT_EQ(OwnedTanks::instance().upgrades.size(), 2u);
  EXPECT_EQ(OwnedTanks::instance().upgrades[0]->type_id, 1u);  // in the table's order
  EXPECT_EQ(OwnedTanks::instance().upgrades[1]->current_component_level, 3u);
  EXPECT_TRUE(OwnedTanks::instance().patterns[0]->isUsing());
  EXPECT_EQ(OwnedTanks::instance().remnant_seconds.size(), 1u);

  // Without a tank in use every component is at level 1; one that a tank lacks is at 0.
  attributes(R"({"role_id": 7, "tanks": [{"model_id": 2}]})");
  EXPECT_EQ(OwnedTanks::instance().upgrades[0]->current_component_level, 1u);
  // This record holds one tank, yet there are two entries: the one made for tank 1 outlasts the
  // record that brought it.
  EXPECT_EQ(OwnedTanks::instance().remnant_seconds.size(), 2u);
  // Two tanks of model 2 share one entry, so the list stays at two. The later tank's 9 seconds are
  // what the entry holds, as 9000 milliseconds.
  attributes(R"({"role_id": 7, "tanks": [{"model_id": 2, "is_default": 1}, {"model_id": 2, "haul_seconds": 9}]})");
  EXPECT_EQ(OwnedTanks::instance().upgrades[0]->current_component_level, 0u);
  ASSERT_EQ(OwnedTanks::instance().remnant_seconds.size(), 2u);
  EXPECT_EQ(OwnedTanks::instance().remnant_seconds[1]->haul_millisecond(), 9000);
}

TEST_F(State, AttributesAddUpOverTheParts) {
  enterLobby();
  // Both flags are set by hand, so that the first pattern does not stay in use beside the third
  // when the sum looks for the one in use.
  OwnedTanks::instance().patterns[2]->is_using = 1;
  OwnedTanks::instance().patterns[0]->is_using = 0;
  // level 7, tank 50, track 1 · 0.9 and engine 3 · 0.9 cut to 0 and 2, three more at level 1, and 5 % of 50 rounded up
  EXPECT_EQ(G::getTotalAttribute(0, {-2, -2, -2, -2, -2, -2, -2, -2, -2}), 7 + 50 + 0 + 2 + 0 + 0 + 0 + 3);
  // Of the nine places, -2 takes what is in use and -1 leaves the place out. Here only the paint
  // is given, and its percentage of a tank that is not counted is 0.
  EXPECT_EQ(G::getTotalAttribute(0, {-1, -1, -1, -1, -1, -1, -1, 6, -1}), 0);
  EXPECT_EQ(G::getTotalAttribute(9, {-2, -2, -2, -2, -2, -2, -2, -2, -2}), 0);
  // The track's share becomes 10 · 0.9 = 9 in place of 0, which lifts the sum from 62 to 71.
  EXPECT_EQ(G::getRoughTotalAttribute(0, -2, 10, 2), 7 + 50 + 9 + 2 + 3);         // the track at level 10
  EXPECT_EQ(G::getTotalAttribute(0, {-1, 101, 1, -1, -1, -1, -1, -1, -1}), 180);  // gold tanks have their own table
}

TEST_F(State, PricesFollowTheSettings) {
  enterLobby();
  settings(R"({"k_upgrade_interval": [0, 60], "k_upgrade_cost": [5, 4], "k_tech_upgrade_interval": [0, 60],
    "k_tech_upgrade_cost": [5, 4], "upgrade_collect_price_mul": 1, "upgrade_start_price_mul": 1,
    "fak_diamond_cost_mul": 1, "fak_diamond_cost_mul_mul": 1})");
  // The time picks one step for the whole price, and the cost is the minutes that one diamond
  // buys. 61 minutes are past the limit of 60, so 61 / 4 = 15.25 is rounded up to 16. Exactly 60
  // minutes still belong to the first step: 60 / 5 = 12.
  EXPECT_EQ(G::getUpgradeDiamonds(61 * 60), 16);
  EXPECT_EQ(G::getUpgradeDiamonds(60 * 60), 12);
  EXPECT_EQ(G::getUpgradeDiamonds(0), 0);
  // The same 61 minutes and equal lists give 13 here, not 16, so the two prices must not be merged
  // into one function.
  EXPECT_EQ(G::getTechDiamonds(61 * 60), 13);
  EXPECT_EQ(Battles::get_fak_diamond_cost(), 3u);
  EXPECT_EQ(G::getUpgradeFund(997), 1000u);
  // Funds are rounded to the nearest ten, and a five goes up: 124 becomes 120, 125 becomes 130.
  EXPECT_EQ(G::getUpgradeFund(124), 120u);
  EXPECT_EQ(G::getUpgradeFund(125), 130u);
  push<XMO_Active_Promotion_List>(R"({"active_map": [{"sales_type": 7, "discount": 75, "end_seconds": 9}]})");
  // The discount is the percentage still to be paid: 75 % of 997 is 747.75, which comes out as
  // 750.
  EXPECT_EQ(G::getUpgradeFund(997), 750u);
}

TEST_F(State, BalancesNeverGoBack) {
  PlayerAccount::instance().setDiamond(5, 1);  // nobody is there yet
  enterLobby();
  PlayerAccount::instance().setDiamond(50, 9, true);
  // The second argument numbers the updates. 7 is older than 9, so the 40 is dropped without a
  // sound, and the single "diamond" below belongs to the 50.
  PlayerAccount::instance().setDiamond(40, 7, true);
  EXPECT_EQ(player().money, 50u);
  EXPECT_THAT(presenter->takeSounds(), ElementsAre("diamond"));
  // An equal number is accepted, even when the total falls; only a smaller one is too old.
  PlayerAccount::instance().setDiamond(45, 9);
  EXPECT_EQ(player().money, 45u);
  PlayerAccount::instance().setFund(3, 2);  // has a number of its own
  EXPECT_EQ(player().fund, 3u);
  PlayerAccount::instance().setDiamond(44);
  EXPECT_EQ(player().money, 44u);
  // The update without a number was taken but did not touch the last number, which is still 9. So
  // 8 comes too late.
  PlayerAccount::instance().setDiamond(43, 8);
  EXPECT_EQ(player().money, 44u);

  // The price object is made by hand, because setEnergy is to write into it and no reply has
  // brought one.
  Energy::instance().energyPrice = make<XMO_Energy_Price>();
  Energy::instance().setEnergy(6, 1);
  EXPECT_EQ(Energy::instance().energyPrice->energy_current, 6u);
  attributes(R"({"role_id": 7})");
  PlayerAccount::instance().setDiamond(1, 0);  // a new record begins anew
  EXPECT_EQ(player().money, 1u);
}

// Replies that overtake each other leave the newest total.
TEST_F(State, AnyOrderOfUpdatesLeavesTheNewest) {
  enterLobby();
  std::vector<uint32_t> serials{1, 2, 3, 4, 5, 6, 7, 8, 9};
  Random random(3);
  for (int round = 0; round < 50; ++round) {
    // A new record forgets the last number. Without it the 900 of the round before would still
    // stand, and the later rounds would prove nothing.
    attributes(R"({"role_id": 7})");
    // A shuffle from the back: the index runs from 8 down to 1, and each place is swapped with one
    // at or before it. The order carries over from round to round.
    for (size_t i = serials.size(); i-- > 1;)
      std::swap(serials[i], serials[static_cast<size_t>(random.below(int(i) + 1))]);
    for (uint32_t serial : serials) PlayerAccount::instance().setFund(serial * 100, serial);
    // Update 9 brings 9 · 100, wherever it came in the row.
    ASSERT_EQ(player().fund, 900u);
  }
}

TEST_F(State, RanksAndLevelsClimbWithoutATopBar) {
  enterLobby();
  Rewards::instance().setBouns(REWARD_TYPE::SCORE, 300, 200, 0, 1);
  EXPECT_EQ(player().rank_level, 4u);
  Rewards::instance().setBouns(REWARD_TYPE::EXP, 50, 10, 0, 1);
  EXPECT_EQ(player().level, 6u);
  // Zeros under a newer number take nothing away: the rank stays at 4.
  Rewards::instance().setBouns(REWARD_TYPE::SCORE, 0, 0, 0, 2);
  EXPECT_EQ(player().rank_level, 4u);
}

// An upgrade is offered when the fund is more than the next level of some component.
TEST_F(State, AffordableUpgradesAreFound) {
  enterLobby();
  PlayerAccount::instance().setFund(200);
  EXPECT_FALSE(OwnedTanks::instance().canShowFundsEnough);
  EXPECT_EQ(OwnedTanks::instance().fundsEnoughUpgradeID, NOT_SET);
  // One more than the price is needed, since a fund of exactly 200 was refused above. setFund
  // looks for upgrades again by itself.
  PlayerAccount::instance().setFund(201);  // the track's second level costs 200
  EXPECT_TRUE(OwnedTanks::instance().canShowFundsEnough);
  // This is a position in the list and not a type: the first entry's type_id is 1.
  EXPECT_EQ(OwnedTanks::instance().fundsEnoughUpgradeID, 0u);
  OwnedTanks::instance().upgrades[1]->is_started = 1;
  // A flag written by hand sets nothing off, so the search has to be called. One running upgrade
  // is enough to withhold the offer, though it is not the affordable one.
  OwnedTanks::instance().hasUpgrade();
  EXPECT_FALSE(OwnedTanks::instance().canShowFundsEnough);
}

TEST_F(State, SalesForOneThingCompete) {
  enterLobby();
  // The offers share type and model and so compete for one place; discount, keyword and end decide
  // between them. The result tells whether the new offer is the one shown.
  const auto offer = [&](uint32_t discount, const char* keyword, uint32_t seconds) {
    XMO_Sales_Promotion_List_sales_map_sales_info info;
    info.sales_type = 3;
    info.sales_model_id = 5;
    info.discount = discount;
    info.keyword = keyword;
    info.end_seconds = seconds;
    return Sales::instance().pushSales(std::make_shared<SaleInfo>(info));
  };
  const auto shown = [&] { return Sales::instance().salesMessageOfPromotions.at(0)->info.keyword; };
  EXPECT_TRUE(offer(80, "a", 7200));
  // Below 100 the smaller number is the better offer, as less is paid: 70 replaces 80.
  EXPECT_TRUE(offer(70, "b", 7200));
  EXPECT_EQ(shown(), "b");
  EXPECT_FALSE(offer(70, "c", 3600));  // ends sooner: it waits
  EXPECT_FALSE(offer(70, "c", 3600));  // once
  EXPECT_TRUE(offer(70, "d", 10800));
  EXPECT_FALSE(offer(70, "d", 60));
  EXPECT_EQ(shown(), "d");
  // Removing the shown offer brings up the one that waits. Only "c" did: "a" and "b" were dropped
  // when they were replaced, the second "c" was not kept twice, and the short "d" was not kept
  // beside the shown one. So two removals succeed and the third finds nothing.
  EXPECT_TRUE(Sales::instance().delPersonalSales(3, 0, 5));
  EXPECT_EQ(shown(), "c");
  EXPECT_TRUE(Sales::instance().delPersonalSales(3, 0, 5));
  EXPECT_FALSE(Sales::instance().delPersonalSales(3, 0, 5));

  offer(150, "high", 60);
  // Above 100 the order turns round and the larger number wins, so 120 does not replace 150.
  EXPECT_FALSE(offer(120, "low", 60));
  EXPECT_EQ(shown(), "high");
}

TEST_F(State, PromotionsAreFoundByTypeModelAndTime) {
  enterLobby();
  push<XMO_Active_Promotion_List>(R"({"active_map": [
    {"sales_type": 4, "sales_model_id": 2, "discount": 50, "end_seconds": 1},
    {"sales_type": 5, "sales_model_id": 1, "discount": 50, "end_seconds": 1},
    {"sales_type": 17, "sales_model_id": 1, "end_seconds": 1}]})");
  EXPECT_EQ(Sales::instance().showTankActiveMessageOfPromotions.size(), 1u);
  EXPECT_TRUE(Sales::instance().getEnergyActiveMessage(3));
  EXPECT_FALSE(Sales::instance().getEnergyActiveMessage(4));
  EXPECT_EQ(Energy::instance().energyCost(BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE), 2u);
  EXPECT_EQ(Energy::instance().energyCost(BATTLE_TYPE::FREE_MULTI_PLAY_TYPE), 3u);
  EXPECT_TRUE(Sales::instance().getActiveMessage(5));
  // Without a model the type alone is enough; with one it must match too, and this promotion is
  // for model 1.
  EXPECT_FALSE(Sales::instance().getActiveMessage(5, 2));
  pass(1000);
  EXPECT_FALSE(Sales::instance().getActiveMessage(5));
}

TEST_F(State, NewTanksAndPaintsGoIntoUse) {
  enterLobby();
  OwnedTanks::instance().addNewTank(2, 60, 0);  // still on its way
  EXPECT_EQ(G::defaultTankId(), 1u);
  EXPECT_FALSE(G::hasTank(2));
  OwnedTanks::instance().addNewTank(101, 0, 1);
  EXPECT_EQ(G::defaultTankId(), 101u);
  EXPECT_TRUE(G::hasTank(2));
  EXPECT_EQ(OwnedTanks::instance().upgrades[0]->full_time, 120u);
  auto& upgrade = OwnedTanks::instance().tankRmnants(2)->upgrade_remnants[0];
  EXPECT_EQ(upgrade.max_millisecond, 240'000);
  pass(1000);
  // Setting the time also sets its beginning. Had it counted from the purchase, the second that
  // has passed would leave 239'000.
  upgrade.remnant_millisecond(240'000);
  EXPECT_EQ(upgrade.remnant_millisecond(), 240'000) << "the time begins with the work, not with the purchase";

  // A tank that is already there is updated and not added: the count stays at three, the record's
  // own and the two new ones, and only the tank_id changes to 20.
  OwnedTanks::instance().addNewTank(2, 30, 1, false, 20);  // told again
  EXPECT_EQ(player().tanks.size(), 3u);
  EXPECT_EQ(ownedTank(PlayerAccount::player(), 2)->tank_id, 20u);
  OwnedTanks::instance().addNewTank(101, 0, 1, false);
  EXPECT_EQ(G::defaultTankId(), 101u) << "the tank in use stays there";

  OwnedTanks::instance().addNewPattern(5);
  EXPECT_EQ(G::defaultPatternID(), 5u);
  // The lists hold what the player does not own too.
  for (int kind : {GARAGE_TYPE::PATTERN, GARAGE_TYPE::DECAL}) {
    const auto paint = PlayerGoods::getPatternDecalInfoByTypeAndID(kind, 6);
    ASSERT_TRUE(paint);
    EXPECT_EQ(paint->garageType(), static_cast<uint32_t>(kind));
    EXPECT_EQ(paint->modelID(), 6u);
  }
  EXPECT_FALSE(G::getPatternDecalInfoByTypeAndID(GARAGE_TYPE::TANK, 6));
  EXPECT_EQ(OwnedTanks::instance().patterns[1]->remnantMillisecond(), 3'600'000);
  // The last tank in the record is 101, which is also the one in use, so the new pattern went to
  // it.
  EXPECT_EQ(player().tanks.back().patterns.size(), 2u);
  OwnedTanks::instance().addNewDecal(6, 2);
  // The length is given in minutes: 2 · 60'000 milliseconds.
  EXPECT_EQ(OwnedTanks::instance().decals[2]->remnantMillisecond(), 120'000);
  EXPECT_EQ(player().tanks.back().decals.back().type_id, 4u);
}

TEST_F(State, PicturesOfPlayersStayInTheirFolder) {
  enterLobby();
  // The country becomes part of a file name. A text that is no plain code, such as an empty one or
  // one with a path in it, is replaced by "IF", so the address cannot lead out of the folder.
  for (const auto& [country, key] : {std::pair("de", "de"), std::pair("", "IF"), std::pair("../x", "IF")}) {
    const auto image = PlayerAccount::instance().headImageData(country);
    EXPECT_EQ(image.key, key);
    EXPECT_EQ(image.url, std::string("assets/ui/country/") + key + ".png");
  }
}

TEST_F(State, AReturnToTheRootKeepsOnlyWhatLasts) {
  enterLobby();
  BattleResults::instance().ResultFirstWin = false;
  SocialAccount::instance().onFacebookGetUserInfo("fb", "Ada");
  start();
  EXPECT_TRUE(BattleResults::instance().ResultFirstWin);
  EXPECT_FALSE(PlayerAccount::player());
  EXPECT_TRUE(SocialAccount::hasSocialAccount());
  // With no player left, the name comes from the social account, which outlives the restart.
  EXPECT_EQ(PlayerAccount::currentNickName(), "Ada");
}

TEST_F(State, SettingsMayBeMissing) {
  settings("{}");
  EXPECT_EQ(OwnedTanks::instance().rookie_tank_model_id(), 0u);
  settings(R"({"rookie_tank_model_id_ios": 4})");
  EXPECT_EQ(OwnedTanks::instance().rookie_tank_model_id(), 0u);  // it was asked too early, and stays
  // The first answer is kept, even a 0. NOT_SET clears it, and the next question reads the
  // settings again.
  OwnedTanks::instance().rookie_tank_model_id(NOT_SET);
  EXPECT_EQ(OwnedTanks::instance().rookie_tank_model_id(), 4u);
  enterLobby();
  EXPECT_FALSE(PlayerAccount::instance().hasUnlockedTech());
  EXPECT_EQ(OwnedTanks::instance().tankGoldDurability(), 0);
  // The setter takes seconds and the getter of the same name gives milliseconds.
  PlayerAccount::instance().vipLeftTime(3600);
  EXPECT_EQ(PlayerAccount::instance().vipLeftTime(), 3'600'000);
  EXPECT_TRUE(isWebAddress(LobbySession::instance().update_address()));
}

}  // namespace
}  // namespace karvo
