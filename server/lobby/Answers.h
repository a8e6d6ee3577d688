#pragma once

#include <memory>
#include <string>

#include "net/packet/Record.h"

// What follows from the message tables alone.
namespace karvo {

// Copies the members that both kinds have under one name, through lists too.
void copyMembers(const Record& fromKind, const void* from, const Record& toKind, void* to);
template <class From, class To>
void copyMembers(const From& from, To& to) {
  copyMembers(From::record, &from, To::record, &to);
}

// Sets a number of the message; false where it has no such member.
bool setMember(XMO_Interface& message, std::string_view name, uint32_t value);

// The message that refuses a request for the reason that the key names. Never null: a request without a
// refusal of its own gets a notice.
std::unique_ptr<XMO_Interface> makeRefusal(const XMO_Interface& request, const std::string& key);

}  // namespace karvo
