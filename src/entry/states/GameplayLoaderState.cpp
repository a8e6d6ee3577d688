/*
 * Brings a battle from nothing to a world that is ready to play, through the steps of next(). Two
 * strands run side by side: files are loaded and the world is built from them, while the server is
 * found and the connection to it opened. They meet at the login step, which needs both. After the
 * login the world waits for its static and then its dynamic info, and is handed to the battle
 * state. Before each step update() may hold everything back, or end the battle if its result is
 * already there.
 */
#include "entry/states/GameplayLoaderState.h"

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/Log.h"
#include "engine/particles/EffectAtlases.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/sound/SoundController.h"
#include "entry/states/GameplayState.h"
#include "entry/states/StateController.h"
#include "lobby/Presenter.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/LegionTeams.h"
#include "net/NetPackager.h"
#include "net/SessionManager.h"
#include "net/ZQNetworkMonitor.h"
#include "net/packet/Clan.h"
#include "screens/hud/Battle.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/dialogs/LoadingBase.h"
#include "world/battle/BattleHud.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/display/HeadIcon3D.h"
#include "world/battle/display/IconDisplayObject.h"
#include "world/battle/display/ParachuteDisplayObject.h"
#include "world/battle/display/PlayerDisplayObject.h"
#include "world/battle/display/PlayerFollowCameraController.h"
#include "world/battle/display/SpecialEffectManager.h"
#include "world/effects/EntityDisplayManager.h"

