/*
 * Turns the walls and spawn points of a drawing into a grid of driving costs, and answers from it
 * where a tank fits, which straight lines are open and which way leads around the walls. The
 * constructor fixes the bounds and the grid size first, because markCells and the conversions
 * between points and cells depend on them. markCells then fills the costs and the list of free
 * cells, which the queries only read. findPath also writes to the mutable search memory, so two
 * searches on one object must not overlap.
 */
#include "server/battle/Battleground.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <limits>
#include <queue>
#include <stdexcept>

#include "base/Log.h"
#include "base/ZQUtility.h"
#include "system/Files.h"
#include "system/Random.h"
#include "system/Xml.h"

namespace karvo {

namespace {

constexpr double cellSize = 2;
constexpr double tankRadius = 3.6;   // from a wall, a tank that drives along it
constexpr double tankLength = 7;     // to pass one that stands
constexpr double comfortable = 6.5;  // ways keep this distance where there is room
// Both a mark and a price: isFree refuses such cells, while a search that starts in one pays this
// much per cell to get out.
constexpr uint8_t narrow = 40;
constexpr int largestSide = 400;  // cells

// Strictly inside means a positive cross product at each edge, so the outline must be convex, not
// empty, and run in the matching direction. For the edge (0,0) to (4,0), the point (1,1) gives 4
// and passes; a point on the edge gives 0 and is outside.
bool isInside(const std::vector<glm::dvec2>& outline, glm::dvec2 point) {
  auto a = outline.back();
  for (const auto b : outline) {
    if ((b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x) <= 0) return false;
    a = b;
  }
  return true;
}

// Signed: negative inside the wall, so a single comparison with a minimum distance also rules out
// the inside.
double distanceTo(const std::vector<glm::dvec2>& outline, glm::dvec2 point) {
  double nearest = std::numeric_limits<double>::max();
  for (size_t i = 0; i < outline.size(); ++i) {
    nearest = std::min(nearest, ZQUtility::pointToLineDistance(outline[i], outline[(i + 1) % outline.size()], point));
  }
  return isInside(outline, point) ? -nearest : nearest;
}

}  // namespace

std::shared_ptr<const Battleground> Battleground::load(const std::filesystem::path& drawing) {
  const auto bytes = readFile(drawing);
  const auto document = bytes ? parseXml(textOf(*bytes)) : nullptr;
  if (!document) {
    logError("[Battleground] cannot read {}", drawing.string());
    return nullptr;
  }
  try {
    return std::make_shared<Battleground>(SvgParser::parseSVG(*document));
  } catch (const std::invalid_argument& error) {
    logError("[Battleground] {}: {}", drawing.string(), error.what());
    return nullptr;
  }
}

Battleground::Battleground(CollisionMap map) : map_(std::move(map)) {
  if (map_.playerSpawnPoints.empty()) throw std::invalid_argument("no spawn points");
  // Starts from a real point rather than the origin, which would stretch the grid towards (0,0).
  low_ = high_ = map_.playerSpawnPoints.front().position;
  const auto include = [&](glm::dvec2 point) {
    low_ = glm::min(low_, point);
    high_ = glm::max(high_, point);
  };
  for (const auto& wall : map_.walls) std::for_each(wall.outline.begin(), wall.outline.end(), include);
  for (const auto& spawn : map_.playerSpawnPoints) include(spawn.position);
  // The extra cell takes in points on the upper border: a width of 10 gives 6 columns, and x = 10
  // falls into column 5.
  const auto size = glm::ceil((high_ - low_) / cellSize) + 1.0;
  // Negated so that a NaN size is refused too, before the casts and the allocations.
  if (!(size.x <= largestSide && size.y <= largestSide)) throw std::invalid_argument("the battlefield is too large");
  columns_ = static_cast<int>(size.x);
  rows_ = static_cast<int>(size.y);
  markCells();
}

void Battleground::markCells() {
  const size_t count = static_cast<size_t>(columns_) * rows_;
  std::vector<float> room(count, std::numeric_limits<float>::max());
  for (const auto& wall : map_.walls) {
    glm::dvec2 low = wall.outline.front();
    glm::dvec2 high = low;
    for (const auto& point : wall.outline) low = glm::min(low, point), high = glm::max(high, point);
    const auto column = [&](double x) {
      return std::clamp(static_cast<int>((x - low_.x) / cellSize), 0, columns_ - 1);
    };
    const auto row = [&](double y) { return std::clamp(static_cast<int>((y - low_.y) / cellSize), 0, rows_ - 1); };
    // Only cells within the comfortable distance of the wall's bounding box are measured. The rest
    // keep the maximum and so count as wide.
    for (int r = row(low.y - comfortable); r <= row(high.y + comfortable); ++r) {
      for (int c = column(low.x - comfortable); c <= column(high.x + comfortable); ++c) {
        const int cell = r * columns_ + c;
        room[cell] = std::min(room[cell], static_cast<float>(distanceTo(wall.outline, centerOf(cell))));
      }
    }
  }
  // Only the largest region that holds a spawn point counts; nobody starts or finds anything in another.
  std::vector<uint8_t> seen(count, 0);
  for (const auto& spawn : map_.playerSpawnPoints) {
    std::vector<int> region;
    // The seen marks are shared by all spawn points, so a second one in the same region yields an
    // empty list and costs nothing.
    const auto enter = [&](int cell) {
      if (cell < 0 || seen[cell] || room[cell] < tankRadius) return;
      seen[cell] = 1;
      region.push_back(cell);
    };
    enter(cellOf(spawn.position));
    // The region is its own queue and grows during the loop; an index survives the reallocation
    // that an iterator would not.
    for (size_t i = 0; i < region.size(); ++i) {
      const int cell = region[i];
      const int column = cell % columns_;
      // Without the column checks a step sideways would wrap into the neighbouring row.
      if (column > 0) enter(cell - 1);
      if (column + 1 < columns_) enter(cell + 1);
      if (cell >= columns_) enter(cell - columns_);
      if (cell + columns_ < static_cast<int>(count)) enter(cell + columns_);
    }
    if (region.size() > free_.size()) free_ = std::move(region);
  }
  if (free_.empty()) throw std::invalid_argument("no tank fits at a spawn point");
  cost_.resize(count);
  // First all cells by distance alone, then the chosen region over them. A distance of 0.5 gives 0
  // and 2.5 gives 40; within the region 5 gives 3 and 7 gives 1. Other regions stay narrow however
  // wide they are.
  for (size_t cell = 0; cell < count; ++cell) cost_[cell] = room[cell] > 1 ? narrow : 0;
  for (const int cell : free_) cost_[cell] = room[cell] >= comfortable ? 1 : 3;
  const auto isWalledIn = [this](const SpawnPoint& point) {
    if (isFree(point.position)) return false;
    logWarning("[Battleground] {} is walled in at {:.1f}, {:.1f}", point.name, point.position.x, point.position.y);
    return true;
  };
  // At least one player spawn point survives, the one from which the chosen region was filled.
  std::erase_if(map_.playerSpawnPoints, isWalledIn);
  std::erase_if(map_.propSpawnPoints, isWalledIn);
  search_.reached.resize(count);
  search_.from.resize(count);
  search_.round.resize(count);
  search_.taken.resize(count);
}

int Battleground::cellOf(glm::dvec2 point) const {
  // The range is checked on doubles before the cast, so far-off points and NaN also end up as -1.
  const auto cell = glm::floor((point - low_) / cellSize);
  const bool isThere = cell.x >= 0 && cell.y >= 0 && cell.x < columns_ && cell.y < rows_;
  return isThere ? static_cast<int>(cell.y) * columns_ + static_cast<int>(cell.x) : -1;
}

glm::dvec2 Battleground::centerOf(int cell) const {
  return low_ + cellSize * glm::dvec2(cell % columns_ + 0.5, cell / columns_ + 0.5);
}

bool Battleground::isInsideWall(glm::dvec2 point) const {
  return std::any_of(map_.walls.begin(), map_.walls.end(),
                     [&](const auto& wall) { return isInside(wall.outline, point); });
}

bool Battleground::isFree(glm::dvec2 point) const {
  const int cell = cellOf(point);
  return cell >= 0 && cost_[cell] != 0 && cost_[cell] != narrow;
}

bool Battleground::isWide(glm::dvec2 point) const {
  const int cell = cellOf(point);
  return cell >= 0 && cost_[cell] == 1;
}

bool Battleground::isOpen(glm::dvec2 from, glm::dvec2 to, uint32_t round) const {
  const double length = glm::distance(from, to);
  // The order matters: isFree rules out cell -1 before it could index the marks. Round 0 ignores
  // standing tanks.
  const auto isClear = [&](glm::dvec2 point) {
    return isFree(point) && (round == 0 || search_.taken[cellOf(point)] != round);
  };
  // Samples at half a cell. With equal points the loop does not run, which avoids a division by
  // zero; the end has its own test.
  for (double at = 0; at < length; at += cellSize / 2) {
    if (!isClear(from + (to - from) * (at / length))) return false;
  }
  return isClear(to);
}

glm::dvec2 Battleground::anywhere(Random& random) const {
  return centerOf(free_[random.below(static_cast<int>(free_.size()))]);
}

glm::dvec2 Battleground::nearestFree(glm::dvec2 point) const {
  if (isFree(point)) return point;
  // Scans the whole list, which markCells guarantees is not empty. Squared distances are enough
  // for comparing.
  const auto best = std::min_element(free_.begin(), free_.end(), [&](int a, int b) {
    const auto toA = centerOf(a) - point;
    const auto toB = centerOf(b) - point;
    return glm::dot(toA, toA) < glm::dot(toB, toB);
  });
  return centerOf(*best);
}

std::vector<glm::dvec2> Battleground::findPath(glm::dvec2 from, glm::dvec2 to,
                                               std::span<const glm::dvec2> standing) const {
  const int own = cellOf(from);
  // A tank pushed into a narrow cell starts from there; only from a wall or from outside does the
  // start move to a free cell.
  const int start = own >= 0 && cost_[own] != 0 ? own : cellOf(nearestFree(from));
  const int goal = cellOf(nearestFree(to));
  const glm::dvec2 end = centerOf(goal);
  // A new round number makes the marks of earlier searches stale without clearing the arrays.
  ++search_.current;
  for (const auto& place : standing) {
    for (double y = -tankLength; y <= tankLength; y += cellSize) {
      for (double x = -tankLength; x <= tankLength; x += cellSize) {
        const int cell = cellOf(place + glm::dvec2(x, y));
        if (cell >= 0 && std::hypot(x, y) <= tankLength) search_.taken[cell] = search_.current;
      }
    }
  }
  if (isOpen(from, end, search_.current)) return {end};

  struct Step {
    float estimate;
    int cell;
    // Reversed, because the priority queue puts the largest on top and the search needs the
    // smallest estimate.
    bool operator<(const Step& other) const { return estimate > other.estimate; }
  };
  std::priority_queue<Step> open;
  // Records a cheaper way to a cell. Its older queue entries stay behind and do no harm, since
  // they are expanded with the newest cost.
  const auto reach = [&](int cell, int by, float cost) {
    if (search_.round[cell] == search_.current && search_.reached[cell] <= cost) return;
    search_.round[cell] = search_.current;
    search_.reached[cell] = cost;
    search_.from[cell] = by;
    // No cell costs less than 1, so the straight distance in cells does not overestimate, apart
    // from rounding.
    open.push({cost + static_cast<float>(glm::distance(centerOf(cell), end) / cellSize), cell});
  };
  reach(start, -1, 0);
  bool isFound = false;
  while (!open.empty()) {
    const Step step = open.top();
    open.pop();
    if (step.cell == goal) {
      isFound = true;
      break;
    }
    const float cost = search_.reached[step.cell];
    const int column = step.cell % columns_;
    for (int dy = -1; dy <= 1; ++dy) {
      for (int dx = -1; dx <= 1; ++dx) {
        if ((!dx && !dy) || column + dx < 0 || column + dx >= columns_) continue;
        const int next = step.cell + dy * columns_ + dx;
        if (next < 0 || next >= static_cast<int>(cost_.size()) || !cost_[next]) continue;
        // Narrow cells can be left but not entered from a free one, so they serve only as a way
        // out.
        if (cost_[next] == narrow && cost_[step.cell] != narrow) continue;
        // No cutting of corners.
        if (dx && dy && (!cost_[step.cell + dx] || !cost_[step.cell + dy * columns_])) continue;
        // A standing tank makes a cell dear but does not close it, so a blocked passage is still
        // used when there is no other.
        const float slow = search_.taken[next] == search_.current ? 12 : cost_[next];
        reach(next, step.cell, cost + (dx && dy ? 1.4142f : 1.0f) * slow);
      }
    }
  }
  if (!isFound) return {};

  std::vector<glm::dvec2> cells;
  // The start was reached from -1, which ends the walk back.
  for (int cell = goal; cell >= 0; cell = search_.from[cell]) cells.push_back(centerOf(cell));
  std::reverse(cells.begin(), cells.end());
  // Keeps only the corners: each next point is the last one that can be reached in a straight line.
  std::vector<glm::dvec2> path;
  glm::dvec2 at = cells.front();
  // When the cell after this one is out of straight reach, this one becomes a corner. The start is
  // left out of the result. Where the way crosses a standing tank, isOpen fails at once and the
  // cells are kept one by one.
  for (size_t i = 1; i + 1 < cells.size(); ++i) {
    if (isOpen(at, cells[i + 1], search_.current)) continue;
    path.push_back(cells[i]);
    at = cells[i];
  }
  path.push_back(end);
  return path;
}

}  // namespace karvo
