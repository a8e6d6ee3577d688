#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "system/DataTable.h"

namespace karvo {

// The game's static tables by name. A table that is not loaded yet is empty and fills in place later.
class StaticDataMapping {
 public:
  static StaticDataMapping* instance();  // made on first use

  void loadAll();  // the tables that the game needs from the start
  // The callback runs when the rows are there, and never after a failure.
  void loadMapping(const std::string& table, std::function<void()> callback = {});
  // False where there is no such file.
  bool syncLoadMapping(const std::string& table);
  bool isComplete() const { return pending_ <= 0; }

  // Throws std::invalid_argument for bytes that are no table.
  void addMapping(std::span<const uint8_t> bytes);
  std::shared_ptr<DataTable> getDataMapping(const std::string& table);
  void removeMapping(const std::string& table) { tables_.erase(table); }
  void removeAll();

  std::string getDataVersion(const std::string& table) const;
  std::string getDataUpdateTime(const std::string& table) const;

 private:
  bool addFile(const std::string& file, std::span<const uint8_t> bytes);
  bool tryToAdd(const std::string& file, std::span<const uint8_t> bytes);

  int pending_ = 0;
  std::map<std::string, std::shared_ptr<DataTable>, std::less<>> tables_;
};

}  // namespace karvo
