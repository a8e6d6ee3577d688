/*
 * Checks what the battle's real display parts do from frame to frame: shakes, the follow camera,
 * tanks and their wrecks, shells, tracers and bombs. SeenPools puts these parts in place of the
 * recorders and keeps a list of the models they borrow, so tests can count and measure what hangs
 * in the scene. Seen starts a battle with Anna at 20 and Bob at 40. Its show() draws frames
 * without playing ticks, so tanks stay where they are while effects run on.
 */
#include <glm/geometric.hpp>
#include <glm/gtc/epsilon.hpp>
#include <numbers>

#include "engine/scene/Camera.h"
#include "rules/MapInfo.h"
#include "system/Physics.h"
#include "tests/world/Told.h"
#include "world/battle/display/BulletLineDisplayObject.h"
#include "world/battle/display/PlayerDisplayObject.h"
#include "world/battle/display/PlayerFollowCameraController.h"
#include "world/battle/display/SpecialEffectManager.h"
#include "world/battle/display/ZQAnimationAgent.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

constexpr double frame = 1.0 / 30;

// -- shakes ---------------------------------------------------------------------------------------------

struct ShakeCase {
  ZQAnimationShakeEx::Param param;
  std::vector<int> angles;  // in steps, frame by frame
  bool isOver;
};

TEST(Shakes, SwingByWholeSteps) {
  // The greatest uint32_t, taken as a number of swings that does not run out within the test.
  constexpr uint32_t endless = 4294967295;
  // The first row climbs a step a frame to 4 and back, then swings to the other side by a third: 4
  // / 3 makes one whole step, so -1 follows and then 0. The flag at the end allows that other
  // side. Without it the third row goes up to 3 and down to 0 twice and stays on one side.
  const ShakeCase cases[] = {
      // The recoil of a gun, at 30 and at 24 frames a second.
      {{4, 1, 4, 0, 1.0 / 3, true}, {1, 2, 3, 4, 3, 2, 1, 0, -1, 0}, true},
      {{3, 1, 3, 0, 1.0 / 3, true}, {1, 2, 3, 2, 1, 0, -1, 0}, true},
      {{3, 2, 3, 0, 1, false}, {1, 2, 3, 2, 1, 0, 1, 2, 3, 2, 1, 0}, true},
      {{2, endless, 2, 0, 1, true}, {1, 2, 1, 0, -1, -2, -1, 0, 1, 2}, false},
      {{1, 0, 0, 0, 1, false}, {1, 0, 1, 0, 1, 0}, false},
  };
  for (const auto& one : cases) {
    ZQAnimationShakeEx shake(one.param);
    std::vector<int> angles;
    while (angles.size() < one.angles.size()) {
      shake.updateTransform(true);
      angles.push_back(static_cast<int>(std::lround(shake.angle())));
    }
    EXPECT_EQ(angles, one.angles);
    // Asked right after the last angle listed, so a shake that ends a frame too late fails even if
    // its angles are right.
    EXPECT_EQ(shake.isShaking(), !one.isOver);
  }
}

TEST(Shakes, AddUpAndLeaveTheThingUpright) {
  Transform3D place;
  place.setTo(5, 0, 7);
  ZQAnimationAgent agent;
  // The two axes are a quarter turn apart, so together they must tilt the thing along both x and
  // z. If one replaced the other, one of the two would stay near zero.
  agent.add({.maxOffAngle = 0.1, .axisAng = 0});
  agent.add({.maxOffAngle = 0.1, .axisAng = std::numbers::pi / 2});
  agent.update(true);
  agent.updateTransform(place);
  // In glm's matrices the second column is where up points and the fourth is the place.
  const glm::vec3 up(place.matrix4x4()[1]);
  EXPECT_GT(std::abs(up.x), 0.05);
  EXPECT_GT(std::abs(up.z), 0.05);
  EXPECT_EQ(glm::vec3(place.matrix4x4()[3]), glm::vec3(5, 0, 7)) << "it turns about its own place";
  // The swing is back at its middle. The match is exact, for a rest left behind here would tilt
  // the thing for good.
  agent.update(true);
  agent.updateTransform(place);
  EXPECT_EQ(place.matrix4x4()[1], glm::vec4(0, 1, 0, 0));
  EXPECT_FALSE(agent.update(true));
}

// -- the camera -----------------------------------------------------------------------------------------

// What hangs in the battle's pools, by name.
using Pools = std::multimap<std::string, std::shared_ptr<Transform3D>>;

