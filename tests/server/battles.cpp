/*
 * Plays battles over real sockets against a host process that each test starts anew. A player logs
 * in at the lobby and takes a seat, then shows role and session number on a second connection to
 * the battle port. The battle runs on that line, while its result comes back through the lobby.
 * Text commands to the host shorten the way, for instance by ending a battle at once. Since wait()
 * drops what came before the message it finds, the waits have to follow the order in which the
 * host sends.
 */
#include <cmath>
#include <ctime>
#include <set>

#include "base/ConstTypes.h"
#include "lobby/battles/Battles.h"
#include "net/NetPackager.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

// The order of the members matters: client and lobby read the port that the host chose while
// starting. In the end they go in reverse, so the lines are closed before the host is stopped.
struct Battles : testing::Test {
  HostProcess host;
  Client client{host.port};
  Session lobby{client, host.port, "one"};

  // A place on the first map.
  static std::shared_ptr<XMO_Battlefield_BattleServerInfo> takeSeat(Session& player) {
    // The player must be logged in. The reply holds the battle port, the session number to show
    // there and the player's own number for this battle, which the result repeats.
    XMO_Join_Battlefield join;
    join.map_id = 1;
    return player.ask<XMO_Battlefield_BattleServerInfo>(join);
  }
  void logIn(Session& battle, uint32_t role, uint32_t session) {
    // The flag is set before the login is sent. No reply is awaited here, because it differs: a
    // welcome begins with the tanks, a refusal with a disconnect.
    battle.connection.packageFlags(MESSAGE_FLAG_BINARY);
    EXPECT_TRUE(client.until([&] { return battle.connection.isOnline(); }));
    XMO_BC_Login_BattleServer login;
    login.role_id = role;
    login.session_id = session;
    battle.send(login);
  }
  // Both return the player's own tank; only who starts is on the field.
  std::shared_ptr<XMO_BC_StaticPlayerInfo> enter(Session& battle, uint32_t role, uint32_t session) {
    // Stops at the own tank. What was told after it remains in received, so callers that want to
    // see the other tanks use this and not start(), which drops them while it waits for the end of
    // the list.
    logIn(battle, role, session);
    while (true) {
      auto player = battle.wait<XMO_BC_StaticPlayerInfo>();
      if (player->isOwer) return player;
    }
  }
  std::shared_ptr<XMO_BC_StaticPlayerInfo> start(Session& battle, uint32_t role, uint32_t session) {
    auto own = enter(battle, role, session);
    battle.wait<XMO_BC_StaticGameInfoOver>();
    battle.send(XMO_BC_PlayerStartGame());
    return own;
  }
  // Pays as soon as the tank is destroyed, which soon happens to whoever stands still; until then nobody is asked to.
  // False when the line ends first.
  bool isRebornForPay(Session& battle, uint32_t own) {
    // Works on received directly, since wait() would need the full minute to give up on a line
    // that has ended. Only a paid rebirth of the tank with this id counts; it is the tank's number
    // in the battle, not the role. The expectation fails only when neither a rebirth nor the end
    // of the line comes in time.
    bool isReborn = false;
    EXPECT_TRUE(client.until([&] {
      for (; !battle.received.empty(); battle.received.pop_front()) {
        const auto& message = *battle.received.front();
        if (as<XMO_BC_PlayerUserCmds>(&message)) battle.send(XMO_BC_RebornPay());
        const auto* birth = as<XMO_BC_PlayerReborn>(&message);
        isReborn = isReborn || (birth && birth->id == own && birth->isPaid);
      }
      return isReborn || !battle.connection.isOnline();
    }));
    return isReborn;
  }
  void isRefused(uint32_t role, uint32_t session) {
    // The device may stay empty, because only the login at the lobby sends it. Without a
    // disconnect, wait() throws and the test fails.
    Session stranger(client, host.battlePort, "");
    logIn(stranger, role, session);
    stranger.wait<XMO_BC_Disconnected>();
  }
};

