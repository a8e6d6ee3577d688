/*
 * Plays battles on the town map inside the process, advancing them with tick() instead of a clock.
 * Battles among robots run to their end and are judged by their result rows and by a Report that
 * looks on after each frame. The BattlePlayer fixture adds a connected player: its messages go in
 * through receive, and whatever the battle sends back lands in a callback that records names, the
 * start frame and corrections. Fixed seeds make the runs repeatable.
 */
#include "server/battle/Battle.h"

#include <gmock/gmock.h>

#include <glm/geometric.hpp>
#include <limits>

#include "framework/net/NetPackager.h"
#include "game/rules/MapInfo.h"
#include "game/rules/NetworkFrameSync.h"
#include "net/packet/Battle.h"
#include "server/battle/Battlefield.h"
#include "server/battle/Report.h"

namespace karvo {
namespace {

// Loaded on the first call and then shared by the battles, which is possible because they see it
// as const.
std::shared_ptr<const Battlefield> town() {
  static const auto field = Battlefield::load(KARVO_ROOT "/tests/fixtures/maps/town.svg");
  return field;
}

Fighter fighter(const std::string& name, uint32_t role = 0, uint32_t team = 0) {
  Fighter who;
  who.nickname = name;
  who.role_id = role;
  who.team = team;
  return who;
}

struct RobotBattle {
  // battle must stay declared before report, which is constructed with a reference to it.
  Battle battle;
  Report report{battle};
  explicit RobotBattle(int type, uint32_t seed)
      : battle({.type = type, .totalFrames = 120 * 15, .deathMatchTarget = type == 9 ? 10u : 0u, .seed = seed}, town(),
               nullptr) {
    for (uint32_t i = 0; i < 10; ++i) {
      // Type 0 leaves everybody in team 0. Other types alternate between teams 1 and 2, five
      // robots each. Skills go round 0, 1, 2, so four robots have skill 0 and three each have the
      // others.
      battle.addRobot(fighter("r" + std::to_string(i), 0, type ? 1 + i % 2 : 0), static_cast<RobotSkill>(i % 3));
    }
    // The report watches after every tick, since it counts frames and would miss those in between.
    while (!battle.isOver()) {
      battle.tick();
      report.watch();
    }
  }
};

TEST(Battle, RobotsFightAndNeverGetStuck) {
  for (const int type : {0, 1, 9}) {
    for (uint32_t seed = 1; seed <= 4; ++seed) {
      const RobotBattle run(type, seed);
      int kills = 0, deaths = 0;
      // Each death has to be credited as exactly one kill, so the two sums over all rows agree.
      for (const auto& row : run.battle.results()) kills += row.kills, deaths += row.deaths;
      EXPECT_EQ(kills, deaths);
      EXPECT_GT(kills, 5) << type << " " << seed;
      EXPECT_EQ(run.report.framesInWalls(), 0);
      EXPECT_LT(run.report.longestStuck(), 12 * 15) << type << " " << seed;
    }
  }
}

// Positions are compared exactly, not within a tolerance. Any random number or time that does not
// come from the seed would show up here.
TEST(Battle, TheSameSeedGivesTheSameBattle) {
  const RobotBattle a(0, 7), b(0, 7);
  ASSERT_EQ(a.battle.tanks().size(), b.battle.tanks().size());
  for (size_t i = 0; i < a.battle.tanks().size(); ++i) {
    EXPECT_EQ(a.battle.tanks()[i]->physical.position(), b.battle.tanks()[i]->physical.position());
    EXPECT_EQ(a.battle.results()[i].score, b.battle.results()[i].score);
  }
}

// A player whose client sends what the test wants, in the wire's own messages.
class BattlePlayer : public testing::Test {
 protected:
  BattlePlayer() {
    // Both tanks are added before connect, because connect already sends the opening messages and
    // these describe the tanks present.
    id = battle.addPlayer(fighter("player", 5));
    other = battle.addRobot(fighter("robot"), RobotSkill::Recruit);
    // canPay is good for one payment: exchange clears it as it is read. The role is compared
    // first, so a request for another role does not use it up.
    battle.payForRebirth = [this](uint32_t role) { return role == 5 && std::exchange(canPay, false); };
    battle.connect(id, [this](const XMO_Interface& message) {
      log.push_back(message.kind().name);
      // The cast yields null for other kinds of message, so each kind only touches its own field.
      if (const auto* game = as<XMO_BC_DynamicGameInfo>(&message)) startFrame = static_cast<int32_t>(game->localFrame);
      if (const auto* fix = as<XMO_BC_PlayerMoveCorrect>(&message))
        corrections.push_back(NetPackager::unpackMoveState(*fix));
    });
  }
  void start() {
    // Lets some frames pass before the player starts, so that the start frame reported to it is
    // not simply the first one.
    for (int i = 0; i < 5; ++i) battle.tick();
    battle.receive(id, XMO_BC_PlayerStartGame());
  }
  // Packs a single command the way a client would, so that tests also go through the packing and
  // unpacking of the wire format.
  void send(UserCmd command) {
    UserCmds one;
    one.addUserCmd(std::move(command));
    battle.receive(id, *NetPackager::packPlayerUserCmds(id, one));
  }
  int count(const std::string& name) const { return static_cast<int>(std::count(log.begin(), log.end(), name)); }
  Tank& tank() { return *battle.tank(id); }

