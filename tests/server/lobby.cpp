/*
 * Plays the lobby's part of the game against a real host process and compares its answers with
 * each other. A test logs in, brings the player into the state it needs with console commands, and
 * then asks for messages by type: ask() sends and waits for an answer, wait() takes a message that
 * comes unasked. Unasked messages gather in session.received, so tests clear it before an action
 * whose echo they want to see. Time is moved by the "skip" command, so countdowns, days and
 * seasons pass at once.
 */
#include "lobby/battles/BattleRecords.h"
#include "lobby/game/Login.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Social.h"
#include "system/DataTable.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

// Reads a table from the built assets, so that expectations follow the game's data instead of
// repeating its numbers. A missing file throws and names the table, rather than passing for an
// empty one.
DataTable table(const std::string& name) {
  const auto bytes = readFile(std::filesystem::path(KARVO_ROOT) / "assets/data" / (name + ".db"));
  if (!bytes) throw std::runtime_error("content/build has not made " + name);
  DataTable table;
  table.fill(parseTable(textOf(*bytes)));
  return table;
}

struct Lobby : testing::Test {
  HostProcess host;
  Client client{host.port};
};

// Asks what a new player needs at the start, one after the other. Each answer has to come, even
// where its contents are not looked at.
TEST_F(Lobby, GathersEverythingThatTheLoaderWaitsFor) {
  Session session(client, host.port, "one");
  const auto login = session.login();
  EXPECT_NE(login->role_id, 0u);
  EXPECT_EQ(login->new_status, "NEW_GAMESTEP_FINISHED");
  const auto player = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
  ASSERT_EQ(player->tanks.size(), 1u);
  EXPECT_EQ(player->tanks[0].is_default, 1);
  EXPECT_EQ(player->tanks[0].upgrades.size(), 5u);
  session.ask<XMO_Offline_Message>(XMO_Offline_GetMessage());
  EXPECT_GT(session.ask<XMO_MonthSignIn_Checkout>(XMO_MonthSignIn_Check())->tommorrowTime, 0u);
  EXPECT_FALSE(session.ask<XMO_Toplist_List>(XMO_Toplist_GetList())->season_end_time.empty());
  session.ask<XMO_Tech_Info>(XMO_Get_Tech_Info());
  // Two messages report the energy, and they must agree.
  EXPECT_EQ(session.ask<XMO_Energy_Price>(XMO_Energy_GetPrice())->energy_current, player->energy);
}

// With the operations that the game itself uses.
TEST_F(Lobby, SellsATankOnce) {
  Session session(client, host.port, "one");
  const uint32_t role = session.login()->role_id;
  const auto lynx = table("tank_model").find("name", "lynx");
  const uint32_t price = lynx.whole("price_fund");
  // Raises the player to the level that the tank asks for, so that money alone decides about the
  // purchase.
  host.command(fmt::format("level {} {}", role, lynx["level_required"].text()));
  // Read after the level command, so that whatever the new levels bring is counted.
  const uint32_t before = session.ask<XMO_Attribute_Info_200>(XMO_Attribute())->fund;
  // Tops the fund up to the price and no further: with a price of 5000 and 2000 in hand it adds
  // 3000. The player can then pay once but not twice.
  host.command(fmt::format("bonus {} 1 {}", role, before < price ? price - before : 0));
  const uint32_t fund = session.ask<XMO_Attribute_Info_200>(XMO_Attribute())->fund;
  ASSERT_GE(fund, price);
  ASSERT_LT(fund, 2 * price) << "a second purchase must fail";

  std::vector<std::string> log;
  // The handlers refer to variables of this call, so it must not return before one of them has
  // run. Either one sets isDone, and the log keeps the order of the outcomes.
  const auto buy = [&] {
    bool isDone = false;
    op::Tank tank(&session.connection);
    tank.buyTank(
        lynx.whole("model_id"),
        [&](const op::Reply& reply) {
          // The reply tells what is left, so the cost is the difference from the fund before the
          // first purchase.
          isDone = true;
          log.push_back(fmt::format("costs {}", fund - reply.as<XMO_Tank_Buy_Succeed>()->fund_current));
        },
        [&](const op::Reply& reply) {
          isDone = true;
          log.push_back(reply.text);
        });
    session.connection.flush();
    EXPECT_TRUE(client.until([&] { return isDone; }));
  };
  buy();
  buy();
  EXPECT_THAT(log, testing::ElementsAre(fmt::format("costs {}", price), "SERVER_ERROR_NOT_ENOUGH_OF_MONEY"));
}

