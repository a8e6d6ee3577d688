/*
 * Keeps one controller per running application and ties its viewport to the stage. The stage's
 * resize signal goes to the viewport, and the viewport's own signal brings the resulting size back
 * into width_ and height_.
 */
#include "engine/graphics/GraphicsController.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "engine/graphics/Viewport.h"
#include "media/Stage.h"
#include "media/display/DisplayNode.h"
#include "media/gpu/GpuLayer.h"

namespace karvo {

// Null while no application is current, so callers must check.
GraphicsController* GraphicsController::instance() {
  auto* application = Application::current();
  return application ? &application->ensure<GraphicsController>() : nullptr;
}

GraphicsController::GraphicsController() = default;
GraphicsController::~GraphicsController() = default;

void GraphicsController::setStage(Stage& stage) {
  constexpr uint32_t kAntiAliasing = 4, kWhite = 0xFFFFFFFF;
  auto width = static_cast<uint32_t>(stage.width()), height = static_cast<uint32_t>(stage.height());
  bool isMobile = configuration().isMobileDevice;
  // Phones always play in landscape, over the whole screen.
  width_ = isMobile ? std::max(width, height) : 0;
  // A mobile stage of 640 by 1136 gives 1136 by 640. Elsewhere both stay 0 until the viewport
  // signals a size.
  height_ = isMobile ? std::min(width, height) : 0;
  // Ends the subscription to a former viewport before the next line destroys it.
  onResized_.reset();
  viewport_ = std::make_unique<Viewport>(kAntiAliasing, width_, height_);
  viewport_->setBackgroundColor(kWhite);
  // Subscribed before addToStage(), so that a size signalled during that call is recorded too.
  onResized_ = viewport_->resized.add([this](Viewport&, uint32_t w, uint32_t h) {
    width_ = w;
    height_ = h;
  });
  viewport_->addToStage(*GpuLayer::instance(), width, height, &stage.display());
  onStage_ = {stage.signalResize.add([this](int w, int h) {
                viewport_->stageResized(static_cast<uint32_t>(w), static_cast<uint32_t>(h));
              }),
              // In the background nobody sees it.
              stage.signalDeactivate.add([this] { viewport_->setVisible(false); }),
              stage.signalActivate.add([this] { viewport_->setVisible(true); })};
}

}  // namespace karvo
