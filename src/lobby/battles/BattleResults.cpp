#include "lobby/battles/BattleResults.h"

#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "lobby/GameTables.h"
#include "lobby/Lists.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/Battles.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Rewards.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {
constexpr size_t keptResults = 20;  // of other battles
}

void BattleResults::gameResult(const Shared<XMO_GameResult_200>& result) {
  if (result->role_battle_id == Battles::instance().battleID) {
    gameResultInfo = result;
    const bool isLate = std::exchange(needHandleGameResult, false);
    if (isLate) {
      handleGameResultChest(*result, false);
    } else {
      needHandleGameResultChest = true;
    }
    handleGameResult(*result, isLate);
    // No screen of results follows the first battle.
    const auto* steps = GameStepManager::instance();
    if (steps && steps->needHandleGameStepGameResult()) {
      handleGameResulRankAndExp(*result);
      handleGameResultChest(*result, false);
    }
    Battles::closeBattleSession();
  } else {
    otherResults_.push_back(result);
    if (otherResults_.size() > keptResults) otherResults_.erase(otherResults_.begin());
  }
  if (result->rank_level_new > result->rank_level_old) Achievements::updateAchievements(1, result->rank_level_new);
}

void BattleResults::handleGameResult(const XMO_GameResult_200& result, bool playSound) {
  const uint32_t serial = result.role_message_id;
  PlayerAccount::instance().setDiamond(result.current_money - std::min(result.current_money, result.level_up_money),
                                       serial, playSound);
  Energy::instance().setEnergy(result.current_energy, serial, playSound);
  PlayerAccount::instance().setFund(result.current_fund, serial, playSound);
}

void BattleResults::handleGameResultChest(const XMO_GameResult_200& result, bool needShow,
                                          std::function<void()> callback) {
  needHandleGameResultChest = false;
  // A copy, because a reward's callback may end the result.
  const auto changes = result.resources_change_list;
  const uint32_t serial = result.role_message_id;
  if (changes.empty() && callback) callback();
  for (size_t i = 0; i < changes.size(); ++i) {
    Rewards::instance().setBouns(changes[i], serial, needShow, i + 1 == changes.size() ? std::move(callback) : nullptr);
  }
}

void BattleResults::handleGameResulRankAndExp(const XMO_GameResult_200& result) {
  auto* player = PlayerAccount::player();
  if (!player) return;
  const uint32_t level = result.role_level_new;
  const uint32_t rank = result.rank_level_new;
  for (const auto& map : GameTables::MAP_INFO()) {
    const double needsLevel = map["level_required"].number();
    const double needsRank = map["rank_required"].number();
    const bool wasOpen = player->level >= needsLevel && player->rank_level >= needsRank;
    if (!wasOpen && level >= needsLevel && rank >= needsRank)
      Battles::instance().new_battles.push_back(map.whole("map_id"));
  }
  const uint32_t downloads = configuration().ENALBE_DOWNLOAD_LEVEL;
  if (configuration().isMobileDevice && player->level < downloads && level >= downloads) {
    Battles::instance().downloadMaps();
  }
  Rewards::instance().setRankExpLevelUp(result.level_up_bonus_list, result.role_message_id);
  PlayerAccount::instance().setExp(result.current_exp, level, result.role_message_id);
  PlayerAccount::instance().setScore(result.current_exploit, rank, result.role_message_id);
}

}  // namespace karvo
