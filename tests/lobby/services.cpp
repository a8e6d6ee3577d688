/*
 * Checks how the lobby talks to the device's services, with scripted fakes in place of the real
 * ones. A test picks a platform with become, puts up a fake through serve or serveGames, and then
 * calls the lobby class. The fake records each call as text, such as signOut[], and take hands the
 * record over and empties it, so an expectation covers just the calls since the last take. Replies
 * come from the answers table, where "throw" makes a call fail, and events come in through
 * signalStatus. The loopback tests at the end run the same lobby classes against Loopbacks instead
 * of a fake.
 */
#include "engine/resource/LocalData.h"
#include "lobby/services/AppflyerExtension.h"
#include "lobby/services/Burstly.h"
#include "lobby/services/Fiksu.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/Loopbacks.h"
#include "lobby/services/Offers.h"
#include "lobby/services/Terms.h"
#include "lobby/services/social/GameCenterIOS.h"
#include "tests/lobby/Phone.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using GameCenter = Phone;

// The first question to GameCenterIOS starts the service, so bundleID alone brings startAtLaunch
// and then getAppName. ElementsAre checks the order as well as the calls.
TEST_F(GameCenter, IsAskedWhoTheGameIsBeforeAnythingElse) {
  become("android-arm");
  LocalData::saveString(LocalData::GOOGLE_PLAY_AUTO_LOGIN, "true");
  LocalData::saveString(LocalData::LAST_GAMECENTER_CANCEL, "NaN");
  auto games = serveGames();
  auto flyer = serve("com.appflyer.ane");
  EXPECT_EQ(GameCenterIOS::bundleID(), "com.karvo.tanks");
  EXPECT_THAT(games->take(), ElementsAre("startAtLaunch[true]", "getAppName[]"));
  EXPECT_THAT(flyer->take(), ElementsAre(R"(appflyer_function_init["imei","adnroidid","Lk8Pm2Rt6Vx4Bn9Cz3Wq7H"])"));
  // A stored cancel time that is no number is replaced on the way: "NaN" has become "0" by now.
  EXPECT_EQ(LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL), "0");
  GameCenterIOS::appsFlyerLogin("7");
  EXPECT_THAT(flyer->take(), ElementsAre(R"(appflyer_function_login["7"])"));
}

// A reply is used only if it has the expected type, and nothing is converted. A wrong type or a
// failing call gives the same result as no answer, so a faulty service can't look like a network
// or a signed-in player.
TEST_F(GameCenter, AnswersOfTheWrongKindCountAsNone) {
  become("android-arm");
  auto games = serveGames();
  struct Row {
    Value network;
    const char* status;
  };
  // The number 2 means WiFi and 1 means WWAN, while 3 is a number without a meaning here. The text
  // "2" is refused although it reads like a valid number.
  for (const Row& row : {Row{2, "ReachableViaWiFi"}, Row{1, "ReachableViaWWAN"}, Row{3, "NotReachable"},
                         Row{"2", "NotReachable"}, Row{"throw", "NotReachable"}}) {
    games->answers["getNetWorkType"] = row.network;
    EXPECT_EQ(GameCenterIOS::currentReachabilityStatus(), row.status) << writeJson(row.network);
  }
  // The player must come as JSON text. Null, a number, text that doesn't parse and a list each
  // leave the game signed out with an empty ID.
  for (const Value& player : {Value(), Value(5), Value("no JSON"), Value(Value::List{1})}) {
    games->answers["getActivePlayerName"] = player;
    EXPECT_FALSE(GameCenterIOS::isLogin()) << writeJson(player);
    EXPECT_EQ(GameCenterIOS::getLocalPlayerID(), "");
  }
  // One processor is the fallback when the count can't be had.
  games->answers["getCPUNumber"] = "throw";
  EXPECT_EQ(GameCenterIOS::getCPUNumber(), 1);
}

