/*
 * Keeps the size and back buffer of the drawing area in step with the stage and the GPU context.
 * Size, colour and smoothing changes all end in configureBackBuffer, which compares the wanted
 * size with the recorded buffer. A new context clears that record, and from the second accepted
 * one on listeners are told to rebuild.
 */
#include "game/graphics/Viewport.h"

#include <algorithm>

#include "consttype/EngineSettings.h"
#include "engine/Properties.h"
#include "runtime/media/gpu/Context3DResource.h"
#include "runtime/media/gpu/GpuLayer.h"

namespace karvo {

// Follows the stage only if both sizes are zero; with just one zero, no back buffer is configured
// until resize supplies both.
Viewport::Viewport(uint32_t antiAliasing, uint32_t width, uint32_t height)
    : antiAliasing_(antiAliasing), width_(width), height_(height), autoResize_(width == 0 && height == 0) {}

Viewport::~Viewport() = default;

void Viewport::addToStage(GpuLayer& layer, uint32_t stageWidth, uint32_t stageHeight) {
  if (autoResize_) {
    width_ = stageWidth;
    height_ = stageHeight;
  }
  layer_ = &layer;
  onContext_ = layer.contextCreated.add([this] { contextCreated(); });
  if (layer.hasContext()) {
    contextCreated();
  } else {
    layer.requestContext();
  }
}

void Viewport::contextCreated() {
  // A software driver is swapped once for the constrained profile; the flag prevents an endless
  // request. Returning before hadContext_ is set keeps a first swap from counting as a lost
  // context.
  if (!isConstrained_ && driverInfo().find("Software") != std::string::npos) {
    isConstrained_ = true;
    layer_->requestContext(GpuProfile::BaselineConstrained);
    return;
  }
  bool isRestored = std::exchange(hadContext_, true);
  // Forces a configuration even at an unchanged size, since the new context has no buffer yet.
  backBuffer_ = {};
  configureBackBuffer();
  if (isRestored) lostContext.execute(*this);
}

bool Viewport::ready() const { return Context3DResource::instance() && backBuffer_.width > 0; }

std::string Viewport::driverInfo() const {
  auto* context = Context3DResource::instance();
  return context ? context->driverInfo() : "";
}

void Viewport::setVisible(bool visible) {
  // Clears only on the change from visible to hidden, not on repeated calls.
  if (auto* context = Context3DResource::instance(); context && !visible && visible_) {
    auto color = PropertyValue(backgroundColor_).vector();
    context->setRenderToBackBuffer().clear(color.r, color.g, color.b, color.a);
    context->present();
  }
  visible_ = visible;
}

void Viewport::stageResized(uint32_t stageWidth, uint32_t stageHeight) {
  if (autoResize_) setSize(stageWidth, stageHeight);
  configureBackBuffer();
}

void Viewport::resize(uint32_t width, uint32_t height) {
  autoResize_ = false;
  setSize(width, height);
}

void Viewport::setSize(uint32_t width, uint32_t height) {
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  resized.execute(*this, width, height);
}

void Viewport::setBackgroundColor(uint32_t color) {
  backgroundColor_ = color;
  configureBackBuffer();
}

void Viewport::setAntiAliasing(uint32_t level, bool evenInSoftware) {
  antiAliasing_ = level;
  smoothsInSoftware_ = evenInSoftware;
  // configureBackBuffer compares sizes only, so without this reset a new smoothing level would not
  // reach the context.
  backBuffer_ = {};
  configureBackBuffer();
}

void Viewport::configureBackBuffer() {
  auto* context = Context3DResource::instance();
  if (!context || width_ == 0 || height_ == 0) return;
  uint32_t most = engineSettings().textureMaxSize;
  // The limit changes the viewport's own size: with a maximum of 4096, a width of 5000 is reported
  // as 4096 afterwards.
  width_ = std::min(width_, most);
  height_ = std::min(height_, most);
  int smoothing = context->isSoftware() && !smoothsInSoftware_ ? 0 : static_cast<int>(antiAliasing_);
  // A colour change alone just updates the record, without rebuilding the buffer.
  if (width_ != backBuffer_.width || height_ != backBuffer_.height) {
    context->configureBackBuffer(static_cast<int>(width_), static_cast<int>(height_), smoothing, true);
  }
  backBuffer_ = {width_, height_, backgroundColor_, smoothing};
}

}  // namespace karvo
