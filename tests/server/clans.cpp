#include "net/packet/Clan.h"
#include "net/packet/Codec.h"
#include "net/packet/Lists.h"
#include "net/packet/Social.h"
#include "system/Json.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

struct Clans : testing::Test {
  Clans() {
    for (auto* player : {&ada, &bob}) {
      const auto role = player->login()->role_id;
      host.command(fmt::format("rank {} 4", role));
      XMO_UserInfo_Change name;
      name.role_nickname = player == &ada ? "Ada" : "Bob";
      player->ask<XMO_UserInfo_Change>(name);
      (player == &ada ? adaID : bobID) = role;
    }
  }
  uint32_t create(uint32_t mode) {
    XMO_Army_Create ask;
    ask.army_name = "Testers";
    ask.army_icon = 3;
    ask.army_mode = mode;
    return ada.ask<XMO_Army_Create_Succeed>(ask)->army_id;
  }

  HostProcess host;
  Client client{host.port};
  Session ada{client, host.port, "ada"};
  Session bob{client, host.port, "bob"};
  uint32_t adaID = 0, bobID = 0;
};

TEST_F(Clans, AdmitTalkAndPart) {
  XMO_Army_Join join;
  join.army_id = create(2);  // by request
  join.request_matter = "Let me in";
  bob.ask<XMO_Army_Join_WaittingResponse>(join);
  const auto request = ada.wait<XMO_Army_Message>();
  EXPECT_EQ(request->msg_type, 4u);
  EXPECT_EQ(request->msg_matter, "Let me in");
  EXPECT_EQ(request->sender_nickname, "Bob");

  XMO_Army_Join_Accept accept;
  accept.msg_id = request->msg_id;
  bob.send(accept);  // not his to decide
  bob.wait<XMO_Army_Join_Accept_Failed>();
  ada.ask<XMO_Army_Join_Accept_Succeed>(accept);
  const auto joined = bob.wait<XMO_Army_Join_Succeed>();
  EXPECT_EQ(joined->army_id, join.army_id);
  EXPECT_EQ(joined->money_bonus, 30u);
  EXPECT_EQ(ada.ask<XMO_Army_Join_Accept_Failed>(accept)->failed_description, "SERVER_ERROR_UNKNOWN") << "once only";

  XMO_Army_Message line;
  line.msg_type = 1;
  line.msg_matter = "Hello";
  line.sender_nickname = "Somebody else";
  bob.received.clear();
  ada.received.clear();
  bob.send(line);
  for (auto* player : {&ada, &bob}) {
    const auto heard = player->wait<XMO_Army_Message>();
    EXPECT_EQ(heard->msg_matter, "Hello");
    EXPECT_EQ(heard->sender_nickname, "Bob");
    EXPECT_GT(heard->msg_id, request->msg_id);
  }
  XMO_Army_ViewInfo view;
  EXPECT_EQ(bob.ask<XMO_Army_Info>(view)->members.size(), 2u);
  EXPECT_EQ(bob.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList())->messages.size(), 2u);

  XMO_Army_Kick kick;
  kick.role_id = adaID;
  EXPECT_EQ(bob.ask<XMO_Army_Kick_Failed>(kick)->failed_description, "SERVER_ERROR_ARMY_NO_ACCESS");
  kick.role_id = bobID;
  ada.ask<XMO_Army_Kick_Succeed>(kick);
  EXPECT_EQ(bob.wait<XMO_Army_KickOut>()->oper_id, adaID);
  EXPECT_EQ(bob.ask<XMO_Attribute_Info_200>(XMO_Attribute())->army_id, 0u);
  XMO_Army_Part part;
  ada.ask<XMO_Army_Part_Succeed>(part);
  view.army_id = join.army_id;
  EXPECT_EQ(ada.ask<XMO_Army_ViewInfo_Failed>(view)->failed_description, "SERVER_ERROR_ARMY_NOT_EXIST");
}

TEST_F(Clans, LeaveWordForThoseWhoAreAway) {
  XMO_Army_Join join;
  join.army_id = create(2);
  bob.ask<XMO_Army_Join_WaittingResponse>(join);
  const auto request = ada.wait<XMO_Army_Message>();
  bob.connection.closeConnection();
  ASSERT_TRUE(client.until([&] { return host.command(fmt::format("cut {}", bobID)) == "done for 0"; }));
  XMO_Army_Join_Refuse refuse;
  refuse.msg_id = request->msg_id;
  ada.ask<XMO_Army_Join_Refuse_Succeed>(refuse);
  Session again(client, host.port, "bob");
  again.login();
  const auto word = again.ask<XMO_Offline_Message>(XMO_Offline_GetMessage());
  ASSERT_EQ(word->messages.size(), 1u);
  EXPECT_EQ(word->messages[0].msg_sub_type, 1);
  EXPECT_EQ(word->messages[0].role_nickname, "Ada");
  EXPECT_TRUE(again.ask<XMO_Offline_Message>(XMO_Offline_GetMessage())->messages.empty());
}

