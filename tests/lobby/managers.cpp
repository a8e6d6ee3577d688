/*
 * Plays the server's part against the lobby's managers: a test calls a manager, hands it a message
 * with reply, and then looks at the dialog, the advisor, the sent lines or the manager's own
 * state. One fixture walks through the tutorial, another loads technology tables first, and the
 * role and garage tests use the plain Lobby. The managers are singletons, so what one call leaves
 * behind is the starting point of the next, and the order within a test matters. Reading the sent
 * lines also clears them, which is why some tests call sent() and drop the result.
 */
#include "engine/resource/LTOption.h"
#include "lobby/RunState.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/Request.h"
#include "lobby/services/social/GameCenterIOS.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using D = GameDataManager;

// Starts each test with role 7 logged in and standing in the exhibition state, under the nickname
// SERVER_ROOKIE. A tutorial step alternates between an advisor, closed by dismiss, and a
// highlighted control, pressed by tap.
class Steps : public Lobby {
 public:
  Steps() {
    // The app owns the overlay under its base type, and the test keeps a plain pointer to read
    // what is shown. The downcast holds because the object is made as a TestOverlay in the same
    // expression.
    overlay = &static_cast<TestOverlay&>(world.app.own<StepOverlay>(std::make_unique<TestOverlay>()));
    RoleManager::instance().onPlayerLogin("", 7, "");
    reply<XMO_IOS_Account_Info>();
    states->enter(StateId::ExhibitionState);
    attributes(R"({"role_id": 7, "nickname": "SERVER_ROOKIE"})");
    // Drops what the login sent, so that a test sees its own messages alone.
    sent();
  }
  // Closes the advisor. The callback is taken out before it runs, because it may open the next
  // advisor and set a new callback; clearing the member afterwards would wipe that one out.
  // Without a callback just the text goes.
  void dismiss() {
    presenter->advisor.clear();
    if (const auto then = std::exchange(presenter->dismiss, nullptr)) then();
  }
  // Presses the highlighted control by running what show_hl_completed returns, if that is not
  // empty. A wrong control is reported together with the current step and the press still happens;
  // with nothing shown the ASSERT leaves this helper, but the calling test goes on.
  void tap(StepControl control) {
    ASSERT_TRUE(overlay->shown);
    EXPECT_EQ(*overlay->shown, control) << step();
    if (const auto tapped = steps().show_hl_completed()) tapped();
  }
  static GameStepManager& steps() { return GameStepManager::instance(); }
  static std::string step() { return steps().currentRookieStepName(); }
  // The steps that the server was told, oldest first.
  std::vector<std::string> submitted() {
    std::vector<std::string> all;
    // Answering one status may release the next, so the rounds go on until one of them brings no
    // status at all. Other lines are lost here, because sent() has already handed them over.
    for (bool more = true; more;) {
      more = false;
      for (const auto& line : sent()) {
        if (!line.starts_with("Update_New_Status")) continue;
        // The 9 is the length of "GAMESTEP_", so the name starts right behind it and ends before
        // the next quote: NEW_GAMESTEP_FINISHED gives FINISHED. The status must contain that
        // prefix.
        const auto start = line.find("GAMESTEP_") + 9;
        all.push_back(line.substr(start, line.find('"', start) - start));
        reply<XMO_Update_New_Status>();
        more = true;
      }
    }
    return all;
  }
  TestOverlay* overlay = nullptr;
};

// Old status names are translated when they are set: the old naming step lands on buying a tank,
// the old task step on the end. A name of the present tutorial stays as it is, and so does one
// that nobody knows, such as "x".
TEST_F(Steps, PlayersOfEarlierVersionsGoOn) {
  for (const auto& [status, expected] :
       {std::pair("none", "NEW_GAMESTEP_WELCOME"), std::pair("NEW_AVATAR_TUTORIAL_NAME", "NEW_GAMESTEP_TO_BUYTANK"),
        std::pair("NEW_AVATAR_TUTORIAL_UPGRADE_BUY", "NEW_GAMESTEP_UPGRADE_BUY"),
        std::pair("NEW_AVATAR_TUTORIAL_TASK", "NEW_GAMESTEP_FINISHED"),
        std::pair("AVATAR_TUTORIAL_FINISHED", "NEW_GAMESTEP_FINISHED"),
        std::pair("NEW_GAMESTEP_TASK", "NEW_GAMESTEP_TASK"), std::pair("x", "x")}) {
    steps().setCurrentStepName(status);
    EXPECT_EQ(step(), expected) << status;
  }
  // Still standing on "x" from the last round: an unknown name counts neither as the end of the
  // tutorial nor as being past the welcome.
  EXPECT_FALSE(GameStepManager::isOutOfGamestep());
  EXPECT_FALSE(GameStepManager::isAvatarTutorialWelcomeComplete());
}

