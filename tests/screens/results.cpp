// What a battle brought: how it adds up, the way up in the ranking, and the line-ups of two clans before it.
#include "lobby/HighLights.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/Loopbacks.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/results/GameResultUIBase.h"
#include "screens/results/RankClimb.h"
#include "system/Device.h"
#include "system/Extensions.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Brings up the result screen the way the lobby does and checks what it applies, shows and leaves
// behind. show() stores a new result and marks it as not yet seen, whereas enter() opens the
// screen on whatever is stored. Calling enter() after show() is therefore the second look at the
// same battle.
class Results : public Screens {
 protected:
  // As the lobby does after a battle.
  GameResultUIBase& show(const std::string& result) {
    // A result screen that is still open is left first, so that the new result gets a screen of
    // its own.
    if (GameResultUIBase::instance()) lobbyUI->enterBottomUI(), settle();
    BattleResults::instance().gameResultInfo = make<XMO_GameResult_200>(result);
    // Both flags are set back together: the result counts as unseen and its rewards as not yet
    // handled. Without this a second show() in one test would pass for another look at the old
    // battle.
    BattleResults::instance().gameResultShowed = false;
    BattleResults::instance().needHandleGameResultChest = true;
    return enter();
  }
  GameResultUIBase& enter() {
    // The way back is noted before the screen is entered; the tests check with wayBack() what is
    // left of it.
    lobbyUI->pushBackListByJumpUI(ExhibitionUIBase::GAMERESULTFRAME_UI_STR);
    lobbyUI->enterGameResultFrameUI();
    settle();
    return *GameResultUIBase::instance();
  }
};

TEST_F(Results, EachKindOfBattleHasItsRows) {
  // Shared by the cases, so the rows differ only by kind of battle, VIP time and outcome. The
  // league's 30 comes from the season group that matches 3 and 2.
  const std::string pay = R"("fund": 100, "vip_fund": 50, "pick_fund": 30, "pick_money": 4, "main_group": 3,
    "secondary_group": 2, "season_groups": [{"main_group": 3, "secondary_group": 2, "reward_number": 30}])";
  const std::string clans = R"(, "lvl_group_type": 5, "lvl_battle_fund": 40)";
  struct Case {
    std::string result;
    uint32_t team, vipSeconds, outcome;
    std::vector<std::string> rows;
  };
  // Outcome 1 is a win, 0 a loss and 2 neither. Type 0 goes by person_winner, whatever the team,
  // and an offline player loses and gets 0 for the league. The others compare winner with the own
  // team: 2 against team 1 is a loss, while winner 0, or type 9 with team 77, is neither.
  // FAK_REWARD takes pick_money (4) for type 2 and pick_fund (30) for type 3.
  const Case cases[] = {
      {R"("battle_type": 0, "person_winner": 1)", 0, 0, 1, {"BATTLE_DROP 100", "ARMY_LEAGUE 30"}},
      {R"("battle_type": 0, "person_winner": 2)",
       1,
       9,
       2,
       {"BATTLE_DROP 100", "ARMY_LEAGUE 30", "GAMERESULT_VIP_TITLE 50"}},
      {R"("battle_type": 0, "person_winner": 1, "is_offline": 1)", 0, 0, 0, {"BATTLE_DROP 100", "ARMY_LEAGUE 0"}},
      {R"("battle_type": 1, "winner": 2)", 1, 0, 0, {"BATTLE_DROP 100", "ARMY_LEAGUE 30"}},
      {R"("battle_type": 2, "winner": 1)", 1, 0, 1, {"FAK_REWARD 4"}},
      {R"("battle_type": 3, "winner": 1)", 1, 9, 1, {"FAK_REWARD 30", "GAMERESULT_VIP_TITLE 50"}},
      {R"("battle_type": 8, "winner": 2)" + clans,
       2,
       9,
       1,
       {"BATTLE_DROP 100", "ARMY_LEAGUE 30", "LEGION_VS_LEGION 40", "GAMERESULT_VIP_TITLE 50"}},
      {R"("battle_type": 8, "winner": 0)", 2, 0, 2, {"BATTLE_DROP 100", "ARMY_LEAGUE 30"}},
      {R"("battle_type": 9, "winner": 1)", 77, 0, 2, {"BATTLE_DROP 100", "ARMY_LEAGUE 30"}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.result);
    // The VIP row depends on the time left: the cases with 9 seconds show vip_fund, those with 0
    // leave the row out although the result carries the 50.
    attributes(fmt::format(R"({{"role_id": 7, "vip_left_sec": {}}})", one.vipSeconds));
    Battles::instance().battleTeam = one.team;
    const auto result = make<XMO_GameResult_200>("{" + one.result + ", " + pay + "}");
    EXPECT_EQ(BattleResults::outcome(*result), one.outcome);
    std::vector<std::string> rows;
    for (const auto& row : BattleResults::rewards(*result)) rows.push_back(fmt::format("{} {}", row.title, row.amount));
    EXPECT_EQ(rows, one.rows);
  }
  // No shots give 0 instead of a division by zero. 3 of 7 is 42.8 and is cut to 42, and 5 hits
  // from 4 shots give 125, so there is no cap at 100.
  for (const auto& [shots, hits, percentage] : {std::tuple(0, 3, 0), {7, 3, 42}, {4, 5, 125}}) {
    const auto result =
        make<XMO_GameResult_200>(fmt::format(R"({{"fire_count": {}, "score_count": {}}})", shots, hits));
    EXPECT_EQ(BattleResults::hitPercentage(*result), static_cast<uint32_t>(percentage));
  }
}