  Battle battle{{.totalFrames = 3000, .rebornPayMoney = 5, .seed = 3}, town(), nullptr};
  uint32_t id = 0;
  uint32_t other = 0;
  int32_t startFrame = -1;
  bool canPay = false;
  std::vector<std::string> log;
  std::vector<MoveState> corrections;
};

TEST_F(BattlePlayer, OpensInOrder) {
  // Nothing has ticked yet; all this comes from connect. StaticPlayerInfo appears twice, once for
  // the player and once for the robot.
  EXPECT_THAT(log,
              testing::ElementsAre("XMO_BC_StaticGameInfo_1_8_0", "XMO_BC_StaticPlayerInfo", "XMO_BC_StaticPlayerInfo",
                                   "XMO_BC_PlayerSkillInfo", "XMO_BC_StaticGameInfoOver"));
  log.clear();
  XMO_BC_FrameSync sync;
  battle.receive(id, sync);
  EXPECT_EQ(count("XMO_BC_FrameSync"), 1);
  start();
  EXPECT_EQ(startFrame, battle.frame());
  EXPECT_EQ(count("XMO_BC_DynamicPlayerInfo"), 2);
  battle.receive(id, XMO_BC_PlayerStartGame());  // a second start changes nothing
  EXPECT_EQ(count("XMO_BC_DynamicPlayerInfo"), 2);
  log.clear();
  for (int i = 0; i < 10; ++i) battle.tick();
  EXPECT_EQ(count("XMO_BC_PlayerUserCmds"), 10);  // relayed even when there is nothing to say
}

TEST_F(BattlePlayer, AClientThatPredictsByTheRulesIsNeverCorrected) {
  start();
  // A second world with the same walls stands in for the client. The own tank gets its factors
  // before reset2DefaultValue, and the server tank's state last, so that both begin alike.
  PhysicsWorld world;
  createWalls(world, town()->map().walls);
  Tank own(world, id, 0, TankInfo(), nullptr);
  own.numbers.defaultLineAccFactor = 15;
  own.numbers.defaultAngAccFactor = 0.9;
  own.numbers.defaultTurretAccFactor = 1.5;
  own.numbers.reset2DefaultValue();
  own.setActive(true);
  MoveState state;
  tank().storeMoveState(state);
  own.restoreMoveState(state);
  const auto from = own.physical.position();

  for (int i = 0; i < 90; ++i) {
    UserCmd command(battle.frame());
    // Steers 20 frames one way and 20 the other, so the prediction is checked in curves as well as
    // straight ahead.
    command.joystickX = i % 40 < 20 ? 20 : -15;
    command.joystickY = 30;
    // The order matters: drive, step the world, finish the drive, then store the state that goes
    // with the command. It is sent before the battle ticks, so the server computes the same frame
    // with the same joystick.
    own.drive(NetworkFrameSync::SECONDS_PER_FRAME, command.joystickX, command.joystickY);
    Tank* one[] = {&own};
    stepTanks(world, one, {}, NetworkFrameSync::SECONDS_PER_FRAME, false);
    own.finishDrive();
    command.createMoveState();
    own.storeMoveState(*command.moveState);
    send(command);
    battle.tick();
  }
  EXPECT_TRUE(corrections.empty());
  EXPECT_GT(glm::distance(from, own.physical.position()), 15);
  EXPECT_LT(glm::distance(own.physical.position(), tank().physical.position()), 0.3);
}

TEST_F(BattlePlayer, LiesGainNothing) {
  start();
  const double nan = std::numeric_limits<double>::quiet_NaN();
  glm::dvec2 from = tank().physical.position();
  for (int i = 0; i < 120; ++i) {
    UserCmd command(battle.frame());
    command.joystickY = 30;
    command.fireButton = true;
    command.n2oButton = command.mineButton = true;
    // Each time a little further ahead than the tank is, and sometimes nowhere at all.
    command.createMoveState();
    tank().storeMoveState(*command.moveState);
    // The claim is measured from the server's own tank each frame, so accepting it again and again
    // would add up to a large gain.
    command.moveState->pos += 1.9 * tank().physical.getForwardDir();
    command.moveState->lineVel *= 5;
    if (i % 4 == 0) command.moveState->pos = {nan, 1e30};
    send(command);
    // A frame far past the battle's 3000 frames must be ignored as well.
    UserCmd far(battle.frame() + 5000);
    far.createMoveState();
    send(far);
    battle.tick();
    // corrections is not cleared here, so after the first one an acknowledgement goes out in every
    // frame.
    if (!corrections.empty()) {
      XMO_BC_PlayerMoveCorrectAck done;
      done.frame = 0;
      battle.receive(id, done);
    }
  }
  const auto result = battle.results().front();
  // One shot at once and then one per 36 frames: 1 + 120 / 36 is 4, however long the button is
  // held.
  EXPECT_LE(result.shots, 1 + 120 / 36);
  EXPECT_FALSE(corrections.empty());
  EXPECT_LT(glm::distance(from, tank().physical.position()), 11.0 * 120 * NetworkFrameSync::SECONDS_PER_FRAME + 4);
  EXPECT_EQ(count("XMO_BC_MineInfo"), 0);  // it has none
  EXPECT_FALSE(tank().numbers.haveEffect(EFFECT_TYPE::N2O));
}

TEST_F(BattlePlayer, DiesPaysAndComesBack) {
  start();
  // The limit of 2900 frames plus the five from start() stays below the 3000 of the battle, so it
  // cannot end first.
  for (int i = 0; i < 2900 && tank().isAlive; ++i) battle.tick();
  ASSERT_FALSE(tank().isAlive) << "nobody hits a tank that stands still";
  battle.receive(id, XMO_BC_RebornPay());
  EXPECT_FALSE(tank().isAlive);  // it cannot pay
  canPay = true;
  battle.receive(id, XMO_BC_RebornPay());
  EXPECT_TRUE(tank().isAlive);
  EXPECT_TRUE(tank().numbers.isInvincible());
  EXPECT_EQ(count("XMO_BC_PlayerDismiss"), 1);
  EXPECT_EQ(count("XMO_BC_PlayerReborn"), 1);
}

TEST_F(BattlePlayer, ARobotDrivesOnForWhoeverLeaves) {
  start();
  battle.receive(id, XMO_BC_Quit());
  // Cleared after the quit, so the empty log proves that nothing more is sent to a player who
  // left, while the tank moves on and the result row stays, marked as offline.
  log.clear();
  const auto from = tank().physical.position();
  for (int i = 0; i < 150; ++i) battle.tick();
  EXPECT_TRUE(log.empty());
  EXPECT_NE(tank().physical.position(), from);
  EXPECT_TRUE(battle.results().front().isOffline);
}

}  // namespace
}  // namespace karvo
