#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"
#include "base/Signal.h"
#include "base/Value.h"

namespace karvo {

// The device's game services, Google Play games or Game Center: the player's account there, scores and achievements,
// and what only they know of the device. A desktop has none, and each operation answers as it does without them.
class GameCenterIOS {
 public:
  static bool isSupport();
  static std::string bundleID();  // the application's own, which tells the edition

  // Its end is one of the events below.
  static void authenticateLocalPlayer();
  static bool isLogin();
  static std::string getLocalPlayerID();
  static std::string getLocalPlayerNickname();
  static void logOut();  // only Android lets the game do it

  // Asks for the player's statistics and hands them to the leaderboards, one after the other.
  static void refreshScores(uint32_t exploits = 0);
  static void reportAchievement(const std::string& id, double percent);
  static void showStandardAchievements();
  static void showLeaderboard();

  static std::string buildModel();
  static std::string getVersionName();
  static int getCPUNumber();
  static std::string getMacAddress();
  static std::string getAccountNumber();
  static std::string getUUID4Vendor();  // only on iOS
  static std::string currentReachabilityStatus();
  static void showMessageBox(const std::string& title, const std::string& message, const std::string& button);
  static void appsFlyerLogin(const std::string& userId);

  struct Events {
    // With the player's id and nickname.
    Signal<const std::string&, const std::string&> signedIn{"GameCenterIOS.signedIn"};
    Signal<> refused{"GameCenterIOS.refused"};
    Signal<> signedOut{"GameCenterIOS.signedOut"};
  };
  static Events& events() { return Application::current()->ensure<Events>(); }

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
  static std::string getMacAddress() { return GameCenterIOS::getMacAddress(); }
  static std::string getUUID4Vendor() { return GameCenterIOS::getUUID4Vendor(); }
  static std::string getAccountNumber() { return GameCenterIOS::getAccountNumber(); }
};

}  // namespace karvo
