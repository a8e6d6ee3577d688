// The battle list: the way into a battle, teams on their rows, events that open while one looks on.
#include "lobby/battles/Battles.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/JoinChecks.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechManager.h"
#include "screens/battles/BattleLegionTeamUIBase.h"
#include "screens/battles/BattleListItem.h"
#include "screens/battles/BattleUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// Seconds since 1970. The remainder by 86400 is 43200, which the events below use as their
// beginning within the day.
constexpr int64_t noon = 1'749'470'400;  // a Monday

// Gives each test three maps, a full store of energy and a clan. The player's level reaches the
// second map but not the third, so row 2 is the locked one.
class BattleList : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base SetUp ends that function alone, so this one has to ask before it goes on.
    if (IsSkipped()) return;
    table("map_info", R"([{"map_id": 9, "name": "deathmatch"},
      {"map_id": 1, "name": "sandstone", "level_required": 1, "sale_in": 7, "resource_conf": "Sandstone.png"},
      {"map_id": 2, "name": "frostport", "level_required": 5, "sale_in": 7, "resource_conf": "Frostport.png"},
      {"map_id": 3, "name": "ironworks", "level_required": 6, "sale_in": 7, "resource_conf": "Ironworks.png"}])");
    GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
    energy(10);
    Corps::instance().id = 5;
    // What the preparation sent is thrown away, so the tests find their own messages.
    sent();
  }
  // Puts the new amount in place and also empties the sent messages; a test that wants to see
  // messages must read them before it calls this. The doubled braces are how fmt writes a single
  // one.
  void energy(int number) {
    push<XMO_Energy_Price>(fmt::format(R"({{"energy_current": {}, "energy_max": 10}})", number));
    GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
    frames(1);
    sent();
  }
  BattleUIBase& open(uint32_t mode) {
    // Set before the screen is entered, since the list opens on the mode chosen last.
    Battles::instance().last_select_battle_play_mode = mode;
    lobbyUI->enterBattleUI();
    settle();
    return list();
  }
  // Looked up anew on each call, as are the rows below, because the tests close screens and
  // rebuild lists. A reference kept across such a change may point to a row that is gone.
  static BattleUIBase& list() { return *BattleUIBase::instance(); }
  static BattleListItem& row(size_t index) { return *list().rows().at(index); }
  static std::string text(const UIView& view, const char* name) { return view.at<UIText>(name).text(); }
  static UIView& panel() { return list().team(); }
  // The player is 7. The first leads.
  void team(const std::vector<int>& members, int status = 0, int type = 5, int map = 1) {
    std::string all;
    // The length of the text so far serves as join_idx: 0 for the first member and more for each
    // one after, which keeps the order of joining without being consecutive.
    for (const int role : members) {
      all += fmt::format(R"({}{{"role_id": {}, "role_nickname": "R{}", "rank_level": 1, "tank_model_id": 1,
                          "is_team_leader": {}, "join_idx": {}}})",
                         all.empty() ? "" : ",", role, role, int{role == members.front()}, all.size());
    }
    push<XMO_Team_Base_Info>(fmt::format(
        R"({{"team_id": 3, "map_id": {}, "team_status": {}, "battle_type": {}, "has_self": 1, "members": [{}]}})", map,
        status, type, all));
    frames(1);
  }
  // The four places of the panel from first to last, with an empty string where no name is shown.
  static std::vector<std::string> names() {
    std::vector<std::string> all;
    for (int i = 1; i <= 4; ++i) {
      const auto& place = panel().at("team_member_" + std::to_string(i));
      all.push_back(place.at("name").visible() ? text(place, "name") : "");
    }
    return all;
  }
};

