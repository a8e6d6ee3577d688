/*
 * Keeps a rectangle of the stage for the scene and sets up the GPU back buffer that it is drawn
 * into. addToStage listens for the layer's context, and contextCreated then configures the back
 * buffer and raises lostContext if there was an earlier one. Changes of place, size or stage end
 * in updateMask, which confines the display list to the area around the rectangle while
 * alwaysOnTop_ is set. The back buffer spans the whole stage, so aim narrows drawing to the
 * rectangle.
 */
#include "engine/graphics/Viewport.h"

#include <algorithm>

#include "base/EngineSettings.h"
#include "engine/graphics/Properties.h"
#include "media/display/DisplayShape.h"
#include "media/gpu/Context3DResource.h"
#include "media/gpu/GpuLayer.h"

namespace karvo {

// Only a size of 0 by 0 follows the stage. With one side given, the other stays 0, and
// configureBackBuffer does nothing until resize fills it in.
Viewport::Viewport(uint32_t antiAliasing, uint32_t width, uint32_t height)
    : antiAliasing_(antiAliasing), width_(width), height_(height), autoResize_(width == 0 && height == 0) {}

Viewport::~Viewport() { setAlwaysOnTop(false); }

void Viewport::addToStage(GpuLayer& layer, uint32_t stageWidth, uint32_t stageHeight, DisplayNode* display) {
  stageWidth_ = stageWidth;
  stageHeight_ = stageHeight;
  if (display) display_ = display->weak_from_this();
  if (autoResize_) {
    width_ = stageWidth;
    height_ = stageHeight;
  }
  layer_ = &layer;
  // Subscribed before a context is requested, so that its creation is not missed. A context that
  // already exists raises no new signal, hence the direct call below.
  onContext_ = layer.contextCreated.add([this] { contextCreated(); });
  if (layer.hasContext()) {
    contextCreated();
  } else {
    layer.requestContext();
  }
  updateMask();
}

void Viewport::dispose() {
  setAlwaysOnTop(false);
  // The subscription ends before the layer goes, because contextCreated uses layer_ without
  // checking it.
  onContext_.reset();
  if (layer_) layer_->dispose();
  layer_ = nullptr;
  backBuffer_ = {};
}

void Viewport::contextCreated() {
  // A software driver gets one second request, with the constrained profile. The flag stops the
  // context that answers it from asking again, even if it is software too.
  if (!isConstrained_ && driverInfo().find("Software") != std::string::npos) {
    isConstrained_ = true;
    layer_->requestContext(GpuProfile::BaselineConstrained);
    return;
  }
  // The software attempt returned before this point, so its replacement still counts as the first
  // context and raises no lostContext.
  bool isRestored = std::exchange(hadContext_, true);
  // A width of 0 forces configureBackBuffer to set up the new context even if the stage size is
  // unchanged. Listeners of lostContext run after that.
  backBuffer_ = {};
  configureBackBuffer();
  if (isRestored) lostContext.execute(*this);
}

bool Viewport::ready() const { return layer_ && Context3DResource::instance() && backBuffer_.width > 0; }

std::string Viewport::driverInfo() const {
  auto* context = Context3DResource::instance();
  return context ? context->driverInfo() : "";
}

void Viewport::setVisible(bool visible) {
  if (auto* context = Context3DResource::instance(); context && !visible && visible_) {
    auto color = PropertyValue(backgroundColor_).vector();
    // The handle must live until present() is done, as its end lifts the area again.
    auto here = aim();
    context->setRenderToBackBuffer().clear(color.r, color.g, color.b, color.a);
    context->present();
  }
  visible_ = visible;
}

void Viewport::stageResized(uint32_t stageWidth, uint32_t stageHeight) {
  stageWidth_ = stageWidth;
  stageHeight_ = stageHeight;
  if (autoResize_) setSize(stageWidth, stageHeight);
  configureBackBuffer();
  updateMask();
}

void Viewport::setPosition(int x, int y) {
  x_ = x;
  y_ = y;
  updateMask();
}

void Viewport::setAlwaysOnTop(bool onTop) {
  alwaysOnTop_ = onTop;
  updateMask();
}

void Viewport::updateMask() {
  auto display = display_.lock();
  if (!display) return;
  if (!alwaysOnTop_) {
    // Takes away only the mask set here; one that somebody else gave the display stays.
    if (mask_ && display->mask() == mask_) display->setMask(nullptr);
    return;
  }
  if (!mask_) mask_ = std::make_shared<DisplayShape>();
  mask_->clear();
  mask_->setFill(0);
  // The stage around the viewport.
  const double right = stageWidth_, bottom = stageHeight_;
  // The edges are clamped to the stage, and x2 never falls left of x1, so no strip has a negative
  // size. On an 800 by 600 stage, a viewport at (-50, 100) of 200 by 300 gives x1 = 0, x2 = 150,
  // y1 = 100, y2 = 400. Adding as double keeps a negative x_ from wrapping in unsigned arithmetic.
  const double x1 = std::clamp<double>(x_, 0, right), x2 = std::clamp<double>(x_ + double(width_), x1, right);
  const double y1 = std::clamp<double>(y_, 0, bottom), y2 = std::clamp<double>(y_ + double(height_), y1, bottom);
  mask_->rectangle(0, 0, right, y1);
  mask_->rectangle(0, y1, x1, y2 - y1);
  mask_->rectangle(x2, y1, right - x2, y2 - y1);
  mask_->rectangle(0, y2, right, bottom - y2);
  display->setMask(mask_);
}

Handle Viewport::aim() const {
  auto* context = Context3DResource::instance();
  // Uses the size that was last configured, not width_ and height_, which resize may have changed
  // since. If it fills the whole buffer, no area is needed and the handle is empty.
  const ScissorRectangle place{x_, y_, static_cast<int>(backBuffer_.width), static_cast<int>(backBuffer_.height)};
  if (!context || place == ScissorRectangle{0, 0, context->backBufferWidth(), context->backBufferHeight()}) return {};
  context->setRenderToBackBuffer().clear();  // the stage around it
  context->setArea(place);
  return Handle([] {
    // Asks for the context anew, since it may have been lost or replaced while the handle lived.
    if (auto* now = Context3DResource::instance()) now->setArea(std::nullopt);
  });
}

void Viewport::resize(uint32_t width, uint32_t height) {
  autoResize_ = false;
  setSize(width, height);
  updateMask();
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
  // configureBackBuffer compares only sizes, so a new smoothing level would not reach the context
  // without this reset.
  backBuffer_ = {};
  configureBackBuffer();
}

void Viewport::configureBackBuffer() {
  auto* context = Context3DResource::instance();
  if (!layer_ || !context || width_ == 0 || height_ == 0) return;
  uint32_t most = engineSettings().textureMaxSize;
  // The limit is written back to width_ and height_ without raising resized.
  width_ = std::min(width_, most);
  height_ = std::min(height_, most);
  int smoothing = context->isSoftware() && !smoothsInSoftware_ ? 0 : static_cast<int>(antiAliasing_);
  // The display list is drawn into it too, so it takes the whole stage.
  const int width = static_cast<int>(stageWidth_), height = static_cast<int>(stageHeight_);
  if (backBuffer_.width == 0 || width != context->backBufferWidth() || height != context->backBufferHeight()) {
    context->configureBackBuffer(width, height, smoothing, true);
  }
  backBuffer_ = {width_, height_, backgroundColor_, smoothing};
}

}  // namespace karvo
