/*
 * Plays the life of clans against a real host process: joining, ranks, teams, battles between
 * clans, leagues, robot members and what others may learn of a player. The fixture logs in Ada and
 * Bob without a clan, and each test founds or joins what it needs. Sessions send requests and wait
 * for the answers or for news caused by the other player, while host commands stand in for the
 * passing of time, robots and finished battles. Ids taken from one answer, such as that of a clan
 * or a request, go into the next message, so the steps of a test build on each other.
 */
#include <algorithm>
#include <set>

#include "base/ConstTypes.h"
#include "net/packet/Battle.h"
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
      // Both get the rank, since Bob founds a clan of his own in one of the tests.
      host.command(fmt::format("rank {} 4", role));
      XMO_UserInfo_Change name;
      name.role_nickname = player == &ada ? "Ada" : "Bob";
      player->ask<XMO_UserInfo_Change>(name);
      (player == &ada ? adaID : bobID) = role;
    }
  }
  // Ada founds the clan. With mode 3 whoever asks is a member at once, with mode 2 the request
  // waits for an answer. Returns the id that others need to join.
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
  // A request is answered by the id of the clan message that brought it. Bob has no say in his
  // own, and once Ada has accepted it the same id fails for her too.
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
  // The host puts in the name it knows, so both must read "Bob" whatever the sender claims.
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
  // Without an id the view shows the asker's own clan.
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
  // Bob has been kicked, so Ada is the last member and the clan ends with her leaving. She has no
  // clan of her own to view any more, which is why the id is given.
  ada.ask<XMO_Army_Part_Succeed>(part);
  view.army_id = join.army_id;
  EXPECT_EQ(ada.ask<XMO_Army_ViewInfo_Failed>(view)->failed_description, "SERVER_ERROR_ARMY_NOT_EXIST");
}

TEST_F(Clans, ChangeLevelsByRank) {
  XMO_Army_Join join;
  join.army_id = create(3);
  bob.ask<XMO_Army_Join_Succeed>(join);
  Session cid(client, host.port, "cid");
  const auto cidID = cid.login()->role_id;
  cid.ask<XMO_Army_Join_Succeed>(join);
  // Clears the queue before sending, so that the wait after it can't take an older answer for this
  // one.
  const auto set = [](Session& by, uint32_t role, uint32_t level) {
    XMO_Army_SetAccess ask;
    ask.role_id = role;
    ask.access_value = level;
    by.received.clear();
    by.send(ask);
  };
  set(ada, bobID, 5);
  ada.wait<XMO_Army_SetAccess_Succeed>();
  set(bob, cidID, 4);
  bob.wait<XMO_Army_SetAccess_Succeed>();
  set(bob, cidID, 5);
  // Bob stands at 5 and may give 4 or 1, but not his own level.
  EXPECT_EQ(bob.wait<XMO_Army_SetAccess_Failed>()->failed_description, "SERVER_ERROR_ARMY_NO_ACCESS");
  set(bob, cidID, 1);
  bob.wait<XMO_Army_SetAccess_Succeed>();

  // Whoever stands highest follows the founder.
  while (cid.wait<XMO_Army_Message>()->msg_matter != "1") {
  }
  // The news of a level carries the new level as text, so the loop above has read up to Cid's last
  // change, to "1". Only now can the queues be cleared without that news arriving afterwards.
  bob.received.clear();
  cid.received.clear();
  ada.ask<XMO_Army_Part_Succeed>(XMO_Army_Part());
  EXPECT_EQ(cid.wait<XMO_Army_Message>()->msg_type, MSG_TYPE_PART);
  // Bob at 5 stands above Cid at 1 and so takes over the founder's 9. The clan hears of the
  // leaving first and of the new level second.
  const auto news = cid.wait<XMO_Army_Message>();
  EXPECT_EQ(news->msg_type, MSG_TYPE_ACCESS_CHANGED);
  EXPECT_EQ(news->msg_matter, "9");
  EXPECT_EQ(news->oper_id, bobID);
  EXPECT_EQ(bob.wait<XMO_Army_Access_Changed>()->cur_access, 9u);
}

