/*
 * Loads the lobby in steps while a loading bar is shown, then hands over to ExhibitionState.
 * update() runs next() at most once a frame, and next() does the work of the current step and
 * returns the one to follow, or the same one while files, player data or the connection are
 * awaited. The world and the lobby screens are created on the way. They belong to this state until
 * the handover, and leaveStateHandler() disposes of them if it is left earlier.
 */
#include "entry/states/ExhibitionLoaderState.h"

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/TextureLoader.h"
#include "entry/states/ExhibitionState.h"
#include "entry/states/StateController.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/game/LobbySession.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/PlatformIOS.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Screens.h"
#include "screens/social/ChannelRows.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/dialogs/LoadingBase.h"
#include "ui/display/UIImageNumber2D.h"
#include "world/showroom/ExhibitionWorld.h"

namespace karvo {

namespace {

// In "assets/ui/MainUI/", the description and the picture beside it. Those that fill the screen are packed.
struct Atlas {
  std::string name;
  uint32_t layer = RenderLayer::SPRITE2D_FOREGROUND_LAYER;
  bool isBackground = false;

  std::string description() const { return "assets/ui/MainUI/" + name + ".json"; }
  std::string picture() const { return "assets/ui/MainUI/" + name + (isBackground ? ".atf" : ".png"); }
};

void add(const Atlas& atlas) {
  // Backgrounds are .atf files and take the sampler format of the engine settings; the .png
  // pictures are plain.
  UIWindow::instance()->addAtlasTextureRes(
      atlas.description(), atlas.picture(),
      atlas.isBackground ? engineSettings().defaultSamplerFormat : TextureFormat::PLAIN, atlas.layer);
}

// The bars along the edges, and the controls that the edition has.
std::vector<Atlas> pictures() {
  // An Android device outside the browser gets bottom_background, mobile_ui and google, in that
  // order.
  std::vector<Atlas> all{{"bottom_background", RenderLayer::SPRITE2D_FOREGROUND_LAYER - 1}};
  all.push_back({configuration().isWebBrowser ? "web_ui" : "mobile_ui"});
  if (configuration().isAndroidDevice) all.push_back({"google"});
  return all;
}

bool isIdle() { return ResourceLibrary::instance()->isCompleted(); }

}  // namespace

void ExhibitionLoaderState::preloadResource() {
  DialogUIBase::preloadResource();
  std::vector<Atlas> all = pictures();
  // Only loads the files; placing the atlases in the window is left to the steps of next().
  all.insert(all.end(), {{"ui"}, {"rank"}, {"icon"}, {.name = "main_background", .isBackground = true}});
  for (const Atlas& atlas : all) {
    ByteArrayLoader::load(atlas.description());
    TextureLoader::load(atlas.picture(), false);
  }
}

void ExhibitionLoaderState::init(const std::any& arguments) {
  // The pointer form of any_cast gives null for empty or other arguments instead of throwing, and
  // screen_ then keeps its value.
  if (const auto* given = std::any_cast<Screen>(&arguments)) screen_ = *given;
}

void ExhibitionLoaderState::enterStateHandler(StateId, StateId) {
  UIViewManager::instance()->createLoading(UIViewManager::LoadingBackground::GamePlay, LoadingBase::Load_MODE);
}

void ExhibitionLoaderState::leaveStateHandler() {
  // Once Started, the world and the lobby are in use by the next state and must survive. Before
  // that, either may not exist yet, hence the checks. The lobby goes first because it was created
  // with the world.
  if (step_ != Step::Started) {
    if (auto* lobby = ExhibitionUIBase::instance()) lobby->dispose();
    if (world_) world_->dispose();
  }
  if (UIViewManager::instance()->haveLoadingView()) UIViewManager::instance()->destoryLoading();
  SceneState::leaveStateHandler();
}

void ExhibitionLoaderState::playLoadingBar(uint32_t percent) {
  // The window takes increments, not totals: 10 and then 30 passes on 20. A waiting step calls
  // this again every frame with the same percent, which ends here, and the unsigned subtraction
  // below can't wrap.
  if (percent <= loadingPercent_) return;
  UIViewManager::instance()->playLoadingBar(percent - loadingPercent_);
  loadingPercent_ = percent;
}

void ExhibitionLoaderState::update(double) {
  if (waitFrames_ > 0) {
    --waitFrames_;
    return;
  }
  // An open dialog or a missing lobby holds the loading at its current step without losing
  // progress.
  if (!UIViewManager::instance()->haveDialog() && hasLobby()) step_ = next();
}

ExhibitionLoaderState::Step ExhibitionLoaderState::next() {
  switch (step_) {
    case Step::Init:
      playLoadingBar(10);
      waitFrames_ = Configuration::LOADER_WAIT_FRAMES;
      return Step::Preload;

    case Step::Preload:
      playLoadingBar(30);
      // Returning step_ runs this case again in the next frame, so what stands above such a check
      // must bear repeating, and what stands below it is done once.
      if (!isIdle()) return step_;
      DialogUIBase::preloadResource();
      AvatarSmallUIBase::preloadResource();
      ScreenTable::instance().preload();
      // Cleared before the first add(), or the atlases added here would be dropped with the old
      // ones.
      UIWindow::instance()->clearPublicAtlasTextureResource();
      add({"ui"});
      return Step::Pictures;

    case Step::Pictures:
      playLoadingBar(40);
      if (!isIdle()) return step_;
      for (const Atlas& atlas : pictures()) add(atlas);
      return Step::Backgrounds;

    case Step::Backgrounds:
      playLoadingBar(50);
      if (!isIdle()) return step_;
      addBackgrounds();
      return Step::World;

    case Step::World:
      playLoadingBar(60);
      if (!isIdle()) return step_;
      createLobby();
      return Step::Screen;

    case Step::Screen: {
      playLoadingBar(70);
      // A browser begins with the hangar, and the lessons go on from the main screen.
      if (screen_ == Screen::Bottom && PlayerAccount::player() && !GameStepManager::isOutOfGamestep()) {
        screen_ = Screen::Main;
      }
      // Only these two screens wait for the player's information; the others need just the files.
      // The choice above must come first, since it can turn Bottom into Main.
      const bool needsPlayer = screen_ == Screen::Main || screen_ == Screen::Garage;
      if (!isIdle() || (needsPlayer && !LobbySession::instance().isAllInfomationFinish())) return step_;
      dressTank();
      auto* lobby = ExhibitionUIBase::instance();
      if (screen_ == Screen::Main) lobby->loadMainUI();
      if (screen_ == Screen::Bottom) lobby->loadBottomUI();
      if (screen_ == Screen::Garage) lobby->loadGarageUI();
      // A game result has loaded no screen yet; the next step does it when the result is there.
      return screen_ == Screen::GameResult ? Step::BattleResult : Step::Resources;
    }

    case Step::BattleResult: {
      if (!isIdle()) return step_;
      const int64_t now = frameTime();
      // The deadline is set on the first pass with idle loading, and a negative value means it
      // isn't set. With a setting of 5 and a first pass at 20000 it is 25000: at 24999 the step
      // still waits, at 25000 it gives up. The result is looked at before the time, so one that
      // arrives in the last frame is still shown.
      if (resultDeadline_ < 0) {
        resultDeadline_ = now + configuration().setting("wait_gameresultinfo").integer() * 1000;
      }
      if (BattleResults::instance().gameResultInfo) {
        ExhibitionUIBase::instance()->loadGameResultFrameUI();
        return Step::Resources;
      }
      if (now < resultDeadline_) return step_;
      // It may still come: then the lobby controller applies it without the screen.
      SessionManager::instance()->gameplaySession()->safeCloseConnection();
      screen_ = Screen::Bottom;
      ExhibitionUIBase::instance()->loadBottomUI();
      BattleResults::instance().needHandleGameResult = true;
      return Step::Resources;
    }

    case Step::Resources:
      playLoadingBar(97);
      if (!isIdle() || !SessionManager::instance()->gamehallSession()->isOnline()) return step_;
      // Reading the files took much more than what is left of them.
      trimMemory();
      // Set before the call, because leaveStateHandler() reads it to decide whether to dispose of
      // the world that is being handed over.
      step_ = Step::Started;
      FiniteStateMachine::instance()->replaceState(StateId::ExhibitionState, LobbyArguments{world_, screen_});
      return Step::Started;

    case Step::Started:
      return step_;
  }
  return step_;
}

void ExhibitionLoaderState::addBackgrounds() {
  // Large pictures, each for several screens.
  constexpr uint32_t background = RenderLayer::SPRITE2D_BACKGROUND_LAYER;
  add({"store_background", background, true});
  add({"tech_background", background, true});
  ClanRows::instance().chat_legion_list.addAllFlags();
  GlobalRows::instance().chat_globle_list.addAllFlags();
}

void ExhibitionLoaderState::createLobby() {
  add({"rank", RenderLayer::SPRITE2D_TEXT_LAYER});
  add({"icon", RenderLayer::SPRITE2D_TOP_LAYER});
  UIImageNumber2DResources::createInstance();
  // The world comes before the screens, which are given it.
  world_ = ExhibitionWorld::create(scene());
  ExhibitionUIBase::createInstance(world_);
}

void ExhibitionLoaderState::dressTank() {
  const auto* player = PlayerAccount::player();
  if (configuration().PACKAGE_PLATFORM != 0 && player) {
    PlatformIOS::commitPlayerInfo(player->nickname, player->rank_name);
  }
  if (!world_) return;
  // Out of the game steps the tank gets the player's default model, pattern and decal. During them
  // it is the first owned tank, model only, and with no tanks the world is left as it is.
  if (GameStepManager::isOutOfGamestep()) {
    world_->setTankModel(PlayerGoods::defaultTankId());
    world_->setPattern(PlayerGoods::defaultPatternID());
    world_->setDecal(PlayerGoods::defaultDecalID());
    world_->setTankGoldSilverDurability();
  } else if (!OwnedTanks::instance().tanks.empty()) {
    world_->setTankModel(OwnedTanks::instance().tanks[0]->model_id);
  }
}

}  // namespace karvo
