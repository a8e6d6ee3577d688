/*
 * Checks how the game logs in through an app store, with the store replaced by one that records
 * its calls. A test picks a store by number, calls PlatformIOS, plays the store's part by firing
 * status signals and compares the calls that come out, in order. The usual path is start, ready
 * signal, login request, login answer: begin goes as far as the request, and logIn gives the
 * answer. Reading the record empties it, so a check sees only the calls since the last reading.
 * The closing test uses Loopbacks instead, which answer by themselves.
 */
#include "lobby/RunState.h"
#include "lobby/services/Loopbacks.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/StoreChannels.h"
#include "system/Device.h"
#include "system/Extensions.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A store that does nothing but write down its calls.
struct Store : ExtensionContext {
  Value call(const std::string& function, const std::vector<Value>& arguments) override {
    // Recorded before the call can throw or signal back, so a failing call is in the list too, and
    // calls made from within it come after it.
    calls.push_back(function + (arguments.empty() ? "" : writeJson(arguments)));
    if (function == failing) throw std::runtime_error(function);
    if (function == telling) onTelling();
    return {};
  }
  std::vector<std::string> take() { return std::exchange(calls, {}); }
  std::vector<std::string> calls;
  std::string failing;
  std::string telling;  // something within the call
  std::function<void()> onTelling;
};

class ChannelTest : public Lobby {
 public:
  void open(uint32_t number) {
    configuration().isAndroidDevice = true;
    configuration().PACKAGE_PLATFORM = number;
    channel = storeChannel(number);
    world.app.create<Extensions>().add(channel->extension, [this](const std::string&) { return store; });
  }
  void status(const std::string& kind, const std::string& info = {}) {
    store->signalStatus.execute(channel->events + "_" + kind, info);
  }
  // As far as the store's login.
  void begin(uint32_t number) {
    open(number);
    PlatformIOS::init();
    status("SDK_STATUS");
    // Drops the calls that the start and the ready signal caused, so a test begins with a login
    // asked for but not yet answered.
    store->take();
  }
  void logIn(const char* account = "a1") {
    status("LOGIN_STATUS", fmt::format(R"({{"errno":0,"data":{{"open_id":"{}","session_id":"s1"}}}})", account));
  }

  std::shared_ptr<Store> store = std::make_shared<Store>();
  const StoreChannel* channel = nullptr;
};

// Neither a missing extension nor a start that throws is final: the next init tries again.
TEST_F(ChannelTest, WithoutItsStoreNothingHappens) {
  configuration().PACKAGE_PLATFORM = 15;
  PlatformIOS::init();
  PlatformIOS::login();
  PlatformIOS::quit();
  EXPECT_FALSE(PlatformIOS::isSupported() || PlatformIOS::InitSuccess() || PlatformIOS::LoginSuccess());
  open(15);  // it is looked for again
  store->failing = "CoolpadInit";
  PlatformIOS::init();
  EXPECT_FALSE(PlatformIOS::isSupported());
  store->failing.clear();
  PlatformIOS::init();
  EXPECT_TRUE(PlatformIOS::isSupported());
}

TEST_F(ChannelTest, LogsInOnceTheStoreIsReady) {
  open(15);
  PlatformIOS::init();
  PlatformIOS::showFloatView();  // not yet
  EXPECT_THAT(store->take(),
              ElementsAre(R"(CoolpadInit["e27b5d9f0a4c8316bd52","3f9a1c7e5b0d2468ace1",0,"AnZhi","Brassmark"])"));
  status("SDK_STATUS");
  EXPECT_THAT(store->take(), ElementsAre("CoolpadFloatViewSet[1]", "CoolpadLogIn"));
  logIn();
  EXPECT_THAT(store->take(), ElementsAre("CoolpadFloatViewSet[1]"));
  EXPECT_TRUE(PlatformIOS::LoginSuccess());
  EXPECT_EQ(PlatformIOS::open_id(), "a1");
  EXPECT_EQ(PlatformIOS::session_id(), "s1");
  // This answer has error_code in place of errno and no session_id. Both are accepted, and the
  // open_id then serves as the session.
  status("LOGIN_STATUS", R"({"error_code":0,"data":{"open_id":"a2"}})");
  EXPECT_EQ(PlatformIOS::session_id(), "a2");
  PlatformIOS::switchAccount();
  EXPECT_EQ(PlatformIOS::open_id(), std::nullopt);
  EXPECT_FALSE(PlatformIOS::LoginSuccess());
}

