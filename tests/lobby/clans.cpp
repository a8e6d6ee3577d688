/*
 * Drives the shared Corps object with messages of a played server and checks both what it keeps
 * and what it tells. The fixture turns each of its events into a short text in a log, so a test
 * can read the order of events as plain words. A test usually enters the clan, pushes news, and
 * then compares the log, the members and the channel. Reading the log or the sent lines also
 * empties them, so each check sees only what happened since the one before.
 */
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Corps.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The player is Ada, role 7; the clan's number is 5.
class Clan : public Lobby {
 public:
  // Events carry an enum, which is logged as its bare number: "info 5" is eventInfoChanged with
  // the Corps::Event of value 5. Changing the order of that enum changes the expected texts below.
  Clan() {
    corps.eventAddMessage = [this](const LegionNewsXMO& news) { log.push_back(fmt::format("add {}", newsId(news))); };
    corps.eventChangeMessage = [this](const LegionNewsXMO& news) {
      log.push_back(fmt::format("change {}", newsId(news)));
    };
    // A null pointer means that the whole channel was emptied, not that one line is unknown.
    corps.eventRemoveMessage = [this](const LegionNewsXMO* news) {
      log.push_back(news ? fmt::format("remove {}", newsId(*news)) : "remove all");
    };
    corps.eventOnArmyRefresh = [this] { log.push_back("refresh"); };
    corps.eventInfoChanged = [this](Corps::Event event) { log.push_back(fmt::format("info {}", int(event))); };
    corps.eventMemberChanged = [this](Corps::Event event) { log.push_back(fmt::format("member {}", int(event))); };
  }

  // With Ada as its founder, and Bob.
  void enterClan() {
    // The army_id in the player's own record has to come first, because an info about a clan that
    // the record does not name is dropped.
    enterLobby(R"({"role_id": 7, "nickname": "Ada", "nationality": "DE", "rank_level": 2, "army_id": 5, "money": 100,
      "tanks": [{"tank_id": 1, "model_id": 1, "is_default": 1}]})");
    // Bob is listed first, yet the tests below find Ada at members[0] and Bob at members[1]: the
    // order of the server is not kept.
    push<XMO_Army_Info>(R"({"army_id": 5, "army_name": "Iron", "army_mode": 3, "army_icon": 2, "total_member": 2,
      "members": [{"role_id": 8, "role_nickname": "Bob", "access": 1, "exploit_score": 10},
                  {"role_id": 7, "role_nickname": "Ada", "access": 9, "exploit_score": 20, "is_founder": 1}]})");
    push<XMO_Army_Message_List>(R"({"army_id": 5, "army_name": "Iron", "army_mode": 3, "army_icon": 2,
      "total_member": 2})");
    // What entering has sent and logged is thrown away, so that a test sees only the results of
    // its own messages.
    sent();
    takeLog();
  }
  // The rest is pasted in as further JSON fields, with Bob as the sender unless told otherwise.
  // The doubled braces are literal ones to fmt. The clan is always 5, the one entered above.
  void news(int kind, int id, const std::string& rest = R"("sender_id": 8)") {
    push<XMO_Army_Message>(fmt::format(R"({{"army_id": 5, "msg_type": {}, "msg_id": {}, {}}})", kind, id, rest));
  }
  // Role numbers in the order in which Corps keeps its members, so the tests check the order too.
  std::vector<uint32_t> members() const {
    std::vector<uint32_t> roles;
    for (const auto& member : corps.members) roles.push_back(member->role_id);
    return roles;
  }
  // The mixed channel holds chat, challenges and invitations alike; newsId reads the number of
  // whichever an entry holds.
  std::vector<int32_t> channel() const {
    std::vector<int32_t> ids;
    for (const auto& entry : corps.legion_messages) ids.push_back(newsId(entry));
    return ids;
  }

  // Members are initialised before the body of the constructor runs, which is why the hooks can
  // already be set there.
  Corps& corps = Corps::instance();
};

