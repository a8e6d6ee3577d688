// The two channels of the chat: which rows stand there, what they share, and what a report holds.
#include "lobby/chat/GlobalChannel.h"
#include "lobby/clan/ClanChannel.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Fixture that joins the clan's data to the clan channel, with rows that only record what they
// were told to show. A test either fills corps.legion_messages and calls the channel itself, or
// pushes server messages, which reach the channel through the events set here.
class Channel : public Lobby {
 public:
  struct Row : NewsRow {
    explicit Row(int32_t id, bool isNamed = true) : canHaveName(isNamed) { line->id = std::to_string(id); }
    RichItemPtr item() const override { return line; }
    void showDividingLine(bool isShown) override { hasTime = isShown; }
    void showTitle(bool isShown) override { hasName = isShown && canHaveName; }
    void showFlag(bool isShown) override { hasFlag = isShown; }
    void showAnswers(bool isShown) override { hasAnswers = isShown; }
    RichItemPtr line = std::make_shared<RichItem>();
    bool canHaveName, hasTime = false, hasName = false, hasFlag = false, hasAnswers = false;
  };

  Channel() {
    corps.initiate(lobby);
    corps.id = 5;
    // A challenge (XMO_Army_Gage_Message) gets a row that can't show a name, other news one that
    // can.
    channel.createRow = [](const LegionNewsXMO& news) {
      return std::make_unique<Row>(newsId(news), !std::holds_alternative<std::shared_ptr<XMO_Army_Gage_Message>>(news));
    };
    corps.eventAddMessage = [this](const LegionNewsXMO& news) { channel.addLegionNews(news); };
    corps.eventChangeMessage = [this](const LegionNewsXMO& news) { channel.changeLegionNews(news); };
    corps.eventRemoveMessage = [this](const LegionNewsXMO* news) { channel.removeLegionNews(news); };
  }

  // Only the time of day varies, so a word such as "never" gives a send_time that can't be read.
  static LegionNewsXMO line(int id, uint32_t sender, const std::string& time, int kind = MSG_TYPE_CHITCHAT) {
    return make<XMO_Army_Message>(fmt::format(
        R"({{"msg_id": {}, "sender_id": {}, "msg_type": {}, "send_time": "2025-01-01 {}"}})", id, sender, kind, time));
  }
  static LegionNewsXMO challenge(int id, const std::string& time) {
    return make<XMO_Army_Gage_Message>(fmt::format(R"({{"msg_id": {}, "send_time": "2025-01-01 {}"}})", id, time));
  }
  static const Row& view(const NewsList::Row& row) { return static_cast<const Row&>(*row.view); }
  std::string rows() const { return rows(channel.chat_legion_list); }
  // The oldest first, "|" before a time and "!" behind a name; the text itself must agree.
  static std::string rows(const NewsList& channel) {
    std::string all;
    const auto& items = channel.listElement()->items();
    const auto& list = channel.rows();
    EXPECT_EQ(items.size(), list.size());
    for (size_t i = 0; i < list.size(); ++i) {
      const auto& row = view(list[i]);
      // The element list runs the other way, newest first: of four rows, row 0 must be item 3.
      EXPECT_EQ(items[list.size() - 1 - i], row.line);
      all += (row.hasTime ? "|" : "") + row.line->id + (row.hasName ? "!" : "") + " ";
    }
    return all;
  }

  // What the last report said.
  Value report() const {
    if (world.network.requests.empty()) return {};
    return parseJson(world.network.requests.back()["json_string"]).value_or(Value());
  }

  Corps& corps = Corps::instance();
  ClanChannel& channel = ClanChannel::instance();
  const std::vector<NewsList::Row>& list = channel.chat_legion_list.rows();
};