// Walks from the welcome to the end. Where the tutorial waits for something outside it, such as
// the end of a battle or a purchase, the test calls the entry point that this event would call;
// the other steps follow from dismiss, tap and the replies.
TEST_F(Steps, ANewPlayerIsLedThroughTheLobby) {
  steps().setCurrentStepName("none");
  steps().enterNowRookieGameStep();
  EXPECT_EQ(presenter->advisor, GAMESTEP::WELCOME);
  // While the tutorial runs, the server's default nickname is replaced by a text key for display.
  EXPECT_EQ(GameStepManager::getTutorialPlayerName("SERVER_ROOKIE"), "NEW_NICKNAME");
  dismiss();
  // Closing the welcome goes straight into the first battle. Contains is used because other lines
  // may be sent along with the request.
  EXPECT_THAT(sent(), testing::Contains(StartsWith("Join_Battlefield")));
  reply<XMO_Update_New_Status>();

  steps().enterRookieGameStep(GAMESTEP::FIRSTBATTLE);  // as the battle's end does
  dismiss();
  EXPECT_EQ(step(), GAMESTEP::TO_BUYTANK);
  dismiss();
  tap(StepControl::NextButton);
  tap(StepControl::GarageButton);
  EXPECT_EQ(step(), GAMESTEP::BUYTANK);
  EXPECT_FALSE(overlay->shown);
  dismiss();
  EXPECT_FALSE(overlay->shown);  // the money comes first
  // The reply does two things: it brings the fund to 500, and it lets the buy button light up,
  // which the tap right after depends on.
  reply<XMO_Get_Rookie_Money_Succeed>(R"({"fund": 500, "fund_current": 500})");
  EXPECT_EQ(player().fund, 500u);
  tap(StepControl::BuyTankButton);

  steps().enterRookieGameStep(GAMESTEP::TO_BATTLE);  // the garage, when the tank is bought
  dismiss();
  tap(StepControl::BackButton);
  tap(StepControl::BattleButton);
  EXPECT_EQ(step(), GAMESTEP::BATTLE);
  dismiss();
  tap(StepControl::TaskButton);
  dismiss();  // there are no daily challenges yet to look at
  EXPECT_EQ(step(), GAMESTEP::SECONDBATTLE);
  dismiss();
  tap(StepControl::SecondBattleButton);

  steps().enterRookieGameStep(GAMESTEP::UPGRADE_ENTER);  // the second battle's end
  dismiss();
  tap(StepControl::UpgradeButton);
  EXPECT_EQ(step(), GAMESTEP::UPGRADE_BUY);
  dismiss();
  EXPECT_EQ(overlay->shown, StepControl::UpgradeBuyButton);  // the fund was given already
  steps().enterGameStepByBuyUpgradeSucceed();
  EXPECT_EQ(step(), GAMESTEP::UPGRADE_DELIVER);
  dismiss();
  // This step is paid in money, where the purchase before it was paid in fund. The highlight waits
  // for this reply and then falls on the same button as before.
  reply<XMO_Get_Rookie_Money_Succeed>(R"({"money": 5, "money_current": 5})");
  EXPECT_EQ(overlay->shown, StepControl::UpgradeBuyButton);
  // The same call as after the purchase, but what it does depends on the current step: from
  // UPGRADE_BUY it led to UPGRADE_DELIVER, from here it leads to UPGRADE_COMPLETE and takes the
  // highlight away.
  steps().enterGameStepByBuyUpgradeSucceed();
  EXPECT_FALSE(overlay->shown);
  EXPECT_EQ(step(), GAMESTEP::UPGRADE_COMPLETE);
  dismiss();
  EXPECT_EQ(presenter->advisor, GAMESTEP::NAME);
  // Giving a name is the last thing asked of the player; the success of that change ends the
  // tutorial.
  steps().enterGameStepByChangeUserInfoSucceed();
  EXPECT_TRUE(GameStepManager::isOutOfGamestep());
  // Steps that follow each other before the reply are not all told, but the last one is.
  EXPECT_EQ(submitted().back(), "FINISHED");
}