TEST_F(Results, AreAppliedOnceAndLeftOnce) {
  const std::string result = R"({"battle_type": 0, "person_winner": 1, "role_message_id": 9, "current_money": 137,
    "current_fund": 2500, "role_level_new": 5, "rank_level_new": 2, "main_group": 99, "secondary_group": 10,
    "season_groups": [{"main_group": 99, "secondary_group": 10, "reward_number": 5}], "role_old_serial": 8,
    "role_new_serial": 5, "rank": [{"serial_number": 5, "role_id": 7, "role_nickname": "#{x}"},
      {"serial_number": 6, "role_id": 1}]})";
  const auto& first = show(result);
  // The fund is set to current_fund from the result, not raised by an amount.
  EXPECT_EQ(player().fund, 2500u);
  EXPECT_TRUE(first.at("top/center_group/result_icon_win").visible());
  EXPECT_FALSE(first.at("top/center_group/result_icon_lose").visible());
  EXPECT_TRUE(first.at("top/right_group/battle_info/bonus_1_line").visible());
  EXPECT_FALSE(first.at("top/right_group/battle_info/bonus_2_line").visible());
  EXPECT_EQ(UIViewManager::instance()->dialogViews().size(), 1u) << "the ranking";

  // The ranking is in nobody's way, and goes with the screen. Whoever is in a hurry comes no further than the hangar.
  key(Key::Escape);
  // The second press comes before anything has settled, so it meets a screen that is already being
  // left. It must not lead a step further back than the hangar.
  key(Key::Escape);
  settle();
  EXPECT_THAT(UIViewManager::instance()->dialogViews(), IsEmpty());
  EXPECT_FALSE(BattleResults::instance().needHandleGameResultChest);
  EXPECT_EQ(lobbyUI->currentUIName(), ExhibitionUIBase::BOTTOM_UI_STR);
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI"));

  // A fund of 1 differs from the 2500 in the result, so applying the result again would show.
  attributes(R"({"role_id": 7, "fund": 1})");
  enter();
  EXPECT_EQ(player().fund, 1u) << "the second look changes nothing";
  EXPECT_THAT(UIViewManager::instance()->dialogViews(), IsEmpty());

  // Set before show(), because the screen looks at the step when it is built.
  GameStepManager::instance().currentRookieStepName(GAMESTEP::UPGRADE_ENTER);
  EXPECT_FALSE(show(result).at("top/center_group").visible()) << "a first battle is nobody's defeat";
}

