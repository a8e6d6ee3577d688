/*
 * Keeps the list of friends that a client commits from its social network, ranks those who play
 * here, and pays out the fund that a player collects from them. A commit ties the account to the
 * player and stores bare account names; `friendsOf` turns them into players anew on each request,
 * so a friend who starts to play later appears by himself. Two clocks limit the gifts: a wait for
 * each friend, and a rest for the player once the most for the level is reached. `settleGifts`
 * clears what has run out and goes before the answers that report them.
 */
#include "server/lobby/chat/Friends.h"

#include <algorithm>
#include <unordered_set>

#include "net/packet/Social.h"
#include "server/lobby/Player.h"
#include "server/lobby/clan/Company.h"

// Friends in a social network: who of them plays, and the fund that they give each other.
namespace karvo {

namespace {

constexpr char unknownAccount[] = "FACEBOOK_ERR_CONFLICT";
constexpr size_t inventedAccounts = 100;  // "facebook0" and so on; each is one of the robots
constexpr uint32_t longestPage = 500;
constexpr uint32_t secondsOfRest = 86'400;
constexpr uint32_t giftsUpToTheMost = 10;

// One to 64 letters, digits, underscores or hyphens. The characters are read as unsigned because
// `isalnum` is undefined for negative values.
bool isAccount(std::string_view id) {
  constexpr size_t longest = 64;
  return !id.empty() && id.size() <= longest &&
         std::ranges::all_of(id, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
}

// Who has which account. A player who took an invented one stands in the robot's place.
using Accounts = std::unordered_map<std::string, StoredPlayer*>;
Accounts accountsOf(HostWorld& world) {
  Accounts accounts;
  size_t robots = 0;
  for (auto& player : world.players) {
    // Assignment lets a real holder replace a robot, while `try_emplace` below never replaces
    // anybody. The robot's number is used up either way, so if a player holds "facebook3", the
    // next robot is still "facebook4". The pointers lead into `world.players` and last only while
    // that list is not rebuilt.
    if (!player.social_id.empty()) accounts[player.social_id] = &player;
    if (player.is_robot && robots < inventedAccounts)
      accounts.try_emplace(fmt::format("facebook{}", robots++), &player);
  }
  return accounts;
}

// ---- Gifts

uint32_t mostGifts(const Lobby& lobby, const StoredPlayer& player) {
  return lobby.content.table("role_level_map").find("level_value", levelOf(lobby, player)).whole("max_can_obtain_fund");
}
uint32_t giftFor(const Lobby& lobby, const StoredPlayer& player) {
  // Rounds up, so that ten gifts are enough to reach the most: 95 gives (95 + 9) / 10 = 10, and 90
  // gives 9.
  return (mostGifts(lobby, player) + giftsUpToTheMost - 1) / giftsUpToTheMost;
}

// What is over counts no more.
void settleGifts(const Lobby& lobby, StoredPlayer& player) {
  std::erase_if(player.social_gifts, [&](const auto& gift) { return gift.next_at <= lobby.now(); });
  // Zero means that no rest has begun. The sum then stays as it is, however long ago the gifts
  // were, and starts again only after a rest.
  if (player.gifts_rest_until == 0 || player.gifts_rest_until > lobby.now()) return;
  player.gifts_rest_until = player.gifts_sum = 0;
}

uint32_t restOf(const Lobby& lobby, const StoredPlayer& player) {
  // The times are unsigned, so the comparison must guard the subtraction; a moment in the past
  // would otherwise wrap to a huge rest.
  return player.gifts_rest_until > lobby.now() ? player.gifts_rest_until - lobby.now() : 0;
}

uint32_t waitFor(const Lobby& lobby, const StoredPlayer& player, uint32_t friendID) {
  const auto gift = std::ranges::find(player.social_gifts, friendID, &StoredGift::role_id);
  return gift != player.social_gifts.end() && gift->next_at > lobby.now() ? gift->next_at - lobby.now() : 0;
}

// ---- Friends

struct Friend {
  std::string account;
  StoredPlayer* player;
};

std::vector<Friend> friendsOf(HostWorld& world, const StoredPlayer& player) {
  const auto accounts = accountsOf(world);
  std::vector<Friend> friends;
  for (const auto& [account] : player.social_friends) {
    // Accounts that nobody plays with are passed over here but stay in the stored list.
    const auto found = accounts.find(account);
    if (found != accounts.end() && found->second != &player) friends.push_back({account, found->second});
  }
  return friends;
}

// The last one to connect with an account has it.
void takeAccount(Lobby& lobby, StoredPlayer& player, const std::string& account) {
  // Earlier holders lose the account and their friends and are told so, which keeps one holder for
  // each account.
  for (auto& other : lobby.world.players) {
    if (&other == &player || other.social_id != account) continue;
    forgetSocialAccount(lobby, other);
    XMO_Facebook_Friends_Elsewhere_Login_S2c notice;
    lobby.send(other, notice);
  }
  player.social_id = account;
}

void onCommit(Call& call, const XMO_Facebook_CommitFriends& ask) {
  auto& [lobby, peer, player] = call;
  const bool isFirst = ask.oper_mode == 0;
  // Mode 0 starts a new list and may change the account. Other modes add to the list and must name
  // the account that the player already holds.
  if (!isAccount(ask.facebook_id) || (!isFirst && player.social_id != ask.facebook_id)) {
    return lobby.refuse(peer, ask, unknownAccount);
  }
  if (isFirst) {
    takeAccount(lobby, player, ask.facebook_id);
    player.social_friends.clear();
  }
  settleGifts(lobby, player);

  const auto limit =
      static_cast<size_t>(lobby.content.settings["facebook"]["friend_list"]["limit_total_commit"].number());
  // Built after `takeAccount`, or the map could still lead to the former holder.
  const auto accounts = accountsOf(lobby.world);
  std::unordered_set<std::string> known;
  for (const auto& [account] : player.social_friends) known.insert(account);
  XMO_Facebook_CommitFriends_S2c reply;
  reply.oper_mode = ask.oper_mode;
  reply.cd = restOf(lobby, player);
  reply.obtain_fund = player.gifts_sum;
  for (const auto& [account] : ask.list) {
    // `known` holds the stored friends and the new ones, so it serves against duplicates and for
    // the limit. With a limit of 50 and 48 stored, two new accounts are taken and the rest are
    // passed over.
    if (known.size() >= limit || !isAccount(account) || account == player.social_id) continue;
    if (!known.insert(account).second) continue;
    player.social_friends.push_back({account});
    const auto found = accounts.find(account);
    if (found != accounts.end()) reply.list.push_back({account, found->second->role_id});
  }
  lobby.send(player, reply);

  XMO_Facebook_Friends_Has_Fund_S2c gifts;
  // During the rest no friend has anything to give, so nothing is counted.
  if (reply.cd == 0) {
    gifts.has_fund = static_cast<uint32_t>(std::ranges::count_if(friendsOf(lobby.world, player), [&](const auto& one) {
      return waitFor(lobby, player, one.player->role_id) == 0;
    }));
  }
  lobby.send(player, gifts);
}

std::string onPage(Call& call, const XMO_Facebook_Friends_C2s& ask, XMO_Facebook_Friends_S2c& page) {
  auto& [lobby, peer, player] = call;
  if (player.social_id.empty()) return unknownAccount;
  settleGifts(lobby, player);
  const uint32_t gift = giftFor(lobby, player);
  auto all = friendsOf(lobby.world, player);
  // Counted before the player joins the list for the ranking, so it covers friends only.
  page.fri_num = static_cast<uint32_t>(all.size());
  all.push_back({player.social_id, &player});
  std::ranges::sort(all, [](const Friend& a, const Friend& b) {
    // The swapped sides sort exploit downwards and role downwards never: equal exploit puts the
    // lower role first. Roles 7 and 4 with 900 each and role 2 with 500 come out as 4, 7, 2.
    return std::pair(b.player->exploit, a.player->role_id) < std::pair(a.player->exploit, b.player->role_id);
  });
  page.nickname = player.nickname;
  page.exploit = player.exploit;
  page.rank_level = rankOf(lobby, player);
  page.fund = gift;
  page.rank = static_cast<uint32_t>(std::ranges::find(all, &player, &Friend::player) - all.begin()) + 1;

  const uint32_t first = std::max(ask.findex, 1u);
  // Places count from 1 and both ends belong to the page. Asking for 0 to 1000 among 620 gives
  // places 1 to 500.
  for (uint32_t place = first; place <= ask.tindex && place <= all.size() && place - first < longestPage; ++place) {
    const auto& [account, one] = all[place - 1];
    auto& entry = page.list.emplace_back();
    entry.facebook_id = account;
    entry.role_id = one->role_id;
    entry.nickname = one->nickname;
    entry.exploit = one->exploit;
    entry.rank_level = rankOf(lobby, *one);
    entry.online_tag = onlineStateOf(lobby, *one);
    entry.cd = waitFor(lobby, player, one->role_id);
    entry.fund = gift;
  }
  return {};
}

void onGift(Call& call, const XMO_Facebook_Friends_Obtain_C2s& ask) {
  auto& [lobby, peer, player] = call;
  const auto friends = friendsOf(lobby.world, player);
  if (player.social_id.empty()) return lobby.refuse(peer, ask, unknownAccount);
  if (std::ranges::none_of(friends, [&](const auto& one) { return one.player->role_id == ask.role_id; })) {
    return lobby.refuse(peer, ask, "SERVER_ERROR_UNKNOWN");
  }
  settleGifts(lobby, player);
  XMO_Facebook_Friends_Fund_Add_S2c reply;
  if (restOf(lobby, player) == 0 && waitFor(lobby, player, ask.role_id) == 0) {
    const uint32_t most = mostGifts(lobby, player);
    // The last gift is cut to what is missing. With a most of 95, nine gifts of 10 make 90, the
    // tenth adds 5 and starts the rest. The inner `min` keeps the unsigned difference at 0 if the
    // sum is already above the most.
    reply.add_money = std::min(giftFor(lobby, player), most - std::min(most, player.gifts_sum));
    earn(player, {.fund = reply.add_money});
    player.gifts_sum += reply.add_money;
    if (player.gifts_sum >= most) player.gifts_rest_until = lobby.now() + secondsOfRest;
    const auto wait = static_cast<uint32_t>(lobby.content.number("facebook_friend_fund_cd"));
    // The old entry is gone by now, as `settleGifts` removed it, so a friend has one entry at a
    // time and `waitFor` may stop at the first.
    player.social_gifts.push_back({.role_id = ask.role_id, .next_at = lobby.now() + wait});
  }
  // Also sent when nothing was paid; the client then learns the unchanged balance and the time
  // still to wait.
  reply.cur_money = player.fund;
  reply.cd = restOf(lobby, player);
  reply.obtain_fund = player.gifts_sum;
  lobby.send(player, reply);

  XMO_Facebook_Friends_Change_S2c change;
  change.role_id = ask.role_id;
  change.cd = waitFor(lobby, player, ask.role_id);
  change.fund = giftFor(lobby, player);
  lobby.send(player, change);
}

}  // namespace

void forgetSocialAccount(Lobby& lobby, StoredPlayer& player) {
  // The gift times and the sum are left alone, so connecting again does not shorten a wait or a
  // rest.
  player.social_id.clear();
  player.social_friends.clear();
  lobby.world.hasChanged = true;
}

void addFriendRules(Lobby& lobby) {
  lobby.take<XMO_Facebook_CommitFriends>(onCommit);
  lobby.answer<XMO_Facebook_Friends_C2s, XMO_Facebook_Friends_S2c>(onPage);
  lobby.take<XMO_Facebook_Friends_Obtain_C2s>(onGift);
}

}  // namespace karvo
