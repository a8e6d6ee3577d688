/*
 * Runs whole battles in memory, one tick() at a time, and checks them from three sides: robots
 * fight under the eyes of a Report, a watcher rebuilds the battle from its messages alone, and a
 * player sends commands that the tests make up. Messages go in through receive() and come out
 * through the callback given to connect(). A player has to be added, then connected, and then has
 * to send XMO_BC_PlayerStartGame before the running battle is shown to him. Two tests leave
 * battles aside and look at how maps are read.
 */
#include "server/battle/Battle.h"

#include <gmock/gmock.h>

#include <glm/geometric.hpp>
#include <limits>

#include "net/NetPackager.h"
#include "net/packet/Battle.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "rules/PropTypes.h"
#include "server/battle/Battleground.h"
#include "server/battle/Report.h"
#include "system/Files.h"
#include "system/Xml.h"

namespace karvo {
namespace {

std::shared_ptr<const Battleground> town() {
  // Parsed at the first call and then shared, which works because the battleground is const.
  static const auto field = Battleground::load(KARVO_ROOT "/tests/fixtures/maps/town.svg");
  return field;
}

Fighter fighter(const std::string& name, uint32_t role = 0, uint32_t team = 0) {
  Fighter who;
  who.nickname = name;
  who.role_id = role;
  who.team = team;
  return who;
}

// The battle is fought to its end within the constructor, so whoever holds a RobotBattle can only
// look at the outcome. The report refers to the battle and must therefore be declared after it.
struct RobotBattle {
  Battle battle;
  Report report{battle};
  explicit RobotBattle(int type, uint32_t seed)
      : battle({.type = type, .totalFrames = 120 * 15, .deathMatchTarget = type == 9 ? 10u : 0u, .seed = seed}, town(),
               nullptr) {
    const bool isTeam = BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(type));
    for (uint32_t i = 0; i < 10; ++i) {
      // In team battles robots alternate, r0 in team 1, r1 in team 2, and otherwise all are in
      // team 0. The skills go round in threes, so r0, r3, r6 and r9 share one.
      battle.addRobot(fighter("r" + std::to_string(i), 0, isTeam ? 1 + i % 2 : 0), static_cast<RobotSkill>(i % 3));
    }
    while (!battle.isOver()) {
      battle.tick();
      // Called after each tick, since a frame that is not watched would be missing from what the
      // report measures.
      report.watch();
    }
  }
};

TEST(Battle, RobotsFightAndNeverGetStuck) {
  for (const int type : {0, 1, 2, 9}) {
    for (uint32_t seed = 1; seed <= 3; ++seed) {
      const RobotBattle run(type, seed);
      int kills = 0, deaths = 0, diamonds = 0;
      std::map<uint32_t, uint32_t> teamKills;
      for (const auto& row : run.battle.results()) {
        kills += row.kills, deaths += row.deaths, diamonds += row.pickedDiamond;
        teamKills[row.team] += static_cast<uint32_t>(row.kills);
      }
      // A death without a killer, or a kill counted twice, would part the two sums.
      EXPECT_EQ(kills, deaths);
      if (type == 9) {
        // The battle has to end with the kill that reaches the target of 10, before a team can get
        // any further.
        EXPECT_LE(std::max(teamKills[1], teamKills[2]), run.battle.setup().deathMatchTarget);
      }
      if (type == 2) {  // treasures change hands, but none comes or goes
        // Adds those that lie on the field to those that tanks have picked up.
        for (const auto& prop : run.battle.props()) diamonds += prop.type == PROP_TYPE::DIAMOND;
        EXPECT_EQ(diamonds, 24);
      }
      // Robots that never met would pass the other checks, so a battle must see some fighting.
      EXPECT_GT(kills, 5) << type << " " << seed;
      EXPECT_EQ(run.report.framesInWalls(), 0);
      EXPECT_LT(run.report.longestStuck(), 12 * 15) << type << " " << seed;
    }
  }
}

TEST(Battle, TheSameSeedGivesTheSameBattle) {
  const RobotBattle a(0, 7), b(0, 7);
  ASSERT_EQ(a.battle.tanks().size(), b.battle.tanks().size());
  for (size_t i = 0; i < a.battle.tanks().size(); ++i) {
    // Compared exactly and not nearly: a difference in the last digit would already mean that
    // something besides the seed plays a part.
    EXPECT_EQ(a.battle.tanks()[i]->physical.position(), b.battle.tanks()[i]->physical.position());
    EXPECT_EQ(a.battle.results()[i].score, b.battle.results()[i].score);
  }
}

TEST(Battle, BeginsApartFromTheEnemy) {
  const auto town = Battleground::load(KARVO_ROOT "/tests/fixtures/maps/town.svg");
  constexpr int battles = 60;
  int near = 0;
  for (uint32_t seed = 1; seed <= battles; ++seed) {
    Battle battle({.totalFrames = 3000, .seed = seed}, town, nullptr);
    for (int i = 0; i < 8; ++i) battle.addRobot(Fighter(), RobotSkill::Soldier);
    const auto last = battle.tanks().back()->physical.position();
    // Without any tick the tanks stand where they were put. The last one added finds itself at
    // distance 0, so a count above 1 means that another tank is nearer than 30. The comparison
    // adds 1 per battle at most, and 60 / 5 = 12 such battles are let pass.
    near += std::ranges::count_if(battle.tanks(), [&](const Tank* tank) {
              return glm::distance(tank->physical.position(), last) < 30;
            }) > 1;  // itself
  }
  EXPECT_LE(near, battles / 5);
}

TEST(Battlefield, EndsWhereAMapCanEnd) {
  // The text stays open here, and draw() closes it after adding a shape that lies at 1e30, far
  // from all the rest.
  const std::string start = R"(<svg><path fill="#FF0000" d="M0,0h1v1h-1z"/><path fill="#FFFF00" d="M0,0 2,0 1,4z"/>)";
  const auto draw = [&](const char* fill) {
    const auto shape = fmt::format(R"(<path fill="{}" d="M1e30,0 2e30,0 1e30,4z"/></svg>)", fill);
    return Battleground(SvgParser::parseSVG(*parseXml(start + shape))).map().propSpawnPoints.size();
  };
  // The same far shape is refused in white, while in green it is dropped from the spawn points and
  // the map still loads.
  EXPECT_THROW(draw("#FFFFFF"), std::invalid_argument);
  EXPECT_EQ(draw("#00FF00"), 0u) << "nobody gets there";
}

TEST(Battlefield, NoPlaceOfTheMapsIsWalledIn) {
  for (const std::string name : {"sandstone", "frostport", "ironworks"}) {
    const std::string file = KARVO_ROOT "/content/maps/" + name + "/" + name + ".svg";
    // Parsed a second time without Battleground, which leaves out places that cannot be reached.
    // Equal counts mean that it left out none.
    const auto drawn = SvgParser::parseSVG(*parseXml(textOf(*readFile(file))));
    const auto field = Battleground::load(file);
    EXPECT_EQ(field->map().playerSpawnPoints.size(), drawn.playerSpawnPoints.size()) << name;
    EXPECT_EQ(field->map().propSpawnPoints.size(), drawn.propSpawnPoints.size()) << name;
  }
}

// A client that only watches: it replays everybody's commands by the rules and applies the server's decisions on
// their frames.
struct Watcher {
  void hear(const XMO_Interface& message) {
    if (const auto* info = as<XMO_BC_StaticPlayerInfo>(&message)) {
      // This message creates the tank. The others look it up with at(), which throws if a tank was
      // never announced.
      auto& tank = tanks[info->id] = std::make_unique<Tank>(world, info->id, info->team, TankInfo(), nullptr);
      // An effect ends when the server says so, with a value of 0, and not when the watcher's own
      // count runs out.
      tank->endsEffectsItself = false;
      tank->numbers.defaultHP = info->defaultHP;
      // The factors travel as thousandths: 900 stands for 0.9.
      tank->numbers.defaultLineAccFactor = info->defaultLineAccFactor / 1000.0;
      tank->numbers.defaultAngAccFactor = info->defaultAngAccFactor / 1000.0;
      tank->numbers.defaultTurretAccFactor = info->defaultTurretAccFactor / 1000.0;
      tank->numbers.reset2DefaultValue();
    } else if (const auto* state = as<XMO_BC_DynamicPlayerInfo>(&message)) {
      auto& tank = *tanks.at(state->id);
      tank.restoreMoveState(NetPackager::unpackMoveState(*state));
      tank.numbers.setHP(state->HP);
      for (const auto& e : state->effectTable) {
        tank.numbers.applyEffect(static_cast<int>(e.type), e.value, 0, static_cast<int>(e.leftFrames), 0);
      }
      tank.isAlive = state->isAlive;
      tank.setActive(!state->isDismissed);
    } else if (const auto* shot = as<XMO_BC_PlayerGettingShot>(&message)) {
      // Later events are kept until their frame has been replayed. The message is copied into the
      // closure, because the reference to it ends with this call.
      wait(shot->frame, [this, shot = *shot] {
        auto& tank = *tanks.at(shot.id);
        if (!tank.isAlive) return;
        tank.numbers.hitted(shot.dp, static_cast<int>(shot.byWhoId), shot.shock);
        tank.isAlive = shot.isAlive;
      });
    } else if (const auto* gone = as<XMO_BC_PlayerDismiss>(&message)) {
      wait(gone->frame, [this, id = gone->id] { tanks.at(id)->setActive(false); });
    } else if (const auto* born = as<XMO_BC_PlayerReborn>(&message)) {
      ++births;
      wait(born->frame, [this, born = *born] {
        auto& tank = *tanks.at(born.id);
        MoveState place;
        place.setState({born.pos_x, born.pos_y}, born.ang, 0);
        tank.setActive(true);
        tank.restoreMoveState(place);
        tank.numbers.reset2DefaultValue(born.isPaid);
        tank.isAlive = true;
        // The last command still holds a place from before the death. If it stayed, replay() would
        // compare the reborn tank with it and put the tank back there.
        commands.erase(born.id);
      });
    } else if (const auto* effect = as<XMO_BC_PlayerEffect>(&message)) {
      wait(effect->frame, [this, e = *effect] {
        auto& tank = *tanks.at(e.id);
        const int type = static_cast<int>(e.type);
        if (tank.isAlive && e.value != 0) tank.numbers.applyEffect(type, e.value, 0, static_cast<int>(e.leftFrames), 0);
        if (tank.isAlive && e.value == 0) tank.numbers.unapplyEffect(type);
      });
    } else if (const auto* relay = as<XMO_BC_PlayerUserCmds>(&message)) {
      replay(*relay);
    }
  }

