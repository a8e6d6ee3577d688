#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

// Fetches the whole player record. Sends at once.
class Attribute : public NetOp {
 public:
  explicit Attribute(Connection* connection, uint32_t session = 0, Callback succeed = {}, Callback failed = {},
                     bool ignoreNetworkError = true);
  void retry();

 protected:
  const Rules& rules() const override;

 private:
  uint32_t session_;
};

class UserInfo : public NetOp {
 public:
  explicit UserInfo(Connection* connection, bool ignoreNetworkError = true);
  void changeInfo(const std::string& nickname, const std::string& nationality, Callback succeed = {},
                  Callback failed = {});
  void changeSignInfo(const std::string& signature, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

// Stores the player's flag bits on the server. Sends at once.
class RoleFlags : public NetOp {
 public:
  static constexpr uint32_t ARMY_AVATAR_SHOWED = 1;
  static constexpr uint32_t CUSTOM_AVATAR_SHOWED = 2;
  static constexpr uint32_t FREE_ENERGY_COMMING = 4;
  static constexpr uint32_t FREE_ENERGY_GONE = 8;
  static constexpr uint32_t SHOW_UNLOCK_ACHIEVEMENT = 32;
  static constexpr uint32_t FREE_CHANGE_NICKNAME = 64;
  static constexpr uint32_t IS_SHOW_TECH_GAME_STEP = 128;
  static constexpr uint32_t IS_SHOW_TECH_BATTLE_TIPS = 512;
  static constexpr uint32_t IS_SHOW_DM_TIPS = 1024;

  RoleFlags(Connection* connection, uint32_t flags, Callback succeed = {}, Callback failed = {});
  void retry();

 protected:
  const Rules& rules() const override;

 private:
  uint32_t flags_;
};

// Stores the name of the player's tutorial step on the server. Sends at once.
class GameStep : public NetOp {
 public:
  GameStep(Connection* connection, std::string step, Callback succeed = {}, Callback failed = {});
  void retry();

 protected:
  const Rules& rules() const override;

 private:
  std::string step_;
};

// The statistics of a role.
class StateData : public NetOp {
 public:
  explicit StateData(Connection* connection, Callback succeed = {}, Callback failed = {},
                     bool ignoreNetworkError = true);
  void requestStateData(uint32_t roleID, bool isSeason);

 protected:
  const Rules& rules() const override;
  void onServerResponsed(const MessagePtr& message) override;

 private:
  uint32_t roleID_ = 0;
};

// What arrived while the player was away. Sends at once.
class OfflineMessage : public NetOp {
 public:
  explicit OfflineMessage(Connection* connection, Callback succeed = {}, Callback failed = {},
                          bool ignoreNetworkError = true);

 protected:
  const Rules& rules() const override;
};

}  // namespace karvo::op
