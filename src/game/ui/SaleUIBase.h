#pragma once

#include <cstdint>

#include "framework/utils/Application.h"

namespace karvo {

// The popup with the sales and promotions.
class SaleUIBase {
 public:
  static SaleUIBase* instance() { return Application::find<SaleUIBase>(); }
  virtual ~SaleUIBase() = default;

  virtual uint32_t mode() const = 0;  // 1 sales, 2 promotions
  virtual void onCloseButtonClicked() = 0;
};

}  // namespace karvo
