#pragma once

#include <memory>
#include <string>

#include "net/packet/Record.h"

namespace karvo {

// One readable line with every field; passwords and login keys are masked.
std::string describeMessage(const XMO_Interface& message);

// For `karvo --trace-messages FILE`: writes every message sent and received, with the time.
// Throws std::runtime_error when the file cannot be written.
void startMessageTrace(const std::string& path);
// What a connection did with a message: "lobby sent", "battle received", …
void traceMessage(uint32_t connection, bool isSent, const XMO_Interface& message);

}  // namespace karvo
