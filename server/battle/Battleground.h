#pragma once

#include <filesystem>
#include <glm/vec2.hpp>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "rules/SvgParser.h"

namespace karvo {

class Random;

// A battlefield as the robots see it: walls, spawn points, and a grid of the places where a tank fits.
class Battleground {
 public:
  // Null, with a log line, for a drawing that cannot be read or has no place to start from.
  static std::shared_ptr<const Battleground> load(const std::filesystem::path& drawing);
  explicit Battleground(CollisionMap map);

  const CollisionMap& map() const { return map_; }
  glm::dvec2 low() const { return low_; }
  glm::dvec2 high() const { return high_; }

  bool isInsideWall(glm::dvec2 point) const;
  bool isFree(glm::dvec2 point) const;
  // A tank has room to turn.
  bool isWide(glm::dvec2 point) const;
  // A tank can drive straight from one point to the other.
  bool isOpen(glm::dvec2 from, glm::dvec2 to) const { return isOpen(from, to, 0); }
  // The corners of the way, its end included; empty where there is none. Keeps clear of the tanks that stand
  // there, where it can.
  std::vector<glm::dvec2> findPath(glm::dvec2 from, glm::dvec2 to, std::span<const glm::dvec2> standing = {}) const;
  glm::dvec2 anywhere(Random& random) const;
  // The free place nearest to a point.
  glm::dvec2 nearestFree(glm::dvec2 point) const;

 private:
  int cellOf(glm::dvec2 point) const;  // -1 outside
  glm::dvec2 centerOf(int cell) const;
  void markCells();
  // Tanks that stood there in that round of searching close it too.
  bool isOpen(glm::dvec2 from, glm::dvec2 to, uint32_t round) const;

  CollisionMap map_;
  glm::dvec2 low_{0, 0};
  glm::dvec2 high_{0, 0};
  int columns_ = 0;
  int rows_ = 0;
  std::vector<uint8_t> cost_;  // 0 in walls; `narrow` where a tank gets only by accident
  std::vector<int> free_;

  // The search's own memory, kept between searches.
  struct Search {
    std::vector<float> reached;
    std::vector<int> from;
    std::vector<uint32_t> round;
    std::vector<uint32_t> taken;  // the round in which a tank stood there
    uint32_t current = 0;
  };
  mutable Search search_;
};

}  // namespace karvo
