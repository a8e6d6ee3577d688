/*
 * Copies the columns that the registries of tanks and maps need out of the static tables and hands
 * them over as lists of objects. The map registry is also told whether this is a mobile device.
 */
#include "world/Records.h"

#include <initializer_list>

#include "base/Configuration.h"
#include "engine/resource/StaticDataMapping.h"
#include "rules/MapInfo.h"
#include "rules/TankInfo.h"

namespace karvo {

namespace {

// Each row becomes an object with just the named columns, in the order given, so a column that a
// registry is to read must be listed in the call.
Value::List rowsOf(const char* table, std::initializer_list<std::string_view> columns) {
  Value::List rows;
  for (const auto& row : *StaticDataMapping::instance()->getDataMapping(table)) {
    Value::Object cells;
    for (auto column : columns) cells.emplace_back(std::string(column), row[column]);
    rows.emplace_back(std::move(cells));
  }
  return rows;
}

}  // namespace

void readWorldRecords() {
  TankInfoManager::instance()->init(
      rowsOf("tank_model", {"model_id", "name", "is_super_tank", "body_width", "body_length", "turret_position",
                            "gun_position", "specular_color", "diffuse_color"}),
      rowsOf("pattern_model", {"model_id", "name", "texture", "color_r", "color_g", "color_b", "color_a"}),
      rowsOf("decal_model", {"model_id", "name", "texture"}));
  MapInfoManager::instance()->init(rowsOf("map_info", {"map_id", "name", "flags", "is_package"}),
                                   configuration().isMobileDevice);
}

}  // namespace karvo
