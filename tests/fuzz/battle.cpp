// What two clients may send to a running battle. The input is a list of steps: a byte says who does what, and the bytes
// behind it how.
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "net/Frame.h"
#include "net/NetPackager.h"
#include "net/packet/Battle.h"
#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"
#include "system/Xml.h"
#include "tests/fuzz/Quiet.h"

using namespace karvo;

namespace {

// Plays a battle between two players from a list of bytes and aborts when an answer does not
// survive framing or a tank ends at a place that is not finite. The first byte picks the battle
// type, and each step then lets one player disconnect, connect again, send a raw message or steer
// before the battle ticks on. Both ways of sending end in Battle::receive, but raw messages pass
// through readFrame first, while steering hands over commands that were packed properly and then
// damaged. All steps draw from one Input, which shrinks as it is read.
constexpr char drawing[] = R"(<svg>
    <path fill="#FF0000" d="M0,0 1,0 1,1 0,1z"/><path fill="#FFFFFF" d="M-80,-80 80,-80 80,-75 -80,-75z"/>
    <path fill="#FFFFFF" d="M-80,75 80,75 80,80 -80,80z"/><path fill="#FFFFFF" d="M-80,-75 -75,-75 -75,75 -80,75z"/>
    <path fill="#FFFFFF" d="M75,-75 80,-75 80,75 75,75z"/><path fill="#0000FF" d="M-6,-6 6,-6 6,6 -6,6z"/>
    <path fill="#FFFF00" d="M-41,-40 -39,-40 -40,-36z"/><path fill="#FF00FF" d="M39,40 41,40 40,44z"/>
    <path fill="#00FF00" d="M29,-30 31,-30 30,-28z"/></svg>)";

// What a client may say there.
constexpr const Record* kinds[] = {
    &XMO_BC_PlayerUserCmds::record,
    &XMO_BC_PlayerStartGame::record,
    &XMO_BC_PlayerMoveCorrectAck::record,
    &XMO_BC_PlayerRebornAck::record,
    &XMO_BC_FrameSync::record,
    &XMO_BC_RebornPay::record,
    &XMO_BC_DynamicPlayerInfo::record,
    &XMO_BC_Quit::record,
};

// The bytes still to be read. Running out is no error: next() then gives 0 and take() gives what
// is left, perhaps nothing, so a step that has begun can finish.
struct Input {
  std::span<const uint8_t> bytes;
  uint8_t next() {
    const uint8_t byte = bytes.empty() ? 0 : bytes[0];
    bytes = bytes.subspan(!bytes.empty());
    return byte;
  }
  std::span<const uint8_t> take(size_t count) {
    const auto taken = bytes.first(std::min(count, bytes.size()));
    bytes = bytes.subspan(taken.size());
    return taken;
  }
};

struct Fight {
  Battle battle;
  uint32_t players[2];

  // Each player is connected before the start message goes in, so the answers to it are already
  // checked by the callback. In team battles the players get teams 1 and 2, otherwise both get 0.
  explicit Fight(uint8_t type) : battle(setup(type), field(), nullptr) {
    const bool isTeam = BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(battle.setup().type));
    for (uint32_t i = 0; i < 2; ++i) {
      Fighter fighter;
      fighter.role_id = 1 + i;
      fighter.team = isTeam ? 1 + i : 0;
      players[i] = battle.addPlayer(fighter);
      connect(i);
      battle.receive(players[i], XMO_BC_PlayerStartGame());
    }
    battle.payForRebirth = [](uint32_t) { return true; };
  }

  static BattleSetup setup(uint8_t type) {
    // The remainder keeps the index in range: a type byte of 6 gives 6 % 4 = 2, which is battle
    // type 2.
    constexpr int types[] = {BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, 1, 2, 9};
    return {.type = types[type % std::size(types)], .deathMatchTarget = 3, .rebornPayMoney = 1, .seed = 1};
  }
  static std::shared_ptr<const Battleground> field() {
    // Parsed once and then shared by the battles of all inputs, which is why it is handed out as
    // const.
    static const auto made = std::make_shared<Battleground>(SvgParser::parseSVG(*parseXml(drawing)));
    return made;
  }

  // What the battle answers must fit into frames.
  void connect(uint32_t who) {
    battle.connect(players[who], [](const XMO_Interface& message) {
      Bytes frame;
      if (!writeFrame(message, MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE, frame) || !readFrame(frame))
        std::abort();
    });
  }

  void send(uint32_t who, const Record& kind, std::span<const uint8_t> body) {
    ByteWriter frame;
    // The length counts its own two bytes and the two of the kind, so a body of 10 bytes is
    // announced as 14.
    frame.u16(static_cast<uint32_t>(body.size() + 4));
    frame.u16(kind.id | MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE);
    frame.append(body);
    // A body that cannot be read as its kind yields no message, and the battle never hears of it.
    if (const auto message = readFrame(frame.bytes)) battle.receive(players[who], *message);
  }

  // Commands for the next frames, with claims of where the tank is.
  void steer(uint32_t who, Input& input) {
    UserCmds commands;
    // The signed byte starts the commands up to 128 frames behind the battle or 127 ahead of it.
    const int32_t first = battle.frame() + static_cast<int8_t>(input.next());
    // Makes one to eight commands, the latest frame first: a byte of 10 gives i = 2, 1, 0.
    for (int i = input.next() % 8; i >= 0; --i) {
      UserCmd command(first + i);
      command.joystickX = static_cast<int8_t>(input.next());
      command.joystickY = static_cast<int8_t>(input.next());
      command.createMoveState();
      // The move state must exist before it is filled. Without a tank it stays as
      // createMoveState() left it.
      if (const auto* tank = battle.tank(players[who])) tank->storeMoveState(*command.moveState);
      commands.addUserCmd(command);
    }
    auto message = NetPackager::packPlayerUserCmds(players[who], commands);
    for (auto& entry : message->vector) {
      // Zero bytes change nothing here or in the sums below, so an input that ends early leaves
      // the packed values as they are.
      for (auto& byte : entry.cmdVec) byte.cmdByte ^= input.next();
      for (auto& state : entry.moveVec) {
        for (double* value :
             {&state.pos_x, &state.pos_y, &state.ang, &state.turretAng, &state.lineVel_x, &state.angVel})
          *value += std::ldexp(static_cast<int8_t>(input.next()), static_cast<int8_t>(input.next()) / 2);
      }
    }
    battle.receive(players[who], *message);
  }

  void step(Input& input) {
    // The lowest bit is the player, the next three the action, the upper four the ticks
    // afterwards. For example 53 is player 1, action 26 % 8 = 2, a raw message, and then 3 ticks.
    const uint8_t what = input.next();
    const uint32_t who = what & 1;
    switch (what / 2 % 8) {
      case 0:
        battle.disconnect(players[who]);
        break;
      case 1:
        connect(who);
        break;
      case 2:
      case 3: {
        const auto& kind = *kinds[input.next() % std::size(kinds)];
        send(who, kind, input.take(input.next()));
        break;
      }
      default:
        steer(who, input);
    }
    for (int i = what / 16; i > 0; --i) battle.tick();
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Input input{{data, size}};
  Fight fight(input.next());
  // Each step takes at least one byte, and the limit of 200 steps with at most 15 ticks each keeps
  // a run below 3001 ticks.
  for (int steps = 0; steps < 200 && !input.bytes.empty(); ++steps) fight.step(input);
  for (const auto* tank : fight.battle.tanks()) {
    const auto place = tank->physical.position();
    if (!std::isfinite(place.x) || !std::isfinite(place.y)) std::abort();
  }
  fight.battle.results();
  return 0;
}