  // Ordered by frame, and a multimap keeps events of the same frame in the order in which they
  // came.
  void wait(uint32_t frame, std::function<void()> event) { events.emplace(frame, std::move(event)); }

  // Replays one frame: first each tank is set right by its previous command and driven by the new
  // one, then the world moves once for all of them, and only then come the events and effects.
  void replay(const XMO_BC_PlayerUserCmds& relay) {
    constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;
    std::vector<Tank*> driven;
    for (const auto& entry : relay.vector) {
      auto& tank = *tanks.at(entry.id);
      if (const auto last = commands.find(entry.id); last != commands.end() && last->second.moveState && tank.isAlive) {
        MoveState own;
        tank.storeMoveState(own);
        // The state sent with the previous command says where the tank should be by now. Small
        // differences stay, larger ones are corrected and counted as a snap.
        if (!moveErrorAccepted(own, *last->second.moveState)) ++snaps, tank.restoreMoveState(*last->second.moveState);
      }
      const auto& command = commands[entry.id] =
          *NetPackager::unpackUserCmds(entry, static_cast<int32_t>(relay.frame)).firstUserCmd();
      tank.drive(dt, command.joystickX, command.joystickY);
      driven.push_back(&tank);
    }
    // One step for all driven tanks together, so that those which push each other meet in the same
    // frame.
    stepTanks(world, driven, {}, dt, false);
    for (auto* tank : driven) tank->finishDrive();
    // Set after the step, so a change of scope steers the tank only from the next frame on.
    for (auto* tank : driven) tank->scopeMode = commands[tank->id].scopeMode;
    // An event of frame 10 runs when frame 11 is replayed. It is taken out of the map before it
    // runs.
    while (!events.empty() && events.begin()->first < relay.frame) {
      const auto event = events.extract(events.begin());
      event.mapped()();
    }
    for (auto* tank : driven) tank->numbers.updateEffect();
  }

