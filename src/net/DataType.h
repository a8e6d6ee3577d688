#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

#include "net/packet/Codec.h"

namespace karvo {

// Ties every message to its id on the wire, and the lobby's members to the short aliases under which
// they travel. Built from two lists that any program can read: "NAME=ID" and "NAME.MEMBER=ALIAS", lines
// end with CR LF, "#" begins a comment.
class DataType {
 public:
  // Of the embedded lists.
  static const DataType& instance();
  DataType(std::string_view messages, std::string_view members);

  // Null, 0 or empty names for what the lists do not know.
  const Record* classType(uint32_t id) const;
  uint32_t classTypeByName(std::string_view name) const;
  const MemberNames& memberNames(uint32_t id) const;

 private:
  std::unordered_map<uint32_t, const Record*> classType_;
  std::map<std::string, uint32_t, std::less<>> classTypeByName_;
  std::unordered_map<uint32_t, MemberNames> memberNames_;
};

// The two lists, made from the declarations in packet/.
std::string MSG_PROP();
std::string MSG_MEMBER_PROP();

// For `karvo --print-messages` and `--print-members`.
void printMessages();
void printMembers();

}  // namespace karvo
