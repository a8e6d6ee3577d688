// Pop-ups, prompts and what else the lobby opens through its navigator beside its screens.

#include <algorithm>
#include <span>

#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/Energy.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/PopUI.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

// ---- Pop-ups

void ExhibitionUIBase::enterDialogUI(Screen screen, const std::function<std::shared_ptr<PopUI>()>& create,
                                     std::function<void()> callback, bool needCreateWaiting) {
  // Each screen has at most one pop-up: one still open from an earlier call is closed before the
  // next is created. `popUps_` holds weak pointers, so being listed there keeps no pop-up alive.
  auto* manager = UIViewManager::instance();
  if (auto open = popUps_[screen].lock(); open && !open->disposed()) {
    // A pop-up the manager knows must be closed through it. One still waiting for its resources
    // was never handed over and is disposed directly.
    manager->haveThisDialog(open.get()) ? manager->destoryThisDialog(open.get()) : open->dispose();
  }
  const auto popUp = create();
  popUps_[screen] = popUp;
  // The default callback owns the pop-up and so keeps it alive while resources load. It checks
  // `disposed()` because a second call may have replaced the pop-up meanwhile. A caller who passes
  // a callback has to show the pop-up in it.
  if (!callback) {
    callback = [popUp] {
      if (!popUp->disposed()) UIViewManager::instance()->createThisDialog(popUp);
    };
  }
  needCreateWaiting ? manager->createWaitingResource(std::move(callback)) : callback();
}

void ExhibitionUIBase::openPopUp(const ScreenRow& row, const ScreenArguments& arguments) {
  // Capturing by reference is fine here: `enterDialogUI()` calls the creator before it returns and
  // does not store it. A row that has no creator opens nothing.
  if (row.createPopUp) enterDialogUI(row.screen, [&] { return row.createPopUp(arguments); });
}

void ExhibitionUIBase::enterTechEquipUI() { open(Screen::TechEquip); }
void ExhibitionUIBase::enterTextureDownloadingUI() { open(Screen::TextureDownloading); }
void ExhibitionUIBase::enterPersonalIntroduceUI() { open(Screen::PersonalIntroduce); }
void ExhibitionUIBase::enterLegionVsLegionIntroduceUI() { open(Screen::LegionVsLegionIntroduce); }
void ExhibitionUIBase::enterPatternDecalCountdownUI(uint32_t mode) {
  open(Screen::PatternDecalCountdown, {.mode = mode});
}
// The arguments are one structure for all screens, so the rank level travels in `mode`, as the
// type does in the next method.
void ExhibitionUIBase::enterRankIntroduceUI(uint32_t rankLevel) { open(Screen::RankIntroduce, {.mode = rankLevel}); }
void ExhibitionUIBase::enterPlanShowItemUI(uint32_t type) { open(Screen::PlanShowItem, {.mode = type}); }
void ExhibitionUIBase::enterLevelUpUI(const std::shared_ptr<RankLevelUpInfo>& levelUp) {
  open(Screen::LevelUp, {.levelUp = levelUp});
}
void ExhibitionUIBase::enterSaleUI(uint32_t mode, uint32_t type, uint32_t subType, uint32_t modelId) {
  open(Screen::Sale, {.mode = mode, .type = type, .subType = subType, .modelId = modelId});
}
void ExhibitionUIBase::enterAchievementDialogUI(const std::shared_ptr<AchievementInfo>& achievement) {
  open(Screen::AchievementDialog, {.achievement = achievement});
}

// Opens over the main screen only. If the day check is under way, the calendar waits for the
// reply, and the main screen is looked for again then, since the player may have left it. The
// reply keeps a reference to the row, so the screen table's rows must stay where they are.
void ExhibitionUIBase::enterSignInUI() {
  const Row& row = ScreenTable::instance().row(Screen::Sign);
  if (!MainUIBase::instance()) return;
  if (!GameDataManager::instance().onDayCheck()) {
    openPopUp(row);
    return;
  }
  // The calendar is on its way.
  UIViewManager::instance()->createWaiting();
  const auto release = [](const op::Reply&) { UIViewManager::instance()->setWaitingPrepared(); };
  GameDataManager::requestData(
      GameDataManager::DAY_MONTH_CKECK_TYPE, true,
      [release, &row](const op::Reply& reply) {
        release(reply);
        // At once: the check counts as under way until all who wait for it have heard.
        if (auto* lobby = instance(); lobby && MainUIBase::instance()) lobby->openPopUp(row);
      },
      release);
}

