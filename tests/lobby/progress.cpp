/*
 * Tests that drive the lobby with server messages and a controlled clock, then check what the
 * player's record, the notifications, the open screen and the outgoing requests have become. Each
 * test runs on the Progress fixture, which fills the achievement tables and enters the lobby
 * before the test body starts. Messages go in through push or reply, time moves through pass and
 * frames, and results are read from singletons such as PlayerAccount, BattleResults and
 * BattleActivities. Because those singletons keep their state through a test, its steps build on
 * one another and can't be reordered freely. Several tests set a value by hand or load the record
 * again, so that the next expectation can't pass on a leftover.
 */
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/DeviceNotices.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/SocialAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/SocialOps.h"
#include "net/ServerLog.h"
#include "net/packet/Battle.h"
#include "system/Clock.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using D = GameDataManager;
// Schedules and server time count in seconds, while pass() and activityStartTime use milliseconds,
// hence the factors of 1000 further down.
constexpr int64_t hour = 3600;
// Midnight UTC, a whole multiple of 86400, so adding hours to it gives the time of day directly.
constexpr int64_t monday = 1'749'427'200;  // 2025-06-09

class Progress : public Lobby {
 public:
  // The tables go in before enterLobby(), so that the lobby already finds this small, known set of
  // achievements when it starts.
  Progress() {
    // Type 1 climbs through 10, 50 and 100. Type 2 falls from 30 to 20, which makes sense together
    // with its antitone_tag below. Type 3 has a single level, and the tests send no progress for
    // it.
    table("new_achievement", R"([
      {"id": 11, "type": 1, "level": 1, "target_value": 10, "sale_in": 7},
      {"id": 12, "type": 1, "level": 2, "target_value": 50, "sale_in": 7},
      {"id": 13, "type": 1, "level": 3, "target_value": 100, "sale_in": 7},
      {"id": 21, "type": 2, "level": 1, "target_value": 30, "sale_in": 7},
      {"id": 22, "type": 2, "level": 2, "target_value": 20, "sale_in": 7},
      {"id": 31, "type": 3, "level": 1, "target_value": 5, "sale_in": 7}])");
    table("new_achievement_type",
          R"([{"type": 1, "serial_number": 3}, {"type": 2, "serial_number": 2, "antitone_tag": 1},
      {"type": 3, "serial_number": 1}])");
    enterLobby();
  }
  uint32_t shownLevel(uint32_t kind) { return Achievements::instance().getAchievementViewInfo(kind)->level; }

  // Seconds, narrowed to 32 bits unsigned, so negative times can't be used here.
  void serverTime(int64_t seconds) { PlayerGoods::nowTime(static_cast<uint32_t>(seconds)); }
  // Hours of the nearest starts since Monday.
  std::vector<double> starts(int64_t now, const std::string& schedules) {
    // The clock is set before the schedules arrive, because the starts that are picked depend on
    // the current time.
    serverTime(now);
    BattleActivities::instance().setBattleActivityData(
        make<XMO_Battle_Activity_Data>(R"({"activitys": [)" + schedules + "]}"));
    std::vector<double> hours;
    for (const auto& activity : BattleActivities::instance().battleActivitys()) {
      // The start is in milliseconds. It is cut to seconds and turned into a double before the
      // division, so that a start off the full hour would show as a fraction instead of being
      // rounded away.
      hours.push_back(static_cast<double>(activity->activityStartTime / 1000 - monday) / hour);
    }
    return hours;
  }
};

// Builds one activity as JSON. The times of day, the interval and the duration are in seconds, and
// days is a string of weekday digits. By default the schedule is valid from a week before monday
// until 30 days after it, so a test that doesn't care about the limits stays well inside them.
std::string schedule(const std::string& days, int64_t begin, int64_t interval, int64_t duration,
                     int64_t start = monday - 7 * 24 * hour, int64_t end = monday + 30 * 24 * hour, int id = 1) {
  return fmt::format(
      R"({{"activity_id": {}, "week_number": "{}", "day_begin_time": {}, "interval": {}, "duration": {},
        "start_time": {}, "end_time": {}, "normal_ticket": 2}})",
      id, days, begin, interval, duration, start, end);
}