struct SeenPools {
  std::function<void(BattleParts&)> parts() {
    return [this](BattleParts& all) {
      all.camera = [](GameplayWorld& by) { return std::make_unique<PlayerFollowCameraController>(by); };
      all.player = [](Player& player) { return std::make_unique<PlayerDisplayObject>(player); };
      all.specialEffects = [](GameplayWorld& by) { return std::make_unique<SpecialEffectManager>(by); };
      all.lend = [this](const std::string& name, double, std::shared_ptr<Transform3D> place) {
        const auto lent = pools.emplace(name, std::move(place));
        // The handle erases by iterator, so giving back one shadow leaves the others of that name.
        // A multimap keeps its iterators valid while other entries come and go.
        return Handle([this, lent] { pools.erase(lent); });
      };
    };
  }
  Pools pools;
};

// SeenPools has to be the first base: it is built before Told, whose world borrows from the pools
// at once, and destroyed after it, when the last handles erase their entries.
struct Seen : SeenPools, Told {
  Seen() : Told(BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, SeenPools::parts()) { start(); }
  void show(int frames = 1) {
    for (; frames > 0; --frames) world.updateDisplay(frame, 1);
  }
  FollowCamera& camera() { return world.cameraController(); }
  // Behind the turret, along its aim.
  double distance() {
    // The camera stands nearer or further by its field of view. Dividing by this factor gives the
    // distance as it would be at 30 degrees, so the tests hold for whatever is configured.
    const auto scale = std::numbers::pi / 6 / line.net.config.BATTLE_FOV;
    // The field's y is the scene's z.
    return (anna().position().y - camera().position().z) / scale;
  }
  double restingDistance() { return 16 + anna().tank().physical.bodyLength(); }
};

TEST_F(Seen, TheCameraComesInAtAWallAtOnceAndGoesOutSlowly) {
  // Ten seconds, enough for the camera to settle before anything is measured.
  show(300);
  EXPECT_NEAR(distance(), restingDistance(), 0.01);
  // 10 behind the turret's pivot, which is the hull's middle here.
  const auto at = anna().position();
  const std::vector<glm::dvec2> outline{
      {at.x - 5, at.y - 12}, {at.x + 5, at.y - 12}, {at.x + 5, at.y - 10}, {at.x - 5, at.y - 10}};
  auto* wall = world.physicalObject()->addWall(outline, {});
  // The same wall serves for both checks, and only its tag decides whether the camera minds it.
  wall->tag = BodyTag::LOW_WALL;
  show(3);
  EXPECT_NEAR(distance(), restingDistance(), 0.01) << "it looks over low ones";
  wall->tag = BodyTag::NORMAL_WALL;
  show(3);
  EXPECT_NEAR(distance(), 10, 0.01);
  world.physicalObject()->remove(*wall);
  // 17 frames are 0.57 s, still within the wait. Three more pass it, and the 15 after those are
  // half a second, in which 8 a second makes 4.
  show(17);
  EXPECT_NEAR(distance(), 10, 0.01) << "0.6 s";
  show(3);
  const double before = distance();
  show(15);
  EXPECT_NEAR(distance() - before, 4, 0.01) << "8 a second";
}

TEST_F(Seen, ShotsHitsAndBombsMoveTheCameraForAMoment) {
  show(300);
  const auto rest = camera().position();
  struct Row {
    int kind;
    glm::vec3 place;
    int frames;
    bool isSeen;
  };
  // A bomb right at the player is felt, and the same one 150 further off is not.
  const glm::vec3 here(anna().position().x, 0, anna().position().y);
  for (const auto& [kind, place, frames, isSeen] :
       {Row{FollowCamera::FIRE_SHAKE, {}, 4, true}, Row{FollowCamera::TANK_SHAKE, {1, 0, 3}, 4, true},
        Row{FollowCamera::BOMBER_SHAKE, here, 10, true},
        Row{FollowCamera::BOMBER_SHAKE, here + glm::vec3(150, 0, 0), 10, false}}) {
    camera().setCameraShake(kind, place);
    float most = 0;
    for (int i = 0; i < frames; ++i) {
      show();
      most = std::max(most, glm::distance(camera().position(), rest));
    }
    EXPECT_EQ(most > 0.02, isSeen) << kind;
    // One frame after its time a shake must be over, and the camera back where it was rather than
    // a little beside it.
    show();
    EXPECT_LT(glm::distance(camera().position(), rest), 0.001) << kind;
  }
}