namespace karvo {

namespace {

bool isIdle() { return ResourceLibrary::instance()->isCompleted(); }

Connection& battleSession() { return *SessionManager::instance()->gameplaySession(); }

// The returned Handle carries the release of what was applied. It looks the manager up with find
// and tests it, so a handle that outlives the pools does nothing.
Handle lend(const std::string& name, double radius, std::shared_ptr<Transform3D> place) {
  const uint32_t handle = EntityDisplayManager::instance()->apply(name, radius, std::move(place));
  return Handle([handle] {
    if (auto* pools = Application::find<EntityDisplayManager>()) pools->release(handle);
  });
}

}  // namespace

// The world gets its visible parts as functions and calls them with its own objects, so it need
// not name the display classes itself.
BattleParts battleParts() {
  return {.hud = createHUD,
          .overlay = createControls,
          .camera = [](GameplayWorld& world) { return std::make_unique<PlayerFollowCameraController>(world); },
          .player = [](Player& player) { return std::make_unique<PlayerDisplayObject>(player); },
          .specialEffects = [](GameplayWorld& world) { return std::make_unique<SpecialEffectManager>(world); },
          .parachute = [](Parachute& parachute) { return std::make_unique<ParachuteDisplayObject>(parachute); },
          .edgeIcon = [](AbstractEntity& entity,
                         const std::string& image) { return std::make_unique<IconDisplayObject>(entity, image); },
          .arrow = [](Prop& prop) { return std::make_unique<PropArrow>(prop); },
          .lend = lend,
          .updatePools = [](double seconds) { EntityDisplayManager::instance()->update(seconds); },
          .backToLobby = [] { StateController::instance()->back(Screen::Main); }};
}

void GameplayLoaderState::init(const std::any& arguments) {
  // With any other argument server_ stays null, and update() looks for the server instead.
  if (const auto* given = std::any_cast<std::shared_ptr<BattleServerInfo>>(&arguments)) server_ = *given;
}

void GameplayLoaderState::enterStateHandler(StateId, StateId) {
  enterTick_ = clockMilliseconds();
  if (auto* sounds = SoundController::instance()) sounds->stopAll(SoundController::ENTER_BATTLE_DEF);
  UIViewManager::instance()->createLoading(UIViewManager::LoadingBackground::GamePlay, LoadingBase::Load_MODE);
}

void GameplayLoaderState::leaveStateHandler() {
  // The listener holds a bare pointer to this state, so it has to go before the state does.
  onConnected_.reset();
  // After Started the world belongs to the battle state, which disposes of it. In an earlier step
  // nobody else has it, so it ends here.
  if (step_ != Step::Started && world_) GameplayState::dispose(*world_);
  world_ = nullptr;
  if (UIViewManager::instance()->haveLoadingView()) UIViewManager::instance()->destoryLoading();
  SceneState::leaveStateHandler();
}

void GameplayLoaderState::playLoadingBar(uint32_t percent) {
  // The bar is moved by differences and never back. From 30, a call with 40 adds 10; the same call
  // in the next update adds nothing, so a waiting step may repeat it freely.
  if (percent <= loadingPercent_) return;
  UIViewManager::instance()->playLoadingBar(percent - loadingPercent_);
  loadingPercent_ = percent;
}

void GameplayLoaderState::update(double seconds) {
  // Init sets this count, and the updates it covers do nothing, which lets the loading view be
  // drawn before the heavy steps block.
  if (waitFrames_ > 0) {
    --waitFrames_;
    return;
  }
  const auto* views = UIViewManager::instance();
  // An open dialog or waiting view freezes the steps, and so does a lost lobby connection.
  if (views->haveDialog() || views->haveWaitingView() || !hasLobby()) return;
  // A battle may end before a slow device gets there.
  if (BattleResults::instance().gameResultInfo) {
    logWarning("[GameplayLoaderState] the battle ended after {} ms of loading", clockMilliseconds() - enterTick_);
    return Battles::instance().onGameOver();
  }
  // Tried in each update until a server is known, whatever the step, so the connection can open
  // while files still load.
  if (!server_) takeServerInfo();
  step_ = next(seconds);
}

GameplayLoaderState::Step GameplayLoaderState::next(double seconds) {
  switch (step_) {
    case Step::Init:
      playLoadingBar(20);
      if (server_) initSession();
      trimMemory();
      waitFrames_ = Configuration::LOADER_WAIT_FRAMES;
      return Step::Preload;

    case Step::Preload:
      playLoadingBar(30);
      preloadResource();
      return Step::World;

    case Step::World:
      playLoadingBar(40);
      // A step that returns step_ is run again in the next update, so all before this line must
      // bear repetition.
      if (!isIdle()) return step_;
      world_ = std::make_shared<GameplayWorld>(scene(), battleParts());
      // The pools are filled in two passes with a wait for the library between them: this one
      // comes first, and loadAll follows when the library is idle again.
      EntityDisplayManager::instance()->preloadAll(world_->displayObject(), world_->frustum());
      return Step::Pools;

    case Step::Pools:
      if (!isIdle()) return step_;
      EntityDisplayManager::instance()->loadAll(world_->displayObject(), world_->frustum());
      return Step::Login;

    case Step::Login:
      playLoadingBar(60);
      if (!isIdle()) return step_;
      // The step repeats while it waits, and the exchange keeps the request to a single one. The
      // answer comes back through takeServerInfo().
      if (!server_ && !std::exchange(isAsked_, true)) {
        SessionManager::instance()->gamehallSession()->sendMessage(XMO_Team_Base_Request_Battle_Server_Info());
      }
      // Only the listener set in initSession() makes this true, and that method needs server_, so
      // server_ is not null below.
      if (!isVerified_) return step_;
      battleSession().sendMessage(*NetPackager::packLoginBattleServer(server_->role_id, server_->session_id));
      return Step::StaticInfo;

    case Step::StaticInfo:
      playLoadingBar(80);
      if (!world_->isStaticInfoRecved || !isIdle()) return step_;
      startGame();
      return Step::DynamicInfo;

    case Step::DynamicInfo:
      playLoadingBar(97);
      if (!battleSession().isOnline()) return step_;
      // The battle state does not run yet, so the loader itself drives the network here; otherwise
      // the dynamic info would not be taken in.
      world_->network().update(seconds);
      if (!world_->isDynimicInfoRecved() || !isIdle()) return step_;
      // Set before the call and not just returned, because leaveStateHandler() may run inside
      // replaceState() and would then dispose of the world being handed over.
      step_ = Step::Started;
      StateController::instance()->replaceState(StateId::GameplayState, world_);
      return Step::Started;

    case Step::Started:
      return step_;
  }
  return step_;
}

// A team's battle is entered before anybody knows its server; then the lobby hears of it, by itself or when asked.
void GameplayLoaderState::takeServerInfo() {
  const auto& told = LegionTeams::instance().battleServerInfo;
  if (!told) return;
  server_ = told;
  // In Init the step itself connects later in this same update; doing it here too would connect
  // twice.
  if (step_ != Step::Init) initSession();
}

void GameplayLoaderState::initSession() {
  const auto port = static_cast<int>(server_->bs_port);
  ZQNetworkMonitor::instance().init(server_->bs_ip, port);
  isVerified_ = false;
  // The listener is in place before connect(), so no signal can be missed, and the flag is cleared
  // before both.
  onConnected_ = battleSession().signalConnected.add([this](Connection&) { isVerified_ = true; });
  battleSession().connect(server_->bs_ip, port);
  LegionTeams::instance().battleServerInfo = nullptr;  // it is good for one login
}

void GameplayLoaderState::preloadResource() {
  loadEffectAtlases();
  preloadHUD();
  auto* window = UIWindow::instance();
  window->clearPublicAtlasTextureResource();
  window->addAtlasTextureRes(std::string("assets/ui/MainUI/rank.json"), "assets/ui/MainUI/rank.png", 0,
                             RenderLayer::SPRITE2D_TEXT_LAYER);
}

// The three answers tell how long messages travel.
void GameplayLoaderState::startGame() {
  world_->hud().createScoreDialog(world_->battleType());
  for (int i = 0; i < 3; ++i) world_->network().sendFrameSyncPkg();
  world_->network().sendMsg(*NetPackager::packPlayerGameStart());
}

}  // namespace karvo