// The start asks some for the login at once, which begins with everything before it.
TEST_F(ChannelTest, ALoginBeforeTheStoreIsReadyWaitsForIt) {
  open(2);
  PlatformIOS::login();
  store->take();
  status("SDK_STATUS");
  EXPECT_THAT(store->take(), ElementsAre("BaiduFloatViewSet[1]", "BaiduLogIn"));
  // The first ready signal has used up the wish to log in; a second one only sets the float view
  // again.
  status("SDK_STATUS");
  EXPECT_THAT(store->take(), ElementsAre("BaiduFloatViewSet[1]"));
}

TEST_F(ChannelTest, AStoreMayBeReadyWithinItsOwnStart) {
  open(2);
  store->telling = "BaiduInit";
  // The ready signal arrives while BaiduInit is still running. The wish to log in must not be lost
  // then, and the store must still be asked exactly once.
  store->onTelling = [this] { status("SDK_STATUS"); };
  PlatformIOS::login();
  EXPECT_THAT(store->take(), ElementsAre(testing::StartsWith("BaiduInit"), "BaiduFloatViewSet[1]", "BaiduLogIn"));
}

TEST_F(ChannelTest, ARefusedLoginIsAskedForOnALaterFrame) {
  begin(15);
  // Only a numeric 0 means success. The text "0", an object, a missing number and input that isn't
  // JSON all count as refusals.
  for (const char* info : {R"({"errno":1})", R"({"errno":5})", R"({"errno":9})", "{}", "[]", "no JSON", "",
                           R"({"errno":"0"})", R"({"errno":{}})"}) {
    status("LOGIN_STATUS", info);
    EXPECT_THAT(store->take(), IsEmpty()) << info;
    frames(2);
    EXPECT_THAT(store->take(), ElementsAre("CoolpadLogIn")) << info;
    EXPECT_FALSE(PlatformIOS::LoginSuccess());
  }
}

TEST_F(ChannelTest, AClosedLoginComesBack) {
  begin(15);
  // Each read of LoginSuccess is one step of waiting, so the loop itself moves the wait along; the
  // bound of 2000 ends it if no call comes.
  const auto reads = [&] {
    int count = 0;
    while (store->calls.empty() && count < 2000) ++count, PlatformIOS::LoginSuccess();
    EXPECT_THAT(store->take(), ElementsAre("GetTopActivityName"));
    return count;
  };
  EXPECT_EQ(reads(), 602);
  EXPECT_EQ(reads(), 302);
  // With the store's login screen on top the player is still busy there, and nothing is asked.
  // With the game's own screen on top the login has been closed, so it is requested again.
  status("GETACTIVITYNAME_STATUS", "com.coolpad.LoginScreen");
  EXPECT_THAT(store->take(), IsEmpty());
  status("GETACTIVITYNAME_STATUS", "com.karvo.tanks.AppEntry");
  EXPECT_THAT(store->take(), ElementsAre("CoolpadLogIn"));
}

TEST_F(ChannelTest, ComingBackTwiceBringsTheStoresScreenBack) {
  begin(5);
  const auto reports = [&](std::initializer_list<int> all) {
    for (int report : all) PlatformIOS::pushPauseData(report);
    return store->take();
  };
  PlatformIOS::LoginSuccess();
  // A 1 breaks the series, so 1, 0, 1, 0 never has two zeros together. The next 0 is the second in
  // a row and asks for the login; the one after it asks for nothing.
  EXPECT_THAT(reports({1, 0, 1, 0}), IsEmpty());
  EXPECT_THAT(reports({0}), ElementsAre("AnzhiLogIn"));
  EXPECT_THAT(reports({0}), IsEmpty());
  logIn();
  EXPECT_THAT(reports({0, 0, 0}), IsEmpty());
}

