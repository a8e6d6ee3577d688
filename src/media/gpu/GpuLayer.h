#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "base/Signal.h"

namespace karvo {

class GpuDriver;

enum class GpuProfile { Baseline, BaselineConstrained };

// Asks for the GPU context and says when there is a new one, at first and after every loss. Each new
// context comes with a new Context3DResource; whatever was on the GPU must be made again.
class GpuLayer {
 public:
  // What the window offers.
  struct Platform {
    // Ends the context it made before, makes a new one and makes it current; false where there is none.
    std::function<bool(GpuProfile)> makeContext;
    void* (*functionAddress)(const char* name) = nullptr;
    // Tests give their own; otherwise it is OpenGL ES on the context that was made.
    std::function<std::shared_ptr<GpuDriver>()> driver;
  };

  static GpuLayer* instance();
  explicit GpuLayer(Platform platform);
  ~GpuLayer();

  // Raises contextCreated or contextFailed before it returns.
  void requestContext(GpuProfile profile = GpuProfile::Baseline);
  // Throws the context away on purpose, as a phone does in the background, and makes a new one.
  void loseContext();
  // For every frame: makes a new context where the system took the old one, or tries again a second later.
  void keepContext();
  bool hasContext() const { return hasContext_; }
  // Ends the context; everything on the GPU is gone with it.
  void dispose();

  Signal<> contextCreated{"GpuLayer.contextCreated"};
  Signal<> contextFailed{"GpuLayer.contextFailed"};

 private:
  Platform platform_;
  GpuProfile profile_ = GpuProfile::Baseline;
  bool hasContext_ = false;
  bool isMissing_ = false;  // the system took it and has not given another one yet
  int64_t nextTry_ = 0;
};

}  // namespace karvo
