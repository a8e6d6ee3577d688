/*
 * Decides from two neighbouring characters alone whether a line may end between them. The rules
 * are tried in order and the first that applies wins: blanks, then characters barred from a line's
 * start or end, then hyphens, then ideographs.
 */
#include "media/text/LineBreaks.h"

#include <string_view>

namespace karvo {

namespace {

// Hangul is not among them: Korean lines end between words.
bool isIdeograph(char32_t c) {
  return (c >= 0x2E80 && c < 0x3130) || (c >= 0x31A0 && c < 0xA4D0) || (c >= 0xF900 && c < 0xFB00) ||
         (c >= 0xFF00 && c < 0xFFF0) || (c >= 0x1F300 && c < 0x40000);
}

constexpr std::u32string_view kNeverFirst =
    U")]}»”’!?,.:;%"
    U"…‥、。，．・：；？！）］｝〕〉》」』】〙〗〟ー～〜ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶㇰㇱㇲㇳㇴㇵㇶ"
    U"ㇷㇸㇹㇺㇻㇼㇽㇾㇿ々〻ゝゞヽヾ℃％°";
constexpr std::u32string_view kNeverFirstInFrench = U"!?:;»%";  // which puts a blank before them
constexpr std::u32string_view kNeverLast = U"([{«“‘（［｛〔〈《「『【〘〖〝＄￥$¥£€№#";

}  // namespace

bool isBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x200B || (c >= 0x2000 && c < 0x2007) || c == 0x3000; }

bool isLineEnd(char32_t c) { return c == '\n' || c == '\r' || c == 0x2028 || c == 0x2029; }

bool mayBreakBetween(char32_t before, char32_t after) {
  // In a run of blanks the break can come only after the last one.
  if (isBlank(after)) return false;
  // Keeps "Bonjour !" together in spite of its blank.
  if (isBlank(before)) return kNeverFirstInFrench.find(after) == kNeverFirstInFrench.npos;
  if (kNeverFirst.find(after) != kNeverFirst.npos || kNeverLast.find(before) != kNeverLast.npos) return false;
  // "well-known" may be split after the hyphen, "3-4" may not.
  if (before == '-' || before == 0x2010 || before == 0x2013) return after > '9' || after < '0';
  return isIdeograph(before) || isIdeograph(after);
}

}  // namespace karvo
