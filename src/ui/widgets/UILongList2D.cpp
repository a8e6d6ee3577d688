/*
 * Shows a long list with a small pool of row views. measure sets the content's full height and the
 * size of the pool, follow works out from the content's position which entries need a row, and
 * show fills a row and puts it in its place. Scrolling, a new count and a new height all end in
 * follow. An entry's row is its index modulo the pool size, so no table of assignments is kept.
 */
#include "ui/widgets/UILongList2D.h"

#include <algorithm>
#include <cmath>

namespace karvo {

void UILongList2D::setRows(Rows rows) {
  if (!content()) return;
  content()->removeAllChildren(true);
  rows_.clear();
  source_ = std::move(rows);
  // Comes before measure, whose follow picks the entries from the content's position.
  moveToHead();
  measure();
}

void UILongList2D::setCount(size_t count) {
  source_.count = count;
  measure();
}

void UILongList2D::measure() {
  if (!content()) return;
  const double height = source_.count ? source_.top + static_cast<double>(source_.count) * source_.pitch : 0;
  content()->setWidth(width());
  content()->setHeight(getAdaptY(height));
  initListRect();

  // Until there are entries nothing is known of their rows.
  const double fitting = source_.count ? std::ceil(getAntiAdaptY(this->height()) / source_.pitch) : 0;
  // A window of 500 with a pitch of 95 fits 6 rows, so 12 are wanted with the buffers, or fewer if
  // there are fewer entries.
  const size_t wanted = std::min(source_.count, static_cast<size_t>(fitting) + 2 * BUFFER_COUNT);
  // A window that shrinks keeps its rows for the next time.
  if (wanted > rows_.size() || rows_.size() > source_.count) {
    // Another pool size changes which row an entry falls to, so all are dropped and follow creates
    // them again. Rebuilding when the pool exceeds the count also keeps the unsigned subtraction
    // in follow from wrapping around.
    for (const auto& row : rows_) content()->removeChild(row.view.get(), true);
    rows_.assign(wanted, {});
  }
  // Where the end came nearer, the list stands there.
  const auto& scroll = scroller().vertical();
  if (scroll.position > scroll.max) scroller().setVerticalScrollPosition(scroll.max);
  follow();
}

void UILongList2D::resize(double height) {
  // Read before the window is opened anew, and taken up again below within the new limits.
  const double position = scroller().vertical().position;
  open(getAntiAdaptX(width()), height);
  if (!content()) return;
  content()->setY(0);
  initListRect();
  scroller().setVerticalScrollPosition(std::min(position, scroller().vertical().max));
  measure();
}

void UILongList2D::scrolled(double step) {
  // The base moves the content first, as follow reads its new position.
  UIScrollBar2D::scrolled(step);
  follow();
}

// Gives a row to each entry that needs one now.
void UILongList2D::follow() {
  if (rows_.empty()) return;
  // The entry at the window's upper edge. With a pitch of 95, no top and the content at -1000 it
  // is 10, so 12 rows hold the entries 7 to 18.
  const double inView = std::floor((-getAntiAdaptY(content()->y()) - source_.top) / source_.pitch);
  const double last = static_cast<double>(source_.count - rows_.size());
  const auto first = static_cast<size_t>(std::clamp(inView - BUFFER_COUNT, 0.0, last));
  for (size_t entry = first; entry < first + rows_.size(); ++entry) {
    // Neighbouring entries fall to different rows. When the first entry goes from 7 to 8, entry 19
    // takes the row of 7 (19 % 12) and the other rows stay untouched.
    Row& row = rows_[entry % rows_.size()];
    if (!row.view || row.entry != entry) show(row, entry);
  }
}

void UILongList2D::show(Row& row, size_t entry) {
  if (!row.view) {
    row.view = source_.create();
    content()->addChild(row.view);
  }
  row.entry = entry;
  row.view->setY(getAdaptY(source_.top + static_cast<double>(entry) * source_.pitch));
  // The view may still carry another entry, so the callback has to set everything that differs
  // between entries.
  source_.show(*row.view, entry);
}

void UILongList2D::moveToEntry(size_t entry) {
  const auto& scroll = scroller().vertical();
  // Entry 0 goes to 0 and not to top, so the space above it comes into sight too.
  const double place = entry ? getAdaptY(source_.top + static_cast<double>(entry) * source_.pitch) : 0;
  scroller().setVerticalScrollPosition(std::clamp(place, scroll.min, scroll.max));
}

void UILongList2D::renew(size_t entry) {
  if (row(entry)) show(rows_[entry % rows_.size()], entry);
}

void UILongList2D::renewAll() {
  for (auto& row : rows_) show(row, row.entry);
}

UIView* UILongList2D::row(size_t entry) const {
  if (rows_.empty()) return nullptr;
  const Row& row = rows_[entry % rows_.size()];
  // Entries a pool size apart share a row, so the row must be asked which one it holds.
  return row.entry == entry ? row.view.get() : nullptr;
}

void UILongList2D::dispose() {
  rows_.clear();
  source_ = {};
  UIScrollBar2D::dispose();
}

}  // namespace karvo
