#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace karvo {

// The words of a line: separated by blanks, "in quotes" where they hold some, none after a #
// that follows a blank.
std::vector<std::string> wordsOf(std::string_view line);

struct Line {
  int number = 0;
  std::vector<std::string> words;
};

// The lines of a text that hold any words.
std::vector<Line> linesOf(std::string_view text);

}  // namespace karvo
