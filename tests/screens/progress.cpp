// What pays: flashes, the level-up, the calendar, achievements and challenges.
#include "lobby/HighLights.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "lobby/progress/SignIn.h"
#include "screens/progress/AchievementListUIBase.h"
#include "screens/progress/AchievementUIBase.h"
#include "screens/progress/SignListUIBase.h"
#include "screens/progress/SignUIBase.h"
#include "screens/progress/TaskDialogUIBase.h"
#include "screens/progress/TaskListUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// Fixture that starts from the settled main screen. The tests put their data into the lobby's
// singletons or let the server send it, open a pop-up, and read its state from the views, the
// sounds and the messages.
class ProgressScreens : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base set-up does not end this function, and without the screens nothing below
    // could run.
    if (IsSkipped()) return;
    lobbyUI->enterMainUI();
    settle();
    // What the main screen played and sent while opening is dropped, so the tests can compare the
    // complete lists.
    sounds.clear();
    sent();
  }
  template <class T = UIView>
  T& popUp() {
    // The topmost pop-up is the one meant. Asking for a type that it does not have throws.
    return dynamic_cast<T&>(*UIViewManager::instance()->topDialog());
  }
  bool isOpen(Screen screen) { return lobbyUI->isOpen(screen); }
};

// ---- Flashes

TEST_F(ProgressScreens, RewardsFlashOneAfterTheOther) {
  std::string seen;
  // A dash stands for the moments without a flash, so the loop below can treat gaps like any other
  // text.
  const auto text = [&] {
    const auto* flash = window->child("highlight");
    return flash ? flash->at<UIText>("high_light_text").text() : "-";
  };
  HighLights::instance().createHighLight("tank", 0, 1);
  HighLights::instance().createHighLight("number.fund", 500);
  HighLights::instance().createHighLight("mc", 24, 0, NOT_SET, [&] { log.push_back("closed"); });
  // A kind that is not known is refused at once: only three of the four calls end up in the queue.
  HighLights::instance().createHighLight("nonsense", 1);
  ASSERT_EQ(HighLights::instance().waiting.size(), 3u);
  settle();
  std::vector<std::pair<std::string, int>> shown;  // and for how many frames
  // 260 frames of 33 ms are about 8.6 seconds, in which all three flashes have to come and go.
  for (int i = 0; i < 260; ++i) {
    frames(1);
    NotificationManager::instance()->update(0.033);
    // A new entry begins only when the text changes, otherwise the last one counts a frame more. A
    // flash shown twice with a gap between would make two entries and break the count of three.
    if (shown.empty() || shown.back().first != text()) shown.emplace_back(text(), 0);
    ++shown.back().second;
  }
  // The gaps have done their work of keeping the flashes apart and are not measured.
  std::erase_if(shown, [](const auto& one) { return one.first == "-"; });
  ASSERT_EQ(shown.size(), 3u);
  EXPECT_EQ(shown[0].first, "TANK_NAME_APUS");
  // Frames are turned into milliseconds at 33 each; a deviation of 200 allows for about six
  // frames.
  for (const auto& [what, count] : shown) EXPECT_NEAR(count * 33, HighLights::REMOVEHL_COUNT_DOWN, 200) << what;
  // The callback belongs to the third flash and must run once, when that one closes.
  EXPECT_THAT(takeLog(), ElementsAre("closed"));
  EXPECT_THAT(sounds, ElementsAre("get_item", "fund", "get_item")) << "none of them twice";
}

TEST_F(ProgressScreens, AFlashLiesOverPopUpsButNotOverAQuestion) {
  HighLights::instance().createHighLight("number.fund", 500);
  settle();
  NotificationManager::instance()->update(0.033);
  auto* flash = window->child("highlight");
  ASSERT_TRUE(flash);
  // The last child is drawn over the others, so being last means being on top.
  const auto isAbove = [&] { return flash->group2D().parent()->children().back() == flash->sharedGroup2D(); };
  lobbyUI->enterSignInUI();
  settle();
  EXPECT_TRUE(isAbove());
  // A pop-up opened later stays below the flash, but a dialog that wants an answer goes over it,
  // so that it is not hidden.
  UIViewManager::instance()->createDialog("GARAGE_HAS_BETTER_TANK", DialogModes::DIALOG_YES_MODE, "", "");
  settle();
  EXPECT_FALSE(isAbove());
}