// The nickname is SERVER_ROOKIE here as in the walk above, so the difference lies in the route: a
// player who arrives with the old delivery status is done after the upgrade and is not sent on to
// the naming step.
TEST_F(Steps, WhoHasANameKeepsIt) {
  steps().setCurrentStepName("NEW_AVATAR_TUTORIAL_UPGRADE_DELIVER");
  steps().enterGameStepByBuyUpgradeSucceed();
  EXPECT_EQ(step(), GAMESTEP::FINISHED);
}

// This tutorial keeps its place in currentTriggerStepName, apart from the rookie step, which is
// set to FINISHED beforehand.
TEST_F(Steps, TechnologiesHaveATutorialOfTheirOwn) {
  settings(R"({"min_tech_rank": 4})");
  steps().setCurrentStepName(GAMESTEP::FINISHED);
  EXPECT_FALSE(steps().needShowTechGameStep());
  // Reaching the minimum is enough: with min_tech_rank 4, rank 4 already counts.
  PlayerAccount::player()->rank_level = 4;
  EXPECT_TRUE(steps().needShowTechGameStep());
  // Once entered, the tutorial is no longer offered, though it is not over either. That keeps a
  // second start from cutting into a running one.
  steps().enterTriggerGameStep(GAMESTEP::TECH_1);
  EXPECT_FALSE(steps().needShowTechGameStep());
  EXPECT_FALSE(GameStepManager::isOutTechGameStep());
  dismiss();
  tap(StepControl::TechButton);
  EXPECT_EQ(steps().currentTriggerStepName, GAMESTEP::TECH_2);
  // TECH_2 has no control to press: closing its advisor leads directly to TECH_3.
  dismiss();
  EXPECT_EQ(steps().currentTriggerStepName, GAMESTEP::TECH_3);
}

using Roles = Lobby;

// Once the lobby is there, the device's account is compared with the one that the role is bound to.
TEST_F(Roles, AccountsThatDifferAreOfferedOnce) {
  // The role is bound to the account in bound, and the device reports the one in device, where
  // empty means that the login there was cancelled. deviceRole is the role the server knows for
  // the device's account, 0 for none. isAsked says whether the player clicked login. Expected are
  // the dialog's text, empty for none, and whether a notification waits in its place.
  struct Case {
    const char *bound, *device;
    uint32_t deviceRole;
    bool isAsked;
    const char* dialog;
    bool isQueued;
  };
  for (const auto& c : {
           // A free account and an unbound role: unasked, the offer waits as a notification;
           // asked, it is a dialog. An account that holds role 9 is a conflict with role 7, and
           // the text again depends on who asked. Nothing happens if the account holds role 7
           // itself, if the bound role meets a free account, if both accounts are the same, or if
           // the device has none.
           Case{"", "L", 0, false, "", true},
           Case{"", "L", 0, true, "SERVER_GAMECENTER_BIND", false},
           Case{"", "L", 9, false, "GAMECENTER_LOAD_ROLE_MATTER", false},
           Case{"", "L", 9, true, "GAMECENTER_HAS_USED", false},
           Case{"", "L", 7, false, "", false},
           Case{"C", "L", 9, false, "GAMECENTER_LOAD_ROLE_MATTER", false},
           Case{"C", "L", 9, true, "GAMECENTER_HAS_USED", false},
           Case{"C", "L", 0, false, "", false},
           Case{"L", "L", 9, false, "", false},
           Case{"C", "", 9, false, "", false},
       }) {
    SCOPED_TRACE(fmt::format("{}/{}/{}/{}", c.bound, c.device, c.deviceRole, c.isAsked));
    // Both managers are made anew in each round, so that a notification or a finished comparison
    // of the round before cannot answer for this one. The reference to the role manager has to be
    // taken again for the same reason.
    NotificationManager::createInstance();
    enterLobby();
    auto& roles = RoleManager::createInstance();
    roles.onPlayerLogin(c.bound, 7, "Ada");
    reply<XMO_IOS_Account_Info>(R"({"role_id": 7})");
    RunState::instance().isOnLoginClicked = c.isAsked;
    roles.isLoadingCompleted = true;
    *c.device ? roles.onGameCenterLogined(c.device, "Ada") : roles.onGameCenterCancel();
    // Both replies are delivered in every round, even after a cancelled login, so the table also
    // covers answers that must have no effect.
    reply<XMO_Gc_Check_Succeed>(R"({"gc_count": 1})");
    // The doubled braces are fmt's way to write single ones: role 9 gives {"role_id": 9}.
    reply<XMO_IOS_Account_Info>(fmt::format(R"({{"role_id": {}}})", c.deviceRole));
    EXPECT_EQ(presenter->answer(false), c.dialog);
    EXPECT_EQ(NotificationManager::instance()->hasNotificationByType(Notification::BIND_ACCOUNT), c.isQueued);
    // Empties the record first, so that the check after it proves that a second comparison asks
    // the server nothing.
    sent();
    roles.checkAccountState();
    EXPECT_THAT(sent(), IsEmpty());
    // Leftover requests would otherwise wait on into the next round.
    D::instance().cleanAllRequest();
  }
}

