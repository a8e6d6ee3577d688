/*
 * Answers what the player has and what it costs, mostly for the tank in use. It holds no state of
 * its own: ownership comes from the lists of OwnedTanks, prices and factors from the economy rules
 * fed with the id of that tank, and the clocks from reports kept in RunState. The lists therefore
 * have to be loaded before the answers mean anything; until then the lookups fall back to id 0 or
 * level 1.
 */
#include "lobby/garage/PlayerGoods.h"

#include <algorithm>
#include <array>

#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/Lists.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/Remnants.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"
#include "rules/Economy.h"
#include "system/Clock.h"
#include "system/DataTable.h"

namespace karvo {

namespace {

// The names are columns of both paint tables, so hasBetterPaint can compare either kind with one
// loop.
constexpr std::array<const char*, 4> attributeColumns{"armor", "attack", "movement", "firespeed"};

}  // namespace

std::shared_ptr<XMO_Tank_List_tanks_tank_info> PlayerGoods::defaultTank() {
  return firstOf(OwnedTanks::instance().tanks, [](const auto& tank) { return tank->is_default != 0; });
}

// Zero when no tank is flagged as in use, and the price factors below are then asked for model 0.
uint32_t PlayerGoods::defaultTankId() {
  auto tank = defaultTank();
  return tank ? tank->model_id : 0;
}

std::shared_ptr<PaintInfo> PlayerGoods::defaultPaint(Paint kind) {
  return firstOf(OwnedTanks::instance().paints(kind), [](const auto& paint) { return paint->isUsing(); });
}

std::shared_ptr<PaintInfo> PlayerGoods::getPatternDecalInfoByTypeAndID(uint32_t garageType, uint32_t modelId) {
  if ((garageType != GARAGE_TYPE::PATTERN && garageType != GARAGE_TYPE::DECAL)) return nullptr;
  return firstOf(OwnedTanks::instance().paints(garageType == GARAGE_TYPE::PATTERN ? Paint::Pattern : Paint::Decal),
                 [&](const auto& paint) { return paint->modelID() == modelId; });
}

uint32_t PlayerGoods::defaultPatternID() {
  auto paint = defaultPattern();
  return paint ? paint->modelID() : 0;
}

uint32_t PlayerGoods::defaultDecalID() {
  auto paint = defaultDecal();
  return paint ? paint->modelID() : 0;
}

bool PlayerGoods::hasTank(uint32_t modelId) {
  // Being in the list is not enough, as it also holds models that are not owned.
  return firstOf(OwnedTanks::instance().tanks,
                 [&](const auto& tank) { return tank->model_id == modelId && tank->is_usable != 0; }) != nullptr;
}

// True just for the pattern worn now. One that the tank has but does not wear gives false, unlike
// hasTank, which goes by ownership.
bool PlayerGoods::hasPattern(uint32_t modelId) {
  auto paint = defaultPattern();
  return paint && paint->modelID() == modelId;
}

bool PlayerGoods::hasDecal(uint32_t modelId) {
  auto paint = defaultDecal();
  return paint && paint->modelID() == modelId;
}

bool PlayerGoods::hasEquip(uint32_t type, uint32_t modelId) {
  switch (type) {
    case GARAGE_TYPE::TANK:
      return hasTank(modelId);
    case GARAGE_TYPE::PATTERN:
      return hasPattern(modelId);
    case GARAGE_TYPE::DECAL:
      return hasDecal(modelId);
    default:
      return false;
  }
}

// Counts the sales of this type for things the player does not have in the sense of hasEquip. A
// paint on sale that is owned but not worn is therefore counted, and for types outside the three
// kinds every sale is.
uint32_t PlayerGoods::getSales(uint32_t type) {
  const auto& sales = Sales::instance().salesMessageOfPromotions;
  return static_cast<uint32_t>(std::count_if(sales.begin(), sales.end(), [&](const auto& sale) {
    return sale->info.sales_type == type && !hasEquip(type, sale->info.sales_model_id);
  }));
}

// Better means a higher serial_number in the table, not a higher tier or level. An unknown model
// gives false.
bool PlayerGoods::hasBetterTank(uint32_t modelId) {
  const auto model = GameTables::TANK_MODEL().find("model_id", modelId);
  if (!model) return false;
  return std::any_of(OwnedTanks::instance().tanks.begin(), OwnedTanks::instance().tanks.end(), [&](const auto& tank) {
    return tank->is_usable != 0 && GameTables::TANK_MODEL().find("model_id", tank->model_id)["serial_number"].number() >
                                       model["serial_number"].number();
  });
}

std::string PlayerGoods::getBetternTankName() {
  std::string name;
  double best = 0;
  for (const auto& tank : OwnedTanks::instance().tanks) {
    if (tank->is_usable == 0) continue;
    const auto model = GameTables::TANK_MODEL().find("model_id", tank->model_id);
    // Starting from 0, a later tank has to exceed the best so far, so the first of equals keeps
    // its name. With no owned tank the name stays empty.
    if (model["serial_number"].number() <= best) continue;
    best = model["serial_number"].number();
    name = model["model_name"].text();
  }
  return name;
}

// One attribute is enough, but it must be one that the given paint has. Against armor 5 and attack
// 0, an owned paint with armor 6 is better, while one with armor 5 and attack 10 is not.
bool PlayerGoods::hasBetterPaint(Paint kind, uint32_t modelId) {
  const auto model = paintTable(kind).find("model_id", modelId);
  if (!model) return false;
  return std::any_of(attributeColumns.begin(), attributeColumns.end(), [&](const char* column) {
    const double value = model[column].number();
    return value > 0 && firstOf(OwnedTanks::instance().paints(kind), [&](const auto& paint) {
             return paint->isUsable() && paint->DB_Object[column].number() > value;
           });
  });
}

DataTable& PlayerGoods::paintTable(Paint kind) {
  return kind == Paint::Pattern ? GameTables::PATTERN_MODEL() : GameTables::DECAL_MODEL();
}

// The upgrade table depends on the tank in use: golden ones have their own, so rows must not be
// kept across a change of tank.
DataTable& PlayerGoods::getUpgradeMap() {
  return GameTables::isGoldTank(defaultTankId()) ? GameTables::SUPER_UPGRADE_MAP() : GameTables::UPGRADE_MAP();
}

double PlayerGoods::getPatternClassId() { return GameTables::economy().patternFactor(defaultTankId()); }
double PlayerGoods::getDecalClassId() { return GameTables::economy().decalFactor(defaultTankId()); }
double PlayerGoods::getEnergyClassId() { return GameTables::economy().energyFactor(defaultTankId()); }
double PlayerGoods::getUpgrdeStartClassId() { return GameTables::economy().upgradeStartFactor(defaultTankId()); }
double PlayerGoods::getUpgrdeCollectClassId() { return GameTables::economy().upgradeFinishFactor(defaultTankId()); }
double PlayerGoods::getEnergyRankLevel() {
  const auto* player = PlayerAccount::player();
  return GameTables::economy().energyRankFactor(player ? player->rank_level : 0);
}

uint32_t PlayerGoods::mRound(uint32_t number, uint32_t multiple) { return Economy::roundTo(number, multiple); }

uint32_t PlayerGoods::getUpgradeFund(uint32_t tablePrice) {
  auto promotion = Sales::instance().getActiveMessage(GARAGE_TYPE::UPGRADE);
  // The promotion gives the percentage to be paid, so 70 becomes 0.7; without one the factor is 1.
  return GameTables::economy().upgradeFund(defaultTankId(), tablePrice,
                                           promotion ? promotion->info.discount / 100.0 : 1);
}

int PlayerGoods::getUpgradeDiamonds(int seconds) { return GameTables::economy().upgradeDiamonds(seconds); }
int PlayerGoods::getTechDiamonds(int seconds) { return GameTables::economy().techDiamonds(seconds, defaultTankId()); }

// Adds up an attribute for a chosen set of parts. A part left at DEFAULT is filled in with what
// the player has now, so a caller can try out one change and leave the rest. The order of the list
// is fixed: role, tank, the five components by type, pattern, decal.
int PlayerGoods::getTotalAttribute(int attribute, const Parts& parts) {
  const auto value = [](int part, uint32_t current) {
    return part == TOTAL_ATTR_TYPE::DEFAULT ? static_cast<int>(current) : part;
  };
  const auto* player = PlayerAccount::player();
  return GameTables::economy().totalAttribute(
      attribute, {value(parts.role_level, player ? player->level : 0), value(parts.tank_id, defaultTankId()),
                  value(parts.track_level, getThisUpgradesLevel(1)), value(parts.engine_level, getThisUpgradesLevel(2)),
                  value(parts.turret_level, getThisUpgradesLevel(3)), value(parts.gun_level, getThisUpgradesLevel(4)),
                  value(parts.armor_level, getThisUpgradesLevel(5)), value(parts.pattern_id, defaultPatternID()),
                  value(parts.decal_id, defaultDecalID())});
}

// Puts the same value into each slot, then lets the tank be the current one, and last writes the
// id into the slot being asked about. That order lets the id replace the tank too. A type outside
// 0 to 8 writes no slot.
int PlayerGoods::getRoughTotalAttribute(int attribute, int totalAttrType, int id, int type) {
  std::array<int, 9> slots;
  slots.fill(totalAttrType);
  slots[TOTAL_ATTR_TYPE_TYPE::TANK] = TOTAL_ATTR_TYPE::DEFAULT;
  if (type >= 0 && type < static_cast<int>(slots.size())) slots[static_cast<size_t>(type)] = id;
  return getTotalAttribute(attribute,
                           {slots[0], slots[1], slots[2], slots[3], slots[4], slots[5], slots[6], slots[7], slots[8]});
}

std::shared_ptr<XMO_Upgrade_Price_list_info> PlayerGoods::getThisUpgrades(uint32_t type) {
  return firstOf(OwnedTanks::instance().upgrades, [&](const auto& upgrade) { return upgrade->type_id == type; });
}

uint32_t PlayerGoods::getThisUpgradesLevel(uint32_t type) {
  auto upgrade = getThisUpgrades(type);
  // Level 1 is where a new component starts, so it also serves while the upgrades are not loaded.
  return upgrade ? upgrade->current_component_level : 1;
}

uint32_t PlayerGoods::getThisUpgradesCountForDefaultTank(uint32_t type) {
  return GameTables::getThisUpgradesCountForTank(type, defaultTankId());
}

bool PlayerGoods::hasVip() {
  const auto* player = PlayerAccount::player();
  // Goes by the seconds noted in the record; the time passed since is not taken off here.
  return player && player->vip_left_sec != 0;
}

// The setting is a bonus on top of normal speed: 0.5 gives a rate of 1.5 with VIP and 1 without.
double PlayerGoods::getUpgradeRate() { return 1 + (hasVip() ? GameSettings::vipUpgradeRate() : 0); }
double PlayerGoods::getTankHaulRate() { return 1 + (hasVip() ? GameSettings::vipHaulRate() : 0); }
double PlayerGoods::getTechUpgradeRate() { return 1 + (hasVip() ? GameSettings::vipTechUpgradeRate() : 0); }

std::optional<int64_t> PlayerGoods::nowDate() {
  const auto& report = RunState::instance().serverTime;
  if (!report) return {};
  // The server's time in milliseconds plus the frame time passed since the report. A report of
  // 1,000 seconds taken at frame time 5,000 gives 1,003,000 at 8,000. Without a report there is no
  // answer, rather than a wrong date.
  return static_cast<int64_t>(report->value * 1000) + frameTime() - static_cast<int64_t>(report->time);
}

void PlayerGoods::nowTime(uint32_t seconds) {
  // The frame time is noted together with the value, as nowDate needs both to carry the report
  // forward.
  RunState::instance().serverTime = {double(seconds), static_cast<double>(frameTime())};
}

std::optional<double> PlayerGoods::getCurrentGameplayTime() {
  const auto& report = RunState::instance().onlineTime;
  if (!report) return {};
  // Uses the wall clock in seconds, not the frame time: 120 seconds reported at 1,000 give 150 at
  // 1,030. The lower limit of 0 catches a device clock that was set back.
  return std::max(0.0, wallClockMilliseconds() / 1000.0 - report->time + report->value);
}

void PlayerGoods::totalOnlineTime(double seconds) {
  // The moment must come from the same clock that getCurrentGameplayTime reads, or the difference
  // would be meaningless.
  RunState::instance().onlineTime = {seconds, wallClockMilliseconds() / 1000.0};
}

}  // namespace karvo