TEST_F(Clans, ForgetTheRequestsOfWhoeverFoundOne) {
  XMO_Army_Join join;
  join.army_id = create(2);
  bob.ask<XMO_Army_Join_WaittingResponse>(join);
  const auto request = ada.wait<XMO_Army_Message>();
  XMO_Army_Create found;
  found.army_name = "Loners";
  found.army_icon = 3;
  found.army_mode = 1;
  bob.ask<XMO_Army_Create_Succeed>(found);
  // Founding a clan withdraws Bob's open request. Ada is told under the id of the request, and
  // accepting it afterwards must fail.
  const auto withdrawal = ada.wait<XMO_Army_Message>();
  EXPECT_EQ(withdrawal->msg_type, MSG_TYPE_PLAYER_JOINED_ARMY);
  EXPECT_EQ(withdrawal->msg_id, request->msg_id);
  XMO_Army_Join_Accept accept;
  accept.msg_id = request->msg_id;
  ada.ask<XMO_Army_Join_Accept_Failed>(accept);

  XMO_Army_GetList search;
  search.search_type = 3;
  // Finds "Loners", since neither case nor spaces count in the search.
  search.keyword = "lO NERS";
  search.count = 5;
  const auto clans = ada.ask<XMO_Army_List>(search);
  ASSERT_EQ(clans->armies.size(), 1u);
  EXPECT_EQ(clans->armies[0].army_name, "Loners");
}

TEST_F(Clans, LeaveWordForThoseWhoAreAway) {
  XMO_Army_Join join;
  join.army_id = create(2);
  bob.ask<XMO_Army_Join_WaittingResponse>(join);
  const auto request = ada.wait<XMO_Army_Message>();
  bob.connection.closeConnection();
  // The host may notice the closed connection only later. Asking until there is nobody left to cut
  // makes sure that the refusal finds Bob away and is kept for him.
  ASSERT_TRUE(client.until([&] { return host.command(fmt::format("cut {}", bobID)) == "done for 0"; }));
  XMO_Army_Join_Refuse refuse;
  refuse.msg_id = request->msg_id;
  ada.ask<XMO_Army_Join_Refuse_Succeed>(refuse);
  // The same name leads back to Bob's role, where Ada's refusal waits. Reading it uses it up, so
  // asking a second time gives an empty list.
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
  // The clan was there before either player founded one, so its members are robots, and they fill
  // Ada's team.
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
  // Each robot that comes in brings a new team message, so the sizes must read 2, 3, 4 with none
  // left out.
  for (size_t members = 2; members <= 4; ++members) {
    EXPECT_EQ(ada.wait<XMO_Team_Base_Info>()->members.size(), members) << "they come one after another";
  }
  EXPECT_EQ(ada.ask<XMO_Team_Base_Prepare_Result>(XMO_Team_Base_Prepare())->err_code, 0);
  EXPECT_EQ(ada.wait<XMO_Team_Base_Info>()->team_status, 1);
  // Taking the readiness back lets the next attempt fail for the missing energy and not because
  // the team is ready already.
  EXPECT_EQ(ada.ask<XMO_Team_LegionVsLegion_Unprepare_Result>(XMO_Team_LegionVsLegion_Unprepare())->err_code, 0);

  host.command(fmt::format("energy {} 0", adaID));
  EXPECT_EQ(ada.ask<XMO_Team_Base_Prepare_Result>(XMO_Team_Base_Prepare())->err_info,
            "SERVER_ERROR_NOT_ENOUGH_OF_ENERGY");

  // The team is gone before the answer comes.
  ada.received.clear();
  ada.send(XMO_Team_Base_Leave());
  ada.wait<XMO_Team_Base_Remove>();
  ada.wait<XMO_Team_Base_Leave_Result>();
}