// The device's account is already the current one, so nothing is bound or offered; just the
// nickname goes to the server, after the check of the account.
TEST_F(Roles, ANewNameOfTheAccountIsTold) {
  enterLobby();
  auto& roles = RoleManager::instance();
  roles.currentGameCenterID = "L";
  roles.isLoadingCompleted = true;
  roles.onGameCenterLogined("L", "Bo");
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Gc_Check"), R"(Set_Gc_Nickname {"gc_nickname":"Bo"})"));
}

// The screen stays covered while the other role logs in. After a failure, the accepted message
// leads to a second attempt, which makes two sent lines.
TEST_F(Roles, AnotherRoleNeedsANewStart) {
  enterLobby();
  RoleManager::instance().loadOriginalRole();
  EXPECT_TRUE(presenter->isCovered());
  reply<XMO_Login_Failed>(R"({"failed_description": "X"})");
  EXPECT_EQ(presenter->answer(), "GAMECENTER_BIND_FAILED_MATTER");
  EXPECT_EQ(sent().size(), 2u);  // tried again
  reply<XMO_Login_Succeed>(R"({"role_id": 8})");
  EXPECT_EQ(RoleManager::currentRoleID(), 8u);
  // The role's id changes with the reply, but the state is looked at one frame later.
  frames(1);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

TEST_F(Roles, ThePlayerBindsTheDevicesAccount) {
  enterLobby();
  auto& roles = RoleManager::instance();
  // The flag selects the Google texts for the dialogs. It is taken back below, because the rest of
  // the test expects the Game Center ones.
  configuration().isAndroidDevice = true;
  roles.bindGC();
  EXPECT_EQ(presenter->answer(), "DIALOG_GOOGLE_CONTENT");
  roles.onGameCenterCancel();
  EXPECT_EQ(presenter->answer(), "DIALOG_GOOGLE_LOGIN_FAILED");
  EXPECT_FALSE(roles.canShowLogin());
  configuration().isAndroidDevice = false;

  roles.onGameCenterLogined("L", "Ada");
  reply<XMO_Gc_Check_Succeed>(R"({"gc_count": 2})");
  EXPECT_TRUE(roles.canShowLogin());
  sent();
  // Used twice, before and after the account is cleaned. The exact match on one Register is the
  // reason why sent() is emptied before both uses.
  const auto bind = [&] {
    roles.bindGC();
    EXPECT_EQ(presenter->answer(), "SERVER_GAMECENTER_BIND");
    EXPECT_THAT(sent(), ElementsAre(StartsWith("Register")));
  };
  bind();
  // An account that belongs to another role is refused, and the current account stays empty.
  // Cleaning then frees it, after which there is nothing left to clean and the same binding can be
  // tried again.
  reply<XMO_Register_Failed>(R"({"failed_description": "SERVER_ERROR_GC_ALREADY_BIND"})");
  EXPECT_EQ(presenter->answer(), "GAMECENTER_HAS_USED");
  EXPECT_EQ(roles.currentGameCenterID, "");
  roles.showCleanGC();
  EXPECT_EQ(presenter->answer(), "DIALOG_ACCOUNT_CLEAR_TIPS");
  reply<XMO_Gc_Clean_Succeed>();
  EXPECT_FALSE(roles.canCleanGC());
  EXPECT_FALSE(presenter->isCovered());
  sent();
  bind();
  reply<XMO_Register_Succeed>(R"({"account_name": "L", "account_nickname": "Ada"})");
  EXPECT_EQ(roles.currentGameCenterID, "L");
}

class Techs : public Lobby {
 public:
  Techs() {
    // Technologies 1 to 3 are on sale and listed by show_serial, which gives 2, 3, 1; number 4 has
    // sale_in 0 and is left out of the list.
    table("tech", R"([{"id": 1, "sale_in": 7, "show_serial": 3}, {"id": 2, "sale_in": 7, "show_serial": 1},
      {"id": 3, "sale_in": 7, "show_serial": 2}, {"id": 4, "sale_in": 0}])");
    table("tech_upgrade", R"([{"tech_type": 1, "level": 1, "is_lock": 1}, {"tech_type": 1, "level": 2,
      "building_time_seconds": 60}, {"tech_type": 1, "level": 3}])");
    enterLobby();
    // The callback runs when Tech_Info has arrived and leaves its mark in the log, which the first
    // test looks for.
    techs().requestDynamicTechInfo([this] { log.emplace_back("ready"); });
    reply<XMO_Tech_Info>(R"({"techs": [{"type": 1, "level": 1, "state": 1}],
      "tank_techs": [{"tank_model_id": 1, "techs": [{"index": 3, "type": 2}, {"index": 1, "type": 1}]}]})");
  }
  static TechManager& techs() { return TechManager::instance(); }
  // Returns the types in the manager's own order, which goes by index and not by arrival: the
  // reply names index 3 before index 1, yet the result is 1, 2.
  std::vector<uint32_t> equipped() {
    std::vector<uint32_t> types;
    for (const auto& tech : techs().getTechnologyEquippedList()) types.push_back(tech.type);
    return types;
  }
};

