#pragma once

#include <optional>

#include "lobby/requests/NetOp.h"

namespace karvo::op {

// Binds the role to an account. Sends at once.
class Register : public NetOp {
 public:
  // Without a nationality the system's language stands for it.
  explicit Register(Connection* connection, std::string accountName = {}, std::string accountPassword = {},
                    std::string nationality = {}, std::string gcNickname = {}, Callback succeed = {},
                    Callback failed = {}, bool ignoreNetworkError = true);

 protected:
  const Rules& rules() const override;
  void onServerResponsed(const MessagePtr& message) override;

 private:
  std::string accountName_;
  std::string accountPassword_;
};

// Switches to the role of another account, or without a name back to the device's own. Sends at once.
class ChangeRole : public NetOp {
 public:
  explicit ChangeRole(Connection* connection, std::optional<std::string> accountName = "", Callback succeed = {},
                      Callback failed = {}, bool ignoreNetworkError = true);

 protected:
  const Rules& rules() const override;
};

// Asks which role belongs to a game-services player. Sends at once.
class AccountIOS : public NetOp {
 public:
  AccountIOS(Connection* connection, const std::string& gameCenterID, Callback succeed = {}, Callback failed = {},
             bool ignoreNetworkError = true);

 protected:
  const Rules& rules() const override;
};

// Counts, and clears, the roles bound to a game-services account.
class GcOp : public NetOp {
 public:
  explicit GcOp(Connection* connection, bool ignoreNetworkError = true);
  void checkGc(const std::string& account, Callback succeed = {}, Callback failed = {});
  void cleanGc(const std::string& account, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

// Claims the starter diamonds (0) or the starter fund (1).
class Rookie : public NetOp {
 public:
  explicit Rookie(Connection* connection, bool ignoreNetworkError = true);
  void getRookieMoney(uint32_t type, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
  void onServerResponsed(const MessagePtr& message) override;

 private:
  uint32_t type_ = 0;
};

}  // namespace karvo::op
