// The clan screen: which page opens, what the way back keeps, founding and finding a clan, and the rows of its lists.
#include "lobby/chat/ChatTimes.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "screens/clan/ClanPages.h"
#include "screens/clan/Legion2DCreatUIBase.h"
#include "screens/clan/Legion2DSearchUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using Page = Legion2DUIBase;

// Ada has role 7, and clan 5 where she has one.
class ClanScreen : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    if (IsSkipped()) return;
    // The tests below depend on these numbers: the rank of 2 lets the player found a clan until
    // one test raises it to 3, and the 3 seconds of rest are what the search test waits out.
    settings(R"({"create_army_rank_level": 2, "first_army_diamond": 30, "legion_search_block_seconds": 3})");
    lobbyUI->enterMainUI();
    settle();
  }
  // A page asks for what it shows; these tests leave most of it unanswered.
  void arrive() {
    // Settling comes first, so that the page has sent its requests by the time they are dropped. A
    // test that wants to answer a request must call settle() alone.
    settle();
    presenter->destoryWaiting();
    GameDataManager::instance().cleanAllRequest();
  }
  // There is no instance once the screen has closed, so this and page() may be used only while it
  // is open.
  LegionUIBase& screen() { return *LegionUIBase::instance(); }
  Page& page() { return *screen().LegionContent(); }
  void open(uint32_t type, std::shared_ptr<PrevLegion2DStatus> kept = nullptr) {
    lobbyUI->enterLegionUI(type, false, std::move(kept));
    arrive();
  }
  // Each tap acts on the page the one before it led to, so the page has to arrive in between. The
  // screen is looked up anew for every tap because a tap may replace it.
  void open(std::initializer_list<void (LegionUIBase::*)()> taps) {
    for (const auto tap : taps) {
      std::invoke(tap, screen());
      arrive();
    }
  }
  // A step of the way back as the lobby keeps it. The mode is a plain number here: 1 is the
  // founding form and 2 the search, whose key is the word searched for. It belongs to a screen of
  // type 1 and is used with open(1, ...).
  static std::shared_ptr<PrevLegion2DStatus> state(uint32_t mode, const std::string& key, const std::string& tab,
                                                   double position = 0) {
    auto kept = std::make_shared<PrevLegion2DStatus>();
    kept->parentViewType = 1;
    kept->legion2DUIMode = mode;
    kept->key = key;
    kept->select_button = tab;
    kept->scroller_position = position;
    return kept;
  }
  std::vector<uint32_t> kept() const {
    std::vector<uint32_t> modes;
    for (const auto& one : lobbyUI->prevModeList) modes.push_back(one.legion2DUIMode);
    return modes;
  }
  // So many clans, numbered from 1 on.
  static Shared<XMO_Army_List> clans(uint32_t count) {
    auto list = std::make_shared<XMO_Army_List>();
    for (uint32_t id = 1; id <= count; ++id) {
      // The reference holds for this round only, since the next emplace_back() may move the clans.
      auto& clan = list->armies.emplace_back();
      clan.army_id = id;
      clan.army_icon = 1;
      clan.army_name = fmt::format("Clan {}", id);
      clan.total_member = clan.limit_member = 30;
    }
    return list;
  }
};

