#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/Signal.h"

namespace karvo {

class DisplayNode;
class DisplayShape;
class GpuLayer;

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

  // Takes the size and asks for the GPU. The display list is what alwaysOnTop masks.
  void addToStage(GpuLayer& layer, uint32_t stageWidth, uint32_t stageHeight, DisplayNode* display = nullptr);
  void stageResized(uint32_t stageWidth, uint32_t stageHeight);
  // Gives up the GPU context and leaves the stage.
  void dispose();

  // There is a context with a back buffer.
  bool ready() const;
  bool visible() const { return layer_ && visible_; }
  // Hiding leaves the background colour behind.
  void setVisible(bool visible);

  // Where it lies on the stage, in pixels.
  int x() const { return x_; }
  int y() const { return y_; }
  void setX(int x) { setPosition(x, y_); }
  void setY(int y) { setPosition(x_, y); }
  void setPosition(int x, int y);
  uint32_t width() const { return width_; }
  uint32_t height() const { return height_; }
  void setWidth(uint32_t width) { resize(width, height_); }
  void setHeight(uint32_t height) { resize(width_, height); }
  // It follows the stage no longer. The back buffer takes the size when it is next set up.
  void resize(uint32_t width, uint32_t height);
  // The 2D display list is left out where the viewport lies; otherwise it is drawn above the scene.
  bool alwaysOnTop() const { return alwaysOnTop_; }
  void setAlwaysOnTop(bool onTop);
  uint32_t backgroundColor() const { return backgroundColor_; }  // 0xRRGGBBAA
  void setBackgroundColor(uint32_t color);
  uint32_t antiAliasing() const { return antiAliasing_; }
  // Where the processor draws, edges are only smoothed when it is asked for: it costs several times as much.
  void setAntiAliasing(uint32_t level, bool evenInSoftware = false);
  const BackBuffer& backBuffer() const { return backBuffer_; }
  std::string driverInfo() const;  // "" without a context
  // While it lives, what is drawn into the back buffer lands where the viewport lies.
  [[nodiscard]] Handle aim() const;

  Signal<Viewport&, uint32_t, uint32_t> resized{"Viewport.resized"};
  // The context was made again: everything on the GPU is gone.
  Signal<Viewport&> lostContext{"Viewport.lostContext"};

 private:
  void contextCreated();
  void setSize(uint32_t width, uint32_t height);
  void configureBackBuffer();
  void updateMask();

  GpuLayer* layer_ = nullptr;
  std::weak_ptr<DisplayNode> display_;
  std::shared_ptr<DisplayShape> mask_;
  uint32_t stageWidth_ = 0, stageHeight_ = 0;
  int x_ = 0, y_ = 0;
  uint32_t antiAliasing_;
  uint32_t width_, height_;
  bool autoResize_;
  bool visible_ = true;
  bool alwaysOnTop_ = false;
  bool isConstrained_ = false;
  bool smoothsInSoftware_ = false;
  bool hadContext_ = false;
  uint32_t backgroundColor_ = 0;
  BackBuffer backBuffer_;
  Handle onContext_;
};

}  // namespace karvo
