// The laboratory, and the slots of a tank.
#include "lobby/garage/TechInfo.h"
#include "lobby/garage/TechManager.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/StepTargets.h"
#include "screens/garage/TechEquipListUIBase.h"
#include "screens/garage/TechEquipUIBase.h"
#include "screens/garage/TechnologyUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {
namespace {

// 1 and 2 are fired, the others work by themselves. Every second level is a gate that takes plans.
class Laboratory : public Screens {
 protected:
  // The tables go in before Screens::SetUp(), so what the base brings up can already read six
  // technologies and one tank.
  void SetUp() override {
    table("tech", R"([
      {"id": 1, "trigger_mode": 2, "unlock_rank_level": 1, "sale_in": 7, "show_serial": 1, "show_type_1": 2,
       "show_type_1_str": "VALUE", "show_type_2": 5, "show_type_2_str": "RANGE"},
      {"id": 2, "trigger_mode": 2, "unlock_rank_level": 1, "sale_in": 7, "show_serial": 2},
      {"id": 3, "trigger_mode": 1, "unlock_rank_level": 1, "sale_in": 7, "show_serial": 3},
      {"id": 4, "trigger_mode": 1, "unlock_rank_level": 1, "sale_in": 7, "show_serial": 4},
      {"id": 5, "trigger_mode": 1, "unlock_rank_level": 9, "sale_in": 7, "show_serial": 5},
      {"id": 6, "trigger_mode": 1, "unlock_rank_level": 1, "sale_in": 7, "show_serial": 6}])");
    // Holds the rows of eighteen levels, three for each technology; the brackets that make them a
    // JSON array are added at the end.
    std::string levels;
    for (int type = 1; type <= 6; ++type) {
      for (int level = 1; level <= 3; ++level) {
        // The first placeholder is the comma between rows, left empty for the first one. Level 2
        // is the gate: locked, cost type 19, a cost of 4 and no building time, where levels 1 and
        // 3 cost 100 of type 1 and take 60 seconds. The values 10, 20 and 30 differ by level while
        // the range stays 5, which the test of lower levels relies on.
        levels += fmt::format(
            R"({}{{"tech_type": {}, "level": {}, "is_lock": {}, "cost_type": {}, "cost_value": {},
            "building_time_seconds": {}, "value_number": {}, "range": 5}})",
            levels.empty() ? "" : ",", type, level, level == 2, level == 2 ? 19 : 1, level == 2 ? 4 : 100,
            level == 2 ? 0 : 60, 10 * level);
      }
    }
    table("tech_upgrade", "[" + levels + "]");
    tank(1, 2);
    Screens::SetUp();
  }
  // Writes the only tank, model 1, with its numbers of slots for what is fired and for what works
  // by itself. A test that wants other numbers calls this again before it opens the slots.
  void tank(int active, int passive) {
    table("tank_model", fmt::format(R"([{{"model_id": 1, "model_name": "apus", "serial_number": 10, "sale_in": 7,
      "active_tech_num": {}, "unactive_tech_num": {}}}])",
                                    active, passive));
  }
  // Asks for the technologies first and then plays the server's reply. Both arguments are JSON
  // objects joined by commas, without brackets; an empty string makes an empty list. What is
  // carried belongs to tank model 1.
  void know(const std::string& techs, const std::string& carried = "") {
    TechManager::instance().requestDynamicTechInfo();
    reply<XMO_Tech_Info>("{\"techs\": [" + techs + R"(], "tank_techs": [{"tank_model_id": 1, "techs": [)" + carried +
                         "]}]}");
  }
  // State 1 means that the level is owned. Tests write an entry without a state by hand for
  // research that still runs (with left_time) or waits to be collected (without).
  static std::string obtained(int type, int level = 1) {
    return fmt::format(R"({{"type": {}, "level": {}, "state": 1}})", type, level);
  }
  static std::string carried(int index, int type) { return fmt::format(R"({{"index": {}, "type": {}}})", index, type); }

  // Drains the sent messages once the screen has settled, so that later checks of sent() see only
  // what the test itself caused.
  TechnologyUIBase& open() {
    lobbyUI->enterTechnologyUI();
    settle();
    sent();
    return *TechnologyUIBase::instance();
  }
  TechEquipUIBase& openSlots() {
    lobbyUI->enterTechEquipUI();
    settle();
    sent();
    return *TechEquipUIBase::instance();
  }
  // A hidden text and an empty one both give an empty string, so an expected "" says only that the
  // player reads nothing there.
  static std::string seen(const UIView& view, const char* path) {
    auto& text = view.at<UIText>(path);
    return text.computedVisible() ? text.text() : "";
  }
  // Calls the handler of the row directly. The row must exist; to check that one does not, use
  // child() instead.
  static void tapRow(TechEquipUIBase& popUp, int type) {
    popUp.at<TechEquipListUIBase>(fmt::format("group/content_group/content/tech_list_{}", type)).onTechEquipClicked();
  }
};

