/*
 * Leads the player through the Facebook login and tells the game what came of it. login ends in a
 * request for the profile; connect takes the answer, reports the account to SocialAccount and, for
 * a new login, has the friends fetched and committed to the game server. The progress is kept in
 * ticksToWait_, isWithoutProfile_ and areBonusesKnown_, from which offer picks the button to show.
 * In test mode TestProfiles stands in for the network.
 */
#include "lobby/services/social/FacebookOG2Imp.h"

#include "lobby/GameSettings.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialNetwork.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"

namespace karvo {

namespace {

bool isTest() { return configuration().SOCIAL_WEB_TEST; }

// For the network's own statistics of installs and visits.
void track(SocialNetwork& network, const char* type) {
  const uint32_t role = RoleManager::currentRoleID();
  // Before a role is chosen its id is 0, and nothing is tracked.
  if (role != 0) network.track(std::to_string(role), type, "Morvath");
}

}  // namespace

// Test mode counts as supported even where the device has no network.
FacebookOG2Imp::FacebookOG2Imp() : isSupported_(isTest()) {
  if (isTest()) testMyInfo_ = TestProfiles::chosen();
  auto* network = SocialNetwork::instance();
  if (!network) return;
  isSupported_ = true;
  network->start(socialNames().appID);
  if (!configuration().ENALBE_NANIGANS) return;
  if (AnalyticsIOS::state().isFirstTimeOpenApp) track(*network, "install");
  track(*network, "visit");
}

bool FacebookOG2Imp::isLoggedIn() const {
  if (isTest()) return testMyInfo_.has_value();
  const auto* network = SocialNetwork::instance();
  return network && network->isLoggedIn();
}

FacebookOG2Imp::Answer FacebookOG2Imp::whileLoggedIn(Answer answer) {
  // Holds the session weakly: as soon as session_ gets a new object the old pointer expires and
  // the answer is dropped. The int itself is never read.
  return [session = std::weak_ptr(session_), answer = std::move(answer)](const Value& value) {
    if (!session.expired()) answer(value);
  };
}

SocialNetwork* FacebookOG2Imp::loggedInNetwork() {
  auto* network = SocialNetwork::instance();
  if (network && network->isLoggedIn()) return network;
  nativelogin();
  return nullptr;
}

// ---- In and out

void FacebookOG2Imp::login() {
  if (!isTest()) return nativelogin();
  testMyInfo_ = TestProfiles::choose();
  connect(testMyInfo_, true);
}

void FacebookOG2Imp::nativelogin() {
  auto* network = SocialNetwork::instance();
  if (!network) return;
  // Renewed before logIn, so that the callback holds the new session. Done afterwards, it would
  // expire the callback's own pointer and the login would go unnoticed.
  session_ = std::make_shared<int>();
  network->logOut();
  network->logIn({"user_friends", "user_likes"}, [this, session = std::weak_ptr(session_)] {
    if (!session.expired()) loginCallback();
  });
}

void FacebookOG2Imp::loginCallback() {
  auto* network = SocialNetwork::instance();
  if (!network->isLoggedIn()) return fbDidNotLogin();
  getUserInfo(true);
  // Reading was asked for at the login; the right to post is a separate request that follows it.
  network->askForPublishing({"publish_actions"});
}

void FacebookOG2Imp::fbDidNotLogin() {
  isWithoutProfile_ = true;
  Presenter::instance().createDialog(
      {.content = "DIALOG_GOOGLE_LOGIN_FAILED", .message = "DIALOG_FACEBOOK_LOGIN_FAILED"});
}

void FacebookOG2Imp::logout() {
  if (isTest()) {
    TestProfiles::forget();
  } else if (auto* network = SocialNetwork::instance()) {
    network->logOut();
  }
  // Answers still under way to the old login expire here, so none of them can bring back the
  // profile cleared below.
  session_ = std::make_shared<int>();
  myInfo_ = testMyInfo_ = std::nullopt;
  ticksToWait_ = 0;
  SocialIOS::checkBonus();
  SocialAccount::instance().onFacebookLogout();
  PlayerAccount::instance().setNationality();
}

// ---- The profile

void FacebookOG2Imp::onEnterMainUI() {
  if (!isLoggedIn()) {
    isWithoutProfile_ = true;
    SocialIOS::checkBonus();
  } else if (myInfo_ || isTest()) {
    // A known profile is reported again without a new request. In test mode isLoggedIn has already
    // made sure that testMyInfo_ is set.
    connect(myInfo_ ? myInfo_ : testMyInfo_, false);
  } else {
    getUserInfo(false);
  }
}

void FacebookOG2Imp::getUserInfo(bool isNew) {
  constexpr int patience = 60;
  // The wait is set up before the request, because connect ends it: set afterwards, it would undo
  // an answer that came at once. With one waitForProfile a second the patience is a minute.
  ticksToWait_ = patience;
  isWithoutProfile_ = false;
  SocialNetwork::instance()->graph("me", {}, "GET", whileLoggedIn([this, isNew](const Value& answer) {
                                     connect(SocialProfile::of(answer), isNew);
                                   }));
}

void FacebookOG2Imp::connect(const std::optional<SocialProfile>& profile, bool isNew) {
  ticksToWait_ = 0;
  isWithoutProfile_ = !profile;
  if (profile) {
    myInfo_ = profile;
    auto& account = SocialAccount::instance();
    // The full login is also repeated when the friends haven't been synchronised with the server;
    // otherwise the id and name are enough.
    if (isNew || !SocialIOS::friends().syncServerFinish()) {
      // Keeps offer from showing a bonus until takeBonuses has brought the present ones.
      areBonusesKnown_ = false;
      account.onFacebookLogined(profile->id, profile->name);
      AnalyticsIOS::logEvent_FacebookLogin();
      getFriends();
    } else {
      account.onFacebookGetUserInfo(profile->id, profile->name);
    }
    PlayerAccount::instance().setNationality();  // the player's own picture stands in its place
  }
  SocialIOS::checkBonus();
}

void FacebookOG2Imp::forgetProfile() {
  // Without myInfo_ the next onEnterMainUI asks for the profile again. The session stays, so an
  // answer still under way is taken.
  myInfo_ = std::nullopt;
  ticksToWait_ = 0;
}

bool FacebookOG2Imp::waitForProfile() {
  // 0 means that nothing is awaited and is left before the countdown, which so never falls below
  // it. From 60, the first 59 calls return false and the 60th returns true.
  if (ticksToWait_ == 0 || --ticksToWait_ > 0) return false;
  isWithoutProfile_ = true;
  return true;
}

void FacebookOG2Imp::getFriends() {
  if (isTest()) return commit(TestProfiles::friendsOf(*testMyInfo_));
  const Value& limits = configuration().setting("facebook")["friend_list"];
  // Without configured limits no list is asked for or committed.
  if (!limits) return;
  const Value parameters = Value::Object{{"limit", std::to_string(toUint32(limits["limit_total_commit"].number()))}};
  SocialNetwork::instance()->graph("me/friends", parameters, "GET", whileLoggedIn([this](const Value& answer) {
                                     // Without a list the server would forget those that it knows.
                                     if (!answer["data"].isList()) return;
                                     std::vector<std::string> ids;
                                     for (const Value& one : answer["data"].list()) {
                                       // Entries that give no profile are left out, and the rest
                                       // are still committed.
                                       if (const auto profile = SocialProfile::of(one)) ids.push_back(profile->id);
                                     }
                                     commit(ids);
                                   }));
}

void FacebookOG2Imp::commit(const std::vector<std::string>& ids) {
  auto& friends = SocialIOS::friends();
  // Asked once, so that both steps go by the same answer. When it is no, the known friends stay
  // and the commit is made with an empty list.
  const bool isAllowed = SocialFriends::isAllowCommitFriendList();
  if (isAllowed) friends.forgetFriends();
  friends.commitFriendListToGameServer(isAllowed ? ids : std::vector<std::string>());
}

// Also ids that the server names become an address.
std::string FacebookOG2Imp::findFriendPicture(const std::string& id) const {
  // Tested first, since the id becomes part of the address below; anything else gives an empty
  // text.
  if (!SocialProfile::isId(id)) return {};
  if (!isTest()) return socialNames().graphHost + "/" + id + "/picture";
  const auto profile = TestProfiles::find(id);
  return profile ? profile->picture : std::string();
}

// ---- What the main screen offers

SocialOffer FacebookOG2Imp::offer() const {
  const auto& run = RunState::instance();
  const auto with = [](SocialOffer::Button button, bool isReceived, const char* reward) {
    // A reward already received is offered as 0, so the button can stay without promising
    // diamonds.
    return SocialOffer{button, isReceived ? 0 : GameSettings::whole(reward)};
  };
  const auto login = with(SocialOffer::Login, run.isFacebookSignBonusReceived, "fackbook_login_diamond");
  // The order of these tests decides. While the profile is awaited nothing is offered; without an
  // account or profile the login is; and until the bonuses are known nothing is again.
  if (ticksToWait_ > 0) return {};
  if (!SocialAccount::hasSocialAccount() || isWithoutProfile_) return login;
  if (!areBonusesKnown_) return {};
  if (!run.isFacebookLikeBonusReceived) return with(SocialOffer::Like, false, "fackbook_like_diamond");
  // Reached once the like bonus has been received: with the login bonus still open the login is
  // offered with its reward, and with both received the friends.
  return run.isFacebookSignBonusReceived ? SocialOffer{SocialOffer::Friends} : login;
}

void FacebookOG2Imp::takeBonuses(const XMO_Facebook_Bonus& left) {
  auto& run = RunState::instance();
  // The message holds what can still be had, so 0 means received: a bonus_money of 20 leaves the
  // login bonus open.
  run.isFacebookSignBonusReceived = left.bonus_money == 0;
  run.isFacebookLikeBonusReceived = left.bonus_like_money == 0;
  run.isFacebookInviteBonusReceived = left.bonus_energy == 0;
  areBonusesKnown_ = true;
}

}  // namespace karvo
