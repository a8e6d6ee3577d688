#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace karvo {

// Reads the character at the position and moves behind it; a broken byte gives U+FFFD.
char32_t readUtf8(std::string_view text, size_t& position);
std::u32string decodeUtf8(std::string_view text);
void appendUtf8(std::string& text, char32_t character);
std::string encodeUtf8(std::u32string_view text);
// Length in UTF-16 units, which the game's limits count.
size_t utf16Length(std::string_view text);

}  // namespace karvo
