#include "screens/frame/ExhibitionUIBase.h"

#include <algorithm>
#include <array>

#include "engine/sound/SoundController.h"
#include "lobby/GameManager.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "net/packet/Player.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "ui/UIViewManager.h"
#include "world/showroom/ExhibitionCasement.h"
#include "world/showroom/ExhibitionWorld.h"

namespace karvo {

namespace {

constexpr char informationClass[] = "game.ui.InformationUI";

enum class Room : uint8_t {
  Unchanged,
  Hidden,
  Shown,
  ShownFirst,  // before the screens change: the new one places the camera
  Photo,       // takes the tank's picture, before the new one appears
};
enum class Order : uint8_t { Attach, ResetThenAttach, AttachThenReset };
enum class News : uint8_t { Unchanged, Shown, Removed };  // the message button

}  // namespace

// How a screen takes its place.
struct ExhibitionUIBase::Row {
  std::string_view name;
  std::string className;
  Order order = Order::Attach;
  Room room = Room::Unchanged;
  bool hasOwnTank = false;  // the tank in use is put there again
  News news = News::Shown;
  bool isAlwaysNew = false;     // built anew also while it is shown
  bool hasInformation = false;  // with the panel of the tank's attributes
  void (ExhibitionUIBase::*entered)() = nullptr;
};

const ExhibitionUIBase::Row* ExhibitionUIBase::find(std::string_view screen) {
  using E = ExhibitionUIBase;
  static const std::array<Row, 16> rows{{
      {.name = MAIN_UI_STR, .className = "game.ui.MainUI", .room = Room::Hidden, .entered = &E::mainEntered},
      {.name = BOTTOM_UI_STR, .className = "game.ui.BottomUI", .room = Room::Shown, .hasOwnTank = true},
      {.name = GARAGE_UI_STR,
       .className = "game.ui.GarageUI",
       .order = Order::ResetThenAttach,
       .room = Room::Shown,
       .isAlwaysNew = true,
       .hasInformation = true},
      {.name = UPGRADE_UI_STR,
       .className = "game.ui.UpgradeUI",
       .order = Order::ResetThenAttach,
       .room = Room::ShownFirst,
       .hasOwnTank = true,
       .news = News::Removed,
       .hasInformation = true},
      {.name = PATTERN_UI_STR,
       .className = "game.ui.PatternUI",
       .order = Order::ResetThenAttach,
       .room = Room::Shown,
       .hasInformation = true,
       .entered = &E::firstPaint},
      {.name = DECAL_UI_STR,
       .className = "game.ui.DecalUI",
       .order = Order::ResetThenAttach,
       .room = Room::Shown,
       .hasInformation = true,
       .entered = &E::firstPaint},
      {.name = TECHNOLOGY_UI_STR,
       .className = "game.ui.TechnologyUI",
       .order = Order::ResetThenAttach,
       .room = Room::Hidden,
       .hasOwnTank = true},
      {.name = STORE_UI_STR,
       .className = "game.ui.StoreUI",
       .order = Order::AttachThenReset,
       .room = Room::Hidden,
       .isAlwaysNew = true},
      {.name = BATTLE_UI_STR,
       .className = "game.ui.BattleUI",
       .order = Order::AttachThenReset,
       .room = Room::Hidden,
       .isAlwaysNew = true,
       .entered = &E::battlesEntered},
      {.name = LEGION_UI_STR,
       .className = "game.ui.LegionUI",
       .order = Order::ResetThenAttach,
       .room = Room::Hidden,
       .isAlwaysNew = true,
       .entered = &E::seasonStarted},
      {.name = ABOUT_UI_STR, .className = "game.ui.AboutUI"},
      {.name = OPTION_UI_STR, .className = "game.ui.OptionUI", .order = Order::AttachThenReset},
      {.name = CREDIT_UI_STR, .className = "game.ui.CreditUI", .news = News::Unchanged},
      {.name = MYSHOWROOM_UI_STR, .className = "game.ui.MyShowRoomUI", .room = Room::Hidden},
      {.name = GAMERESULTFRAME_UI_STR,
       .className = "game.ui.GameResultUI",
       .order = Order::ResetThenAttach,
       .room = Room::Photo,
       .entered = &E::resultEntered},
      {.name = ACHIEVEMENT_UI_STR, .className = "game.ui.AchievementUI", .isAlwaysNew = true},
  }};
  auto found = std::ranges::find(rows, screen, &Row::name);
  return found == rows.end() ? nullptr : &*found;
}

// ---- Life

ExhibitionUIBase::ExhibitionUIBase(std::shared_ptr<ExhibitionWorld> world) : world_(std::move(world)) {}
ExhibitionUIBase::~ExhibitionUIBase() = default;

void ExhibitionUIBase::startLoading() {
  initRectFullScreen();
  setName("exhibition");
  casement_ = make<ExhibitionCasement>(world_ ? world_->cameraController() : nullptr);
  casement_->setTouchable(false);
  addChild(casement_);
}

void ExhibitionUIBase::dispose() {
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

// ---- Entering

std::shared_ptr<LobbyScreen> ExhibitionUIBase::existing(std::string_view screen) const {
  auto found = made_.find(screen);
  auto one = found == made_.end() ? nullptr : found->second.lock();
  return one && !one->disposed() ? one : nullptr;
}

void ExhibitionUIBase::createMissing(const Row& row, const ScreenArguments& arguments, bool isNew) {
  if (row.name != ACHIEVEMENT_UI_STR && !TopUIBase::instance()) TopUIBase::createInstance();
  const auto create = [&](std::string_view name, const std::string& className) {
    made_.insert_or_assign(std::string(name), UIClasses::find<CreateScreen>(className + "Base")(arguments));
  };
  auto screen = existing(row.name);
  // One that is on display stays there until the new one takes its place.
  if (screen && isNew && !screen->parent()) screen->dispose();
  if (!screen || isNew) create(row.name, row.className);
  if (row.hasInformation && !existing(INFORMATION_UI_STR) && isBuilt(informationClass)) {
    create(INFORMATION_UI_STR, informationClass);
  }
}

void ExhibitionUIBase::load(std::string_view screen) {
  const Row* row = find(screen);
  if (row && isBuilt(row->className) && !isShown(screen)) createMissing(*row, {}, false);
}

bool ExhibitionUIBase::enter(std::string_view screen, const ScreenArguments& arguments) {
  const Row* row = find(screen);
  if (!row || !isBuilt(row->className)) return false;
  if (isShown(screen) && !row->isAlwaysNew) return false;
  createMissing(*row, arguments, row->isAlwaysNew);
  UIViewManager::instance()->createWaitingResource([row, arguments] {
    if (auto* lobby = instance()) lobby->complete(*row, arguments);
  });
  return true;
}

void ExhibitionUIBase::complete(const Row& row, const ScreenArguments& arguments) {
  const auto screen = existing(row.name);
  if (!screen) return;
  const auto information = row.hasInformation ? existing(INFORMATION_UI_STR) : nullptr;
  auto* steps = GameStepManager::instance();
  if (row.room == Room::ShownFirst) switchWorld(row);
  if (row.name == MAIN_UI_STR || row.name == BOTTOM_UI_STR) clearPrevModeList();

  // The old screens go before the step is recorded: the clan screen keeps its page as it is disposed, and the step
  // counts the pages.
  auto replaced = shown_.contains(row.name) ? shown_.find(row.name)->second : nullptr;
  removeUIinDictionary({row.name, information ? INFORMATION_UI_STR : ""});
  pushBackList(std::string(row.name));
  shown_.insert_or_assign(std::string(row.name), screen);
  if (information) shown_.insert_or_assign(INFORMATION_UI_STR, information);
  currentUIName_ = row.name;
  if (row.room == Room::Photo) switchWorld(row);
  if (row.name == LEGION_UI_STR) lastLegionType_ = arguments.mode;

  const bool showsTips = row.name == GARAGE_UI_STR || row.name == UPGRADE_UI_STR || row.name == GAMERESULTFRAME_UI_STR;
  if (showsTips && steps) GameStepManager::setTipsForGameStep();
  auto* top = TopUIBase::instance();
  if (row.name == MAIN_UI_STR) hideBackbutton();
  if (row.name == STORE_UI_STR && !GameStepManager::isAvatarTutorialBuyTankComplete()) showBackbutton();
  if (row.news == News::Shown) showExclamationButton();
  if (row.news == News::Removed) removeExclamationButton();
  if (top && !top->parent() && row.name != ACHIEVEMENT_UI_STR) {
    top->setDefault();
    addChild(top->shared_from_this());
  }

  if (replaced && replaced != screen && !replaced->disposed()) replaced->dispose();
  const bool isAttached = screen->parent();
  if (!isAttached && row.order == Order::ResetThenAttach) screen->setdefault();
  if (!isAttached) addChild(screen);
  if (row.order == Order::AttachThenReset) screen->setdefault();
  if (information && !information->parent()) addChild(information);

  if (row.name == BOTTOM_UI_STR && steps && steps->needShowTechGameStep()) {
    steps->enterTriggerGameStep(GAMESTEP::TECH_1);
  }
  if (row.room != Room::ShownFirst && row.room != Room::Photo) switchWorld(row);
  screen->entered();
  if (row.entered) (this->*row.entered)();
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
  auto* game = GameManager::instance();
  forgetPrevSelected();
  if (auto* garage = GarageManager::instance()) garage->forgetPrevSelected();
  if (game && std::exchange(game->needSendMainSeasonList, false)) {
    GameDataManager::requestData(GameDataManager::MAIN_SEASON_LIST, true, {}, {}, {1, 5});
  }
  enter(MAIN_UI_STR);
}

void ExhibitionUIBase::enterBottomUI() {
  forgetPrevSelected();
  if (auto* garage = GarageManager::instance()) garage->forgetPrevSelected();
  if (auto* game = GameManager::instance()) game->showing_cup_required_item = false;
  enter(BOTTOM_UI_STR);
}

void ExhibitionUIBase::enterGarageUI() { enter(GARAGE_UI_STR); }
void ExhibitionUIBase::enterUpgradeUI() { enter(UPGRADE_UI_STR); }
void ExhibitionUIBase::enterPatternUI() { enter(PATTERN_UI_STR); }
void ExhibitionUIBase::enterDecalUI() { enter(DECAL_UI_STR); }
void ExhibitionUIBase::enterTechnologyUI() { enter(TECHNOLOGY_UI_STR); }
void ExhibitionUIBase::enterStoreUI(uint32_t mode) { enter(STORE_UI_STR, {.mode = mode}); }
void ExhibitionUIBase::enterBattleUI() { enter(BATTLE_UI_STR); }
void ExhibitionUIBase::enterAboutUI() { enter(ABOUT_UI_STR); }
void ExhibitionUIBase::enterOptionUI(uint32_t viewMode) { enter(OPTION_UI_STR, {.mode = viewMode}); }
void ExhibitionUIBase::enterCreditUI() { enter(CREDIT_UI_STR); }

void ExhibitionUIBase::enterLegionUI(uint32_t type, bool enterFrontpage,
                                     std::shared_ptr<PrevLegion2DStatus> legion2DStatus, bool needSave) {
  if (enterFrontpage) forgetPrevSelected();
  enter(LEGION_UI_STR, {.mode = type, .legion = std::move(legion2DStatus), .needSave = needSave});
}

void ExhibitionUIBase::enterStatisticsUI() {
  auto* game = GameManager::instance();
  if (game && game->xAttributeInfo()) game->state_id = game->xAttributeInfo()->role_id;
  enterLegionUI(1);
}

void ExhibitionUIBase::enterMyShowRoomUI(uint32_t mode) {
  lastMyRoomMode = mode;
  forgetPrevSelected();
  if (auto* garage = GarageManager::instance()) garage->forgetPrevSelected();
  enter(MYSHOWROOM_UI_STR, {.mode = mode});
}

void ExhibitionUIBase::enterGameResultFrameUI(std::shared_ptr<XMO_GameResult_200> gameResultInfo) {
  auto* game = GameManager::instance();
  if (game && gameResultInfo && !isShown(GAMERESULTFRAME_UI_STR)) game->gameResultInfo = std::move(gameResultInfo);
  enter(GAMERESULTFRAME_UI_STR);
}

void ExhibitionUIBase::loadGameResultFrameUI(std::shared_ptr<XMO_GameResult_200> gameResultInfo) {
  auto* game = GameManager::instance();
  if (game && gameResultInfo) game->gameResultInfo = std::move(gameResultInfo);
  load(GAMERESULTFRAME_UI_STR);
}

void ExhibitionUIBase::enterAchievementUI(uint32_t targetScrollIndex) {
  if (auto shown = existing(ACHIEVEMENT_UI_STR)) shown->dispose();
  enter(ACHIEVEMENT_UI_STR, {.mode = targetScrollIndex});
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
  settank(GameManager::defaultTankId());
  setpattern(GameManager::defaultPatternID());
  setdecal(GameManager::defaultDecalID());
}

void ExhibitionUIBase::switchWorld(const Row& row) {
  // A player who is still choosing the first tank looks at the one on offer.
  if (row.hasOwnTank && (row.name != BOTTOM_UI_STR || GameStepManager::isAvatarTutorialBuyTankComplete())) {
    setOwnTank();
  }
  switch (row.room) {
    case Room::Unchanged:
      return;
    case Room::Hidden:
      return removeWorldFromScene();
    case Room::Shown:
    case Room::ShownFirst:
      return addWorldToScene();
    case Room::Photo:
      return addPhotoWorldToScene(GameManager::defaultTankId(), GameManager::defaultPatternID(),
                                  GameManager::defaultDecalID());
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
  if (screen == MYSHOWROOM_UI_STR) return enter(screen, {.mode = lastMyRoomMode});
  if (screen != LEGION_UI_STR) return enter(screen);
  // Without a kept page, its first one.
  ScreenArguments arguments{.mode = lastLegionType_};
  if (!prevModeList.empty()) {
    arguments.legion = std::make_shared<PrevLegion2DStatus>(prevModeList.back());
    arguments.mode = arguments.legion->parentViewType;
    prevModeList.pop_back();
  }
  return enter(screen, arguments);
}

void ExhibitionUIBase::pushBackListByJumpUI(const std::string& screen) {
  const Row* row = find(screen);
  if (row && !isBuilt(row->className)) return;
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

void ExhibitionUIBase::clearPrevModeList() {
  const size_t kept = getclearPrevModenumber();
  if (kept < prevModeList.size()) prevModeList.resize(kept);
}

}  // namespace karvo
