#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/Configuration.h"
#include "net/packet/Record.h"

namespace karvo {

class FacebookOG2Imp;
class SocialFriends;

// What the main screen offers of the social network: one thing at a time.
struct SocialOffer {
  enum Button : uint8_t { None, Login, Like, Friends };
  Button button = None;
  uint32_t diamonds = 0;  // to be earned with it
  bool operator==(const SocialOffer&) const = default;
};

// What the player tells the others there.
enum class SocialPost : uint8_t { Battle, LevelUp, RankUp };

// The player's social network. Where there is none, nothing is done, and each question has a fixed answer.
class SocialIOS {
 public:
  static uint32_t social_use_type() { return configuration().SOCIAL_TYPE; }
  static bool isSupported();
  static void login();
  static void logout();
  static void onEnterMainUI();
  static SocialOffer offer();
  static void checkBonus();  // which bonuses can still be earned
  static void takeBonuses(const MessagePtr& left);

  static void inviteFriend();
  static void inviteFriends(const std::string& message);
  static void openPage();  // the game's own, to be liked
  static void postMessage(std::function<void()> done, SocialPost post = SocialPost::Battle);
  static void postMessage_levelUp(std::function<void()> done) { postMessage(std::move(done), SocialPost::LevelUp); }
  static void postMessage_rankLevelUp(std::function<void()> done) { postMessage(std::move(done), SocialPost::RankUp); }
  // The tank and the interface that the GPU draws, as a file among the player's own, and then perhaps for the others.
  static void takeScreenShot();

  static SocialFriends& friends();  // who play too
  static std::string findFriendUid(uint32_t roleId);
  static std::string findFriendPicture(uint32_t roleId);
  static void updateObtainFriendList(int64_t milliseconds);  // each second
  static void onLobbyLost();

  // The network's name in it; the only one that there is stands there already.
  static std::string replaceText(std::string text) { return text; }
  static bool isScreenLocked() { return false; }
  static bool onBack() { return false; }
  static void pause();  // the game ends

 private:
  static FacebookOG2Imp* implementor();  // null where the network is none or not there
};

}  // namespace karvo