TEST_F(Clan, KeepsTheNewestLinesAndTellsOfTheRest) {
  corps.initiate(lobby);
  corps.message_limit_count = 2;
  corps.eventRemoveMessage = [&](const LegionNewsXMO* news) {
    log.push_back(news ? std::to_string(newsId(*news)) : "all");
  };
  for (int id : {1, 2, 3}) corps.pushMessage(make<XMO_Army_Message>(fmt::format(R"({{"msg_id": {}}})", id)));
  auto gage = std::make_shared<XMO_Army_Gage_Message>();
  gage->msg_id = 4;
  corps.pushGageMessage(gage);
  EXPECT_THAT(takeLog(), ElementsAre("1", "2"));
  EXPECT_EQ(corps.messages.size(), 2u);
  ASSERT_EQ(corps.legion_messages.size(), 2u);
  gage->msg_id = 5;
  EXPECT_EQ(newsId(corps.legion_messages[1]), 5);  // one and the same

  // A ban outlives a new start, while the lines themselves do not.
  corps.ban(3);
  corps.initiate(lobby);
  EXPECT_TRUE(corps.isMsgBanned(3));
  EXPECT_THAT(corps.legion_messages, IsEmpty());
}

TEST_F(Clan, NumbersItsOwnLinesDownwards) {
  corps.initiate(lobby);
  sent();
  // An empty text is not sent, and it uses up no number either: the line after it still gets -1.
  corps.sendChatMessage("");
  corps.sendChatMessage("hello");
  const auto lines = sent();
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_THAT(lines[0], testing::HasSubstr(R"("msg_id":-1)"));
  // Local numbers run downwards from -1, which keeps them apart from the positive ones that the
  // server gives here.
  EXPECT_EQ(corps.nextLocalId(), -2);
  // Sending alone puts nothing into the channel.
  EXPECT_THAT(corps.legion_messages, IsEmpty());

  // Numbers of the server decide where both have one, else the time.
  EXPECT_TRUE(Corps::isBefore(1, "2025-01-02", 2, "2025-01-01"));
  // -1 is a local number and says nothing about the order against 2, so January 1 against January
  // 2 decides.
  EXPECT_TRUE(Corps::isBefore(-1, "2025-01-01", 2, "2025-01-02"));
  // A time that is no date does not make a line the earlier one.
  EXPECT_FALSE(Corps::isBefore(-1, "never", 2, "2025-01-02"));
  const auto line = [](const std::string& json) { return LegionNewsXMO(make<XMO_Army_Message>(json)); };
  // In the mixed channel the time goes first: number 2 of January 1 stands before number 1 of
  // January 2, where isBefore would go by the numbers.
  EXPECT_TRUE(Corps::sortLegionNewsInfo(line(R"({"msg_id": 2, "send_time": "2025-01-01"})"),
                                        line(R"({"msg_id": 1, "send_time": "2025-01-02"})")));
}

TEST_F(Clan, LoadsItselfOnceTheRecordNamesIt) {
  enterLobby();
  EXPECT_EQ(corps.id, 0u);
  // Loading is a chain: the record names the clan and asks for its info, the info asks for the
  // messages, and the messages end with a refresh.
  attributes(R"({"role_id": 7, "nickname": "Ada", "army_id": 5})");
  EXPECT_THAT(sent(), testing::Contains(HasSubstr("Army_ViewInfo")));
  EXPECT_EQ(corps.id, 5u);
  takeLog();
  // Clan 6 is not the one in the record, so its info is dropped and nothing is stored.
  push<XMO_Army_Info>(R"({"army_id": 6, "army_name": "Others"})");
  EXPECT_FALSE(corps.info);
  push<XMO_Army_Info>(R"({"army_id": 5, "army_name": "Iron", "lvl_cup": 9, "army_notice": "Hi", "members": [
    {"role_id": 8, "exploit_score": 1}, {"role_id": 7, "exploit_score": 3}, {"role_id": 8, "exploit_score": 1}]})");
  EXPECT_THAT(members(), ElementsAre(7, 8)) << "told twice, one member";
  EXPECT_EQ(corps.info->lvl_cup, 9u);
  EXPECT_THAT(takeLog(), ElementsAre("info 3", "member 3"));
  // Only the info that was accepted leads to this request; the one about clan 6 has sent nothing.
  EXPECT_THAT(sent(), ElementsAre(HasSubstr("Army_Message_GetList")));

  // The ban has to stand before the list arrives, since the list is filtered while it is read.
  corps.ban(3);
  push<XMO_Army_Message_List>(R"({"army_id": 5, "army_name": "Iron", "army_level": 2, "messages": [
      {"msg_id": 4, "msg_type": 1, "send_time": "2025-01-04"}, {"msg_id": 3, "msg_type": 1, "send_time": "2025-01-03"},
      {"msg_id": 2, "msg_type": 1, "send_time": "2025-01-01"}],
    "gage_messages": [{"msg_id": 9, "msg_type": 1, "send_time": "2025-01-02", "members": [{"role_nickname": "Bob"}]}],
    "legion_arena_result_messages": [{"msg_id": 6, "score": 3, "members": [{"role_nickname": "Ada"}]}]})");
  EXPECT_THAT(channel(), ElementsAre(2, 9, 4));
  EXPECT_EQ(corps.gage_messages.at(0)->members.at(0).role_nickname, "Bob");
  const auto& history = corps.legion_history_messages;
  EXPECT_EQ(history.army_icon, 1u) << "no icon is the first";
  EXPECT_EQ(history.result_messages.at(0).match_army_icon, 1u);
  EXPECT_EQ(history.result_messages.at(0).members.at(0).role_nickname, "Ada");
  EXPECT_EQ(corps.info->army_notice, "Hi") << "the list does not tell it";
  EXPECT_EQ(takeLog().back(), "refresh");
}

