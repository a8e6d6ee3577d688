/*
 * Tests the services around the connection: log reports, device id, speed test, the hosting web
 * page and the cache of platform users. The fixture's world stands in for the platform, with a
 * clock, settings, hooks and a network that the tests control. A test sets these up, calls the
 * service, and then looks at the posted requests, opened sockets or recorded calls. Settings and
 * hooks have to be in place before the call that reads them.
 */
#include <gmock/gmock.h>

#include "net/Connection.h"
#include "net/Feature.h"
#include "net/ServerLog.h"
#include "net/SpeedTester.h"
#include "net/packet/Social.h"
#include "net/web/Page.h"
#include "system/Extensions.h"
#include "system/Json.h"
#include "tests/support/GamePeer.h"
#include "tests/support/NetWorld.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::MatchesRegex;
using testing::SizeIs;

// GoogleTest builds a new fixture for each test, so settings, hooks and requests in world start
// afresh.
class Services : public testing::Test {
 protected:
  // Needs at least one posted request. A report that is not valid JSON gives an empty Value, so
  // the comparison fails instead of the access.
  Value lastReport() const { return parseJson(world.network.requests.back()["json_string"]).value_or(Value()); }
  NetWorld world;
};

TEST_F(Services, DatesAreEnglishWhateverTheLocale) {
  const int64_t moment = 1'741'338'300'000;  // 7 March 2025, 09:05 UTC
  EXPECT_EQ(utcDateText(moment), "Fri Mar 7 09:05:00 2025 UTC");
  world.clock.zone = 480;
  EXPECT_EQ(localDateText(moment), "Fri Mar 7 17:05:00 GMT+0800 2025");
  // The zone counts minutes east of UTC: -570 is 9 hours 30 behind, which takes 09:05 back to
  // 23:35 on the day before.
  world.clock.zone = -570;
  EXPECT_EQ(localDateText(moment), "Thu Mar 6 23:35:00 GMT-0930 2025");
}

// pushLog only queues, and each execNext posts the oldest entry, or nothing if there is none.
// ErrorLog goes past the queue, so "now" is posted before "first".
TEST_F(Services, QueuedEntriesLeaveOneByOneAndErrorsAtOnce) {
  world.config.osName = "Android";
  ServerLog::execNext();
  ServerLog::pushLog("WRONG", "Connection", "first");
  ServerLog::pushLog("WRONG", "Connection", "second");
  EXPECT_THAT(world.network.requests, IsEmpty());
  ServerLog::ErrorLog("ERROR", "Assert", "now");
  EXPECT_EQ(lastReport()["description"].text(), "now");
  ServerLog::execNext();
  const auto& request = world.network.requests.back();
  EXPECT_EQ(lastReport()["description"].text(), "first");
  EXPECT_EQ(request["report_type"], "RUNTIME_LOG");
  EXPECT_EQ(request["platform"], "Android");
  EXPECT_EQ(request["version"], world.config.clientVersion);
  EXPECT_THAT(request.url, testing::EndsWith("/report.asp"));

  ServerLog::execEngineLog(Value::Object{{"message", "quiet"}});
  // The two are "now" and "first". The entry "second" still waits, and the engine log is not
  // posted until the setting allows it.
  EXPECT_THAT(world.network.requests, SizeIs(2));
  world.config.ENABLE_NET_LOGING = true;
  ServerLog::execEngineLog(Value::Object{{"message", "loud"}});
  EXPECT_EQ(world.network.requests.back()["report_type"], "ENGINE_LOG");
}

TEST_F(Services, ReportsGoOnlyToWebAddresses) {
  const auto target = [&](const char* url) {
    world.config.serverSetting = Value::Object{{"ClientReportURL", url}};
    ServerLog::ErrorLog();
    return world.network.requests.back().url;
  };
  EXPECT_EQ(target("https://reports.example/in"), "https://reports.example/in");
  EXPECT_THAT(target("file:///etc/passwd"), testing::EndsWith("/report.asp"));
}

// A failure that is not posted is not counted either: the calls without a controller and in the
// background leave no trace, so the third one reports 1.
TEST_F(Services, NetworkFailuresAreCountedWhenTheyArePosted) {
  const auto report = [] {
    ServerLog::reportNetworkFailed("PRIMARY", "", 0, "lobby", "", 8104, "Connection timeout.");
  };
  report();  // there is no lobby controller yet
  bool isInBackground = true;
  world.hooks.isGameDeactived = [&] { return isInBackground; };
  report();
  EXPECT_THAT(world.network.requests, IsEmpty());
  isInBackground = false;
  world.hooks.currentReachabilityStatus = [] { return std::string("reachableviawifi"); };
  report();
  EXPECT_EQ(lastReport()["failed_count"].integer(), 1);
  EXPECT_EQ(lastReport()["connection_type"].text(), "WiFi");
  world.hooks.currentReachabilityStatus = nullptr;
  report();
  EXPECT_EQ(lastReport()["failed_count"].integer(), 2);
  EXPECT_EQ(lastReport()["connection_type"].text(), "Unknown");
}

