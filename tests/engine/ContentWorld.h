/*
 * Gives content tests an Application whose files, clock and network they control, so that
 * downloads and updates can be played through without waiting. A test puts documents into the
 * server table and files into the application or cache folder, then calls turn() to let one
 * frame's worth of answers and timers happen. The addresses asked for and the lines logged are
 * kept for checking afterwards.
 */
#pragma once

#include <gmock/gmock.h>

#include <map>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "base/Reports.h"
#include "engine/resource/AssetFile.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/Timers.h"
#include "tests/support/FakeNetwork.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {

// The game's files in fresh folders, and an update server that answers from a table.
struct ContentWorld {
  explicit ContentWorld(const char* device = "linux") {
    app.create<Files>(folder / "application", folder / "cache", folder / "storage");
    const DeviceProfile& profile = app.create<Device>(device).profile();
    // Set before initialize, which builds the download addresses from it.
    configuration()._updateIp = "update";
    configuration().initialize({.manufacturer = profile.manufacturer,
                                .processorArchitecture = profile.processorArchitecture,
                                .appVersion = "1.1.3"});
    app.ensure<ClientLog>().pushLog = [this](auto&, auto&, auto& text, auto&) { log.push_back(text); };
  }

  // What lies between two frames: answers from the server, then timers.
  void turn() {
    clock.advance(33);
    // Takes the list away before answering. A request that a callback makes lands in the new list
    // and is answered in the next turn, and the loop does not run over a list that grows.
    for (auto& request : std::exchange(network.requests, {})) {
      requests.push_back(request.url);
      auto answer = server.find(documentOf(request.url));
      HttpReply reply;
      // A document that is not in the table gets a 404 that still has a body, so code that looked
      // at the body alone would take the error page for content.
      reply.status = answer == server.end() ? 404 : 200;
      reply.body = bytesOf(answer == server.end() ? "<html>not found</html>" : answer->second);
      request.done(std::move(reply));
    }
    timers.run();
    Graveyard::empty();
  }
  void turn(int times) {
    for (int i = 0; i < times; ++i) turn();
  }
  // "version.inf" for the server's documents, the path for files.
  static std::string documentOf(const std::string& url) {
    size_t document = url.rfind("&inf=");
    return document == url.npos ? url.substr(url.find('/', 7) + 1) : url.substr(document + 5);
  }
  std::vector<std::string> takeRequests() {
    std::vector<std::string> documents;
    for (const auto& url : std::exchange(requests, {})) documents.push_back(documentOf(url));
    return documents;
  }

  // Returns void because ASSERT_TRUE leaves the function with a plain return.
  void ship(const std::string& name, std::string_view text) {
    ASSERT_TRUE(writeFile(folder / "application" / name, bytesOf(text)));
  }
  void cache(const std::string& name, std::string_view text) {
    ASSERT_TRUE(writeFile(folder / "cache" / name, bytesOf(text)));
  }
  // A missing file reads as "(none)", which tells it apart from an empty one.
  std::string cached(const std::string& name) {
    auto bytes = readFile(folder / "cache" / name);
    return bytes ? std::string(textOf(*bytes)) : "(none)";
  }

  // Declared before app and so destroyed after it: the services lose their folder last.
  TemporaryFolder folder;
  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Timers& timers = app.create<Timers>();
  FakeNetwork& network = static_cast<FakeNetwork&>(app.own<Network>(std::make_unique<FakeNetwork>()));
  std::map<std::string, std::string> server;
  std::vector<std::string> requests;
  std::vector<std::string> log;
};

}  // namespace karvo