// Opens at once unless the day's challenge is still being requested. In that case the opening is
// left in `getDayChallengeCallBack`, which has a single place: a second call replaces the first,
// and only one dialog opens. If the answer brings no `day_mission`, the waiting ends and nothing
// opens.
void ExhibitionUIBase::enterTaskDialogUI() {
  const Row& row = ScreenTable::instance().row(Screen::TaskDialog);
  if (!op::DayChallenge::isSendGetDayChallenge()) {
    openPopUp(row);
    return;
  }
  UIViewManager::instance()->createWaiting();
  Missions::instance().getDayChallengeCallBack = [&row] {
    UIViewManager::instance()->setWaitingPrepared();
    if (auto* lobby = instance(); lobby && Missions::instance().day_mission) lobby->openPopUp(row);
  };
}

// ---- Chat and friends

void ExhibitionUIBase::enterExclamationUI(uint32_t mode, uint32_t subMode) {
  // An existing panel is kept and only changes its mode.
  if (auto* panel = ExclamationUIBase::instance()) {
    panel->setMode(mode, subMode);
    return;
  }
  ExclamationUIBase::createInstance(mode, subMode);
  UIViewManager::instance()->createWaitingResource([] {
    auto* lobby = instance();
    auto* panel = ExclamationUIBase::instance();
    if (!lobby || !panel || panel->parent()) return;
    // The icon goes only now, when the panel can take its place, and so stays visible while the
    // resources load.
    lobby->removeExclamationButton();
    lobby->addChild(panel->shared_from_this());
  });
}

// The icon belongs to the lobby outside the game steps. While they run, one that is already there
// is removed.
void ExhibitionUIBase::showExclamationButton() {
  if (!GameStepManager::isOutOfGamestep()) {
    removeExclamationButton();
  } else if (!ExclamationButtonUIBase::instance()) {
    ExclamationButtonUIBase::createInstance();
  }
}

void ExhibitionUIBase::removeExclamationButton() {
  if (auto* button = ExclamationButtonUIBase::instance()) button->dispose();
}

// ---- Sales

void ExhibitionUIBase::onSalesPromotionGot(const SaleInfo& sale) {
  // Leads the player to what is on sale. The selection is written before the screen is entered, so
  // that it is in place when the screen is built. A type without a case below opens nothing.
  Sales::instance().showSalesPromotion = true;
  auto& garage = GarageManager::instance();
  const uint32_t modelId = sale.info.sales_model_id;
  switch (sale.info.sales_type) {
    case GARAGE_TYPE::TANK:
      pushBackListByJumpUI(GARAGE_UI_STR);
      // The lobby's own selection is set for tanks only. `upgradeButtonNumber()` reads the same
      // field as a place in a list and has to allow for a model's id in it.
      prevSelected = modelId;
      garage.prevSelected(sale.info.sales_type, modelId);
      return enterGarageUI();
    case GARAGE_TYPE::PATTERN:
      pushBackListByJumpUI(PATTERN_UI_STR);
      garage.prevSelected(sale.info.sales_type, modelId);
      return enterPatternUI();
    case GARAGE_TYPE::DECAL:
      pushBackListByJumpUI(DECAL_UI_STR);
      garage.prevSelected(sale.info.sales_type, modelId);
      return enterDecalUI();
    case GARAGE_TYPE::UPGRADE:
      return enterUpgradeUI();
    default:
      return;
  }
}

void ExhibitionUIBase::showSale(uint32_t type, uint32_t subType, uint32_t modelId) {
  // A sale is offered only over the main screen or the hangar's menu.
  if (!MainUIBase::instance() && !BottomUIBase::instance()) return;
  if (!Sales::instance().salesMessageOfPromotions.empty()) enterSaleUI(SCREEN_MODE::SALES, type, subType, modelId);
}

// ---- What screens do beside appearing

void ExhibitionUIBase::mainEntered() {
  // A player in the middle of the game steps goes on with them; the server's notification is for
  // the others.
  if (!GameStepManager::isOutOfGamestep()) {
    GameStepManager::instance().enterNowRookieGameStep(true);
  } else {
    LobbySession::instance().showServerNotification();
  }
  // Once per request: both flags change before `showSale()`, so the attempt is used up even if
  // there is no promotion message to show, and coming back to the main screen does not repeat it.
  if (Sales::instance().canShowMainUISale() && Sales::instance().needShowMainUISale && !Sales::instance().isShowSale) {
    Sales::instance().isShowSale = true;
    Sales::instance().needShowMainUISale = false;
    showSale();
  }
  checkGettingFreeEnergy();
}

void ExhibitionUIBase::firstPaint() {
  // The flag is set from the callback below, not here, so the advisor comes again at the next call
  // if the callback never ran.
  if (PlayerAccount::instance().roleFlag(op::RoleFlags::CUSTOM_AVATAR_SHOWED)) return;
  Presenter::instance().createAvatar("AVATAR_FIRST_CUSTOM",
                                     [] { PlayerAccount::instance().setFirstCustomFlagsTrue(); });
}