// ---- Levels

TEST_F(ProgressScreens, ALevelShowsWhatItBringsAndUnlocks) {
  settings(R"({"unlock_N2O_exp_level": 10, "unlock_scope_exp_level": 10, "fak_unlock_level": 11})");
  // Only the wolf qualifies at level 10: the second tank is not on sale, the third is a super tank
  // and the last one needs level 11.
  table("tank_model", R"([{"model_id": 2, "model_name": "wolf", "sale_in": 7, "level_required": 10},
                          {"model_id": 3, "model_name": "far", "sale_in": 0, "level_required": 10},
                          {"model_id": 5, "model_name": "gold", "sale_in": 7, "level_required": 10, "is_super_tank": 1},
                          {"model_id": 4, "model_name": "later", "sale_in": 7, "level_required": 11}])");
  // Opens the pop-up with so many rewards, whose types simply count up from 0, and gives back the
  // text and height of each unlock.
  const auto open = [&](uint32_t type, uint32_t level, size_t rewards) {
    auto info = std::make_shared<RankLevelUpInfo>(RankLevelUpInfo{1, type, level, {}});
    for (uint32_t i = 0; i < rewards; ++i) info->bonus_list.push_back({.bonus_type = i, .bonus_number = 5});
    lobbyUI->enterLevelUpUI(info);
    settle();
    std::vector<std::string> unlocks;
    const auto& content = popUp().at("group/content_group/content");
    // Unlocks are numbered from 1 without gaps, so the first missing number ends the list.
    for (int i = 1; const auto* cell = content.child("unlock_btn_" + std::to_string(i)); ++i) {
      unlocks.push_back(fmt::format("{} {:.0f}", cell->at<UIText>("text").text(), cell->y()));
    }
    return unlocks;
  };
  // The scope has the same level as the N2O but gets no entry of its own. Both entries have the
  // same y, so they lie side by side. The rewards take 300 above them: 340 with rewards and 40
  // without.
  EXPECT_THAT(open(RANK_LEVEL_UP_TYPE::LEVEL, 10, 3), ElementsAre("N2O_FUNCTION 340", "TANK_NAME_WOLF 340"));
  EXPECT_THAT(open(RANK_LEVEL_UP_TYPE::LEVEL, 10, 0), ElementsAre("N2O_FUNCTION 40", "TANK_NAME_WOLF 40"));
  // The number is 10 again, but a rank unlocks nothing; the kind of rise decides, not the number
  // alone.
  EXPECT_THAT(open(RANK_LEVEL_UP_TYPE::RANK, 10, 1), IsEmpty());
  EXPECT_EQ(popUp().at("group/content_group/content/reward_btn_1").x(), 112) << "alone, in the middle";
  // Neither an unknown kind of rise nor reward types up to 98 may stop the pop-up from opening, or
  // from closing with Escape.
  EXPECT_THAT(open(77, 10, 99), IsEmpty()) << "kinds that nobody knows";
  key(Key::Escape);
  EXPECT_FALSE(isOpen(Screen::LevelUp));
}

// ---- The calendar