// Six technologies stand for six states of the button, in one screen: too few plans, enough plans,
// running, finished, rank too low and top level.
TEST_F(Laboratory, TheBigButtonSaysWhatIsPossible) {
  // Four plans for technology 2 are exactly what the gate at level 2 costs. Technology 1 gets
  // none, so the two show the same texts but only 2 may be upgraded.
  PlayerAccount::player()->tech_part_list.emplace_back().tech_type = 2;
  PlayerAccount::player()->tech_part_list.back().cur_number = 4;
  // Technology 5 is left out of the reply and needs rank 9; 6 already has level 3, the last in the
  // table.
  know(obtained(1) + "," + obtained(2) + R"(,{"type": 3, "level": 1, "left_time": 40}, {"type": 4, "level": 1},)" +
       obtained(6, 3));
  settings(R"({"k_tech_upgrade_interval": [0], "k_tech_upgrade_cost": [1], "upgrade_collect_price_mul": 1})");
  auto& screen = open();
  EXPECT_EQ(screen.selectedInfo()->type(), 3u) << "it opens on what is under way";
  struct Case {
    uint32_t type;
    std::string caption, text, request;
  };
  const std::string price = "\uFDEF";  // stands for a number that is drawn
  const std::string plan = price + " " + price;
  // The request is the beginning of the expected message. Where it is empty, the button has to be
  // disabled and nothing may be sent. Of the 40 seconds given for technology 3, 39 are left by the
  // time the button is read.
  for (const auto& [type, caption, text, request] :
       std::initializer_list<Case>{{1, "TECHNOLOGY_DEBLOCKING", plan, ""},
                                   {2, "TECHNOLOGY_DEBLOCKING", plan, "Tech_Upgrade"},
                                   {3, "UPGRADE_FINISH_NOW 39s", price, "Tech_Deliver"},
                                   {4, "", "UPGRADE_DELIVER", "Tech_Obtain"},
                                   {5, "UPGRADE_REQUIRED", "", ""},
                                   {6, "", "UPGRADE_MAX", ""}}) {
    SCOPED_TRACE(type);
    screen.setButtonToCenter(type);
    frames(1);
    auto& button = screen.at<UIButton>("content/buy_button");
    EXPECT_EQ(seen(button, "upgrade_text"), caption);
    EXPECT_EQ(seen(button, "text"), text);
    EXPECT_EQ(button.isDisabled(), request.empty());
    EXPECT_EQ(seen(screen, "content/rank_text"), type == 5 ? "RANK_9" : "");
    // The callback is run even for a disabled button, so the screen itself has to hold the request
    // back.
    button.callback();
    const auto messages = sent();
    ASSERT_EQ(messages.size(), request.empty() ? 0u : 1u);
    if (request.empty()) continue;
    EXPECT_TRUE(messages[0].starts_with(request)) << messages[0];
    // Each request is answered with its failure, so no technology moves on to another state;
    // answer() then deals with what the failure brings up.
    if (request == "Tech_Upgrade") reply<XMO_Tech_Upgrade_Failed>();
    if (request == "Tech_Deliver") reply<XMO_Tech_Deliver_Failed>();
    if (request == "Tech_Obtain") reply<XMO_Tech_Obtain_Failed>();
    presenter->answer();
  }
}

// No reply is played after know(): the client has to notice the end by its own clock. Of 2
// seconds, 1.5 pass first and leave "1s"; another second makes 2.5 and the research is over.
TEST_F(Laboratory, ResearchThatEndsIsCollectedWithoutAWordOfTheServer) {
  know(R"({"type": 3, "level": 1, "left_time": 2})");
  auto& screen = open();
  EXPECT_EQ(seen(screen, "content/buy_button/text"), "");
  pass(1500);
  EXPECT_EQ(seen(screen, "content/buy_button/upgrade_text"), "UPGRADE_FINISH_NOW 1s");
  pass(1000);
  EXPECT_EQ(seen(screen, "content/buy_button/text"), "UPGRADE_DELIVER");
  // The buttons of the scrollbar are counted from 0, so index 2 belongs to technology 3.
  auto& mark = screen.scrollbar()->buttons()[2]->at("update");
  EXPECT_TRUE(mark.visible());
  EXPECT_TRUE(mark.at("update_prompt").visible());
}

