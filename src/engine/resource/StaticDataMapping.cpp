/*
 * Loads the game's tables from their .db files and keeps one DataTable for each name. Bytes from a
 * load go through addFile, which falls back to the shipped copy when a cached one cannot be read,
 * and on through addMapping, which fills the table. Tables are handed out as shared pointers and
 * filled in place, so a holder that asked early sees the rows once they arrive.
 */
#include "engine/resource/StaticDataMapping.h"

#include "base/Application.h"
#include "base/Log.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/ResourcePaths.h"
#include "engine/resource/SynchroRemoteData.h"

namespace karvo {

namespace {

constexpr const char* startTables[] = {
    "army_icon",
    "battlefield_bonus_type",
    "battlefield_type",
    "day_signin",
    "decal_model",
    "decal_type",
    "language_list",
    "map_info",
    "merchandise",
    "merchandise_type",
    "nationality",
    "pattern_model",
    "role_level_map",
    "role_rank_map",
    "tank_model",
    "tank_group",
    "upgrade_map",
    "upgrade_type",
    "season_bonus",
    "season_next",
    "achievements",
    "super_upgrade_map",
    "merchandise_info",
    "product_info",
    "package_content_info",
    "package_show_info_191",
    "tutorial_battle_mission",
    "new_achievement",
    "new_achievement_type",
    "tech",
    "tech_upgrade",
    "tech_special_effect_type",
    "zone",
};

std::string fileOf(const std::string& table) { return std::string(ResourcePaths::DB_PATH) + table + ".db"; }

}  // namespace

StaticDataMapping* StaticDataMapping::instance() { return &Application::current()->ensure<StaticDataMapping>(); }

void StaticDataMapping::loadAll() {
  pending_ = 0;
  for (const char* table : startTables) loadMapping(table);
}

void StaticDataMapping::loadMapping(const std::string& table, std::function<void()> callback) {
  ++pending_;
  AssetFile::instance()->loadFile(
      fileOf(table),
      [this, callback = std::move(callback)](uint32_t, const std::string& file, const Bytes& bytes) {
        // Counted down before the rows are added, so a callback that asks isComplete no longer
        // finds its own load pending.
        --pending_;
        if (addFile(file, bytes) && callback) callback();
      },
      [this](uint32_t, const std::string&) { --pending_; });
}

bool StaticDataMapping::syncLoadMapping(const std::string& table) {
  auto bytes = AssetFile::syncLoadFile(fileOf(table));
  return bytes && addFile(fileOf(table), *bytes);
}

bool StaticDataMapping::tryToAdd(const std::string& file, std::span<const uint8_t> bytes) {
  try {
    addMapping(bytes);
    return true;
  } catch (const std::invalid_argument& error) {
    logError("[StaticDataMapping] {}: {}", file, error.what());
    return false;
  }
}

bool StaticDataMapping::addFile(const std::string& file, std::span<const uint8_t> bytes) {
  if (tryToAdd(file, bytes)) return true;
  // A damaged download hides the good table that came with the game.
  if (!AssetFile::isCacheFileExist(file)) return false;
  // The cached copy goes first, or later loads would find it again. The journal then has the next
  // start download the file anew, while this run makes do with the shipped table.
  AssetFile::syncDeleteFile(file);
  SynchroRemoteData::fetchAgain(file);
  auto shipped = AssetFile::syncLoadFileFromAppFolder(file);
  return shipped && tryToAdd(file, *shipped);
}

void StaticDataMapping::addMapping(std::span<const uint8_t> bytes) {
  Value file = parseTable(textOf(bytes));
  // The table goes by the name inside the file, not by the file's own name.
  getDataMapping(file["name"].text())->fill(std::move(file));
}

std::shared_ptr<DataTable> StaticDataMapping::getDataMapping(const std::string& table) {
  auto& found = tables_[table];
  if (!found) found = std::make_shared<DataTable>();
  return found;
}

void StaticDataMapping::removeAll() {
  // Pointers handed out earlier keep their rows, but later loads fill new tables that those
  // holders do not see.
  tables_.clear();
  pending_ = 0;
}

std::string StaticDataMapping::getDataVersion(const std::string& table) const {
  // Looks with find, since getDataMapping would add an empty table for an unknown name.
  auto found = tables_.find(table);
  return found == tables_.end() ? std::string() : found->second->version;
}

std::string StaticDataMapping::getDataUpdateTime(const std::string& table) const {
  auto found = tables_.find(table);
  return found == tables_.end() ? std::string() : found->second->update;
}

}  // namespace karvo
