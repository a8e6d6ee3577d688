/*
 * Tests the showroom, where a camera circles a tank, and some neighbours of it: the parts of a
 * world, animations, worn paint and the tank's photo. Touches and wheel events go to the casement,
 * which passes them to the camera controller as yaw, pitch and distance. Time passes through
 * update, and a draw brings the result to the scene's camera. The photo test starts the client as
 * a process of its own and examines the picture that it leaves.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "system/Files.h"
#include "system/Image.h"
#include "system/Physics.h"
#include "system/Tasks.h"
#include "tests/support/ClientProcess.h"
#include "tests/support/NetWorld.h"
#include "tests/support/TemporaryFolder.h"
#include "ui/UIWindow.h"
#include "ui/events/UITouch.h"
#include "world/effects/AnimationUtils.h"
#include "world/showroom/ExhibitionCameraController.h"
#include "world/showroom/ExhibitionCasement.h"
#include "world/showroom/ExhibitionWorld.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {
namespace {

constexpr double kPi = std::numbers::pi;

struct Showroom : testing::Test {
  Showroom() {
    world.app.create<Tasks>(1);
    room = ExhibitionWorld::create(scene);
    camera = room->cameraController().get();
    casement = make<ExhibitionCasement>(room->cameraController());
    room->setToExhibtionMode();
    room->addToScene();
    room->startCamera();
    draw();
  }
  ~Showroom() override { room->dispose(); }

  void draw() { scene->render(viewport); }
  void pass(double seconds) {
    // Time goes by in steps of at most 0.05 seconds, so 0.85 makes 17 updates. The small limit
    // keeps a rest from rounding from adding one more.
    for (; seconds > 0.0001; seconds -= 0.05) room->update(std::min(seconds, 0.05));
    draw();
  }
  // One event with all of these fingers: where each was, and where it is.
  struct Finger {
    UITouchPhase phase;
    Point2D before, now;
  };
  // Each touch is made at its old place and then moved to the new one, so the casement can tell
  // how far the finger went. The index in the list serves as the finger's number.
  void touch(const std::vector<Finger>& fingers) {
    UITouches touches;
    for (const auto& finger : fingers) {
      auto one = std::make_shared<UITouch>(static_cast<int>(touches.size()), finger.before, finger.phase, casement);
      one->setPos(finger.now);
      touches.push_back(std::move(one));
    }
    UITouchEvent event(touches);
    casement->dispatchEvent(event);
  }
  void drag(double x, double y) { touch({{UITouchPhase::MOVED, {300, 300}, {300 + x, 300 + y}}}); }
  void lift() { touch({{UITouchPhase::ENDED, {0, 0}, {0, 0}}}); }

  // Declared first, so that it is built before the scene and the room and destroyed after them.
  NetWorld world;
  std::shared_ptr<Scene> scene = std::make_shared<Scene>();
  Viewport viewport{0, 1280, 720};
  std::shared_ptr<ExhibitionWorld> room;
  ExhibitionCameraController* camera = nullptr;
  std::shared_ptr<ExhibitionCasement> casement;
};

TEST_F(Showroom, OpensOnTheWholeTank) {
  EXPECT_DOUBLE_EQ(camera->distance(), 20);
  EXPECT_DOUBLE_EQ(camera->yaw(), 7 * kPi / 4);
  EXPECT_NEAR(camera->pitch(), 1.2886, 0.0001);
  const auto eye = room->camera()->position();
  // Pitch is measured from straight up, so the height is 1 + 20 * cos(1.2886) = 6.57. The sideways
  // part is divided by 1.2: 20 * 0.707 * 0.960 / 1.2 = 11.32.
  EXPECT_NEAR(eye.x, 20 * std::cos(7 * kPi / 4) * std::sin(1.2886) / 1.2, 0.01);
  EXPECT_NEAR(eye.y, 1 + 20 * std::cos(1.2886), 0.01);
  const auto middle = room->camera()->project({0, 1, 0});
  EXPECT_NEAR(middle.x, 640, 1);
  EXPECT_NEAR(middle.y, 360, 1);
}

TEST_F(Showroom, TurnsByItselfAfterTwoSeconds) {
  // One pixel is too little to leave the tank spinning after the lift, so a later change of yaw
  // can come only from the idle turn. That begins after 2 seconds at 0.1 a second: 3 seconds in
  // all give 0.1.
  drag(1, 0);
  lift();
  const double yaw = camera->yaw();
  pass(1.9);
  EXPECT_DOUBLE_EQ(camera->yaw(), yaw);
  pass(1.1);
  EXPECT_NEAR(camera->yaw() - yaw, 0.1, 0.011);
}

TEST_F(Showroom, FollowsTheHand) {
  const double yaw = camera->yaw(), pitch = camera->pitch();
  drag(100, 40);
  EXPECT_NEAR(camera->yaw(), yaw - 0.5, 1e-9);
  EXPECT_NEAR(camera->pitch(), pitch - 0.2, 1e-9);
  drag(0, -4000);
  draw();
  EXPECT_DOUBLE_EQ(camera->pitch(), kPi / 2);  // never below the floor

  // The speed at the lift decides whether the tank spins on: 4 pixels leave -0.1, and 2 pixels
  // leave nothing.
  drag(4, 0);
  lift();
  EXPECT_DOUBLE_EQ(camera->yawVel, -0.1);
  drag(2, 0);
  lift();
  EXPECT_DOUBLE_EQ(camera->yawVel, 0);
  drag(40, 0);
  touch({{UITouchPhase::DEACTIVED, {0, 0}, {0, 0}}});  // a dialog came between
  EXPECT_FALSE(casement->pressed());
  EXPECT_DOUBLE_EQ(camera->yawVel, 0);

  // The fingers go from 100 to 125 apart, and the distance is divided by that ratio: 20 / 1.25 =
  // 16. The wheel then takes off 3 at a time, to 13 and to 10, which the nearest distance of 11
  // cuts short.
  touch({{UITouchPhase::MOVED, {100, 0}, {125, 0}}, {UITouchPhase::STATIONARY, {0, 0}, {0, 0}}});
  EXPECT_DOUBLE_EQ(camera->distance(), 20 / 1.25);
  UIMouseWheelEvent wheel({{0, 0}, 3, casement});
  casement->dispatchEvent(wheel);
  EXPECT_DOUBLE_EQ(camera->distance(), 13);
  casement->dispatchEvent(wheel);
  draw();
  EXPECT_DOUBLE_EQ(camera->distance(), 11);
}

TEST_F(Showroom, GlidesToThePartsOfTheTankAndBack) {
  camera->yawVel = 0;
  camera->setYaw(6.2);
  // From 6.2 the way to 0.1 leads up through the full turn, 0.18 instead of 6.1 back. At 2 a
  // second the first 0.02 seconds add 0.04, and once there the yaw reads 0.1 and not 6.38.
  camera->setTargetPosition(CameraPlace{0.1, camera->pitch(), 20, {0, 1, 0}});
  room->update(0.02);
  EXPECT_NEAR(camera->yaw(), 6.24, 0.001) << "the shorter way";
  room->update(0.08);
  EXPECT_NEAR(camera->yaw(), 0.1, 1e-6);

  // No points to look at have been set yet, so nothing happens and the hand keeps control. In the
  // later call, 2 counts from zero and picks {0, 2, 1}.
  casement->setCameraPosition(ExhibitionCasement::UPGRADE, 5);
  EXPECT_TRUE(casement->touchable());
  casement->setLookAt({0, 0, 0}, {0, 0, 0}, {0, 2, 1}, {0, 0, 0}, {0, 0, 0});
  casement->setCameraPosition(ExhibitionCasement::UPGRADE, 2);
  EXPECT_FALSE(casement->touchable());
  // Longer than both the glide and the 2 idle seconds, so the yaw of 3.7 also shows that the tank
  // does not turn by itself while a part is shown.
  pass(5);
  EXPECT_NEAR(camera->yaw(), 3.7, 1e-6);
  EXPECT_DOUBLE_EQ(camera->distance(), 11);
  EXPECT_EQ(camera->lookAt(), glm::dvec3(0, 2, 1));
  UIMouseWheelEvent wheel({{0, 0}, -3, casement});
  casement->dispatchEvent(wheel);
  EXPECT_DOUBLE_EQ(camera->distance(), 11);

  // Shown again, it goes back from 11 to 20 in 0.9 seconds, and to the middle.
  room->removeFromScene();
  room->setToExhibtionMode();
  room->addToScene();
  room->startCamera();
  pass(0.85);
  EXPECT_LT(camera->distance(), 20);
  pass(0.1);
  EXPECT_DOUBLE_EQ(camera->distance(), 20);
  EXPECT_NEAR(camera->yaw(), 3.7, 0.01);
}

TEST_F(Showroom, MovesToAnotherSceneAndTakesAnotherCameraman) {
  const auto before = scene;
  scene = std::make_shared<Scene>();
  room->setScene(scene);
  EXPECT_EQ(before->numChildren(), 0u);
  EXPECT_EQ(scene->numChildren(), 2u);
  // A scene has providers of its own, so a fresh one tells how many must remain once the room has
  // taken its own away.
  EXPECT_EQ(before->bindings().providers().size(), Scene().bindings().providers().size());

  auto other = std::make_shared<ExhibitionCameraController>();
  other->setDistance(5);
  room->setCameraController(other);
  camera->setDistance(15);
  draw();
  EXPECT_NEAR(glm::length(room->camera()->position() - glm::vec3(0)), 5, 0.01);
}

// A battle adds physics and a part that speaks to the servers.
TEST(Worlds, EndWithAllTheirParts) {
  struct Network : WorldNetworkObject {
    explicit Network(int& ends) : count(ends) {}
    void dispose() override { ++count; }
    int& count;
  };
  struct Battle : World {
    explicit Battle(int& ends) : World(std::make_shared<Scene>()) {
      physics_ = std::make_unique<PhysicsWorld>();
      network_ = std::make_unique<Network>(ends);
    }
  };
  int ends = 0;
  Battle battle(ends);
  battle.addToScene();
  EXPECT_TRUE(battle.physicalObject() && battle.networkObject());
  battle.dispose();
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(battle.physicalObject() || battle.networkObject() || battle.isOnScene());
  EXPECT_EQ(battle.scene()->numChildren(), 0u);
}

TEST(Animations, AreSoughtOnAllMeshesOfAGroup) {
  Application app;
  const auto animated = [] {
    auto mesh = std::make_shared<Mesh>();
    const std::vector<bool> steps = {true, false, true};
    mesh->addController(std::make_shared<AnimationController>(
        std::vector<std::shared_ptr<Timeline>>{std::make_shared<BoolenTimeline>("visible", 100, steps)}));
    return mesh;
  };
  const auto animationOf = [](const std::shared_ptr<Mesh>& mesh) -> AnimationController& {
    return *mesh->getControllersByType<AnimationController>().at(0);
  };
  auto outer = std::make_shared<Group>(), inner = std::make_shared<Group>();
  const auto near = animated(), deep = animated();
  outer->addChild(near);
  outer->addChild(inner);
  inner->addChild(deep);
  // Each step lasts 100, so 150 falls into the second one, where visible is false. The call has to
  // reach through the inner group; the later one on deep alone must leave near playing.
  AnimationUtils::gotoAndPlay(*outer, 150);
  for (const auto& mesh : {near, deep}) {
    EXPECT_TRUE(animationOf(mesh).isPlaying());
    EXPECT_FALSE(mesh->visible());
  }
  AnimationUtils::gotoAndStop(*deep, 0);
  EXPECT_FALSE(animationOf(deep).isPlaying());
  EXPECT_TRUE(deep->visible());
  EXPECT_TRUE(animationOf(near).isPlaying());
}

TEST(TankPaint, FadesAsItWears) {
  // The strength is the square root of what is left, kept between 0.3 and 1: 0.25 gives 0.5, while
  // 0 and -1 both give 0.3.
  for (auto [left, strength] : {std::pair{0.0, 0.3}, {0.25, 0.5}, {1.0, 1.0}, {-1.0, 0.3}, {4.0, 1.0}}) {
    EXPECT_DOUBLE_EQ(TankDisplayObject::getDurabilityEffect(left), strength);
  }
}

// The game itself takes the photo, of a tank that its content has.
TEST(TankPhoto, ShowsTheTankOnNothing) {
  if (!std::filesystem::exists(KARVO_ROOT "/assets/model/tank/boar/tank_body.ZQM")) {
    GTEST_SKIP() << "content/build has made no tanks";
  }
  const TemporaryFolder folder;
  writeFile(folder / "script", bytesOf("wait 3000\nkey p\nwait 300\nquit"));
  const int code =
      waitForClient(startClient({"--headless", "--fixed-clock", "--seed", "1", "--size", "640x360", "--scene",
                                 "showroom", "4", "--script", folder / "script", "--shot", folder / "photo.png"},
                                folder / "log"));
  EXPECT_EQ(code, 0) << textOf(readFile(folder / "log").value_or(Bytes()));
  const auto photo = decodeImage(readFile(folder / "photo.png").value_or(Bytes()), Alpha::Straight);
  ASSERT_TRUE(photo);
  const auto* empty = photo->at(0, 0);
  int covered = 0, left = photo->width, right = 0;
  for (int y = 0; y < photo->height; ++y) {
    for (int x = 0; x < photo->width; ++x) {
      const auto* pixel = photo->at(x, y);
      if (std::abs(pixel[0] - empty[0]) + std::abs(pixel[1] - empty[1]) + std::abs(pixel[2] - empty[2]) < 12) continue;
      ++covered;
      left = std::min(left, x);
      right = std::max(right, x);
    }
  }
  // This share is what catches an empty photo. With nothing covered, left stays at the width and
  // right at 0, and their middle would pass the last check.
  const double share = covered / static_cast<double>(photo->width * photo->height);
  EXPECT_GT(share, 0.05);
  EXPECT_LT(share, 0.6);
  EXPECT_NEAR((left + right) / 2, photo->width / 2, photo->width / 8);
}

}  // namespace
}  // namespace karvo
