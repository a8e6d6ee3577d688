#pragma once

#include "net/packet/Shared.h"

// Battles to join and their results, rankings, seasons, challenges and achievements.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Lists.def"
}  // namespace karvo
