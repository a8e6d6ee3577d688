/*
 * Wraps promotion records from the server and turns their remaining seconds into an end on the
 * local frame clock, from which the time left is computed on demand.
 */
#pragma once

#include <string>

#include "net/packet/Social.h"
#include "system/Clock.h"

namespace karvo {

// A promotion, and how long it still runs.
template <class Info>
class Promotion {
 public:
  // end_ reads the member info, so info must stay declared before it. The widening comes before
  // the multiplication, as milliseconds soon exceed 32 bits.
  explicit Promotion(Info promotion)
      : info(std::move(promotion)), end_(frameTime() + int64_t{info.end_seconds} * 1000) {}

  const Info info;
  int64_t endTime() const { return end_ - frameTime(); }  // milliseconds; below 0 when it is over

 private:
  int64_t end_;
};

using ActiveInfo = Promotion<XMO_Active_Promotion_List_active_map_active_info>;

class SaleInfo : public Promotion<XMO_Sales_Promotion_List_sales_map_sales_info> {
 public:
  using Promotion::Promotion;

  bool isPersonalSale() const {
    return !info.keyword.empty() && info.lmt_act_cur_count == 0 && info.lmt_act_max_count == 0;
  }
  bool hasTimeLimit() const { return !isPersonalSale() && info.lmt_act_max_count > 0; }
  // How often it can still be used.
  uint32_t timesLeft() const {
    // The cap keeps the unsigned difference from wrapping: 1 of 3 used leaves 2, and 5 of 3 leaves
    // 0.
    return info.lmt_act_max_count - std::min(info.lmt_act_cur_count, info.lmt_act_max_count);
  }
  std::string timeNum() const { return std::to_string(timesLeft()); }
  std::string timeToal() const { return std::to_string(info.lmt_act_max_count); }
  std::string timeLimit() const { return "(" + timeNum() + " / " + timeToal() + ")"; }
};

}  // namespace karvo
