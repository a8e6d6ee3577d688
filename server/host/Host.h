#pragma once

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <string>

#include "server/host/BattleHost.h"
#include "server/lobby/Lobby.h"
#include "server/update/UpdateServer.h"
#include "system/Clock.h"

namespace karvo {

struct HostOptions {
  int port = 8104;
  int battlePort = 8105;
  int httpPort = 8106;
  std::filesystem::path application;  // holds assets/
  std::filesystem::path data;
  std::filesystem::path log;    // "": only what went wrong, to standard error
  bool hasNoOffers = false;     // but for those that a command adds
  bool isPastTutorial = false;  // new accounts have been through it
  uint32_t seed = 0;            // 0: another one each time
};

// The system's clock, which testers may put forward.
class HostClock : public SystemClock {
 public:
  int64_t wallMilliseconds() const override { return SystemClock::wallMilliseconds() + ahead; }
  int64_t ahead = 0;
};

// Update server, lobby and battles in one process.
class Host {
 public:
  // Throws std::runtime_error where a port is taken, or tables or state cannot be read.
  explicit Host(const HostOptions& options);
  ~Host();

  // "ready lobby=PORT battle=PORT http=PORT"
  std::string readyLine() const;
  // Serves until it is told to end, by a signal or by `isEnding`. False when the state could not be saved.
  bool run();
  // One round: waits at most so many milliseconds for something to do.
  void turn(int milliseconds);

  bool isEnding = false;
  HostClock& clock;
  UpdateServer update;
  Content content;
  HostWorld world;
  Peers peers;
  BattleHost battles;
  Lobby lobby;

 private:
  void readInput();
  void startLog(const std::filesystem::path& file);

  int signals_ = -1;
  bool hasInput_ = true;
  std::string input_;
  std::FILE* log_ = nullptr;
};

}  // namespace karvo
