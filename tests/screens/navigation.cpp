// The lobby's navigator: what opens, in which order, and the way back.
#include <functional>

#include "engine/resource/LocalData.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/shop/Promotions.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/dialogs/PopUI.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using E = ExhibitionUIBase;

// Each helper asks lobbyUI for a change and then settles, so the lines after it look at the
// finished state and not at a screen that is still opening.
class Navigation : public Screens {
 protected:
  void enterMain() {
    lobbyUI->enterMainUI();
    settle();
  }
  void enterHangar() {
    lobbyUI->enterBottomUI();
    settle();
  }
  void back() {
    lobbyUI->backUI();
    settle();
  }
};

TEST_F(Navigation, ScreensReplaceEachOtherAndTheWayBackLeadsOut) {
  enterMain();
  EXPECT_TRUE(MainUIBase::instance()->parent());
  EXPECT_TRUE(top().parent());
  EXPECT_THAT(wayBack(), IsEmpty());
  // With no step recorded there is nowhere to go back to, so the button stays hidden until the
  // hangar has been entered.
  EXPECT_FALSE(top().backButton().visible());

  enterHangar();
  EXPECT_EQ(MainUIBase::instance(), nullptr);
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI"));
  EXPECT_TRUE(top().backButton().visible());
  // The name comes with a leading space and a "UI:" label, and the breadcrumb cases further down
  // expect the same form.
  EXPECT_EQ(lobbyUI->getCurrentUIName(), " UI:_bottomUI");
  enterHangar();
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI")) << "the current screen again is no step";

  // The Escape key takes the same way as back(): it removes the last step and opens the screen
  // named there, here the main screen.
  key(Key::Escape);
  settle();
  EXPECT_TRUE(MainUIBase::instance());
  EXPECT_EQ(BottomUIBase::instance(), nullptr);
  EXPECT_THAT(wayBack(), IsEmpty());
  // The list is empty at this point, so this call has no target. It must change nothing that the
  // next forward step depends on.
  back();
  enterHangar();
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI")) << "a way back that led nowhere swallowed the step";
}

TEST_F(Navigation, TheOldScreenGoesBeforeTheStepIsRecorded) {
  fake(Screen::Legion, "clan");
  fake(Screen::Store, "store");
  enterMain();
  lobbyUI->enterLegionUI(2);
  settle();
  EXPECT_THAT(takeEvents(), ElementsAre("clan reset", "clan attach", "clan entered"));
  // As it goes, the clan screen keeps the page that it showed, and the step counts it.
  screens["clan"]->onDispose = [&] {
    // The page goes into prevModeList during dispose. Were the step recorded before the old screen
    // had gone, its uiLength would be 0 and not 1, and the way back would not know that a page
    // belongs to it.
    PrevLegion2DStatus page;
    page.parentViewType = 2;
    page.key = "kept";
    lobbyUI->prevModeList.push_back(page);
  };
  lobbyUI->enterStoreUI(1);
  settle();
  // The order is exact: the old screen is disposed before the new one is attached. The store is
  // attached first and reset after, while the clan screen above is reset first.
  EXPECT_THAT(takeEvents(), ElementsAre("clan dispose", "store attach", "store reset", "store entered"));
  // This one asserts, because the next line calls back() on the list, which is undefined for an
  // empty one.
  ASSERT_THAT(wayBack(), ElementsAre("_mainUI", "_legionUI"));
  EXPECT_EQ(lobbyUI->backList().back().uiLength, 1u);
  EXPECT_EQ(lobbyUI->getclearPrevModenumber(), 1u);

  // Going back uses up the clan step and hands its kept page to the reopened screen: the mode is
  // 2, as in parentViewType, and the key is "kept".
  back();
  EXPECT_EQ(arguments.mode, 2u);
  ASSERT_TRUE(arguments.legion);
  EXPECT_EQ(arguments.legion->key, "kept");
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI"));

  // Pages that no step leads to are dropped with the next main screen, the oldest stay.
  lobbyUI->prevModeList.resize(10);
  // Otherwise the clan screen would add an eleventh page as it goes, and its step would count that
  // page, so the list could not be expected to end up empty.
  screens["clan"]->onDispose = nullptr;
  enterMain();
  EXPECT_THAT(lobbyUI->prevModeList, IsEmpty());
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI", "_legionUI"));
}

