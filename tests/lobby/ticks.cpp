/*
 * Moves the lobby's time by hand and checks what then happens by itself: counters, highlights,
 * notifications, energy, rented patterns, missions and sales. Messages pushed as JSON may wait
 * until a tick takes them up; they then change the record, start a highlight or queue a
 * notification that opens a dialog. Highlights are replaced by objects that write to the fixture's
 * log, while dialogs are read from the presenter and requests from sent(). Both takeLog and sent
 * hand over what has gathered and start afresh, so a check covers only what came since the last
 * call.
 */
#include "engine/resource/LocalData.h"
#include "lobby/GameManager.h"
#include "lobby/HighLights.h"
#include "lobby/NotificationManager.h"
#include "lobby/RunState.h"
#include "lobby/account/DeviceNotices.h"
#include "lobby/account/Energy.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/Request.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/ServerLog.h"
#include "screens/frame/MenuBar.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using D = GameDataManager;

// Stands in for a highlight on the screen. It draws nothing and logs when it is shown and removed,
// so that a test can compare the order as plain text.
class Flash : public HighLight {
 public:
  explicit Flash(std::vector<std::string>& to, std::string what, std::function<void()> then)
      : log(to), name(std::move(what)), callback(std::move(then)) {}
  bool isLoaded() const override { return loaded; }
  bool isShown() const override { return shown; }
  void show() override {
    shown = true;
    log.push_back("show " + name);
    // Showing a highlight starts the countdown after which HighLights removes it. A show that left
    // this out would not get its own full time.
    HighLights::instance().closeCountdown = HighLights::REMOVEHL_COUNT_DOWN;
  }
  void remove() override {
    log.push_back("remove " + name);
    // The removal is logged before the callback runs, so "remove" comes ahead of what the callback
    // logs. Highlights may be created without a callback, hence the check.
    if (callback) callback();
  }

  // A reference to the fixture's log, which must outlive this object.
  std::vector<std::string>& log;
  std::string name;
  std::function<void()> callback;
  // A test sets loaded to false to play a highlight whose pictures have not arrived.
  bool loaded = true, shown = false;
};

class Ticks : public Lobby {
 public:
  Ticks() {
    // The factory captures this fixture and is stored in a singleton, so it may only be called
    // while the fixture lives. The constructor of the next one puts its own in place.
    HighLights::instance().create = [this](const std::string& kind, double number, uint32_t, uint32_t,
                                           HighLights::Callback callback) {
      // The number is a double, but a whole one is written without a fraction, which gives names
      // such as "number.diamond 5".
      flashes.push_back(std::make_shared<Flash>(log, fmt::format("{} {}", kind, number), std::move(callback)));
      return flashes.back();
    };
  }
  // The lobby's own frames ask for notifications, too.
  void lobbyFrames(int count) {
    for (int i = 0; i < count; ++i) {
      frames(1);
      NotificationManager::instance()->update(0.033);
    }
  }
  // Highlights in the order of their creation. The list keeps them after their removal, so its
  // size counts how many were ever made.
  std::vector<std::shared_ptr<Flash>> flashes;
};

TEST_F(Ticks, TheSlowTickRunsOnThe29thFrame) {
  enterLobby();
  settings(R"({"legion_search_block_seconds": 2, "global_block_seconds": 1})");
  pass(1000);
  // A 0 starts a counter. The third one is left at NOT_SET, and the last line shows that the tick
  // does not touch a counter that was not started.
  ChatTimes::instance().legion_search_block_now = ChatTimes::instance().global_block_now = 0;
  frames(28);
  EXPECT_EQ(ChatTimes::instance().legion_search_block_now, 0);
  frames(1);
  // The slow tick adds the time of all its frames at once: 29 · 33 = 957 milliseconds.
  EXPECT_EQ(ChatTimes::instance().legion_search_block_now, 957);
  frames(29 * 4);
  // Five slow ticks have run by now, but a counter stops once it has passed its limit. For 2
  // seconds 2 · 957 = 1914 is too little, so a third step is added; for 1 second two steps are
  // enough.
  EXPECT_EQ(ChatTimes::instance().legion_search_block_now, 3 * 957);  // no further than its limit needs
  EXPECT_EQ(ChatTimes::instance().global_block_now, 2 * 957);
  EXPECT_EQ(ChatTimes::instance().legion_block_now, NOT_SET);
}

