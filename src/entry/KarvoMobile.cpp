/*
 * Builds the whole program in the constructor and then runs it frame by frame. The steps depend on
 * each other: services come first, configure() reads the device's profile, createStage() takes the
 * frame rate from the configuration, and onStage() needs the stage. The objects live in
 * application_ and are found again by their type. run() fills spare time with downloads, runs
 * frames until the stage ends, and turns the errors of a headless run into an exit code.
 */
#include "entry/KarvoMobile.h"

#include <charconv>
#include <chrono>
#include <cstdlib>
#include <stdexcept>
#include <thread>

#include "base/Configuration.h"
#include "base/Log.h"
#include "base/Reports.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LocalData.h"
#include "engine/resource/ResourceLibrary.h"
#include "entry/BattleWish.h"
#include "entry/Console.h"
#include "entry/Folders.h"
#include "entry/Game.h"
#include "entry/Metrics.h"
#include "entry/Script.h"
#include "entry/states/ExceptionManager.h"
#include "entry/states/StateController.h"
#include "lobby/HeadlessPresenter.h"
#include "lobby/Presenter.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Loopbacks.h"
#include "lobby/services/Native.h"
#include "media/Stage.h"
#include "media/gpu/GpuLayer.h"
#include "media/sound/Sound.h"
#include "net/MessageTrace.h"
#include "net/web/Page.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Extensions.h"
#include "system/Files.h"
#include "system/Image.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/ScreenOrientation.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {

namespace {

// The page around the browser edition that belongs to no platform. It has nothing to say but that it is there.
struct HostingPage : ExtensionContext {
  Value call(const std::string& function, const std::vector<Value>&) override {
    return function == "isSupport" ? Value(true) : Value();
  }
};

// Without it there would be a black window, and wrong levels and prices in the console.
void needContent() {
  const auto* files = Files::instance();
  if (files->exists(Folder::Application, "assets/data/role_level_map.db")) return;
  throw std::runtime_error(
      fmt::format("no game content in {}; run content/build first", files->root(Folder::Application).string()));
}

// A missing or unreadable file gives an empty Image, so a lost icon does not stop the start-up.
Image pictureOf(const char* file) {
  const auto bytes = Files::instance()->read(Folder::Application, file);
  return bytes ? decodeImage(*bytes, Alpha::Straight).value_or(Image()) : Image();
}

}  // namespace

KarvoMobile::KarvoMobile(const Options& options) : options_(options) {
  createServices();
  // After the services, because the profile and needContent() both rely on them. A demo scene
  // starts without this check.
  if (options_.scene.empty() && Device::instance()->profile().hasFiles) needContent();
  configure();
  createStage();
  fillHooks();
  createPresenter();
  onStage();
}

void KarvoMobile::createServices() {
  auto& app = application_;
  if (options_.isClockFixed) {
    app.own<Clock>(std::make_unique<FakeClock>());
  } else {
    app.own<Clock>(std::make_unique<SystemClock>());
  }
  // A given seed makes the run's random numbers repeatable.
  app.own(options_.seed ? std::make_unique<Random>(*options_.seed) : std::make_unique<Random>());
  // Folders is kept in application_ and not dropped after makeFiles(), since its destructor
  // deletes a temporary folder.
  app.own(app.create<Folders>(options_).makeFiles());
  app.create<Tasks>(options_.isClockFixed ? 1 : 2);
  app.create<Timers>();
  app.own(createNetwork());
  auto& extensions = app.create<Extensions>();
  auto& device = app.create<Device>(options_.device);
  if (device.profile().name == "browser" && options_.bundle.empty()) {
    extensions.add("page", [](const std::string&) { return std::make_shared<HostingPage>(); });
  }
  // Without touch there is none, which is why configure() checks for null.
  if (device.profile().hasTouch) app.create<ScreenOrientation>();
  device.screenWidth = options_.width;
  device.screenHeight = options_.height;
  if (!options_.bundle.empty() || !options_.traceServices.empty()) {
    app.create<Loopbacks>(options_.bundle, options_.traceServices);
  }
  if (!options_.traceMessages.empty()) startMessageTrace(options_.traceMessages.string());
}

