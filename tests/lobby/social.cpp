// The social network: the way in, what it brings, and the friends who play too.
#include "engine/resource/LocalData.h"
#include "lobby/RunState.h"
#include "lobby/services/social/FacebookOG2Imp.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialNetwork.h"
#include "media/Stage.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// Answers only when the test does.
struct FakeSocialNetwork : SocialNetwork {
  void start(const std::string&) override {}
  bool isLoggedIn() const override { return isIn; }
  // Keeps the callback and leaves isIn alone. A test sets isIn before it calls loggedIn to play a
  // success, or leaves it false to play a player who gave up. At least two permissions are needed,
  // as both are read unchecked.
  void logIn(const std::vector<std::string>& permissions, std::function<void()> done) override {
    calls.push_back("login " + permissions[0] + " " + permissions[1]);
    loggedIn = std::move(done);
  }
  void askForPublishing(const std::vector<std::string>& permissions) override { calls.push_back(permissions[0]); }
  void logOut() override {
    calls.emplace_back("logout");
    isIn = false;
  }
  // Dialogs and graph requests share one queue of answers, so a test has to answer them in the
  // order in which they were asked.
  void dialog(const std::string& method, const Value& parameters, Answer answer) override {
    calls.push_back(method + " " + writeJson(parameters));
    answers.push_back(std::move(answer));
  }
  void graph(const std::string& path, const Value& parameters, const std::string& method, Answer answer) override {
    // Null parameters are left out of the record, which is why a plain request reads "GET me".
    calls.push_back(method + " " + path + (parameters ? " " + writeJson(parameters) : ""));
    answers.push_back(std::move(answer));
  }
  bool savePhoto(const std::string&, const Image&) override { return true; }
  void track(const std::string&, const std::string&, const std::string&) override {}
  void pause() override {}

  void answer(const std::string& json) {
    // The callback is taken out of the queue before it runs, because it may ask the next question
    // and so add to the same vector. There must be a question waiting.
    const auto next = std::move(answers.front());
    answers.erase(answers.begin());
    // Text that is no JSON arrives as a null value, so answer("") plays a network that came back
    // with nothing.
    next(parseJson(json).value_or(Value()));
  }
  // Returns the calls so far and starts a new list, so each expectation sees only what is new.
  std::vector<std::string> taken() { return std::exchange(calls, {}); }

  bool isIn = false;
  std::function<void()> loggedIn;
  std::vector<Answer> answers;
  std::vector<std::string> calls;
};

class Social : public Lobby {
 protected:
  Social() {
    enterLobby();
    // The two bonuses are 20 for the login and 10 for the like. The friend limits allow 100 in a
    // request and 200 in total, numbers the tests below count on.
    configuration().serverSetting = *parseJson(R"({"fackbook_login_diamond": 20, "fackbook_like_diamond": 10,
      "facebook": {"friend_list": {"allow_commit": true, "limit_per_commit": 100, "limit_total_commit": 200}}})");
    table("role_level_map", R"([{"level_value": 5, "max_can_obtain_fund": 4000}])");
  }
  FakeSocialNetwork& connectNetwork() {
    // The app owns the network, and the reference stays usable as long as the app keeps it. It is
    // put in place before FacebookOG2Imp is created.
    auto& made = static_cast<FakeSocialNetwork&>(world.app.own<SocialNetwork>(std::make_unique<FakeSocialNetwork>()));
    world.app.create<FacebookOG2Imp>();
    return made;
  }
  void startTest() {
    // The switch is set before FacebookOG2Imp is created. There is no network in this mode:
    // profiles are invented.
    configuration().SOCIAL_WEB_TEST = true;
    world.app.create<FacebookOG2Imp>();
  }
  // The server's answers to sign-in and check: what is left of each bonus.
  void answerBonus(uint32_t sign, uint32_t like, uint32_t invite) {
    // The doubled braces are fmt's way to write a single one.
    reply<XMO_Facebook_Bonus>(
        fmt::format(R"({{"bonus_money": {}, "bonus_like_money": {}, "bonus_energy": {}}})", sign, like, invite));
  }
  static SocialFriends& friends() { return SocialIOS::friends(); }
  static std::vector<std::string> ids(size_t count) {
    std::vector<std::string> all;
    for (size_t i = 0; i < count; ++i) all.push_back("f" + std::to_string(i));
    return all;
  }
};

// ---- Without one

