#pragma once

// The names of all records, for headers that only point to them.
namespace karvo {
#define PACKET_NAME(name, ...) struct name;
#include "net/packet/All.def"
}  // namespace karvo
