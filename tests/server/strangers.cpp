// What somebody tries who is neither a friend nor in the clan: to act for others, to see what is not theirs, and to be
// in their way.
#include "net/packet/Clan.h"
#include "net/packet/Codec.h"
#include "net/packet/Lists.h"
#include "net/packet/Social.h"
#include "system/Json.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

using testing::HasSubstr;
using testing::Not;

// Bob's application carries these words. They must show up in Ada's own view and never in anything
// that Eve hears.
constexpr char secret[] = "We meet at the dry river";

// Ada leads a clan for which Bob has applied, and waits with a team. Eve has nothing to do with them.
struct Strangers : testing::Test {
  // The order counts: the host's rank command needs the role id that login gives, the clan must
  // exist before Bob can apply to it, and the ids kept in army, request and team are what Eve
  // later aims at.
  Strangers() {
    const std::pair<Session*, const char*> names[] = {{&ada, "Ada"}, {&bob, "Bob"}, {&eve, "Eve"}};
    for (const auto& [player, nickname] : names) {
      roles[player] = player->login()->role_id;
      host.command(fmt::format("rank {} 4", roles[player]));
      XMO_UserInfo_Change name;
      name.role_nickname = nickname;
      player->ask<XMO_UserInfo_Change>(name);
    }
    army = found(ada, "Testers", 2);
    XMO_Army_Join join;
    join.army_id = army;
    join.request_matter = secret;
    bob.ask<XMO_Army_Join_WaittingResponse>(join);
    // The id of the application comes from the message that reaches Ada, as her clan's head, and
    // not from the answer to Bob.
    request = ada.wait<XMO_Army_Message>()->msg_id;
    XMO_Team_Base_Create create;
    create.battle_type = 8;
    create.cur_map_id = 1;
    ada.ask<XMO_Team_Base_Create_Result>(create);
    team = ada.wait<XMO_Team_Base_Info>()->team_id;
    // With one friend stored, the friend count in belongings() has something to lose.
    XMO_Facebook_CommitFriends friends;
    friends.facebook_id = "ada-at-home";
    friends.list = {{"facebook1"}};
    ada.ask<XMO_Facebook_CommitFriends_S2c>(friends);
    XMO_Register account;
    account.account_name = "account of Ada";
    account.account_password = "correct horse";
    ada.ask<XMO_Register_Succeed>(account);
  }

  static uint32_t found(Session& player, const std::string& name, uint32_t mode) {
    XMO_Army_Create ask;
    ask.army_name = name;
    ask.army_icon = 3;
    ask.army_mode = mode;
    return player.ask<XMO_Army_Create_Succeed>(ask)->army_id;
  }
  // Goes through the record of the message's kind, so a message of any kind becomes one string
  // that can be searched or compared.
  static std::string textOf(const XMO_Interface& message) {
    return writeJson(recordToValue(message.kind(), recordOf(message)));
  }

  // All that is Ada's, as she sees it.
  std::string belongings() {
    // Asks the host anew on each call, so two equal strings mean that the host's own state is
    // unchanged, and not merely what Ada's session remembers.
    const auto own = ada.ask<XMO_Attribute_Info_200>(XMO_Attribute());
    const auto page = ada.ask<XMO_Facebook_Friends_S2c>(XMO_Facebook_Friends_C2s());
    return fmt::format("{} {} fund {} diamonds {} energy {} clan {} friends {}\n{}\n{}", own->nickname,
                       own->nationality, own->fund, own->money, own->energy, own->army_id, page->fri_num,
                       textOf(*ada.ask<XMO_Army_Info>(XMO_Army_ViewInfo())),
                       textOf(*ada.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList())));
  }

  std::vector<std::unique_ptr<XMO_Interface>> attempts();

  // Members are built in this order and destroyed in reverse: the client needs the host's port and
  // the sessions need both, so the host outlives whoever talks to it.
  HostProcess host;
  Client client{host.port};
  Session ada{client, host.port, "ada"}, bob{client, host.port, "bob"}, eve{client, host.port, "eve"};
  std::map<Session*, uint32_t> roles;
  uint32_t army = 0;
  int32_t request = 0, team = 0;
};