// Each flashes before the screen goes, if it has a look.
TEST_F(Results, LeadOnWhateverTheLastRewardIs) {
  // Shows a result with the given reward in its list, or with an empty list for "", and presses on
  // at once.
  const auto leave = [this](const std::string& rewards) {
    show(R"({"battle_type": 0, "role_message_id": 9, "resources_change_list": [)" + rewards + "]}");
    GameResultUIBase::instance()->onContinueButtonClicked();
    settle();
  };
  constexpr char fund[] = R"({"type": 1, "number": 5, "cur_number": 1005})";
  // Covers an empty list, rewards that may have nothing to flash, an unknown id 99 and a plain
  // fund. Leaving must not hang on any of them.
  for (const std::string last : {"", R"({"type": 10, "number": 1})", R"({"type": 19, "id": 99, "number": 2})",
                                 R"({"type": 8, "number": 1})", fund}) {
    SCOPED_TRACE(last);
    leave(last);
    // Called even if nothing waits to flash, which must do no harm; the hangar has to be reached
    // either way.
    HighLights::instance().showNext();
    settle();
    EXPECT_EQ(lobbyUI->currentUIName(), ExhibitionUIBase::BOTTOM_UI_STR);
  }
  // Who does not wait for the flash is not called back.
  leave(fund);
  // Leaves for the store while the flash is still due. When its turn comes, the continuation must
  // not pull the player back to the hangar.
  lobbyUI->enterStoreUI();
  settle();
  HighLights::instance().showNext();
  settle();
  EXPECT_TRUE(lobbyUI->isOpen(Screen::Store));
}

// Builds rows from letters: each letter is a player id and the places count up from first. "PABC"
// from 5 gives P5 A6 B7 C8.
std::vector<XMO_GameResult_200_rank_rank_list> ranking(uint32_t first, const std::string& players) {
  std::vector<XMO_GameResult_200_rank_rank_list> rows;
  for (const char player : players) {
    auto& row = rows.emplace_back();
    row.serial_number = first++;
    row.role_id = static_cast<uint32_t>(player);
  }
  return rows;
}

class ResultsOnAPhone : public Results {
 protected:
  // Set up in the constructor, which runs before SetUp, so the phone's services are there when the
  // lobby starts.
  ResultsOnAPhone() {
    world.app.create<Device>("android-arm");
    world.app.create<Extensions>();
    world.app.create<Loopbacks>("com.karvo.tanks", trace);
    configuration().isAndroidDevice = true;
  }
  size_t calls(const std::string& function) const {
    // A trace that does not exist yet counts as empty, so the answer is 0 calls.
    const std::string text(textOf(readFile(trace).value_or(Bytes())));
    size_t count = 0;
    // The dot before and the space after the name keep longer names out, so a search for
    // activateUI would not count deactivateUI. Stepping on by one avoids finding the same place
    // again.
    for (size_t at = 0; (at = text.find("." + function + " ", at)) != std::string::npos; ++at) ++count;
    return count;
  }
  // Members are initialised before the constructor's body runs, so the path is ready there
  // although it is declared below.
  std::filesystem::path trace = world.folder / "trace";
};

TEST_F(ResultsOnAPhone, AreReportedOnce) {
  settings(R"({"Burstly": {"Interstitial": {"isAllow": true}, "Banner": {"isAllow": true}}})");
  sent();
  show(R"({"battle_type": 0, "current_exploit": 5})");
  // The screen is left and entered again with the same result; whatever is reported must not be
  // reported twice.
  lobbyUI->enterBottomUI();
  settle();
  enter();
  const auto asked = sent();
  EXPECT_EQ(std::ranges::count_if(asked, [](const auto& one) { return one.starts_with("State_Get_Data"); }), 1);
  reply<XMO_State_Data>(R"({"role_id": 7, "total_killed": 3})");
  frames(5);
  EXPECT_EQ(calls("reportScore"), 2u);
  EXPECT_EQ(calls("showInterstitial"), 1u);
  // Two activations for two visits but one deactivation, since the second visit has not ended.
  EXPECT_EQ(calls("activateUIFromCorner"), 2u) << "the other games' panel belongs to the screen";
  EXPECT_EQ(calls("deactivateUI"), 1u);
}

