// The chat: what its lines say, where a tap on them leads, and what is sent, read and reported.
#include "lobby/TypedText.h"
#include "lobby/account/Energy.h"
#include "lobby/battles/Battles.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/chat/GlobalChannel.h"
#include "lobby/clan/ClanChannel.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/social/ChatUIBase.h"
#include "screens/social/News.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"
#include "ui/widgets/UITextArea2D.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Feeds the chat with messages from the server and reads back what stands on the screen as short
// strings. The player has role 7 and, after enterClan(), is the one member of clan 5.
class Chat : public Screens {
 protected:
  // A failed ASSERT leaves this helper and not the test that called it.
  void openChat(uint32_t tab) {
    lobbyUI->open(Screen::Chat, {.subMode = tab});
    settle();
    ASSERT_TRUE(ChatUIBase::isReady());
  }
  static ChatUIBase& chat() { return *ChatUIBase::instance(); }
  static UITextArea2D& text() { return chat().at<UITextArea2D>("group/content_text"); }
  static TextField& field() { return chat().at<UIInputText>("group/news_text").textField(); }
  // A view that was not created counts as hidden, the same as one that is invisible.
  static bool isShown(const char* view) {
    const auto* found = chat().child(std::string("group/") + view);
    return found && found->visible();
  }
  // The strings of the language are filled in first, because the dictionary is set from them
  // afterwards. A code such as pt-br becomes string_pt_br, the name of the file and of its
  // mapping.
  void language(const std::string& code) {
    std::string name = "string_" + code;
    std::ranges::replace(name, '-', '_');
    const auto file = readFile(KARVO_ROOT "/assets/data/" + name + ".db");
    ASSERT_TRUE(file) << name;
    StaticDataMapping::instance()->getDataMapping(name)->fill(parseJson(textOf(*file)).value_or(Value()));
    LTOption::setCurrentLanguageCode(code);
    LTOption::setLTDictionary();
  }
  // Sets the clan directly, without a message from the server. The access decides which buttons
  // the player gets in the clan's lines.
  void enterClan(uint32_t access = Corps::ACCESS_FOUNDER) {
    corps.id = 5;
    const auto own = std::make_shared<XMO_Army_Info_members_info>();
    own->role_id = 7;
    own->access = access;
    corps.members = {own};
  }
  // Also empties the sent messages, so whatever a test wants to check must be read before.
  void energy(int number) {
    push<XMO_Energy_Price>(fmt::format(R"({{"energy_current": {}, "energy_max": 10}})", number));
    GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
    frames(1);
    sent();
  }
  // The extra fields follow the text inside the same object and so have to begin with a comma. The
  // words go into the JSON as they are, without escaping.
  void say(uint32_t sender, const std::string& words, const std::string& more = "") {
    push<XMO_Chat_Message>(
        fmt::format(R"({{"msg_type": 1, "sender_id": {}, "msg_matter": "{}" {}}})", sender, words, more));
    frames(1);
  }

  // The lines of the channel, the newest first: its paragraphs, "<" or ">" by the side on which they stand, "*" for a
  // picture.
  static std::vector<std::string> lines() {
    // A paragraph that is neither left nor right gets "-", as the time does. A line of Boris with
    // the time reads "<*[Wolves] Boris<hello-": picture and name, then the words, then the time.
    std::vector<std::string> all;
    for (const auto& item : text().content()->list()->items()) {
      std::string line;
      for (const auto& paragraph : item->paragraphs()) {
        const auto& align = paragraph->style().align;
        line += align == "left" ? "<" : align == "right" ? ">" : "-";
        for (const auto& part : paragraph->parts()) {
          const auto* piece = std::get_if<TextPiece>(&part.item);
          line += piece ? piece->text : "*";
        }
      }
      all.push_back(line);
    }
    return all;
  }
  // Taps the part of the newest line with that text.
  static void tap(const std::string& words) {
    for (const auto& paragraph : text().content()->list()->items().at(0)->paragraphs()) {
      for (const auto& part : paragraph->parts()) {
        const auto* piece = std::get_if<TextPiece>(&part.item);
        if (piece && part.onTap && piece->text.find(words) != piece->text.npos) return part.onTap();
      }
    }
    ADD_FAILURE() << "no link " << words;
  }
  // Presses the newest line's first or second button.
  static void press(size_t index) {
    for (const auto& paragraph : text().content()->list()->items().at(0)->paragraphs()) {
      for (const auto& part : paragraph->parts()) {
        const auto* picture = std::get_if<TextPicture>(&part.item);
        // Pictures with a tap of their own, such as a player's portrait, are links and not
        // counted. The index goes down at each remaining one: for 1 the first is passed over and
        // the second pressed.
        if (!picture || part.onTap || index-- > 0) continue;
        // The button reacts to a full click, so both phases are sent, at a point within it.
        picture->graphic->handlePointer({.phase = PointerPhase::Down}, {5, 5});
        return void(picture->graphic->handlePointer({.phase = PointerPhase::Up}, {5, 5}));
      }
    }
    ADD_FAILURE() << "no such button";
  }

