/*
 * Converts between UTF-8 bytes and code points and counts UTF-16 units. Decoding and counting both
 * step through the text with readUtf8, which moves the position itself, so both see a broken byte
 * as one U+FFFD. Encoding goes through appendUtf8.
 */
#include "base/Utf8.h"

namespace karvo {

// The position must lie inside the text. On an error it stays just behind the first byte, so the
// bytes after it are read afresh and a loop still moves on.
char32_t readUtf8(std::string_view text, size_t& position) {
  auto byte = [&](size_t i) { return static_cast<uint8_t>(text[i]); };
  const uint8_t first = byte(position++);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  constexpr char32_t kLowest[] = {0, 0x80, 0x800, 0x10000};
  if (first < 0xC2 || first > 0xF4) return 0xFFFD;
  // Keeps the payload bits of the first byte: E2 82 AC gives 2, then 0x82, then 0x20AC.
  char32_t value = first & (0x3F >> more);
  size_t at = position;
  for (int i = 0; i < more; ++i, ++at) {
    if (at >= text.size() || (byte(at) & 0xC0) != 0x80) return 0xFFFD;
    value = value << 6 | (byte(at) & 0x3F);
  }
  // Refuses overlong forms, such as E0 80 80 for 0, and surrogates.
  if (value < kLowest[more] || value > 0x10FFFF || (value >= 0xD800 && value < 0xE000)) return 0xFFFD;
  position = at;
  return value;
}

std::u32string decodeUtf8(std::string_view text) {
  std::u32string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size();) result.push_back(readUtf8(text, i));
  return result;
}

void appendUtf8(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += static_cast<char>(c);
  } else if (c < 0x800) {
    text += static_cast<char>(0xC0 | c >> 6);
    text += static_cast<char>(0x80 | (c & 0x3F));
  } else if (c < 0x10000) {
    text += static_cast<char>(0xE0 | c >> 12);
    text += static_cast<char>(0x80 | (c >> 6 & 0x3F));
    text += static_cast<char>(0x80 | (c & 0x3F));
  } else {
    text += static_cast<char>(0xF0 | c >> 18);
    text += static_cast<char>(0x80 | (c >> 12 & 0x3F));
    text += static_cast<char>(0x80 | (c >> 6 & 0x3F));
    text += static_cast<char>(0x80 | (c & 0x3F));
  }
}

std::string encodeUtf8(std::u32string_view text) {
  std::string result;
  for (char32_t c : text) appendUtf8(result, c);
  return result;
}

size_t utf16Length(std::string_view text) {
  size_t length = 0;
  for (size_t i = 0; i < text.size();) length += readUtf8(text, i) > 0xFFFF ? 2 : 1;
  return length;
}

}  // namespace karvo
