/*
 * Cuts text into numbered lines and those into words; linesOf takes one line after another off the
 * front and hands each to wordsOf.
 */
#include "content/program/Words.h"

#include <algorithm>

namespace karvo {

std::vector<std::string> wordsOf(std::string_view line) {
  std::vector<std::string> words;
  size_t at = 0;
  while (true) {
    at = line.find_first_not_of(" \t\r", at);
    // A # starts a comment only where a word would begin, so #fff stays a word.
    if (at == std::string_view::npos || line.substr(at, 2) == "# " || line.substr(at) == "#") return words;
    std::string word;
    bool quoted = false;
    for (; at < line.size() && (quoted || (line[at] != ' ' && line[at] != '\t')); ++at) {
      if (line[at] == '"') {
        quoted = !quoted;
      } else if (line[at] != '\r') {
        word += line[at];
      }
    }
    words.push_back(std::move(word));
  }
}

std::vector<Line> linesOf(std::string_view text) {
  std::vector<Line> lines;
  int number = 0;
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    auto words = wordsOf(text.substr(0, end));
    // Counted before the check, so lines without words still use up a number.
    ++number;
    if (!words.empty()) lines.push_back({number, std::move(words)});
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return lines;
}

}  // namespace karvo
