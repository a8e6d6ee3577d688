/*
 * Joins one technology record with its type row and its level row, and derives from them the
 * effect texts, the countdown and the state to show. The constructor fixes the rows and texts for
 * one level, so another level needs a new object. Only the time-based answers change afterwards,
 * as they are worked out from frameTime() on each call.
 */
#include "lobby/garage/TechInfo.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/PlayerGoods.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/DataTable.h"

namespace karvo {

TechInfo::TechInfo(Entry entry, bool isOffer)
    : canUpgrade(isOffer),
      techUpgradeRate(PlayerGoods::getTechUpgradeRate()),
      entry_(entry),
      tech_(GameTables::TECH_TYPE().find("id", entry.type)) {
  leftTime(entry_.left_time);
  const auto& levels = GameTables::TECH_UPGRADE();
  for (const auto& row : levels) {
    const uint32_t rowLevel = row.whole("level");
    if (row["tech_type"].same(entry_.type)) maxLevel_ = std::max(maxLevel_, rowLevel);
    if (rowLevel >= entry.level && row["cost_type"].same(REWARD_TYPE::PLAN)) needShowPlan = true;
  }
  // Callers offer the level after the one obtained, which can lie past the table. With a last
  // level of 5, an entry of 6 becomes 5, marked as obtained.
  if (entry_.level > maxLevel_) {
    entry_.level = maxLevel_;
    entry_.state = TECH_STATE::TECH_UPGRADE_OBTAINED;
  }
  const auto rowOf = [&](uint32_t at) { return levels.find({{"tech_type", entry_.type}, {"level", at}}); };
  row_ = rowOf(entry_.level);
  techEffects = effects(row_);
  lastTechEffects = isMaxLevel() ? techEffects : effects(rowOf(entry_.level - 1));
}

std::vector<TechEffectInfo> TechInfo::effects(const DataRow& row) const {
  std::vector<TechEffectInfo> lines;
  if (!row) return lines;
  const auto add = [&](const char* showType, const char* key) {
    const auto text = [&](const char* column, double by, const char* unit) {
      lines.push_back({tech_[key].text(), numberText(row[column].number() / by) + unit});
    };
    switch (tech_[showType].integer()) {
      case TECH_SHOW_TYPE::CD:
        text("tech_cd", 1000, "s");
        break;
      case TECH_SHOW_TYPE::VALUE: {
        // Value type 1 is shown without a unit, except for damage reduction, which is a percentage
        // like the other value types.
        const bool isPlain =
            tech_["value_type"].same(1) && !tech_["effect_type_1"].same(TECH_EFFECT_TYPE::TECH_DAMAGE_REDUCTION);
        text("value_number", 1, isPlain ? "" : "%");
        break;
      }
      case TECH_SHOW_TYPE::PROBABILITY:
        text("trigger_probability", 100, "%");
        break;
      case TECH_SHOW_TYPE::TIME:
        text("duration_time", 1000, "s");
        break;
      case TECH_SHOW_TYPE::RANGE:
        text("range", 1, "m");
        break;
      default:
        break;
    }
  };
  add("show_type_1", "show_type_1_str");
  add("show_type_2", "show_type_2_str");
  return lines;
}

bool TechInfo::hasRankLock() const {
  // False also while the player is not known, so techState() then reports the rank lock.
  return PlayerAccount::player() && PlayerAccount::player()->rank_level >= rankLockLevel();
}

int64_t TechInfo::leftTime() const {
  return static_cast<int64_t>(static_cast<double>(left_) - (frameTime() - timeStamp_) * techUpgradeRate);
}

void TechInfo::leftTime(int64_t seconds) {
  left_ = seconds * 1000;
  timeStamp_ = frameTime();
}

// With a full time of 100 s and 25000 ms left this is 0.75. It passes 1 once the time is over, and
// a full time of 0 counts as finished without dividing.
double TechInfo::upgradePercent() const { return fullTime() ? 1 - leftTime() / (fullTime() * 1000.0) : 1; }

int TechInfo::diamonds() const { return PlayerGoods::getTechDiamonds(static_cast<int>(leftTime() / 1000)); }

uint32_t TechInfo::techState() const {
  using namespace TECH_INFO_STATE;
  // The order matters: a rank that is too low hides every other state. The clock is asked last,
  // for a level under development whose record has state 0.
  if (!hasRankLock()) return TECH_STATE_RANK_LOCK;
  if (canUpgrade) {
    if (!isLock()) return TECH_STATE_CAN_UPGRADE;
    return state() == 0 && level() == 1 ? TECH_STATE_NOT_HAVE : TECH_STATE_CAN_UNLOCK;
  }
  if (state() != 0) return TECH_STATE_IS_UPGRADE;
  return complete() ? TECH_STATE_CAN_OBTAIN : TECH_STATE_DEVELOPING;
}

}  // namespace karvo