// The server tells one level for each type, and the levels below and above it are worked out from
// the table. Type 3 isn't told at all and still gets an entry, while id 99, which the table
// doesn't have, adds none.
TEST_F(Progress, LevelsOfAnAchievementFollowFromTheOneThatWasTold) {
  Achievements::instance().setAchievement(*make<XMO_Achievement_Data>(R"({"achievement_list": [
    {"achievement_id": 12, "cur_value": 60, "state": 1}, {"achievement_id": 21, "cur_value": 25, "state": 2},
    {"achievement_id": 99, "cur_value": 1, "state": 1}]})"));
  // 10 was collected, 50 waits, 100 is on its way.
  const auto first = Achievements::instance().getAchievementViewInfo(1);
  EXPECT_EQ(first->id, 12u);
  EXPECT_EQ(first->maxlevel, 3u);
  // Where less is better, 25 reaches 30 and not 20.
  EXPECT_EQ(Achievements::instance().getAchievementViewInfo(2)->id, 22u);
  // Level 21 was told with state 2, so the view has moved on to 22. Its target of 20 isn't met by
  // 25, which leaves it locked.
  EXPECT_EQ(Achievements::instance().getAchievementViewInfo(2)->state, uint32_t{ACHIEVEMENT_STATE::LOCK});
  std::vector<uint32_t> kinds;
  // The serial numbers in the type table run 3, 2, 1 for these types, so sorting by them in
  // ascending order would give the reverse of what is expected here.
  for (const auto& info : Achievements::instance().achievementViewInfos) kinds.push_back(info->type);
  EXPECT_THAT(kinds, ElementsAre(1, 2, 3));  // rewards first, then by progress

  // Set by hand, so that the zero below shows that collecting a reward lowers the count by one.
  PlayerAccount::player()->achievement_reward_num = 1;
  Achievements::instance().getAchievementRewardSucceed(
      *make<XMO_Achievement_Get_Reward_Succeed_200>(R"({"achievement_id": 12,
    "cur_achievement_point": 30, "resources_change_list": [{"type": 1, "cur_number": 1500}]})"));
  // cur_number is the new total and not an amount to add: the fund becomes exactly 1500.
  EXPECT_EQ(player().fund, 1500u);
  EXPECT_EQ(Achievements::instance().achievementPoint, 30u);
  EXPECT_EQ(player().achievement_reward_num, 0u);
  EXPECT_EQ(Achievements::instance().getAchievementViewInfo(1)->id, 13u);
}

// Both known achievements raise the reward count, but they share one pending notification. Each
// update takes one of them out of achievementShowVector: two, then one, then none.
TEST_F(Progress, FinishedAchievementsAreAnnouncedInTurn) {
  push<XMO_Achievement_Finish>(R"({"achievement_id": 77})");
  // Id 77 isn't in the table, so it is dropped without an announcement.
  EXPECT_THAT(NotificationManager::instance()->pending(), IsEmpty());
  push<XMO_Achievement_Finish>(R"({"achievement_id": 11})");
  push<XMO_Achievement_Finish>(R"({"achievement_id": 31})");
  EXPECT_EQ(player().achievement_reward_num, 2u);
  EXPECT_EQ(NotificationManager::instance()->pending().size(), 1u);
  NotificationManager::instance()->update(0.03);
  EXPECT_EQ(Achievements::instance().achievementShowVector.size(), 1u);
  // The notification has to stay pending while an achievement is left to show, or the second one
  // would be lost.
  EXPECT_EQ(NotificationManager::instance()->pending().size(), 1u);
  NotificationManager::instance()->update(0.03);
  EXPECT_THAT(Achievements::instance().achievementShowVector, IsEmpty());
}

