/*
 * Runs a real host process and talks to it from outside: over the game protocol, over HTTP, by
 * signals and console commands, and through the files in its folder. Each test gets its own host
 * and one Client, which the sessions share and whose until() drives the network while a test
 * waits. State is checked by ending the host, with stop() or SIGKILL, starting it again and
 * logging in with the same device name, which leads back to the same player. A session does not
 * outlive its host, so tests open a new one after each start.
 */
#include <sys/stat.h>

#include <random>

#include "lobby/requests/Request.h"
#include "net/packet/Codec.h"
#include "net/packet/Lists.h"
#include "net/packet/Shared.h"
#include "net/packet/Social.h"
#include "system/Json.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

using testing::HasSubstr;
using testing::Not;

// Members are built in the order of their declaration and client needs host.port, so host has to
// come first.
struct Host : testing::Test {
  HostProcess host;
  Client client{host.port};

  // Makes an asynchronous request look like a plain call: the callback fills reply while
  // client.until() runs the network. If the wait ends without an answer, the caller gets a default
  // HttpReply and its own expectation fails, rather than an empty optional being read.
  HttpReply get(const std::string& path) {
    std::optional<HttpReply> reply;
    const auto request = Network::instance()->get(fmt::format("http://127.0.0.1:{}{}", host.httpPort, path),
                                                  [&](HttpReply answer) { reply = std::move(answer); });
    client.until([&] { return reply.has_value(); });
    return reply.value_or(HttpReply());
  }
};