TEST_F(Clans, FormTeamsWithTheirRobots) {
  XMO_Army_GetList all;
  all.search_type = 2;
  all.count = 50;
  const auto clans = ada.ask<XMO_Army_List>(all);
  ASSERT_FALSE(clans->armies.empty());
  XMO_Army_Join join;
  join.army_id = clans->armies.front().army_id;
  ada.ask<XMO_Army_Join_Succeed>(join);

  XMO_Team_Base_Create create;
  create.battle_type = 8;
  create.cur_map_id = 1;
  EXPECT_EQ(ada.ask<XMO_Team_Base_Create_Result>(create)->err_code, 0);
  const auto alone = ada.wait<XMO_Team_Base_Info>();
  EXPECT_EQ(alone->members.size(), 1u);
  EXPECT_NE(alone->has_self, 0);
  EXPECT_EQ(alone->team_status, 0);
  for (size_t members = 2; members <= 4; ++members) {
    EXPECT_EQ(ada.wait<XMO_Team_Base_Info>()->members.size(), members) << "they come one after another";
  }
  EXPECT_EQ(ada.ask<XMO_Team_Base_Prepare_Result>(XMO_Team_Base_Prepare())->err_code, 0);
  EXPECT_EQ(ada.wait<XMO_Team_Base_Info>()->team_status, 1);
  EXPECT_EQ(ada.ask<XMO_Team_LegionVsLegion_Unprepare_Result>(XMO_Team_LegionVsLegion_Unprepare())->err_code, 0);

  // The team is gone before the answer comes.
  ada.received.clear();
  ada.send(XMO_Team_Base_Leave());
  ada.wait<XMO_Team_Base_Remove>();
  ada.wait<XMO_Team_Base_Leave_Result>();
}

TEST_F(Clans, EverybodyHearsTheChat) {
  XMO_Chat_Message line;
  line.msg_matter = "Anybody for Frostport?";
  line.sender_nickname = "Somebody else";
  ada.send(line);
  for (auto* player : {&ada, &bob}) {
    const auto heard = player->wait<XMO_Chat_Message>();
    EXPECT_EQ(heard->msg_matter, line.msg_matter);
    EXPECT_EQ(heard->sender_nickname, "Ada");
  }
}

// With its name alone, a new device takes an account over.
TEST_F(Clans, NobodyLearnsTheAccountsOfOthers) {
  std::map<Session*, std::string> heard;
  std::vector<Handle> hooks;
  for (auto* player : {&ada, &bob}) {
    XMO_Register account;
    account.account_name = player == &ada ? "key of Ada" : "key of Bob";
    player->ask<XMO_Register_Succeed>(account);
    hooks.push_back(player->connection.signalMessageArrival.add([&, player](Connection&, const MessagePtr& message) {
      heard[player] += writeJson(recordToValue(message->kind(), recordOf(*message)));
    }));
  }
  XMO_Army_Join join;
  join.army_id = create(2);
  bob.ask<XMO_Army_Join_WaittingResponse>(join);
  XMO_Army_Join_Accept accept;
  accept.msg_id = ada.wait<XMO_Army_Message>()->msg_id;
  ada.ask<XMO_Army_Join_Accept_Succeed>(accept);
  XMO_Army_SetAccess access;
  access.role_id = bobID;
  access.access_value = 5;
  ada.ask<XMO_Army_SetAccess_Succeed>(access);
  for (auto* player : {&ada, &bob}) {
    XMO_Army_Message talk;
    talk.msg_type = 1;
    talk.msg_matter = "Hello";
    player->ask<XMO_Army_Message>(talk);
    XMO_Chat_Message line;
    line.msg_matter = "Hello all";
    player->ask<XMO_Chat_Message>(line);
    player->ask<XMO_Army_Info>(XMO_Army_ViewInfo());
    player->ask<XMO_Army_Message_List>(XMO_Army_Message_GetList());
    XMO_Toplist_GetList ranking;
    ranking.role_count = 100;
    player->ask<XMO_Toplist_List>(ranking);
    XMO_Thumbnail_Get_List boards;
    boards.count = 100;
    player->ask<XMO_Thumbnail_List>(boards);
    XMO_Player_GetList search;
    search.keyword = player == &ada ? "Bob" : "Ada";
    search.count = 5;
    player->ask<XMO_Player_List>(search);
    XMO_State_Get_Data profile;
    profile.role_id = player == &ada ? bobID : adaID;
    player->ask<XMO_State_Data>(profile);
  }
  host.command("result all 77 8 170");
  for (auto* player : {&ada, &bob}) player->wait<XMO_GameResult_200>();
  XMO_Army_Kick kick;
  kick.role_id = bobID;
  ada.ask<XMO_Army_Kick_Succeed>(kick);
  bob.wait<XMO_Army_KickOut>();

  EXPECT_THAT(heard[&ada], testing::HasSubstr("Bob"));
  EXPECT_THAT(heard[&bob], testing::HasSubstr("Ada"));
  EXPECT_THAT(heard[&ada], testing::Not(testing::HasSubstr("key of Bob")));
  EXPECT_THAT(heard[&bob], testing::Not(testing::HasSubstr("key of Ada")));
}

}  // namespace
}  // namespace karvo