// The made-up id is kept, so a second call returns the same one. A prefix is filled with digits up
// to 12 characters, and one of that length stays as it is. An address from the hook takes
// precedence and loses its separators unless true is passed.
TEST_F(Services, TheDeviceKeepsItsId) {
  const auto id = Feature::getMacAddress();
  EXPECT_THAT(id, MatchesRegex("0F0F[0-9]{8}"));
  EXPECT_EQ(Feature::getMacAddress(), id);
  EXPECT_THAT(Feature::getRandomMacAddr("EEEE"), MatchesRegex("EEEE[0-9]{8}"));
  EXPECT_EQ(Feature::getRandomMacAddr("123456789012"), "123456789012");
  world.hooks.getMacAddress = [] { return std::string("0a:1b-2c:3d:4e:5f"); };
  EXPECT_EQ(Feature::getMacAddress(), "0a1b2c3d4e5f");
  EXPECT_EQ(Feature::getMacAddress(true), "0a:1b-2c:3d:4e:5f");
  EXPECT_FALSE(Feature::isNetworkWifi());
}

class SpeedTestTest : public Services {
 protected:
  SpeedTestTest() {
    world.hooks.pingResult = [this](const auto& result) { results.push_back(result); };
  }
  void start(uint32_t pings, std::vector<uint32_t> ports) {
    auto list = std::make_shared<XMO_PingList>();
    list->ping_count = pings;
    for (const uint32_t port : ports) {
      auto& server = list->server_list.emplace_back();
      server.ip_address = "server";
      server.port = port;
    }
    SpeedTester::start(&lobby, list);
  }
  // The ping must have arrived before the clock moves, since the delay between ping and pong is
  // the time that gets measured.
  void pong(GamePeer& peer, int64_t delay) {
    EXPECT_TRUE(peer.take<XMO_Ping>());
    world.clock.advance(delay);
    peer.send(XMO_Pong());
  }
  static std::vector<int32_t> times(const XMO_PingResult_result_list_result_info& result) {
    std::vector<int32_t> all;
    for (const auto& ping : result.ping_list) all.push_back(ping.ping_time);
    return all;
  }
  // Members are destroyed before the base class, so the connection never outlives world.
  Connection lobby;
  std::vector<std::shared_ptr<XMO_PingResult>> results;
};

