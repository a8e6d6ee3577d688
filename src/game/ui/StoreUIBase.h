/*
 * Gives access to the store through the application, without needing the class that implements it.
 */
#pragma once

#include "framework/utils/Application.h"

namespace karvo {

// The store.
class StoreUIBase {
 public:
  static StoreUIBase* instance() { return Application::find<StoreUIBase>(); }
  virtual ~StoreUIBase() = default;

  virtual void setAllButtonsInfo() = 0;
};

}  // namespace karvo