TEST_F(Laboratory, LowerLevelsAreOnlyLookedAt) {
  // Level 2 is owned and level 3 on offer, hence 20% now and 30% as what an upgrade would bring.
  know(obtained(1, 2));
  auto& screen = open();
  auto& left = screen.at<UIButton>("levelbutton_left");
  auto& right = screen.at<UIButton>("levelbutton_right");
  screen.setButtonToCenter(1);
  EXPECT_TRUE(right.isDisabled()) << "the level on offer is the highest that is shown";
  EXPECT_EQ(seen(screen, "content/show_1/value"), "20%");
  EXPECT_EQ(seen(screen, "content/show_1/sub"), "30%");
  EXPECT_EQ(seen(screen, "content/show_2/sub"), "") << "what stays as it was has no arrow";
  // The handler is given the button that was clicked, which is how it tells the directions apart.
  screen.onLevelButton_Clicked(&left);
  EXPECT_EQ(seen(screen, "content/show_1/value"), "10%");
  EXPECT_EQ(seen(screen, "content/buy_button/text"), "TECH_IS_UPGRADEDE");
  EXPECT_FALSE(right.isDisabled());
  // The first click already led to level 1, as 10% shows. Two more must stay there and not run
  // below the first level.
  screen.onLevelButton_Clicked(&left);
  screen.onLevelButton_Clicked(&left);
  EXPECT_EQ(screen.selectedInfo()->level(), 1u);
  EXPECT_TRUE(left.isDisabled());
  // One step leads back from level 1 to 2 and the second must change nothing. The selection is
  // then the manager's own entry again, not merely one of the same level.
  screen.onLevelButton_Clicked(&right);
  screen.onLevelButton_Clicked(&right);
  EXPECT_EQ(screen.selectedInfo(), TechManager::instance().getThisTechnologyInfo(1));
}

TEST_F(Laboratory, WithoutTechnologiesThereIsNoPanel) {
  // Every row has sale_in 0 where SetUp had 7, which leaves nothing to show.
  table("tech", R"([{"sale_in": 0}, {"sale_in": 0}, {"sale_in": 0}, {"sale_in": 0}, {"sale_in": 0}, {"sale_in": 0}])");
  know("");
  auto& screen = open();
  EXPECT_FALSE(screen.at("content").visible());
  // With nothing selected, both the drawing of frames and a click on the buy button have to get by
  // without a technology.
  frames(2);
  screen.onBuyButton_Clicked();
  EXPECT_TRUE(sent().empty());
}

TEST_F(Laboratory, TheHangarLeadsThereAndTheTutorialFindsTheWay) {
  know(R"({"type": 3, "level": 1})");
  // The limit is set before the hangar opens. While the button is locked it keeps quiet about the
  // finished research; lowering the limit to 2 lets the mark appear with the next frame.
  settings(R"({"min_tech_rank": 9})");
  lobbyUI->enterBottomUI();
  settle();
  auto& button = BottomUIBase::instance()->at<UIButton2D>("tech_button");
  EXPECT_TRUE(button.at("lock").visible());
  EXPECT_FALSE(button.at("update").visible());
  settings(R"({"min_tech_rank": 2})");
  frames(1);
  EXPECT_FALSE(button.at("lock").visible());
  EXPECT_TRUE(button.at("update").visible()) << "research waits to be collected";
  const auto target = findStepTarget(StepControl::TechButton);
  ASSERT_TRUE(target);
  EXPECT_EQ(target->control, &button);
  button.onButtonClicked();
  settle();
  EXPECT_TRUE(lobbyUI->isOpen(Screen::Technology));
}

// ---- Slots

