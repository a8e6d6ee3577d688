#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

// The requests around a connected Facebook account. A refusal reaches the success callback too, as an
// XMO_Facebook_Friends_Err_S2c.
class SocialOp : public NetOp {
 protected:
  explicit SocialOp(Connection* connection, Callback succeed, Callback failed = {});
  void start(const XMO_Interface& message);
};

class Facebook_Commit : public SocialOp {
 public:
  explicit Facebook_Commit(Connection* connection, Callback succeed = {});
  void commitFriends(const XMO_Facebook_CommitFriends& list);

 protected:
  const Rules& rules() const override;
};

class Facebook_Query : public SocialOp {
 public:
  explicit Facebook_Query(Connection* connection, Callback succeed = {});
  void queryFriendsByPage(uint32_t findex, uint32_t tindex);

 protected:
  const Rules& rules() const override;
};

class Facebook_Obtain : public SocialOp {
 public:
  explicit Facebook_Obtain(Connection* connection, Callback succeed = {}, Callback failed = {});
  void obtainFriendMoney(uint32_t roleID);

 protected:
  const Rules& rules() const override;
};

// Bonuses. Offline, all but the log-out report an empty bonus at once.
class Facebook_Ex : public SocialOp {
 public:
  explicit Facebook_Ex(Connection* connection, Callback succeed = {});
  void check();
  void signin();
  void invite();
  void like();
  void logout();

 protected:
  const Rules& rules() const override;
  void onServerResponsed(const MessagePtr& message) override;

 private:
  bool isAnsweredOffline();
};

}  // namespace karvo::op