void ExhibitionUIBase::seasonStarted() {
  // These checks come before the exchange below, so a call from another page, or before the notice
  // has arrived, does not use up the announcement.
  if (lastLegionType_ != SCREEN_MODE::LEGION_RANKINGS || !Rankings::instance().groupNotice) return;
  if (!std::exchange(Rankings::instance().needShowSeasonAvatar, false)) return;
  const auto& notice = *Rankings::instance().groupNotice;
  // The league's name and its division in Roman numerals: groups 3 and 2 give the text of
  // GAMERESULT_LEAGUE_3 followed by " II". It replaces the first "#{group}" in the message.
  const std::string group = LTString("GAMERESULT_LEAGUE_" + std::to_string(notice.main_group)) + " " +
                            std::string(ZQUtility::getNumberToRomanNumber(notice.secondary_group));
  constexpr char key[] = "LEAGUE_TOURNAMENT_START";
  Presenter::instance().createAvatar(key, {}, replaceFirst(LTString(key), "#{group}", group));
}

void ExhibitionUIBase::battlesEntered() { GameStepManager::instance().onBattleListEntered(); }

void ExhibitionUIBase::resultEntered() {
  auto* queue = NotificationManager::instance();
  // Leaving here touches no flag, so the result and the tasks are still due at the next call.
  if (!queue) return;
  // The top bar plays what was won, but not again when the player comes back to the screen.
  if (!std::exchange(BattleResults::instance().gameResultShowed, true) && BattleResults::instance().gameResultInfo) {
    BattleResults::instance().handleGameResulRankAndExp(*BattleResults::instance().gameResultInfo);
  }
  // The dialog is queued rather than opened at once, and only if none of its type is queued. The
  // queued function asks for the lobby when it runs, as the lobby may be gone by then.
  if (!std::exchange(Missions::instance().needShowTask, false)) return;
  Missions::instance().needShowTaskInBattle = true;
  if (queue->hasNotificationByType(Notification::SHOW_TASK)) return;
  queue->pushNotification({Notification::SHOW_TASK, Notification::PRIORITY_HIGH, [] {
                             if (auto* lobby = instance()) lobby->enterTaskDialogUI();
                           }});
}

void ExhibitionUIBase::checkGettingFreeEnergy() {
  // Needs the price table, for the maximum, and a player whose free energy is announced but not
  // yet given.
  if (!Energy::instance().energyPrice || PlayerAccount::instance().roleFlag(op::RoleFlags::FREE_ENERGY_GONE) ||
      !PlayerAccount::instance().roleFlag(op::RoleFlags::FREE_ENERGY_COMMING)) {
    return;
  }
  Presenter::instance().createDialog(
      {.content = "NOTIFICATION_ERERGY_FULL", .title = "NOTIFICATION_ERERGY_FULL_TITLE"});
  // Fills the energy to its maximum, then turns both flags over. Either of them alone makes the
  // check above stop the next call, so the gift is not repeated.
  Energy::instance().setEnergy(Energy::instance().energyPrice->energy_max);
  PlayerAccount::instance().setFreeEnergyGoneFlagsTrue();
  PlayerAccount::instance().setFreeEnergyCommingFlagsFalse();
}

// Picks the upgrade to show, as a place in the list. The order is: the earlier selection, one in
// progress, one there are funds for, one not finished, and last the first of any kind. With 5
// upgrades a selection of 3 is returned as it is, while one of 1201 is passed over.
uint32_t ExhibitionUIBase::upgradeButtonNumber() const {
  const auto& upgrades = OwnedTanks::instance().upgrades;
  // A followed sale of a tank leaves a model's id there, which is no place in this list.
  if (prevSelected < upgrades.size()) return prevSelected;
  // The order of the type table decides, not that of the list. If the table has types 7 and 4 and
  // the list holds 4 and 7, the search tries 7 first and returns place 1. An upgrade whose type is
  // not in the table is never found.
  const auto first = [&](const auto& isWanted) -> uint32_t {
    for (const auto& type : GameTables::UPGRADE_TYPE()) {
      for (size_t i = 0; i < upgrades.size(); ++i) {
        const bool isOfType = upgrades[i]->type_id == type.whole("type_id");
        if (isOfType && isWanted(*upgrades[i])) return static_cast<uint32_t>(i);
      }
    }
    return NOT_SET;
  };
  const uint32_t running = first([](const auto& upgrade) { return upgrade.is_started != 0; });
  if (running != NOT_SET) return running;
  if (OwnedTanks::instance().canShowFundsEnough && OwnedTanks::instance().fundsEnoughUpgradeID < upgrades.size())
    return OwnedTanks::instance().fundsEnoughUpgradeID;
  // Finished means that the level equals the count for its type: with a count of 5, level 3 is
  // picked and level 5 is skipped.
  const uint32_t unfinished = first([](const auto& upgrade) {
    return upgrade.current_component_level != PlayerGoods::getThisUpgradesCountForDefaultTank(upgrade.type_id);
  });
  if (unfinished != NOT_SET) return unfinished;
  const uint32_t any = first([](const auto&) { return true; });
  // An empty list gives 0 as well, so a caller must check that the list has an entry before using
  // the number.
  return any == NOT_SET ? 0 : any;
}