// An answer counts only while a request is open, and the first answer closes it. The stored values
// are read after each step because later starts depend on them.
TEST_F(GameCenter, ASignInIsAnsweredOnce) {
  enterLobby();
  become("android-arm");
  auto games = serveGames();
  auto& roles = RoleManager::instance();

  games->signalStatus.execute("ON_SIGN_IN_SUCCESS", "");  // nobody asked
  EXPECT_EQ(roles.localGameCenterID, "");

  GameCenterIOS::authenticateLocalPlayer();
  // A failure stores the moment it happened as the last cancel. The comparison is exact, so it
  // needs a clock that stands still between the two readings.
  games->signalStatus.execute("ON_SIGN_IN_FAIL", "");
  EXPECT_EQ(LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL), std::to_string(wallClockMilliseconds()));

  GameCenterIOS::authenticateLocalPlayer();
  games->signalStatus.execute("ON_SIGN_IN_SUCCESS", "");
  // The failure comes after the request was closed by the success. Were it heard, the last cancel
  // would hold the current time instead of "0".
  games->signalStatus.execute("ON_SIGN_IN_FAIL", "");
  EXPECT_EQ(roles.localGameCenterID, "G1");
  EXPECT_EQ(LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL), "0");
  EXPECT_EQ(LocalData::loadString(LocalData::GOOGLE_PLAY_AUTO_LOGIN), "true");
  EXPECT_EQ(LocalData::loadString(LocalData::GOOGLE_PLAY_NICKNAME), "Ada");

  // Empties the record of the two sign-ins, so that signOut is the one call left to compare.
  games->take();
  GameCenterIOS::logOut();
  EXPECT_THAT(games->take(), ElementsAre("signOut[]"));
  EXPECT_EQ(roles.localGameCenterID, "");
  EXPECT_EQ(LocalData::loadString(LocalData::GOOGLE_PLAY_AUTO_LOGIN), "false");
}

// Signing in on iOS leads on to the achievements, and logging out makes no call to the service
// there, unlike on Android.
TEST_F(GameCenter, OnlyIosLoadsAchievementsAndHasNoSignOut) {
  enterLobby();
  become("ios");
  auto games = serveGames("com.example.GameCenter");
  GameCenterIOS::authenticateLocalPlayer();
  games->take();
  games->signalStatus.execute("ON_SIGN_IN_SUCCESS", "");
  EXPECT_THAT(games->take(), testing::Contains("loadAchievements[]"));
  games->signalStatus.execute("ON_LOAD_ACHIEVEMENTS_SUCCESS", R"([{"id": "rank_2", "value": 100}])");
  // The empty list must not replace the first answer: entry 0 is still there and still has the id
  // "rank_2".
  games->signalStatus.execute("ON_LOAD_ACHIEVEMENTS_SUCCESS", "[]");  // a second answer
  EXPECT_EQ(GameCenterIOS::state().gameCenterAchivevment[0]["id"].text(), "rank_2");
  games->take();
  GameCenterIOS::logOut();
  EXPECT_THAT(games->take(), IsEmpty());
}

// Reports wait in a queue, and the next one leaves when the service has answered for the one
// before, whether with success or failure. The level goes first and the statistics follow once the
// server has sent them.
TEST_F(GameCenter, ScoresGoOneByOne) {
  enterLobby();
  become("android-arm");
  auto games = serveGames();
  GameCenterIOS::refreshScores(10);
  GameCenterIOS::refreshScores(20);  // in place of the first
  // Both refreshes ask the server for the statistics, but they share one set of scores: the level
  // 20 is reported and 10 never is.
  EXPECT_EQ(sent().size(), 2u);
  games->take();
  statistics(R"("total_killed": 3, "hit_percent": 77, "fire_count": 9, "score_count": 7, "run_distance": 4000000000)");
  // This answers the second request. It adds no second round of reports, as the empty record at
  // the end shows.
  statistics(R"("total_killed": 3)");
  const auto board = [](const char* name, const char* score) {
    return fmt::format(R"(reportScore["com.karvo.leaderboard_{}",{}])", name, score);
  };
  EXPECT_THAT(games->take(), ElementsAre(board("rank_level", "20")));
  games->signalStatus.execute("ON_SUBMIT_SCORE_FAILED", "");  // it is not sent again
  EXPECT_THAT(games->take(), ElementsAre(board("total_kills", "3")));
  games->signalStatus.execute("ON_SUBMIT_SCORE_SUCCESS", "");
  EXPECT_THAT(games->take(), ElementsAre(board("accuracy_avg", "77")));
  games->signalStatus.execute("ON_SUBMIT_SCORE_SUCCESS", "");
  // The distance is reported as a signed 32-bit number: 4000000000 minus 4294967296 gives
  // -294967296.
  EXPECT_THAT(games->take(), ElementsAre(board("total_driven", "-294967296")));
  games->signalStatus.execute("ON_SUBMIT_SCORE_SUCCESS", "");
  games->signalStatus.execute("ON_SUBMIT_SCORE_SUCCESS", "");  // one too many
  EXPECT_THAT(games->take(), IsEmpty());
}

