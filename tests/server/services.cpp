// What the editions of stores and telephones need of the lobby.
#include "net/packet/Social.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

struct Services : testing::Test {
  HostProcess host;
  Client client{host.port};
};

TEST_F(Services, TellChildrenToRest) {
  XMO_Anti_Addiction age;
  const auto enter = [&](Session& session, uint32_t status) {
    const uint32_t role = session.login()->role_id;
    age.player_status = status;
    session.send(age);
    return role;
  };
  const auto warning = [](Session& session) { return session.wait<XMO_Anti_Addiction>()->anti_status; };
  {
    Session child(client, host.port, "child"), grown(client, host.port, "grown");
    enter(child, 1);
    enter(grown, 2);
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
    role = enter(child, 0);
    EXPECT_EQ(warning(child), 2u) << "a restart is no rest";
  }
  ASSERT_TRUE(client.until([&] { return host.command(fmt::format("cut {}", role)) == "done for 0"; }));
  host.command("skip 18000");
  Session child(client, host.port, "child");
  enter(child, 1);
  host.command("skip 10800");
  EXPECT_EQ(warning(child), 1u) << "five hours are";
}

TEST_F(Services, KnowTheAccountOfAStore) {
  Session session(client, host.port, "one");
  ASSERT_TRUE(client.until([&] { return session.connection.isOnline(); }));
  XMO_Login login;
  login.account_type = 1;
  login.account_info = R"({"open_id": "player 9", "session_id": "secret"})";
  const auto welcome = session.ask<XMO_Login_Succeed>(login);
  EXPECT_EQ(welcome->account_id_360, "player 9");
  EXPECT_EQ(welcome->access_token_360, "secret");
  EXPECT_EQ(session.ask<XMO_Login_Succeed>(login)->role_id, welcome->role_id);
}

TEST_F(Services, HearOfEachSale) {
  Session session(client, host.port, "one");
  session.login();
  host.command("sale 3 1 50 1000");
  const auto begun = session.wait<XMO_Sales_Promotion>();
  EXPECT_EQ(begun->sales_sub_type, 1u);
  EXPECT_EQ(begun->discount, 50u);
  Session other(client, host.port, "two");
  other.login();
  other.send(XMO_Attribute());
  EXPECT_EQ(other.wait<XMO_Sales_Promotion>()->keyword, begun->keyword);
}

}  // namespace
}  // namespace karvo
