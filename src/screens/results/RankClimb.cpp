/*
 * Works out the climb from the ranking after the battle: it puts the old order back, then cuts out
 * the rows to show. Without the player, or with room for fewer than two rows, the result is empty.
 */
#include "screens/results/RankClimb.h"

#include <algorithm>

#include "net/packet/Lists.h"

namespace karvo {

using Row = XMO_GameResult_200_rank_rank_list;

RankClimb climbOf(const std::vector<Row>& ranking, uint32_t role, uint32_t oldPlace, size_t mostRows) {
  const auto isOwn = [role](const Row& row) { return row.role_id == role; };
  const auto own = static_cast<size_t>(std::ranges::find_if(ranking, isOwn) - ranking.begin());
  if (own == ranking.size() || mostRows < 2) return {};

  // Whoever was passed stood one place higher.
  RankClimb climb{.rows = ranking, .to = own};
  auto& rows = climb.rows;
  // From 9 to 5, those now at 6 to 9 go back to 5 to 8, and the player to 9.
  for (size_t i = own + 1; i < rows.size() && rows[i].serial_number <= oldPlace; ++i) --rows[i].serial_number;
  rows[own].serial_number = oldPlace;
  std::ranges::stable_sort(rows, {}, &Row::serial_number);
  climb.from = static_cast<size_t>(std::ranges::find_if(rows, isOwn) - rows.begin());
  climb.to = std::min(climb.to, climb.from);

  // Of a long way the upper end is shown, and the player below it.
  const size_t longest = mostRows - 1;
  // With six rows, a way from index 8 to 0 keeps rows 0 to 4 and the player, who moves to index 5.
  if (climb.from - climb.to > longest) {
    const auto begin = rows.begin() + static_cast<std::ptrdiff_t>(climb.to);
    rows.erase(begin + static_cast<std::ptrdiff_t>(longest), rows.begin() + static_cast<std::ptrdiff_t>(climb.from));
    climb.from = climb.to + longest;
  }
  size_t first = climb.to, last = climb.from;
  // Spare room goes to neighbours above and below in turn.
  while (last - first + 1 < std::min(mostRows, rows.size())) {
    if (first > 0) --first;
    if (last + 1 < rows.size() && last - first + 1 < mostRows) ++last;
  }
  rows.erase(rows.begin() + static_cast<std::ptrdiff_t>(last) + 1, rows.end());
  rows.erase(rows.begin(), rows.begin() + static_cast<std::ptrdiff_t>(first));
  climb.from -= first;
  climb.to -= first;
  if (climb.from > 0) {
    // With 9 in the row above and an old place of 50, the 40 places from 10 to 49 are skipped.
    const uint32_t above = rows[climb.from - 1].serial_number + 1;
    climb.skipped = oldPlace > above ? oldPlace - above : 0;
  }
  return climb;
}

}  // namespace karvo