TEST_F(Techs, AreEquippedByTank) {
  EXPECT_THAT(takeLog(), ElementsAre("ready"));
  std::vector<uint32_t> order;
  for (const auto& info : techs().getTechnologyList()) order.push_back(info->type());
  EXPECT_THAT(order, ElementsAre(2, 3, 1));
  EXPECT_THAT(equipped(), ElementsAre(1, 2));
  // The server reported level 1, and the info stands at level 2, the one to be developed next.
  EXPECT_EQ(techs().getThisTechnologyInfo(1)->level(), 2u);

  techs().equipTech(3);
  reply<XMO_Tech_Equip_Succeed>(R"({"type": 3})");
  EXPECT_FALSE(presenter->isCovered());
  EXPECT_EQ(techs().getTechnologyEquippedList().back().index, 3u);
  EXPECT_THAT(equipped(), ElementsAre(1, 2, 3));
  EXPECT_TRUE(techs().getThisTechnologyInfo(3)->equipped);
  techs().changeTech(2, 1);
  // The reply decides, not the request: asked was 2 for 1, answered is 2 for 4. Type 4 joins at
  // the end and not in the place of 2, so that 3, 4 remain once 1 is unloaded.
  reply<XMO_Tech_Exchange_Succeed>(R"({"from_type": 2, "to_type": 4})");
  techs().unloadTech(1);
  reply<XMO_Tech_Unload_Succeed>(R"({"type": 1})");
  EXPECT_THAT(equipped(), ElementsAre(3, 4));
  EXPECT_FALSE(techs().getThisTechnologyInfo(1)->equipped);
  // The reply named no technologies for tank 2, so switching to it has to clear the marks left by
  // tank 1.
  techs().loadEquippedDataByTank(2);
  EXPECT_FALSE(techs().getThisTechnologyInfo(3)->equipped);
}