TEST_F(Navigation, AJoinedClanOpensOnItsFrontPage) {
  fake(Screen::Legion, "clan");
  enterMain();
  // Two pages that belong to no step. Opening the clan through the notification has to drop them,
  // and the screen gets mode 1.
  lobbyUI->prevModeList.resize(2);
  Notification::joinedArmy().show();
  settle();
  EXPECT_EQ(arguments.mode, 1u);
  EXPECT_TRUE(lobbyUI->isShown(E::LEGION_UI_STR));
  EXPECT_THAT(lobbyUI->prevModeList, IsEmpty());
}

TEST_F(Navigation, JumpsBuildTheWayThatAPlayerWouldHaveWalked) {
  fake(Screen::Garage, "garage");
  fake(Screen::Credit, "credits");
  fake(Screen::About, "about");
  enterMain();
  // The jump comes before the screen is entered. It puts the hangar between the main screen and
  // the garage, so two steps back are needed to reach the main screen again.
  lobbyUI->pushBackListByJumpUI(E::GARAGE_UI_STR);
  lobbyUI->enterGarageUI();
  settle();
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI", "_bottomUI"));
  back();
  EXPECT_TRUE(BottomUIBase::instance());
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI"));
  back();
  EXPECT_TRUE(MainUIBase::instance());
  EXPECT_THAT(wayBack(), IsEmpty());

  lobbyUI->pushBackListByJumpUI(E::CREDIT_UI_STR);
  lobbyUI->enterCreditUI();
  settle();
  // The screen between depends on the target: the credits are reached through the about screen, as
  // the garage is through the hangar.
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI", "_aboutUI"));
}

TEST_F(Navigation, TheGarageIsAlwaysNewAndKeepsItsPanel) {
  fake(Screen::Garage, "garage");
  fake(Screen::Upgrade, "upgrade");
  fake(Screen::Information, "panel");
  lobbyUI->enterGarageUI();
  settle();
  // Empties the log of the first opening, so that the next check sees only what the second one
  // causes.
  takeEvents();
  lobbyUI->enterGarageUI();
  settle();
  // Entering the garage while it is open disposes it and builds it anew. The panel is missing from
  // the list: it outlives the garage, and the change to the upgrades below as well.
  EXPECT_THAT(takeEvents(), ElementsAre("garage dispose", "garage reset", "garage attach", "garage entered"));
  lobbyUI->enterUpgradeUI();
  settle();
  EXPECT_THAT(takeEvents(), ElementsAre("garage dispose", "upgrade reset", "upgrade attach", "upgrade entered"));
  enterMain();
  // Only a screen that does not use the panel takes it down. The order of the two disposals is
  // left open.
  EXPECT_THAT(takeEvents(), testing::UnorderedElementsAre("upgrade dispose", "panel dispose"));
}

TEST_F(Navigation, TheOptionsOpenOnThePageThatWasAskedFor) {
  fake(Screen::Option, "options");
  lobbyUI->enterOptionUI(1);
  settle();
  EXPECT_EQ(arguments.mode, 1u);
  enterMain();
  // The step does not remember the mode 1 that was asked for; the options are opened again with
  // mode 0.
  back();
  EXPECT_EQ(arguments.mode, 0u) << "the way back leads to the first page";
}

