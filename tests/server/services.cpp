// What the editions of stores and telephones need of the lobby.
#include "net/packet/Clan.h"
#include "net/packet/Social.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

// The client connects to the port of the running host, so host has to be declared first.
struct Services : testing::Test {
  HostProcess host;
  Client client{host.port};
};

TEST_F(Services, TellChildrenToRest) {
  XMO_Anti_Addiction age;
  // Logs in and then reports the player's status, which nothing answers directly. The role is
  // returned for the commands that name a player.
  const auto enter = [&](Session& session, uint32_t status) {
    const uint32_t role = session.login()->role_id;
    age.player_status = status;
    session.send(age);
    return role;
  };
  // Takes the next notice that the host sends by itself, and with it the stage of the warning.
  const auto warning = [](Session& session) { return session.wait<XMO_Anti_Addiction>()->anti_status; };
  {
    Session child(client, host.port, "child"), grown(client, host.port, "grown");
    enter(child, 1);
    enter(grown, 2);
    // Three hours of play bring the first stage, and two more, five in all, the second. The grown
    // player goes through the same hours and must hear nothing.
    host.command("skip 10800");
    EXPECT_EQ(warning(child), 1u);
    host.command("skip 7200");
    EXPECT_EQ(warning(child), 2u);
    EXPECT_TRUE(std::ranges::none_of(grown.received,
                                     [](const auto& message) { return as<XMO_Anti_Addiction>(message) != nullptr; }));
  }
  host.stop();
  host.start();
  uint32_t role = 0;
  {
    Session child(client, host.port, "child");
    // No time is skipped here: the hours before the restart are remembered, so the second stage
    // comes at once, even with a status of 0.
    role = enter(child, 0);
    EXPECT_EQ(warning(child), 2u) << "a restart is no rest";
  }
  // The rest begins when the host knows that the player has gone, so the test waits until there is
  // no connection left to cut.
  ASSERT_TRUE(client.until([&] { return host.command(fmt::format("cut {}", role)) == "done for 0"; }));
  host.command("skip 18000");
  Session child(client, host.port, "child");
  enter(child, 1);
  host.command("skip 10800");
  // After five hours away the count begins anew. Three hours lead to the first stage, where the
  // old count would have given the second.
  EXPECT_EQ(warning(child), 1u) << "five hours are";
}

TEST_F(Services, KnowTheAccountOfAStore) {
  Session session(client, host.port, "one");
  // The login is filled in by hand, as it carries a store's account, so the test has to wait for
  // the connection itself.
  ASSERT_TRUE(client.until([&] { return session.connection.isOnline(); }));
  XMO_Login login;
  login.account_type = 1;
  // The store's data comes as JSON within a text field. Its two values must come back in the
  // welcome, and the same account must lead to the same role the second time.
  login.account_info = R"({"open_id": "player 9", "session_id": "secret"})";
  const auto welcome = session.ask<XMO_Login_Succeed>(login);
  EXPECT_EQ(welcome->account_id_360, "player 9");
  EXPECT_EQ(welcome->access_token_360, "secret");
  EXPECT_EQ(session.ask<XMO_Login_Succeed>(login)->role_id, welcome->role_id);
}

TEST_F(Services, AStoreWelcomesItsPlayersOnce) {
  Session session(client, host.port, "one");
  session.login();
  const auto before = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
  XMO_Pelloc_Get_Reward ask;
  // The first request names no platform and must be passed over. Of the two that follow for
  // platform 9, one is paid.
  session.send(ask);  // no store's edition
  ask.platform = 9;
  session.send(ask);
  session.send(ask);
  session.send(XMO_Attribute());
  // The notice holds the new balances and then what was added: with 50 money and 1000 fund before,
  // it reads "24,70,3000,0,0,20,2000".
  EXPECT_EQ(session.wait<XMO_Server_Notice>()->description,
            fmt::format("24,{},{},0,0,20,2000", before->money + 20, before->fund + 2000));
  // This answer comes after all three requests, so its balance would show a second payment.
  const auto after = session.wait<XMO_Attribute_Info_200>();
  EXPECT_EQ(after->money, before->money + 20);
  EXPECT_GT(after->vip_left_sec, 23 * 3600u);
}

