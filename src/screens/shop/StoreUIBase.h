#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The store.
class StoreUIBase {
 public:
  static StoreUIBase* instance() { return Application::find<StoreUIBase>(); }
  virtual ~StoreUIBase() = default;

  virtual uint32_t mode() const = 0;  // 0 diamonds, 1 fund, 2 VIP time
  virtual void setAllButtonsInfo() = 0;
};

}  // namespace karvo
