#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The technology screen.
class TechnologyUIBase {
 public:
  static TechnologyUIBase* instance() { return Application::find<TechnologyUIBase>(); }
  virtual ~TechnologyUIBase() = default;

  virtual uint32_t selectedType() const = 0;  // 0 for none
  virtual void updateTechnologyUI(uint32_t type) = 0;
  virtual void updateTechnologyUIByEquip(uint32_t type) = 0;
  virtual void throwButtonToCenter(uint32_t type) = 0;
};

}  // namespace karvo
