#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "base/ConstTypes.h"

namespace karvo {

template <class T>
using Shared = std::shared_ptr<T>;
template <class T>
using SharedList = std::vector<std::shared_ptr<T>>;

// Null where no entry passes the test.
template <class T, class Test>
std::shared_ptr<T> firstOf(const SharedList<T>& list, Test test) {
  const auto found = std::find_if(list.begin(), list.end(), test);
  return found == list.end() ? nullptr : *found;
}

// A time that never comes, in milliseconds.
inline constexpr int64_t NEVER = std::numeric_limits<int64_t>::max();

}  // namespace karvo