TEST_F(Ticks, TwoBonusesFlashOneAfterTheOther) {
  enterLobby();
  for (int diamonds : {5, 6}) {
    // The doubled braces are the JSON's own, as fmt takes single ones for its arguments. {0}
    // serves as both the message's number and the amount.
    push<XMO_Server_Bonus_200>(fmt::format(
        R"({{"role_message_id": {0}, "resources_change_list": [{{"type": 0, "number": {0}, "cur_number": {1}}}]}})",
        diamonds, 100 + diamonds));
  }
  lobbyFrames(40);
  EXPECT_THAT(takeLog(), ElementsAre("show number.diamond 5"));
  lobbyFrames(30);  // the second one waits
  EXPECT_THAT(takeLog(), IsEmpty());
  // The total already holds both bonuses while the second highlight still waits: money does not
  // depend on what has been shown.
  EXPECT_EQ(player().money, 106u);
  lobbyFrames(80);
  EXPECT_THAT(takeLog(), ElementsAre("remove number.diamond 5", "show number.diamond 6"));
  lobbyFrames(100);
  EXPECT_THAT(takeLog(), ElementsAre("remove number.diamond 6"));
}

TEST_F(Ticks, AHighlightWaitsForItsPictures) {
  enterLobby();
  HighLights::instance().createHighLight("tank", 1);
  // The flag is cleared before the first frame, or the highlight would be shown at once.
  flashes[0]->loaded = false;
  lobbyFrames(3);
  EXPECT_THAT(takeLog(), IsEmpty());
  flashes[0]->loaded = true;
  lobbyFrames(1);
  EXPECT_THAT(takeLog(), ElementsAre("show tank 1"));
  states->enter(StateId::GameplayState);
  HighLights::instance().createHighLight("tank", 1);
  // Outside the lobby no highlight is even created, so the count stays at one.
  EXPECT_EQ(flashes.size(), 1u);
}

// A battle begins while rewards flash: they end there, and later ones still come.
TEST_F(Ticks, HighlightsEndWithTheLobby) {
  enterLobby();
  for (int number : {1, 2})
    HighLights::instance().createHighLight("tank", number, 0, NOT_SET, [this] { log.push_back("then"); });
  lobbyFrames(30);
  EXPECT_THAT(takeLog(), ElementsAre("show tank 1"));
  states->enter(StateId::GameplayState);
  // Clearing also removes the highlight that was never shown and runs its callback, so that
  // whoever waits for its end is not left waiting.
  HighLights::instance().clear();
  EXPECT_THAT(takeLog(), ElementsAre("remove tank 1", "then", "remove tank 2", "then"));
  states->back();
  HighLights::instance().createHighLight("tank", 3);
  flashes[2]->loaded = false;
  // The countdown started by the first highlight must not reach the third, which is not shown yet.
  // If it did, a "remove tank 3" would stand in the log.
  lobbyFrames(90);  // the first one's time is over meanwhile
  EXPECT_THAT(takeLog(), IsEmpty());
  flashes[2]->loaded = true;
  lobbyFrames(1);
  EXPECT_THAT(takeLog(), ElementsAre("show tank 3"));
}

TEST_F(Ticks, BonusesAreForTheirRoleAndNeverTurnTotalsBack) {
  enterLobby(R"({"role_id": 7, "money": 100, "role_message_id": 20, "tanks": [{"model_id": 1, "is_default": 1}]})");
  // The bonus has number 9 and the record 20, so its total of 55 is out of date when it arrives.
  const std::string bonus = R"({"title": "T", "description": "D", "role_message_id": 9,
    "resources_change_list": [{"type": 0, "number": 5, "cur_number": 55}]})";
  push<XMO_Server_Bonus_200>(bonus);
  // A bonus belongs to the role that is logged in when it arrives. The middle one comes for role
  // 8, and the other two for role 7.
  RoleManager::instance().onPlayerLogin("", 8, "");
  push<XMO_Server_Bonus_200>(bonus);
  RoleManager::instance().onPlayerLogin("", 7, "");
  push<XMO_Server_Bonus_200>(bonus);

  // Outside the lobby they wait.
  states->enter(StateId::GameplayState);
  pass(1000);
  EXPECT_EQ(RunState::instance().serverBonus.size(), 3u);
  states->back();
  pass(1000);
  pass(1000);
  pass(1000);
  // All three were taken up, one in each second, but the one for role 8 was dropped without a
  // notification.
  ASSERT_EQ(NotificationManager::instance()->pending().size(), 2u);
  lobbyFrames(1);
  EXPECT_EQ(presenter->dialogs[0].mode, 13u);
  EXPECT_EQ(presenter->dialogs[0].message, "D\n5 #{diamond_icon}") << "it says what is in it";
  EXPECT_EQ(presenter->answer(), "D");
  EXPECT_EQ(player().money, 100u);  // that record is newer
  // The gift is still shown, although the total was left alone.
  EXPECT_EQ(flashes.size(), 1u);
}

