#include "lobby/battles/BattleMaps.h"

#include <algorithm>
#include <cctype>

#include "base/Configuration.h"
#include "engine/packages/PackageController.h"
#include "engine/packages/PackageRecords.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "net/Feature.h"
#include "net/packet/Player.h"
#include "rules/MapInfo.h"

namespace karvo {

namespace {

// Null for a map that comes with the game.
const MapInfo* packageOf(uint32_t mapId) {
  const auto* maps = MapInfoManager::instance();
  const auto* map = maps ? maps->getMapInfo(mapId) : nullptr;
  return map && map->inPackages ? map : nullptr;
}

bool isWhole(const MapInfo& map) {
  return !ControllerMaps().isSupport() || ControllerMaps().isPackageUseable(map.name);
}

// The lists of packages have been read, so that what they say of a map is true.
bool isListed() {
  const uint32_t state = ControllerMaps().getCurrentStatus();
  return state != packages::STATE::CHECKING && state != packages::STATE::STOPED;
}

uint32_t ownLevel() { return PlayerAccount::player() ? PlayerAccount::player()->level : 0; }

}  // namespace

Value::List BattleMaps::getCanPlayMaps() {
  Value::List maps;
  const auto& table = GameTables::MAP_INFO();
  // The first row stands for death match, which has no map of its own.
  for (size_t i = 1; i < table.size(); ++i) {
    const auto& row = table[i];
    const bool isOpen = ownLevel() >= row.whole("level_required") && GameTables::onSale(row.whole("sale_in"));
    if (isOpen && isDownloaded(row.whole("map_id"))) maps.emplace_back(row.whole("map_id"));
  }
  return maps;
}

bool BattleMaps::canPlay(uint32_t mapId) { return std::ranges::count(getCanPlayMaps(), Value(mapId)) > 0; }

uint32_t BattleMaps::unlockLevel(uint32_t mapId, uint32_t requiredLevel) {
  return packageOf(mapId) ? std::max(requiredLevel, configuration().ENALBE_DOWNLOAD_LEVEL) : requiredLevel;
}

bool BattleMaps::isDownloadingMap(uint32_t mapId, uint32_t unlockLevel) {
  const auto* map = packageOf(mapId);
  return map && isListed() && !isWhole(*map) && (Feature::isNetworkWifi() || ownLevel() >= unlockLevel);
}

bool BattleMaps::isDownloaded(uint32_t mapId) {
  const auto* map = packageOf(mapId);
  return !map || !configuration().isMobileDevice || (isListed() && isWhole(*map));
}

bool BattleMaps::hasFailed(uint32_t mapId) {
  const auto* map = packageOf(mapId);
  return map && ControllerMaps().getFailedTaskNumber(map->name) > 0;
}

int BattleMaps::percentage(uint32_t mapId) {
  const auto* map = packageOf(mapId);
  return map ? static_cast<int>(ControllerMaps().getProgressRate(map->name)) : 100;
}

std::string BattleMaps::name(const DataRow& map) {
  std::string key = "MAP_" + map["name"].text();
  std::ranges::transform(key, key.begin(), [](unsigned char c) { return std::toupper(c); });
  return LTString(key);
}

}  // namespace karvo