// Walks through the obstacles one at a time: a team that must be left, missing energy, a level
// that is too low. Each shows its own dialog, and each is cleared before the next is tried.
TEST_F(BattleList, ATapJoinsOnceNothingStandsInTheWay) {
  open(BATTLE_PLAY_MODE::TEAM);
  EXPECT_TRUE(row(2).button().isDisabled()) << "from level 6";
  team({7});
  row(0).onJoinBattleButtonClicked(nullptr);
  EXPECT_EQ(presenter->answer(false), "BATTLE_OUT_TEAM");
  push<XMO_Team_Base_Remove>(R"({"team_id": 3})");
  energy(0);
  row(0).onJoinBattleButtonClicked(nullptr);
  EXPECT_EQ(presenter->answer(false), "ENERGY_CLICK_CONTENT");
  energy(10);
  // The handler is called although the button is disabled, so the refusal does not rest on the
  // button alone.
  row(2).onJoinBattleButtonClicked(nullptr);
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_TEAM_CAN_NOT_JOIN");
  EXPECT_THAT(sent(), IsEmpty());

  row(0).onJoinBattleButtonClicked(nullptr);
  // The second tap comes while the first request is unanswered and must not send another.
  row(0).onJoinBattleButtonClicked(nullptr);
  EXPECT_THAT(sent(), ElementsAre("Join_Battlefield {\"battle_type\":1,\"map_id\":1,\"activity_id\":0}"))
      << "one request under way";
}

// The required rank is first above and then within the player's reach. The reward appears together
// with the open button.
TEST_F(BattleList, DeathMatchOpensWithARank) {
  settings(R"({"min_join_death_match_rank": 9})");
  open(BATTLE_PLAY_MODE::DEATH_MATCH);
  EXPECT_TRUE(row(0).button().isDisabled());
  EXPECT_FALSE(row(0).button().at("reward").visible());
  settings(R"({"min_join_death_match_rank": 1})");
  // The row reads the setting while it builds its views, so a changed setting needs this call to
  // show.
  row(0).initViews();
  EXPECT_FALSE(row(0).button().isDisabled());
  EXPECT_TRUE(row(0).button().at("reward").visible());
}

// The dialog for more energy belongs to a row that is replaced while the dialog is open. Buying
// must still work, but the old row may no longer join its battle.
TEST_F(BattleList, AListBuiltAnewForgetsItsOldRows) {
  open(BATTLE_PLAY_MODE::TEAM);
  energy(0);
  row(0).onJoinBattleButtonClicked(nullptr);
  // A copy of the answer, which can be called after the list has been rebuilt.
  const auto filled = presenter->dialogs.back().yes;
  list().setListView();
  frames(2);
  energy(10);
  filled();  // asks for the refill
  reply<XMO_Energy_Buy_Succeed>(R"({"energy_current": 10, "energy_max": 10})");
  frames(2);
  for (const auto& message : sent()) EXPECT_THAT(message, testing::Not(StartsWith("Join_Battlefield")));
}

TEST_F(BattleList, AnotherTabBeginsAtItsFirstPoster) {
  open(BATTLE_PLAY_MODE::FFA);
  const double first = row(0).x();
  // Moves the list for half a second; after the three frames below it is still on its way.
  list().scrollbar()->scroller().throwTo(300, std::nullopt, 0.5);
  frames(3);
  ASSERT_LT(row(0).x(), first);
  list().enterListViewByMode(BATTLE_PLAY_MODE::TEAM);
  // A whole second at 30 frames, enough for the old movement to reach its end if it had gone on in
  // the new list.
  frames(30);
  EXPECT_EQ(row(0).x(), first) << "the old list was still on its way";
}

// Those who stay keep their order and close the gap, and newcomers go behind them. When 14 is sent
// in second place, it still lands in the fourth, after 12 and 13.
TEST_F(BattleList, WhoStaysInATeamMovesUp) {
  open(BATTLE_PLAY_MODE::TEAM);
  team({7, 11});
  EXPECT_TRUE(list().hasTeam(row(0)));
  EXPECT_TRUE(panel().at("invite_button").visible());
  team({7, 11, 12, 13});
  EXPECT_THAT(names(), ElementsAre("R7", "R11", "R12", "R13"));
  // With four members there is no room left for an invitation.
  EXPECT_FALSE(panel().at("invite_button").visible());
  team({7, 12, 13});
  EXPECT_THAT(names(), ElementsAre("R7", "R12", "R13", ""));
  team({7, 14, 12, 13, 15});
  EXPECT_THAT(names(), ElementsAre("R7", "R12", "R13", "R14")) << "a fifth has no place";
}