TEST_F(Battles, TakeThosePlayersWhoJoined) {
  const uint32_t role = lobby.login()->role_id;
  // Read before the seat is taken, as joining costs one energy.
  const uint32_t energy = lobby.ask<XMO_Attribute_Info_200>(XMO_Attribute())->energy;
  const auto seat = takeSeat(lobby);
  EXPECT_EQ(seat->bs_port, static_cast<uint32_t>(host.battlePort));
  EXPECT_NE(seat->role_battle_id, 0u);
  EXPECT_EQ(lobby.ask<XMO_Energy_Price>(XMO_Energy_GetPrice())->energy_current, energy - 1);

  // A wrong session number is turned away and must not spoil the seat: the right number still
  // works afterwards.
  isRefused(role, seat->session_id + 1);
  Session battle(client, host.battlePort, "");
  const auto own = start(battle, role, seat->session_id);
  EXPECT_EQ(own->role_id, role);
  EXPECT_EQ(own->tankModelID, 1u);
  EXPECT_GT(own->defaultHP, 0u);
  battle.wait<XMO_BC_DynamicGameInfo>();
  EXPECT_GT(battle.wait<XMO_BC_PlayerUserCmds>()->vector.size(), 1u) << "robots drive around";
}

TEST_F(Battles, SeeGoldenTanksShine) {
  const uint32_t role = lobby.login()->role_id;
  host.command("bonus all 5 1 106");
  XMO_Tank_SetDefault use;
  use.model_id = 106;
  lobby.ask<XMO_Tank_SetDefault_Succeed>(use);
  Session battle(client, host.battlePort, "");
  // The seat is taken only after 106 has become the default tank, so that the battle brings that
  // one.
  const auto own = enter(battle, role, takeSeat(lobby)->session_id);
  EXPECT_EQ(own->tankModelID, 106u);
  EXPECT_GT(own->tankGoldDurability, 0);
}

TEST_F(Battles, ArePlayedToTheirEndAndPaid) {
  const uint32_t role = lobby.login()->role_id;
  const uint32_t fund = lobby.ask<XMO_Attribute_Info_200>(XMO_Attribute())->fund;
  const auto seat = takeSeat(lobby);

  // Another player meets the first one in the same battle.
  Session other(client, host.port, "two");
  const uint32_t rival = other.login()->role_id;
  // Each player has a number of their own for the battle, even though both are in the same one.
  EXPECT_NE(takeSeat(other)->role_battle_id, seat->role_battle_id);

  Session battle(client, host.battlePort, "");
  // Not start(), which would drop the list of tanks in which the rival is looked for.
  enter(battle, role, seat->session_id);
  bool isRivalThere = false;
  for (const auto& message : battle.received) {
    const auto* player = as<XMO_BC_StaticPlayerInfo>(message.get());
    isRivalThere = isRivalThere || (player && player->role_id == rival);
  }
  EXPECT_TRUE(isRivalThere);
  battle.send(XMO_BC_PlayerStartGame());
  battle.wait<XMO_BC_DynamicGameInfo>();
  ASSERT_EQ(host.command("finish"), "done");
  battle.wait<XMO_BC_GameOver>();
  const auto result = lobby.wait<XMO_GameResult_200>();
  EXPECT_EQ(result->role_battle_id, seat->role_battle_id);
  // The fund was read before the battle, so the new one has to be exactly the old one plus the
  // whole pay.
  EXPECT_EQ(result->current_fund, fund + result->total_fund);
  EXPECT_GT(result->fund, 0u);
  EXPECT_FALSE(result->is_offline);
  EXPECT_TRUE(other.wait<XMO_GameResult_200>()->is_offline) << "it never came";
}

