#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"

namespace karvo {

// One row of a static table; cheap to copy, and it outlives its table. A row that was not found, and
// a column that the table lacks, read as a Value that is none:
//   table->find("model_id", 3)["name"].string()
class DataRow {
 public:
  DataRow() = default;
  explicit operator bool() const { return cells_ != nullptr; }
  const Value& operator[](std::string_view column) const;
  // A cell as a whole number; 0 where there is none.
  uint32_t whole(std::string_view column) const { return toUint32((*this)[column].number()); }
  // Adds the column where the table lacks it.
  void set(std::string_view column, Value value);
  bool operator==(const DataRow&) const = default;  // the same row, not equal cells

 private:
  friend class DataTable;
  struct Columns {
    std::vector<std::string> names;
    uint64_t changes = 0;  // of any cell or of the order, which makes indexes old
    size_t find(std::string_view name) const;
    size_t add(std::string_view name);
  };
  struct Cells {
    std::shared_ptr<Columns> columns;
    std::vector<Value> values;
  };
  std::shared_ptr<Cells> cells_;
};

// A static table of the game, as its ".db" file holds it. It stays the same object when it is filled
// again, so whoever keeps it sees the new rows.
class DataTable {
 public:
  using Match = std::pair<std::string_view, Value>;

  size_t size() const { return rows_.size(); }
  bool empty() const { return rows_.empty(); }
  DataRow operator[](size_t index) const { return index < rows_.size() ? rows_[index] : DataRow(); }
  auto begin() const { return rows_.begin(); }
  auto end() const { return rows_.end(); }

  // The first row whose cells equal the values, as loosely typed data; an indexed look-up.
  DataRow find(std::string_view column, const Value& value) const { return find({{column, value}}); }
  DataRow find(std::initializer_list<Match> match) const { return find(std::span(match.begin(), match.size())); }
  DataRow find(std::span<const Match> match) const;
  // How many rows have the value there.
  size_t count(std::string_view column, const Value& value) const;

  // Rows that compare equal keep their order.
  void sort(const std::function<bool(const DataRow&, const DataRow&)>& isBefore);

  // Stores the rows of a parsed table file by position; earlier rows beyond them stay. Throws
  // std::invalid_argument for what is no table, and changes nothing then.
  void fill(Value file);

  std::string name, version, update;  // as the file gives them

 private:
  struct Index;
  const Index& indexFor(std::span<const Match> match) const;

  std::vector<DataRow> rows_;
  std::shared_ptr<DataRow::Columns> columns_ = std::make_shared<DataRow::Columns>();
  mutable std::vector<std::shared_ptr<Index>> indexes_;
};

// The text of a table file, with or without a byte-order mark. Throws std::invalid_argument for a
// text that is not JSON.
Value parseTable(std::string_view text);

}  // namespace karvo
