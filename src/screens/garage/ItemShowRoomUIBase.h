#pragma once

#include "base/Application.h"

namespace karvo {

// The room of technology plans.
class ItemShowRoomUIBase {
 public:
  static ItemShowRoomUIBase* instance() { return Application::find<ItemShowRoomUIBase>(); }
  virtual ~ItemShowRoomUIBase() = default;

  virtual void setdefault() = 0;  // draws it again
};

}  // namespace karvo