TEST_F(Lobby, PaysForABattle) {
  Session session(client, host.port, "one");
  session.login();
  const auto before = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
  session.ask<XMO_DayChallenge_200>(XMO_Day_Challenge_Get());
  session.received.clear();
  // Reports battle 77 with 8 kills and 170 exploit for everybody, as the checks below read it
  // back.
  host.command("result all 77 8 170");
  const auto result = session.wait<XMO_GameResult_200>();
  EXPECT_EQ(result->role_battle_id, 77u);
  EXPECT_EQ(result->person_winner, 1u);
  EXPECT_EQ(result->killed, 8u);
  EXPECT_EQ(result->exploit, 170u);
  // The experience before the battle is found in the player's killed field.
  EXPECT_EQ(result->current_exp, before->killed + result->EXP);
  EXPECT_EQ(result->role_level_new, 2u);
  EXPECT_EQ(result->rank_level_new, 3u);
  ASSERT_EQ(result->level_up_bonus_list.size(), 3u);
  EXPECT_GT(result->role_message_id, before->role_message_id);
  EXPECT_EQ(result->current_money, before->money + result->money + result->level_up_money);
  // Rewards for new levels are not part of total_fund. Those of type 1 are paid into the fund, so
  // they are added up here: 1000 before, 300 from the battle and 500 from the steps make 1800.
  uint32_t bonus = 0;
  for (const auto& step : result->level_up_bonus_list) {
    for (const auto& change : step.resources_change_list) bonus += change.type == 1 ? change.number : 0;
  }
  EXPECT_EQ(result->current_fund, before->fund + result->total_fund + bonus);
  // Asked anew, to see that the result was booked and not only shown.
  const auto after = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
  EXPECT_EQ(after->fund, result->current_fund);
  EXPECT_EQ(after->total_war_count, 1u);
}

// What the results list is what the player gets, and each first time is told once.
TEST_F(Lobby, ResultsAddUp) {
  Session session(client, host.port, "one");
  session.login();
  host.command("bonus all 14 24");
  host.command("rank all 5");
  // A new level would pay a bonus, which the sum below does not contain.
  host.command("level all 9");  // the next one is far
  std::vector<std::string> firsts;
  for (int battle = 0; battle < 2; ++battle) {
    const auto before = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
    session.received.clear();
    host.command("result all 77 1 0");
    const auto result = session.wait<XMO_GameResult_200>();
    ASSERT_EQ(result->season_groups.size(), 1u);
    EXPECT_EQ(result->season_groups[0].main_group, 4u);
    EXPECT_EQ(result->main_group, 4u);
    EXPECT_GT(result->vip_fund, 0u);
    // Each part that the results show must be in the total: 100 for the battle, 50 for VIP and 30
    // for the league make 180.
    EXPECT_EQ(result->total_fund, result->fund + result->vip_fund + result->season_groups[0].reward_number);
    EXPECT_EQ(result->current_fund, before->fund + result->total_fund);
    // Puts the two flags side by side, so "11" means that both were set. The second battle must
    // give "00".
    firsts.push_back(fmt::format("{}{}", result->first_check_box, result->first_get_box));
  }
  EXPECT_THAT(firsts, testing::ElementsAre("11", "00"));
}

// The missions of three days are all that there are.
TEST_F(Lobby, EveryMissionCanBeFulfilled) {
  constexpr uint32_t assists = 5;  // the host's command gives none
  Session session(client, host.port, "one");
  session.login();
  // One battle a day, then 86400 seconds forward to the next day's missions. With 30 kills and 170
  // exploit each mission must have moved, apart from those that count assists.
  for (int day = 0; day < 3; ++day) {
    session.received.clear();
    host.command("result all 77 30 170");
    const auto missions = session.wait<XMO_DayChallenge_200>();
    for (const auto& mission : missions->day_signs) {
      if (mission.type != assists) {
        EXPECT_GT(mission.progress_value, 0u) << mission.description;
      }
    }
    host.command("skip 86400");
  }
}

