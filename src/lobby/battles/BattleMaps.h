#pragma once

#include <cstdint>
#include <string>

#include "base/Value.h"
#include "system/DataTable.h"

namespace karvo {

// Which battlefields the player can go to, and how far those are that are still being downloaded. Only phones and
// tablets download maps.
struct BattleMaps {
  // What requests for a team or a death match tell the server.
  static Value::List getCanPlayMaps();
  static bool canPlay(uint32_t mapId);

  // A map that is downloaded opens with the level at which downloads begin, or later.
  static uint32_t unlockLevel(uint32_t mapId, uint32_t requiredLevel);
  // On its way: from the unlock level on, and on Wi-Fi always.
  static bool isDownloadingMap(uint32_t mapId, uint32_t unlockLevel);
  static bool isDownloaded(uint32_t mapId);
  static bool hasFailed(uint32_t mapId);
  static int percentage(uint32_t mapId);  // of its bytes

  // What a row of MAP_INFO is called.
  static std::string name(const DataRow& map);
};

}  // namespace karvo