  Corps& corps = Corps::instance();
};

// One row for each mode, with the views that must be visible. Modes 5 and 6 are those of the
// Korean app and need its bundle and the game services; the others are tried without them.
TEST_F(Chat, EachModeShowsItsOwnViews) {
  struct Case {
    uint32_t mode;
    bool hasClan;
    const char* shown;
  };
  for (const auto& one : {
           // The names stand in the order in which the loop below asks for them, each followed by
           // a space.
           Case{2, false, "globle legion news_text content_text "},
           Case{3, false, "globle legion content_text search_button "},
           Case{3, true, "globle legion legion_team news_text content_text "},
           Case{4, true, "globle legion legion_team no_history_text "},
           Case{5, true, "kore_legion kore_legion_team content_text "},
           Case{6, false, "kore_legion kore_legion_team search_button "},
       }) {
    SCOPED_TRACE(fmt::format("mode {}, clan {}", one.mode, one.hasClan));
    const bool isKorea = one.mode > 4;
    world.config.device.hasGameServices = isKorea;
    world.config.device.bundleID = isKorea ? world.config.koreaBundleIDs[0] : "";
    corps.id = one.hasClan ? 5 : 0;
    // Made directly and disposed at the end of each round, so no two modes share an instance.
    const auto made = ChatUIBase::createInstance(ScreenArguments{.mode = one.mode});
    settle();
    std::string shown;
    for (const char* view : {"globle", "legion", "legion_team", "kore_legion", "kore_legion_team", "news_text",
                             "content_text", "search_button", "no_history_text"}) {
      if (isShown(view)) shown += std::string(view) + " ";
    }
    EXPECT_EQ(shown, one.shown);
    made->dispose();
  }
}

