#include <algorithm>

#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "lobby/services/AnalyticsIOS.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "system/Clock.h"

namespace karvo {

void reply::onDayCheck(GameManager& game, const op::Reply& reply, const Value::List&) {
  const auto check = reply.as<XMO_MonthSignIn_Checkout>();
  game.expiredTime = game.signInEnd = frameTime() + int64_t{check->expiredTime};
  game.expiredDayTime = game.signInDayEnd = frameTime() + int64_t{check->tommorrowTime};
  check->expiredTime = static_cast<uint32_t>(game.signInEnd);
  check->tommorrowTime = static_cast<uint32_t>(game.signInDayEnd);
  game.isSignUp = check->isSigned != 0;
  game.dayCount = check->dayCount;
  game.expiredDayCount = check->expiredDayCount;
  game.signIn = check;
}

void reply::onSignedIn(GameManager& game, const op::Reply& reply, const Value::List&) {
  const auto signedIn = reply.as<XMO_MonthSignIn_Succeed_200>();
  game.isSignUp = true;
  game.dayCount = signedIn->current_day_count;
  if (!game.signIn) return;
  game.signIn->achievement_id = signedIn->achievement_id;
  game.signIn->day = signedIn->day;
}

void reply::onEnergyPrice(GameManager& game, const op::Reply& reply, const Value::List&) {
  game.energyPrice = reply.as<XMO_Energy_Price>();
  game.energyResumeTime = (int64_t{game.energyPrice->next_resume_time} + 10) * 1000;
  game.setEnergy(game.energyPrice->energy_current, game.energyPrice->role_message_id);
}

void reply::onEnergyBought(GameManager& game, const op::Reply& reply, const Value::List&) {
  const auto bought = reply.as<XMO_Energy_Buy_Succeed>();
  game.setDiamond(bought->money_current, bought->role_message_id);
  game.setFund(bought->fund_current, bought->role_message_id);
  game.setEnergy(bought->energy_current, bought->role_message_id);
  if (bought->energy_current == bought->energy_max) game.energyResumeTime = NO_COUNTDOWN;
  if (auto* top = TopUIBase::instance()) top->playEnergyHL();
}

void reply::onVipBought(GameManager& game, const op::Reply& reply, const Value::List&) {
  const auto bought = reply.as<XMO_Buy_Vip_Succeed>();
  game.setDiamond(bought->money_current, bought->role_message_id);
  game.setFund(bought->fund_current, bought->role_message_id);
  game.setVipInfo(bought->vip_left_sec);
  game.updateVipRateByVipLeftTime(bought->vip_left_sec);
  if (const auto row = GameTables::VIP_191().find("id", bought->vip_id)) {
    HighLights::instance().createHighLight("mc", row["usable_hour"].number(), bought->vip_id, bought->role_message_id);
  }
  op::Vip::clearSendGetVipInfo();
  game.delUsedSale(GARAGE_TYPE::VIP, game.saleKeyword(GARAGE_TYPE::VIP, bought->vip_id));
  game.delPersonalSales(GARAGE_TYPE::VIP, bought->vip_id, 0);
}

void reply::afterVipBought(GameManager&, const op::Reply& reply, const Value::List&) {
  constexpr const char* packs[] = {"", "1 Day", "3 Day", "7 Day", "30 Day"};
  const auto bought = reply.as<XMO_Buy_Vip_Succeed>();
  if (bought->vip_id < std::size(packs)) AnalyticsIOS::buyMedal(packs[bought->vip_id], bought->money_cost);
}

void reply::afterBattleJoined(GameManager&, const op::Reply& reply, const Value::List& paras) {
  const auto server = reply.as<XMO_Battlefield_BattleServerInfo>();
  GameDataManager::instance().enterBattle(toUint32(parameter(paras, 1).number()),
                                          toUint32(parameter(paras, 0).number()), server->activity_id,
                                          std::make_shared<BattleServerInfo>(BattleServerInfo::of(*server)));
}

namespace {

// Takes what the battle costs; nothing before the tutorial has reached its first battle.
uint32_t chargeEnergy(GameManager& game, uint32_t battleType, uint32_t activityId) {
  auto* player = game.xAttributeInfo();
  if (!player || !GameStepManager::isAvatarTutorialFirstBattleComplete()) return 0;
  uint32_t cost = game.energyCost(battleType);
  if (activityId != 0 && game.battleActivityData) {
    for (const auto& activity : game.battleActivityData->activitys) {
      if (activity.activity_id == activityId) cost = activity.fuel_cost;
    }
  }
  if (cost == 0) return 0;
  game.setEnergy(player->energy - std::min(player->energy, cost), NOT_SET, false, false);
  if (game.energyResumeTime == NO_COUNTDOWN) game.energyResumeTime = GameManager::energyResumeMin() * 60'000;
  if (!game.roleFlag(op::RoleFlags::FREE_ENERGY_GONE) && player->energy < cost) {
    game.setFreeEnergyCommingFlagsTrue();
    game.energyResumeTime = NO_COUNTDOWN;
  }
  return cost;
}

}  // namespace

void GameDataManager::enterBattle(uint32_t mapId, uint32_t battleType, uint32_t activityId,
                                  std::shared_ptr<BattleServerInfo> info) {
  auto* game = GameManager::instance();
  auto& presenter = Presenter::instance();
  auto* states = StateController::instance();
  if (states && !states->hasState(StateId::GameplayState)) return presenter.createDialog({.content = "NOT_BUILT_YET"});
  if (game && BattleUIBase::instance()) std::erase(game->new_battles, mapId);
  presenter.preloadBattleLoading();
  presenter.createWaiting([info = std::move(info)] {
    auto* controller = StateController::instance();
    if (controller) controller->enter(StateId::GameplayState, info ? std::any(info) : std::any());
  });
  const uint32_t cost = game ? chargeEnergy(*game, battleType, activityId) : 0;
  auto* top = TopUIBase::instance();
  if (cost > 0 && top) {
    game->setEnergy();
    top->playEnergy(-static_cast<int32_t>(cost));  // its end prepares the waiting view
  } else {
    presenter.setWaitingPrepared();
  }
}

}  // namespace karvo
