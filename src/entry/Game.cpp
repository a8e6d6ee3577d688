/*
 * Joins the libraries below to the game by filling their function slots, and registers the states
 * that the game runs through. KarvoMobile calls fillHooks() and createPresenter() once the stage
 * exists, and registerStates() before it enters the first state. Many of the lambdas look up their
 * singletons only when they are called, so those may be created later than the hooks.
 */
#include "entry/Game.h"

#include <stdexcept>

#include "base/Application.h"
#include "base/Reports.h"
#include "base/ZQUtility.h"
#include "engine/packages/PackageController.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceController.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/sound/SoundController.h"
#include "entry/Console.h"
#include "entry/Options.h"
#include "entry/Scenes.h"
#include "entry/states/ExceptionManager.h"
#include "entry/states/ExhibitionLoaderState.h"
#include "entry/states/ExhibitionState.h"
#include "entry/states/GameplayLoaderState.h"
#include "entry/states/GameplayState.h"
#include "entry/states/SplashState.h"
#include "entry/states/StateController.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/game/Hooks.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/services/social/SocialNetwork.h"
#include "lobby/services/social/SocialProfiles.h"
#include "media/Stage.h"
#include "net/NetHooks.h"
#include "net/ServerLog.h"
#include "net/packet/Social.h"
#include "rules/TankInfo.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/LobbyPresenter.h"
#include "screens/frame/Screens.h"
#include "screens/social/ChannelRows.h"
#include "system/Device.h"
#include "system/Image.h"
#include "ui/ApplicationManager.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

namespace {

void fillReports() {
  auto& app = *Application::current();
  app.ensure<ClientLog>().pushLog = ServerLog::pushLog;
  app.ensure<AssertHandler>().report = [](std::string_view text) {
    // The stack trace is taken inside the handler, while the calls that led to the failed
    // assertion are still on the stack.
    ExceptionManager::instance()->sendExceptionStat(
        ServerLog::TYPE_EXCEPTION, "Assert", fmt::format("[Assert]{}\nstackTrace:\n{}", text, getStackTrace()), false);
  };
}

void fillNetHooks() {
  auto& net = NetHooks::instance();
  net.pushNetErrorLog = pushNetErrorLog;
  // In the lobby one can go on looking around; a battle without its server stands still.
  net.isPlayerWaiting = [] {
    // The view manager is created after the hooks are filled, so null has to be read as not
    // covered.
    const auto* views = UIViewManager::instance();
    const bool isCovered = views && (views->haveLoadingView() || views->haveWaitingView());
    return isCovered || FiniteStateMachine::instance()->currentId() != StateId::ExhibitionState;
  };
  net.takeEvents = [](size_t most) {
    auto& events = ApplicationManager::events();
    std::vector<XMO_Client_UI_Events_list_events> taken;
    // Takes the oldest events first: of 25 with a most of 20, 5 stay for the next call. The log
    // can be moved out because its entry is popped right after.
    for (; taken.size() < most && !events.empty(); events.pop_front()) {
      auto& event = taken.emplace_back();
      event.event_time_sec = events.front().event_time_sec;
      event.event_log = std::move(events.front().event_log);
    }
    return taken;
  };
  net.getMacAddress = GameCenterIOS::getMacAddress;
  net.getAccountNumber = GameCenterIOS::getAccountNumber;
  net.getUUID4Vendor = MacAddressIOS::getUUID4Vendor;
  // Chosen anew at each call: the device answers only where GameCenterIOS is not supported.
  net.currentReachabilityStatus = [] {
    return GameCenterIOS::isSupport() ? GameCenterIOS::currentReachabilityStatus()
                                      : Device::instance()->networkReachability();
  };
}

void fillInterfaceHooks() {
  auto& ui = UIHooks::instance();
  ui.stateName = [] { return std::string(stateName(FiniteStateMachine::instance()->currentId())); };
  // While no ExhibitionUIBase exists, the name is empty.
  ui.currentUIName = [] {
    auto* lobby = ExhibitionUIBase::instance();
    return lobby ? lobby->getCurrentUIName() : std::string();
  };
  ui.loadingStarted = AnalyticsIOS::onLoadingStart;
  ui.loadingCompleted = AnalyticsIOS::onLoadingComplete;
  ui.usesSinaIcon = [] { return SocialIOS::social_use_type() == 2; };
}

void fillSoundHooks() {
  auto& sounds = SoundController::createInstance();
  // Holds a reference, so the sound controller made above has to outlive this hook.
  UIHooks::instance().playSound = [&sounds](const std::string& name) { sounds.play(name); };
}

void fillResourceHooks() {
  auto& portraits = Application::current()->create<HeadImageHosts>();
  portraits.photoSite = TestProfiles::portraits;
  portraits.graphAddress = socialNames().graphHost;
  auto& hooks = ResourceController::instance()->hooks;
  hooks.removeAllFlags = [] {
    ClanRows::instance().chat_legion_list.removeAllFlags();
    GlobalRows::instance().chat_globle_list.removeAllFlags();
  };
  // The role's number comes as a double and is turned to 32 bits for the lookup; only the url of
  // the result goes back.
  hooks.headImage = [](const std::string& country, double roleId, bool isRobot) {
    return PlayerAccount::instance().headImageData(country, toUint32(roleId), isRobot).url;
  };
  TankInfoManager::instance()->removeItem = [](const std::string& url) {
    ResourceLibrary::instance()->removeItem(url);
  };
}

}  // namespace

