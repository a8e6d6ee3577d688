/*
 * Times messages as they are written into a frame in memory and read back, with no socket in
 * between. Battle messages use the binary, undeflated flags, while the ranking is written and read
 * both with and without deflation, so its time can be weighed against the reported bytes. The last
 * benchmark instead turns the network, timers and sessions over in the order of a main loop.
 */
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "net/NetPackager.h"
#include "net/SessionManager.h"
#include "net/packet/Battle.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"

namespace karvo {
namespace {

constexpr uint32_t battleFlags = MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE;

// Framed, cut out of the stream, and read again.
void roundTrip(benchmark::State& state, const XMO_Interface& message, uint32_t flags) {
  // Kept outside the loop so that its storage can serve again in later iterations.
  Bytes frame;
  for (auto _ : state) {
    writeFrame(message, flags, frame);
    benchmark::DoNotOptimize(readFrame(frame));
  }
  state.counters["bytes"] = static_cast<double>(frame.size());
  state.SetItemsProcessed(state.iterations());
}

void battleHit(benchmark::State& state) { roundTrip(state, XMO_BC_PlayerGettingShot(), battleFlags); }
BENCHMARK(battleHit);

void battleFrameSync(benchmark::State& state) { roundTrip(state, XMO_BC_FrameSync(), battleFlags); }
BENCHMARK(battleFrameSync);

UserCmds commands() {
  UserCmds cmds;
  for (int32_t frame = 0; frame < 6; ++frame) {
    // The commands are numbered 0 to 5, one move state each.
    UserCmd cmd(frame);
    cmd.createMoveState();
    cmds.addUserCmd(cmd);
  }
  return cmds;
}

// Six commands and their tank's state: packed, sent, received and unpacked.
void battleCommands(benchmark::State& state) {
  const auto cmds = commands();
  Bytes frame;
  for (auto _ : state) {
    writeFrame(*NetPackager::packPlayerUserCmds(1, cmds), battleFlags, frame);
    const auto message = as<XMO_BC_PlayerUserCmds>(readFrame(frame));
    // The 6 has to match the number of commands that commands() makes, and entry 0 is the one
    // player packed above.
    benchmark::DoNotOptimize(NetPackager::unpackUserCmds(message->vector[0], 6));
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(battleCommands);

// A ranking of some 4 KB of JSON.
XMO_Toplist_List ranking() {
  XMO_Toplist_List list;
  list.rank.resize(85);
  // It is raised in the middle of a row, while the name is built. The first row has serial number
  // 1, role_id 100,037 and "Commander 1", but level 2 and exploit 248,046. The last exploit is
  // 250,000 - 86 * 977 = 165,978, so it stays positive.
  uint32_t next = 1;
  for (auto& row : list.rank) {
    row.serial_number = next;
    row.role_id = 100'000 + next * 37;
    row.role_nickname = "Commander " + std::to_string(next++);
    row.role_nationality = "de";
    row.level = next % 18;
    row.exploit = 250'000 - next * 977;
  }
  return list;
}

void lobbyWrite(benchmark::State& state) {
  const auto list = ranking();
  Bytes frame;
  for (auto _ : state) writeFrame(list, static_cast<uint32_t>(state.range(0)), frame);
  state.counters["bytes"] = static_cast<double>(frame.size());
}
BENCHMARK(lobbyWrite)->ArgName("flags")->Arg(MESSAGE_FLAG_NOT_DEFLATE)->Arg(0);

void lobbyRead(benchmark::State& state) {
  Bytes frame;
  writeFrame(ranking(), static_cast<uint32_t>(state.range(0)), frame);
  // One frame is written before the loop and read over and over, so this relies on readFrame
  // leaving the buffer as it was.
  for (auto _ : state) benchmark::DoNotOptimize(readFrame(frame));
  state.counters["bytes"] = static_cast<double>(frame.size());
}
BENCHMARK(lobbyRead)->ArgName("flags")->Arg(MESSAGE_FLAG_NOT_DEFLATE)->Arg(0);

// A frame of the main loop in which nothing arrived.
void idleFrame(benchmark::State& state) {
  Application app;
  app.own<Clock>(std::make_unique<SystemClock>());
  auto& timers = app.create<Timers>();
  app.create<Tasks>();
  auto& network = app.own<Network>(createNetwork());
  auto& sessions = SessionManager::createInstance();
  for (auto _ : state) {
    network.poll();
    timers.run();
    // Flushing comes last, so that what polling or a timer puts into a session can leave in the
    // same frame.
    sessions.flush();
  }
}
BENCHMARK(idleFrame);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
