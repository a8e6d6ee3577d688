/*
 * Applies level-up rewards and answers smaller lobby questions about season time, maps, the arena
 * and fak costs. Level-ups take the longest path: the steps are sorted, copied into a shared
 * RankLevelUpInfo, queued as a screen and credited at once, without waiting for that screen to
 * open. The other methods compute their answers from settings, tables and the clock, and of these
 * only canJoinLeginArena changes a member.
 */
#include <algorithm>
#include <cmath>

#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "system/Clock.h"

namespace karvo {

// Pointers are sorted, so the caller's vector keeps its order and no reward list is copied. Steps
// to levels 7, 5 and 6 are handled as 5, 6, 7; equal levels stay in the order they came.
void GameManager::setRankExpLevelUp(const std::vector<XMO_Level_Up_Bonus_200>& steps, uint32_t serial) {
  std::vector<const XMO_Level_Up_Bonus_200*> sorted;
  for (const auto& step : steps) sorted.push_back(&step);
  std::stable_sort(sorted.begin(), sorted.end(),
                   [](const auto* a, const auto* b) { return a->bonus_level < b->bonus_level; });

  for (const auto* step : sorted) {
    auto info = std::make_shared<RankLevelUpInfo>(RankLevelUpInfo{serial, step->level_up_type, step->bonus_level, {}});
    for (const auto& change : step->resources_change_list) {
      // Both the screen and the crediting loop work from bonus_list, so these two kinds are
      // neither shown nor credited.
      if (change.type == REWARD_TYPE::N2O || change.type == REWARD_TYPE::SCOPE) continue;
      info->bonus_list.push_back({change.type, change.id, static_cast<uint32_t>(change.number), change.cur_number,
                                  change.haul_seconds, change.haul_off, change.remnant_second});
    }
    // Without a queue there is no screen, but the rewards below are still given.
    if (auto* queue = NotificationManager::instance()) {
      queue->pushNotification({Notification::RANK_LEVEL_UP, Notification::PRIORITY_TOP, [info] {
                                 if (auto* lobby = ExhibitionUIBase::instance()) lobby->enterLevelUpUI(info);
                               }});
    }
    for (const auto& bonus : info->bonus_list) {
      // Rounded towards zero: 150 seconds give 2 minutes.
      const int32_t minutes = bonus.remnant_second / 60;
      if (bonus.bonus_type == REWARD_TYPE::PATTERN) {
        OwnedTanks::addNewPattern(bonus.bonus_id, minutes);
      } else if (bonus.bonus_type == REWARD_TYPE::DECAL) {
        OwnedTanks::addNewDecal(bonus.bonus_id, minutes);
      } else {
        setBouns(bonus.bonus_type, bonus.number_current, static_cast<int32_t>(bonus.bonus_number), bonus.bonus_id,
                 serial, bonus.bonus_type == REWARD_TYPE::TANK);
      }
    }
  }
}

// A missing date and a season that is over both give "0s"; a date that cannot be parsed gives
// "1s".
std::string GameManager::getSeasonEndTimeFormat() const {
  if (season_end_time.empty()) return "0s";
  const auto end = parseDate(season_end_time);
  if (!end) return "1s";
  const int64_t left = *end - wallClockMilliseconds();
  return left < 0 ? "0s" : getShowTimeString(static_cast<double>(left));
}

// Here -1 stands for no list or no readable date, so both end as "0s".
std::string GameManager::getLVLSeasonEndTimeFormat() const {
  const auto end = legionVsLegionList ? parseDate(legionVsLegionList->season_end_time) : std::nullopt;
  const int64_t left = end ? *end - wallClockMilliseconds() : -1;
  return left < 0 ? "0s" : getShowTimeString(static_cast<double>(left));
}

// The result is a count of maps, not a yes or no. It is 0 while xAttributeInfo_ is missing, and a
// map that requires level 5 counts from level 5 on.
uint32_t GameManager::canPlayFAKMap() const {
  const auto& maps = MAP_INFO();
  return static_cast<uint32_t>(std::count_if(maps.begin(), maps.end(), [&](const DataRow& map) {
    return map["allow_fak"].truth() && xAttributeInfo_ && map["fak_level_required"].number() <= xAttributeInfo_->level;
  }));
}

// With a gap of 60 minutes, a limit of 10 and a start at 12:00, a call at 12:05 moves the start to
// 13:00. The window then runs from 12:00 to 12:10, both ends included.
bool GameManager::canJoinLeginArena() {
  if (!haveSettings()) return false;
  const int64_t now = frameTime();
  const int64_t gap = int64_t{whole("legion_arena_join_time_gap")} * 60'000;
  if (now >= legion_arena_start_time) legion_arena_start_time += gap;
  const int64_t opened = legion_arena_start_time - gap;
  return now >= opened && now <= opened + int64_t{whole("legion_arena_join_time_limit")} * 60'000;
}

namespace {

// Each part is rounded up before the two are multiplied. With factors 2 and 0.5, addends 5 and 1,
// mapFactor 3 and tank group 3, the parts are 11 and ceil(2.5) = 3, and the cost is 33.
uint32_t fakCost(const std::string& currency, uint32_t mapFactor) {
  const auto part = [&](const std::string& factor, double by, const std::string& addend) {
    return std::ceil(GameSettings::number("fak_" + currency + factor) * by +
                     GameSettings::number("fak_" + currency + addend));
  };
  if (mapFactor == NOT_SET) mapFactor = 1;
  const double tank = GameTables::getTankBattleGroupByModelId(PlayerGoods::defaultTankId());
  return toUint32(part("_cost_mul", mapFactor, "_cost_add") * part("_cost_mul_mul", tank, "_cost_mul_add"));
}

}  // namespace

uint32_t GameManager::get_fak_diamond_cost(uint32_t mapFactor) { return fakCost("diamond", mapFactor); }
uint32_t GameManager::get_fak_fund_cost(uint32_t mapFactor) { return fakCost("fund", mapFactor); }

}  // namespace karvo