TEST_F(ProgressScreens, TheCalendarKnowsTheDay) {
  // Thirty days, each with another reward type; the comma is left out before the first.
  std::string month;
  for (int day = 0; day < 30; ++day) month += fmt::format(R"({}{{"reward_type": {}}})", day ? "," : "", day);
  // Fills the calendar's state directly, without the server, and sums up the open pop-up in one
  // line.
  const auto open = [&](int count, bool isSigned, int days = 30) {
    const auto state = make<XMO_MonthSignIn_Checkout>(R"({"month_signs": [)" + month + "]}");
    // Cuts the month to the length asked for; with 0 the calendar has no days at all.
    state->month_signs.resize(static_cast<size_t>(days));
    auto& signIn = SignIn::instance();
    signIn.signIn = state;
    signIn.dayCount = static_cast<uint32_t>(count);
    signIn.isSignUp = isSigned;
    lobbyUI->enterSignInUI();
    settle();
    // visible() counts as 0 or 1, so the sums are numbers of days.
    int marked = 0, glowing = 0;
    auto& list = popUp<SignUIBase>().scrollbar();
    for (const auto& day : list.content()->children()) {
      marked += day->at("day_button/sign_icon").visible();
      glowing += day->at("day_button/today").visible();
    }
    return fmt::format("{} marked, {} glowing, at {:.0f}{}", marked, glowing, list.scroller().verticalScrollPosition(),
                       popUp().at("group/confirm").visible() ? ", to sign" : "");
  };
  EXPECT_EQ(open(0, false), "0 marked, 1 glowing, at 0, to sign");
  // Already signed today: nothing glows and there is nothing to confirm.
  EXPECT_EQ(open(1, true), "1 marked, 0 glowing, at 0");
  // Twelve days are marked, the thirteenth glows, and the list has scrolled down to bring it into
  // view.
  EXPECT_EQ(open(12, false), "12 marked, 1 glowing, at 260, to sign");
  // With all days marked none is left to glow, and the lookup of the next day must not run past
  // the end.
  EXPECT_EQ(open(30, false), "30 marked, 0 glowing, at 520, to sign");
  EXPECT_EQ(open(0, false, 0), "0 marked, 0 glowing, at 0, to sign") << "a month without days";
}

TEST_F(ProgressScreens, SigningInClosesTheCalendarAndFlashes) {
  SignIn::instance().signIn = make<XMO_MonthSignIn_Checkout>(R"({"month_signs": [{"reward_type": 1}]})");
  SignIn::instance().dayCount = 0;
  lobbyUI->enterSignInUI();
  settle();
  // Signing takes two steps. The client first asks for the calendar, and only when that has come
  // does it send the signature itself.
  popUp<SignUIBase>().onConfirmClicked();
  frames(1);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("MonthSignIn_Check")));
  reply<XMO_MonthSignIn_Checkout>();
  EXPECT_THAT(sent(), ElementsAre(StartsWith("MonthSignIn")));
  // 200 is what was won and 1200 the new total. The account ends at the total, whatever it held
  // before.
  reply<XMO_MonthSignIn_Succeed_200>(R"({"current_day_count": 1, "role_message_id": 99,
    "resources_change_list": [{"type": 1, "number": 200, "cur_number": 1200}]})");
  settle();
  EXPECT_FALSE(isOpen(Screen::Sign));
  EXPECT_TRUE(SignIn::instance().isSignUp);
  EXPECT_EQ(player().fund, 1200u);
  EXPECT_EQ(HighLights::instance().waiting.size(), 1u);
}

TEST_F(ProgressScreens, ARefusedCalendarIsAskedForAgainAndOpens) {
  auto& signIn = SignIn::instance();
  signIn.signIn = make<XMO_MonthSignIn_Checkout>(R"({"month_signs": [{"reward_type": 1}]})");
  // Both times are set to zero, so the calendar counts as out of date and the client asks for a
  // new one as time passes.
  signIn.expiredDayTime = signIn.signInDayEnd = 0;
  pass(1000);
  pass(1000);
  EXPECT_THAT(sent(), testing::Contains(StartsWith("MonthSignIn_Check")));
  // While the request is open the pop-up holds back, so that it does not show days that are about
  // to change.
  lobbyUI->enterSignInUI();
  EXPECT_FALSE(isOpen(Screen::Sign)) << "it is on its way";
  reply<XMO_MonthSignIn_Failed>(R"({"failed_description": "NO"})");
  settle();
  // The refusal has to end the waiting, or the calendar could not be opened any more.
  EXPECT_FALSE(GameDataManager::instance().onDayCheck());
  // The client must not answer a refusal with a stream of requests: nothing goes out in these 5
  // seconds.
  pass(5000);
  EXPECT_THAT(sent(), testing::Not(testing::Contains(StartsWith("MonthSignIn_Check")))) << "not at once";
  UIViewManager::instance()->clear();
  // The calendar from before is still there, and it opens with that one.
  lobbyUI->enterSignInUI();
  settle();
  EXPECT_TRUE(isOpen(Screen::Sign));
}

