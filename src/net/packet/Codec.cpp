/*
 * Converts packet records to and from bytes and script-like Values, driven by the field tables of
 * Record rather than by code per packet. Each walk goes through `kind.fields`, finds the member
 * with field.in() and switches on its kind; lists recurse into their element's table through
 * type-erased items() and resize(). The binary form carries no names, so both ends need the same
 * fields in the same order, while the Value form goes by name, optionally translated by
 * MemberNames. XMO_Interface frames the binary form with size and type.
 */
#include "net/packet/Codec.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace karvo {

namespace {

std::string& text(void* at) { return *static_cast<std::string*>(at); }
const std::string& text(const void* at) { return *static_cast<const std::string*>(at); }
// The integer kinds share a 32-bit member whatever their width on the wire; i32 is reached through
// its unsigned counterpart, which keeps the bits.
uint32_t& number(void* at) { return *static_cast<uint32_t*>(at); }
uint32_t number(const void* at) { return *static_cast<const uint32_t*>(at); }

ListItems itemsOf(const Field& field, const void* record) {
  return field.list->items(const_cast<void*>(field.in(record)));
}

template <class T>
bool isSameValue(const Field& field, const void* one, const void* other) {
  return *static_cast<const T*>(field.in(one)) == *static_cast<const T*>(field.in(other));
}

// `hint` is the index after the last match, where the next search starts before wrapping round.
// After a match at index 2 it is 3, so members in order cost one comparison each. A miss leaves it
// unchanged.
const Field* findField(const Record& kind, std::string_view name, size_t& hint) {
  // Members nearly always come in the order of their declaration.
  for (size_t i = 0; i < kind.fields.size(); ++i) {
    const auto& field = kind.fields[(hint + i) % kind.fields.size()];
    if (name != field.name) continue;
    hint = &field - kind.fields.data() + 1;
    return &field;
  }
  return nullptr;
}

// An empty result means that the name has no translation; callers test for that.
std::string_view find(const MemberNames::Names& names, std::string_view name) {
  const auto found = names.find(name);
  return found == names.end() ? std::string_view() : found->second;
}

std::string aliasOf(const Field& field, const MemberNames& names) {
  const auto alias = find(names.toAlias, field.name);
  return std::string(alias.empty() ? field.name : alias);
}

// Turns rows into columns: elements {a:1, b:2} and {a:3, b:4} become {a:[1,3], b:[2,4]}. A null
// list gives an empty Value, whereas a list without elements gives an object without columns.
Value listToValue(const Field& list, const void* record, const MemberNames& names) {
  if (list.list->isNull(list.in(record))) return Value();
  const auto [first, count] = itemsOf(list, record);
  Value::Object columns;
  if (count == 0) return Value(std::move(columns));
  columns.reserve(list.element->fields.size());
  for (const auto& field : list.element->fields) {
    Value::List cells;
    cells.reserve(count);
    for (size_t i = 0; i < count; ++i) cells.push_back(fieldValue(field, first + i * list.list->stride, names));
    columns.emplace_back(aliasOf(field, names), std::move(cells));
  }
  return Value(std::move(columns));
}

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

// Stores a number or a text into a plain field; lists take neither.
void store(const Field& field, void* record, const Value& value) {
  void* at = field.in(record);
  switch (field.kind) {
    case FieldKind::u8:
    case FieldKind::u16:
    case FieldKind::u32:
    case FieldKind::i32:
      number(at) = toUint32(value.number(notANumber));
      break;
    case FieldKind::f32:
      *static_cast<double*>(at) = value.number(notANumber);
      break;
    case FieldKind::text:
      text(at) = value.text();
      break;
    case FieldKind::text_or_null:
      *static_cast<std::optional<std::string>*>(at) = value.text();
      break;
    default:
      break;
  }
}

// `asNumber` goes to f32 fields alone; integers become 0 and texts empty. Nullable texts and lists
// are left as they are. The last test relies on the integer kinds standing first in FieldKind.
void storeNothing(const Field& field, void* record, double asNumber) {
  void* at = field.in(record);
  if (field.kind == FieldKind::text) text(at).clear();
  if (field.kind == FieldKind::f32) *static_cast<double*>(at) = asNumber;
  if (field.kind <= FieldKind::i32) number(at) = 0;
}

// The reverse of listToValue(). The first column sets the number of rows: longer columns are cut
// and shorter ones filled up.
void columnsToList(const Value& columns, const Field& list, void* record, const MemberNames& names) {
  // Must come before the first column is looked at, since an object without members has none.
  if (columns.size() == 0) {
    list.list->resize(list.in(record), 0);
    return;
  }
  const size_t count = columns.object().front().second.list().size();
  const auto items = list.list->resize(list.in(record), count);
  size_t hint = 0;
  for (const auto& [key, column] : columns.object()) {
    const auto member = find(names.toMember, key);
    // A key without a translation is tried under its own name here, while valueToRecord() drops it
    // if there is a translation table.
    const auto* field = findField(*list.element, member.empty() ? std::string_view(key) : member, hint);
    if (!field) continue;
    const auto& cells = column.list();
    for (size_t row = 0; row < count; ++row) {
      void* element = items.first + row * list.list->stride;
      // A missing cell and an empty one differ for f32: with 3 rows and a column of 2 cells the
      // third row gets NaN, but a cell that is none gives 0.
      if (row >= cells.size()) {
        storeNothing(*field, element, notANumber);
      } else if (const auto& cell = cells[row]; cell.isNone()) {
        storeNothing(*field, element, 0);
      } else if (cell.isNumber() || cell.isText()) {
        store(*field, element, cell);
      } else if (cell.isObject() && field->list) {
        columnsToList(cell, *field, element, names);
      }
    }
  }
}

}  // namespace

