/*
 * Keeps one player's battle counts and passes changes on to whoever shows or sums them. init()
 * takes over absolute values from the state it is handed, while the add methods apply steps to
 * what is stored. Picked-up score runs through addPicked() into addScore(), so it is held both as
 * picked and as score. The sides' totals move only in team battles, and the HUD hears only of the
 * owner.
 */
#include "world/battle/PlayerStatisticObject.h"

#include <algorithm>
#include <limits>

#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "base/ZQUtility.h"
#include "engine/resource/LTOption.h"
#include "world/battle/BattleHud.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

namespace {

int32_t whole(int64_t value) {
  return static_cast<int32_t>(
      std::clamp<int64_t>(value, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}
// Sums in 64 bits and stops at the ends of int32_t instead of wrapping: 2147483647 plus 1 stays
// 2147483647.
void add(int32_t& total, int64_t delta) { total = whole(total + delta); }

}  // namespace

void PlayerStatisticObject::init(const XMO_BC_DynamicPlayerInfo& info) {
  // Must run before the fields are overwritten, since the HUD is given only the difference: with a
  // score of 100 and 250 coming in, it gets 150. A repeated call with the same state adds 0.
  if (player_.isOwner) {
    auto& hud = player_.world().hud();
    hud.addExploit(whole(int64_t{info.score} - score_));
    hud.addFund(whole(int64_t{info.pickedFund} - pickedFund_));
    hud.addDiamond(whole(int64_t{info.pickedDiamond} - pickedDiamond_));
  }
  killedCnt_ = whole(info.killedCnt);
  deadCnt_ = whole(info.deadCnt);
  score_ = whole(info.score);
  pickedDiamond_ = whole(info.pickedDiamond);
  pickedFund_ = whole(info.pickedFund);
  pickedScore_ = whole(info.pickedScore);
}

void PlayerStatisticObject::addKill() {
  add(killedCnt_, 1);
  auto& world = player_.world();
  // Any team other than 1 counts for team 2.
  if (world.isTeamBattle()) add(player_.team == 1 ? world.sides.team1KilledCnt : world.sides.team2KilledCnt, 1);
}

void PlayerStatisticObject::addDeath() { add(deadCnt_, 1); }

void PlayerStatisticObject::addScore(int32_t delta) {
  add(score_, delta);
  auto& world = player_.world();
  if (world.isTeamBattle()) add(player_.team == 1 ? world.sides.team1Score : world.sides.team2Score, delta);
  if (player_.isOwner) {
    world.hud().addExploit(delta);
    world.hud().setScoreImageNumber(delta, LTOption::NUMBER_SCORE);
  }
  if (auto* events = NotifyCenter::instance()) {
    events->notifyGameScore(static_cast<uint32_t>(world.redTeamScore()), static_cast<uint32_t>(world.blueTeamScore()));
  }
}

void PlayerStatisticObject::addPicked(uint32_t rewardType, int32_t delta) {
  auto& world = player_.world();
  auto& hud = world.hud();
  switch (rewardType) {
    case REWARD_TYPE::SCORE:
      add(pickedScore_, delta);
      addScore(delta);
      break;
    case REWARD_TYPE::DIAMOND:
    case REWARD_TYPE::FUND: {
      const bool isFund = rewardType == REWARD_TYPE::FUND;
      const int treasure = isFund ? BATTLE_TYPE::FREE_FAK_FUND_TYPE : BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE;
      const bool isCarried = world.battleType() == treasure;
      // A reference, so that the head icon below sees the total after the delta; at 0 the icon is
      // taken off.
      int32_t& total = isFund ? pickedFund_ : pickedDiamond_;
      add(total, delta);
      if (player_.isOwner) {
        isCarried ? hud.updateFindAndKeepText(delta) : isFund ? hud.addFund(delta) : hud.addDiamond(delta);
        hud.setScoreImageNumber(delta, isFund ? LTOption::NUMBER_FUND : LTOption::NUMBER_DIAMOND);
      }
      if (isCarried) {
        player_.displayObject().handle3DHeadIconChanged(total, isFund ? HEAD_ICON_TYPE::FUND : HEAD_ICON_TYPE::DIAMOND);
      }
      break;
    }
    case REWARD_TYPE::FUEL:
      // Fuel is not counted here; the owner only sees the number.
      if (player_.isOwner) hud.setScoreImageNumber(delta, LTOption::NUMBER_FUEL);
      break;
    default:
      ZQUtility::Assert(false, fmt::format("[PlayerNetworkObject][rewardHandler] unknown reward type:{}", rewardType));
  }
}

}  // namespace karvo