  PhysicsWorld world;
  std::map<uint32_t, std::unique_ptr<Tank>> tanks;
  std::map<uint32_t, UserCmd> commands;
  std::multimap<uint32_t, std::function<void()>> events;
  int snaps = 0, births = 0;
};

TEST(Battle, WhoJoinsLateSeesTheSameBattle) {
  Battle battle({.totalFrames = 3000, .seed = 5}, town(), nullptr);
  auto armed = fighter("robot");
  armed.techs = {{.type = Tech::Repair, .isActive = true, .coolDownFrames = 200, .value = 30},
                 {.type = Tech::Bomber, .isActive = true, .coolDownFrames = 500, .value = 200, .range = 12},
                 {.type = Tech::Incendiary, .value = 50, .probability = 2000}};
  for (int i = 0; i < 10; ++i) battle.addRobot(armed, static_cast<RobotSkill>(i % 3));
  // The battle is well under way before anybody watches, so damage, effects and deaths have to
  // come across in the opening messages.
  for (int i = 0; i < 1000; ++i) battle.tick();

  Watcher watcher;
  // The watcher has a physics world of its own, and without walls its tanks would drive through
  // what stops the real ones.
  createWalls(watcher.world, town()->map().walls);
  const uint32_t id = battle.addPlayer(fighter("late", 5));
  battle.connect(id, [&](const XMO_Interface& message) { watcher.hear(message); });
  battle.receive(id, XMO_BC_PlayerStartGame());
  int deaths = 0, seen = 0, differ = 0;
  for (int i = 0; i < 1500; ++i) {
    battle.tick();
    for (const auto* tank : battle.tanks()) {
      const auto& shown = *watcher.tanks.at(tank->id);
      deaths += !tank->isAlive;
      differ += shown.isAlive != tank->isAlive;
      if (!tank->isAlive || !shown.isAlive) continue;
      ++seen;
      // Hit points come from the server's decisions and must agree exactly, whereas positions are
      // replayed and may be off by less than 1.
      ASSERT_EQ(shown.numbers.HP(), tank->numbers.HP()) << tank->id << " in frame " << battle.frame();
      ASSERT_LT(glm::distance(shown.physical.position(), tank->physical.position()), 1) << tank->id;
    }
  }
  // Counts dead tanks frame by frame and not deaths: one tank that lies dead for 50 frames adds
  // 50.
  EXPECT_GT(deaths, 1000);
  EXPECT_GT(seen, 10000);
  EXPECT_LE(differ, watcher.births) << "a rebirth shows one frame later";
  // The allowance grows with what was seen: 12000 sightings allow fewer than 12000 / 6 / 50 = 40
  // snaps.
  EXPECT_LT(watcher.snaps, seen / 6 / 50) << "the replay drifts, and not only where tanks push each other";
}

// A player whose client sends what the test wants, in the wire's own messages.
class BattlePlayer : public testing::Test {
 protected:
  BattlePlayer() {
    id = battle.addPlayer(fighter("player", 5));
    other = battle.addRobot(fighter("robot"), RobotSkill::Recruit);
    battle.canPayForRebirth = [this](uint32_t role) { return role == 5 && canPay; };
    // Paying uses up canPay, so setting it once buys one rebirth. The question above leaves it as
    // it is.
    battle.payForRebirth = [this](uint32_t role) { return role == 5 && std::exchange(canPay, false); };
    battle.connect(id, [this](const XMO_Interface& message) {
      log.push_back(message.kind().name);
      if (const auto* game = as<XMO_BC_DynamicGameInfo>(&message)) startFrame = static_cast<int32_t>(game->localFrame);
      if (const auto* fix = as<XMO_BC_PlayerMoveCorrect>(&message))
        corrections.push_back(NetPackager::unpackMoveState(*fix));
      // Only the player's own deaths count here, not his other wounds or the robot's fate.
      if (const auto* shot = as<XMO_BC_PlayerGettingShot>(&message); shot && shot->id == id && !shot->isAlive)
        offers.push_back(shot->canRebornPay);
    });
  }
  void start() {
    // The battle runs on before the player starts, so he enters at a frame other than its first.
    for (int i = 0; i < 5; ++i) battle.tick();
    battle.receive(id, XMO_BC_PlayerStartGame());
  }
  // Goes through the packager, so the battle gets the command in the form that a client's message
  // has.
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
  std::vector<bool> offers;  // of a paid rebirth, at each death
};

TEST_F(BattlePlayer, OpensInOrder) {
  // Two tanks are in the battle, the player's and the robot's, hence two XMO_BC_StaticPlayerInfo.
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

// Every so many commands one comes too late; 0: none.
struct Predicting : BattlePlayer, testing::WithParamInterface<int> {};

// Plays an honest client: it drives a tank of its own through the same steps as the server and
// sends each result along. The two must stay close enough that the server never objects.
TEST_P(Predicting, AClientThatKeepsToTheRulesIsNeverCorrected) {
  start();
  PhysicsWorld world;
  createWalls(world, town()->map().walls);
  Tank own(world, id, 0, TankInfo(), nullptr);
  // Set by hand, as no message is read here. If they differed from the server's numbers for this
  // fighter, the two tanks would part.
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
    // Now and then it looks through the scope, where turns are wide, up to the frame that leaves it. Nothing makes
    // up for such a turn that is lost.
    const int wide = GetParam() ? 5 : 300;
    command.scopeMode = i % 45 > 40;
    // Steering goes by the mode of the frame before. The command for i = 41 raises the scope, the
    // wide turns run from 42 to 45, and the command for 45 has already lowered it.
    command.joystickX = own.scopeMode ? (i % 2 ? wide : -wide) : i % 40 < 20 ? 20 : -15;
    command.joystickY = own.scopeMode ? 1 : 30;
    own.drive(NetworkFrameSync::SECONDS_PER_FRAME, command.joystickX, command.joystickY);
    Tank* one[] = {&own};
    stepTanks(world, one, {}, NetworkFrameSync::SECONDS_PER_FRAME, false);
    own.finishDrive();
    own.scopeMode = command.scopeMode;
    command.createMoveState();
    // Stored after the step, because the state sent along has to be the one that this command
    // leads to.
    own.storeMoveState(*command.moveState);
    // With 4, the commands for i = 0, 4, 8 and so on are never sent, 23 of the 90. The client's
    // own tank has driven them all the same.
    if (!GetParam() || i % GetParam() != 0) send(command);
    battle.tick();
  }
  EXPECT_EQ(corrections.size(), 0u);
  EXPECT_GT(glm::distance(from, own.physical.position()), 15);
  EXPECT_LT(glm::distance(own.physical.position(), tank().physical.position()), 0.3);
}

INSTANTIATE_TEST_SUITE_P(, Predicting, testing::Values(0, 11, 4));

// As after a change of networks: the clock is set right only while the player steers nowhere.
TEST_F(BattlePlayer, WhoseCommandsAreAllLateDrivesAndFires) {
  start();
  const auto from = tank().physical.position();
  constexpr int32_t delay = 6;
  for (int i = 0; i < 90; ++i) {
    // Each command names a frame that was over six frames ago. The battle must still carry it out,
    // and the single shot at i = 30 must come out once.
    UserCmd command(battle.frame() - delay);
    command.joystickY = i < 60 ? 30 : 0;
    command.fireButton = i == 30;
    command.createMoveState();
    send(command);
    battle.tick();
  }
  EXPECT_GT(glm::distance(from, tank().physical.position()), 10);
  EXPECT_EQ(battle.results().front().shots, 1);
  EXPECT_LT(glm::length(tank().physical.body().velocity()), 0.1) << "the last word was to stop";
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
    // Starts from the true state, so that only the lead and the speed are invented.
    command.moveState->pos += 1.9 * tank().physical.getForwardDir();
    command.moveState->lineVel *= 5;
    if (i % 4 == 0) command.moveState->pos = {nan, 1e30};
    send(command);
    // Lies beyond the 3000 frames that the battle lasts.
    UserCmd far(battle.frame() + 5000);
    far.createMoveState();
    send(far);
    battle.tick();
    // The corrections are never cleared, so from the first one on the client claims after each
    // tick to have obeyed, while it goes on lying.
    if (!corrections.empty()) {
      XMO_BC_PlayerMoveCorrectAck done;
      done.frame = 0;
      battle.receive(id, done);
    }
  }
  const auto result = battle.results().front();
  // The button is held down throughout, yet one shot at once and one for each 36 frames make 1 +
  // 120 / 36 = 4 at most.
  EXPECT_LE(result.shots, 1 + 120 / 36);
  EXPECT_FALSE(corrections.empty());
  // The bound is what a speed of 11 covers in 120 frames, however far ahead the client claimed to
  // be.
  EXPECT_LT(glm::distance(from, tank().physical.position()), 11.0 * 120 * NetworkFrameSync::SECONDS_PER_FRAME);
  EXPECT_EQ(count("XMO_BC_MineInfo"), 0);  // it has none
  EXPECT_FALSE(tank().numbers.haveEffect(EFFECT_TYPE::N2O));
}

