#pragma once

#include <algorithm>
#include <cstdint>

#include <fmt/format.h>

#include "base/Configuration.h"
#include "base/ZQUtility.h"

namespace karvo {

// The clocks of a battle, in game frames. The local one stamps the player's own commands; the remote one
// says how far the others' commands were replayed and never overtakes it.
class NetworkFrameSync {
 public:
  static constexpr double SECONDS_PER_FRAME = Configuration::SECS_PER_FRAME;
  static constexpr int32_t USER_SYNC_FRAME_INTERVAL = 6;   // a sent command whose frame + 1 divides by it has a state
  static constexpr double FRAME_SYNC_INTERVAL_SECS = 1;    // between two frame-sync messages
  static constexpr int32_t REMOTE_DELAY_SYNC_FRAMES = 15;  // before the remote clock catches up
  static constexpr int32_t MAX_CMD_BYTE_CNT = 3;

  bool needUpdateLocal = true;
  bool needUpdateRemote = true;
  int32_t expectedCmdFame = 0;  // the first frame without relayed commands
  int32_t gameTotalFrames = 0;
  bool isGameOver = false;

  int32_t localGameFrame() const { return local_; }
  int32_t remoteGameFrame() const { return remote_; }
  void setLocalGameFrame(int32_t frame) { local_ = std::min(frame, gameTotalFrames); }
  void setRemoteGameFrame(int32_t frame) { remote_ = std::min(frame, gameTotalFrames); }

  // Ends every simulation step.
  void updateTick() {
    if (needUpdateLocal) ++local_;
    if (needUpdateRemote) ++remote_;
  }
  bool remoteNotFasterThanLocal() const {
    return (remote_ < local_ || (remote_ == local_ && needUpdateLocal)) && remote_ != expectedCmdFame;
  }
  int32_t lag() const {
    if (local_ < remote_) {
      ZQUtility::ReleaseAssert(
          false, fmt::format("get lag error! localGameFrame:{}, remoteGameFrame:{}, gameTotalFrames:{}", local_,
                             remote_, gameTotalFrames));
    }
    return local_ - remote_;
  }
  double gameElapsedSecs() const { return local_ * SECONDS_PER_FRAME; }
  int32_t gameLeftFrames() const { return gameTotalFrames - local_; }
  double gameLeftTime() const { return isGameOver ? 0 : gameLeftFrames() * SECONDS_PER_FRAME; }

 private:
  int32_t local_ = 0;
  int32_t remote_ = 0;
};

}  // namespace karvo