// There is one panel for the whole list. Opening it on another row takes it from the first, whose
// button comes back, and none of this sends a message.
TEST_F(BattleList, APanelEndsClosedWhenItsTeamIsLeft) {
  open(BATTLE_PLAY_MODE::TEAM);
  row(1).onCreateTeamClicked(nullptr);
  EXPECT_TRUE(list().hasTeam(row(1)));
  EXPECT_FALSE(row(1).button().visible());
  row(0).onCreateTeamClicked(nullptr);
  EXPECT_TRUE(list().hasTeam(row(0)));
  EXPECT_TRUE(row(1).button().visible()) << "the panel has moved on";
  EXPECT_THAT(sent(), IsEmpty());

  team({7, 11});
  // With a team on the row the same button means leaving, which is asked first and then sent. The
  // panel closes after the server has removed the team.
  row(0).onCreateTeamClicked(nullptr);
  EXPECT_EQ(presenter->answer(), "BATTLE_OUT_TEAM");
  EXPECT_THAT(sent(), ElementsAre("Team_Base_Leave {}"));
  push<XMO_Team_Base_Remove>(R"({"team_id": 3})");
  reply<XMO_Team_Base_Leave_Result>();
  frames(2);
  EXPECT_FALSE(list().hasTeam(row(0)));
  EXPECT_TRUE(row(0).button().visible());
}

// Status 1 starts a countdown from 3 during which the window takes no touch. 60 frames are two
// seconds and leave 1; the next 60 pass the end, which frees the window and takes 3 of the 10
// energy.
TEST_F(BattleList, AStartedTeamCountsDownAndGoes) {
  open(BATTLE_PLAY_MODE::TEAM);
  team({7, 11});
  team({7, 11}, 1);
  EXPECT_FALSE(window->touchable());
  EXPECT_EQ(text(panel(), "preparing/time_vector/matching_time"), "3");
  EXPECT_TRUE(list().stepBack()) << "the back key rests";
  // Rebuilding the list in the middle must neither stop the countdown nor begin it again.
  list().setListView();
  frames(60);  // two seconds
  EXPECT_TRUE(list().hasTeam(row(0))) << "a new list goes on with it";
  EXPECT_EQ(text(panel(), "preparing/time_vector/matching_time"), "1");
  EXPECT_EQ(player().energy, 10u);
  frames(60);
  EXPECT_TRUE(window->touchable());
  EXPECT_EQ(player().energy, 7u) << "the battle is paid for";
}

// Two ways out of a countdown: the server reports an error, or the player goes to another screen
// after the address of the battle server has come. Both must give the window its touch back.
TEST_F(BattleList, AStartThatFailsOrIsLeftLocksNothing) {
  open(BATTLE_PLAY_MODE::TEAM);
  team({7, 11}, 1);
  push<XMO_Team_Base_Request_Battle_Server_Info_Result>(R"({"err_code": 1, "err_info": "SERVER_ERROR_NO_MAP"})");
  frames(1);
  EXPECT_TRUE(window->touchable());

  team({7, 11}, 1);
  push<XMO_Team_Base_Battle_Server_Info>(R"({"battle_type": 5, "bs_port": 1})");
  frames(1);
  lobbyUI->enterMainUI();
  settle();
  EXPECT_TRUE(window->touchable());
  EXPECT_FALSE(LegionTeams::instance().battleServerInfo) << "the next death match would go there";
}

// The player is an ordinary member here, since 11 leads, and looks at the main screen. The message
// by itself must open the list, choose the tab, place the team and lock the window.
TEST_F(BattleList, AStartedTeamOpensTheListOnItsTab) {
  lobbyUI->enterMainUI();
  settle();
  team({11, 7}, 1);
  settle();
  ASSERT_TRUE(lobbyUI->isOpen(Screen::Battle));
  EXPECT_EQ(list().mode(), uint32_t{BATTLE_PLAY_MODE::TEAM});
  EXPECT_TRUE(list().hasTeam(row(0)));
  EXPECT_FALSE(window->touchable());
}