TEST_F(Laboratory, ATapOnTheListLoadsUnloadsOrExchanges) {
  know(obtained(1) + "," + obtained(2) + "," + obtained(3) + "," + obtained(4) + "," + obtained(6));
  auto& popUp = openSlots();
  // Names the slot button that carries a technology, or gives an empty string when none does. Both
  // kinds are asked, so a caller need not know which one the technology belongs to.
  const auto slotOf = [&](uint32_t type) {
    for (const char* name : {"active_1", "unactive_1", "unactive_2"}) {
      for (const uint32_t kind : {1u, 2u}) {
        auto* button = popUp.getTechButton(kind, type);
        if (type && button && button->name() == name) return std::string(name);
      }
    }
    return std::string();
  };
  // One slot for what is fired and two for the rest stand in a row, 91 apart: 18, 109, 200.
  EXPECT_EQ(popUp.at("group/active_1").x(), 18);
  EXPECT_EQ(popUp.at("group/unactive_1").x(), 109);
  EXPECT_EQ(popUp.at("group/unactive_2").x(), 200);
  // A tap has to send exactly one message. The slot is looked at only after the reply of success
  // has been played.
  const auto equip = [&](int type) {
    tapRow(popUp, type);
    EXPECT_THAT(sent(), testing::ElementsAre(testing::StartsWith("Tech_Equip")));
    reply<XMO_Tech_Equip_Succeed>(fmt::format(R"({{"type": {}}})", type));
  };
  // The order matters: 3 and 4 fill the slots of their kind one after the other, and 1, equipped
  // between them, goes to the other kind without using one up.
  equip(3);
  equip(1);
  equip(4);
  EXPECT_EQ(slotOf(3) + " " + slotOf(4) + " " + slotOf(1), "unactive_1 unactive_2 active_1");

  // All are taken: the selected one gives way, or the first of the kind.
  popUp.setSelectTech(2, 2);
  // 6 works by itself and both slots of that kind are full. The selected one holds 4, so 4 is what
  // the message has to name.
  tapRow(popUp, 6);
  EXPECT_THAT(sent(), testing::ElementsAre(testing::HasSubstr("4")));
  reply<XMO_Tech_Exchange_Succeed>(R"({"from_type": 4, "to_type": 6})");
  EXPECT_EQ(slotOf(6), "unactive_2");
  // 2 is fired, but the selected slot is of the other kind, so the only active slot is asked to
  // give way. The exchange fails and 1 stays, yet the selection has moved to that slot.
  tapRow(popUp, 2);
  EXPECT_THAT(sent(), testing::ElementsAre(testing::StartsWith("Tech_Exchange")));
  reply<XMO_Tech_Exchange_Failed>(R"({"failed_description": "SERVER_ERROR_UNKNOWN"})");
  presenter->answer();
  EXPECT_EQ(slotOf(1), "active_1");
  EXPECT_EQ(seen(popUp, "group/tech_title"), "SKILL_NAME_1") << "the panel tells of the slot that is selected";

  // A tap on something that is carried takes it out. The emptied slot remains selected, so the
  // title invites the player to add something.
  tapRow(popUp, 3);
  EXPECT_THAT(sent(), testing::ElementsAre(testing::StartsWith("Tech_Unload")));
  reply<XMO_Tech_Unload_Succeed>(R"({"type": 3})");
  EXPECT_EQ(slotOf(3), "");
  EXPECT_EQ(seen(popUp, "group/tech_title"), "TECH_EQUIP_ADD_NEW");
}

TEST_F(Laboratory, ASlotCanBeChosenBeforeItIsThere) {
  know(obtained(1) + "," + obtained(3), carried(1, 3));
  // The slot is named in the call that opens the pop-up. Mode 2 with subMode 1 leads to the first
  // slot of what works by itself, whereas getTechButton() finds the same kind under 1.
  lobbyUI->open(Screen::TechEquip, {.mode = 2, .subMode = 1});
  settle();
  EXPECT_EQ(seen(*TechEquipUIBase::instance(), "group/tech_title"), "SKILL_NAME_3");
}

TEST_F(Laboratory, ATankMayCarryMoreThanItHasSlotsFor) {
  // Only one slot is left, for what works by itself, while three technologies are carried. Number
  // 3 has the first index and gets the button; 4 and 1 get none.
  tank(0, 1);
  know(obtained(1) + "," + obtained(3) + "," + obtained(4), carried(1, 3) + "," + carried(2, 4) + "," + carried(3, 1));
  auto& popUp = openSlots();
  EXPECT_TRUE(popUp.getTechButton(1, 3));
  EXPECT_FALSE(popUp.getTechButton(1, 4));
  EXPECT_FALSE(popUp.child("group/content_group/content/tech_list_1")) << "there is no slot for what is fired";
  // 4 has no slot button but still counts as carried, so the tap unloads it instead of equipping
  // it, and 3 must keep its place.
  tapRow(popUp, 4);
  EXPECT_THAT(sent(), testing::ElementsAre(testing::StartsWith("Tech_Unload")));
  reply<XMO_Tech_Unload_Succeed>(R"({"type": 4})");
  EXPECT_TRUE(popUp.getTechButton(1, 3));
}

}  // namespace
}  // namespace karvo