TEST_F(Lobby, TellsOfAMetChallengeOnceAndPaysIt) {
  Session session(client, host.port, "one");
  session.login();
  const auto list = [&] { return session.ask<XMO_DayChallenge_200>(XMO_Day_Challenge_Get()); };
  list();
  session.received.clear();
  // The battles are ordered in one go and their notices collected afterwards, one for each battle,
  // so that need_show can be added up over all six.
  for (int battle = 0; battle < 6; ++battle) host.command("result all 77 30 170");
  uint32_t shown = 0;
  for (int battle = 0; battle < 6; ++battle) shown += session.wait<XMO_DayChallenge_200>()->need_show;
  EXPECT_GT(shown, 0u);
  // Asking for the list is not news, so the flag must be down although the reward has not been
  // fetched.
  const auto before = list();
  EXPECT_EQ(before->need_show, 0u) << "the player may leave the reward for later";
  const auto isMet = [](const auto& task) { return task.progress_value >= task.trigger_limit; };
  const auto met = std::ranges::find_if(before->day_signs, isMet);
  ASSERT_NE(met, before->day_signs.end());
  XMO_DayChallenge_Get claim;
  claim.mission_id = met->mission_id;
  // Clears older lists away, so that the wait below finds the one that follows the claim.
  session.received.clear();
  EXPECT_EQ(session.ask<XMO_DayChallenge_Get_Succeed_200>(claim)->resources_change_list.size(), met->rewards.size());
  const auto after = session.wait<XMO_DayChallenge_200>();
  EXPECT_EQ(std::ranges::count(after->day_signs, 1u, [](const auto& task) { return task.has_given; }), 1);
  // The same claim again must be refused, or a reward could be fetched twice.
  session.ask<XMO_DayChallenge_Get_Failed>(claim);
}

TEST_F(Lobby, CountsSignInsTowardsAnAchievement) {
  Session session(client, host.port, "one");
  session.login();
  const auto calendar = session.ask<XMO_MonthSignIn_Checkout>(XMO_MonthSignIn_Check());
  for (const auto& day : calendar->month_signs) {
    EXPECT_NE(day.reward_type, uint32_t{REWARD_TYPE::VIP}) << "the calendar has no picture for it";
    EXPECT_NE(day.reward_type, uint32_t{REWARD_TYPE::PLAN});
  }
  // The day counts down to the achievement: 3 sign-ins are missing before, 2 after. A second
  // sign-in on the same day is refused.
  EXPECT_EQ(calendar->day, 3u);
  const auto signedIn = session.ask<XMO_MonthSignIn_Succeed_200>(XMO_MonthSignIn());
  EXPECT_EQ(signedIn->achievement_id, calendar->achievement_id);
  EXPECT_EQ(signedIn->day, 2u);
  session.ask<XMO_MonthSignIn_Failed>(XMO_MonthSignIn());
}

// Countdowns go on while nobody looks, and faster with VIP time.
TEST_F(Lobby, LetsTimePass) {
  Session session(client, host.port, "one");
  session.login();
  host.command("bonus all 1 50000");
  host.command("bonus all 0 100");
  host.command("level all 30");
  XMO_Upgrade_Buy start;
  start.type_id = 1;
  // Fetches the price list anew for each look, because finish_time is what remains at the moment
  // of asking.
  const auto upgrade = [&] { return session.ask<XMO_Upgrade_Price>(XMO_Upgrade_GetPrice())->list.front(); };
  XMO_Upgrade_Buy finish = start;
  // The same message with the other currency finishes a running upgrade. Once its time has run
  // out, that costs nothing.
  finish.currency = 2;
  // Seven upgrades are run through first, since the later checks need one that takes more than 200
  // seconds.
  for (int level = 2; level < 9; ++level) {
    session.ask<XMO_Upgrade_Buy_Succeed>(start);
    host.command("skip 100000");
    EXPECT_EQ(session.ask<XMO_Upgrade_Buy_Succeed>(finish)->money_cost, 0u);
  }
  const uint32_t full = session.ask<XMO_Upgrade_Buy_Succeed>(start)->finish_time;
  ASSERT_GT(full, 200u);
  host.command("skip 100");
  // The tolerance is for the real seconds that pass while the test runs.
  EXPECT_NEAR(upgrade().finish_time, full - 100, 2);
  XMO_Buy_Vip vip;
  vip.vip_id = 1;
  session.ask<XMO_Buy_Vip_Succeed>(vip);
  EXPECT_NEAR(upgrade().finish_time, full - 100, 2) << "what has passed keeps its speed";
  host.command("skip 60");
  // With VIP time 60 seconds count for 90. An upgrade of 1000 seconds stands at 900 after the
  // first skip and at 810 after this one.
  EXPECT_NEAR(upgrade().finish_time, full - 100 - 90, 3);

  host.command("energy all 3");
  host.command("skip 720");
  // The 720 seconds bring two points, from 3 to 5.
  EXPECT_EQ(session.ask<XMO_Energy_Price>(XMO_Energy_GetPrice())->energy_current, 5u);
}

