// The rankings of players and clans, and the pop-up on the leagues of clan battles.
#include "lobby/clan/Rankings.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "screens/clan/LegionUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

// Drives the ranking pages through the lobby and reads back what they show. SetUp opens the
// rankings once; from then on open() changes the page, answer() plays the server's toplist, and
// text() and prizes() read the result. Opening a page and answering it are separate steps, so a
// test can look at the requests in between.
class RankingPages : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // Skipping in the base's SetUp returns from that function only, so without this check the
    // lobby would be used although the test is off.
    if (IsSkipped()) return;
    // The tests count on these numbers: requests are expected to ask for 100 rows, and a clan at
    // place 150 has to read "100+".
    settings(R"({"max_toplist_rank": 100, "season_next_cup_max": 3, "first_army_diamond": 30})");
    lobbyUI->enterLegionUI(SCREEN_MODE::LEGION_RANKINGS);
    load();
    // Drops the messages of the opening, so that a test finds its own requests only.
    sent();
  }
  // Until its files are there; the server may still be asked.
  void load() {
    // One round is not enough, since a delivered file can lead to further tasks. Each round
    // finishes the work, hands over its results and lets a frame react to them.
    for (int i = 0; i < 20; ++i) {
      world.app.find<Tasks>()->finish();
      world.app.find<Tasks>()->deliver();
      frames(1);
    }
  }
  // Leaves the page that waits, for another one.
  Legion2DUIBase& open(void (LegionUIBase::*enter)(), const std::string& toplist = "{}") {
    // The reply goes out before the new page is entered, so it serves the page that is still open.
    // The new page has had no reply when open() returns; the test gives it with answer().
    answer(toplist);
    (LegionUIBase::instance()->*enter)();
    load();
    return page();
  }
  void answer(const std::string& toplist) {
    reply<XMO_Toplist_List>(toplist);
    frames(3);
    settle();
  }
  // Looked up on each call, because entering another page can change the content. Take it again
  // after open() instead of keeping the reference.
  Legion2DUIBase& page() { return *LegionUIBase::instance()->LegionContent(); }
  std::string text(const std::string& view) { return page().at<UIText>(view).readable(); }
  // Of those in sight, from the left: "number range".
  std::vector<std::string> prizes() {
    std::vector<std::string> shown;
    // The slots are numbered from the right, so counting down reads them from the left. The slot
    // number stays in the text to make gaps visible.
    for (int slot = 5; slot > 0; --slot) {
      const auto& view = page().at(fmt::format("season_list/bonus_{}", slot));
      if (!view.visible()) continue;
      // Names are looked up below the slot's own view, not from the page.
      const auto part = [&](const char* name) { return view.at<UIText>(name).readable(); };
      // The two range texts are joined without a space, so it makes no difference which of them
      // holds the range.
      shown.push_back(
          fmt::format("{}: {} {}{}", slot, part("text"), part("ranking_small_text"), part("ranking_big_text")));
    }
    return shown;
  }
};

TEST_F(RankingPages, AskForWhatTheyShow) {
  struct Case {
    void (LegionUIBase::*enter)();
    const char* request;
  };
  using L = LegionUIBase;
  // Each fragment is written without spaces and is only a part of the request, so other fields may
  // change without breaking the case.
  const Case cases[] = {{&L::enterGlobalLegionMode, R"("army_start":1,"army_count":100)"},
                        {&L::enterGlobalPersonMode, R"("role_start":1,"role_count":100)"},
                        {&L::enterSeasonLegionMode, R"("is_season":1)"},
                        {&L::enterSeasonTopPersonMode, R"("is_group":1)"}};
  for (const auto& [enter, request] : cases) {
    open(enter);
    std::string asked;
    for (const auto& message : sent()) {
      // A later match overwrites an earlier one, so the last toplist request counts.
      if (message.starts_with("Toplist_GetList")) asked = message;
    }
    asked.erase(std::remove(asked.begin(), asked.end(), ' '), asked.end());
    EXPECT_NE(asked.find(request), std::string::npos) << asked;
  }
}

