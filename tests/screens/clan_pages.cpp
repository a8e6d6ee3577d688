// A clan's own pages: who may do what with whom, how they follow the clan's news, and the shields and battles that open
// over them.
#include "lobby/GameTexts.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/game/Openers.h"
#include "screens/clan/Legion2DDetailsUIBase.h"
#include "screens/clan/Legion2DEditUIBase.h"
#include "screens/clan/Legion2DMyLegionUIBase.h"
#include "screens/clan/LegionFlagChooseBase.h"
#include "screens/clan/LegionHistoryListUIBase.h"
#include "screens/clan/LegionHistoryUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Page = Legion2DUIBase;

// Each case is the player's own level, the member's level and the buttons offered. The text is
// compared as a whole, so the order raise, lower, kick counts. An equal or higher member gives no
// button, kick comes only against level 1, and a number that is no level, such as 3, gives nothing
// on either side. Level 4 may not act even on level 1.
TEST(MemberMenu, OffersWhatTheLevelsAllow) {
  struct Case {
    uint32_t own, member;
    const char* offers;
  };
  const Case cases[] = {{9, 8, "raise lower"},
                        {9, 5, "raise lower"},
                        {9, 4, "raise lower"},
                        {9, 1, "raise kick"},
                        {8, 9, ""},
                        {8, 8, ""},
                        {8, 5, "lower"},
                        {8, 4, "raise lower"},
                        {8, 1, "raise kick"},
                        {5, 8, ""},
                        {5, 5, ""},
                        {5, 4, "lower"},
                        {5, 1, "raise kick"},
                        {4, 1, ""},
                        {1, 1, ""},
                        {9, 3, ""},
                        {3, 1, ""}};
  for (const auto& [own, member, expected] : cases) {
    const auto offered = MemberMenu::offers(own, member);
    std::string names;
    for (const auto& [is, name] :
         {std::pair{offered.raise, "raise"}, {offered.lower, "lower"}, {offered.kick, "kick"}}) {
      // The blank goes in front of each name but the first, so 9 against 1 gives "raise kick" and
      // no button at all gives an empty text.
      if (is) names += (names.empty() ? "" : " ") + std::string(name);
    }
    EXPECT_EQ(names, expected) << own << " and " << member;
  }
}

