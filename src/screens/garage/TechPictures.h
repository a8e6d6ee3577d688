#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <string>

namespace karvo {

// The pictures of a technology: a card, and the sign alone, 57 or 80 units wide.
inline std::string techCard(uint32_t type) { return fmt::format("assets/ui/icon/technology/Technology_{}.png", type); }
inline std::string techSign(uint32_t type) {
  return fmt::format("assets/baseui/icon/technology/tech_middle_{}.png", type);
}
inline std::string bigTechSign(uint32_t type) {
  return fmt::format("assets/baseui/icon/technology/tech_big_{}.png", type);
}

}  // namespace karvo
