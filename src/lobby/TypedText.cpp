#include "lobby/TypedText.h"

#include "base/Utf8.h"
#include "engine/resource/LT.h"

namespace karvo {

namespace {

// Line ends too, and those that turn the direction of all that follows.
bool isControl(char32_t c) {
  return c < ' ' || (c >= 0x7F && c < 0xA0) || (c >= 0x2028 && c < 0x202F) || (c >= 0x2066 && c < 0x206A);
}

}  // namespace

std::string typedText(std::string_view text, size_t mostCharacters) {
  std::string plain;
  size_t count = 0;
  for (size_t at = 0; at < text.size() && count < mostCharacters; ++count) {
    const char32_t character = readUtf8(text, at);
    appendUtf8(plain, isControl(character) ? U' ' : character);
  }
  return LTPlain(plain);
}

}  // namespace karvo