TEST_F(Social, ADesktopHasNoneAndSendsNothing) {
  // No FacebookOG2Imp exists here, so each call must end quietly, without a request and with an
  // empty result.
  SocialIOS::onEnterMainUI();
  SocialIOS::checkBonus();
  SocialIOS::login();
  SocialIOS::openPage();
  SocialIOS::inviteFriend();
  EXPECT_THAT(sent(), IsEmpty());
  EXPECT_EQ(SocialIOS::offer(), SocialOffer());
  EXPECT_EQ(SocialIOS::findFriendPicture(7), "");
}

// ---- The offer of the main screen

TEST_F(Social, TheMainScreenOffersOneThingAtATime) {
  startTest();
  struct Case {
    bool isConnected;
    uint32_t sign, like;
    SocialOffer offer;
  };
  // Without an account the login is offered, even when its bonus is 0. With one, a like bonus
  // comes before what is left of the login bonus: 20 and 10 offer the like for 10. Only when both
  // are gone do the friends get the button.
  for (const Case& c : {Case{false, 20, 10, {SocialOffer::Login, 20}}, Case{false, 0, 10, {SocialOffer::Login, 0}},
                        Case{true, 20, 10, {SocialOffer::Like, 10}}, Case{true, 20, 0, {SocialOffer::Login, 20}},
                        Case{true, 0, 0, {SocialOffer::Friends, 0}}}) {
    // An account counts as connected when its ID is not empty.
    RunState::instance().localFacebookID = c.isConnected ? "a" : "";
    SocialIOS::checkBonus();
    EXPECT_THAT(sent(), ElementsAre(StartsWith("Facebook_Check")));
    answerBonus(c.sign, c.like, 0);
    EXPECT_EQ(SocialIOS::offer(), c.offer) << c.isConnected << c.sign << c.like;
  }
}

TEST_F(Social, ALoginWithAnInventedProfileIsKeptUntilTheLogout) {
  startTest();
  SocialIOS::login();
  const std::string id = RunState::instance().localFacebookID;
  EXPECT_THAT(id, StartsWith("facebook"));
  // Only the number is stored: "facebook" has eight letters, and the rest of the ID is what
  // LocalData holds.
  EXPECT_EQ(LocalData::loadString(LocalData::SOCIAL_TEST), id.substr(8));
  EXPECT_EQ(SocialIOS::offer(), SocialOffer()) << "until the server tells what is left";
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Facebook_Sign"), StartsWith("Facebook_CommitFriends")));
  // The check waits for the sign-in, whose reply looks the same.
  reply<XMO_Facebook_Bonus>(R"({"bonus_money": 20, "current_money": 120, "role_message_id": 1})");
  // The sign-in reply brings the new total of 120, and the player's money is set to it.
  EXPECT_EQ(player().money, 120u);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Facebook_Check")));
  answerBonus(0, 10, 2);
  EXPECT_EQ(SocialIOS::offer(), (SocialOffer{SocialOffer::Like, 10}));
  // Role 7 is the player, whose picture comes from the chosen profile and not from a list of
  // friends.
  EXPECT_EQ(SocialIOS::findFriendPicture(7), TestProfiles::chosen()->picture);

  world.app.create<FacebookOG2Imp>();  // the next run
  SocialIOS::onEnterMainUI();
  EXPECT_EQ(RunState::instance().localFacebookID, id);
  // The logout clears the account and the stored number, so the next start finds no profile
  // either.
  SocialIOS::logout();
  EXPECT_FALSE(SocialAccount::hasSocialAccount());
  EXPECT_FALSE(TestProfiles::chosen());
  EXPECT_EQ(SocialIOS::offer().button, SocialOffer::Login);
}

TEST_F(Social, AnInventedProfileHasANumberBelowAHundred) {
  // Numbers outside 0 to 99, trailing letters, empty text and a number too long for 32 bits all
  // mean that no profile was chosen.
  for (const char* stored : {"100", "-1", "7x", "", "NaN", "99999999999"}) {
    LocalData::saveString(LocalData::SOCIAL_TEST, stored);
    EXPECT_FALSE(TestProfiles::chosen()) << stored;
  }
  LocalData::saveString(LocalData::SOCIAL_TEST, "16");
  EXPECT_EQ(TestProfiles::chosen()->id, "facebook16");
  EXPECT_THAT(TestProfiles::chosen()->picture, testing::EndsWith("/02.png"));
}

// ---- A network of the device

