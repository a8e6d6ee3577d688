#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"
#include "lobby/requests/GameDataManager.h"

namespace karvo {

class FiniteStateMachine;
class HeadlessPresenter;

// Plays the lobby by text. It takes one line after the other, the next one when the last one's reply is here,
// and prints every callback, every dialog and each change of the player's state.
//
//   TANK_BUY_TYPE 12                 a request by its kind, with its parameters
//   ARMY_CREAT_TYPE "Iron Wolves" 1  texts with spaces, and lists, as in JSON
//   UPGRADE_BUY_TYPE 3 pay=0         the currency of an upgrade
//   yes | no                         answers the newest dialog
//   wait MS                          for what the server sends by itself
//   help                             lists the kinds
//   status, answer, deactivate, activate    the device's services, see Loopbacks; they wait for no lobby
class Console {
 public:
  using Print = std::function<void(const std::string& line)>;
  Console(HeadlessPresenter& presenter, Print print);
  ~Console();

  // The lobby without screens, and battles that are left at once.
  static void addStates(FiniteStateMachine& states);

  void add(std::string_view input);
  void readStandardInput();  // as much as is there
  void close() { isClosed_ = true; }

  // Once a frame. The program's exit code, once all input is used up.
  std::optional<int> update();

 private:
  using Kind = GameDataManager::Kind;

  bool enterLobby();
  bool isAwaiting();
  void run(std::string_view line);
  bool runForDevice(std::string_view line);
  void request(Kind kind, std::string_view parameters);
  void printReply(Kind kind, bool hasSucceeded, const op::Reply& reply);
  void printChanges();
  void printChange(const std::string& path, const Value& before, const Value& after);
  void fail(const std::string& reason);

  HeadlessPresenter& presenter_;
  Print print_;
  std::string input_;
  bool isClosed_ = false;
  bool isReady_ = false;
  bool hasEntered_ = false;  // the lobby, since the last login
  int exitCode_ = 0;
  std::optional<Kind> awaited_;
  int64_t waitsUntil_ = 0;
  std::array<std::string, 5> states_;  // as they were printed last
};

}  // namespace karvo
