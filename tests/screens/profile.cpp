// A player's profile: figures, what only its owner may change, and where its buttons lead.
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/social/Statistics2DUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"

namespace karvo {
namespace {

using testing::ElementsAre;

// Seven shots with three hits, a distance of 800, and neither a signature nor a tank; the first
// test shows what the page makes of them.
constexpr char stranger[] = R"({"role_id": 9, "nickname": "Bob", "nationality": "DE", "level": 3, "rank_level": 4,
  "army_id": 5, "army_icon": 2, "army_name": "Testers", "main_group": 4, "secondary_group": 2, "season_exploit": 30,
  "fire_count": 7, "score_count": 3, "run_distance": 800, "total_killed": 12, "has_person_cup": 2})";

// Fixture for the profile page inside the clan screen. Opening it sends a request, and the page
// fills when the server's answer comes, so the helpers wait for the request before they reply.
class Profile : public Screens {
 protected:
  // Opens it and answers what it asks.
  Statistics2DUIBase& open(uint32_t role, const std::string& data) {
    // The player to show and the page to open are left in shared state, which the clan screen
    // reads as it opens. Both must be set before the call.
    Rankings::instance().state_id = role;
    lobbyUI->prevSelected = Legion2DUIBase::STATISTICS_MODE;
    lobbyUI->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL);
    answer<XMO_State_Data>("State_Get_Data", data);
    return page();
  }
  // Once the client has asked for it, which it does when its files are there.
  template <class Message>
  void answer(const std::string& request, const std::string& data) {
    // Each look empties the list of sent messages, so an old request is never answered twice.
    // Messages of other kinds are lost on the way, and a test cannot look for them afterwards.
    const auto isAsked = [&] {
      return std::ranges::any_of(sent(), [&](const auto& message) { return message.starts_with(request); });
    };
    // Waits for at most 400 frames, finishing and delivering the loading tasks in each. If the
    // request never comes the reply is sent all the same, and the expectations of the test then
    // fail.
    for (int i = 0; i < 400 && !isAsked(); ++i) {
      world.app.find<Tasks>()->finish();
      world.app.find<Tasks>()->deliver();
      frames(1);
    }
    reply<Message>(data);
    frames(2);
  }
  static Statistics2DUIBase& page() {
    // Throws when the clan screen shows some other page than the statistics.
    return dynamic_cast<Statistics2DUIBase&>(*LegionUIBase::instance()->LegionContent());
  }
  static std::string text(const std::string& view) { return page().at<UIText>("content/" + view).readable(); }
  static bool isShown(const std::string& view) { return page().at("content/" + view).visible(); }
};

TEST_F(Profile, ShowsWhatAPlayerHasDone) {
  open(9, stranger);
  EXPECT_EQ(text("top/name_text"), "Bob");
  EXPECT_EQ(text("kills_text"), "12");
  // 3 / 7 is 42.86 percent, which is cut and not rounded to 43.
  EXPECT_EQ(text("destroyavg_text"), "42%") << "3 of 7, rounded down";
  // 800 divided by 1000 with one decimal, and the key of the unit right behind it.
  EXPECT_EQ(text("miles_text"), "0.8STATS_MILES_UNIT");
  EXPECT_EQ(text("top/personal_text"), "ARMY_LEAGUE_4 II");
  EXPECT_EQ(text("top/legion_text"), "Testers");
  // A stranger without a signature gets this notice, while the owner is invited to write one.
  EXPECT_EQ(text("top/signature"), "STATS_NO_SIGNTURE");
  EXPECT_FALSE(isShown("top/edit_button"));
  EXPECT_FALSE(isShown("top/legion_tips_text"));
  EXPECT_TRUE(isShown("top/seasonicon_1_count_text"));
  EXPECT_EQ(text("top/seasonicon_1_count_text"), "X2");
  EXPECT_TRUE(isShown("top/seasonicon_2_no_count"));
  EXPECT_FALSE(isShown("tank_photo")) << "of no tank";
}

