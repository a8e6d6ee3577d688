/*
 * Computes prices, energy costs, level limits and attribute totals from data tables and settings.
 * A tank's row leads to its group, whose columns give the factors for upgrades and battle energy.
 * Many prices end in discounted(), which rounds up to whole units. totalAttribute adds up what
 * role level, tank, components and paints give, and climb finds the level that a total reaches.
 */
#include "rules/Economy.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "base/ConstTypes.h"

namespace karvo {

namespace {

// The order is that of the attribute numbers passed to totalAttribute, and each name is also part
// of other column names.
constexpr const char* attributeColumns[] = {"armor", "attack", "movement", "firespeed"};
constexpr uint32_t noGroup = 10;

// Begun minutes count in full: 60 seconds are 1 minute, 61 are 2, and 0 stay 0.
int minutesOf(int seconds) { return (seconds + 59) / 60; }

}  // namespace

uint32_t Economy::groupOf(uint32_t tank) const { return toUint32(tankRow(tank)["group_id"].number(noGroup)); }

double Economy::group(uint32_t tank, const char* column) const {
  const auto row = groups.find("group_id", groupOf(tank));
  // Without a row for the group the factor is 1, which leaves a product unchanged.
  return row ? row[column].number() : 1;
}

// The servers spell these two addends without their "p".
double Economy::upgradeStartFactor(uint32_t tank) const {
  return number("upgrade_start_price_mul") * group(tank, "upgrade_group") + number("upgrade_start_rice_add");
}
double Economy::upgradeFinishFactor(uint32_t tank) const {
  return number("upgrade_collect_price_mul") * group(tank, "upgrade_group") + number("upgrade_collect_rice_add");
}

uint32_t Economy::roundTo(uint32_t number, uint32_t multiple) {
  if (multiple == 0) return number;
  const uint32_t rest = number % multiple;
  // Rounds to the nearest multiple, halves upwards: with 10, 124 becomes 120 and 125 becomes 130.
  return number - rest + (rest * 2 >= multiple ? multiple : 0);
}

uint32_t Economy::discounted(double price, double discount) {
  // A factor like 0.55 is kept as a little more, and 12,000 must not become 6,601.
  constexpr double noise = 1e-6;
  // Real fractions still round up: 101 at 0.5 is 50.5 and costs 51.
  return toUint32(std::ceil(price * discount - noise));
}

// The order of the roundings affects the price. A table price of 1005 with a quotiety of 1.5 gives
// 1507.5, so 1508; a start factor of 1 keeps it, rounding to tens makes 1510, and a discount of
// 0.5 leaves 755.
uint32_t Economy::upgradeFund(uint32_t tank, uint32_t tablePrice, double discount) const {
  uint32_t price = toUint32(std::ceil(tablePrice * tankRow(tank)["upgrade_fund_quotiety"].number()));
  price = roundTo(toUint32(std::ceil(price * upgradeStartFactor(tank))), 10);
  return discounted(price, discount);
}

int Economy::upgradeDiamonds(int seconds) const {
  const int minutes = minutesOf(seconds);
  const auto& steps = settings["k_upgrade_interval"].list();
  const auto& costs = settings["k_upgrade_cost"].list();
  // Runs from the last step down, so steps must ascend. The first one exceeded sets the rate for
  // the whole time: with steps 0 and 60 and costs 1 and 2, 90 minutes cost 90 / 2 = 45. The
  // shorter list sets the bound.
  for (size_t i = std::min(steps.size(), costs.size()); i-- > 0;) {
    const double cost = costs[i].number();
    if (minutes > steps[i].number() && cost > 0) return static_cast<int>(std::ceil(minutes / cost));
  }
  return 0;
}

int Economy::techDiamonds(int seconds, uint32_t tank) const {
  double minutes = minutesOf(seconds);
  const auto& steps = settings["k_tech_upgrade_interval"].list();
  const auto& costs = settings["k_tech_upgrade_cost"].list();
  const double factor = upgradeFinishFactor(tank);
  double diamonds = 0;
  for (size_t i = std::min(steps.size(), costs.size()); i-- > 0;) {
    const double step = steps[i].number();
    const double cost = costs[i].number();
    // Unlike upgradeDiamonds, each step charges only the minutes above it. With the same numbers
    // and a factor of 1, 90 minutes cost 30 / 2 + 60 / 1 = 75. Minutes over a step without a cost
    // pass on to the next lower one.
    if (minutes <= step || cost <= 0) continue;
    diamonds += std::ceil((minutes - step) / cost * factor);
    minutes = step;
  }
  return static_cast<int>(diamonds);
}

double Economy::energyRefill(uint32_t tablePrice, uint32_t tank, uint32_t rank, double discount) const {
  return discounted(tablePrice * energyFactor(tank) * energyRankFactor(rank), discount);
}

uint32_t Economy::battleEnergy(uint32_t tank, double discount) const {
  return discounted(factor("energy_cost", group(tank, "energy_cost_group")), discount);
}

Economy::Price Economy::paintPrice(const DataRow& paint, double factor) {
  const double diamonds = paint["price_money"].number();
  // A price in diamonds takes precedence; the fund price is used only when that is 0. The flag
  // tells which of the two it is.
  if (diamonds != 0) return {toUint32(diamonds * factor), true};
  return {toUint32(paint["price_fund"].number() * factor), false};
}

uint32_t Economy::renewal(uint32_t price, double left, double discount) const {
  // Only the used share is paid: a price of 1000 with a renewals discount of 0.8 and a quarter
  // left gives 1000 * 0.8 * 0.75 = 600 before the last discount.
  return discounted(price * number("renewals_discount") * (1 - left), discount);
}

const DataTable& Economy::upgradesOf(uint32_t tank) const {
  return tankRow(tank)["is_super_tank"].truth() ? superUpgrades : upgrades;
}

uint32_t Economy::levelCount(uint32_t component, uint32_t tank) const {
  const auto count = static_cast<uint32_t>(upgradesOf(tank).count("upgrade_type", component));
  // The tank's own limit can only lower the count of rows; without one the count stands.
  return std::min(count, toUint32(tankRow(tank)["upgrade_limit"].number(count)));
}

int Economy::totalAttribute(int attribute, const Parts& parts) const {
  if (attribute < 0 || attribute >= static_cast<int>(std::size(attributeColumns))) return 0;
  const std::string column = attributeColumns[static_cast<size_t>(attribute)];
  const auto isPart = [](int part) { return part != TOTAL_ATTR_TYPE::NONE; };
  double total = isPart(parts.role_level) ? levels.find("level_value", parts.role_level)[column].number() : 0;

  const auto tank = isPart(parts.tank_id) ? tanks.find("model_id", parts.tank_id) : DataRow();
  const double base = tank[column].number();
  const double factorOfTank = tank[column + "_quotiety"].number();
  // The bare tank value is kept in base because the paints below are a percentage of it, not of
  // the running total.
  total += base;

  const auto& table = tank["is_super_tank"].truth() ? superUpgrades : upgrades;
  // The order matters: the index plus 1 is the upgrade_type, from 1 for the track to 5 for the
  // armor.
  const int components[] = {parts.track_level, parts.engine_level, parts.turret_level, parts.gun_level,
                            parts.armor_level};
  for (size_t i = 0; i < std::size(components); ++i) {
    if (!isPart(components[i])) continue;
    const auto row = table.find({{"upgrade_type", i + 1}, {"upgrade_level", components[i]}});
    // Each component is cut to a whole number before it is added: 15 at a factor of 1.5 adds 22.
    total += std::trunc(row["total_increase_" + column].number() * factorOfTank);
  }

  const auto share = [&](const DataTable& paints, int model) {
    // Rounds to the nearest whole, halves upwards: 5 percent of a base of 250 is 12.5 and adds 13.
    return isPart(model) ? std::floor(paints.find("model_id", model)[column].number() * base / 100 + 0.5) : 0;
  };
  return static_cast<int>(total + share(patterns, parts.pattern_id) + share(decals, parts.decal_id));
}

uint32_t Economy::climb(const DataTable& table, uint32_t from, const char* required, const char* value,
                        uint32_t total) {
  uint32_t reached = from;
  // The starting level is also the index of the first row to test, and the walk stops at the first
  // requirement not met, so rows must ascend. From 1, with requirements 0, 100, 300 and values 1,
  // 2, 3, a total of 150 reaches 2. If no row is met, the result is the starting level.
  for (size_t i = from; i < table.size() && table[i][required].number() <= total; ++i) {
    reached = toUint32(table[i][value].number());
  }
  return reached;
}

}  // namespace karvo
