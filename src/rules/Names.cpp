#include "rules/Names.h"

#include "base/Utf8.h"

namespace karvo {

uint32_t textWidth(std::string_view text) {
  uint32_t width = 0;
  for (const char32_t c : decodeUtf8(text)) {
    const bool isNarrow = c == ' ' || (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
                          (c >= 0xC0 && c <= 0x17F) || (c >= 0x400 && c <= 0x52F);
    width += isNarrow ? 1 : c > 0xFFFF ? 4 : 2;
  }
  return width;
}

}  // namespace karvo