TEST(RankClimb, ShowsWhomThePlayerPasses) {
  struct Case {
    uint32_t first;
    std::string now;
    uint32_t oldPlace;
    std::string before;
    // Indexes into the rows shown, not places in the ranking.
    size_t from, to;
    uint32_t skipped;
  };
  // The rows show the ranking before the battle, with the player back at the old place and those
  // passed one place up. In the second case C is at 7 and P at 100, so the 92 places from 8 to 99
  // are skipped. In the fifth, six rows from place 3 on leave P at index 4, and the new place 5 is
  // index 2. In the sixth, A2 to E6 fill five rows and P12 the last, which skips 7 to 11. A
  // ranking without the player gives no rows.
  const Case cases[] = {
      {5, "PABC", 8, "A5 B6 C7 P8 ", 3, 0, 0},
      {5, "PABC", 100, "A5 B6 C7 P100 ", 3, 0, 92},
      {5, "XPAB", 6, "X5 P6 A7 B8 ", 1, 1, 0},
      {5, "P", 9, "P9 ", 0, 0, 0},
      {1, "UVWXPABYZ", 7, "W3 X4 A5 B6 P7 Y8 ", 4, 2, 0},
      {1, "XPABCDEFGHIJ", 12, "A2 B3 C4 D5 E6 P12 ", 5, 0, 5},
      {1, "ABC", 3, "", 0, 0, 0},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.now);
    // Six is the most rows that a climb may have, the player's own included.
    const auto climb = climbOf(ranking(one.first, one.now), 'P', one.oldPlace, 6);
    std::string rows;
    for (const auto& row : climb.rows) rows += fmt::format("{}{} ", static_cast<char>(row.role_id), row.serial_number);
    EXPECT_EQ(rows, one.before);
    EXPECT_EQ(climb.from, one.from);
    EXPECT_EQ(climb.to, one.to);
    EXPECT_EQ(climb.skipped, one.skipped);
  }
}

TEST_F(Results, ClansAreIntroducedOnce) {
  // Empty entries stand between the filled ones, so a member's place in the list must decide the
  // slot: Bob is fourth and has to appear in member_4.
  ClanRecords::instance().legionArenaFightInfo = make<XMO_Legion_Arena_Fight_Info>(R"({"battle_type": 8,
    "members": [{"nick_name": "Ada", "tank_model_id": 1, "rank_level": 2}, {}, {"rank_level": 99}],
    "match_members": [{}, {}, {}, {"nick_name": "Bob", "tank_model_id": 77}, {}, {}]})");
  ClanRecords::instance().needShowFightInfo = true;
  // Runs one loading screen from start to end and tells whether the line-ups were on it.
  const auto load = [this] {
    UIViewManager::instance()->createLoading(UIViewManager::LoadingBackground::GamePlay, 1);
    settle();
    // The view is missing when there is nothing to introduce, so it is looked up as a pointer and
    // checked before use.
    const auto* versus = window->child("vs");
    const bool isShown = versus != nullptr;
    if (versus) {
      EXPECT_TRUE(versus->at<UIImage>("left_team/member_1/member_rank_left").sprite2D());
      EXPECT_FALSE(versus->at<UIImage>("left_team/member_3/member_rank_left").sprite2D()) << "there is no such rank";
      EXPECT_GT(versus->at<UIText>("right_team/member_4/member_name_right").textWidth(), 0);
      // Tank 77 gives no name, but the player's own name above must still be there.
      EXPECT_EQ(versus->at<UIText>("right_team/member_4/tank_name_right").textWidth(), 0);
    }
    UIViewManager::instance()->destoryLoading();
    frames(1);
    // The line-ups have to go together with the loading screen.
    EXPECT_FALSE(window->child("vs"));
    return isShown;
  };
  EXPECT_TRUE(load());
  // The first loading used up needShowFightInfo, so the same fight is not introduced again.
  EXPECT_FALSE(load());

  // Of any other battle the HUD tells.
  ClanRecords::instance().legionArenaFightInfo = make<XMO_Legion_Arena_Fight_Info>(R"({"battle_type": 5})");
  ClanRecords::instance().needShowFightInfo = true;
  EXPECT_FALSE(load());
  // For a battle of another type the flag must stay set, because the loading screen has not shown
  // anything and the HUD still needs it.
  EXPECT_TRUE(ClanRecords::instance().needShowFightInfo);
}

}  // namespace
}  // namespace karvo