TEST_F(Techs, AreDevelopedFinishedAndCollected) {
  // Looks the info up again on each call, because a delivery moves the technology on to its next
  // level.
  const auto state = [] { return techs().getThisTechnologyInfo(1)->techState(); };
  EXPECT_EQ(state(), uint32_t{TECH_INFO_STATE::TECH_STATE_CAN_UPGRADE});
  techs().upgradeTech(1, 2);
  reply<XMO_Tech_Upgrade_Succeed>(R"({"type": 1, "level": 2, "role_message_id": 5,
    "resources_change_list": [{"type": 1, "cur_number": 40}]})");
  EXPECT_EQ(player().fund, 40u);
  EXPECT_EQ(state(), uint32_t{TECH_INFO_STATE::TECH_STATE_DEVELOPING});
  // Level 2 takes 60 seconds in the table, and the rest is counted in milliseconds; no test time
  // has passed yet.
  EXPECT_EQ(techs().getThisTechnologyInfo(1)->leftTime(), 60'000);
  // A request that follows the last one too closely is swallowed. Below, the upgrade right after
  // the delivery does not even cover the screen, while the same call half a second later is
  // answered.
  constexpr int64_t noDoubleTap = 500;
  pass(noDoubleTap);
  techs().deliverTech(1, 2);
  reply<XMO_Tech_Deliver_Succeed>(R"({"type": 1, "level": 2, "resource_type": 0, "resource_value": 90,
    "role_message_id": 6})");
  EXPECT_EQ(player().money, 90u);
  EXPECT_EQ(techs().getThisTechnologyInfo(1)->level(), 3u);
  EXPECT_EQ(state(), uint32_t{TECH_INFO_STATE::TECH_STATE_CAN_UPGRADE});

  techs().upgradeTech(1, 3);
  EXPECT_FALSE(presenter->isCovered());
  pass(noDoubleTap);
  techs().upgradeTech(1, 3);
  reply<XMO_Tech_Upgrade_Failed>(R"({"failed_description": "SERVER_ERROR_TECH_UPGRADE_PART_NOT_ENOUGH"})");
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_TECH_UPGRADE_PART_NOT_ENOUGH");
  // The refusal is shown once; an empty answer means that no second dialog waits.
  EXPECT_EQ(presenter->answer(), "");
}

TEST_F(Techs, WorkInTheBattlesThatTheServerNames) {
  // The flag opens the team battles, while events have a switch of their own.
  settings(R"({"can_use_tech_battle_flag": 2, "can_use_tech_in_battle_event": true})");
  using namespace BATTLE_PLAY_MODE;
  for (const auto& [mode, isAllowed] : {std::pair(FFA, false), std::pair(TEAM, true), std::pair(EVENT, true),
                                        std::pair(DEATH_MATCH, false), std::pair(LEGION_TEAMS, false)}) {
    EXPECT_EQ(techs().canUseTech(mode), isAllowed) << mode;
  }
  EXPECT_TRUE(techs().canBuyTech(REWARD_TYPE::FUND, 0, 1000));
  EXPECT_FALSE(techs().canBuyTech(REWARD_TYPE::DIAMOND, 0, 101));
  // Fuel is refused even with both numbers at 0, so the kind of currency alone rules it out.
  EXPECT_FALSE(techs().canBuyTech(REWARD_TYPE::FUEL, 0, 0));
}

using Garage = Lobby;

TEST_F(Garage, ANewRankOrLevelReachesWhoeverListensOnce) {
  enterLobby();
  // Declared before the handle, because the listener refers to it and the handle is destroyed
  // first.
  int looks = 0;
  const Handle screen = GarageManager::instance().signalSaleAndLock.add([&] { ++looks; });
  auto& account = PlayerAccount::instance();
  account.setScore(250, 3);
  EXPECT_EQ(looks, 1);
  // A higher score at rank 3 and more experience without a new level both stay silent; the signal
  // is tied to the rank and the level, not to the points.
  account.setScore(260, 3);
  account.setExp(41);
  EXPECT_EQ(looks, 1) << "more of the same rank and level locks nothing and opens nothing";
  account.setExp(50, 6);
  EXPECT_EQ(looks, 2);
}

