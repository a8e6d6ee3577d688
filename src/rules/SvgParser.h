#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <string>
#include <vector>

namespace karvo {

class XmlNode;

enum class WallKind { High, Normal, Low };

// One wall: a convex outline, counter-clockwise, in physics units.
struct SvgPhysicalObject {
  std::vector<glm::dvec2> outline;
  WallKind kind = WallKind::High;
};

struct SpawnPoint {
  static constexpr uint32_t NEUTRAL = 0;
  static constexpr uint32_t RED_TEAM = 1;
  static constexpr uint32_t BLUE_TEAM = 2;

  std::string name;
  uint32_t team = NEUTRAL;
  glm::dvec2 position{0, 0};
  double angle = 0;
};

// What the drawing of a battlefield says to the physics.
struct CollisionMap {
  std::vector<SvgPhysicalObject> walls;
  std::vector<SpawnPoint> playerSpawnPoints;
  std::vector<SpawnPoint> propSpawnPoints;
};

// Shapes are told apart by their fill: a red box gives the origin and the unit, white, cyan and blue
// outlines are walls of three heights, yellow and magenta triangles spawn points that face their tip,
// green shapes places for pickups. Throws std::invalid_argument for a drawing without a usable red box or
// with a path command that it does not know. A resolution of 0 takes each path's from its stroke width.
class SvgParser {
 public:
  static CollisionMap parseSVG(const XmlNode& document, int resolution = 2);
};

// Cuts a cubic curve into n - 1 lines; gives n points, the last of them its end.
std::vector<glm::dvec2> parseCurve(glm::dvec2 p0, glm::dvec2 p1, glm::dvec2 p2, glm::dvec2 p3, int n);

enum class Winding { None = 0, Clockwise = 1, CounterClockwise = -1 };
Winding windingOf(const std::vector<glm::dvec2>& points);

enum class Convexity { None = 0, Convex = 1, Concave = -1 };
Convexity convexityOf(const std::vector<glm::dvec2>& points);

}  // namespace karvo
