#pragma once

#include <array>
#include <cstdint>
#include <glm/vec2.hpp>
#include <memory>

#include "base/Signal.h"

namespace karvo {

class Stage;
class Viewport;

// Owns the one viewport.
class GraphicsController {
 public:
  static GraphicsController* instance();  // made on first use
  GraphicsController();
  ~GraphicsController();

  // Builds the viewport on the stage.
  void setStage(Stage& stage);
  Viewport* viewport() const { return viewport_.get(); }  // null before
  uint32_t width() const { return width_; }
  uint32_t height() const { return height_; }

  // The screen size that layouts are written for; the window of the interface sets it. Sprites that are
  // larger are cut to it.
  glm::dvec2 designScreen{1136, 640};

 private:
  std::unique_ptr<Viewport> viewport_;
  uint32_t width_ = 0, height_ = 0;
  Handle onResized_;
  std::array<Handle, 3> onStage_;
};

}  // namespace karvo