TEST_F(Social, TheWayInAsksForTheProfileAndThenForTheFriends) {
  auto& network = connectNetwork();
  SocialIOS::login();
  // A logout goes first, so that the login starts without an earlier session.
  EXPECT_THAT(network.taken(), ElementsAre("logout", "login user_friends user_likes"));
  network.isIn = true;
  network.loggedIn();
  EXPECT_THAT(network.taken(), ElementsAre("GET me", "publish_actions"));
  network.answer(R"({"id": "12", "name": "Ada"})");
  // The limit is the total from the server's settings, passed as text.
  EXPECT_THAT(network.taken(), ElementsAre(R"(GET me/friends {"limit":"200"})"));
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Facebook_Sign")));
  EXPECT_TRUE(SocialAccount::hasSocialAccount());
  network.answer(R"({"error": "busy"})");
  EXPECT_THAT(sent(), IsEmpty()) << "an answer without a list must not empty the server's";

  // The next visit to the main screen asks again, until the server has the list; then no more.
  for (const char* expected : {"GET me/friends {\"limit\":\"200\"}", ""}) {
    // The first reply ends the sign-in and lets the check go out, the second ends the check. Then
    // sent() clears the record, so that only the friends' request is looked at.
    answerBonus(0, 0, 0);
    answerBonus(0, 0, 0);
    sent();
    SocialIOS::onEnterMainUI();
    const auto calls = network.taken();
    EXPECT_EQ(calls.empty() ? "" : calls[0], expected);
    if (calls.empty()) break;
    // One friend of the three is usable. "../x" is refused as an ID, since IDs become part of an
    // address, and the last entry has none. The record shows the accepted one as "***".
    network.answer(R"({"data": [{"id": "5"}, {"id": "../x"}, {"name": "nobody"}]})");
    EXPECT_THAT(sent(), testing::Contains(HasSubstr(R"("list":[{"facebook_id":"***"}])")));
    // Only this reply marks the list as delivered, so the second round of the loop finds no
    // request and leaves.
    reply<XMO_Facebook_CommitFriends_S2c>(R"({"list": [{"facebook_id": "5", "role_id": 9}]})");
  }
  // Role 9 was tied to the ID 5 by the server's reply, and the picture's address is made from that
  // ID.
  EXPECT_EQ(SocialIOS::findFriendPicture(9), socialNames().graphHost + "/5/picture");
}

TEST_F(Social, ALoginThatFailsIsOfferedAgain) {
  auto& network = connectNetwork();
  SocialIOS::login();
  // The callback runs with isIn still false, and that is how a failed login is told from a good
  // one.
  network.loggedIn();  // the player thought better of it
  EXPECT_EQ(presenter->answer(), "DIALOG_GOOGLE_LOGIN_FAILED");
  EXPECT_EQ(SocialIOS::offer().button, SocialOffer::Login);

  // What a network still answers after the logout is for nobody.
  SocialIOS::login();
  network.isIn = true;
  network.loggedIn();
  SocialIOS::logout();
  // The profile was requested before the logout. If its answer were used, the account would be
  // back although the player had left it.
  network.answer(R"({"id": "12"})");
  EXPECT_FALSE(SocialAccount::hasSocialAccount());
}

TEST_F(Social, TheLoginComesBackAfterAMinuteWithoutAProfile) {
  auto& network = connectNetwork();
  network.isIn = true;
  SocialIOS::onEnterMainUI();
  for (int second = 1; second <= 60; ++second) {
    EXPECT_EQ(SocialIOS::offer().button, SocialOffer::None) << second;
    // A step of 967 ms counts as a full second. Sixty steps make only 58020 ms, yet the login is
    // offered again after the last one and not before.
    SocialIOS::updateObtainFriendList(967);
  }
  EXPECT_EQ(SocialIOS::offer().button, SocialOffer::Login);
}

