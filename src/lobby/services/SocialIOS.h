#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "base/Configuration.h"
#include "net/packet/Record.h"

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
  static void onLeaveMainUI() {}  // forgets what the line above gave it
  // The tank and the interface that the GPU draws, as a file among the player's own.
  static void takeScreenShot();
  static void inviteFriend() {}
  static void inviteFriends(const std::string& /*message*/) {}
  static bool isScreenLocked() { return false; }
  static std::string findFriendUid(uint32_t /*roleId*/) { return {}; }
  static std::string findFriendPicture(uint32_t /*roleId*/) { return {}; }
  // The friends on it who play too, as the lobby server tells of them: the reply to the list that was committed, to
  // the question for a page and to the collecting of a gift. A refusal comes as an XMO_Facebook_Friends_Err_S2c.
  static void addFriendList(const MessagePtr& /*reply*/) {}
  static void addFriendPageList(const MessagePtr& /*reply*/) {}
  static void handleObtainFinish(const MessagePtr& /*reply*/) {}
  // Whether the server has the list of friends; false: it is committed again.
  static bool syncServerFinish() { return false; }
  static void syncServerFinish(bool /*isFinished*/) {}
  static void updateObtainFriendList(int64_t /*milliseconds*/) {}  // counts the waits for gifts down
  static void openPage() {}
  static void postMessage(std::function<void()> /*done*/) {}
  static void postMessage_levelUp(std::function<void()> /*done*/) {}
  static void postMessage_rankLevelUp(std::function<void()> /*done*/) {}
  static std::string replaceText(std::string text) { return text; }
  static void checkBonus(bool /*withCallback*/ = true) {}
  static bool onBack() { return false; }
};

}  // namespace karvo
