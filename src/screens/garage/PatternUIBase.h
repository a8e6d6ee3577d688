#pragma once

#include "base/Application.h"

namespace karvo {

// The pattern screen.
class PatternUIBase {
 public:
  static PatternUIBase* instance() { return Application::find<PatternUIBase>(); }
  virtual ~PatternUIBase() = default;

  virtual void updateSaleAndLock() = 0;
  virtual void showSelected() = 0;  // compares the selected pattern again
};

}  // namespace karvo