TEST_F(Services, WarnTelephonesThatCanBeLost) {
  // Three devices: one without the telephone's application, one with it but without an account,
  // and one with both. Only the second can lose its player with the device.
  for (const auto& [device, application, account] :
       {std::tuple("desktop", "UNKNOWN", ""), std::tuple("phone", "com.karvo.tanks", ""),
        std::tuple("safe", "com.karvo.tanks", "player 9")}) {
    size_t warnings = 0;
    // Six visits in a row, to see that the warning comes once and not at each login.
    for (int i = 0; i < 6; ++i) {
      Session session(client, host.port, device);
      ASSERT_TRUE(client.until([&] { return session.connection.isOnline(); }));
      XMO_Login login;
      login.mac_address = device;
      login.app_id = application;
      login.account_name = account;
      session.ask<XMO_Login_Succeed>(login);
      session.send(XMO_Get_Vip_Info());  // whose answer comes last
      bool isOver = false;
      ASSERT_TRUE(client.until([&] {
        for (; !session.received.empty(); session.received.pop_front()) {
          // Counted while waiting, because the warning has to arrive before the answer that ends
          // the visit.
          warnings += as<XMO_Notify_Gc_Bind>(session.received.front()) != nullptr;
          isOver |= as<XMO_Vip_Info>(session.received.front()) != nullptr;
        }
        return isOver;
      }));
    }
    // The view makes this a comparison of texts; two plain pointers would be compared by address.
    EXPECT_EQ(warnings, std::string_view(device) == "phone" ? 1u : 0u) << device;
  }
}

// Hints that lead to pages which are easily overlooked.
TEST_F(Services, PointToNewsAndToTheRecord) {
  // Logs in as the same player with the given version, collects the hints of the greeting, and
  // then fights ten battles. They come after the collecting, so they can show only in the next
  // call.
  const auto hintsFor = [&](const char* version) {
    Session session(client, host.port, "veteran");
    EXPECT_TRUE(client.until([&] { return session.connection.isOnline(); }));
    XMO_Login login;
    login.mac_address = "veteran";
    login.client_version = version;
    session.send(login);
    session.send(XMO_Attribute());
    std::string hints;
    EXPECT_TRUE(client.until([&] {
      for (; !session.received.empty(); session.received.pop_front()) {
        const auto* message = session.received.front().get();
        if (as<XMO_Guide_Update_Info>(message)) hints += "news ";
        if (as<XMO_Guide_Personal_Info>(message)) hints += "record ";
        if (as<XMO_Team_Base_Infos>(message)) return true;  // the last of the greeting
      }
      return false;
    }));
    for (int battle = 0; battle < 10; ++battle) host.command("result all 77 1 0");
    return hints;
  };
  // The first visit is that of a new player, and the second has ten battles but no new version.
  // The third comes with 1.3.0 after twenty battles and gets both hints, and the fourth shows that
  // they are not repeated.
  EXPECT_EQ(hintsFor("1.2.0"), "");
  EXPECT_EQ(hintsFor("1.2.0"), "");
  EXPECT_EQ(hintsFor("1.3.0"), "news record ");
  EXPECT_EQ(hintsFor("1.3.0"), "");
}

TEST_F(Services, HearOfEachSale) {
  Session session(client, host.port, "one");
  session.login();
  host.command("sale 3 1 50 1000");
  const auto begun = session.wait<XMO_Sales_Promotion>();
  EXPECT_EQ(begun->sales_sub_type, 1u);
  EXPECT_EQ(begun->discount, 50u);
  // Whoever comes after the sale has begun must hear of it too, and of the same one, as the
  // keyword shows.
  Session other(client, host.port, "two");
  other.login();
  other.send(XMO_Attribute());
  EXPECT_EQ(other.wait<XMO_Sales_Promotion>()->keyword, begun->keyword);
}

}  // namespace
}  // namespace karvo
