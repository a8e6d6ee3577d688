/*
 * Checks how a player's commands travel in battle and how the line is measured. Commands are
 * packed into bytes, a queue of them becomes one message with an end frame and a few move states,
 * and unpacking counts back from that frame to number the commands. The monitor tests send pings
 * on the fake clock of NetWorld and follow the averages and frame counts that come out.
 */
#include <gmock/gmock.h>

#include "base/Log.h"
#include "base/ZQUtility.h"
#include "net/NetPackager.h"
#include "net/ZQNetworkMonitor.h"
#include "tests/support/NetWorld.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using CmdByte = NetPackager::CmdByte;

template <size_t count>
std::array<CmdByte, count> bytes(std::array<uint32_t, count> values) {
  std::array<CmdByte, count> result;
  for (size_t i = 0; i < count; ++i) result[i].cmdByte = values[i];
  return result;
}

UserCmd command(int32_t x, int32_t y, std::initializer_list<bool UserCmd::*> buttons = {}) {
  UserCmd cmd;
  cmd.joystickX = x;
  cmd.joystickY = y;
  for (const auto button : buttons) cmd.*button = true;
  return cmd;
}

TEST(NetPackager, CommandsFillThreeBytes) {
  // x + 1024 fills the lowest 11 bits, y + 32 the next 6, and the buttons come above. A stick at
  // rest is 1024 + (32 << 11) = 0x10400, sent low byte first as 00 04 01.
  const struct {
    UserCmd cmd;
    std::array<uint32_t, 3> wire;
    int32_t x;  // as it comes back
  } cases[] = {
      {command(0, 0), {0x00, 0x04, 0x01}, 0},
      {command(-1024, 31, {&UserCmd::fireButton}), {0x00, 0xF8, 0x03}, -1024},
      {command(1023, -32, {&UserCmd::skillButton3}), {0xFF, 0x07, 0x80}, 1023},
      // Beyond its range the stick stays at the end, and touches nothing else.
      {command(2000, -32, {&UserCmd::skillButton3}), {0xFF, 0x07, 0x80}, 1023},
      {command(-2000, 31, {&UserCmd::fireButton}), {0x00, 0xF8, 0x03}, -1024},
  };
  for (const auto& [cmd, wire, x] : cases) {
    std::array<CmdByte, 3> packed;
    NetPackager::packUserCmdNewBattle(packed, cmd);
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(packed[i].cmdByte, wire[i]) << cmd.toString();
    UserCmd copy;
    NetPackager::unpackUserCmdNewBattle(packed, copy);
    EXPECT_EQ(copy.joystickX, x);
    EXPECT_EQ(copy.joystickY, cmd.joystickY);
    EXPECT_EQ(copy.fireButton, cmd.fireButton);
    EXPECT_EQ(copy.skillButton3, cmd.skillButton3);
  }
  UserCmd old;
  // Two other layouts, in which a stick at rest is not sent as zeros either.
  NetPackager::unpackUserCmd(bytes<2>({0x20, 0x08}), old);
  EXPECT_EQ(old.toString(), command(0, 0).toString());
  NetPackager::unpackUserCmdExternal(bytes<3>({0x00, 0x08, 0x02}), old);
  EXPECT_EQ(old.toString(), command(0, 0).toString());
}

TEST(NetPackager, ABatchCarriesEverySixthState) {
  UserCmds cmds;
  for (int32_t frame = 10; frame <= 12; ++frame) {
    UserCmd cmd(frame);
    cmd.createMoveState();
    cmd.moveState->pos.x = frame;
    cmds.addUserCmd(cmd);
  }
  const auto message = NetPackager::packPlayerUserCmds(7, cmds);
  // The frame sent is one past the last command. Of the states at 10, 11 and 12 just that of 11
  // goes: it leaves 5 when divided by 6, like 70001 further down.
  EXPECT_EQ(message->frame, 13u);
  ASSERT_EQ(message->vector.size(), 1u);
  EXPECT_EQ(message->vector[0].id, 7u);
  ASSERT_EQ(message->vector[0].moveVec.size(), 1u);
  EXPECT_EQ(message->vector[0].moveVec[0].frame, 11u);

  const auto copy = NetPackager::unpackUserCmds(message->vector[0], 13);
  ASSERT_EQ(copy.length(), 3u);
  EXPECT_EQ(copy.firstUserCmd()->frame, 10);
  EXPECT_FALSE(copy.firstUserCmd()->moveState);
  EXPECT_EQ(copy.userCmds()[1].moveState->pos.x, 11);
}

