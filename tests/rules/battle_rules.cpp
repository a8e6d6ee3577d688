/*
 * Checks battle rules as plain numbers: driving, turret, impacts, firing, effects, aiming, clocks,
 * map files and tank tables. The fixture owns a physics world and tanks with round figures, so
 * that expected values can be worked out by hand. A test puts tanks in place with add(), moves one
 * of them a frame at a time with step(), or sets speeds and places directly and reads back the
 * result. The tests after the fixture's own need no physics world and call the clocks, parsers and
 * tables directly.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <numbers>

#include "base/Application.h"
#include "rules/BattleAim.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "rules/Tank.h"
#include "rules/TurnAccumulator.h"
#include "system/Json.h"
#include "system/Physics.h"
#include "system/Xml.h"

namespace karvo {
namespace {

using std::numbers::pi;
constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;

class BattleRules : public testing::Test {
 protected:
  // The reference stays good while more tanks are added, since each tank lives on the heap and
  // only its pointer moves when the vectors grow. At angle 0 the hull looks along +y.
  Tank& add(uint32_t id, uint32_t team, glm::dvec2 position, double angle = 0, uint32_t ammo = 1) {
    TankInfo info;
    info.tankAmmo = ammo;
    auto& tank = *owned.emplace_back(std::make_unique<Tank>(world, id, team, info, nullptr));
    auto& numbers = tank.numbers;
    // These are defaults only. reset2DefaultValue() carries them into the working values, so a
    // test that changes a default later has to call it again.
    numbers.defaultHP = 1000;
    numbers.defaultFireDamage = 200;
    numbers.defaultFireCoolDownFrames = 30;
    numbers.defaultLineAccFactor = 15;
    numbers.defaultAngAccFactor = 0.9;
    numbers.defaultTurretAccFactor = 1.5;
    numbers.reset2DefaultValue();
    tank.setActive(true);
    MoveState state;
    state.setState(position, angle, 0);
    tank.restoreMoveState(state);
    tanks.push_back(&tank);
    return tank;
  }
  // One frame for one tank, in the order drive(), stepTanks(), finishDrive(). The rest are handed
  // over as the others and not driven, so moving two tanks takes two calls per frame.
  void step(Tank& tank, int x, int y, bool isQuick = false) {
    tank.drive(dt, x, y);
    Tank* one[] = {&tank};
    std::vector<Tank*> others;
    for (auto* other : tanks) {
      if (other != &tank) others.push_back(other);
    }
    stepTanks(world, one, others, dt, isQuick);
    tank.finishDrive();
  }

  // Declared before the tanks so that it is destroyed after them, as they were made with a
  // reference to it.
  PhysicsWorld world;
  std::vector<std::unique_ptr<Tank>> owned;
  std::vector<Tank*> tanks;
};

// Full throttle of 30 gives the acceleration 15, and damping takes 1.25 * dt of the speed each
// frame. The speed settles where v = (v + 15 * dt) * (1 - 1.25 * dt), so at 12 * (1 - 1.25 * dt).
// With 15 frames a second that is 12 * 0.9167 = 11.
TEST_F(BattleRules, TopSpeedIsTheSameInBothKindsOfStep) {
  auto& real = add(1, 0, {0, 0});
  auto& quick = add(2, 0, {50, 0});
  for (int i = 0; i < 300; ++i) {
    step(real, 0, 30);
    step(quick, 0, 30, true);
  }
  EXPECT_NEAR(real.physical.velocity().y, 11.0, 0.01);
  EXPECT_NEAR(quick.physical.velocity().y, 11.0, 0.01);
  EXPECT_NEAR(real.physical.position().y, quick.physical.position().y, 0.05);
  step(real, 0, 0);
  EXPECT_EQ(real.physical.velocity().y, 0);  // no throttle, no coasting
}

// A throttle of 1 would give 15 * 1 / 30 = 0.5, but outside the scope the acceleration is raised
// to at least 2. In scope mode the plain 0.5 applies, which leaves room for fine movement.
TEST_F(BattleRules, TheWeakestThrottleAndTheScope) {
  auto& tank = add(1, 0, {0, 0});
  step(tank, 0, 1);  // 15 / 30 would be 0.5
  EXPECT_NEAR(tank.physical.velocity().y, 2 * dt * (1 - 1.25 * dt), 1e-4);
  // Back to rest, or the speed of the first step would be carried into the second figure.
  tank.physical.body().setVelocity({0, 0});
  tank.scopeMode = true;
  step(tank, 0, 1);
  EXPECT_NEAR(tank.physical.velocity().y, 0.5 * dt * (1 - 1.25 * dt), 1e-4);
}

// The turret's angle is relative to the hull. While the hull turns by some amount the turret turns
// back by the same, so their sum, the aim in the world, holds in each frame until the hull has
// taken over the whole 0.3.
TEST_F(BattleRules, TheHullTurnsUnderTheTurretAndStopsExactlyThere) {
  auto& tank = add(1, 0, {0, 0});
  tank.turret.setAngle(0.3);
  const double aim = 0.3;
  for (int i = 0; i < 60; ++i) {
    step(tank, 0, 30);
    EXPECT_NEAR(tank.physical.angle() + tank.turret.angle(), aim, 1e-5);
  }
  EXPECT_NEAR(tank.physical.angle(), aim, 1e-5);
  // Compared exactly: the last turn must land on zero and not swing around it by a rounding error.
  EXPECT_EQ(tank.turret.angle(), 0);

  // With the turret over the back it drives backwards, the way the turret points.
  auto& reverse = add(2, 0, {50, 0});
  reverse.turret.setAngle(pi);
  reverse.turret.step(dt);
  step(reverse, 0, 30);
  EXPECT_LT(reverse.physical.velocity().y, 0);
}

// A direction at the world angle a is (-sin a, cos a). Hull and turret add up to pi here, so the
// turret looks along (0, -1) with its right side at (-1, 0), while line acceleration still follows
// the hull along -x.
TEST_F(BattleRules, AccelerationsAndFirePointsFollowTheHull) {
  auto& tank = add(1, 0, {10, 20}, pi / 2);  // it looks along -x
  tank.turretOffset = 3;
  tank.turret.setAngle(pi / 2);
  EXPECT_NEAR(glm::distance(tank.getTurretForwardDir(), {0, -1}), 0, 1e-6);
  EXPECT_NEAR(glm::distance(tank.getTurretRightDir(), {-1, 0}), 0, 1e-6);
  tank.physical.applyLineAcceleration(4);
  // Spin loses dt of itself per frame where line speed loses 1.25 * dt, hence the different
  // factors in the two checks below.
  tank.physical.body().setSpin(0.5 * dt);
  tank.physical.fakeStep(dt);
  EXPECT_NEAR(tank.physical.velocity().x, -4 * dt * (1 - 1.25 * dt), 1e-5);
  EXPECT_NEAR(tank.physical.body().spin(), 0.5 * dt * (1 - dt), 1e-6);

  // Stands on the path of the third ray below. The end point is pure geometry, so this tank must
  // not shorten it.
  add(2, 0, {50, 20});
  MoveState state;
  state.setState({10, 20}, pi / 2, 0);
  tank.restoreMoveState(state);
  // The turret sits 3 ahead of the hull's centre, at (10 - 3, 20) = (7, 20), and the ray is 1000
  // long. Angle 0 follows the hull to 7 - 1000 = -993; a quarter turn leads to 20 - 1000 = -980.
  const std::pair<double, glm::dvec2> ends[] = {{0, {-993, 20}}, {pi / 2, {7, -980}}, {pi, {1007, 20}}};
  for (const auto& [angle, end] : ends) {
    const auto point = tank.physical.getFireEndPointWithAng(angle);
    EXPECT_NEAR(glm::distance(point, end), 0, 0.01) << angle;
  }
}

// Volume is the speed along the contact normal as a share of the top speed. Against a wall 7.5 /
// 15 gives 0.5, while 4.25 / 15, about 0.28, is too weak to be heard. The sideways 9 doesn't
// count.
TEST_F(BattleRules, ImpactsAreHeardFromAShareOfTheTopSpeed) {
  auto& a = add(1, 0, {0, 0}).physical.body();
  auto& b = add(2, 0, {0, 20}).physical.body();
  auto& wall = *createWalls(world, {{{{-5, 40}, {5, 40}, {5, 41}, {-5, 41}}, WallKind::High}}).at(0);
  // The speeds belong to the tanks a and b, whichever order the bodies are passed in. value()
  // throws when there is no impact, so a silent one must still give a result with volume 0.
  const auto heard = [&](PhysicsBody& first, PhysicsBody& second, glm::dvec2 va, glm::dvec2 vb) {
    a.setVelocity(va);
    b.setVelocity(vb);
    return impactOf({&first, &second, {1, 2}, {0, 1}}).value();
  };
  EXPECT_FALSE(impactOf({&wall, &wall, {}, {0, 1}}));
  EXPECT_EQ(heard(wall, a, {0, 0}, {0, 0}).sound, std::string("wall_impact"));
  EXPECT_EQ(heard(a, b, {0, 0}, {0, 0}).sound, std::string("tank_impact"));
  // The top speed is 15 for each tank.
  EXPECT_EQ(heard(a, wall, {9, 4.25}, {0, 0}).volume, 0);
  EXPECT_EQ(heard(wall, a, {0, -7.5}, {0, 0}).volume, 0.5);
  EXPECT_EQ(heard(a, wall, {0, 30}, {0, 0}).volume, 2);
  EXPECT_EQ(heard(a, b, {0, 15}, {0, -15}).volume, 0);  // head-on at the same speed
  // Between two tanks both top speeds are added: 15 / (15 + 15) = 0.5. By the same rule the 7
  // below is 7 / 30, about 0.23, and stays silent.
  EXPECT_EQ(heard(a, b, {0, 15}, {0, 0}).volume, 0.5);
  EXPECT_EQ(heard(b, a, {0, 7}, {0, 0}).volume, 0);
}

TEST_F(BattleRules, TurretHeadAndMinimumSpeed) {
  auto& turret = add(1, 0, {0, 0}).turret;
  turret.applyJoysick(0);
  EXPECT_EQ(turret.vel(), 0);
  // Any push at all turns the turret at 0.1 or more; only a true zero stands still.
  turret.applyJoysick(0.001);
  EXPECT_EQ(turret.vel(), 0.1);
  // The head is either 0 or pi, whichever half the turret points to. Both borders, pi / 2 and 3 *
  // pi / 2, belong to the front.
  const std::pair<double, double> heads[] = {{pi / 2, 0}, {3 * pi / 2, 0}, {3 * pi / 2 - 0.001, pi}, {pi, pi}};
  for (const auto& [angle, head] : heads) {
    MoveState state;
    state.turretAng = angle;
    turret.restoreMoveState(state);
    EXPECT_EQ(turret.headAng(), head) << angle;
  }
  // A remaining angle too large for one frame gives the capped control and the smaller angle it
  // covers. With nothing left to turn there is no value at all.
  const auto far = turret.getControlValueFrom(1000);
  EXPECT_DOUBLE_EQ(far->control, 2000 / 30.0);
  EXPECT_LT(far->ang, 1000);
  EXPECT_FALSE(turret.getControlValueFrom(0));
}

// With 2 rounds each shot adds 30 / 2 = 15 frames of cooldown, and the next may go once no more
// than 15 are left. The first shot leaves 15 and one update makes it 14; the second brings it to
// 29, so 14 updates have to pass.
TEST_F(BattleRules, FiringBudget) {
  auto& numbers = add(1, 0, {0, 0}, 0, 2).numbers;
  EXPECT_TRUE(numbers.canFire());
  numbers.fire();
  numbers.update();
  EXPECT_TRUE(numbers.canFire());
  numbers.fire();
  int waited = 0;
  while (!numbers.canFire()) numbers.update(), ++waited;
  EXPECT_EQ(waited, 14);  // 29 owed, and 15 let the next one go

  auto& odd = add(2, 0, {50, 0}, 0, 2).numbers;
  odd.defaultFireCoolDownFrames = 31;
  odd.reset2DefaultValue();
  // 31 / 2 is 15.5, which goes up to whole frames.
  EXPECT_EQ(odd.getFireCoolDownFramesPerFire(), 16);

  // Nothing divides by what a server left at zero.
  auto& broken = add(3, 0, {90, 0}, 0, 0).numbers;
  broken.defaultFireCoolDownFrames = 0;
  broken.reset2DefaultValue();
  EXPECT_TRUE(broken.canFire());
  broken.fire();
  broken.applyEffect(EFFECT_TYPE::COOLANT, 1, 0, 10, 10);
  EXPECT_GE(broken.fireCoolDownFrames(), 1);
}

TEST_F(BattleRules, EffectsAndItems) {
  auto& tank = add(1, 0, {0, 0});
  auto& numbers = tank.numbers;
  numbers.hitted(500, 7, true);
  EXPECT_EQ(numbers.HP(), 500u);
  EXPECT_EQ(numbers.errorDegree(), 2);
  // The share is taken of the full 1000, not of the 500 left: 500 + 0.25 * 1000 = 750.
  numbers.applyEffect(EFFECT_TYPE::MEDICAL, 0.25, 0, 0, 0);
  EXPECT_EQ(numbers.HP(), 750u);
  // HP() is unsigned, so without the stop at zero a negative value would turn into a huge one.
  numbers.setHP(-5);
  EXPECT_EQ(numbers.HP(), 0u);

  numbers.fire();
  // A strength of 1 halves both the frames still owed and the length of later cooldowns: 30 / (1 +
  // 1) = 15.
  numbers.applyEffect(EFFECT_TYPE::COOLANT, 1, 0, 100, 100);
  EXPECT_EQ(numbers.fireCoolDownFrames(), 15);
  EXPECT_EQ(numbers.fireOverheatingFrames(), 15);
  // A second, weaker coolant must not touch the cooldown that is already running.
  numbers.applyEffect(EFFECT_TYPE::COOLANT, 0.5, 0, 100, 100);
  EXPECT_EQ(numbers.fireCoolDownFrames(), 15);
  numbers.unapplyEffect(EFFECT_TYPE::COOLANT);
  EXPECT_EQ(numbers.fireOverheatingFrames(), 30);

  numbers.n2o();
  EXPECT_TRUE(numbers.isN2OStartup());
  // The boost has two stages: three times the acceleration at startup, 3 * 15 = 45, over a lasting
  // factor of 1.5 * 15 = 22.5. Startup is over by 22 updates, the whole effect by 150.
  EXPECT_EQ(numbers.N2OStartupLineAcc(), 45);
  EXPECT_EQ(numbers.lineAccFactor, 22.5);
  for (int i = 0; i < 22; ++i) numbers.updateEffect();
  EXPECT_FALSE(numbers.isN2OStartup());
  for (int i = 0; i < 128; ++i) numbers.updateEffect();
  EXPECT_EQ(numbers.lineAccFactor, 15);

  EXPECT_THROW(numbers.applyEffect(6, 1, 1, 1, 1), std::invalid_argument);
  // Taking away an unknown effect is harmless, while applying one throws.
  numbers.unapplyEffect(1000);
  EXPECT_THROW(numbers.applyItem(3, 1), std::invalid_argument);
  numbers.applyItem(ITEM_TYPE::MINE, 2);
  numbers.unapplyItem(ITEM_TYPE::MINE, 2);
  EXPECT_FALSE(numbers.haveMine());

  // A paid rebirth keeps what runs.
  numbers.n2o();
  numbers.reset2DefaultValue(true);
  EXPECT_EQ(numbers.lineAccFactor, 22.5);
  numbers.reset2DefaultValue();
  EXPECT_EQ(numbers.lineAccFactor, 15);
}

TEST_F(BattleRules, HitAddition) {
  // The result depends on the distance as a share of the second argument. 0.4 / 4 = 0.1 gives 1.5,
  // shares of 1 and 1.5 both give 0.5, and just past 1.5 the addition drops to nothing.
  const std::pair<double, double> cases[] = {{0, 2}, {4, 0.5}, {6, 0.5}, {6.0001, 0}, {0.4, 1.5}};
  for (const auto& [distance, addition] : cases) {
    EXPECT_NEAR(PlayerNumericalObject::getHitAddition(distance, 4), addition, 1e-9) << distance;
  }
}

// The straight fire line misses the enemy at x = 3.5, yet the shot itself bends and hits. The
// walls added later are wide enough to cross both the straight and the bent path.
TEST_F(BattleRules, ShotsStopAtWallsAndBendTowardsEnemies) {
  auto& shooter = add(1, 1, {0, 0});
  auto& enemy = add(2, 2, {3.5, 60});
  auto& friendly = add(3, 1, {0, 100});
  EXPECT_FALSE(BattleAim::detectTarget(shooter, tanks, shooter.physical.getFireStartPoint(),
                                       shooter.physical.getFireEndPoint()));
  auto shot = BattleAim::detectFireCollision(shooter, tanks, world);
  EXPECT_EQ(shot.targetPlayer, &enemy);          // within three degrees of the gun
  enemy.physical.body().setPlace({2.5, 60}, 0);  // half a unit beside the fire line
  const auto sight = BattleAim::takeAim(shooter, tanks);
  ASSERT_TRUE(sight);
  EXPECT_EQ(sight->hitPlayer, &enemy);
  // The last argument limits how far aside a target may be, and this one is too narrow for the
  // half unit.
  EXPECT_FALSE(BattleAim::takeAim(shooter, tanks, 0.001));
  enemy.physical.body().setPlace({3.5, 60}, 0);

  const auto wall = [&](double y, WallKind kind) {
    return createWalls(world, {{{{-5, y}, {8, y}, {8, y + 1}, {-5, y + 1}}, kind}}).at(0);
  };
  wall(20, WallKind::Low);
  EXPECT_EQ(BattleAim::detectFireCollision(shooter, tanks, world).targetPlayer, &enemy);
  // The low wall at 20 lets shots over. This one is of kind Normal, which is enough to stop them
  // at its near side, y = 30.
  auto* high = wall(30, WallKind::Normal);
  shot = BattleAim::detectFireCollision(shooter, tanks, world);
  EXPECT_EQ(shot.body, high);
  EXPECT_NEAR(shot.point.y, 30, 0.1);
  EXPECT_TRUE(BattleAim::detectWall(world, {0, 0}, {0, 50}, true));
  // With false neither the low nor the normal wall counts; with true something on the same line
  // does.
  EXPECT_FALSE(BattleAim::detectWall(world, {0, 0}, {0, 50}, false));
  EXPECT_FALSE(BattleAim::detectTargetVisible(world, {0, 0}, {0, 50}));
  EXPECT_TRUE(BattleAim::detectTargetVisible(world, {0, 0}, {0, 29}));  // a low wall hides nothing
  world.remove(*high);

  // A dead tank no longer draws the shot, which now runs straight on to the friendly tank at y =
  // 100. Team mates do stop a shot.
  enemy.isAlive = false;
  shot = BattleAim::detectFireCollision(shooter, tanks, world);
  EXPECT_EQ(shot.targetPlayer, &friendly);
  EXPECT_TRUE(BattleAim::isSameTeam(shooter, friendly));
  // Team 0 means no team: two tanks that both carry it are not on the same side.
  EXPECT_FALSE(BattleAim::isSameTeam(add(8, 0, {200, 0}), add(9, 0, {220, 0})));
}

// The position may be off by up to 0.25, the limit included. Turret angles are compared around the
// circle, so 0.01 and 2 * pi - 0.01 are only 0.02 apart.
TEST_F(BattleRules, MoveErrors) {
  MoveState a, b;
  b.pos = {0.25, 0};
  EXPECT_TRUE(moveErrorAccepted(a, b));
  b.pos = {0.2501, 0};
  EXPECT_FALSE(moveErrorAccepted(a, b));
  b = {};
  a.turretAng = 0.01, b.turretAng = 2 * pi - 0.01;
  EXPECT_TRUE(moveErrorAccepted(a, b));
  b.ang = 2 * pi;  // the hull's angle is compared as it is
  EXPECT_FALSE(moveErrorAccepted(a, b));
}

TEST_F(BattleRules, PhysicsRefusesWhatWouldAbort) {
  const double nan = std::nan("");
  // In turn: points on one line, the same point three times, a coordinate that is no number, two
  // points, none. Each must be refused with a null pointer.
  const std::vector<std::vector<glm::dvec2>> outlines = {
      {{0, 0}, {1, 0}, {2, 0}}, {{0, 0}, {0, 0}, {0, 0}}, {{0, 0}, {1, 0}, {nan, 1}}, {{0, 0}, {1, 1}}, {}};
  for (const auto& outline : outlines) EXPECT_EQ(world.addWall(outline, {}), nullptr);
  std::vector<glm::dvec2> circle;
  for (int i = 0; i < 40; ++i) circle.push_back({10 * std::cos(i * pi / 20), 10 * std::sin(i * pi / 20)});
  ASSERT_NE(world.addWall(circle, {}), nullptr);
  PhysicsHit hit;
  for (int i = 0; i < 40; ++i) {  // no gap between its pieces
    // The step of 0.157 is close to pi / 20, so the rays meet the ring near its corners, where
    // pieces could leave a gap. Flat sides lie up to 10 * (1 - cos(pi / 40)), about 0.03, inside
    // the circle, within the 0.05 allowed.
    const glm::dvec2 far{30 * std::cos(i * 0.157), 30 * std::sin(i * 0.157)};
    ASSERT_TRUE(world.castRay(
        far, {0, 0}, [](const auto&) { return true; }, hit));
    EXPECT_NEAR(std::hypot(hit.point.x, hit.point.y), 10, 0.05);
  }
  auto& tank = add(1, 0, {20, 20});
  MoveState state;
  // Values that are not finite or far out of range must leave the tank near where it stood, even
  // with a turn input far above 30.
  state.pos = {nan, 1e300};
  state.lineVel = {std::numeric_limits<double>::infinity(), 0};
  tank.restoreMoveState(state);
  step(tank, 2000, 30);
  EXPECT_NEAR(tank.physical.position().x, 20, 1);
}

// Holding 30 builds up in shrinking steps and reaches the full value only with the 50th frame.
// Changing sides starts afresh at -2 instead of counting down from 30, and letting go gives 0 at
// once.
TEST(TurnAccumulator, TurnsFasterTheLongerItIsHeld) {
  TurnAccumulator held;
  std::vector<int> x;
  for (int i = 0; i < 50; ++i) x.push_back(held.accX(30, dt));
  EXPECT_THAT(std::vector<int>(x.begin(), x.begin() + 10), testing::ElementsAre(2, 4, 6, 8, 9, 11, 12, 13, 14, 15));
  EXPECT_EQ(x[14], 20);
  EXPECT_EQ(x[48], 29);
  EXPECT_EQ(x[49], 30);
  EXPECT_EQ(held.accX(-30, dt), -2);
  EXPECT_EQ(held.accX(0, dt), 0);
}

// The local frame is kept within the length of the game, which is 0 until set. The remote clock
// may go on only when the expected command frame is ahead of it: at 9 with 9 expected it waits,
// with 12 it runs. A remote clock ahead of the local one makes lag() throw.
TEST(NetworkFrameSync, TheRemoteClockWaitsForCommands) {
  NetworkFrameSync clocks;
  clocks.setLocalGameFrame(10);
  EXPECT_EQ(clocks.localGameFrame(), 0);  // the length is not known yet
  clocks.gameTotalFrames = 900;
  clocks.setLocalGameFrame(1000);
  EXPECT_EQ(clocks.localGameFrame(), 900);
  clocks.setLocalGameFrame(12);
  clocks.setRemoteGameFrame(9);
  clocks.expectedCmdFame = 9;
  EXPECT_FALSE(clocks.remoteNotFasterThanLocal());
  clocks.expectedCmdFame = 12;
  EXPECT_TRUE(clocks.remoteNotFasterThanLocal());
  clocks.setRemoteGameFrame(13);
  EXPECT_THROW((void)clocks.lag(), std::invalid_argument);
}

// Adds the red box that sets the scale of the map. Its centre (105, 205) becomes the origin, 10
// SVG units make one world unit and y is turned upwards, so the point (125, 185) becomes (2, 2).
CollisionMap parse(const std::string& shapes) {
  const std::string text =
      "<svg xmlns='http://www.w3.org/2000/svg'><g><polygon fill='#FF0000' points='100,200 110,200 110,210 100,210'/>" +
      shapes + "</g></svg>";
  return SvgParser::parseSVG(*parseXml(text));
}

TEST(SvgMap, PointsPathsAndColours) {
  auto map = parse(
      "<polygon fill='#FFFF00' points='115,205 111,203 111,207'/>"
      "<rect fill='#FFFFFF' x='0' y='0' width='9' height='9'/>"
      "<path fill='#0000FF' d='M105,205L125,205l0,-20z M125 185 l10,0 0-10z'/>"
      "<path fill='#00FFFF' d='M105 205H10 20 30V100z'/>"
      "<polyline fill='#ff0000' points='105,205 115,205 115,195 7'/>"
      "<polygon fill='#00FF00' points='125,185 135,185 135,175 125,175'/>"
      "<polygon fill='#CF3E23' points='125,185 135,185 135,175'/>");
  ASSERT_EQ(map.playerSpawnPoints.size(), 1u);
  EXPECT_EQ(map.playerSpawnPoints[0].team, SpawnPoint::RED_TEAM);
  // The middle of the extent counts, not the mean of the corners: (111 + 115) / 2 = 113, and (113
  // - 105) / 10 = 0.8. The tip points to +x, which is the angle -pi / 2.
  EXPECT_NEAR(map.playerSpawnPoints[0].position.x, 0.8, 1e-9);
  EXPECT_NEAR(map.playerSpawnPoints[0].angle, -pi / 2, 1e-9);
  EXPECT_EQ(map.propSpawnPoints[0].name, "PropsSpawnPoint_0");
  EXPECT_NEAR(map.propSpawnPoints[0].position.x, 2.5, 1e-9);
  ASSERT_EQ(map.walls.size(), 3u);
  EXPECT_EQ(map.walls[0].kind, WallKind::High);  // lower-case digits are no standard box
  EXPECT_EQ(map.walls[1].kind, WallKind::Low);
  // Only the last outline of an element counts, and it starts at the SVG point (125, 185).
  EXPECT_THAT(map.walls[1].outline, testing::Contains(glm::dvec2(2, 2)));
  EXPECT_EQ(map.walls[2].outline.size(), 3u);
}

// Fewer than three points, or points on one line, have neither winding nor convexity. The concave
// case has its last corner (3, 1) pushed in below the diagonal from (4, 4) to (0, 0).
TEST(SvgMap, OutlinesOfEachShape) {
  const struct {
    std::vector<glm::dvec2> points;
    Winding winding;
    Convexity convexity;
  } cases[] = {
      {{{0, 0}, {2, 0}, {2, 2}, {0, 2}}, Winding::CounterClockwise, Convexity::Convex},
      {{{0, 2}, {2, 2}, {2, 0}, {0, 0}}, Winding::Clockwise, Convexity::Convex},
      {{{0, 0}, {4, 0}, {4, 4}, {3, 1}}, Winding::CounterClockwise, Convexity::Concave},
      {{{0, 0}, {1, 1}, {2, 2}}, Winding::None, Convexity::None},
      {{{0, 0}, {1, 0}}, Winding::None, Convexity::None},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(windingOf(one.points), one.winding) << one.points.size();
    EXPECT_EQ(convexityOf(one.points), one.convexity) << one.points.size();
  }
}

TEST(SvgMap, CurvesAndRefusals) {
  EXPECT_EQ(parseCurve({0, 0}, {0, 1}, {1, 1}, {1, 0}, 2).size(), 2u);
  const auto curve = parseCurve({0, 0}, {0, 1}, {1, 1}, {1, 0}, 4);
  // This is the curve at t = 0.5: x = 3 * 0.5 * 0.25 + 0.125 = 0.5 and y = 0.375 + 0.375 = 0.75.
  // The last point is exactly the end, so that outlines close.
  EXPECT_NEAR(curve[2].x, 0.5, 1e-12);
  EXPECT_NEAR(curve[2].y, 0.75, 1e-12);
  EXPECT_EQ(curve[3], glm::dvec2(1, 0));
  EXPECT_THROW(parse("<path fill='#FFFFFF' d='M0 0Q1 1 2 2z'/>"), std::invalid_argument);
  EXPECT_THROW(SvgParser::parseSVG(*parseXml("<svg/>")), std::invalid_argument);
  // A red box without height can't give a scale, so it is refused just like a missing one.
  EXPECT_THROW(SvgParser::parseSVG(*parseXml("<svg><path fill='#FF0000' d='M0 0L1 0L2 0z'/></svg>")),
               std::invalid_argument);
}

// Ids may come as text or as numbers: the pattern "3" is found under 3. Names and textures that
// lead out of their folder become empty, while the entry itself stays.
TEST(TankInfoManager, ReadsModelsAndRefusesPaths) {
  Application app;
  auto& manager = *TankInfoManager::instance();
  const auto models = parseJson(R"([
    {"model_id":1,"name":"scout","body_width":"4","body_length":8,"turret_position":"1*2*3","gun_position":"4*5*6",
     "specular_color":"200*200*210*0.5*255*215*0*0.8*255*255*255*1"},
    {"model_id":2,"name":"../../etc"}])");
  const auto patterns =
      parseJson(R"([{"model_id":"3","texture":"pattern/sand.atf","color_r":"FF8000"},{"model_id":4,"texture":""}])");
  const auto decals = parseJson(R"([{"model_id":5,"texture":"../x.atf"}])");
  manager.init(models->list(), patterns->list(), decals->list());
  const auto* scout = manager.getTankModelInfo(1);
  EXPECT_EQ(scout->turretPosition, glm::vec4(0, 5, 3, 1));
  EXPECT_EQ(scout->trackPosition, glm::vec4(-1, 1.25, 2, 1));
  EXPECT_EQ(scout->gunBarrelPosition, glm::vec4(0, 5, 4.5, 1));
  // Colours come in groups of four, and the gold one is the second group, so its green is 215.
  EXPECT_NEAR(scout->specularColorGold->g, 215 / 255.0, 1e-6);
  EXPECT_FALSE(scout->diffuseColorGold);
  EXPECT_EQ(manager.getTankModelInfo(2)->name, "");
  // The six hex digits move up by one byte: 0xFF8000 becomes 0xFF800000.
  EXPECT_EQ(manager.getTankPatternInfo(3)->patternColorR, 0xFF800000u);
  EXPECT_EQ(manager.getTankDecalInfo(5)->decalMap, "");
  // Both forms stay loaded, or the one that goes takes the other's texture along.
  const auto files = manager.getTankUrlList(1, 4, 99);
  EXPECT_EQ(files.size(), 6u);
  EXPECT_TRUE(std::ranges::count(files, scout->tankTurretFarModel()));
  EXPECT_EQ(manager.getTankUrlList(1, 3, 99).back(), "assets/image/tank/pattern/sand.atf");
  // The unknown model adds no files and the refused decal has none, which leaves the texture of
  // pattern 3.
  EXPECT_EQ(manager.getTankUrlList(77, 3, 5).size(), 1u);
}

}  // namespace
}  // namespace karvo