// The oldest row shows a time, and so does a row eight minutes or more after the one before it. A
// name stands on the last row of a run by one sender within such a block.
TEST_F(Channel, NeighboursShareTheirTimeAndName) {
  // A challenge shares the block's time but ends the run, so 1 keeps its name although 3 has the
  // same sender. A line without a readable time joins neither neighbour.
  struct Case {
    const char* what;
    std::vector<LegionNewsXMO> lines;
    const char* rows;
  };
  for (const auto& one : {
           // Gaps count from row to row, not from the start of the block: 3 comes 12:59 after 1
           // but only 7:59 after 2 and stays, while 4 comes 8:01 after 3 and opens a new block.
           Case{"one sender",
                {line(1, 8, "10:00:00"), line(2, 8, "10:05:00"), line(3, 8, "10:12:59"), line(4, 8, "10:21:00")},
                "|1 2 3! |4! "},
           Case{"eight minutes", {line(1, 8, "10:00:00"), line(2, 8, "10:08:00")}, "|1! |2! "},
           Case{"two senders", {line(1, 8, "10:00:00"), line(2, 9, "10:01:00")}, "|1! 2! "},
           Case{"a challenge between",
                {line(1, 8, "10:00:00"), challenge(2, "10:01:00"), line(3, 8, "10:02:00")},
                "|1! 2 3! "},
           Case{"no time", {line(1, 8, "10:00:00"), line(2, 8, "never"), line(3, 8, "10:01:00")}, "|1! |2! |3! "},
       }) {
    corps.legion_messages = one.lines;
    channel.addAllLegionNews();
    EXPECT_EQ(rows(), one.rows) << one.what;
    // The same from the other end.
    channel.removeLegionAllNews();
    // The newest goes in first, and true puts each further line at the old end. Marks must be
    // taken back on the way: 2 is the oldest for a moment and shows the time until 1 arrives.
    for (auto entry = one.lines.rbegin(); entry != one.lines.rend(); ++entry) channel.addLegionNews(*entry, true);
    EXPECT_EQ(rows(), one.rows) << one.what;
  }
}

// Removing a row makes two others neighbours, whose marks must be worked out again. The gaps are
// 4, 3 and 7 minutes: without 2, rows 1 and 3 are 7 minutes apart and stay together; without 2 and
// 3, 14 minutes part 1 from 4.
TEST_F(Channel, WhatGoesJoinsItsNeighbours) {
  const auto all = {line(1, 8, "10:00:00"), line(2, 8, "10:04:00"), line(3, 8, "10:07:00"), line(4, 8, "10:14:00")};
  const auto without = [&](std::initializer_list<int> gone) {
    corps.legion_messages = all;
    channel.addAllLegionNews();
    for (const int id : gone) {
      // Sender and time are blank here, so the row must be found by its kind and number alone.
      const auto entry = line(id, 0, "");
      channel.removeLegionNews(&entry);
    }
    return rows();
  };
  EXPECT_EQ(without({}), "|1 2 3 4! ");
  EXPECT_EQ(without({2}), "|1 3 4! ");
  EXPECT_EQ(without({2, 3}), "|1! |4! ");
  EXPECT_EQ(without({1}), "|2 3 4! ");
  EXPECT_EQ(without({4}), "|1 2 3! ");
  EXPECT_EQ(without({9, 1, 2, 3, 4}), "");
  const auto other = challenge(1, "");
  without({});
  channel.removeLegionNews(&other);
  EXPECT_EQ(list.size(), 4u) << "the number of another kind";
}

TEST_F(Channel, ARowChangesInItsPlace) {
  const auto invitation =
      make<XMO_Legion_Arena_Message>(R"({"msg_id": 3, "sender_id": 9, "send_time": "2025-01-01 11:00:00"})");
  corps.legion_messages = {line(1, 8, "10:00:00", MSG_TYPE_REQUEST_JOIN), line(2, 8, "10:01:00"), invitation};
  channel.addAllLegionNews();
  EXPECT_EQ(rows(), "|1 2! |3! ");
  const auto* before = list[0].view.get();
  channel.chat_legion_list.hasChanged = false;
  channel.changeLegionNews(line(1, 8, "10:00:00", MSG_TYPE_REFUSE_JOIN));
  channel.changeLegionNews(invitation);
  EXPECT_NE(list[0].view.get(), before);
  // After its change the invitation has its name but no time, although 59 minutes part it from 2.
  EXPECT_EQ(rows(), "|1 2! 3! ") << "a team tells whose it is";
  EXPECT_TRUE(channel.chat_legion_list.hasChanged);
}