TEST_F(ProgressScreens, ANewDayRedrawsTheOpenCalendar) {
  auto& signIn = SignIn::instance();
  // Makes the calendar run out, lets the client ask, and answers with so many days signed. The
  // result is the number of marked days in the open pop-up.
  const auto check = [&](int count) {
    signIn.expiredDayTime = signIn.signInDayEnd = 0;
    pass(1000);
    pass(1000);
    // Opened in the first round only. In the second the pop-up is already there and has to redraw
    // itself from the reply.
    if (count == 1) lobbyUI->enterSignInUI();  // it waits for the calendar
    reply<XMO_MonthSignIn_Checkout>(fmt::format(
        R"({{"dayCount": {}, "tommorrowTime": 90000, "expiredTime": 90000, "month_signs": [{{}}, {{}}, {{}}]}})",
        count));
    settle();
    int marked = 0;
    for (const auto& day : popUp<SignUIBase>().scrollbar().content()->children()) {
      marked += day->at("day_button/sign_icon").visible();
    }
    return marked;
  };
  EXPECT_EQ(check(1), 1);
  EXPECT_EQ(check(2), 2);
  // The new day changed the open pop-up and did not lay a second one over it.
  EXPECT_EQ(UIViewManager::instance()->dialogViews().size(), 1u);
}

// ---- Achievements

class AchievementScreens : public ProgressScreens {
 protected:
  // So many kinds with two levels each, of which the first one waits to be collected.
  void achievements(int kinds) {
    std::string rows, types, list;
    for (int kind = 1; kind <= kinds; ++kind) {
      const char* comma = kind > 1 ? "," : "";
      for (int level : {1, 2}) {
        // The id is made of kind and level: kind 200 at level 1 is 2001. The targets are 10 and
        // 20. A second level always follows a first one and so always needs its comma.
        rows += fmt::format(R"({}{{"id": {}, "type": {}, "level": {}, "target_value": {}, "reward_type": 1,
          "reward_value": 50, "achievement_point": 5, "sale_in": 7}})",
                            level > 1 ? "," : comma, kind * 10 + level, kind, level, level * 10);
      }
      types += fmt::format(R"({}{{"type": {}, "type_name": "K{}", "type_content": "T", "serial_number": {}}})", comma,
                           kind, kind, kind);
      // Only the first level is reported. Its value of 10 meets the target of 10, so it can be
      // collected.
      list += fmt::format(R"({}{{"achievement_id": {}, "cur_value": 10, "state": 1}})", comma, kind * 10 + 1);
    }
    // The tables go in first, because the server's list names achievements only by id.
    table("new_achievement", "[" + rows + "]");
    table("new_achievement_type", "[" + types + "]");
    Achievements::instance().setAchievement(*make<XMO_Achievement_Data>(R"({"achievement_list": [)" + list + "]}"));
  }
};

