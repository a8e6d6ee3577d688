// Pop-ups, prompts and what else the lobby opens through its navigator beside its screens.

#include <algorithm>
#include <span>

#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/shop/Promotions.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/shop/StoreUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/PopUI.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

// ---- Pop-ups

void ExhibitionUIBase::enterDialogUI(const std::string& name, const std::function<std::shared_ptr<PopUI>()>& create,
                                     std::function<void()> callback, bool needCreateWaiting) {
  auto* manager = UIViewManager::instance();
  if (auto open = popUps_[name].lock(); open && !open->disposed()) {
    manager->haveThisDialog(open.get()) ? manager->destoryThisDialog(open.get()) : open->dispose();
  }
  const auto popUp = create();
  popUps_[name] = popUp;
  if (!callback) {
    callback = [popUp] {
      if (!popUp->disposed()) UIViewManager::instance()->createThisDialog(popUp);
    };
  }
  needCreateWaiting ? manager->createWaitingResource(std::move(callback)) : callback();
}

// Nothing happens when it is not built.
template <class... Args>
void ExhibitionUIBase::openPopUp(const std::string& name, const Args&... arguments) {
  if (!isBuilt(name)) return;
  enterDialogUI(name, [&] { return UIClasses::find<std::shared_ptr<PopUI>(Args...)>(name + "Base")(arguments...); });
}

void ExhibitionUIBase::enterTechEquipUI() { openPopUp("game.ui.TechEquipUI"); }
void ExhibitionUIBase::enterTextureDownloadingUI() { openPopUp("game.ui.TextureDownloadingUI"); }
void ExhibitionUIBase::enterPersonalIntroduceUI() { openPopUp("game.ui.PersonalIntroduceUI"); }
void ExhibitionUIBase::enterLegionVsLegionIntroduceUI() { openPopUp("game.ui.LegionVsLegionIntroduceUI"); }
void ExhibitionUIBase::enterPatternDecalCountdownUI(uint32_t mode) {
  openPopUp("game.ui.PatternDecalCountdownUI", mode);
}
void ExhibitionUIBase::enterRankIntroduceUI(uint32_t rankLevel) { openPopUp("game.ui.RankIntroduceUI", rankLevel); }
void ExhibitionUIBase::enterPlanShowItemUI(uint32_t type) { openPopUp("game.ui.PlanShowItemUI", type); }
void ExhibitionUIBase::enterLevelUpUI(const std::shared_ptr<RankLevelUpInfo>& levelUp) {
  openPopUp("game.ui.LevelUpUI", levelUp);
}
void ExhibitionUIBase::enterSaleUI(uint32_t mode, uint32_t type, uint32_t subType, uint32_t modelId) {
  openPopUp("game.ui.SaleUI", mode, type, subType, modelId);
}

void ExhibitionUIBase::enterAchievementDialogUI(const std::shared_ptr<AchievementInfo>& achievement) {
  openPopUp("game.ui.AchievementDialogUI", achievement);
}

void ExhibitionUIBase::enterSignInUI() {
  constexpr char name[] = "game.ui.SignUI";
  if (!isBuilt(name) || !MainUIBase::instance()) return;
  if (!GameDataManager::instance().onDayCheck()) {
    openPopUp(name);
    return;
  }
  // The calendar is on its way.
  UIViewManager::instance()->createWaiting();
  const auto release = [](const op::Reply&) { UIViewManager::instance()->setWaitingPrepared(); };
  GameDataManager::requestData(
      GameDataManager::DAY_MONTH_CKECK_TYPE, true,
      [release](const op::Reply& reply) {
        release(reply);
        if (auto* lobby = instance()) lobby->enterSignInUI();
      },
      release);
}

void ExhibitionUIBase::enterTaskDialogUI() {
  static constexpr char name[] = "game.ui.TaskDialogUI";
  auto* game = GameManager::instance();
  if (!isBuilt(name) || !game) return;
  if (!op::DayChallenge::isSendGetDayChallenge()) {
    openPopUp(name);
    return;
  }
  UIViewManager::instance()->createWaiting();
  game->getDayChallengeCallBack = [] {
    UIViewManager::instance()->setWaitingPrepared();
    if (auto* lobby = instance()) lobby->openPopUp(name);
  };
}

// ---- Chat and friends

void ExhibitionUIBase::enterExclamationUI(uint32_t mode, uint32_t subMode) {
  if (!ExclamationUIBase::hasMode(mode)) return;
  if (auto* panel = ExclamationUIBase::instance()) {
    panel->setMode(mode, subMode);
    return;
  }
  ExclamationUIBase::createInstance(mode, subMode);
  UIViewManager::instance()->createWaitingResource([] {
    auto* lobby = instance();
    auto* panel = ExclamationUIBase::instance();
    if (!lobby || !panel || panel->parent()) return;
    lobby->removeExclamationButton();
    lobby->addChild(panel->shared_from_this());
  });
}