// A result carries the id of its battle and is compared with Battles::battleID. Money and energy
// are taken over at once, while the plan waits for the chest step, unless needHandleGameResult
// says that nobody is going to show the results.
TEST_F(Progress, ABattleIsSettledWhenItsOwnResultComes) {
  const std::string record = R"({"role_id": 7, "money": 100, "tech_part_list": [{"tech_type": 3}]})";
  attributes(record);
  Battles::instance().battleID = 5;
  const auto result = [](int battle) {
    return fmt::format(R"({{"role_battle_id": {}, "current_money": 137, "level_up_money": 30, "current_fund": 2500,
      "current_energy": 4, "role_message_id": 9, "resources_change_list": [
        {{"type": 1, "number": 500, "cur_number": 2500}}, {{"type": 19, "id": 3, "cur_number": 4}}]}})",
                       battle);
  };
  push<XMO_GameResult_200>(result(4));
  // Battle 4 isn't the awaited battle 5, so right after its arrival no result is stored and the
  // record is unchanged.
  EXPECT_FALSE(BattleResults::instance().gameResultInfo);
  EXPECT_EQ(player().money, 100u);

  // The results screen is there for the rewards.
  push<XMO_GameResult_200>(result(5));
  // The part that belongs to the level-up is held back: 137 - 30 = 107. It is left to the bonus
  // list, which this result doesn't have.
  EXPECT_EQ(player().money, 107u);
  EXPECT_EQ(player().fund, 2500u);
  EXPECT_EQ(player().energy, 4u);
  // Resource type 19 with id 3 is the plan of tech type 3. It stays at 0 until
  // handleGameResultChest() runs.
  EXPECT_EQ(PlayerAccount::instance().getPlan(3), 0u);
  EXPECT_TRUE(BattleResults::instance().needHandleGameResultChest);
  int calls = 0;
  BattleResults::instance().handleGameResultChest(*BattleResults::instance().gameResultInfo, false, [&] { ++calls; });
  EXPECT_EQ(PlayerAccount::instance().getPlan(3), 4u);
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(BattleResults::instance().needHandleGameResultChest);
  // Even an empty result has to call back, because the caller waits for the callback to go on.
  BattleResults::instance().handleGameResultChest(*make<XMO_GameResult_200>(), true, [&] { ++calls; });
  EXPECT_EQ(calls, 2);

  // The lobby did not wait for this one.
  attributes(record);
  // The record was loaded again just above, so 107 and the 4 plans must come from this second
  // result. With the flag up, the chest rewards are applied together with the result and both
  // flags end up down.
  BattleResults::instance().needHandleGameResult = true;
  push<XMO_GameResult_200>(result(5));
  EXPECT_EQ(player().money, 107u);
  EXPECT_EQ(PlayerAccount::instance().getPlan(3), 4u);
  EXPECT_FALSE(BattleResults::instance().needHandleGameResult);
  EXPECT_FALSE(BattleResults::instance().needHandleGameResultChest);
  EXPECT_THAT(presenter->takeSounds(), testing::Contains("fund"));
}

// A battle goes on when the line to it breaks, or the game starts anew: it is paid for all the same.
TEST_F(Progress, LateResultsBringAllThatWasEarned) {
  // The second argument becomes role_message_id, which is compared with the one in the player's
  // record to tell whether that record already includes the result.
  const auto result = [](int battle, int serial) {
    return fmt::format(R"({{"role_battle_id": {}, "current_money": 137, "level_up_money": 30, "current_fund": 2500,
      "current_energy": 4, "role_level_new": 6, "current_exp": 55, "rank_level_new": 2, "role_message_id": {},
      "level_up_bonus_list": [{{"level_up_type": 2, "bonus_level": 6, "resources_change_list": [
        {{"type": 0, "number": 30, "cur_number": 137}}]}}]}})",
                       battle, serial);
  };
  // Money is the full 137 here: 137 - 30 = 107 comes first, then the level-up bonus sets its own
  // total of 137. The killed field takes its value from current_exp.
  const auto expectAll = [&](const char* what) {
    EXPECT_EQ(player().money, 137u) << what;
    EXPECT_EQ(player().fund, 2500u) << what;
    EXPECT_EQ(player().level, 6u) << what;
    EXPECT_EQ(player().killed, 55u) << what;
    EXPECT_TRUE(NotificationManager::instance()->hasNotificationByType(Notification::RANK_LEVEL_UP)) << what;
  };
  // Message id 8 is the baseline: results with 9 are newer than this record, and the one with 7 is
  // older.
  const std::string record = R"({"role_id": 7, "level": 5, "rank_level": 2, "money": 100, "role_message_id": 8})";
  Battles::instance().battleID = 5;
  enterLobby(record);
  BattleResults::instance().needHandleGameResult = true;
  push<XMO_GameResult_200>(result(5, 9));
  expectAll("the lobby gave up waiting for it");

  // A new manager drops the RANK_LEVEL_UP notification of the first part, which would otherwise
  // satisfy the next expectAll() by itself.
  NotificationManager::createInstance();
  attributes(record);
  states->enter(StateId::GameplayState);
  push<XMO_GameResult_200>(result(4, 9));
  // A second goes by inside the battle, to show that the result is held back by the state and not
  // merely waiting for the next frame.
  pass(1000);
  EXPECT_EQ(player().money, 100u) << "another battle is on";
  states->back();
  pass(1000);
  expectAll("of an earlier battle");
  // The late result of battle 4 pays out but doesn't replace the stored result of battle 5.
  EXPECT_EQ(BattleResults::instance().gameResultInfo->role_battle_id, 5u);

  NotificationManager::createInstance();
  attributes(record);
  // 7 is below the record's 8, so the record already holds what this battle earned. Applying it
  // would put older totals over newer ones.
  push<XMO_GameResult_200>(result(4, 7));
  pass(1000);
  EXPECT_EQ(player().money, 100u) << "the player's record is newer";
}