TEST_F(Ticks, OneNoticeASecond) {
  enterLobby();
  for (const char* text : {"one", "two"}) {
    push<XMO_Server_Notice>(fmt::format(R"({{"type_id": 1, "description": "{}"}})", text));
  }
  push<XMO_Server_Notice>(R"({"type_id": 101})");
  push<XMO_Server_Notice>(R"({"type_id": 77})");
  pass(1000);
  // A reference to the live queue, so the sizes below change with the ticks.
  const auto& pending = NotificationManager::instance()->pending();
  EXPECT_EQ(pending.size(), 1u);
  pass(1000);
  EXPECT_EQ(pending.size(), 2u);
  EXPECT_FALSE(LobbySession::instance().showRateStarLater);
  pass(1000);
  EXPECT_TRUE(LobbySession::instance().showRateStarLater);
  pass(1000);
  // An unknown type uses up its second and leaves no trace.
  EXPECT_EQ(pending.size(), 2u);
  // Too unimportant for what the lobby asks for; a later call takes them in their order.
  lobbyFrames(1);
  EXPECT_THAT(presenter->dialogs, IsEmpty());
  NotificationManager::instance()->update(0.03, Notification::PRIORITY_LOW);
  EXPECT_EQ(presenter->answer(), "one");
  push<XMO_Server_Notice>(R"({"type_id": 201})");
  pass(1000);
  lobbyFrames(1);
  // This report is important enough for the lobby's own call, so it overtakes "two", which is
  // still in the queue.
  EXPECT_EQ(presenter->answer(), "CHAT_ABUSE");
}

TEST_F(Ticks, ThePublishersRewardIsSpelledOut) {
  enterLobby();
  // Takes one reward the whole way: the second takes up the notice, the frame opens the dialog,
  // and the answer closes it, so that the next one can open.
  const auto reward = [&](const std::string& numbers) {
    push<XMO_Server_Notice>(fmt::format(R"({{"type_id": 301, "description": "{}"}})", numbers));
    pass(1000);
    lobbyFrames(1);
    EXPECT_EQ(presenter->dialogs.back().title, "PELLOC_REWARD_TITLE");
    presenter->answer();
  };
  // Empties what entering the lobby has sent, or the check for no requests would see it.
  sent();
  reward("0,0,0,0,0,0,0");
  EXPECT_THAT(sent(), IsEmpty());
  EXPECT_EQ(LocalData::loadString(LocalData::PELLOC_INFO), "1");
  reward("24,120,300,0,0,20,50");
  EXPECT_EQ(player().money, 120u);
  EXPECT_EQ(player().fund, 300u);
  EXPECT_THAT(sent(), ElementsAre(testing::StartsWith("Get_Vip_Info"), testing::StartsWith("Attribute ")));
  // Fields that are no number, empty, too large or negative, and fewer of them than usual, must
  // still end in the dialog. The checks inside the helper are the whole test here.
  reward("garbage,,9999999999999,-1");
}

TEST_F(Ticks, TheMostImportantComesFirstAndTutorialsLetOnlyFewThrough) {
  enterLobby();
  auto& queue = *NotificationManager::instance();
  using N = Notification;
  const auto add = [&](const char* name, N::Priority priority, bool first = false) {
    // The name is captured as a pointer, which is enough because the names are literals and
    // outlive the queue.
    N notification{N::SHOW_TASK, priority, [this, name] { log.push_back(name); }};
    first ? queue.unshiftNotification(notification) : queue.pushNotification(notification);
  };
  add("low", N::PRIORITY_LOW);
  add("high 1", N::PRIORITY_HIGH);
  add("high 2", N::PRIORITY_HIGH);
  // Put in at the front, it passes the others of its own priority but not "top". Each update then
  // takes one notification, which leaves "high 2" and "low".
  add("high 0", N::PRIORITY_HIGH, true);
  add("top", N::PRIORITY_TOP);
  EXPECT_TRUE(queue.hasNotificationByType(N::SHOW_TASK));
  for (int i = 0; i < 3; ++i) queue.update(0.03);
  EXPECT_THAT(takeLog(), ElementsAre("top", "high 0", "high 1"));

  // An open dialog holds the queue back, and after it the tutorial step does. The empty log covers
  // both updates.
  presenter->createDialog({.content = "X"});
  queue.update(0.03);
  presenter->answer();
  GameStepManager::instance().currentTriggerStepName = GAMESTEP::TECH_1;
  queue.update(0.03);
  EXPECT_THAT(takeLog(), IsEmpty());
  add("level", N::PRIORITY_TOP);
  queue.update(0.03, N::PRIORITY_HIGH);
  queue.update(0.03, N::PRIORITY_HIGH);
  EXPECT_THAT(takeLog(), ElementsAre("level")) << "the rest waits for the tutorial's end";
}