// A team belongs to a clan: whoever goes leaves both, and those without a clan hear nothing of it.
TEST_F(Clans, KeepTheirTeamsToThemselves) {
  // The second round works only if leaving the first clan took Ada out of the team as well: she
  // can found "Others" and open a new team at once.
  for (const char* clan : {"Testers", "Others"}) {
    XMO_Army_Create found;
    found.army_name = clan;
    found.army_icon = 3;
    found.army_mode = 1;
    ada.ask<XMO_Army_Create_Succeed>(found);
    XMO_Team_Base_Create create;
    create.battle_type = 8;
    create.cur_map_id = 1;
    EXPECT_EQ(ada.ask<XMO_Team_Base_Create_Result>(create)->err_code, 0) << clan;
    ada.send(XMO_Army_Part());
    ada.wait<XMO_Team_Base_Remove>();
    ada.wait<XMO_Army_Part_Succeed>();
  }
  // The answer comes after whatever the host sent Bob before it, so any team news meant for him
  // would be in the queue by now.
  bob.ask<XMO_Attribute_Info_200>(XMO_Attribute());
  for (const auto& message : bob.received) EXPECT_EQ(as<XMO_Team_Base_Info>(message), nullptr);
}

TEST_F(Clans, FightEachOtherUnderTheirNames) {
  XMO_Army_GetList all;
  all.search_type = 2;
  all.count = 50;
  XMO_Army_Join join;
  join.army_id = ada.ask<XMO_Army_List>(all)->armies.front().army_id;
  ada.ask<XMO_Army_Join_Succeed>(join);
  XMO_Team_Base_Create create;
  create.battle_type = 8;
  create.cur_map_id = 1;
  ada.ask<XMO_Team_Base_Create_Result>(create);
  // Team news comes with each robot; the battle is fought by three on each side, so Ada waits for
  // two of them.
  while (ada.wait<XMO_Team_Base_Info>()->members.size() < 3) {
  }
  EXPECT_EQ(ada.ask<XMO_Team_Base_Prepare_Result>(XMO_Team_Base_Prepare())->err_code, 0);
  host.command("skip 5");
  const auto intro = ada.wait<XMO_Legion_Arena_Fight_Info>();
  // A set drops repeated names, so six entries mean that the three of each side all have different
  // names.
  std::set<std::string> named;
  for (const auto& member : intro->members) named.insert(member.nick_name);
  for (const auto& member : intro->match_members) named.insert(member.nick_name);
  EXPECT_EQ(named.size(), 6u);

  XMO_BC_Login_BattleServer login;
  login.role_id = adaID;
  // The battle server is a second connection on its own port. It knows Ada by her role and this
  // session id, not by an account name, so the login can't be sent before the lobby has given the
  // id.
  login.session_id = ada.wait<XMO_Team_Base_Battle_Server_Info>()->session_id;
  Session battle(client, host.battlePort, "");
  battle.connection.packageFlags(MESSAGE_FLAG_BINARY);
  ASSERT_TRUE(client.until([&] { return battle.connection.isOnline(); }));
  battle.send(login);
  std::set<std::string> fighting;
  // Reads as many players as were announced. One sent twice would leave the set too small, and a
  // stranger would make it differ.
  for (size_t i = 0; i < named.size(); ++i) fighting.insert(battle.wait<XMO_BC_StaticPlayerInfo>()->nickname);
  EXPECT_EQ(fighting, named);

  ada.received.clear();
  host.command("finish");
  const auto result = ada.wait<XMO_Legion_Arena_Result_Message>();
  EXPECT_EQ(result->army_id, join.army_id);
  EXPECT_EQ(result->match_army_name, intro->match_army_name);
  EXPECT_EQ(result->members.size(), 3u);
  const auto pay = ada.wait<XMO_GameResult_200>();
  // Both clans remember it, each from its own side.
  const auto historyOf = [&](uint32_t army) {
    XMO_Legion_Arena_Result_Message_Request ask;
    ask.army_id = army;
    return ada.ask<XMO_Legion_Arena_Result_Messages>(ask)->result_messages.back();
  };
  const auto own = historyOf(join.army_id);
  const auto other = historyOf(result->match_army_id);
  EXPECT_EQ(own.msg_id, result->msg_id);
  EXPECT_EQ(other.match_army_id, join.army_id);
  // The two entries mirror each other: what one clan lists as the opponent's cups is what the
  // other lists as its own.
  EXPECT_EQ(other.lvl_cup, own.match_lvl_cup);
  EXPECT_EQ(other.match_members.size(), 3u);
  // A type of 10 must meet another 10, which makes 20. Otherwise the two must add up to 17, as 8
  // and 9 do.
  EXPECT_EQ(own.msg_type + other.msg_type, own.msg_type == 10 ? 20u : 17u) << "one wins what the other loses";
  const auto news = ada.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList());
  EXPECT_EQ(news->legion_arena_result_messages.back().msg_id, own.msg_id);
  const auto info = ada.ask<XMO_Army_Info>(XMO_Army_ViewInfo());
  EXPECT_EQ(info->lvl_cup, own.lvl_cup);
  EXPECT_EQ(info->group_type, 1u);
  // Ada's cups in the list of members must agree with those in the result she got herself.
  const auto self =
      std::find_if(info->members.begin(), info->members.end(), [&](const auto& m) { return m.role_id == adaID; });
  EXPECT_EQ(self->lvl_cup, pay->lvl_cup) << "none for whoever never drove";
}