TEST_F(Battles, EventsTakeTheirPlayersToMapsThatAreStillClosed) {
  // The map is closed to level 3, and the first attempt proves it. Otherwise the later success
  // would say nothing about the event.
  constexpr uint32_t ironworks = 3, hour = 3600;
  lobby.login();
  host.command("level all 3");
  XMO_Join_Battlefield join;
  join.map_id = ironworks;
  EXPECT_EQ(lobby.ask<XMO_Battlefield_Operate_Failed>(join)->failed_description, "SERVER_ERROR_LEVEL_TOO_LOW");
  // A minute after the next full hour; one of two events begins there, in turn.
  const auto now = static_cast<uint32_t>(std::time(nullptr));
  // Skips to one minute after the next full hour. If now is 7800, 600 seconds of the hour are
  // gone, so 3600 - 600 + 60 = 3060 are skipped, which leads to 10860, three hours and a minute.
  host.command(fmt::format("skip {}", hour - now % hour + 60));
  // The number of the coming hour decides which event runs: even for the fight, odd for the other.
  // With 7800 it is 7800 / 3600 + 1 = 3, so activity 3 is asked for.
  const bool isFight = (now / hour + 1) % 2 == 0;
  join.activity_id = isFight ? 1 : 3;
  join.battle_type = isFight ? BATTLE_TYPE::FREE_MULTI_PLAY_TYPE : BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  EXPECT_NE(lobby.ask<XMO_Battlefield_BattleServerInfo>(join)->session_id, 0u);
}

TEST_F(Battles, WhoQuitsHearsTheResultAtOnceAndOnce) {
  const uint32_t role = lobby.login()->role_id;
  const auto seat = takeSeat(lobby);
  // The second player keeps a seat in the battle, so that it can still be finished after the first
  // has quit.
  Session other(client, host.port, "two");
  other.login();
  takeSeat(other);

  Session battle(client, host.battlePort, "");
  start(battle, role, seat->session_id);
  battle.wait<XMO_BC_PlayerUserCmds>();
  battle.send(XMO_BC_Quit());
  const auto result = lobby.wait<XMO_GameResult_200>();
  EXPECT_EQ(result->total_fund, 0u);
  EXPECT_EQ(result->role_battle_id, seat->role_battle_id);
  EXPECT_TRUE(result->is_offline);
  ASSERT_EQ(host.command("finish"), "done");
  other.wait<XMO_GameResult_200>();
  // This question serves as a mark. A second result sent by the end of the battle would come
  // before its answer, so once the answer is here, received can be searched for one. Counting
  // leaves the messages in place, where wait() would drop the very result that is looked for.
  lobby.send(XMO_Attribute());
  const auto count = [&](const std::string& name) {
    return std::ranges::count_if(lobby.received, [&](const auto& message) { return message->kind().name == name; });
  };
  ASSERT_TRUE(client.until([&] { return count("XMO_Attribute_Info_200") > 0; }));
  EXPECT_EQ(count("XMO_GameResult_200"), 0);
}

TEST_F(Battles, WhoHearsOfAPaidRebirthHasPaid) {
  const uint32_t role = lobby.login()->role_id;
  uint32_t money = lobby.ask<XMO_Attribute_Info_200>(XMO_Attribute())->money;
  // The first round pays with a working disk, the second with a full one. The host may tell of a
  // rebirth only when the payment is kept.
  for (const bool isDiskFull : {false, true}) {
    SCOPED_TRACE(isDiskFull);
    host.command("fighters 16");
    // The same device as lobby, so the same account, and the role read above is still right.
    Session player(client, host.port, "one");
    player.login();
    Session battle(client, host.battlePort, "");
    const uint32_t own = start(battle, role, takeSeat(player)->session_id)->id;
    if (isDiskFull) {
      // Not even while the lobby does not know of the player.
      player.connection.closeConnection();
      // The disk is filled only when the host counts nobody online but still has the battle, so
      // the payment comes from a player whom the lobby no longer knows.
      ASSERT_TRUE(client.until([&] { return host.command("players") == "0 online, 1 battles"; }));
      host.fillDisk();
    }
    const bool isReborn = isRebornForPay(battle, own);
    EXPECT_EQ(isReborn, !isDiskFull);
    // A killed host cannot save anything on its way out. What the next one reads from the same
    // folder is what was kept when the rebirth was told.
    host.stop(SIGKILL);
    host.start();
    // The new host has chosen new ports, so a new Session is made with the port as it is now.
    Session again(client, host.port, "one");
    again.login();
    // A rebirth costs one, and the bool is subtracted as 1 or 0: the first round lowers the money
    // by one and the second leaves it.
    money -= isReborn;
    EXPECT_EQ(again.ask<XMO_Attribute_Info_200>(XMO_Attribute())->money, money);
  }
}

