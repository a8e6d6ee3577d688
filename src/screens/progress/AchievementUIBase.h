#pragma once

#include <cstddef>
#include <memory>

#include "base/Application.h"

namespace karvo {

class AchievementInfo;

// The achievements.
class AchievementUIBase {
 public:
  static AchievementUIBase* instance() { return Application::find<AchievementUIBase>(); }
  virtual ~AchievementUIBase() = default;

  virtual void initCurrentItemList(const std::shared_ptr<AchievementInfo>& entry, size_t index) = 0;
};

}  // namespace karvo
