/*
 * Four players run at the same time, each with folders and an address of its own on one shared
 * HTTP server. The content of a file follows from its number and the version alone, so the server,
 * the shipped files and the checks all compute the same bytes. For each kill play() publishes a
 * new version, starts the client, lets the server hold back one answer, kills the client and
 * checks its folders. A last start without a kill must then reach the newest version.
 */
#include <gtest/gtest.h>
#include <httplib.h>

#include <atomic>
#include <filesystem>
#include <random>
#include <thread>

#include "base/Value.h"
#include "system/Compression.h"
#include "system/Files.h"
#include "system/Json.h"
#include "tests/support/ClientProcess.h"
#include "tests/support/TemporaryFolder.h"

// The client is killed at random moments of its file update, again and again in the same folders. Whatever
// moment it was: every file is whole, and the next start can go on.
namespace karvo {

namespace {

namespace fs = std::filesystem;

#ifdef KARVO_SANITIZED
constexpr int killsEach = 3;
#else
constexpr int killsEach = 25;
#endif
constexpr int players = 4;
constexpr int files = 30;

std::string nameOf(int file) { return file == 0 ? "data/tank_model.db" : fmt::format("image/{}.atf", file); }

// A third of the files changes from version to version.
std::string contentOf(int file, int version) {
  // This is the version in which the file last changed. File 1 gives 5 for the versions 5, 6 and
  // 7, as 5 - 6 % 3, 6 - 7 % 3 and 7 - 8 % 3 are all 5, and then 8 for version 8.
  int changed = version - (version + file) % 3;
  if (file == 0)
    return fmt::format(R"({{"name":"tank_model","version":{},"field":["model_id"],"data":[[1]]}})", changed);
  // The line names both file and version, so half a file or a mix of two versions equals no valid
  // content.
  std::string line = fmt::format("file {} of version {}\n", file, changed);
  std::string content;
  while (content.size() < 3'000) content += line;
  return content;
}

std::string versionFile(int version) { return fmt::format(R"({{"ver":{},"count":{}}})", version, files); }

std::string listFile(int version, const std::string& root) {
  Value::List rows;
  for (int file = 0; file < files; ++file) {
    rows.push_back(Value::List{md5(bytesOf(contentOf(file, version))), nameOf(file)});
  }
  return writeJson(Value::Object{{"version", version}, {"root", root}, {"resource", std::move(rows)}});
}

// The atomic fields are shared between the player's thread, which sets them, and the server's
// threads, which answer by them. The interrupted count belongs to the player's thread and is read
// only after the join.
struct Player {
  fs::path folder;
  std::string update;            // the address of this player's own update server
  std::atomic<int> version = 1;  // that it publishes
  std::atomic<int> requests = 0;
  std::atomic<int> lastRequest = 0;  // stays without an answer until the client is dead; 0: all are answered
  int interrupted = 0;               // kills that left downloads to do

  void answerUnlessLast() {
    // Each request gets a number of its own, from 1. With lastRequest at 4 the fourth waits here
    // while the fifth is still answered; 0 matches none.
    const int request = ++requests;
    while (request == lastRequest) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }

  pid_t start() const {
    return startClient({"--headless", "--fixed-clock", "--frames", "1000000", "--scene", "sync", "--size", "64x64",
                        "--update", update, "--assets", folder / "application", "--data", folder / "data"},
                       folder / "log");
  }
  // Looks in the cache first and then in the shipped files. Where neither has the name, the empty
  // string fails the comparisons.
  std::string load(const std::string& name) const {
    auto bytes = readFile(folder / "data/cache" / name);
    if (!bytes) bytes = readFile(folder / "application" / name);
    return bytes ? std::string(textOf(*bytes)) : std::string();
  }
  std::string log() const { return std::string(textOf(readFile(folder / "log").value_or(Bytes()))); }

  void checkFilesAreWhole() const {
    for (int file = 0; file < files; ++file) {
      std::string content = load("assets/" + nameOf(file));
      bool isWhole = false;
      // Any version up to the newest will do, since a killed update may have replaced some files
      // and not others.
      for (int v = 1; v <= version && !isWhole; ++v) isWhole = content == contentOf(file, v);
      EXPECT_TRUE(isWhole) << nameOf(file) << " after version " << version;
    }
    for (const char* name : {"version.inf", "list.inf"}) EXPECT_TRUE(parseJson(load(name))) << name;
  }

  void play(unsigned seed) {
    std::mt19937 random(seed);
    for (int kill = 0; kill < killsEach; ++kill) {
      ++version;
      requests = 0;
      // From 1 to 10. Each version brings version.inf, list.inf and ten changed files, so the
      // number is always reached; a higher one could leave the loop below waiting for ever.
      lastRequest = 1 + static_cast<int>(random() % 10);  // of twelve at least
      pid_t child = start();
      while (requests < lastRequest) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      // What came with the other answers is being written now.
      std::this_thread::sleep_for(std::chrono::microseconds(random() % 20'000));
      ::kill(child, SIGKILL);
      // The client must be gone before the held answer is released and the files are read, or it
      // could still be writing.
      waitForClient(child);
      lastRequest = 0;
      checkFilesAreWhole();
      // A journal that is still there shows that the kill came while downloads were left.
      if (fs::exists(folder / "data/cache/update.inf")) ++interrupted;
    }
    // lastRequest is 0 by now, so this start gets all its answers and must finish what the kills
    // left undone.
    EXPECT_EQ(waitForClient(start()), 0) << log();
    for (int file = 0; file < files; ++file) {
      EXPECT_EQ(load("assets/" + nameOf(file)), contentOf(file, version)) << nameOf(file);
    }
    EXPECT_EQ(load("version.inf"), versionFile(version));
    EXPECT_FALSE(fs::exists(folder / "data/cache/update.inf"));
  }
};

}  // namespace

TEST(Killed, TheClientStartsAgain) {
  const TemporaryFolder folder;
  httplib::Server server;
  // A held answer occupies its thread until the client is dead, so there are four threads per
  // player to serve the other requests.
  server.new_task_queue = [] { return new httplib::ThreadPool(4 * players); };
  int port = server.bind_to_any_port("127.0.0.1");
  Player all[players];
  for (int i = 0; i < players; ++i) {
    Player& player = all[i];
    player.folder = folder / std::to_string(i);
    player.update = fmt::format("http://127.0.0.1:{}/{}", port, i);
    writeFile(player.folder / "application/version.inf", bytesOf(versionFile(1)));
    writeFile(player.folder / "application/list.inf", bytesOf(listFile(1, player.update + "/files")));
    for (int file = 0; file < files; ++file) {
      writeFile(player.folder / "application/assets" / nameOf(file), bytesOf(contentOf(file, 1)));
    }
  }
  // The pattern takes a single digit for the player, which limits their number to ten.
  server.Get(R"(/(\d)/tank\.php)", [&](const httplib::Request& request, httplib::Response& response) {
    Player& player = all[std::stoi(request.matches[1])];
    player.answerUnlessLast();
    response.set_content(request.get_param_value("inf") == "version.inf"
                             ? versionFile(player.version)
                             : listFile(player.version, player.update + "/files"),
                         "text/plain");
  });
  server.Get(R"(/(\d)/files/(.*))", [&](const httplib::Request& request, httplib::Response& response) {
    Player& player = all[std::stoi(request.matches[1])];
    player.answerUnlessLast();
    for (int file = 0; file < files; ++file) {
      if (nameOf(file) != request.matches[2]) continue;
      response.set_content(contentOf(file, player.version), "text/plain");
      return;
    }
    response.status = 404;
  });
  std::thread serving([&] { server.listen_after_bind(); });
  std::vector<std::thread> playing;
  // Fixed seeds give each player the same random numbers in every run; the exact moment of a kill
  // still depends on the machine.
  for (int i = 0; i < players; ++i) playing.emplace_back([&, i] { all[i].play(static_cast<unsigned>(i + 1)); });
  for (auto& thread : playing) thread.join();
  int interrupted = 0;
  for (const Player& player : all) interrupted += player.interrupted;
  // With 25 kills for each of 4 players, more than 20 of the 100 must have interrupted a download;
  // with 3 each, more than 2 of 12.
  EXPECT_GT(interrupted, players * killsEach / 5);  // or the moments prove little
  // The server stops only after all players have finished, as their last starts still need it.
  server.stop();
  serving.join();
}

}  // namespace karvo
