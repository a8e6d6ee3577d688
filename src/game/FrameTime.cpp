/*
 * Returns the state controller's frame stamp, or the live clock without a controller.
 */
#include "game/FrameTime.h"

#include "game/state/StateController.h"
#include "runtime/system/Clock.h"

namespace karvo {

int64_t frameTime() {
  auto* controller = StateController::instance();
  return controller ? controller->timeStamp() : clockMilliseconds();
}

}  // namespace karvo
