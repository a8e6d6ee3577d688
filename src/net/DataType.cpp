/*
 * Ties message names to ids and members to aliases by way of text. MSG_PROP() and
 * MSG_MEMBER_PROP() write the lists from the declared records, and the constructor reads such
 * lists back into lookup tables, so both sides must agree on the line format. The message list is
 * read first, because a member line finds its message through the name table which that list
 * fills.
 */
#include "net/DataType.h"

#include <charconv>
#include <cstdio>

#include "net/PublicKey.h"

namespace karvo {

namespace {

constexpr std::string_view lineEnd = "\r\n";

template <class Take>
void eachLine(std::string_view list, Take take) {
  while (!list.empty()) {
    const auto end = list.find(lineEnd);
    const auto line = list.substr(0, end);
    list.remove_prefix(end == std::string_view::npos ? list.size() : end + lineEnd.size());
    // The last equals sign divides the line: "A=B=3" gives the name "A=B" and the value "3".
    const auto equals = line.rfind('=');
    if (line.empty() || line.front() == '#' || equals == std::string_view::npos) continue;
    take(line.substr(0, equals), line.substr(equals + 1));
  }
}

// The members of a message at every level, each name once.
void gatherMembers(const Record& kind, std::vector<std::string_view>& members) {
  for (const auto& field : kind.fields) {
    if (std::find(members.begin(), members.end(), field.name) == members.end()) members.push_back(field.name);
    // Names of nested records join the same flat list, so one name has one alias throughout the
    // message. A record that contained itself would never end here.
    if (field.element) gatherMembers(*field.element, members);
  }
}

}  // namespace

const DataType& DataType::instance() {
  // The lists are temporaries that end with this statement, so the constructor has to copy what it
  // keeps.
  static const DataType embedded(MSG_PROP(), MSG_MEMBER_PROP());
  return embedded;
}

DataType::DataType(std::string_view messages, std::string_view members) {
  std::map<std::string_view, const Record*> kinds;
  for (const auto* record : allRecords()) {
    if (record->make) kinds[record->name] = record;
  }
  eachLine(messages, [&](std::string_view name, std::string_view idText) {
    const auto kind = kinds.find(name);
    uint32_t id = 0;
    const auto [end, error] = std::from_chars(idText.data(), idText.data() + idText.size(), id);
    // The whole text must be a number that fits 32 bits: "12x" stops at the x, and the line is
    // passed over.
    if (kind == kinds.end() || error != std::errc() || end != idText.data() + idText.size()) return;
    classType_[id] = kind->second;
    classTypeByName_[std::string(name)] = id;
  });
  eachLine(members, [&](std::string_view name, std::string_view alias) {
    const auto point = name.find('.');
    if (point == std::string_view::npos) return;
    const uint32_t id = classTypeByName(name.substr(0, point));
    if (id == 0) return;
    const std::string member(name.substr(point + 1));
    memberNames_[id].toAlias[member] = alias;
    memberNames_[id].toMember[std::string(alias)] = member;
  });
}

const Record* DataType::classType(uint32_t id) const {
  const auto found = classType_.find(id);
  return found == classType_.end() ? nullptr : found->second;
}

uint32_t DataType::classTypeByName(std::string_view name) const {
  const auto found = classTypeByName_.find(name);
  return found == classTypeByName_.end() ? 0 : found->second;
}

const MemberNames& DataType::memberNames(uint32_t id) const {
  static const MemberNames none;
  const auto found = memberNames_.find(id);
  return found == memberNames_.end() ? none : found->second;
}

std::string MSG_PROP() {
  auto list = fmt::format("# FILTER_WORD={}{}", PublicKey::FILTER_WORD, lineEnd);
  for (const auto* record : allRecords()) {
    if (record->id > 0) list += fmt::format("{}={}{}", record->name, record->id, lineEnd);
  }
  return list;
}

std::string MSG_MEMBER_PROP() {
  std::string list;
  for (const auto* record : allRecords()) {
    if (record->id == 0) continue;
    std::vector<std::string_view> members;
    gatherMembers(*record, members);
    // A number can never be mistaken for a member's name.
    for (size_t i = 0; i < members.size(); ++i) {
      // The alias is a position: members a and b get 0 and 1. A new field shifts those after it,
      // so lists from different declarations need not match.
      list += fmt::format("{}.{}={}{}", record->name, members[i], i, lineEnd);
    }
  }
  return list;
}

void printMessages() { fmt::print("{}", MSG_PROP()); }
void printMembers() { fmt::print("{}", MSG_MEMBER_PROP()); }

}  // namespace karvo