TEST_F(BattlePlayer, DiesPaysAndComesBack) {
  start();
  // The player sends no commands, so the tank stands there until the robot has shot it.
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
  // Now he has the means before he dies, so the second death must come with the offer that the
  // first one lacked.
  canPay = true;
  while (offers.size() < 2 && !battle.isOver()) battle.tick();
  EXPECT_THAT(offers, testing::ElementsAre(false, true));
}

// The way of a command takes its time, and whoever still comes late is sent further ahead.
TEST_F(BattlePlayer, ASlowLineSetsTheClockAhead) {
  XMO_BC_DynamicGameInfo begin;
  uint32_t synced = 0;
  const uint32_t slow = battle.addPlayer(fighter("slow", 6));
  const auto hear = [&](const XMO_Interface& message) {
    if (const auto* info = as<XMO_BC_DynamicGameInfo>(&message)) begin = *info;
    if (const auto* sync = as<XMO_BC_FrameSync>(&message)) synced = sync->frame;
  };
  battle.connect(slow, hear, 265);
  for (int i = 0; i < 20; ++i) battle.tick();
  battle.receive(slow, XMO_BC_PlayerStartGame());
  EXPECT_EQ(begin.remoteFrame, static_cast<uint32_t>(battle.frame()));
  EXPECT_EQ(begin.localFrame, begin.remoteFrame + 4);

  // Asking for the frame also makes the battle take account of the delays noticed since the last
  // question.
  const auto lead = [&] {
    battle.receive(slow, XMO_BC_FrameSync());
    return static_cast<int32_t>(synced) - battle.frame() - 1;  // the running frame is one ahead of the simulated
  };
  const auto sendLate = [&](int32_t frames) {
    UserCmds one;
    UserCmd command(battle.frame() - frames);
    command.createMoveState();
    one.addUserCmd(command);
    battle.receive(slow, *NetPackager::packPlayerUserCmds(slow, one));
  };
  EXPECT_EQ(lead(), 3);
  sendLate(0);
  EXPECT_EQ(lead(), 3);
  // One frame late raises the lead by one, from 3 to 4. No tick runs in between, so battle.frame()
  // stands still and the change is due to the delay alone.
  sendLate(1);
  EXPECT_EQ(lead(), 4);
  EXPECT_EQ(lead(), 4) << "each delay counts once";
  // The lead has a limit: even one frame for each of the nine late commands would bring it to 13,
  // but it stays at 10.
  for (int i = 0; i < 9; ++i) sendLate(7), lead();
  EXPECT_EQ(lead(), 10);
}

