#pragma once

#include <optional>

#include "net/packet/Record.h"

// Makes a plain struct of each row of a .def file. A row's fields, (kind,name)(kind,name,element)…,
// are walked by two macros that take turns, because a macro does not expand inside itself. The kind tells
// how the field travels; `secret` is a text and `ticket` a u32 that logs never show: what logs a player in, and the
// names of accounts, with which a role can be taken over.
#define PACKET_MEMBER_u8(name) uint32_t name = 0;
#define PACKET_MEMBER_u16(name) uint32_t name = 0;
#define PACKET_MEMBER_u32(name) uint32_t name = 0;
#define PACKET_MEMBER_ticket(name) uint32_t name = 0;
#define PACKET_MEMBER_i32(name) int32_t name = 0;
#define PACKET_MEMBER_f32(name) double name = 0;
#define PACKET_MEMBER_text(name) std::string name;
#define PACKET_MEMBER_secret(name) std::string name;
#define PACKET_MEMBER_secret_or_null(name) std::optional<std::string> name;
#define PACKET_MEMBER_list(name, element) std::vector<element> name;
#define PACKET_MEMBER_list16(name, element) std::vector<element> name;
#define PACKET_MEMBER_list_or_null(name, element) std::optional<std::vector<element>> name;

#define PACKET_MEMBERS_1(kind, ...) PACKET_MEMBER_##kind(__VA_ARGS__) PACKET_MEMBERS_2
#define PACKET_MEMBERS_2(kind, ...) PACKET_MEMBER_##kind(__VA_ARGS__) PACKET_MEMBERS_1
#define PACKET_MEMBERS_1_END
#define PACKET_MEMBERS_2_END
#define PACKET_END_(...) __VA_ARGS__##_END
#define PACKET_END(...) PACKET_END_(__VA_ARGS__)

#define PACKET_ELEMENT(name, ...)            \
  struct name {                              \
    static const Record record;              \
    PACKET_END(PACKET_MEMBERS_1 __VA_ARGS__) \
  };
#define PACKET_MESSAGE(name, id, ...)        \
  struct name : XMO_Interface {              \
    static const Record record;              \
    const Record& kind() const override;     \
    PACKET_END(PACKET_MEMBERS_1 __VA_ARGS__) \
  };