// Ada has role 7. Bolt, 8, and Cleo, 9, are in her clan, which has the number 5.
class ClanPages : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base SetUp() returns from that function alone, so this one has to look for
    // itself before it touches a lobby that may not have been set up.
    if (IsSkipped()) return;
    settings(R"({"create_army_rank_level": 2, "gage_initiator": [8]})");
    lobbyUI->enterMainUI();
    settle();
  }
  LegionUIBase& screen() { return *LegionUIBase::instance(); }
  // The cast to a reference throws std::bad_cast when the open page is of another class, so each
  // call also checks which page is open.
  template <class T = Legion2DMyLegionUIBase>
  T& page() {
    return dynamic_cast<T&>(*screen().LegionContent());
  }
  uint32_t mode() { return screen().LegionContent()->mode(); }

  // What other pages have asked for is not answered here.
  void forgetRequests() {
    presenter->destoryWaiting();
    GameDataManager::instance().cleanAllRequest();
  }
  // Doubled braces are fmt's way to write one brace. The members stand out of order on purpose,
  // with scores 10, 30 and 20, so a list that reads Ada, Cleo, Bolt has been sorted by score,
  // highest first. The text in more goes between two commas: it has to hold at least one field and
  // end without a comma.
  static std::string clan(uint32_t ownLevel, const std::string& more = R"("army_notice": "")") {
    return fmt::format(R"({{"army_id": 5, "army_name": "Wolves", "army_icon": 3, "army_mode": 2, "limit_member": 30,
      "total_member": 3, {}, "members": [
        {{"role_id": 8, "role_nickname": "Bolt", "access": 4, "exploit_score": 10, "role_account": "b"}},
        {{"role_id": 7, "role_nickname": "Ada", "access": {}, "is_founder": {}, "is_manager": {}, "exploit_score": 30}},
        {{"role_id": 9, "role_nickname": "Cleo", "access": 1, "exploit_score": 20, "role_account": "c"}}]}})",
                       more, ownLevel, ownLevel == 9, ownLevel >= 8);
  }
  // The clan's number has to be set before the screen opens, because it decides whether type 1
  // shows the clan's own page or that of a player without one. Type 2 opens on the rankings even
  // for a member, so there the own clan's page takes a further step.
  void openOwn(uint32_t level = 9, uint32_t type = 1) {
    Corps::instance().id = 5;
    lobbyUI->enterLegionUI(type);
    settle();
    if (type == 2) screen().enterLegionzVsLegionMylegionMode();
    settle();
    answerWith(level);
  }
  // Plays the server's answer to a page that asks for its clan. The last sent() throws away what
  // has gone out so far, so that a test's next sent() holds only what its own step caused.
  void answerWith(uint32_t level) {
    push<XMO_Army_Info>(clan(level));
    settle();
    sent();
  }
  // The fields in more follow msg_type, so they come without a leading comma. The page is given
  // frames to take the message in before a test reads it.
  void news(ArmyNews kind, const std::string& more) {
    push<XMO_Army_Message>(
        fmt::format(R"({{"army_id": 5, "msg_id": 1, "msg_type": {}, {}}})", static_cast<int>(kind), more));
    frames(2);
  }
  std::vector<std::string> names() {
    std::vector<std::string> all;
    // The loop ends at the first index for which the list has no row. Rows that exist but are
    // hidden are passed over, so an index into names() can differ from the row's index in the
    // list.
    for (size_t i = 0; const auto* row = screen().LegionContent()->scrollbar()->row(i); ++i) {
      if (row->visible()) all.push_back(row->at<UIText>("list_name_text").readable());
    }
    return all;
  }
  std::string text(const std::string& view) { return screen().LegionContent()->at<UIText>(view).readable(); }
  // The pencil of the n-th row, then the menu's button.
  void choose(size_t row, void (Legion2DMyLegionUIBase::*button)()) {
    auto& list = *page().scrollbar();
    dynamic_cast<Legion2DListUIBase&>(*list.row(row)).showEdit(&list.row(row)->at<UIButton2D>("edit_button"));
    std::invoke(button, page());
  }
  // The pages on the way back, oldest first.
  std::vector<uint32_t> kept() const {
    std::vector<uint32_t> modes;
    for (const auto& one : lobbyUI->prevModeList) modes.push_back(one.legion2DUIMode);
    return modes;
  }
};

