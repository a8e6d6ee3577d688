#include "screens/frame/ExhibitionUIBase.h"

#include <algorithm>
#include <array>

#include "engine/sound/SoundController.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/PopUI.h"
#include "world/showroom/ExhibitionCasement.h"
#include "world/showroom/ExhibitionWorld.h"

namespace karvo {

// ---- Life

ExhibitionUIBase::ExhibitionUIBase(std::shared_ptr<ExhibitionWorld> world) : world_(std::move(world)) {}
ExhibitionUIBase::~ExhibitionUIBase() = default;

void ExhibitionUIBase::startLoading() {
  initRectFullScreen();
  setName("exhibition");
  casement_ = make<ExhibitionCasement>(world_ ? world_->cameraController() : nullptr);
  casement_->setTouchable(false);
  addChild(casement_);
  listen();
}

void ExhibitionUIBase::dispose() {
  hooks_.clear();
  if (auto* sounds = SoundController::instance()) sounds->stop("main_bgm");
  // These show themselves again, or each other, when one of them goes: the panel brings its button back.
  if (auto* panel = ExclamationUIBase::instance()) panel->dispose();
  removeExclamationButton();
  shown_.clear();
  for (auto& [name, screen] : made_) {
    if (auto one = screen.lock(); one && !one->disposed()) one->dispose();
  }
  if (auto* top = TopUIBase::instance()) top->dispose();
  casement_ = nullptr;
  world_ = nullptr;
  OnlyOne::dispose();
}

// ---- News of the lobby's state

void ExhibitionUIBase::listen() {
  const auto hear = [this](auto& signal, auto react) { hooks_.push_back(signal.add(react)); };
  hear(Sales::instance().signalSales, [this] { updateMainSale(); });
  hear(Sales::instance().signalActives, [this] { updateBillboard(); });
  hear(Rankings::instance().signalMainSeason, [this] { updateMainSeason(); });
  hear(OwnedTanks::instance().signalPaint,
       [this](Paint kind, uint32_t model) { kind == Paint::Pattern ? setpattern(model) : setdecal(model); });
  // The tank in use wears what it was given.
  hear(OwnedTanks::instance().signalReward, [this](uint32_t) {
    if (lastTank() == PlayerGoods::defaultTankId()) setOwnTank();
  });
  hear(GameStepManager::instance().signalTips, [this] {
    GameStepManager::instance().canGoBack() ? showBackbutton() : hideBackbutton();
    const bool isFree = GameStepManager::isOutOfGamestep() && GameStepManager::isOutTechGameStep();
    isFree ? enableUserbutton() : unableUserbutton();
  });
}

// ---- Entering

bool ExhibitionUIBase::open(Screen screen, const ScreenArguments& arguments) {
  const Row& row = ScreenTable::instance().row(screen);
  if (arguments.selected) prevSelected = *arguments.selected;
  switch (screen) {
    case Screen::Main:
      enterMainUI();
      break;
    case Screen::Bottom:
      enterBottomUI();
      break;
    case Screen::Legion:
      if (arguments.isFrontPage) forgetPages();
      return enter(screen, arguments);
    case Screen::MyShowRoom:
      enterMyShowRoomUI(arguments.mode);
      break;
    case Screen::Achievement:
      enterAchievementUI(arguments.mode);
      break;
    case Screen::Chat:
      enterExclamationUI(ExclamationUIBase::CHAT_MODE, arguments.subMode);
      break;
    case Screen::Friend:
      enterExclamationUI(ExclamationUIBase::FRIEND_MODE);
      break;
    case Screen::Sign:
      enterSignInUI();
      break;
    case Screen::TaskDialog:
      enterTaskDialogUI();
      break;
    default:
      if (!row.createPopUp) return enter(screen, arguments);
      openPopUp(row, arguments);
  }
  return true;
}

bool ExhibitionUIBase::isOpen(Screen screen) const {
  const Row& row = ScreenTable::instance().row(screen);
  if (!row.name.empty()) return isShown(row.name);
  const auto* panel = ExclamationUIBase::instance();
  if (screen == Screen::Chat || screen == Screen::Friend)
    return panel && panel->isFriendMode() == (screen == Screen::Friend);
  const auto found = popUps_.find(screen);
  const auto popUp = found == popUps_.end() ? nullptr : found->second.lock();
  return popUp && !popUp->disposed();
}

void ExhibitionUIBase::comeFromMain(Screen screen) {
  const std::string name(ScreenTable::instance().row(screen).name);
  pushBackListByJumpUI(name);
  if (isShown(name)) pushBackList(name);
}

std::shared_ptr<LobbyScreen> ExhibitionUIBase::existing(std::string_view screen) const {
  auto found = made_.find(screen);
  auto one = found == made_.end() ? nullptr : found->second.lock();
  return one && !one->disposed() ? one : nullptr;
}

void ExhibitionUIBase::createMissing(const Row& row, const ScreenArguments& arguments, bool isNew) {
  if (row.screen != Screen::Achievement && !TopUIBase::instance()) TopUIBase::createInstance();
  auto screen = existing(row.name);
  // One that is on display stays there until the new one takes its place.
  if (screen && isNew && !screen->parent()) screen->dispose();
  if (!screen || isNew) made_.insert_or_assign(std::string(row.name), row.create(arguments));
  const Row& panel = ScreenTable::instance().row(Screen::Information);
  if (row.hasInformation && !existing(panel.name)) {
    made_.insert_or_assign(std::string(panel.name), panel.create(arguments));
  }
}

void ExhibitionUIBase::load(Screen screen) {
  const Row& row = ScreenTable::instance().row(screen);
  if (!isShown(row.name)) createMissing(row, {}, false);
}

bool ExhibitionUIBase::enter(Screen screen, const ScreenArguments& arguments) {
  const Row& row = ScreenTable::instance().row(screen);
  if (!row.create || (isShown(row.name) && !row.isAlwaysNew)) return false;
  createMissing(row, arguments, row.isAlwaysNew);
  UIViewManager::instance()->createWaitingResource([&row, arguments] {
    if (auto* lobby = instance()) lobby->complete(row, arguments);
  });
  return true;
}

void ExhibitionUIBase::complete(const Row& row, const ScreenArguments& arguments) {
  const auto screen = existing(row.name);
  if (!screen) return;
  const auto information = row.hasInformation ? existing(INFORMATION_UI_STR) : nullptr;
  auto& steps = GameStepManager::instance();
  if (row.room == ScreenRow::Room::ShownFirst) switchWorld(row);
  if (row.screen == Screen::Main || row.screen == Screen::Bottom) clearPrevModeList();

  // The old screens go before the step is recorded: the clan screen keeps its page as it is disposed, and the step
  // counts the pages.
  auto replaced = shown_.contains(row.name) ? shown_.find(row.name)->second : nullptr;
  removeUIinDictionary({row.name, information ? INFORMATION_UI_STR : ""});
  pushBackList(std::string(row.name));
  shown_.insert_or_assign(std::string(row.name), screen);
  if (information) shown_.insert_or_assign(INFORMATION_UI_STR, information);
  currentUIName_ = row.name;
  if (row.room == ScreenRow::Room::Photo) switchWorld(row);
  if (row.screen == Screen::Legion) lastLegionType_ = arguments.mode;

  const bool showsTips =
      row.screen == Screen::Garage || row.screen == Screen::Upgrade || row.screen == Screen::GameResult;
  if (showsTips) GameStepManager::setTipsForGameStep();
  auto* top = TopUIBase::instance();
  if (row.screen == Screen::Main) hideBackbutton();
  if (row.screen == Screen::Store && !GameStepManager::isAvatarTutorialBuyTankComplete()) showBackbutton();
  if (row.news == ScreenRow::News::Shown) showExclamationButton();
  if (row.news == ScreenRow::News::Removed) removeExclamationButton();
  if (top && !top->parent() && row.screen != Screen::Achievement) {
    top->setDefault();
    addChild(top->shared_from_this());
  }

  using Order = ScreenRow::Order;
  const bool isAttached = screen->parent();
  if (!isAttached && row.order == Order::ResetThenReplace) screen->setdefault();
  if (replaced && replaced != screen && !replaced->disposed()) replaced->dispose();
  if (!isAttached && row.order == Order::ResetThenAttach) screen->setdefault();
  if (!isAttached) addChild(screen);
  if (row.order == Order::AttachThenReset) screen->setdefault();
  if (information && !information->parent()) addChild(information);

  if (row.screen == Screen::Bottom && steps.needShowTechGameStep()) {
    steps.enterTriggerGameStep(GAMESTEP::TECH_1);
  }
  if (row.room != ScreenRow::Room::ShownFirst && row.room != ScreenRow::Room::Photo) switchWorld(row);
  screen->entered();
  onEntered(row.screen);
  if (!screen->disposed()) screen->update(0);  // the frame that is drawn next shows it
}

LobbyScreen* ExhibitionUIBase::currentUI() const {
  auto found = shown_.find(currentUIName_);
  return found == shown_.end() ? nullptr : found->second.get();
}

void ExhibitionUIBase::removeUIinDictionary(std::initializer_list<std::string_view> except) {
  // The listed ones stay where they are; whoever keeps them puts them back into the list.
  for (auto& [name, screen] : std::exchange(shown_, {})) {
    if (std::ranges::find(except, name) == except.end() && !screen->disposed()) screen->dispose();
  }
}

// ---- The screens

void ExhibitionUIBase::enterMainUI() {
  forgetPrevSelected();
  GarageManager::instance().forgetPrevSelected();
  if (std::exchange(Rankings::instance().needSendMainSeasonList, false)) {
    GameDataManager::requestData(GameDataManager::MAIN_SEASON_LIST, true, {}, {}, {1, 5});
  }
  enter(Screen::Main);
}

void ExhibitionUIBase::enterBottomUI() {
  forgetPrevSelected();
  GarageManager::instance().forgetPrevSelected();
  OwnedTanks::instance().showing_cup_required_item = false;
  enter(Screen::Bottom);
}

void ExhibitionUIBase::enterGarageUI() { enter(Screen::Garage); }
void ExhibitionUIBase::enterUpgradeUI() { enter(Screen::Upgrade); }
void ExhibitionUIBase::enterPatternUI() { enter(Screen::Pattern); }
void ExhibitionUIBase::enterDecalUI() { enter(Screen::Decal); }
void ExhibitionUIBase::enterTechnologyUI() { enter(Screen::Technology); }
void ExhibitionUIBase::enterStoreUI(uint32_t mode) { enter(Screen::Store, {.mode = mode}); }
void ExhibitionUIBase::enterBattleUI() { enter(Screen::Battle); }
void ExhibitionUIBase::enterAboutUI() { enter(Screen::About); }
void ExhibitionUIBase::enterOptionUI(uint32_t viewMode) { enter(Screen::Option, {.mode = viewMode}); }
void ExhibitionUIBase::enterCreditUI() { enter(Screen::Credit); }

void ExhibitionUIBase::enterLegionUI(uint32_t type, bool enterFrontpage,
                                     std::shared_ptr<PrevLegion2DStatus> legion2DStatus, bool needSave) {
  if (enterFrontpage) forgetPrevSelected();
  enter(Screen::Legion, {.mode = type, .legion = std::move(legion2DStatus), .needSave = needSave});
}

void ExhibitionUIBase::enterStatisticsUI() {
  if (PlayerAccount::player()) Rankings::instance().state_id = PlayerAccount::player()->role_id;
  enterLegionUI(SCREEN_MODE::LEGION_PERSONAL);
}

void ExhibitionUIBase::enterMyShowRoomUI(uint32_t mode) {
  lastMyRoomMode = mode;
  forgetPrevSelected();
  GarageManager::instance().forgetPrevSelected();
  enter(Screen::MyShowRoom, {.mode = mode});
}

void ExhibitionUIBase::enterGameResultFrameUI(std::shared_ptr<XMO_GameResult_200> gameResultInfo) {
  if (gameResultInfo && !isShown(GAMERESULTFRAME_UI_STR))
    BattleResults::instance().gameResultInfo = std::move(gameResultInfo);
  enter(Screen::GameResult);
}

// What the lobby does beside showing the screen.
void ExhibitionUIBase::onEntered(Screen screen) {
  switch (screen) {
    case Screen::Main:
      return mainEntered();
    case Screen::Pattern:
    case Screen::Decal:
      return firstPaint();
    case Screen::Battle:
      return battlesEntered();
    case Screen::Legion:
      return seasonStarted();
    case Screen::GameResult:
      return resultEntered();
    default:
      return;
  }
}

void ExhibitionUIBase::loadGameResultFrameUI(std::shared_ptr<XMO_GameResult_200> gameResultInfo) {
  if (gameResultInfo) BattleResults::instance().gameResultInfo = std::move(gameResultInfo);
  load(Screen::GameResult);
}

void ExhibitionUIBase::enterAchievementUI(uint32_t targetScrollIndex) {
  if (auto shown = existing(ACHIEVEMENT_UI_STR)) shown->dispose();
  enter(Screen::Achievement, {.mode = targetScrollIndex});
}

void ExhibitionUIBase::enterAchievementUIByGetrAchievementDate() {
  UIViewManager::instance()->createWaiting();
  GameDataManager::requestData(
      GameDataManager::GET_ACHIEVEMENT_TYPE, true,
      [](const op::Reply&) {
        UIViewManager::instance()->setWaitingPrepared();
        if (auto* lobby = instance()) lobby->enterAchievementUI();
      },
      [](const op::Reply&) { UIViewManager::instance()->setWaitingPrepared(); });
}

// ---- The showroom

void ExhibitionUIBase::settank(uint32_t modelId) {
  if (world_) world_->setTankModel(modelId);
}
void ExhibitionUIBase::setpattern(uint32_t modelId) {
  if (world_) world_->setPattern(modelId);
}
void ExhibitionUIBase::setdecal(uint32_t modelId) {
  if (world_) world_->setDecal(modelId);
}
uint32_t ExhibitionUIBase::lastTank() const { return world_ ? world_->lastTank() : 0; }

void ExhibitionUIBase::setOwnTank() {
  settank(PlayerGoods::defaultTankId());
  setpattern(PlayerGoods::defaultPatternID());
  setdecal(PlayerGoods::defaultDecalID());
}

void ExhibitionUIBase::switchWorld(const Row& row) {
  // A player who is still choosing the first tank looks at the one on offer.
  if (row.hasOwnTank && (row.screen != Screen::Bottom || GameStepManager::isAvatarTutorialBuyTankComplete())) {
    setOwnTank();
  }
  switch (row.room) {
    case ScreenRow::Room::Unchanged:
      return;
    case ScreenRow::Room::Hidden:
      return removeWorldFromScene();
    case ScreenRow::Room::Shown:
    case ScreenRow::Room::ShownFirst:
      return addWorldToScene();
    case ScreenRow::Room::Photo:
      return addPhotoWorldToScene(PlayerGoods::defaultTankId(), PlayerGoods::defaultPatternID(),
                                  PlayerGoods::defaultDecalID());
  }
}

void ExhibitionUIBase::addWorldToScene() {
  casement_->setTouchable(true);
  if (!world_) return;
  world_->setToExhibtionMode();
  world_->addToScene();
  world_->startCamera();
}

void ExhibitionUIBase::removeWorldFromScene() {
  casement_->setTouchable(false);
  if (!world_) return;
  world_->removeFromScene();
  world_->clearTankPattenDecalID();
}

void ExhibitionUIBase::addPhotoWorldToScene(uint32_t tankId, uint32_t patternId, uint32_t decalId) {
  casement_->setTouchable(false);
  if (!world_) return;
  settank(tankId);
  setpattern(patternId);
  setdecal(decalId);
  world_->setToPhotoMode();
  world_->addToScene();
}

// ---- The way back

void ExhibitionUIBase::pushBackList(const std::string& screen) {
  const bool isBack = std::exchange(isBack_, false);
  if (screen == prevUI) return;
  if (!isBack && !prevUI.empty()) {
    const size_t pages = prevUI == LEGION_UI_STR ? prevModeList.size() : 0;
    backList_.push_back({prevUI, static_cast<uint32_t>(pages)});
  }
  prevUI = screen;
}

void ExhibitionUIBase::backUI() {
  if (backList_.empty()) return;
  const BackInfo step = backList_.back();
  backList_.pop_back();
  isBack_ = true;
  if (!enter(step)) isBack_ = false;
}

bool ExhibitionUIBase::enter(const BackInfo& step) {
  const std::string& screen = step.uiName;
  if (screen == MAIN_UI_STR || screen == BOTTOM_UI_STR) {
    const bool isNew = !isShown(screen);
    screen == MAIN_UI_STR ? enterMainUI() : enterBottomUI();
    return isNew;
  }
  const Row* row = ScreenTable::instance().find(screen);
  if (!row) return false;
  if (row->screen == Screen::MyShowRoom) return enter(row->screen, {.mode = lastMyRoomMode});
  if (row->screen != Screen::Legion) return enter(row->screen);
  // Without a kept page, its first one.
  ScreenArguments arguments{.mode = lastLegionType_};
  if (!prevModeList.empty()) {
    arguments.legion = std::make_shared<PrevLegion2DStatus>(prevModeList.back());
    arguments.mode = arguments.legion->parentViewType;
    prevModeList.pop_back();
  }
  return enter(row->screen, arguments);
}

void ExhibitionUIBase::pushBackListByJumpUI(const std::string& screen) {
  std::vector<const char*> way;
  for (const char* name :
       {BOTTOM_UI_STR, ABOUT_UI_STR, OPTION_UI_STR, LEGION_UI_STR, TANKSHOWROOM_UI_STR, FRIEND_UI_STR}) {
    if (screen == name) way = {MAIN_UI_STR};
  }
  for (const char* name : {GARAGE_UI_STR, UPGRADE_UI_STR, PATTERN_UI_STR, DECAL_UI_STR, BATTLE_UI_STR,
                           GAMERESULTFRAME_UI_STR, TECHNOLOGY_UI_STR}) {
    if (screen == name) way = {MAIN_UI_STR, BOTTOM_UI_STR};
  }
  if (screen == CREDIT_UI_STR) way = {MAIN_UI_STR, ABOUT_UI_STR};
  backList_.clear();
  prevUI.clear();
  for (const char* step : way) pushBackList(step);
}

size_t ExhibitionUIBase::getclearPrevModenumber() const {
  size_t pages = 0;
  for (const auto& step : backList_) {
    if (step.uiName == LEGION_UI_STR) pages += step.uiLength;
  }
  return pages;
}

void ExhibitionUIBase::forgetPages() {
  prevModeList.clear();
  for (auto& step : backList_) step.uiLength = 0;
}

void ExhibitionUIBase::clearPrevModeList() {
  const size_t kept = getclearPrevModenumber();
  if (kept < prevModeList.size()) prevModeList.resize(kept);
}

}  // namespace karvo
