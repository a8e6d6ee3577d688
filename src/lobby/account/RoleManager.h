#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/requests/NetOp.h"

namespace karvo {

// The logged-in role, the game account that it is bound to, and the account signed in on the device. Once
// a start it checks whether the two accounts agree, and offers to bind or to switch.
class RoleManager {
 public:
  static RoleManager& instance() { return Application::current()->ensure<RoleManager>(); }
  static RoleManager& createInstance() { return Application::current()->create<RoleManager>(); }
  RoleManager();
  ~RoleManager();

  Signal<> signalAccountPage{"RoleManager.accountPage"};  // what the options show of the account changed
  Signal<> signalGameCenter{"RoleManager.gameCenter"};    // signed in to the device's game services

  // Of the logged-in role; 0 and "" while there is none.
  static uint32_t currentRoleID();
  static bool isLogined() { return currentRoleID() != 0; }
  static void clean();  // on log-off

  // The accounts of the device's game services.
  std::string currentGameCenterID;  // bound to the role
  std::string currentGameCenterNickName;
  std::string localGameCenterID;  // signed in on the device
  std::string localGameCenterNickname;
  bool isGameCenterAuthenticated = false;  // the sign-in has ended, one way or the other
  bool isLoadingCompleted = false;         // the lobby is there
  uint32_t check_gc_account_count = 0;     // roles bound to the device's account
  RoleInfo originalRoleInfo;               // the device's own role
  RoleInfo gCRoleInfo;                     // the one bound to the device's account

  bool canCleanGC() const { return !localGameCenterID.empty() && check_gc_account_count > 0; }
  bool hasOriginalRoleInfo() const;  // it can be loaded
  bool hasGCRoleInfo() const;
  bool canShowLogin() const;

  void onPlayerLogin(const std::string& account, uint32_t roleId, const std::string& accountNickname);
  void onGameCenterLogined(const std::string& id, const std::string& nickname);
  void onGameCenterCancel();
  void checkAccountState();
  void reCheckAccountState();  // back in the foreground
  void showNeedBindGC();
  void showBindGC();

  // The buttons of the options screen, and the sign-in button of the main one.
  void bindGC();
  void readGC();
  void loadOriginalRole();
  void showLoadOriginalRole();
  void showCleanGC();
  void showLoginGooglePlay();
  void changeAccountOfChinaAndroid();

 private:
  void onGameCenterLogout();
  void queryAccount(const std::string& account, op::Callback succeed, op::Callback failed);
  void onGetAccountInfoSuccess(std::shared_ptr<XMO_IOS_Account_Info> info);
  void showBindFaile();
  void showReadGCHasBindDialog();
  void showReadGCNoBindDialog();
  void changeAccount(bool willBack2Root);
  void changeRole();
  void switchRole(std::optional<std::string> account);
  void onRoleChanged(const op::Reply& reply);
  void cleanGC();

  uint32_t currentRoleID_ = 0;
  bool isAccountChecked_ = false;
  std::shared_ptr<XMO_IOS_Account_Info> accountInfo_;
  std::unique_ptr<op::NetOp> account_, register_, changeRole_;
  Handle hooks_[3];  // to the device's game services
};

}  // namespace karvo
