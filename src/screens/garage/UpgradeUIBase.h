#pragma once

#include "base/Application.h"

namespace karvo {

// The upgrade screen.
class UpgradeUIBase {
 public:
  static UpgradeUIBase* instance() { return Application::find<UpgradeUIBase>(); }
  virtual ~UpgradeUIBase() = default;
};

}  // namespace karvo
