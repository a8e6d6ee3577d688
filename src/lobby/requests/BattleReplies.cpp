/*
 * Applies the replies about sign-in, energy, VIP and joining a battle to the lobby's shared
 * objects. Durations from the server become points in time on the lobby's own clock, which SignIn
 * then counts down to. Purchases write the new balances first and deal with signals, highlights
 * and used-up sales after them. A joined battle ends in GameDataManager::enterBattle, which sets
 * up the waiting view, charges the energy and leaves the change to the gameplay state to a
 * callback.
 */
#include <algorithm>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/battles/Battles.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/shop/Merchandise.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

void reply::onDayCheck(const op::Reply& reply, const Value::List&) {
  const auto check = reply.as<XMO_MonthSignIn_Checkout>();
  // Both fields get the end time at first; the next updateSign turns expiredTime into what is
  // left. At frame time 5,000 with 60,000 to go both become 65,000, and a tick at 6,000 makes
  // expiredTime 59,000. The widening keeps the sum out of 32 bits.
  SignIn::instance().expiredTime = SignIn::instance().signInEnd = frameTime() + int64_t{check->expiredTime};
  SignIn::instance().expiredDayTime = SignIn::instance().signInDayEnd = frameTime() + int64_t{check->tommorrowTime};
  // Overwrites the durations in the message with end times, since the message itself is kept as
  // the calendar. This has to follow the two lines above, which still read the durations, and must
  // not be done twice to one message.
  check->expiredTime = static_cast<uint32_t>(SignIn::instance().signInEnd);
  check->tommorrowTime = static_cast<uint32_t>(SignIn::instance().signInDayEnd);
  SignIn::instance().isSignUp = check->isSigned != 0;
  SignIn::instance().dayCount = check->dayCount;
  SignIn::instance().expiredDayCount = check->expiredDayCount;
  SignIn::instance().signIn = check;
}

void reply::onSignedIn(const op::Reply& reply, const Value::List&) {
  const auto signedIn = reply.as<XMO_MonthSignIn_Succeed_200>();
  SignIn::instance().isSignUp = true;
  SignIn::instance().dayCount = signedIn->current_day_count;
  // Without a calendar the flag and the day count are all there is to update.
  if (!SignIn::instance().signIn) return;
  SignIn::instance().signIn->achievement_id = signedIn->achievement_id;
  SignIn::instance().signIn->day = signedIn->day;
}

void reply::onEnergyPrice(const op::Reply& reply, const Value::List&) {
  Energy::instance().energyPrice = reply.as<XMO_Energy_Price>();
  // Seconds to milliseconds, with ten seconds added: 50 gives 60,000. Widened before the sum, so
  // that the product does not overflow 32 bits.
  Energy::instance().energyResumeTime = (int64_t{Energy::instance().energyPrice->next_resume_time} + 10) * 1000;
  Energy::instance().setEnergy(Energy::instance().energyPrice->energy_current,
                               Energy::instance().energyPrice->role_message_id);
}

void reply::onEnergyBought(const op::Reply& reply, const Value::List&) {
  const auto bought = reply.as<XMO_Energy_Buy_Succeed>();
  PlayerAccount::instance().setDiamond(bought->money_current, bought->role_message_id);
  PlayerAccount::instance().setFund(bought->fund_current, bought->role_message_id);
  Energy::instance().setEnergy(bought->energy_current, bought->role_message_id);
  // Full energy has nothing left to resume, so the countdown is switched off. Anything less leaves
  // the running one as it is.
  if (bought->energy_current == bought->energy_max) Energy::instance().energyResumeTime = NO_COUNTDOWN;
  // Comes last, so that listeners read the new balances and energy.
  Energy::instance().signalFilled.execute();
}

void reply::onVipBought(const op::Reply& reply, const Value::List&) {
  const auto bought = reply.as<XMO_Buy_Vip_Succeed>();
  PlayerAccount::instance().setDiamond(bought->money_current, bought->role_message_id);
  PlayerAccount::instance().setFund(bought->fund_current, bought->role_message_id);
  PlayerAccount::instance().setVipInfo(bought->vip_left_sec);
  OwnedTanks::instance().updateVipRateByVipLeftTime(bought->vip_left_sec);
  // A product with 0 hours gets no highlight.
  if (const uint32_t hours = Merchandise::find(bought->vip_id).hours) {
    HighLights::instance().createHighLight("mc", hours, bought->vip_id, bought->role_message_id);
  }
  op::Vip::clearSendGetVipInfo();
  Sales::instance().delUsedSale(GARAGE_TYPE::VIP, Sales::instance().saleKeyword(GARAGE_TYPE::VIP, bought->vip_id));
  Sales::instance().delPersonalSales(GARAGE_TYPE::VIP, bought->vip_id, 0);
}

void reply::afterVipBought(const op::Reply& reply, const Value::List&) {
  // Indexed by vip_id; the first slot is there to make ids start at 1, so id 3 gives "7 Day". An
  // id of 5 or more lies past the table and is not reported.
  constexpr const char* packs[] = {"", "1 Day", "3 Day", "7 Day", "30 Day"};
  const auto bought = reply.as<XMO_Buy_Vip_Succeed>();
  if (bought->vip_id < std::size(packs)) AnalyticsIOS::buyMedal(packs[bought->vip_id], bought->money_cost);
}

void reply::afterBattleJoined(const op::Reply& reply, const Value::List& paras) {
  const auto server = reply.as<XMO_Battlefield_BattleServerInfo>();
  // The request's parameters hold the battle type at 0 and the map at 1, the reverse of the order
  // enterBattle takes them in.
  GameDataManager::instance().enterBattle(toUint32(parameter(paras, 1).number()),
                                          toUint32(parameter(paras, 0).number()), server->activity_id,
                                          std::make_shared<BattleServerInfo>(BattleServerInfo::of(*server)));
}

void GameDataManager::enterBattle(uint32_t mapId, uint32_t battleType, uint32_t activityId,
                                  std::shared_ptr<BattleServerInfo> info) {
  auto& presenter = Presenter::instance();
  if (presenter.isOpen(Screen::Battle)) std::erase(Battles::instance().new_battles, mapId);
  presenter.preloadBattleLoading();
  // The waiting view has to exist before either path below marks it prepared. The callback owns
  // info from here on, as it was moved in, and looks the state machine up when it runs. A null
  // info enters the state with an empty std::any.
  presenter.createWaiting([info = std::move(info)] {
    auto* machine = FiniteStateMachine::instance();
    if (machine) machine->enter(StateId::GameplayState, info ? std::any(info) : std::any());
  });
  const uint32_t cost = Energy::instance().charge(battleType, activityId);
  // A free battle has no energy animation to wait for, so the view is prepared at once.
  if (cost == 0) return presenter.setWaitingPrepared();
  Energy::instance().setEnergy();
  // Cast before the minus: a cost of 5 gives -5, while negating the unsigned value would wrap
  // round to 4294967291.
  presenter.playEnergy(-static_cast<int32_t>(cost));  // its end prepares the waiting view
}

}  // namespace karvo
