#pragma once

#include "base/Application.h"

namespace karvo {

// The daily challenges.
class TaskDialogUIBase {
 public:
  static TaskDialogUIBase* instance() { return Application::find<TaskDialogUIBase>(); }
  virtual ~TaskDialogUIBase() = default;
};

}  // namespace karvo