TEST_F(Clans, FightInFiveLeagues) {
  const auto league = ada.ask<XMO_Legion_Vs_Legion_List>(XMO_Legion_Vs_Legion_GetList());
  EXPECT_EQ(league->legion_group_type, 0u);
  ASSERT_EQ(league->army.size(), 8u) << "the highest";
  EXPECT_GE(league->army[0].lvl_cup, league->army[7].lvl_cup);
  ASSERT_EQ(league->rise_fall_datas.size(), 5u);
  const auto& moves = league->rise_fall_datas;
  EXPECT_EQ(moves[0].rise_end_index, 0u) << "nothing is above";
  // Of the eight places the seventh is the first to fall, which the check after the end of the
  // season relies on.
  EXPECT_EQ(moves[0].fall_start_index, 7u);
  EXPECT_EQ(moves[4].rise_end_index, 2u);
  EXPECT_EQ(moves[4].fall_end_index, 0u) << "nothing is below";

  const auto prizes = ada.ask<XMO_Toplist_List>(XMO_Toplist_GetList())->season_nexts;
  EXPECT_TRUE(std::ranges::any_of(prizes, [](const auto& prize) {
    return prize.type == SEASON_NEXT_TYPE::LEGION_TYPE;
  })) << "not for players alone";

  XMO_Army_ViewInfo view;
  view.army_id = league->army[6].army_id;
  // Places count from 1, so the clan at index 6 is the seventh.
  EXPECT_EQ(ada.ask<XMO_Army_Info>(view)->lvl_serial, 7u);
  ada.received.clear();
  host.command("skip 1300000");  // the season ends
  // The notice shows that the season has turned; asking earlier could still give the old groups.
  ada.wait<XMO_Group_Notice>();
  // Their places may have changed until then.
  for (const auto& army : league->army) {
    view.army_id = army.army_id;
    const auto info = ada.ask<XMO_Army_Info>(view);
    EXPECT_EQ(info->group_type, info->last_lvl_serial >= 7 ? 2u : 1u);
  }
}

