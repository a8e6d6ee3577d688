#pragma once

#include "base/Application.h"

namespace karvo {

// The daily sign-in.
class SignUIBase {
 public:
  static SignUIBase* instance() { return Application::find<SignUIBase>(); }
  virtual ~SignUIBase() = default;
};

}  // namespace karvo
