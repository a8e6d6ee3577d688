#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "net/UserCmd.h"
#include "net/packet/Battle.h"

namespace karvo {

// Turns the battle's records into messages and back. Client and server share it.
struct NetPackager {
  using CmdByte = XMO_BC_PlayerUserCmds_vector_player_cmdVec_userCmd;
  using MoveRecord = XMO_BC_PlayerUserCmds_vector_player_moveVec_moveState;
  using PlayerEntry = XMO_BC_PlayerUserCmds_vector_player;

  // Every sixth command travels with the tank's state.
  static constexpr int32_t USER_SYNC_FRAME_INTERVAL = 6;

  // Message is any that carries the eight move fields.
  template <class Message>
  static void packMoveState(Message& message, const MoveState& state) {
    message.pos_x = state.pos.x;
    message.pos_y = state.pos.y;
    message.ang = state.ang;
    message.turretAng = state.turretAng;
    message.lineVel_x = state.lineVel.x;
    message.lineVel_y = state.lineVel.y;
    message.angVel = state.angVel;
    message.turretVel = state.turretVel;
  }
  template <class Message>
  static MoveState unpackMoveState(const Message& message) {
    MoveState state;
    state.pos = {message.pos_x, message.pos_y};
    state.ang = message.ang;
    state.turretAng = message.turretAng;
    state.lineVel = {message.lineVel_x, message.lineVel_y};
    state.angVel = message.angVel;
    state.turretVel = message.turretVel;
    return state;
  }

  static void packUserMove(MoveRecord& record, const UserCmd& cmd);
  static void unpackUserMove(const MoveRecord& record, UserCmd& cmd);

  // The three layouts of a command: three bytes, two, three. Sticks beyond a layout's range are sent as
  // its end; decoding leaves the frame and what the layout lacks as they were.
  static void packUserCmdNewBattle(std::span<CmdByte, 3> bytes, const UserCmd& cmd);
  static void unpackUserCmdNewBattle(std::span<const CmdByte, 3> bytes, UserCmd& cmd);
  static void packUserCmd(std::span<CmdByte, 2> bytes, const UserCmd& cmd);
  static void unpackUserCmd(std::span<const CmdByte, 2> bytes, UserCmd& cmd);
  static void packUserCmdExternal(std::span<CmdByte, 3> bytes, const UserCmd& cmd);
  static void unpackUserCmdExternal(std::span<const CmdByte, 3> bytes, UserCmd& cmd);

  static PlayerEntry packUserCmds(uint32_t playerID, const UserCmds& cmds);
  // The queue must not be empty.
  static std::shared_ptr<XMO_BC_PlayerUserCmds> packPlayerUserCmds(uint32_t playerID, const UserCmds& cmds);
  // The frame is the message's, restored by `fullFrame`. A command cut short at the end is left out.
  static UserCmds unpackUserCmds(const PlayerEntry& entry, int32_t frame);

  // A batch carries the low 16 bits of its frame: the frame with those bits that is nearest to one known.
  static int32_t fullFrame(uint32_t lowBits, int32_t near);
  // How many commands make a batch, as the server wishes: 1 to 6, so that at most one state travels.
  static int32_t batchCount();

  static std::shared_ptr<XMO_BC_Login_BattleServer> packLoginBattleServer(uint32_t roleID, uint32_t sessionID);
  static std::shared_ptr<XMO_BC_FrameSync> packFrameSync(int32_t frame, int32_t lag);
  static std::shared_ptr<XMO_BC_PlayerStartGame> packPlayerGameStart();
  static std::shared_ptr<XMO_BC_PlayerMoveCorrectAck> packPlayerMoveCorrectAck(int32_t frame);
  static std::shared_ptr<XMO_BC_PlayerRebornAck> packPlayerRebornAck(int32_t frame);
  static std::shared_ptr<XMO_BC_RebornPay> packRebornPay();
};

// A hit that waits in the battle's queue for its frame.
struct PlayerGettingShotPkg {
  uint32_t frame = 0;
  std::shared_ptr<XMO_BC_PlayerGettingShot> pkg;
  bool includeGettingShot = true;  // damage, shake, notices
  bool includeDeadInfo = true;     // the death, where the victim did not survive
};

}  // namespace karvo
