#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"
#include "engine/resource/LTOption.h"

namespace karvo {

// A stretch of a text in one font, size and colour, or a number drawn with digit images and an icon.
struct StyledRun {
  std::string text;  // of a number: digits, "," and "/", after at most one "+", "-" or "X"

  std::string fontFamily;
  bool isEmbeddedFont = true;
  bool isBold = false;
  double size = 0;
  uint32_t color = 0;

  std::string type;  // of a number, such as "diamond"; empty for a text
  std::string mode;  // "small", "normal", "big" or ""
  std::string icon;  // "none", "only", "normal" (in front), "last" or ""
  std::string numberColor;

  bool isNumber() const { return !type.empty(); }
  bool operator==(const StyledRun&) const = default;
};

// What every text widget shows.
struct StyledText {
  std::vector<StyledRun> runs;
  std::string align;  // "left", "center", "right", "justify" or ""

  bool operator==(const StyledText&) const = default;
  std::string plain() const;  // the text alone, for logs and tests
};

// Names of style-sheet entries, or colours such as "#595d4a"; later ones win.
struct LTOptions {
  std::vector<std::string> names;

  LTOptions() = default;
  LTOptions(const char* name) : names{name} {}
  LTOptions(std::string name) : names{std::move(name)} {}
  LTOptions(std::initializer_list<std::string_view> list) : names(list.begin(), list.end()) {}
};

// What the placeholders "#{name}" of a text show, each in a style of its own where it has one.
struct LTValues {
  struct Entry {
    std::string name;
    Value value;
    Value style = {};
    LTOptions custom = {};
    bool hasCustom = false;

    Entry(std::string n, Value v) : name(std::move(n)), value(std::move(v)) {}
    Entry(std::string n, Value v, Value s) : name(std::move(n)), value(std::move(v)), style(std::move(s)) {}
    Entry(std::string n, Value v, Value s, LTOptions c)
        : name(std::move(n)), value(std::move(v)), style(std::move(s)), custom(std::move(c)), hasCustom(true) {}
  };
  std::vector<Entry> entries;
  // Values given as a list: then whatever the text names and they lack, plain numbers too, vanishes.
  bool isList = false;

  LTValues() = default;
  LTValues(std::initializer_list<Entry> list) : entries(list) {}
  static LTValues list(std::vector<Entry> entries);
};

// The text or number in a style: the name of a style-sheet entry, such as LTOption::T26, or an object
// with "size", "align" and "color". Throws std::invalid_argument for a name that the sheet lacks.
//   LT(LTString("LEVEL_UP"), LTOption::T26, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT})
//   LT(1000, LTOption::NUMBER_DIAMOND, LTOption::NUMBER_MODE_SMALL)
StyledText LT(const Value& value, const Value& style, const LTOptions& options = {}, const LTValues& values = {});
// The same, for the rows of chats and news.
inline StyledText LM(const Value& value, const Value& style, const LTOptions& options = {},
                     const LTValues& values = {}) {
  return LT(value, style, options, values);
}

inline std::string LTString(const std::string& key) { return LTOption::getString(key); }
// A player's name as it is shown: two names stand for texts.
std::string LTName(const std::string& nickname);
inline std::string LTColor(std::string_view key) { return LTOption::getColor(key); }
inline uint32_t LTSize(std::string_view key) { return LTOption::getSize(key); }

// What a player typed, made safe for any text that goes through LT: a "#{" in it stays one.
std::string LTPlain(std::string_view typed);

// "1,000,000"
std::string addCommaNumber(std::string_view digits);

// Addresses of pictures that hold text: the language's folder before the last "/", or in place of
// "#^country^#".
std::string getUrlForLanguage(std::string_view url);
std::string getUrlForLanguageSince1_8_0(std::string_view url);
std::string getAccountPlatformName();

// Whom "#{playername}" and "#{roleid}" name; start-up fills them.
struct LTPlayer {
  std::function<std::string()> nickname;
  std::function<uint32_t()> roleId;
};

}  // namespace karvo
