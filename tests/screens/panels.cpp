// What takes turns at the left of the main screen: the season's leaders and the running events.
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/Billboard.h"
#include "screens/frame/MainSeason.h"
#include "tests/screens/Screens.h"
#include "ui/dialogs/PopUI.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {
namespace {

// Fixture for the two panels at the left of the main screen. Its helpers fetch the panel now
// attached, find the page that stands in the window and let time run in frames.
class Panels : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // The clan screen is replaced before a test can open it; what it was asked to show is then
    // read from the arguments.
    fake(Screen::Legion, "clan");
    lobbyUI->enterMainUI();
    settle();
  }
  template <class Panel>
  Panel& shown(MainUIBase::Panel panel) {
    // Whatever is not the season panel is taken for the billboard. A panel that is absent or no
    // longer attached throws, so a test fails with a message instead of following a null pointer.
    const auto& view =
        panel == MainUIBase::SeasonPanel ? MainUIBase::instance()->mainSeason() : MainUIBase::instance()->billboard();
    if (!view || !view->parent()) throw std::logic_error("no panel");
    return dynamic_cast<Panel&>(*view);
  }
  // The page in the window, by the order of the lists.
  static int inView(const UIView& panel, const char* strip) {
    // The page at x 0, give or take less than 1, is the one in view. While the strip slides there
    // may be none, and the answer is 0. The number comes from the name: "button_03" gives 3.
    const auto pages = panel.at<UIScrollBarView>(strip).views();
    const auto found = std::ranges::find_if(pages, [](const auto* page) { return std::abs(page->x()) < 1; });
    return found == pages.end() ? 0 : std::stoi((*found)->name().substr(std::string("button_").size()));
  }
  // Thirty frames make a second, so 9 seconds are 270 frames; a fraction of a frame is dropped.
  void frameSeconds(double seconds) { frames(static_cast<int>(seconds * 30)); }
};

// Adds a season with three lists, one page each: two of players, of which the second is empty, and
// one of clans with six entries, one more than a page has places for.
class SeasonPanel : public Panels {
 protected:
  void SetUp() override {
    Panels::SetUp();
    // A skip in the base set-up only leaves that function, so it has to be asked for here before
    // the work goes on.
    if (IsSkipped()) return;
    push<XMO_Thumbnail_List>(R"({
      "individual_list": [
        {"title": "A", "rank_info": [{"role_id": 7, "role_nickname": "Ada"}, {"role_id": 8, "role_nickname": "<b>&"}]},
        {"title": "B", "rank_info": []}],
      "legion_list": [{"title": "C", "rank_info": [
        {"army_id": 21, "army_icon": 3, "army_name": "Wolves"}, {"army_id": 22, "army_icon": 1, "army_name": "Owls"},
        {"army_id": 23}, {"army_id": 24}, {"army_id": 25}, {"army_id": 26, "army_name": "sixth"}]}]})");
    settle();
  }
  MainSeasonBase& panel() { return shown<MainSeasonBase>(MainUIBase::SeasonPanel); }
  int page() { return inView(panel(), "bar/season_scrollbar"); }
  // Lists count from 1 and are written with two digits, as in "button_03".
  UIButton2D& place(int list, const std::string& button) {
    return panel().at<UIButton2D>(fmt::format("bar/season_scrollbar/button_{:02}/season/{}", list, button));
  }
};

TEST_F(SeasonPanel, ShowsTheFirstFiveOfEachList) {
  const auto text = [&](int list, const char* button) { return place(list, button).at<UIText>("text").text(); };
  EXPECT_EQ(text(1, "personal_button_1"), "Ada");
  EXPECT_EQ(text(1, "personal_button_2"), "<b>&") << "other players' names are no markup";
  // Only two players are ranked, so the third place shows dashes. The empty second list shows them
  // from the first place on.
  EXPECT_EQ(text(1, "personal_button_3"), "--");
  EXPECT_EQ(text(2, "personal_button_1"), "--");
  EXPECT_EQ(text(3, "legion_button_1"), "Wolves");
  // The sixth clan was sent, but there is no button for it at all.
  EXPECT_EQ(panel().child("bar/season_scrollbar/button_03/season/legion_button_6"), nullptr);
}

TEST_F(SeasonPanel, TurnsByItselfAndByItsButton) {
  EXPECT_EQ(page(), 1);
  // A page stays for more than 9 seconds and has turned by 11.
  frameSeconds(9);
  EXPECT_EQ(page(), 1);
  frameSeconds(2);
  EXPECT_EQ(page(), 2);
  panel().changeSeasonLegionClicked();
  frameSeconds(1);
  EXPECT_EQ(page(), 3);
  // With the second above this makes 9 since the tap, and page 3 is still there; after 12 it has
  // turned. The wait therefore starts anew with the tap, and after the last page comes the first.
  frameSeconds(8);
  EXPECT_EQ(page(), 3) << "a turn by hand puts the next one off";
  frameSeconds(3);
  EXPECT_EQ(page(), 1);

  // A new list takes its place at once and begins anew.
  push<XMO_Thumbnail_List>(R"({"legion_list": [{"title": "C"}]})");
  settle();
  EXPECT_EQ(page(), 1);
  EXPECT_FALSE(panel().at("change_season_legion_button").visible()) << "one page has no next";
  // A message without lists takes the whole panel off the main screen, not just its pages.
  push<XMO_Thumbnail_List>("{}");
  settle();
  EXPECT_EQ(MainUIBase::instance()->child("main_season"), nullptr) << "there is nothing to tell";
}