TEST_F(Garage, ThePurchasePanelSaysWhatIsMissing) {
  enterLobby();
  // The panel's texts look up their styles by name, so the names they use need an entry, if only
  // an empty one.
  LTOption::setStyleSheet(R"({"T22": {"size": 22}, "T26": {"size": 26}, "T30": {"size": 30},
    "number.fund": {"type": "fund"}, "align.center": {"align": "center"}, "number.mode.normal": {},
    "number.icon.none": {}, "COLOR_BLACK": {"color": "000000"}})");
  using G = GarageManager;
  using Panel = G::Panel;
  // Starts from a fresh panel, so nothing carries over between items. What an item does not name
  // keeps its default, and a test thus states just the condition it is about.
  const auto panel = [](const G::Item& item) {
    Panel result;
    EXPECT_TRUE(G::infoCompare(item, result));
    return result;
  };
  // With both the level and the rank missing, the button names the level.
  EXPECT_EQ(panel({.level_required = 9, .rank_required = 9}).buttonText.plain(), "LVL.9");
  const auto rank = panel({.rank_required = 9, .cup_required = CUP_TYPE::PERSON});
  EXPECT_EQ(rank.icon, Panel::Rank);
  EXPECT_EQ(rank.iconFrame, "Rank_9.png");
  EXPECT_EQ(panel({.cup_required = CUP_TYPE::LEGION}).icon, Panel::LegionCup);
  EXPECT_EQ(panel({.cup_required = CUP_TYPE::LEGION}).buyButton, Panel::Disabled);
  // Without an unmet condition the price itself goes on the button, and the button can be pressed.
  const auto offer = panel({.merchandise_new = 5000000, .merchandise_new_type = "number.fund"});
  EXPECT_EQ(offer.buyButton, Panel::Enabled);
  EXPECT_FALSE(offer.buttonText.runs.empty());
  EXPECT_EQ(panel({.status = G::GARAGE_NOT_EQUIPPED}).useButton, Panel::Enabled);
  EXPECT_EQ(panel({.status = G::GARAGE_EQUIPPED}).useButton, Panel::Disabled);
  EXPECT_EQ(panel({.status = G::GARAGE_EQUIPPED}).buttonGlow, LTOption::GLOW_LIGHTKHAKI);
  // Goods that run out can be prolonged while they are in use, so being equipped does not take
  // this line away.
  EXPECT_EQ(panel({.status = G::GARAGE_EQUIPPED, .has_useful_life = true, .useful_life = 60}).upgradeLine, Panel::Keep);
  Panel untouched;
  // A status that the comparison does not know is refused through the return value.
  EXPECT_FALSE(G::infoCompare({.status = 4}, untouched));
}

TEST_F(Garage, DiscountsAreSpokenAsTheLanguageDoes) {
  const auto in = [&](const std::string& text) {
    // The order counts: the language picks the table string_en, and the dictionary is built from
    // that table last. The text goes in as an argument, so fmt leaves its #{...} alone.
    LTOption::setCurrentLanguageCode("en", false);
    table("string_en", fmt::format(R"([{{"keyword": "SALES_SALE", "en": "{}"}}])", text));
    LTOption::setLTDictionary();
    return GarageManager::getDiscountString(75);
  };
  // 75 is the share of the price that remains. One form divides it by ten, 7.5; the other gives
  // what is taken off, 100 - 75 = 25, and brings its own percent sign.
  EXPECT_EQ(in("#{discount_cn} off"), "7.5 off");
  EXPECT_EQ(in("-#{discount_en}"), "-25%");
}

TEST_F(Garage, GoodsHaveTheirConditions) {
  enterLobby();
  const GarageManager garage;
  // The answer depends on the kind of goods as well as on the id: 1 is allowed as a tank and
  // refused as a VIP.
  EXPECT_TRUE(garage.canbuy(GARAGE_TYPE::TANK, 1));
  EXPECT_FALSE(garage.canbuy(GARAGE_TYPE::TANK, 2));  // level 10
  EXPECT_FALSE(garage.canbuy(GARAGE_TYPE::TANK, 99));
  EXPECT_TRUE(garage.canbuy(GARAGE_TYPE::DECAL, 5));
  EXPECT_FALSE(garage.canbuy(GARAGE_TYPE::VIP, 1));
}

}  // namespace
}  // namespace karvo