// Nor does the own tank, which a robot drives now, wait for whoever comes back.
TEST_F(Battles, HaveOneTankOfEachPlayer) {
  const uint32_t role = lobby.login()->role_id;
  // One visit could not show a tank left behind by the visit before, so the player comes three
  // times.
  for (int visit = 0; visit < 3; ++visit) {
    Session battle(client, host.battlePort, "");
    logIn(battle, role, takeSeat(lobby)->session_id);
    std::vector<std::string> names;
    // Gathers the names up to the message that ends the list. wait() for that message would have
    // dropped them.
    ASSERT_TRUE(client.until([&] {
      for (; !battle.received.empty(); battle.received.pop_front()) {
        if (as<XMO_BC_StaticGameInfoOver>(battle.received.front())) return true;
        if (const auto tank = as<XMO_BC_StaticPlayerInfo>(battle.received.front())) names.push_back(tank->nickname);
      }
      return false;
    }));
    // Eight tanks and eight different names: a tank left over from an earlier visit would bring
    // the player's name a second time.
    EXPECT_EQ(names.size(), 8u);
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), names.size()) << testing::PrintToString(names);
    battle.send(XMO_BC_PlayerStartGame());
    battle.wait<XMO_BC_PlayerUserCmds>();
    battle.send(XMO_BC_Quit());
    // Waits until the visit is settled; a new join during an old seat would end that seat by
    // itself, as the next test shows.
    lobby.wait<XMO_GameResult_200>();
  }
}

TEST_F(Battles, APlayerHasOneSeat) {
  const uint32_t role = lobby.login()->role_id;
  const auto first = takeSeat(lobby);
  XMO_Join_Battlefield join;
  join.map_id = 1;
  // Sent without takeSeat(), because the result of the first seat comes before the new one and
  // would be dropped on the way to it.
  lobby.send(join);
  const auto result = lobby.wait<XMO_GameResult_200>();
  EXPECT_EQ(result->role_battle_id, first->role_battle_id);
  EXPECT_TRUE(result->is_offline);
  const auto second = lobby.wait<XMO_Battlefield_BattleServerInfo>();

  // The number of the first seat is worthless now, and only the second lets the player in.
  isRefused(role, first->session_id);
  Session battle(client, host.battlePort, "");
  EXPECT_EQ(enter(battle, role, second->session_id)->role_id, role);
}

// Two accounts on one connection: a robot takes over the tank that it leaves.
TEST_F(Battles, AConnectionDrivesOneTank) {
  Session other(client, host.port, "two");
  // Made once, before the loop: both accounts log in on this same battle connection, one after the
  // other.
  Session battle(client, host.battlePort, "");
  uint32_t left = 0;
  for (auto* player : {&lobby, &other}) {
    const uint32_t role = player->login()->role_id;
    const auto own = start(battle, role, takeSeat(*player)->session_id);
    // Keeps the tank of the first account, the one that is left when the second logs in.
    if (player == &lobby) left = own->id;
  }
  auto tank = battle.wait<XMO_BC_DynamicPlayerInfo>();
  // Passes over the reports of other tanks, and those of this tank from the time when its player
  // still drove it.
  while (tank->id != left || tank->status == PLAYER_STATUS_TYPE::NORMAL_PLAYER) {
    tank = battle.wait<XMO_BC_DynamicPlayerInfo>();
  }
  EXPECT_EQ(tank->status, static_cast<uint32_t>(PLAYER_STATUS_TYPE::ROBOT_MANAGED_PLAYER));
}

