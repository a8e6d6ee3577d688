#pragma once

#include <cstdint>
#include <deque>
#include <limits>
#include <string>

namespace karvo {

// Times the frame syncs of a battle and tells how far the clocks may drift before they must catch up.
class ZQNetworkMonitor {
 public:
  static constexpr int32_t MAX_LEVEL = 6;
  static constexpr int32_t MIN_LEVEL = 1;
  static constexpr int32_t LEVEL_PING_UNIT = 300;
  static constexpr int32_t MAX_PING_FRAME = 60;
  static constexpr int32_t MAX_RTO = 2147483647;

  // Made on first use; lives for the whole run.
  static ZQNetworkMonitor& instance();

  void init(const std::string& address, int32_t port);
  void clear();

  void sendPing();  // right before each frame sync
  void recvPing(int32_t lagFrames = 0);
  void update(double seconds) { lastSampleTime_ += seconds; }

  int32_t ping() const { return rtts_; }
  int32_t pingFrame() const;
  int32_t halfPingFrame() const;
  int32_t RTTDFrame() const;
  int32_t RTO() const { return rto_; }
  int32_t networkLevel() const;
  int32_t localQuickFaultTolerantFrame() const { return 0; }
  int32_t localSlowFaultTolerantFrame() const;
  int32_t remoteQuickFaultTolerantFrame() const;
  int32_t minPing() const { return minPing_; }
  int32_t maxPing() const { return maxPing_; }

  int32_t correctTimes = 0;  // position corrections of this battle
  int32_t remoteQuickPlay = 0;

  std::string toString() const;
  // One entry for the client's log, where the server wants it.
  void sendStatistic(bool normalQuit) const;

 private:
  int32_t curPing_ = 0;
  int32_t avgPing_ = 0;
  int32_t maxPing_ = std::numeric_limits<int32_t>::min();
  int32_t minPing_ = std::numeric_limits<int32_t>::max();
  int32_t lagFrames_ = 0;
  int32_t rtts_ = 0;  // smoothed round trip
  int32_t rttd_ = 0;  // its smoothed deviation
  int32_t rto_ = 0;
  std::string address_;
  int32_t port_ = 0;
  std::deque<int64_t> sendTicks_;
  double lastSampleTime_ = 0;
};

// Holds back the catching up of the replay clock for some frames.
class DelaySyncAgent {
 public:
  // A countdown that runs already goes on.
  void setDelaySync(int32_t frames) {
    if (isArmed_) return;
    isArmed_ = true;
    frames_ = frames;
  }
  void resetDelaySync() { *this = {}; }
  void updateDelaySync() {
    if (isArmed_ && frames_ > 0) --frames_;
  }
  bool isDelaySyncActive() const { return isArmed_ && frames_ == 0; }

 private:
  int32_t frames_ = 0;
  bool isArmed_ = false;
};

}  // namespace karvo