std::vector<std::unique_ptr<XMO_Interface>> Strangers::attempts() {
  const uint32_t adaID = roles[&ada];
  std::vector<std::unique_ptr<XMO_Interface>> all;
  // The message type is deduced from the first parameter of fill. Deduction doesn't look through a
  // lambda's conversion to a function pointer, hence the unary plus before each lambda below. As
  // such lambdas cannot capture, the fixture and Ada's role id are handed in.
  const auto add = [&]<class Message>(void (*fill)(Message&, const Strangers&, uint32_t)) {
    auto message = std::make_unique<Message>();
    fill(*message, *this, adaID);
    all.push_back(std::move(message));
  };
  using Me = const Strangers&;
  // The clan.
  add(+[](XMO_Army_Part& m, Me s, uint32_t) { m.army_id = s.army; });
  // This and the refusal name Bob's real application, so the host cannot turn them down merely for
  // an unknown id.
  add(+[](XMO_Army_Join_Accept& m, Me s, uint32_t) { m.army_id = s.army, m.msg_id = s.request; });
  add(+[](XMO_Army_Join_Refuse& m, Me s, uint32_t) { m.army_id = s.army, m.msg_id = s.request; });
  add(+[](XMO_Army_Kick& m, Me s, uint32_t role) { m.army_id = s.army, m.role_id = role; });
  add(+[](XMO_Army_SetAccess& m, Me s, uint32_t role) { m.army_id = s.army, m.role_id = role, m.access_value = 1; });
  add(+[](XMO_Army_SetMode& m, Me s, uint32_t) { m.army_id = s.army, m.army_mode = 3, m.army_icon = 4; });
  add(+[](XMO_Army_Message_GetList& m, Me s, uint32_t) { m.army_id = s.army; });
  add(+[](XMO_Army_Message& m, Me s, uint32_t role) {
    m.army_id = s.army, m.sender_id = role, m.sender_nickname = "Ada", m.msg_type = 1, m.msg_matter = "I resign";
  });
  add(+[](XMO_Legion_Arena_Result_Message_Request& m, Me s, uint32_t) { m.army_id = s.army; });
  // Its team.
  add(+[](XMO_Team_Base_Join& m, Me s, uint32_t) { m.team_id = s.team; });
  add(+[](XMO_Team_Base_Refuse_Join& m, Me s, uint32_t) { m.team_id = s.team; });
  // This message and the next three name no team, so nothing in them but their sender tells the
  // host whose team is meant.
  add(+[](XMO_Team_Base_Prepare&, Me, uint32_t) {});
  add(+[](XMO_Team_LegionVsLegion_Unprepare&, Me, uint32_t) {});
  add(+[](XMO_Team_Base_Leave&, Me, uint32_t) {});
  add(+[](XMO_Team_Base_Invite&, Me, uint32_t) {});
  add(+[](XMO_Team_Gage_Disband& m, Me s, uint32_t) { m.team_id = s.team; });
  // Friends and what they give.
  add(+[](XMO_Facebook_CommitFriends& m, Me, uint32_t role) {
    m.role_id = role, m.facebook_id = "ada-at-home", m.oper_mode = 1, m.list = {{"facebook2"}};
  });
  add(+[](XMO_Facebook_Friends_C2s& m, Me, uint32_t) { m.findex = 1, m.tindex = 50; });
  add(+[](XMO_Facebook_Friends_Obtain_C2s& m, Me, uint32_t role) { m.role_id = role; });
  add(+[](XMO_Facebook_Sign& m, Me, uint32_t role) { m.role_id = role; });
  add(+[](XMO_Facebook_Logout&, Me, uint32_t) {});
  // The player and the account.
  add(+[](XMO_Chat_Message& m, Me, uint32_t role) {
    m.sender_id = role, m.sender_nickname = "Ada", m.msg_matter = "I resign";
  });
  add(+[](XMO_State_Get_Data& m, Me, uint32_t role) { m.role_id = role; });
  add(+[](XMO_Offline_GetMessage& m, Me, uint32_t role) { m.role_id = role; });
  add(+[](XMO_Gc_Clean& m, Me, uint32_t) { m.gc_account = "account of Ada"; });
  add(+[](XMO_Switch_Role& m, Me, uint32_t) { m.account_name = "account of Ada"; });
  // The constructor has already registered this name for Ada.
  add(+[](XMO_Register& m, Me, uint32_t) { m.account_name = "account of Ada"; });
  return all;
}