TEST_F(Battles, MeetEnemiesOfManyClans) {
  const uint32_t role = lobby.login()->role_id;
  Session battle(client, host.battlePort, "");
  enter(battle, role, takeSeat(lobby)->session_id);
  std::map<std::string, int> clans;
  // With the own tank already read, seven of the eight are left. Those with army number 0 have no
  // clan and are not counted.
  for (int i = 0; i < 7; ++i) {
    const auto enemy = battle.wait<XMO_BC_StaticPlayerInfo>();
    if (enemy->army_id != 0) ++clans[enemy->army_name];
  }
  // More than three clans among at most seven enemies, and none of them twice.
  EXPECT_GT(clans.size(), 3u);
  for (const auto& [name, count] : clans) EXPECT_EQ(count, 1) << name;
}

TEST_F(Battles, DoWhatTestersSay) {
  const uint32_t role = lobby.login()->role_id;
  // Twelve fighters mean eleven tanks besides the own one, which is the number read further down.
  host.command("fighters 12");
  host.command("rank all 4");
  EXPECT_EQ(host.command("tech all 1 5"), "done for 1");
  EXPECT_EQ(host.command("tech all 2 3"), "done for 1");  // takes the only place of its kind
  // Level 20 is accepted and 21 is not, so the refused command reports no player and level 20
  // stays.
  EXPECT_EQ(host.command("tech all 6 20"), "done for 1");
  EXPECT_EQ(host.command("tech all 6 21"), "done for 0");
  ASSERT_EQ(host.command("delay 150"), "done");
  const uint32_t session = takeSeat(lobby)->session_id;
  Session battle(client, host.battlePort, "");
  const auto own = enter(battle, role, session);
  // Technology 1 had to leave when 2 took its place, so 2 and 6 remain.
  ASSERT_EQ(own->techs.size(), 2u);
  EXPECT_EQ(own->techs[0].tech_type, 2u);
  EXPECT_EQ(own->techs[1].tech_type, 6u);
  int armed = 0;
  for (int i = 0; i < 11; ++i) armed += !battle.wait<XMO_BC_StaticPlayerInfo>()->techs.empty();
  EXPECT_GT(armed, 0) << "robots have some too";
  const auto skills = battle.wait<XMO_BC_PlayerSkillInfo>()->skills;
  // Only 2 is listed as a skill, with level 3 and one use; 6 is carried but does not appear here.
  ASSERT_EQ(skills.size(), 1u);
  EXPECT_EQ(std::tuple(skills[0].skill_type, skills[0].skill_level, skills[0].skill_number), std::tuple(2u, 3u, 1u));
  battle.send(XMO_BC_PlayerStartGame());
  const auto start = battle.wait<XMO_BC_DynamicGameInfo>();
  EXPECT_GE(start->localFrame, start->remoteFrame + 4) << "the line takes 300 ms there and back";
  host.command("minds 1");
  battle.wait<XMO_BC_AIState>();

  // Cuts only the battle line. The lobby of the same player has to stay connected.
  ASSERT_EQ(host.command("cut all battle"), "done for 1");
  EXPECT_TRUE(client.until([&] { return !battle.connection.isOnline(); }));
  EXPECT_TRUE(lobby.connection.isOnline());
}

