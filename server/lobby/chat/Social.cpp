// Social networks, and what clients tell without waiting for an answer.

#include "net/packet/Social.h"
#include "base/Log.h"
#include "server/lobby/Player.h"
#include "server/lobby/chat/Friends.h"

namespace karvo {

namespace {

struct SocialBonuses {
  uint32_t login, like, energy;
};
// What is still to be had of those asked for.
SocialBonuses bonusesLeft(const Call& call) {
  const auto& player = call.player;
  // A bonus already taken counts as 0; otherwise the amount comes from the game's content.
  const auto left = [&](bool isTaken, const char* key) {
    return isTaken ? 0 : static_cast<uint32_t>(call.lobby.content.number(key));
  };
  return {left(player.has_signed_social, "fackbook_login_diamond"), left(player.has_liked, "fackbook_like_diamond"),
          left(player.has_invited, "facebook_invite_energy")};
}

// Each is paid once. Without one the question is only what is left.
std::string giveBonus(Call& call, int32_t StoredPlayer::*taken, XMO_Facebook_Bonus& bonus) {
  auto& player = call.player;
  // Must be read before the flag is set below, or the bonus would already count as taken and pay
  // 0.
  const auto left = bonusesLeft(call);
  if (!taken || taken == &StoredPlayer::has_signed_social) bonus.bonus_money = left.login;
  if (!taken || taken == &StoredPlayer::has_liked) bonus.bonus_like_money = left.like;
  if (!taken || taken == &StoredPlayer::has_invited) bonus.bonus_energy = left.energy;
  if (!taken) return {};
  player.*taken = 1;
  // `taken` picks a single bonus, so at most one of these two amounts is above 0.
  earn(player, {.money = bonus.bonus_money + bonus.bonus_like_money});
  const uint32_t energy = energyOf(call.lobby, player);
  // The bonus fills up to the maximum but never takes away. With a maximum of 100, 95 and a bonus
  // of 10 give 100, while a player who already has 120 keeps 120.
  setEnergy(call.lobby, player, std::max(energy, std::min(energyMax(player), energy + bonus.bonus_energy)));
  return {};
}

// What the player earned at an offer wall, of which only the client knows.
void onOfferReward(Call& call, const XMO_Burstly_Reward& ask) {
  constexpr uint32_t mostAtOnce = 500;
  auto& [lobby, peer, player] = call;
  if (ask.current_money == 0) return;
  XMO_Burstly_Reward reward;
  // The client names the sum, so it is capped: 800 pays 500. Zero is dropped above without an
  // answer.
  reward.current_money = std::min(ask.current_money, mostAtOnce);
  earn(player, {.money = reward.current_money});
  reward.total_money = player.money;
  reward.role_message_id = ++player.role_message_id;
  lobby.world.hasChanged = true;
  // Not by the lobby's own way, which would write the balance over what was earned.
  peer.send(reward);
}

// A store's players get one, once.
void onWelcomeGift(Call& call, const XMO_Pelloc_Get_Reward& ask) {
  constexpr uint32_t vipHours = 24, diamonds = 20, fund = 2000;
  auto& [lobby, peer, player] = call;
  // The platform is checked first, so a message without one does not use up the gift. `exchange`
  // sets the mark and tells whether it was there before.
  if (ask.platform == 0 || std::exchange(player.has_welcome_gift, 1)) return;
  addVip(lobby, player, 1, vipHours);
  earn(player, {.money = diamonds, .fund = fund});
  XMO_Server_Notice gift;
  gift.type_id = 301;
  // The client gets the new balances beside the gift, so `earn` has to come first. A player who
  // now holds 120 and 5000 is sent "24,120,5000,0,0,20,2000".
  gift.description = fmt::format("{},{},{},0,0,{},{}", vipHours, player.money, player.fund, diamonds, fund);
  lobby.send(player, gift);
}

template <class Ask>
void addBonusRule(Lobby& lobby, int32_t StoredPlayer::*taken) {
  // These messages differ only in the flag they set, which the handler keeps as its own copy of
  // the member pointer.
  lobby.answer<Ask, XMO_Facebook_Bonus>(
      [taken](Call& call, const Ask&, XMO_Facebook_Bonus& bonus) { return giveBonus(call, taken, bonus); });
}

template <class... Messages>
void ignore(Lobby& lobby) {
  (lobby.take<Messages>([](Call&, const Messages&) {}), ...);
}

}  // namespace

void addSocialRules(Lobby& lobby) {
  lobby.take<XMO_Burstly_Reward>(onOfferReward);
  // No flag is given, so this only asks what is left and pays nothing.
  addBonusRule<XMO_Facebook_Check>(lobby, nullptr);
  addBonusRule<XMO_Facebook_Sign>(lobby, &StoredPlayer::has_signed_social);
  addBonusRule<XMO_Facebook_Invited>(lobby, &StoredPlayer::has_invited);
  addBonusRule<XMO_Facebook_Like>(lobby, &StoredPlayer::has_liked);
  lobby.answer<XMO_Facebook_Logout, XMO_Facebook_Bonus>(
      [](Call& call, const XMO_Facebook_Logout&, XMO_Facebook_Bonus& bonus) {
        // Only the account and the friends are forgotten. The bonus flags stay, so logging out and
        // in again does not pay twice.
        forgetSocialAccount(call.lobby, call.player);
        return giveBonus(call, nullptr, bonus);
      });
  lobby.answer<XMO_HasOffer_Get_UserExsit, XMO_HasOffer_Has_UserExsit_S2c>(
      [](Call& call, const XMO_HasOffer_Get_UserExsit&, XMO_HasOffer_Has_UserExsit_S2c& reply) {
        // From the second login on, the player counts as known.
        reply.has_userExsit = call.player.login_times > 1;
        return std::string();
      });
  lobby.take<XMO_PingResult>([](Call& call, const XMO_PingResult& result) {
    for (const auto& server : result.result_list) {
      for (const auto& ping : server.ping_list) {
        // The address comes from the client; `{:?}` quotes and escapes it, so that a line break in
        // it cannot split the log entry.
        logInfo("role {} reaches {:?}:{} in {} ms", call.player.role_id, server.ip_address, server.port,
                ping.ping_time);
      }
    }
  });
  lobby.take<XMO_Pelloc_Get_Reward>(onWelcomeGift);
  // These get handlers that do nothing, so they are taken without effect or answer.
  ignore<XMO_Client_UI_Events, XMO_Token_Info, XMO_Facebook_Friends_Heartbeat_C2s>(lobby);
}

}  // namespace karvo
