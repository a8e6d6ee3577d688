/*
 * Takes the program from its start to the lobby: it synchronises the files, loads the static
 * tables, logs in to the channel where there is one, settles the terms, connects and logs in to
 * the lobby server. Each update without an open dialog runs one step of next(), which returns the
 * step to go on with, or the same one to wait. Entering and resetting both go through startup(),
 * which first clears what an earlier run left, so the whole sequence can be repeated.
 */
#include "entry/states/SplashState.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceController.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "engine/resource/SynchroRemoteData.h"
#include "entry/states/ExhibitionLoaderState.h"
#include "entry/states/StateController.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/LobbySession.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/Fiksu.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/Terms.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "net/SessionManager.h"
#include "system/Clock.h"
#include "ui/EmbedImageResources.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/dialogs/LoadingBase.h"
#include "ui/dialogs/SplashUIBase.h"
#include "ui/display/UIImageNumber2D.h"
#include "world/Records.h"

namespace karvo {

namespace {

// The share of the bar that the downloads fill, after a first bit that shows that it moves.
constexpr double firstBit = 3, downloadShare = 51;

constexpr uint32_t gunmetal = 0x23282BFF;

bool isIdle() { return ResourceLibrary::instance()->isCompleted(); }

}  // namespace

void SplashState::enterStateHandler(StateId, StateId) { startup(); }

void SplashState::resetStateHandler() {
  SceneState::resetStateHandler();
  startup();
}

void SplashState::leaveStateHandler() {
  closeSplash();
  EmbedImageResources::disposeAllImages();  // the logo is large
  SceneState::leaveStateHandler();
}

void SplashState::startup() {
  // Must come first: it empties the window and forgets the splash that showSplash() is about to
  // make.
  clearup();
  // Where a screen leaves a gap for a frame, nothing flashes.
  if (auto* viewport = GraphicsController::instance()->viewport()) viewport->setBackgroundColor(gunmetal);
  showSplash();
  // The earliest time to leave the splash. It is set again after the download, so the picture that
  // returns then also stays its full time.
  overTimer_ = clockMilliseconds() + STAY_TIME;
  step_ = Step::CheckDownload;
  SplashLoadingUIBase::preloadResource();  // the battle's loading screen shows the same picture
  LTOption::init();
  SessionManager::createInstance();
  SynchroRemoteData::instance()->startSynchronization();
}

// What a run before this one left.
void SplashState::clearup() {
  AssetFile::instance()->clearAllTask();
  UIImageNumber2DBase::disposeAllImages();
  ResourceController::instance()->removeAllCache();
  StaticDataMapping::instance()->removeAll();
  auto* window = UIWindow::instance();
  window->removeAllChildren(true);
  window->setTouchable(true);
  // The window has just dropped its children, so the old splash is forgotten and showSplash()
  // makes a new one.
  splash_ = nullptr;
  loadnum_ = 0;
}

void SplashState::showSplash() {
  // May be called again at any time. After the download bar the splash that was dismissed is still
  // held here, and is displayed again rather than made anew.
  if (!splash_) splash_ = make<SplashUIBase>();
  if (!splash_->isDisplayed()) splash_->display();
}

void SplashState::closeSplash() {
  if (splash_ && !splash_->disposed()) splash_->dispose();
  splash_ = nullptr;
}

void SplashState::update(double) {
  // While a dialog is open no step runs, so its answer comes before anything else happens.
  if (!UIViewManager::instance()->haveDialog()) step_ = next();
}

SplashState::Step SplashState::next() {
  auto* files = SynchroRemoteData::instance();
  auto* views = UIViewManager::instance();
  auto* tables = StaticDataMapping::instance();
  const auto& config = configuration();
  // It would be asked again and again, for minutes.
  if (!files->isCompleted() && AssetFile::instance()->isServerSilent()) files->giveUp();
  switch (step_) {
    case Step::CheckDownload:
      // When the synchronisation ends before any bar was needed, the loading view is skipped
      // altogether.
      if (files->isCompleted()) return Step::Downloaded;
      // A total of 0 means that no tasks are known yet, so there is nothing to measure a bar
      // against.
      if (files->totalTaskCount() == 0 || !isIdle()) return step_;
      if (splash_->isDisplayed()) splash_->dismiss();
      views->createLoading(UIViewManager::LoadingBackground::Splash, LoadingBase::Download_MODE);
      views->playLoadingBar(firstBit);
      return Step::Downloading;

    case Step::Downloading:
      return followDownload();

    case Step::Downloaded:
      tables->loadAll();
      // There is a loading view only if the step came by way of Downloading.
      if (views->haveLoadingView()) views->destoryLoading();
      overTimer_ = clockMilliseconds() + STAY_TIME;
      showSplash();
      return Step::LoadingStaticData;

    case Step::LoadingStaticData:
      // The services and the language are set up only when the tables are complete.
      if (!tables->isComplete()) return step_;
      createLobbyServices();
      return loginToChannel();

    case Step::ChannelLogin:
      if (!PlatformIOS::isSupported()) {
        Presenter::instance().createTopDialog("NETWORK_ERROR_CONNECT_FAILED", [] { LobbySession::connectAgain(); });
        return Step::Failed;
      }
      // The channel's login runs by itself; its success is polled here in each update.
      return PlatformIOS::LoginSuccess() ? Step::Terms : step_;

    case Step::Terms:
      // Only platform 0 shows the terms and waits for them; the others pass through this step and
      // the next without a stop.
      if (config.PACKAGE_PLATFORM == 0) Terms::start();
      return Step::TermsAllowEnterGame;

    case Step::TermsAllowEnterGame:
      if (config.PACKAGE_PLATFORM == 0 && !Terms::allowEnterGame()) return step_;
      Fiksu::initFiksu();
      SessionManager::instance()->gamehallSession()->connect(config.serverAddress, config.serverPort);
      return Step::StartLogin;

    case Step::StartLogin:
      if (!AnalyticsIOS::state().bIsInitate) AnalyticsIOS::initiate(SessionManager::instance()->gamehallSession());
      LobbySession::instance().login();
      AnalyticsIOS::init();
      ExhibitionLoaderState::preloadResource();
      if (LocalNotification::isSupported()) {
        LocalNotification::init();
        LocalNotification::removeAllNotices();
      }
      return Step::Ready;

    case Step::Ready:
      // Three things must come together: the splash has stayed its time, the tables are complete
      // and the library has nothing left to load.
      if (clockMilliseconds() <= overTimer_ || !tables->isComplete() || !isIdle()) return step_;
      // A synchronisation that was given up counts as completed and so gets this far. Only here
      // does its failure keep the player out of the lobby.
      if (files->isSucceed()) return Step::EnterLobby;
      Presenter::instance().createTopDialog("NETWORK_ERROR_CONNECT_FAILED", [] { LobbySession::connectAgain(); });
      return Step::Failed;

    case Step::Failed:
      return step_;  // the answer to the dialog begins anew

    case Step::EnterLobby:
      FiniteStateMachine::instance()->enter(StateId::ExhibitionState,
                                            config.isWebBrowser ? Screen::Bottom : Screen::Main);
      return step_;
  }
  return step_;
}

SplashState::Step SplashState::followDownload() {
  auto* files = SynchroRemoteData::instance();
  auto* views = UIViewManager::instance();
  if (files->isCompleted()) return Step::Downloaded;
  const uint32_t total = files->totalTaskCount(), left = files->currentTaskCount();
  // These are unsigned, so more tasks left than the total would wrap to a huge number. With a
  // total of 10 and 12 left, min makes it 0 done.
  const uint32_t done = total - std::min(total, left);
  // The server's list has changed, or a try failed: everything begins again.
  if (total == 0 || done < loadnum_) {
    loadnum_ = 0;
    views->resetLoadingBar();
  } else if (done > loadnum_) {
    // Adds only what is new since the last update. With 100 files, going from 20 to 30 done adds
    // 10 / 100 * 51 = 5.1; all files together add 51, on top of the first 3.
    views->playLoadingBar(double(done - loadnum_) / total * downloadShare);
    loadnum_ = done;
  }
  return step_;
}

void SplashState::createLobbyServices() {
  NotificationManager::createInstance();
  NotifyCenter::createInstance();
  GameManager::createInstance();
  LTOption::initLanguage();
  LTOption::setLanguage();
  GameDataManager::instance().cleanAllRequest();
  readWorldRecords();
}

// Gives the step to go on with. Platform 0 has no channel and goes straight to the terms, as does
// a login that still holds and may be reused. Every other way starts something in the channel and
// then waits in ChannelLogin.
SplashState::Step SplashState::loginToChannel() {
  if (configuration().PACKAGE_PLATFORM == 0) return Step::Terms;
  if (PlatformIOS::ToBeSwitch()) {
    if (PlatformIOS::haveSwitchAccount()) {
      PlatformIOS::switchAccount();
    } else if (!PlatformIOS::LoginSuccess()) {
      PlatformIOS::logout();
    }
    // The wish to switch is used up here, so a restart does not switch once more.
    PlatformIOS::setToBeSwitch(false);
    return Step::ChannelLogin;
  }
  if (PlatformIOS::useWithoutRelogin() && PlatformIOS::LoginSuccess()) return Step::Terms;
  // Which of the two calls begins the channel's work depends on the channel; the wait that follows
  // is the same.
  PlatformIOS::useChannelLogoFirst() ? PlatformIOS::login() : PlatformIOS::init();
  return Step::ChannelLogin;
}

}  // namespace karvo
