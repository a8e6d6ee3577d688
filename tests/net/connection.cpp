/*
 * Drives Connection and SessionManager against a fake network, with GamePeer playing the server
 * and world.pass moving the clock, so that minutes of silence cost no time. A session goes through
 * connect, an open socket, the server's verify frame and the answer to it, and only then carries
 * messages, which wait for flush. Listeners write the signals into a log that the tests compare
 * word for word. The last test takes the same path through a real loopback socket, with a server
 * on a thread of its own.
 */
#include <gmock/gmock.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "net/SessionManager.h"
#include "net/packet/Battle.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Json.h"
#include "system/Tasks.h"
#include "tests/support/GamePeer.h"
#include "tests/support/NetWorld.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ConnectionTest : public testing::Test {
 protected:
  ConnectionTest() {
    hooks.push_back(connection.signalConnected.add([this](Connection&) { log.push_back("connected"); }));
    hooks.push_back(connection.signalDisconnected.add([this](Connection& c) { note("disconnected", c); }));
    hooks.push_back(connection.signalTimeout.add([this](Connection& c) { note("timeout", c); }));
    hooks.push_back(connection.signalSocketError.add([this](Connection& c, const std::string&) { note("error", c); }));
    hooks.push_back(connection.signalMessageArrival.add(
        [this](Connection&, const MessagePtr& message) { log.push_back(message->kind().name); }));
    // Failures are reported only for a game that runs in the foreground.
    world.hooks.isGameDeactived = [] { return false; };
  }
  FakeNetwork::FakeSocket& connect() {
    connection.connect("lobby.example", 8104);
    return world.network.socket();
  }
  // Tells whether the connection still counted as online while its signal was raised, hence
  // "timeout online" but plain "disconnected".
  void note(const std::string& what, const Connection& c) { log.push_back(what + (c.isOnline() ? " online" : "")); }
  std::string report() const {
    return world.network.requests.empty()
               ? ""
               : parseJson(world.network.requests.back()["json_string"]).value()["description"].text();
  }

  NetWorld world;
  Connection connection;
  std::vector<std::string> log;
  std::vector<Handle> hooks;
  // Calls connect() while the members are built, so it must stay below world and connection. The
  // listeners are added after that, in the constructor's body.
  GamePeer peer{connect()};
};

TEST_F(ConnectionTest, AnswersTheHandshakeOnceItIsWhole) {
  EXPECT_EQ(peer.socket().host, "lobby.example");
  EXPECT_EQ(peer.socket().port, 8104);
  peer.socket().open();
  // An open socket is not enough: the state stays until the handshake has been answered.
  EXPECT_EQ(connection.state(), Connection::STATE_CONNECTING);
  connection.sendMessage(XMO_Get_Vip_Info());  // too early: it would go out before the answer
  const auto verify = PublicKey::makeVerifyFrame(0xA1B2C3D4);
  peer.socket().receive(std::span(verify).first(6));
  EXPECT_THAT(peer.socket().takeSent(), IsEmpty());
  peer.socket().receive(std::span(verify).subspan(6));
  const auto answer = peer.socket().takeSent();
  ASSERT_EQ(answer.size(), PublicKey::ANSWER_LEN);
  EXPECT_TRUE(PublicKey::isAnswer(verify, std::span(answer).first<PublicKey::ANSWER_LEN>()));
  EXPECT_TRUE(connection.isOnline());
  EXPECT_THAT(log, ElementsAre("connected"));
}

TEST_F(ConnectionTest, CutsFramesWhereverTheyArrive) {
  peer.socket().open();
  const auto verify = PublicKey::makeVerifyFrame(1);
  // The handshake and four messages in one buffer, first taken in one piece, then byte by byte;
  // the log must be the same.
  Bytes stream(verify.begin(), verify.end());
  for (int i = 0; i < 2; ++i) {
    for (const auto& frame : {peer.frameOf(XMO_Vip_Info()), peer.frameOf(XMO_Login_Failed())}) {
      stream.insert(stream.end(), frame.begin(), frame.end());
    }
  }
  const std::vector<std::string> expected{"connected", "XMO_Vip_Info", "XMO_Login_Failed", "XMO_Vip_Info",
                                          "XMO_Login_Failed"};
  peer.socket().receive(stream);
  EXPECT_EQ(log, expected);

  log.clear();
  // A new connection starts with the handshake again, so the same stream fits it, provided that
  // nothing of the old one is left in its buffer.
  connection.connect("lobby.example", 8104);
  world.network.socket().open();
  for (const uint8_t byte : stream) world.network.socket().receive({&byte, 1});
  EXPECT_EQ(log, expected);
}