TEST(NetPackager, EntriesFromOthersAreReadWithCare) {
  NetPackager::PlayerEntry entry;
  entry.cmdType = 2;  // two bytes, three, two
  entry.cmdVec.resize(7);
  EXPECT_EQ(NetPackager::unpackUserCmds(entry, 2).length(), 3u);
  // Three commands that end before frame 2 begin at -1, which is accepted.
  EXPECT_EQ(NetPackager::unpackUserCmds(entry, 2).firstUserCmd()->frame, -1);
  // 2 + 3 bytes are read, and the single byte left is dropped.
  entry.cmdVec.resize(6);  // the last one is cut short
  EXPECT_EQ(NetPackager::unpackUserCmds(entry, 2).length(), 2u);
  entry.cmdVec.clear();
  EXPECT_TRUE(NetPackager::unpackUserCmds(entry, 2).isEmpty());
}

// fullFrame takes the low 16 bits and a frame known to be near, and picks the closest number with
// these bits. 4 near 65530 is 65536 + 4, 10 away; 65535 near 2 is -1, 3 away.
TEST(NetPackager, FramesOutliveTheir16Bits) {
  EXPECT_EQ(NetPackager::fullFrame(300, 290), 300);
  EXPECT_EQ(NetPackager::fullFrame(4, 65530), 65540);
  EXPECT_EQ(NetPackager::fullFrame(65530, 65540), 65530);
  EXPECT_EQ(NetPackager::fullFrame(65535, 2), -1);
  EXPECT_EQ(NetPackager::fullFrame(1, 200000), 196609);

  // A state still finds its command there.
  UserCmds cmds;
  UserCmd cmd(70001);
  cmd.createMoveState();
  cmds.addUserCmd(cmd);
  const auto message = NetPackager::packPlayerUserCmds(1, cmds);
  Bytes body;
  message->packetData(body);
  XMO_BC_PlayerUserCmds copy;
  copy.parseData(body, 0, false);
  // The message ends at 70002, which is 4466 in 16 bits; near 69990 that is 70002 again, and one
  // command before it is 70001.
  const auto back = NetPackager::unpackUserCmds(copy.vector[0], NetPackager::fullFrame(copy.frame, 69990));
  EXPECT_EQ(back.firstUserCmd()->frame, 70001);
  EXPECT_TRUE(back.firstUserCmd()->moveState);
}

TEST(NetPackager, BatchesStayWithinTheirLimits) {
  NetWorld world;
  const auto count = [&](Value wanted) {
    world.config.serverSetting = Value::Object{{"CLIENT_USER_CMD_BATCH_CNT", std::move(wanted)}};
    return NetPackager::batchCount();
  };
  // The setting is kept between 1 and 6, and an empty value counts as 1.
  EXPECT_EQ(count(3), 3);
  EXPECT_EQ(count(0), 1);
  EXPECT_EQ(count(100), 6);
  EXPECT_EQ(count({}), 1);
  // A negative lag is sent as 0, since as an unsigned number it would be huge.
  EXPECT_EQ(NetPackager::packFrameSync(5, -3)->lag, 0u);
}

TEST(UserCmds, QueueKeepsItsOrder) {
  Application app;
  int reports = 0;
  setLogSink([](LogLevel, std::string_view) {});
  app.create<AssertHandler>().report = [&](std::string_view) { ++reports; };
  UserCmds cmds("CHECK");
  EXPECT_FALSE(cmds.popFirstMove());
  EXPECT_FALSE(cmds.firstUserCmd());
  for (const int32_t frame : {10, 14, 11}) cmds.addUserCmd(UserCmd(frame));
  UserCmds later;
  EXPECT_EQ(later.addUserCmdsAfterAndInclude(cmds, 11), 2);
  // Commands stay in the order they were added: sorted by frame, 14 would be at 2.
  EXPECT_EQ(cmds.findUserCmdWithFrame(14), &cmds.userCmds()[1]);
  UserCmd seen(15);
  seen.createMoveState();
  later.addUserCmds(std::vector{UserCmd(12), seen});
  EXPECT_EQ(later.length(), 4u);
  UserCmds states;
  states.addUserCmdsHaveMoveState(std::as_const(later).userCmds());
  EXPECT_EQ(states.length(), 1u);
  EXPECT_EQ(states.firstUserCmd()->frame, 15);
  // Stops at the first frame not before 12: 10 goes, and 11 stays because it stands behind 14.
  cmds.clearBeforeFrame(12);
  EXPECT_EQ(cmds.length(), 2u);
  EXPECT_EQ(cmds.popFirstMove()->frame, 14);
  for (int i = 0; i < 2 * UserCmds::MAX_LEN; ++i) cmds.addUserCmd(UserCmd(i));
  EXPECT_EQ(reports, 1);
  setLogSink({});
}