TEST_F(Channel, FollowsTheClan) {
  push<XMO_Army_Message>(R"({"army_id": 5, "msg_id": 1, "msg_type": 4, "sender_id": 9})");
  push<XMO_Army_Message>(R"({"army_id": 5, "msg_id": 2, "msg_type": 1, "sender_id": 8})");
  EXPECT_EQ(rows(), "|1! |2! ");
  const auto canAnswer = [&] { return view(list[0]).hasAnswers; };
  RoleManager::instance().onPlayerLogin("", 7, "");
  // Only the level of the player's own role, 7, counts: 4 shows the answers, 1 hides them.
  push<XMO_Army_Access_Changed>(R"({"role_id": 7, "cur_access": 4})");
  EXPECT_TRUE(canAnswer());
  push<XMO_Army_Access_Changed>(R"({"role_id": 8, "cur_access": 1})");
  EXPECT_TRUE(canAnswer()) << "somebody else's level";
  push<XMO_Army_Access_Changed>(R"({"role_id": 7, "cur_access": 1})");
  EXPECT_FALSE(canAnswer());

  channel.chat_legion_list.addAllFlags();
  EXPECT_TRUE(view(list[0]).hasFlag);
  channel.chat_legion_list.removeAllFlags();
  EXPECT_FALSE(view(list[0]).hasFlag);

  push<XMO_Army_KickOut>(R"({"oper_id": 8})");
  EXPECT_EQ(rows(), "|-1! ") << "all that is left is the notice";
  corps.eventAddMessage = nullptr;
  channel.renewAllList();
  EXPECT_EQ(rows(), "") << "the chat is closed";
}

TEST_F(Channel, ReportsCarryEverythingAndHideWhatIsMeant) {
  for (const int id : {1, 2, 3, 4, 5}) {
    push<XMO_Army_Message>(fmt::format(
        R"({{"army_id": 5, "msg_id": {}, "msg_type": 1, "sender_id": 8, "sender_rank_level": 3, "msg_matter": "m{}"}})",
        id, id));
  }
  // The report is built from backup_messages, while hiding works on the live lists. The copy
  // therefore has to be set before onGetRemoveList is called.
  corps.backup_messages = corps.messages;
  channel.onGetRemoveList({});
  EXPECT_THAT(report()["msg_list"].list(), IsEmpty());
  EXPECT_EQ(report()["index_top_msg"], Value(0));

  corps.backup_messages = corps.messages;
  // The indexes are positions counted from 0 among the reported lines, here 2 and 3 for the
  // numbers 3 and 4. The lines that aren't named go along too. -7 matches nothing and must not end
  // up banned.
  channel.onGetRemoveList({3, 4, -7});
  ASSERT_EQ(report()["msg_list"].list().size(), 5u);
  EXPECT_EQ(report()["msg_channel"], Value(1));
  EXPECT_EQ(report()["reporter_army_id"], Value(5));
  EXPECT_EQ(report()["msg_list"][4]["msg_matter"], Value("m5"));
  EXPECT_EQ(report()["msg_list"][4]["sender_rank"], Value(3));
  EXPECT_EQ(report()["index_top_msg"], Value(2));
  EXPECT_EQ(report()["index_bottom_msg"], Value(3));
  EXPECT_EQ(corps.messages.size(), 3u);
  EXPECT_EQ(corps.legion_messages.size(), 3u);
  EXPECT_EQ(rows(), "|1! |2! |5! ");
  EXPECT_TRUE(corps.isMsgBanned(4));
  EXPECT_FALSE(corps.isMsgBanned(-7));

  // A full list came while the player was asked.
  corps.backup_messages = corps.messages;
  // 3 was banned by the report above, so only 5 survives from the new list. The copy still holds
  // 1, 2 and 5, which is why the next report has three lines though one is live.
  push<XMO_Army_Message_List>(
      R"({"army_id": 5, "messages": [{"msg_id": 3, "msg_type": 1}, {"msg_id": 5, "msg_type": 1}]})");
  EXPECT_EQ(corps.messages.size(), 1u);
  channel.onGetRemoveList({5});
  EXPECT_EQ(report()["msg_list"].list().size(), 3u);
  EXPECT_THAT(corps.messages, IsEmpty());
  // A number that the copy doesn't hold gives NOT_SET, unlike the empty choice above, which gives
  // 0.
  corps.backup_messages = {make<XMO_Army_Message>()};
  channel.onGetRemoveList({77});
  EXPECT_EQ(report()["index_top_msg"], Value(NOT_SET));
}

// The same for the channel of all players. Its channel and rows hide those of the base, which is
// why the shared function is called as Channel::rows.
class AllPlayers : public Channel {
 public:
  AllPlayers() {
    RoleManager::instance().onPlayerLogin("", 7, "");
    channel.createRow = [](const ChatMessage& message) { return std::make_unique<Row>(message.msg_id); };
  }
  // The message has no msg_id and no readable time: the channel numbers the lines itself, from 1,
  // and groups them by when they arrive.
  void say(uint32_t sender, const std::string& text = "hello", int type = 1) {
    push<XMO_Chat_Message>(fmt::format(
        R"({{"msg_type": {}, "sender_id": {}, "sender_army_id": 3, "msg_matter": "{}", "msg_time": "never"}})", type,
        sender, text));
  }
  std::string rows() const { return Channel::rows(channel.chat_globle_list); }

