#include "rules/Names.h"

#include <algorithm>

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

bool hasUnseenSigns(std::string_view text) {
  // Joiners are among them: no language of the game writes with them, and its fonts have no pictures to join. So are
  // the selectors of a letter's variants. The wide blank of East Asian keyboards is not.
  static constexpr std::pair<char32_t, char32_t> ranges[] = {
      {0, 0x1F},           // controls
      {0x7F, 0xA0},        // more of them, and the blank that does not break
      {0xAD, 0xAD},        // soft hyphen
      {0x34F, 0x34F},      // joins letters
      {0x61C, 0x61C},      // Arabic direction
      {0x115F, 0x1160},    // Hangul fillers
      {0x1680, 0x1680},    // Ogham blank
      {0x17B4, 0x17B5},    // Khmer vowels without a shape
      {0x180B, 0x180F},    // Mongolian variants
      {0x2000, 0x200F},    // blanks of all widths, joiners, directions
      {0x2028, 0x202F},    // ends of lines and paragraphs, directions
      {0x205F, 0x206F},    // blanks and directions
      {0x2800, 0x2800},    // Braille without dots
      {0x3164, 0x3164},    // Hangul filler
      {0xFE00, 0xFE0F},    // variants
      {0xFEFF, 0xFEFF},    // byte order
      {0xFFA0, 0xFFA0},    // half a Hangul filler
      {0xFFF0, 0xFFFF},    // marks of notes, and what could not be read
      {0x13430, 0x1345F},  // hieroglyphs' places
      {0x1BCA0, 0x1BCA3},  // shorthand
      {0x1D159, 0x1D159},  // a note without a head
      {0x1D173, 0x1D17A},  // beams and slurs
      {0xE0000, 0xE0FFF},  // tags and variants
  };
  const auto isUnseen = [](char32_t c) {
    return std::ranges::any_of(ranges, [c](const auto& range) { return c >= range.first && c <= range.second; });
  };
  return std::ranges::any_of(decodeUtf8(text), isUnseen);
}

}  // namespace karvo
