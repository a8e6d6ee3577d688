#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace karvo {

struct Record;

// How a field travels in the binary layout. In the record, whole numbers up to 32 bits are held as
// uint32_t (i32 as int32_t) and f32 as double.
enum class FieldKind : uint8_t { u8, u16, u32, i32, f32, text, text_or_null, list, list16, list_or_null };

struct ListItems {
  char* first = nullptr;
  size_t count = 0;
};

// What code that knows only the tables may do with a list of element records.
struct ListOps {
  size_t stride;
  ListItems (*items)(void* list);
  ListItems (*resize)(void* list, size_t count);
  bool (*isNull)(const void* list);
};

struct Field {
  const char* name;
  FieldKind kind;
  bool isSecret;  // never shown in logs
  uint32_t offset;
  const Record* element;
  const ListOps* list;

  void* in(void* record) const { return static_cast<char*>(record) + offset; }
  const void* in(const void* record) const { return static_cast<const char*>(record) + offset; }
};

class XMO_Interface;

// The description of a record kind: one row of a .def file.
struct Record {
  const char* name;
  uint16_t id;  // 0: travels only inside other messages
  std::span<const Field> fields;
  XMO_Interface* (*make)();  // null for elements

  // The lobby's ids begin at 1001; its messages travel as JSON only.
  bool hasBinaryLayout() const { return id > 0 && id < 1000; }
};

// The base of every message.
class XMO_Interface {
 public:
  virtual ~XMO_Interface() = default;
  virtual const Record& kind() const = 0;

  // Writes the binary layout. A size counts itself and the type id, which then is written too.
  void packetData(std::vector<uint8_t>& buffer, bool append = true, bool writeSize = false,
                  bool writeType = true) const;
  // Reads it and returns the position behind the last field. A layout cut short leaves the rest as it was.
  size_t parseData(std::span<const uint8_t> buffer, size_t startOffset = 0, bool isSizeIncluded = true,
                   bool isTypeIncluded = true);

 protected:
  XMO_Interface() = default;
  XMO_Interface(const XMO_Interface&) = default;
  XMO_Interface& operator=(const XMO_Interface&) = default;
};

// Receivers may keep a message and change it.
using MessagePtr = std::shared_ptr<XMO_Interface>;

// The message as the given kind, or null when it is another one.
template <class T>
T* as(XMO_Interface* message) {
  return message && &message->kind() == &T::record ? static_cast<T*>(message) : nullptr;
}
template <class T>
const T* as(const XMO_Interface* message) {
  return message && &message->kind() == &T::record ? static_cast<const T*>(message) : nullptr;
}
template <class T>
std::shared_ptr<T> as(const MessagePtr& message) {
  return as<T>(message.get()) ? std::static_pointer_cast<T>(message) : nullptr;
}

// Every kind, elements included.
std::span<const Record* const> allRecords();

}  // namespace karvo
