#include "screens/social/NewsList.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace karvo {

namespace {

using Row = NewsList::Row;

void setTitle(Row& row, bool isShown) {
  if (row.hasTitle != isShown) row.view->showTitle(row.hasTitle = isShown);
}

void setDividingLine(Row& row, bool isShown) {
  if (row.hasDividingLine != isShown) row.view->showDividingLine(row.hasDividingLine = isShown);
}

// Decides what the two share: the time below the older, the name above the newer.
void group(Row& older, Row& newer) {
  const auto &from = older.line.time, &to = newer.line.time;
  const bool isNear = from && to && std::abs(*to - *from) < NewsList::MERGER_TIME;
  setDividingLine(newer, !isNear);
  setTitle(older, !(isNear && older.line.sender != 0 && older.line.sender == newer.line.sender));
}

}  // namespace

std::vector<Row>::iterator NewsList::find(size_t kind, int32_t id) {
  return std::ranges::find_if(rows_, [&](const Row& row) { return row.line.kind == kind && row.line.id == id; });
}

void NewsList::add(const Line& line, std::unique_ptr<NewsRow> view, bool isOldest) {
  hasChanged = true;
  element_->insert(isOldest ? element_->items().size() : 0, view->item());
  const auto row = rows_.insert(isOldest ? rows_.begin() : rows_.end(), Row{line, std::move(view)});
  if (row == rows_.begin()) {
    setDividingLine(*row, true);
  } else {
    group(row[-1], *row);
  }
  if (row + 1 == rows_.end()) {
    setTitle(*row, true);
  } else {
    group(*row, row[1]);
  }
}

void NewsList::replace(const Line& line, std::unique_ptr<NewsRow> view, bool keepsLook) {
  const auto row = find(line.kind, line.id);
  if (row == rows_.end()) return;
  hasChanged = true;
  const Row old = std::exchange(*row, Row{line, std::move(view)});
  element_->replace(static_cast<size_t>(rows_.end() - row) - 1, row->view->item());
  setTitle(*row, !keepsLook || old.hasTitle);
  setDividingLine(*row, keepsLook && old.hasDividingLine);
}

void NewsList::remove(size_t kind, int32_t id) {
  const auto found = find(kind, id);
  if (found == rows_.end()) return;
  hasChanged = true;
  element_->remove(found->view->item());
  const auto next = rows_.erase(found);
  if (next != rows_.begin() && next != rows_.end()) {
    group(next[-1], *next);
  } else if (next != rows_.end()) {
    setDividingLine(*next, true);
  } else if (!rows_.empty()) {
    setTitle(rows_.back(), true);
  }
}

void NewsList::clear() {
  hasChanged = hasChanged || !rows_.empty();
  element_->removeAll();
  rows_.clear();
}

void NewsList::addAllFlags() {
  for (auto& row : rows_) {
    if (row.hasTitle) row.view->showFlag(true);
  }
}

void NewsList::removeAllFlags() {
  for (auto& row : rows_) row.view->showFlag(false);
}

void NewsList::showAnswers(bool isShown) {
  for (auto& row : rows_) row.view->showAnswers(isShown);
  hasChanged = true;
}

}  // namespace karvo
