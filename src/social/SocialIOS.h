#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "consttype/Configuration.h"

namespace karvo {

class UIView;

// The player's social network. A desktop has none: nothing is done, and each question has a fixed answer.
class SocialIOS {
 public:
  using View = std::shared_ptr<UIView>;

  static uint32_t social_use_type() { return configuration().SOCIAL_TYPE; }
  static bool isSupported() { return false; }
  static void login() {}
  static void logout() {}
  static void onEnterMainUI(const View& /*login*/ = {}, const View& /*reward*/ = {},
                            std::function<void()> /*loginChanged*/ = {}, const View& /*invite*/ = {},
                            std::function<void()> /*inviteChanged*/ = {}, const View& /*like*/ = {}) {}
  // The tank and the interface that the GPU draws, as a file among the player's own.
  static void takeScreenShot();
  static void inviteFriend() {}
  static void inviteFriends(const std::string& /*message*/) {}
  static bool isScreenLocked() { return false; }
  static std::string findFriendUid(uint32_t /*roleId*/) { return {}; }
  static std::string findFriendPicture(uint32_t /*roleId*/) { return {}; }
  static void openPage() {}
  static void postMessage(std::function<void()> /*done*/) {}
  static void postMessage_levelUp(std::function<void()> /*done*/) {}
  static void postMessage_rankLevelUp(std::function<void()> /*done*/) {}
  static std::string replaceText(std::string text) { return text; }
  static void checkBonus(bool /*withCallback*/ = true) {}
  static bool onBack() { return false; }
};

}  // namespace karvo