TEST_F(Navigation, APopUpIsNeverShownTwice) {
  struct Popup : PopUI {
    Popup() { layer = UIViewManager::DIALOG_LAYER, setName("popup"); }
  };
  std::vector<std::pair<uint32_t, std::shared_ptr<Popup>>> made;
  // Replaces the factory for this screen by one that records the mode it was given. The shared
  // pointers in made keep a disposed popup alive, so its state can still be read below.
  ScreenTable::instance().row(Screen::RankIntroduce).createPopUp = [&](const ScreenArguments& given) {
    made.emplace_back(given.mode, karvo::make<Popup>());
    return made.back().second;
  };
  lobbyUI->enterRankIntroduceUI(3);
  lobbyUI->enterRankIntroduceUI(4);
  // There is no settle() before this check: both popups are made within the calls, and the second
  // disposes the first and takes its place on top.
  ASSERT_EQ(made.size(), 2u);
  EXPECT_TRUE(made[0].second->disposed());
  EXPECT_EQ(made[1].first, 4u);
  EXPECT_EQ(UIViewManager::instance()->topDialog(), made[1].second.get());

  // One without a name of its own comes once its files are there, and as its caller wants it.
  int shown = 0;
  // The open popup is closed at once, but the new one is made only after settle(), so for a moment
  // there is no top dialog. The callback then runs exactly once.
  lobbyUI->enterDialogUI(
      Screen::RankIntroduce, [] { return karvo::make<Popup>(); }, [&] { ++shown; }, true);
  EXPECT_EQ(UIViewManager::instance()->topDialog(), nullptr) << "the same one was open";
  settle();
  EXPECT_EQ(shown, 1);
}

TEST_F(Navigation, ASaleLeadsToItsScreen) {
  fake(Screen::Garage, "garage");
  fake(Screen::Upgrade, "upgrade");
  XMO_Sales_Promotion_List_sales_map_sales_info sale;
  sale.sales_type = GARAGE_TYPE::TANK;
  sale.sales_model_id = 106;
  enterHangar();
  lobbyUI->onSalesPromotionGot(SaleInfo(sale));
  settle();
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI", "_bottomUI"));
  // The id of the tank on sale is noted twice, in the navigator and in the garage manager under
  // its type.
  EXPECT_EQ(lobbyUI->prevSelected, 106u);
  EXPECT_EQ(GarageManager::instance().prevSelected(GARAGE_TYPE::TANK), 106u);
  // The garage is open now, so the sale of an upgrade is an ordinary step from it and adds
  // "_garageUI" to the way back.
  sale.sales_type = GARAGE_TYPE::UPGRADE;
  lobbyUI->onSalesPromotionGot(SaleInfo(sale));
  settle();
  EXPECT_THAT(wayBack(), ElementsAre("_mainUI", "_bottomUI", "_garageUI")) << "no jump: one more step";
}

TEST_F(Navigation, UpgradesOpenOnWhatMattersMost) {
  const auto upgrade = [](uint32_t type, uint32_t level, uint32_t started) {
    auto info = std::make_shared<XMO_Upgrade_Price_list_info>();
    info->type_id = type;
    info->current_component_level = level;
    info->is_started = started;
    return info;
  };
  // The tank's components end at level 10.
  OwnedTanks::instance().canShowFundsEnough = false;
  // The result is an index into this list and not a type id. Type 1 stands at index 1, so with
  // both at level 10 the answer is 1.
  OwnedTanks::instance().upgrades = {upgrade(2, 10, 0), upgrade(1, 10, 0)};
  EXPECT_EQ(lobbyUI->upgradeButtonNumber(), 1u) << "all finished: the first type";
  // Type 2 at level 3 is the first that can still grow, and it stands at index 0.
  OwnedTanks::instance().upgrades = {upgrade(2, 3, 0), upgrade(1, 10, 0)};
  EXPECT_EQ(lobbyUI->upgradeButtonNumber(), 0u) << "the first unfinished one";
  OwnedTanks::instance().canShowFundsEnough = true;
  // Type 1 can be paid for, so index 1 wins over the unfinished entry at index 0, although type 1
  // is at level 10 itself.
  OwnedTanks::instance().fundsEnoughUpgradeID = 1;
  EXPECT_EQ(lobbyUI->upgradeButtonNumber(), 1u) << "one that can be paid for";
  // An upgrade that is under way at index 0 goes before the affordable one at index 1.
  OwnedTanks::instance().upgrades[0]->is_started = 1;
  EXPECT_EQ(lobbyUI->upgradeButtonNumber(), 0u) << "one under way";
  // An earlier selection that fits the list goes before everything else, even the upgrade under
  // way. The 106 below fits no entry, so the choice falls back to the running one at index 0.
  lobbyUI->prevSelected = 1;
  EXPECT_EQ(lobbyUI->upgradeButtonNumber(), 1u);
  lobbyUI->prevSelected = 106;  // a followed sale of a tank leaves its id there
  EXPECT_EQ(lobbyUI->upgradeButtonNumber(), 0u);
}

