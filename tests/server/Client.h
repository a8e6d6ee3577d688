/*
 * Runs the network side of the client against a server on this machine and offers it to tests as
 * plain calls that wait. Client owns the services, and turn() moves all of them one step on.
 * Session opens a connection whose hook puts each incoming message into received, from which
 * wait() takes them while it turns the client. Messages come in only while the client is turned,
 * so a Session needs a Client that outlives it.
 */
#pragma once

#include <gmock/gmock.h>

#include <deque>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/MessageTrace.h"
#include "net/NetHooks.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "tests/server/HostProcess.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {

// A client without a game: real sockets, the real clock, and every message that comes in.
class Client {
 public:
  explicit Client(int port) {
    app.own<Clock>(std::make_unique<SystemClock>());
    app.create<Timers>();
    app.create<Tasks>();
    app.create<Random>(1u);
    app.create<Files>(KARVO_ROOT, folder / "cache", folder / "storage");
    app.own<Network>(createNetwork());
    configuration().serverAddress = "127.0.0.1";
    configuration().serverPort = port;
  }

  void turn() {
    Tasks::instance()->deliver();
    Network::instance()->poll();
    Timers::instance()->run();
    if (auto* sessions = SessionManager::instance()) sessions->flush();
    Graveyard::empty();
    // A short sleep keeps a waiting test from using up a whole processor.
    usleep(500);
  }
  // False when it does not come true within a minute, which only a hopelessly busy machine needs.
  template <class Test>
  bool until(Test test) {
    const int64_t end = clockMilliseconds() + 60'000;
    while (!test()) {
      if (clockMilliseconds() > end) return false;
      turn();
    }
    return true;
  }

  // Declared before app, so the folder is removed only after the services that keep files in it
  // are gone.
  TemporaryFolder folder;
  Application app;
};

// One session on which messages are sent and awaited by their kinds.
class Session {
 public:
  // The hook is set before connect(), so no message is missed. It holds this, so a Session must
  // stay where it was made.
  Session(Client& client, int port, std::string device) : client_(client), device_(std::move(device)) {
    hook_ = connection.signalMessageArrival.add(
        [this](Connection&, const MessagePtr& message) { received.push_back(message); });
    connection.connect("127.0.0.1", port);
  }

  void send(const XMO_Interface& message) {
    connection.sendMessage(message);
    connection.flush();
  }

  // The next message of that kind; earlier ones are dropped.
  template <class Reply>
  std::shared_ptr<Reply> wait() {
    // Messages behind the wanted one stay in received for later waits. When the minute is over, it
    // throws.
    std::shared_ptr<Reply> reply;
    client_.until([&] {
      while (!reply && !received.empty()) {
        reply = as<Reply>(received.front());
        received.pop_front();
      }
      return reply != nullptr;
    });
    if (!reply) throw std::runtime_error(std::string("no ") + Reply::record.name);
    return reply;
  }
  template <class Reply, class Ask>
  std::shared_ptr<Reply> ask(const Ask& question) {
    // Old messages are cleared first, or an earlier reply of the same kind would pass for the
    // answer.
    received.clear();
    send(question);
    return wait<Reply>();
  }

  std::shared_ptr<XMO_Login_Succeed> login() {
    if (!client_.until([&] { return connection.isOnline(); })) throw std::runtime_error("no handshake");
    XMO_Login login;
    // The device stands for the account: another Session with the same name gets the same player.
    login.mac_address = device_;
    login.device_language = "en";
    return ask<XMO_Login_Succeed>(login);
  }

  Connection connection;
  std::deque<MessagePtr> received;

 private:
  Client& client_;
  std::string device_;
  Handle hook_;
};

}  // namespace karvo
