// Pop-ups, prompts and what else the lobby opens through its navigator beside its screens.

#include "framework/controls/UIButton.h"
#include "framework/ui/UIViewManager.h"
#include "framework/ui/dialogs/PopUI.h"
#include "framework/utils/ZQUtility.h"
#include "game/GameDataManager.h"
#include "game/GameManager.h"
#include "game/Presenter.h"
#include "game/info/Promotions.h"
#include "game/info/RankLevelUpInfo.h"
#include "game/manager/GameStepManager.h"
#include "game/manager/GarageManager.h"
#include "game/notification/NotificationManager.h"
#include "game/op/PlayerOps.h"
#include "game/op/RewardOps.h"
#include "game/resource/LT.h"
#include "game/ui/BottomUIBase.h"
#include "game/ui/ExclamationButtonUIBase.h"
#include "game/ui/ExclamationUIBase.h"
#include "game/ui/ExhibitionUIBase.h"
#include "game/ui/MainUIBase.h"
#include "game/ui/TopUIBase.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

// ---- Pop-ups

template <class... Args>
bool ExhibitionUIBase::enterDialogUI(const std::string& name, const Args&... arguments) {
  // A name that isn't built leaves everything as it was and gives false; otherwise an open pop-up
  // of the same name is closed before the new one is made.
  if (!isBuilt(name)) return false;
  auto* manager = UIViewManager::instance();
  // The map holds weak pointers, so it doesn't keep a closed pop-up alive, and lock() gives null
  // for one that is gone.
  if (auto open = popUps_[name].lock(); open && !open->disposed()) {
    // A dialog that the manager still holds must be closed through it; any other is disposed of
    // directly.
    manager->haveThisDialog(open.get()) ? manager->destoryThisDialog(open.get()) : open->dispose();
  }
  // The creator is looked up by the name with "Base" added and by the exact argument types.
  // "game.ui.TextureDownloadingUI" thus finds what registerLobbyScreens() added as
  // "game.ui.TextureDownloadingUIBase" without arguments. Changing a parameter's type in one of
  // the methods below needs the same change where its creator is registered.
  auto popUp = UIClasses::find<std::shared_ptr<PopUI>(Args...)>(name + "Base")(arguments...);
  popUps_[name] = popUp;
  manager->createThisDialog(popUp);
  return true;
}

void ExhibitionUIBase::enterTechEquipUI() { enterDialogUI("game.ui.TechEquipUI"); }
void ExhibitionUIBase::enterTextureDownloadingUI() { enterDialogUI("game.ui.TextureDownloadingUI"); }
void ExhibitionUIBase::enterPersonalIntroduceUI() { enterDialogUI("game.ui.PersonalIntroduceUI"); }
void ExhibitionUIBase::enterLegionVsLegionIntroduceUI() { enterDialogUI("game.ui.LegionVsLegionIntroduceUI"); }
void ExhibitionUIBase::enterPatternDecalCountdownUI(uint32_t mode) {
  enterDialogUI("game.ui.PatternDecalCountdownUI", mode);
}
void ExhibitionUIBase::enterRankIntroduceUI(uint32_t rankLevel) { enterDialogUI("game.ui.RankIntroduceUI", rankLevel); }
void ExhibitionUIBase::enterPlanShowItemUI(uint32_t type) { enterDialogUI("game.ui.PlanShowItemUI", type); }
void ExhibitionUIBase::enterLevelUpUI(const std::shared_ptr<RankLevelUpInfo>& levelUp) {
  enterDialogUI("game.ui.LevelUpUI", levelUp);
}
void ExhibitionUIBase::enterSaleUI(uint32_t mode, uint32_t type, uint32_t subType, uint32_t modelId) {
  enterDialogUI("game.ui.SaleUI", mode, type, subType, modelId);
}

void ExhibitionUIBase::enterAchievementDialogUI(const std::shared_ptr<AchievementInfo>& achievement) {
  enterDialogUI("game.ui.AchievementDialogUI", achievement);
}