TEST_F(SpeedTestTest, MeasuresEachServerAndItsFailures) {
  start(2, {1, 2, 3, 70000});
  ASSERT_THAT(world.network.sockets, SizeIs(4));  // that of the impossible port waits for the frame's end
  GamePeer good(*world.network.sockets[0]);
  GamePeer broken(*world.network.sockets[1]);
  ASSERT_TRUE(good.accept());
  pong(good, 30);
  pong(good, 40);
  ASSERT_TRUE(broken.accept());
  pong(broken, 5);
  broken.socket().hangUp();
  EXPECT_THAT(results, IsEmpty());
  // The server on port 3 never answers and holds the result back until the limit, which is given
  // in seconds.
  world.pass(SpeedTester::DEFAULT_LIMIT_TASK_TIME * 1000);
  ASSERT_THAT(results, SizeIs(1));
  const auto& list = results[0]->result_list;
  ASSERT_THAT(list, SizeIs(4));
  // Servers are listed in the order in which they finished: the impossible port fails at the
  // start, then come the good one, the one that hung up and the silent one. A failure is -1, while
  // the silent server gets the time that was waited for it.
  EXPECT_THAT(times(list[0]), ElementsAre(-1));
  EXPECT_THAT(times(list[1]), ElementsAre(30, 40));
  EXPECT_THAT(times(list[2]), ElementsAre(5, -1));
  EXPECT_THAT(times(list[3]), ElementsAre(testing::Ge(40'000)));
  world.pass(100'000);
  EXPECT_THAT(results, SizeIs(1));
}

TEST_F(SpeedTestTest, EndsAsSoonAsAllAreDone) {
  // A count of 0 still sends one ping.
  start(0, {1});
  GamePeer peer(world.network.socket());
  ASSERT_TRUE(peer.accept());
  pong(peer, 9);
  ASSERT_THAT(results, SizeIs(1));
  EXPECT_THAT(times(results[0]->result_list[0]), ElementsAre(9));

  start(1, {70000, 70001});  // all fail while it starts
  EXPECT_THAT(results, SizeIs(2));
  start(1, {});
  EXPECT_THAT(results, SizeIs(2));
  world.config.serverSetting = Value::Object{{"limit_ping_task_time", 2.7}};
  start(1, std::vector<uint32_t>(1000, 1));
  // The 3 allows for the sockets of the earlier runs, one and two; the list of 1000 servers itself
  // is cut to the maximum.
  EXPECT_THAT(world.network.sockets, SizeIs(testing::Le(SpeedTester::MAX_SERVERS + 3)));
  world.pass(3'000);
  EXPECT_THAT(results, SizeIs(3));
  world.pass(40'000);
  // This result belongs to the empty list. It has no server whose end could finish it, so it waits
  // for the default limit under which it was started.
  EXPECT_THAT(results, SizeIs(4));
  world.config.serverSetting = Value::Object{{"limit_ping_task_time", 0.5}};
  start(1, {1});
  world.pass(1);
  EXPECT_THAT(results, SizeIs(5)) << "whole seconds, of which there are none";
  SpeedTester::start(&lobby, nullptr);
  SpeedTester::start(nullptr, std::make_shared<XMO_PingList>());
}

// The page around the browser edition, as far as the game calls it.
struct FakePage : ExtensionContext {
  Value call(const std::string& function, const std::vector<Value>& arguments) override {
    calls.push_back(function);
    if (!arguments.empty()) argument = arguments[0].text();
    // Each call gets this address, whatever the function. Its query holds awkward cases: a key in
    // capitals, a second equals sign, a part without one and an escape that cannot be decoded.
    return "http://page/?a=1&PF=qzone&openid=A%2FB%20C&openkey=k=x&broken&pfkey=%zz";
  }
  std::vector<std::string> calls;
  std::string argument;
};

TEST_F(Services, ThePageTellsWhoPlays) {
  const auto page = std::make_shared<FakePage>();
  world.app.create<Extensions>().add("page", [&](const std::string&) { return page; });
  world.config.isZOZevoduva = true;
  const auto& player = ZOZevoduva::instance();
  // %20 becomes a space but the escaped slash stays escaped. Below, the openkey ends at its second
  // equals sign, and the invalid %zz is kept as it is.
  EXPECT_EQ(player.openid, "A%2FB C");
  EXPECT_EQ(player.openkey, "k");
  EXPECT_EQ(player.platform, "qzone");
  EXPECT_EQ(player.platformkey, "%zz");
  EXPECT_EQ(Feature::getAccountNumber(), "A%2FB C");

  Connection lobby;
  GameServerMessager::initiate(lobby);
  auto user = std::make_shared<XMO_QQ_UserInfo>();
  user->nickname = "ann";
  user->is_yellow_vip = 1;
  lobby.messageArrival(user);
  // Names are padded to 19 characters so that the equals signs line up.
  EXPECT_THAT(page->argument, testing::HasSubstr("\nnickname           = ann\n"));
  EXPECT_THAT(page->argument, testing::HasSubstr("\nis_yellow_vip      = true\n"));
  user->error_number = 1002;
  lobby.messageArrival(user);
  auto users = std::make_shared<XMO_QQ_MultiInfo>();
  users->list_type = 1;
  users->list.resize(3);
  lobby.messageArrival(users);
  EXPECT_THAT(page->argument, testing::StartsWith("role_id            = 0\n"));
  EXPECT_THAT(page->argument, testing::HasSubstr("list_type          = 好友列表\n"));
  GameServerMessager::terminate();
  lobby.messageArrival(users);
  // The address is asked for once. Error 1002 opens the login dialog instead of an alert, and
  // after terminate() the last message causes no call.
  EXPECT_THAT(page->calls, ElementsAre("eval", "alert", "fusion2.dialog.relogin", "alert"));
}

TEST_F(Services, UsersOfThePlatformAreRemembered) {
  auto& cache = QQCache::instance();
  QQInfo info;
  // A user without an open id is not kept, which the search for an empty id confirms below.
  cache.saveQQInfo(info);
  info.open_id = "a";
  info.role_id = 5;
  cache.saveQQInfo(info);
  cache.saveOpenID(0, "b");
  cache.saveFigure("a", {1, 2});
  EXPECT_EQ(cache.loadOpenID(5), "a");
  EXPECT_EQ(cache.loadOpenID(6), "");
  EXPECT_TRUE(cache.findQQInfo("a"));
  EXPECT_FALSE(cache.findQQInfo(""));
  EXPECT_TRUE(cache.loadFigure("a"));
  EXPECT_FALSE(cache.loadFigure("b"));
}

}  // namespace
}  // namespace karvo