TEST_F(Navigation, AScreenMayTakeTheStepBackItself) {
  fake(Screen::Legion, "clan");
  enterMain();
  lobbyUI->enterLegionUI(2);
  settle();
  // The fake screen uses up one step back by itself, so the first click leaves the clan open and
  // only the second leads to the main screen.
  screens["clan"]->stepsBack = 1;
  top().onBackButtonClicked();
  settle();
  EXPECT_TRUE(lobbyUI->isShown(E::LEGION_UI_STR));
  top().onBackButtonClicked();
  settle();
  EXPECT_TRUE(lobbyUI->isShown(E::MAIN_UI_STR));
}

TEST_F(Navigation, BreadcrumbsTellThePageToo) {
  struct Case {
    Screen screen;
    uint32_t side, page;
    const char* text;
  };
  // A page without a name still prints its label with nothing after the colon, as "Battle_Mode:"
  // does. The side is printed for the clan screen only, before its page.
  for (auto& one : {Case{Screen::Battle, 0, BATTLE_PLAY_MODE::TEAM, " UI:_battleUI Battle_Mode:Team"},
                    {Screen::Battle, 0, BATTLE_PLAY_MODE::DEATH_MATCH, " UI:_battleUI Battle_Mode:"},
                    {Screen::Legion, 2, 8, " UI:_legionUI Legion_Type:Leaderboard Legion2D_Mode:GlobalLegion"},
                    {Screen::Legion, 2, 0, " UI:_legionUI Legion_Type:Leaderboard Legion2D_Mode:"},
                    {Screen::Store, 0, 2, " UI:_storeUI Store_Mode:"}}) {
    fake(one.screen, "shown");
    lobbyUI->open(one.screen);
    settle();
    // Side and page are set after the opening, because the name is read from the shown screen at
    // the moment of the call.
    screens["shown"]->side = one.side;
    screens["shown"]->page = one.page;
    EXPECT_EQ(lobbyUI->getCurrentUIName(), one.text);
  }
}

TEST_F(Navigation, TheAdvisorTellsOfANewSeason) {
  fake(Screen::Legion, "clan");
  LTOption::setCurrentLanguageCode("en");
  table("string_en", R"([{"keyword": "LEAGUE_TOURNAMENT_START", "en": "You play in #{group}."},
    {"keyword": "GAMERESULT_LEAGUE_3", "en": "Gold"}])");
  LTOption::setLTDictionary();
  // Main group 3 is looked up as GAMERESULT_LEAGUE_3, "Gold", and secondary group 2 becomes the
  // numeral "II". Together they replace #{group} in the advice.
  Rankings::instance().groupNotice = make<XMO_Group_Notice>(R"({"main_group": 3, "secondary_group": 2})");
  Rankings::instance().needShowSeasonAvatar = true;
  lobbyUI->enterLegionUI(1);
  settle();
  EXPECT_EQ(presenter->advisor, "") << "that is the player's own side";
  // The notice waited through the visit to side 1. Side 2 shows it and clears
  // needShowSeasonAvatar, so it is not told again.
  lobbyUI->enterLegionUI(2);
  settle();
  EXPECT_EQ(presenter->advisor, "LEAGUE_TOURNAMENT_START");
  EXPECT_EQ(presenter->advice, "You play in Gold II.");
  EXPECT_FALSE(Rankings::instance().needShowSeasonAvatar);
}

TEST_F(Navigation, AResultIsPlayedOnce) {
  fake(Screen::GameResult, "result");
  BattleResults::instance().gameResultShowed = false;
  const auto result = make<XMO_GameResult_200>(
      R"({"role_level_new": 5, "rank_level_new": 2, "current_exp": 45, "current_exploit": 150})");
  lobbyUI->enterGameResultFrameUI(result);
  settle();
  EXPECT_EQ(BattleResults::instance().gameResultInfo, result);
  EXPECT_EQ(player().exploit, 150u);
  EXPECT_TRUE(BattleResults::instance().gameResultShowed);
  enterMain();
  // A value that differs from the 150 in the result: were the result applied again on the way
  // back, the exploit would return to 150.
  PlayerAccount::player()->exploit = 160;
  back();
  EXPECT_EQ(player().exploit, 160u) << "the player came back to the screen";
}