class MonitorTest : public testing::Test {
 protected:
  void sample(int64_t milliseconds) {
    monitor.sendPing();
    world.clock.advance(milliseconds);
    monitor.recvPing(4);
  }
  NetWorld world;
  ZQNetworkMonitor& monitor = ZQNetworkMonitor::instance();
};

TEST_F(MonitorTest, SmoothsTheRoundTrip) {
  monitor.init("battle", 5);
  EXPECT_EQ(monitor.networkLevel(), 6);
  // An answer without a question is ignored, or the first average below would not be 100.
  monitor.recvPing();  // nobody asked
  // Rows hold the average, the deviation, and average + 4 * deviation, in whole numbers. For 200
  // after 100: 100 + 100 / 8 = 112, then 50 * 3 / 4 + (200 - 112) / 4 = 59, then 112 + 4 * 59 =
  // 348.
  const std::vector<std::array<int32_t, 3>> expected{{100, 50, 300}, {112, 59, 348}, {123, 63, 375}, {113, 63, 365}};
  const int64_t samples[] = {100, 200, 200, 50};
  for (size_t i = 0; i < 4; ++i) {
    sample(samples[i]);
    EXPECT_EQ(monitor.ping(), expected[i][0]);
    EXPECT_EQ((monitor.RTO() - monitor.ping()) / 4, expected[i][1]);
    EXPECT_EQ(monitor.RTO(), expected[i][2]);
    EXPECT_EQ(monitor.pingFrame(), 2);
    EXPECT_EQ(monitor.halfPingFrame(), 1);
  }
  EXPECT_EQ(monitor.toString(),
            "Address:battle, Port:5, curPing:50, avgPing:113, lag:264, maxPing:200, minPing:50, RTTS:113, RTTD:63, "
            "RTO:365, correctTimes:0, remoteQuickPlay:0");
}

TEST_F(MonitorTest, GradesTheConnection) {
  // A frame is 66 ms here and a part counts as a whole one: 132 gives 2, 133 gives 3, and half of
  // 3 gives 2. 4000 ms would be 61 and is held at 60.
  const std::pair<int64_t, std::array<int32_t, 3>> cases[] = {
      // ms, level, frames, half in frames
      {0, {6, 0, 0}},   {132, {6, 2, 1}},    {133, {6, 3, 2}},    {299, {6, 5, 3}},
      {300, {5, 5, 3}}, {1499, {2, 23, 12}}, {1500, {1, 23, 12}}, {4000, {1, 60, 30}},
  };
  for (const auto& [milliseconds, expected] : cases) {
    monitor.clear();
    sample(milliseconds);
    EXPECT_EQ(monitor.networkLevel(), expected[0]) << milliseconds;
    EXPECT_EQ(monitor.pingFrame(), expected[1]) << milliseconds;
    EXPECT_EQ(monitor.halfPingFrame(), expected[2]) << milliseconds;
  }
}

TEST_F(MonitorTest, TolerancesFollowTheServersBatches) {
  world.config.serverSetting = Value::Object{{"SERVER_USER_CMD_BATCH_CNT", 3}};
  sample(200);
  EXPECT_EQ(monitor.halfPingFrame(), 2);
  EXPECT_EQ(monitor.localSlowFaultTolerantFrame(), 6);
  // The remote tolerance is half the ping plus the batch of 3: 2 + 3, and later 9 + 3. The local
  // one stays at 6 with a half of 2, and is 9 with a half of 9.
  EXPECT_EQ(monitor.remoteQuickFaultTolerantFrame(), 5);
  monitor.clear();
  sample(1150);
  EXPECT_EQ(monitor.localSlowFaultTolerantFrame(), 9);
  EXPECT_EQ(monitor.remoteQuickFaultTolerantFrame(), 12);
}

TEST(DelaySyncAgent, CountsDownOnce) {
  DelaySyncAgent agent;
  EXPECT_FALSE(agent.isDelaySyncActive());
  agent.setDelaySync(15);
  for (int i = 0; i < 14; ++i) agent.updateDelaySync();
  // Setting it again does not restart a running count: after 14 updates one more is enough.
  agent.setDelaySync(15);
  EXPECT_FALSE(agent.isDelaySyncActive());
  agent.updateDelaySync();
  EXPECT_TRUE(agent.isDelaySyncActive());
  agent.resetDelaySync();
  EXPECT_FALSE(agent.isDelaySyncActive());
  agent.setDelaySync(0);
  EXPECT_TRUE(agent.isDelaySyncActive());
}

}  // namespace
}  // namespace karvo
