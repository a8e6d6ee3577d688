/*
 * Tests how the client logs in, what it asks for afterwards, and how it finds its way back when
 * the session is refused or lost. The tests play the server: they answer with reply(), send
 * unasked messages with push() or hang up the socket, and then look at the requests, the dialogs
 * and the current state. Reading the sent requests also takes them away, so each check sees what
 * came since the last one. Changes of state need a frame, so many checks come in pairs, before and
 * after frames(1).
 */
#include "game/op/BattleOps.h"
#include "game/op/GarageOps.h"
#include "game/resource/LocalData.h"
#include "tests/game/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using D = GameDataManager;

// Adds a shorter view of the requests for tests that care about their order and not their
// contents. A line such as Join_Battlefield with its JSON is cut at the first space; a line
// without a space stays whole. Like sent(), names() uses up what it returns.
class Login : public Lobby {
 public:
  // The first words of what was sent.
  std::vector<std::string> names() {
    std::vector<std::string> all;
    for (const auto& line : sent()) all.push_back(line.substr(0, line.find(' ')));
    return all;
  }
};

TEST_F(Login, GathersSixPiecesOfInformation) {
  game->login();
  EXPECT_THAT(names(), ElementsAre("Login"));
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
  EXPECT_EQ(RoleManager::currentRoleID(), 7u);
  // One top list, though it counts twice.
  EXPECT_THAT(names(),
              ElementsAre("Set_Language", "Update_New_Status", "IOS_AccountGetInfo", "Attribute", "Offline_GetMessage",
                          "MonthSignIn_Check", "Toplist_GetList", "Get_Tech_Info", "Energy_GetPrice"));
  EXPECT_FALSE(game->haveGetAllInformation());
  EXPECT_FALSE(LocalData::loadString(LocalData::LASTVIEW_GLOBE_MESSAGE).empty());
  reply<XMO_Attribute_Info_200>(R"({"role_id": 7})");
  // One answer is not enough; the information is complete after answerInformation() has given the
  // others.
  EXPECT_FALSE(game->isAllInfomationFinish());
  answerInformation();
  EXPECT_TRUE(game->isAllInfomationFinish());
  EXPECT_TRUE(game->haveGetAllInformation());

  // A second login asks only for what is asked each time.
  sent();
  game->login();
  EXPECT_THAT(names(), ElementsAre("Get_Tech_Info", "Toplist_GetList", "Energy_GetPrice"));
  // The new login opens the count again. The two answers below close it, although three requests
  // went out: Get_Tech_Info is not waited for.
  EXPECT_FALSE(game->isAllInfomationFinish());
  reply<XMO_Toplist_List>();
  reply<XMO_Energy_Price>();
  EXPECT_TRUE(game->isAllInfomationFinish());
}

// A status of none marks a player who has not begun. The login then moves the status to the
// welcome step and joins map 21 without passing through the lobby.
TEST_F(Login, ANewPlayerGoesStraightIntoTheFirstBattle) {
  game->login();
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "none"})");
  const auto all = sent();
  EXPECT_THAT(all, testing::Contains(R"(Update_New_Status {"new_status":"NEW_GAMESTEP_WELCOME"})"));
  EXPECT_THAT(all, testing::Contains(R"(Join_Battlefield {"battle_type":0,"map_id":21,"activity_id":0})"));
  EXPECT_TRUE(GameStepManager::instance()->isRookieOnLoading);
}

// Both marks are set before the login, as a previous player would have left them, and must be gone
// once the new login has succeeded.
TEST_F(Login, AnEarlierSessionLeavesNoMarks) {
  op::LegionTeam::setUnPrepare(true);
  op::Vip::getVipInfo();
  EXPECT_TRUE(op::Vip::isSendGetVipInfo());
  game->login();
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
  EXPECT_FALSE(op::LegionTeam::isUnPrepare());
  EXPECT_FALSE(op::Vip::isSendGetVipInfo());
}

