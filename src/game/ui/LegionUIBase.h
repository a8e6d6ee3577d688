#pragma once

#include <string>

#include "framework/utils/Application.h"

namespace karvo {

// The clan screen.
class LegionUIBase {
 public:
  static LegionUIBase* instance() { return Application::find<LegionUIBase>(); }
  virtual ~LegionUIBase() = default;

  // Of its statistics page, while that shows the player's own.
  virtual void setNickName(const std::string& name) = 0;
  virtual void setCountry(const std::string& country) = 0;
  // That page is not to be shown again when the player goes back.
  virtual void forgetStatistics() = 0;
};

}  // namespace karvo