TEST_F(Social, PostsGoOutOnceThePlayerIsLoggedIn) {
  auto& network = connectNetwork();
  int posted = 0;
  const auto post = [&](SocialPost kind) { SocialIOS::postMessage([&] { ++posted; }, kind); };
  // Without a login the post only starts one: nothing is published and the callback isn't called.
  post(SocialPost::Battle);
  EXPECT_THAT(network.taken(), ElementsAre("logout", StartsWith("login")));
  network.isIn = true;
  struct Case {
    const char* answer;
    int posted;
  };
  // The callback runs only for an answer that shows a real post. Nothing at all and a cancel both
  // leave the count at 0.
  for (const Case& c : {Case{"", 0}, Case{R"({"cancel": true})", 0}, Case{R"({"id": 1})", 1}}) {
    post(SocialPost::LevelUp);
    const auto calls = network.taken();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_THAT(calls[0], StartsWith("feed "));
    EXPECT_THAT(calls[0], HasSubstr("I just got level up."));  // there are no texts here
    EXPECT_THAT(calls[0], HasSubstr("/link.asp?l=en&v="));
    network.answer(c.answer);
    EXPECT_EQ(posted, c.posted) << c.answer;
  }
  SocialIOS::inviteFriends("");
  SocialIOS::inviteFriends("Come");
  // An empty message is left out altogether, so that the first request has null parameters.
  EXPECT_THAT(network.taken(), ElementsAre("apprequests null", R"(apprequests {"message":"Come"})"));
  // The cancel belongs to the first of the two invitations. The second gets an empty object, which
  // counts as sent and is reported to the server.
  network.answer(R"({"cancel": true})");
  EXPECT_THAT(sent(), IsEmpty());
  network.answer("{}");
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Facebook_Invited")));
  for (int request = 0; request < 2; ++request) answerBonus(0, 0, 0);  // and that for what is left
  sent();
  // Page "1" is some other page and brings no request. Only the game's own page counts as a like.
  for (const std::string& page : {std::string("1"), socialNames().pageID}) {
    world.app.find<FacebookOG2Imp>()->likePageOnSocial();
    network.answer(R"({"data": [{"id": ")" + page + R"("}]})");
    EXPECT_EQ(sent().size(), page == "1" ? 0u : 1u);
  }
}

TEST_F(Social, ThePageOpensOutsideAndCountsOnTheWayBack) {
  connectNetwork();
  StageOptions options;
  options.isHeadless = true;
  auto& stage = world.app.create<Stage>(options);
  SocialIOS::openPage();
  SocialIOS::openPage();
  EXPECT_EQ(presenter->opened, socialNames().page);
  EXPECT_THAT(sent(), IsEmpty());
  // Opening the page twice still counts as one like, on the first return. The second return finds
  // nothing left to report.
  for (const size_t likes : {1, 0}) {
    stage.injectActive(false);
    stage.injectActive(true);
    // The changes of focus take effect when the stage runs a frame, so the count is read after it.
    stage.runFrame();
    EXPECT_EQ(sent().size(), likes);
  }
}

// ---- The friends

TEST_F(Social, FriendsAreCommittedInPartsOneAfterTheOther) {
  startTest();
  RunState::instance().localFacebookID = "me";
  // Of 250 friends the limit lets 200 through, in two requests of 100, and the other 50 are
  // dropped. The second request waits for the reply to the first.
  friends().commitFriendListToGameServer(ids(250));
  const auto count = [](const std::string& request) {
    size_t found = 0;
    for (size_t at = 0; (at = request.find("facebook_id", at)) != std::string::npos; ++at) ++found;
    // The player's own ID is in each request, so it is taken off. A request without any ID would
    // make this unsigned number wrap around.
    return found - 1;  // the player's own
  };
  auto requests = sent();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(count(requests[0]), 100u);
  // Mode 0 marks the first part and mode 1 the one that follows it.
  EXPECT_THAT(requests[0], HasSubstr(R"("oper_mode":0)"));
  EXPECT_FALSE(friends().syncServerFinish());
  reply<XMO_Facebook_CommitFriends_S2c>(R"({"cd": 5, "obtain_fund": 70})");
  // The first reply is enough to count as synchronised, although the second part is still on its
  // way.
  EXPECT_TRUE(friends().syncServerFinish());
  EXPECT_EQ(friends().obtain_fund(), 70u);
  requests = sent();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(count(requests[0]), 100u);
  EXPECT_THAT(requests[0], HasSubstr(R"("oper_mode":1)"));
  // A refusal ends its request as well.
  reply<XMO_Facebook_Friends_Err_S2c>(R"({"error_str": "X"})");
  EXPECT_THAT(sent(), IsEmpty());

  // The new settings have no size for a part. Cutting three friends into parts of zero would go on
  // forever, so nothing is sent, while an empty list needs no cutting and still goes out.
  configuration().serverSetting = *parseJson(R"({"facebook": {"friend_list": {"limit_total_commit": 5}}})");
  friends().commitFriendListToGameServer(ids(3));
  EXPECT_THAT(sent(), IsEmpty()) << "parts of nothing never end";
  friends().commitFriendListToGameServer({});
  EXPECT_EQ(sent().size(), 1u) << "the account alone";

  // A lost lobby takes with it what was still to be asked.
  friends().commitFriendListToGameServer({});
  SocialIOS::onLobbyLost();
  EXPECT_FALSE(friends().syncServerFinish());
  // The request before the loss was never answered. If it still counted as open, this one would
  // wait behind it for good.
  friends().commitFriendListToGameServer({});
  EXPECT_EQ(sent().size(), 1u);
}

