/*
 * Checks the lobby's operations at the level of messages: an operation sends its request through a
 * Connection, the test plays the server at the other end of a fake socket, and the reply comes
 * back through the operation's callbacks. Those callbacks write lines into a log, which the tests
 * compare. Most tests run on the game hall session of a fresh SessionManager; the login tests
 * bring a bare Connection, because Login opens its connections itself. What the peer sends is
 * handled at once, so an expectation can follow directly.
 */
#include <gmock/gmock.h>

#include "engine/resource/LocalData.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/Battlefield.h"
#include "lobby/battles/Battles.h"
#include "lobby/game/AppraiseIOS.h"
#include "lobby/game/Login.h"
#include "lobby/garage/Energy.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/ClanOps.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/RankingOps.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/services/social/SocialOps.h"
#include "net/MessageTrace.h"
#include "net/SessionManager.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "tests/support/GamePeer.h"
#include "tests/support/NetWorld.h"

namespace karvo::op {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Request = std::function<void(Callback succeed, Callback failed)>;

class Operations : public testing::Test {
 protected:
  // Without a handshake no test here could mean anything, so the constructor throws and the test
  // fails before its body runs.
  Operations() {
    if (!peer.accept()) throw std::logic_error("no handshake");
  }
  // Makes a new SessionManager, so that no session or pending question of an earlier test remains,
  // and returns the socket that connect has just opened. The peer takes the server's side of it.
  FakeNetwork::FakeSocket& connect() {
    SessionManager::createInstance();
    lobby = SessionManager::instance()->gamehallSession();
    lobby->connect("lobby", 8104);
    return world.network.socket();
  }
  // What the client sent since the last call, as the trace shows it.
  std::vector<std::string> sent() {
    // Messages may still be queued in the connection; without the flush the peer would not see
    // them yet.
    lobby->flush();
    // The description begins with the message's type name, and the four characters cut off are its
    // XMO_ prefix: XMO_Gc_Check is compared as Gc_Check.
    std::vector<std::string> all;
    while (const auto message = peer.next()) all.push_back(describeMessage(*message).substr(4));
    return all;
  }
  // Makes a callback that logs one line: the label, the reply's type without XMO_, the number
  // unless it is 0, and the text unless it is empty. A refused purchase reads "bad
  // Pattern_Buy_Failed 9", while an error found without any message is just "bad: Illegal ID."
  Callback note(const std::string& what) {
    return [this, what](const Reply& reply) {
      log.push_back(what + (reply.message ? std::string(" ") + (reply.message->kind().name + 4) : "") +
                    (reply.number ? " " + std::to_string(reply.number) : "") +
                    (reply.text.empty() ? "" : ": " + reply.text));
    };
  }
  Callback good = note("good");
  Callback bad = note("bad");
  // Hands the log over and leaves it empty, so that the next expectation starts from nothing.
  std::vector<std::string> takeLog() { return std::exchange(log, {}); }

