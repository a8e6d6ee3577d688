#pragma once

#include "net/packet/Shared.h"

// Social networks, the speed test, the browser page, and the pushes of the lobby server.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Social.def"
}  // namespace karvo