TEST_F(Login, RefusalsOfferWhatHelps) {
  // Ends with sent(), which drops the requests of the failed login, so names() afterwards shows
  // just what the answer to the dialog has caused.
  const auto refuse = [&](const std::string& key) {
    game->login();
    reply<XMO_Login_Failed>(fmt::format(R"({{"failed_description": "{}"}})", key));
    sent();
  };
  // A key without special treatment is shown as it is, and the answer tries the login again.
  refuse("SERVER_ERROR_X");
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_X");
  EXPECT_THAT(names(), ElementsAre("Login"));

  // Nobody answers the repeated Login, so it is dropped before the next one begins.
  D::instance().cleanAllRequest();
  refuse("SERVER_ERROR_NO_GLOBAL_SERVER");
  ASSERT_EQ(presenter->dialogs.size(), 1u);
  EXPECT_EQ(presenter->dialogs[0].noText, "DIALOG_QD");
  // Here the other button repeats the login too.
  presenter->answer(false);
  EXPECT_THAT(names(), ElementsAre("Login"));

  // Each edition says where the new version is; the button leads there and the dialog stays.
  auto& config = configuration();
  for (const auto& [isAndroid, channel, key] : {std::tuple(true, 0u, "SERVER_ERROR_INVALID_VERSION_GOOGLE"),
                                                std::tuple(true, 2u, "SERVER_ERROR_INVALID_VERSION_PELLOC"),
                                                std::tuple(false, 0u, "SERVER_ERROR_INVALID_VERSION_APPLE")}) {
    config.isAndroidDevice = isAndroid;
    config.PACKAGE_PLATFORM = channel;
    D::instance().cleanAllRequest();
    refuse("SERVER_ERROR_INVALID_VERSION");
    // Takes the last dialog, because the ones for a wrong version stay open and pile up over the
    // loop.
    EXPECT_EQ(presenter->dialogs.back().mode, 10u);
    EXPECT_EQ(presenter->answer(), key);
    EXPECT_TRUE(isWebAddress(presenter->opened)) << presenter->opened;
    // The button opens a page and must not repeat a login that would be refused again.
    EXPECT_THAT(names(), IsEmpty());
  }

  // The loop ends with the Apple edition, so the configuration is set back to Android.
  config.isAndroidDevice = true;
  config.PACKAGE_PLATFORM = 2;
  D::instance().cleanAllRequest();
  refuse("SERVER_ERROR_ALREADY_LOGINED");
  presenter->answer();
  // After the answer, entering another state still leads to the SplashState within a frame.
  states->enter(StateId::ExhibitionState);
  frames(1);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

// A purchase is under way when the connection breaks. It must not stay in flight, or it would
// still count as running after the next login. The role is forgotten at once, while the state
// changes one frame after the dialog is answered.
TEST_F(Login, ALostLobbySessionLeadsBackToTheStart) {
  enterLobby();
  D::requestData(D::TANK_BUY_TYPE, true, note("never"), note("never"), {2});
  peer->socket().hangUp();
  EXPECT_EQ(RoleManager::currentRoleID(), 0u);
  EXPECT_FALSE(D::instance().isInFlight(D::TANK_BUY_TYPE));
  EXPECT_EQ(presenter->answer(), "NETWORK_ERROR_DISCONNECTED");
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  frames(1);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

// Shortly after coming back, and in the background, a lost session needs no dialog.
TEST_F(Login, AReturnFromTheBackgroundReconnectsSilently) {
  // One return to the game: the milliseconds between coming back and losing the session, whether
  // the server was heard in between, and whether a dialog is due.
  struct Case {
    int64_t away;
    bool hearsMessage, isShown;
  };
  // Two seconds are still shortly after the return and four are not. A message from the server
  // ends that time early, since the session has then proved to be alive.
  for (const auto& c : {Case{2000, false, false}, Case{4000, false, true}, Case{2000, true, true}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.away, c.hearsMessage));
    enterLobby();
    game->onGameDeActive();
    game->onGameActive();
    if (c.hearsMessage) push<XMO_Guide_Update_Info>();
    world.clock.advance(c.away);
    peer->socket().hangUp();
    // Without a dialog there is nothing to answer, and answer() gives an empty text.
    EXPECT_EQ(presenter->answer(), c.isShown ? "NETWORK_ERROR_DISCONNECTED" : "");
    frames(1);
    EXPECT_EQ(states->currentId(), StateId::SplashState);
    // The case has ended in the SplashState, so the next one needs a fresh start.
    start();
  }
  enterLobby();
  game->onGameDeActive();
  peer->socket().hangUp();
  // In the background frames alone change nothing; the way back begins with the first frame after
  // the game is active again.
  frames(3);
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  EXPECT_THAT(presenter->dialogs, IsEmpty());
  game->onGameActive();
  frames(1);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

TEST_F(Login, AndroidIsSilentInTheBackground) {
  configuration().isAndroidDevice = true;
  enterLobby();
  game->onGameDeActive();
  EXPECT_TRUE(presenter->isMuted);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Ping")));
  game->onGameActive();
  // Becoming active does not bring the sound back by itself; the next frame does.
  EXPECT_TRUE(presenter->isMuted);
  frames(1);
  EXPECT_FALSE(presenter->isMuted);
}

// Each valid object replaces the settings as a whole, so a is gone once b arrives. A list, broken
// JSON and a message without settings are ignored and leave the last good object in force.
TEST_F(Login, SettingsReplaceEachOther) {
  push<XMO_Client_Config>(R"({"client_config": "{\"a\": 1}"})");
  push<XMO_Client_Config>(R"({"client_config": "{\"b\": 2}"})");
  push<XMO_Client_Config>(R"({"client_config": "[1]"})");
  push<XMO_Client_Config>(R"({"client_config": "{"})");
  push<XMO_Client_Config>();
  EXPECT_EQ(GameManager::whole("b"), 2u);
  EXPECT_FALSE(configuration().serverSetting.has("a"));
}

// Applied first, then published; some are kept.
TEST_F(Login, PushesAreAppliedBeforeAnybodyHearsOfThem) {
  // The hook notes each published message by its name without the leading XMO_, which is four
  // characters long. The first ten pushes are handled inside the game and must not reach it, yet
  // the money shows that they took effect. The seven after them are applied and also published.
  enterLobby();
  std::vector<std::string> heard;
  const auto hook = lobby->signalMessageArrival.add(
      [&](Connection&, const MessagePtr& message) { heard.emplace_back(message->kind().name + 4); });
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

  push<XMO_Vip_Info>(R"({"vip_left_sec": 60})");
  EXPECT_TRUE(GameManager::hasVip());
  push<XMO_Group_Notice>();
  EXPECT_TRUE(game->needShowSeasonAvatar);
  push<XMO_Legion_Arena_Fight_Info>();
  EXPECT_TRUE(game->needShowFightInfo);
  push<XMO_Income_And_Expenses>(R"({"income_fund": -3})");
  EXPECT_EQ(game->xIncomeAndExpensesInfo()->income_fund, -3);
  push<XMO_Got_Super_Tank>(R"({"model_id": 101, "haul_off": 1})");
  EXPECT_EQ(player().tanks.size(), 2u);
  push<XMO_Update_Info>(R"({"infos": [{"ver": "1"}]})");
  EXPECT_EQ(game->updateInfos->infos.size(), 1u);
  push<XMO_Team_Base_Battle_Server_Info>(R"({"battle_type": 1, "role_battle_id": 5})");  // not in any team
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  EXPECT_EQ(heard.size(), 7u);

  // With this mark set, the battle is taken over and its id stored, but the message is kept from
  // the listeners: the count stays at 7.
  op::LegionTeam::setUnPrepare(true);
  push<XMO_Team_Base_Battle_Server_Info>(R"({"battle_type": 9, "role_battle_id": 6})");
  EXPECT_EQ(game->battleID, 6u);
  EXPECT_EQ(heard.size(), 7u);
}

// Agreeing opens the page for the rating and stores a mark in the local data, which outlasts the
// dialog.
TEST_F(Login, ARatingIsReportedLater) {
  game->showStarRateDialog();
  presenter->answer();
  EXPECT_EQ(LocalData::loadString(LocalData::RATE_INFO), "1");
  EXPECT_TRUE(isWebAddress(presenter->opened));
}

}  // namespace
}  // namespace karvo
