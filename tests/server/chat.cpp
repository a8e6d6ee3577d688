/*
 * Starts a host process, logs players in over its port and checks what they read of global chat,
 * clan talk, team and battle news, challenges and reported abuse. Text commands to the host set a
 * scene, and the sessions then send messages or wait for them. The fixture puts Ada and Bob into
 * one clan, while the last test needs no clan and starts a host of its own. News queues up in a
 * session's received list, so a test must read or clear the earlier pieces before it expects a
 * certain next one.
 */
#include "net/packet/Clan.h"
#include "net/packet/Social.h"
#include "system/Json.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

using testing::HasSubstr;

// Two players of one clan, and a robot with them.
struct Chat : testing::Test {
  // The names come first because later news carries them, and Bob can join only with the id that
  // Ada's founding returns.
  Chat() {
    for (auto* player : {&ada, &bob}) {
      (player == &ada ? adaID : bobID) = player->login()->role_id;
      XMO_UserInfo_Change name;
      name.role_nickname = player == &ada ? "Ada" : "Bob";
      player->ask<XMO_UserInfo_Change>(name);
    }
    host.command(fmt::format("rank {} 4", adaID));
    XMO_Army_Create found;
    found.army_name = "Testers";
    found.army_icon = 3;
    found.army_mode = 3;
    XMO_Army_Join join;
    join.army_id = ada.ask<XMO_Army_Create_Succeed>(found)->army_id;
    // Ada and three robots make a team of four even when Bob refuses, so the four asked for here
    // are enough.
    host.command(fmt::format("recruit {} 4", adaID));
    bob.ask<XMO_Army_Join_Succeed>(join);
    // News of the founding and joining would otherwise be taken for the first answer a test waits
    // for.
    ada.received.clear();
    bob.received.clear();
  }
  // What a client would read of the next piece of news.
  static std::string next(Session& player) {
    const auto news = player.wait<XMO_Legion_Arena_Message>();
    return fmt::format("{} {}", news->msg_type, news->sender_nickname);
  }

  // The order matters: the client and the sessions read the host's port while they are built, and
  // members are destroyed in reverse, so the host goes last.
  HostProcess host;
  Client client{host.port};
  Session ada{client, host.port, "ada"};
  Session bob{client, host.port, "bob"};
  uint32_t adaID = 0, bobID = 0;
};

TEST_F(Chat, CarriesTheLongestLineInAnyScript) {
  std::string longest;
  // One character of four bytes in UTF-8, so the line has 125 * 4 = 500 bytes.
  for (int i = 0; i < 125; ++i) longest += "\xF0\x9F\x9A\x9C";
  XMO_Chat_Message line;
  line.msg_matter = longest;
  ada.send(line);
  EXPECT_EQ(bob.wait<XMO_Chat_Message>()->msg_matter, longest);
  XMO_Army_Message talk;
  talk.msg_type = MSG_TYPE_CHITCHAT;
  talk.msg_matter = longest;
  ada.send(talk);
  EXPECT_EQ(bob.wait<XMO_Army_Message>()->msg_matter, longest);

  EXPECT_EQ(host.command("say all Anybody there?"), "done for 1");
  const auto heard = bob.wait<XMO_Chat_Message>();
  EXPECT_EQ(heard->msg_matter, "Anybody there?");
  EXPECT_NE(heard->sender_id, adaID);
  // Given a role instead of "all", the same command speaks to that role's clan, so Bob gets a clan
  // message and no global one.
  EXPECT_EQ(host.command(fmt::format("say {} Only us here", adaID)), "done for 1");
  EXPECT_EQ(bob.wait<XMO_Army_Message>()->msg_matter, "Only us here");
}

// However much is written, whoever comes back reads what is new. Some letters travel as six.
TEST_F(Chat, ListsTheNewestThatOneMessageHolds) {
  XMO_Army_Message talk;
  talk.msg_type = MSG_TYPE_CHITCHAT;
  for (int i = 0; i < 70; ++i) {
    talk.msg_matter = std::string(490, '\x01') + std::to_string(i);
    ada.send(talk);
  }
  const auto news = ada.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList());
  ASSERT_GE(news->messages.size(), 10u);
  EXPECT_EQ(news->messages.back().msg_matter, talk.msg_matter);
}