// Begun anew by whoever loses the line, free, and paid once.
TEST_F(Battles, TheFirstOneTeaches) {
  const uint32_t role = lobby.login()->role_id;
  // The status is set before the first seat is taken, since it decides that this player gets the
  // first battle.
  XMO_Update_New_Status status;
  status.new_status = "NEW_GAMESTEP_WELCOME";
  lobby.ask<XMO_Update_New_Status>(status);
  // Without any energy every join below still has to succeed, which shows that this battle is
  // free.
  host.command("energy all 0");
  uint32_t fund = lobby.ask<XMO_Attribute_Info_200>(XMO_Attribute())->fund;
  // Four battles: in each round one is cut off and the next is played to its end. Each cut has to
  // be followed by a fresh start, and only the first battle that is completed may pay.
  for (const bool isAgain : {false, true}) {
    for (const bool isCut : {true, false}) {
      const auto seat = takeSeat(lobby);
      Session battle(client, host.battlePort, "");
      start(battle, role, seat->session_id);
      battle.wait<XMO_BC_PlayerUserCmds>();
      if (isCut) {
        ASSERT_EQ(host.command("cut all battle"), "done for 1");
        EXPECT_TRUE(client.until([&] { return !battle.connection.isOnline(); }));
        continue;
      }
      for (uint32_t mission = 1; mission <= 3; ++mission) {
        EXPECT_EQ(host.command("mission all"), "done for 1");
        // The first mission is complete at 4, the two others at 3.
        const uint32_t last = mission == 1 ? 4 : 3;
        // Reads on until this very mission reports its last value; reports of other missions or
        // smaller values are passed over.
        for (uint32_t told = 0, value = 0; told != mission || value != last;) {
          const auto progress = battle.wait<XMO_BC_Freshman_Mission_Progress>();
          told = progress->mission_id, value = progress->cur_val;
        }
      }
      // After the third mission none is left to fulfil, so the command finds no player.
      EXPECT_EQ(host.command("mission all"), "done for 0");
      const auto result = lobby.wait<XMO_GameResult_200>();
      EXPECT_EQ(result->role_battle_id, seat->role_battle_id);
      EXPECT_FALSE(result->is_offline);
      // The fund grows in the first round only. It is taken over afterwards, so the second round
      // is compared with the amount that already holds the pay.
      EXPECT_EQ(result->current_fund > fund, !isAgain);
      fund = result->current_fund;
    }
  }
}

// Runs the whole way from the lobby to the pay for one battle type at a time, with the type as the
// parameter and a host of its own for each.
struct BattleModes : Battles, testing::WithParamInterface<uint32_t> {
  static constexpr uint32_t map = 1;
  const uint32_t type = GetParam();
  const bool isTeam = BATTLE_TYPE::isTeamBattleType(type);

  // The way of the battle list; a death match is only promised, and its server told when the loader asks.
  XMO_BC_Login_BattleServer join(Session& player) {
    // The login message serves as a pair of role and session number here; logIn() sends its own.
    XMO_BC_Login_BattleServer login;
    login.role_id = player.login()->role_id;
    if (type == BATTLE_TYPE::DEATH_MATCH_TYPE) {
      XMO_Join_Battlefield_Death_Match ask;
      // The list of maps is optional: emplace() creates it, and emplace_back() adds the one entry
      // that is filled.
      ask.avai_map_list.emplace().emplace_back().map_id = map;
      EXPECT_EQ(player.ask<XMO_Join_Battlefield_Death_Match_Result>(ask)->err_code, 0);
      const auto seat = player.ask<XMO_Team_Base_Battle_Server_Info>(XMO_Team_Base_Request_Battle_Server_Info());
      login.session_id = seat->session_id;
    } else {
      XMO_Join_Battlefield ask;
      ask.battle_type = type;
      ask.map_id = map;
      login.session_id = player.ask<XMO_Battlefield_BattleServerInfo>(ask)->session_id;
    }
    return login;
  }
};