TEST_F(RankingPages, ShowTheOwnLeague) {
  // The four prizes of type 1 take slots 4 to 1 in their order, while the entry of type 2 is not
  // among them. 25999 is cut to 25K, not rounded, and 49 hours read 2d1h. Type 77 would have slot
  // 1, which stays hidden.
  answer(R"({"main_group": 3, "secondary_group": 2, "next_main_group": 3, "next_secondary_group": 1, "role_serial": 9,
    "role_nickname": "Ada", "role_rank_exploit": 50,
    "rank": [{"role_id": 5, "exploit": 10}, {"role_id": 7, "exploit": 50}, {"role_id": 6, "exploit": 70}],
    "season_groups": [{"main_group": 3, "secondary_group": 2, "reward_type": 1, "reward_number": 30},
                      {"main_group": 2, "secondary_group": 2, "reward_type": 1, "reward_number": 40}],
    "season_nexts": [{"type": 2, "start_index": 1, "end_index": 1, "reward_number": 1},
      {"type": 1, "start_index": 1, "end_index": 1, "reward_type": 1, "reward_number": 10000},
      {"type": 1, "start_index": 2, "end_index": 3, "reward_type": 1, "reward_number": 25999},
      {"type": 1, "start_index": 4, "end_index": 9, "reward_type": 14, "reward_number": 49},
      {"type": 1, "start_index": 9, "end_index": 10, "reward_type": 77}]})");
  EXPECT_EQ(prizes(), (std::vector<std::string>{"4: 10,000 1-1", "3: 25K 2-3", "2: 2d1h 4-9"}))
      << "the last one has no picture";
  // With a score of 50 only the 70 is ahead, which makes place 2, although role_serial says 9.
  EXPECT_EQ(text("mylist/mylist_rank_text"), "2") << "by its score, whatever the server counted";
  // Taken from the season group that matches both numbers of the own league, 3 and 2. The 40
  // belongs to 2 and 2, so comparing the second number alone would not do.
  EXPECT_EQ(text("season_list/personal_reward/value_text"), "30");
  // No range in the reply reads 1-3; its end agrees with the season_next_cup_max of 3 from SetUp.
  EXPECT_EQ(text("season_list/personal_next_cup/value_text"), "1-3");
  const auto& list = *page().scrollbar();
  // The type has to match exactly: an int with the same value would fail here.
  EXPECT_EQ(list.row(0)->at("member_button").param1.type(), typeid(uint32_t));
  // The reply lists the scores as 10, 50, 70, yet the first row is player 6 with 70, so the list
  // is in order of score.
  EXPECT_EQ(UIView::paramAs<uint32_t>(list.row(0)->at("member_button").param1), 6u);
  EXPECT_FALSE(page().at("mylist").visible()) << "the list shows it";
}

TEST_F(RankingPages, CloseUpAfterAPrizeForTheSecond) {
  open(&LegionUIBase::enterSeasonPersonMode);
  // Three entries would fill slots 3, 2 and 1. As the second range ends at place 2, that prize
  // moves to slot 1, slot 2 stays empty and the range 3-9 is left out.
  answer(R"({"season_nexts": [{"type": 1, "start_index": 1, "end_index": 1, "reward_number": 5},
    {"type": 1, "start_index": 2, "end_index": 2, "reward_number": 4},
    {"type": 1, "start_index": 3, "end_index": 9, "reward_number": 3}]})");
  EXPECT_EQ(prizes(), (std::vector<std::string>{"3: 5 1-1", "1: 4 2-2"}));
  open(&LegionUIBase::enterSeasonPersonMode);
  answer(R"({"season_nexts": [{"type": 1, "start_index": 1, "end_index": 1, "reward_number": 5}]})");
  EXPECT_TRUE(prizes().empty()) << "a single one is not shown";
}

TEST_F(RankingPages, KeepTheirPlaceOnTheWayBack) {
  // Makes clan 21 the player's own, the same id as in the replies below.
  Corps::instance().id = 21;
  LegionUIBase::instance()->selectButton(LegionUIBase::LEGION_BUTTON);
  const std::string others = R"("army_id": 21, "army_serial": 150, "army_name": "Wolves", "army_icon": 2)";
  std::string clans;
  // Ids 101 to 200 get the places 1 to 100, so clan 105, visited later, is fifth. The own clan 21
  // is not among them, which is why its separate row must show.
  for (int i = 1; i <= 100; ++i) {
    clans += fmt::format(R"({}{{"army_id": {}, "serial_number": {}, "army_icon": 1}})", i > 1 ? "," : "", 100 + i, i);
  }
  open(&LegionUIBase::enterGlobalLegionMode);
  answer("{" + others + R"(, "army": [)" + clans + "]}");
  auto& list = *page().scrollbar();
  // A hundred entries share a few row views, so a row's index is not an entry's index.
  EXPECT_LE(list.rowCount(), 17u);
  EXPECT_EQ(text("mylist/mylist_rank_text"), "100+");
  EXPECT_TRUE(page().at("mylist").visible());
  list.moveToEntry(60);
  frames(3);
  const auto entryAtTop = [&] {
    const auto& shown = *page().scrollbar();
    // The scroll position is turned back into layout units before it is divided by the row height
    // of 66. The cast drops the rest, so a row that is partly scrolled out still counts as the top
    // one.
    return static_cast<int>(shown.getAntiAdaptY(shown.scroller().vertical().position) / 66);
  };
  EXPECT_EQ(entryAtTop(), 60);

  // Goes to a clan's details and back, and tells whether the way back asked the server for
  // anything.
  const auto lookAtAClan = [&] {
    LegionUIBase::instance()->enterDetailsMode(105);
    load();
    reply<XMO_Army_Info>(R"({"army_id": 105})");
    frames(3);
    settle();
    // Forgets the requests of the details page; what sent() holds after this comes from the way
    // back.
    sent();
    EXPECT_TRUE(LegionUIBase::instance()->stepBack());
    load();
    return !sent().empty();
  };
  EXPECT_FALSE(lookAtAClan()) << "everything is there already";
  EXPECT_EQ(entryAtTop(), 60);
  // Another ranking was looked at since.
  Rankings::instance().toplistRequest.clear();
  EXPECT_TRUE(lookAtAClan());
  answer("{" + others + R"(, "army": [)" + clans + "]}");
  // The place has to outlast the wait for the new list too.
  EXPECT_EQ(entryAtTop(), 60);
}