TEST_F(SeasonPanel, OpensThePlaceTapped) {
  // Clan 21 now counts as the player's own, as player 7 does, so the cases can tell one's own
  // entries from those of others.
  Corps::instance().id = 21;
  struct Case {
    int list;
    const char* button;
    uint32_t mode;           // that the clan screen takes from the navigator
    const char* page;        // … or from the saved one
    std::vector<int> pages;  // on the way back
  };
  constexpr uint32_t own = 4, details = 5, season = 11;
  // One's own entries leave the mode unset and put nothing on the way back. Those of others set a
  // mode and leave one page to return to. Only the player's own profile is handed over with a key,
  // here "7".
  const Case cases[] = {
      {1, "personal_button_1", NOT_SET, "7", {}},
      {1, "personal_button_2", own, "", {season}},
      {3, "legion_button_1", NOT_SET, "", {}},
      {3, "legion_button_2", details, "", {details}},
  };
  for (const auto& [list, button, mode, key, pages] : cases) {
    SCOPED_TRACE(button);
    // Each case starts without saved pages and modes, or those of the case before would be found
    // again in the comparison below.
    lobbyUI->clearPrevModeList();
    lobbyUI->forgetPrevSelected();
    Rankings::instance().state_id = 0;
    place(list, button).onButtonClicked();
    settle();
    EXPECT_TRUE(lobbyUI->isShown("_legionUI"));
    EXPECT_EQ(arguments.mode, SCREEN_MODE::LEGION_PERSONAL);
    EXPECT_EQ(lobbyUI->prevSelected, mode);
    EXPECT_EQ(arguments.legion ? arguments.legion->key : "", key);
    std::vector<int> back;
    for (const auto& page : lobbyUI->prevModeList) back.push_back(static_cast<int>(page.legion2DUIMode));
    EXPECT_EQ(back, pages);
    lobbyUI->enterMainUI();
    settle();
  }
  // Left from the last case, whose second place belongs to clan 22.
  EXPECT_EQ(ClanRecords::instance().army_detail_id, 22u);
  // The fifth place of the first list holds only dashes, and a tap on it must not leave the main
  // screen.
  place(1, "personal_button_5").onButtonClicked();
  EXPECT_TRUE(lobbyUI->isShown("_mainUI")) << "nobody is there";
}

// Fixture for the events. It announces them as the server does and catches what the go button
// opens, so a test can tell by its type which event is in view.
class EventPanel : public Panels {
 protected:
  void announce(const std::vector<int>& types, int seconds = 3600) {
    std::string list;
    for (const int type : types) {
      // The doubled braces come out as single ones in the JSON. The title carries the type, and
      // each event of one call has the same time to live.
      list += fmt::format(R"({}{{"sales_type": {}, "end_seconds": {}, "topic_title": "T{}", "introduction": "I"}})",
                          list.empty() ? "" : ",", type, seconds, type);
    }
    push<XMO_Active_Promotion_List>(R"({"active_map": [)" + list + "]}");
    settle();
    frameSeconds(1);  // the old one slides away, and the new one in
    settle();
  }
  BillboardUIBase& panel() { return shown<BillboardUIBase>(MainUIBase::BillboardPanel); }
  int page() { return inView(panel(), "scrollbar"); }
  // The record is emptied as it is read. A press that opens nothing therefore gives 0 and not the
  // event of the press before.
  uint32_t opened() {
    panel().at<UIButton2D>("go_button").onButtonClicked();
    const auto given = std::exchange(sale, {});
    return given.mode == SCREEN_MODE::PROMOTIONS ? given.type : 0;
  }
  void SetUp() override {
    Panels::SetUp();
    // Opening a sale records the request and hands back a bare pop-up, so the caller gets
    // something to show.
    ScreenTable::instance().row(Screen::Sale).createPopUp = [this](const ScreenArguments& given) {
      sale = given;
      auto popUp = karvo::make<PopUI>();
      popUp->setName("popup");
      return popUp;
    };
  }
  ScreenArguments sale;
};

TEST_F(EventPanel, TurnsAndOpensTheOneInView) {
  EXPECT_EQ(MainUIBase::instance()->billboard(), nullptr);
  announce({7, 8, 17});
  // Type 17 is announced but gets no page, so 7 and 8 are pages 1 and 2.
  EXPECT_EQ(panel().at<UIScrollBarView>("scrollbar").views().size(), 2u) << "the last kind is not shown";
  EXPECT_EQ(opened(), 7u);
  // announce() has already used up some of the first page's time, so 5 seconds more bring the
  // turn. The second page is still there after 8 and has gone by 11.
  frameSeconds(5);
  EXPECT_EQ(page(), 2);
  EXPECT_EQ(opened(), 8u);
  frameSeconds(8);
  EXPECT_EQ(page(), 2);
  frameSeconds(3);
  EXPECT_EQ(page(), 1);
  EXPECT_EQ(opened(), 7u);

  // A renewed one goes to the end.
  announce({7});
  // Event 8 is still there although the second message names only 7: announcements add to the
  // known events and do not replace them. The renewed 7 moves behind it.
  EXPECT_EQ(opened(), 8u);
}

TEST_F(EventPanel, GoesWithTheLastEvent) {
  // It lives for 8 seconds. One has gone in announce(), so after 5 more it is still shown, and
  // after another 5 its time is over.
  announce({5}, 8);
  EXPECT_FALSE(panel().at<UIScrollBarView>("scrollbar").scrollable) << "one page stays";
  frameSeconds(5);
  EXPECT_EQ(page(), 1);
  frameSeconds(5);
  // Both the pointer and the view on the main screen must be gone, or an empty frame would stay.
  EXPECT_EQ(MainUIBase::instance()->billboard(), nullptr);
  EXPECT_EQ(MainUIBase::instance()->child("billboard"), nullptr);
}

}  // namespace
}  // namespace karvo