TEST_F(Clan, KeepsTheNewestOfAFullList) {
  enterClan();
  std::string lines;
  for (int id = 60; id >= 1; --id) {
    lines += fmt::format(R"({}{{"msg_id": {}, "msg_type": 1, "send_time": "2025-01-01 00:00:{:02}"}})",
                         lines.empty() ? "" : ",", id, id % 60);
  }
  push<XMO_Army_Message_List>(R"({"army_id": 5, "messages": [)" + lines + "]}");
  EXPECT_EQ(corps.messages.size(), 50u);
  // Of 60 lines the 50 with the highest numbers stay, 11 to 60, although the server listed the
  // newest first.
  EXPECT_EQ(corps.messages.front()->msg_id, 11);
  takeLog();
  news(MSG_TYPE_CHITCHAT, 61);
  // Exactly one line has to go, and it goes before the new one is added, so the channel stays at
  // 50. Which one is left open here.
  EXPECT_THAT(takeLog(), ElementsAre(HasSubstr("remove "), "add 61"));
  EXPECT_EQ(corps.legion_messages.size(), 50u);
}

TEST_F(Clan, MembersComeAndGo) {
  enterClan();
  news(MSG_TYPE_JOIN, 1, R"("sender_id": 7)");  // the player's own arrival
  EXPECT_THAT(takeLog(), IsEmpty());
  news(MSG_TYPE_JOIN, 2, R"("sender_id": 9, "sender_nickname": "Cid", "send_time": "2025-01-01")");
  EXPECT_THAT(takeLog(), ElementsAre("add 2", "info 5", "member 5"));
  EXPECT_THAT(members(), ElementsAre(7, 8, 9));
  // The news tells no access, so a newcomer starts at level 1. The count goes from 2 to 3 along
  // with the list.
  EXPECT_EQ(corps.members[2]->access, 1u);
  EXPECT_EQ(corps.info->total_member, 3u);
  news(MSG_TYPE_PART, 3, R"("sender_id": 9)");
  EXPECT_THAT(takeLog(), ElementsAre("add 3", "info 6", "member 6"));
  // In a kick the sender is the one who throws and oper_id the one thrown out: here Ada expels
  // Bob.
  news(MSG_TYPE_KICK_OUT, 4, R"("sender_id": 7, "oper_id": 8)");
  EXPECT_THAT(members(), ElementsAre(7));
  EXPECT_EQ(corps.info->total_member, 1u);
  takeLog();
  // Role 99 is in no row, so the line and the info event come, but no member event.
  news(MSG_TYPE_KICK_OUT, 5, R"("sender_id": 7, "oper_id": 99)");
  EXPECT_THAT(takeLog(), ElementsAre("add 5", "info 6"));
  // Here the one thrown out is the player. XMO_Army_KickOut takes care of that case, so the news
  // leaves no line and changes nobody.
  news(MSG_TYPE_KICK_OUT, 6, R"("sender_id": 8, "oper_id": 7)");
  EXPECT_THAT(takeLog(), IsEmpty()) << "the player's own end comes by itself";
}

