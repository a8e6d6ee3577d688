#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/RequestQueue.h"
#include "net/packet/Forward.h"

namespace karvo {

namespace op {
class Facebook_Ex;
}

// The player's account in a social network, as the lobby server knows it.
class SocialAccount {
 public:
  static SocialAccount& instance() { return Application::current()->ensure<SocialAccount>(); }

  static bool hasSocialAccount();
  void loginFaceBook();  // offers it
  void loginFacebook();
  void onFacebookGetUserInfo(const std::string& id, const std::string& name);
  void onFacebookLogined(const std::string& id, const std::string& name);
  void onFacebookInvited();
  void onFacebookLiked();
  void onFacebookCommitFriends(const XMO_Facebook_CommitFriends& list);
  void onFacebookQueryFriendsByPage(uint32_t from, uint32_t to);
  void onFacebookObtainFriendMoney(uint32_t roleId);
  bool isAskingForFriends() const { return isAskingForFriends_; }
  void onFacebookLogout();
  void checkBonus();      // which of the bonuses can still be had
  void forgetRequests();  // the lobby was lost
  // Friends whose gifts wait.
  void noRewardFund(uint32_t count) { noRewardFund_ = count; }
  uint32_t noRewardFund() const { return hasSocialAccount() ? noRewardFund_ : 0; }
  // Keeps a request that no screen may take with it as it closes: reports, and those above.
  void startSocial(std::unique_ptr<op::NetOp> operation);

 private:
  using BonusRequest = void (op::Facebook_Ex::*)();
  void askForBonus(BonusRequest request, op::Callback answered);
  void onSocialBonus(int kind, const op::Reply& reply);

  uint32_t noRewardFund_ = 0;
  std::vector<std::unique_ptr<op::NetOp>> socialOps_;
  RequestQueue bonusRequests_, friendRequests_;
  bool isAskingForFriends_ = false;
  bool isBonusCheckDue_ = false;  // one that waits tells what all would
};

}  // namespace karvo