TEST_F(Seen, TheScopeZoomsWithinItsLimitsAndLeavesALevelHorizon) {
  const auto& lens = *world.camera();
  const double scope = Configuration::SCOPE_FOV;
  camera().setFov(0.1);
  EXPECT_EQ(lens.fieldOfView(), line.net.config.BATTLE_FOV) << "only the scope zooms";
  anna().setScopeMode(true);
  EXPECT_EQ(lens.fieldOfView(), scope);
  // Requests are held between a quarter and five quarters of the scope's own field of view: 0.001
  // gives the lower end and 5 the upper.
  camera().setFov(0.001);
  EXPECT_EQ(lens.fieldOfView(), 0.25 * scope);
  camera().setFov(5);
  EXPECT_EQ(lens.fieldOfView(), 1.25 * scope);
  anna().displayObject().tankShake(1, 0);
  show(2);
  // The first column is the camera's right side. A height in it means that the horizon tilts.
  EXPECT_GT(std::abs(lens.getLocalToWorldTransform()[0].y), 0.0001) << "it rocks with the tank";
  anna().setScopeMode(false);
  show();
  EXPECT_EQ(lens.fieldOfView(), line.net.config.BATTLE_FOV);
  // A tilt taken along out of the scope would stay in the normal view, so it has to be gone after
  // one frame.
  EXPECT_NEAR(lens.getLocalToWorldTransform()[0].y, 0, 0.0001);
}

TEST_F(Seen, ADragRunsBackWithinASecond) {
  camera().isHorizontalLocked = true;
  camera().destYaw = 0.3;
  show();
  // While locked, the camera takes the wanted yaw in a single frame.
  EXPECT_DOUBLE_EQ(camera().yaw(), 0.3);
  camera().isHorizontalLocked = false;
  camera().yawVel = -0.3;
  show(15);
  EXPECT_NEAR(camera().yaw(), 0.15, 0.0001);
  // At 0.3 a second half of the yaw is gone after 15 frames. 31 frames would take off 0.31, more
  // than there was, so it has to stop at zero and not swing to the other side.
  show(16);
  EXPECT_EQ(camera().yaw(), 0);
}

TEST_F(Seen, NothingThatIsNoNumberReachesTheCamera) {
  show(30);
  // A standing tank's speed divided by this is 0 / 0. A comparison with such a number is false, so
  // the check below would fail if it got through.
  anna().tank().numbers.defaultLineAccFactor = 0;  // of which speeds are a share
  show(30);
  EXPECT_GT(distance(), 10);
  const auto before = camera().position();
  camera().setCameraShake(FollowCamera::TANK_SHAKE, glm::vec3(std::nan("")));
  show(2);
  // Equality is a strict test here, since what is no number does not even equal itself.
  EXPECT_EQ(camera().position(), before);
  show(10);
  EXPECT_GT(distance(), 10);
}

// -- tanks ----------------------------------------------------------------------------------------------

std::vector<std::string> names(const Pools& pools) {
  std::vector<std::string> all;
  // A multimap is sorted by name, so the result has a fixed order that ElementsAre can rely on.
  for (const auto& [name, place] : pools) all.push_back(name);
  return all;
}

TEST_F(Seen, NothingIsLeftOfATankThatIsGone) {
  EXPECT_THAT(names(pools), ElementsAre("tankShadow", "tankShadow"));
  // Starts the effects of types 0 to 10 on Bob, so that whatever they borrow has to be given back
  // when he goes.
  for (int type = 0; type <= 10; ++type) world.specialEffects().applyEffect(static_cast<uint32_t>(type), 2, {0, 0});
  bob().displayObject().handle3DHeadIconChanged(3, HEAD_ICON_TYPE::DIAMOND);
  bob().displayObject().fire();
  bob().setAlive(false);
  show();
  EXPECT_EQ(pools.count("tankBodyCrush"), 1u);
  EXPECT_EQ(pools.count("burning"), 2u) << "the wreck's own and that of a technology";
  bob().setDissmissed(true);
  EXPECT_EQ(pools.count("tankBodyCrush") + pools.count("tankTurretCrush"), 0u);
  // The wreck took its own fire along. The one that is left belongs to the effect and goes when
  // the player is removed.
  EXPECT_EQ(pools.count("burning"), 1u);
  world.removePlayer(2);
  // Those end by themselves.
  for (const char* once : {"exploding", "firing", "skill_boom"}) pools.erase(once);
  EXPECT_THAT(names(pools), ElementsAre("tankShadow"));
}

TEST_F(Seen, ShellsEndOnAShield) {
  tick();
  // Bob is 20 to the right, and Anna aims at him.
  anna().restoreMoveState([this] {
    MoveState state;
    state.setState(anna().position(), -std::numbers::pi / 2, 0);
    return state;
  }());
  show();
  const auto shoot = [this] {
    anna().displayObject().fire();
    // find() gives the first shell of the name, so an earlier one has to be gone before the next
    // shot. That is what the ten frames below are for.
    return pools.find("bullet")->second->scaleZ();
  };
  const double open = shoot();
  show(10);
  EXPECT_EQ(pools.count("bullet"), 0u);
  world.specialEffects().applyEffect(SPECIAL_EFFECT_TYPE::ELECTROMAGNETIC, 2, {0, 0});
  const double half = bob().tank().physical.bodyWidth() / 2;
  // Without the shield a shell runs up to the hull, half a width before Bob's middle. With it, it
  // ends 5 before the middle, so its way is shorter by the difference.
  EXPECT_NEAR(open - shoot(), 5 - half, 0.05);

  const auto burst = [this](double before) {
    pools.erase("hitting");
    anna().displayObject().explosion({bob().position().x - before, 2, bob().position().y});
    return pools.find("hitting")->second->x();
  };
  EXPECT_NEAR(burst(6), bob().position().x - 6, 0.01) << "it never reached the shield";
  // A burst 1 before Bob's middle lies inside the shield and is moved out to its edge at 5. The
  // one at 6 above stays where it was.
  EXPECT_NEAR(burst(1), bob().position().x - 5, 0.01);
}

