/*
 * Formats, resets and queues the per-frame commands of a driver. The queue is a vector with a
 * moving head: taking commands only advances `start_`, and adding one now and then drops the taken
 * part. Every way of adding goes through addUserCmd(), which therefore holds the length check for
 * all of them.
 */
#include "net/UserCmd.h"

#include "base/ZQUtility.h"

namespace karvo {

std::string MoveState::toString() const {
  return fmt::format("pos:({}, {}), ang:{}, turretAng:{}, lineVel:({}, {}), angVel:{}, turretVel:{}", pos.x, pos.y, ang,
                     turretAng, lineVel.x, lineVel.y, angVel, turretVel);
}

void UserCmd::setZero() {
  frame = 0;
  setJoystickState();
  if (moveState) moveState->setZero();
}

void UserCmd::setJoystickState(int32_t x, int32_t y, bool fire, bool mine, bool n2o, bool scope, bool skill1,
                               bool skill2, bool skill3) {
  joystickX = x;
  joystickY = y;
  fireButton = fire;
  mineButton = mine;
  n2oButton = n2o;
  scopeMode = scope;
  skillButton1 = skill1;
  skillButton2 = skill2;
  skillButton3 = skill3;
}

std::string UserCmd::toString() const {
  return fmt::format(
      "frame:{}, joystickX:{}, joystickY:{}, fireButton:{}, mineButton:{}, n2oButton:{}, scopeMode:{}, "
      "skillButton1:{}, skillButton2:{}, skillButton3:{}, moveState:{}",
      frame, joystickX, joystickY, fireButton, mineButton, n2oButton, scopeMode, skillButton1, skillButton2,
      skillButton3, moveState ? moveState->toString() : "null");
}

void UserCmds::addUserCmd(const UserCmd& cmd) {
  cmds_.push_back(cmd);
  // Drops the taken entries once they outnumber the waiting ones, so fewer are moved than removed:
  // with 10 stored and 6 taken, 4 move to the front.
  if (start_ * 2 > cmds_.size()) {
    cmds_.erase(cmds_.begin(), cmds_.begin() + static_cast<ptrdiff_t>(start_));
    start_ = 0;
  }
  if (length() <= MAX_LEN || exceptionHappened_) return;
  // Stays set even through clear(), so a queue reports its excess length once in its life.
  exceptionHappened_ = true;
  ZQUtility::Assert(false, fmt::format("[UserCmds][addUserCmd] name:{}, _userCmds.length:{} is beyond MAX_LEN:{}",
                                       name_, length(), MAX_LEN));
}

void UserCmds::addUserCmds(std::span<const UserCmd> cmds) {
  for (const auto& cmd : cmds) addUserCmd(cmd);
}

void UserCmds::addUserCmdsHaveMoveState(std::span<const UserCmd> cmds) {
  for (const auto& cmd : cmds) {
    if (cmd.moveState) addUserCmd(cmd);
  }
}

// `cmds` must be another queue, as adding may reallocate the storage being read. Earlier frames
// are skipped one by one, so the source needs no order.
int32_t UserCmds::addUserCmdsAfterAndInclude(const UserCmds& cmds, int32_t frame) {
  int32_t added = 0;
  for (const auto& cmd : cmds.userCmds()) {
    if (cmd.frame < frame) continue;
    addUserCmd(cmd);
    ++added;
  }
  return added;
}

// Stops at the first later frame: of 3, 4, 6 with frame 4 only 6 stays, but an old frame behind a
// later one would remain.
void UserCmds::clearBeforeFrame(int32_t frame) {
  while (!isEmpty() && cmds_[start_].frame <= frame) ++start_;
}

const UserCmd* UserCmds::findUserCmdWithFrame(int32_t frame) const {
  for (const auto& cmd : userCmds()) {
    if (cmd.frame == frame) return &cmd;
  }
  return nullptr;
}

// Returns a copy; the entry itself stays in the vector until addUserCmd() or clear() removes it.
std::optional<UserCmd> UserCmds::popFirstMove() {
  if (isEmpty()) return std::nullopt;
  return cmds_[start_++];
}

void UserCmds::clear() {
  cmds_.clear();
  start_ = 0;
}

}  // namespace karvo