  NetWorld world;
  // Must stay before peer: connect() sets this pointer while peer is being initialized, and a
  // later initializer would overwrite it with null again.
  Connection* lobby = nullptr;
  GamePeer peer{connect()};
  std::vector<std::string> log;
};

// Every request of every operation: what leaves, in the order of the members on the wire.
TEST_F(Operations, RequestsCarryTheirArguments) {
  // Expects exactly one message. As sent() empties the record, an extra message of one request
  // would fail its own check and not the next one.
  const auto check = [this](std::string expected) { EXPECT_THAT(sent(), ElementsAre(expected)); };
// Builds a new operation for each request and drops it at the end of the block. One operation
// could not be used for the whole list, because it stays busy until its reply comes, and none
// comes here.
#define SENDS(operation, call, expected) \
  {                                      \
    operation op(lobby);                 \
    op.call;                             \
    check(expected);                     \
  }
  // The trace masks accounts and passwords, so for those members the test can show that they are
  // sent, but not with what value.
  SENDS(GcOp, checkGc("g"), R"(Gc_Check {"gc_account":"***"})");
  SENDS(GcOp, cleanGc("g"), R"(Gc_Clean {"gc_account":"***"})");
  SENDS(Rookie, getRookieMoney(1), R"(Get_Rookie_Money {"type":1})");
  SENDS(UserInfo, changeInfo("n", "de"), R"(UserInfo_Change {"role_nickname":"n","nationality":"de"})");
  SENDS(UserInfo, changeSignInfo("s"), R"(Sign_Info_Change {"sign_info":"s"})");
  SENDS(StateData, requestStateData(5, true), R"(State_Get_Data {"role_id":5,"is_season":1})");
  SENDS(Tank, getList(), R"(Tank_GetList {"tank_id":0,"keyword":""})");
  SENDS(Tank, buyTank(3, {}, {}, "k"), R"(Tank_Buy {"model_id":3,"keyword":"k"})");
  SENDS(Tank, setDefault(3), R"(Tank_SetDefault {"model_id":3})");
  SENDS(Tank, buyTankHaul(3), R"(Tank_Haul {"model_id":3,"keyword":""})");
  SENDS(Upgrade, requestPrice(0, 1), R"(Upgrade_GetPrice {"tank_id":0,"type_id":1})");
  SENDS(Upgrade, buy(0, 2, {}, {}, 2), R"(Upgrade_Buy {"tank_id":0,"type_id":2,"currency":2})");
  SENDS(Upgrade, getTankSetupInfo(4), R"(Upgrade_Get_Fit_Info {"tank_id":4})");
  // The currency 1 is not among the arguments: they are the tank, the type, the level and the two
  // costs, and the operation adds the currency itself.
  SENDS(Upgrade, setupTankComponent(4, 5, 6, 7, 8),
        R"(Upgrade_Fit {"tank_id":4,"type_id":5,"currency":1,"level":6,"cost_money":7,"cost_fund":8})");
  SENDS(Pattern, buyPattern(9, {}, {}, "k"), R"(Pattern_Buy {"model_id":9,"keyword":"k"})");
  SENDS(Pattern, setToUse(9), R"(Pattern_SetUse {"model_id":9})");
  SENDS(Decal, buyDecal(9), R"(Decal_Buy {"model_id":9,"keyword":""})");
  SENDS(Decal, setToUse(9), R"(Decal_SetUse {"model_id":9})");
  SENDS(Tech, requestTechInfo(), "Get_Tech_Info {}");
  SENDS(Tech, upgradeTech(1, 2), R"(Tech_Upgrade {"type":1,"level":2})");
  SENDS(Tech, deliverTech(1, 2), R"(Tech_Deliver {"type":1,"level":2})");
  SENDS(Tech, obtainTech(1, 2), R"(Tech_Obtain {"type":1,"level":2})");
  SENDS(Tech, equipTech(1), R"(Tech_Equip {"type":1})");
  SENDS(Tech, unloadTech(1), R"(Tech_Unload {"type":1})");
  SENDS(Tech, changeTech(1, 2), R"(Tech_Exchange {"from_type":1,"to_type":2})");
  SENDS(Energy, requestPrice(), R"(Energy_GetPrice {"role_id":0})");
  SENDS(Energy, buy(7), R"(Energy_Buy {"total":7})");
  SENDS(Vip, buyVip(2, {}, {}, "k"), R"(Buy_Vip {"vip_id":2,"keyword":"k"})");
  SENDS(GoldAndSilverTime, getGoldAndSilverTime(), "Gold_And_Silver_Time_Get {}");
  SENDS(Battlefield, getList(), R"(Battlefield_GetList {"role_id":0})");
  SENDS(Battlefield, renewList(2), R"(Battlefield_RenewList {"battlefield_type_id":2})");
  SENDS(Battlefield, joinWar(1, 7, 3), R"(Join_Battlefield {"battle_type":1,"map_id":7,"activity_id":3})");
  // No list and a list are different things on the wire: the first becomes null, the second an
  // array in which each map is an object of its own.
  SENDS(Battlefield, joinDeathMatchWar(std::nullopt), R"(Join_Battlefield_Death_Match {"avai_map_list":null})");
  SENDS(Battlefield, joinDeathMatchWar(std::vector<uint32_t>{4}),
        R"(Join_Battlefield_Death_Match {"avai_map_list":[{"map_id":4}]})");
  // The call names the map first, then the activity and the battle type; on the wire the activity
  // comes first. With 12, 0 and 5 a mix-up would show.
  SENDS(
      LegionTeam, createLegionTeam(12, 0, 5, {12, 14}),
      R"(Team_Base_Create {"activity_id":0,"battle_type":5,"cur_map_id":12,"map_ids":[{"map_id":12},{"map_id":14}]})");
  SENDS(LegionTeam, joinLegionTeam(3, {}), R"(Team_Base_Join {"team_id":3,"map_ids":[]})");
  SENDS(LegionTeam, prepareLegionTeam(), "Team_Base_Prepare {}");
  SENDS(LegionTeam, leaveLegionTeam(), "Team_Base_Leave {}");
  SENDS(LegionTeam, unPrepareLegionTeam(), "Team_LegionVsLegion_Unprepare {}");
  SENDS(LegionTeam, refuseJoinTeam(3), R"(Team_Base_Refuse_Join {"team_id":3})");
  SENDS(GageTeam, requestGageTeam(3), R"(Team_Gage_Request {"army_id":3})");
  SENDS(GageTeam, acceptGageTeam(3), R"(Team_Gage_Accept {"team_id":3})");
  SENDS(GageTeam, refuseGageTeam(3), R"(Team_Gage_Refuse {"team_id":3})");
  SENDS(GageTeam, startGageTeam(3), R"(Team_Gage_Start {"team_id":3})");
  SENDS(GageTeam, disbandGageTeam(3), R"(Team_Gage_Disband {"team_id":3})");
  SENDS(GageTeam, quitTeam(3), R"(Team_Gage_Quit {"team_id":3})");
  SENDS(GageTeam, requestJoinGageTeam(41, 7), R"(Team_Gage_Request_Join {"msg_id":41,"team_id":7})");
  SENDS(GageTeam, refuseJoinGageTeam(41, 7), R"(Team_Gage_Refuse_Join {"msg_id":41,"team_id":7})");
  SENDS(TopList, getToplistData(true, 1, 0, 1, 0, 0),
        R"(Toplist_GetList {"is_season":1,"role_start":1,"role_count":0,"army_start":1,"army_count":0,"is_group":0})");
  SENDS(PlayerList, searchPlayer("bob", 50, good), R"(Player_GetList {"keyword":"bob","count":50})");
  SENDS(MainSeasonList, getSeasonList(1, 5), R"(Thumbnail_Get_List {"start":1,"count":5})");
  SENDS(LegionVsLegion, getLegionVsLegionlistData(), "Legion_Vs_Legion_GetList {}");
  SENDS(LegionVsLegion, getLegionHistoryMessages(8), R"(Legion_Arena_Result_Message_Request {"army_id":8})");
  // Three searches share one message and differ in search_type: 1 for the top list, 2 for a search
  // with an empty keyword and 3 for one with a keyword.
  SENDS(Army, getTopList(50, good), R"(Army_GetList {"search_type":1,"keyword":"","count":50})");
  SENDS(Army, searchArmy("", 50, good), R"(Army_GetList {"search_type":2,"keyword":"","count":50})");
  SENDS(Army, searchArmy("x", 9, good), R"(Army_GetList {"search_type":3,"keyword":"x","count":9})");
  SENDS(Army, createArmy("x", 2, 3, good), R"(Army_Create {"army_name":"x","army_icon":2,"army_mode":3})");
  // The call takes the mode before the icon, the message carries them the other way round.
  SENDS(Army, setMode(0, 3, 1, good), R"(Army_SetMode {"army_id":0,"army_icon":1,"army_mode":3})");
  SENDS(Army, viewArmy(4, false, good), R"(Army_ViewInfo {"army_id":4,"is_season":0})");
  SENDS(Army, joinArmy(4, "hi", good), R"(Army_Join {"army_id":4,"request_matter":"hi"})");
  SENDS(Army, partArmy(4, good), R"(Army_Part {"army_id":4})");
  SENDS(Army, acceptRequest(6, good), R"(Army_Join_Accept {"army_id":0,"msg_id":6})");
  SENDS(Army, refuseRequest(6, good), R"(Army_Join_Refuse {"army_id":0,"msg_id":6})");
  // The caller gives no reason, and the member still goes out, as an empty text.
  SENDS(Army, kickMember(5, "a", good), R"(Army_Kick {"army_id":0,"role_id":5,"role_account":"***","reason":""})");
  SENDS(Army, setMemberAccess(5, "a", 8, good),
        R"(Army_SetAccess {"army_id":0,"role_id":5,"role_account":"***","access_value":8})");
  SENDS(Army, changeArmyNotice("n", good), R"(Army_Notice_Change {"army_notice":"n"})");
  SENDS(LegionName, changeLegionName("n"), R"(LegionName_Change {"legion_name":"n"})");
  SENDS(DayChallenge, requestDayChallengeGet(3), R"(DayChallenge_Get {"mission_id":3})");
  SENDS(Achievement, getAchievementList(), "Achievement_Get_Data {}");
  SENDS(Achievement, getAchievementReward(3), R"(Achievement_Get_Reward {"achievement_id":3})");
  SENDS(Facebook_Query, queryFriendsByPage(1, 9), R"(Facebook_Friends_C2s {"findex":1,"tindex":9})");
  SENDS(Facebook_Obtain, obtainFriendMoney(5), R"(Facebook_Friends_Obtain_C2s {"facebook_id":"","role_id":5})");
  SENDS(Facebook_Ex, check(), R"(Facebook_Check {"role_id":0})");
  SENDS(Facebook_Ex, signin(), R"(Facebook_Sign {"role_id":0})");
  SENDS(Facebook_Ex, invite(), R"(Facebook_Invited {"role_id":0})");
  SENDS(Facebook_Ex, like(), R"(Facebook_Like {"role_id":0})");
  SENDS(Facebook_Ex, logout(), "Facebook_Logout {}");
#undef SENDS

  // The operations from here on send from their constructors, so building one is the whole
  // request.
  Register account(lobby, "a", "p", "de", "g");
  check(R"(Register {"account_name":"***","account_password":"***","nationality":"de","account_nickname":"g"})");
  ChangeRole role(lobby, std::nullopt);
  check(R"(Switch_Role {"mac_address":"***","account_name":null,"client_ip":"","client_version":"1.1.3"})");
  AccountIOS player(lobby, "id");
  check(R"(IOS_AccountGetInfo {"GameCenterID":"***"})");
  Attribute attribute(lobby);
  check(R"(Attribute {"session":0})");
  // The highest bit is set on purpose: the flags have to arrive as the unsigned 2147483649 and not
  // as a negative number.
  RoleFlags flags(lobby, 0x80000001);
  check(R"(Update_Flags {"flags":2147483649})");
  GameStep step(lobby, "welcome");
  check(R"(Update_New_Status {"new_status":"welcome"})");
  OfflineMessage offline(lobby);
  check(R"(Offline_GetMessage {"role_id":0})");
}

TEST_F(Operations, RepliesReachTheRightCallback) {
  Tank tank(lobby);
  tank.buyTank(3, good, bad);
  EXPECT_TRUE(tank.isBusy());
  // A second request on a busy operation is refused at once through its own failed callback, and
  // the purchase goes on waiting.
  tank.setDefault(4, good, bad);
  EXPECT_THAT(takeLog(), ElementsAre("bad: Op transfer is busying."));
  peer.send(XMO_Vip_Info());  // not its own
  XMO_Tank_Buy_Failed refusal;
  refusal.failed_description = "SERVER_ERROR_NOT_ENOUGH_OF_MONEY";
  peer.send(refusal);
  // The same refusal again finds nothing waiting, so the log has one entry and not two.
  peer.send(refusal);
  EXPECT_THAT(takeLog(), ElementsAre("bad Tank_Buy_Failed: SERVER_ERROR_NOT_ENOUGH_OF_MONEY"));

  tank.setDefault(4, good, bad);
  XMO_Tank_SetDefault_Succeed chosen;
  // Two numbers that differ, to show which of them the caller gets: the tank's id 17, not the
  // model's 4.
  chosen.tank_id = 17;
  chosen.model_id = 4;
  peer.send(chosen);
  EXPECT_THAT(takeLog(), ElementsAre("good Tank_SetDefault_Succeed 17"));
  // A reply of the family completes whatever waits.
  tank.buyTank(3, good, bad);
  peer.send(XMO_Tank_List());
  EXPECT_THAT(takeLog(), ElementsAre("good Tank_List"));

  Pattern pattern(lobby);
  pattern.buyPattern(9, good, bad);
  // The refused request reports its own model, 10, while the failure that arrives afterwards
  // carries 9, the one that was waiting. The refusal must not overwrite the remembered model.
  pattern.buyPattern(10, good, bad);
  peer.send(XMO_Pattern_Buy_Failed());
  EXPECT_THAT(takeLog(), ElementsAre("bad 10: Op transfer is busying.", "bad Pattern_Buy_Failed 9"));
  EXPECT_EQ(pattern.model_id, 9u);

  Vip vip(lobby);
  vip.buyVip(1, good, bad);
  XMO_Buy_Vip_Failed noVip;
  // This failure keeps its text in err_str and not in failed_description, so the text has to be
  // found per message.
  noVip.err_str = "why";
  peer.send(noVip);
  LegionTeam team(lobby);
  team.joinLegionTeam(1, {}, good, bad);
  // Result messages serve for both outcomes: the code as it stands by default is a success, and
  // any text comes from err_info when the code is 3. The message for leaving also answers a
  // request to join, being of the same family.
  XMO_Team_Base_Leave_Result result;
  peer.send(result);
  team.joinLegionTeam(1, {}, good, bad);
  result.err_code = 3;
  result.err_info = "full";
  peer.send(result);
  EXPECT_THAT(takeLog(), ElementsAre("bad Buy_Vip_Failed: why", "good Team_Base_Leave_Result",
                                     "bad Team_Base_Leave_Result: full"));
}

// The replies that an operation knows, and what it tells its caller from each.
template <class Operation>
struct ReplyTable : Operation {
  using Operation::Operation;

