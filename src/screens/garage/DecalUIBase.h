/*
 * An interface to the decal screen; instance() finds it through Application, without its concrete
 * class.
 */
#pragma once

#include "base/Application.h"

namespace karvo {

// The decal screen.
class DecalUIBase {
 public:
  static DecalUIBase* instance() { return Application::find<DecalUIBase>(); }
  virtual ~DecalUIBase() = default;

  virtual void updateSaleAndLock() = 0;
  virtual void showSelected() = 0;
};

}  // namespace karvo
