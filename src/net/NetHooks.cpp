#include "net/NetHooks.h"

#include "framework/utils/Application.h"

namespace karvo {

NetHooks& NetHooks::instance() { return Application::current()->ensure<NetHooks>(); }

}  // namespace karvo
