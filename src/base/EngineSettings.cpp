/*
 * Looks the settings up in the current Application at each call, and throws std::logic_error
 * without one, since a reference cannot be null.
 */
#include "base/EngineSettings.h"

#include "base/Application.h"

namespace karvo {

EngineSettings& engineSettings() {
  auto* app = Application::current();
  if (!app) throw std::logic_error("engineSettings() needs an Application");
  return app->ensure<EngineSettings>();
}

}  // namespace karvo
