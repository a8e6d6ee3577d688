#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <vector>

#include <glm/vec2.hpp>

namespace karvo {

class Battle;

// Watches a battle without players: who did what, who got stuck, and where everybody drove.
class Report {
 public:
  explicit Report(const Battle& battle) : battle_(battle) {}

  void watch();  // after every tick
  void print(double seconds) const;
  bool plot(const std::filesystem::path& file) const;

  int longestStuck() const;  // frames in which a living tank kept to one place
  int framesInWalls() const;

 private:
  struct Track {
    std::vector<glm::dvec2> places;  // one a frame; a jump is a rebirth
    glm::dvec2 anchor{0, 0};
    int still = 0;
    int longestStill = 0;
    int inWalls = 0;
  };
  const Battle& battle_;
  std::map<uint32_t, Track> tracks_;
};

}  // namespace karvo