TEST_F(BattlePlayer, WhoLostTheConnectionComesBack) {
  start();
  battle.disconnect(id);
  for (int i = 0; i < 50; ++i) battle.tick();
  log.clear();
  // The new callback takes the place of the fixture's, so from here on only the names are noted.
  battle.connect(id, [this](const XMO_Interface& message) { log.push_back(message.kind().name); });
  for (int i = 0; i < 50; ++i) battle.tick();
  EXPECT_EQ(log.back(), "XMO_BC_StaticGameInfoOver") << "who loads hears nothing of the battle";
  battle.receive(id, XMO_BC_PlayerStartGame());
  EXPECT_EQ(count("XMO_BC_DynamicPlayerInfo"), 2);
  for (int i = 0; i < 30; ++i) {
    UserCmd command(battle.frame());
    // The commands steer nowhere and report the tank where it is. Once they count again, it must
    // stand completely still.
    command.createMoveState();
    tank().storeMoveState(*command.moveState);
    send(command);
    battle.tick();
  }
  EXPECT_EQ(glm::length(tank().physical.velocity()), 0) << "the robot still drives";
  // The order decides: the battle ends while he is connected, so leaving afterwards is not held
  // against him. The next test does it the other way round.
  battle.end();
  battle.disconnect(id);
  EXPECT_FALSE(battle.results().front().isOffline) << "it was there at the end";
}

TEST_F(BattlePlayer, WhoLostTheConnectionAndStaysAwayHasLeft) {
  start();
  battle.disconnect(id);
  battle.end();
  EXPECT_TRUE(battle.results().front().isOffline);
}

TEST_F(BattlePlayer, ARobotDrivesOnForWhoeverLeaves) {
  start();
  battle.receive(id, XMO_BC_Quit());
  log.clear();
  const auto from = tank().physical.position();
  for (int i = 0; i < 150; ++i) battle.tick();
  // Nobody called disconnect(), so it is the quitting itself that silences the messages.
  EXPECT_TRUE(log.empty());
  EXPECT_NE(tank().physical.position(), from);
  EXPECT_TRUE(battle.results().front().isOffline);
}

}  // namespace
}  // namespace karvo
