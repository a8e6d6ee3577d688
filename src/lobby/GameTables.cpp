/*
 * Answers questions about tanks, upgrades and goods from static tables that the running
 * Application holds in one Bound. bind() fetches the tables and puts some of them in order, and
 * the accessors reach the same Bound through bound(). Whether something is sold or locked depends
 * on the edition, which store() works out from the configuration, and on the bits of the goods.
 * Price classes and level counts for a model go through an Economy that is put together for each
 * question.
 */
#include "lobby/GameTables.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/StaticDataMapping.h"
#include "net/packet/Player.h"
#include "rules/Economy.h"
#include "system/DataTable.h"

namespace karvo {

// Without a StaticDataMapping each field gets an empty table of its own, because the accessors
// dereference these pointers unchecked.
GameTables::Bound::Bound() {
  auto* store = StaticDataMapping::instance();
#define KARVO_TABLE(field, table) field##_ = store ? store->getDataMapping(table) : std::make_shared<DataTable>();
  KARVO_GAME_TABLES(KARVO_TABLE)
#undef KARVO_TABLE
}

GameTables::Bound& GameTables::bound() { return Application::current()->ensure<Bound>(); }

void GameTables::bind() {
  Application::current()->create<Bound>();
  auto sortBy = [](DataTable& table, const char* column) {
    // Compares as numbers, so 9 comes before 10, which text order would reverse.
    table.sort([column](const DataRow& a, const DataRow& b) { return a[column].number() < b[column].number(); });
  };
  // getThisUpgradesNumber() returns a row's position in UPGRADE_TYPE, so its results depend on
  // this order.
  for (auto* table : {&TANK_MODEL(), &UPGRADE_TYPE(), &PATTERN_MODEL(), &DECAL_MODEL(), &TUTORIAL_BATTLE_MISSION()}) {
    sortBy(*table, "serial_number");
  }
  // The weights must be written before the sort below, which reads them.
  for (auto row : MAP_INFO()) row.set("weight", row["level_required"]);
  sortBy(MAP_INFO(), "weight");
}

Economy GameTables::economy() {
  // The tables go in by position and share one type, so swapping two of them, such as UPGRADE_MAP
  // and SUPER_UPGRADE_MAP, would still compile.
  return {configuration().serverSetting, ROLE_LEVEL_MAP(), TANK_MODEL(), TANK_GROUP(), UPGRADE_MAP(),
          SUPER_UPGRADE_MAP(),           PATTERN_MODEL(),  DECAL_MODEL()};
}

namespace {

enum class Store { None, Ios, Android, AndroidChannel };

// Whose rules the running edition follows; a build on no phone follows a setting.
Store store(bool isLock = false) {
  const auto& config = configuration();
  const auto android = config.PACKAGE_PLATFORM == 0 ? Store::Android : Store::AndroidChannel;
  // The device flags come before the settings, so a setting counts only when neither device flag
  // is set.
  if (config.isIOSDevice) return Store::Ios;
  if (config.isAndroidDevice) return android;
  if (config.isIOSSetting) return Store::Ios;
  // For locks, an Android setting means Store::Android whatever PACKAGE_PLATFORM says; for sales
  // the platform still decides.
  if (config.isAndroidSetting) return isLock ? Store::Android : android;
  return Store::None;
}

}  // namespace

bool GameTables::onSale(uint32_t saleIn) {
  switch (store()) {
    case Store::None:
      return false;
    case Store::Ios:
      return onIosSale(saleIn);
    // Both Android stores come here, since onAndroidSale() picks the bit by PACKAGE_PLATFORM
    // itself.
    default:
      return onAndroidSale(saleIn);
  }
}

bool GameTables::onIosSale(uint32_t saleIn) { return saleIn & SALE_IN_TYPE::SALE_IN_IOS; }

bool GameTables::onAndroidSale(uint32_t saleIn) {
  return saleIn &
         (configuration().PACKAGE_PLATFORM == 0 ? SALE_IN_TYPE::SALE_IN_ANDROID : SALE_IN_TYPE::SAIL_IN_ANDROID_CN);
}

bool GameTables::islockedTank(uint32_t saleIn) {
  switch (store(true)) {
    case Store::None:
      return false;
    case Store::Ios:
      return saleIn & SALE_IN_TYPE::IS_LOCKED_IN_IOS;
    case Store::Android:
      return saleIn & SALE_IN_TYPE::IS_LOCKED_IN_ANDROID;
    default:
      return saleIn & SALE_IN_TYPE::IS_LOCKED_IN_ANDROID_CN;
  }
}

std::string GameTables::getTankNameByModelId(uint32_t modelId) {
  std::string name = TANK_MODEL().find("model_id", modelId)["model_name"].text();
  // The lambda takes unsigned char because std::toupper is undefined for negative values, which a
  // plain char may hold.
  std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::toupper(c); });
  return "TANK_NAME_" + name;
}

bool GameTables::isGoldOnSale(const DataRow& tank) {
  return tank["is_super_tank"].truth() && onSale(tank.whole("sale_in"));
}

// Takes the ordinary model's id, which gold tanks carry in link_model_id; isGoldTank() takes the
// gold tank's own model_id.
bool GameTables::hasGoldTank(uint32_t modelId) {
  const auto& tanks = TANK_MODEL();
  return std::any_of(tanks.begin(), tanks.end(),
                     [&](const DataRow& tank) { return tank["link_model_id"].same(modelId) && isGoldOnSale(tank); });
}

// Also false for a gold tank that this edition does not sell.
bool GameTables::isGoldTank(uint32_t modelId) { return isGoldOnSale(TANK_MODEL().find("model_id", modelId)); }

uint32_t GameTables::getTankGroup(uint32_t modelId) { return economy().groupOf(modelId); }

uint32_t GameTables::getThisUpgradesCount(uint32_t type, bool isGold) {
  // Each level is a row of its own, so counting the rows of the type gives the levels.
  return static_cast<uint32_t>((isGold ? SUPER_UPGRADE_MAP() : UPGRADE_MAP()).count("upgrade_type", type));
}

uint32_t GameTables::getThisUpgradesCountForTank(uint32_t type, uint32_t modelId) {
  return economy().levelCount(type, modelId);
}

uint32_t GameTables::getThisUpgradesNumber(uint32_t type) {
  const auto& types = UPGRADE_TYPE();
  for (size_t i = 0; i < types.size(); ++i) {
    if (types[i]["type_id"].same(type)) return static_cast<uint32_t>(i);
  }
  return NOT_SET;
}

}  // namespace karvo
