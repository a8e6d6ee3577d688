/*
 * Copies same-named members between two kinds of record, guided only by their tables. copyMembers
 * walks the target's fields, finds each in the source and passes the pair to copyField, which
 * calls copyMembers again for the elements of lists.
 */
#include "net/packet/Copy.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace karvo {

const Field* findField(const Record& kind, std::string_view name) {
  const auto found =
      std::find_if(kind.fields.begin(), kind.fields.end(), [&](const auto& f) { return name == f.name; });
  return found == kind.fields.end() ? nullptr : &*found;
}

static void copyField(const Field& source, const void* from, const Field& target, void* to) {
  // Whole numbers share 32 bits in memory, so their widths in the layout may differ. A pair that
  // fits no branch leaves the target as it was.
  if (isNumber(source) && isNumber(target)) {
    *static_cast<uint32_t*>(target.in(to)) = *static_cast<const uint32_t*>(source.in(from));
  } else if (source.kind == FieldKind::text && target.kind == FieldKind::text) {
    *static_cast<std::string*>(target.in(to)) = *static_cast<const std::string*>(source.in(from));
  } else if (source.list && target.list) {
    const auto items = source.list->items(const_cast<void*>(source.in(from)));
    // A null source list counts 0 items, and resizing makes a nullable target present but empty.
    const auto copies = target.list->resize(target.in(to), items.count);
    for (size_t i = 0; i < items.count; ++i) {
      copyMembers(*source.element, items.first + i * source.list->stride, *target.element,
                  copies.first + i * target.list->stride);
    }
  }
}

void copyMembers(const Record& fromKind, const void* from, const Record& toKind, void* to) {
  for (const auto& target : toKind.fields) {
    if (const auto* source = findField(fromKind, target.name)) copyField(*source, from, target, to);
  }
}

}  // namespace karvo