TEST_F(Ticks, ReportsToThePlayerOpenTheirDialogs) {
  enterLobby();
  using N = Notification;
  for (const auto& [note, key] :
       {std::pair(N::chatBlocked(), "CHAT_ABUSE"), std::pair(N::facebookShared(true), "FACEBOOK_SHARE_SUCCEED"),
        std::pair(N::facebookShared(false), "FACEBOOK_SHARE_FAILED")}) {
    NotificationManager::instance()->pushNotification(note);
    // The lowest priority lets everything through, so the test does not depend on how important
    // these reports are.
    NotificationManager::instance()->update(0.03, N::PRIORITY_LOW);
    EXPECT_EQ(presenter->answer(), key);
  }
}

TEST_F(Ticks, EnergyGrowsByAsking) {
  enterLobby();
  settings(R"({"energyResumeMin": 6})");
  D::requestData(D::ENERGY_REQUEST_TYPE, true);
  reply<XMO_Energy_Price>(R"({"energy_current": 7, "energy_max": 10, "next_resume_time": 110})");
  sent();

  // The device reminds when all is full: two minutes for this point, six for each of the others.
  const auto notices = deviceNotices();
  ASSERT_EQ(notices.size(), 1u);
  // 110 seconds are rounded up to two minutes, and 10 - 7 = 3 points are lacking: 120 + 2 · 360 =
  // 840.
  EXPECT_EQ(notices[0].seconds, 840);

  const auto asks = testing::Contains(testing::StartsWith("Energy_GetPrice"));
  // With 1500 milliseconds left, the first second is too short and the second one runs out. The
  // question goes out then, and the counter starts again at six minutes.
  Energy::instance().energyResumeTime = 1500;
  pass(1000);
  EXPECT_THAT(sent(), testing::Not(asks));
  pass(1000);
  EXPECT_THAT(sent(), asks);
  EXPECT_EQ(Energy::instance().energyResumeTime, 360'000);
  // Full, or more than full after a gift.
  for (int energy : {10, 12}) {
    reply<XMO_Energy_Price>(fmt::format(R"({{"energy_current": {}, "energy_max": 10}})", energy));
    pass(30'000);
    EXPECT_TRUE(lobby->isOnline());
    EXPECT_THAT(sent(), testing::Not(asks));
    // The next reply needs a request to answer. It is taken out of the list straight away, or the
    // check in the next round would find it.
    D::requestData(D::ENERGY_REQUEST_TYPE, true);
    sent();
  }
}

TEST_F(Ticks, ARentedPatternEndsOnce) {
  enterLobby(R"({"role_id": 7, "tanks": [
    {"tank_id": 1, "model_id": 1, "is_default": 1, "patterns": [{"model_id": 0},
      {"model_id": 5, "is_using": 1, "remnant_second": 2}, {"model_id": 6, "remnant_second": 100}]},
    {"tank_id": 2, "model_id": 2, "patterns": [{"model_id": 0}, {"model_id": 6, "remnant_second": 2}]}]})");
  ASSERT_TRUE(OwnedTanks::instance().patterns[1]->isUsing());
  pass(1000);
  EXPECT_EQ(player().tanks[0].patterns.size(), 3u);
  pass(1500);
  // Both patterns of two seconds have ended, each in its own tank. The one in use was among them,
  // so the first pattern takes its place.
  EXPECT_EQ(player().tanks[0].patterns.size(), 2u);
  EXPECT_EQ(player().tanks[1].patterns.size(), 1u);
  EXPECT_TRUE(OwnedTanks::instance().patterns[0]->isUsing());
  EXPECT_FALSE(OwnedTanks::instance().patterns[1]->isUsing());
  EXPECT_NE(OwnedTanks::instance().patterns[2]->is_usable, 0u);  // another tank's end is not this one's
  // Bought again, it stays.
  PlayerAccount::player()->tanks[0].patterns.emplace_back().model_id = 5;
  pass(1000);
  EXPECT_EQ(player().tanks[0].patterns.size(), 3u);
}

