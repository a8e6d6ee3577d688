/*
 * Expands Clan.def with the table macros, complementing the declarations in Clan.h.
 */
#include "net/packet/Clan.h"

#include "net/packet/Tables.h"

namespace karvo {
#define ELEMENT PACKET_ELEMENT_TABLE
#define MESSAGE PACKET_MESSAGE_TABLE
#include "net/packet/Clan.def"
}  // namespace karvo