TEST_F(Progress, BattlesEndInTheLobby) {
  int finished = 0;
  const Handle battle = Battles::instance().signalFinish.add([&] { ++finished; });
  // Reads the argument with which ExhibitionState was entered last. The any_cast throws if that
  // argument isn't a Screen.
  const auto screen = [&] { return std::any_cast<Screen>(entered[StateId::ExhibitionState]); };
  states->enter(StateId::GameplayState);
  NotifyCenter::instance()->notifyBattleAlreadyOver();
  // signalFinish waits for the player to answer the dialog, so the count stays at 0 until answer()
  // is called.
  EXPECT_EQ(finished, 0);
  EXPECT_EQ(presenter->answer(), "BATTLE_ALREADY_OVER");
  EXPECT_EQ(finished, 1);
  NotifyCenter::instance()->notifyGameOver();
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  EXPECT_EQ(screen(), Screen::GameResult);

  // The tutorial's first battle has no result to show.
  states->enter(StateId::GameplayState);
  // The step has to be set before notifyGameOver(), since it decides between the Main and the
  // GameResult screen.
  GameStepManager::instance().currentRookieStepName(GAMESTEP::FIRSTBATTLE);
  NotifyCenter::instance()->notifyGameOver();
  EXPECT_EQ(screen(), Screen::Main);

  // What cannot be read ends the session.
  NotifyCenter::instance()->notifyDateException("broken");
  // The connection is given up at once. The way back to SplashState is checked after the message
  // is answered and some frames have run.
  EXPECT_FALSE(lobby->isOnline());
  EXPECT_EQ(presenter->answer(), "broken");
  frames(35);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

// The level goes from 1 to 2 while the rank level stays at 1, so battle 21 is opened by the level.
// Experience ends up in killed and current_exploit in exploit.
TEST_F(Progress, NewLevelsOpenMaps) {
  settings(R"({"k": 1})");
  attributes(R"({"role_id": 7, "level": 1, "rank_level": 1})");
  BattleResults::instance().handleGameResulRankAndExp(
      *make<XMO_GameResult_200>(R"({"role_level_new": 2, "rank_level_new": 1,
    "current_exp": 15, "current_exploit": 3, "role_message_id": 4})"));
  EXPECT_THAT(Battles::instance().new_battles, ElementsAre(21));
  EXPECT_EQ(player().level, 2u);
  EXPECT_EQ(player().killed, 15u);
  EXPECT_EQ(player().exploit, 3u);
}

// The list names type 1 first and type 2 second, but type 2 is applied first. As each cur_number
// is a total, the last one applied wins: 200, then 300. In list order the fund would end at 200.
TEST_F(Progress, StepsOfAPromotionComeInTheirOrder) {
  const auto steps = make<XMO_Server_Bonus_200>(R"({"level_up_bonus_list": [
    {"level_up_type": 1, "bonus_level": 3, "resources_change_list": [{"type": 1, "cur_number": 300}]},
    {"level_up_type": 2, "bonus_level": 2, "resources_change_list": [{"type": 1, "cur_number": 200}]}]})");
  Rewards::instance().setRankExpLevelUp(steps->level_up_bonus_list, 5);
  EXPECT_EQ(player().fund, 300u);
  EXPECT_EQ(NotificationManager::instance()->pending().size(), 2u);
}

// The second argument is the new total, from which levels are worked out: 45 experience gives
// level 5 and 50 gives level 6, while a score of 250 gives rank level 3.
TEST_F(Progress, RewardsClimbAndSetTheirTotals) {
  Rewards::instance().setBouns(REWARD_TYPE::EXP, 45, 5, 0, 1);
  EXPECT_EQ(player().level, 5u);
  Rewards::instance().setBouns(REWARD_TYPE::EXP, 50, 5, 0, 2);
  EXPECT_EQ(player().level, 6u);
  Rewards::instance().setBouns(REWARD_TYPE::SCORE, 250, 5, 0, 3);
  EXPECT_EQ(player().rank_level, 3u);
  // A plan's count is kept in the entry of its tech type, so the entry for type 8 is made before
  // the reward is given.
  PlayerAccount::player()->tech_part_list.emplace_back().tech_type = 8;
  Rewards::instance().setBouns(REWARD_TYPE::PLAN, 4, 1, 8, 4);
  EXPECT_EQ(PlayerAccount::instance().getPlan(8), 4u);
  EXPECT_THAT(sent(), IsEmpty());
  // A tank comes without a total to set, so the whole record is requested again. The screen stays
  // covered until the reply, while the rewards before it sent nothing.
  Rewards::instance().setBouns(REWARD_TYPE::TANK, NOT_SET, 1, 2, 5);
  EXPECT_TRUE(presenter->isCovered());
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Attribute ")));
  reply<XMO_Attribute_Info_200>(R"({"role_id": 7})");
  EXPECT_FALSE(presenter->isCovered());
}