TEST_F(Clan, RequestsAreAnsweredInTheirPlace) {
  enterClan();
  news(MSG_TYPE_REQUEST_JOIN, 1, R"("sender_id": 9)");
  news(MSG_TYPE_REQUEST_JOIN, 2, R"("sender_id": 10)");
  news(MSG_TYPE_REQUEST_JOIN, 3, R"("sender_id": 11)");
  takeLog();
  // The answer bears the number of the request, 1, and so rewrites that line where it stands. The
  // new member is entered first, which is why both events come before the change.
  news(MSG_TYPE_RESPONSED_JOIN, 1, R"("sender_id": 9, "online_state": 1, "oper_nickname": "Ada")");
  EXPECT_THAT(takeLog(), ElementsAre("info 7", "member 7", "change 1"));
  EXPECT_THAT(members(), ElementsAre(7, 8, 9));
  EXPECT_EQ(corps.messages[0]->msg_type, MSG_TYPE_RESPONSED_JOIN);
  // A refusal rewrites its request as well, whereas MSG_TYPE_PLAYER_JOINED_ARMY takes the request
  // out of the channel.
  news(MSG_TYPE_REFUSE_JOIN, 2, R"("sender_id": 10)");
  news(MSG_TYPE_PLAYER_JOINED_ARMY, 3);
  EXPECT_THAT(takeLog(), ElementsAre("change 2", "remove 3"));
  EXPECT_THAT(channel(), ElementsAre(1, 2));
  news(MSG_TYPE_RESPONSED_JOIN, 77, R"("sender_id": 12)");  // nobody remembers the request
  EXPECT_THAT(takeLog(), ElementsAre("info 7", "member 7"));
  // Without request 77 there is no line to change, but role 12 joins all the same: 7, 8, 9 and 12.
  EXPECT_EQ(members().size(), 4u);
}

TEST_F(Clan, LevelsAndModesChange) {
  enterClan();
  // A mode change needs two numbers with a comma between them, and an access change needs one. "2"
  // lacks the icon, "open" and "all" are no numbers, so all three are dropped before anything is
  // stored or logged.
  news(MSG_TYPE_MODE_CHANGED, 1, R"("msg_matter": "2")");
  news(MSG_TYPE_MODE_CHANGED, 1, R"("msg_matter": "open,7")");
  news(MSG_TYPE_ACCESS_CHANGED, 1, R"("msg_matter": "all", "oper_id": 8)");
  EXPECT_THAT(takeLog(), IsEmpty());
  // "2,7" is read as mode 2 and icon 7. The info is changed before the line is added, so whoever
  // shows the line already finds the new values.
  news(MSG_TYPE_MODE_CHANGED, 2, R"("msg_matter": "2,7")");
  EXPECT_THAT(takeLog(), ElementsAre("info 9", "add 2"));
  EXPECT_EQ(corps.info->army_mode, 2u);
  EXPECT_EQ(corps.info->army_icon, 7u);

  news(MSG_TYPE_ACCESS_CHANGED, 3, R"("msg_matter": "8", "sender_id": 7, "oper_id": 8)");
  EXPECT_TRUE(corps.members[1]->is_manager);
  // There is one founder: level 9 for Bob also takes Ada, the sender, down to 8, where she remains
  // a manager.
  news(MSG_TYPE_ACCESS_CHANGED, 4, R"("msg_matter": "9", "sender_id": 7, "oper_id": 8)");
  // The tuple refers to the places in the list and copies nothing, so ada also shows the later
  // change to level 12.
  const auto& [ada, bob] = std::tie(corps.members[0], corps.members[1]);
  EXPECT_TRUE(bob->is_founder && bob->is_manager && bob->access == 9);
  EXPECT_TRUE(!ada->is_founder && ada->is_manager && ada->access == 8);
  news(MSG_TYPE_ACCESS_CHANGED, 5, R"("msg_matter": "12", "sender_id": 8, "oper_id": 7)");
  EXPECT_FALSE(ada->is_founder || ada->is_manager) << "of a level that nobody knows";
  EXPECT_THAT(takeLog(), ElementsAre("member 8", "add 3", "member 8", "add 4", "member 8", "add 5"));
  // The new name comes without a line for the channel, so only the info event is logged.
  push<XMO_New_LegionName>(R"({"legion_name": "Steel"})");
  EXPECT_EQ(corps.info->army_name, "Steel");
  EXPECT_THAT(takeLog(), ElementsAre("info 10"));
}