void KarvoMobile::configure() {
  Configuration& config = configuration();
  size_t colon = options_.server.rfind(':');
  std::string_view port = colon == std::string::npos ? "" : std::string_view(options_.server).substr(colon + 1);
  auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), config.serverPort);
  // from_chars reports an empty or too large number as an error; the second test catches a rest
  // such as the x4 in 81x4. Past this point the colon is known to exist.
  if (error != std::errc() || end != port.data() + port.size()) {
    throw std::invalid_argument("--server needs an address such as 127.0.0.1:8104");
  }
  config.serverAddress = options_.server.substr(0, colon);
  std::string_view update = options_.update;
  if (!update.starts_with("http://")) throw std::invalid_argument("--update needs an address that begins with http://");
  update.remove_prefix(7);
  if (update.ends_with('/')) update.remove_suffix(1);
  config._updateIp = config.reportHost = update;

  const DeviceProfile& profile = Device::instance()->profile();
  auto askPage = [](const char* question) { return callPage(question).value_or(Value()).truth(); };
  config.loadLocalString = [](const std::string& key) { return LocalData::loadString(key); };
  config.initialize({.manufacturer = profile.manufacturer,
                     .operatingSystem = profile.operatingSystem,
                     .processorArchitecture = profile.processorArchitecture,
                     .screenWidth = options_.width,
                     .screenHeight = options_.height,
                     .appVersion = Native::getAppVersion(),
                     .hasGameServices = GameCenterIOS::isSupport(),
                     .bundleID = GameCenterIOS::bundleID(),
                     .processorCount = GameCenterIOS::getCPUNumber(),
                     .buildModel = GameCenterIOS::buildModel(),
                     .versionName = GameCenterIOS::getVersionName(),
                     .isWebBrowser = askPage("isSupport"),
                     .isZOZevoduva = askPage("isZOZevoduva")});
  // An empty option lets the device decide; any word other than keyboard means touch.
  bool hasKeys = options_.controller.empty() ? !profile.hasTouch : options_.controller == "keyboard";
  config.controllerType = hasKeys ? Configuration::Controller::Keyboard : Configuration::Controller::Touch;
  if (auto* screen = ScreenOrientation::instance()) {
    screen->signalChanging
        .add([](ScreenOrientation::Turn& turn) {
          // The |= keeps a refusal that another listener has already set; rotatedLeft and
          // rotatedRight add none.
          turn.isRefused |= turn.to != "rotatedLeft" && turn.to != "rotatedRight";
        })
        .release();
  }
  config.SHOW_AI_DEBUG_INFO = options_.showsRobots;
  config.SOCIAL_WEB_TEST = options_.isSocialTest;
  AssetFile::instance()->MAX_URL_TASK = config.MAX_URL_TASK;
  PushServerLog::instance().enableNetLog = config.ENABLE_NET_LOGING;
}

void KarvoMobile::createStage() {
  using Output = SoundMixer::Output;
  // With a fixed clock the sound follows that clock and not a device. So does a headless run,
  // unless SDL_AUDIODRIVER is set.
  bool isSilent = options_.isClockFixed || (options_.isHeadless && !std::getenv("SDL_AUDIODRIVER"));
  application_.create<SoundMixer>(isSilent ? Output::Clock : Output::Device);
  StageOptions stage;
  stage.width = options_.width;
  stage.height = options_.height;
  stage.isHeadless = options_.isHeadless;
  stage.frameRate = configuration().CLIENT_FRAME_RATE;
  if (!options_.isHeadless) {
    stage.icon = pictureOf("assets/ui/window/icon.png");
    stage.ground = pictureOf("assets/ui/window/steel.png");
  }
  // The cast holds because createServices() makes a FakeClock under this same option; the two
  // conditions must stay alike.
  if (options_.isClockFixed) stage.fixedClock = static_cast<FakeClock*>(Clock::instance());
  application_.create<Stage>(stage);
}

