/*
 * Turns the rows of a .def file into constant tables of fields, with which generic code can read
 * and change a struct it does not know. Each field row holds a name, a kind and an offset; a list
 * adds its element's table and a ListOps from one of the two access templates. The macros at the
 * end join these rows into the struct's static Record, which for messages also has a function that
 * makes a new one.
 */
#pragma once

#include <cstddef>
#include <iterator>

#include "net/packet/Structs.h"

// Makes the constant tables of each row of a .def file. Only the one source behind each header includes it.

// Messages are not of standard layout, but both compilers know the offsets in them.
#pragma GCC diagnostic ignored "-Winvalid-offsetof"

namespace karvo {

template <class Element>
struct ListAccess {
  using List = std::vector<Element>;
  // The view points into the vector's own storage, so resizing the list makes an earlier view
  // invalid.
  static ListItems view(List& list) { return {reinterpret_cast<char*>(list.data()), list.size()}; }
  static ListItems items(void* list) { return view(*static_cast<List*>(list)); }
  static ListItems resize(void* list, size_t count) {
    static_cast<List*>(list)->resize(count);
    return items(list);
  }
  static constexpr ListOps ops{sizeof(Element), items, resize, [](const void*) { return false; }};
};

template <class Element>
struct NullableListAccess {
  using List = std::optional<std::vector<Element>>;
  static ListItems items(void* list) {
    auto& nullable = *static_cast<List*>(list);
    // A null list looks like one without items here; only isNull tells the two apart.
    return nullable ? ListAccess<Element>::view(*nullable) : ListItems{};
  }
  static ListItems resize(void* list, size_t count) {
    auto& nullable = *static_cast<List*>(list);
    // Even a resize to 0 makes the list present, so null turns into an empty list.
    if (!nullable) nullable.emplace();
    nullable->resize(count);
    return items(list);
  }
  static constexpr ListOps ops{sizeof(Element), items, resize,
                               [](const void* list) { return !static_cast<const List*>(list)->has_value(); }};
};

}  // namespace karvo

// Self is the alias that PACKET_TABLE sets to the struct of the row, so the offset counts from the
// start of that struct.
#define PACKET_PLAIN(name, kind, isSecret) {#name, FieldKind::kind, isSecret, offsetof(Self, name), nullptr, nullptr},
#define PACKET_FIELD_u8(name) PACKET_PLAIN(name, u8, false)
#define PACKET_FIELD_u16(name) PACKET_PLAIN(name, u16, false)
#define PACKET_FIELD_u32(name) PACKET_PLAIN(name, u32, false)
#define PACKET_FIELD_ticket(name) PACKET_PLAIN(name, u32, true)
#define PACKET_FIELD_i32(name) PACKET_PLAIN(name, i32, false)
#define PACKET_FIELD_f32(name) PACKET_PLAIN(name, f32, false)
#define PACKET_FIELD_text(name) PACKET_PLAIN(name, text, false)
#define PACKET_FIELD_secret(name) PACKET_PLAIN(name, text, true)
#define PACKET_FIELD_secret_or_null(name) PACKET_PLAIN(name, text_or_null, true)
#define PACKET_LIST(name, element, kind, access) \
  {#name, FieldKind::kind, false, offsetof(Self, name), &element::record, &access<element>::ops},
#define PACKET_FIELD_list(name, element) PACKET_LIST(name, element, list, ListAccess)
#define PACKET_FIELD_list16(name, element) PACKET_LIST(name, element, list16, ListAccess)
#define PACKET_FIELD_list_or_null(name, element) PACKET_LIST(name, element, list_or_null, NullableListAccess)

// For (u8,a)(text,b) the first macro takes (u8,a) and leaves PACKET_FIELDS_2 in front of (text,b),
// which in turn leaves PACKET_FIELDS_1. PACKET_END then pastes _END to that last name, and the
// result expands to nothing.
#define PACKET_FIELDS_1(kind, ...) PACKET_FIELD_##kind(__VA_ARGS__) PACKET_FIELDS_2
#define PACKET_FIELDS_2(kind, ...) PACKET_FIELD_##kind(__VA_ARGS__) PACKET_FIELDS_1
#define PACKET_FIELDS_1_END
#define PACKET_FIELDS_2_END

// The empty row at the end lets a record without fields have a table too.
#define PACKET_TABLE(name, id, make, ...)                                   \
  namespace name##_table {                                                  \
    using Self = name;                                                      \
    constexpr Field fields[] = {PACKET_END(PACKET_FIELDS_1 __VA_ARGS__){}}; \
  }                                                                         \
  constinit const Record name::record{#name, id, {name##_table::fields, std::size(name##_table::fields) - 1}, make};
// Id 0 and the null maker mark a record that travels only inside others.
#define PACKET_ELEMENT_TABLE(name, ...) PACKET_TABLE(name, 0, nullptr, __VA_ARGS__)
// The maker returns a plain new object, which its caller must own.
#define PACKET_MESSAGE_TABLE(name, id, ...)                               \
  PACKET_TABLE(                                                           \
      name, id, []() -> XMO_Interface* { return new name; }, __VA_ARGS__) \
  const Record& name::kind() const { return record; }