TEST_F(Clan, ChallengesAndInvitationsAreRenewed) {
  enterClan();
  const auto challenge = [&](int kind, int id) {
    push<XMO_Army_Gage_Message>(fmt::format(R"({{"army_id": 5, "msg_type": {}, "msg_id": {}}})", kind, id));
  };
  // Five messages give three events. All of these name number 4, so kind 11 for the unknown number
  // 5 has left no trace, and the stored kind ends at 11 and not at the later 15.
  for (int kind : {1, 3, 11, 15}) challenge(kind, 4);
  challenge(11, 5);
  EXPECT_THAT(takeLog(), ElementsAre("add 4", "add 4", "change 4"));
  EXPECT_EQ(corps.gage_messages.at(0)->msg_type, 11u);

  const auto invite = [&](int id, int old) {
    push<XMO_Legion_Arena_Message>(fmt::format(R"({{"army_id": 5, "msg_id": {}, "old_msg_id": {}}})", id, old));
  };
  // An old number of 0 replaces nothing. The same invitation again is a change and not a second
  // line. Number 7 names 6 as the one it follows, and it is added before 6 is removed.
  invite(6, 0);
  invite(6, 0);
  invite(7, 6);
  EXPECT_THAT(takeLog(), ElementsAre("add 6", "change 6", "add 7", "remove 6"));
  // Challenge 4 was announced as added twice but stands here once.
  EXPECT_THAT(channel(), ElementsAre(4, 7));
}

TEST_F(Clan, TheFirstOneBringsDiamonds) {
  enterLobby();
  // The money becomes money_current, 130, as it is told. The bonus of 30 is not added on top,
  // which would give 160.
  push<XMO_Army_Join_Succeed>(R"({"army_id": 5, "army_name": "Iron", "army_icon": 2, "money_bonus": 30,
    "money_current": 130, "role_message_id": 4, "has_join_army_bonus": 1, "join_army_time": 1000})");
  EXPECT_EQ(player().money, 130u);
  EXPECT_EQ(player().join_army_time, 1000);
  EXPECT_EQ(corps.id, 5u);
  EXPECT_EQ(corps.info->army_name, "Iron");
  EXPECT_THAT(sent(), ElementsAre(HasSubstr("Army_Message_GetList")));
  // Who else is there is not known yet, but how many.
  push<XMO_Army_Message_List>(R"({"army_id": 5, "total_member": 20})");
  // The list of members is still empty here, so the count has to go on from the 20 that were told:
  // a count of the rows would give a wrong number.
  news(MSG_TYPE_JOIN, 1, R"("sender_id": 9)");
  EXPECT_EQ(corps.info->total_member, 21u);
  // This one has no has_join_army_bonus, and its money_current of 0 must not wipe out the 130.
  push<XMO_Army_Join_Succeed>(R"({"army_id": 6, "money_current": 0, "role_message_id": 5})");
  EXPECT_EQ(player().money, 130u);
}

