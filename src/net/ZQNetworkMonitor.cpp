/*
 * Turns the times between pings and their answers into smoothed round-trip figures, and these into
 * frame tolerances and a network level. sendPing() queues a time stamp and recvPing() takes the
 * oldest one, so answers are matched to pings by order alone. The getters derive their values from
 * the smoothed state on each call, and toString() gathers it for the battle log.
 */
#include "net/ZQNetworkMonitor.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/ZQUtility.h"
#include "net/ServerLog.h"
#include "system/Clock.h"

namespace karvo {

namespace {

int32_t frames(double milliseconds) {
  return ZQUtility::getCeilingDivideValue(milliseconds, Configuration::TICKS_PER_FRAME);
}

// A value of 0 counts as none yet.
int32_t smooth(int32_t old, double sample, double gain) {
  return static_cast<int32_t>(old <= 0 ? sample : (1 - gain) * old + gain * sample);
}

// Bounded so that a wild setting cannot overflow the tolerances it is added to.
int32_t serverBatchCount() {
  const auto count = configuration().setting("SERVER_USER_CMD_BATCH_CNT").integer();
  return static_cast<int32_t>(std::clamp<int64_t>(count, 0, 1000));
}

}  // namespace

ZQNetworkMonitor& ZQNetworkMonitor::instance() { return Application::current()->ensure<ZQNetworkMonitor>(); }

void ZQNetworkMonitor::init(const std::string& address, int32_t port) {
  clear();
  address_ = address;
  port_ = port;
}

// Resets the public counters and the waiting time stamps too, so init() must set address and port
// after this.
void ZQNetworkMonitor::clear() { *this = {}; }

void ZQNetworkMonitor::sendPing() { sendTicks_.push_back(clockMilliseconds()); }

void ZQNetworkMonitor::recvPing(int32_t lagFrames) {
  // An answer without a waiting ping, such as one that arrives after clear(), changes nothing.
  if (sendTicks_.empty()) return;
  const int64_t waited = clockMilliseconds() - sendTicks_.front();
  sendTicks_.pop_front();
  // A clock that was set back would give a negative wait; it counts as 0.
  const auto sample = static_cast<int32_t>(std::clamp<int64_t>(waited, 0, MAX_RTO));
  lastSampleTime_ = 0;
  curPing_ = sample;
  minPing_ = std::min(minPing_, sample);
  maxPing_ = std::max(maxPing_, sample);
  lagFrames_ = lagFrames;
  avgPing_ = smooth(avgPing_, sample, 0.125);
  rtts_ = smooth(rtts_, sample, 0.125);
  // Uses the `rtts_` just updated. A first sample of 100 gives rtts 100, rttd 50 and rto 300; a
  // second of 180 gives rtts 110, rttd 0.75 * 50 + 0.25 * 70 = 55 and rto 330.
  rttd_ = rttd_ <= 0 ? sample / 2 : smooth(rttd_, std::abs(rtts_ - sample), 0.25);
  rto_ = static_cast<int32_t>(std::min<int64_t>(rtts_ + 4LL * rttd_, MAX_RTO));
}

int32_t ZQNetworkMonitor::pingFrame() const { return std::min(frames(rtts_), MAX_PING_FRAME); }
int32_t ZQNetworkMonitor::halfPingFrame() const { return std::min(frames(rtts_ / 2.0), MAX_PING_FRAME / 2); }
int32_t ZQNetworkMonitor::RTTDFrame() const { return frames(rttd_); }

// Whole steps of 300 ms: an average of 299 gives 6, 650 gives 4, and from 1500 on it stays at 1.
int32_t ZQNetworkMonitor::networkLevel() const { return std::max(MAX_LEVEL - avgPing_ / LEVEL_PING_UNIT, MIN_LEVEL); }

int32_t ZQNetworkMonitor::localSlowFaultTolerantFrame() const {
  return std::max(halfPingFrame(), 3 + serverBatchCount());
}

int32_t ZQNetworkMonitor::remoteQuickFaultTolerantFrame() const { return halfPingFrame() + serverBatchCount(); }

std::string ZQNetworkMonitor::toString() const {
  // Before the first sample the minimum starts above the maximum; both are then printed as 0.
  const bool hasSample = minPing_ <= maxPing_;
  return fmt::format(
      "Address:{}, Port:{}, curPing:{}, avgPing:{}, lag:{}, maxPing:{}, minPing:{}, RTTS:{}, RTTD:{}, RTO:{}, "
      "correctTimes:{}, remoteQuickPlay:{}",
      address_, port_, curPing_, avgPing_, static_cast<int64_t>(lagFrames_) * Configuration::TICKS_PER_FRAME,
      hasSample ? maxPing_ : 0, hasSample ? minPing_ : 0, rtts_, rttd_, rto_, correctTimes, remoteQuickPlay);
}

void ZQNetworkMonitor::sendStatistic(bool normalQuit) const {
  if (!configuration().setting("send_stat").truth()) return;
  ServerLog::pushLog(ServerLog::TYPE_BATTLE_STAT, "ZQNetworkMonitor", toString(),
                     normalQuit ? "normalQuit" : "unnormalQuit");
}

}  // namespace karvo
