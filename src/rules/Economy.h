#pragma once

#include <cstdint>

#include "system/DataTable.h"

namespace karvo {

// Prices and sums over the static tables. The client shows them and the server takes them, so both ask here.
// A `tank` is the model in use, whose price class decides; 0 is none.
struct Economy {
  const Value& settings;  // of the lobby server
  const DataTable& levels;
  const DataTable& tanks;
  const DataTable& groups;
  const DataTable& upgrades;
  const DataTable& superUpgrades;
  const DataTable& patterns;
  const DataTable& decals;

  DataRow tankRow(uint32_t tank) const { return tanks.find("model_id", tank); }
  // 10 for a model that the table lacks.
  uint32_t groupOf(uint32_t tank) const;
  double group(uint32_t tank, const char* column) const;

  // By which the prices of the tables are multiplied.
  double patternFactor(uint32_t tank) const { return factor("pattern_price", group(tank, "pattern_group")); }
  double decalFactor(uint32_t tank) const { return factor("decal_price", group(tank, "decal_group")); }
  double energyFactor(uint32_t tank) const { return factor("energy_price", group(tank, "energy_fill_group")); }
  double energyRankFactor(uint32_t rank) const { return factor("energy_rank_price", rank); }
  double upgradeStartFactor(uint32_t tank) const;
  double upgradeFinishFactor(uint32_t tank) const;

  // What starting an upgrade costs, from the price in the table; a discount of 0.75 leaves three quarters.
  uint32_t upgradeFund(uint32_t tank, uint32_t tablePrice, double discount = 1) const;
  static uint32_t roundTo(uint32_t number, uint32_t multiple);  // halves go up
  // What a sale leaves of a price, rounded up.
  static uint32_t discounted(double price, double discount);
  // What finishing at once costs, for upgrades and deliveries and for technologies.
  int upgradeDiamonds(int seconds) const;
  int techDiamonds(int seconds, uint32_t tank) const;
  double energyRefill(uint32_t tablePrice, uint32_t tank, uint32_t rank, double discount = 1) const;
  uint32_t battleEnergy(uint32_t tank, double discount = 1) const;

  // Of a pattern or decal, by its row: in diamonds where the row has such a price, else in fund.
  struct Price {
    uint32_t number = 0;
    bool isDiamonds = false;
  };
  static Price paintPrice(const DataRow& paint, double factor);
  // What its whole life costs again while a share `left` of it, from 0 to 1, is not over.
  uint32_t renewal(uint32_t price, double left, double discount = 1) const;

  // The table of a tank's components, and how many levels one of them has.
  const DataTable& upgradesOf(uint32_t tank) const;
  uint32_t levelCount(uint32_t component, uint32_t tank) const;

  // What makes a tank, as levels and model ids; -1 leaves a part out. In the order of TOTAL_ATTR_TYPE_TYPE.
  struct Parts {
    int role_level, tank_id, track_level, engine_level, turret_level, gun_level, armor_level, pattern_id, decal_id;
  };
  // The sum of one attribute of ATTR_TYPE.
  int totalAttribute(int attribute, const Parts& parts) const;

  // Climbs a table of ranks or levels from the one held while its total is reached; it never goes down.
  static uint32_t climb(const DataTable& table, uint32_t from, const char* required, const char* value, uint32_t total);

 private:
  double number(std::string_view key) const { return settings[key].number(); }
  double factor(const std::string& key, double by) const { return number(key + "_mul") * by + number(key + "_add"); }
};

}  // namespace karvo