// Writes the fields in table order without names or tags, so a change of order or kind in the
// table changes the wire format.
void packRecord(const Record& kind, const void* record, ByteWriter& out) {
  for (const auto& field : kind.fields) {
    const void* at = field.in(record);
    switch (field.kind) {
      case FieldKind::u8:
        out.u8(number(at));
        break;
      case FieldKind::u16:
        out.u16(number(at));
        break;
      case FieldKind::u32:
      case FieldKind::i32:
        out.u32(number(at));
        break;
      case FieldKind::f32:
        out.f32(static_cast<float>(*static_cast<const double*>(at)));
        break;
      case FieldKind::text:
        out.text(std::string_view(text(at)).substr(0, 65535));
        break;
      case FieldKind::list:
      case FieldKind::list16: {
        const bool isLong = field.kind == FieldKind::list16;
        const auto items = itemsOf(field, record);
        // The count has to fit its prefix of one or two bytes. Of 300 items in a plain list 255
        // are written and counted; writing more than the count says would shift everything the
        // reader takes after them.
        const size_t count = std::min<size_t>(items.count, isLong ? 65535 : 255);
        isLong ? out.u16(static_cast<uint32_t>(count)) : out.u8(static_cast<uint32_t>(count));
        for (size_t i = 0; i < count; ++i) packRecord(*field.element, items.first + i * field.list->stride, out);
        break;
      }
      case FieldKind::text_or_null:
      case FieldKind::list_or_null:
        break;  // of lobby messages only, which have no binary layout
    }
  }
}

// Mirrors packRecord() field by field. When the bytes run out EndOfBytes passes through, and the
// fields filled so far keep their values.
void parseRecord(const Record& kind, void* record, ByteReader& in) {
  for (const auto& field : kind.fields) {
    void* at = field.in(record);
    switch (field.kind) {
      case FieldKind::u8:
        number(at) = in.u8();
        break;
      case FieldKind::u16:
        number(at) = in.u16();
        break;
      case FieldKind::u32:
      case FieldKind::i32:
        number(at) = in.u32();
        break;
      case FieldKind::f32:
        *static_cast<double*>(at) = in.f32();
        break;
      case FieldKind::text:
        text(at) = in.text();
        break;
      case FieldKind::list:
      case FieldKind::list16: {
        const size_t count = field.kind == FieldKind::list16 ? in.u16() : in.u8();
        const auto items = field.list->resize(at, count);
        size_t begun = 0;
        try {
          while (begun < count) parseRecord(*field.element, items.first + begun++ * field.list->stride, in);
        } catch (const EndOfBytes&) {
          // `begun` includes the element being read, so a partly filled one is kept: if 5 are
          // announced and the bytes end within the third, 3 remain. Rethrowing lets outer lists
          // shrink in the same way.
          field.list->resize(at, begun);
          throw;
        }
        break;
      }
      case FieldKind::text_or_null:
      case FieldKind::list_or_null:
        break;
    }
  }
}

// Looks for NaN or infinity in f32 fields, including those of nested list elements; other kinds
// cannot fail.
bool isFinite(const Record& kind, const void* record) {
  return std::all_of(kind.fields.begin(), kind.fields.end(), [record](const Field& field) {
    if (field.kind == FieldKind::f32) return std::isfinite(*static_cast<const double*>(field.in(record)));
    if (!field.list) return true;
    const auto items = itemsOf(field, record);
    for (size_t i = 0; i < items.count; ++i) {
      if (!isFinite(*field.element, items.first + i * field.list->stride)) return false;
    }
    return true;
  });
}

