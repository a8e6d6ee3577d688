/*
 * Works out the time left on paints, component upgrades and tank deliveries by comparing a stored
 * instant with frameTime(). Paints keep the instant at which they end. Upgrades and deliveries
 * keep the amount left and the instant it was set, because a rate multiplies their elapsed time.
 * Both rates are taken from PlayerGoods at construction.
 */
#include "lobby/garage/Remnants.h"

#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "system/Clock.h"

namespace karvo {

GarageRemnant::GarageRemnant(uint32_t modelId, int64_t milliseconds)
    : model_id(modelId), end_(frameTime() + milliseconds) {}

int64_t GarageRemnant::remnant_millisecond() const { return end_ - frameTime(); }

void GarageRemnant::remnant_millisecond(int64_t milliseconds) { end_ = frameTime() + milliseconds; }

UpgradeRemnant::UpgradeRemnant(uint32_t type, uint32_t level, int64_t milliseconds, int64_t fullMilliseconds)
    : upgrade_type(type),
      upgrade_level(level),
      max_millisecond(fullMilliseconds),
      upgradeRate(PlayerGoods::getUpgradeRate()),
      left_(milliseconds),
      timeStamp_(frameTime()) {}

int64_t UpgradeRemnant::remnant_millisecond() const {
  // With 60000 set and a rate of 2, 40000 is left after 10000 ms.
  return left_ - static_cast<int64_t>((frameTime() - timeStamp_) * upgradeRate);
}

void UpgradeRemnant::remnant_millisecond(int64_t milliseconds) {
  if (milliseconds == left_) return;
  left_ = milliseconds;
  timeStamp_ = frameTime();
}

TankRmnants::TankRmnants(uint32_t modelId, uint32_t haulSeconds)
    : model_id(modelId), haulRate(PlayerGoods::getTankHaulRate()), haulSeconds_(haulSeconds), timeStamp_(frameTime()) {}

int64_t TankRmnants::haul_millisecond() const {
  // Widened before multiplying, since in 32 bits more than 4294967 seconds would wrap.
  return int64_t{haulSeconds_} * 1000 - static_cast<int64_t>((frameTime() - timeStamp_) * haulRate);
}

void TankRmnants::haul_second(uint32_t seconds) {
  haulSeconds_ = seconds;
  timeStamp_ = frameTime();
}

GarageRemnant* TankRmnants::paint(Paint kind, uint32_t modelId) {
  // The result points into the vector, so adding or erasing paints can invalidate it.
  for (auto& remnant : paints(kind)) {
    if (remnant.model_id == modelId) return &remnant;
  }
  return nullptr;
}

UpgradeRemnant* TankRmnants::upgrade(uint32_t type) {
  for (auto& remnant : upgrade_remnants) {
    if (remnant.upgrade_type == type) return &remnant;
  }
  return nullptr;
}

}  // namespace karvo
