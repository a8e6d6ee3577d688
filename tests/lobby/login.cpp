/*
 * Follows a session from the login to its loss and checks what is asked of the server, what the
 * player is shown and which state the client is in. A successful login sets the role and sends a
 * row of requests, and the session is complete only when the awaited ones are answered. A loss
 * clears the role and leads back to SplashState, with or without a dialog. The long test near the
 * end checks that a push has taken effect before the listeners of signalMessageArrival are called.
 */
#include "lobby/requests/Login.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameManager.h"
#include "lobby/GameSettings.h"
#include "lobby/NotificationManager.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/Request.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using D = GameDataManager;

class Login : public Lobby {
 public:
  // The first words of what was sent.
  std::vector<std::string> names() {
    std::vector<std::string> all;
    // A line is the name of the message, a space and its JSON. Without a space, find returns npos
    // and substr takes the whole line.
    for (const auto& line : sent()) all.push_back(line.substr(0, line.find(' ')));
    return all;
  }
};

TEST_F(Login, GathersSixPiecesOfInformation) {
  LobbySession::instance().login();
  EXPECT_THAT(names(), ElementsAre("Login"));
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
  EXPECT_EQ(RoleManager::currentRoleID(), 7u);
  // One top list, though it counts twice.
  EXPECT_THAT(names(),
              ElementsAre("Set_Language", "Update_New_Status", "IOS_AccountGetInfo", "Attribute", "Offline_GetMessage",
                          "MonthSignIn_Check", "Toplist_GetList", "Get_Tech_Info", "Energy_GetPrice"));
  EXPECT_FALSE(LobbySession::instance().haveGetAllInformation());
  EXPECT_FALSE(LocalData::loadString(LocalData::LASTVIEW_GLOBE_MESSAGE).empty());
  // One answer among several does not complete the gathering; the helper below gives the others.
  reply<XMO_Attribute_Info_200>(R"({"role_id": 7})");
  EXPECT_FALSE(LobbySession::instance().isAllInfomationFinish());
  answerInformation();
  EXPECT_TRUE(LobbySession::instance().isAllInfomationFinish());
  EXPECT_TRUE(LobbySession::instance().haveGetAllInformation());

  // A second login asks only for what is asked each time.
  sent();
  // The session already stands, so no second Login is sent. The calendar, the language and the
  // player's record are not asked for again, but the gathering counts as unfinished once more.
  LobbySession::instance().login();
  EXPECT_THAT(names(), ElementsAre("Get_Tech_Info", "Toplist_GetList", "Energy_GetPrice"));
  EXPECT_FALSE(LobbySession::instance().isAllInfomationFinish());
  // These two are enough: Get_Tech_Info was sent as well, but nothing waits for its answer.
  reply<XMO_Toplist_List>();
  reply<XMO_Energy_Price>();
  EXPECT_TRUE(LobbySession::instance().isAllInfomationFinish());
}

TEST_F(Login, NobodyStaysOutsideForACalendar) {
  LobbySession::instance().login();
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
  // The refusal is shown to the player but does not hold up the entry into the game.
  reply<XMO_MonthSignIn_Failed>(R"({"failed_description": "NO"})");
  EXPECT_EQ(presenter->answer(), "NO");
  answerInformation();
  EXPECT_TRUE(LobbySession::instance().isAllInfomationFinish());
  sent();
  // The calendar is asked for again only after a pause: not yet at 30'000, but by 61'000 in all.
  pass(30'000);
  EXPECT_THAT(sent(), testing::Not(testing::Contains(testing::StartsWith("MonthSignIn_Check"))));
  pass(31'000);
  EXPECT_THAT(sent(), testing::Contains(testing::StartsWith("MonthSignIn_Check")));
}

TEST_F(Login, ANewPlayerGoesStraightIntoTheFirstBattle) {
  LobbySession::instance().login();
  // A status of "none" marks a player who has not begun. The client reports the first step and at
  // once asks for a battle on map 21.
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "none"})");
  // Kept in a variable because sent() hands the lines out once, and two checks need them.
  const auto all = sent();
  EXPECT_THAT(all, testing::Contains(R"(Update_New_Status {"new_status":"NEW_GAMESTEP_WELCOME"})"));
  EXPECT_THAT(all, testing::Contains(R"(Join_Battlefield {"battle_type":0,"map_id":21,"activity_id":0})"));
  EXPECT_TRUE(GameStepManager::instance().isRookieOnLoading);
}