void KarvoMobile::onStage() {
  Stage& stage = *Stage::instance();
  if (configuration().CATCH_EXCEPTION) {
    stage.signalError.add([](const std::string& error) { ExceptionManager::instance()->uncaughtErrorHandler(error); })
        .release();
  }
  UIViewManager::createInstance();
  GraphicsController::instance()->setStage(stage);
  if (!options_.isConsole && !GpuLayer::instance()->hasContext()) {
    throw std::runtime_error("there is no OpenGL ES 3 to draw with; a newer graphics driver may bring it");
  }
  ResourceLibrary::instance()->addLostContextListener(GraphicsController::instance()->viewport()->lostContext);
  InputController::createInstance();
  UIWindow* window = UIWindow::createInstance();
  // Before the main loop: a script's picture is that of the frame before, whole.
  application_.create<Script>(options_);
  // Owned under the base type, by which the hooks look it up. The cast back holds because the
  // object is made in the same expression.
  auto& states =
      static_cast<StateController&>(application_.own<FiniteStateMachine>(std::make_unique<StateController>()));
  states.setStage(&stage);
  std::optional<Point2D> resolution;
  if (auto fixed = configuration().SCREEN_RESOLUTION) resolution = Point2D(fixed->first, fixed->second);
  window->setResolution(resolution);
  auto size = window->defaultScreenResolution();
  // The field of view follows width over height: 1280 by 720 gives about 1.78.
  configuration().setFOVByWidthHeightRatio(size.x / size.y);

  application_.create<Metrics>(options_.hasMetrics);
  if (!options_.battle.empty()) application_.create<BattleWish>(options_.battle);
  // The order counts: a state has to be registered before it is entered, and the console's
  // presenter has to be in place before the first state starts.
  registerStates(states, options_);
  if (options_.isConsole) createConsole();
  states.enter(StateId::SplashState);
}

void KarvoMobile::createConsole() {
  // Takes the place of the presenter that createPresenter() stored under this type.
  auto& presenter = application_.own<Presenter>(std::make_unique<HeadlessPresenter>());
  auto& console = application_.create<Console>(static_cast<HeadlessPresenter&>(presenter),
                                               [](const std::string& line) { writeLine(stdout, line); });
  Stage::instance()
      ->signalFrame
      .add([&console] {
        // Read before update(), so that lines which are here by now can run in this same frame.
        // The code goes to the stage, from which run() returns it.
        console.readStandardInput();
        if (auto code = console.update()) Stage::instance()->exit(*code);
      })
      .release();
}

// An update of many small files would otherwise move on by a few of them a frame.
void KarvoMobile::downloadUntilNextFrame() {
  using Steady = std::chrono::steady_clock;
  Stage& stage = *Stage::instance();
  const auto& cost = stage.cost();
  // What the stage's costs leave of a frame, in milliseconds. At 50 frames a second and costs of
  // 8, that is 20 - 8 = 12.
  double left = 1000 / stage.frameRate() - cost.events - cost.frame - cost.display - cost.show;
  // 5 milliseconds stay in reserve: of 12 left, the loop may use 7. When the costs fill the frame,
  // end lies in the past and the loop does not run.
  auto end =
      Steady::now() + std::chrono::microseconds(static_cast<int64_t>(left * 1000)) - std::chrono::milliseconds(5);
  while (AssetFile::instance()->isDownloading() && Steady::now() < end) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    try {
      Network::instance()->poll();
    } catch (const std::exception& error) {
      // An exception from one poll goes to the error signal, and the loop goes on.
      stage.signalError.execute(error.what());
    }
  }
}

int KarvoMobile::run() {
  Stage& stage = *Stage::instance();
  // At least one frame runs. With a fixed clock the extra polling is left out, because the spare
  // time is measured by the real clock and would differ from run to run.
  do {
    if (!options_.isClockFixed) downloadUntilNextFrame();
  } while (stage.runFrame());
  int code = stage.exitCode();
  // Nobody sits before such a run to see that something went wrong.
  if (options_.isHeadless && code == 0 && ExceptionManager::instance()->codeErrorCnt() > 0) code = 1;
  // onStage() creates both the script and the metrics in every run, so find() has something to
  // return.
  Application::find<Script>()->finish();
  Application::find<Metrics>()->print();
  return code;
}

}  // namespace karvo