TEST_F(AchievementScreens, ManyKindsNeedFewRows) {
  achievements(200);
  lobbyUI->enterAchievementUI(100);
  settle();
  auto& list = AchievementUIBase::instance()->scrollbar();
  const auto name = [&](size_t entry) { return list.row(entry)->at<UIText>("achievement_name").text(); };
  // 720 / 95 is 7 in whole numbers, so at most 13 rows may exist for 200 entries. A view for each
  // entry would break this.
  EXPECT_LE(list.rowCount(), 720u / 95 + 6);
  // Entries count from 0 and kinds from 1, so entry 100 shows kind 101.
  EXPECT_EQ(name(100), "K101");
  // An entry far outside the window has no row, so callers of row() must expect null.
  EXPECT_FALSE(list.row(20));
  list.moveToEntry(199);
  EXPECT_EQ(name(199), "K200");

  // A claim changes its row where it is.
  auto& row = dynamic_cast<AchievementListUIBase&>(*list.row(199));
  EXPECT_TRUE(row.at("obtain_button").visible());
  row.onObtainButtonClicked();
  frames(1);
  EXPECT_THAT(sent(), ElementsAre(R"(Achievement_Get_Reward {"achievement_id":2001})"));
  reply<XMO_Achievement_Get_Reward_Succeed_200>(R"({"achievement_id": 2001, "cur_achievement_point": 5})");
  settle();
  EXPECT_FALSE(row.at("obtain_button").visible());
  // The same row goes on to the second level: 10 of 20 is not enough, and so the button has gone.
  // The reference taken before the claim still holds, which it would not if the row had been built
  // anew.
  EXPECT_EQ(row.at<UIText>("progress/progress_value").text(), "10 / 20");
  EXPECT_THAT(AchievementUIBase::instance()->at<UIText>("total_point_value").text(), StartsWith("5 / "));
}

TEST_F(AchievementScreens, ClosingTheAnnouncementFetchesTheReward) {
  achievements(1);
  lobbyUI->enterAchievementDialogUI(Achievements::instance().achievementViewInfos.at(0));
  settle();
  // The kind has two levels, so a third star does not exist. The second one has its place but is
  // not lit.
  EXPECT_FALSE(popUp().child("group/star_group/star_3"));
  EXPECT_FALSE(popUp().at("group/star_group/star_2/star").visible());
  const auto& star = popUp().at("group/star_group/star_1/star");
  frames(40);
  EXPECT_EQ(star.alpha(), 1) << "it has done blinking";
  // Emptied just before closing, so the claim found below can only come from Escape.
  sent();
  key(Key::Escape);
  EXPECT_FALSE(isOpen(Screen::AchievementDialog));
  EXPECT_THAT(sent(), ElementsAre(R"(Achievement_Get_Reward {"achievement_id":11})"));
}

TEST_F(AchievementScreens, WhatOpensAndClosesLeavesNothing) {
  achievements(30);
  SignIn::instance().signIn = make<XMO_MonthSignIn_Checkout>(R"({"month_signs": [{"reward_type": 1}]})");
  // The daily challenges and the calendar get something to show, so that their pop-ups can open.
  Missions::instance().day_mission = make<XMO_DayChallenge_200>(R"({"day_signs": [{"trigger_limit": 5}]})");
  const auto levelUp = std::make_shared<RankLevelUpInfo>();
  const std::function<void()> openers[] = {
      [&] { lobbyUI->enterLevelUpUI(levelUp); },
      [&] { lobbyUI->enterSignInUI(); },
      [&] { lobbyUI->enterTaskDialogUI(); },
      [&] { lobbyUI->enterAchievementDialogUI(Achievements::instance().achievementViewInfos.at(0)); },
  };
  auto& manager = *UIViewManager::instance();
  // The number of views before the rounds, to which the window has to return.
  const size_t before = window->children().size();
  for (int i = 0; i < 50; ++i) {
    for (const auto& open : openers) {
      open();
      // A weak pointer, so the test itself does not keep the pop-up alive. If it has not expired
      // after settling, something still holds on to it, such as a callback or an unfinished load.
      const std::weak_ptr<UIView> popUp = manager.dialogViews().back();
      if (i % 2) settle();  // else it closes while its files load
      // lock() keeps the pop-up alive until the call returns, even when the manager drops its own
      // reference on the way.
      manager.destoryThisDialog(popUp.lock().get());
      settle();
      ASSERT_TRUE(popUp.expired());
    }
    lobbyUI->enterAchievementUI();
    // Even rounds enter twice without settling, so the second screen replaces one that has not
    // finished loading.
    if (i % 2 == 0) lobbyUI->enterAchievementUI();  // in the place of one that still loads
    settle();
    lobbyUI->enterMainUI();
    settle();
  }
  EXPECT_FALSE(AchievementUIBase::instance());
  // One view left over in each round would add 50 here, so even a small leak shows.
  EXPECT_EQ(window->children().size(), before);
}