TEST_F(Chat, LinesTellWhoSpeaks) {
  openChat(2);
  // Three senders: a stranger with a clan, the player, and somebody whose name and words look like
  // a placeholder. As the newest stands first, the last one said is all[0].
  say(8, "hello", R"(, "sender_nickname": "Boris", "sender_army_id": 3, "sender_army_name": "Wolves")");
  say(7, "hi", R"(, "sender_nickname": "Ada", "sender_army_id": 5, "sender_army_name": "Bears")");
  say(9, "#{playername}", R"(, "sender_nickname": "#{playername}")");
  settle();
  const auto all = lines();
  EXPECT_EQ(all[0], "<*#{playername}<#{playername}") << "typed, not filled in";
  // On the player's own side the portrait comes after the name.
  EXPECT_EQ(all[1], ">Ada*>hi") << "the own line stands right, without the clan";
  EXPECT_THAT(all[2], HasSubstr("<*[Wolves] Boris<hello-")) << "the oldest has the time";
}

// A message counts as new until its channel is open. One that arrives while the player looks at
// the channel is read at once, and the clan's counter stays until its own tab is opened.
TEST_F(Chat, WhatIsInSightIsNotNew) {
  using Counts = ExclamationButtonUIBase;
  enterClan();
  // Nothing has been seen yet, so whatever arrives counts.
  ChatTimes::instance().lastViewGlobeMessages = ChatTimes::instance().lastViewLegionMessages = 0;
  const char* news =
      R"({"army_id": 5, "msg_id": 1, "msg_type": 1, "sender_id": 8, "send_time": "2025-01-01 10:00:00"})";
  push<XMO_Army_Message>(news);
  say(8, "hello");
  EXPECT_EQ(Counts::getNewGlobeMessageCount(), 1u);
  openChat(2);
  say(8, "hello again");
  frames(1);
  EXPECT_EQ(Counts::getNewGlobeMessageCount(), 0u);
  EXPECT_EQ(Counts::getNewLegionMessageCount(), 1u);
  EXPECT_TRUE(isShown("legion/update"));
  openChat(3);
  EXPECT_EQ(Counts::getNewLegionMessageCount(), 0u);
}

// Characters that would break or turn a line become one space each: the tab gives one, the
// carriage return and the line feed two, the escape and the right-to-left mark after c two more.
TEST_F(Chat, WhatOthersTypeIsCutAndCleaned) {
  EXPECT_EQ(typedText("a\tb\r\nc\x1B\u202E"), "a b  c  ");
  EXPECT_EQ(typedText(std::string(600, 'x')).size(), 500u);
  // The limit counts characters and not bytes: the two that remain take three bytes each.
  EXPECT_EQ(typedText("\u6226\u8ECA\u6226", 2), "\u6226\u8ECA");
}

// The clan screen is a fake that opens nothing, and the tests read which arguments it was given.
// The string shows the mode, the page, the key of the player or clan and the chosen button.
TEST_F(Chat, TapsLeadToPlayersAndClans) {
  fake(Screen::Legion, "clan");
  openChat(2);
  say(8, "hello", R"(, "sender_nickname": "Boris", "sender_army_id": 3, "sender_army_name": "Wolves")");
  const auto openedBy = [&](const std::string& link) {
    // Reset before each tap, so a link that opens nothing gives "0: 0  " and not the result of the
    // tap before.
    arguments = {};
    tap(link);
    settle();
    const auto page = arguments.legion ? *arguments.legion : PrevLegion2DStatus();
    return fmt::format("{}: {} {} {}", arguments.mode, page.legion2DUIMode, page.key, page.select_button);
  };
  EXPECT_EQ(openedBy("Boris"), "1: 4 8 personal_button");
  EXPECT_EQ(openedBy("Wolves"), "1: 5 3 legion_button");
  corps.id = 3;
  // The same link as above, but now clan 3 is the player's own.
  EXPECT_EQ(openedBy("Wolves"), "2: 16 3 legion_button") << "the own clan's place in the league";
  say(7, "me", R"(, "sender_nickname": "Ada")");
  EXPECT_EQ(openedBy("Ada"), "1: 4 7 personal_button");

  // The newest line must be one by Boris again, as tap() looks there.
  say(8, "hello", R"(, "sender_nickname": "Boris")");
  push<XMO_Team_Base_Info>(R"({"team_id": 3, "has_self": 1, "members": [{"role_id": 7}]})");
  EXPECT_EQ(openedBy("Boris"), "0: 0  ");
  // Emptied before the question is answered, so the one message counted below is the request to
  // leave the team.
  sent();
  EXPECT_EQ(presenter->answer(), "BATTLE_OUT_TEAM");
  EXPECT_EQ(sent().size(), 1u);
}

// Sending trims the text, empties the field and blocks the button for the time in the setting.
// Text that is typed meanwhile stays in the field but is not sent.
TEST_F(Chat, ALineIsSentOnceAndThenTheButtonRests) {
  settings(R"({"global_block_seconds": 3})");
  openChat(2);
  const auto& button = chat().at<UIButton2D>("group/news_button");
  field().setText("  to battle \n");
  // The submit of the field takes the same way as the button.
  field().signalSubmit.execute();
  EXPECT_THAT(sent(), ElementsAre(HasSubstr(R"("msg_matter":"to battle")")));
  EXPECT_EQ(field().text(), "");
  frames(1);
  EXPECT_TRUE(button.isDisabled());
  field().setText("again");
  chat().onSendClicked();
  EXPECT_THAT(sent(), IsEmpty());
  // Five steps of a second, more than the three in the setting.
  for (int i = 0; i < 5; ++i) pass(1000);
  EXPECT_FALSE(button.isDisabled());

  // Spaces alone are no message; the field is simply emptied.
  field().setText("   ");
  chat().onSendClicked();
  EXPECT_EQ(field().text(), "");
  // Without a connection the text must stay, so that the player need not type it again, and the
  // button does not rest, since nothing was sent.
  lobby->safeCloseConnection();
  field().setText("is anybody there?");
  chat().onSendClicked();
  frames(1);
  EXPECT_EQ(field().text(), "is anybody there?") << "lost with the line";
  EXPECT_FALSE(button.isDisabled());
}

// New lines come in above the ones being read. The scroll position has to move by their height, or
// the text would slide away under the reader.
TEST_F(Chat, NewLinesMoveNobodyWhoReads) {
  openChat(2);
  for (int i = 0; i < 50; ++i) say(8 + i % 2, fmt::format("line {}", i));
  settle();
  // The id of the first line at or below the upper edge and its distance from it, to a tenth.
  // Equal strings mean that the picture has not moved.
  const auto seen = [] {
    const auto& shown = *text().content();
    const auto line = std::ranges::find_if(shown.lines(), [&](auto& one) { return one.y >= shown.scroll(); });
    return fmt::format("{} {:.1f}", line->item->id, line->y - shown.scroll());
  };
  text().scroller().setVerticalScrollPosition(1500);
  const auto before = seen();
  say(8, "one more");
  say(8, "and another");
  frames(2);
  // The channel holds 50 lines: two came in, so the two oldest went.
  EXPECT_EQ(text().content()->list()->items().size(), 50u);
  EXPECT_EQ(seen(), before);
  // At the front the opposite holds, and the newest line comes into view by itself.
  text().moveToHead();
  say(9, "the newest");
  frames(2);
  EXPECT_TRUE(text().isAtFront());
  EXPECT_THAT(lines()[0], HasSubstr("the newest"));
}

// The report must cover what the player saw when the button was pressed. While the question is
// open, new lines are held back; they appear once it is answered, whether or not a report is sent.
TEST_F(Chat, AReportTakesTheLinesInSight) {
  openChat(2);
  for (int i = 1; i <= 30; ++i) say(8 + i % 2, fmt::format("line {}", i));
  settle();
  chat().onReportClicked();
  say(8, "while the player is asked");
  EXPECT_EQ(lines().size(), 30u);
  EXPECT_EQ(presenter->answer(false), "REPORT_CONTENT");
  EXPECT_EQ(lines().size(), 31u);
  // The player said no, so nothing went out.
  EXPECT_THAT(world.network.requests, IsEmpty());

  frames(1);
  chat().onReportClicked();
  presenter->answer();
  frames(1);
  ASSERT_EQ(world.network.requests.size(), 1u);
  const auto report = parseJson(world.network.requests[0]["json_string"]).value_or(Value());
  // Both ends count: from 24 to 30 are seven lines.
  const auto reported = report["index_bottom_msg"].integer() - report["index_top_msg"].integer() + 1;
  EXPECT_EQ(report["index_bottom_msg"].integer(), 30) << "the newest is in sight";
  // How many fit depends on the height of the lines, hence a range and no exact number.
  EXPECT_GT(reported, 3);
  EXPECT_LT(reported, 12);
  // The reported lines vanish for this player, and the rest of the 31 remain.
  EXPECT_EQ(lines().size(), static_cast<size_t>(31 - reported));
  EXPECT_TRUE(text().isAtFront());
}

// Messages 3 and 5 are typed by players, while 4 is news from the arena between them. Reporting
// bans the typed ones and passes over the news.
TEST_F(Chat, TheClansReportsNameOnlyWhatSomebodyTyped) {
  enterClan();
  openChat(3);
  push<XMO_Army_Message>(R"({"army_id": 5, "msg_id": 3, "msg_type": 1, "sender_id": 8, "msg_matter": "hello"})");
  push<XMO_Legion_Arena_Message>(R"({"army_id": 5, "msg_id": 4, "msg_type": 4, "sender_id": 8})");
  push<XMO_Army_Message>(R"({"army_id": 5, "msg_id": 5, "msg_type": 1, "sender_id": 9, "msg_matter": "hi"})");
  // Shares its id with the arena news but is typed. If ids alone were compared, this one would be
  // banned by mistake.
  corps.messages.push_back(make<XMO_Army_Message>(R"({"msg_id": 4, "msg_type": 1})"));  // not in sight
  frames(2);
  chat().onReportClicked();
  presenter->answer();
  EXPECT_TRUE(corps.isMsgBanned(3) && corps.isMsgBanned(5));
  EXPECT_FALSE(corps.isMsgBanned(4));
}

// The line is there for each member, but its two buttons appear for those with enough access. When
// the access changes, the line already on the screen has to gain them.
TEST_F(Chat, RequestsToJoinAreAnsweredInTheirLine) {
  enterClan(Corps::ACCESS_MEMBER);
  openChat(3);
  const char* request =
      R"({"army_id": 5, "msg_id": 3, "msg_type": 4, "sender_id": 8, "sender_nickname": "Boris", "send_time": "x"})";
  push<XMO_Army_Message>(request);
  settle();
  EXPECT_EQ(lines()[0], "<*Boris<MSG_TYPE_REQUEST_JOIN-");
  // The change below names role 7 and must be recognised as the player's own.
  RoleManager::instance().onPlayerLogin("", 7, "");
  push<XMO_Army_Access_Changed>(R"({"role_id": 7, "cur_access": 4})");
  EXPECT_EQ(lines()[0], "<*Boris<MSG_TYPE_REQUEST_JOIN\n**-");
  sent();
  // The portrait is a link and not counted, so this is the second of the two buttons. The answer
  // names message 3.
  press(1);
  EXPECT_THAT(sent(), ElementsAre(HasSubstr("3")));
  // The first answer is still open, so the other button must not send a contrary one.
  press(0);
  EXPECT_THAT(sent(), IsEmpty()) << "one answer is on its way";
}

// Without a clan the tab offers the search for another, and the news of the expulsion is laid out
// below that button so that both can be read.
TEST_F(Chat, WhoeverIsThrownOutReadsOfItBelowTheWayToAnotherClan) {
  enterClan();
  openChat(3);
  push<XMO_Army_KickOut>(R"({"oper_id": 8, "oper_nickname": "Boris"})");
  openChat(3);
  EXPECT_THAT(lines(), ElementsAre(HasSubstr("Boris<MSG_TYPE_KICK_OUT")));
  const auto& search = chat().at("group/search_button");
  EXPECT_TRUE(search.visible());
  EXPECT_GT(text().y(), search.y() + search.height());
}

// An invitation goes through the same obstacles as a tap in the battle list, and then through the
// server's answer to the list itself. The map with level 9 is out of the player's reach, the one
// with level 1 is not.
TEST_F(Chat, AnInvitationLeadsToTheTeamsBattleList) {
  enterClan();
  table("map_info", R"([{"map_id": 9}, {"map_id": 1, "level_required": 1, "sale_in": 7},
    {"map_id": 2, "level_required": 9, "sale_in": 7}])");
  const auto invite = [&](int map, int type, int activity = 0) {
    push<XMO_Legion_Arena_Message>(fmt::format(
        R"({{"army_id": 5, "msg_id": {}, "msg_type": 2, "sender_id": 8, "sender_nickname": "Boris", "team_id": 30,
          "map_id": {}, "battle_type": {}, "activity_id": {}}})",
        map * 100 + type, map, type, activity));
    frames(1);
  };
  fake(Screen::Battle, "battles");
  openChat(3);
  energy(9);
  for (const int type : {5, 8}) {
    invite(2, type);
    press(1);
    EXPECT_EQ(presenter->answer(), "SERVER_ERROR_TEAM_CAN_NOT_JOIN") << "from level 9";
  }
  invite(77, 9);
  press(1);
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_TEAM_CAN_NOT_JOIN") << "a field that nobody knows";
  // The same map as part of an event, this time without energy: the question is then about energy
  // and not about the level.
  invite(2, 5, 12);
  energy(0);
  press(1);
  EXPECT_EQ(presenter->answer(false), "ENERGY_CLICK_CONTENT");
  EXPECT_THAT(sent(), IsEmpty());
  energy(9);

  invite(1, 9);
  press(1);
  // The message that joins names team 30 from the invitation.
  EXPECT_THAT(sent(), ElementsAre(HasSubstr("30")));
  reply<XMO_Team_Base_Join_Result>();
  settle();
  // Battle type 9 of the invitation decides the tab on which the list opens, and the chat is gone
  // by then.
  EXPECT_EQ(Battles::instance().last_select_battle_play_mode, static_cast<uint32_t>(BATTLE_PLAY_MODE::DEATH_MATCH));
  EXPECT_EQ(ExclamationUIBase::instance(), nullptr);
  EXPECT_TRUE(lobbyUI->isOpen(Screen::Battle));
}

