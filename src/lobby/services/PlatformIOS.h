#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/Configuration.h"
#include "base/ConstTypes.h"

namespace karvo {

class Connection;

// The account service of a store channel. Editions without a channel have none: nothing is done, nobody
// is logged in and there are no ids. What a channel offers depends on its number alone.
class PlatformIOS {
 public:
  static bool isSupported();  // the store's service is there; most are found by init

  static void init();
  static void login();
  static void logout();
  static void switchAccount();
  static void quit();
  static void showFloatView();  // the store's toolbar, over the game
  static void hideFloatView();
  static void pushPauseData(int isDeactivated);
  static void onLogin(Connection* connection);  // at the lobby
  static void doAddictionQuery(const std::string& userId, const std::string& token);
  static void commitPlayerInfo(const std::string& /*nickname*/, const std::string& /*rankName*/) {}  // none wants it
  static void submitExtendData(uint32_t roleId, const std::string& name, int level, int zoneId,
                               const std::string& zone);

  // Of the account at the store.
  static std::optional<std::string> open_id();
  static std::optional<std::string> session_id();
  static bool InitSuccess();
  static bool LoginSuccess();
  static void setLoginSuccess(bool isLoggedIn);
  static bool ToBeSwitch();
  static void setToBeSwitch(bool isToBeSwitch);

  static uint32_t platfrom_use_type() { return configuration().PACKAGE_PLATFORM; }
  static bool haveQuitUI() { return isOneOf(bit(1) | bit(6) | bit(14)); }
  static bool haveSwitchAccount() { return isOneOf(bit(1) | bit(9) | bit(15)); }
  static bool haveSwitchAccountText() { return platfrom_use_type() != PLATFORM_SDK_TYPE::PF_DEFALUT; }
  static bool haveFixedSwitchAccount() { return false; }
  static bool useChannelLogoFirst() { return isOneOf(bit(2) | bit(6) | bit(7)); }
  static bool useWithoutRelogin() { return isOneOf(bit(1) | bit(2) | bit(5) | bit(6) | bit(7) | bit(15)); }
  static bool useWithoutSwichAccount() { return isOneOf(bit(2) | bit(15)); }
  static bool usesubmitExendData() { return isOneOf(bit(3) | bit(6) | bit(9) | bit(14)); }
  static bool withoutSinaWeibo() { return true; }

 private:
  static constexpr uint32_t bit(int channel) { return 1u << channel; }
  static bool isOneOf(uint32_t channels) { return channels >> platfrom_use_type() & 1; }
};

}  // namespace karvo
