#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace karvo {

// Calls back with each code point of a UTF-8 text; a broken byte counts as one.
template <class Function>
void eachCharacter(std::string_view text, Function function) {
  for (size_t i = 0; i < text.size();) {
    const auto lead = static_cast<unsigned char>(text[i]);
    const size_t length = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    char32_t code = length == 1 ? lead : lead & (0x7F >> length);
    for (size_t j = 1; j < length && i + j < text.size(); ++j) code = code << 6 | (text[i + j] & 0x3F);
    function(code);
    i += length;
  }
}

// How long a text that a player typed counts: Latin and Cyrillic letters, digits and blanks are 1, anything
// else 2, each UTF-16 unit by itself.
uint32_t textWidth(std::string_view text);

inline constexpr uint32_t shortestName = 3;
inline constexpr uint32_t longestName = 12;
inline constexpr uint32_t longestSignature = 60;  // and clan notice

}  // namespace karvo