// Writes each kind of news in twelve languages, 35 messages for each, and looks for keys or
// placeholders left in the text. A string missing in one language shows up here, with the language
// and the text in the trace.
TEST_F(Chat, AllNewsCanBeReadInEveryLanguage) {
  enterClan();
  RoleManager::instance().onPlayerLogin("", 7, "");
  const auto read = [](const std::string& language, const LegionNewsXMO& message) {
    // Empty for a kind without a text; the ASSERT then ends this one reading and the loops go on.
    const auto news = newsOf(message);
    ASSERT_TRUE(news);
    const auto written = news->text.plain();
    SCOPED_TRACE(language + ": " + written);
    EXPECT_GT(written.size(), 4u);
    for (const char* fault : {"#{", "MSG_", "opername", "legionname"}) EXPECT_EQ(written.find(fault), written.npos);
  };
  for (const char* code : {"en", "de", "es", "fr", "it", "ja", "ko", "pt-br", "ru", "tr", "zh-cn", "zh-tw"}) {
    language(code);
    for (const int kind : {4, 5, 6, 7, 8, 9, 10, 11, 12, 13}) {
      read(code, make<XMO_Army_Message>(fmt::format(
                     R"({{"msg_type": {}, "msg_matter": "5", "sender_id": 8, "oper_nickname": "Boris"}})", kind)));
    }
    for (int kind = 1; kind <= 14; ++kind) {
      read(code,
           make<XMO_Army_Gage_Message>(fmt::format(
               R"({{"msg_type": {}, "gage_army_name": "Wolves", "members": [{{"role_nickname": "Boris"}}]}})", kind)));
    }
    for (int kind = 2; kind <= 12; ++kind) {
      read(code, make<XMO_Legion_Arena_Message>(fmt::format(
                     R"({{"msg_type": {}, "battle_type": 9, "sender_id": 8, "sender_nickname": "Boris",
                       "members": [{{"role_nickname": "Ada"}}]}})",
                     kind)));
    }
  }
  // Back to English for the kind 15, which lies beyond the known ones and gives no news at all.
  language("en");
  EXPECT_FALSE(newsOf(make<XMO_Army_Gage_Message>(R"({"msg_type": 15})")));
}

