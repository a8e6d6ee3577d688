/*
 * Replaces the GPU context together with the Context3DResource that lives on it: the old resource
 * is dropped, the platform makes a context, and a driver for it goes into a new resource. One of
 * two signals then tells the outcome. The check for every frame and the deliberate loss both go
 * through the same request, with the profile last asked for.
 */
#include "media/gpu/GpuLayer.h"

#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "media/gpu/Context3DResource.h"
#include "system/Clock.h"

namespace karvo {

GpuLayer* GpuLayer::instance() { return Application::find<GpuLayer>(); }

GpuLayer::GpuLayer(Platform platform) : platform_(std::move(platform)) {}

GpuLayer::~GpuLayer() {
  if (Application::current()) Application::current()->drop<Context3DResource>();
}

void GpuLayer::requestContext(GpuProfile profile) {
  profile_ = profile;
  dispose();  // before its context goes: nothing may be freed on the new one
  try {
    if (!platform_.makeContext(profile)) throw std::runtime_error("The system offers none.");
    auto driver = platform_.driver ? platform_.driver() : createGlesDriver(platform_.functionAddress);
    Application::current()->create<Context3DResource>(std::move(driver));
    // Set last: if the driver or the resource throws, it stays false from dispose() and
    // contextFailed is raised.
    hasContext_ = true;
  } catch (const std::runtime_error& error) {
    logError("No GPU context: {}", error.what());
  }
  (hasContext_ ? contextCreated : contextFailed).execute();
}

void GpuLayer::dispose() {
  Application::current()->drop<Context3DResource>();
  hasContext_ = false;
}

void GpuLayer::loseContext() { requestContext(profile_); }

void GpuLayer::keepContext() {
  constexpr int64_t kPause = 1000;  // a GPU that was reset may need a while
  if (hasContext_ && Context3DResource::instance()->isLost()) isMissing_ = true;
  if (!isMissing_ || clockMilliseconds() < nextTry_) return;
  logWarning("The GPU has forgotten everything: it is made again.");
  // Counted from before the try, so a second loss soon after a success waits as well.
  nextTry_ = clockMilliseconds() + kPause;
  requestContext(profile_);
  isMissing_ = !hasContext_;
}

}  // namespace karvo
