// From the splash into the lobby: what waits for what.
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceController.h"
#include "entry/states/ExhibitionLoaderState.h"
#include "entry/states/ExhibitionState.h"
#include "entry/states/SplashState.h"
#include "lobby/Presenter.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/Hooks.h"
#include "lobby/game/LobbySession.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/Request.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/LobbyPresenter.h"
#include "screens/frame/Screens.h"
#include "screens/social/ChannelRows.h"
#include "system/Device.h"
#include "system/Json.h"
#include "tests/screens/Screens.h"
#include "ui/dialogs/DialogUIBase.h"

namespace karvo {
namespace {

// Runs the real splash state against a fake network and clock. frames() hands each request to
// answer() or keeps it in held; the flags below choose which. ExhibitionState is a TestState that
// notes in entered what it was given, so a value there means that the lobby was reached.
class Startup : public testing::Test {
 protected:
  Startup() {
    auto& app = world.app;
    app.create<Files>(KARVO_ROOT, world.folder / "cache", world.folder / "storage");
    app.create<Tasks>();
    app.create<Device>();  // whose language the game takes
    auto& config = configuration();
    config.isMobileDevice = true;
    config._updateIp = "update";
    config.URI_RESOURCE_PRIMARY_VERSION = config.updateAddress("version.inf");
    config.URI_RESOURCE_FULL_LIST = config.updateAddress("list.inf");
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    InputController::createInstance();
    window->setResolution(Point2D(1280, 720));
    states = &static_cast<StateController&>(app.own<FiniteStateMachine>(std::make_unique<StateController>()));
    states->addState(StateId::SplashState, std::make_shared<SplashState>);
    states->addState(StateId::ExhibitionState, [this] { return std::make_shared<TestState>(entered); });
    fillLobbyHooks();
    app.own<Presenter>(std::make_unique<LobbyPresenter>());
  }
  void SetUp() override {
    // GTEST_SKIP returns an expression from its function, which a constructor may not do, so the
    // check is here.
    if (!std::filesystem::exists(KARVO_ROOT "/version.inf")) GTEST_SKIP() << "content/build makes assets";
  }

  // Frames of 33 ms; the server answers what it may.
  void frames(int count) {
    for (int i = 0; i < count; ++i) {
      world.clock.advance(33);
      // The list is taken out first: an answer may send new requests at once, which then wait for
      // the next frame instead of growing the list under the loop.
      for (auto& request : std::exchange(world.network.requests, {})) {
        if (answers && !(holdsFiles && request.url.find("/files/") != std::string::npos)) {
          answer(request);
        } else {
          // Setting answers later does not release these; a test that wants them answered must do
          // it itself.
          held.push_back(std::move(request));
        }
      }
      world.timers.run();
      world.app.find<Tasks>()->finish();
      world.app.find<Tasks>()->deliver();
      states->mainLoop();
      Graveyard::empty();
    }
  }
  bool until(const std::function<bool()>& isDone) {
    // At most 3000 frames, 99 seconds of the fake clock. The condition is asked before each frame,
    // so one that holds already costs none.
    for (int i = 0; i < 3000 && !isDone(); ++i) frames(1);
    return isDone();
  }
  void answer(const FakeNetwork::Request& request) {
    HttpReply reply;
    reply.status = 200;
    if (request.url.ends_with("inf=version.inf")) {
      reply.body = bytesOf(fmt::format(R"({{"ver": {}, "count": 1}})", newFiles > 0 ? 1000 : 1));
    } else if (request.url.ends_with("inf=list.inf")) {
      auto list = *parseJson(textOf(*readFile(KARVO_ROOT "/list.inf")));
      Value::List files = list["resource"].list();
      // Added to the real list, so 20 gives new/0 to new/19. The root below ends in /files, which
      // is what holdsFiles looks for in frames().
      for (int i = 0; i < newFiles; ++i) files.push_back(Value::List{"", fmt::format("new/{}", i)});
      reply.body = bytesOf(writeJson(Value::Object{{"root", "http://update/files"}, {"resource", std::move(files)}}));
    } else if (isGone) {
      reply.status = 404;
    } else {
      reply.body = bytesOf("content");
    }
    // Applies to each kind of request, so with isGone even the version request ends with status 0
    // and not with 200.
    if (isGone) reply.status = 0;
    request.done(std::move(reply));
  }
  static void keepSilent(const FakeNetwork::Request& request) {
    // done is still called: the request is told of the silence by isSilence, where one left in
    // held hears nothing at all.
    HttpReply reply;
    reply.isSilence = true;
    request.done(std::move(reply));
  }
  // The lobby server, once the client has connected.
  bool connect() {
    // A new start has a new session.
    auto isConnecting = [] {
      return SessionManager::instance()->gamehallSession()->state() == Connection::STATE_CONNECTING;
    };
    if (!until(isConnecting)) return false;
    // Replaces the peer of an earlier start, so a test can connect again after a new try.
    peer.emplace(world.network.socket());
    return peer->accept();
  }
  DialogUIBase* dialog() { return dynamic_cast<DialogUIBase*>(UIViewManager::instance()->topDialog()); }

