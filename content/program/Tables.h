#pragma once

#include <filesystem>

#include "base/Value.h"
#include "content/program/Output.h"

namespace karvo {

struct Table {
  std::vector<std::string> columns;
  std::vector<std::vector<Value>> rows;
};

// Reads a table whose data stand in rows (1..3 makes three of them, and two such values every pair)
//
//   columns upgrade_type upgrade_level
//   1..5 1..30
//
// or in columns, as suits them, and whose further columns follow from a formula:
//
//   model_id: 1 2 3 4
//   price_fund = near(200 * 1.4 ^ upgrade_level, 50)
Table readTable(const std::filesystem::path& file);

// The `.txt` files of a folder, sorted.
std::vector<std::filesystem::path> textFiles(const std::filesystem::path& folder);

// Makes the tables of `tables/*.txt`, and those of `texts/LANGUAGE.txt`, which holds `KEY = text` a line
// with \n for a line break (`every.txt` for all languages alike). A text that a language lacks is taken from English,
// and only complete languages are offered to the player.
void addTables(const std::filesystem::path& tables, const std::filesystem::path& texts, Output& output);

}  // namespace karvo
