/*
 * Spends, refills and counts down the player's energy. A refill goes from the question in
 * fillEnergy through buyEnergy to a purchase request, whose reply runs the stored callback. A
 * battle goes through charge, which lowers the local amount at once and can start the countdown;
 * updateEnergyResume runs that down and then asks the server for fresh values. The amount lives in
 * the player's record with a copy in energyPrice, so changes belong in setEnergy, which keeps the
 * two equal.
 */
#include "lobby/account/Energy.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Purchase.h"
#include "lobby/shop/Sales.h"
#include "net/SessionManager.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

constexpr char shortage[] = "SERVER_ERROR_NOT_ENOUGH_OF_MONEY";

void offerStore(uint32_t mode) {
  Presenter::instance().createDialog(
      {.content = shortage, .mode = mode, .style = 1, .yes = [] { Presenter::instance().open(Screen::Store); }});
}

}  // namespace

void Energy::setEnergy(uint32_t value, uint32_t serial, bool playSound, bool show) {
  auto& account = PlayerAccount::instance();
  // isStale is also true while there is no player record, so this exit has to come before the
  // dereference below.
  if (account.isStale(&PlayerAccount::Serials::energy, serial)) return;
  auto& player = *account.xAttributeInfo();
  if (value != NOT_SET) player.energy = value;
  // updateEnergyResume compares this copy with the maximum; an amount changed in the record alone
  // would leave it judging by an old number.
  if (energyPrice) energyPrice->energy_current = player.energy;
  if (playSound) Presenter::instance().playSound("energy_fill");
  if (show) signalEnergy.execute(player.energy);
}

void Energy::fillEnergy(std::function<void()> callback) {
  Presenter::instance().createDialog(
      {.content = "ENERGY_CLICK_CONTENT",
       .mode = DialogModes::ENERGY_MODE,
       .title = "ENERGY_CLICK_TITLE",
       .style = 1,
       .yes = [callback = std::move(callback)] { Energy::instance().buyEnergy(callback); }});
}

double Energy::energyRefillPrice() const {
  if (!energyPrice) return 0;
  const auto promotion = Sales::instance().getActiveMessage(GARAGE_TYPE::FULL_ENERGY);
  // The discount becomes a factor: 80 gives 0.8, and without a promotion the factor is 1. A
  // missing player counts as rank level 0.
  return GameTables::economy().energyRefill(energyPrice->price_money, PlayerGoods::defaultTankId(),
                                            PlayerAccount::player() ? PlayerAccount::player()->rank_level : 0,
                                            promotion ? promotion->info.discount / 100.0 : 1);
}

void Energy::buyEnergy(std::function<void()> callback) {
  if (!PlayerAccount::player() || !energyPrice) return;
  if (PlayerAccount::player()->money < energyRefillPrice()) {
    offerStore(1);
    return;
  }
  Presenter::instance().createWaiting();
  // The reply comes after this call has ended, so the callback waits in a member, which both reply
  // handlers empty.
  if (callback) fillEnergyCallback_ = std::move(callback);
  purchase(
      GameDataManager::ENERGY_BUY_TYPE,
      [](const op::Reply&) {
        auto& presenter = Presenter::instance();
        presenter.setWaitingPrepared();
        PlayerAccount::instance().setDiamond();
        PlayerAccount::instance().setFund();
        Energy::instance().setEnergy();
        presenter.playSound("energy_fill");
        // Emptied before the call, so that a callback which starts another purchase does not have
        // its new entry wiped afterwards.
        if (auto filled = std::exchange(Energy::instance().fillEnergyCallback_, nullptr)) filled();
      },
      [](const op::Reply& reply) {
        Presenter::instance().setWaitingPrepared();
        if (reply.text == shortage) offerStore(2);
        Energy::instance().fillEnergyCallback_ = nullptr;
      },
      {PlayerAccount::player()->energy_max});
}

void Energy::updateEnergyResume(int64_t elapsed) {
  if (!energyPrice || energyPrice->energy_current >= energyPrice->energy_max) return;
  if (energyResumeTime > 0 && energyResumeTime != NO_COUNTDOWN) energyResumeTime -= elapsed;
  auto* sessions = SessionManager::instance();
  // Offline the time stays at or below zero, so the request goes out on the first update that
  // finds the lobby session online.
  if (energyResumeTime > 0 || !sessions || !sessions->gamehallSession()->isOnline()) return;
  // Minutes become milliseconds: a setting of 5 gives 300,000.
  energyResumeTime = GameSettings::energyResumeMin() * 60'000;
  GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
  signalFilled.execute();
}

uint32_t Energy::energyCost(uint32_t battleType) const {
  const auto promotion = Sales::instance().getEnergyActiveMessage(BATTLE_TYPE_FLAG::of(battleType));
  return GameTables::economy().battleEnergy(PlayerGoods::defaultTankId(),
                                            promotion ? promotion->info.discount / 100.0 : 1);
}

uint32_t Energy::charge(uint32_t battleType, uint32_t activityId) {
  const auto* player = PlayerAccount::player();
  if (!player || !GameStepManager::isAvatarTutorialFirstBattleComplete()) return 0;
  uint32_t cost = energyCost(battleType);
  if (const auto& events = BattleActivities::instance().battleActivityData; activityId != 0 && events) {
    for (const auto& activity : events->activitys) {
      // The activity's own price replaces that of the battle type, promotion included. An id that
      // is not in the list keeps the normal cost.
      if (activity.activity_id == activityId) cost = activity.fuel_cost;
    }
  }
  if (cost == 0) return 0;
  // The numbers are unsigned, so no more is taken than is there: 7 energy at a cost of 10 becomes
  // 0, and the method still returns 10.
  setEnergy(player->energy - std::min(player->energy, cost), NOT_SET, false, false);
  if (energyResumeTime == NO_COUNTDOWN) energyResumeTime = GameSettings::energyResumeMin() * 60'000;
  auto& account = PlayerAccount::instance();
  // The payment is already taken off here, so this asks whether the rest would pay for the same
  // battle again: 12 less 10 leaves 2, which is below 10, and the flag is set.
  if (!account.roleFlag(op::RoleFlags::FREE_ENERGY_GONE) && player->energy < cost) {
    account.setFreeEnergyCommingFlagsTrue();
    energyResumeTime = NO_COUNTDOWN;
  }
  return cost;
}

}  // namespace karvo