void ExhibitionUIBase::showExclamationButton() {
  if (!GameStepManager::isOutOfGamestep()) {
    removeExclamationButton();
  } else if (!ExclamationButtonUIBase::instance() && ExclamationUIBase::hasMode(ExclamationUIBase::CHAT_MODE)) {
    ExclamationButtonUIBase::createInstance();
  }
}

void ExhibitionUIBase::removeExclamationButton() {
  if (auto* button = ExclamationButtonUIBase::instance()) button->dispose();
}

// ---- Sales

void ExhibitionUIBase::onSalesPromotionGot(const SaleInfo& sale) {
  if (auto* game = GameManager::instance()) game->showSalesPromotion = true;
  auto* garage = GarageManager::instance();
  const uint32_t modelId = sale.info.sales_model_id;
  switch (sale.info.sales_type) {
    case GARAGE_TYPE::TANK:
      pushBackListByJumpUI(GARAGE_UI_STR);
      prevSelected = modelId;
      if (garage) garage->prevSelected = modelId;
      return enterGarageUI();
    case GARAGE_TYPE::PATTERN:
      pushBackListByJumpUI(PATTERN_UI_STR);
      if (garage) garage->prevSelected = modelId;
      return enterPatternUI();
    case GARAGE_TYPE::DECAL:
      pushBackListByJumpUI(DECAL_UI_STR);
      if (garage) garage->prevSelected = modelId;
      return enterDecalUI();
    case GARAGE_TYPE::UPGRADE:
      return enterUpgradeUI();
    default:
      return;
  }
}

void ExhibitionUIBase::showSale(uint32_t type, uint32_t subType, uint32_t modelId) {
  auto* game = GameManager::instance();
  if (!MainUIBase::instance() && !BottomUIBase::instance()) return;
  if (game && !game->salesMessageOfPromotions.empty()) enterSaleUI(1, type, subType, modelId);
}

// ---- What screens do beside appearing

void ExhibitionUIBase::mainEntered() {
  auto* game = GameManager::instance();
  auto* steps = GameStepManager::instance();
  if (!game || !steps) return;
  if (!GameStepManager::isOutOfGamestep()) {
    steps->enterNowRookieGameStep(true);
  } else {
    game->showServerNotification();
  }
  if (game->canShowMainUISale() && game->needShowMainUISale && !game->isShowSale) {
    game->isShowSale = true;
    game->needShowMainUISale = false;
    showSale();
  }
  checkGettingFreeEnergy();
}

void ExhibitionUIBase::firstPaint() {
  auto* game = GameManager::instance();
  if (!game || game->roleFlag(op::RoleFlags::CUSTOM_AVATAR_SHOWED)) return;
  Presenter::instance().createAvatar("AVATAR_FIRST_CUSTOM", [] {
    if (auto* controller = GameManager::instance()) controller->setFirstCustomFlagsTrue();
  });
}

void ExhibitionUIBase::seasonStarted() {
  auto* game = GameManager::instance();
  constexpr uint32_t rankings = 2;
  if (!game || lastLegionType_ != rankings || !game->groupNotice) return;
  if (!std::exchange(game->needShowSeasonAvatar, false)) return;
  const auto& notice = *game->groupNotice;
  const std::string group = LTString("GAMERESULT_LEAGUE_" + std::to_string(notice.main_group)) + " " +
                            std::string(ZQUtility::getNumberToRomanNumber(notice.secondary_group));
  constexpr char key[] = "LEAGUE_TOURNAMENT_START";
  Presenter::instance().createAvatar(key, {}, replaceFirst(LTString(key), "#{group}", group));
}

void ExhibitionUIBase::battlesEntered() {
  if (auto* steps = GameStepManager::instance()) steps->onBattleListEntered();
}

void ExhibitionUIBase::resultEntered() {
  auto* game = GameManager::instance();
  auto* queue = NotificationManager::instance();
  if (!game || !queue) return;
  // The top bar plays what was won, but not again when the player comes back to the screen.
  if (!std::exchange(game->gameResultShowed, true) && game->gameResultInfo) {
    game->handleGameResulRankAndExp(*game->gameResultInfo);
  }
  if (!std::exchange(game->needShowTask, false)) return;
  game->needShowTaskInBattle = true;
  if (queue->hasNotificationByType(Notification::SHOW_TASK)) return;
  queue->pushNotification({Notification::SHOW_TASK, Notification::PRIORITY_HIGH, [] {
                             if (auto* lobby = instance()) lobby->enterTaskDialogUI();
                           }});
}

