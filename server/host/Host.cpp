/*
 * Sets up the servers in one process and serves in rounds. Each round waits for sockets, signals
 * or typed input, runs commands, lets lobby and battles work, commits the state and only then
 * sends. That order keeps clients from hearing of anything that was not stored.
 */
#include "server/host/Host.h"

#include <poll.h>
#include <signal.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "net/MessageTrace.h"
#include "server/host/Commands.h"
#include "system/Random.h"

namespace karvo {

namespace {

constexpr size_t longestLine = 4096;

// The application owns the clock, so one must exist before a Host is made. The cast gives back the
// derived type, whose `ahead` the "skip" command changes.
HostClock& makeClock() {
  return static_cast<HostClock&>(Application::current()->own<Clock>(std::make_unique<HostClock>()));
}

// Also creates the application's shared Random, and returns the seed so that the battles start
// from the same one.
uint32_t chooseSeed(uint32_t seed) {
  if (seed == 0) seed = std::random_device{}();
  Application::current()->create<Random>(seed);
  return seed;
}

// Ends the host between two rounds. Threads that start later inherit that the signals wait.
int holdSignals() {
  sigset_t set;
  sigemptyset(&set);
  for (const int signal : {SIGTERM, SIGINT}) sigaddset(&set, signal);
  pthread_sigmask(SIG_BLOCK, &set, nullptr);
  signal(SIGTTIN, SIG_IGN);  // a host in the background just has no input
  return signalfd(-1, &set, SFD_NONBLOCK | SFD_CLOEXEC);
}

}  // namespace

Host::Host(const HostOptions& options)
    : clock(makeClock()),
      update(options.application, options.httpPort),
      content(options.application, update.port()),
      world(options.data / "state.json"),
      peers(options.port, 0),
      battles(content, options.battlePort, chooseSeed(options.seed)),
      lobby(content, world, peers, battles) {
  lobby.isPastTutorial = options.isPastTutorial;
  if (!options.log.empty()) startLog(options.log);
  lobby.sales.hasPlan = lobby.isLively = !options.hasNoOffers;
  // Comes before update.start(), so that any thread started there has the signals blocked too.
  signals_ = holdSignals();
  update.start();
}

// The sink writes to log_, so it is taken away before the file closes.
Host::~Host() {
  if (signals_ >= 0) ::close(signals_);
  if (log_) {
    setLogSink({});
    std::fclose(log_);
  }
}

std::string Host::readyLine() const {
  return fmt::format("ready lobby={} battle={} http={}", peers.port(), battles.port(), update.port());
}

void Host::startLog(const std::filesystem::path& file) {
  log_ = std::fopen(file.c_str(), "a");
  if (!log_) throw std::runtime_error("the log cannot be written: " + file.string());
  setLogSink([this](LogLevel, std::string_view text) {
    const int64_t now = clock.milliseconds();
    writeLine(log_, fmt::format("{}.{:03} {}", now / 1000, now % 1000, text));
  });
  peers.onTrace = [](const Peer& peer, const XMO_Interface& message, bool isSent) {
    logInfo("{} role {} {}", isSent ? "to" : "from", peer.role_id, describeMessage(message));
  };
}

bool Host::run() {
  while (!isEnding) {
    // poll() wakes only for files, but battles and delayed messages move on with time, so they
    // need short rounds.
    const bool isBusy = battles.count() > 0 || peers.faults.delay > 0;
    turn(isBusy ? 10 : 200);
  }
  lobby.close();
  return world.save();
}

void Host::turn(int milliseconds) {
  // Signals stay first and standard input second, because both are looked up by index below; the
  // peers append theirs after them.
  std::vector<pollfd> files{{signals_, POLLIN, 0}};
  if (hasInput_) files.push_back({STDIN_FILENO, POLLIN, 0});
  peers.wait(files);
  battles.wait(files);
  ::poll(files.data(), files.size(), milliseconds);
  if (files[0].revents) isEnding = true;
  if (hasInput_ && files[1].revents) readInput();
  peers.receive(clock.milliseconds());
  battles.run(clock.milliseconds());
  lobby.tick();
  // What a client was told must outlive the host.
  if (!world.commit()) {
    if (peers.size() > 0) logError("the state cannot be written; everybody has to go");
    for (const auto& peer : peers.all()) peer->close(true);
    battles.cutAll();  // a paid rebirth may be among the news
  }
  peers.send(clock.milliseconds());
  battles.send(clock.milliseconds());
  for (const auto& report : update.takeReports()) logInfo("{}", report);
}

void Host::readInput() {
  char buffer[1024];
  const ssize_t count = ::read(STDIN_FILENO, buffer, sizeof buffer);
  // At the end of input poll() would report it at once in every round, so it is not watched any
  // more.
  if (count <= 0) {
    hasInput_ = false;
    return;
  }
  input_.append(buffer, static_cast<size_t>(count));
  // Runs each complete line and keeps the rest: "players\nqu" lists the players and leaves "qu"
  // for the next read.
  for (size_t end; (end = input_.find('\n')) != std::string::npos; input_.erase(0, end + 1)) {
    const auto answer = runCommand(*this, std::string_view(input_).substr(0, end));
    std::fwrite(answer.data(), 1, answer.size(), stdout);
    std::fflush(stdout);
  }
  // Only an unfinished line can be left here, and this keeps it from growing without end.
  if (input_.size() > longestLine) input_.clear();
}

}  // namespace karvo