TEST_F(BattleList, EventsOpenWhileOneLooksOn) {
  // Ten seconds before the events begin.
  PlayerGoods::nowTime(noon - 10);
  const auto event = [](int id, int type, const char* more) {
    // The events run for 3600 seconds out of every 7200, so a run that begins at noon ends at one
    // and the next begins at two.
    return fmt::format(R"({{"activity_id": {}, "week_number": "1", "day_begin_time": {}, "interval": 7200,
      "duration": 3600, "start_time": 1, "end_time": 4000000000, "map_ids": "1", "battle_type": {}, "bonus_type": 1,
      "min_join_level": 1, "normal_ticket": 5, "fuel_cost": 2, {}}})",
                       id, noon % 86400, type, more);
  };
  BattleActivities::instance().setBattleActivityData(
      make<XMO_Battle_Activity_Data>(R"({"activitys": [)" + event(1, 0, R"("fall_rate": 100, "bonus_rate": 150)") +
                                     "," + event(2, 8, R"("fall_rate": 100, "bonus_rate": 100)") + "]}"));
  open(BATTLE_PLAY_MODE::EVENT);
  EXPECT_TRUE(row(0).button().isDisabled());
  EXPECT_TRUE(row(0).button().at("event_text").visible());
  // A bonus rate of 150 percent is written as a factor.
  EXPECT_THAT(text(row(0).button(), "reward_text"), testing::EndsWith("x1.5"));
  EXPECT_THAT(text(row(0).button(), "type_text"), testing::EndsWith("( 5 / 5 )"));
  // Milliseconds: eleven seconds after ten before noon, the run is one second old.
  pass(11'000);
  frames(1);
  EXPECT_FALSE(row(0).button().isDisabled());
  EXPECT_TRUE(row(0).button().at("countdown_text").visible());

  // One tank is no clan.
  row(1).onCreateTeamClicked(nullptr);
  // The clan battle needs more than the single tank that stands in the panel.
  EXPECT_TRUE(panel().at<UIButton>("team_join_battle").isDisabled());
  row(1).onCreateTeamClicked(nullptr);
  Corps::instance().id = 0;
  row(1).onCreateTeamClicked(nullptr);
  EXPECT_EQ(presenter->answer(), "LEGION_VS_LEGION_JOIN_BATTLE_NO_CORPS");

  // A team that outlives its event does not wait on the poster of the next run.
  const auto hasTeam = [] { return list().hasTeam(row(0)) || list().hasTeam(row(1)); };
  push<XMO_Team_Base_Info>(R"({"team_id": 3, "map_id": 1, "activity_id": 2, "battle_type": 8, "has_self": 1,
    "members": [{"role_id": 7, "rank_level": 1, "tank_model_id": 1, "is_team_leader": 1}]})");
  frames(1);
  EXPECT_TRUE(hasTeam());
  // One more hour leads one second past the end of the run, and the frames after it give the list
  // time to notice.
  pass(3'600'000);
  frames(40);
  settle();
  EXPECT_FALSE(hasTeam());
}