// ---- Challenges

class Challenges : public ProgressScreens {
 protected:
  // One mission with two rewards, on the fourth day of a chain; "given" tells whether the rewards
  // have been paid out.
  static std::string list(int progress, int limit, int given = 0) {
    return fmt::format(R"({{"tommorrowTime": 60000, "mission_chain_days": 4, "day_signs": [
      {{"mission_id": 1, "progress_value": {}, "trigger_limit": {}, "has_given": {},
        "rewards": [{{"reward_type": 0, "reward_number": 3}}, {{"reward_type": 1, "reward_number": 9}}]}}]}})",
                       progress, limit, given);
  }
  // The part of the bar that is seen, or what stands in its place.
  std::string bar() {
    // The button and the tick are looked at first, because they replace the bar. Otherwise the
    // visible share is the width of the mask against that of the image: 3 of 10 gives "0.3".
    const auto& row = TaskDialogUIBase::instance()->at("group/task_list");
    if (row.at("bottom_btn").visible()) return "collect";
    if (row.at("finish_icon").visible()) return "collected";
    const auto& image = row.at<UIImage2D>("progress_bar");
    return fmt::format("{:.1f}", image.sprite().mask()->width() / image.width());
  }
};

TEST_F(Challenges, TheBarGrowsFromWhatThePlayerSawLast) {
  const auto open = [&] {
    lobbyUI->enterTaskDialogUI();
    settle();
  };
  push<XMO_DayChallenge_200>(list(1, 10));
  open();
  EXPECT_EQ(bar(), "0.1");
  key(Key::Escape);
  push<XMO_DayChallenge_200>(list(3, 10));
  lobbyUI->enterTaskDialogUI();
  // Runs only until the row exists. A settle() here could let the bar finish growing before its
  // start is seen.
  while (!TaskDialogUIBase::instance()->child("group/task_list"))
    frames(1), world.app.find<Tasks>()->finish(), world.app.find<Tasks>()->deliver();
  // The bar starts at the 1 of 10 that the player saw before closing and then grows to 3 of 10.
  EXPECT_EQ(bar(), "0.1");
  frames(30);
  EXPECT_EQ(bar(), "0.3");
  key(Key::Escape);
  open();
  EXPECT_EQ(bar(), "0.3") << "at once";

  // A new list takes the pop-up's place, and more than enough is enough.
  push<XMO_DayChallenge_200>(list(12, 10));
  settle();
  frames(30);
  EXPECT_EQ(bar(), "collect");
  // Nothing of nothing counts as done, so the share is never worked out as 0 / 0.
  push<XMO_DayChallenge_200>(list(0, 0));
  settle();
  EXPECT_EQ(bar(), "collect") << "a limit of 0";
  push<XMO_DayChallenge_200>(list(12, 10, 1));
  settle();
  EXPECT_EQ(popUp().at<UIText>("group/combo_day_text").text(), "4");
}

TEST_F(Challenges, ARefusedListLetsThePlayerGoOn) {
  push<XMO_DayChallenge_200>(list(1, 10));
  // The list was good for 60 seconds. After 70 the client asks for a new one.
  pass(70'000);
  pass(1000);
  ASSERT_THAT(sent(), testing::Contains(StartsWith("Day_Challenge_Get")));
  lobbyUI->enterTaskDialogUI();
  frames(1);
  // The player sees that something is being fetched, as the old list has run out and the new one
  // is not there yet.
  EXPECT_TRUE(UIViewManager::instance()->haveWaitingView());
  // The refusal ends the waiting, and the pop-up opens with the list it already had, at 1 of 10.
  push<XMO_Day_Challenge_Get_Failed>(R"({"tommorrowTime": 5000})");
  settle();
  EXPECT_TRUE(isOpen(Screen::TaskDialog));
  EXPECT_EQ(bar(), "0.1");
}

}  // namespace
}  // namespace karvo