TEST_F(ConnectionTest, SendsWithTheNextFlushAndAnswersPingsAtOnce) {
  ASSERT_TRUE(peer.accept());
  connection.sendMessage(XMO_Get_Vip_Info());
  EXPECT_FALSE(peer.next());
  connection.flush();
  EXPECT_TRUE(peer.take<XMO_Get_Vip_Info>());
  XMO_Ping ping;
  ping.ping_id = 77;
  peer.send(ping);
  // The answer is out without a flush. Neither pings nor pongs reach the listeners, so the log
  // stays at "connected".
  EXPECT_EQ(peer.take<XMO_Pong>()->ping_id, 77u);
  peer.send(XMO_Pong());
  EXPECT_THAT(log, ElementsAre("connected"));
}

TEST_F(ConnectionTest, PingsSilentServersAndGivesUpAfter90Seconds) {
  ASSERT_TRUE(peer.accept());
  const auto pings = [&] {
    connection.flush();
    int count = 0;
    while (as<XMO_Ping>(peer.next())) ++count;
    return count;
  };
  world.pass(30'000);
  EXPECT_EQ(pings(), 0);
  // A ping goes out once the silence is longer than 30 seconds, thus at 31 and not at 30.
  world.pass(1'000);
  EXPECT_EQ(pings(), 1);
  // Any byte starts the silence anew.
  peer.socket().receive(Bytes{8});
  world.pass(31'000);
  EXPECT_EQ(pings(), 1);
  world.pass(30'000);
  EXPECT_EQ(pings(), 1);
  world.pass(29'000);
  EXPECT_EQ(pings(), 0);
  EXPECT_TRUE(connection.isOnline());
  // Since that byte 31 + 30 + 29 = 90 seconds have passed without an end; one more goes beyond the
  // limit. The signal comes while the connection is still online, and it is closed afterwards.
  world.pass(1'000);
  EXPECT_THAT(log, ElementsAre("connected", "timeout online"));
  EXPECT_FALSE(connection.isOnline());
  EXPECT_EQ(connection.state(), Connection::STATE_CLOSED);
  EXPECT_EQ(report(), "Connection timeout.");
  world.pass(100'000);
  EXPECT_EQ(log.size(), 2u);
}

TEST_F(ConnectionTest, APlayerWhoWaitsIsToldSooner) {
  bool isWaiting = false;
  world.hooks.isPlayerWaiting = [&] { return isWaiting; };
  ASSERT_TRUE(peer.accept());
  world.pass(45'000);
  EXPECT_TRUE(connection.isOnline());
  isWaiting = true;
  // Starts the silence anew; without it the 45 seconds already passed would exceed the 40 granted
  // to a waiting player.
  peer.send(XMO_Pong());
  world.pass(40'000);
  EXPECT_TRUE(connection.isOnline());
  world.pass(1'000);
  EXPECT_THAT(log, ElementsAre("connected", "timeout online"));
}

TEST_F(ConnectionTest, WhoWasAwayIsAskedBeforeTheLineIsGivenUp) {
  bool isAway = true;
  world.config.isAndroidDevice = true;
  world.hooks.isPlayerWaiting = [] { return true; };
  world.hooks.isGameDeactived = [&] { return isAway; };
  ASSERT_TRUE(peer.accept());
  // Twice the 40 seconds of a waiting player, yet nothing is given up while the game is away.
  world.pass(80'000);
  isAway = false;
  // Back again, a ping goes out instead of a timeout, and the server gets time to answer it.
  world.pass(1'000);
  connection.flush();
  EXPECT_TRUE(peer.take<XMO_Ping>());
  peer.send(XMO_Pong());
  world.pass(20'000);
  EXPECT_TRUE(connection.isOnline());
}

TEST_F(ConnectionTest, GivesUpOnAFrameThatNeverEnds) {
  ASSERT_TRUE(peer.accept());
  // The first two bytes are the length, 65535, so the pongs below are swallowed as the body of
  // this frame. They break the silence but do not complete the frame: after 62 seconds the session
  // lives, after 92 it is given up.
  peer.socket().receive(Bytes{0xFF, 0xFF, 1, 2, 3});
  for (int i = 0; i < 2; ++i) {
    world.pass(31'000);
    peer.send(XMO_Pong());  // nobody can read it
  }
  EXPECT_TRUE(connection.isOnline());
  world.pass(30'000);
  EXPECT_THAT(log, ElementsAre("connected", "timeout online"));
}

TEST_F(ConnectionTest, EachFailureRaisesOneSignal) {
  // The socket never opened, so this is the limit for connecting, and the signal comes without
  // "online".
  world.pass(91'000);
  EXPECT_THAT(log, ElementsAre("timeout"));
  EXPECT_EQ(report(), "Connecting timeout.");
  peer.socket().fail("late");
  EXPECT_EQ(log.size(), 1u);

  log.clear();
  connection.connect("a", 1);
  world.network.socket().fail("refused");
  EXPECT_EQ(report(), "Connection Error: refused");
  EXPECT_EQ(connection.state(), Connection::STATE_ERROR);
  connection.safeCloseConnection();
  EXPECT_EQ(connection.state(), Connection::STATE_ERROR);

  connection.connect("a", 1);
  GamePeer second(world.network.socket());
  ASSERT_TRUE(second.accept());
  second.socket().hangUp();
  EXPECT_THAT(log, ElementsAre("error", "connected", "disconnected"));

  log.clear();
  connection.connect("a", 1);
  // Closing on one's own account raises no signal, neither at once nor when the time limit would
  // have come.
  connection.closeConnection();
  world.pass(100'000);
  EXPECT_THAT(log, IsEmpty());
}

TEST_F(ConnectionTest, HostileBytesEndTheSessionOrAreDropped) {
  ASSERT_TRUE(peer.accept());
  // The length of 6 counts the whole frame. That is enough to step over a frame that cannot be
  // read, so the message after these two still arrives.
  peer.socket().receive(Bytes{6, 0, 0xFF, 0x1F, 0, 0});     // an unknown type
  peer.socket().receive(Bytes{6, 0, 0xB1, 0, 0xFF, 0xFF});  // does not inflate
  peer.send(XMO_Vip_Info());
  EXPECT_THAT(log, ElementsAre("connected", "XMO_Vip_Info"));
  // A length of 0 is less than the length field itself, so the start of the next frame cannot be
  // found and the session ends with an error.
  peer.socket().receive(Bytes{0, 0, 0, 0});
  EXPECT_THAT(log, ElementsAre("connected", "XMO_Vip_Info", "error online"));
  EXPECT_FALSE(connection.isOnline());
}

TEST_F(ConnectionTest, ListenersMayReopenOrDestroyItFromWithin) {
  // Runs inside receive, with a second frame still in the buffer; that one belongs to the old
  // connection and must not be published after the reopening.
  auto reopen = connection.signalMessageArrival.add([&](Connection& c, const MessagePtr& message) {
    if (as<XMO_Login_Info>(message.get())) c.connect("other", 2);
  });
  ASSERT_TRUE(peer.accept());
  auto both = peer.frameOf(XMO_Login_Info());
  const auto rest = peer.frameOf(XMO_Vip_Info());
  both.insert(both.end(), rest.begin(), rest.end());
  peer.socket().receive(both);
  EXPECT_THAT(log, ElementsAre("connected", "XMO_Login_Info"));
  EXPECT_EQ(world.network.socket().host, "other");

  auto doomed = std::make_unique<Connection>();
  doomed->connect("c", 3);
  // Destroys the connection while it is raising this signal, with a frame left to read, so its
  // code may touch no member after that. The handle end outlives the signal it came from.
  auto end = doomed->signalMessageArrival.add([&](Connection&, const MessagePtr&) { doomed.reset(); });
  GamePeer third(world.network.socket());
  ASSERT_TRUE(third.accept());
  third.socket().receive(both);
  EXPECT_FALSE(doomed);
}

TEST_F(ConnectionTest, SendsBreadcrumbsWhileTheLobbyIsQuiet) {
  size_t waiting = 300;
  // Hands over at most what is asked for and lowers the rest, so 300 events leave as 255 and 45 in
  // two messages.
  world.hooks.takeEvents = [&](size_t most) {
    const size_t count = std::min(most, waiting);
    waiting -= count;
    return std::vector<XMO_Client_UI_Events_list_events>(count);
  };
  world.hooks.currentRoleID = [] { return 9u; };
  ASSERT_TRUE(peer.accept());
  world.pass(5'000);
  connection.flush();
  EXPECT_FALSE(peer.next());
  world.pass(4'000);
  connection.flush();
  const auto first = peer.take<XMO_Client_UI_Events>();
  EXPECT_EQ(first->role_id, 9u);
  EXPECT_EQ(first->list.size(), 255u);
  EXPECT_EQ(peer.take<XMO_Client_UI_Events>()->list.size(), 45u);
  EXPECT_FALSE(peer.next());
}

TEST_F(ConnectionTest, PushesAreAppliedBeforeTheyArePublished) {
  world.hooks.onPush<XMO_Vip_Info>([&](Connection&, const std::shared_ptr<XMO_Vip_Info>& info) {
    log.push_back("applied");
    // True keeps the message from the listeners, so the second push is applied but not logged.
    return info->vip_id == 7;  // kept
  });
  ASSERT_TRUE(peer.accept());
  XMO_Vip_Info info;
  peer.send(info);
  info.vip_id = 7;
  peer.send(info);
  EXPECT_THAT(log, ElementsAre("connected", "applied", "XMO_Vip_Info", "applied"));
}

TEST_F(ConnectionTest, DebugModesHoldBackAndDelay) {
  ASSERT_TRUE(peer.accept());
  // Messages wait while this is set and are not lost: the first leaves with the flush after it is
  // cleared, ahead of the second.
  connection.networkBlocking = true;
  connection.sendMessage(XMO_Get_Vip_Info());
  connection.flush();
  EXPECT_FALSE(peer.next());
  connection.networkBlocking = false;
  connection.sendMessage(XMO_Get_Tech_Info());
  connection.flush();
  EXPECT_TRUE(peer.take<XMO_Get_Vip_Info>());
  EXPECT_TRUE(peer.take<XMO_Get_Tech_Info>());

  world.config.NetDebugMode = Configuration::NetMode::Lag;
  peer.send(XMO_Vip_Info());
  peer.send(XMO_Login_Failed());
  EXPECT_EQ(log.size(), 1u);
  world.pass(2'000);
  EXPECT_THAT(log, ElementsAre("connected", "XMO_Vip_Info", "XMO_Login_Failed"));
}

TEST(SessionManager, TurnsFailuresIntoKeys) {
  NetWorld world;
  std::vector<std::string> log;
  world.hooks.onPlayerLogoff = [&](const std::string& key) { log.push_back("logoff " + key); };
  auto& sessions = SessionManager::createInstance();
  const auto hall = sessions.gamehallNetError.add([&](const std::string& key) { log.push_back(key); });
  const auto play = sessions.gameplayNetError.add([&](const std::string& key) { log.push_back(key); });
  // Leads a session through five ends in turn: refused, no answer while connecting, broken when
  // online, hung up, and silence when online. The third and fourth share one key.
  const auto failures = [&](Connection* session) {
    session->connect("a", 1);
    world.network.socket().fail("refused");
    session->connect("a", 1);
    world.pass(91'000);
    session->connect("a", 1);
    EXPECT_TRUE(GamePeer(world.network.socket()).accept());
    world.network.socket().fail("reset");
    session->connect("a", 1);
    EXPECT_TRUE(GamePeer(world.network.socket()).accept());
    world.network.socket().hangUp();
    session->connect("a", 1);
    EXPECT_TRUE(GamePeer(world.network.socket()).accept());
    world.pass(91'000);
    return std::exchange(log, {});
  };
  EXPECT_THAT(failures(sessions.gameplaySession()),
              ElementsAre("NETWORK_ERROR_CONNECT_FAILED_BATTLE", "NETWORK_ERROR_CONNECTING_TIMEOUT_BATTLE",
                          "NETWORK_ERROR_DISCONNECTED_BATTLE", "NETWORK_ERROR_DISCONNECTED_BATTLE",
                          "NETWORK_ERROR_CONNECTION_TIMEOUT_BATTLE"));
  // The hall also logs the player off, and does so before its signal is raised.
  EXPECT_THAT(failures(sessions.gamehallSession()),
              ElementsAre("logoff NETWORK_ERROR_CONNECT_FAILED", "NETWORK_ERROR_CONNECT_FAILED",
                          "logoff NETWORK_ERROR_CONNECTING_TIMEOUT", "NETWORK_ERROR_CONNECTING_TIMEOUT",
                          "logoff NETWORK_ERROR_DISCONNECTED", "NETWORK_ERROR_DISCONNECTED",
                          "logoff NETWORK_ERROR_DISCONNECTED", "NETWORK_ERROR_DISCONNECTED",
                          "logoff NETWORK_ERROR_CONNECTION_TIMEOUT", "NETWORK_ERROR_CONNECTION_TIMEOUT"));
}

TEST(SessionManager, FlushesOnlineSessionsAndEndsInSilence) {
  NetWorld world;
  auto& sessions = SessionManager::createInstance();
  sessions.gameplaySession()->connect("battle", 5);
  GamePeer peer(world.network.socket());
  peer.socket().open();
  sessions.gameplaySession()->sendBytes(Bytes{1}, false);
  sessions.flush();
  EXPECT_THAT(peer.socket().takeSent(), IsEmpty());
  peer.accept();
  sessions.gameplaySession()->sendMessage(XMO_BC_Quit());
  sessions.flush();
  // The battle session speaks binary.
  EXPECT_THAT(peer.socket().takeSent(), ElementsAre(6, 0, 0xD0, 0x41, 3, 0));
  const auto error = sessions.gameplayNetError.add([](const std::string&) { FAIL(); });
  // Destroys the former manager, which closes its sockets without raising an error. sessions
  // refers to it and must not be used from here on.
  SessionManager::createInstance();
  EXPECT_TRUE(peer.socket().isClosed);
}

// A server on a real socket that writes one byte at a time: handshake, one message, and then the end.
void serveSlowly(int listener, const Bytes& frame) {
  const int client = ::accept(listener, nullptr, nullptr);
  // Without this the kernel may gather the single bytes into larger packets, and the client would
  // not see them one by one.
  const int noDelay = 1;
  ::setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &noDelay, sizeof noDelay);
  const auto drip = [client](std::span<const uint8_t> bytes) {
    for (const uint8_t byte : bytes) {
      // MSG_NOSIGNAL turns a closed connection into a failed send; a SIGPIPE would end the whole
      // test program.
      EXPECT_EQ(::send(client, &byte, 1, MSG_NOSIGNAL), 1);
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
  };
  const auto verify = PublicKey::makeVerifyFrame(99);
  drip(verify);
  PublicKey::Answer answer{};
  EXPECT_EQ(::recv(client, answer.data(), answer.size(), MSG_WAITALL), static_cast<ssize_t>(answer.size()));
  EXPECT_TRUE(PublicKey::isAnswer(verify, answer));
  drip(frame);
  ::close(client);
}

TEST(RealNetwork, ASlowServerIsUnderstood) {
  Application app;
  app.own<Clock>(std::make_unique<SystemClock>());
  app.create<Timers>();
  app.create<Random>(3u);
  auto& tasks = app.create<Tasks>();
  auto& network = app.own<Network>(createNetwork());

  const int listener = ::socket(AF_INET, SOCK_STREAM, 0);
  // Port 0 lets the system choose a free one, which getsockname reads back below.
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  ASSERT_EQ(::bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
  ASSERT_EQ(::listen(listener, 1), 0);
  ASSERT_EQ(::getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size), 0);
  XMO_Vip_Info info;
  info.vip_left_sec = 3600;
  Bytes frame;
  ASSERT_TRUE(writeFrame(info, 0, frame));
  // The thread gets its own copy of frame. No ASSERT may follow before join: returning with a
  // joinable thread ends the program.
  std::thread server(serveSlowly, listener, frame);

  Connection connection;
  uint32_t received = 0;
  bool isOver = false;
  const auto message = connection.signalMessageArrival.add(
      [&](Connection&, const MessagePtr& m) { received = as<XMO_Vip_Info>(m)->vip_left_sec; });
  const auto end = connection.signalDisconnected.add([&](Connection&) { isOver = true; });
  connection.connect("127.0.0.1", ntohs(address.sin_port));
  // Does the work of the frames. It ends with the server's close, or after 5000 turns of at least
  // 1 ms, so a connection that never ends cannot hold it up.
  for (int i = 0; i < 5000 && !isOver; ++i) {
    tasks.deliver();
    network.poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  server.join();
  ::close(listener);
  EXPECT_EQ(received, 3600u);
  EXPECT_TRUE(isOver);
}

}  // namespace
}  // namespace karvo