TEST_F(Strangers, ChangeNothingAndLearnNothing) {
  std::string toldAda;
  // News pushed to Ada would not show in belongings(), so the hook collects it on the side.
  const auto hook = ada.connection.signalMessageArrival.add([&](Connection&, const MessagePtr& message) {
    const auto line = as<XMO_Chat_Message>(message);
    if (line && line->sender_id == roles[&ada]) toldAda += "words that are not hers";
    if (as<XMO_Team_Base_Info>(message) || as<XMO_Team_Base_Remove>(message)) toldAda += "news of her team";
  });
  // First without a clan, then at the head of another.
  for (const bool leads : {false, true}) {
    // As a founder Eve would pass a check that asks only for rank. The second round therefore
    // needs the host to ask which clan she leads.
    if (leads) found(eve, "Thieves", 1);
    const auto before = belongings();
    // If Ada couldn't read the secret herself, its absence from Eve's messages would prove
    // nothing.
    ASSERT_THAT(before, HasSubstr(secret));
    for (const auto& attempt : attempts()) {
      SCOPED_TRACE(fmt::format("{} {}", attempt->kind().name, leads ? "by another clan's founder" : ""));
      eve.received.clear();
      eve.send(*attempt);
      // An attempt may get no answer at all, so there is nothing certain to wait for. The answer
      // to this question, sent right after it, marks the end of what Eve hears.
      eve.send(XMO_Attribute());
      std::string heard;
      for (bool isOver = false; !isOver;) {
        ASSERT_TRUE(client.until([&] { return !eve.received.empty(); }));
        heard += textOf(*eve.received.front());
        const auto own = as<XMO_Attribute_Info_200>(eve.received.front());
        isOver = own != nullptr;
        // The closing answer must still be about Eve, which would fail if an attempt had turned
        // her into Ada. Other messages compare "Eve" with itself and pass.
        EXPECT_EQ(own ? own->nickname : "Eve", "Eve");
        eve.received.pop_front();
      }
      EXPECT_THAT(heard, Not(HasSubstr(secret)));
      EXPECT_EQ(belongings(), before);
      // Emptied by the exchange, so that each attempt answers only for its own news.
      EXPECT_EQ(std::exchange(toldAda, {}), "");
    }
  }
}

// What is said in a clan stays readable, however often somebody asks to be let in.
TEST_F(Strangers, DoNotDrownAClansNews) {
  XMO_Army_Join join;
  join.army_id = army;
  for (int i = 0; i < 100; ++i) {
    join.request_matter = fmt::format("Please, {}", i);
    eve.ask<XMO_Army_Join_WaittingResponse>(join);
  }
  const auto list = ada.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList());
  // Bob's words keep the first place, and Eve's hundred applications leave one entry, with the
  // words of the last, i = 99.
  ASSERT_EQ(list->messages.size(), 2u);
  EXPECT_EQ(list->messages[0].msg_matter, secret);
  EXPECT_EQ(list->messages[1].msg_matter, "Please, 99");
}

// Whoever was away reads the latest, and no more than one answer can hold.
TEST_F(Strangers, LeaveNoMoreWordThanFits) {
  // Only when Bob is in the clan can Ada change his access, which is what gives the host something
  // to tell him.
  XMO_Army_Join_Accept accept;
  accept.msg_id = request;
  ada.ask<XMO_Army_Join_Accept_Succeed>(accept);
  bob.connection.closeConnection();
  // Closing happens on Bob's side first. The command is repeated until it is done for 0, so that
  // the host has let go of him before the changes begin.
  ASSERT_TRUE(client.until([&] { return host.command(fmt::format("cut {}", roles[&bob])) == "done for 0"; }));
  XMO_Army_SetAccess access;
  access.role_id = roles[&bob];
  for (int i = 0; i < 150; ++i) {
    // Even rounds set 4 and odd ones 5. The last is i = 149, so the newest word must carry a 5.
    access.access_value = i % 2 ? 5 : 4;
    ada.ask<XMO_Army_SetAccess_Succeed>(access);
  }
  Session again(client, host.port, "bob");
  again.login();
  const auto word = again.ask<XMO_Offline_Message>(XMO_Offline_GetMessage());
  ASSERT_FALSE(word->messages.empty());
  // Of 150 changes fewer than 100 may come back, and as the last one must be among them, it is the
  // older ones that give way.
  EXPECT_LT(word->messages.size(), 100u);
  EXPECT_EQ(word->messages.back().matter_number, 5);
}

}  // namespace
}  // namespace karvo
