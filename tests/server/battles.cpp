#include "net/packet/Battle.h"
#include "net/packet/Lists.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

struct Battles : testing::Test {
  HostProcess host;
  Client client{host.port};
  Session lobby{client, host.port, "one"};

  std::shared_ptr<XMO_BC_StaticPlayerInfo> enter(Session& battle, const XMO_BC_Login_BattleServer& login) {
    battle.connection.packageFlags(MESSAGE_FLAG_BINARY);
    EXPECT_TRUE(client.until([&] { return battle.connection.isOnline(); }));
    battle.send(login);
    while (true) {
      auto player = battle.wait<XMO_BC_StaticPlayerInfo>();
      if (player->isOwer) return player;
    }
  }
};

TEST_F(Battles, TakeThosePlayersWhoJoined) {
  const uint32_t role = lobby.login()->role_id;
  const uint32_t energy = lobby.ask<XMO_Attribute_Info_200>(XMO_Attribute())->energy;
  XMO_Join_Battlefield join;
  join.map_id = 1;
  const auto seat = lobby.ask<XMO_Battlefield_BattleServerInfo>(join);
  EXPECT_EQ(seat->bs_port, static_cast<uint32_t>(host.battlePort));
  EXPECT_NE(seat->role_battle_id, 0u);
  EXPECT_EQ(lobby.ask<XMO_Energy_Price>(XMO_Energy_GetPrice())->energy_current, energy - 1);

  XMO_BC_Login_BattleServer login;
  login.role_id = role;
  login.session_id = seat->session_id + 1;
  Session stranger(client, host.battlePort, "");
  ASSERT_TRUE(client.until([&] { return stranger.connection.isOnline(); }));
  stranger.send(login);
  stranger.wait<XMO_BC_Disconnected>();

  login.session_id = seat->session_id;
  Session battle(client, host.battlePort, "");
  const auto own = enter(battle, login);
  EXPECT_EQ(own->role_id, role);
  EXPECT_EQ(own->tankModelID, 1u);
  EXPECT_GT(own->defaultHP, 0u);
  battle.wait<XMO_BC_StaticGameInfoOver>();
  battle.send(XMO_BC_PlayerStartGame());
  battle.wait<XMO_BC_DynamicGameInfo>();
  EXPECT_GT(battle.wait<XMO_BC_PlayerUserCmds>()->vector.size(), 1u) << "robots drive around";
}

TEST_F(Battles, ArePlayedToTheirEndAndPaid) {
  ASSERT_EQ(host.command("battles 4"), "done");
  const uint32_t role = lobby.login()->role_id;
  const uint32_t fund = lobby.ask<XMO_Attribute_Info_200>(XMO_Attribute())->fund;
  XMO_Join_Battlefield join;
  join.map_id = 1;
  const auto seat = lobby.ask<XMO_Battlefield_BattleServerInfo>(join);
  XMO_BC_Login_BattleServer login;
  login.role_id = role;
  login.session_id = seat->session_id;

  // Another player meets the first one in the same battle.
  Session other(client, host.port, "two");
  const uint32_t rival = other.login()->role_id;
  const auto otherSeat = other.ask<XMO_Battlefield_BattleServerInfo>(join);
  EXPECT_NE(otherSeat->role_battle_id, seat->role_battle_id);

  Session battle(client, host.battlePort, "");
  enter(battle, login);
  bool isRivalThere = false;
  for (const auto& message : battle.received) {
    const auto* player = as<XMO_BC_StaticPlayerInfo>(message.get());
    isRivalThere = isRivalThere || (player && player->role_id == rival);
  }
  EXPECT_TRUE(isRivalThere);
  battle.send(XMO_BC_PlayerStartGame());
  battle.wait<XMO_BC_GameOver>();
  const auto result = lobby.wait<XMO_GameResult_200>();
  EXPECT_EQ(result->role_battle_id, seat->role_battle_id);
  EXPECT_EQ(result->current_fund, fund + result->fund);
  EXPECT_GT(result->fund, 0u);
  EXPECT_FALSE(result->is_offline);
  EXPECT_TRUE(other.wait<XMO_GameResult_200>()->is_offline) << "it never came";
}

}  // namespace
}  // namespace karvo