// Compares by value and recursively. A NaN differs from itself, so a record that holds one is not
// even the same as itself.
bool isSame(const Record& kind, const void* one, const void* other) {
  return std::all_of(kind.fields.begin(), kind.fields.end(), [one, other](const Field& field) {
    if (field.kind <= FieldKind::i32) return isSameValue<uint32_t>(field, one, other);
    if (field.kind == FieldKind::f32) return isSameValue<double>(field, one, other);
    if (field.kind == FieldKind::text) return isSameValue<std::string>(field, one, other);
    // The other kinds without a list are dealt with above, which leaves the nullable text.
    if (!field.list) return isSameValue<std::optional<std::string>>(field, one, other);
    const auto items = itemsOf(field, one);
    const auto others = itemsOf(field, other);
    // A null list and an empty one both count 0 items, so the null state is compared as well.
    if (items.count != others.count || field.list->isNull(field.in(one)) != field.list->isNull(field.in(other))) {
      return false;
    }
    for (size_t i = 0; i < items.count; ++i) {
      const size_t at = i * field.list->stride;
      if (!isSame(*field.element, items.first + at, others.first + at)) return false;
    }
    return true;
  });
}

Value fieldValue(const Field& field, const void* record, const MemberNames& names) {
  const void* at = field.in(record);
  switch (field.kind) {
    case FieldKind::u8:
    case FieldKind::u16:
    case FieldKind::u32:
      return Value(number(at));
    case FieldKind::i32:
      // Read as signed, or -1 would come out as 4294967295.
      return Value(*static_cast<const int32_t*>(at));
    case FieldKind::f32:
      return Value(*static_cast<const double*>(at));
    case FieldKind::text:
      return Value(text(at));
    case FieldKind::text_or_null: {
      const auto& nullable = *static_cast<const std::optional<std::string>*>(at);
      return nullable ? Value(*nullable) : Value();
    }
    default:
      return listToValue(field, record, names);
  }
}

Value recordToValue(const Record& kind, const void* record, const MemberNames& names) {
  Value::Object members;
  members.reserve(kind.fields.size());
  for (const auto& field : kind.fields) {
    members.emplace_back(aliasOf(field, names), fieldValue(field, record, names));
  }
  return Value(std::move(members));
}

// Fills in what the object names and leaves other fields untouched, so the record's earlier values
// act as defaults. Unknown keys and values of an unfitting sort are skipped.
void valueToRecord(const Value& object, const Record& kind, void* record, const MemberNames& names) {
  size_t hint = 0;
  for (const auto& [key, value] : object.object()) {
    // With a translation table, a key that it lacks gives an empty name and is ignored.
    const auto member = names.toMember.empty() ? std::string_view(key) : find(names.toMember, key);
    const auto* field = member.empty() ? nullptr : findField(kind, member, hint);
    if (!field) continue;
    if (value.isNumber() || value.isText()) {
      store(*field, record, value);
    } else if (value.isObject() && field->list) {
      // A list may come as an object of columns or, below, as a list of objects with one element
      // each.
      columnsToList(value, *field, record, names);
    } else if (value.isList() && field->list) {
      const auto items = field->list->resize(field->in(record), value.size());
      for (size_t i = 0; i < items.count; ++i) {
        valueToRecord(value[i], *field->element, items.first + i * field->list->stride, names);
      }
    }
  }
}

// Without a binary layout the buffer stays as it was, even when `append` is false. Otherwise its
// storage moves into the writer and back, which keeps earlier content in place for appending.
void XMO_Interface::packetData(Bytes& buffer, bool append, bool writeSize, bool writeType) const {
  if (!kind().hasBinaryLayout()) return;
  ByteWriter out;
  out.bytes = std::move(buffer);
  if (!append) out.bytes.clear();
  const size_t start = out.bytes.size();
  if (writeSize) out.u16(0);
  // A size brings the type along even if `writeType` is false, so a sized frame has a four-byte
  // header.
  if (writeSize || writeType) out.u16(kind().id);
  packRecord(kind(), recordOf(*this), out);
  buffer = std::move(out.bytes);
  if (!writeSize) return;
  // Known only after packing, so it replaces the two zero bytes written above, low byte first. It
  // counts the header but not what stood before `start`: a record of one u32 gives 2 + 2 + 4 = 8.
  const size_t size = buffer.size() - start;
  buffer[start] = static_cast<uint8_t>(size);
  buffer[start + 1] = static_cast<uint8_t>(size >> 8);
}

// Returns the position where reading stopped, or `startOffset` if there is no binary layout. Input
// that ends early raises no error for the caller.
size_t XMO_Interface::parseData(std::span<const uint8_t> buffer, size_t startOffset, bool isSizeIncluded,
                                bool isTypeIncluded) {
  ByteReader in(buffer);
  if (!kind().hasBinaryLayout()) return startOffset;
  try {
    in.seek(startOffset);
    // The header is stepped over without comparing its size or type, so the caller must have
    // picked the right record kind beforehand.
    in.skip((isSizeIncluded ? 2 : 0) + (isTypeIncluded ? 2 : 0));
    parseRecord(kind(), recordOf(*this), in);
  } catch (const EndOfBytes&) {
    // What was read stands.
  }
  return in.position();
}

}  // namespace karvo
