#include "runtime/system/Physics.h"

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
        for (int i = 0; i < 11; ++i) outline.push_back({far + size * std::cos(i), size * flat * std::sin(i) - 85});
        PhysicsWorld world;
        const bool isWall = world.addWall(outline, {}) != nullptr;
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

TEST(Physics, aWallOfManyCornersStopsATankAllAround) {
  std::vector<glm::dvec2> circle;
  for (int i = 0; i < 24; ++i) circle.push_back({20 * std::cos(i * 0.2618), 20 * std::sin(i * 0.2618)});
  for (double angle = 0.1; angle < 6.2; angle += 0.4) {
    PhysicsWorld world;
    ASSERT_TRUE(world.addWall(circle, {}));
    auto& tank = world.addBox({4, 4}, {1, 200}, {});
    const glm::dvec2 outward{std::cos(angle), std::sin(angle)};
    tank.setPlace(outward * 30.0, 0);
    tank.setVelocity(outward * -20.0);
    for (int step = 0; step < 30; ++step) world.step(1 / 15.0);
    EXPECT_GT(std::hypot(tank.position().x, tank.position().y), 21) << angle;
  }
}

}  // namespace
}  // namespace karvo
