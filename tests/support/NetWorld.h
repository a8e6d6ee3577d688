/*
 * Sets up an Application for tests of network code, with a fake clock and network, a fixed random
 * seed and files in a temporary folder. Time stands still until pass() moves it.
 */
#pragma once

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "net/NetHooks.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Random.h"
#include "system/Timers.h"
#include "tests/support/FakeNetwork.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {

// An application whose clock, network, files and chance a test controls.
struct NetWorld {
  NetWorld() {
    app.create<Random>(1u);
    app.create<Files>(folder / "application", folder / "cache", folder / "storage");
  }

  // Second by second, as frames would.
  void pass(int64_t milliseconds) {
    // 2500 milliseconds become steps of 1000, 1000 and 500, with timers run and the Graveyard
    // emptied after each.
    for (; milliseconds > 0; milliseconds -= 1000) {
      clock.advance(std::min<int64_t>(milliseconds, 1000));
      timers.run();
      Graveyard::empty();
    }
  }

  // Declared before app, so it is destroyed after it.
  TemporaryFolder folder;
  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Timers& timers = app.create<Timers>();
  FakeNetwork& network = static_cast<FakeNetwork&>(app.own<Network>(std::make_unique<FakeNetwork>()));
  Configuration& config = configuration();
  NetHooks& hooks = NetHooks::instance();
};

}  // namespace karvo