void fillHooks() {
  fillReports();
  fillNetHooks();
  fillInterfaceHooks();
  fillSoundHooks();
  fillResourceHooks();
  fillLobbyHooks();
}

namespace {

// Beside the lobby's own things: the picture of the whole scene. Results would say nothing without their texts, which
// lie over it.
struct GamePresenter : LobbyPresenter {
  std::optional<Image> screenShot() const override {
    return isOpen(Screen::GameResult) ? Stage::instance()->picture() : StateController::instance()->screenShot();
  }
};

}  // namespace

// Stored under the base type, since callers ask for a Presenter and know nothing of this one.
void createPresenter() { Application::current()->own<Presenter>(std::make_unique<GamePresenter>()); }

namespace {

// Lets a demo scene stand as a state of the machine. The scene is built together with the state,
// but starts with its argument only when the state is entered.
class DemoState : public SceneState {
 public:
  DemoState(const DemoSceneRow& row, std::string argument) : scene_(row.create()), argument_(std::move(argument)) {}
  void enterStateHandler(StateId, StateId) override { scene_->start(argument_); }
  void update(double seconds) override { scene_->update(seconds); }

 private:
  std::unique_ptr<DemoScene> scene_;
  std::string argument_;
};

}  // namespace

// Adds either the game's states or a single demo scene. The scene goes under SplashState, because
// KarvoMobile enters that one in both cases.
void registerStates(FiniteStateMachine& states, const Options& options) {
  if (options.scene.empty()) {
    states.addState(StateId::SplashState, std::make_shared<SplashState>);
    // The console brings its own ExhibitionState and GameplayState, so those with screens and
    // loaders are not added as well. SplashState is shared.
    if (options.isConsole) return Console::addStates(states);
    states.addState(StateId::ExhibitionLoaderState, std::make_shared<ExhibitionLoaderState>);
    // The last argument ties a state to the one that loads for it.
    states.addState(StateId::ExhibitionState, std::make_shared<ExhibitionState>, StateId::ExhibitionLoaderState);
    states.addState(StateId::GameplayLoaderState, std::make_shared<GameplayLoaderState>);
    states.addState(StateId::GameplayState, std::make_shared<GameplayState>, StateId::GameplayLoaderState);
    return;
  }
  auto scenes = demoScenes();
  auto row = std::ranges::find(scenes, options.scene, &DemoSceneRow::name);
  // An unknown name ends the start-up here, before the first frame.
  if (row == scenes.end()) {
    throw std::invalid_argument("no scene is called " + options.scene + "; see --scene list");
  }
  // The row is copied because scenes ends with this function. options is held by reference and
  // must live until the state is made.
  states.addState(StateId::SplashState,
                  [row = *row, &options] { return std::make_shared<DemoState>(row, options.sceneArgument); });
}

}  // namespace karvo
