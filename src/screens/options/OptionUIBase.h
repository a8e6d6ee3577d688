#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The options.
class OptionUIBase {
 public:
  static OptionUIBase* instance() { return Application::find<OptionUIBase>(); }
  virtual ~OptionUIBase() = default;

  virtual void enterItemView(uint32_t page) = 0;  // 2 is the account's; nothing before it is loaded
};

}  // namespace karvo
