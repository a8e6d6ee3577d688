// Whatever the game says, it says in every language that it offers.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <regex>
#include <set>

#include "system/Files.h"

namespace karvo {
namespace {

using Keys = std::set<std::string>;

// A file that cannot be read counts as empty. It then yields no keys, which the test reports as
// missing ones.
std::string textOfFile(const std::filesystem::path& path) {
  return std::string(textOf(readFile(path).value_or(Bytes{})));
}

// What the pattern's first group finds.
Keys findAll(const std::string& text, const char* pattern) {
  Keys found;
  // With multiline, ^ matches at the start of each line and not only at the start of the text.
  const std::regex expression(pattern, std::regex::ECMAScript | std::regex::multiline);
  for (std::sregex_iterator at(text.begin(), text.end(), expression), end; at != end; ++at) found.insert((*at)[1]);
  return found;
}

Keys missing(const Keys& wanted, const Keys& known) {
  Keys rest;
  // Needs both ranges sorted, which std::set provides. {A, B, C} without {B} leaves {A, C}.
  std::ranges::set_difference(wanted, known, std::inserter(rest, rest.end()));
  return rest;
}

Keys findInSources(const char* folder, const char* pattern) {
  Keys found;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(std::filesystem::path(KARVO_ROOT) / folder)) {
    if (entry.path().extension() == ".cpp") found.merge(findAll(textOfFile(entry.path()), pattern));
  }
  return found;
}

TEST(Texts, AreTheSameInEveryLanguage) {
  std::map<std::string, Keys> languages;
  for (const auto& entry : std::filesystem::directory_iterator(KARVO_ROOT "/content/texts")) {
    languages[entry.path().stem()] = findAll(textOfFile(entry.path()), "^([A-Z0-9_]+) = ");
  }
  // Taken out of the map, so that it isn't compared as a language. Its keys count as known in all
  // of them.
  const Keys every = languages.extract("every").mapped();
  ASSERT_GE(languages.size(), 12u);
  const Keys& english = languages["en"];
  // Compared both ways, as a key that only one language has would go unnoticed in the first check.
  for (const auto& [language, keys] : languages) {
    EXPECT_EQ(missing(english, keys), Keys()) << language << " lacks these";
    EXPECT_EQ(missing(keys, english), Keys()) << language << " alone has these";
  }

  const Keys refusals = findInSources("server", "\"(SERVER_ERROR_[A-Z_]+)\"");
  EXPECT_FALSE(refusals.empty());
  // Subtracts twice: what is left stands neither in English nor among the common keys.
  EXPECT_EQ(missing(missing(refusals, english), every), Keys()) << "the host refuses with these, and nobody knows why";
  const Keys shown = findInSources("src", "LTString\\(\"([A-Z0-9_]+)\"\\)");
  EXPECT_FALSE(shown.empty());
  EXPECT_EQ(missing(missing(shown, english), every), Keys()) << "players read these as they stand";
}

}  // namespace
}  // namespace karvo