// An invitation stays one entry for whoever reads it, and tells how far the team is.
TEST_F(Chat, TellsTheClanOfItsTeams) {
  EXPECT_EQ(host.command(fmt::format("invite {} 9", adaID)), "done for 1");
  const auto invitation = ada.wait<XMO_Legion_Arena_Message>();
  EXPECT_EQ(invitation->msg_type, MSG_TYPE_ELAMT_Invite);
  EXPECT_EQ(invitation->battle_type, 9u);
  // Takes Bob's copy of the invitation off the queue, so that his next wait finds his own refusal.
  bob.wait<XMO_Legion_Arena_Message>();

  XMO_Team_Base_Refuse_Join refuse;
  refuse.team_id = static_cast<int32_t>(invitation->team_id);
  bob.send(refuse);
  // Bob sees the invitation itself change, under its old id, while Ada gets his refusal as a
  // separate entry with a new id.
  const auto own = bob.wait<XMO_Legion_Arena_Message>();
  EXPECT_EQ(own->msg_id, invitation->msg_id);
  EXPECT_EQ(own->msg_type, MSG_TYPE_ELAMT_Refuse);
  EXPECT_EQ(own->sender_id, bobID);
  const auto others = ada.wait<XMO_Legion_Arena_Message>();
  EXPECT_NE(others->msg_id, invitation->msg_id);
  EXPECT_EQ(others->sender_id, bobID);
  // Bob refuses twice more. Had either been announced, Ada's next news would carry another id than
  // the invitation's, and Bob's next news would not be Ada's.
  bob.send(refuse);
  bob.ask<XMO_Team_Base_Refuse_Join_Result>(refuse);

  XMO_Team_Base_Join join;
  join.team_id = refuse.team_id;
  ada.send(join);
  const auto joined = ada.wait<XMO_Legion_Arena_Message>();
  EXPECT_EQ(joined->msg_id, invitation->msg_id) << "who refuses again is not heard";
  EXPECT_EQ(joined->msg_type, MSG_TYPE_ELAMT_Join);
  EXPECT_EQ(ada.wait<XMO_Team_Base_Join_Result>()->err_code, 0);
  const auto team = ada.wait<XMO_Team_Base_Info>();
  EXPECT_EQ(team->members.front().role_id, adaID) << "no robot leads a player";
  EXPECT_EQ(next(bob), "3 Ada");

  // The robots fill it, then it goes.
  const auto changesTo = [&](Session& player, uint32_t kind) {
    for (;;) {
      const auto news = player.wait<XMO_Legion_Arena_Message>();
      if (news->msg_id == invitation->msg_id) return news->msg_type == kind;
    }
  };
  EXPECT_TRUE(changesTo(bob, MSG_TYPE_ELAMT_Full));
  ada.send(XMO_Team_Base_Prepare());
  EXPECT_TRUE(changesTo(bob, MSG_TYPE_ELAMT_Prepare));
  EXPECT_TRUE(changesTo(bob, MSG_TYPE_ELAMT_Battle));

  // Whoever comes later reads the same.
  const auto list = ada.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList());
  // The invitation has gone through several types by now but is still one entry, holding the
  // latest type and the whole team.
  const auto& entries = list->legion_arena_messages;
  ASSERT_FALSE(entries.empty());
  EXPECT_EQ(entries[0].msg_id, invitation->msg_id);
  EXPECT_EQ(entries[0].msg_type, MSG_TYPE_ELAMT_Battle);
  EXPECT_EQ(entries[0].members.size(), 4u);
  EXPECT_TRUE(std::none_of(entries.begin(), entries.end(), [&](const auto& entry) {
    return entry.msg_id != invitation->msg_id && entry.sender_id == adaID;
  })) << "her own answer stands in the invitation";
  host.command("finish");
  EXPECT_TRUE(changesTo(bob, MSG_TYPE_ELAMT_COMPLETE));
}

TEST_F(Chat, TellsHowABattleOfClansEnds) {
  host.command(fmt::format("invite {} 8", adaID));
  const auto invitation = bob.wait<XMO_Legion_Arena_Message>();
  XMO_Team_Base_Join join;
  join.team_id = static_cast<int32_t>(invitation->team_id);
  ada.ask<XMO_Team_Base_Join_Result>(join);
  ada.send(XMO_Team_Base_Prepare());
  std::shared_ptr<XMO_Legion_Arena_Message> news;
  // Keeps the last news between calls and waits only while it is of another entry or of a lower
  // type. Steps in between are passed over, which relies on the types rising as the battle goes
  // on.
  const auto next = [&](uint32_t kind) {
    while (!news || news->msg_id != invitation->msg_id || news->msg_type < kind) {
      news = bob.wait<XMO_Legion_Arena_Message>();
    }
    return news->msg_type;
  };
  EXPECT_EQ(next(MSG_TYPE_ELAMT_Battle), MSG_TYPE_ELAMT_Battle);
  EXPECT_FALSE(news->match_army_name.empty());
  EXPECT_FALSE(news->match_members.empty());
  host.command("finish");
  EXPECT_LE(next(MSG_TYPE_ELAMT_Win), MSG_TYPE_ELAMT_Equal);
}