// Opens the dialog at once when onDayCheck() is false. Otherwise it asks for the data and runs
// again from the top after the reply, so the checks for the main screen and the day are made
// afresh.
void ExhibitionUIBase::enterSignInUI() {
  constexpr char name[] = "game.ui.SignUI";
  if (!isBuilt(name) || !MainUIBase::instance()) return;
  if (!GameDataManager::instance().onDayCheck()) {
    enterDialogUI(name);
    return;
  }
  // The calendar is on its way.
  UIViewManager::instance()->createWaiting();
  // Also handed over alone as the last callback, so that this way out ends the waiting display
  // without opening a dialog.
  const auto release = [](const op::Reply&) { UIViewManager::instance()->setWaitingPrepared(); };
  GameDataManager::requestData(
      GameDataManager::DAY_MONTH_CKECK_TYPE, true,
      [release](const op::Reply& reply) {
        release(reply);
        // The lobby is looked up again, as it may have closed before the reply came.
        if (auto* lobby = instance()) lobby->enterSignInUI();
      },
      release);
}

void ExhibitionUIBase::enterTaskDialogUI() {
  // Static, so that the callback below can use the name without capturing it, after this method
  // has returned.
  static constexpr char name[] = "game.ui.TaskDialogUI";
  auto* game = GameManager::instance();
  if (!isBuilt(name) || !game) return;
  // While isSendGetDayChallenge() is true the dialog is put off, and the callback left in the
  // controller opens it. That callback is a single slot: a second call replaces the first, so two
  // calls still lead to one dialog.
  if (!op::DayChallenge::isSendGetDayChallenge()) {
    enterDialogUI(name);
    return;
  }
  UIViewManager::instance()->createWaiting();
  game->getDayChallengeCallBack = [] {
    UIViewManager::instance()->setWaitingPrepared();
    if (auto* lobby = instance()) lobby->enterDialogUI(name);
  };
}

// ---- Chat and friends

void ExhibitionUIBase::enterExclamationUI(uint32_t mode, uint32_t subMode) {
  // A panel that exists is only switched to the new mode. A new one is made at once but joins the
  // lobby later, when the waiting for resources calls back.
  if (!ExclamationUIBase::hasMode(mode)) return;
  if (auto* panel = ExclamationUIBase::instance()) {
    panel->setMode(mode, subMode);
    return;
  }
  ExclamationUIBase::createInstance(mode, subMode);
  UIViewManager::instance()->createWaitingResource([] {
    auto* lobby = instance();
    auto* panel = ExclamationUIBase::instance();
    // By now the lobby or the panel may be gone, or the panel may already have a parent; adding it
    // again would attach it twice.
    if (!lobby || !panel || panel->parent()) return;
    // The button gives way to the panel that it stands for.
    lobby->removeExclamationButton();
    lobby->addChild(panel->shared_from_this());
  });
}

