#pragma once

#include "net/packet/Shared.h"

// What the battle server and the client tell each other.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Battle.def"
}  // namespace karvo