// The trigger mode sorts a technology into its group and the index orders it there. Types 3 and 1
// have mode 2 and the indexes 1 and 3, so they fill active_1 and active_2; type 2 has mode 1 and
// goes to unactive_1.
TEST_F(BattleList, TechnologiesStandInTheirPlaces) {
  table("tank_model", R"([{"model_id": 1, "model_name": "apus", "sale_in": 7, "active_tech_num": 2,
    "unactive_tech_num": 1}])");
  table("tech", R"([{"id": 1, "sale_in": 7, "trigger_mode": 2}, {"id": 2, "sale_in": 7, "trigger_mode": 1},
    {"id": 3, "sale_in": 7, "trigger_mode": 2}])");
  table("tech_upgrade",
        R"([{"tech_type": 1, "level": 1}, {"tech_type": 2, "level": 1}, {"tech_type": 3, "level": 1}])");
  configuration().serverSetting = *parseJson(R"({"min_tech_rank": 2, "can_use_tech_battle_flag": 1})");
  // Comes after the tables and the settings, on which the technologies of the tank depend.
  TechManager::instance().creatTankTechInfos(make<XMO_Tech_Info>(
      R"({"techs": [{"type": 1, "level": 1, "state": 1}, {"type": 2, "level": 1, "state": 1},
        {"type": 3, "level": 1, "state": 1}],
        "tank_techs": [{"tank_model_id": 1, "techs": [{"index": 3, "type": 1}, {"index": 2, "type": 2},
          {"index": 1, "type": 3}]}]})"));
  const auto& slots = open(BATTLE_PLAY_MODE::FFA).at("tech_equip/tech_list");
  EXPECT_TRUE(slots.visible());
  EXPECT_EQ(presenter->advisor, "TECH_BATTLE_TIPS");
  const auto type = [&](const char* slot) { return UIView::paramAs<uint32_t>(slots.at(slot).param2); };
  EXPECT_EQ(type("active_1"), 3u);
  EXPECT_EQ(type("active_2"), 1u);
  EXPECT_EQ(type("unactive_1"), 2u);
  EXPECT_EQ(slots.width(), 215) << "three of them";
  EXPECT_LT(slots.at("active_1").x(), slots.at("active_2").x());
  EXPECT_LT(slots.at("active_2").x(), slots.at("unactive_1").x());

  // Emptied so that a second explanation would be seen when the tab comes back.
  presenter->advisor.clear();
  list().enterListViewByMode(BATTLE_PLAY_MODE::TEAM);
  EXPECT_FALSE(slots.visible()) << "no technologies there";
  list().enterListViewByMode(BATTLE_PLAY_MODE::FFA);
  EXPECT_TRUE(slots.visible());
  EXPECT_EQ(presenter->advisor, "") << "it explains itself once";
}

// Oversized and unknown values must lead to something missing on the screen and not to a crash:
// 200 members, a map that no table has, and a type, rank and tank beyond the known ones.
TEST_F(BattleList, TakesWhateverTheServerSays) {
  open(BATTLE_PLAY_MODE::TEAM);
  std::vector<int> many;
  for (int role = 7; role < 207; ++role) many.push_back(role);
  team(many);
  EXPECT_THAT(names(), ElementsAre("R7", "R8", "R9", "R10"));
  push<XMO_Team_Base_Info>(R"({"team_id": 4, "map_id": 77, "battle_type": 99, "has_self": 1,
    "members": [{"role_id": 7, "rank_level": 99, "tank_model_id": 99, "is_team_leader": 1}]})");
  frames(2);
  push<XMO_Team_Base_Info>(R"({"team_id": 3, "map_id": 1, "battle_type": 99, "has_self": 1,
    "members": [{"role_id": 7, "rank_level": 99, "tank_model_id": 99, "is_team_leader": 1}]})");
  frames(2);
  EXPECT_FALSE(panel().at("team_member_1/rank").visible());
  EXPECT_FALSE(panel().at("team_join_battle").visible());
  // Runs 3600 out of every 3600 seconds on all seven days, so it is not the hour that keeps it off
  // the list; its map is unknown.
  BattleActivities::instance().setBattleActivityData(make<XMO_Battle_Activity_Data>(
      R"({"activitys": [{"activity_id": 1, "week_number": "1234567", "interval": 3600, "duration": 3600,
        "start_time": 1, "end_time": 4000000000, "map_ids": "77"}]})"));
  list().enterListViewByMode(BATTLE_PLAY_MODE::EVENT);
  EXPECT_THAT(list().rows(), IsEmpty());
  // A mode that does not exist gives an empty list.
  list().enterListViewByMode(1000);
  frames(2);
  EXPECT_THAT(list().rows(), IsEmpty());
}

}  // namespace
}  // namespace karvo
