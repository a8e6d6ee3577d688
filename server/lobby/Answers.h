#pragma once

#include <memory>
#include <string>

#include "net/packet/Copy.h"

// What follows from the message tables alone.
namespace karvo {

// Sets a number of the message; false where it has no such member.
bool setMember(XMO_Interface& message, std::string_view name, uint32_t value);

// The message that refuses a request for the reason that the key names. Never null: a request without a
// refusal of its own gets a notice.
std::unique_ptr<XMO_Interface> makeRefusal(const XMO_Interface& request, const std::string& key);

}  // namespace karvo