// A service that fails, or answers within the call, holds up no other score.
TEST_F(GameCenter, ScoresNeverGetStuck) {
  enterLobby();
  become("android-arm");
  auto games = serveGames();
  // Runs one round and returns how many reports left during the server's reply. The take in the
  // middle drops the calls made before that reply.
  const auto refresh = [&] {
    GameCenterIOS::refreshScores(1);
    games->take();
    statistics(R"("total_killed": 3, "help_killed": 4, "fire_count": 9, "score_count": 7)");
    return games->take().size();
  };
  games->answers["reportScore"] = "throw";
  // Each of the three reports throws, and the queue moves on at once, so all three are tried
  // within one reply.
  EXPECT_EQ(refresh(), 3u);
  games->answers["reportScore"] = {};
  // With an entry in events the fake signals success from inside the call itself. The queue has to
  // cope with an answer that arrives before reportScore has returned.
  games->events["reportScore"] = "ON_SUBMIT_SCORE_SUCCESS";
  EXPECT_EQ(refresh(), 3u);
  games->events.clear();
  // Now nothing answers, so one report is under way and two are waiting.
  EXPECT_EQ(refresh(), 1u);
  GameCenterIOS::refreshScores(1);
  reply<XMO_State_Data>(R"({"role_id": 8, "total_killed": 99})");  // another player's
  games->take();
  // Five answers are more than the queue needs. The two reports left waiting go out and then it
  // stops, so the other player's statistics have added nothing.
  for (int i = 0; i < 5; ++i) games->signalStatus.execute("ON_SUBMIT_SCORE_SUCCESS", "");
  EXPECT_EQ(games->take().size(), 2u);
}

using Notices = Phone;

// Delays are given in seconds and passed on in milliseconds, so 90 becomes 90000. Notices are
// numbered from 1 up, and the number is what a later removal relies on.
TEST_F(Notices, AndroidCountsThem) {
  become("android-arm");
  serveGames();
  auto manager = serve("com.example.NotificationManager");
  EXPECT_TRUE(LocalNotification::isSupported());
  LocalNotification::pushNotice("Energy", "It is full", 90);
  // 3000000 seconds make 3000000000 milliseconds, more than a signed 32-bit number can hold
  // (2147483647), so the product must be formed in a wider type.
  LocalNotification::pushNotice("a", "b", 3'000'000);  // 34 days
  // Without arguments the texts are empty and the delay is one second.
  LocalNotification::pushNotice();
  LocalNotification::removeBadgeValue();
  EXPECT_THAT(manager->take(), ElementsAre(R"(pushNotification["Energy","It is full",90000,1,"com.karvo.tanks"])",
                                           R"(pushNotification["a","b",3000000000,2,"com.karvo.tanks"])",
                                           R"(pushNotification["","",1000,3,"com.karvo.tanks"])"));
  // Removal passes the next free number, 4 after three notices. When the call throws, the count is
  // kept and the second try passes 4 again. Only that success sets it back, so the third call
  // passes 1.
  manager->answers["removeNotification"] = "throw";
  LocalNotification::removeAllNotices();
  manager->answers.clear();
  LocalNotification::removeAllNotices();
  LocalNotification::removeAllNotices();
  EXPECT_THAT(manager->take(),
              ElementsAre(R"(removeNotification[4,"com.karvo.tanks"])", R"(removeNotification[4,"com.karvo.tanks"])",
                          R"(removeNotification[1,"com.karvo.tanks"])"));
}