TEST_F(Lobby, GivesNothingForAClockThatIsSetBack) {
  // Puts the host's clock ahead before the player exists, so that it can fall back later, both by
  // command and by a restart.
  host.command("skip 200000");
  // Held in an optional, because the session has to end before the restart and a new one take its
  // place.
  std::optional<Session> session(std::in_place, client, host.port, "one");
  session->login();
  host.command("bonus all 1 50000");
  host.command("level all 30");
  XMO_Upgrade_Buy start;
  start.type_id = 1;
  XMO_Upgrade_Buy finish = start;
  finish.currency = 2;
  uint32_t full = 0;
  // Goes through upgrades until one takes at least 60 seconds. A shorter one would leave no room
  // to see 30 seconds pass.
  while ((full = session->ask<XMO_Upgrade_Buy_Succeed>(start)->finish_time) < 60) {
    host.command("skip 60");
    session->ask<XMO_Upgrade_Buy_Succeed>(finish);
  }
  host.command("energy all 3");
  // Takes the seconds that should have counted since the upgrade began. The energy stays at 3
  // throughout, since a clock that is set back must not fill it.
  const auto expect = [&](uint32_t passed) {
    EXPECT_NEAR(session->ask<XMO_Upgrade_Price>(XMO_Upgrade_GetPrice())->list.front().finish_time, full - passed, 3);
    EXPECT_EQ(session->ask<XMO_Energy_Price>(XMO_Energy_GetPrice())->energy_current, 3u);
  };
  host.command("skip -100000");
  expect(0);
  host.command("skip 30");
  expect(30);  // and not only when the old time is reached again
  session.reset();
  host.stop();
  host.start();  // without what was skipped
  session.emplace(client, host.port, "one");
  session->login();
  // The restart drops the skips, so the clock falls back by about another 100000 seconds. The
  // countdown has its full length again and has gained nothing by it.
  expect(0);
}

TEST_F(Lobby, RanksThePlayerAsTheListDoes) {
  Session session(client, host.port, "one");
  const uint32_t role = session.login()->role_id;
  host.command("rank all 5");
  // Once for the whole list and once for the player's group. The first answer tells the player's
  // place, the second request starts there and takes one row, which must be the player's own.
  for (const uint32_t isGroup : {0, 1}) {
    XMO_Toplist_GetList ask;
    ask.is_season = 1;
    ask.is_group = isGroup;
    ask.role_start = session.ask<XMO_Toplist_List>(ask)->role_serial;
    ask.role_count = 1;
    const auto list = session.ask<XMO_Toplist_List>(ask);
    ASSERT_EQ(list->rank.size(), 1u);
    EXPECT_EQ(list->rank[0].role_id, role) << isGroup;
    EXPECT_EQ(list->rank[0].serial_number, list->role_serial);
  }
}