TEST_F(Ticks, ARunningUpgradeHidesAFinishedOne) {
  // Both orders are tried, since the result must not depend on which upgrade the loop over them
  // meets last.
  for (const char* order : {"12", "21"}) {
    std::string upgrades;
    for (const char* type = order; *type; ++type) {
      // The first placeholder is the comma between two entries. The type is a character and is
      // written as one, which makes it a number in the JSON. Type 1 has no time left, type 2 has
      // 625 of 1000.
      upgrades += fmt::format(R"({}{{"upgrade_type_id": {}, "upgrade_level": 2, "is_started": 1, "full_time": 1000,
        "finish_time": {}}})",
                              upgrades.empty() ? "" : ",", *type, *type == '1' ? 0 : 625);
    }
    enterLobby(
        fmt::format(R"({{"role_id": 7, "tanks": [{{"model_id": 1, "is_default": 1, "upgrades": [{}]}}]}})", upgrades));
    const auto values = OwnedTanks::instance().getTankUpgradeValues(*OwnedTanks::instance().tankRmnants(1));
    // The share that is done: (1000 - 625) / 1000 is 37.5 %. The finished upgrade would have made
    // it 100.
    EXPECT_EQ(values.percent, 37.5) << order;
    EXPECT_EQ(values.upgradeCompletedCount, 1u);
    EXPECT_FALSE(values.allMax);
  }
}

TEST_F(Ticks, SeasonsSignInAndMissionsRefreshThemselves) {
  enterLobby();
  Rankings::instance().season_end_time = utcDateText(wallClockMilliseconds() + 1500);
  PlayerAccount::player()->has_person_cup = PlayerAccount::player()->has_legion_cup = 1;
  PlayerGoods::nowTime(5000);
  push<XMO_Thumbnail_List>(R"({"legion_list": [{"update_time": 5002}]})");
  push<XMO_DayChallenge_200>(R"({"tommorrowTime": 2500, "day_signs": [{"mission_id": 1}]})");
  pass(1000);
  EXPECT_EQ(player().has_person_cup, 1);
  EXPECT_FALSE(Rankings::instance().needSendMainSeasonList);
  // Empties the list, so that the check below covers just the second in which the season ends.
  // That end sets a flag and sends nothing.
  sent();
  pass(1000);
  EXPECT_EQ(player().has_person_cup, 0);
  EXPECT_EQ(player().has_legion_cup, 0);
  EXPECT_TRUE(Rankings::instance().needSendMainSeasonList);
  EXPECT_EQ(Rankings::instance().getSeasonEndTimeFormat(), "0s");
  EXPECT_THAT(sent(), IsEmpty());
  pass(1000);
  pass(1000);
  // The 2500 milliseconds ran out in the third second. The fourth does not ask again while the
  // reply is awaited.
  EXPECT_THAT(sent(), ElementsAre(testing::StartsWith("Day_Challenge_Get")));
  // The new list is not ready yet.
  push<XMO_DayChallenge_200>(R"({"day_signs": [{"mission_id": 1}]})");
  pass(1000);
  EXPECT_THAT(sent(), IsEmpty());
  pass(60'000);
  EXPECT_THAT(sent(), testing::Contains(testing::StartsWith("Day_Challenge_Get")));
}

TEST_F(Ticks, SalesEndAndMakeRoomForTheNext) {
  enterLobby();
  push<XMO_Sales_Promotion_List>(R"({"sales_map": [
    {"sales_type": 1, "sales_model_id": 2, "keyword": "a", "discount": 50, "end_seconds": 2},
    {"sales_type": 1, "sales_model_id": 2, "keyword": "b", "discount": 80, "end_seconds": 100}]})");
  // Both offers are for the same thing, and the lower price is shown first, though it ends sooner.
  EXPECT_EQ(Sales::instance().getSalesMessage(1, 2)->info.discount, 50u);
  pass(1000);
  pass(2000);
  // After three seconds the first offer is over and the waiting one has moved up. An assertion,
  // because the next line reads through the pointer.
  ASSERT_TRUE(Sales::instance().getSalesMessage(1, 2));
  EXPECT_EQ(Sales::instance().getSalesMessage(1, 2)->info.discount, 80u);
  pass(100'000);
  EXPECT_FALSE(Sales::instance().getSalesMessage(1, 2));
}

}  // namespace
}  // namespace karvo
