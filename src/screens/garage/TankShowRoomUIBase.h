#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The room of owned tanks.
class TankShowRoomUIBase {
 public:
  static TankShowRoomUIBase* instance() { return Application::find<TankShowRoomUIBase>(); }
  virtual ~TankShowRoomUIBase() = default;

  virtual bool isLoadResourcesCompleted() const = 0;
  virtual void onUpgradeCompleted(uint32_t modelId, uint32_t count) = 0;
  virtual void setButtonUpgradeProgress(uint32_t modelId, uint32_t completed, uint32_t percent, bool allMax) = 0;
};

}  // namespace karvo
