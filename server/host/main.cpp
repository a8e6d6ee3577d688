/*
 * Reads the command line and then does one of two things: with a map given it plays a single
 * battle between robots and exits, otherwise it starts the host and serves until that is told to
 * end. The exit code of the host is 0 only if it ended with its state saved.
 */
#include <CLI/CLI.hpp>
#include <cstdlib>

#include "base/Application.h"
#include "base/Log.h"
#include "server/battle/FastBattle.h"
#include "server/host/Host.h"
#include "system/ApplicationFolder.h"
#include "system/Outputs.h"

using namespace karvo;

namespace {

// A relative or missing XDG_DATA_HOME is passed over in favour of .local/share below HOME.
// getenv() returns null for an unset variable, from which no path may be made, hence the empty
// string.
std::filesystem::path findData() {
  const auto folder = [](const char* variable) { return std::filesystem::path(std::getenv(variable) ?: ""); };
  const auto data = folder("XDG_DATA_HOME");
  return (data.is_absolute() ? data : folder("HOME") / ".local/share") / "karvo" / "host";
}

}  // namespace

int main(int argc, char** argv) {
  secureOutputs();
  CLI::App options("The local host of Karvo: update server, lobby and battles on this machine.");
  HostOptions host;
  FastBattleOptions battle;
  options.add_option("--port", host.port, "of the lobby; 0 takes a free one")->check(CLI::Range(0, 65535));
  options.add_option("--battle-port", host.battlePort, "of the battles")->check(CLI::Range(0, 65535));
  options.add_option("--http-port", host.httpPort, "of the update server")->check(CLI::Range(0, 65535));
  options.add_option("--assets", host.application, "the application folder, which holds assets/");
  options.add_option("--data", host.data, "where the state of all players is kept");
  options.add_option("--log", host.log, "writes every message there, one a line");
  options.add_flag("--no-offers", host.hasNoOffers,
                   "leaves out what comes by itself: offers of the day, robots that join a player's clan");
  options.add_flag("--past-tutorial", host.isPastTutorial, "new accounts need no introduction");
  options.add_option("--seed", host.seed, "makes chance the same every time");
  options.add_option("--battle", battle.map, "plays a battle between robots on this map instead of serving");
  options.add_option("--robots", battle.robots, "how many")->check(CLI::Range(1, 16));
  options.add_option("--fast", battle.seconds, "seconds of the battle, played as fast as it goes")
      ->check(CLI::Range(1, 3600));
  options
      .add_option("--type", battle.type,
                  "the kind of battle: 0 all against all, 1 teams, 2 or 3 find and keep, 9 death match")
      ->check(CLI::IsMember({0, 1, 2, 3, 5, 8, 9}));
  options.add_option("--plot", battle.plot, "draws the way of each tank into a PNG");
  // Returns from main() on wrong options or --help, before anything is opened.
  CLI11_PARSE(options, argc, argv);

  // Has to exist before the Host, whose constructor hands its clock and random numbers to
  // Application::current().
  Application app;
  if (host.application.empty()) host.application = findApplicationFolder();
  if (host.data.empty()) host.data = findData();
  if (!battle.map.empty()) {
    battle.assets = host.application;
    // Without a seed the battle keeps the default of its own options.
    if (host.seed) battle.seed = host.seed;
    return playFastBattle(battle);
  }
  try {
    Host server(host);
    writeLine(stdout, server.readyLine());
    return server.run() ? 0 : 1;
  } catch (const std::runtime_error& error) {
    // Thrown while the host is set up, for instance when the log cannot be opened.
    writeLine(stderr, error.what());
    return 1;
  }
}
