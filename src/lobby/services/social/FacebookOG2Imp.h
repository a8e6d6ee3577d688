#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/Handle.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/services/social/SocialProfiles.h"
#include "net/packet/Forward.h"

namespace karvo {

class SocialNetwork;
struct Image;

// The player's account in the social network: the way into it and out, what is posted there, and what it brings.
// Without a network of the device, invented profiles can stand in for one.
class FacebookOG2Imp {
 public:
  FacebookOG2Imp();
  bool isSupported() const { return isSupported_; }

  void login();
  void logout();
  void onEnterMainUI();   // makes sure that the lobby server knows the account
  void forgetProfile();   // the lobby was lost: it is asked for again
  bool waitForProfile();  // a second has passed; true when the wait ended with it

  SocialOffer offer() const;
  void takeBonuses(const XMO_Facebook_Bonus& left);
  std::string findFriendPicture(const std::string& id) const;

  void postMessage(SocialPost post, std::function<void()> done);
  void inviteFriend();
  void inviteFriends(const std::string& message, const Value& friends = {}, const Value& data = {});
  void openPage();
  void offerPhoto(const Image& picture);
  void likePageOnSocial();  // asks the network whether the player likes the page

 private:
  using Answer = std::function<void(const Value&)>;
  bool isLoggedIn() const;
  void nativelogin();
  void loginCallback();
  void fbDidNotLogin();
  void getUserInfo(bool isNew);
  void getFriends();
  void commit(const std::vector<std::string>& friends);
  void connect(const std::optional<SocialProfile>& profile, bool isNew);
  // For the answers to one login: those that come after the next one or a logout are dropped.
  Answer whileLoggedIn(Answer answer);
  // The network, when the player is logged in there; otherwise that begins, and null.
  SocialNetwork* loggedInNetwork();
  void checkPageLiked();
  void postPhoto();

  bool isSupported_ = false;
  std::optional<SocialProfile> myInfo_, testMyInfo_;
  int ticksToWait_ = 0;            // for the profile
  bool isWithoutProfile_ = false;  // it never came: the login is offered again
  bool areBonusesKnown_ = false;
  std::shared_ptr<int> session_ = std::make_shared<int>();
  std::function<void()> postDone_;
  Handle activation_;
};

}  // namespace karvo
