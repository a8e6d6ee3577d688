#pragma once

#include "net/packet/Shared.h"

// Login, account, the player record, and all that a player buys, upgrades and paints.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Player.def"
}  // namespace karvo