  NetWorld world;
  UIWindow* window = nullptr;
  StateController* states = nullptr;
  std::any entered;
  std::optional<GamePeer> peer;
  bool answers = true, holdsFiles = false, isGone = false;
  int newFiles = 0;
  std::vector<FakeNetwork::Request> held;
};

TEST_F(Startup, TheSplashStaysThreeSecondsAfterTheFilesAreThere) {
  answers = false;
  states->enter(StateId::SplashState);
  // 200 frames are 6.6 seconds, more than the three in the test's name, and still no GameManager
  // may exist.
  frames(200);  // the server takes its time
  EXPECT_EQ(GameManager::instance(), nullptr);
  answers = true;
  for (auto& request : std::exchange(held, {})) answer(request);
  const int64_t answered = clockMilliseconds();
  ASSERT_TRUE(connect());
  frames(3);
  EXPECT_FALSE(UIViewManager::instance()->haveLoadingView()) << "there was nothing to download";
  EXPECT_TRUE(window->child("splash"));
  EXPECT_TRUE(GameDataManager::instance().isInFlight(GameDataManager::LOGIN_TYPE)) << "the login does not wait";
  ASSERT_TRUE(until([&] { return entered.has_value(); }));
  // Counted from the answer and not from the start of the splash. The second bound leaves about 30
  // frames for everything else.
  EXPECT_GE(clockMilliseconds() - answered, SplashState::STAY_TIME);
  EXPECT_LT(clockMilliseconds() - answered, SplashState::STAY_TIME + 1000);
  EXPECT_EQ(std::any_cast<Screen>(entered), Screen::Main);
}

TEST_F(Startup, DownloadsFillTheBarAndAResetEmptiesIt) {
  newFiles = 20;
  holdsFiles = true;  // or all would be there before the bar is
  states->enter(StateId::SplashState);
  ASSERT_TRUE(until([&] { return UIViewManager::instance()->haveLoadingView(); }));
  frames(1);
  EXPECT_FALSE(window->child("splash"));
  // Kept aside with their callbacks, which belong to the start that is about to be dropped and are
  // called after it.
  const auto old = std::exchange(held, {});
  ASSERT_FALSE(old.empty()) << "no download is under way";

  // A new start in the middle: what the old one still hears changes nothing.
  LobbySession::back2RootNew();
  EXPECT_FALSE(UIViewManager::instance()->haveLoadingView());
  EXPECT_TRUE(window->child("splash"));
  for (auto& request : old) answer(request);
  // No frame has run since the reset, so no request of the new start has been held back.
  holdsFiles = false;
  ASSERT_TRUE(connect());
  ASSERT_TRUE(until([&] { return entered.has_value(); }));
  EXPECT_TRUE(Files::instance()->exists(Folder::Cache, "assets/new/19"));
}

TEST_F(Startup, WithoutTheUpdateServerADialogLeadsToANewTry) {
  isGone = true;
  states->enter(StateId::SplashState);
  // isGone concerns only what answer() handles; the lobby connection goes over a socket and still
  // works.
  ASSERT_TRUE(connect());
  ASSERT_TRUE(until([&] { return dialog() != nullptr; }));
  EXPECT_EQ(dialog()->contentKey(), "NETWORK_ERROR_CONNECT_FAILED");
  // About two seconds more: the failure must not open a second dialog or let the lobby in behind
  // the first.
  frames(60);
  EXPECT_EQ(UIViewManager::instance()->dialogViews().size(), 1u);
  EXPECT_FALSE(entered.has_value());

  // Comes before the click, since the new try begins with it.
  isGone = false;
  dialog()->onYesClicked(nullptr);
  frames(2);
  EXPECT_EQ(dialog(), nullptr);
  ASSERT_TRUE(connect());
  EXPECT_TRUE(until([&] { return entered.has_value(); }));
}

// It would be asked fifteen times, for half a minute each.
TEST_F(Startup, ASilentUpdateServerIsToldOfAfterOneTry) {
  // An ASSERT in here leaves only the lambda; the test goes on after it.
  const auto waitForDialog = [this] {
    ASSERT_TRUE(until([this] { return dialog() != nullptr; }));
    EXPECT_EQ(dialog()->contentKey(), "NETWORK_ERROR_CONNECT_FAILED");
    EXPECT_NE(LTString("NETWORK_ERROR_CONNECT_FAILED"), "NETWORK_ERROR_CONNECT_FAILED") << "its text is there";
  };
  answers = false;
  states->enter(StateId::SplashState);
  ASSERT_TRUE(until([this] { return !held.empty(); }));
  keepSilent(held.front());
  waitForDialog();

  dialog()->onYesClicked(nullptr);
  held.clear();
  answers = holdsFiles = true;
  newFiles = 5;
  ASSERT_TRUE(until([&] { return UIViewManager::instance()->haveLoadingView() && held.size() > 1; }));
  // One download that hangs says nothing while others flow.
  auto downloads = std::exchange(held, {});
  keepSilent(downloads[0]);
  answer(downloads[1]);
  frames(2);
  EXPECT_TRUE(UIViewManager::instance()->haveLoadingView());
  downloads.erase(downloads.begin(), downloads.begin() + 2);
  // The answered download may have made room for others. The dialog is expected once all that are
  // under way fall silent, and the two dealt with are gone from the list so that no callback runs
  // twice.
  std::ranges::move(std::exchange(held, {}), std::back_inserter(downloads));
  for (auto& request : downloads) keepSilent(request);
  waitForDialog();
}

// ---- The lobby's loader

class Loader : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base class ends only that SetUp, so this one has to stop by itself.
    if (IsSkipped()) return;
    lobbyUI->dispose();
    // With a scene for the showroom.
    states = &world.app.own<FiniteStateMachine>(std::make_unique<StateController>());
    states->addState(StateId::ExhibitionLoaderState, std::make_shared<ExhibitionLoaderState>);
    for (auto id : {StateId::SplashState, StateId::ExhibitionState}) {
      // The slot is looked up when the state is made, so it is created anew after enterLoader()
      // has cleared the map.
      states->addState(id, [this, id] { return std::make_shared<TestState>(entered[id]); });
    }
    states->enter(StateId::SplashState);
    settings(R"({"wait_gameresultinfo": 5})");
  }
  // As a battle's end does it.
  void enterLoader(Screen screen) {
    entered.clear();
    states->replaceState(StateId::ExhibitionLoaderState, screen);
  }
  bool until(const std::function<bool()>& isDone) {
    for (int i = 0; i < 3000 && !isDone(); ++i) {
      world.app.find<Tasks>()->finish();
      world.app.find<Tasks>()->deliver();
      frames(1);
    }
    return isDone();
  }
  // Looking up a missing id adds an empty value, so this is false until the state is entered.
  // handedOver() throws before that.
  bool hasHandedOver() { return entered[StateId::ExhibitionState].has_value(); }
  Screen handedOver() { return std::any_cast<LobbyArguments>(entered[StateId::ExhibitionState]).screen; }
};

