/*
 * Packs player commands into bits and bytes for the battle server, and unpacks them again. One
 * pack and unpack pair serves three layouts, which differ only in their CmdLayout numbers. On the
 * way out, packPlayerUserCmds wraps the entry that packUserCmds builds; on the way in,
 * unpackUserCmds cuts the bytes into commands, numbers them back from the message's frame and then
 * attaches the move states by frame. The remaining functions fill small messages.
 */
#include "net/NetPackager.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/ZQUtility.h"

namespace karvo {

namespace {

using CmdByte = NetPackager::CmdByte;

// A layout is x from bit 0, y above it, then the buttons that it has.
struct CmdLayout {
  // Widths in bits.
  int xBits;
  int yBits;
  size_t buttons;
  size_t bytes;
};
// The widths must fit into the bytes, since pack drops what lies beyond: 11 + 6 + 7 = 24 bits fill
// three bytes, 6 + 6 + 4 = 16 fill two, and 12 + 6 + 4 = 22 leave the top two bits of the third at
// 0.
constexpr CmdLayout newBattleLayout{11, 6, 7, 3};
constexpr CmdLayout defaultLayout{6, 6, 4, 2};
constexpr CmdLayout externalLayout{12, 6, 4, 3};

// The order is part of the format: a layout with four buttons carries the first four, so the skill
// buttons travel only in the new battle layout.
constexpr bool UserCmd::*buttons[] = {&UserCmd::fireButton,  &UserCmd::mineButton,   &UserCmd::n2oButton,
                                      &UserCmd::scopeMode,   &UserCmd::skillButton1, &UserCmd::skillButton2,
                                      &UserCmd::skillButton3};

// Shifts a signed stick into an unsigned field. With 6 bits the range is -32 to 31: -5 becomes 27,
// 40 is clamped to 31 and becomes 63, and a stick at rest is 32, not 0.
uint32_t stickBits(int32_t value, int bits) {
  const int32_t half = 1 << (bits - 1);
  return static_cast<uint32_t>(std::clamp(value, -half, half - 1) + half);
}

// Undoes stickBits: 27 in 6 bits gives 27 - 32 = -5.
int32_t stickValue(uint32_t word, int shift, int bits) {
  return static_cast<int32_t>(word >> shift & ((1u << bits) - 1)) - (1 << (bits - 1));
}

void pack(const CmdLayout& layout, CmdByte* bytes, const UserCmd& cmd) {
  uint32_t word = stickBits(cmd.joystickX, layout.xBits) | stickBits(cmd.joystickY, layout.yBits) << layout.xBits;
  const int shift = layout.xBits + layout.yBits;
  for (size_t i = 0; i < layout.buttons; ++i) word |= static_cast<uint32_t>(cmd.*buttons[i]) << (shift + i);
  // The lowest byte goes first; unpack relies on the same order.
  for (size_t i = 0; i < layout.bytes; ++i) bytes[i].cmdByte = word >> (8 * i) & 255;
}

void unpack(const CmdLayout& layout, const CmdByte* bytes, UserCmd& cmd) {
  uint32_t word = 0;
  // The mask keeps a value above 255 from spilling into the next byte's bits.
  for (size_t i = 0; i < layout.bytes; ++i) word |= (bytes[i].cmdByte & 255) << (8 * i);
  cmd.joystickX = stickValue(word, 0, layout.xBits);
  cmd.joystickY = stickValue(word, layout.xBits, layout.yBits);
  const int shift = layout.xBits + layout.yBits;
  for (size_t i = 0; i < layout.buttons; ++i) cmd.*buttons[i] = (word >> (shift + i) & 1) != 0;
}

// Outside the new battle type, cmdType is a set of bits, one for each command: with bits 0 and 2
// set, the first and third commands take three bytes and the second two. The index wraps at 32, so
// command 33 looks at bit 1 again. The new battle type must be tested first, or its value would be
// read as such bits.
const CmdLayout& layoutOf(uint32_t cmdType, size_t index) {
  if (cmdType == UserCmd::CMD_TYPE_NEWBATTLE) return newBattleLayout;
  return cmdType >> (index % 32) & 1 ? externalLayout : defaultLayout;
}

}  // namespace

void NetPackager::packUserMove(MoveRecord& record, const UserCmd& cmd) {
  record.frame = static_cast<uint32_t>(cmd.frame);
  if (cmd.moveState) packMoveState(record, *cmd.moveState);
}

void NetPackager::unpackUserMove(const MoveRecord& record, UserCmd& cmd) { cmd.moveState = unpackMoveState(record); }

void NetPackager::packUserCmdNewBattle(std::span<CmdByte, 3> bytes, const UserCmd& cmd) {
  pack(newBattleLayout, bytes.data(), cmd);
}
void NetPackager::unpackUserCmdNewBattle(std::span<const CmdByte, 3> bytes, UserCmd& cmd) {
  unpack(newBattleLayout, bytes.data(), cmd);
}
void NetPackager::packUserCmd(std::span<CmdByte, 2> bytes, const UserCmd& cmd) {
  pack(defaultLayout, bytes.data(), cmd);
}
void NetPackager::unpackUserCmd(std::span<const CmdByte, 2> bytes, UserCmd& cmd) {
  unpack(defaultLayout, bytes.data(), cmd);
}
void NetPackager::packUserCmdExternal(std::span<CmdByte, 3> bytes, const UserCmd& cmd) {
  pack(externalLayout, bytes.data(), cmd);
}
void NetPackager::unpackUserCmdExternal(std::span<const CmdByte, 3> bytes, UserCmd& cmd) {
  unpack(externalLayout, bytes.data(), cmd);
}

NetPackager::PlayerEntry NetPackager::packUserCmds(uint32_t playerID, const UserCmds& cmds) {
  PlayerEntry entry;
  entry.id = playerID;
  entry.cmdType = UserCmd::CMD_TYPE_NEWBATTLE;
  // Sized once for the whole batch, so the write pointer below stays valid.
  entry.cmdVec.resize(newBattleLayout.bytes * cmds.length());
  auto* bytes = entry.cmdVec.data();
  for (const auto& cmd : cmds.userCmds()) {
    pack(newBattleLayout, bytes, cmd);
    bytes += newBattleLayout.bytes;
    // A command without a state is still sent; only its move record is left out.
    if (!cmd.moveState) {
      ZQUtility::Assert(false, "[NetPackager][packUserCmds] uc.moveState is NULL.");
    } else if ((cmd.frame + 1) % USER_SYNC_FRAME_INTERVAL == 0) {
      packUserMove(entry.moveVec.emplace_back(), cmd);
    }
  }
  return entry;
}

std::shared_ptr<XMO_BC_PlayerUserCmds> NetPackager::packPlayerUserCmds(uint32_t playerID, const UserCmds& cmds) {
  auto message = std::make_shared<XMO_BC_PlayerUserCmds>();
  // The message names the frame after its last command: a batch of frames 6 to 11 is sent with 12.
  message->frame = static_cast<uint32_t>(cmds.lastUserCmd()->frame + 1);
  message->vector.push_back(packUserCmds(playerID, cmds));
  return message;
}

UserCmds NetPackager::unpackUserCmds(const PlayerEntry& entry, int32_t frame) {
  UserCmds cmds;
  const size_t size = entry.cmdVec.size();
  // An upper bound, as the shortest layout takes two bytes.
  cmds.reserve(size / defaultLayout.bytes);
  for (size_t at = 0; at < size;) {
    // The number of commands read so far is the index of the next one, which picks its layout and
    // thus its length.
    const auto& layout = layoutOf(entry.cmdType, cmds.length());
    if (at + layout.bytes > size) break;
    UserCmd cmd;
    unpack(layout, entry.cmdVec.data() + at, cmd);
    cmds.addUserCmd(cmd);
    at += layout.bytes;
  }
  // Commands carry no frame of their own and are taken as consecutive: six commands with frame 12
  // become 6 to 11.
  int32_t next = frame - static_cast<int32_t>(cmds.length());
  for (auto& cmd : cmds.userCmds()) cmd.frame = next++;
  for (const auto& record : entry.moveVec) {
    for (auto& cmd : cmds.userCmds()) {
      // Only the low 16 bits are compared, so a record may hold a shortened frame. A record that
      // matches no command is ignored.
      if ((static_cast<uint32_t>(cmd.frame) & 0xFFFF) == (record.frame & 0xFFFF)) unpackUserMove(record, cmd);
    }
  }
  return cmds;
}

// The difference, cut to 16 signed bits, is the shortest way from `near`, from -32768 to 32767.
// With near 65535 and low bits 2 it is 3, which gives 65538; with near 65536 and low bits 65535 it
// is -1, which gives 65535.
int32_t NetPackager::fullFrame(uint32_t lowBits, int32_t near) {
  return near + static_cast<int16_t>(static_cast<uint16_t>(lowBits - static_cast<uint32_t>(near)));
}

int32_t NetPackager::batchCount() {
  const auto wanted = configuration().setting("CLIENT_USER_CMD_BATCH_CNT").integer(1);
  // Clamped while still 64 bits wide, so a huge setting cannot wrap in the cast.
  return static_cast<int32_t>(std::clamp<int64_t>(wanted, 1, USER_SYNC_FRAME_INTERVAL));
}

std::shared_ptr<XMO_BC_Login_BattleServer> NetPackager::packLoginBattleServer(uint32_t roleID, uint32_t sessionID) {
  auto message = std::make_shared<XMO_BC_Login_BattleServer>();
  message->role_id = roleID;
  message->session_id = sessionID;
  return message;
}

std::shared_ptr<XMO_BC_FrameSync> NetPackager::packFrameSync(int32_t frame, int32_t lag) {
  auto message = std::make_shared<XMO_BC_FrameSync>();
  message->frame = static_cast<uint32_t>(frame);
  // A negative lag is sent as 0; as an unsigned number, -1 would become 4294967295.
  message->lag = static_cast<uint32_t>(std::max(lag, 0));
  return message;
}

std::shared_ptr<XMO_BC_PlayerStartGame> NetPackager::packPlayerGameStart() {
  return std::make_shared<XMO_BC_PlayerStartGame>();
}

std::shared_ptr<XMO_BC_PlayerMoveCorrectAck> NetPackager::packPlayerMoveCorrectAck(int32_t frame) {
  auto message = std::make_shared<XMO_BC_PlayerMoveCorrectAck>();
  message->frame = static_cast<uint32_t>(frame);
  return message;
}

std::shared_ptr<XMO_BC_PlayerRebornAck> NetPackager::packPlayerRebornAck(int32_t frame) {
  auto message = std::make_shared<XMO_BC_PlayerRebornAck>();
  message->frame = static_cast<uint32_t>(frame);
  return message;
}

std::shared_ptr<XMO_BC_RebornPay> NetPackager::packRebornPay() { return std::make_shared<XMO_BC_RebornPay>(); }

}  // namespace karvo
