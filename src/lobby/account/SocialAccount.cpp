/*
 * Connects the player's Facebook account with the lobby server. Sign-in, invitation and like are
 * each reported by an operation, whose reply comes to onSocialBonus, which books the fuel or
 * diamonds and remembers the day. Friend lists and gifts go the same way, but their replies are
 * handed on to SocialIOS. startSocial owns the operations while they run. The id and nickname of
 * the signed-in account are kept in RunState, and an empty id means that there is none.
 */
#include "lobby/account/SocialAccount.h"

#include <algorithm>
#include <chrono>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameTexts.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/SocialOps.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/SocialIOS.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// Year, month from 0 and day, one after the other: "202502" is the second of January.
std::string today() {
  // The zone offset is added before the division into days of 1440 minutes, so the date changes at
  // local midnight. Numbers are not padded: 15 December 2025 gives "20251115". Without a clock the
  // result is empty.
  const auto* clock = Clock::instance();
  if (!clock) return {};
  const auto minutes = clock->wallMilliseconds() / 60'000 + clock->zoneOffsetMinutes();
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(minutes / 1440))};
  return fmt::format("{}{}{}", int(date.year()), unsigned(date.month()) - 1, unsigned(date.day()));
}

// Passed to onSocialBonus as a plain int, where whatever is neither Invite nor Sign is treated as
// Like.
enum SocialBonus { Sign, Invite, Like };

}  // namespace

bool SocialAccount::hasSocialAccount() { return !RunState::instance().localFacebookID.empty(); }

// Only asks the player. The yes button calls loginFacebook, which differs from this name in one
// capital letter and starts the real sign-in.
void SocialAccount::loginFaceBook() {
  const auto title = SocialIOS::replaceText(LTString("DIALOG_FACEBOOK_TITLE"));
  auto content = SocialIOS::replaceText(LTString("DIALOG_FACEBOOK_CONTENT"));
  if (configuration().PACKAGE_PLATFORM != 0) {
    // Store channels know the game by its Chinese title.
    constexpr std::string_view english = "Dravokin";
    while (content.find(english) != std::string::npos) content = replaceFirst(content, english, "卡沃坦克");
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
  // The limit goes by number, not by reply: with eight operations held, a ninth destroys the
  // oldest, whether it was answered or not.
  constexpr size_t most = 8;
  if (socialOps_.size() >= most) socialOps_.erase(socialOps_.begin());
  socialOps_.push_back(std::move(operation));
}

void SocialAccount::onFacebookGetUserInfo(const std::string& id, const std::string& name) {
  RunState::instance().localFacebookID = id;
  RunState::instance().localFacebookNickname = name;
}

void SocialAccount::onFacebookLogined(const std::string& id, const std::string& name) {
  onFacebookGetUserInfo(id, name);
  auto report = std::make_unique<op::Facebook_Ex>(SessionManager::lobby(),
                                                  [this](const op::Reply& reply) { onSocialBonus(Sign, reply); });
  // The request is made before the operation is moved into the list, because report is null after
  // the move.
  report->signin();
  startSocial(std::move(report));
  AnalyticsIOS::connectToFacebook();
}

void SocialAccount::onFacebookInvited() {
  auto report = std::make_unique<op::Facebook_Ex>(SessionManager::lobby(),
                                                  [this](const op::Reply& reply) { onSocialBonus(Invite, reply); });
  report->invite();
  startSocial(std::move(report));
}

void SocialAccount::onFacebookLiked() {
  auto report = std::make_unique<op::Facebook_Ex>(SessionManager::lobby(),
                                                  [this](const op::Reply& reply) { onSocialBonus(Like, reply); });
  report->like();
  startSocial(std::move(report));
}

// Shared by the three reports. A reply without a bonus changes nothing, not even the received
// flags, while a bonus of zero still sets the flag and saves the day.
void SocialAccount::onSocialBonus(int kind, const op::Reply& reply) {
  const auto bonus = reply.as<XMO_Facebook_Bonus>();
  auto* session = SessionManager::lobby();
  // Offline an empty bonus is reported at once; only the server's own counts as received.
  if (!bonus || !session || !session->isOnline()) return;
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
      // The gift fills fuel up to 10 but never takes away what is above that. With 8 and a bonus
      // of 5 the result is 10; with 12 it stays 12, where the inner minimum alone would cut it to
      // 10. The highlight shows the whole bonus in either case.
      Energy::instance().setEnergy(std::max(energy, std::min(energy + bonus->bonus_energy, most)), serial);
    }
  } else {
    const bool isSign = kind == Sign;
    (isSign ? run.isFacebookSignBonusReceived : run.isFacebookLikeBonusReceived) = true;
    LocalData::saveString(isSign ? LocalData::LAST_FACEBOOK_SIGNIN_BONUS : LocalData::LAST_FACEBOOK_LIKE_BONUS,
                          today());
    // The two gifts come in separate fields of the same packet, so the kind of report decides
    // which one is read.
    const uint32_t diamonds = isSign ? bonus->bonus_money : bonus->bonus_like_money;
    if (diamonds > 0) {
      highLights.createHighLight("number.diamond", diamonds);
      AnalyticsIOS::logEvent_GemsEarned(diamonds, isSign ? "Facebook login" : "Facebook like");
      // current_money is set as the new balance, not added to the old one, so diamonds serve only
      // the highlight and the statistics.
      PlayerAccount::instance().setDiamond(bonus->current_money, serial);
      if (isSign) run.isFacebookLikeBonusReceived = false;  // the like bonus is offered now
    }
  }
  SocialIOS::checkBonus();
}

// The reply goes to SocialIOS as the raw message. This callback and those of the next two methods
// capture nothing of this object.
void SocialAccount::onFacebookCommitFriends(const XMO_Facebook_CommitFriends& list) {
  auto commit = std::make_unique<op::Facebook_Commit>(
      SessionManager::lobby(), [](const op::Reply& reply) { SocialIOS::addFriendList(reply.message); });
  commit->commitFriends(list);
  startSocial(std::move(commit));
}

void SocialAccount::onFacebookQueryFriendsByPage(uint32_t from, uint32_t to) {
  auto query = std::make_unique<op::Facebook_Query>(
      SessionManager::lobby(), [](const op::Reply& reply) { SocialIOS::addFriendPageList(reply.message); });
  query->queryFriendsByPage(from, to);
  startSocial(std::move(query));
}

// The caller's failed callback is moved into the operation, so it lives as long as the entry in
// socialOps_.
void SocialAccount::onFacebookObtainFriendMoney(uint32_t roleId, op::Callback failed) {
  auto obtain = std::make_unique<op::Facebook_Obtain>(
      SessionManager::lobby(), [](const op::Reply& reply) { SocialIOS::handleObtainFinish(reply.message); },
      std::move(failed));
  obtain->obtainFriendMoney(roleId);
  startSocial(std::move(obtain));
}

// Reported without a callback, so the local account is forgotten at once, whatever the server
// answers. From then on hasSocialAccount is false.
void SocialAccount::onFacebookLogout() {
  auto report = std::make_unique<op::Facebook_Ex>(SessionManager::lobby());
  report->logout();
  startSocial(std::move(report));
  RunState::instance().localFacebookID.clear();
  RunState::instance().localFacebookNickname.clear();
}

}  // namespace karvo