void ExhibitionUIBase::checkGettingFreeEnergy() {
  auto* game = GameManager::instance();
  if (!game || !game->energyPrice || game->roleFlag(op::RoleFlags::FREE_ENERGY_GONE) ||
      !game->roleFlag(op::RoleFlags::FREE_ENERGY_COMMING)) {
    return;
  }
  Presenter::instance().createDialog(
      {.content = "NOTIFICATION_ERERGY_FULL", .title = "NOTIFICATION_ERERGY_FULL_TITLE"});
  game->setEnergy(game->energyPrice->energy_max);
  game->setFreeEnergyGoneFlagsTrue();
  game->setFreeEnergyCommingFlagsFalse();
}

uint32_t ExhibitionUIBase::upgradeButtonNumber() const {
  auto* game = GameManager::instance();
  if (!game) return 0;
  const auto& upgrades = game->upgrades;
  // A followed sale of a tank leaves a model's id there, which is no place in this list.
  if (prevSelected < upgrades.size()) return prevSelected;
  const auto first = [&](const auto& isWanted) -> uint32_t {
    for (const auto& type : GameManager::UPGRADE_TYPE()) {
      for (size_t i = 0; i < upgrades.size(); ++i) {
        const bool isOfType = upgrades[i]->type_id == type.whole("type_id");
        if (isOfType && isWanted(*upgrades[i])) return static_cast<uint32_t>(i);
      }
    }
    return NOT_SET;
  };
  const uint32_t running = first([](const auto& upgrade) { return upgrade.is_started != 0; });
  if (running != NOT_SET) return running;
  if (game->canShowFundsEnough && game->fundsEnoughUpgradeID < upgrades.size()) return game->fundsEnoughUpgradeID;
  const uint32_t unfinished = first([](const auto& upgrade) {
    return upgrade.current_component_level != GameManager::getThisUpgradesCountForDefaultTank(upgrade.type_id);
  });
  if (unfinished != NOT_SET) return unfinished;
  const uint32_t any = first([](const auto&) { return true; });
  return any == NOT_SET ? 0 : any;
}

// ---- The top bar and the main screen

void ExhibitionUIBase::showBackbutton() {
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
  if (auto* screen = MainUIBase::instance()) screen->createPanel(MainUIBase::SeasonPanel);
}

// ---- Breadcrumbs

namespace {

struct ModeName {
  uint32_t mode;
  const char* name;
};
constexpr ModeName clanTypes[] = {{1, "Personal"}, {2, "Leaderboard"}};
constexpr ModeName clanPages[] = {
    {1, "Creat"},         {2, "Search Legion"},   {4, "Statistics"},     {5, "Details"},
    {6, "MyLegion"},      {7, "EditLegion"},      {8, "GlobalLegion"},   {9, "GlobalPersonal"},
    {10, "SeasonLegion"}, {11, "SeasonPersonal"}, {14, "Search Person"}, {15, "SeasonMyPersonal"},
};
constexpr ModeName battleModes[] = {
    {BATTLE_PLAY_MODE::FFA, "FFA"}, {BATTLE_PLAY_MODE::TEAM, "Team"}, {BATTLE_PLAY_MODE::EVENT, "Active"}};
constexpr ModeName storeModes[] = {{0, "Diamond"}, {1, "Fund"}};

std::string nameOf(uint32_t mode, std::span<const ModeName> names) {
  const auto found = std::ranges::find(names, mode, &ModeName::mode);
  return found == names.end() ? "" : found->name;
}

}  // namespace

std::string ExhibitionUIBase::getCurrentUIName() const {
  const std::string text = " UI:" + currentUIName_;
  if (const auto* clan = LegionUIBase::instance(); clan && currentUIName_ == LEGION_UI_STR) {
    return text + " Legion_Type:" + nameOf(clan->type(), clanTypes) +
           " Legion2D_Mode:" + nameOf(clan->mode(), clanPages);
  }
  if (const auto* battles = BattleUIBase::instance(); battles && currentUIName_ == BATTLE_UI_STR) {
    return text + " Battle_Mode:" + nameOf(battles->mode(), battleModes);
  }
  if (const auto* store = StoreUIBase::instance(); store && currentUIName_ == STORE_UI_STR) {
    return text + " Store_Mode:" + nameOf(store->mode(), storeModes);
  }
  return text;
}

}  // namespace karvo
