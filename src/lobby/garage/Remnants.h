#pragma once

#include <cstdint>
#include <vector>

namespace karvo {

// The two kinds of paint that a tank wears. They follow the same rules throughout.
enum class Paint { Pattern, Decal };

// Countdowns keep an instant and answer when asked; nothing ticks them. All are milliseconds, and go
// below 0 when the time is over.

// How long a tank still has a pattern or decal.
class GarageRemnant {
 public:
  GarageRemnant(uint32_t modelId, int64_t milliseconds);
  int64_t remnant_millisecond() const;
  void remnant_millisecond(int64_t milliseconds);

  uint32_t model_id;

 private:
  int64_t end_;
};

// A component on its way to the next level.
class UpgradeRemnant {
 public:
  UpgradeRemnant(uint32_t type, uint32_t level, int64_t milliseconds, int64_t fullMilliseconds);
  int64_t remnant_millisecond() const;
  // The clock starts again only when the value differs from the one set before.
  void remnant_millisecond(int64_t milliseconds);

  uint32_t upgrade_type;
  uint32_t upgrade_level;
  int64_t max_millisecond;
  double upgradeRate;  // applies to all time since the clock started

 private:
  int64_t left_;
  int64_t timeStamp_;
};

// All countdowns of one owned tank.
class TankRmnants {
 public:
  TankRmnants(uint32_t modelId, uint32_t haulSeconds);
  // Until a bought tank is delivered.
  int64_t haul_millisecond() const;
  void haul_second(uint32_t seconds);

  std::vector<GarageRemnant>& paints(Paint kind) { return kind == Paint::Pattern ? pattern_remnants : decal_remnants; }
  // The first of the kind, or null.
  GarageRemnant* paint(Paint kind, uint32_t modelId);
  UpgradeRemnant* upgrade(uint32_t type);

  uint32_t model_id;
  std::vector<GarageRemnant> pattern_remnants;
  std::vector<GarageRemnant> decal_remnants;
  std::vector<UpgradeRemnant> upgrade_remnants;
  double haulRate;

 private:
  uint32_t haulSeconds_;
  int64_t timeStamp_;
};

// The upgrades of one tank in short.
struct UpgradePercentInfo {
  uint32_t upgradeCompletedCount = 0;
  double percent = 0;  // in tenths
  bool allMax = false;
};

}  // namespace karvo