TEST_F(ClanPages, TheOwnPageFollowsTheNews) {
  // Level 1 is the lowest, so the notice button begins disabled and the promotion further down has
  // something to change.
  openOwn(1);
  EXPECT_THAT(names(), ElementsAre("Ada", "Cleo", "Bolt"));
  auto& notice = page().at<UIButton2D>("legion_list/announcement_button");
  EXPECT_TRUE(notice.isDisabled());

  news(MSG_TYPE_JOIN, R"("sender_id": 10, "sender_nickname": "Dora")");
  EXPECT_THAT(names(), ElementsAre("Ada", "Cleo", "Bolt", "Dora")) << "nobody else moves";
  EXPECT_EQ(text("legion_list/members_text"), "4/30");
  // In this news oper_id is the member who goes, here Cleo. The total falls from 4 to 3 with her.
  news(MSG_TYPE_KICK_OUT, R"("oper_id": 9)");
  EXPECT_THAT(names(), ElementsAre("Ada", "Bolt", "Dora"));
  EXPECT_EQ(text("legion_list/members_text"), "3/30");

  // The news is about Ada herself, and the new level arrives as text in msg_matter. Level 8 is
  // enough for the notice but not for editing the clan, which takes 9, so the two buttons must be
  // judged apart.
  news(MSG_TYPE_ACCESS_CHANGED, R"("oper_id": 7, "msg_matter": "8")");
  EXPECT_FALSE(notice.isDisabled()) << "a new leader may write it";
  EXPECT_EQ(text("mylist/mylist_duty_text"), LTString("ARMY_MANAGER"));
  EXPECT_FALSE(page().at("legion_list/edit_button").visible()) << "the founder's";

  // The name is read only after the news of the mode has come as well, so that news must not bring
  // the old name back. The odd characters have to be shown just as they were sent.
  push<XMO_New_LegionName>(R"({"legion_name": "#{x}"})");
  news(MSG_TYPE_MODE_CHANGED, R"("msg_matter": "1,4")");
  EXPECT_EQ(text("legion_list/legion_name_text"), "#{x}");
  EXPECT_EQ(text("legion_list/type_text"), LTString("ARMY_CREAT_MODE_CLOSE"));
}

TEST_F(ClanPages, WhoIsDismissedFindsTheFoundingPage) {
  openOwn();
  // Here oper_id is not the one who goes: Ada, role 7, loses her clan although the message names
  // 8. The news MSG_TYPE_KICK_OUT uses the same field for the member removed.
  push<XMO_Army_KickOut>(R"({"army_id": 5, "oper_id": 8})");
  settle();
  EXPECT_EQ(mode(), Page::CREAT_MODE);
  EXPECT_THAT(kept(), IsEmpty()) << "no way back into the clan";

  // The same dismissal, but with the screen opened from the rankings. There it ends on the search
  // page instead of the founding one. openOwn() puts the clan's number back first.
  openOwn(9, 2);
  push<XMO_Army_KickOut>(R"({"army_id": 5, "oper_id": 8})");
  settle();
  EXPECT_EQ(mode(), Page::SEARCH_LEGION_MODE);
}

TEST_F(ClanPages, MembersRiseFallAndGo) {
  using P = Legion2DMyLegionUIBase;
  openOwn();
  // Row 2 is Bolt at level 4. Raising moves to the next level there is and not by a fixed amount:
  // 4 becomes 5 here, and lowering makes 1 of the same 4 below.
  choose(2, &P::onElevateButtonClicked);
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr(R"("access_value":5)")));
  reply<XMO_Army_SetAccess_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_NO_ACCESS"})");
  settle();
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_ARMY_NO_ACCESS");
  EXPECT_THAT(sent(), IsEmpty()) << "the page stays as it was";
  // A refusal must not cut the page off from the clan's news, so Dora still makes a fourth row.
  news(MSG_TYPE_JOIN, R"("sender_id": 10, "sender_nickname": "Dora")");
  EXPECT_EQ(names().size(), 4u) << "and follows the clan still";

  // Dora was added at the end, so row 2 is still Bolt. The request for level 1 also shows that the
  // refused raise left him at 4; from 5 he would have gone to 4.
  choose(2, &P::onDownButtonClicked);
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr(R"("access_value":1)")));
  reply<XMO_Army_SetAccess_Succeed>();
  settle();
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr("Army_ViewInfo"))) << "the page opens anew";
  // The answer has the first three members again, without Dora, so the row numbers used from here
  // on are those of clan(). Opening the page anew must not put the page itself on the way back.
  answerWith(9);
  EXPECT_THAT(kept(), IsEmpty());

  choose(1, &P::onOutButtonClicked);
  // Declining the question sends nothing, and the menu has to be opened again before the second
  // try.
  EXPECT_EQ(presenter->answer(false), "ARMY_KICK_OUT_CONFIRM");
  EXPECT_THAT(sent(), IsEmpty());
  choose(1, &P::onOutButtonClicked);
  presenter->answer();
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr(R"("role_id":9)")));
  reply<XMO_Army_Kick_Succeed>();
  settle();
  // The page opened anew after the dismissal and needs its members back before a row can be
  // chosen.
  answerWith(9);

  // Row 0 is Ada's own, where the same button means leaving: another question, and Army_Part in
  // place of a dismissal.
  choose(0, &P::onOutButtonClicked);
  EXPECT_EQ(presenter->answer(), "ARMY_LEAVE_CONFIRM");
  EXPECT_THAT(sent(), ElementsAre(testing::HasSubstr("Army_Part")));
  reply<XMO_Army_Part_Succeed>();
  settle();
  EXPECT_EQ(mode(), Page::CREAT_MODE);
  // Nothing may go on waiting over the founding page, or the player could not use it.
  EXPECT_FALSE(presenter->isCovered());
}

