/*
 * Runs the real server battle and the client's world in one process, on one clock that moves by
 * hand, with a queue for each direction that holds messages back. The constructor builds both
 * sides and connects them, open() waits until the client knows the battle, and play() then repeats
 * pass(). Each pass moves the clock, ticks the server when it is due, delivers what has arrived
 * and lets the client run a frame. Along the way it gathers the counters, positions and errors
 * that tests read afterwards, and calls their hooks.
 */
#pragma once

#include <cmath>
#include <deque>
#include <map>
#include <memory>

#include "base/Application.h"
#include "engine/scene/Scene.h"
#include "media/Input.h"
#include "net/NetPackager.h"
#include "net/SessionManager.h"
#include "net/ZQNetworkMonitor.h"
#include "rules/MapInfo.h"
#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"
#include "system/Json.h"
#include "system/Tasks.h"
#include "tests/support/GamePeer.h"
#include "tests/support/NetWorld.h"
#include "ui/input/InputController.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Player.h"

namespace karvo {

// What a line does to everything on its way.
struct Line {
  int64_t delay = 0;   // milliseconds, one way
  int64_t jitter = 0;  // up to so many more
  // A message due from stallAt up to, but not including, stallAt + stallFor waits for the end of
  // that span. With both at zero the span is empty and nothing stalls.
  int64_t stallAt = 0, stallFor = 0;
  // Hands the client's socket one byte at a time, so that its reader has to put messages together
  // from pieces.
  bool isByteWise = false;
};

// The client's battle, played without a window against the real server's, by the messages of the wire.
class BattleLine {
 public:
  static constexpr int64_t step = 11;      // a sixth of a tick
  static constexpr int stepsPerFrame = 3;  // of the client
  static constexpr uint32_t mapID = 3;

  explicit BattleLine(const Line& how = {}, BattleSetup setup = {.totalFrames = 180 * 15, .seed = 4}, int robots = 10,
                      BattleParts parts = {})
      : line(how), battle(withMap(setup), field(), nullptr) {
    net.app.create<Tasks>(1);
    net.app.create<InputController>();
    net.config.serverSetting = *parseJson(R"({"CLIENT_USER_CMD_BATCH_CNT":3,"SERVER_USER_CMD_BATCH_CNT":1})");
    const std::string map = "application/assets/model/scene/town/town.svg";
    // Both sides must drive on the same ground: the client's copy is written here under the test's
    // folder, while field() loads the same fixture for the server.
    writeFile(net.folder / map, *readFile(KARVO_ROOT "/tests/fixtures/maps/town.svg"));
    MapInfoManager::instance()->init({Value::Object{{"map_id", mapID}, {"name", "town"}, {"flags", 1}}}, false);

    const bool isTeam = BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(setup.type));
    Fighter fighter;
    fighter.role_id = 5;
    fighter.nickname = "Anna";
    fighter.team = isTeam ? 1 : 0;
    own = battle.addPlayer(fighter);
    for (int i = 0; i < robots; ++i) {
      fighter.role_id = 0;
      fighter.nickname = "Robot";
      // In a team battle the player is in team 1 and the robots take 2, 1, 2, 1 and so on, so ten
      // of them make it six against five.
      if (isTeam) fighter.team = 2 - static_cast<uint32_t>(i) % 2;
      battle.addRobot(fighter, static_cast<RobotSkill>(i % 3));
    }
    auto& session = *SessionManager::createInstance().gameplaySession();
    world = std::make_unique<GameplayWorld>(std::make_shared<Scene>(), std::move(parts));
    ZQNetworkMonitor::instance().init("server", 1);
    session.connect("server", 1);
    // The peer takes the network's socket after the session has connected, and accepts before
    // open() lets the server send.
    peer = std::make_unique<GamePeer>(net.network.socket(), MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE);
    peer->accept();
  }
  // The body runs before the members are destroyed, so the world is disposed of while the peer,
  // the battle and the network still exist.
  ~BattleLine() { world->dispose(); }

  // Up to the first tick, as the loader does it.
  void open() {
    battle.connect(
        own, [this](const XMO_Interface& message) { send(message); }, 2 * line.delay + line.jitter);
    while (!world->isStaticInfoRecved) pass();
    // The client's part of the handshake. From here on isWaiting makes frame() update the network,
    // without which the wait below would pass with no client behind it.
    for (int i = 0; i < 3; ++i) world->network().sendFrameSyncPkg();
    world->network().sendMsg(*NetPackager::packPlayerGameStart());
    isWaiting = true;
    while (!world->isDynimicInfoRecved()) pass();
    world->network().update(0.033);
    isWaiting = false;
    isPlaying = true;
    // Ticks are counted from here, so time spent on loading is not caught up with in a burst.
    nextTick = net.clock.milliseconds();
  }

  void play(double seconds) {
    const auto end = net.clock.milliseconds() + static_cast<int64_t>(seconds * 1000);
    while (net.clock.milliseconds() < end) pass();
  }

  // A moment, for both sides and the line between them.
  void pass() {
    // The order matters. What the server sends in its tick without a delay is due now and is
    // delivered in this same pass, while what the client sends at the end waits at least for the
    // next one.
    net.clock.advance(step);
    net.timers.run();
    if (++steps % 6 == 0) {
      battle.tick();
      // Filed under the frame just played, as compare() looks it up. Dead tanks get no entry, and
      // so no error is measured against them.
      auto& now = history[battle.frame() - 1];
      for (const auto* tank : battle.tanks()) {
        if (tank->isAlive) now[tank->id] = tank->physical.position();
      }
    }
    const int64_t now = net.clock.milliseconds();
    while (!toServer.empty() && toServer.front().first <= now) {
      const auto message = std::move(toServer.front().second);
      toServer.pop_front();
      countLate(*message);
      battle.receive(own, *message);
    }
    while (!toClient.empty() && toClient.front().first <= now) {
      const auto bytes = std::move(toClient.front().second);
      toClient.pop_front();
      if (!line.isByteWise) {
        peer->socket().receive(bytes);
      } else {
        for (const auto& byte : bytes) peer->socket().receive(std::span(&byte, 1));
      }
    }
    if (steps % stepsPerFrame == 0) frame(now);
    Graveyard::empty();
  }

