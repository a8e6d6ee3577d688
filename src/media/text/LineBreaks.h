#pragma once

namespace karvo {

bool isBlank(char32_t c);  // may hang over the end of a line
bool isLineEnd(char32_t c);
// Whether a line may end between two characters that stand next to each other.
bool mayBreakBetween(char32_t before, char32_t after);

}  // namespace karvo
