#pragma once

#include "net/packet/Structs.h"

// Pings, and the records that several other messages carry.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Shared.def"
}  // namespace karvo
