/*
 * Tries the physics world with difficult walls, very short rays, a ring of wall hit from many
 * sides, and forces on a turned body. Each case builds its own PhysicsWorld, adds bodies, sets
 * their place and velocity, and then steps the world before it reads them.
 */
#include "system/Physics.h"

#include <gtest/gtest.h>

#include <cmath>

namespace karvo {
namespace {

// The library beneath ends the process where it is given a shape that it does not like.
TEST(Physics, takesOrRefusesWallsOfAnyShape) {
  for (const double size : {0.01, 0.03, 1.0, 50.0, 5e5}) {
    for (const double far : {0.0, 3e4, -872380.0, 1e9}) {
      for (const double flat : {1.0, 0.1, 1e-5, 0.0}) {
        std::vector<glm::dvec2> outline;
        // Eleven corners one radian apart go around more than one and a half times (10 / 6.28), so
        // the outline crosses itself.
        for (int i = 0; i < 11; ++i) outline.push_back({far + size * std::cos(i), size * flat * std::sin(i) - 85});
        PhysicsWorld world;
        const bool isWall = world.addWall(outline, {}) != nullptr;
        // Only the clear cases have a fixed answer. For the others it is enough that the steps
        // below, with a tank placed in the middle of the outline, come to an end.
        if (flat == 0 || far > 1e6) {
          EXPECT_FALSE(isWall) << size << " " << far;
        } else if (flat == 1 && size == 50) {
          EXPECT_TRUE(isWall) << far;
        }
        auto& tank = world.addBox({4, 7}, {1, 200}, {});
        tank.setPlace({far, -85}, 1);
        tank.setVelocity({30, 20});
        for (int step = 0; step < 3; ++step) world.step(1 / 15.0);
      }
    }
  }
}

TEST(Physics, aRayMayHaveNoLength) {
  PhysicsWorld world;
  ASSERT_TRUE(world.addWall(std::vector<glm::dvec2>{{-9, 0}, {9, 0}, {0, 9}}, {}));
  PhysicsHit hit;
  // 40 + 1e-30 is 40 again in a double, so the second ray has no length either.
  for (const double length : {0.0, 1e-30, 1e-9, 1e-3}) {
    EXPECT_FALSE(world.castRay(
        {40, 40}, {40 + length, 40}, [](const auto&) { return true; }, hit))
        << length;
  }
}

TEST(Physics, aWallOfManyCornersStopsATankAllAround) {
  std::vector<glm::dvec2> circle;
  // 0.2618 is a 24th of a full turn in radians, so the corners close a circle of radius 20.
  for (int i = 0; i < 24; ++i) circle.push_back({20 * std::cos(i * 0.2618), 20 * std::sin(i * 0.2618)});
  for (double angle = 0.1; angle < 6.2; angle += 0.4) {
    PhysicsWorld world;
    ASSERT_TRUE(world.addWall(circle, {}));
    auto& tank = world.addBox({4, 4}, {1, 200}, {});
    const glm::dvec2 outward{std::cos(angle), std::sin(angle)};
    tank.setPlace(outward * 30.0, 0);
    tank.setVelocity(outward * -20.0);
    // 30 steps make 2 seconds. At a speed of 20 a free tank would go from 30 through the center to
    // -10, so a distance above 21 shows that the wall held it.
    for (int step = 0; step < 30; ++step) world.step(1 / 15.0);
    EXPECT_GT(std::hypot(tank.position().x, tank.position().y), 21) << angle;
  }
}

TEST(Physics, pointsAndForcesOfATurnedBody) {
  PhysicsWorld world;
  auto& body = world.addBox({4, 4}, {2, 200}, {});
  body.setPlace({10, 20}, std::acos(-1) / 2);
  const auto near = [](glm::dvec2 a, glm::dvec2 b) { return std::hypot(a.x - b.x, a.y - b.y) < 1e-4; };
  // A quarter turn takes (1, 2) to (-2, 1), and adding the place (10, 20) gives (8, 21).
  EXPECT_TRUE(near(body.toWorld({1, 2}), {8, 21}));

  // Starts from rest each time, so what is read afterwards comes from the forces of this one step.
  const auto step = [&] {
    body.setVelocity({0, 0});
    body.setSpin(0);
    world.step(0.1);
  };
  // The speed is 40 / 2 * 0.1 = 2. The point lies 2.5 below the center, so the torque is 2.5 * 40
  // = 100 and the spin 100 / 200 * 0.1 = 0.05.
  body.applyForce({40, 0}, {10, 17.5});  // which also turns it
  step();
  EXPECT_TRUE(near(body.velocity(), {2, 0}));
  EXPECT_NEAR(body.spin(), 0.05, 1e-6);
  world.clearForces();
  EXPECT_TRUE(near(body.velocity(), {2, 0}));
  step();
  EXPECT_TRUE(near(body.velocity(), {0, 0}));
  EXPECT_EQ(body.spin(), 0);
}

}  // namespace
}  // namespace karvo