// The rates are added to normal speed: a haul rate of 0.5 makes hauling run 1.5 times as fast, and
// an upgrade rate of 1 makes upgrades run twice as fast.
TEST_F(Progress, VipTimeSpeedsCountdownsUpWhileItLasts) {
  settings(R"({"vip_upgrade_rate": 1, "vip_hual_rate": 0.5})");
  attributes(R"({"role_id": 7, "tanks": [{"tank_id": 9, "model_id": 1, "is_default": 1, "haul_seconds": 100,
    "upgrades": [{"upgrade_type_id": 1, "upgrade_level": 1, "is_started": 1, "full_time": 100, "finish_time": 100}]}]})");
  // The reference is held to the end of the test, so the messages that follow must change this
  // tank in place and not replace it.
  auto& tank = *OwnedTanks::instance().tankRmnants(1);
  const auto left = [&] { return std::pair(tank.haul_millisecond(), tank.upgrade(1)->remnant_millisecond()); };
  pass(10'000);
  push<XMO_Vip_Info>(R"({"vip_left_sec": 4})");
  EXPECT_EQ(left(), std::pair(int64_t{90'000}, int64_t{90'000}));  // what has passed counts once
  // Empties the list of requests, so that the check below sees just what was sent while VIP time
  // ran out.
  sent();
  pass(2000);
  // In 2 seconds hauling loses 2 * 1.5 = 3 seconds and the upgrade 2 * 2 = 4: from 90 each to 87
  // and 86.
  EXPECT_EQ(left(), std::pair(int64_t{87'000}, int64_t{86'000}));
  pass(2000);
  EXPECT_EQ(left(), std::pair(int64_t{84'000}, int64_t{82'000}));
  // The 4 seconds of VIP time are used up, and the server is asked whether there is more.
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Get_Vip_Info")));
  pass(2000);
  // Back at normal speed, both lose exactly the 2 seconds that passed.
  EXPECT_EQ(left(), std::pair(int64_t{82'000}, int64_t{80'000}));

  // The server knows best.
  push<XMO_Simply_Tank_Info>(R"({"tanks": [{"tank_id": 9, "haul_seconds": 50, "upgrades": [
    {"upgrade_type_id": 1, "upgrade_level": 1, "finish_time": 40}]}, {"tank_id": 8, "haul_seconds": 1}]})");
  // The server's numbers replace the local countdown. Tank 8 isn't owned, and its entry must not
  // disturb tank 9.
  EXPECT_EQ(left(), std::pair(int64_t{50'000}, int64_t{40'000}));
}

TEST_F(Progress, MissionsRememberWhatThePlayerSaw) {
  // The mission with serial 2 is listed first on purpose, so that the order found afterwards must
  // come from sorting by challenge_serial.
  const auto list = [](int progress, int id = 1) {
    return fmt::format(R"({{"need_show": 1, "tommorrowTime": 5000, "day_signs": [
      {{"mission_id": 2, "challenge_serial": 2, "trigger_limit": 9}},
      {{"mission_id": {}, "challenge_serial": 1, "progress_value": {}, "trigger_limit": 3}}]}})",
                       id, progress);
  };
  push<XMO_DayChallenge_200>(list(1));
  EXPECT_EQ(Missions::instance().day_mission->day_signs[0].mission_id, 1u);
  EXPECT_EQ(Missions::instance().noReadTask, 2u);
  EXPECT_FALSE(Missions::instance().needShowTask);
  EXPECT_EQ(Missions::instance().missionTommorrowTime(), 5000);
  Missions::instance().haveReadTask = {1, 2};
  push<XMO_DayChallenge_200>(list(2));
  // Mission 1 has moved from 1 to 2 of 3 since the last list, and that is worth one notification.
  EXPECT_TRUE(Missions::instance().needShowTask);
  EXPECT_EQ(NotificationManager::instance()->pending().size(), 1u);
  push<XMO_DayChallenge_200>(list(0, 3));
  // Mission 1 has left the list, so its read mark goes too. Mission 2 keeps its mark, and the new
  // mission 3 doesn't get one.
  EXPECT_THAT(Missions::instance().haveReadTask, ElementsAre(2));

  // Somebody else waits for the next list.
  int calls = 0;
  Missions::instance().getDayChallengeCallBack = [&] { ++calls; };
  Missions::instance().noReadTask = 0;
  push<XMO_DayChallenge_200>(list(3));
  push<XMO_DayChallenge_200>(list(3));
  // The callback serves a single list: two lists arrive and it is called once.
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(Missions::instance().noReadTask, 2u);
}

