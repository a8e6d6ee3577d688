/*
 * Builds one constant table of record pointers by including All.def inside the array, where
 * PACKET_NAME turns an entry into an address.
 */
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Shared.h"
#include "net/packet/Social.h"

namespace karvo {

std::span<const Record* const> allRecords() {
#define PACKET_NAME(name, ...) &name::record,
  static constexpr const Record* records[] = {
#include "net/packet/All.def"
  };
  return records;
}

}  // namespace karvo
