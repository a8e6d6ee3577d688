#pragma once

#include <memory>
#include <string>

#include "media/display/DisplayShape.h"

namespace karvo {

// A dark page of 1280 by 720 units that fills the stage: what a scene draws on that needs no views.
class Sheet {
 public:
  Sheet();
  ~Sheet();
  Sheet(const Sheet&) = delete;
  Sheet& operator=(const Sheet&) = delete;

  void add(DisplayPtr node) { page_->add(std::move(node)); }
  void label(const std::string& text, double x, double y);

 private:
  std::shared_ptr<DisplayGroup> page_;
};

}  // namespace karvo
