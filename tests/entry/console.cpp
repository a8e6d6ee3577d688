/*
 * Types lines into a Console that belongs to a player in the lobby, and checks both what goes to
 * the server and what is printed. type() adds lines and updates at once, after() lets time pass
 * first, and both return the lines printed since the last look. They also store what update()
 * returned: nothing while the console goes on, an exit code when it is done. Replies are given by
 * the test, so it decides when a request succeeds, fails or stays open.
 */
#include "entry/Console.h"
#include "lobby/game/LobbySession.h"
#include "lobby/requests/Request.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

class ConsoleTest : public Lobby {
 public:
  ConsoleTest() {
    LobbySession::instance().login();
    reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
    answerInformation();
    console.update();
    EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
    // Requests and lines of the login are taken away here, so that each test sees only its own.
    sent();
    takeLog();
  }
  std::vector<std::string> type(const std::string& lines) {
    console.add(lines);
    code = console.update();
    return takeLog();
  }
  std::vector<std::string> after(int64_t milliseconds) {
    pass(milliseconds);
    code = console.update();
    return takeLog();
  }
  std::optional<int> code;
  Console console{*presenter, [this](const std::string& line) { log.push_back(line); }};
};

TEST_F(ConsoleTest, PrintsWhatARequestChanges) {
  // Two lines are typed, but only the first is sent; the second stays queued until the first has
  // its reply and 300 ms have passed.
  EXPECT_THAT(type("TANK_BUY_TYPE 2\nPATTERN_USE_TYPE 5\n"), IsEmpty());
  EXPECT_THAT(sent(), ElementsAre(StartsWith(R"(Tank_Buy {"model_id":2)")));
  reply<XMO_Tank_Buy_Succeed>(R"({"model_id": 2, "money_current": 90})");
  EXPECT_THAT(after(33), ElementsAre(StartsWith(R"(TANK_BUY_TYPE succeeded XMO_Tank_Buy_Succeed {)"),
                                     "player.money: 0 -> 90", StartsWith("player.tanks[0]: null -> ")));
  // The next line waits until this one's effects are there.
  EXPECT_THAT(sent(), IsEmpty());
  after(300);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Pattern_SetUse")));
  reply<XMO_Pattern_SetUse_Failed>(R"({"failed_description": "NO"})");
  EXPECT_THAT(after(33), ElementsAre(StartsWith("PATTERN_USE_TYPE failed NO"), "dialog NO: NO"));
  // "yes" closes the dialog without a word. "no" has its turn only after the pause and then finds
  // no dialog.
  EXPECT_THAT(type("yes\nno\n"), IsEmpty());
  EXPECT_THAT(after(300), ElementsAre("error: there is no dialog"));
  EXPECT_THAT(presenter->dialogs, IsEmpty());
}

TEST_F(ConsoleTest, TakesTextsListsAndCurrencies) {
  type("ARMY_CREAT_TYPE \"Iron \\\"Wolves\\\"\" 3 [2]\n");
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr(R"("army_name":"Iron \"Wolves\"")")));
  // Ten seconds without a reply end the wait, so one unanswered request does not block the lines
  // after it.
  EXPECT_THAT(after(10'000), ElementsAre("ARMY_CREAT_TYPE has no reply"));
  type("BATTLE_JOIN_DEATH_MATCH_TYPE [7, 8]\n");
  EXPECT_THAT(sent(), testing::Contains(testing::HasSubstr(R"([{"map_id":7},{"map_id":8}])")));
  after(10'000);
  type("UPGRADE_BUY_TYPE 3 pay=0\n");
  EXPECT_THAT(sent(), testing::Contains(testing::HasSubstr(R"("type_id":3,"currency":0)")));
}

TEST_F(ConsoleTest, EndsWithItsInput) {
  // The comment and the empty line are skipped. The wait outlives close(): nothing happens after
  // 400 ms, and after 600 in all the last line runs, fails and makes the code 1.
  EXPECT_THAT(type("# a comment\n\nwait 500\nNONSENSE"), IsEmpty());
  console.close();
  EXPECT_THAT(after(400), IsEmpty());
  EXPECT_EQ(code, std::nullopt);
  EXPECT_THAT(after(200), ElementsAre(StartsWith("error: NONSENSE")));
  EXPECT_EQ(code, 1);
}

// Scripts wait for that line.
TEST_F(ConsoleTest, TellsOfTheLobbyThoughTheStartUpIsThereFirst) {
  start();
  LobbySession::instance().login();
  reply<XMO_Login_Succeed>(R"({"role_id": 7, "new_status": "NEW_GAMESTEP_FINISHED"})");
  ASSERT_EQ(states->currentId(), StateId::ExhibitionState);
  // The login alone is not enough: the line appears once the information is answered, carries the
  // role's id 7, and is not repeated.
  EXPECT_THAT(after(33), testing::Not(testing::Contains(StartsWith("lobby"))));
  answerInformation();
  EXPECT_THAT(after(33), testing::Contains(StartsWith("lobby 7")));
  EXPECT_THAT(after(33), IsEmpty());
}

TEST_F(ConsoleTest, WithoutALobbyNothingIsAsked) {
  peer->socket().hangUp();
  states->enter(StateId::SplashState);
  start();
  // Without a lobby the line is kept back, neither sent nor reported. Only the end of the input
  // turns the waiting into "no lobby" and the code 1.
  EXPECT_THAT(type("TANK_BUY_TYPE 2\n"), testing::Not(testing::Contains(StartsWith("TANK"))));
  EXPECT_EQ(code, std::nullopt);
  console.close();
  EXPECT_EQ(after(33).back(), "no lobby");
  EXPECT_EQ(code, 1);
}

}  // namespace
}  // namespace karvo