TEST_F(ClanPages, TheMenuClosesWithItsPencilAndWithTheList) {
  openOwn();
  // Like choose(), but it stops at the pencil, so the state of the menu itself can be read.
  const auto tap = [&](size_t row) {
    auto& view = dynamic_cast<Legion2DListUIBase&>(*page().scrollbar()->row(row));
    view.showEdit(&view.at<UIButton2D>("edit_button"));
    frames(1);
  };
  const auto open = [&] {
    const bool isSmall = page().at("edit_small").visible(), isBig = page().at("edit_big").visible();
    // "both" is a state of its own, so that a small menu left open beneath the big one fails the
    // test and does not pass for one of them.
    return isSmall && isBig ? "both" : isSmall ? "small" : isBig ? "big" : "";
  };
  // The own row opens the small menu and another member's row the big one. Going from one to the
  // other must close the first; a second tap on the same pencil closes its own.
  tap(0);
  EXPECT_STREQ(open(), "small");
  tap(1);
  EXPECT_STREQ(open(), "big");
  tap(1);
  EXPECT_STREQ(open(), "");
  // Opens the menu once more, since otherwise the news would find it closed already and the last
  // check would prove nothing.
  tap(1);
  news(MSG_TYPE_JOIN, R"("sender_id": 10, "sender_nickname": "Dora")");
  EXPECT_STREQ(open(), "");
}

TEST_F(ClanPages, ARefusedChangeLeavesTheWayBack) {
  openOwn();
  page().onEditClicked();
  settle();
  // The step back is kept as soon as the form opens, before anything is confirmed.
  EXPECT_THAT(kept(), ElementsAre(Page::MYLEGION_MODE));
  auto& edit = page<Legion2DEditUIBase>();
  EXPECT_EQ(text("creat/name_text_show"), "Wolves");
  // The clan came with mode 2, and one tap to this side makes it 3. The icon was not touched and
  // goes out as it came.
  edit.onTypeLeftsClicked();
  edit.onConfirmLegionClicked();
  EXPECT_THAT(sent(), ElementsAre(R"(Army_SetMode {"army_id":5,"army_icon":3,"army_mode":3})"));
  reply<XMO_Army_Set_Mode_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_NO_ACCESS"})");
  settle();
  presenter->answer();
  EXPECT_EQ(mode(), Page::EDIT_LEGION_MODE);
  // The reference taken before the refusal is used again, so the form must still be the same
  // object and not one opened anew.
  edit.onCancelLegionClicked();
  settle();
  EXPECT_EQ(mode(), Page::MYLEGION_MODE);

  page().onEditClicked();
  settle();
  // This time nothing is changed before confirming. Success takes the kept step off again, so that
  // the way back does not lead from the clan's page to that same page.
  page<Legion2DEditUIBase>().onConfirmLegionClicked();
  reply<XMO_Army_SetMode_Succeed>();
  settle();
  answerWith(9);
  EXPECT_EQ(mode(), Page::MYLEGION_MODE);
  EXPECT_THAT(kept(), IsEmpty());
}

TEST_F(ClanPages, AnotherClanTellsWhoItIsAndTakesRequests) {
  lobbyUI->enterLegionUI(1);
  settle();
  forgetRequests();
  // Shows clan 5 over whatever page is open. What is given in more takes the place of the default
  // notice, so a view without army_notice is a clan that has written none.
  const auto view = [&](const std::string& more) {
    screen().enterDetailsMode(5);
    push<XMO_Army_Info>(clan(9, more));
    settle();
    sent();
  };

  // Group 0 leaves the league's text empty even though lvl_serial is 3, and 0 cups hide the season
  // icon. With group 2 the same serial gives the text of ARMY_LEAGUE_2 followed by "#3".
  view(R"("group_type": 0, "lvl_serial": 3, "has_legion_cup": 0)");
  EXPECT_EQ(text("legion_list/legion_vs_legion_text"), "");
  EXPECT_FALSE(screen().LegionContent()->at("legion_list/seasonicon").visible());
  EXPECT_EQ(text("legion_list/announcement"), LTString("AVATAR_EDIT_NO_TIPS"));
  const auto canJoin = [&] {
    return !screen().LegionContent()->at<UIButton2D>("legion_list/join_button").isDisabled();
  };
  EXPECT_TRUE(canJoin());
  // Details are about to open over details. Without this the page being left would be kept, and
  // the last step of the test would lead back to it instead of to the statistics. It is asked for
  // again before the next view.
  screen().setSaveWhenDispose(false);
  screen().enterDetailsMode(5);
  // Only the mode differs from the clan before. The text to replace has to match the spelling in
  // clan() exactly, blank included.
  push<XMO_Army_Info>(replaceFirst(clan(9), R"("army_mode": 2)", R"("army_mode": 1)"));
  settle();
  EXPECT_FALSE(canJoin()) << "it takes nobody";
  screen().setSaveWhenDispose(false);
  view(R"("group_type": 2, "lvl_serial": 3, "has_legion_cup": 4, "army_notice": "#{y}")");
  EXPECT_EQ(text("legion_list/legion_vs_legion_text"), LTString("ARMY_LEAGUE_2") + "  #3");
  EXPECT_TRUE(screen().LegionContent()->at("legion_list/seasonicon").visible());
  EXPECT_EQ(text("legion_list/announcement"), "#{y}");

  // A refusal leaves the player on the details, where the request can be sent again. A request
  // that now waits for an answer closes them once the message is confirmed.
  page<Legion2DDetailsUIBase>().onJoinClicked();
  reply<XMO_Army_Join_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_FULL"})");
  frames(3);
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_ARMY_FULL");
  EXPECT_EQ(mode(), Page::DETAILS_MODE);
  page<Legion2DDetailsUIBase>().onJoinClicked();
  reply<XMO_Army_Join_WaittingResponse>();
  frames(3);
  EXPECT_EQ(presenter->answer(), "ARMY_JOIN_WAITTINGRESPONSE");
  settle();
  EXPECT_EQ(mode(), Page::STATISTICS_MODE) << "back where the player came from";
}