TEST_F(RankingPages, InviteWhoeverHasNoClan) {
  LegionUIBase::instance()->enterLegionVsLegionMode();
  answer("{}");
  load();
  settle();
  EXPECT_TRUE(page().at("legion_arena").visible());
  EXPECT_FALSE(page().at("season_list").visible());
  EXPECT_TRUE(page().at("mylist/mylist_introduction_text").visible());
  EXPECT_FALSE(page().at("mylist/my_legion_button").visible());
  // Without a clan there is no league to ask for, so the request must not go out at all.
  for (const auto& message : sent()) EXPECT_FALSE(message.starts_with("Legion_Vs_Legion_GetList")) << message;
}

TEST_F(RankingPages, ShowTheClanLeague) {
  Corps::instance().id = 21;
  LegionUIBase::instance()->enterLegionVsLegionMode();
  answer("{}");
  load();
  // The own clan comes second in the reply but has 7 cups against 3, hence place 1. The two
  // rewards fill slots 2 and 1.
  reply<XMO_Legion_Vs_Legion_List>(R"({"army_id": 21, "legion_group_type": 4, "army_icon": 2, "lvl_cup": 7, "army": [
    {"army_id": 20, "lvl_cup": 3, "army_icon": 1}, {"army_id": 21, "lvl_cup": 7, "army_icon": 2}],
    "rewards": [{"start_index": 1, "end_index": 1, "reward_type": 0, "reward_value": 60},
                {"start_index": 2, "end_index": 3, "reward_type": 0, "reward_value": 30}]})");
  frames(3);
  settle();
  EXPECT_EQ(text("mylist/mylist_rank_text"), "1");
  EXPECT_EQ(prizes(), (std::vector<std::string>{"2: 60 1-1", "1: 30 2-3"}));

  // A clan that has never fought has no league.
  LegionUIBase::instance()->enterLegionVsLegionMode();
  load();
  // Group type 0 with a valid clan id must lead to the same invitation as having no clan.
  reply<XMO_Legion_Vs_Legion_List>(R"({"army_id": 21, "legion_group_type": 0, "army_icon": 2})");
  frames(3);
  settle();
  EXPECT_TRUE(page().at("legion_arena").visible());
  EXPECT_FALSE(page().at("season_list").visible());
}

TEST_F(RankingPages, TellWhoRisesAndWhoFalls) {
  // Stored directly, before the pop-up opens, so no reply is needed. Group 2 is left out on
  // purpose to cover a league without an entry.
  ClanRecords::instance().legionVsLegionList = make<XMO_Legion_Vs_Legion_List>(R"({"rise_fall_datas": [
    {"group": 5, "rise_start_index": 1, "rise_end_index": 3},
    {"group": 3, "rise_start_index": 1, "rise_end_index": 2, "fall_start_index": 8, "fall_end_index": 9},
    {"group": 1, "fall_start_index": 7, "fall_end_index": 9, "rise_end_index": 5},
    {"group": 6, "rise_start_index": 1, "rise_end_index": 3}]})");
  answer("{}");
  lobbyUI->enterLegionVsLegionIntroduceUI();
  settle();
  const auto& group = window->at("legion_vs_legion_introduce/group");
  const auto row = [&](const char* name) {
    const auto& view = group.at(name);
    // A hidden row reads as empty, so a text left over in a view that is out of sight does not
    // count.
    return view.visible() ? view.at<UIText>("value").text() : "";
  };
  EXPECT_EQ(row("rise_group_5"), "1-3");
  EXPECT_EQ(row("fall_group_5"), "");
  EXPECT_EQ(row("rise_group_3") + " " + row("fall_group_3"), "1-2 8-9");
  EXPECT_EQ(row("rise_group_2") + row("fall_group_2"), "");
  // Group 1 has a rise_end_index of 5 but no start, so its rise row stays hidden and only the fall
  // of 7-9 is left.
  EXPECT_EQ(row("rise_group_1") + " " + row("fall_group_1"), " 7-9") << "half a range is none";
  EXPECT_EQ(group.at("fall_group_1").y(), group.at("rise_group_1").y()) << "it takes the free place";
}

}  // namespace
}  // namespace karvo
