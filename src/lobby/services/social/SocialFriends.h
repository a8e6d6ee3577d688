#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/Signal.h"
#include "net/packet/Forward.h"
#include "net/packet/Record.h"

namespace karvo {

// The player's friends in the social network who play too, as the lobby server knows them: their ranking, and the fund
// that they give each other. Times are in seconds.
class SocialFriends {
 public:
  // The server learns who they are, in as many requests as it wants.
  void commitFriendListToGameServer(const std::vector<std::string>& ids);
  static bool isAllowCommitFriendList();
  void forgetFriends() { friends_.clear(); }
  void addFriendList(const MessagePtr& reply);
  // The server has answered to the list; false: it is committed again.
  bool syncServerFinish() const { return syncServerFinish_; }
  void setSyncServerFinish(bool isFinished) { syncServerFinish_ = isFinished; }

  // The places of the ranking from one to the other, counted from 1; signalPage follows.
  void queryFriendsByPage(uint32_t from, uint32_t to);
  void addFriendPageList(const MessagePtr& reply);
  const std::shared_ptr<XMO_Facebook_Friends_S2c>& friendsPage() const { return page_; }
  void forgetPage() { page_ = nullptr; }
  // The id in the network; "" for who is no friend.
  std::string findFriendUid(uint32_t roleId) const;

  // signalGift follows.
  void obtainFriendMoney(uint32_t roleId);
  void handleObtainFinish(uint32_t roleId, const MessagePtr& reply);
  uint32_t cd() const { return cd_; }                    // until the player may collect again
  uint32_t obtain_fund() const { return obtain_fund_; }  // collected since the last such wait
  static uint32_t max_can_obtain_fund();
  bool isReady(const XMO_Facebook_Friends_S2c_list_info& entry) const;  // has something for the player now
  void updateObtainFriendList(int64_t milliseconds);                    // counts the waits down

  // What the server tells unasked.
  void syncFriendPage(const XMO_Facebook_Friends_Change_S2c& change);
  void takePage();  // another ranking: a list that is open asks anew
  void sendSocialHeartMessage() const;

  Signal<const std::string&> signalPage{"SocialFriends.page"};  // the key of what went wrong, or ""
  struct Gift {
    uint32_t roleId = 0, fund = 0;
    std::string error = {};  // a key; also empty where there was nothing to be had
  };
  Signal<const Gift&> signalGift{"SocialFriends.gift"};
  Signal<> signalConflict{"SocialFriends.conflict"};  // somebody else plays with the player's account

 private:
  std::unordered_map<uint32_t, std::string> friends_;  // by their roles
  std::shared_ptr<XMO_Facebook_Friends_S2c> page_;
  bool syncServerFinish_ = false;
  uint32_t cd_ = 0, obtain_fund_ = 0;
};

}  // namespace karvo
