#pragma once

#include "base/Application.h"

namespace karvo {

// The garage.
class GarageUIBase {
 public:
  static GarageUIBase* instance() { return Application::find<GarageUIBase>(); }
  virtual ~GarageUIBase() = default;

  virtual void updateSaleAndLock() = 0;  // nothing while it is not in the view tree
};

}  // namespace karvo