TEST_F(Login, ARefusedFirstBattleIsOfferedAgain) {
  constexpr char join[] = R"(Join_Battlefield {"battle_type":0,"map_id":21,"activity_id":0})";
  LobbySession::instance().login();
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "none"})");
  // The first join comes from the login and the second from dismissing the advisor. The second
  // round shows that another refusal is treated just like the first.
  for (int i = 0; i < 2; ++i) {
    EXPECT_THAT(sent(), testing::Contains(join));
    reply<XMO_Battlefield_Operate_Failed>(R"({"failed_description": "SERVER_ERROR_NO_MAP"})");
    EXPECT_EQ(presenter->answer(), "SERVER_ERROR_NO_MAP");
    EXPECT_THAT(sent(), testing::Not(testing::Contains(join))) << "the advisor has the word";
    // Stops the test here if no function was set, before the next line would call an empty one.
    ASSERT_TRUE(presenter->dismiss);
    // The function is taken out before it is called, so the check in the next round can only pass
    // with one that was set anew.
    std::exchange(presenter->dismiss, nullptr)();
  }
}

TEST_F(Login, AnEarlierSessionLeavesNoMarks) {
  // Both marks are asked for without any session object, so they would outlive the old session if
  // a successful login did not reset them.
  op::LegionTeam::setUnPrepare(true);
  op::Vip::getVipInfo();
  EXPECT_TRUE(op::Vip::isSendGetVipInfo());
  LobbySession::instance().login();
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
  EXPECT_FALSE(op::LegionTeam::isUnPrepare());
  EXPECT_FALSE(op::Vip::isSendGetVipInfo());
}

