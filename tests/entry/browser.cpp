/*
 * Starts the real client as a browser device, with an empty asset folder, against a local HTTP
 * server. The server notes each path that is asked for, and the test judges the start by these
 * paths, the exit code and the folders left behind.
 */
#include <gmock/gmock.h>
#include <httplib.h>

#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "system/ByteArray.h"
#include "system/Files.h"
#include "tests/support/ClientProcess.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {

// The game in a browser has no files: what it needs at the start comes from the update server each time.
TEST(Browser, StartsWithWhatTheServerGives) {
  const TemporaryFolder folder;
  std::filesystem::create_directories(folder / "application");
  // httplib answers on threads of its own, so the set needs a lock while the server runs.
  std::mutex mutex;
  std::set<std::string> asked;
  httplib::Server server;
  server.Get(".*", [&](const httplib::Request& request, httplib::Response& response) {
    const std::lock_guard lock(mutex);
    asked.insert(request.path);
    if (request.path == "/assets/data/tank_model.db") {
      response.set_content(R"({"name":"tank_model","version":1,"field":["model_id"],"data":[[1]]})", "text/plain");
    } else {
      // All other files are missing on purpose; the client must still end with 0.
      response.status = 404;
    }
  });
  // Binding before the client starts settles the free port that its address needs.
  const int port = server.bind_to_any_port("127.0.0.1");
  std::thread serving([&] { server.listen_after_bind(); });

  const int code = waitForClient(startClient(
      {"--headless", "--device", "browser", "--frames", "1000000", "--scene", "sync", "--size", "64x64", "--update",
       fmt::format("http://127.0.0.1:{}", port), "--assets", folder / "application", "--data", folder / "data"},
      folder / "log"));
  server.stop();
  // After the join no thread writes to the set any more, and it can be read without the lock.
  serving.join();
  EXPECT_EQ(code, 0) << textOf(readFile(folder / "log").value_or(Bytes()));
  EXPECT_THAT(asked, testing::Contains("/assets/data/language_list.db"));
  EXPECT_THAT(asked, testing::Not(testing::Contains("/tank.php"))) << "it keeps nothing that could be out of date";
  EXPECT_FALSE(std::filesystem::exists(folder / "data/cache")) << "nothing is kept";
}

}  // namespace karvo
