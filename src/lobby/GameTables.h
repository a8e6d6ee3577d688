#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "system/DataTable.h"

namespace karvo {

struct Economy;

// The static tables by the names that the game gives them. Two have no file and are always empty.
#define KARVO_GAME_TABLES(X)                                     \
  X(ROLE_LEVEL_MAP, "role_level_map") /* row n - 1 is level n */ \
  X(ROLE_RANK_MAP, "role_rank_map")   /* row n - 1 is rank n */  \
  X(ZONE, "zone")                                                \
  X(NATIONALITY, "nationality")                                  \
  X(TANK_MODEL, "tank_model")                                    \
  X(TANK_GROUP, "tank_group")                                    \
  X(UPGRADE_MAP, "upgrade_map")                                  \
  X(UPGRADE_TYPE, "upgrade_type")                                \
  X(PATTERN_MODEL, "pattern_model")                              \
  X(DECAL_MODEL, "decal_model")                                  \
  X(DECAL_TYPE, "decal_type")                                    \
  X(BATTLEFIELD_BONUS_TYPE, "battlefield_bonus_type")            \
  X(BATTLEFIELD_TYPE, "battlefield_type")                        \
  X(MAP_INFO, "map_info") /* by the level that they ask for */   \
  X(LANGUAGE_LIST, "language_list")                              \
  X(ARMY_ICON, "army_icon")                                      \
  X(SEASON_BONUS, "season_bonus")                                \
  X(ACHIEVEMENTS, "achievements")                                \
  X(AFK_REWARDS, "")                                             \
  X(SUPER_UPGRADE_MAP, "super_upgrade_map") /* of gold tanks */  \
  X(VIP_191, "")                                                 \
  X(NEW_ACHIEVEMENT, "new_achievement")                          \
  X(NEW_ACHIEVEMENT_TYPE, "new_achievement_type")                \
  X(TUTORIAL_BATTLE_MISSION, "tutorial_battle_mission")          \
  X(PELLOC_FIRST_NAME, "")                                       \
  X(TECH_TYPE, "tech")                                           \
  X(TECH_UPGRADE, "tech_upgrade")                                \
  X(TECH_EFFECT_TYPE, "tech_special_effect_type")

// Questions about the static tables alone.
class GameTables {
#define KARVO_TABLE(field, table) std::shared_ptr<DataTable> field##_;
  struct Bound {
    Bound();
    KARVO_GAME_TABLES(KARVO_TABLE)
  };
#undef KARVO_TABLE
  static Bound& bound();

 public:
#define KARVO_TABLE(field, table) \
  static DataTable& field() { return *bound().field##_; }
  KARVO_GAME_TABLES(KARVO_TABLE)
#undef KARVO_TABLE

  // Takes the tables as they are now, in the order in which the lobby shows them.
  static void bind();

  // The first row whose columns equal the values; one that is none where there is no such row.
  static DataRow getStaticObj(const DataTable& table, std::string_view column, const Value& value) {
    return table.find(column, value);
  }
  static DataRow getStaticObj(const DataTable& table, std::initializer_list<DataTable::Match> match) {
    return table.find(match);
  }

  // Prices and sums over the tables, with the settings as they are now.
  static Economy economy();

  // Whether goods with these bits of SALE_IN_TYPE are sold in this edition, and whether a tank is locked.
  static bool onSale(uint32_t saleIn);
  static bool onIosSale(uint32_t saleIn);
  static bool onAndroidSale(uint32_t saleIn);
  static bool islockedTank(uint32_t saleIn);

  static std::string getTankNameByModelId(uint32_t modelId);  // a key of the string table
  static bool hasGoldTank(uint32_t modelId);                  // the model has a gold version on sale
  static bool isGoldTank(uint32_t modelId);
  static bool isGoldOnSale(const DataRow& tank);

  // Price classes: 10 for a model that the table lacks.
  static uint32_t getTankGroup(uint32_t modelId);
  static DataRow getTankGroupObj(uint32_t groupId) { return TANK_GROUP().find("group_id", groupId); }
  static std::string getTankGroupName(const DataRow& group) { return group["group_name"].text(); }
  static std::string getTankGroupNameByGroupId(uint32_t id) { return getTankGroupName(getTankGroupObj(id)); }
  static std::string getTankGroupNameByModelId(uint32_t id) { return getTankGroupNameByGroupId(getTankGroup(id)); }
#define KARVO_GROUP(name, column)                                                            \
  static double name(const DataRow& group) { return group ? group[column].number() : 1; }    \
  static double name##ByGroupId(uint32_t groupId) { return name(getTankGroupObj(groupId)); } \
  static double name##ByModelId(uint32_t modelId) { return name##ByGroupId(getTankGroup(modelId)); }
  KARVO_GROUP(getTankPatternGroup, "pattern_group")
  KARVO_GROUP(getTankDecalGroup, "decal_group")
  KARVO_GROUP(getTankUpgradeGroup, "upgrade_group")
  KARVO_GROUP(getTankEnergyCostGroup, "energy_cost_group")
  KARVO_GROUP(getTankEnergyFillGroup, "energy_fill_group")
  KARVO_GROUP(getTankBattleGroup, "battle_group")
  KARVO_GROUP(getTankChallengeGroup, "challenge_group")
#undef KARVO_GROUP

  // The levels of a component: in the table, and for a tank, whose model may allow fewer.
  static uint32_t getThisUpgradesCount(uint32_t type, bool isGold);
  static uint32_t getThisUpgradesCountForTank(uint32_t type, uint32_t modelId);
  // The component's position in UPGRADE_TYPE, or NOT_SET.
  static uint32_t getThisUpgradesNumber(uint32_t type);
};

}  // namespace karvo
