/*
 * Rows keep their cells by column position, and all rows of one table share a single Columns
 * object that maps names to positions and counts changes. A look-up hashes the wanted values,
 * takes the bucket from an index built for just that list of columns, then confirms each candidate
 * with `same`, so a hash collision costs time but gives no wrong row. Each `set`, `sort` or `fill`
 * raises the count, and an index that has an older count is rebuilt at the next look-up that uses
 * it.
 */
#include "system/DataTable.h"
#include "system/Json.h"

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <unordered_map>

namespace karvo {

namespace {

const Value none;
constexpr size_t mostColumns = 1000;

// Equal for all values that compare as the same: 12 and "12".
size_t hashOf(const Value& value) {
  // Text that parses as a number must hash as that number, or 12 and "12" would land in different
  // buckets and `same` would not get to compare them. Whatever is neither text, number nor bool
  // hashes to 0 and is told apart by `same`.
  if (value.isText()) {
    auto number = parseNumber(value.string());
    return number ? std::hash<double>()(*number) : std::hash<std::string>()(value.string());
  }
  return value.isNumber() || value.isBool() ? std::hash<double>()(value.number()) : 0;
}

// The order of the columns counts, so `find`, `count` and `indexFor` must all start from 0 and
// combine in the order of the match.
size_t combine(size_t hash, const Value& value) { return hash * 1'000'003 + hashOf(value); }

}  // namespace

// A missing name gives `names.size()`. No row holds more values than there are names, so that
// position is out of range for every row.
size_t DataRow::Columns::find(std::string_view name) const {
  return static_cast<size_t>(std::ranges::find(names, name) - names.begin());
}

size_t DataRow::Columns::add(std::string_view name) {
  size_t at = find(name);
  if (at == names.size()) names.emplace_back(name);
  return at;
}

const Value& DataRow::operator[](std::string_view column) const {
  if (!cells_) return none;
  // One range check covers both an unknown column and a row that is shorter than the column list.
  size_t at = cells_->columns->find(column);
  return at < cells_->values.size() ? cells_->values[at] : none;
}

// Copies of a row share its cells, so a write through one copy shows in the table and in the other
// copies. A row that was not found ignores the write.
void DataRow::set(std::string_view column, Value value) {
  if (!cells_) return;
  size_t at = cells_->columns->add(column);
  if (at >= cells_->values.size()) cells_->values.resize(at + 1);
  cells_->values[at] = std::move(value);
  ++cells_->columns->changes;
}

struct DataTable::Index {
  std::vector<std::string> columns;
  uint64_t changes = 0;
  // The rows of one hash, in table order.
  std::unordered_map<size_t, std::vector<uint32_t>> rows;
};

const DataTable::Index& DataTable::indexFor(std::span<const Match> match) const {
  auto names = [](const Match& m) { return m.first; };
  // The order of names is part of the key: a match on (a, b) and one on (b, a) use separate
  // indexes.
  auto found = std::ranges::find_if(
      indexes_, [&](const auto& index) { return std::ranges::equal(index->columns, match, {}, {}, names); });
  if (found == indexes_.end()) {
    auto index = std::make_shared<Index>();
    for (const Match& m : match) index->columns.emplace_back(m.first);
    // One less than the current count marks the new index as old, so the block below fills it. At
    // count 0 this wraps to the largest uint64_t, which still differs.
    index->changes = columns_->changes - 1;
    found = indexes_.insert(indexes_.end(), std::move(index));
  }
  Index& index = **found;
  if (index.changes != columns_->changes) {
    index.changes = columns_->changes;
    index.rows.clear();
    for (uint32_t i = 0; i < rows_.size(); ++i) {
      size_t hash = 0;
      for (const auto& column : index.columns) hash = combine(hash, rows_[i][column]);
      index.rows[hash].push_back(i);
    }
  }
  return index;
}

DataRow DataTable::find(std::span<const Match> match) const {
  if (match.empty()) return (*this)[0];
  size_t hash = 0;
  for (const Match& m : match) hash = combine(hash, m.second);
  const Index& index = indexFor(match);
  auto bucket = index.rows.find(hash);
  if (bucket == index.rows.end()) return {};
  // Buckets list rows in table order, so the first that passes is also the first in the table.
  for (uint32_t i : bucket->second) {
    if (std::ranges::all_of(match, [&](const Match& m) { return rows_[i][m.first].same(m.second); })) return rows_[i];
  }
  return {};
}

size_t DataTable::count(std::string_view column, const Value& value) const {
  const Match match{column, value};
  const Index& index = indexFor({&match, 1});
  auto bucket = index.rows.find(combine(0, value));
  if (bucket == index.rows.end()) return 0;
  return static_cast<size_t>(
      std::ranges::count_if(bucket->second, [&](uint32_t i) { return rows_[i][column].same(value); }));
}

void DataTable::sort(const std::function<bool(const DataRow&, const DataRow&)>& isBefore) {
  std::stable_sort(rows_.begin(), rows_.end(), isBefore);
  // Indexes store row positions, which the sort has just moved.
  ++columns_->changes;
}

void DataTable::fill(Value file) {
  // The checks stand before the first change to a member, which keeps the promise that a refused
  // file leaves the table as it was.
  const Value& fields = file["field"];
  if (!file["data"].isList()) throw std::invalid_argument("A table file without rows");
  if (!fields.isList() && file["data"].size() > 0) throw std::invalid_argument("A table file without columns");
  if (fields.size() > mostColumns) throw std::invalid_argument("A table file with too many columns");

  name = file["name"].text();
  version = file["version"].text();
  update = file["update"].text();
  std::vector<size_t> places;
  // A name known from an earlier fill keeps its place. After columns id and name, a file with name
  // and level gets the places 1 and 2, so its rows are 3 wide and cell 0 stays none.
  for (const Value& field : fields.list()) places.push_back(columns_->add(field.text()));

  auto& members = file.makeObject();
  auto data = std::ranges::find(members, std::string("data"), &Value::Member::first);
  Value::List rows = std::move(data->second.makeList());
  // The list only grows: filling 3 rows into a table of 5 leaves rows 3 and 4 as they were.
  if (rows_.size() < rows.size()) rows_.resize(rows.size());
  for (size_t i = 0; i < rows.size(); ++i) {
    // Fresh cells instead of refilled ones, so row copies taken earlier keep their old values.
    auto cells = std::make_shared<DataRow::Cells>();
    cells->columns = columns_;
    if (rows[i].isList()) {
      Value::List& values = rows[i].makeList();
      // Values beyond the named columns are dropped; columns beyond the values read as none.
      size_t count = std::min(values.size(), places.size());
      // Rows take the room of what they hold, not of all the columns.
      size_t width = 0;
      for (size_t j = 0; j < count; ++j) width = std::max(width, places[j] + 1);
      cells->values.resize(width);
      for (size_t j = 0; j < count; ++j) cells->values[places[j]] = std::move(values[j]);
    }
    rows_[i].cells_ = std::move(cells);
  }
  ++columns_->changes;
}

Value parseTable(std::string_view text) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  auto value = parseJson(text);
  if (!value) throw std::invalid_argument("A table file that is not JSON");
  return std::move(*value);
}

}  // namespace karvo