TEST_F(Clan, TheExpelledLoseAllButTheNotice) {
  enterClan();
  news(MSG_TYPE_CHITCHAT, 1);
  // A team gives LegionTeams an entry, which has to vanish together with the clan.
  push<XMO_Team_Base_Info>(R"({"team_id": 3})");
  takeLog();
  // The channel is emptied first and the notice added after that, otherwise the notice would be
  // lost with the rest. It is a line of the client's own and so gets number -1.
  push<XMO_Army_KickOut>(R"({"army_id": 5, "oper_id": 8, "oper_nickname": "Bob", "oper_time": "2025-01-01"})");
  EXPECT_THAT(takeLog(), ElementsAre("remove all", "add -1", "info 4", "member 4", "refresh"));
  EXPECT_EQ(corps.id, 0u);
  EXPECT_FALSE(corps.info);
  EXPECT_THAT(corps.members, IsEmpty());
  EXPECT_THAT(LegionTeams::instance().legionTeamList, IsEmpty());
  EXPECT_THAT(channel(), ElementsAre(-1));
  // As in the news of a kick, the sender is the one who threw and oper the one thrown out.
  EXPECT_EQ(corps.messages.at(0)->oper_nickname, "Ada");
  EXPECT_EQ(corps.messages.at(0)->sender_nickname, "Bob");

  // Of these two failures only one leaves a line. Its number, -2, follows the -1 of the notice, so
  // the local numbers go on after the clan is gone.
  push<XMO_Army_Join_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_FULL", "oper_id": 8})");
  push<XMO_Army_Join_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_REJECTED", "oper_id": 8})");
  EXPECT_THAT(takeLog(), ElementsAre("add -2"));
}

// What befell the player while away stands in the channel, in the words of those who were there.
TEST_F(Clan, TellsWhoeverWasAway) {
  enterLobby();
  takeLog();
  GameDataManager::requestData(GameDataManager::OFFLINE_MESSAGE_TYPE, true);
  // The type and the subtype choose the line together: type 1 with subtype 1 is a refusal, with
  // subtype 2 an expulsion. Subtype 9 and type 2 match neither and are skipped.
  reply<XMO_Offline_Message>(R"({"messages": [
    {"msg_id": 4, "msg_type": 1, "msg_sub_type": 1, "role_nickname": "Bob", "msg_time": "2025-01-01"},
    {"msg_id": 5, "msg_type": 1, "msg_sub_type": 2, "role_nickname": "Eve", "msg_time": "2025-01-02"},
    {"msg_id": 6, "msg_type": 1, "msg_sub_type": 9}, {"msg_id": 7, "msg_type": 2, "msg_sub_type": 1}]})");
  EXPECT_THAT(takeLog(), ElementsAre("add 4", "add 5"));
  EXPECT_THAT(channel(), ElementsAre(4, 5));
  const auto& [refusal, end] = std::tie(*corps.messages.at(0), *corps.messages.at(1));
  EXPECT_EQ(refusal.msg_type, MSG_TYPE_REFUSE_JOIN);
  // The two kinds use the names the other way round: in a refusal the player is the sender, in an
  // expulsion the player is oper.
  EXPECT_EQ(refusal.sender_nickname + " was turned down by " + refusal.oper_nickname, "Ada was turned down by Bob");
  EXPECT_EQ(end.msg_type, MSG_TYPE_KICK_OUT);
  EXPECT_EQ(end.sender_nickname + " has thrown " + end.oper_nickname + " out", "Eve has thrown Ada out");
}

TEST_F(Clan, AnotherRoleHasAnotherClan) {
  enterClan();
  // A login compares the role numbers: 7 again keeps the clan, while 8 clears it, since clan 5
  // belonged to somebody else.
  push<XMO_Login_Succeed>(R"({"role_id": 7})");
  EXPECT_EQ(corps.id, 5u) << "the session broke, no more";
  push<XMO_Login_Succeed>(R"({"role_id": 8})");
  EXPECT_EQ(corps.id, 0u);
}

TEST_F(Clan, KeepsThePlayersOwnRowTrue) {
  enterClan();
  push<XMO_UserInfo_Change>(R"({"role_nickname": "Eve", "nationality": "FR"})");
  // The exploit is a gain and is added to the row, 20 + 5 = 25, whereas rank_level_new replaces
  // the rank. Neither message names a role, since both are about the player.
  push<XMO_GameResult_200>(R"({"exploit": 5, "rank_level_new": 3})");
  EXPECT_THAT(takeLog(), ElementsAre("member 1", "member 2"));
  const auto& own = *corps.members[0];
  EXPECT_EQ(own.role_nickname, "Eve");
  EXPECT_EQ(own.exploit_score, 25u);
  EXPECT_EQ(own.role_rank_level, 3u);
}

}  // namespace
}  // namespace karvo
