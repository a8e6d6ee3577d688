/*
 * Plays server messages into a battle and checks when and how the world answers them: the queue by
 * frame, the two clocks, death and return, the end, and what lies on the field. A test starts the
 * world at a local and a remote frame, hands over messages with tell, moves time by ticks or by
 * pieces of them, then compares the log, the packets sent or the world's own state. Taking the log
 * or the sent packets also empties them, so several calls drop the result just to begin afresh.
 * Anna is player 1 and Bob is player 2.
 */
#include <glm/geometric.hpp>

#include "lobby/battles/BattleResults.h"
#include "net/packet/Lists.h"
#include "tests/world/Told.h"
#include "world/Map.h"

namespace karvo {
namespace {

using testing::ElementsAre;

// -- the order of messages ------------------------------------------------------------------------------

TEST_F(Told, MessagesWaitForTheirFramesInOrder) {
  reward(5000, 1);
  EXPECT_THAT(heard.take(), ElementsAre("1")) << "before the battle began nothing waits";
  start(100, 100, 200);
  tick();
  heard.take();
  const auto now = static_cast<uint32_t>(world.frameSync.remoteGameFrame());
  // Handed over out of order on purpose: a tick gives out what is due, sorted by frame, and equal
  // frames keep their order of arrival. With now = N the first tick yields 18 for N - 50 and 19
  // for N, the second 20 and 21 for N + 1.
  reward(now + 1, 20);
  reward(now + 1, 21);
  reward(now, 19);
  reward(now - 50, 18);
  reward(0xFFFFFFFF, 99);
  EXPECT_THAT(heard.take(), ElementsAre());
  tick();
  EXPECT_THAT(heard.take(), ElementsAre("18", "19"));
  tick();
  EXPECT_THAT(heard.take(), ElementsAre("20", "21"));
  EXPECT_EQ(world.network().waiting(), 1u) << "no frame lies beyond the battle's last";
}

TEST_F(Told, OwnShellsBurstWhenTheyArriveForTheShooter) {
  struct Row {
    uint32_t frame;
    double distance;
    int32_t bursts;
  };
  // The local clock leads by five frames. At distance 100 the burst comes two frames ahead of the
  // one in the message, 202 giving 200 and 210 giving 208; at distance 400 it waits for frame 202
  // itself.
  for (const auto& [frame, distance, bursts] : {Row{202, 100, 200}, Row{210, 100, 208}, Row{202, 400, 202}}) {
    start(205, 200, 300);
    auto& sync = world.frameSync;
    sync.setLocalGameFrame(205);
    sync.setRemoteGameFrame(200);
    tell<XMO_BC_Explosion>([&](auto& m) { m.id = 1, m.frame = frame, m.distance = distance; });
    heard.take();
    // Without ticks of its own, which would go ahead first.
    while (sync.remoteGameFrame() < 215) {
      // Moves the remote clock alone. The network is updated before the step, so the frame checked
      // below is the one that let the message through; without a burst the loop runs out at 215,
      // which matches no row.
      sync.needUpdateLocal = false;
      sync.needUpdateRemote = true;
      world.network().update(0);
      const auto log = heard.take();
      if (std::ranges::count(log, "Anna bursts") > 0) break;
      sync.updateTick();
    }
    EXPECT_EQ(sync.remoteGameFrame(), bursts) << frame << " " << distance;
  }
}

// -- clocks ---------------------------------------------------------------------------------------------

TEST_F(Told, TheLocalClockFollowsTheServers) {
  line.net.config.serverSetting = *parseJson(R"({"CLIENT_USER_CMD_BATCH_CNT":3,"SERVER_USER_CMD_BATCH_CNT":3})");
  start(100, 100);
  // A round trip of 200 ms is two frames, one way.
  auto& monitor = ZQNetworkMonitor::instance();
  monitor.clear();
  // Returns how many frames the local clock is asked to make up. The ping has to go out before the
  // clock moves, or no time would lie between it and the answer.
  const auto reply = [&](uint32_t frame) {
    monitor.sendPing();
    line.net.clock.advance(200);
    tell<XMO_BC_FrameSync>([frame](auto& m) { m.frame = frame; });
    return world.localNeedQuickPlayFrames;
  };
  reply(100);
  ASSERT_EQ(monitor.halfPingFrame(), 2);
  // The local clock still stands at 100. The frame told plus two for the way gives 103, 100, 97
  // and 94, so the differences are 3, 0, -3 and -6; a lead of 3 is let pass as 0, one of 6 is not.
  EXPECT_EQ(reply(101), 3);
  EXPECT_EQ(reply(98), 0);
  EXPECT_EQ(reply(95), 0);
  EXPECT_EQ(reply(92), -6);

  // It moves only while the player touches nothing.
  tick();
  const int32_t from = world.frameSync.localGameFrame();
  line.key('W', true);
  // With two for the way this asks for ten frames more, yet while W is held five ticks make just
  // five steps.
  reply(static_cast<uint32_t>(from + 8));
  tick(5);
  EXPECT_EQ(world.frameSync.localGameFrame(), from + 5);
  line.key('W', false);
  // One frame and two for the way leave three to gain, so these five ticks make eight steps.
  reply(static_cast<uint32_t>(from + 5 + 1));
  tick(5);
  EXPECT_EQ(world.frameSync.localGameFrame(), from + 5 + 5 + 3) << "one step more a tick, until it is there";
}

TEST_F(Told, CatchesUpWithWhatLoadingTookAndNobodySteersMeanwhile) {
  start(100, 100);
  line.net.clock.advance(3000);
  // Both keys are down across the whole gap. The frames made up must not act on them, so the tank
  // may move no further than the regular tick takes it.
  line.key('W', true);
  line.key(Key::Space, true);
  const auto place = anna().position();
  tick();
  // Three seconds, four frames for the way, and the tick itself.
  EXPECT_EQ(world.frameSync.localGameFrame(), 100 + 45 + 4 + 1);
  EXPECT_LT(glm::distance(anna().position(), place), 0.2);
  int shots = 0;
  for (const auto& batch : sent<XMO_BC_PlayerUserCmds>()) {
    // fullFrame turns the frame carried by the batch into a whole game frame, with 100, where this
    // battle began, as reference; unpacking needs it to number the commands.
    const auto end = NetPackager::fullFrame(batch->frame, 100);
    const auto commands = NetPackager::unpackUserCmds(batch->vector.at(0), end);
    for (const auto& command : commands.userCmds()) shots += command.fireButton;
  }
  EXPECT_LE(shots, 1) << "and that one in the tick itself";
}

TEST_F(Told, AfterALongSleepTheBattleIsOver) {
  start(100, 100);
  // An hour is 54000 frames at 15 a second. The clock stops at 2700, after 180 seconds, and the
  // end is told within that same tick.
  line.net.clock.advance(3'600'000);
  heard.take();
  tick();
  EXPECT_EQ(world.frameSync.localGameFrame(), 2700);
  EXPECT_TRUE(world.gameOver());
  EXPECT_THAT(heard.take(), ElementsAre("over"));
  tick(5);
  EXPECT_THAT(heard.take(), ElementsAre()) << "it ends once";
}

TEST_F(Told, ACorrectionTakesTheHandsOffTheControls) {
  start(100, 100);
  tick();
  line.key('W', true);
  tick();
  // Drops earlier acknowledgements, so that the single one below belongs to this correction.
  sent<XMO_BC_PlayerMoveCorrectAck>();
  tell<XMO_BC_PlayerMoveCorrect>([](auto& m) { m.pos_x = 33, m.pos_y = 5; });
  EXPECT_EQ(anna().position(), glm::dvec2(33, 5));
  const auto acks = sent<XMO_BC_PlayerMoveCorrectAck>();
  ASSERT_EQ(acks.size(), 1u);
  EXPECT_EQ(static_cast<int32_t>(acks[0]->frame), world.frameSync.localGameFrame());
  // W is still down, yet the tank keeps the corrected place for 14 ticks and has moved by the
  // 16th, about a second after the correction.
  tick(14);
  EXPECT_EQ(anna().position(), glm::dvec2(33, 5));
  tick(2);
  EXPECT_NE(anna().position(), glm::dvec2(33, 5));
}

// The parameter is the number of commands in a client batch.
struct Batches : Told, testing::WithParamInterface<int> {};

TEST_P(Batches, EndOnTheirGridWithOneStateAtMost) {
  const int size = GetParam();
  line.net.config.serverSetting = Value::Object{{"CLIENT_USER_CMD_BATCH_CNT", size}};
  start(1234, 1234);
  sent<XMO_BC_PlayerUserCmds>();
  tick(40);
  int32_t next = 1234;
  for (const auto& batch : sent<XMO_BC_PlayerUserCmds>()) {
    const int32_t end = NetPackager::fullFrame(batch->frame, next);
    // The grid counts from frame 0, not from the start. From 1234 the next multiple of 3, 4 and 6
    // alike is 1236, so a batch ending there holds three commands even where the size is 4 or 6.
    EXPECT_EQ(end % size, 0);
    const auto commands = NetPackager::unpackUserCmds(batch->vector.at(0), end);
    ASSERT_EQ(commands.firstUserCmd()->frame, next);
    for (const auto& command : commands.userCmds()) {
      EXPECT_EQ(command.frame, next++);
      // next has already moved past this command, so a state is due on frames that leave 5 when
      // divided by 6, such as 1235. With sizes up to six, two states cannot meet in one batch.
      EXPECT_EQ(command.moveState.has_value(), next % 6 == 0) << command.frame;
    }
  }
  // Forty ticks cover 1234 to 1273, and less than a full batch may be left unsent: for size 4,
  // next has to be above 1270.
  EXPECT_GT(next, 1234 + 40 - size);
}

INSTANTIATE_TEST_SUITE_P(, Batches, testing::Values(3, 4, 6));

TEST_F(Told, AnUnstableLineIsLateAndStandsStill) {
  start(100, 100, 300);
  tick();
  line.net.config.NetDebugMode = Configuration::NetMode::Unstable;
  // The mode has to be set before the message comes, which is then held back for 2000 ms.
  tell<XMO_BC_GameOver>();
  line.net.clock.advance(1999);
  line.net.timers.run();
  EXPECT_FALSE(world.isReceiveGameOver);
  line.net.clock.advance(1);
  line.net.timers.run();
  EXPECT_TRUE(world.isReceiveGameOver);

  // The seconds add up over the calls: the line is open at 10.0, blocked at 10.2 and still at
  // 15.0, and open again at 15.2.
  const auto isBlockedAfter = [this](double seconds) {
    world.network().update(seconds);
    return SessionManager::instance()->gameplaySession()->networkBlocking;
  };
  EXPECT_FALSE(isBlockedAfter(0.1));
  EXPECT_FALSE(isBlockedAfter(9.9));
  EXPECT_TRUE(isBlockedAfter(0.2));
  EXPECT_TRUE(isBlockedAfter(4.8));
  EXPECT_FALSE(isBlockedAfter(0.2));
  // Leads into another blocked stretch, so that dispose has a flag to clear; the session outlives
  // the world.
  isBlockedAfter(11);
  world.dispose();
  EXPECT_FALSE(SessionManager::instance()->gameplaySession()->networkBlocking) << "the next battle could not begin";
}

// -- life and death -------------------------------------------------------------------------------------

TEST_F(Told, WhoIsDestroyedBurnsAndComesBack) {
  start(100, 100, 300);
  tick();
  heard.take();
  const auto frame = static_cast<uint32_t>(world.frameSync.remoteGameFrame());
  tell<XMO_BC_PlayerGettingShot>(
      [&](auto& m) { m.frame = frame, m.id = 1, m.byWhoId = 2, m.dp = 1000, m.shock = 1, m.rebornTime = 5; });
  // Falls on the frame after the deadly hit, so it must add neither a second death for Anna nor a
  // second kill for Bob.
  tell<XMO_BC_PlayerGettingShot>([&](auto& m) { m.frame = frame + 1, m.id = 1, m.byWhoId = 2, m.dp = 10; });
  tick(2);
  EXPECT_THAT(heard.take(), ElementsAre("Anna dies", "Anna burns", "dead 5")) << "nobody dies twice";
  EXPECT_EQ(anna().statisticObject().deadCnt(), 1);
  EXPECT_EQ(bob().statisticObject().killedCnt(), 1);

  // The dead neither drive nor shoot, but their commands go on.
  line.key('W', true);
  line.key(Key::Space, true);
  sent<XMO_BC_PlayerUserCmds>();
  tick(6);
  int commands = 0;
  for (const auto& batch : sent<XMO_BC_PlayerUserCmds>()) {
    const auto list = NetPackager::unpackUserCmds(batch->vector.at(0), NetPackager::fullFrame(batch->frame, 100));
    for (const auto& command : list.userCmds()) {
      ++commands;
      EXPECT_FALSE(command.fireButton || command.joystickY != 0);
    }
  }
  EXPECT_EQ(commands, 6);
  line.key('W', false);
  heard.take();

  // The dismissal bears a frame already past and is due on the next tick, while the return waits
  // for a frame 20 later.
  tell<XMO_BC_PlayerDismiss>([&](auto& m) { m.frame = frame, m.id = 1; });
  tell<XMO_BC_PlayerReborn>([&](auto& m) { m.frame = frame + 20, m.id = 1, m.pos_x = -40, m.pos_y = 8; });
  sent<XMO_BC_PlayerRebornAck>();
  while (!anna().isAlive()) tick();
  EXPECT_THAT(heard.take(), ElementsAre("Anna is gone", "Anna is here", "Anna burns no more", "Anna lives", "reborn"));
  EXPECT_EQ(anna().position(), glm::dvec2(-40, 8));
  EXPECT_EQ(anna().displayPosition(), glm::dvec2(-40, 8)) << "it slides there";
  const auto acks = sent<XMO_BC_PlayerRebornAck>();
  ASSERT_EQ(acks.size(), 1u);
  EXPECT_EQ(static_cast<int32_t>(acks[0]->frame), world.frameSync.localGameFrame());
}

TEST_F(Told, NitroEndsWithADeadTankToo) {
  start(100, 100, 300);
  tick();
  const auto frame = static_cast<uint32_t>(world.frameSync.remoteGameFrame());
  const auto nitro = [&](uint32_t at, double value) {
    tell<XMO_BC_PlayerEffect>([&](auto& m) {
      m.id = 2, m.frame = at, m.type = EFFECT_TYPE::N2O, m.value = value, m.leftFrames = m.totalFrames = 75;
    });
  };
  auto& numbers = bob().numericalObject();
  // Bob gets the boost at frame F and is destroyed at F + 1, and his factor stays raised on the
  // wreck.
  nitro(frame, 0.5);
  tell<XMO_BC_PlayerGettingShot>([&](auto& m) { m.id = 2, m.frame = frame + 1, m.byWhoId = 1, m.dp = 1000; });
  tick(3);
  ASSERT_FALSE(bob().isAlive());
  EXPECT_GT(numbers.lineAccFactor, numbers.defaultLineAccFactor);
  // A value of 0 ends the boost, on a wreck too. Three ticks have brought the clock to F + 3, so F
  // + 4 falls into the next three, as F + 7 does into those after.
  nitro(frame + 4, 0);
  tick(3);
  EXPECT_EQ(numbers.lineAccFactor, numbers.defaultLineAccFactor);
  nitro(frame + 7, 0.5);
  tick(3);
  EXPECT_FALSE(numbers.haveEffect(EFFECT_TYPE::N2O)) << "the dead take none";
}

// A mine lies where it lies, wherever its owner is by now.
TEST_F(Told, OnlyShellsPointToWhoeverSentThem) {
  start(100, 100, 300);
  tick();
  int arcs = 0;
  const auto hook = NotifyCenter::createInstance().beAttacked.add([&](Player*) { ++arcs; });
  // The mine, type 1, comes first and must leave the counter at 0; the shell, type 0, then raises
  // it to 1.
  for (const uint32_t type : {1u, 0u}) {
    tell<XMO_BC_PlayerGettingShot>(
        [&](auto& m) { m.id = 1, m.frame = 101, m.byWhoId = 2, m.dp = 5, m.isAlive = 1, m.shock = 1, m.type = type; });
    tick(2);
    EXPECT_EQ(arcs, type == 0);
  }
}

TEST_F(Told, AWreckThatWasClearedAwayIsNotSeenByWhoeverJoins) {
  start(100, 100, 300);
  tick();
  heard.take();
  addPlayer(3, "Carl");
  // Carl's state arrives with the wreck already cleared, and the world takes it over quietly: he
  // counts as active, and nothing is heard of his going.
  tell<XMO_BC_DynamicPlayerInfo>([&](auto& m) { m.id = 3, m.frame = 101, m.isDismissed = 1; });
  tick(3);
  EXPECT_TRUE(world.getPlayer(3)->isActive());
  EXPECT_THAT(heard.take(), ElementsAre());
}

TEST_F(Told, WhoeverLeavesTakesNobodyAlong) {
  start(100, 100, 300);
  tick();
  const auto frame = static_cast<uint32_t>(world.frameSync.remoteGameFrame());
  // The three messages share one frame and keep their order, so Bob is gone before the two hits
  // that name him, once as victim and once as shooter. Anna still loses her five points, 1000 to
  // 995.
  tell<XMO_BC_PlayerStatus>([&](auto& m) { m.id = 2, m.frame = frame, m.status = PLAYER_STATUS_TYPE::OFFLINE_PLAYER; });
  // Both still speak of Bob.
  tell<XMO_BC_PlayerGettingShot>([&](auto& m) { m.frame = frame, m.id = 2, m.byWhoId = 2, m.dp = 5; });
  tell<XMO_BC_PlayerGettingShot>([&](auto& m) { m.frame = frame, m.id = 1, m.byWhoId = 2, m.dp = 5, m.isAlive = 1; });
  // Ranks Bob once before he leaves, so that the later call has to drop him from the order kept so
  // far.
  world.updatePlayersRank();
  tick();
  EXPECT_EQ(world.getPlayer(2), nullptr);
  EXPECT_EQ(anna().numericalObject().HP(), 995u);
  EXPECT_THAT(world.updatePlayersRank(), ElementsAre(&anna()));
}

// -- the end --------------------------------------------------------------------------------------------

TEST_F(Told, AfterTheEndTheOthersAreHeardOut) {
  // The third number bounds the remote clock: ten ticks from 100 end at 105, not 110.
  start(110, 100, 105);
  tick(10);
  EXPECT_EQ(world.frameSync.remoteGameFrame(), 105);
  world.isFinishGame = true;
  tick();
  EXPECT_TRUE(world.gameOver());
  const int32_t last = world.frameSync.localGameFrame();
  reward(static_cast<uint32_t>(last - 1), 7);
  heard.take();
  const auto place = anna().position();
  line.key('W', true);
  // Lifts that bound. The local clock stays at last while the remote one runs up to it and stops
  // there too, so the message for last - 1 is still heard.
  world.frameSync.expectedCmdFame = 300;
  tick();
  heard.take();
  tick(last);
  EXPECT_EQ(world.frameSync.localGameFrame(), last);
  EXPECT_EQ(world.frameSync.remoteGameFrame(), last);
  EXPECT_THAT(heard.take(), ElementsAre("7"));
  EXPECT_EQ(anna().position(), place);
}

// Which closes the line: nothing more comes there.
TEST_F(Told, AResultInTheLobbyEndsTheBattleToo) {
  start(100, 100, 300);
  tick();
  EXPECT_FALSE(world.gameOver());
  BattleResults::instance().gameResultInfo = std::make_shared<XMO_GameResult_200>();
  tick();
  EXPECT_TRUE(world.gameOver());
}

struct DeathMatch : Told {
  DeathMatch() : Told(BATTLE_TYPE::DEATH_MATCH_TYPE) {}
};

TEST_F(DeathMatch, EndsWithTheLastKill) {
  start(100, 100, 300);
  tick();
  // The finishing count stands last, since 24 and 26 are both expected to leave the battle
  // running.
  for (const uint32_t kills : {24u, 26u, 25u}) {
    tell<XMO_BC_DynamicGameInfo>([kills](auto& m) { m.team2KilledCnt = kills; });
    tick();
    EXPECT_EQ(world.gameOver(), kills == 25);
  }
}

// -- what lies on the field -----------------------------------------------------------------------------

TEST_F(Told, APickupComesByParachuteUnderOneName) {
  start(100, 100, 300);
  tick();
  tell<XMO_BC_PropInfo>([&](auto& m) { m.id = 9, m.type = 1, m.flysec = 4.5, m.pos_x = 7; });
  // A flight of 4.5 s is 67.5 frames, so the parachute still holds the id after 68 ticks and the
  // prop has taken it over after the 69th.
  tick(68);
  ASSERT_TRUE(dynamic_cast<Parachute*>(world.getEntity(9)));
  tick();
  auto* prop = dynamic_cast<Prop*>(world.getEntity(9));
  ASSERT_TRUE(prop);
  EXPECT_EQ(prop->position.x, 7);

  // The player's own pickups go at once, others' on their frame.
  tell<XMO_BC_PropInfo>([&](auto& m) { m.id = 10, m.type = 2; });
  tick();
  const auto later = static_cast<uint32_t>(world.frameSync.remoteGameFrame() + 3);
  tell<XMO_BC_EntityEvent>([&](auto& m) { m.id = 9, m.eventType = 2, m.playerID = 1, m.frame = later; });
  tell<XMO_BC_EntityEvent>([&](auto& m) { m.id = 10, m.eventType = 2, m.playerID = 2, m.frame = later; });
  EXPECT_FALSE(world.getEntity(9));
  EXPECT_TRUE(world.getEntity(10));
  // A tick handles its frame before it moves on, so four of them cover the current frame up to the
  // third after it, which is the one in the message.
  tick(4);
  EXPECT_FALSE(world.getEntity(10));
}

TEST_F(Told, MinesSinkUnlessTheyLayThereBefore) {
  const auto lay = [&](uint32_t id) { tell<XMO_BC_MineInfo>([id](auto& m) { m.id = id; }); };
  // The reference cast throws for an entity that is no mine, which fails the test.
  const auto height = [&](uint32_t id) { return dynamic_cast<Mine&>(*world.getEntity(id)).height(); };
  lay(1);
  start(100, 100, 300);
  lay(2);
  tick();
  EXPECT_NEAR(height(1), -0.399, 1e-6);
  EXPECT_EQ(height(2), 0);
  // Thirty pictures of 1/30 s are one second and half the depth, 0.1995 of 0.399. Forty more go
  // past the two seconds it takes, and the mine stops at its depth.
  for (int i = 0; i < 30; ++i) world.updateDisplay(1 / 30.0, 1);
  EXPECT_NEAR(height(2), -0.1995, 1e-4);
  for (int i = 0; i < 40; ++i) world.updateDisplay(1 / 30.0, 1);
  EXPECT_NEAR(height(2), -0.399, 1e-6);
}

TEST_F(Told, RanksByWhatTheBattleIsAboutAndKeepsTies) {
  addPlayer(3, "Carl");
  start(100, 100, 300);
  tick();
  const auto rank = [&] {
    std::string names;
    for (const auto* player : world.updatePlayersRank()) names += player->nickname[0];
    return names;
  };
  EXPECT_EQ(rank(), "ABC");
  world.getPlayer(3)->statisticObject().addScore(10);
  EXPECT_EQ(rank(), "CAB");
  // Now the three have 10 points each. Carl stays ahead because ties keep the order of the
  // previous ranking, not that of joining.
  anna().statisticObject().addScore(10);
  bob().statisticObject().addScore(10);
  EXPECT_EQ(rank(), "CAB") << "who is level keeps the place";
  // Among level scores Bob's kill lifts him to the front, and Carl's death drops him behind Anna.
  world.getPlayer(3)->statisticObject().addDeath();
  bob().statisticObject().addKill();
  EXPECT_EQ(rank(), "BAC");
}

}  // namespace
}  // namespace karvo
