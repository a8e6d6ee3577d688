/*
 * Carries what the player does in the social network to the lobby server and applies what it
 * grants. Bonus requests and friend requests wait in two separate queues; replies about friends go
 * on to SocialFriends, and those that tell which bonuses are left go to SocialIOS. A granted bonus
 * is marked in RunState, its day is stored in LocalData, and the account takes over the new energy
 * or diamonds. With the lobby offline these requests are dropped, not kept for later. Once the
 * lobby is lost forgetRequests has to run, as the flags for pending questions are otherwise
 * lowered only by replies.
 */
#include "lobby/services/social/SocialAccount.h"

#include <algorithm>
#include <chrono>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameTexts.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/Energy.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/services/social/SocialOps.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// Year, month from 0 and day, one after the other: "202502" is the second of January.
std::string today() {
  const auto* clock = Clock::instance();
  if (!clock) return {};
  // The zone is added before the division into days, so the date changes at local midnight: 23:30
  // with an offset of 60 minutes is minute 1470 of the day, past 1440, and counts as the next one.
  const auto minutes = clock->wallMilliseconds() / 60'000 + clock->zoneOffsetMinutes();
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(minutes / 1440))};
  return fmt::format("{}{}{}", int(date.year()), unsigned(date.month()) - 1, unsigned(date.day()));
}

enum SocialBonus { Sign, Invite, Like };

}  // namespace

// The id is set by onFacebookGetUserInfo and cleared at logout, so this also tells whether
// somebody is logged in now.
bool SocialAccount::hasSocialAccount() { return !RunState::instance().localFacebookID.empty(); }

void SocialAccount::loginFaceBook() {
  const auto title = SocialIOS::replaceText(LTString("DIALOG_FACEBOOK_TITLE"));
  auto content = SocialIOS::replaceText(LTString("DIALOG_FACEBOOK_CONTENT"));
  // The loop replaces one occurrence after another until none is left. It ends only because the
  // new name does not contain the old one, and an empty name is kept out since it would be found
  // forever.
  if (configuration().PACKAGE_PLATFORM != 0) {
    // Store channels know the game by its Chinese title.
    const auto& name = LTString("zarn");
    while (!name.empty() && content.find(name) != std::string::npos) content = replaceFirst(content, name, "卡沃坦克");
  }
  Presenter::instance().createDialog(
      {.content = "DIALOG_FACEBOOK_CONTENT", .title = title, .message = std::move(content), .yes = [] {
         SocialAccount::instance().loginFacebook();
       }});
}

void SocialAccount::loginFacebook() {
  if (SocialIOS::isSupported()) SocialIOS::login();
}

// An operation lives until the next one starts after its reply.
void SocialAccount::startSocial(std::unique_ptr<op::NetOp> operation) {
  constexpr size_t most = 8;
  // Finished operations go first, so that the limit counts those still waiting. If eight wait, the
  // oldest is given up for the newcomer.
  std::erase_if(socialOps_, [](const auto& one) { return !one->isListening(); });
  if (socialOps_.size() >= most) socialOps_.erase(socialOps_.begin());
  socialOps_.push_back(std::move(operation));
}

// Only remembers who it is; onFacebookLogined also asks for the bonus.
void SocialAccount::onFacebookGetUserInfo(const std::string& id, const std::string& name) {
  RunState::instance().localFacebookID = id;
  RunState::instance().localFacebookNickname = name;
}

// ---- Bonuses

namespace {

bool isLobbyOnline() {
  const auto* lobby = SessionManager::lobby();
  return lobby && lobby->isOnline();
}

}  // namespace

// Offline the server would count nothing, so nothing is asked.
void SocialAccount::askForBonus(BonusRequest request, op::Callback answered) {
  if (!isLobbyOnline()) return;
  bonusRequests_.add(
      [request](op::Callback done) {
        // The lobby is looked up when the queue calls this, not when the request was added. The
        // member pointer lets one body serve sign-in, invitation, like, check and logout.
        auto operation = std::make_unique<op::Facebook_Ex>(SessionManager::lobby(), std::move(done));
        std::invoke(request, *operation);
        return operation;
      },
      std::move(answered));
}

void SocialAccount::onFacebookLogined(const std::string& id, const std::string& name) {
  onFacebookGetUserInfo(id, name);
  askForBonus(&op::Facebook_Ex::signin, [this](const op::Reply& reply) { onSocialBonus(Sign, reply); });
  AnalyticsIOS::connectToFacebook();
}

void SocialAccount::onFacebookInvited() {
  askForBonus(&op::Facebook_Ex::invite, [this](const op::Reply& reply) { onSocialBonus(Invite, reply); });
}

void SocialAccount::onFacebookLiked() {
  askForBonus(&op::Facebook_Ex::like, [this](const op::Reply& reply) { onSocialBonus(Like, reply); });
}

