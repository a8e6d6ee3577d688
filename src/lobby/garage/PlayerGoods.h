#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>

#include "lobby/garage/Remnants.h"
#include "net/packet/Forward.h"
#include "rules/Economy.h"
#include "system/DataTable.h"

namespace karvo {

class PaintInfo;

// Questions about what the player has, and what it costs.
// They answer also before the player is known.
struct PlayerGoods {
  // In use; null or 0 where there is none.
  static std::shared_ptr<XMO_Tank_List_tanks_tank_info> defaultTank();
  static uint32_t defaultTankId();
  static std::shared_ptr<PaintInfo> defaultPaint(Paint kind);
  static std::shared_ptr<PaintInfo> defaultPattern() { return defaultPaint(Paint::Pattern); }
  static std::shared_ptr<PaintInfo> defaultDecal() { return defaultPaint(Paint::Decal); }
  // Of the player's pattern or decal list, which holds every model, owned or not; null for other kinds of goods.
  static std::shared_ptr<PaintInfo> getPatternDecalInfoByTypeAndID(uint32_t garageType, uint32_t modelId);
  static uint32_t defaultPatternID();
  static uint32_t defaultDecalID();

  static bool hasTank(uint32_t modelId);     // owned
  static bool hasPattern(uint32_t modelId);  // in use
  static bool hasDecal(uint32_t modelId);

  static bool hasEquip(uint32_t garageType, uint32_t modelId);  // whichever of these it is
  static uint32_t getSales(uint32_t garageType);                // so many are on sale that the player has not

  static bool hasBetterTank(uint32_t modelId);
  static std::string getBetternTankName();  // the model name of the best tank owned
  static bool hasBetterPaint(Paint kind, uint32_t modelId);
  static bool hasBetterPattern(uint32_t modelId) { return hasBetterPaint(Paint::Pattern, modelId); }
  static bool hasBetterDecal(uint32_t modelId) { return hasBetterPaint(Paint::Decal, modelId); }

  static DataTable& paintTable(Paint kind);
  // SUPER_UPGRADE_MAP while a gold tank is in use.
  static DataTable& getUpgradeMap();

  // Factors of prices, by the tank in use, the player's rank and the server's settings.
  static double getPatternClassId();
  static double getDecalClassId();
  static double getEnergyClassId();
  static double getUpgrdeStartClassId();
  static double getUpgrdeCollectClassId();
  static double getEnergyRankLevel();

  // What starting an upgrade costs now, from the price in the table.
  static uint32_t getUpgradeFund(uint32_t tablePrice);
  static uint32_t mRound(uint32_t number, uint32_t multiple);  // halves go up
  // What finishing at once costs.
  static int getUpgradeDiamonds(int seconds);
  static int getTechDiamonds(int seconds);

  // The sum of one attribute of ATTR_TYPE over a tank's parts. A part is a level or a model id, or one of
  // TOTAL_ATTR_TYPE.
  using Parts = Economy::Parts;
  static int getTotalAttribute(int attribute, const Parts& parts);
  // The same with one value for all parts but the tank in use and the part `type`, which is `id`.
  static int getRoughTotalAttribute(int attribute, int totalAttrType, int id = -1, int type = -1);

  // The player's level of a component of the tank in use; 1 where it is not known.
  static std::shared_ptr<XMO_Upgrade_Price_list_info> getThisUpgrades(uint32_t type);
  static uint32_t getThisUpgradesLevel(uint32_t type);
  static uint32_t getThisUpgradesCountForDefaultTank(uint32_t type);

  static bool hasVip();
  // How fast countdowns run: 1, and more during VIP time.
  static double getUpgradeRate();
  static double getTankHaulRate();
  static double getTechUpgradeRate();

  // The server's clock, in milliseconds since 1970; nothing before the server told it.
  static std::optional<int64_t> nowDate();
  static void nowTime(uint32_t seconds);
  // Seconds that the player has played in all.
  static std::optional<double> getCurrentGameplayTime();
  static void totalOnlineTime(double seconds);
};

}  // namespace karvo