  void key(int code, bool isDown) { InputController::instance()->onKey({code, isDown, false}); }
  Player& player() { return *world->localPlayer(); }
  Tank& serverTank() { return *battle.tank(own); }

  Line line;
  NetWorld net;
  Battle battle;
  uint32_t own = 0;
  std::unique_ptr<GameplayWorld> world;
  std::unique_ptr<GamePeer> peer;
  std::function<void(int tick)> onTick;  // before each, to press keys
  std::function<void()> onTicked;
  // Called when a message reaches the server, after the line's delay, and before the battle
  // receives it.
  std::function<void(const XMO_Interface&)> onSent;

  int ticks = 0;
  // A command is late when its frame is below the battle's frame on arrival: at frame 101, one for
  // 100 is late and one for 101 is not.
  int commands = 0, lateCommands = 0;
  int relayedStates = 0;
  std::map<int32_t, std::map<uint32_t, glm::dvec2>> history;  // where the server had everybody after a frame
  std::map<int, int> advances;                                // ticks, by how far the replay went on in them
  std::vector<double> errors;                                 // how far off the others were seen, tick by tick

 private:
  static BattleSetup withMap(BattleSetup setup) {
    setup.mapID = mapID;
    return setup;
  }
  // Loaded once for the whole process and shared as const, so the many battles of a test do not
  // read the map again.
  static std::shared_ptr<const Battleground> field() {
    static const auto town = Battleground::load(KARVO_ROOT "/tests/fixtures/maps/town.svg");
    return town;
  }

  int64_t arrival(int64_t last) {
    const int64_t now = net.clock.milliseconds();
    int64_t due = now + line.delay + (line.jitter ? chance.below(static_cast<int>(line.jitter)) : 0);
    // With a stall at 30000 for 700, a message due at 30050 arrives at 30700. So does one sent
    // later but due at 30690.
    if (due >= line.stallAt && due < line.stallAt + line.stallFor) due = line.stallAt + line.stallFor;
    return std::max(due, last);  // nothing overtakes on a stream
  }
  void send(const XMO_Interface& message) {
    if (const auto* relay = as<XMO_BC_PlayerUserCmds>(&message))
      relayedStates += static_cast<int>(relay->vector.size());
    lastToClient = arrival(lastToClient);
    // The queue keeps encoded bytes rather than the message, so the reference need not outlive
    // this call.
    toClient.emplace_back(lastToClient, peer->frameOf(message));
  }
  void countLate(const XMO_Interface& message) {
    if (onSent) onSent(message);
    const auto* batch = as<XMO_BC_PlayerUserCmds>(&message);
    if (!batch) return;
    for (const auto& entry : batch->vector) {
      const auto unpacked = NetPackager::unpackUserCmds(entry, NetPackager::fullFrame(batch->frame, battle.frame()));
      for (const auto& command : unpacked.userCmds()) ++commands, lateCommands += command.frame < battle.frame();
    }
  }
  void compare() {
    // A frame without an entry gets an empty one here, in which nobody is found, and nothing is
    // measured.
    const auto& there = history[world->frameSync.remoteGameFrame() - 1];
    for (const auto& player : world->players()) {
      const auto found = there.find(player->id);
      if (player->isOwner || !player->isAlive() || player->isDissmissed() || found == there.end()) continue;
      errors.push_back(glm::distance(player->position(), found->second));
    }
  }
  void frame(int64_t now) {
    constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;
    if (isWaiting) world->network().update(0.033);
    // At most three ticks a frame to catch up. A client frame is 33 ms and a tick 66, so normally
    // every second frame has one.
    for (int i = 0; isPlaying && now > nextTick && i < 3; ++i) {
      if (onTick) onTick(ticks);
      ++ticks;
      InputController::instance()->update(dt);
      world->updateInput(dt);
      const int32_t before = world->frameSync.remoteGameFrame();
      world->update(dt);
      // The first tick is left out, which is why the tests compare with ticks - 1.
      if (ticks > 1) ++advances[world->frameSync.remoteGameFrame() - before];
      world->clearInput();
      if (onTicked) onTicked();
      // Moves on by a fixed amount and not from now, so a tick that ran late does not push back
      // those after it.
      nextTick += 66;
      compare();
    }
    // What the ticks above have sent must leave the session before the peer can read it.
    SessionManager::instance()->flush();
    for (auto message = peer->next(); message; message = peer->next()) {
      lastToServer = arrival(lastToServer);
      toServer.emplace_back(lastToServer, std::move(message));
    }
    if (isPlaying) world->updateDisplay(0.033, 0.5);
  }

  std::deque<std::pair<int64_t, MessagePtr>> toServer;
  std::deque<std::pair<int64_t, Bytes>> toClient;
  int64_t lastToServer = 0, lastToClient = 0;
  int64_t nextTick = 0;
  int steps = 0;
  bool isWaiting = false, isPlaying = false;
  // A fixed seed, so that jitter falls the same way in each run.
  Random chance{9};
};

}  // namespace karvo