// Starts of all schedules are merged, sorted and cut to three. A start still counts while its
// activity is running, so at 3:01 the one from 3 to 4 comes first.
TEST_F(Progress, ActivitiesComeInTheNearestThreeStarts) {
  struct Case {
    const char* what;
    int64_t now;
    std::string schedules;
    std::vector<double> starts;
  };
  // Mondays at 1, 3, 5 and so on, each lasting an hour.
  const auto twoHours = schedule("1", hour, 2 * hour, hour);
  // Sunday is six days after Monday: 6 * 24 + 1 = 145, then a week more each time, as an interval
  // of 30 hours leaves one start a day. A schedule that begins later gives its start_time plus
  // day_begin_time three times: 48 + 1 = 49. A zero interval or an empty day list gives no starts.
  // With two schedules, 1, 3, 5 and 2, 6, 10 merge into 1, 2, 3.
  for (const auto& c : {
           Case{"today", monday + 2 * hour + 60, twoHours, {3, 5, 7}},
           Case{"running", monday + 3 * hour + 60, twoHours, {3, 5, 7}},
           Case{"next week", monday + 24 * hour, twoHours, {7 * 24 + 1, 7 * 24 + 3, 7 * 24 + 5}},
           Case{"Sunday is 0 or 7", monday + 24 * hour, schedule("7", hour, 30 * hour, hour), {145, 313, 481}},
           Case{"not yet", monday, schedule("1", hour, 2 * hour, hour, monday + 48 * hour), {49, 49, 49}},
           Case{"over", monday, schedule("1", hour, 2 * hour, hour, 0, monday - 1), {}},
           Case{"no interval", monday, schedule("1", hour, 0, hour), {}},
           Case{"no days", monday, schedule("", hour, hour, hour), {}},
           Case{"two at once",
                monday + 60,
                twoHours + "," + schedule("1", 2 * hour, 4 * hour, hour, 0, monday + 1000 * hour, 2),
                {1, 2, 3}},
       }) {
    // Comparing doubles for equality is fine here, as whole hours divide without a remainder.
    EXPECT_EQ(starts(c.now, c.schedules), c.starts) << c.what;
  }
}

TEST_F(Progress, UsedTicketsSkipAnActivity) {
  ASSERT_THAT(starts(monday + 3 * hour + 60, schedule("1", hour, 2 * hour, hour)), ElementsAre(3, 5, 7));
  // Taken by reference, so that activities[0] below is whatever comes first after each message.
  const auto& activities = BattleActivities::instance().battleActivitys();
  EXPECT_EQ(activities[0]->ticket, 2u);
  EXPECT_EQ(activities[0]->eventState(), uint32_t{BATTLE_EVENT_TYPE::GOING});
  // The tickets expire at hour 4, which is when the running activity, begun at 3 and lasting one
  // hour, ends.
  const auto tickets = [&](int left) {
    push<XMO_Battle_Activity_Ticket>(fmt::format(
        R"({{"current_time": {}, "tickets": [{{"activity_id": 1, "left_ticket": {}, "expire_time": {}}}]}})",
        monday + 3 * hour + 60, left, monday + 4 * hour));
  };
  tickets(1);
  EXPECT_EQ(activities[0]->ticket, 1u);
  push<XMO_Army_Join_Succeed>(R"({"army_id": 5})");
  EXPECT_EQ(activities[0]->ticket, 1u) << "another clan brings no new tickets";
  push<XMO_Battle_Activity_Data>(fmt::format(R"({{"activitys": [{}]}})", schedule("1", hour, 2 * hour, hour)));
  EXPECT_EQ(activities[0]->ticket, 1u) << "nor does the same schedule again";
  tickets(0);
  // With no ticket left, the running activity can't be joined any more, and the start at 5 takes
  // its place.
  EXPECT_EQ(activities[0]->activityStartTime, (monday + 5 * hour) * 1000);
  // When one ends, the list moves on.
  frames(1);
  // 3:01 plus three hours is 6:01, just past the end of the activity from 5 to 6, so 7 is next.
  pass(3 * hour * 1000);
  EXPECT_EQ(activities[0]->activityStartTime, (monday + 7 * hour) * 1000);
}

