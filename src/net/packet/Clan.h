#pragma once

#include "net/packet/Shared.h"

// Clans, their news, and their teams.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Clan.def"
}  // namespace karvo