  // Compares the operation's table with the description of the messages themselves. The table
  // names a member as text, so a misspelt one would compile and show up only when such a reply
  // arrives.
  void check() const {
    // The base class depends on the template parameter, so rules() is found only through this.
    for (const auto& reply : this->rules().replies) {
      const std::string_view name = reply.kind->name;
      const bool isRefusal = name.ends_with("_Failed");
      // The type's name decides: a reply is listed as a failure exactly when its name ends in
      // _Failed.
      EXPECT_EQ(reply.outcome == NetOp::ReplyRule::Fail, isRefusal) << name;
      const auto has = [&](std::string_view member) {
        return std::ranges::any_of(reply.kind->fields, [&](const Field& field) { return field.name == member; });
      };
      // Likewise, a reply is read as a result exactly when it has an err_code to read.
      EXPECT_EQ(reply.outcome == NetOp::ReplyRule::Result, has("err_code")) << name;
      // A named member has to exist in the message. Naming none is allowed, except for a refusal,
      // which would then have no text for the player.
      EXPECT_TRUE(reply.field ? has(reply.field) : !isRefusal) << name;
    }
  }
};

// The list is kept by hand: the table of an operation that is not named here goes unchecked.
TEST_F(Operations, ReplyTablesNameRealMembers) {
  ReplyTable<Register>(lobby).check();
  ReplyTable<ChangeRole>(lobby).check();
  ReplyTable<AccountIOS>(lobby, "").check();
  ReplyTable<GcOp>(lobby).check();
  ReplyTable<Rookie>(lobby).check();
  ReplyTable<UserInfo>(lobby).check();
  ReplyTable<Tank>(lobby).check();
  ReplyTable<Upgrade>(lobby).check();
  ReplyTable<Pattern>(lobby).check();
  ReplyTable<Decal>(lobby).check();
  ReplyTable<Tech>(lobby).check();
  ReplyTable<Energy>(lobby).check();
  ReplyTable<Vip>(lobby).check();
  ReplyTable<Battlefield>(lobby).check();
  ReplyTable<LegionTeam>(lobby).check();
  ReplyTable<GageTeam>(lobby).check();
  ReplyTable<LegionVsLegion>(lobby).check();
  ReplyTable<Army>(lobby).check();
  ReplyTable<LegionName>(lobby).check();
  ReplyTable<DayChallenge>(lobby).check();
  ReplyTable<Achievement>(lobby).check();
  ReplyTable<DayMonthSignIn>(lobby).check();
  ReplyTable<Facebook_Obtain>(lobby).check();
}

// The callback destroys the very operation that is calling it, so an operation must not touch its
// own members once the callback has run.
TEST_F(Operations, MayEndInTheirOwnCallbacks) {
  std::unique_ptr<NetOp> doomed;
  const Callback end = [&](const Reply&) { doomed.reset(); };
  auto army = std::make_unique<Army>(lobby);
  army->partArmy(4, end);
  // The operation moves to where the callback looks for it after the request and before the reply.
  // The object itself stays at its address, so the wait is not disturbed.
  doomed = std::move(army);
  peer.send(XMO_Army_Part_Succeed());
  EXPECT_FALSE(doomed);
  auto battle = std::make_unique<Battlefield>(lobby);
  battle->joinWar(1, 2, 0, end);
  doomed = std::move(battle);
  peer.send(XMO_Battlefield_BattleServerInfo());
  EXPECT_FALSE(doomed);

  // The next request may start from the reply to the last one.
  Tank tank(lobby);
  // The operation has to be free before it calls back; otherwise the request made inside the
  // callback would end as busy.
  tank.buyTank(1, [&](const Reply&) { tank.setDefault(2, good, bad); });
  peer.send(XMO_Tank_Buy_Succeed());
  peer.send(XMO_Tank_SetDefault_Succeed());
  EXPECT_THAT(log, ElementsAre("good Tank_SetDefault_Succeed"));
}

TEST_F(Operations, NetworkFailuresAreReportedOnlyWhenWanted) {
  // Connects again for each failure, since the one before has ended the connection, and leaves a
  // purchase waiting on the new socket.
  const auto start = [&](auto& op) {
    lobby->connect("lobby", 8104);
    EXPECT_TRUE(GamePeer(world.network.socket()).accept());
    op.buyTank(1, good, bad);
  };
  Tank quiet(lobby);
  start(quiet);
  // By default a lost connection releases the operation without calling anybody.
  world.network.socket().hangUp();
  EXPECT_FALSE(quiet.isBusy());
  // The second argument turns this silence off: hanging up, an error and a timeout then each reach
  // the failed callback with a text of their own, which begins with the operation's name.
  Tank loud(lobby, false);
  start(loud);
  world.network.socket().hangUp();
  start(loud);
  world.network.socket().fail("reset");
  start(loud);
  // Longer than an operation waits for its reply.
  world.pass(91'000);
  EXPECT_THAT(takeLog(), ElementsAre("bad: [game.op::Tank] Network connection got disconnected.",
                                     "bad: [game.op::Tank] Network connection error: reset",
                                     "bad: [game.op::Tank] Network connection timeout."));
  // The text of the last failure stays with the operation; one that ignores such failures has
  // recorded nothing.
  EXPECT_EQ(loud.lastErrorDescription(), "[game.op::Tank] Network connection timeout.");
  EXPECT_EQ(quiet.lastErrorDescription(), "");
}

TEST_F(Operations, OfflineEachFamilyHasItsOwnRule) {
  lobby->closeConnection();
  const auto offline = "bad: Connection has already offline.";
  // Runs one request and takes its log, so that the cases below cannot mix.
  const auto outcome = [&](auto&& run) {
    run();
    return takeLog();
  };
  // Network errors ignored, and then not.
  EXPECT_THAT(outcome([&] { Tank(lobby).buyTank(1, good, bad); }), IsEmpty());
  EXPECT_THAT(outcome([&] { Tank(lobby, false).buyTank(1, good, bad); }), ElementsAre(offline));
  EXPECT_THAT(outcome([&] { Attribute(lobby, 0, good, bad); }), IsEmpty());
  EXPECT_THAT(outcome([&] { Attribute(lobby, 0, good, bad, false); }), ElementsAre(offline));
  EXPECT_THAT(outcome([&] { Tech(lobby).equipTech(1, good, bad); }), IsEmpty());
  EXPECT_THAT(outcome([&] { Tech(lobby, false).equipTech(1, good, bad); }), ElementsAre(offline));
  // These three have no switch here and report the missing connection as they are.
  EXPECT_THAT(outcome([&] { RoleFlags(lobby, 1, good, bad); }), ElementsAre(offline));
  EXPECT_THAT(outcome([&] { GameStep(lobby, "s", good, bad); }), ElementsAre(offline));
  EXPECT_THAT(outcome([&] { Register(lobby, "a", "", "", "", good, bad); }), ElementsAre(offline));
  EXPECT_THAT(outcome([&] { AccountIOS(lobby, "a", good, bad); }), IsEmpty());
  EXPECT_THAT(outcome([&] { AccountIOS(lobby, "a", good, bad, false); }),
              ElementsAre("bad: [game.op::AccountIOS] Connection has already offline."));
  // No connection at all is another case than a closed one: it has its own text and is reported
  // even without the switch.
  EXPECT_THAT(outcome([&] { AccountIOS(nullptr, "a", good, bad); }), ElementsAre("bad: Lost connection."));
  EXPECT_THAT(outcome([&] { DayMonthSignIn(lobby, true, bad, good, good); }), IsEmpty());
  // Nothing came from a server, yet the caller gets a bonus message, so whoever waits for the
  // check goes on.
  EXPECT_THAT(outcome([&] { Facebook_Ex(lobby, good).check(); }), ElementsAre("good Facebook_Bonus"));
  EXPECT_THAT(outcome([&] { Facebook_Query(lobby, good).queryFriendsByPage(1, 2); }), IsEmpty());
  Upgrade upgrade(lobby);
  upgrade.requestPrice(0, 1, good);
  // The price request was given no callback for failures, so the reason is left to be read from
  // the operation.
  EXPECT_EQ(upgrade.lastErrorDescription(), ERROR_OFFLINE);
  // An operation that outlives its session is offline for good.
  Tank orphan(lobby, false);
  // Replacing the manager also ends the session that the fixture's pointer came from, so this has
  // to be the last step. The operation must notice that by itself.
  SessionManager::createInstance();
  EXPECT_THAT(outcome([&] { orphan.buyTank(1, good, bad); }), ElementsAre(offline));
}

TEST_F(Operations, PricesReachTheNewestNotice) {
  Energy energy(lobby);
  energy.requestPrice(note("old"));
  // A price already on its way is not asked for twice. The new notice takes the place of the old
  // one, which is never called.
  energy.requestPrice(note("new"));
  EXPECT_EQ(sent().size(), 1u);
  EXPECT_FALSE(energy.hasPrice());
  peer.send(XMO_Energy_Price());
  EXPECT_TRUE(energy.hasPrice());
  // A total of 0 is refused before anything is sent, so the operation stays free.
  energy.buy(0, good, bad);
  EXPECT_FALSE(energy.isBusy());
  energy.buy(5, good, bad);
  // Whether the operation is busy is looked at before the total: the same illegal 0 is now
  // answered with the other error.
  energy.buy(0, good, bad);
  XMO_Energy_Buy_Failed refusal;
  refusal.failed_description = "no";
  peer.send(refusal);
  EXPECT_THAT(log, ElementsAre("new Energy_Price", "bad: Illegal ID.", "bad: Op transfer is busying.",
                               "bad Energy_Buy_Failed: no"));
  EXPECT_EQ(energy.lastErrorDescription(), "no");
}

// Two operations wait for the same kind of message on one connection, so each must tell from the
// content whether the reply is meant for it.
TEST_F(Operations, StarterMoneyIsSortedByWhatWasGranted) {
  Rookie diamonds(lobby);
  Rookie fund(lobby);
  diamonds.getRookieMoney(0, note("diamonds"), bad);
  fund.getRookieMoney(1, note("fund"), bad);
  XMO_Get_Rookie_Money_Succeed reply;
  // With just the fund filled in, the reply belongs to type 1; the one that waits for diamonds
  // keeps waiting.
  reply.fund = 500;
  peer.send(reply);
  EXPECT_THAT(takeLog(), ElementsAre("fund Get_Rookie_Money_Succeed"));
  fund.getRookieMoney(1, note("fund"), bad);
  peer.send(XMO_Get_Rookie_Money_Failed());
  // A failure does not say which grant it refuses, so both get it: the fund request just made and
  // the one for diamonds from the beginning.
  EXPECT_EQ(takeLog().size(), 2u);
}

TEST_F(Operations, ClanRequestsAreDroppedWhileOneWaits) {
  Army army(lobby);
  // Without a callback this request is not even sent.
  army.partArmy(4);
  EXPECT_THAT(sent(), IsEmpty());
  army.partArmy(4, [&](const Reply& reply) {
    good(reply);
    // The operation still counts as busy inside its callback, so this request is dropped, unlike
    // the one that a tank operation starts in the same place.
    army.viewArmy(1, false, good, bad);
  });
  // Dropped without a word: no message leaves and no failed callback runs, as the log shows.
  army.viewArmy(2, false, good, bad);
  EXPECT_EQ(sent().size(), 1u);
  XMO_Army_Part_Succeed parted;
  parted.army_id = 4;
  peer.send(parted);
  EXPECT_THAT(takeLog(), ElementsAre("good Army_Part_Succeed 4"));
  EXPECT_THAT(sent(), IsEmpty());
  EXPECT_FALSE(army.isBusy());
  army.viewArmy(2, false, good, bad);
  // Losing the connection has to release the operation, or later requests would be dropped for
  // good.
  world.network.socket().hangUp();
  EXPECT_FALSE(army.isBusy());
}

TEST_F(Operations, AJoinedBattleIsRemembered) {
  Battlefield field(lobby);
  Reply joined;
  // Keeps a copy of the reply, to look at it after the callback is over.
  field.joinWar(9, 7, 0, [&](const Reply& reply) { joined = reply; });
  XMO_Battlefield_BattleServerInfo server;
  server.role_battle_id = 55;
  peer.send(server);
  // The map 7 and the battle type 9 come from the request, as the test's message does not fill
  // them in. Only the battle's own id, 55, is taken from the server, and it goes to Battles.
  EXPECT_EQ(joined.number, 7u);
  EXPECT_EQ(joined.battleType, 9u);
  EXPECT_TRUE(joined.as<XMO_Battlefield_BattleServerInfo>());
  EXPECT_EQ(Battles::instance().battleID, 55u);

  // The pairs sit on the edges of the ranges: 20 is still type 1 and 21 already type 2, 60 is type
  // 5, and 0 and 61 lie outside and give 0.
  const std::pair<uint32_t, uint32_t> bonuses[] = {{0, 0}, {20, 1}, {21, 2}, {60, 5}, {61, 0}};
  for (const auto& [id, type] : bonuses) EXPECT_EQ(Battlefield::getBonusType(id), type) << id;
  // Bets go by hundreds that begin at 101: 101 to 200 give 1, 201 to 300 give 2, and the
  // neighbours 100 and 301 give 0.
  const std::pair<uint32_t, uint32_t> bets[] = {{100, 0}, {101, 1}, {200, 1}, {201, 2}, {300, 2}, {301, 0}};
  for (const auto& [id, type] : bets) EXPECT_EQ(Battlefield::getBetType(id), type) << id;
  EXPECT_TRUE(Battlefield::isBonusDouble(52));
  EXPECT_FALSE(Battlefield::isBonusDouble(11));
}

TEST_F(Operations, SignInFollowsItsCheck) {
  // The check leaves from the constructor. With true, its answer leads on to the sign-in itself
  // and the checkout callback stays silent.
  DayMonthSignIn signIn(lobby, true, bad, note("checkout"), good);
  EXPECT_THAT(sent(), ElementsAre("MonthSignIn_Check {}"));
  peer.send(XMO_MonthSignIn_Checkout());
  EXPECT_THAT(sent(), ElementsAre("MonthSignIn {}"));
  peer.send(XMO_MonthSignIn_Succeed_200());
  // With false, the operation stops after the check and hands the answer to its caller. The
  // earlier operation still exists, but is done and does not react to this second answer.
  DayMonthSignIn check(lobby, false, {}, note("checkout"));
  peer.send(XMO_MonthSignIn_Checkout());
  EXPECT_THAT(log, ElementsAre("good MonthSignIn_Succeed_200", "checkout MonthSignIn_Checkout"));
}

// These static requests have no operation that could be busy, so a mark remembers that the
// question is out.
TEST_F(Operations, QuestionsWithoutAnOperationAreAskedOnce) {
  DayChallenge::getDayChallenge();
  DayChallenge::getDayChallenge();
  EXPECT_EQ(sent().size(), 1u);
  // Building an operation must not take the mark away, or the question would leave a second time.
  DayChallenge claim(lobby);
  DayChallenge::getDayChallenge();
  EXPECT_EQ(sent().size(), 1u);

  int calls = 0;
  Vip::getVipInfo([&] { ++calls; });
  // While the first question is out, a later callback is not kept: calls ends at 1, without the
  // 10. The second onVipInfo shows that the first callback runs once.
  Vip::getVipInfo([&] { calls += 10; });
  EXPECT_EQ(sent().size(), 1u);
  Vip::onVipInfo();
  Vip::onVipInfo();
  EXPECT_EQ(calls, 1);
  lobby->closeConnection();
  // A question that could not leave must not set the mark, or it would not be asked again later.
  Vip::getVipInfo();
  EXPECT_FALSE(Vip::isSendGetVipInfo());
  // Nothing is compared here; the call just has to cope with a closed connection.
  LegionTeam::inviteLegionTeam();

  // A new session has not been asked yet.
  DayChallenge::getDayChallenge();
  EXPECT_TRUE(DayChallenge::isSendGetDayChallenge());
  SessionManager::createInstance();
  EXPECT_FALSE(DayChallenge::isSendGetDayChallenge());
}

TEST_F(Operations, BonusesWithoutACallerSetTheirMarks) {
  // No callback is given, so the bonus can only be recorded in RunState. It is booked as the one
  // for signing in, and the mark for inviting stays off.
  Facebook_Ex logout(lobby);
  logout.logout();
  XMO_Facebook_Bonus bonus;
  bonus.bonus_energy = 3;
  peer.send(bonus);
  EXPECT_TRUE(RunState::instance().isFacebookSignBonusReceived);
  EXPECT_FALSE(RunState::instance().isFacebookInviteBonusReceived);
  Facebook_Obtain obtain(lobby, good, bad);
  obtain.obtainFriendMoney(4);
  // Despite its name, this message ends in the succeed callback and not in the failed one.
  peer.send(XMO_Facebook_Friends_Err_S2c());
  EXPECT_THAT(log, ElementsAre("good Facebook_Friends_Err_S2c"));
}

// After the registration the name is found in the local data, but the password in Secrets, under
// its own key.
TEST_F(Operations, PasswordsStayOutOfThePlayersFiles) {
  Register account(lobby, "ann", "hunter2", "", "", good, bad);
  peer.send(XMO_Register_Succeed());
  EXPECT_EQ(LocalData::loadString(LocalData::ACCOUNT_NAME), "ann");
  EXPECT_EQ(Secrets::load("ACCOUNT_PASSWORD"), "hunter2");
  EXPECT_THAT(log, ElementsAre("good Register_Succeed"));

  // Gives the player an attribute record, whose money is then expected to be the 70 that the
  // message names as the current amount.
  PlayerAccount::instance().xAttributeInfo(std::make_shared<XMO_Attribute_Info_200>());
  AppraiseIOS rating(lobby);
  XMO_IOS_Appraise bonus;
  bonus.current_money = 70;
  peer.send(bonus);
  EXPECT_EQ(PlayerAccount::player()->money, 70u);
  EXPECT_EQ(LocalData::loadString(LocalData::RATE_INFO), "0");
}

class LoginTest : public testing::Test {
 protected:
  // The client's side of the newest socket.
  std::shared_ptr<XMO_Login> loginAt(GamePeer& peer) {
    // The login leaves only after the handshake, and the flush brings it to the peer. EXPECT is
    // used because ASSERT cannot stand in a function that returns a value.
    EXPECT_TRUE(peer.accept());
    lobby.flush();
    return peer.take<XMO_Login>();
  }
  NetWorld world;
  Connection lobby;
  std::vector<std::string> log;
  // Logs the full type name and thus needs a reply with a message; its counterpart for failures
  // uses the text alone.
  Callback good = [this](const Reply& reply) { log.push_back(reply.message->kind().name); };
  Callback bad = [this](const Reply& reply) { log.push_back(reply.text); };
};

TEST_F(LoginTest, ConnectsLogsInAndTellsTheLanguage) {
  // Stored before the login, because the language is told to the server from the saved setting
  // once the login has succeeded.
  LocalData::saveString(LocalData::LANGUAGE_CODE, "ru");
  world.clock.zone = 480;
  // Login opens the connection itself, so the socket exists only from here on.
  Login login(&lobby, "lobby", 8104, {.nickname = "ann"}, good, bad);
  ASSERT_EQ(world.network.socket().port, 8104);
  GamePeer peer(world.network.socket());
  const auto request = loginAt(peer);
  EXPECT_EQ(request->app_id, "UNKNOWN");
  EXPECT_EQ(request->time_zone_minutes, 480);
  EXPECT_EQ(request->client_version, world.config.clientVersion);
  EXPECT_EQ(request->mac_address.size(), 12u);
  EXPECT_EQ(request->account_info, "");
  peer.send(XMO_Login_Succeed());
  // The language follows the successful reply as a message of its own and needs another flush to
  // be seen.
  lobby.flush();
  EXPECT_EQ(peer.take<XMO_Set_Language>()->lang, "ru");
  EXPECT_EQ(LocalData::loadString(LocalData::ROLE_NICKNAME), "ann");
  EXPECT_THAT(log, ElementsAre("XMO_Login_Succeed"));
}

// The same answer is sent by each server, so the way onward has to come from the position in the
// list and not from login_ip alone.
TEST_F(LoginTest, FollowsRedirectsFromServerToServer) {
  XMO_Login_Info info;
  info.login_ip = "first";
  info.login_port = 1;
  for (uint32_t i = 1; i <= 3; ++i) {
    info.server_list.push_back({i == 1 ? "first" : i == 2 ? "second" : "third", i});
  }
  Login login(&lobby, "router", 8104, {}, good, bad);
  // Each server of the list in turn, the first again after the last.
  for (const auto* expected : {"first", "second", "third", "first"}) {
    // Each redirect opens a new socket, so every round needs a new peer with its own handshake and
    // login.
    GamePeer peer(world.network.socket());
    loginAt(peer);
    peer.send(info);
    // The newest socket already leads to the next server: the router's answer leads to first, the
    // answer of first to second, then third, and from there back to first.
    EXPECT_EQ(world.network.socket().host, expected);
  }
  GamePeer peer(world.network.socket());
  loginAt(peer);
  XMO_Login_Failed refusal;
  refusal.failed_description = "SERVER_ERROR_X";
  peer.send(refusal);
  // The redirects were steps on the way and told the caller nothing; a refusal ends the login and
  // is the one entry.
  EXPECT_THAT(log, ElementsAre("SERVER_ERROR_X"));
  // The address where the redirects ended is kept in the configuration.
  EXPECT_EQ(world.config.replaceServerAddress, "first");
}

TEST_F(LoginTest, WaitsForAConnectionThatOpensAlready) {
  lobby.connect("lobby", 1);
  Login login(&lobby, "other", 2, {}, good, bad, false);
  // A connection that is already being opened is used as it is; the address given to Login does
  // not replace it.
  EXPECT_EQ(world.network.socket().host, "lobby");
  world.network.socket().fail("refused");
  EXPECT_THAT(log, ElementsAre("[LOGIN] Network connection error: refused"));
  // The retry has no such connection to wait for and goes to the login's own address.
  login.retry();
  EXPECT_EQ(world.network.socket().host, "other");
}

}  // namespace
}  // namespace karvo::op