// Here the delay stays in seconds and a badge number is a call of its own. The token goes to the
// server only when one is known.
TEST_F(Notices, IosSendsItsTokenAfterALogin) {
  enterLobby();
  become("ios");
  auto push = serve("com.example.PushNotification");
  push->answers["isPushNotificationSupported"] = true;
  LocalNotification::init();
  LocalNotification::pushNotice("title", "text", 5, LocalNotification::RECURRENCE_DAILY, 2);
  EXPECT_THAT(push->take(), ElementsAre("isPushNotificationSupported[]", "registerForPushNotification[]",
                                        R"(sendLocalNotification["text",5,"title",1])", "setBadgeNumberValue[2]"));
  LocalNotification::sendDeviceToken();
  EXPECT_THAT(sent(), IsEmpty());
  // The angle brackets are cut off before sending. The first token stays, and the one that follows
  // is ignored.
  push->signalStatus.execute("PERMISSION_GIVEN_WITH_TOKEN", "<abc def>");
  push->signalStatus.execute("PERMISSION_GIVEN_WITH_TOKEN", "<other>");
  LocalNotification::sendDeviceToken();
  // The message has to be flushed before the peer can read it.
  SessionManager::instance()->flush();
  const auto message = as<XMO_Token_Info>(peer->next());
  ASSERT_TRUE(message);
  EXPECT_EQ(message->token, "abc def");
}

using Gate = Phone;

// The game stays closed until the terms are answered, and the offers are started only after that.
TEST_F(Gate, WaitsForThePublishersTerms) {
  become("android-arm");
  auto terms = serve("com.brevano.offers.ane.Terms");
  auto offers = serve("com.brevano.offers.ane.Offers");
  Terms::start();
  EXPECT_FALSE(Terms::allowEnterGame());
  Terms::onResume();
  terms->signalStatus.execute("AGE_VERIFICATION_PENDING_DIALOG_DISPLAY", "");
  EXPECT_THAT(terms->take(), ElementsAre(R"(initialiseTermsSession[false,false,"FULLY_COMPLIANT"])", "showTermsUI[]"));
  // Coming back to the game with the terms still open shows them again, but 100 ms later: nothing
  // at 99, the dialog at 100.
  Terms::onResume();
  pass(99);
  EXPECT_THAT(terms->take(), IsEmpty());
  pass(1);
  EXPECT_THAT(terms->take(), ElementsAre("showTermsUI[]"));
  // Plans one more showing. The answer below cancels it, which is why 200 ms later the record has
  // no showTermsUI.
  Terms::onResume();
  EXPECT_THAT(offers->take(), IsEmpty());
  terms->signalStatus.execute("AGE_VERIFICATION_CRITERIA_NOT_MET", "");  // they play all the same
  EXPECT_TRUE(Terms::allowEnterGame());
  pass(200);
  // A second start with the terms settled opens no new session.
  Terms::start();
  EXPECT_THAT(terms->take(), ElementsAre("closeTermsSession[]"));
  EXPECT_THAT(offers->take(), ElementsAre(R"(initialiseOffersSession["universal","LandscapeAll","GOOGLE_PLAY"])"));
}

// A terms service that can't start must not lock the player out, so the gate opens on failure.
TEST_F(Gate, OpensWhenTheTermsFail) {
  become("android-arm");
  serve("com.brevano.offers.ane.Terms")->answers["initialiseTermsSession"] = "throw";
  Terms::start();
  EXPECT_TRUE(Terms::allowEnterGame());
}

TEST_F(Gate, OffersShowWhereTheyMay) {
  become("android-arm");
  auto games = serveGames();
  auto offers = serve("com.brevano.offers.ane.Offers");
  ASSERT_TRUE(Offers::isSupported());
  offers->take();
  struct Row {
    const char* settings;
    uint32_t channel;
    int processors, width;
    bool isShown;
  };
  // Without an "Offers" section the offers are allowed, but a section that lacks isAllow refuses
  // them. Two processors are enough at a width of 2048 and too few at 2560. Channel 3 refuses
  // whatever the device is like.
  for (const Row& row :
       {Row{"{}", 0, 4, 2560, true}, Row{"{}", 0, 2, 2560, false}, Row{"{}", 0, 2, 2048, true},
        Row{R"({"Offers": {"isAllow": false}})", 0, 4, 1280, false}, Row{R"({"Offers": {}})", 0, 4, 1280, false},
        Row{R"({"Offers": {"isAllow": true}})", 0, 4, 1280, true}, Row{"{}", 3, 4, 1280, false}}) {
    settings(row.settings);
    configuration().PACKAGE_PLATFORM = row.channel;
    configuration().device.screenWidth = row.width;
    games->answers["getCPUNumber"] = row.processors;
    Offers::show();
    EXPECT_EQ(offers->take().size(), row.isShown ? 1u : 0u) << row.settings << row.channel << row.processors;
    Offers::hide();
    // Hiding depends on the channel alone: on channel 0 the call goes out even if nothing was
    // shown.
    EXPECT_EQ(offers->take().size(), row.channel == 0 ? 1u : 0u);
  }
}

