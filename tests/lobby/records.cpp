/*
 * Checks the records and text helpers that turn server messages and game tables into what the
 * lobby shows: countdowns, prices, sales, activity maps, names, dates and technologies. Most tests
 * build a record from a small message or table and compare what it derives with numbers worked out
 * by hand. Tests that depend on time move the fixture's clock themselves, so a remaining time can
 * be compared exactly. Limits get the most attention: zero, negative and empty input, and the
 * values on either side of a border.
 */
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/Remnants.h"
#include "lobby/garage/TechInfo.h"
#include "lobby/progress/Missions.h"
#include "lobby/shop/Promotions.h"
#include "net/packet/Battle.h"
#include "rules/Economy.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using T = GameTexts;

TEST(BattleTypes, AreTeamBattlesAndFlags) {
  for (uint32_t type = 0; type < 12; ++type) {
    EXPECT_EQ(BATTLE_TYPE::isTeamBattleType(type), type == 1 || type == 5 || type == 8 || type == 9) << type;
  }
  // Types can share a flag, as 2 and 3 do, and a type may have none, which reads as 0. In the same
  // way a reward that is no garage goods, such as VIP, maps to 0.
  EXPECT_EQ(BATTLE_TYPE_FLAG::of(3), 4u);
  EXPECT_EQ(BATTLE_TYPE_FLAG::of(2), 4u);
  EXPECT_EQ(BATTLE_TYPE_FLAG::of(4), 0u);
  EXPECT_EQ(REWARD_TYPE::goodsOf(REWARD_TYPE::DECAL), GARAGE_TYPE::DECAL);
  EXPECT_EQ(REWARD_TYPE::goodsOf(REWARD_TYPE::VIP), 0);
}

using Records = Lobby;

