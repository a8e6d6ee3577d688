#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <limits>
#include <optional>
#include <span>

namespace karvo {

class PhysicsBody;
class PhysicsWorld;
class Tank;

// Who a gun points at, and where its shot ends.
namespace BattleAim {

inline constexpr double DEFAULT_CORRECTION = 0.05235987755982989;  // three degrees

// Teams other than 1 and 2 are made of one tank.
bool isSameTeam(const Tank& a, const Tank& b);

struct Target {
  Tank* hitPlayer = nullptr;
  glm::dvec2 hitPosition{0, 0};  // on the fire line, nearest to the tank's centre
  double hitAddition = std::numeric_limits<double>::quiet_NaN();
  double hitSide = 0;  // which side of the line the centre lies on, and how far off
};
// The nearest enemy that the segment passes through; walls do not count.
std::optional<Target> detectTarget(const Tank& shooter, std::span<Tank* const> tanks, glm::dvec2 start, glm::dvec2 end);

struct Correction {
  Tank* targetPlayer = nullptr;
  glm::dvec2 end{0, 0};
};
// The fire line bent towards the enemy nearest in angle, when one lies within the correction.
std::optional<Correction> getFireEndWithCorrection(const Tank& shooter, std::span<Tank* const> tanks,
                                                   double correctionRadian = DEFAULT_CORRECTION);

// Whom the sight shows: the enemy that the gun points at or, without one, the one that a corrected shot would hit.
std::optional<Target> takeAim(const Tank& shooter, std::span<Tank* const> tanks,
                              double correctionRadian = DEFAULT_CORRECTION);

struct Shot {
  PhysicsBody* body = nullptr;  // what it hit
  glm::dvec2 point{0, 0};       // where it ends
  glm::dvec2 startPoint{0, 0};
  glm::dvec2 endPoint{0, 0};  // of the ray that was cast, as corrected
  Tank* targetPlayer = nullptr;
};
// Low walls and wrecks stop no shot.
Shot detectFireCollision(const Tank& shooter, std::span<Tank* const> tanks, const PhysicsWorld& world,
                         double correctionRadian = DEFAULT_CORRECTION);

// The nearest wall between two points. Low ones never count, normal ones when asked for.
std::optional<glm::dvec2> detectWall(const PhysicsWorld& world, glm::dvec2 from, glm::dvec2 to, bool isNormalToo);

// Whether no high or normal wall hides the place from the camera.
bool detectTargetVisible(const PhysicsWorld& world, glm::dvec2 camera, glm::dvec2 target);

}  // namespace BattleAim

}  // namespace karvo
