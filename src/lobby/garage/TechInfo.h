#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/packet/Player.h"
#include "system/DataTable.h"

namespace karvo {

// One line of what a technology does: a key of the string table, and the value with its unit.
struct TechEffectInfo {
  std::string string;
  std::string value;
};

// One technology of the player, joined with the tables.
class TechInfo {
 public:
  using Entry = XMO_Tech_Info_techs_tech_info;
  // `canUpgrade`: the level is on offer, not under development.
  TechInfo(Entry entry, bool canUpgrade);

  bool equipped = false;  // on the tank in use
  const bool canUpgrade;
  bool needShowPlan = false;
  std::vector<TechEffectInfo> techEffects;      // at this level
  std::vector<TechEffectInfo> lastTechEffects;  // at the one below; when the last one is reached, the same

  uint32_t type() const { return entry_.type; }
  uint32_t level() const { return entry_.level; }
  uint32_t state() const { return entry_.state; }
  uint32_t serial() const { return tech_.whole("show_serial"); }
  double weight() const { return tech_["weight"].number(); }
  uint32_t triggerMode() const { return tech_.whole("trigger_mode"); }
  uint32_t rankLockLevel() const { return tech_.whole("unlock_rank_level"); }
  bool isFree() const { return tech_["is_free"].truth(); }
  bool hasRankLock() const;  // the player's rank opens it
  uint32_t costType() const { return row_.whole("cost_type"); }
  uint32_t costNumber() const { return row_.whole("cost_value"); }
  uint32_t fullTime() const { return row_.whole("building_time_seconds"); }
  bool isLock() const { return row_["is_lock"].truth(); }
  uint32_t maxLevel() const { return maxLevel_; }
  bool isMaxLevel() const { return level() == maxLevel_ && state() == 1; }
  bool canEquip() const { return level() > 1 || state() == 1; }

  int64_t leftTime() const;        // milliseconds; below 0 once it is developed
  void leftTime(int64_t seconds);  // starts its clock again
  double techUpgradeRate;
  bool complete() const { return leftTime() <= 0; }
  double upgradePercent() const;
  int diamonds() const;        // to finish it now
  uint32_t techState() const;  // of TECH_INFO_STATE

 private:
  std::vector<TechEffectInfo> effects(const DataRow& row) const;

  Entry entry_;
  DataRow tech_, row_;
  uint32_t maxLevel_ = 0;
  int64_t left_ = 0;
  int64_t timeStamp_ = 0;
};

}  // namespace karvo