TEST_F(Gate, FiksuBeginsAtEachStart) {
  become("android-arm");
  Fiksu::initFiksu();
  // The missing service is not remembered as final: once it is there, the same call works.
  EXPECT_FALSE(Fiksu::isSupported());
  auto fiksu = serve("com.brevano.fiksu.ane.Fiksu");
  Fiksu::initFiksu();
  Fiksu::initFiksu();
  EXPECT_THAT(fiksu->take(), ElementsAre("initialiseFiksuSession[]", "initialiseFiksuSession[]"));
  EXPECT_TRUE(Fiksu::isSupported());
}

class OfferWall : public Phone {
 public:
  OfferWall() {
    become("android-arm");
    burstly = serve("com.zarn.anesdk.burstly.Burstly");
  }
  void dismiss() { burstly->signalStatus.execute("burstlyInterstitialWillDismiss", ""); }
  std::shared_ptr<FakeService> burstly;
};

// The currency is set up whatever the settings say, while wall and banner each need their own
// isAllow. Each part is prepared once, so the later calls add only what was not there yet.
TEST_F(OfferWall, PreparesOnceWhatIsAllowed) {
  settings("{}");
  Burstly::cacheAds();
  EXPECT_THAT(burstly->take(),
              ElementsAre(R"(setAppId["Hb7qXe3NcU5ykF8Wgtr_Lp"])",
                          R"(currencySetPublisherId["Hb7qXe3NcU5ykF8Wgtr_Lp",null])", "currencyCheckForUpdate[]"));
  settings(R"({"Burstly": {"OfferWall": {"isAllow": true}, "Banner": {"isAllow": true}}})");
  Burstly::cacheAds();
  Burstly::cacheAds();
  EXPECT_THAT(burstly->take(),
              ElementsAre(R"(setOfferWallZoneId["0357291836402957381"])", "cacheAdOfferWall[]", "setBannerAnchor[6]",
                          "setBannerFrame[-1000,-1000,300,250]", "setBannerRotationAngle[90]",
                          R"(setBannerZoneId["0157291836402957381"])", "showBanner[]"));
}