  GlobalChannel& channel = GlobalChannel::instance();
};

TEST_F(AllPlayers, LinesAreGroupedByTheLocalClock) {
  say(8);
  // One millisecond short of eight minutes keeps 2 with 1. The full 480,000 further down open a
  // new block although the sender stays the same.
  world.clock.advance(479'999);
  say(8);
  say(9);
  EXPECT_EQ(rows(), "|1 2! 3! ");
  world.clock.advance(480'000);
  say(9);
  EXPECT_EQ(rows(), "|1 2! 3! |4! ");
}

TEST_F(AllPlayers, TheNewestFiftyStay) {
  // The two senders take turns, so each row keeps its name. The 51st line pushes out the first,
  // and 2 takes over the time.
  for (int i = 0; i < 51; ++i) say(8 + i % 2);
  EXPECT_EQ(channel.messages().size(), 50u);
  EXPECT_EQ(channel.messages().back().msg_id, 51);
  EXPECT_TRUE(rows().starts_with("|2! 3! ")) << rows();
  EXPECT_EQ(channel.chat_globle_list.rows().size(), 50u);

  // While nobody looks the rows stand still; the next look builds them anew.
  const auto createRow = std::exchange(channel.createRow, nullptr);
  // The messages go on without the rows: 52 comes in and 2 goes out, which shows only after
  // addAllGlobleNews.
  say(8);
  EXPECT_TRUE(rows().starts_with("|2! 3! "));
  channel.createRow = createRow;
  channel.addAllGlobleNews();
  EXPECT_TRUE(rows().starts_with("|3! 4! "));

  // 0 lifts the limit instead of keeping nothing, so 50 lines become 51.
  channel.message_limit_count = 0;
  say(8);
  EXPECT_EQ(channel.messages().size(), 51u);
}

TEST_F(AllPlayers, ALineIsSentUnderThePlayersNameAndShownWhenItComesBack) {
  enterLobby();
  corps.id = 5;
  EXPECT_TRUE(channel.sendChatMessage("to battle"));
  const auto all = sent();
  ASSERT_EQ(all.size(), 1u);
  for (const char* part : {"Chat_Message", "to battle", "Ada"}) EXPECT_THAT(all[0], testing::HasSubstr(part));
  EXPECT_THAT(channel.messages(), IsEmpty());
  lobby->safeCloseConnection();
  EXPECT_FALSE(channel.sendChatMessage("is anybody there?"));
}

TEST_F(AllPlayers, ReportsTakeWhatTheyNameAndGoWhereTheServerSays) {
  for (const char* text : {"one", "two", "three", "four"}) say(8, text);
  say(0, "news", 2);
  const auto reportOn = [&](const std::vector<int32_t>& ids) {
    channel.backup_messages = channel.messages();
    channel.onGetRemoveList(ids);
    return report();
  };
  settings(R"({"Chat": {"ReportAbuseURL": "https://reports.example/abuse"}})");
  // 2 and 3 stand at positions 1 and 2. The news, number 5, is named too but is neither reported
  // nor hidden, so 1, 4 and 5 remain.
  const auto first = reportOn({2, 3, 5});
  EXPECT_EQ(world.network.requests.back().url, "https://reports.example/abuse");
  EXPECT_EQ(first["msg_list"].list().size(), 4u) << "what is no player's line is no evidence";
  EXPECT_EQ(first["index_top_msg"], Value(1));
  EXPECT_EQ(first["index_bottom_msg"], Value(2));
  EXPECT_EQ(first["reporter_role_id"], Value(7));
  EXPECT_EQ(first["msg_list"][0]["sender_army_id"], Value(0));
  EXPECT_EQ(channel.messages().size(), 3u);

  // A file: address is not taken over from the settings; the report goes to the default path
  // instead.
  settings(R"({"Chat": {"ReportAbuseURL": "file:///etc/passwd"}})");
  EXPECT_THAT(reportOn({})["msg_list"].list(), IsEmpty());
  EXPECT_TRUE(world.network.requests.back().url.ends_with("/report_abuse/post.asp"));
  settings("{}");
  EXPECT_EQ(reportOn({77})["index_bottom_msg"], Value(NOT_SET));
  EXPECT_EQ(channel.messages().size(), 3u);
}

}  // namespace
}  // namespace karvo
