#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

class RequestTable;

// The login and what the first screen waits for, the ways a session ends, and the game in the background.
class LobbySession {
 public:
  static LobbySession& instance() { return Application::current()->ensure<LobbySession>(); }
  static void addRequests(RequestTable& table);  // the rows of this theme, in GameRequests.cpp

  // Hears the connections, the battle and the device. The session manager and the event centre must be there.
  void addEventListener();
  // False when the game starts anew, which may end whoever asks.
  bool update();

  // Asks for a new start, which the next update in the foreground makes.
  static void back2Root();
  static void back2RootNew();
  // The same after a second of the waiting view. A try that fails at once would look as if nothing had happened.
  static void connectAgain();
  static void onPlayerLogoff(const std::string& reason = {});

  // Logging in, and the six pieces of information that the first screen waits for.
  void login();
  void getPlayerInformation();
  void takeLogin(const XMO_Login_Succeed& login);
  void takeRecord(const Shared<XMO_Attribute_Info_200>& player);
  void takeOfflineMessages(const XMO_Offline_Message& messages);
  bool isAllInfomationFinish() const { return informationCount_ >= INFORMATION_COUNT; }
  bool haveGetAllInformation() const;
  bool haveOfflineMessages = false;  // they were fetched
  bool needSubmitExtendData = false;
  Shared<XMO_PingResult> pingResult;  // leaves once a role is logged in

  void onGameActive();
  void onGameDeActive();
  void onGameloadNetError(const std::string& text);
  void OutGame();  // the back key at the top level
  bool isGameDeactived = false;
  bool isGameJustBackFromDeActive = false;

  // News of the game itself, and its pages in the edition's store.
  Shared<XMO_Update_Info> updateInfos;  // null before it came
  bool needShowOptionUserInfoPrompt = false;
  bool needShowOptionNewsPrompt = false;
  std::string update_address() const;
  std::string rate_address() const;
  static void updateGameInAppStore();
  void updateTheGame();  // opens the page where the player gets a new version
  void onQDClicked();
  bool showRateStarLater = false;
  bool showServerNotification();
  void showStarRateDialog();

 private:
  static constexpr uint32_t INFORMATION_COUNT = 6;

  void onLogin();
  void onGamehallNetError(const std::string& key);
  void onGameplayNetError(const std::string& key);
  void onDateException(const std::string& text);
  void confirmBattleError();
  bool isJustBack() const;

  uint32_t informationCount_ = 0;
  bool needsBack2Root_ = false;
  bool soundWaitsForUnlock_ = false;
  std::vector<Handle> hooks_;
  Handle nextTry_;
  Handle rating_;  // waits for the player to come back from the rating page
};

}  // namespace karvo