TEST_F(Login, RefusalsOfferWhatHelps) {
  // The lines of the login itself are thrown away, so names() afterwards shows only what the
  // button of the dialog has sent.
  const auto refuse = [&](const std::string& key) {
    LobbySession::instance().login();
    reply<XMO_Login_Failed>(fmt::format(R"({{"failed_description": "{}"}})", key));
    sent();
  };
  refuse("SERVER_ERROR_X");
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_X");
  // The button of an ordinary refusal simply logs in again.
  EXPECT_THAT(names(), ElementsAre("Login"));

  // The button has just sent a Login that is still unanswered. It is dropped here so that the next
  // login() starts afresh.
  D::instance().cleanAllRequest();
  refuse("SERVER_ERROR_NO_GLOBAL_SERVER");
  ASSERT_EQ(presenter->dialogs.size(), 1u);
  EXPECT_EQ(presenter->dialogs[0].noText, "DIALOG_QD");
  // This dialog has a second button, and that one tries the login again as well.
  presenter->answer(false);
  EXPECT_THAT(names(), ElementsAre("Login"));

  // Each edition says where the new version is; the button leads there and the dialog stays.
  auto& config = configuration();
  // The kind of device and the channel number choose the text together: channel 0 gives one text
  // on Android and another elsewhere, and channel 2 on Android has its own.
  for (const auto& [isAndroid, channel, key] : {std::tuple(true, 0u, "SERVER_ERROR_INVALID_VERSION_GOOGLE"),
                                                std::tuple(true, 2u, "SERVER_ERROR_INVALID_VERSION_PELLOC"),
                                                std::tuple(false, 0u, "SERVER_ERROR_INVALID_VERSION_APPLE")}) {
    config.isAndroidDevice = isAndroid;
    config.PACKAGE_PLATFORM = channel;
    D::instance().cleanAllRequest();
    refuse("SERVER_ERROR_INVALID_VERSION");
    // Dialogs of the earlier rounds are still open, so the newest has to be looked for at the
    // back.
    EXPECT_EQ(presenter->dialogs.back().mode, 10u);
    EXPECT_EQ(presenter->answer(), key);
    EXPECT_TRUE(isWebAddress(presenter->opened)) << presenter->opened;
    // Another try with the same version would be refused again, so no Login is sent.
    EXPECT_THAT(names(), IsEmpty());
  }

  config.isAndroidDevice = true;
  config.PACKAGE_PLATFORM = 2;
  D::instance().cleanAllRequest();
  refuse("SERVER_ERROR_ALREADY_LOGINED");
  presenter->answer();
  // The answer only asks for the way back; the change comes with the next frame. The test goes to
  // another state first, so that ending in SplashState proves the change.
  states->enter(StateId::ExhibitionState);
  frames(1);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

TEST_F(Login, ALostLobbySessionLeadsBackToTheStart) {
  enterLobby();
  // A request is left open on purpose: the loss has to take it off the list, or the kind would
  // count as in flight for the next session too.
  D::requestData(D::TANK_BUY_TYPE, true, note("never"), note("never"), {2});
  peer->socket().hangUp();
  // The role is cleared at once, before the player has answered the dialog.
  EXPECT_EQ(RoleManager::currentRoleID(), 0u);
  EXPECT_FALSE(D::instance().isInFlight(D::TANK_BUY_TYPE));
  EXPECT_EQ(presenter->answer(), "NETWORK_ERROR_DISCONNECTED");
  // After 20 frames the client is still covered and in the old state, and after 35 it is uncovered
  // and at the start. The change of state lies somewhere between the two.
  frames(20);
  EXPECT_TRUE(presenter->isCovered()) << "the player sees that something is being done";
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  frames(15);
  EXPECT_FALSE(presenter->isCovered());
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

// Shortly after coming back, and in the background, a lost session needs no dialog.
TEST_F(Login, AReturnFromTheBackgroundReconnectsSilently) {
  // The clock runs on by "away" between the return to the game and the loss of the connection;
  // hearsMessage tells whether the server spoke in that time.
  struct Case {
    int64_t away;
    bool hearsMessage, isShown;
  };
  // A loss 2000 after the return passes silently, one after 4000 shows the dialog. If a message
  // was heard since the return, the session was alive, so even a loss after 2000 is shown.
  for (const auto& c : {Case{2000, false, false}, Case{4000, false, true}, Case{2000, true, true}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.away, c.hearsMessage));
    enterLobby();
    LobbySession::instance().onGameDeActive();
    LobbySession::instance().onGameActive();
    if (c.hearsMessage) push<XMO_Guide_Update_Info>();
    world.clock.advance(c.away);
    peer->socket().hangUp();
    // Without a dialog answer() gives an empty text, which stands for silence here.
    EXPECT_EQ(presenter->answer(), c.isShown ? "NETWORK_ERROR_DISCONNECTED" : "");
    // The way back behind a dialog takes up to 35 frames, as in the test above, while the silent
    // one is done in a single frame.
    frames(c.isShown ? 35 : 1);
    EXPECT_EQ(states->currentId(), StateId::SplashState);
    start();
  }
  enterLobby();
  // In the background the loss changes nothing that can be seen, even after three frames. The way
  // back begins only once the game is active again.
  LobbySession::instance().onGameDeActive();
  peer->socket().hangUp();
  frames(3);
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  EXPECT_THAT(presenter->dialogs, IsEmpty());
  LobbySession::instance().onGameActive();
  frames(1);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

TEST_F(Login, AndroidIsSilentInTheBackground) {
  configuration().isAndroidDevice = true;
  enterLobby();
  LobbySession::instance().onGameDeActive();
  EXPECT_TRUE(presenter->isMuted);
  // Going to the background sends a ping.
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Ping")));
  LobbySession::instance().onGameActive();
  EXPECT_TRUE(presenter->isMuted);
  // The sound does not return in onGameActive itself but with the frame after it.
  frames(1);
  EXPECT_FALSE(presenter->isMuted);
}

TEST_F(Login, SettingsReplaceEachOther) {
  push<XMO_Client_Config>(R"({"client_config": "{\"a\": 1}"})");
  push<XMO_Client_Config>(R"({"client_config": "{\"b\": 2}"})");
  // An array, broken JSON and a message without settings are all ignored, so the last good
  // settings stay. "a" is gone because the second message replaced the first and was not merged
  // into it.
  push<XMO_Client_Config>(R"({"client_config": "[1]"})");
  push<XMO_Client_Config>(R"({"client_config": "{"})");
  push<XMO_Client_Config>();
  EXPECT_EQ(GameSettings::whole("b"), 2u);
  EXPECT_FALSE(configuration().serverSetting.has("a"));
}

// Applied first, then published; ten kinds are kept.
TEST_F(Login, PushesAreAppliedBeforeAnybodyHearsOfThem) {
  // Achievement 11 has to be in the table before the lobby is entered, for Achievement_Finish
  // further down counts its reward.
  table("new_achievement", R"([{"id": 11, "type": 1}])");
  enterLobby();
  std::vector<std::string> heard;
  // The hook below asks this function on each arrival, and the macro puts another in its place for
  // each message. Until then it says no, so an arrival that nobody expects fails the test.
  std::function<bool()> isApplied = [] { return false; };
  const auto hook = lobby->signalMessageArrival.add([&](Connection&, const MessagePtr& message) {
    EXPECT_TRUE(isApplied()) << message->kind().name;
    // Skips the four characters of "XMO_", so that the names match the arguments of the macro.
    heard.emplace_back(message->kind().name + 4);
  });
  // These ten are applied but never reach the hook. The reward shows it: the money becomes 300
  // while nothing was heard.
  push<XMO_Server_Notice>();
  push<XMO_Server_Bonus_200>();
  push<XMO_Server_Billboard>();
  push<XMO_DayChallenge_200>();
  push<XMO_Burstly_Reward>(R"({"total_money": 300, "role_message_id": 9})");
  push<XMO_New_User>();
  push<XMO_Facebook_Friends_Has_Fund_S2c>();
  push<XMO_Client_Config>();
  push<XMO_Ping>();
  push<XMO_Pong>();
  EXPECT_THAT(heard, IsEmpty());
  EXPECT_EQ(player().money, 300u);

  const auto isQueued = [](Notification::Type type) {
    return NotificationManager::instance()->hasNotificationByType(type);
  };
  const auto isShown = [&](const char* key) {
    return !presenter->dialogs.empty() && presenter->dialogs.back().content == key;
  };
// The effect is checked twice: it must be missing before the push, or it would prove nothing, and
// it must be there when the hook is called. It is passed as an expression and worked out anew each
// time. The last line also demands that the message is published exactly once.
#define APPLIES(message, json, effect)      \
  heard.clear();                            \
  isApplied = [&] { return bool(effect); }; \
  EXPECT_FALSE(isApplied()) << #message;    \
  push<XMO_##message>(json);                \
  EXPECT_THAT(heard, ElementsAre(#message))
  APPLIES(Active_Promotion_List, R"({"active_map": [{"sales_type": 4}]})",
          !Sales::instance().activeMessageOfPromotions.empty());
  APPLIES(PingList, R"({"ping_count": 1, "server_list": [{"ip_address": "near", "port": 1}]})",
          world.network.socket().host == "near");
  APPLIES(Thumbnail_List, "{}", Rankings::instance().mainSeasonList);
  APPLIES(Group_Notice, "{}", Rankings::instance().needShowSeasonAvatar && Rankings::instance().groupNotice);
  // The next three depend on their order: team 3 fills the list, its removal empties it, and team
  // 4 fills it again. Swapped, the effect would already be there before the push.
  APPLIES(Team_Base_Info, R"({"team_id": 3})", !LegionTeams::instance().legionTeamList.empty());
  APPLIES(Team_Base_Remove, R"({"team_id": 3})", LegionTeams::instance().legionTeamList.empty());
  APPLIES(Team_Base_Infos, R"({"team_list": [{"team_id": 4}]})", !LegionTeams::instance().legionTeamList.empty());
  APPLIES(Legion_Arena_Cup_Info, "{}", ClanRecords::instance().legionArenaCupInfo);
  // The player entered with one tank, so a size of 2 means that the new one was added.
  APPLIES(Got_Super_Tank, R"({"model_id": 101, "haul_off": 1})",
          player().tanks.size() == 2 && isQueued(Notification::GOLD_TANK));
  APPLIES(Legion_Arena_Fight_Info, "{}",
          ClanRecords::instance().needShowFightInfo && ClanRecords::instance().legionArenaFightInfo);
  APPLIES(Team_Base_Request_Battle_Server_Info_Result, R"({"err_code": 1, "err_info": "NO_SERVER"})",
          isShown("NO_SERVER"));
  APPLIES(Legion_Vs_Legion_Dispatch_Subserver_Failed, R"({"err_str": "NO_DISPATCH"})", isShown("NO_DISPATCH"));
  APPLIES(Vip_Info, R"({"vip_left_sec": 60})", PlayerGoods::hasVip());
  APPLIES(GameResult_200, R"({"role_battle_id": 0, "current_fund": 5000})", player().fund == 5000);
  // The server tells seconds and the client answers in milliseconds: 50 becomes 50'000.
  APPLIES(Simply_Tank_Info, R"({"tanks": [{"tank_id": 1, "haul_seconds": 50}]})",
          OwnedTanks::instance().tankRmnants(1)->haul_millisecond() == 50'000);
  APPLIES(Battle_Activity_Data, "{}", BattleActivities::instance().battleActivityData);
  // A server time of 1000 seconds is 1'000'000 milliseconds. Before a time is known there may be
  // no date at all, which counts as 0.
  APPLIES(Battle_Activity_Ticket, R"({"current_time": 1000})", PlayerGoods::nowDate().value_or(0) >= 1'000'000);
  APPLIES(Achievement_Finish, R"({"achievement_id": 11})", player().achievement_reward_num == 1);
  APPLIES(Achievement_Login_Finish, "{}", isQueued(Notification::ACHIEVEMENT_LOGIN));
  APPLIES(Update_Info, R"({"infos": [{"ver": "1"}]})", LobbySession::instance().updateInfos);
  APPLIES(Notify_Gc_Bind, "{}", LobbySession::instance().needShowOptionUserInfoPrompt);
  APPLIES(Guide_Update_Info, "{}", LobbySession::instance().needShowOptionNewsPrompt);
  APPLIES(Guide_Personal_Info, "{}", isQueued(Notification::SHOW_STATISTICS));
  APPLIES(Income_And_Expenses, "{}", PlayerAccount::instance().xIncomeAndExpensesInfo());
  APPLIES(Team_Base_Battle_Server_Info, R"({"battle_type": 1, "role_battle_id": 5})",
          Battles::instance().battleID == 5);
#undef APPLIES
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState) << "the player is in no team";

  heard.clear();
  op::LegionTeam::setUnPrepare(true);
  // With the mark set, this battle of type 9 is still applied, as battleID goes from 5 to 6, but
  // it is kept from the listeners.
  push<XMO_Team_Base_Battle_Server_Info>(R"({"battle_type": 9, "role_battle_id": 6})");
  EXPECT_EQ(Battles::instance().battleID, 6u);
  EXPECT_THAT(heard, IsEmpty());
}

TEST_F(Login, ARatingIsReportedLater) {
  LobbySession::instance().showStarRateDialog();
  presenter->answer();
  // The rating is noted on the device, where it can be found later, and the page is opened right
  // away.
  EXPECT_EQ(LocalData::loadString(LocalData::RATE_INFO), "1");
  EXPECT_TRUE(isWebAddress(presenter->opened));
}

}  // namespace
}  // namespace karvo