TEST_F(Social, TheRankingIsSortedAndKnowsThePlayersPlace) {
  startTest();
  std::vector<std::string> heard;
  const auto hook = friends().signalPage.add([&](const std::string& error) { heard.push_back("page" + error); });
  friends().queryFriendsByPage(1, 50);
  // The reply comes unsorted and names rank 40. Sorted by exploit, highest first, it reads 30, 20,
  // 10, which puts the player, role 7, second. That place replaces the server's number.
  reply<XMO_Facebook_Friends_S2c>(R"({"rank": 40, "list": [{"role_id": 1, "facebook_id": "a", "exploit": 10},
    {"role_id": 7, "facebook_id": "me", "exploit": 20}, {"role_id": 3, "facebook_id": "c", "exploit": 30}]})");
  ASSERT_TRUE(friends().friendsPage());
  EXPECT_EQ(friends().friendsPage()->rank, 2u);
  EXPECT_EQ(friends().friendsPage()->list[0].role_id, 3u);
  EXPECT_EQ(SocialIOS::findFriendUid(3), "c");

  // A change sent by the server updates the entry in place and is not announced through
  // signalPage: only the two replies are heard at the end.
  push<XMO_Facebook_Friends_Change_S2c>(R"({"role_id": 3, "cd": 9, "fund": 8})");
  EXPECT_EQ(friends().friendsPage()->list[0].cd, 9u);
  friends().queryFriendsByPage(1, 50);
  // An error throws the old page away and then tells the listeners why. A good page was announced
  // with an empty text.
  reply<XMO_Facebook_Friends_Err_S2c>(R"({"error_str": "FACEBOOK_ERR_CONFLICT"})");
  EXPECT_FALSE(friends().friendsPage());
  EXPECT_THAT(heard, ElementsAre("page", "pageFACEBOOK_ERR_CONFLICT"));
}

TEST_F(Social, GiftsAreCollectedAndTheWaitsRunDown) {
  startTest();
  friends().queryFriendsByPage(1, 50);
  reply<XMO_Facebook_Friends_S2c>(R"({"list": [{"role_id": 3, "facebook_id": "c", "cd": 2, "fund": 400}]})");
  std::vector<std::string> heard;
  const auto hook = friends().signalGift.add([&](const SocialFriends::Gift& gift) {
    heard.push_back(fmt::format("{} {} {}", gift.roleId, gift.fund, gift.error));
  });
  // The most for a day comes from the level table, 4000 in the row set up by the fixture.
  EXPECT_EQ(SocialFriends::max_can_obtain_fund(), 4000u);
  const auto isReady = [&] { return friends().isReady(friends().friendsPage()->list[0]); };
  EXPECT_FALSE(isReady());
  // Time is rounded up to whole seconds: 1001 ms count as two and use up the friend's wait of 2.
  SocialIOS::updateObtainFriendList(1001);
  EXPECT_TRUE(isReady());

  sent();
  friends().obtainFriendMoney(3);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Facebook_Friends_Obtain_C2s")));
  reply<XMO_Facebook_Friends_Fund_Add_S2c>(
      R"({"add_money": 400, "cur_money": 1400, "cd": 2, "obtain_fund": 4000, "role_message_id": 9})");
  // The fund is set to the total from the reply, 1400, and not added up from the 400 of the gift.
  EXPECT_EQ(player().fund, 1400u);
  EXPECT_FALSE(isReady()) << "the player has had the most for a day";
  // A refused gift is announced too, with the friend's role, a fund of 0 and the error, so that
  // whoever waits for it gets an end.
  friends().obtainFriendMoney(3);
  reply<XMO_Facebook_Friends_Err_S2c>(R"({"error_str": "FULL"})");
  EXPECT_THAT(heard, ElementsAre("3 400 ", "3 0 FULL"));

  // The player's own wait is 2 seconds. The first 1000 ms leave one, and the amount collected
  // stays at 4000. The 967 ms round up to the last second, and with the wait over the amount goes
  // back to 0.
  SocialIOS::updateObtainFriendList(1000);
  EXPECT_EQ(friends().obtain_fund(), 4000u);
  SocialIOS::updateObtainFriendList(967);
  EXPECT_EQ(friends().cd() + friends().obtain_fund(), 0u);
}

}  // namespace
}  // namespace karvo
