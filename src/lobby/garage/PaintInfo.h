#pragma once

#include <cstdint>
#include <string>

#include "lobby/garage/Remnants.h"
#include "system/DataTable.h"

namespace karvo {

struct PriceInfo {
  uint32_t number = 0;
  std::string type;  // the number style of the currency: "number.diamond" or "number.fund"
};

// A pattern or a decal in the garage: its row of the static table, and what the tank in use has of it.
class PaintInfo {
 public:
  PaintInfo(Paint kind, DataRow row);

  const Paint kind;
  const DataRow DB_Object;
  int32_t is_usable = 0;  // owned by the tank in use
  int32_t is_using = 0;
  int32_t remnant_second = 0;

  bool isUsing() const { return is_using != 0; }
  bool isUsable() const { return is_usable != 0; }

  uint32_t modelID() const { return number("model_id"); }
  uint32_t saleIn() const { return number("sale_in"); }
  int32_t usefullLife() const;  // minutes; -1 for ever
  uint32_t packageFlag() const { return number("package_flag"); }
  uint32_t cupRequired() const { return number("cup_required"); }
  uint32_t cupCount() const { return number("cup_count"); }
  uint32_t levelRequired() const { return number("level_required"); }
  uint32_t rankRequired() const { return number("rank_required"); }
  uint32_t armor() const { return number("armor"); }
  uint32_t attack() const { return number("attack"); }
  uint32_t movement() const { return number("movement"); }
  uint32_t firespeed() const { return number("firespeed"); }
  std::string resourceConf() const;

  std::string nameString() const;                 // a key of the string table
  std::string resourcePath() const;               // of its icon; "" where the table names no safe one
  std::string getPatternDecalUsefulLife() const;  // "30d"; "" for ever
  std::string getPatternDecalStrByInfo() const;   // "+5% Attack"
  int totalAttrType() const;                      // its slot in the attribute total
  uint32_t garageType() const;                    // of GARAGE_TYPE

  // The share of the price that is paid: below 1 during a sale.
  double discount() const;
  // What the tank in use multiplies the price by.
  double ClassId() const;
  int64_t remnantMillisecond() const;  // on the tank in use; 0 where it has none

  PriceInfo priceInfo() const;
  PriceInfo nowPriceInfo() const;
  // Of the useful life, at most 1.
  double getPercent(int64_t remnant) const;
  bool getCanRenewals(int64_t remnant) const;
  PriceInfo getRenewalsPriceInfo(int64_t remnant) const;
  PriceInfo getRenewalsNowPriceInfo(int64_t remnant) const;
  TankRmnants* tankRmnants() const;  // of the tank in use, or null

 private:
  uint32_t number(std::string_view column) const;
  PriceInfo renewal(int64_t remnant, double factor) const;
};

using PatternDecalBaseInfo = PaintInfo;
using PatternInfo = PaintInfo;
using DecalInfo = PaintInfo;

}  // namespace karvo
