#pragma once

#include <string_view>

#include "net/packet/Record.h"

namespace karvo {

// Null where the kind has no such member.
const Field* findField(const Record& kind, std::string_view name);
inline bool isNumber(const Field& field) { return field.kind <= FieldKind::i32; }

// Copies the members that both kinds have under one name, through lists too.
void copyMembers(const Record& fromKind, const void* from, const Record& toKind, void* to);
template <class From, class To>
void copyMembers(const From& from, To& to) {
  copyMembers(From::record, &from, To::record, &to);
}

}  // namespace karvo
