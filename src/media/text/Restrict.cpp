/*
 * Reads a pattern of characters and ranges from left to right, and the last entry that matches
 * decides. A "^" switches between allowing and forbidding; at the start it also allows everything
 * first, so "^0-9" takes all but digits.
 */
#include "base/Utf8.h"
#include "media/text/TextField.h"

namespace karvo {

bool isCharacterAllowed(std::string_view restrict, char32_t character) {
  bool isAllowing = true, isAllowed = !restrict.empty()&&restrict[0] == '^';
  auto take = [&](size_t& at) {
    char32_t c = readUtf8(restrict, at);
    // A backslash at the very end stands for itself.
    return c == '\\' && at < restrict.size() ? readUtf8(restrict, at) : c;
  };
  for (size_t at = 0; at < restrict.size();) {
    if (restrict[at] == '^') {
      ++at;
      isAllowing = !isAllowing;
      continue;
    }
    const char32_t first = take(at);
    char32_t last = first;
    bool isListed = character == first;
    // A hyphen that ends the pattern is an ordinary character.
    if (at + 1 < restrict.size()&& restrict[at] == '-') {
      ++at;
      last = take(at);
      isListed = first <= last ? character >= first && character <= last
                               : character == first || character == '-' || character == last;
    }
    if (isListed) isAllowed = isAllowing;
  }
  return isAllowed;
}

}  // namespace karvo
