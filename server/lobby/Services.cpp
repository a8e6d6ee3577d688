// Energy, VIP time, and the small gifts that one can ask for once.

#include "base/ConstTypes.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "server/lobby/Player.h"
#include "server/lobby/garage/Garage.h"
#include "server/lobby/progress/Progress.h"

namespace karvo {

namespace {

// Handlers here return a text like this when they refuse, and an empty one when all went well.
constexpr char shortage[] = "SERVER_ERROR_NOT_ENOUGH_OF_MONEY";
constexpr uint32_t energyPrice = 10;  // diamonds for a refill, before all factors

std::string onEnergyPrice(Call& call, const XMO_Energy_GetPrice&, XMO_Energy_Price& price) {
  price.next_resume_time = secondsToNextEnergy(call.lobby, call.player);
  // The base price only; onEnergyBuy works out the real one from the tank, the rank and a running
  // active.
  price.price_money = energyPrice;
  return {};
}

// Always to the brim, whatever total was asked for.
std::string onEnergyBuy(Call& call, const XMO_Energy_Buy&, XMO_Energy_Buy_Succeed& bought) {
  auto& [lobby, peer, player] = call;
  const uint32_t old = energyOf(lobby, player);
  // Refuses before anything is paid, and keeps the subtraction at the end from going below zero.
  if (old >= energyMax(player)) return "SERVER_ERROR_ENERGY_FULL";
  const double cost = lobby.content.economy.energyRefill(energyPrice, usedTank(player).model_id, rankOf(lobby, player),
                                                         lobby.sales.ofKind(lobby.now(), GARAGE_TYPE::FULL_ENERGY));
  bought.money_cost = toUint32(cost);
  // Comes before setEnergy, so that nothing is given where the payment fails.
  if (!pay(player, {.money = bought.money_cost})) return shortage;
  setEnergy(lobby, player, energyMax(player));
  // Uses the energy read at the start, as the current value is already full.
  bought.energy_income = energyMax(player) - old;
  return {};
}

std::string onVipBuy(Call& call, const XMO_Buy_Vip& ask, XMO_Buy_Vip_Succeed& bought) {
  auto& [lobby, peer, player] = call;
  const auto goods = lobby.content.table("merchandise").find("merchandise_id", ask.vip_id);
  const uint32_t hours = goods.whole("number"), price = goods.whole("price_money");
  // Refuses goods without hours or without a normal price, so that a row lacking its price cannot
  // be had for nothing.
  if (hours == 0 || price == 0) return "SERVER_ERROR_UNKNOWN";
  bought.money_cost = Economy::discounted(
      price, lobby.sales.ofThing(lobby.now(), player.role_id, GARAGE_TYPE::VIP, ask.vip_id, ask.keyword));
  if (!pay(player, {.money = bought.money_cost})) return shortage;
  // Comes after the payment, so that a purchase refused for want of money is not counted.
  lobby.sales.count(lobby, player, GARAGE_TYPE::VIP, ask.vip_id, ask.keyword);
  addVip(lobby, player, ask.vip_id, hours);
  sendCountdowns(lobby, player);
  // Read after addVip, so that the answer takes in the hours just bought.
  bought.vip_left_sec = vipLeft(lobby, player);
  return {};
}

// Two separate gifts with a mark of their own: type 1 brings 2000 fund, any other type 20 money.
std::string onRookieMoney(Call& call, const XMO_Get_Rookie_Money& ask, XMO_Get_Rookie_Money_Succeed& gift) {
  const bool isFund = ask.type == 1;
  auto& isTaken = isFund ? call.player.has_rookie_fund : call.player.has_rookie_money;
  // Sets the mark and tests its old value in one step, so a second request for the same gift is
  // turned down.
  if (std::exchange(isTaken, 1)) return "SERVER_ERROR_UNKNOWN";
  (isFund ? gift.fund : gift.money) = isFund ? 2000 : 20;
  earn(call.player, {.money = gift.money, .fund = gift.fund});
  return {};
}

// Thanks for rating the game.
std::string onAppraise(Call& call, const XMO_IOS_Appraise&, XMO_IOS_Appraise& gift) {
  // Zeroed first, so that a repeated rating is answered with no bonus rather than with an error.
  gift.bonus_money = gift.bonus_energy = 0;
  if (std::exchange(call.player.has_rated, 1)) return {};
  gift.bonus_money = 10;
  earn(call.player, {.money = gift.bonus_money});
  return {};
}

}  // namespace

void addServiceRules(Lobby& lobby) {
  lobby.answer<XMO_Energy_GetPrice, XMO_Energy_Price>(onEnergyPrice);
  lobby.answer<XMO_Energy_Buy, XMO_Energy_Buy_Succeed>(onEnergyBuy);
  lobby.answer<XMO_Get_Vip_Info, XMO_Vip_Info>([](Call& call, const XMO_Get_Vip_Info&, XMO_Vip_Info& info) {
    info.vip_left_sec = vipLeft(call.lobby, call.player);
    // The id stored with the player is not looked at once the time is over; the answer then says
    // 0.
    info.vip_id = info.vip_left_sec ? call.player.vip_id : 0;
    return std::string();
  });
  lobby.answer<XMO_Buy_Vip, XMO_Buy_Vip_Succeed>(onVipBuy);
  lobby.answer<XMO_Gold_And_Silver_Time_Get, XMO_Gold_And_Silver_Time>(
      [](Call& call, const XMO_Gold_And_Silver_Time_Get&, XMO_Gold_And_Silver_Time& times) {
        for (const auto& tank : call.player.tanks) {
          // Several tanks can have gold time, and the longest one is told.
          times.gold_end_time = std::max(times.gold_end_time, goldLeft(call.lobby, tank));
        }
        return std::string();
      });
  lobby.answer<XMO_Get_Rookie_Money, XMO_Get_Rookie_Money_Succeed>(onRookieMoney);
  lobby.answer<XMO_IOS_Appraise, XMO_IOS_Appraise>(onAppraise);
}

}  // namespace karvo
