#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The popup that equips technologies.
class TechEquipUIBase {
 public:
  static TechEquipUIBase* instance() { return Application::find<TechEquipUIBase>(); }
  virtual ~TechEquipUIBase() = default;

  // One of the two is 0 when nothing took the place of the other.
  virtual void updateEquipTech(uint32_t from, uint32_t to) = 0;
  virtual void equipTech(uint32_t type) = 0;
  virtual void unloadTech(uint32_t type) = 0;
  virtual void changeTech(uint32_t from, uint32_t to) = 0;
};

}  // namespace karvo
