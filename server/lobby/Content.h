#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "rules/Economy.h"

namespace karvo {

// The game's static tables and the settings of this host; nothing in them changes while it runs.
struct Content {
  // Throws std::runtime_error where the folder holds no tables.
  Content(const std::filesystem::path& assets, int httpPort);
  Content(const Content&) = delete;  // the economy refers to the tables

  // An empty one for an unknown name.
  const DataTable& table(const std::string& name) const;
  // In the language with a code such as "pt-br", or in English, or the key itself.
  std::string text(const std::string& language, const std::string& key) const;
  double number(std::string_view key) const { return settings[key].number(); }

  uint32_t levelAt(uint32_t killed) const;
  uint32_t rankAt(uint32_t exploit) const;
  std::string rankName(uint32_t rank) const {
    return table("role_rank_map").find("rank_value", rank)["rank_name"].text();
  }
  // What the next level needs in all, or that of the last.
  uint32_t killsFor(uint32_t level) const { return needed("role_level_map", level, "require_killed"); }
  uint32_t exploitFor(uint32_t rank) const { return needed("role_rank_map", rank, "require_exploit"); }

  std::filesystem::path assets;
  std::string updateAddress;  // of the update half, which also serves the assets
  std::map<std::string, DataTable> tables;
  Value settings;
  Economy economy;

 private:
  uint32_t needed(const char* name, uint32_t step, const char* column) const;
};

// The settings that every client gets, as JSON. $HOST stands for the address of the update half.
extern const char* const clientSettings;

}  // namespace karvo