TEST_F(Chat, PlaysAChallenge) {
  EXPECT_EQ(host.command(fmt::format("challenge {}", bobID)), "done for 1");
  std::vector<uint32_t> steps;
  int32_t id = 0;
  while (steps.size() < 5) {
    const auto news = ada.wait<XMO_Army_Gage_Message>();
    // The first round has no id yet and compares the news with itself; each later one must repeat
    // the id of the first.
    EXPECT_EQ(news->msg_id, id ? id : news->msg_id);
    id = news->msg_id;
    steps.push_back(news->msg_type);
    EXPECT_FALSE(news->gage_army_name.empty());
  }
  EXPECT_GE(steps.back(), 11u);
  EXPECT_LE(steps.back(), 13u);
  steps.pop_back();
  EXPECT_THAT(steps, testing::ElementsAre(2, 3, 9, 10));
  EXPECT_EQ(ada.ask<XMO_Army_Message_List>(XMO_Army_Message_GetList())->gage_messages.size(), 1u);
}

TEST_F(Chat, LogsWhatWasReported) {
  Value::List lines;
  for (int i = 0; i < 50; ++i) {
    Value line;
    line.set("sender_id", 300 + i);
    line.set("sender_nickname", fmt::format("Player{}", i));
    line.set("msg_matter", fmt::format("{} {}", i, std::string(400, 'x')));
    lines.push_back(line);
  }
  Value report;
  report.set("msg_list", lines);
  report.set("reporter_role_id", adaID);
  report.set("msg_channel", 0);
  // Both ends count: 20 to 21 selects two lines, those of roles 320 and 321, and the neighbours 19
  // and 22 must stay out of the log.
  report.set("index_top_msg", 20);
  report.set("index_bottom_msg", 21);
  // Reads the file anew at each call, so it can be polled; a file that can't be read counts as
  // empty.
  const auto log = [&] { return std::string(textOf(readFile(host.folder / "errors").value_or(Bytes()))); };
  for (const char* place : {"abuse.asp", "report_abuse/post.asp"}) {
    std::optional<HttpReply> reply;
    const auto request =
        Network::instance()->post(fmt::format("http://127.0.0.1:{}/{}", host.httpPort, place),
                                  {{"json_string", writeJson(report)}}, [&](HttpReply answer) { reply = answer; });
    ASSERT_TRUE(client.until([&] { return reply.has_value(); }));
    EXPECT_EQ(reply->status, 200);
    // The second report, to the other address, has the largest 32-bit number at both ends, which
    // selects none of the 50 lines.
    report.set("index_top_msg", 4294967295u);
    report.set("index_bottom_msg", 4294967295u);
  }
  ASSERT_TRUE(client.until([&] { return log().find("lines: 0") != std::string::npos; }));
  EXPECT_THAT(log(), HasSubstr(fmt::format("abuse reported by role {} in the global chat, lines: 2", adaID)));
  EXPECT_THAT(log(), HasSubstr("abuse by role 320 Player20: 20 x"));
  EXPECT_THAT(log(), HasSubstr("abuse by role 321 Player21: 21 x"));
  EXPECT_THAT(log(), testing::Not(HasSubstr("Player19")));
  EXPECT_THAT(log(), testing::Not(HasSubstr("Player22")));
}

TEST(LivelyChat, RobotsTalkWhileAPlayerIsThere) {
  HostProcess host(true);
  Client client{host.port};
  Session session(client, host.port, "one");
  session.login();
  for (const char* jump : {"skip 0", "skip -10000000"}) {
    host.command(jump);
    // Robot talk from before the jump must not count. After the clock has gone back by ten
    // million, each turn moves it on by just 20, so robots that waited for the old time would stay
    // silent.
    session.received.clear();
    ASSERT_TRUE(client.until([&] {
      host.command("skip 20");
      client.turn();
      return std::any_of(session.received.begin(), session.received.end(),
                         [](const auto& message) { return as<XMO_Chat_Message>(message) != nullptr; });
    })) << jump;
  }
}

}  // namespace
}  // namespace karvo
