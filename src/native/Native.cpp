/*
 * Connects the game to the application's life cycle through the Stage; where there is none,
 * listeners get an empty handle and leaving does nothing.
 */
#include "native/Native.h"

#include <memory>
#include <vector>

#include "runtime/media/Stage.h"

namespace karvo {

bool Native::isNativeSupported() { return Stage::instance() != nullptr; }

std::string Native::getAppVersion() { return "1.1.3"; }

Handle Native::addActivesListeners(std::function<void()> onActive, std::function<void()> onDeactive) {
  auto* stage = Stage::instance();
  if (!stage) return {};
  auto hooks = std::make_shared<std::vector<Handle>>();
  if (onActive) hooks->push_back(stage->signalActivate.add(std::move(onActive)));
  if (onDeactive) {
    // Copied here, since the next line moves the function away; moving it first would leave
    // nothing reliable to copy.
    hooks->push_back(stage->signalExiting.add(onDeactive));
    hooks->push_back(stage->signalDeactivate.add(std::move(onDeactive)));
  }
  return Handle([hooks] { hooks->clear(); });
}

void Native::ExitGame() {
  if (auto* stage = Stage::instance()) stage->exit(0);
}

}  // namespace karvo