TEST_F(ClanScreen, OpensOnThePageThatIsMeant) {
  struct Case {
    const char* what;
    uint32_t type, clan, selected;
    std::shared_ptr<PrevLegion2DStatus> record;
    uint32_t page;
    const char* tab;
  };
  // A kept record wins over the rest, then a chosen page that exists. Failing both, type 1 goes by
  // whether there is a clan, and type 2 opens the rankings. A number such as 99 that names no page
  // here counts as none chosen.
  const Case cases[] = {
      {"a member's own side", 1, 5, NOT_SET, nullptr, Page::MYLEGION_MODE, "legion_button"},
      {"without a clan", 1, 0, NOT_SET, nullptr, Page::STATISTICS_MODE, "personal_button"},
      {"the rankings", 2, 5, NOT_SET, nullptr, Page::SEASON_MY_PERSON_MODE, "personal_button"},
      {"a number that another screen left", 1, 0, 99, nullptr, Page::STATISTICS_MODE, "personal_button"},
      {"founding, as it was chosen", 1, 0, 1, nullptr, Page::CREAT_MODE, "legion_button"},
      {"a kept page", 1, 0, NOT_SET, state(2, "Iron", "search_button"), Page::SEARCH_LEGION_MODE, "search_button"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    // The lobby outlives the screens that open in it, so each case has to clear what the one
    // before left; a leftover choice or step would decide the next page.
    Corps::instance().id = one.clan;
    lobbyUI->prevSelected = one.selected;
    lobbyUI->prevModeList.clear();
    open(one.type, one.record);
    EXPECT_EQ(page().mode(), one.page);
    EXPECT_EQ(screen().select_button(), one.tab);
    // This must be set both ways, as the cases go from type 1 to 2 and back again.
    EXPECT_EQ(Rankings::instance().is_season, one.type == 2);
  }
}

TEST_F(ClanScreen, TheWayBackLeadsPageByPage) {
  // The search with an empty word shows this list, so it can stand at its old position at once,
  // without waiting for the server.
  ClanRecords::instance().army_list = clans(100);
  open(1, state(2, "", "search_button", 660));
  auto* list = page().scrollbar();
  EXPECT_EQ(list->scroller().vertical().position, 660) << "it stands where it was left";
  // A hundred clans make no more than 17 rows: the list builds those near the view, so at 660
  // entry 10 has a row and entry 60 has none.
  EXPECT_LE(list->rowCount(), 17u);
  EXPECT_TRUE(list->row(10));
  EXPECT_FALSE(list->row(60));

  // The first call leaves the search and keeps it. The second leaves the statistics of role 9 and
  // keeps those. The third would keep the same page again and so adds nothing: two steps in all.
  screen().enterStatisticsMode(9);
  arrive();
  screen().enterStatisticsMode(9);
  arrive();
  EXPECT_THAT(kept(), ElementsAre(Page::SEARCH_LEGION_MODE, Page::STATISTICS_MODE));
  screen().enterStatisticsMode(9);
  arrive();
  EXPECT_EQ(kept().size(), 2u) << "the same page twice is one step";

  // Emptied here, so that the check for Army_GetList covers the way back alone.
  sent();
  key(Key::Escape);
  arrive();
  EXPECT_EQ(Rankings::instance().state_id, 9u);
  key(Key::Escape);
  arrive();
  ASSERT_EQ(page().mode(), Page::SEARCH_LEGION_MODE);
  EXPECT_EQ(page().scrollbar()->scroller().vertical().position, 660);
  EXPECT_THAT(sent(), Each(Not(HasSubstr("Army_GetList")))) << "what was found is still there";
  // Both kept steps are used up, so the third Escape closes the screen itself.
  key(Key::Escape);
  arrive();
  EXPECT_FALSE(LegionUIBase::instance());
  EXPECT_TRUE(lobbyUI->isShown("_mainUI"));
}

TEST_F(ClanScreen, ATabBeginsAnewButTheOtherSideOfARankingLeavesTheScreen) {
  open(1);
  // Changing tabs adds no step, however many are tapped, so one Escape is enough to leave.
  open({&LegionUIBase::onLegionButtonClicked, &LegionUIBase::onSearchButtonClicked});
  EXPECT_THAT(kept(), IsEmpty());
  EXPECT_TRUE(screen().at<UIButton>("personal_bar/search_button").isDisabled()) << "the chosen one is lit";
  key(Key::Escape);
  arrive();
  ASSERT_TRUE(lobbyUI->isShown("_mainUI"));

  open(2);
  open({&LegionUIBase::onGlobleButtonClicked});
  EXPECT_EQ(page().mode(), Page::GLOBAL_PERSON_MODE);
  open({&LegionUIBase::onRankLegionButtonClicked});
  EXPECT_EQ(page().mode(), Page::GLOBAL_LEGION_MODE) << "over the same time";
  // The season's button keeps to the side chosen last: after the clans' ranking it leads to the
  // league of clans and not to the players' season.
  open({&LegionUIBase::onSeasonMyButtonClicked});
  EXPECT_EQ(page().mode(), Page::SEASON_LEGION_VS_LEGION_MODE);
  open({&LegionUIBase::onRankPersonalButtonClicked});
  EXPECT_EQ(page().mode(), Page::SEASON_PERSON_MODE) << "from a league to the season";
  EXPECT_THAT(kept(), ElementsAre(Page::SEASON_LEGION_VS_LEGION_MODE));
  // A step is kept, yet one Escape ends at the main screen and not at the league.
  key(Key::Escape);
  arrive();
  EXPECT_TRUE(lobbyUI->isShown("_mainUI"));
}

TEST_F(ClanScreen, SendsToTheTelephonesGameServicesOnlyWhoIsSignedIn) {
  open(1);
  screen().onGameCenterButtonClicked();
  // An empty answer means that no message was shown.
  EXPECT_EQ(presenter->answer(), "") << "a desktop has none";
  configuration().isAndroidDevice = true;
  screen().onAchievementButtonClicked();
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_NOT_LOGIN_GOOGLE");
  // The Android mark is still set from the step before, so the message for Game Center has to come
  // out with both set.
  configuration().isIOSDevice = true;
  screen().onGameCenterButtonClicked();
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_NOT_LOGIN_GAME_CENTER");
}

TEST_F(ClanScreen, TheOwnRowIsPinnedWhileTheListDoesNotShowIt) {
  // A page with a pinned row, whatever class will fill it.
  struct Ranking : Page {
    using Page::Page;
    // Gives the page what the pinning needs: a row named "mylist", 64 high, and a hundred entries
    // whose ids are their index plus 1.
    void load() override {
      auto own = karvo::make<UIViewContainer2D>();
      own->setName("mylist");
      own->setHeight(64);
      addChild(own);
      showRows(100, [](size_t i) { return ClanEntry{.id = static_cast<uint32_t>(i + 1), .icon = 1}; });
    }
  };
  auto& row = const_cast<ClanPage&>(*findClanPage(Page::GLOBAL_LEGION_MODE));
  // This has to be a copy. The row of the table is changed in place and would take a reference
  // along; the copy puts it back at the end for the tests that follow.
  const auto usual = row;
  row.layout = "legion2D_search";
  row.templates.clear();
  row.create = [](LegionUIBase& controller, Page::Mode mode) { return std::make_shared<Ranking>(controller, mode); };
  // Clan 20 is the entry at index 19, far enough down to be out of view at first. The number and
  // the changed row must both be in place before the page opens.
  Corps::instance().id = 20;
  open(2);
  open({&LegionUIBase::onGlobleButtonClicked, &LegionUIBase::onRankLegionButtonClicked});
  auto& list = *page().scrollbar();
  const auto& own = page().at("mylist");
  // Measured while the own row is still pinned, so it is the smaller of the list's two heights.
  const double high = list.height();
  EXPECT_TRUE(own.visible());
  // From entry 15 on, index 19 is in view and the pinned row is not needed. The list grows by 62,
  // a little less than the row's 64.
  list.moveToEntry(15);
  frames(2);
  EXPECT_FALSE(own.visible());
  EXPECT_EQ(list.height(), high + 62) << "the list takes its room";
  const double position = list.scroller().vertical().position;
  // Now index 19 lies above the view, so the row returns and the list shrinks again. The position
  // must still have grown: the change of height may not throw the list back.
  list.moveToEntry(40);
  frames(2);
  EXPECT_TRUE(own.visible());
  EXPECT_EQ(list.height(), high);
  EXPECT_GT(list.scroller().vertical().position, position);
  EXPECT_LE(list.rowCount(), 17u);
  row = usual;
}

// ---- Founding

TEST_F(ClanScreen, AClanNeedsANameOf3To12AndARank) {
  open(1, state(1, "", "legion_button"));
  // Gives back what the player is told if nothing went out, or else the request. Every request is
  // answered with a refusal, so the form stays open for the next name.
  const auto found = [&](const std::string& name) {
    page().at<UIInputText>("creat/name_text").textField().setText(name);
    dynamic_cast<Legion2DCreatUIBase&>(page()).onCreateLegionClicked();
    const auto messages = sent();
    if (messages.empty()) return presenter->answer();
    reply<XMO_Army_Create_Failed>(R"({"failed_description": "SERVER_ERROR_ARMY_ALREADY_IN"})");
    frames(2);
    EXPECT_EQ(presenter->answer(), "SERVER_ERROR_ARMY_ALREADY_IN");
    return messages[0];
  };
  sent();
  // The lengths are 2 and 13 for limits of 3 and 12. By plain count seven of the wide characters
  // would fit and two would be too few, but the first is refused and the second taken, so each
  // weighs more than one.
  EXPECT_EQ(found("Ir"), "ARMY_CREAT_NAME_SHORT");
  EXPECT_EQ(found("Iron Wolves 1"), "ARMY_CREAT_NAME_LONG");
  EXPECT_EQ(found("狼狼狼狼狼狼狼"), "ARMY_CREAT_NAME_LONG");
  // Type and icon are chosen once for both names. That the second request still carries them shows
  // that a refusal does not reset the form.
  dynamic_cast<Legion2DCreatUIBase&>(page()).onTypeCentersClicked();
  dynamic_cast<Legion2DCreatUIBase&>(page()).setLegionIcon(3);
  for (const char* name : {"狼狼", "Iron"}) {
    EXPECT_EQ(found(name), fmt::format(R"(Army_Create {{"army_name":"{}","army_icon":3,"army_mode":2}})", name));
  }
  EXPECT_FALSE(presenter->isCovered());
  EXPECT_EQ(page().at<UIInputText>("creat/name_text").textField().text(), "Iron") << "to be corrected";

  // The rank is set before the form opens, since the form is expected to come up already closed.
  // Only the confirming button is shut; the type can still be chosen.
  settings(R"({"create_army_rank_level": 3})");
  open(1, state(1, "", "legion_button"));
  EXPECT_TRUE(page().at<UIButton2D>("creat/comfirm").isDisabled());
  EXPECT_TRUE(page().at("creat/comfirm/rank").visible()) << "the rank that it takes";
  EXPECT_FALSE(page().at<UIButton2D>("creat/type_centers").isDisabled());
}

TEST_F(ClanScreen, WhoFoundsAClanComesToItsPage) {
  open(1, state(1, "", "legion_button"));
  page().at<UIInputText>("creat/name_text").textField().setText("Iron");
  dynamic_cast<Legion2DCreatUIBase&>(page()).onCreateLegionClicked();
  // The reply carries the number of the new clan. From then on the player is a member, which is
  // what makes the clan's own page the one to show.
  reply<XMO_Army_Create_Succeed>(R"({"army_id": 5, "army_name": "Iron", "army_icon": 1})");
  frames(3);
  frames(3);
  NotificationManager::instance()->update(0, Notification::PRIORITY_HIGH);
  arrive();
  EXPECT_EQ(page().mode(), Page::MYLEGION_MODE);
  EXPECT_THAT(kept(), IsEmpty()) << "there is no way back to the form";
}

// ---- Finding

TEST_F(ClanScreen, SearchesWhatIsTypedAndRestsAWhile) {
  open(1);
  sent();
  screen().onSearchButtonClicked();
  settle();
  // An empty word asks for everything, with the largest 32-bit number as count. A typed word goes
  // out as another search_type and asks for 50.
  EXPECT_THAT(sent(), ElementsAre(R"(Army_GetList {"search_type":2,"keyword":"","count":4294967295})"));
  // The second clan comes without a name and must still get its row.
  push<XMO_Army_List>(
      R"({"armies": [{"army_id": 3, "army_icon": 1, "army_name": "#{x}"}, {"army_id": 4, "army_icon": 1}]})");
  frames(3);
  ASSERT_TRUE(page().scrollbar()->row(1));
  EXPECT_EQ(page().scrollbar()->row(0)->at<UIText>("list_name_text").readable(), "#{x}");

  auto& search = page().at<UIButton2D>("search");
  EXPECT_FALSE(search.isDisabled());
  // This has 16 characters and is refused with a message. A refusal starts no rest, as the search
  // for "Iron" right after it shows.
  page().at<UIInputText>("search_text").textField().setText("sixteen letters!");
  dynamic_cast<Legion2DSearchUIBase&>(page()).onSearchClicked();
  EXPECT_EQ(presenter->answer(), "ARMY_SEARCH_KEYWORD_LONG");
  page().at<UIInputText>("search_text").textField().setText("Iron");
  page().at<UIInputText>("search_text").textField().signalSubmit.execute();
  settle();
  EXPECT_THAT(sent(), ElementsAre(R"(Army_GetList {"search_type":3,"keyword":"Iron","count":50})"));
  // A new search on the same page is not a step, so the page before it is not kept.
  EXPECT_THAT(kept(), IsEmpty());
  frames(2);
  EXPECT_TRUE(page().at<UIButton2D>("search").isDisabled());
  // The disabled button does not stop the Enter key, so the rest has to be checked on that path
  // too.
  page().at<UIInputText>("search_text").textField().signalSubmit.execute();
  EXPECT_THAT(sent(), IsEmpty()) << "Enter rests as well";
  // These frames have to outlast the 3 seconds set in SetUp(); a longer rest there needs more of
  // them.
  for (int i = 0; i < 95; ++i) frames(1);
  EXPECT_FALSE(page().at<UIButton2D>("search").isDisabled()) << "three seconds later";
}

TEST_F(ClanScreen, AStepBackToASearchShowsWhatThatOneFound) {
  auto& records = ClanRecords::instance();
  // The records hold the result of one search together with its word. A step back may use the
  // result only if the word is the same: with "Iron" it does, with "Lion" there it has to ask
  // again.
  records.search_army_list = clans(3);
  records.found_clans_key = "Iron";
  sent();
  open(1, state(2, "Iron", "search_button"));
  EXPECT_THAT(sent(), Each(Not(HasSubstr("Army_GetList"))));
  EXPECT_TRUE(page().scrollbar()->row(2));
  records.found_clans_key = "Lion";  // was searched for since
  open(1, state(2, "Iron", "search_button"));
  EXPECT_THAT(sent(), testing::Contains(HasSubstr(R"("keyword":"Iron")")));
}

TEST_F(ClanScreen, AReplyForAPageThatIsGoneChangesNothing) {
  open(1);
  screen().onSearchButtonClicked();
  // Settled without arrive(), which would drop the very request whose late reply is tested here.
  settle();
  screen().onLegionButtonClicked();
  push<XMO_Army_List>(R"({"armies": [{"army_id": 3}]})");
  settle();
  EXPECT_EQ(page().mode(), Page::CREAT_MODE);
  // The reply belongs to a page that has gone, but the waiting it ends must not stay over the new
  // one.
  EXPECT_FALSE(presenter->isCovered());
}

// ---- Rows

TEST_F(ClanScreen, EditButtonsShowOnlyWhereThePlayerMayAct) {
  // The comma makes open(1) run first, because page() needs an open screen. The row stands by
  // itself and not in a list, so it can be filled with one member after another.
  auto row = karvo::make<Legion2DListUIBase>((open(1), page()), Legion2DListUIBase::MEMBERS_MODE);
  auto& corps = Corps::instance();
  const auto member = [](uint32_t role, uint32_t access) {
    auto one = std::make_shared<XMO_Army_Info_members_info>();
    one->role_id = role;
    one->access = access;
    return one;
  };
  const auto shows = [&](uint32_t own, uint32_t other) {
    // The player has to be among the members too: the own level is changed there before each look,
    // next to that of the member shown.
    corps.members = {member(7, own), member(8, other)};
    row->show(entryOf(*corps.members[1]));
    return row->at("edit_button").visible();
  };
  // Each own level with the member levels it may act on. It is not simply all that are lower:
  // level 4 may act on nobody, not even on level 1. Every level there is gets tried against each.
  for (const auto& [own, below] :
       {std::pair<uint32_t, std::vector<uint32_t>>{9, {8, 5, 4, 1}}, {8, {5, 4, 1}}, {5, {4, 1}}, {4, {}}, {1, {}}}) {
    for (const uint32_t other : Corps::access_vector) {
      EXPECT_EQ(shows(own, other), std::ranges::count(below, other) > 0) << own << " and " << other;
    }
    // The player's own row keeps its button even at levels 4 and 1, where no other row has one.
    row->show(entryOf(*corps.members[0]));
    EXPECT_TRUE(row->at("edit_button").visible()) << "everybody may leave";
  }
  // Role 99 is not among the members, so there is nothing to edit. The state of 2 shows the mark
  // for being in battle.
  row->show({.id = 99, .name = "SERVER_ROOKIE", .onlineState = 2, .duty = "ARMY_MEMBER"});
  EXPECT_FALSE(row->at("edit_button").visible()) << "of another clan";
  EXPECT_TRUE(row->at("onbattle").visible());
}

}  // namespace
}  // namespace karvo
