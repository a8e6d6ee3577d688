#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace karvo {

// The time outside: injected, so that tests and --fixed-clock decide how it passes.
class Clock {
 public:
  static Clock* instance();
  virtual ~Clock() = default;

  // Since the program started; never runs backwards.
  virtual int64_t milliseconds() const = 0;
  // UTC, since 1970.
  virtual int64_t wallMilliseconds() const = 0;
  // Minutes to add to UTC for local time.
  virtual int zoneOffsetMinutes() const = 0;

  // The stage calls it at the start of each frame. Where nobody does, every moment is a frame.
  void beginFrame() { frame_ = milliseconds(); }
  int64_t frameTime() const { return frame_ ? *frame_ : milliseconds(); }

 private:
  std::optional<int64_t> frame_;
};

class SystemClock : public Clock {
 public:
  SystemClock();
  int64_t milliseconds() const override;
  int64_t wallMilliseconds() const override;
  int zoneOffsetMinutes() const override;

 private:
  int64_t start_;
};

class FakeClock : public Clock {
 public:
  explicit FakeClock(int64_t wall = 1'750'000'000'000) : wall_(wall) {}
  int64_t milliseconds() const override { return now_; }
  int64_t wallMilliseconds() const override { return wall_ + now_; }
  int zoneOffsetMinutes() const override { return zone; }
  void advance(int64_t milliseconds) { now_ += milliseconds; }

  int zone = 0;

 private:
  int64_t now_ = 0;
  int64_t wall_;
};

// Milliseconds since the start, or 0 where there is no clock.
int64_t clockMilliseconds();
int64_t wallClockMilliseconds();
// Milliseconds from the start of the program to the start of this frame: the "now" of every countdown and deadline of
// the lobby. Seconds from the server become deadlines on it.
int64_t frameTime();

}  // namespace karvo
