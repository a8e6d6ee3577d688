#pragma once

#include <optional>
#include <string_view>

#include "base/Value.h"

namespace karvo {

// Nothing for text that is not JSON, nested deeper than 100, or followed by anything else.
std::optional<Value> parseJson(std::string_view text);

}  // namespace karvo
