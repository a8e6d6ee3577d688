// Friends in a social network, as the lobby knows them.
#include "net/packet/Social.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

using testing::Each;
using testing::Field;

// The server's refusal of friend requests from a session that holds no account, whether it has
// logged out or another session has committed the same account since.
constexpr char conflict[] = "FACEBOOK_ERR_CONFLICT";

// host stands before client because client takes its port, so the process runs before anything
// connects and outlasts the client on the way out.
struct Friends : testing::Test {
  HostProcess host;
  Client client{host.port};

  // Mode 0 replaces the account's list and mode 1 adds to it. After facebook1 and facebook2, a
  // commit of facebook2 and facebook3 with mode 1 leaves three friends, as the repeated one counts
  // once.
  static XMO_Facebook_CommitFriends list(const std::string& account, std::vector<std::string> ids, uint32_t mode = 0) {
    XMO_Facebook_CommitFriends all;
    all.facebook_id = account;
    all.oper_mode = mode;
    for (auto& id : ids) all.list.push_back({std::move(id)});
    return all;
  }
  // Positions count from 1: a page from 2 begins with the row that the full page holds at index 1.
  static std::shared_ptr<XMO_Facebook_Friends_S2c> page(Session& session, uint32_t from = 1, uint32_t to = 50) {
    XMO_Facebook_Friends_C2s ask;
    ask.findex = from;
    ask.tindex = to;
    return session.ask<XMO_Facebook_Friends_S2c>(ask);
  }
  // A gift and a refusal come back in the same message, so a friend who has nothing to give shows
  // only as add_money 0.
  static std::shared_ptr<XMO_Facebook_Friends_Fund_Add_S2c> collect(Session& session, uint32_t role) {
    XMO_Facebook_Friends_Obtain_C2s ask;
    ask.role_id = role;
    return session.ask<XMO_Facebook_Friends_Fund_Add_S2c>(ask);
  }
};

TEST_F(Friends, ComeInPartsAndAreRankedWithThePlayer) {
  Session session(client, host.port, "one");
  const uint32_t own = session.login()->role_id;
  const auto known =
      session.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook50", {"facebook1", "facebook2", "stranger", "a/b"}));
  // Ids without a player behind them are left out of the reply without an error, so four ids give
  // two friends.
  ASSERT_EQ(known->list.size(), 2u);
  EXPECT_NE(known->list[0].role_id, known->list[1].role_id);
  EXPECT_EQ(session.wait<XMO_Facebook_Friends_Has_Fund_S2c>()->has_fund, 2u);
  session.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook50", {"facebook2", "facebook3"}, 1));

  const auto all = page(session);
  EXPECT_EQ(all->fri_num, 3u);
  // fri_num leaves the player out, while the list ranks the player among the friends: three and
  // one make four rows.
  ASSERT_EQ(all->list.size(), 4u);
  EXPECT_EQ(all->list[all->rank - 1].role_id, own);
  EXPECT_GE(all->list[0].exploit, all->list[1].exploit);
  EXPECT_EQ(page(session, 2, 3)->list[0].role_id, all->list[1].role_id);

  // A new list takes the place of the old one.
  session.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook50", {"facebook7"}));
  EXPECT_EQ(page(session)->fri_num, 1u);
  session.ask<XMO_Facebook_Bonus>(XMO_Facebook_Logout());
  EXPECT_EQ(session.ask<XMO_Facebook_Friends_Err_S2c>(XMO_Facebook_Friends_C2s())->error_str, conflict);
}

TEST_F(Friends, GiveUntilThePlayerHasHadTheMostOfADay) {
  Session session(client, host.port, "one");
  session.login();
  std::vector<std::string> ids;
  for (int i = 0; i < 12; ++i) ids.push_back(fmt::format("facebook{}", i));
  session.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook50", ids));
  const auto friends = session.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook50", ids))->list;
  const uint32_t before = session.ask<XMO_Attribute_Info_200>(XMO_Attribute())->fund;

  const auto first = collect(session, friends[0].role_id);
  EXPECT_EQ(first->cur_money, before + first->add_money);
  const auto wait = session.wait<XMO_Facebook_Friends_Change_S2c>();
  EXPECT_EQ(wait->role_id, friends[0].role_id);
  // A day has 86400 seconds; the 400 below that leave room for the time the test itself takes.
  EXPECT_GT(wait->cd, 86'000u);
  EXPECT_EQ(collect(session, friends[0].role_id)->add_money, 0u) << "not twice";
  for (int i = 1; i < 10; ++i) EXPECT_EQ(collect(session, friends[i].role_id)->add_money, first->add_money);
  // Index 10 is the eleventh friend. Ten have paid by now, so this one gives nothing although
  // never asked before, and obtain_fund stays at ten gifts.
  const auto last = collect(session, friends[10].role_id);
  EXPECT_EQ(last->add_money, 0u);
  EXPECT_EQ(last->obtain_fund, 10 * first->add_money);
  EXPECT_GT(last->cd, 86'000u);

  // Neither a new start nor another list brings it back; a day does.
  host.stop();
  host.start();
  Session again(client, host.port, "one");
  again.login();
  const auto reply = again.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook50", ids));
  EXPECT_GT(reply->cd, 86'000u);
  EXPECT_EQ(reply->obtain_fund, last->obtain_fund);
  EXPECT_EQ(again.wait<XMO_Facebook_Friends_Has_Fund_S2c>()->has_fund, 0u);
  // One of the first two rows may be the player's own, so the sum asks only that a countdown runs
  // in either of them.
  EXPECT_GT(page(again)->list[0].cd + page(again)->list[1].cd, 86'000u);
  host.command("skip 86400");
  EXPECT_EQ(collect(again, friends[0].role_id)->obtain_fund, first->add_money);
}

TEST_F(Friends, AnAccountBelongsToWhoConnectedLast) {
  Session one(client, host.port, "one"), two(client, host.port, "two");
  one.login();
  const uint32_t second = two.login()->role_id;
  one.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook5", {"facebook1"}));
  two.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook5", {"facebook2"}));
  one.wait<XMO_Facebook_Friends_Elsewhere_Login_S2c>();
  for (const XMO_Interface* ask :
       std::initializer_list<const XMO_Interface*>{new XMO_Facebook_Friends_C2s, new XMO_Facebook_Friends_Obtain_C2s}) {
    const std::unique_ptr<const XMO_Interface> owned(ask);
    // Without this the second round could be satisfied by the refusal that the first one received.
    one.received.clear();
    one.send(*ask);
    EXPECT_EQ(one.wait<XMO_Facebook_Friends_Err_S2c>()->error_str, conflict);
  }
  EXPECT_EQ(page(two)->fri_num, 1u);

  // Whoever has an invented account stands in the robot's place.
  const auto known = one.ask<XMO_Facebook_CommitFriends_S2c>(list("facebook9", {"facebook5"}));
  ASSERT_EQ(known->list.size(), 1u);
  // two was the last to commit facebook5, so the id leads to that role and not to one, who held
  // the account earlier.
  EXPECT_EQ(known->list[0].role_id, second);
}

}  // namespace
}  // namespace karvo