// The arena opens every 60 minutes for 10 minutes, counted from legion_arena_start_time, here 5
// minutes ahead.
TEST_F(Progress, ArenasOpenForAWhileEachTime) {
  EXPECT_EQ(Battles::instance().canPlayFAKMap(), 1u);
  constexpr int64_t minute = 60'000;
  settings(R"({"legion_arena_join_time_gap": 60, "legion_arena_join_time_limit": 10})");
  Battles::instance().legion_arena_start_time = frameTime() + 5 * minute;
  // The waits add up: minutes 0, 5, 14, 17, 64 and 66. It is open from 5 to 15 and again from 65,
  // so the answers are no, yes, yes, no, no, yes.
  for (const auto& [wait, isOpen] : {std::pair(0, false), {5, true}, {9, true}, {3, false}, {47, false}, {2, true}}) {
    pass(wait * minute);
    EXPECT_EQ(Battles::instance().canJoinLeginArena(), isOpen) << wait;
  }
}

// Upgrades need to be started and have time left, so one of three gives a notice, and full energy
// gives none. Patterns are announced an hour before they end: 7300 - 3600 = 3700, while the one
// with exactly 3600 left gets no notice.
TEST_F(Progress, TheDeviceRemindsOfWhatEnds) {
  configuration().PACKAGE_PLATFORM = 2;
  attributes(R"({"role_id": 7, "tanks": [{"tank_id": 1, "model_id": 1, "is_default": 1,
    "patterns": [{"model_id": 0}, {"model_id": 5, "remnant_second": 3600}, {"model_id": 6, "remnant_second": 7300}],
    "upgrades": [{"upgrade_type_id": 1, "upgrade_level": 1, "is_started": 1, "finish_time": 90, "full_time": 100},
      {"upgrade_type_id": 2, "upgrade_level": 1, "finish_time": 90, "full_time": 100},
      {"upgrade_type_id": 3, "upgrade_level": 1, "is_started": 1, "full_time": 100}]}]})");
  Energy::instance().energyPrice = make<XMO_Energy_Price>(R"({"energy_current": 10, "energy_max": 10})");
  Rankings::instance().season_end_time = utcDateText(wallClockMilliseconds() + 50'000);
  std::vector<std::pair<std::string, int64_t>> notices;
  for (const auto& notice : deviceNotices()) notices.emplace_back(notice.title, notice.seconds);
  // The notices come by kind and not by time: 90, 50, 3700.
  EXPECT_THAT(notices, ElementsAre(std::pair("CHAT_UPGRADE_COMPLETED", 90), std::pair("NOTIFICATION_SESSION_TITLE", 50),
                                   std::pair("PATTERN_NOTIFICATION_TITLE", 3700)));
}

TEST_F(Progress, HintsAreGivenOnceAndKeptByTheServer) {
  settings(R"({"locked_achievement": 1, "achievement_unlock_rank_level": 2})");
  // One below the level that unlocks achievements, so no hint is due yet.
  PlayerAccount::player()->rank_level = 1;
  EXPECT_FALSE(Achievements::instance().showUnlockAchievement());
  PlayerAccount::player()->rank_level = 2;
  PlayerAccount::instance().setFreeChangeNickName();
  // Setting this mark sends nothing by itself. It travels with the next hint, and one request
  // carries both.
  EXPECT_THAT(sent(), IsEmpty());
  EXPECT_TRUE(Achievements::instance().showUnlockAchievement());
  EXPECT_EQ(presenter->advisor, "AVATAR_UNLOCK_ACHIEVEMENT");
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr(":96")));  // with the earlier one
  EXPECT_FALSE(Achievements::instance().showUnlockAchievement());
}

