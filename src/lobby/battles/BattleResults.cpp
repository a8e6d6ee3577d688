#include "lobby/battles/BattleResults.h"

#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/Battles.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Rewards.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

namespace {
constexpr size_t keptResults = 20;  // of other battles
}

void BattleResults::gameResult(const Shared<XMO_GameResult_200>& result) {
  if (result->role_battle_id == Battles::instance().battleID) {
    gameResultInfo = result;
    const bool isLate = std::exchange(needHandleGameResult, false);
    // No screen of results follows the first battle, nor one that the lobby did not wait for.
    if (isLate || GameStepManager::instance().needHandleGameStepGameResult()) {
      settle(*result, isLate);
    } else {
      needHandleGameResultChest = true;
      handleGameResult(*result);
    }
    Battles::closeBattleSession();
  } else {
    otherResults_.push_back(result);
    if (otherResults_.size() > keptResults) otherResults_.erase(otherResults_.begin());
  }
  if (result->rank_level_new > result->rank_level_old) Achievements::updateAchievements(1, result->rank_level_new);
}

void BattleResults::settle(const XMO_GameResult_200& result, bool playSound) {
  handleGameResult(result, playSound);
  handleGameResulRankAndExp(result);
  handleGameResultChest(result, false);
}

void BattleResults::updateOtherResults() {
  const auto* states = FiniteStateMachine::instance();
  const auto* player = PlayerAccount::player();
  if (otherResults_.empty() || !player || !states || states->currentId() != StateId::ExhibitionState) return;
  const auto result = otherResults_.front();
  otherResults_.erase(otherResults_.begin());
  // A player record that came later holds all of it already.
  if (result->role_message_id >= player->role_message_id) settle(*result, true);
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

// ---- What the results screen tells

uint32_t BattleResults::getLegionVsLegionWinner(const XMO_GameResult_200& result) {
  const uint32_t own = Battles::instance().battleTeam;
  const bool hasTeam = own == TEAM_TYPE::TEAM_1 || own == TEAM_TYPE::TEAM_2;
  const bool hasWinner = result.winner == TEAM_TYPE::TEAM_1 || result.winner == TEAM_TYPE::TEAM_2;
  if (!hasTeam || !hasWinner) return GAME_RESULT::DRAW;
  return result.winner == own ? GAME_RESULT::WIN : GAME_RESULT::LOST;
}

uint32_t BattleResults::outcome(const XMO_GameResult_200& result) {
  if (result.is_offline) return GAME_RESULT::LOST;
  return result.battle_type == BATTLE_TYPE::FREE_MULTI_PLAY_TYPE ? result.person_winner
                                                                 : getLegionVsLegionWinner(result);
}

uint32_t BattleResults::hitPercentage(const XMO_GameResult_200& result) {
  return result.fire_count == 0 ? 0 : toUint32(std::floor(result.score_count * 100.0 / result.fire_count));
}

std::vector<BattleReward> BattleResults::rewards(const XMO_GameResult_200& result) {
  constexpr const char* outcomes[] = {"SKIRMISH_LOSE", "SKIRMISH_WIN", "SKIRMISH_DRAW"};
  std::vector<BattleReward> rows;
  switch (result.battle_type) {
    case BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE:
      rows.push_back({"FAK_REWARD", "", result.pick_money, true});
      break;
    case BATTLE_TYPE::FREE_FAK_FUND_TYPE:
      rows.push_back({"FAK_REWARD", "", result.pick_fund});
      break;
    default: {
      rows.push_back({"BATTLE_DROP", "", result.fund});
      const auto league = std::ranges::find_if(result.season_groups, [&](const auto& group) {
        return group.main_group == result.main_group && group.secondary_group == result.secondary_group;
      });
      if (result.main_group != 0 && league != result.season_groups.end()) {
        rows.push_back({"ARMY_LEAGUE", GameTexts::getLeagueName(result.main_group, result.secondary_group),
                        result.is_offline ? 0 : league->reward_number});
      }
      if (result.battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE && result.lvl_group_type != 0) {
        const auto name = GameTexts::getLeagueName(result.lvl_group_type);
        rows.push_back({"LEGION_VS_LEGION", name + "-" + LTString(outcomes[getLegionVsLegionWinner(result)]),
                        result.lvl_battle_fund});
      }
    }
  }
  if (PlayerGoods::hasVip()) rows.push_back({"GAMERESULT_VIP_TITLE", "", result.vip_fund});
  return rows;
}

}  // namespace karvo
