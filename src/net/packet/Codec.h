#pragma once

#include <functional>
#include <map>
#include <string>

#include "base/Value.h"
#include "net/packet/Record.h"
#include "system/ByteArray.h"

// Reads and writes records by their tables.
namespace karvo {

// The binary layout. Lists and texts longer than their count can tell are cut to what it can.
void packRecord(const Record& kind, const void* record, ByteWriter& out);
// Throws EndOfBytes where the layout is cut short; the record keeps what was read, lists with the element
// that was begun.
void parseRecord(const Record& kind, void* record, ByteReader& in);
// No real is infinite or not a number, at any depth.
bool isFinite(const Record& kind, const void* record);
// All fields are equal, at any depth.
bool isSame(const Record& kind, const void* one, const void* other);

// The short names under which the members of one message travel. Where both tables are empty, they
// travel under their own.
struct MemberNames {
  using Names = std::map<std::string, std::string, std::less<>>;
  Names toAlias;
  Names toMember;
};

// JSON: lists of records are written column by column, and read in rows too.
Value recordToValue(const Record& kind, const void* record, const MemberNames& names = {});
// One field, lists as columns.
Value fieldValue(const Field& field, const void* record, const MemberNames& names = {});
void valueToRecord(const Value& object, const Record& kind, void* record, const MemberNames& names = {});

// The start of a message's own fields, which the tables count from.
inline const void* recordOf(const XMO_Interface& message) { return dynamic_cast<const void*>(&message); }
inline void* recordOf(XMO_Interface& message) { return dynamic_cast<void*>(&message); }

}  // namespace karvo
