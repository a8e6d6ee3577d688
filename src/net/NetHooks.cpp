/*
 * Reaches the hook table through the current application, which must exist first.
 */
#include "net/NetHooks.h"

#include "base/Application.h"

namespace karvo {

NetHooks& NetHooks::instance() { return Application::current()->ensure<NetHooks>(); }

}  // namespace karvo
