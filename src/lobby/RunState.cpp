#include "lobby/RunState.h"

#include "base/Application.h"
#include "system/Clock.h"

namespace karvo {

RunState& RunState::instance() { return Application::current()->ensure<RunState>(); }

// Failures right after the start are worth a report: as if the last activation were long ago.
RunState::RunState() : last_active_time(wallClockMilliseconds() - 90'000) {}

}  // namespace karvo
