#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"
#include "base/Value.h"

namespace karvo {

// The device's game services: the player's account there, scores and achievements, and what only they
// know of the device. A desktop has none, and each operation answers as it does without them.
class GameCenterIOS {
 public:
  static bool isSupport() { return false; }
  static std::string bundleID() { return {}; }

  static void authenticateLocalPlayer() {}
  static bool isLogin() { return false; }
  static std::string getLocalPlayerID() { return {}; }
  static std::string getLocalPlayerNickname() { return {}; }
  static void logOut() {}

  static void refreshScores(uint32_t /*exploits*/ = 0) {}
  static void reportAchievement(const std::string& /*id*/, double /*percent*/) {}
  static void showStandardAchievements() {}
  static void showLeaderboard() {}

  static std::string buildModel() { return {}; }
  static std::string getVersionName() { return {}; }
  static int getCPUNumber() { return 1; }
  static std::string getMacAddress() { return {}; }
  static std::string getAccountNumber() { return {}; }
  static std::string currentReachabilityStatus() { return {}; }
  static void appsFlyerLogin(const std::string& /*userId*/) {}

  // What callers keep here for the whole run.
  struct State {
    uint32_t totalAuthCount = 0;
    bool isScoresReported = false;
    Value gameCenterAchivevment;  // a list once the device gave one
  };
  static State& state() { return Application::current()->ensure<State>(); }
};

// What tells one telephone from another, asked of the same services.
class MacAddressIOS {
 public:
  static std::string getMacAddress() { return {}; }
  static std::string getUUID4Vendor() { return {}; }
  static std::string getAccountNumber() { return {}; }
};

}  // namespace karvo
