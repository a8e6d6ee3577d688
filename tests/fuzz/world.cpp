// A battle told by a server that says anything in any order, with ticks, sleep and keys between.
#include <cstddef>
#include <cstdint>

#include "base/ConstTypes.h"
#include "engine/scene/Scene.h"
#include "lobby/progress/GameStepManager.h"
#include "media/Input.h"
#include "net/SessionManager.h"
#include "net/ZQNetworkMonitor.h"
#include "net/packet/Codec.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "system/Tasks.h"
#include "tests/support/GamePeer.h"
#include "tests/support/NetWorld.h"
#include "ui/input/InputController.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"

using namespace karvo;

namespace {

// Feeds a client's battle world with messages made from the input, mixed with ticks, key presses
// and jumps of the clock. An odd first byte sets up a regular battle with two tanks; after an even
// one the messages meet a world that was told nothing. Messages are built as values, field by
// field, and turned into records before the world receives them. The Server and the singletons
// stay alive between inputs, so each run closes its session, forgets the keys and disposes of its
// world. Bytes that are read past the end count as 0.
struct Input {
  std::span<const uint8_t> bytes;
  uint8_t next() {
    if (bytes.empty()) return 0;
    const uint8_t first = bytes.front();
    bytes = bytes.subspan(1);
    return first;
  }
};

// Mostly small, so that messages name the same players, and around the frame that is played; then anything.
double number(Input& input, const GameplayWorld& world) {
  const int byte = input.next();
  if (byte < 32) return byte;
  // From 16 frames before the current one to 47 after it: a byte of 50 means two frames ahead.
  if (byte < 96) return world.frameSync.remoteGameFrame() + byte - 48;
  // Places from -144 to 139.5, in steps of 4.5.
  if (byte < 160) return (byte - 128) * 4.5;
  // Close to the largest value that a float can hold.
  if (byte == 255) return 3e38;
  // Powers of two from 2^-50 to 2^44, positive for odd bytes: 213 gives 8 and 212 gives -4.
  return std::ldexp(1.0, byte - 210) * (byte & 1 ? 1 : -1);
}

Value record(const Record& kind, Input& input, const GameplayWorld& world) {
  Value::Object members;
  for (const auto& field : kind.fields) {
    if (field.list) {
      Value::List items;
      // At most four elements, each built by the same function. Once the input is used up the
      // count is 0, so nested lists come to an end.
      for (int count = input.next() % 5; count > 0; --count) items.push_back(record(*field.element, input, world));
      members.emplace_back(field.name, std::move(items));
    } else if (field.kind == FieldKind::text || field.kind == FieldKind::text_or_null) {
      members.emplace_back(field.name, std::string(input.next() % 8, 'x'));
    } else {
      members.emplace_back(field.name, number(input, world));
    }
  }
  return members;
}

struct Server {
  // Runs once for the whole process and prepares what a battle looks up: settings, the map and the
  // kinds of messages. The members are built before this body, so net can already be used.
  Server() {
    net.app.create<Tasks>(1);
    net.app.create<InputController>();
    net.config.serverSetting = Value::Object{{"CLIENT_USER_CMD_BATCH_CNT", 3}, {"SERVER_USER_CMD_BATCH_CNT", 1}};
    net.config.SHOW_AI_DEBUG_INFO = true;
    // The map's drawing goes where the client looks for the name that is registered below; begin()
    // refers to it by its id, 3.
    writeFile(net.folder / "application/assets/model/scene/town/town.svg",
              *readFile(KARVO_ROOT "/tests/fixtures/maps/town.svg"));
    MapInfoManager::instance()->init({Value::Object{{"map_id", 3}, {"name", "town"}, {"flags", 1}}}, false);
    GameStepManager::createInstance().setCurrentStepName(GAMESTEP::FINISHED);
    SessionManager::createInstance();
    for (const auto* kind : allRecords()) {
      // Keeps the battle messages that can be made on their own; others have no maker to call.
      if (kind->make && std::string_view(kind->name).starts_with("XMO_BC_")) kinds.push_back(kind);
    }
  }
  NetWorld net;
  std::vector<const Record*> kinds;
};

// Two tanks on the field.
void begin(GameplayWorld& world, uint8_t battleType) {
  // Takes the message by value and gives the world a shared copy, so the caller's object stays
  // usable.
  const auto tell = [&](auto message) {
    world.network().onDataReceived(std::make_shared<decltype(message)>(std::move(message)));
  };
  XMO_BC_StaticGameInfo_1_8_0 game;
  game.gameTotalFrames = 2700;
  game.mapid = 3;
  game.battle_type = battleType;
  tell(game);
  XMO_BC_DynamicGameInfo clocks;
  // Both clocks and the states of the players below start at frame 100, so nobody begins in the
  // past or the future.
  clocks.localFrame = clocks.remoteFrame = 100;
  for (uint32_t id = 1; id <= 2; ++id) {
    XMO_BC_StaticPlayerInfo player;
    // Each player is a team of its own, which makes the two opponents.
    player.id = player.team = id;
    player.isOwer = id == 1;
    player.defaultHP = 1000;
    player.ammo = id;
    player.defaultFireCoolDownFrames = 38;
    player.defaultLineAccFactor = 15000;
    player.defaultAngAccFactor = 900;
    player.defaultTurretAccFactor = 1500;
    tell(player);
  }
  tell(clocks);
  for (uint32_t id = 1; id <= 2; ++id) {
    XMO_BC_DynamicPlayerInfo player;
    player.frame = 100;
    player.id = id;
    player.isAlive = 1;
    player.HP = 1000;
    // The tanks stand apart, at 20 and 40.
    player.pos_x = 20.0 * id;
    tell(player);
  }
  // No time passes here; the world works through what it was told before the first step.
  world.network().update(0);
}

// One frame in the order of the game: the keys are read, the world moves, and then the input is
// cleared, so that the update still sees it.
void tick(GameplayWorld& world) {
  constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;
  InputController::instance()->update(dt);
  world.updateInput(dt);
  world.update(dt);
  world.clearInput();
  world.updateDisplay(dt, 0.5);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static Server server;
  auto& session = *SessionManager::instance()->gameplaySession();
  ZQNetworkMonitor::instance().init("server", 1);
  session.connect("server", 1);
  GamePeer peer(server.net.network.socket(), MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE);
  peer.accept();

  GameplayWorld world(std::make_shared<Scene>(), {});
  Input input{{data, size}};
  // The bits above the lowest give the battle type: 11 is odd and means type 5.
  if (const uint8_t first = input.next(); first & 1) begin(world, first >> 1 & 15);
  while (!input.bytes.empty()) {
    const int what = input.next();
    if (what < 64) {
      // One to 16 ticks. The condition is asked before each, because the world may tick only once
      // the dynamic information is there.
      for (int i = what % 16; i >= 0 && world.isDynimicInfoRecved(); --i) tick(world);
    } else if (what < 72) {
      constexpr int keys[] = {'W', 'A', 'S', 'D', Key::Space, 'E', 'Q', '1'};
      InputController::instance()->onKey({keys[what - 64], true, false});
    } else if (what < 76) {
      // Sleeps of 4096, 8192, 16384 or 32768 ms, long enough for timeouts to matter.
      server.net.clock.advance(1 << (what - 60));
    } else {
      // The remaining 180 values are spread over the kinds by the remainder.
      const auto& kind = *server.kinds[static_cast<size_t>(what - 76) % server.kinds.size()];
      const MessagePtr message(kind.make());
      valueToRecord(record(kind, input, world), kind, recordOf(*message));
      world.network().onDataReceived(message);
    }
    SessionManager::instance()->flush();
    // Reads away what the client has sent, so that it does not pile up over a long input.
    while (peer.next()) {
    }
  }
  // The world goes first, while the session and the singletons that it uses are still there. The
  // timers then run once more, and what is left for later deletion is freed before the next input.
  world.dispose();
  InputController::instance()->forgetKeys();
  session.safeCloseConnection();
  server.net.timers.run();
  Graveyard::empty();
  return 0;
}