// Books one bonus. The flag and the day are set even if the amount is zero, since the server has
// answered for that day; a reply without the bonus packet changes nothing.
void SocialAccount::onSocialBonus(int kind, const op::Reply& reply) {
  const auto bonus = reply.as<XMO_Facebook_Bonus>();
  if (!bonus) return;
  auto& run = RunState::instance();
  auto& highLights = HighLights::instance();
  const uint32_t serial = bonus->role_message_id;
  if (kind == Invite) {
    run.isFacebookInviteBonusReceived = true;
    LocalData::saveString(LocalData::LAST_FACEBOOK_INVITE_BONUS, today());
    if (bonus->bonus_energy > 0 && PlayerAccount::player()) {
      constexpr uint32_t most = 10;
      const uint32_t energy = PlayerAccount::player()->energy;
      highLights.createHighLight("number.fuel", bonus->bonus_energy);
      // The bonus fills up to 10 but never takes away what is above: 8 and 5 give 10, 3 and 5 give
      // 8, and 12 stays 12.
      Energy::instance().setEnergy(std::max(energy, std::min(energy + bonus->bonus_energy, most)), serial);
    }
  } else {
    const bool isSign = kind == Sign;
    (isSign ? run.isFacebookSignBonusReceived : run.isFacebookLikeBonusReceived) = true;
    LocalData::saveString(isSign ? LocalData::LAST_FACEBOOK_SIGNIN_BONUS : LocalData::LAST_FACEBOOK_LIKE_BONUS,
                          today());
    // The two bonuses come in separate fields of the same packet.
    const uint32_t diamonds = isSign ? bonus->bonus_money : bonus->bonus_like_money;
    if (diamonds > 0) {
      highLights.createHighLight("number.diamond", diamonds);
      AnalyticsIOS::logEvent_GemsEarned(diamonds, isSign ? "Facebook login" : "Facebook like");
      // The server's total is taken over as it is. Adding the bonus to the local number could
      // count it twice or miss another change.
      PlayerAccount::instance().setDiamond(bonus->current_money, serial);
      if (isSign) run.isFacebookLikeBonusReceived = false;  // the like bonus is offered now
    }
  }
  // Asks what is left now that this one is used up.
  SocialIOS::checkBonus();
}

void SocialAccount::checkBonus() {
  // The order matters: offline the function leaves before the flag is raised, since no reply would
  // come to lower it. While one check waits, further ones are left out.
  if (!isLobbyOnline() || std::exchange(isBonusCheckDue_, true)) return;
  askForBonus(&op::Facebook_Ex::check, [this](const op::Reply& reply) {
    // Lowered before the reply is handed on, so that a check asked for meanwhile is not swallowed.
    isBonusCheckDue_ = false;
    SocialIOS::takeBonuses(reply.message);
  });
}

void SocialAccount::onFacebookLogout() {
  // The id and nickname below are cleared without waiting for the reply, and also when the lobby
  // is offline and nothing was sent.
  askForBonus(&op::Facebook_Ex::logout, [](const op::Reply& reply) { SocialIOS::takeBonuses(reply.message); });
  RunState::instance().localFacebookID.clear();
  RunState::instance().localFacebookNickname.clear();
}

// ---- Friends

// A refusal of one would end all that wait.
void SocialAccount::onFacebookCommitFriends(const XMO_Facebook_CommitFriends& list) {
  if (!isLobbyOnline()) return;
  // The packet is captured by value, because commitFriendListToGameServer empties and refills its
  // own for the next part as soon as this returns.
  friendRequests_.add(
      [list](op::Callback answered) {
        auto commit = std::make_unique<op::Facebook_Commit>(SessionManager::lobby(), std::move(answered));
        commit->commitFriends(list);
        return commit;
      },
      [](const op::Reply& reply) { SocialIOS::friends().addFriendList(reply.message); });
}

void SocialAccount::onFacebookQueryFriendsByPage(uint32_t from, uint32_t to) {
  if (!isLobbyOnline()) return;
  // Raised until the reply, so that SocialFriends::takePage does not ask for a ranking while one
  // is on its way.
  isAskingForFriends_ = true;
  friendRequests_.add(
      [=](op::Callback answered) {
        auto query = std::make_unique<op::Facebook_Query>(SessionManager::lobby(), std::move(answered));
        query->queryFriendsByPage(from, to);
        return query;
      },
      [this](const op::Reply& reply) {
        // Lowered first: addFriendPageList sends signalPage, and whoever listens should find the
        // question answered.
        isAskingForFriends_ = false;
        SocialIOS::friends().addFriendPageList(reply.message);
      });
}

void SocialAccount::onFacebookObtainFriendMoney(uint32_t roleId) {
  if (!isLobbyOnline()) return;
  friendRequests_.add(
      [=](op::Callback answered) {
        auto obtain = std::make_unique<op::Facebook_Obtain>(SessionManager::lobby(), std::move(answered));
        obtain->obtainFriendMoney(roleId);
        return obtain;
      },
      [=](const op::Reply& reply) { SocialIOS::friends().handleObtainFinish(roleId, reply.message); });
}

// Replies to cleared requests no longer come, so the flags are lowered by hand. Left up,
// isBonusCheckDue_ would stop each later check and isAskingForFriends_ each refresh of the
// ranking.
void SocialAccount::forgetRequests() {
  bonusRequests_.clear();
  friendRequests_.clear();
  isAskingForFriends_ = isBonusCheckDue_ = false;
}

}  // namespace karvo