TEST_F(Chat, NamesStandWhereTheyBelong) {
  enterClan();
  language("en");
  // A challenge with three members, of whom B belongs to the other clan. Kind 11 names the own
  // side, A and C, and kind 12 the other, B.
  const auto gage = [](int kind) {
    return newsOf(make<XMO_Army_Gage_Message>(fmt::format(R"({{"msg_type": {}, "gage_army_name": "Wolves", "members":
      [{{"role_nickname": "A"}}, {{"role_nickname": "B", "is_gage_army": 1}}, {{"role_nickname": "C"}}]}})",
                                                          kind)))
        ->text.plain();
  };
  EXPECT_THAT(gage(11), HasSubstr(": A,C "));
  EXPECT_THAT(gage(12), HasSubstr(": B "));
  const auto told = gage(2);
  // Nothing but the setting changes between the two calls, so a different text must come from it.
  settings(R"({"gage_accept": [9, 8]})");
  EXPECT_NE(gage(2), told) << "for those who may accept";

  // A player may have a name that looks like a placeholder. It has to stay as it is and must not
  // be filled with the name of the clan.
  const auto team = newsOf(make<XMO_Legion_Arena_Message>(
      R"({"msg_type": 8, "battle_type": 8, "activity_id": 3, "match_army_name": "Wolves", "sender_id": 8,
        "members": [{"role_nickname": "A"}, {"role_nickname": "#{legionname}"}]})"));
  EXPECT_EQ(team->text.plain(), "[CLAN BATTLE] Victory over Wolves!\nA\n#{legionname}\n");
  const auto post = newsOf(
      make<XMO_Army_Message>(R"({"msg_type": 11, "msg_matter": "5", "sender_id": 8, "oper_nickname": "Boris"})"));
  // The 5 in the message is a rank, which is written out as its title and not as a number.
  EXPECT_THAT(post->text.plain(), HasSubstr("Boris: " + getDutyString(5)));
}

}  // namespace
}  // namespace karvo
