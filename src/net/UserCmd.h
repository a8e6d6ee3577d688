#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace karvo {

// The motion of one tank. Angles are radians, the turret's relative to the body.
struct MoveState {
  double ang = 0;
  double turretAng = 0;
  double angVel = 0;
  double turretVel = 0;
  glm::dvec2 pos{0, 0};
  glm::dvec2 lineVel{0, 0};

  void setZero() { *this = {}; }
  // Leaves the velocities as they are.
  void setState(glm::dvec2 position, double angle, double turretAngle) {
    pos = position;
    ang = angle;
    turretAng = turretAngle;
  }
  std::string toString() const;
};

// What a driver asked for in one game frame.
struct UserCmd {
  // How a player's commands are laid out on the wire: one bit a command, or the last for them all.
  static constexpr uint32_t CMD_TYPE_DEFAULT = 0;
  static constexpr uint32_t CMD_TYPE_EXTERNAL = 1;
  static constexpr uint32_t CMD_TYPE_NEWBATTLE = 255;

  int32_t frame = 0;
  int32_t joystickX = 0;  // turns the turret, positive to the left
  int32_t joystickY = 0;  // drives, positive forward
  bool fireButton = false;
  bool mineButton = false;
  bool n2oButton = false;
  bool scopeMode = false;  // a state, not a press
  bool skillButton1 = false;
  bool skillButton2 = false;
  bool skillButton3 = false;
  std::optional<MoveState> moveState;  // of the tank after this frame, where it is known

  explicit UserCmd(int32_t fr = 0) : frame(fr) {}

  // An attached move state stays, zeroed.
  void setZero();
  void createMoveState() { moveState.emplace(); }
  // Without arguments the command becomes neutral.
  void setJoystickState(int32_t x = 0, int32_t y = 0, bool fire = false, bool mine = false, bool n2o = false,
                        bool scope = false, bool skill1 = false, bool skill2 = false, bool skill3 = false);
  std::string toString() const;
};

// A queue of commands, oldest first, in the order in which they came.
class UserCmds {
 public:
  static constexpr int32_t MAX_LEN = 4000;  // more are kept, but reported once

  explicit UserCmds(std::string name = "TEMP") : name_(std::move(name)) {}

  // Valid until the queue changes.
  std::span<const UserCmd> userCmds() const { return std::span(cmds_).subspan(start_); }
  std::span<UserCmd> userCmds() { return std::span(cmds_).subspan(start_); }
  void reserve(size_t count) { cmds_.reserve(start_ + count); }
  void addUserCmd(const UserCmd& cmd);
  void addUserCmds(std::span<const UserCmd> cmds);
  void addUserCmdsHaveMoveState(std::span<const UserCmd> cmds);  // only those that carry one
  // Those from the frame on; returns how many.
  int32_t addUserCmdsAfterAndInclude(const UserCmds& cmds, int32_t frame);
  // From the head, up to and including the frame.
  void clearBeforeFrame(int32_t frame);
  const UserCmd* findUserCmdWithFrame(int32_t frame) const;
  const UserCmd* firstUserCmd() const { return isEmpty() ? nullptr : &cmds_[start_]; }
  const UserCmd* lastUserCmd() const { return isEmpty() ? nullptr : &cmds_.back(); }
  uint32_t length() const { return static_cast<uint32_t>(cmds_.size() - start_); }
  bool isEmpty() const { return start_ == cmds_.size(); }
  std::optional<UserCmd> popFirstMove();
  void clear();

 private:
  std::string name_;
  bool exceptionHappened_ = false;
  std::vector<UserCmd> cmds_;
  size_t start_ = 0;  // those before it were taken
};

}  // namespace karvo
