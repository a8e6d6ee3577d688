/*
 * Credits rewards to the player and shows them. All kinds pass through setBouns, which sends the
 * new total to the account or energy, or asks the server for a fresh record where a total is not
 * enough, and then starts a highlight if one is wanted. setRankExpLevelUp queues a screen for each
 * level step and feeds the step's rewards into the same path. The remaining methods turn a reward
 * into text or a number style without changing anything.
 */
#include "lobby/progress/Rewards.h"

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/HighLights.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "lobby/progress/RewardKinds.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Player.h"
#include "net/packet/Shared.h"
#include "rules/Economy.h"

namespace karvo {

void Rewards::setRankExpLevelUp(const std::vector<XMO_Level_Up_Bonus_200>& steps, uint32_t serial) {
  std::vector<const XMO_Level_Up_Bonus_200*> sorted;
  // The pointers refer into steps and are used only during this call, so the vector must not
  // change meanwhile.
  for (const auto& step : steps) sorted.push_back(&step);
  std::stable_sort(sorted.begin(), sorted.end(),
                   [](const auto* a, const auto* b) { return a->bonus_level < b->bonus_level; });

  for (const auto* step : sorted) {
    // The screen opens later from the queue, so the lambda shares ownership of the info and keeps
    // it alive until then.
    auto info = std::make_shared<RankLevelUpInfo>(RankLevelUpInfo{serial, step->level_up_type, step->bonus_level, {}});
    for (const auto& change : step->resources_change_list) {
      if (change.type == REWARD_TYPE::N2O || change.type == REWARD_TYPE::SCOPE) continue;
      info->bonus_list.push_back({change.type, change.id, static_cast<uint32_t>(change.number), change.cur_number,
                                  change.haul_seconds, change.haul_off, change.remnant_second});
    }
    // Queued before the rewards are credited; a missing queue costs the player only the screen.
    if (auto* queue = NotificationManager::instance()) {
      queue->pushNotification({Notification::RANK_LEVEL_UP, Notification::PRIORITY_TOP,
                               [info] { Presenter::instance().open(Screen::LevelUp, {.levelUp = info}); }});
    }
    for (const auto& bonus : info->bonus_list) {
      const int32_t minutes = bonus.remnant_second / 60;
      // Patterns and decals can be lent for a time, so they go to the garage with their minutes:
      // 90 seconds give 1. They bypass setBouns and so start neither a highlight nor a request
      // here.
      if (bonus.bonus_type == REWARD_TYPE::PATTERN) {
        OwnedTanks::instance().addNewPattern(bonus.bonus_id, minutes);
      } else if (bonus.bonus_type == REWARD_TYPE::DECAL) {
        OwnedTanks::instance().addNewDecal(bonus.bonus_id, minutes);
      } else {
        // Only a tank gets a highlight of its own; the other rewards are listed in the info for
        // the level-up screen.
        setBouns(bonus.bonus_type, bonus.number_current, static_cast<int32_t>(bonus.bonus_number), bonus.bonus_id,
                 serial, bonus.bonus_type == REWARD_TYPE::TANK);
      }
    }
  }
}

// Gives "" both for an unknown type and for a kind that is no amount.
std::string Rewards::getImageNumberTypeForRewardType(uint32_t type, uint32_t id) {
  const auto* kind = RewardKind::find(type);
  return kind ? kind->numberOf(id) : "";
}

std::string Rewards::describe(const XMO_Resources_Change& gain) {
  // A negative number is shown as 0.
  const auto number = addCommaNumber(std::to_string(std::max(0, gain.number)));
  switch (gain.type) {
    case REWARD_TYPE::DIAMOND:
      return number + " #{diamond_icon}";
    case REWARD_TYPE::FUND:
      return number + " #{fund_icon}";
    case REWARD_TYPE::SCORE:
      return number + " #{score_icon}";
    case REWARD_TYPE::FUEL:
      return number + " #{fuel_icon}";
    case REWARD_TYPE::EXP:
      return number + " #{exp_icon}";
    case REWARD_TYPE::TANK:
      // A tank name may be broken over two lines; in a message it has to stay on one.
      return replaceFirst(LTString(GameTables::getTankNameByModelId(gain.id)), "\n", " ");
    case REWARD_TYPE::PATTERN:
      return LTString("PATTERN_" + std::to_string(gain.id));
    case REWARD_TYPE::DECAL:
      return LTString("DECAL_" + std::to_string(gain.id));
    case REWARD_TYPE::PLAN:
      return number + " × " + LTString("SKILL_NAME_" + std::to_string(gain.id));
    case REWARD_TYPE::VIP:
      return GameTexts::fill("SALE_PACKAGE_MESSAGE_TYPE_14_NEW", "#{number}",
                             GameTexts::getVipText(static_cast<uint32_t>(std::max(0, gain.number))));
    case REWARD_TYPE::ENERGY_12:
      return LTString("STORE_EXTRA_SLOTS");
    default:
      return {};
  }
}

// Unpacks the change for the overload below. cur_number is the new total and number the amount
// gained, and the two must not be swapped.
void Rewards::setBouns(const XMO_Resources_Change& change, uint32_t serial, bool highlight,
                       std::function<void()> callback) {
  setBouns(change.type, change.cur_number, change.number, change.id, serial, highlight, std::move(callback));
}

void Rewards::setBouns(uint32_t type, uint32_t newTotal, int32_t number, uint32_t id, uint32_t serial, bool highlight,
                       std::function<void()> callback) {
  // Without a player record nothing is credited or shown, and the callback is not called.
  const auto* player = PlayerAccount::player();
  if (!player) return;
  // Kept for onBounsAttributeSucceed, which runs when the answer arrives and gets no type with it.
  bounsType_ = type;
  // Copied before any balance changes, so that the end of the method can tell whether this reward
  // raised the rank.
  const uint32_t oldRank = player->rank_level;
  uint32_t newRank = oldRank;
  auto& presenter = Presenter::instance();
  switch (type) {
    case REWARD_TYPE::DIAMOND:
      PlayerAccount::instance().setDiamond(newTotal, serial);
      break;
    case REWARD_TYPE::FUND:
      PlayerAccount::instance().setFund(newTotal, serial);
      break;
    case REWARD_TYPE::FUEL:
      Energy::instance().setEnergy(newTotal, serial);
      break;
    case REWARD_TYPE::PLAN:
      PlayerAccount::instance().setPlan(id, newTotal, serial);
      break;
    case REWARD_TYPE::SCORE:
      // NOT_SET means that the total is unknown, so no rank can be derived from it and the old one
      // is passed on. Otherwise climb starts at the present rank and looks up the new total in the
      // rank table.
      if (newTotal != NOT_SET) {
        newRank = Economy::climb(GameTables::ROLE_RANK_MAP(), oldRank, "require_exploit", "rank_value", newTotal);
      }
      PlayerAccount::instance().setScore(newTotal, newRank, serial);
      break;
    case REWARD_TYPE::EXP: {
      // Same rule as for the score: an unknown total leaves the level as it is.
      const uint32_t level = player->level;
      PlayerAccount::instance().setExp(newTotal,
                                       newTotal == NOT_SET ? level
                                                           : Economy::climb(GameTables::ROLE_LEVEL_MAP(), level,
                                                                            "require_killed", "level_value", newTotal),
                                       serial);
      break;
    }
    case REWARD_TYPE::TANK:
    case REWARD_TYPE::PATTERN:
    case REWARD_TYPE::DECAL:
      // These live in the player record, not in a balance, so newTotal is not used. The waiting
      // display stays up until onBounsAttributeSucceed releases it.
      presenter.createWaiting();
      GameDataManager::requestData(GameDataManager::ATTRIBUTE_TYPE, true,
                                   [](const op::Reply&) { Rewards::instance().onBounsAttributeSucceed(); });
      break;
    case REWARD_TYPE::ENERGY_12:
      GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);  // there is room for more
      break;
    case REWARD_TYPE::BOX:
      highlight = false;
      break;
    case REWARD_TYPE::SALES:
    case REWARD_TYPE::VIP:
      if (type == REWARD_TYPE::SALES) highlight = false;
      // If a request is already under way, neither a second one nor another waiting display is
      // started.
      if (!op::Vip::isSendGetVipInfo()) {
        presenter.createWaiting();
        op::Vip::getVipInfo([] { Presenter::instance().setWaitingPrepared(); });
        // Offline nothing was asked, and nothing will release it.
        if (!op::Vip::isSendGetVipInfo()) presenter.setWaitingPrepared();
      }
      break;
    default:
      break;
  }
  // A kind without a row in the table has no look, so it is treated as if no highlight was wanted.
  const auto* kind = highlight ? RewardKind::find(type) : nullptr;
  if (kind) {
    // The highlight takes over the callback. Without a highlight it runs right here, but only if
    // the rank stayed the same.
    HighLights::instance().createHighLight(kind->flashOf(id), number, id, serial, std::move(callback));
  } else if (callback && newRank == oldRank) {
    callback();
  }
}

// The garage signal comes only now, when the new player record is there, so that listeners find
// the tank, pattern or decal in it.
void Rewards::onBounsAttributeSucceed() {
  Presenter::instance().setWaitingPrepared();
  OwnedTanks::instance().signalReward.execute(bounsType_);
}

}  // namespace karvo
