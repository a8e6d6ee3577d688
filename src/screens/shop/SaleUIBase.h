#pragma once

#include <cstdint>

#include "base/Application.h"
#include "base/ConstTypes.h"

namespace karvo {

// The popup with the sales and promotions.
class SaleUIBase {
 public:
  static SaleUIBase* instance() { return Application::find<SaleUIBase>(); }
  virtual ~SaleUIBase() = default;

  // Tanks, patterns and decals: they fit into a small picture.
  static bool isSmallItemSalesType(uint32_t type) { return type >= GARAGE_TYPE::TANK && type <= GARAGE_TYPE::DECAL; }

  virtual uint32_t mode() const = 0;  // 1 sales, 2 promotions
  virtual void onCloseButtonClicked() = 0;
};

}  // namespace karvo