TEST_F(Loader, ALateResultIsNotWaitedForLongerThanTheServerSays) {
  fake(Screen::GameResult, "result");
  enterLoader(Screen::GameResult);
  // No result has come, so the loader waits with needHandleGameResult still true. When the wait is
  // over it hands over the Bottom screen in place of the result.
  ASSERT_TRUE(until([&] { return BottomUIBase::instance() || hasHandedOver(); }));
  EXPECT_TRUE(BattleResults::instance().needHandleGameResult);
  ASSERT_TRUE(until([&] { return hasHandedOver(); }));
  EXPECT_EQ(handedOver(), Screen::Bottom);

  BattleResults::instance().needHandleGameResult = false;
  // Now the result is there before the loader starts, so it must get through in less than the five
  // seconds of the setting.
  BattleResults::instance().gameResultInfo = std::make_shared<XMO_GameResult_200>();
  ExhibitionUIBase::instance()->dispose();
  enterLoader(Screen::GameResult);
  const int64_t start = clockMilliseconds();
  ASSERT_TRUE(until([&] { return hasHandedOver(); }));
  EXPECT_EQ(handedOver(), Screen::GameResult);
  EXPECT_FALSE(BattleResults::instance().needHandleGameResult);
  EXPECT_LT(clockMilliseconds() - start, 5000);
}

