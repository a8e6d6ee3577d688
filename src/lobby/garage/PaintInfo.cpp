/*
 * Answers questions about one pattern or decal by joining its table row with the state of the tank
 * in use. The row gives the attributes, the base price and the useful life; the tank gives the
 * price factor and the countdown. Sales lower the result further. Prices are worked out at each
 * call, so they follow a change of tank or sale without any refresh.
 */
#include "lobby/garage/PaintInfo.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/ResourcePaths.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "rules/Economy.h"
#include "system/DataTable.h"
#include "system/Files.h"

namespace karvo {

PaintInfo::PaintInfo(Paint kindOfPaint, DataRow row) : kind(kindOfPaint), DB_Object(std::move(row)) {}

uint32_t PaintInfo::number(std::string_view column) const { return DB_Object.whole(column); }

int32_t PaintInfo::usefullLife() const { return static_cast<int32_t>(DB_Object["useful_life"].integer()); }

std::string PaintInfo::resourceConf() const { return DB_Object["resource_conf"].text(); }

std::string PaintInfo::nameString() const {
  return (kind == Paint::Pattern ? "PATTERN_" : "DECAL_") + std::to_string(modelID());
}

std::string PaintInfo::resourcePath() const {
  // The name comes from table data and goes into a path, so one that safeFileName refuses yields
  // an empty path.
  auto file = safeFileName(resourceConf());
  if (!file) return {};
  return std::string(ResourcePaths::RES_PATH) + (kind == Paint::Pattern ? "ui/icon/pattern/" : "ui/icon/decal/") +
         *file;
}

std::string PaintInfo::getPatternDecalUsefulLife() const {
  constexpr int32_t forEver = -1;
  if (usefullLife() == forEver) return {};
  return GameTexts::getShowTimeString(double(usefullLife()) * ARY_TYPE::MINUTES_TO_MILLISEC);
}

std::string PaintInfo::getPatternDecalStrByInfo() const {
  return "+" + GameTexts::firstAttribute(armor(), attack(), movement(), firespeed());
}

int PaintInfo::totalAttrType() const {
  return kind == Paint::Pattern ? TOTAL_ATTR_TYPE_TYPE::PATTERN : TOTAL_ATTR_TYPE_TYPE::DECAL;
}

uint32_t PaintInfo::garageType() const { return kind == Paint::Pattern ? GARAGE_TYPE::PATTERN : GARAGE_TYPE::DECAL; }

double PaintInfo::discount() const {
  auto sale = Sales::instance().getSalesMessage(garageType(), modelID());
  // The sale states the percentage still to be paid: 80 gives 0.8, a fifth off. Without a sale the
  // factor is 1.
  return sale ? sale->info.discount / 100.0 : 1;
}

double PaintInfo::ClassId() const {
  return kind == Paint::Pattern ? PlayerGoods::getPatternClassId() : PlayerGoods::getDecalClassId();
}

// Zero means either that the time is over or that the tank has no countdown for this paint;
// callers cannot tell the two apart.
int64_t PaintInfo::remnantMillisecond() const {
  auto* tank = tankRmnants();
  auto* remnant = tank ? tank->paint(kind, modelID()) : nullptr;
  return remnant ? remnant->remnant_millisecond() : 0;
}

PriceInfo PaintInfo::priceInfo() const {
  const auto price = Economy::paintPrice(DB_Object, ClassId());
  return {price.number, price.isDiamonds ? "number.diamond" : "number.fund"};
}

PriceInfo PaintInfo::nowPriceInfo() const {
  auto price = priceInfo();
  // The discount is applied to the price that already contains the tank's factor.
  price.number = Economy::discounted(price.number, discount());
  return price;
}

double PaintInfo::getPercent(int64_t remnant) const {
  const double life = usefullLife() * 60000.0;
  // A life of zero counts as full, which avoids dividing by zero. Of 1,440 minutes, 21,600,000 ms
  // left give 0.25.
  return life == 0 ? 1 : std::min(1.0, remnant / life);
}

bool PaintInfo::getCanRenewals(int64_t remnant) const {
  // The setting is a share of the useful life: at 0.5, a paint of 1,440 minutes can be renewed
  // once less than 43,200,000 ms are left.
  return remnant < usefullLife() * 60000.0 * GameSettings::renewals_time();
}

PriceInfo PaintInfo::renewal(int64_t remnant, double factor) const {
  auto price = priceInfo();
  // The share of life left goes into the renewal price, and the factor is 1 for the regular price
  // or the discount for the current one.
  price.number = GameTables::economy().renewal(price.number, getPercent(remnant), factor);
  return price;
}

PriceInfo PaintInfo::getRenewalsPriceInfo(int64_t remnant) const { return renewal(remnant, 1); }

PriceInfo PaintInfo::getRenewalsNowPriceInfo(int64_t remnant) const { return renewal(remnant, discount()); }

TankRmnants* PaintInfo::tankRmnants() const { return OwnedTanks::instance().tankRmnants(PlayerGoods::defaultTankId()); }

}  // namespace karvo