TEST_P(BattleModes, APlayerJoinsDrivesAndIsPaid) {
  const auto login = join(lobby);
  // The second player joins but never opens a battle line; its tank is in the list all the same
  // and shows which side it was given.
  Session other(client, host.port, "two");
  join(other);

  Session battle(client, host.battlePort, "");
  logIn(battle, login.role_id, login.session_id);
  const auto game = battle.wait<XMO_BC_StaticGameInfo_1_8_0>();
  EXPECT_EQ(game->battle_type, type);
  EXPECT_EQ(game->deathmatchtarget > 0, type == BATTLE_TYPE::DEATH_MATCH_TYPE);
  const auto own = battle.wait<XMO_BC_StaticPlayerInfo>();
  EXPECT_TRUE(own->isOwer) << "sides are told by the first";
  // The own tank is counted here, because wait() has already taken it out of received.
  std::map<uint32_t, int> sides{{own->team, 1}};
  uint32_t rivalTeam = 0, heaviestTank = 0;
  ASSERT_TRUE(client.until([&] {
    while (!battle.received.empty()) {
      const auto message = battle.received.front();
      // The message may be dropped at once, as the shared pointer above keeps it alive while it is
      // read.
      battle.received.pop_front();
      if (as<XMO_BC_StaticGameInfoOver>(message.get())) return true;
      const auto* player = as<XMO_BC_StaticPlayerInfo>(message.get());
      if (player) ++sides[player->team], heaviestTank = std::max(heaviestTank, player->tankModelID);
      // Robots have no role, so another tank with one belongs to the second player.
      if (player && player->role_id) rivalTeam = player->team;
    }
    return false;
  }));
  EXPECT_LE(heaviestTank, 3u) << "beginners meet their like";
  if (isTeam) {
    // The sides are numbered 1 and 2. Two players on different sides therefore add up to 3,
    // whichever of them has which.
    EXPECT_EQ(sides[1], sides[2]);
    EXPECT_EQ(own->team + rivalTeam, 3u) << "two who join apart fight each other";
  } else {
    // Without teams everybody is on side 0, nine tanks with the own one.
    EXPECT_EQ(sides[0], 9);
  }

  battle.send(XMO_BC_PlayerStartGame());
  const auto start = battle.wait<XMO_BC_DynamicGameInfo>();
  const bool isHunt = type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  EXPECT_EQ(start->FAKTotalCnt > 0, isHunt);
  // Full throttle, told far enough ahead for any machine.
  const auto speed = [&] {
    // Each call waits for one relay, sends orders for the 80 frames from the relay's on, and
    // returns the speed that this relay tells of the own tank. The effect of the orders shows only
    // in later calls, so the loop below repeats it until the speed reaches 3.
    const auto relay = battle.wait<XMO_BC_PlayerUserCmds>();
    UserCmds batch;
    for (int i = 0; i < 80; ++i) {
      UserCmd command(static_cast<int32_t>(relay->frame) + i);
      command.joystickY = 30;
      command.createMoveState();
      batch.addUserCmd(command);
    }
    const auto message = NetPackager::packPlayerUserCmds(own->id, batch);
    // The moves worked out on this side are taken out again, so the speed read from the relay does
    // not stem from them.
    message->vector[0].moveVec.clear();
    battle.send(*message);
    for (const auto& entry : relay->vector) {
      if (entry.id == own->id && !entry.moveVec.empty())
        return std::hypot(entry.moveVec[0].lineVel_x, entry.moveVec[0].lineVel_y);
    }
    // The relay may lack the own tank or its movement; 0 makes the loop try again.
    return 0.0;
  };
  while (speed() < 3) continue;
  ASSERT_EQ(host.command("finish"), "done");
  battle.wait<XMO_BC_GameOver>();
  const auto result = lobby.wait<XMO_GameResult_200>();
  EXPECT_EQ(result->battle_type, type);
  // Without a league group there is no league pay. Types 2 and 3 have to end that way, and the
  // others must bring some.
  const uint32_t leaguePay = result->season_groups.empty() ? 0 : result->season_groups[0].reward_number;
  EXPECT_EQ(result->total_fund, result->fund + leaguePay);
  EXPECT_EQ(leaguePay == 0, type == 2 || type == 3) << "there the player keeps what was found";
  EXPECT_FALSE(result->is_offline);
}

// The name in front may stay empty. The numbers are values of BATTLE_TYPE, and each one runs the
// test once.
INSTANTIATE_TEST_SUITE_P(, BattleModes, testing::Values(0u, 1u, 2u, 3u, 9u));

}  // namespace
}  // namespace karvo