// Team 2 is left out of the list. Team 3 is already there when its own message comes, so it is
// updated and the size stays at 2.
TEST_F(Progress, LegionTeamsAreKeptByTheirNumber) {
  push<XMO_Team_Base_Infos>(R"({"team_list": [{"team_id": 1}, {"team_id": 2, "battle_type": 5, "team_status": 1},
    {"team_id": 3}]})");
  EXPECT_EQ(LegionTeams::instance().legionTeamList.size(), 2u);
  EXPECT_FALSE(LegionTeams::instance().haveAnyTeam());
  push<XMO_Team_Base_Info>(R"({"team_id": 3, "has_self": 1, "members": [{"join_idx": 2}, {"join_idx": 1}]})");
  EXPECT_EQ(LegionTeams::instance().legionTeamList.size(), 2u);
  ASSERT_TRUE(LegionTeams::instance().haveAnyTeam());
  // Members are sorted by join_idx, although the message brings 2 before 1.
  EXPECT_EQ(LegionTeams::instance().myLegionTeam()->members[0].join_idx, 1);

  int calls = 0;
  LegionTeams::instance().showQuitTeamDialog([&] { ++calls; });
  EXPECT_EQ(presenter->answer(), "BATTLE_OUT_TEAM");
  // Agreeing in the dialog isn't enough: the callback waits for the server to confirm the leave.
  EXPECT_EQ(calls, 0);
  reply<XMO_Team_Base_Leave_Result>();
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(presenter->isCovered());

  // The open battle list looks what is left when it hears that the team is gone, alone or with all others.
  bool hasTeam = true;
  // hasTeam starts as true, so it can become false only if the signal is really sent. The team
  // must be out of the list by then, since the listener looks it up during the signal.
  const Handle list =
      LegionTeams::instance().signalOwnTeam.add([&](const auto&) { hasTeam = LegionTeams::instance().haveAnyTeam(); });
  push<XMO_Team_Base_Remove>(R"({"team_id": 3})");
  EXPECT_FALSE(hasTeam);
  push<XMO_Team_Base_Info>(R"({"team_id": 4, "has_self": 1})");
  EXPECT_TRUE(hasTeam);
  push<XMO_Army_KickOut>();
  EXPECT_FALSE(hasTeam);
  // Without a team there is nothing to leave, so the screen must not stay covered for a reply that
  // won't come.
  LegionTeams::instance().quitTeam();
  EXPECT_FALSE(presenter->isCovered());
}

TEST_F(Progress, EnergyIsRefilledForDiamonds) {
  PlayerAccount::player()->energy_max = 10;
  // The price of 50 has to be known first, as both the dialog and the check for enough money
  // depend on it.
  D::requestData(D::ENERGY_REQUEST_TYPE, true);
  reply<XMO_Energy_Price>(R"({"energy_current": 2, "energy_max": 10, "price_money": 50})");
  sent();
  int calls = 0;
  Energy::instance().fillEnergy([&] { ++calls; });
  EXPECT_EQ(presenter->answer(), "ENERGY_CLICK_CONTENT");
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Energy_Buy")));
  reply<XMO_Energy_Buy_Succeed>(
      R"({"money_current": 50, "fund_current": 1000, "energy_current": 10, "energy_max": 10})");
  EXPECT_EQ(calls, 1);
  // The reply brings totals: money is set to 50, not lowered by it.
  EXPECT_EQ(player().money, 50u);
  EXPECT_EQ(player().energy, 10u);
  EXPECT_THAT(presenter->takeSounds(), testing::Contains("energy_fill"));

  // One short of the price: the purchase is refused on the device with a message, and no request
  // goes out.
  PlayerAccount::player()->money = 49;
  Energy::instance().buyEnergy();
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_NOT_ENOUGH_OF_MONEY");
  EXPECT_THAT(sent(), IsEmpty());
}

// Logging in doesn't grant the bonus by itself. The flag and the money change when the server's
// reply arrives.
TEST_F(Progress, SocialBonusesCountOnlyFromTheServer) {
  SocialAccount::instance().onFacebookLogined("id", "Ada");
  reply<XMO_Facebook_Bonus>(R"({"bonus_money": 5, "current_money": 105})");
  EXPECT_TRUE(RunState::instance().isFacebookSignBonusReceived);
  EXPECT_EQ(player().money, 105u);

  // Invitations fill up to 10, and never take away.
  for (const auto& [before, after] : {std::pair(3u, 8u), std::pair(8u, 10u), std::pair(30u, 30u)}) {
    PlayerAccount::player()->energy = before;
    SocialAccount::instance().onFacebookInvited();
    reply<XMO_Facebook_Bonus>(R"({"bonus_energy": 5})");
    // 3 + 5 = 8 fits, 8 + 5 = 13 is cut to 10, and 30 is already above the limit and stays.
    EXPECT_EQ(player().energy, after);
  }
  // A check says whether there is still one to be had.
  op::Facebook_Ex question(lobby);
  question.check();
  reply<XMO_Facebook_Bonus>(R"({"bonus_money": 5})");
  // The same message in answer to a check means that a bonus is still open, so the flag is taken
  // back and no money is paid.
  EXPECT_FALSE(RunState::instance().isFacebookSignBonusReceived);
  // With the connection gone no reply can come, so this login must leave the flag as it was.
  peer->socket().hangUp();
  SocialAccount::instance().onFacebookLogined("id", "Ada");
  EXPECT_FALSE(RunState::instance().isFacebookSignBonusReceived);
}

}  // namespace
}  // namespace karvo