TEST_F(Navigation, TheBattleListGoesOnWithTheTutorial) {
  fake(Screen::Battle, "battles");
  // The cast is sound because the object handed over is the TestOverlay made here; the reference
  // is needed to read what it was asked to show.
  auto& overlay = static_cast<TestOverlay&>(world.app.own<StepOverlay>(std::make_unique<TestOverlay>()));
  auto& steps = GameStepManager::instance();
  steps.enterRookieGameStep(GAMESTEP::TO_TASK);
  settle();
  EXPECT_EQ(overlay.shown, StepControl::TaskButton);
  // Clears the task button, so that the later check can only be met by a new call.
  overlay.shown.reset();
  enterMain();
  steps.enterRookieGameStep(GAMESTEP::SECONDBATTLE);
  settle();
  ASSERT_EQ(presenter->advisor, GAMESTEP::SECONDBATTLE);
  // For this step the advisor speaks first, and the overlay points at the button only once he is
  // dismissed.
  presenter->dismiss();
  EXPECT_EQ(overlay.shown, StepControl::SecondBattleButton);
}

TEST_F(Navigation, ARatingIsReportedAlsoWhenThePlayerGoesOn) {
  LocalData::saveString(LocalData::RATE_INFO, "1");
  enterMain();
  enterHangar();
  EXPECT_THAT(sent(), testing::Contains(testing::StartsWith("IOS_Appraise")));
  // The answer arrives when the hangar has already replaced the main screen. It must still update
  // the money and turn the stored "1" into "0".
  push<XMO_IOS_Appraise>(R"({"current_money": 777, "current_energy": 9, "role_message_id": 1})");
  frames(1);
  EXPECT_EQ(player().money, 777u);
  EXPECT_EQ(LocalData::loadString(LocalData::RATE_INFO), "0");
}

TEST_F(Navigation, FreeEnergyComesOnce) {
  Energy::instance().energyPrice = make<XMO_Energy_Price>(R"({"energy_max": 10, "energy_current": 1})");
  PlayerAccount::instance().setRoleFlag(op::RoleFlags::FREE_ENERGY_COMMING);
  lobbyUI->checkGettingFreeEnergy();
  EXPECT_EQ(presenter->answer(), "NOTIFICATION_ERERGY_FULL");
  EXPECT_EQ(player().energy, 10u);
  // The mask 12 covers the bits 4 and 8. After the gift only 8 is set, which is why the second
  // call below gives no answer.
  EXPECT_EQ(player().role_flags & 12, 8u);
  lobbyUI->checkGettingFreeEnergy();
  EXPECT_EQ(presenter->answer(), "");
}

// Counts the view itself and everything below it: 1 for a view without children, 3 for one with
// two leaves.
size_t countViews(const UIView& view) {
  size_t count = 1;
  for (const auto& child : view.children()) count += countViews(*child);
  return count;
}

TEST_F(Navigation, AHundredVisitsLeaveNothingBehind) {
  const auto visit = [this] {
    enterHangar();
    back();
    return std::pair(countViews(*window), ResourceLibrary::instance()->getResourceNum().Texture);
  };
  enterMain();
  // The measure is taken after one full visit and not before it, so views and textures that the
  // first visit loads and keeps do not count as a leak.
  const auto first = visit();
  for (int i = 0; i < 100; ++i) ASSERT_EQ(visit(), first) << "after visit " << i;
  EXPECT_THAT(wayBack(), IsEmpty());
}

TEST_F(Navigation, DisposingTheNavigatorLeavesNothing) {
  enterMain();
  enterHangar();
  lobbyUI->dispose();
  EXPECT_EQ(E::instance(), nullptr);
  EXPECT_EQ(TopUIBase::instance(), nullptr);
  EXPECT_EQ(BottomUIBase::instance(), nullptr);
  EXPECT_THAT(window->children(), IsEmpty());
  // Runs two more frames with the navigator disposed; work still queued for a later frame would
  // run here, when its screens are gone.
  frames(2);
}

}  // namespace
}  // namespace karvo