// After a dismissed ad the balance is looked up at once and then every five seconds, twelve looks
// in all. In 40 seconds that makes 1 + 8 = 9, and the last 3 follow within the next 20.
TEST_F(OfferWall, LooksForDiamondsForAMinute) {
  Burstly::cacheAds();
  burstly->take();
  dismiss();
  pass(20'000);
  pass(20'000);
  EXPECT_EQ(burstly->take().size(), 9u);
  pass(60'000);
  EXPECT_EQ(burstly->take().size(), 3u);  // twelve in all
  dismiss();
  pass(5000);
  dismiss();  // one more look, by the same timer
  EXPECT_EQ(burstly->take().size(), 3u);
  // The second dismissal did not restart the count. Of the eleven looks by timer one is used up,
  // so ten remain.
  pass(60'000);
  EXPECT_EQ(burstly->take().size(), 10u);
}

// Diamonds are first taken off the service's balance and then reported to the server. In that
// order a failed decrease costs a delay, not a double payment.
TEST_F(OfferWall, HandsItsDiamondsOverOnce) {
  enterLobby();
  Burstly::cacheAds();
  burstly->take();
  // Plays one update of the balance and returns what the server got from it.
  const auto earn = [&](const Value& balance) {
    burstly->answers["currencyCurrentBalance"] = balance;
    burstly->signalStatus.execute("burstlyDidUpdateBalance", "");
    burstly->take();
    return sent();
  };
  for (const Value& none : {Value(0), Value(-5), Value(), Value("much"), Value(Value::List{})}) {
    EXPECT_THAT(earn(none), IsEmpty());
  }
  EXPECT_THAT(earn(50), ElementsAre(testing::HasSubstr(R"("current_money":50,"total_money":0)")));
  burstly->answers["currencyDecreaseBalance"] = "throw";  // they would come again and again
  EXPECT_THAT(earn(50), IsEmpty());
  burstly->answers.clear();
  // With the connection gone the balance is read but not decreased, so the diamonds stay with the
  // service until they can be reported.
  peer->socket().hangUp();
  frames(1);
  burstly->answers["currencyCurrentBalance"] = 50;
  burstly->signalStatus.execute("burstlyDidUpdateBalance", "");
  EXPECT_THAT(burstly->take(), ElementsAre(R"(currencyCurrentBalance["diamonds"])"));
}

class LoopbackTest : public Phone {
 public:
  // A trace that was never written reads as empty text.
  std::string trace() const { return std::string(textOf(readFile(file).value_or(Bytes()))); }
  std::filesystem::path file = world.folder / "trace";
};

TEST_F(LoopbackTest, AreThereForABundleOnly) {
  become("android-arm");
  world.app.create<Loopbacks>("", file);
  EXPECT_FALSE(GameCenterIOS::isSupport() || Terms::isSupported() || LocalNotification::isSupported());
  // A command that fails returns its reason, one that worked returns an empty string, and one that
  // Loopbacks doesn't know returns nullopt, so that someone else may take it.
  EXPECT_EQ(Loopbacks::run("status", "com.example.myextension onPause"), "the device has no such service");
  EXPECT_EQ(trace(), "");
  EXPECT_EQ(Loopbacks::run("tap", "5 5"), std::nullopt);
}

TEST_F(LoopbackTest, AnswerOnALaterFrameAndAsTheyAreTold) {
  enterLobby();
  become("android-arm");
  world.app.create<Loopbacks>("com.karvo.tanks", file);
  EXPECT_EQ(GameCenterIOS::bundleID(), "com.karvo.tanks");
  EXPECT_FALSE(GameCenterIOS::isLogin());
  GameCenterIOS::authenticateLocalPlayer();
  EXPECT_FALSE(GameCenterIOS::isLogin());
  // The answer comes with the next frame and not inside the call, so callers are tested against a
  // service that takes its time.
  frames(1);
  EXPECT_TRUE(GameCenterIOS::isLogin());
  const auto id = GameCenterIOS::getLocalPlayerID();
  EXPECT_TRUE(id.starts_with("G") && id.size() == 7) << id;
  EXPECT_EQ(RoleManager::instance().localGameCenterID, id);

  const std::string games = "com.zarn.AirGooglePlayGamesService ";
  EXPECT_EQ(Loopbacks::run("answer", games + "getCPUNumber 2"), "");
  EXPECT_EQ(GameCenterIOS::getCPUNumber(), 2);
  // From here on signIn answers with the named event. Without an event, as further down, it stays
  // silent.
  EXPECT_EQ(Loopbacks::run("answer", games + "signIn ON_SIGN_IN_FAIL"), "");
  GameCenterIOS::authenticateLocalPlayer();
  frames(1);
  EXPECT_FALSE(GameCenterIOS::isLogin());
  EXPECT_EQ(Loopbacks::run("answer", games + "signIn"), "");
  GameCenterIOS::authenticateLocalPlayer();
  frames(5);
  EXPECT_FALSE(GameCenterIOS::isLogin());
  // The silent request is still open after five frames, so an event sent by hand completes it at
  // once.
  EXPECT_EQ(Loopbacks::run("status", games + "ON_SIGN_IN_SUCCESS"), "");
  EXPECT_TRUE(GameCenterIOS::isLogin());
  EXPECT_THAT(trace(), testing::HasSubstr(".signIn []\ncom.zarn.AirGooglePlayGamesService ON_SIGN_IN_FAIL\n"));
}

}  // namespace
}  // namespace karvo