// ---- The top bar and the main screen

void ExhibitionUIBase::showBackbutton() {
  // The top bar is not always there. Without it, this method and the five after it do nothing.
  if (auto* top = TopUIBase::instance()) top->backButton().setEffective(true);
}
void ExhibitionUIBase::hideBackbutton() {
  if (auto* top = TopUIBase::instance()) top->backButton().setEffective(false);
}
void ExhibitionUIBase::showStorebutton() {
  if (auto* top = TopUIBase::instance()) top->showStoreHighlight(true);
}
void ExhibitionUIBase::hideStorebutton() {
  if (auto* top = TopUIBase::instance()) top->showStoreHighlight(false);
}
void ExhibitionUIBase::enableUserbutton() {
  if (auto* top = TopUIBase::instance()) top->userBox().setTouchable(true);
}
void ExhibitionUIBase::unableUserbutton() {
  if (auto* top = TopUIBase::instance()) top->userBox().setTouchable(false);
}

void ExhibitionUIBase::updateMainSale() {
  if (auto* screen = MainUIBase::instance()) screen->refreshPanel(MainUIBase::SalePanel);
}
void ExhibitionUIBase::updateBillboard() {
  if (auto* screen = MainUIBase::instance()) screen->refreshPanel(MainUIBase::BillboardPanel);
}
void ExhibitionUIBase::updateMainSeason() {
  // The season's panel is created here, whereas the two above refresh theirs.
  if (auto* screen = MainUIBase::instance()) screen->createPanel(MainUIBase::SeasonPanel);
}

// ---- Breadcrumbs

namespace {

struct ModeName {
  uint32_t mode;
  const char* name;
};
constexpr ModeName clanTypes[] = {{1, "Personal"}, {2, "Leaderboard"}};
// The numbers have gaps: 3, 12 and 13 have no name and come out as an empty text.
constexpr ModeName clanPages[] = {
    {1, "Creat"},         {2, "Search Legion"},   {4, "Statistics"},     {5, "Details"},
    {6, "MyLegion"},      {7, "EditLegion"},      {8, "GlobalLegion"},   {9, "GlobalPersonal"},
    {10, "SeasonLegion"}, {11, "SeasonPersonal"}, {14, "Search Person"}, {15, "SeasonMyPersonal"},
};
constexpr ModeName battleModes[] = {
    {BATTLE_PLAY_MODE::FFA, "FFA"}, {BATTLE_PLAY_MODE::TEAM, "Team"}, {BATTLE_PLAY_MODE::EVENT, "Active"}};
constexpr ModeName storeModes[] = {{0, "Diamond"}, {1, "Fund"}};

// A mode that is not listed gives "", so the label is still written, with nothing after it.
std::string nameOf(uint32_t mode, std::span<const ModeName> names) {
  const auto found = std::ranges::find(names, mode, &ModeName::mode);
  return found == names.end() ? "" : found->name;
}

}  // namespace

// Describes where the player is, with a leading space so that it can be appended to other text. A
// clan screen of type 1 and mode 6 ends in " Legion_Type:Personal Legion2D_Mode:MyLegion", and a
// store in mode 1 in " Store_Mode:Fund". If no screen is present, the last name stands alone.
std::string ExhibitionUIBase::getCurrentUIName() const {
  const std::string text = " UI:" + currentUIName_;
  const auto* screen = currentUI();
  if (!screen) return text;
  if (currentUIName_ == LEGION_UI_STR) {
    return text + " Legion_Type:" + nameOf(screen->type(), clanTypes) +
           " Legion2D_Mode:" + nameOf(screen->mode(), clanPages);
  }
  if (currentUIName_ == BATTLE_UI_STR) return text + " Battle_Mode:" + nameOf(screen->mode(), battleModes);
  if (currentUIName_ == STORE_UI_STR) return text + " Store_Mode:" + nameOf(screen->mode(), storeModes);
  return text;
}

}  // namespace karvo
