/*
 * Runs the network code against small HTTP servers on this machine, each listening on a thread of
 * its own at a port that the system picks. Callbacks are awaited through until(), which keeps
 * delivering tasks and polling the network on the test's thread. The handles returned for requests
 * and signals have to be kept meanwhile, since a request whose handle is gone is cancelled.
 */
#include "system/Network.h"

#include <gmock/gmock.h>
#include <httplib.h>

#include <filesystem>

#include "base/Application.h"
#include "system/Tasks.h"

namespace karvo {
namespace {

class NetworkTest : public testing::Test {
 protected:
  // Repeats deliver and poll until the condition holds, and gives up after 5000 rounds of at least
  // 1 ms, so after five seconds or more. The condition is looked at after a round, never before
  // the first.
  template <class Condition>
  bool until(Condition condition) {
    for (int i = 0; i < 5000; ++i) {
      Tasks::instance()->deliver();
      network.poll();
      if (condition()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }

  // Has to come first: members are built in this order, and the two references below point to
  // objects that app owns.
  Application app;
  Tasks& tasks = app.create<Tasks>();
  Network& network = app.own<Network>(createNetwork());
};

TEST_F(NetworkTest, HttpGetPostLimitsAndCancelling) {
  httplib::Server server;
  server.set_keep_alive_max_count(1);
  server.Get("/file", [](const auto&, auto& reply) { reply.set_content(std::string(5000, 'x'), "text/plain"); });
  server.Post("/form", [](const auto& request, auto& reply) {
    reply.set_content(request.get_param_value("a&b") + "|" + request.get_param_value("c"), "text/plain");
  });
  // Binding here and not on the thread makes the port known before the first request is built.
  const int port = server.bind_to_any_port("127.0.0.1");
  std::thread thread([&] { server.listen_after_bind(); });
  const std::string base = "http://127.0.0.1:" + std::to_string(port);

  int answers = 0;
  HttpReply file, form, missing, large, unsafe;
  auto take = [&](HttpReply& into) {
    // Capturing the reference by reference reaches the caller's HttpReply itself, so it stays good
    // after take() has returned.
    return [&](HttpReply reply) {
      into = std::move(reply);
      ++answers;
    };
  };
  auto a = network.get(base + "/file", take(file));
  // The names and values contain the separators of a form. Unless they are escaped, "a&b" would
  // fall apart into two fields.
  auto b = network.post(base + "/form", {{"a&b", "1 2"}, {"c", "ä=&"}}, take(form));
  auto c = network.get(base + "/none", take(missing));
  // One byte less than the body of 5000.
  auto d = network.get(base + "/file", take(large), 4999);
  auto e = network.get("file:///etc/hostname", take(unsafe));
  {
    // The handle dies at the closing brace, before a reply can be delivered, so its callback must
    // not run.
    auto cancelled = network.get(base + "/file", [](HttpReply) { FAIL() << "cancelled"; });
  }
  // Even the refused file address has not answered yet: no callback runs inside get() or post()
  // themselves.
  EXPECT_EQ(answers, 0);
  ASSERT_TRUE(until([&] { return answers == 5; }));
  EXPECT_EQ(file.body.size(), 5000u);
  EXPECT_EQ(textOf(form.body), "1 2|ä=&");
  EXPECT_EQ(missing.status, 404);
  EXPECT_FALSE(missing.isGood());
  EXPECT_FALSE(large.isGood());
  EXPECT_FALSE(unsafe.isGood());
  // stop() makes listen_after_bind() return; without it join() would wait forever.
  server.stop();
  thread.join();
}

TEST_F(NetworkTest, AProxyIsNotAskedForThisMachine) {
  httplib::Server server;
  server.set_keep_alive_max_count(1);
  server.Get("/file", [](const auto&, auto& reply) { reply.set_content("here", "text/plain"); });
  const int port = server.bind_to_any_port("127.0.0.1");
  std::thread thread([&] { server.listen_after_bind(); });
  ::setenv("http_proxy", "http://127.0.0.1:1", 1);

  // The proxy is set to port 1 of this machine, so a request that went by way of it would not
  // bring back "here". Both the number and the name of the machine must avoid it.
  std::vector<HttpReply> replies;
  std::vector<Handle> requests;
  for (const char* host : {"127.0.0.1", "localhost"}) {
    requests.push_back(network.get(fmt::format("http://{}:{}/file", host, port),
                                   [&](HttpReply reply) { replies.push_back(std::move(reply)); }));
  }
  EXPECT_TRUE(until([&] { return replies.size() == 2; }));
  ::unsetenv("http_proxy");
  server.stop();
  thread.join();
  for (const HttpReply& reply : replies) EXPECT_EQ(textOf(reply.body), "here") << reply.error;
}

TEST_F(NetworkTest, SocketEvents) {
  // An HTTP server is a peer that answers and then closes.
  httplib::Server server;
  // With one request per connection the server hangs up after its answer, which is what raises
  // signalClose.
  server.set_keep_alive_max_count(1);
  server.Get("/", [](const auto&, auto& reply) { reply.set_content("hello", "text/plain"); });
  const int port = server.bind_to_any_port("127.0.0.1");
  std::thread thread([&] { server.listen_after_bind(); });

  auto socket = network.createSocket();
  std::string received;
  bool closed = false;
  auto connected = socket->signalConnect.add([&] {
    EXPECT_EQ(socket->remotePort(), port);
    socket->flush();
  });
  auto data = socket->signalData.add([&](std::span<const uint8_t> bytes) { received += textOf(bytes); });
  auto close = socket->signalClose.add([&] { closed = true; });
  // A bare machine does not even know this name.
  const bool hasNames = std::filesystem::exists("/etc/hosts");
  socket->connect(hasNames ? "localhost" : "127.0.0.1", port);
  // Written right after connect(), without waiting for the connection, so the socket has to hold
  // these bytes until it can send them.
  socket->write(bytesOf("GET / HTTP/1.1\r\nHost: x\r\nConnection: close\r\n\r\n"));
  ASSERT_TRUE(until([&] { return closed; }));
  EXPECT_THAT(received, testing::HasSubstr("hello"));
  EXPECT_EQ(socket->remoteAddress(), "");
  server.stop();
  thread.join();

  std::string error;
  auto failed = socket->signalError.add([&](const std::string& text) {
    // The text is copied before the reset, as it may belong to the socket that ends there.
    error = text;
    socket.reset();  // a callback may end its own socket
  });
  // The same socket is used again after its close. The server has stopped, so nobody answers at
  // this port.
  socket->connect("127.0.0.1", port);
  ASSERT_TRUE(until([&] { return !error.empty(); }));
}

// A blank is accepted when escaped as %20 but not as it is, and neither is a line break.
TEST(WebAddress, OnlyPlainOnes) {
  EXPECT_TRUE(isWebAddress("https://example.com/?a=%20"));
  for (const char* url : {"file:///etc/passwd", "http://a b", "javascript:x", "http://a\nb", ""}) {
    EXPECT_FALSE(isWebAddress(url)) << url;
  }
}

}  // namespace
}  // namespace karvo
