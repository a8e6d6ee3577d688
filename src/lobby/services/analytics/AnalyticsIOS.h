#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Value.h"

namespace karvo {

class Connection;

// What the game reports to the analytics services of its edition. A desktop has none that would take it.
class AnalyticsIOS {
 public:
  // A bit for each service: 1 Flurry, 2 Fuseboxx, 4 TalkingData, 8 MobileAppTracker.
  static uint32_t analytics_use_type() { return configuration().ANALYTICS_TYPE; }

  static void initiate(Connection* lobby);  // before anything is sent: what the server says becomes events
  static void init();                       // at each login; the services begin their sessions
  static void terminate();
  static void start(const std::string& account, const std::string& nickname, uint32_t rankLevel);
  static void stop();
  static void connectToFacebook();
  static void buyMedal(const std::string& pack, uint32_t diamonds);
  static void trackPlayLevelUp();
  static void onLogEvent(const std::string& event, const Value& parameters = {});  // where all events end

  static void onPlayerRevive(double secondsLeft, uint32_t diamonds);  // told with the battle's result
  static void logEvent_Burstly_EnterOfferWall();
  static void logEvent_Burstly_LeaveOfferWall();
  static void logEvent_Burstly_EarnDiamonds(uint32_t earned, uint32_t total);
  static void logEvent_FacebookLogin();
  static void logEvent_FacebookInvited(bool isCancelled = false);
  static void logEvent_FacebookPost(const std::string& type, bool isCancelled = false);
  static void logEvent_FacebookLikePage(bool isCancelled = false);
  static void logEvent_QuitBattle();
  static void logEvent_GemsSpent(uint32_t gems, const std::string& item);
  static void logEvent_GemsEarned(uint32_t gems, const std::string& item);
  static void logEvent_CashSpent(uint32_t cash, const std::string& upgradeType = {}, uint32_t upgradeLevel = 0,
                                 const std::string& tank = {});
  static void logEvent_CashEarned(uint32_t cash, const std::string& item);
  static void logError_Crash(const std::string& name, const std::string& description);
  static void logClickFacebookTournaments();
  static void logClickDailyChallenges();
  static void logClickMainMenuTournaments();
  static void logClickMainMenuStats();
  static void logClickMainMenuShowroom();
  static void logClickActivityClose(int picturesLeft);
  static void onLoadingStart();
  static void onLoadingComplete();
  static void onDownloadingStart();
  static void onDownloadingComplete();

  // What callers keep here: the battle being joined, and marks of the run.
  struct State {
    uint32_t currentBattleMapId = 0;
    std::string currentBattleType;       // "Team", "Free For All" or "FandK"
    uint32_t currentBattleTypeUint = 0;  // 1, 2 or 3
    bool bIsInitate = false;
    bool isFirstTimeOpenApp = false;
  };
  static State& state() { return Application::current()->ensure<State>(); }
};

}  // namespace karvo
