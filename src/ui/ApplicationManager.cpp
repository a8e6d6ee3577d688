/*
 * Adds a line to the event list for an operation, with the time played and the game state, as long
 * as the time played is within the configured limit. The longer overload only formats its three
 * parts and passes them on.
 */
#include "ui/ApplicationManager.h"

#include <fmt/format.h>

#include <cmath>

#include "base/Configuration.h"
#include "ui/UIHooks.h"

namespace karvo {

void ApplicationManager::saveOperating(std::string_view operation) {
  auto& hooks = UIHooks::instance();
  const double limit = configuration().setting("save_client_event_sec").number();
  // Written as a negation so that NaN is turned away like 0.
  if (!(limit > 0) || !hooks.playTime || !hooks.showTime) return;
  const auto played = hooks.playTime();
  if (!played || !(*played >= 0) || *played > limit) return;
  // 75.9 seconds are stored as 75, and showTime gets 75000 milliseconds.
  const auto seconds = static_cast<uint32_t>(std::floor(*played));
  std::string state = hooks.stateName ? hooks.stateName() : "";
  if (state == "ExhibitionState" && hooks.currentUIName) state += hooks.currentUIName();
  events().push_back({seconds, fmt::format("Time:{} State:{}{}", hooks.showTime(seconds * 1000.0), state, operation)});
}

void ApplicationManager::saveOperating(std::string_view parent, std::string_view button, std::string_view callback) {
  saveOperating(fmt::format(" ParentName:{},ButtonName:{},Callback:{}", parent, button, callback));
}

}  // namespace karvo