TEST_F(ChannelTest, ASwitchIsAskedForAgain) {
  begin(1);
  logIn();
  PlatformIOS::switchAccount();
  store->take();
  // After a switch the two zeros repeat the switch, not the login.
  for (int report : {1, 0, 0}) PlatformIOS::pushPauseData(report);
  EXPECT_THAT(store->take(), ElementsAre("VantorSwitchAccount"));
}

// Another account during play: the game begins anew, and some stores are asked for a switch then.
TEST_F(ChannelTest, AnotherAccountDuringPlay) {
  begin(9);
  enterLobby();
  // Once the lobby is entered a refusal has no effect: no new request follows on later frames.
  status("LOGIN_STATUS", R"({"errno":1})");
  frames(2);
  EXPECT_THAT(store->take(), IsEmpty());
  EXPECT_EQ(states->currentId(), StateId::ExhibitionState);
  logIn("other");
  EXPECT_TRUE(PlatformIOS::ToBeSwitch());
  frames(2);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

TEST_F(ChannelTest, SomeStoresKeepTheAccount) {
  begin(15);
  enterLobby();
  logIn("other");
  // Store 9 above answers true here. The game goes back to its start in both cases.
  EXPECT_FALSE(PlatformIOS::ToBeSwitch());
  frames(2);
  EXPECT_EQ(states->currentId(), StateId::SplashState);
}

TEST_F(ChannelTest, WhoIsUnderageIsWarned) {
  begin(1);
  enterLobby();
  PlatformIOS::onLogin(lobby);
  PlatformIOS::onLogin(lobby);
  sent();
  // Taking the dialogs out empties the list, so each call counts only the warnings of its own
  // push.
  const auto warnings = [&] {
    push<XMO_Anti_Addiction>(R"({"anti_status": 1})");
    return std::exchange(presenter->dialogs, {}).size();
  };
  const auto age = [&](const std::string& info) {
    status("ANTIADDICTION_STATUS", info);
    return sent();
  };
  const auto answer = [](int status) {
    return fmt::format(R"({{"error_code":0,"content":{{"ret":[{{"status":{}}}]}}}})", status);
  };
  // The closing brace belongs to the text sought, so 0 can't match the beginning of a longer
  // number.
  const auto report = [](int status) {
    return ElementsAre(testing::HasSubstr(fmt::format(R"("player_status":{}}})", status)));
  };
  // Nobody is warned before the store has answered. After that 0 and 3 bring a warning, and 2 does
  // not.
  EXPECT_EQ(warnings(), 0u);
  EXPECT_THAT(age(answer(0)), report(0));
  EXPECT_THAT(age(answer(0)), report(0));
  EXPECT_THAT(store->take(), ElementsAre("VantorRealNameReg"));  // once a run
  EXPECT_EQ(warnings(), 1u);
  EXPECT_THAT(age(answer(3)), report(3));
  EXPECT_EQ(warnings(), 1u);
  // An error is passed on as status 0, while an answer with an empty ret sends nothing.
  EXPECT_THAT(age(R"({"error_code":4})"), report(0));
  EXPECT_THAT(age(R"({"error_code":0,"content":{"ret":[]}})"), IsEmpty());
  EXPECT_THAT(age(answer(2)), report(2));
  EXPECT_EQ(warnings(), 0u);
}

// What else sets the stores apart, call by call.
TEST_F(ChannelTest, EachStoreIsCalledInItsOwnWay) {
  struct Row {
    uint32_t channel;
    const char* calls;
  };
  const Row rows[] = {
      {1, R"(VantorLogIn["test-login"] ExitSDKHandle Logout)"},
      {2, "BaiduFloatViewSet[1] BaiduLogIn ExitSDKHandle BaiduLogout"},
      {3, "XiaomiLogIn ExitSDKHandle[0] XiaomiLogOut"},
      {4, "WdjFloatViewSet[1] WdjLogIn ExitSDKHandle WdjLogout"},
      {6, R"(UcFloatViewSet[1] UcLogIn UcSubmitExtendData[7,"Ada",2,1,"zone"] ExitSDKHandle UcLogout)"},
      {7, "OppoApiSet OppoFloatViewSet[1] OppoLogIn ExitSDKHandle OppoLogout"},
      {8, "VantorFloatViewSet[1] VantorLogIn ExitSDKHandle VantorLogOut"},
  };
  for (const Row& row : rows) {
    Application app;
    auto one = std::make_shared<Store>();
    configuration().PACKAGE_PLATFORM = row.channel;
    const auto& itself = *storeChannel(row.channel);
    app.create<Extensions>().add(itself.extension, [one](const std::string&) { return one; });
    PlatformIOS::login();
    // Drops the calls of the start. The showFloatView that follows comes before the ready signal
    // and leaves no trace: store 2 has a single float view call, caused by the signal.
    one->take();
    PlatformIOS::showFloatView();
    one->signalStatus.execute(itself.events + "_SDK_STATUS", "");
    // Of the stores in the table only 6 passes these values on.
    PlatformIOS::submitExtendData(7, "Ada", 2, 1, "zone");
    PlatformIOS::quit();
    PlatformIOS::logout();
    EXPECT_EQ(fmt::format("{}", fmt::join(one->take(), " ")), row.calls);
  }
}

TEST_F(ChannelTest, OneStoreHearsHowTheApplicationLives) {
  begin(2);
  // Before the login this signal must not reach the store.
  status("ONPAUSE");
  EXPECT_THAT(store->take(), IsEmpty());
  logIn();
  for (const char* life : {"ONPAUSE", "ONSTOP", "ONSTART", "ONRESUME", "ONDESTROY"}) status(life);
  EXPECT_THAT(store->take(), ElementsAre("BaiduAppStatuSet[3]", "BaiduAppStatuSet[5]", "BaiduAppStatuSet[1]",
                                         "BaiduFloatViewSet[0]", "BaiduGamePause", "BaiduAppStatuSet[4]"));
}

TEST_F(ChannelTest, EachLoopbackLogsIn) {
  for (uint32_t number = 1; number <= 16; ++number) {
    SCOPED_TRACE(number);
    NetWorld phone;
    phone.app.create<Device>("android-arm");
    phone.app.create<Extensions>();
    phone.app.create<Loopbacks>("com.karvo.store");
    configuration().PACKAGE_PLATFORM = number;
    // With init the login follows once the store is ready; with login it is asked for from the
    // start.
    PlatformIOS::useChannelLogoFirst() ? PlatformIOS::login() : PlatformIOS::init();
    phone.pass(5000);
    EXPECT_TRUE(PlatformIOS::LoginSuccess());
    const auto first = PlatformIOS::open_id();
    EXPECT_TRUE(first);
    PlatformIOS::logout();
    EXPECT_FALSE(PlatformIOS::LoginSuccess());
    phone.pass(5000);
    // Nothing here asks for a login after the logout, yet it comes back, and with the same
    // account.
    EXPECT_EQ(PlatformIOS::open_id(), first);
    if (!PlatformIOS::haveSwitchAccount()) continue;
    PlatformIOS::switchAccount();
    phone.pass(5000);
    EXPECT_TRUE(PlatformIOS::LoginSuccess());
    // The loopback's accounts must read as numbers, and a switch moves on to the next one.
    EXPECT_EQ(parseNumber(*PlatformIOS::open_id()), *parseNumber(*first) + 1);
  }
}

}  // namespace
}  // namespace karvo
