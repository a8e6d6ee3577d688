/*
 * Resolves lookups that can miss, a parameter beyond the end or a kind without a row, to a shared
 * empty object, so callers need no check.
 */
#include "lobby/requests/Request.h"

namespace karvo {

const Value& parameter(const Value::List& paras, size_t index) {
  static const Value none;
  return index < paras.size() ? paras[index] : none;
}

std::vector<uint32_t> RequestContext::ids(size_t index) const {
  std::vector<uint32_t> ids;
  for (const Value& id : para(index).list()) ids.push_back(toUint32(id.number()));
  return ids;
}

const RequestRow& RequestTable::operator[](GameDataManager::Kind kind) const {
  static constexpr RequestRow none{};
  return rows_[kind] ? *rows_[kind] : none;
}

}  // namespace karvo