TEST(Tracers, RunOutWithinAFifthOfASecond) {
  struct Row {
    double path, speed, length;
    int frames;
  };
  // Speed is the path over 0.2 s, but at least 300: 1000 gives 5000, while 30 would give 150 and
  // gets 300. The lengths fit a twelfth of the speed, at least 50 and at most the path: 5000 / 12
  // is 1250 / 3, and a path of 30 gives 30.
  for (const auto& [path, speed, length, frames] :
       {Row{30, 300, 30, 3}, Row{60, 300, 50, 6}, Row{600, 3000, 250, 6}, Row{1000, 5000, 1250.0 / 3, 6}}) {
    const NetWorld net;
    const GameplayWorld world(std::make_shared<Scene>());
    BulletLineDisplayObject tracer(world, {0, 2, 0}, {0, 2, path}, path);
    EXPECT_NEAR(tracer.speed(), speed, 0.001);
    EXPECT_NEAR(tracer.length(), length, 0.001);
    EXPECT_TRUE(tracer.update(frame)) << "it is seen at the muzzle first";
    int seen = 1;
    // Slightly less than a frame, so that rounding does not decide the end: six such steps make
    // 0.1998 s, just short of 0.2, and the seventh is past it.
    for (double before = tracer.length(); tracer.update(frame * 0.999); before = tracer.length(), ++seen) {
      EXPECT_LE(tracer.length(), before);
    }
    EXPECT_EQ(seen, frames + 1) << path;
  }
}

// -- technologies on the map ------------------------------------------------------------------------------

TEST_F(Seen, ABombEndsItsOwnWarningOrElseTheOldest) {
  auto& effects = world.specialEffects();
  const auto warnings = [this] {
    std::vector<float> places;
    const auto [first, last] = pools.equal_range("skill_boom_prepare");
    for (auto one = first; one != last; ++one) places.push_back(one->second->x());
    return places;
  };
  for (const double x : {1, 2, 3}) effects.applyEffect(SPECIAL_EFFECT_TYPE::BOMBER_PREPARE, -1, {x, 0});
  // A place that is no number gets no warning, and the three before it stay.
  effects.applyEffect(SPECIAL_EFFECT_TYPE::BOMBER_PREPARE, -1, {std::nan(""), 0});
  EXPECT_THAT(warnings(), UnorderedElementsAre(1, 2, 3));
  effects.applyEffect(SPECIAL_EFFECT_TYPE::BOMBER, -1, {2, 0});
  EXPECT_THAT(warnings(), UnorderedElementsAre(1, 3));
  // No warning lies at 500, so the oldest of the two left has to go, which is the one at 1.
  effects.applyEffect(SPECIAL_EFFECT_TYPE::BOMBER, -1, {500, 0});
  EXPECT_THAT(warnings(), UnorderedElementsAre(3));
  effects.unapplyEffect(SPECIAL_EFFECT_TYPE::BOMBER_PREPARE, 2, {500, 0});
  EXPECT_THAT(warnings(), ElementsAre()) << "a tank's warning takes one from the map";
  // Nothing is left to take away, and the call must cope with that.
  effects.unapplyEffect(SPECIAL_EFFECT_TYPE::BOMBER_PREPARE, -1, {0, 0});
}

TEST_F(Seen, ANearBombLightsTheScene) {
  show();
  const double x = anna().position().x, y = anna().position().y;
  // The light falls off evenly over 105: at 104 it is 1 - 104 / 105 = 0.0095, at 105 it is
  // nothing, and at the player itself it is full.
  for (const auto& [distance, strength] : {std::pair(104.0, 0.0095), {105.0, 0.0}, {0.0, 1.0}}) {
    // Put out first, or the light of the bomb before would count for this one.
    world.scene()->setBoomTime(0);
    world.specialEffects().applyEffect(SPECIAL_EFFECT_TYPE::BOMBER, -1, {x + distance, y});
    EXPECT_EQ(world.scene()->boomTime() > 0, strength > 0) << distance;
    if (strength == 0) continue;
    EXPECT_NEAR(world.scene()->bindings().number(Property::distance, 0), strength, 0.001);
  }
}

}  // namespace
}  // namespace karvo
