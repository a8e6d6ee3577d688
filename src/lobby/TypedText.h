#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace karvo {

// What another player typed, for LT: without control characters, no longer than this, and never taken for a
// placeholder.
std::string typedText(std::string_view text, size_t mostCharacters = 500);

}  // namespace karvo