TEST_F(Clans, HaveRobotsForCompany) {
  XMO_Army_GetList all;
  all.search_type = 2;
  all.count = 100;
  const auto clans = ada.ask<XMO_Army_List>(all);
  // More are asked for than there are, and no player has founded one yet, so these are the 40
  // clans of robots.
  EXPECT_EQ(clans->armies.size(), 40u);
  const auto find = [&](auto test) { return std::find_if(clans->armies.begin(), clans->armies.end(), test)->army_id; };
  XMO_Army_Join join;
  join.army_id = find([](const auto& a) { return a.total_member == a.limit_member; });
  EXPECT_EQ(ada.ask<XMO_Army_Join_Failed>(join)->failed_description, "SERVER_ERROR_ARMY_FULL");
  join.army_id = find([](const auto& a) { return a.army_mode == 2; });
  ada.ask<XMO_Army_Join_WaittingResponse>(join);
  host.command("skip 8");
  EXPECT_EQ(ada.wait<XMO_Army_Join_Succeed>()->army_id, join.army_id) << "its robots let her in";
  // Ada is a member by now, but a new one without a say, so the robots must still answer Bob's
  // request.
  bob.ask<XMO_Army_Join_WaittingResponse>(join);
  host.command("skip 8");
  EXPECT_EQ(bob.wait<XMO_Army_Join_Succeed>()->army_id, join.army_id) << "she has no say in it";
  ada.ask<XMO_Army_Part_Succeed>(XMO_Army_Part());

  create(3);
  // The clan is open to anybody, so the three robots are in at once and make four members with
  // Ada.
  EXPECT_EQ(host.command(fmt::format("recruit {} 3", adaID)), "done for 3");
  EXPECT_EQ(ada.ask<XMO_Army_Info>(XMO_Army_ViewInfo())->members.size(), 4u);
  XMO_Army_SetMode mode;
  mode.army_mode = 2;
  mode.army_icon = 3;
  ada.ask<XMO_Army_SetMode_Succeed>(mode);
  ada.received.clear();
  // By request, the same command brings in nobody: the robot has to ask like a player, and the
  // count stays at four until Ada answers.
  host.command(fmt::format("recruit {}", adaID));
  EXPECT_EQ(ada.wait<XMO_Army_Message>()->msg_type, MSG_TYPE_REQUEST_JOIN);
  EXPECT_EQ(ada.ask<XMO_Army_Info>(XMO_Army_ViewInfo())->members.size(), 4u) << "she decides";
}

TEST_F(Clans, EverybodyHearsTheChat) {
  XMO_Chat_Message line;
  line.msg_matter = "Anybody for Frostport?";
  line.sender_nickname = "Somebody else";
  ada.send(line);
  // The two share no clan, and the sender reads her own line too, under the name the host knows.
  for (auto* player : {&ada, &bob}) {
    const auto heard = player->wait<XMO_Chat_Message>();
    EXPECT_EQ(heard->msg_matter, line.msg_matter);
    EXPECT_EQ(heard->sender_nickname, "Ada");
  }
}

// With its name alone, a new device takes an account over.
TEST_F(Clans, NobodyLearnsTheAccountsOfOthers) {
  // Collects as text whatever arrives for each player. It stands before the hooks that write into
  // it and is therefore destroyed after them.
  std::map<Session*, std::string> heard;
  std::vector<Handle> hooks;
  for (auto* player : {&ada, &bob}) {
    XMO_Register account;
    // Each key is a text found nowhere else, so a simple search shows whether it has leaked.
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
  // Each player goes through the messages that tell of other people: talk, members, rankings,
  // boards, search and profile. A new message of this kind belongs in this loop, or its content
  // goes unchecked.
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
  // Comes last, because the steps before need Bob in the clan.
  XMO_Army_Kick kick;
  kick.role_id = bobID;
  ada.ask<XMO_Army_Kick_Succeed>(kick);
  bob.wait<XMO_Army_KickOut>();

  // The names must have arrived, or the checks for the keys below would pass on an empty text.
  EXPECT_THAT(heard[&ada], testing::HasSubstr("Bob"));
  EXPECT_THAT(heard[&bob], testing::HasSubstr("Ada"));
  EXPECT_THAT(heard[&ada], testing::Not(testing::HasSubstr("key of Bob")));
  EXPECT_THAT(heard[&bob], testing::Not(testing::HasSubstr("key of Ada")));
}

}  // namespace
}  // namespace karvo
