/*
 * Keeps the player's friends from the social network, their ranking page and the fund they give,
 * all in the form in which the lobby server sends them. Requests go out through SocialAccount,
 * whose callbacks bring the replies back to the add and handle methods here; the page and the gift
 * are then announced by signals. friends_ maps roles to network ids and is filled both by
 * committed lists and by pages. The waits run down locally in updateObtainFriendList between the
 * server's messages.
 */
#include "lobby/services/social/SocialFriends.h"

#include <algorithm>

#include "base/Configuration.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/services/social/SocialAccount.h"
#include "net/Connection.h"
#include "net/ServerLog.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"

namespace karvo {

// ---- Who they are

bool SocialFriends::isAllowCommitFriendList() {
  return configuration().setting("facebook")["friend_list"]["allow_commit"].truth();
}

void SocialFriends::commitFriendListToGameServer(const std::vector<std::string>& ids) {
  auto& account = SocialAccount::instance();
  XMO_Facebook_CommitFriends request;
  request.role_id = RoleManager::currentRoleID();
  request.facebook_id = RunState::instance().localFacebookID;
  // An empty list still goes out once, before the limits are looked at.
  if (ids.empty()) return account.onFacebookCommitFriends(request);

  const Value& limits = configuration().setting("facebook")["friend_list"];
  if (!limits) return;
  const auto each = toUint32(limits["limit_per_commit"].number());
  const size_t sent = std::min<size_t>(ids.size(), toUint32(limits["limit_total_commit"].number()));
  // With zero the loop below would count each packet as full at once and send the ids one by one.
  if (each == 0) {
    return ServerLog::pushLog(ServerLog::TYPE_WRONG, "FackbookIOS", "[CommitFriendsList] The server takes no friends.");
  }
  for (size_t i = 0; i < sent; ++i) {
    request.list.push_back({ids[i]});
    // Goes on collecting until the packet is full or the last id is in. With 130 ids, 50 per
    // packet and 120 in total, packets of 50, 50 and 20 go out, the second and third with
    // oper_mode 1, and the log tells 120/130.
    if (request.list.size() < each && i + 1 < sent) continue;
    account.onFacebookCommitFriends(request);
    request.list.clear();
    request.oper_mode = 1;  // to those before
  }
  if (sent < ids.size()) {
    ServerLog::pushLog(ServerLog::TYPE_WRONG, "FackbookIOS",
                       fmt::format("[CommitFriendsList] Friends number is through to limit count, client did not send "
                                   "full list to server. ({}/{})",
                                   sent, ids.size()));
  }
}

void SocialFriends::addFriendList(const MessagePtr& reply) {
  const auto list = as<XMO_Facebook_CommitFriends_S2c>(reply);
  if (!list) return;  // refused; the next visit to the main screen tries again
  syncServerFinish_ = true;
  cd_ = list->cd;
  obtain_fund_ = list->obtain_fund;
  // Adds to what is there, as one list may be answered in several parts; a role already known
  // keeps its id.
  for (const auto& one : list->list) friends_.try_emplace(one.role_id, one.facebook_id);
}

std::string SocialFriends::findFriendUid(uint32_t roleId) const {
  // The player's own id comes from the login, so it is found even before a list or page has
  // arrived.
  if (roleId == RoleManager::currentRoleID()) return RunState::instance().localFacebookID;
  const auto found = friends_.find(roleId);
  return found == friends_.end() ? std::string() : found->second;
}

// ---- The ranking

void SocialFriends::queryFriendsByPage(uint32_t from, uint32_t to) {
  SocialAccount::instance().onFacebookQueryFriendsByPage(from, to);
}

void SocialFriends::addFriendPageList(const MessagePtr& reply) {
  // A refusal leaves no page, so an older ranking is gone as well.
  page_ = as<XMO_Facebook_Friends_S2c>(reply);
  std::string error;
  if (page_) {
    auto& list = page_->list;
    // Highest exploit first, with equal ones left in the server's order. It has to come before the
    // rank, which is the place in the sorted list: found at index 2, the player is third. If the
    // player is not in the list, the server's rank stays.
    std::ranges::stable_sort(list, std::greater(), &XMO_Facebook_Friends_S2c_list_info::exploit);
    const auto own =
        std::ranges::find(list, RoleManager::currentRoleID(), &XMO_Facebook_Friends_S2c_list_info::role_id);
    if (own != list.end()) page_->rank = static_cast<uint32_t>(own - list.begin()) + 1;
    // Unlike a committed list, a page replaces the friends known so far.
    friends_.clear();
    for (const auto& one : list) friends_.try_emplace(one.role_id, one.facebook_id);
  } else if (const auto refusal = as<XMO_Facebook_Friends_Err_S2c>(reply)) {
    error = refusal->error_str;
  }
  signalPage.execute(error);
}

void SocialFriends::takePage() {
  // A question under way will bring the ranking anyway, and a closed screen has nothing to renew.
  if (SocialAccount::instance().isAskingForFriends() || !Presenter::instance().isOpen(Screen::Friend)) return;
  Presenter::instance().open(Screen::Friend);
}

void SocialFriends::syncFriendPage(const XMO_Facebook_Friends_Change_S2c& change) {
  if (!page_) return;
  for (auto& entry : page_->list) {
    if (entry.role_id != change.role_id) continue;
    entry.cd = change.cd;
    entry.fund = change.fund;
  }
  // The player's own fund stands on the page itself, apart from the entries.
  if (change.role_id == RoleManager::currentRoleID()) page_->fund = change.fund;
}

void SocialFriends::sendSocialHeartMessage() const {
  auto* lobby = SessionManager::lobby();
  if (page_ && lobby && lobby->isOnline()) lobby->sendMessage(XMO_Facebook_Friends_Heartbeat_C2s());
}

// ---- Gifts

void SocialFriends::obtainFriendMoney(uint32_t roleId) {
  SocialAccount::instance().onFacebookObtainFriendMoney(roleId);
}

// The signal is sent in each case, so whoever waits for the gift gets an end to it: with a fund,
// with an error key, or with neither. The account is touched only if money came.
void SocialFriends::handleObtainFinish(uint32_t roleId, const MessagePtr& reply) {
  Gift gift{.roleId = roleId};
  if (const auto given = as<XMO_Facebook_Friends_Fund_Add_S2c>(reply)) {
    cd_ = given->cd;
    obtain_fund_ = given->obtain_fund;
    gift.fund = given->add_money;
    // Whoever shows the gift refreshes the top bar with it.
    if (gift.fund > 0) PlayerAccount::instance().setFund(given->cur_money, given->role_message_id, false, false);
  } else if (const auto refusal = as<XMO_Facebook_Friends_Err_S2c>(reply)) {
    gift.error = refusal->error_str;
  }
  signalGift.execute(gift);
}

uint32_t SocialFriends::max_can_obtain_fund() {
  const auto* player = PlayerAccount::player();
  return player ? GameTables::ROLE_LEVEL_MAP().find("level_value", player->level).whole("max_can_obtain_fund") : 0;
}

bool SocialFriends::isReady(const XMO_Facebook_Friends_S2c_list_info& entry) const {
  // Both waits must be over, the player's own and the friend's, and nobody collects from himself.
  return cd_ == 0 && entry.cd == 0 && entry.fund > 0 && entry.role_id != RoleManager::currentRoleID();
}

void SocialFriends::updateObtainFriendList(int64_t milliseconds) {
  const auto after = [=](uint32_t seconds) {
    // Rounded down to whole seconds and never below 0: 5 seconds less 1500 milliseconds leave
    // 3500, which is 3. Even a step of 16 milliseconds takes a full second off, so this must not
    // be called every frame. The product is 64 bits wide, since a long wait would not fit into 32.
    return static_cast<uint32_t>(std::max<int64_t>(0, int64_t{1000} * seconds - milliseconds) / 1000);
  };
  if (cd_ > 0) {
    cd_ = after(cd_);
    // The sum collected counts from one wait to the next, so it starts again here.
    if (cd_ == 0) obtain_fund_ = 0;
  }
  if (!page_ || page_->list.empty()) return;
  for (auto& entry : page_->list) entry.cd = after(entry.cd);
  // The waits above run on regardless, but the number of waiting gifts is counted only while the
  // friends' screen is open.
  if (!Presenter::instance().isOpen(Screen::Friend)) return;
  const auto ready = std::ranges::count_if(page_->list, [this](const auto& entry) { return isReady(entry); });
  SocialAccount::instance().noRewardFund(static_cast<uint32_t>(ready));
}

}  // namespace karvo