void ExhibitionUIBase::showExclamationButton() {
  // The button is shown only once the game steps are over, and a call during them takes away one
  // that is there. Repeated calls don't make a second button.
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
  // For a tank, pattern or decal the way back is recorded and the model left in prevSelected
  // before the screen opens, so both are in place when it is built. An upgrade opens its screen
  // without either, and other types do nothing.
  switch (sale.info.sales_type) {
    case GARAGE_TYPE::TANK:
      pushBackListByJumpUI(GARAGE_UI_STR);
      // Only the tank case writes the lobby's own prevSelected, which upgradeButtonNumber() reads
      // as a place in a list.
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
  // Either the main screen or the bottom bar is enough, but without promotion messages nothing
  // opens.
  if (!MainUIBase::instance() && !BottomUIBase::instance()) return;
  if (game && !game->salesMessageOfPromotions.empty()) enterSaleUI(1, type, subType, modelId);
}

// ---- What screens do beside appearing

void ExhibitionUIBase::mainEntered() {
  auto* game = GameManager::instance();
  auto* steps = GameStepManager::instance();
  if (!game || !steps) return;
  // A player still in the game steps is led on to the current step and gets no server
  // notification.
  if (!GameStepManager::isOutOfGamestep()) {
    steps->enterNowRookieGameStep(true);
  } else {
    game->showServerNotification();
  }
  if (game->canShowMainUISale() && game->needShowMainUISale && !game->isShowSale) {
    // The flags are set before the pop-up opens, so entering the main screen again doesn't ask for
    // it twice.
    game->isShowSale = true;
    game->needShowMainUISale = false;
    showSale();
  }
  checkGettingFreeEnergy();
}

void ExhibitionUIBase::firstPaint() {
  auto* game = GameManager::instance();
  // Needs the player's flag to be unset, so it stays quiet for those who have already been shown
  // this.
  if (!game || game->roleFlag(op::RoleFlags::CUSTOM_AVATAR_SHOWED)) return;
  Presenter::instance().createAvatar("AVATAR_FIRST_CUSTOM", [] {
    // Looks the controller up again, since a new start may have replaced it in the meantime.
    if (auto* controller = GameManager::instance()) controller->setFirstCustomFlagsTrue();
  });
}

void ExhibitionUIBase::seasonStarted() {
  auto* game = GameManager::instance();
  constexpr uint32_t rankings = 2;
  if (!game || lastLegionType_ != rankings || !game->groupNotice) return;
  // The flag is taken last, after the checks that may turn the call away. Taken earlier, it would
  // be used up while the notice is still missing, and the message would never show.
  if (!std::exchange(game->needShowSeasonAvatar, false)) return;
  const auto& notice = *game->groupNotice;
  // With main_group 3 and secondary_group 2 this is the text of "GAMERESULT_LEAGUE_3", a blank and
  // the Roman numeral for 2.
  const std::string group = LTString("GAMERESULT_LEAGUE_" + std::to_string(notice.main_group)) + " " +
                            std::string(ZQUtility::getNumberToRomanNumber(notice.secondary_group));
  constexpr char key[] = "LEAGUE_TOURNAMENT_START";
  Presenter::instance().createDialog(
      {.content = key, .message = replaceFirst(LTString(key), "#{group}", group), .style = 1});
}

void ExhibitionUIBase::resultEntered() {
  auto* game = GameManager::instance();
  auto* queue = NotificationManager::instance();
  // The exchange runs only when the controller and the queue are both there, so a call without
  // them keeps the request for later.
  if (!game || !queue || !std::exchange(game->needShowTask, false)) return;
  game->needShowTaskInBattle = true;
  // One such notification in the queue is enough, as its callback opens the whole task dialog.
  if (queue->hasNotificationByType(Notification::SHOW_TASK)) return;
  queue->pushNotification({Notification::SHOW_TASK, Notification::PRIORITY_HIGH, [] {
                             if (auto* lobby = instance()) lobby->enterTaskDialogUI();
                           }});
}

void ExhibitionUIBase::checkGettingFreeEnergy() {
  auto* game = GameManager::instance();
  // The gift is due while FREE_ENERGY_COMMING is set and FREE_ENERGY_GONE is not. The price record
  // is needed as well, because the full amount is read from it.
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

// Gives a place in the upgrades list, by falling preference: the earlier selection, a running
// upgrade, the one that funds suffice for, an unfinished one, then any of a known type. With five
// upgrades a prevSelected of 3 is taken as it is, while 1001 falls through to the rest. An empty
// list gives 0 too, so check its size before using the result.
uint32_t ExhibitionUIBase::upgradeButtonNumber() const {
  auto* game = GameManager::instance();
  if (!game) return 0;
  const auto& upgrades = game->upgrades;
  // A followed sale of a tank leaves a model's id there, which is no place in this list.
  if (prevSelected < upgrades.size()) return prevSelected;
  // The order of the type table decides, not that of the list. If the table has type 2 before type
  // 1 and the list holds types 1 and 2, both wanted, the answer is place 1.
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
  // This is used as a place in the list despite its name, hence the check against the size.
  if (game->canShowFundsEnough && game->fundsEnoughUpgradeID < upgrades.size()) return game->fundsEnoughUpgradeID;
  const uint32_t unfinished = first([](const auto& upgrade) {
    // Finished means that the level equals the count for this type on the default tank.
    return upgrade.current_component_level != GameManager::getThisUpgradesCountForDefaultTank(upgrade.type_id);
  });
  if (unfinished != NOT_SET) return unfinished;
  const uint32_t any = first([](const auto&) { return true; });
  return any == NOT_SET ? 0 : any;
}

// ---- The top bar and the main screen

void ExhibitionUIBase::showBackbutton() {
  // Like the other calls for the top bar below, this does nothing without one, and the wish isn't
  // kept for a bar made later.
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
  // Goes through createPanel(), unlike the two above, which refresh a panel.
  if (auto* screen = MainUIBase::instance()) screen->createPanel(MainUIBase::SeasonPanel);
}

std::string ExhibitionUIBase::getCurrentUIName() const {
  auto* screen = currentUI();
  // Without a current screen the text ends after the name.
  return " UI:" + currentUIName_ + (screen ? screen->breadcrumb() : std::string());
}

}  // namespace karvo
