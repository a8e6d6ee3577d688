/*
 * Decides which enemy a gun points at and where its shot ends. detectTarget tests tanks against a
 * segment by geometry alone, getFireEndWithCorrection bends the fire line towards the enemy
 * nearest in angle, and takeAim joins the two for the sight. detectFireCollision casts rays
 * through the physics world instead, so walls and other tanks can stop the shot. Both try the
 * straight line first and the bent one only when that finds no enemy.
 */
#include "rules/BattleAim.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "base/ZQUtility.h"
#include "rules/MapInfo.h"
#include "rules/Tank.h"
#include "system/Physics.h"

namespace karvo::BattleAim {

namespace {

// A floor just above zero: a cosine must beat it, so corners at a right angle to the gun or behind
// it never count.
constexpr double smallest = std::numeric_limits<double>::denorm_min();

bool isEnemy(const Tank& shooter, const Tank& other) {
  return other.isAlive && other.isActive() && !isSameTeam(shooter, other);
}

// The sign tells on which side of a the vector b lies; for unit vectors the size is the sine of
// the angle between them.
double cross(glm::dvec2 a, glm::dvec2 b) { return a.x * b.y - a.y * b.x; }

glm::dvec2 unit(glm::dvec2 v) {
  const double length = glm::length(v);
  // A vector of length zero is returned as it is, which avoids a division by zero.
  return length > 0 ? v / length : v;
}

// How nearly the gun points at the tank: the cosine to its nearest corner, and the point to aim at.
double checkMinDeviation(const Tank& tank, glm::dvec2 start, glm::dvec2 gun, glm::dvec2& aim) {
  const double w = tank.physical.bodyWidth() / 2;
  const double l = tank.physical.bodyLength() / 2;
  double best = smallest;
  // The corners are in the body's own coordinates, with the width along x and the length along y.
  for (const glm::dvec2 corner : {glm::dvec2(-w, -l), glm::dvec2(w, -l), glm::dvec2(w, l), glm::dvec2(-w, l)}) {
    const auto point = tank.physical.body().toWorld(corner);
    const double cosine = glm::dot(gun, unit(point - start));
    if (cosine <= best) continue;
    best = cosine;
    // The aim moves a twentieth of the way from the corner to the tank's position, so that the
    // line enters the hull instead of just touching its edge. If no corner lies ahead, aim is left
    // unchanged.
    aim = point + 0.05 * (tank.physical.position() - point);
  }
  return best;
}

}  // namespace

bool isSameTeam(const Tank& a, const Tank& b) {
  // Comparing ids first makes a tank its own ally even outside teams 1 and 2.
  return a.id == b.id || ((a.team == 1 || a.team == 2) && a.team == b.team);
}

std::optional<Target> detectTarget(const Tank& shooter, std::span<Tank* const> tanks, glm::dvec2 start,
                                   glm::dvec2 end) {
  // The turret's angle is relative to the hull, so the two are added.
  const double aimAngle = shooter.turret.angle() + shooter.physical.angle();
  std::optional<Target> best;
  double bestDistance = std::numeric_limits<double>::max();
  for (auto* tank : tanks) {
    if (!isEnemy(shooter, *tank)) continue;
    const auto& hull = tank->physical;
    const auto center = hull.position();
    glm::dvec2 foot{0, 0};
    const double toPivot = ZQUtility::pointToLineDistance(start, end, hull.getFireStartPoint(), nullptr, true);
    const double toCenter = ZQUtility::pointToLineDistance(start, end, center, &foot, true);
    const double turned = hull.angle() - aimAngle;
    // The extent of the turned hull across the gun's direction. A hull 2 wide and 4 long spans 2
    // when it is parallel to the gun and 4 when it stands crosswise; the line misses when the
    // centre is more than half of that away.
    const double across =
        std::abs(hull.bodyWidth() * std::cos(turned)) + std::abs(hull.bodyLength() * std::sin(turned));
    if (toCenter > across / 2) continue;
    const double addition = PlayerNumericalObject::getHitAddition(toPivot, hull.bodyLength() / 2);
    // Passing the width test is not enough: a hit addition of 0 also rules the tank out.
    if (addition == 0) continue;
    const double distance = glm::distance(center, start);
    if (distance >= bestDistance) continue;
    bestDistance = distance;
    // The side is a sine: 0 when the line runs through the centre, with opposite signs to its left
    // and right.
    best = Target{tank, foot, addition, cross(unit(start - end), unit(start - center))};
  }
  return best;
}

std::optional<Correction> getFireEndWithCorrection(const Tank& shooter, std::span<Tank* const> tanks,
                                                   double correctionRadian) {
  const auto start = shooter.physical.getFireStartPointWithOffset();
  const auto gun = unit(shooter.physical.getFireEndPoint() - start);
  // A larger cosine means a smaller angle, so the limit is a lower bound: three degrees give about
  // 0.9986.
  const double limit = std::cos(correctionRadian);
  double best = smallest;
  std::optional<Correction> correction;
  for (auto* tank : tanks) {
    if (!isEnemy(shooter, *tank)) continue;
    glm::dvec2 aim{0, 0};
    const double deviation = checkMinDeviation(*tank, start, gun, aim);
    if (deviation < limit || deviation <= best) continue;
    best = deviation;
    // The end is put at the full fire distance in the new direction, so bending the line does not
    // shorten it.
    correction = Correction{tank, start + PlayerPhysicalObject::FIRE_DISTANCE * unit(aim - start)};
  }
  return correction;
}

std::optional<Target> takeAim(const Tank& shooter, std::span<Tank* const> tanks, double correctionRadian) {
  const auto& gun = shooter.physical;
  if (auto target = detectTarget(shooter, tanks, gun.getFireStartPoint(), gun.getFireEndPoint())) return target;
  const auto correction = getFireEndWithCorrection(shooter, tanks, correctionRadian);
  if (!correction) return std::nullopt;
  // The bent line is tested like the straight one, so it may still find nothing, or a nearer enemy
  // than the one it was bent towards.
  return detectTarget(shooter, tanks, gun.getFireStartPointWithOffset(), correction->end);
}

Shot detectFireCollision(const Tank& shooter, std::span<Tank* const> tanks, const PhysicsWorld& world,
                         double correctionRadian) {
  const auto tankOf = [](const PhysicsBody& body) {
    return body.tag == BodyTag::PLAYER ? static_cast<Tank*>(body.owner) : nullptr;
  };
  const auto stops = [&](const PhysicsBody& body) {
    const auto* tank = tankOf(body);
    // Dead tanks and low walls let the ray pass; living tanks, allies included, and all other
    // bodies stop it.
    return body.tag != BodyTag::LOW_WALL && (!tank || tank->isAlive);
  };
  Shot shot;
  shot.startPoint = shooter.physical.getFireStartPoint();
  // If nothing is hit, the shot ends at the far end of the straight line, with no body.
  shot.endPoint = shot.point = shooter.physical.getFireEndPoint();
  PhysicsHit hit;
  const auto take = [&] {
    shot.body = hit.body;
    shot.point = hit.point;
    shot.targetPlayer = tankOf(*hit.body);
  };
  if (world.castRay(shot.startPoint, shot.endPoint, stops, hit)) {
    take();
    // Only a hit on an enemy ends the search. After a wall, an ally or no hit at all, the
    // correction gets its chance.
    if (shot.targetPlayer && !isSameTeam(shooter, *shot.targetPlayer)) return shot;
  }
  if (const auto correction = getFireEndWithCorrection(shooter, tanks, correctionRadian)) {
    shot.endPoint = correction->end;
    // The bent shot counts only if the first body in its way is the tank it was bent towards.
    // Otherwise body and point stay those of the straight shot, though endPoint keeps the bent
    // end.
    if (world.castRay(shot.startPoint, shot.endPoint, stops, hit) && tankOf(*hit.body) == correction->targetPlayer)
      take();
  }
  return shot;
}

std::optional<glm::dvec2> detectWall(const PhysicsWorld& world, glm::dvec2 from, glm::dvec2 to, bool isNormalToo) {
  PhysicsHit hit;
  const auto counts = [&](const PhysicsBody& body) {
    return body.tag == BodyTag::HIGH_WALL || (isNormalToo && body.tag == BodyTag::NORMAL_WALL);
  };
  if (!world.castRay(from, to, counts, hit)) return std::nullopt;
  return hit.point;
}

bool detectTargetVisible(const PhysicsWorld& world, glm::dvec2 camera, glm::dvec2 target) {
  const auto wall = detectWall(world, camera, target, true);
  // A wall no nearer to the camera than the target does not hide it.
  return !wall || glm::distance(camera, *wall) >= glm::distance(camera, target);
}

}  // namespace karvo::BattleAim