// The change of state took the dialog away, unanswered.
TEST_F(Loader, ALobbyThatWasLostMeanwhileIsToldAgain) {
  SessionManager::instance()->gamehallSession()->safeCloseConnection();
  enterLoader(Screen::Main);
  // Either outcome ends the wait, so a loader that hands over without a dialog does not use up all
  // 3000 frames.
  ASSERT_TRUE(until([&] { return presenter->haveDialog() || hasHandedOver(); }));
  EXPECT_EQ(presenter->answer(), "NETWORK_ERROR_DISCONNECTED");
}

TEST_F(Loader, EachEditionHasItsOwnPictures) {
  struct Case {
    bool isWeb, isAndroid;
    std::vector<const char*> there, missing;
  };
  struct Row : NewsRow {
    RichItemPtr item() const override { return line; }
    void showDividingLine(bool) override {}
    void showFlag(bool isShown) override {
      // The row made for the message below asks for this flag, and each pass of the loop checks
      // that it is complete.
      if (isShown) ResourceController::instance()->getCountryFlag("SE", nullptr, 8);
    }
    RichItemPtr line = std::make_shared<RichItem>();
  };
  auto& channel = ClanRows::instance();
  channel.createRow = [](const LegionNewsXMO&) { return std::make_unique<Row>(); };
  channel.addLegionNews(make<XMO_Army_Message>(R"({"sender_id": 8})"));
  // Neither web nor Android has the joystick but no service login, web lacks both, and Android has
  // the two.
  for (const auto& one : {Case{false, false, {"JoyStick.png", "Energy_Button.png"}, {"Service_login.png"}},
                          Case{true, false, {"Energy_Button.png"}, {"JoyStick.png", "Service_login.png"}},
                          Case{false, true, {"JoyStick.png", "Service_login.png"}, {}}}) {
    SCOPED_TRACE(fmt::format("web {}, Android {}", one.isWeb, one.isAndroid));
    configuration().isWebBrowser = one.isWeb;
    configuration().isAndroidDevice = one.isAndroid;
    int preloads = 0;
    ScreenTable::instance().row(Screen::Sale).preload = [&] { ++preloads; };
    enterLoader(Screen::Bottom);
    ASSERT_TRUE(until([&] { return hasHandedOver(); }));
    for (const char* frame : one.there) EXPECT_TRUE(findAtlas(*window, frame)) << frame;
    for (const char* frame : one.missing) EXPECT_FALSE(findAtlas(*window, frame)) << frame;
    // Entering Bottom still runs the preload of Sale, and exactly once.
    EXPECT_EQ(preloads, 1);
    const auto flag = ResourceController::instance()->getCountryFlag("SE");
    EXPECT_TRUE(flag && flag->isComplete()) << "the chat's flags are loaded with the rest";
    ExhibitionUIBase::instance()->dispose();
  }
}

TEST_F(Loader, AnUnfinishedLoaderTakesTheLobbyWithIt) {
  enterLoader(Screen::Main);  // the player's information never comes
  ASSERT_TRUE(until([&] { return ExhibitionUIBase::instance() != nullptr; }));
  // Plain frames, since there is nothing to wait for: the loader must still be unfinished when the
  // state changes.
  for (int i = 0; i < 100; ++i) frames(1);
  EXPECT_FALSE(hasHandedOver());
  states->replaceState(StateId::SplashState);
  EXPECT_EQ(ExhibitionUIBase::instance(), nullptr);
  EXPECT_FALSE(UIViewManager::instance()->haveLoadingView());
}

}  // namespace
}  // namespace karvo
