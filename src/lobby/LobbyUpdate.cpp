/*
 * Drives the lobby's periodic work. The per-frame update measures the time since the last frame,
 * does what cannot wait, and saves up the rest until slowPeriod is exceeded; then slowTick runs
 * the slower checks on sales, seasons, sign-in, arena and durability times. These compare stored
 * end times with a clock and then change the lobby's state, refresh screens or ask the server for
 * new data. The sign-in, durability and day challenge requests go out only while the gamehall
 * session is online.
 */
#include <algorithm>

#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/services/SocialIOS.h"
#include "lobby/shop/Promotions.h"
#include "net/SessionManager.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/progress/SignUIBase.h"
#include "screens/shop/SaleUIBase.h"
#include "system/Clock.h"

namespace karvo {

namespace {

constexpr int64_t slowPeriod = 950;

bool isLobbyOnline() {
  auto* sessions = SessionManager::instance();
  return sessions && sessions->gamehallSession()->isOnline();
}

}  // namespace

void GameManager::update(double) {
  const int64_t now = frameTime();
  const int64_t delta = now - lastFrame_;
  lastFrame_ = now;

  if (needsBack2Root_ && !isGameDeactived) {
    // Cleared before the call and followed by a return, because no member may be touched once
    // back2RootNew has ended this object.
    needsBack2Root_ = false;
    back2RootNew();  // may end this controller
    return;
  }
  // The result waits here until a role is logged in and is sent once; without a session manager it
  // is dropped.
  if (pingResult && RoleManager::isLogined()) {
    if (auto* sessions = SessionManager::instance()) sessions->gamehallSession()->sendMessage(*pingResult);
    pingResult = nullptr;
  }
  updateRemoveHL(delta);
  retainDelta_ += delta;
  // The whole sum is handed on, so no time is lost: 940 ms saved up plus a frame of 16 makes 956,
  // which runs slowTick(956) and starts again from 0.
  if (retainDelta_ > slowPeriod) slowTick(std::exchange(retainDelta_, 0));
  updateBattleActivitys();
  if (soundWaitsForUnlock_ && !SocialIOS::isScreenLocked()) {
    soundWaitsForUnlock_ = false;
    Presenter::instance().muteSounds(false);
  }
}

void GameManager::updateRemoveHL(int64_t delta) {
  if (closeCountdown == NO_COUNTDOWN) return;
  closeCountdown -= delta;
  if (closeCountdown > 0) return;
  // Reset before showNext, so that a countdown started in there would not be overwritten.
  closeCountdown = NO_COUNTDOWN;
  HighLights::instance().showNext();
}

void GameManager::slowTick(int64_t elapsed) {
  updateSearchBlcok(elapsed);
  updateChatUIBlock(elapsed);
  updateCloseSales();
  updateRemantSeconds();
  updateEnergyResume(elapsed);
  SocialIOS::updateObtainFriendList(elapsed);
  updateServerNotice();
  updateServerBonus();
  updateServerSeasonlist();
  removeCupWhenSeasonRefresh();
  updateSign();
  updateLegionAneara();
  updateGoldAndSilverTime();
  updateVipInfo();
  updateDayChallenge();
}

namespace {
// Stops adding once the limit is reached, though the last step may pass it: with a limit of 10
// seconds, 9500 + 956 gives 10456 and stays there. A counter at NOT_SET is not running. The limit
// is widened first, since 32 bits would overflow above 4294967 seconds.
void countUp(int64_t& counter, uint32_t limitSeconds, int64_t elapsed) {
  if (counter != NOT_SET && counter < int64_t{limitSeconds} * 1000) counter += elapsed;
}
}  // namespace

void GameManager::updateSearchBlcok(int64_t elapsed) {
  countUp(legion_search_block_now, whole("legion_search_block_seconds"), elapsed);
  countUp(person_search_block_now, whole("person_search_block_seconds"), elapsed);
}

void GameManager::updateChatUIBlock(int64_t elapsed) {
  countUp(global_block_now, global_block_seconds(), elapsed);
  countUp(legion_block_now, legion_block_seconds(), elapsed);
}

void GameManager::updateCloseSales() {
  bool saleEnded = false;
  bool garageSaleEnded = false;
  auto& sales = salesMessageOfPromotions;
  auto& waiting = lastSalesMessageOfPromotions;
  for (size_t i = 0; i < sales.size();) {
    // A copy, because the sale is still read after the erase below has taken its element out of
    // the list.
    const auto sale = sales[i];
    if (sale->endTime() >= 0) {
      ++i;
      continue;
    }
    sales.erase(sales.begin() + static_cast<ptrdiff_t>(i));
    auto next = std::find_if(waiting.begin(), waiting.end(), [&](const auto& other) {
      return other->info.sales_type == sale->info.sales_type && other->info.sales_model_id == sale->info.sales_model_id;
    });
    // The successor goes to the end of the list, so this same loop still checks it and replaces it
    // in turn if it is over too. The index stays put, because the erase moved the next sale into
    // its place.
    if (next != waiting.end()) {
      sales.push_back(*next);
      waiting.erase(next);
    }
    saleEnded = true;
    const auto type = sale->info.sales_type;
    garageSaleEnded |= type >= GARAGE_TYPE::TANK && type <= GARAGE_TYPE::DECAL;
  }
  const auto isOver = [](const auto& promotion) { return promotion->endTime() <= 0; };
  std::erase_if(waiting, isOver);
  const bool activeEnded = std::erase_if(activeMessageOfPromotions, isOver) > 0;
  std::erase_if(showTankActiveMessageOfPromotions, isOver);

  // Screens are told only now, when all lists are settled, and once however many sales ended.
  if (saleEnded) enterSaleUI(true);
  if (activeEnded) {
    auto* popup = SaleUIBase::instance();
    if (popup && popup->mode() == 2) popup->onCloseButtonClicked();
    if (auto* lobby = ExhibitionUIBase::instance()) lobby->updateBillboard();
  }
  if (garageSaleEnded) {
    if (auto* garage = GarageManager::instance()) garage->updateAllSaleAndLock();
  }
}

void GameManager::updateServerSeasonlist() {
  const auto now = nowDate();
  if (!mainSeasonList || !now) return;
  // Seconds on the server's clock.
  const auto isDue = [&](const auto& season) { return int64_t{season.update_time} * 1000 <= *now; };
  const auto& persons = mainSeasonList->individual_list;
  const auto& legions = mainSeasonList->legion_list;
  // An earlier request stays standing even when no season is due any more; nothing here clears it.
  needSendMainSeasonList |=
      std::any_of(persons.begin(), persons.end(), isDue) || std::any_of(legions.begin(), legions.end(), isDue);
}

void GameManager::removeCupWhenSeasonRefresh() {
  if (hasRemovedCup_ || season_end_time.empty() || !xAttributeInfo()) return;
  const auto end = parseDate(season_end_time);
  // An end date that cannot be read leaves hasRemovedCup_ unset, so the next slow tick tries
  // again.
  if (!end || wallClockMilliseconds() <= *end) return;
  hasRemovedCup_ = true;
  xAttributeInfo()->has_person_cup = 0;
  xAttributeInfo()->has_legion_cup = 0;
}

void GameManager::updateSign() {
  const auto refresh = [&](int64_t& left, int64_t end) {
    // Once the time left has reached zero it is not computed again here, so each slow tick asks
    // anew until a new value is set, unless onDayCheck() holds it back.
    if (left > 0 && left != NEVER && end != NEVER) left = end - frameTime();
    if (left > 0 || !isLobbyOnline() || GameDataManager::instance().onDayCheck()) return;
    GameDataManager::requestData(GameDataManager::DAY_MONTH_CKECK_TYPE, true, [](const op::Reply&) {
      auto* lobby = ExhibitionUIBase::instance();
      if (lobby && SignUIBase::instance()) lobby->enterSignInUI();
    });
  };
  refresh(expiredTime, signInEnd);
  refresh(expiredDayTime, signInDayEnd);
}

void GameManager::updateLegionAneara() {
  if (!haveSettings() || !xAttributeInfo() || frameTime() < legion_arena_start_time) return;
  // One gap, in minutes, for each slow tick: a gap of 30 adds 1800000 ms, and a start time several
  // gaps behind catches up over as many ticks.
  legion_arena_start_time += int64_t{whole("legion_arena_join_time_gap")} * 60'000;
}

void GameManager::updateGoldAndSilverTime() {
  const auto refresh = [&](int64_t end, bool hasLook) {
    if (!hasLook || end == NEVER || end > frameTime() || !isLobbyOnline()) return;
    if (GameDataManager::instance().onGetGoldAndSilverTime()) return;
    GameDataManager::requestData(GameDataManager::GET_GOLD_AND_SILVER_TIME_TYPE, true);
  };
  refresh(goldEnd_, hasTankGoldDurability);
  refresh(silverEnd_, hasTankSilverDurability);
}

void GameManager::updateDayChallenge() {
  if (day_mission && missionTommorrowTime() <= 0 && isLobbyOnline()) op::DayChallenge::getDayChallenge();
}

}  // namespace karvo