TEST_F(ClanPages, AStepBackToAClanThatIsGoneChangesNothing) {
  lobbyUI->enterLegionUI(1);
  settle();
  forgetRequests();
  screen().enterDetailsMode(5);
  push<XMO_Army_Info>(clan(9));
  settle();
  screen().enterStatisticsMode(9);
  settle();
  forgetRequests();
  // Without the details at hand the step back has to ask the server, which is what lets it fail.
  // Until the answer comes the page of role 9 must stay.
  ClanRecords::instance().army_details = nullptr;  // as if another clan had been looked at since
  screen().stepBack();
  reply<XMO_Army_ViewInfo_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_NOT_EXIST"})");
  settle();
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_ARMY_NOT_EXIST");
  EXPECT_EQ(mode(), Page::STATISTICS_MODE);
  screen().enterSearchLegionMode("", true);
  settle();
  // The first is the page the screen opened on, the second that of role 9. The details that stood
  // between them went with the failed step, so the player is not led to the lost clan again.
  EXPECT_THAT(kept(), ElementsAre(Page::STATISTICS_MODE, Page::STATISTICS_MODE)) << "the page is on the way back again";
}

TEST_F(ClanPages, TheChatShowsAClanAsItIsNow) {
  openClan(6);
  settle();
  push<XMO_Army_Info>(R"({"army_id": 6, "army_name": "Foxes"})");
  settle();
  EXPECT_EQ(mode(), Page::DETAILS_MODE);
  // Clan 6 has just been shown and its details are still at hand, yet opening it from the chat
  // must ask again. Only a step back may do with what is there.
  openClan(6);
  frames(10);
  EXPECT_THAT(sent(), testing::Contains(testing::StartsWith("Army_ViewInfo"))) << "nobody steps back here";
  // By now it is gone: there is no page to stay on but the player's own.
  reply<XMO_Army_ViewInfo_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_NOT_EXIST"})");
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_ARMY_NOT_EXIST");
  settle();
  EXPECT_EQ(mode(), Page::STATISTICS_MODE);
  // The fallback shows Ada's own statistics, role 7.
  EXPECT_EQ(Rankings::instance().state_id, 7u);
}

// ---- What opens over them

TEST_F(ClanPages, TheShieldIsChosenByItsNumber) {
  // The table is out of order and has no 5, so the test can tell an icon's number from its place,
  // both in the table and among the buttons.
  table("army_icon", R"([{"icon_id": 4}, {"icon_id": 2}, {"icon_id": 9}, {"icon_id": 1}, {"icon_id": 3}])");
  std::vector<uint32_t> chosen;
  const auto open = [&](uint32_t flag) {
    auto chooser = karvo::make<LegionFlagChooseBase>(flag, [&](uint32_t one) { chosen.push_back(one); });
    UIViewManager::instance()->createThisDialog(chooser);
    settle();
    return chooser;
  };
  open(2)->onConfirmClicked();
  EXPECT_THAT(chosen, ElementsAre(2u));
  // The first one is the lowest number, 1, and not 4, which the table lists first.
  open(0)->onConfirmClicked();
  EXPECT_THAT(chosen, ElementsAre(2u, 1u)) << "0 is the first one";
  // A number that the table lacks chooses nothing, so confirming must not call back at all.
  open(77)->onConfirmClicked();
  EXPECT_EQ(chosen.size(), 2u) << "there is none";

  const auto chooser = open(2);
  const auto& content = chooser->at("group/content_group/content");
  // The buttons are named by place: there is no icon 5, and the fifth in order is 9. With four to
  // a row it begins the second row, at the left.
  auto& fifth = content.at<UIButton2D>("legion_flag_button_5");
  EXPECT_LT(fifth.x(), 155);
  EXPECT_GT(fifth.y(), 134) << "four to a row";
  chooser->onButtonClicked(&fifth);
  // Icon 2 was chosen when the dialog opened. Taking another has to free its button, and
  // cancelling drops the new choice without a call.
  EXPECT_FALSE(content.at<UIButton2D>("legion_flag_button_2").isDisabled());
  chooser->onCancelClicked();
  EXPECT_EQ(chosen.size(), 2u);
}