// Three things have to survive an orderly stop: the player, the nickname and the account. The
// state file is looked at in between, since it must hold the name but not the password in plain
// text, and be readable and writable for its owner alone.
TEST_F(Host, KeepsItsPlayersOverARestart) {
  uint32_t role = 0;
  {
    // The inner scope ends this session before the host is stopped.
    Session session(client, host.port, "phone");
    role = session.login()->role_id;
    XMO_UserInfo_Change name;
    name.role_nickname = "Ada";
    session.ask<XMO_UserInfo_Change>(name);
    XMO_Register account;
    account.account_name = "ada";
    account.account_password = "correct horse";
    session.ask<XMO_Register_Succeed>(account);
  }
  EXPECT_EQ(host.stop(), 0);
  const auto file = host.folder / "state.json";
  const auto state = std::string(textOf(readFile(file).value()));
  EXPECT_THAT(state, HasSubstr("Ada"));
  EXPECT_THAT(state, Not(HasSubstr("correct horse")));
  EXPECT_EQ(std::filesystem::status(file).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

  host.start();
  Session session(client, host.port, "phone");
  EXPECT_EQ(session.login()->role_id, role);
  EXPECT_EQ(session.ask<XMO_Attribute_Info_200>(XMO_Attribute())->nickname, "Ada");

  // The account leads there from everywhere, but only with its password.
  Session other(client, host.port, "tablet");
  // A new device gets a player of its own, so the last login below proves that the account, and
  // not the device, leads to the first role.
  EXPECT_NE(other.login()->role_id, role);
  XMO_Switch_Role change;
  change.account_name = "ada";
  // The switch names the account but carries no password, and it is refused with the same text as
  // a wrong one.
  EXPECT_EQ(other.ask<XMO_Login_Failed>(change)->failed_description, "SERVER_ERROR_LOGIN_FAILED");
  XMO_Login login;
  login.account_name = "ada";
  login.account_pass = "wrong";
  EXPECT_EQ(other.ask<XMO_Login_Failed>(login)->failed_description, "SERVER_ERROR_LOGIN_FAILED");
  login.account_pass = "correct horse";
  EXPECT_EQ(other.ask<XMO_Login_Succeed>(login)->role_id, role);
}

// Whatever a client was told, however the host ends, and whatever it was writing then.
TEST_F(Host, KeepsWhatItConfirmedWhenItIsKilled) {
  // Each pass checks what the pass before it was told. The pass for "Bob" expects the nickname
  // "Ada" and 3 energy, changes the name, and is killed in turn.
  const auto file = host.folder / "state.json";
  XMO_UserInfo_Change name;
  XMO_Energy_GetPrice energy;
  for (const char* next : {"Ada", "Bob", "Eve"}) {
    Session session(client, host.port, "phone");
    session.login();
    const auto before = session.ask<XMO_Attribute_Info_200>(XMO_Attribute());
    // In the first pass nothing has been confirmed yet, so there is nothing to compare.
    if (!name.role_nickname.empty()) {
      EXPECT_EQ(before->nickname, name.role_nickname);
      EXPECT_EQ(before->energy, 3u);
      EXPECT_FALSE(std::filesystem::exists(host.folder / "state.json.1.0.tmp"));
    }
    name.role_nickname = next;
    session.ask<XMO_UserInfo_Change>(name);
    host.command("energy all 3");
    // The kill must wait for this message, because a change counts as promised only when the
    // client has heard of it.
    session.wait<XMO_Server_Bonus_200>();
    host.stop(SIGKILL);
    // These two leftovers stand for a kill in the middle of writing: a temporary file that was
    // never finished, and a last journal entry that breaks off. The next start has to get past
    // both, and the next pass expects the temporary file to be gone.
    ASSERT_TRUE(writeFile(host.folder / "state.json.1.0.tmp", bytesOf("{\"version\":")));
    std::ofstream(host.folder / "state.json.journal", std::ios::app) << "{\"version\":1,\"players\":";
    host.start();
  }
}

// However deep in its work it was: --gtest_repeat=100 goes on for long.
TEST_F(Host, KeepsEveryChangeThatItConfirmed) {
  // The text of each change is its own number, so the kept text tells how far the host got. With
  // 40 sent and 37 confirmed, it may have kept any number from 37 to 40: less would be a broken
  // promise, more is impossible.
  std::mt19937 chance(std::random_device{}());
  int sent = 0, confirmed = 0, interrupted = 0;
  // Takes messages out as it counts them, so that no confirmation is counted twice.
  const auto hear = [&](Session& session) {
    for (; !session.received.empty(); session.received.pop_front()) {
      confirmed += as<XMO_Sign_Info_Change_Succeed>(session.received.front()) != nullptr;
    }
  };
  for (int kill = 0; kill < 10; ++kill) {
    Session session(client, host.port, "phone");
    session.login();
    const auto kept = session.ask<XMO_State_Data>(XMO_State_Get_Data())->sign_info;
    // A player who has not changed the text yet has an empty one, which std::stoi would reject
    // with an exception.
    const int changes = kept.empty() ? 0 : std::stoi(kept);
    ASSERT_GE(changes, confirmed);
    ASSERT_LE(changes, sent);
    // Changes that were lost get no confirmation any more, and some were kept without one. Both
    // counters therefore go on from the kept number: after 40 sent, 37 confirmed and 38 kept, the
    // next change is 39.
    sent = confirmed = changes;
    // The kill comes after 0 to 199 milliseconds, to meet the host at a different point of its
    // work each time.
    const int64_t end = clockMilliseconds() + static_cast<int64_t>(chance() % 200);
    // The body runs before the clock is read, so at least one change is sent even when the random
    // time is 0.
    do {
      XMO_Sign_Info_Change next;
      next.sign_info = std::to_string(++sent);
      session.send(next);
      client.turn();
      hear(session);
    } while (clockMilliseconds() < end);
    host.stop(SIGKILL);
    // What it said before still comes.
    client.until([&] { return !session.connection.isOnline(); });
    hear(session);
    // Adds one when the kill left changes unanswered. If that happened in none of the ten rounds,
    // the test would have shown nothing about interrupted work.
    interrupted += confirmed < sent;
    host.start();
  }
  EXPECT_GT(interrupted, 0) << "or the moments prove little";
}

// The host gets fewer free files than there are clients. It has to leave some of them waiting
// without spinning, keep saving for those inside, and let others in as soon as files are free.
TEST_F(Host, RestsWithoutFreeFiles) {
  Session first(client, host.port, "one");
  first.login();
  // The sanitizer needs a free file for each kind of object that it meets for the first time.
  XMO_UserInfo_Change name;
  name.role_nickname = "Eve";
  first.ask<XMO_UserInfo_Change>(name);
  host.leaveFiles(3);
  std::vector<std::unique_ptr<Session>> others;
  for (int i = 0; i < 6; ++i) others.push_back(std::make_unique<Session>(client, host.port, "other"));
  const auto isOnline = [](const auto& session) { return session->connection.isOnline(); };
  // Waits through until(), so the client's connections are served during the pause, which a plain
  // sleep would not do.
  const auto wait = [&](int milliseconds) {
    const int64_t end = clockMilliseconds() + milliseconds;
    client.until([&] { return clockMilliseconds() >= end; });
  };
  ASSERT_TRUE(client.until([&] { return std::any_of(others.begin(), others.end(), isOnline); }));
  wait(300);
  EXPECT_FALSE(std::all_of(others.begin(), others.end(), isOnline));
  // A host that tried again and again to accept would use close to a full second of processor time
  // in this one second.
  const double before = host.processorTime();
  wait(1000);
  EXPECT_LT(host.processorTime() - before, 0.5) << "seconds of work in one of rest";

  // There is always one for the state.
  name.role_nickname = "Ada";
  first.ask<XMO_UserInfo_Change>(name);
  // Dropping the sessions that are online gives their files back. What remains had been waiting,
  // so one of them coming online shows that the host takes up accepting again.
  std::erase_if(others, isOnline);
  EXPECT_TRUE(client.until([&] { return std::any_of(others.begin(), others.end(), isOnline); }));
  // The kill leaves no chance to save on the way out, so "Ada" must have been written while files
  // were short.
  host.stop(SIGKILL);
  host.start();
  Session again(client, host.port, "one");
  again.login();
  EXPECT_EQ(again.ask<XMO_Attribute_Info_200>(XMO_Attribute())->nickname, "Ada");
}

// The state breaks off in the middle, so the host must give up with exit status 1 and leave the
// file as it is, byte for byte. Starting with an empty state would replace what somebody might yet
// repair.
TEST_F(Host, NeverOverwritesAStateThatItCannotRead) {
  host.stop();
  const auto file = host.folder / "state.json";
  ASSERT_TRUE(writeFile(file, bytesOf("{\"version\":")));
  EXPECT_ANY_THROW(host.start());
  EXPECT_EQ(host.stop(), 1);
  EXPECT_EQ(textOf(readFile(file).value()), "{\"version\":");
}

TEST_F(Host, SpeaksThroughABadNetwork) {
  // The commands come before the session, so that its connection meets these conditions from its
  // first byte.
  host.command("bytewise 1");
  host.command("delay 100");
  host.command("redirect");
  Session session(client, host.port, "one");
  ASSERT_TRUE(client.until([&] { return session.connection.isOnline(); }));
  XMO_Login login;
  login.mac_address = "one";
  // After "redirect" the first login is answered with a port instead of a player. It is the same
  // host's port, and the second login is let in.
  EXPECT_EQ(session.ask<XMO_Login_Info>(login)->login_port, static_cast<uint32_t>(host.port));
  const int64_t start = clockMilliseconds();
  session.login();
  // The login needs an answer from the host, so it cannot take less than the 100 milliseconds of
  // delay.
  EXPECT_GE(clockMilliseconds() - start, 100);
  EXPECT_EQ(session.ask<XMO_Attribute_Info_200>(XMO_Attribute())->tanks.size(), 1u);

  bool isGone = false;
  const auto hook = session.connection.signalDisconnected.add([&](Connection&) { isGone = true; });
  // This time the host ends the connection, and the client has to notice by itself.
  host.command("cut");
  EXPECT_TRUE(client.until([&] { return isGone; }));
}

TEST_F(Host, TakesLinesThroughAWebPlatformsGateway) {
  // Set in the test's own process before the session connects, so it changes how the client
  // speaks. The host gets no command for it and has to cope with what arrives.
  configuration().isZOZevoduva = true;
  Session session(client, host.port, "web");
  EXPECT_NE(session.login()->role_id, 0u);
}

TEST_F(Host, ServesUpdatesUnderItsOwnAddress) {
  const auto own = fmt::format("http://127.0.0.1:{}/", host.httpPort);
  // The same list must be found with no prefix and under either platform's folder, and its root
  // must name the address of this very host.
  for (const char* folder : {"", "/IOS", "/Android"}) {
    const auto list = parseJson(textOf(get(std::string(folder) + "/tank.php?os=linux&ver=1&inf=list.inf").body));
    ASSERT_TRUE(list);
    EXPECT_EQ((*list)["root"].text(), own + "assets");
  }
  for (const char* document : {"version.inf", "pkgver.inf", "pkglist.inf", "pkgtankver.inf", "pkgtanklist.inf"}) {
    EXPECT_TRUE(parseJson(textOf(get(std::string("/tank.php?inf=") + document).body))) << document;
  }
  // Compared byte for byte with the file on disk.
  EXPECT_EQ(get("/assets/data/tech.db").body, readFile(std::filesystem::path(KARVO_ROOT) / "assets/data/tech.db"));
  EXPECT_EQ(get("/packages/frostport/data/tech.db").status, 200);
  // Ways out of the served folders: dots as they are, dots written as %2e, a slash written as %2f,
  // and a doubled slash that would make the rest an absolute path. They get the same 404 as a file
  // that does not exist.
  for (const char* path :
       {"/tank.php?inf=../README.md", "/tank.php", "/assets/../README.md", "/assets/%2e%2e/README.md",
        "/assets/..%2fREADME.md", "/assets//etc/passwd", "/assets/none"}) {
    EXPECT_EQ(get(path).status, 404) << path;
  }
}

// A hundred connections send part of a request line and then fall silent without closing. A
// complete request must be answered in good time beside them.
TEST_F(Host, ForgetsRequestsThatBreakOff) {
  std::vector<std::unique_ptr<Socket>> sockets;
  int open = 0;
  std::vector<Handle> hooks;
  for (int i = 0; i < 100; ++i) {
    // The vector may move its pointers as it grows, but the sockets themselves stay where they
    // are, so the reference caught by the handler holds.
    auto& socket = *sockets.emplace_back(Network::instance()->createSocket());
    hooks.push_back(socket.signalConnect.add([&open, &socket] {
      socket.write(bytesOf("GET /tank.php?inf=vers"));
      socket.flush();
      ++open;
    }));
    socket.connect("127.0.0.1", host.httpPort);
  }
  ASSERT_TRUE(client.until([&] { return open == 100; }));
  const int64_t start = clockMilliseconds();
  EXPECT_EQ(get("/tank.php?inf=version.inf").status, 200);
  EXPECT_LT(clockMilliseconds() - start, 20'000) << "it took half a minute once";
}

// The reported text contains a line break, which would let a client write log lines that look like
// the host's own. In the log the break must have become a space.
TEST_F(Host, LogsReportsOnOneLine) {
  std::optional<HttpReply> reply;
  const auto request =
      Network::instance()->post(fmt::format("http://127.0.0.1:{}/report.asp", host.httpPort),
                                {{"json_string", "lost\nerror: forged"}}, [&](HttpReply answer) { reply = answer; });
  ASSERT_TRUE(client.until([&] { return reply.has_value(); }));
  EXPECT_EQ(reply->status, 200);
  // Reads the file anew at each call, since the host writes it in its own time. A file that is not
  // there yet counts as empty.
  const auto log = [&] { return std::string(textOf(readFile(host.folder / "errors").value_or(Bytes()))); };
  EXPECT_TRUE(client.until([&] { return log().find("json_string=lost error: forged\n") != std::string::npos; }));
}

// No error output at all, whose number the host's own files could get, a full disk, and a reader who goes.
TEST_F(Host, GoesOnWhereNobodyCanReadItsLog) {
  // The path of the log is prepared while the host is down. A directory cannot be opened for
  // writing, /dev/full refuses each write for lack of space, and a named pipe loses its reader
  // after the start.
  const auto errors = host.folder / "errors";
  for (const std::string_view reader : {"none", "full", "gone"}) {
    SCOPED_TRACE(reader);
    EXPECT_EQ(host.stop(), 0);
    std::filesystem::remove(errors);
    int pipe = -1;
    if (reader == "none") {
      std::filesystem::create_directory(errors);
    } else if (reader == "full") {
      std::filesystem::create_symlink("/dev/full", errors);
    } else {
      ASSERT_EQ(::mkfifo(errors.c_str(), 0600), 0);
      // The reader comes first, since opening a pipe for writing would otherwise wait for one.
      // O_NONBLOCK lets this open return although nobody writes yet.
      pipe = ::open(errors.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    }
    host.start();
    std::filesystem::remove(errors);
    // From here on, what the host writes to the pipe has no reader.
    if (pipe >= 0) ::close(pipe);
    Session session(client, host.port, "phone");
    session.login();
    session.send(XMO_Pong());  // which nothing answers, and the log says so
    EXPECT_FALSE(session.ask<XMO_Attribute_Info_200>(XMO_Attribute())->tanks.empty());
  }
}

// Memory is measured once a round, while all 500 are connected. The device names are the same in
// each round, so later rounds bring visits but no new players, and growth would come from the
// visits alone.
TEST_F(Host, AnswersFiveHundredClients) {
  constexpr int count = 500;
  constexpr int rounds = 4;
  std::vector<size_t> memory;
  for (int round = 0; round < rounds; ++round) {
    std::vector<std::unique_ptr<Session>> sessions;
    for (int i = 0; i < count; ++i) {
      sessions.push_back(std::make_unique<Session>(client, host.port, "device" + std::to_string(i)));
    }
    const auto isEverybody = [&](auto test) {
      return client.until([&] { return std::all_of(sessions.begin(), sessions.end(), test); });
    };
    ASSERT_TRUE(isEverybody([](const auto& session) { return session->connection.isOnline(); }));
    for (int i = 0; i < count; ++i) {
      XMO_Login login;
      login.mac_address = "device" + std::to_string(i);
      // The second message follows without waiting for the login's answer, so the host must handle
      // them in order.
      sessions[static_cast<size_t>(i)]->send(login);
      sessions[static_cast<size_t>(i)]->send(XMO_Attribute());
    }
    EXPECT_TRUE(isEverybody([](const auto& session) {
      return std::any_of(session->received.begin(), session->received.end(),
                         [](const auto& message) { return as<XMO_Attribute_Info_200>(message.get()) != nullptr; });
    }));
    memory.push_back(host.memory());
  }
#ifndef KARVO_SANITIZED  // which keeps freed memory
  // The last round may use up to a twentieth more than the highest of the earlier ones: with 100
  // MB as the highest, it has to stay below 105.
  EXPECT_LT(memory.back(), *std::max_element(memory.begin(), memory.end() - 1) * 21 / 20)
      << "it grows with every visit: " << testing::PrintToString(memory);
#endif
}

TEST_F(Host, RefusesPasswordsThatCannotBeHashed) {
  Session session(client, host.port, "one");
  session.login();
  // Two lengths and a zero byte inside the text. The third string needs its explicit length, or it
  // would end at the zero and be just "a".
  for (const auto& password : {std::string(512, 'x'), std::string(60'000, 'x'), std::string("a\0b", 3)}) {
    XMO_Login login;
    login.account_name = "ada";
    login.account_pass = password;
    EXPECT_EQ(session.ask<XMO_Login_Failed>(login)->failed_description, "SERVER_ERROR_LOGIN_FAILED");
    XMO_Register account;
    account.account_name = "ada";
    account.account_password = password;
    EXPECT_EQ(session.ask<XMO_Register_Failed>(account)->failed_description, "SERVER_ERROR_UNKNOWN");
  }
}

// Who asks without pause waits for the others, not they for him.
TEST_F(Host, ServesEverybodyInTurn) {
  // The host is halted while both clients send, so that it finds 100 requests from one and a chat
  // line from the other when it goes on.
  Session greedy(client, host.port, "greedy");
  Session modest(client, host.port, "modest");
  greedy.login();
  modest.login();
  // Leftovers of the greeting would shift the position that is measured below.
  greedy.received.clear();
  constexpr size_t count = 100;
  host.signal(SIGSTOP);
  for (size_t i = 0; i < count; ++i) greedy.send(XMO_Attribute());
  XMO_Chat_Message line;
  line.msg_matter = "Hello";
  modest.send(line);
  client.turn();
  host.signal(SIGCONT);
  ASSERT_TRUE(client.until([&] { return greedy.received.size() > count; }));
  const auto heard = std::find_if(greedy.received.begin(), greedy.received.end(),
                                  [](const auto& message) { return as<XMO_Chat_Message>(message.get()) != nullptr; });
  // Served strictly one client after the other, the chat line could come behind all 100 answers.
  // If it did not come at all, find_if gives the end, which is past 20 as well.
  EXPECT_LT(heard - greedy.received.begin(), 20);
}

// Whatever a client sends, well formed or not, the others play on.
TEST_F(Host, SurvivesEveryMessage) {
  // A fixed seed gives the same messages in each run, so a failure can be repeated.
  std::mt19937 chance(1);
  // A lambda has no name for itself, so it is handed in as self to descend into the records within
  // lists.
  const auto fill = [&](auto& self, const Record& kind, void* record) -> void {
    // Values around the edges: zero, small ones, the largest signed number, the smallest when read
    // as signed, and the largest unsigned one. Texts have 0 to 39 copies of one character, which
    // may be a brace, a line break, a byte that is not valid UTF-8, or the literal's closing zero.
    constexpr uint32_t numbers[] = {0, 1, 2, 5, 10'001, 10'300, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    for (const auto& field : kind.fields) {
      void* at = field.in(record);
      // Relies on the order of FieldKind: the kinds up to i32 are filled as 32-bit numbers.
      if (field.kind <= FieldKind::i32) {
        *static_cast<uint32_t*>(at) = numbers[chance() % std::size(numbers)];
      } else if (field.kind == FieldKind::text) {
        *static_cast<std::string*>(at) = std::string(chance() % 40, "aZ#{\n\xFF"[chance() % 7]);
      } else if (field.list) {
        // Gives the list 0 to 3 elements. Their type is known only at run time, so each is reached
        // by its distance in bytes from the first.
        const auto items = field.list->resize(at, chance() % 4);
        for (size_t i = 0; i < items.count; ++i) self(self, *field.element, items.first + i * field.list->stride);
      }
    }
  };
  Session session(client, host.port, "one");
  session.login();
  for (int round = 0; round < 20; ++round) {
    for (const auto* kind : allRecords()) {
      // Kinds without make cannot be created on their own; they appear as elements of lists.
      if (!kind->make || kind == &XMO_Login::record) continue;
      const std::unique_ptr<XMO_Interface> message(kind->make());
      fill(fill, *kind, recordOf(*message));
      session.send(*message);
    }
    client.turn();
  }
  // What became of the first session does not matter here, only that a newcomer is served as
  // usual.
  Session other(client, host.port, "two");
  other.login();
  EXPECT_FALSE(other.ask<XMO_Attribute_Info_200>(XMO_Attribute())->tanks.empty());

  // And what it kept can be read again.
  EXPECT_EQ(host.stop(), 0);
  EXPECT_NO_THROW(host.start());
}

}  // namespace
}  // namespace karvo