TEST_F(Profile, WhatOthersTypeStaysOnItsLine) {
  // The name holds a right-to-left override, the signature a line break and the clan a tab. Each
  // becomes a plain space, and the placeholder in the signature stays as it was typed instead of
  // being filled in.
  open(9, R"({"role_id": 9, "nickname": "B\u202eob", "sign_info": "one\ntwo #{playername}", "army_name": "a\tb"})");
  EXPECT_EQ(text("top/name_text"), "B ob");
  EXPECT_EQ(text("top/signature"), "one two #{playername}");
  EXPECT_EQ(text("top/legion_text"), "a b");
}

TEST_F(Profile, FollowsItsOwner) {
  open(7, R"({"role_id": 7, "nickname": "Ada"})");
  EXPECT_TRUE(isShown("top/edit_button"));
  // No shots were sent, so the share must come out as 0 and not as a division by zero.
  EXPECT_EQ(text("destroyavg_text"), "0%");
  EXPECT_EQ(text("miles_text"), "0.0STATS_MILES_UNIT");
  EXPECT_EQ(text("top/signature"), "AVATAR_EDIT_PERSON_TIPS");
  EXPECT_TRUE(isShown("top/legion_tips_text"));
  // Without a clan there are no details to open, and the hint takes their place.
  EXPECT_FALSE(isShown("top/legiondetail_button"));
  EXPECT_FALSE(isShown("top/score_text")) << "without a league";
  PlayerAccount::instance().setNickName("Grace");
  // Read straight after the change, with no frame or reply between: the page follows the account
  // by itself.
  EXPECT_EQ(text("top/name_text"), "Grace");
}

TEST_F(Profile, AsksAgainForWhomItShows) {
  // Player 9 was asked for and the answer is about 8, so it is not shown. The page sends its
  // request again, and the next answer() waits for just that one.
  open(9, R"({"role_id": 8, "nickname": "Late"})");
  EXPECT_EQ(text("top/name_text"), "");
  answer<XMO_State_Data>("State_Get_Data", stranger);
  EXPECT_EQ(text("top/name_text"), "Bob");

  // Whoever the server means the second time is shown.
  open(10, stranger);
  // The first answer was about 9 and not 10. The second one names no player at all and is taken
  // nevertheless, so the page does not go on asking.
  answer<XMO_State_Data>("State_Get_Data", R"({"nickname": "Cid"})");
  EXPECT_EQ(text("top/name_text"), "Cid");
}

TEST_F(Profile, LeadsToTheClanAndBack) {
  open(9, stranger);
  // Emptied so that the last entry further down can only come from this click.
  lobbyUI->prevModeList.clear();
  page().onLegionDetailClicked();
  answer<XMO_Army_Info>("Army_ViewInfo", R"({"army_id": 5})");
  settle();
  ASSERT_EQ(LegionUIBase::instance()->mode(), Legion2DUIBase::DETAILS_MODE);
  ASSERT_FALSE(lobbyUI->prevModeList.empty());
  // The key is the player's number as text; with it, going back opens the same profile and not
  // one's own.
  EXPECT_EQ(lobbyUI->prevModeList.back().key, "9") << "the same player again";
}

TEST_F(Profile, GoesBackToTheRankingThatItCameFrom) {
  open(7, R"({"role_id": 7, "nickname": "Ada"})");
  // Written by hand as if the player had come from the ranking: the kind of screen, the page in it
  // and the tab that was pressed.
  PrevLegion2DStatus ranking;
  ranking.parentViewType = SCREEN_MODE::LEGION_RANKINGS;
  ranking.legion2DUIMode = Legion2DUIBase::GLOBAL_PERSON_MODE;
  ranking.select_button = LegionUIBase::PERSONAL_BUTTON;
  lobbyUI->prevModeList = {ranking};
  page().returnLastLegion2D();
  answer<XMO_Toplist_List>("Toplist_GetList", "{}");
  settle();
  // The profile was opened as LEGION_PERSONAL, so going back has to change the kind of screen as
  // well as the page.
  EXPECT_EQ(LegionUIBase::instance()->type(), SCREEN_MODE::LEGION_RANKINGS) << "with the tabs of the rankings";
  EXPECT_EQ(LegionUIBase::instance()->mode(), Legion2DUIBase::GLOBAL_PERSON_MODE);
}

}  // namespace
}  // namespace karvo
