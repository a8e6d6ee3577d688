/*
 * Loads the static tables and the settings once, at construction, and answers lookups in them
 * afterwards. Each table is named after its file without the extension, and the settings get this
 * host's address put in. The economy is built last, from references to both. Lookups fall back on
 * an empty table, on English or on the last row rather than fail.
 */
#include "server/lobby/Content.h"

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

namespace {

std::map<std::string, DataTable> readTables(const std::filesystem::path& folder) {
  std::map<std::string, DataTable> tables;
  // With an error code a folder that cannot be opened yields no entries instead of throwing, and
  // the check for needed tables below reports it.
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
    if (entry.path().extension() != ".db") continue;
    const auto bytes = readFile(entry.path());
    if (!bytes) continue;
    try {
      // A file that cannot be parsed is logged and leaves an empty table, which stops the start
      // only if it is one of those needed below.
      tables[entry.path().stem().string()].fill(parseTable(textOf(*bytes)));
    } catch (const std::invalid_argument& fault) {
      logError("{}: {}", entry.path().string(), fault.what());
    }
  }
  for (const char* needed : {"tank_model", "upgrade_map", "role_level_map", "role_rank_map", "map_info"}) {
    // The index creates a missing table, so missing and empty ones fail alike.
    if (tables[needed].empty()) {
      throw std::runtime_error(fmt::format("no table {} in {}; run content/build first", needed, folder.string()));
    }
  }
  return tables;
}

Value readSettings(const std::string& host) {
  std::string text = clientSettings;
  for (size_t at = 0; (at = text.find("$HOST", at)) != std::string::npos;) text.replace(at, 5, host);
  auto settings = parseJson(text);
  if (!settings) throw std::logic_error("the settings are no JSON");
  return std::move(*settings);
}

}  // namespace

// Members are initialised in the order of their declaration, not of this list. The settings need
// the address, and the economy needs settings and tables, so it has to stay last in the struct.
Content::Content(const std::filesystem::path& folder, int httpPort)
    : assets(folder),
      updateAddress(fmt::format("http://127.0.0.1:{}", httpPort)),
      tables(readTables(folder / "assets" / "data")),
      settings(readSettings(updateAddress)),
      economy{settings,
              table("role_level_map"),
              table("tank_model"),
              table("tank_group"),
              table("upgrade_map"),
              table("super_upgrade_map"),
              table("pattern_model"),
              table("decal_model")} {}

const DataTable& Content::table(const std::string& name) const {
  // Static, so that the reference returned for an unknown name stays valid; the economy may keep
  // one.
  static const DataTable none;
  const auto found = tables.find(name);
  return found == tables.end() ? none : found->second;
}

std::string Content::text(const std::string& language, const std::string& key) const {
  auto column = language;
  std::replace(column.begin(), column.end(), '-', '_');
  // For "pt-br" this reads column "pt_br" of table "string_pt_br". An empty cell counts as missing
  // and leads on to English.
  for (const auto& code : {column, std::string("en")}) {
    const auto text = table("string_" + code).find("keyword", key)[code].text();
    if (!text.empty()) return text;
  }
  return key;
}

uint32_t Content::levelAt(uint32_t killed) const {
  return Economy::climb(table("role_level_map"), 1, "require_killed", "level_value", killed);
}

uint32_t Content::rankAt(uint32_t exploit) const {
  return Economy::climb(table("role_rank_map"), 1, "require_exploit", "rank_value", exploit);
}

uint32_t Content::needed(const char* name, uint32_t step, const char* column) const {
  const auto& rows = table(name);
  // Steps count from 1 and are held within the table: of 50 rows, step 0 reads the first and step
  // 51 the last. The table must have a row, which readTables makes sure of for both tables used
  // here.
  return rows[std::min<size_t>(std::max(step, 1u), rows.size()) - 1].whole(column);
}

}  // namespace karvo