TEST_F(Records, CountdownsRunAtTheirRate) {
  frame();
  // Thirty days are 2'592'000'000 ms, more than a 32-bit int holds, so the product has to start as
  // int64_t.
  GarageRemnant rented(5, int64_t{30} * 24 * 3600 * 1000);
  UpgradeRemnant upgrade(1, 1, 90'000, 90'000);
  // A countdown that starts at 0 runs on below it: after 15 s it reads -15'000 and is not held at
  // zero.
  TankRmnants tank(1, 0);
  world.clock.advance(15'000);
  frame();
  EXPECT_EQ(rented.remnant_millisecond(), int64_t{30} * 24 * 3600 * 1000 - 15'000);
  EXPECT_EQ(tank.haul_millisecond(), -15'000);

  // A new rate counts for all the time that has passed.
  EXPECT_EQ(upgrade.remnant_millisecond(), 75'000);
  // The rate applies from the start of the countdown, not from the moment it is set: 90'000 -
  // 15'000 · 2 = 60'000.
  upgrade.upgradeRate = 2;
  EXPECT_EQ(upgrade.remnant_millisecond(), 60'000);
  // Setting the value the countdown started from must not restart it, or a repeated server message
  // would give back the time that has passed. A different value, 80'000, does start a new count,
  // and it reads in full because no time has passed since.
  upgrade.remnant_millisecond(90'000);  // nothing new
  EXPECT_EQ(upgrade.remnant_millisecond(), 60'000);
  upgrade.remnant_millisecond(80'000);
  EXPECT_EQ(upgrade.remnant_millisecond(), 80'000);
}

TEST_F(Records, PaintsHaveAPriceASalePriceAndARenewalPrice) {
  enterLobby();
  settings(R"({"pattern_price_add": 1.5, "renewals_time": 0.5, "renewals_discount": 0.5})");
  const auto pattern = OwnedTanks::instance().patterns[1];
  ASSERT_EQ(pattern->modelID(), 5u);
  EXPECT_EQ(pattern->priceInfo().number, 150u);
  EXPECT_EQ(pattern->priceInfo().type, "number.fund");
  EXPECT_EQ(pattern->nowPriceInfo().number, 150u);
  // A discount of 80 means 80 percent is still to be paid: 150 · 0.8 = 120. The list price stays
  // as it is.
  push<XMO_Sales_Promotion_List>(
      R"({"sales_map": [{"sales_type": 2, "sales_model_id": 5, "discount": 80, "end_seconds": 60}]})");
  EXPECT_EQ(pattern->nowPriceInfo().number, 120u);

  constexpr int64_t quarter = 15 * 60'000;
  // With renewals_time at 0.5, a paint with 15 minutes left can be renewed and one with 30 minutes
  // left cannot.
  EXPECT_TRUE(pattern->getCanRenewals(quarter));
  EXPECT_FALSE(pattern->getCanRenewals(2 * quarter));
  // As a double, 12'000 · 0.55 lands just above 6'600, so plainly rounding it up would charge
  // 6'601.
  EXPECT_EQ(Economy::discounted(12'000, 0.55), 6'600u);
  // The product is 56.25 and is rounded up to 57. The sale price goes through the same factors,
  // 120 · 0.5 · 0.75 = 45, and a very long remaining time ends at 0 instead of going negative.
  EXPECT_EQ(pattern->getRenewalsPriceInfo(quarter).number, 57u);  // 150 · 0.5 · 0.75
  EXPECT_EQ(pattern->getRenewalsNowPriceInfo(quarter).number, 45u);
  EXPECT_EQ(pattern->getRenewalsPriceInfo(100 * quarter).number, 0u);
  EXPECT_EQ(pattern->remnantMillisecond(), 0);
  EXPECT_EQ(OwnedTanks::instance().decals[1]->nameString(), "DECAL_5");
}

TEST_F(Records, AServerCannotNameAnIconOutsideTheGame) {
  table("pattern_model", R"([{"model_id": 0, "resource_conf": "../../secret.png"}])");
  // A path that climbs out of its directory yields an empty path, not a shortened one.
  EXPECT_EQ(PaintInfo(Paint::Pattern, GameTables::PATTERN_MODEL().find("model_id", 0)).resourcePath(), "");
}

TEST_F(Records, SalesSayWhatIsLeft) {
  XMO_Sales_Promotion_List_sales_map_sales_info info;
  info.lmt_act_max_count = 5;
  info.lmt_act_cur_count = 2;
  info.end_seconds = 10;
  const SaleInfo limited(info);
  EXPECT_TRUE(limited.hasTimeLimit());
  // Shows what is left, not what is sold: 5 - 2 = 3 of 5.
  EXPECT_EQ(limited.timeLimit(), "(3 / 5)");
  // With both counts at 0 there is no limit to show, even though end_seconds is still 10.
  info.lmt_act_max_count = info.lmt_act_cur_count = 0;
  info.keyword = "k";
  EXPECT_TRUE(SaleInfo(info).isPersonalSale());
  EXPECT_FALSE(SaleInfo(info).hasTimeLimit());
}

TEST(Activities, TakeTheirMapByTheTimeOfDay) {
  Application app;
  constexpr int64_t ten = 10 * 3600;
  const auto mapAt = [](int64_t second, uint32_t interval, const char* maps) {
    BattleActivityInfo::Schedule schedule;
    schedule.day_begin_time = ten;
    schedule.interval = interval;
    schedule.map_ids = maps;
    schedule.week_number = "1,3,5,7";
    const BattleActivityInfo activity(schedule, second * 1000);
    // Day 7 of the schedule is kept as 0, so comparisons with weekNumber have to count that day as
    // 0.
    EXPECT_EQ(activity.weekNumber, "1,3,5,0");
    return activity.map_id();
  };
  // The map index is the number of whole intervals since the beginning, modulo the list: 1800 /
  // 900 = 2 gives the third map, and 2700 / 900 = 3 wraps to the first.
  EXPECT_EQ(mapAt(ten + 1800, 900, "4,7,9"), 9u);
  EXPECT_EQ(mapAt(ten + 2700, 900, "4,7,9"), 4u);
  // One interval before the beginning is index -1, which has to wrap to the last map; the % of C++
  // alone would leave it negative. An interval of 0 must not be divided by and gives the first
  // map, and an empty list gives 0.
  EXPECT_EQ(mapAt(ten - 900, 900, "4,7,9"), 9u);
  EXPECT_EQ(mapAt(ten, 0, "4,7,9"), 4u);
  EXPECT_EQ(mapAt(ten, 900, ""), 0u);
}

TEST(Missions, CountInTheirMessage) {
  MissionInfo waiting(nullptr, {}, MissionInfo::WAIT);
  EXPECT_EQ(waiting.targetValue(), 0u);
  // Even a mission built from nullptr needs a message behind it, because the setter's value is
  // read back through missionXMO.
  waiting.currentValue(3);
  EXPECT_EQ(waiting.missionXMO->cur_val, 3u);
}

TEST(Texts, AreWeighedByTheirLetters) {
  struct Case {
    const char* name;
    uint32_t result;
  };
  // The results are 1 for legal, 2 for too short and 3 for too long. A weight of 3 is enough and
  // 13 is too much. A Chinese character weighs 2, so two of them pass, one is too short and seven,
  // 14 in all, are too long. A single emoji already reaches the minimum.
  for (const auto& c : {Case{"abc", 1}, Case{"ab", 2}, Case{"abcdefghijklm", 3}, Case{"坦克", 1}, Case{"坦", 2},
                        Case{"坦克坦克坦克坦", 3}, Case{"Да·", 1}, Case{"ä ß", 1}, Case{"😀", 1}}) {
    EXPECT_EQ(T::checkNameLegal(c.name), c.result) << c.name;
  }
  EXPECT_EQ(T::getLength("·"), 2u);
  EXPECT_EQ(T::checkSearchLegal(""), T::KEYWORD_LEGAL);
  EXPECT_EQ(T::checkSearchLegal("abcdefghijklm"), T::KEYWORD_LLLEGAL_LONG);
  EXPECT_EQ(T::checkSignInfo(std::string(60, 'a')), 1u);
  EXPECT_EQ(T::checkArmyNotice(std::string(61, 'a')), 3u);
}

TEST(Texts, ShowTimes) {
  constexpr double second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour;
  struct Case {
    double time;
    uint32_t units;
    const char* text;
  };
  // The second number limits the units, counted from the largest: an hour and 5 s with two units
  // covers hours and minutes, and the empty minutes are dropped. With a single unit, a started
  // hour or day counts as a whole one and an exact hour reads "2h", while seconds stay as they
  // are. Anything below a second, negative times too, reads "1s".
  for (const auto& c : {Case{day + hour + minute + second, 2, "1d 1h"}, Case{hour + 5 * second, 2, "1h"},
                        Case{minute + second, 2, "1m 1s"}, Case{45 * second, 2, "45s"}, Case{500, 2, "1s"},
                        Case{-5, 2, "1s"}, Case{1.5 * hour, 1, "2h"}, Case{hour, 1, "2h"}, Case{day, 1, "2d"},
                        Case{3 * second, 1, "3s"}, Case{day + hour + minute + second, 4, "1d 1h 1m 1s"}}) {
    EXPECT_EQ(T::getShowTimeString(c.time, c.units), c.text) << c.time;
  }
  // Hours do not turn into days here, zeros after the first unit are kept, and parts of a second
  // are cut off, so half a second leaves an empty text.
  EXPECT_EQ(T::getShowTimeHoursString(2 * hour + 5 * second), "2h 0m 5s");
  EXPECT_EQ(T::getShowTimeHoursString(49 * hour), "49h 0m 0s");
  EXPECT_EQ(T::getShowTimeHoursString(minute - 1), "59s");
  EXPECT_EQ(T::getShowTimeHoursString(500), "");
  // The argument is in hours: 60 = 2 · 24 + 12.
  EXPECT_EQ(T::getVipText(60), "2d 12h");
  EXPECT_EQ(T::getVipText(0), "1s");
  // Milliseconds left over minutes in all, 30 of 60. A negative time or a total of 0 counts as
  // full, and 99 of 60 is capped at 1.
  EXPECT_DOUBLE_EQ(T::getDurability(30 * 60'000, 60), 0.5);
  EXPECT_DOUBLE_EQ(T::getDurability(-1, 60), 1);
  EXPECT_DOUBLE_EQ(T::getDurability(5, 0), 1);
  EXPECT_DOUBLE_EQ(T::getDurability(99 * 60'000, 60), 1);
}

TEST(Texts, ReadDatesOfServersAndClients) {
  constexpr int64_t nine = 1741338300000;  // 2025-03-07 09:05 UTC
  // A date without a zone is read as UTC, and an offset is taken off: 10:05 at +0100 is 09:05.
  for (const char* text : {"2025-03-07 09:05:00", "2025/03/07 09:05", "2025-03-07T09:05:00Z",
                           "Fri Mar 7 09:05:00 2025 UTC", "Fri Mar 7 10:05:00 GMT+0100 2025"}) {
    EXPECT_EQ(T::parseDate(text), nine) << text;
  }
  // A day or month that does not exist is refused instead of rolling over into the next, and so
  // are bare digits and an unreadable offset.
  for (const char* text :
       {"", "soon", "2025-02-30", "2025-13-01", "99999999999", "Fri Mar", "Mar 7 9:5:0 GMT+xx 2025"}) {
    EXPECT_EQ(T::parseDate(text), std::nullopt) << text;
  }
}

TEST_F(Records, MessageDatesAreLocal) {
  EXPECT_EQ(T::getTimeStringByString("Fri Mar 7 09:05:00 2025 UTC"), "03-07 09:05");
  // The zone is in minutes: 600 before 09:05 is 23:05 of the day before, so the date changes too.
  world.clock.zone = -600;
  EXPECT_EQ(T::getTimeStringByString("Fri Mar 7 09:05:00 2025 UTC"), "03-06 23:05");
  EXPECT_EQ(T::getTimeStringByString("never"), "");
}

TEST_F(Records, RandomNamesNeverHang) {
  EXPECT_EQ(T::random_pelloc_name(), "");
  configuration().PACKAGE_PLATFORM = 1;
  EXPECT_EQ(T::random_pelloc_name(), "");
  table("", R"([{"first_name": "Li"}])");
  // With one name in the table there is no different second one to draw, and searching for one
  // would never end. The result is random, hence several rounds. With two names both are used, in
  // either order.
  for (int i = 0; i < 6; ++i) EXPECT_EQ(T::random_pelloc_name(), "Li");
  table("", R"([{"first_name": "Li"}, {"first_name": "An"}])");
  EXPECT_THAT(T::random_pelloc_name(), testing::AnyOf("Li·An", "An·Li"));
}

TEST_F(Records, TechnologiesShowTheirStateAndEffects) {
  table("tech", R"([{"id": 3, "sale_in": 7, "show_type_1": 2, "show_type_1_str": "V", "show_type_2": 1,
    "show_type_2_str": "CD", "value_type": 1, "effect_type_1": 5, "unlock_rank_level": 2},
    {"id": 4, "sale_in": 7, "show_type_1": 2, "value_type": 1, "effect_type_1": 3, "unlock_rank_level": 9}])");
  // Technology 3 has rows for levels 1 and 2, the first of them locked; technology 4 has a single
  // row and asks for rank level 9.
  table("tech_upgrade", R"([{"tech_type": 3, "level": 1, "is_lock": 1, "value_number": 12, "tech_cd": 1500},
    {"tech_type": 3, "level": 2, "value_number": 12.5, "building_time_seconds": 20},
    {"tech_type": 4, "level": 1, "value_number": 12}])");
  enterLobby();
  const auto state = [](uint32_t type, uint32_t level, uint32_t left, uint32_t obtained, bool isOffer) {
    return TechInfo({type, level, left, obtained}, isOffer).techState();
  };
  // The arguments are type, level, time left, obtained and whether it is an offer. For the same
  // technology and level, time left gives 3, none left gives 4, and the obtained mark turns that 4
  // into 6. Technology 4 gives 5, as its rank level is not reached.
  EXPECT_EQ(state(3, 1, 0, 0, true), 0u);
  EXPECT_EQ(state(3, 2, 0, 0, true), 1u);
  EXPECT_EQ(state(3, 2, 9, 0, false), 3u);
  EXPECT_EQ(state(3, 2, 0, 0, false), 4u);
  EXPECT_EQ(state(4, 1, 0, 0, true), 5u);
  EXPECT_EQ(state(3, 2, 0, 1, false), 6u);

  const TechInfo first({3, 1, 0, 0}, true);
  ASSERT_EQ(first.techEffects.size(), 2u);
  // The first effect shows value_number, the second shows tech_cd, which is in milliseconds: 1500
  // becomes "1.5s". Technology 4 has the same number and value_type but another effect_type_1, and
  // gets no percent sign.
  EXPECT_EQ(first.techEffects[0].value, "12%");
  EXPECT_EQ(first.techEffects[1].value, "1.5s");
  EXPECT_EQ(TechInfo({4, 1, 0, 0}, true).techEffects[0].value, "12");
  // There is no row for level 9. It counts as the maximum, and both effect lists must still have
  // an entry to index.
  const TechInfo beyond({3, 9, 0, 0}, true);
  EXPECT_TRUE(beyond.isMaxLevel());
  EXPECT_EQ(beyond.lastTechEffects[0].value, beyond.techEffects[0].value);

  TechInfo running({3, 2, 10, 0}, false);
  running.techUpgradeRate = 2;
  pass(3000);
  // The record takes 10 seconds and answers in milliseconds: 10'000 - 3'000 · 2 = 4'000. Of the 20
  // s that level 2 takes, 4 are left, so 1 - 4 / 20 = 0.8 is done.
  EXPECT_EQ(running.leftTime(), 4000);
  EXPECT_DOUBLE_EQ(running.upgradePercent(), 0.8);
}

}  // namespace
}  // namespace karvo