TEST_F(Lobby, EndsASeason) {
  Session session(client, host.port, "one");
  const uint32_t role = session.login()->role_id;
  EXPECT_EQ(session.wait<XMO_Thumbnail_List>()->individual_list.at(0).rank_info.size(), 5u) << "without being asked";
  host.command("rank all 18");  // ahead of every robot
  XMO_Toplist_GetList ask;
  ask.is_season = 1;
  ask.role_count = 3;
  auto list = session.ask<XMO_Toplist_List>(ask);
  EXPECT_EQ(list->role_serial, 1u);
  ASSERT_EQ(list->rank.size(), 3u);
  EXPECT_EQ(list->rank[0].role_id, role);
  EXPECT_EQ(list->season_groups.size(), 18u);
  EXPECT_EQ(list->next_main_group, 0u) << "nothing is above the top";
  const auto& prizes = list->season_nexts;
  EXPECT_EQ(std::count_if(prizes.begin(), prizes.end(), [](const auto& p) { return p.type == 2; }), 3) << "for clans";

  session.received.clear();
  // A little more than fifteen days, which takes the clock past the end of the season.
  host.command("skip 1300000");
  const auto prize = session.wait<XMO_Server_Bonus_200>();
  ASSERT_EQ(prize->resources_change_list.size(), 2u);
  EXPECT_EQ(prize->resources_change_list[0].number, 200);
  EXPECT_EQ(prize->resources_change_list[1].type, uint32_t{REWARD_TYPE::PERSON_CUP});
  EXPECT_EQ(session.wait<XMO_Group_Notice>()->main_group, 1u) << "the highest league";
  // The season's exploit starts again from zero, while the rank that was reached is kept.
  EXPECT_EQ(session.ask<XMO_Toplist_List>(ask)->role_rank_exploit, 0u);
  const auto player = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
  EXPECT_EQ(player->has_person_cup, 1);
  EXPECT_EQ(player->rank_level, 18u) << "what was reached in all stays";

  // Whoever is away finds the prize when coming back, once.
  host.command("result all 77 5 9000");  // ahead of them again
  session.connection.closeConnection();
  // Repeated until the host finds no connection of this player to cut. Otherwise the season could
  // end while it takes the player for present.
  ASSERT_TRUE(client.until([&] { return host.command(fmt::format("cut {}", role)) == "done for 0"; }));
  host.command("skip 1300000");
  ASSERT_TRUE(client.until([&] { return host.command("players") == "0 online, 0 battles"; }));
  Session again(client, host.port, "one");
  again.login();
  // The prize's message must show the balance that the player already has, which means that it was
  // paid before it was told.
  const uint32_t money = again.ask<XMO_Attribute_Info_200>(XMO_Attribute())->money;
  const auto late = again.wait<XMO_Server_Bonus_200>();
  ASSERT_EQ(late->resources_change_list.size(), 2u);
  EXPECT_EQ(late->resources_change_list[0].cur_number, money);
  Session third(client, host.port, "one");
  third.login();
  third.send(XMO_Attribute());
  // Each kind has one Record, so comparing addresses is enough to tell the type of a message.
  const auto hasCome = [&](const Record& kind) {
    return std::ranges::any_of(third.received, [&](const auto& message) { return &message->kind() == &kind; });
  };
  // That something did not come can be said only after the greeting is complete, so its last
  // message is awaited first.
  ASSERT_TRUE(client.until([&] { return hasCome(XMO_Team_Base_Infos::record); }));  // the last of the greeting
  EXPECT_FALSE(hasCome(XMO_Server_Bonus_200::record));
}

// Whichever way the clock jumps, others have been there before the player, and clans rise and fall.
TEST_F(Lobby, RobotsFightInEachSeason) {
  Session session(client, host.port, "one");
  session.login();
  // The jumps add up to 95 days forward, and the last one leads to 45 days before the start.
  for (const int jump : {0, 11, 11, 3, 70, -140}) {  // days
    host.command(fmt::format("skip {}", jump * 86400));
    host.command("result all 77 1 1");
    XMO_Toplist_GetList ask;
    ask.is_season = 1;
    ask.role_count = ask.army_count = 20;
    const auto list = session.ask<XMO_Toplist_List>(ask);
    // With an exploit of 1 the player has to stand behind more than twenty others, and even the
    // last clan listed must have fought.
    EXPECT_GT(list->role_serial, 20u) << jump;
    EXPECT_GT(list->army.back().exploit, 0u) << jump;
    const auto league = session.ask<XMO_Legion_Vs_Legion_List>(XMO_Legion_Vs_Legion_GetList());
    ASSERT_EQ(league->army.size(), 8u) << jump;
    EXPECT_GT(league->army.front().lvl_cup, 0u) << jump;
  }
}

}  // namespace
}  // namespace karvo
