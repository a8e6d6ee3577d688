#pragma once

#include <cstdint>
#include <string>

#include "framework/utils/Signal.h"

namespace karvo {

class Context3DResource;
class GpuLayer;
class Stage;

// The part of the stage that the scene is drawn into. It follows the stage's size unless it was given one.
class Viewport {
 public:
  struct BackBuffer {
    uint32_t width = 0, height = 0;
    uint32_t backgroundColor = 0;
    int antiAliasing = 0;  // as it is really done
  };

  explicit Viewport(uint32_t antiAliasing = 0, uint32_t width = 0, uint32_t height = 0);
  ~Viewport();
  Viewport(const Viewport&) = delete;
  Viewport& operator=(const Viewport&) = delete;

  // Takes the size and asks for the GPU.
  void addToStage(GpuLayer& layer, uint32_t stageWidth, uint32_t stageHeight);
  void stageResized(uint32_t stageWidth, uint32_t stageHeight);

  // There is a context with a back buffer.
  bool ready() const;
  bool visible() const { return layer_ && visible_; }
  // Hiding leaves the background colour behind.
  void setVisible(bool visible);

  uint32_t width() const { return width_; }
  uint32_t height() const { return height_; }
  void resize(uint32_t width, uint32_t height);
  uint32_t backgroundColor() const { return backgroundColor_; }  // 0xRRGGBBAA
  void setBackgroundColor(uint32_t color);
  uint32_t antiAliasing() const { return antiAliasing_; }
  // Where the processor draws, edges are only smoothed when it is asked for: it costs several times as much.
  void setAntiAliasing(uint32_t level, bool evenInSoftware = false);
  const BackBuffer& backBuffer() const { return backBuffer_; }
  std::string driverInfo() const;  // "" without a context

  Signal<Viewport&, uint32_t, uint32_t> resized{"Viewport.resized"};
  // The context was made again: everything on the GPU is gone.
  Signal<Viewport&> lostContext{"Viewport.lostContext"};

 private:
  void contextCreated();
  void setSize(uint32_t width, uint32_t height);
  void configureBackBuffer();

  GpuLayer* layer_ = nullptr;
  uint32_t antiAliasing_;
  uint32_t width_, height_;
  bool autoResize_;
  bool visible_ = true;
  bool isConstrained_ = false;
  bool smoothsInSoftware_ = false;
  bool hadContext_ = false;
  uint32_t backgroundColor_ = 0;
  BackBuffer backBuffer_;
  Handle onContext_;
};

}  // namespace karvo
