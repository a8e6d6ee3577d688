#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"

namespace karvo {

// The clan screen.
class LegionUIBase {
 public:
  static LegionUIBase* instance() { return Application::find<LegionUIBase>(); }
  virtual ~LegionUIBase() = default;

  // Of its statistics page, while that shows the player's own.
  virtual void setNickName(const std::string& name) = 0;
  virtual void setCountry(const std::string& country) = 0;

  virtual uint32_t type() const = 0;          // 1 the player's own side, 2 the rankings
  virtual uint32_t mode() const = 0;          // of its page, as in PrevLegion2DStatus; 0 without one
  virtual bool needback() const = 0;          // the way back leads through its pages first
  virtual void returnLastLegion2D() = 0;      // … to the page before
  virtual void setSaveWhenDispose(bool) = 0;  // whether the way back may lead to its page again
};

}  // namespace karvo