TEST_F(ClanPages, BattlesAreListedNewestFirstAndOpenOneAtATime) {
  // The messages come as 3, 5, 4 and must be shown as 5, 4, 3, so row 0 is the draw, row 1 the
  // battle with members and row 2 the defeat.
  const auto history = make<XMO_Legion_Arena_Result_Messages>(R"({"army_name": "Wolves", "army_icon": 1,
    "result_messages": [
      {"msg_id": 3, "msg_type": 9, "battle_type": 8, "score": 1, "lvl_cup": 21, "match_army_icon": 2},
      {"msg_id": 5, "msg_type": 10, "battle_type": 5, "score": 70, "lvl_cup": 2, "match_army_icon": 2},
      {"msg_id": 4, "msg_type": 8, "match_army_icon": 2, "match_army_name": "#{z}", "members": [
        {"role_nickname": "a"}, {"role_nickname": "b"}, {"role_nickname": "c"}, {"role_nickname": "d"},
        {"role_nickname": "e"}]}]})");
  const auto popUp = karvo::make<LegionHistoryUIBase>(history);
  UIViewManager::instance()->createThisDialog(popUp);
  settle();
  std::vector<LegionHistoryListUIBase*> rows;
  for (auto& row : popUp->at("group/content_group/content").children()) {
    rows.push_back(dynamic_cast<LegionHistoryListUIBase*>(row.get()));
  }
  // Stops the test here, since the lines below index the rows without asking.
  ASSERT_EQ(rows.size(), 3u);
  const auto read = [&](size_t row, const char* view) { return rows[row]->at<UIText>(view).readable(); };
  EXPECT_EQ(read(0, "normal_mode/my_corps_score"), "70");
  EXPECT_EQ(read(0, "normal_mode/my_corps_result"), "DRAW");
  EXPECT_EQ(read(1, "normal_mode/matching_corps_name"), "#{z}");
  // For battle_type 8 the cups, 21, stand in place of the score, 1. Row 0, with battle_type 5,
  // shows its score of 70 and not its 2 cups.
  EXPECT_EQ(read(2, "normal_mode/my_corps_score"), "21") << "cups";
  EXPECT_EQ(read(2, "normal_mode/my_corps_result"), "LOSE");
  EXPECT_EQ(read(2, "normal_mode/matching_corps_result"), "WIN");

  const auto places = [&] {
    std::vector<double> all;
    for (const auto* row : rows) all.push_back(row->y());
    return all;
  };
  // A closed row takes 70 and an open one 200. With the first open the others begin at 200 and
  // 270; opening the second closes the first, so it begins at 70 and the third at 70 + 200 = 270.
  EXPECT_THAT(places(), ElementsAre(0, 70, 140));
  rows[0]->onLegionHistoryButtonClicked();
  EXPECT_THAT(places(), ElementsAre(0, 200, 270));
  rows[1]->onLegionHistoryButtonClicked();
  EXPECT_THAT(places(), ElementsAre(0, 70, 270));
  EXPECT_EQ(rows[0]->mode(), LegionHistoryListUIBase::NORMAL_MODE);
  // Members are numbered from 1, so the fourth is "d".
  EXPECT_EQ(read(1, "detailed_mode/my_corps_member_4"), "d");
  rows[1]->onDetailedClicked();
  EXPECT_THAT(places(), ElementsAre(0, 70, 140));
}

}  // namespace
}  // namespace karvo
