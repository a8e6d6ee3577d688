/*
 * Turns a value, a style and options into the runs that text widgets draw. LT() resolves the style
 * first; the builder then scans the text for "#{name}" placeholders and number-like tokens, and
 * replaces each, going once more through the same scan for a value the caller supplied. What lies
 * between them is split by script where the style mixes fonts. Style sheet, language and digit
 * grouping are read from the shared localization state during the call, so a result keeps the look
 * of that moment and has to be built again after a change of language.
 */
#include "engine/resource/LT.h"

#include <algorithm>
#include <stdexcept>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Utf8.h"
#include "engine/resource/StyleSheet.h"

namespace karvo {

namespace {

// Stands between "#" and "{" where a player typed both; no font draws it and no run keeps it.
constexpr char typed = '\x01';

struct Name {
  std::string_view name;
  std::string_view style;
};
constexpr Name icons[] = {
    {"diamond_icon", LTOption::NUMBER_DIAMOND}, {"fund_icon", LTOption::NUMBER_FUND},
    {"score_icon", LTOption::NUMBER_SCORE},     {"exp_icon", LTOption::NUMBER_EXP},
    {"fuel_icon", LTOption::NUMBER_FUEL},
};
constexpr Name players[] = {
    {"playername", LTOption::COLOR_LIGHTYELLOW},
    {"roleid", LTOption::COLOR_LIGHTBLUE},
    {"zarn", LTOption::COLOR_LIGHTYELLOW},
};

template <size_t count>
const Name* find(const Name (&names)[count], std::string_view name) {
  auto found = std::ranges::find(names, name, &Name::name);
  return found == std::end(names) ? nullptr : found;
}

std::string playerText(std::string_view name) {
  // Answered before the player is looked up, so it works without one. The other two names give an
  // empty text, and so no run, while nobody has registered the player or its function.
  if (name == "zarn") return LTOption::getString("zarn");
  auto* player = Application::find<LTPlayer>();
  if (!player) return {};
  if (name == "playername") return player->nickname ? LTPlain(player->nickname()) : std::string();
  return player->roleId ? std::to_string(player->roleId()) : std::string();
}

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Gives the index of the first character from `at` on that is no digit. It equals `at` where there
// is no digit, which is how the callers test for one.
size_t digitsAt(std::string_view text, size_t at) {
  size_t end = at;
  while (end < text.size() && isDigit(text[end])) ++end;
  return end;
}

// The length of the number, time or sign at the front of a text, which every language shows in the
// Latin font; 0 where there is none. A blank or point directly before a number belongs to it.
size_t tokenLength(std::string_view text) {
  // The text must not be empty; the scan calls this only with at least one character left.
  char first = text[0];
  if (first == '!' || first == '-' || first == '+' || first == '/') return 1;
  if (first == 'M') return text.starts_with("MAX") ? 3 : 0;
  if (first == 'L') return text.starts_with("LVL.") ? 4 : 0;
  bool isLead = first == '.' || first == ' ' || (first >= '\t' && first <= '\r');
  if (!isLead && !isDigit(first)) return 0;

  size_t end = digitsAt(text, 0);
  auto follows = [&](char c) { return end < text.size() && text[end] == c; };
  // A time needs digits on both sides of the colon: "12:30:05" is one token of 8. "12:" fails this
  // test and ends below as a number with its colon, 3 long.
  if (end > 0 && follows(':') && digitsAt(text, end + 1) > end + 1) {
    end = digitsAt(text, end + 1);
    if (follows(':') && digitsAt(text, end + 1) > end + 1) end = digitsAt(text, end + 1);
    return end;
  }
  bool hasLead =
      end < text.size() && (text[end] == '.' || text[end] == ' ' || (text[end] >= '\t' && text[end] <= '\r'));
  // One point or blank joins two groups of digits: "1.5km" reaches 3 here and 5 with the unit, and
  // " 20%" reaches 3 and then 4. "1.2.3" gives "1.2" and then ".3", as only one join is made.
  if (hasLead && digitsAt(text, end + 1) > end + 1) end = digitsAt(text, end + 1);
  // A point or blank with no digit after it is ordinary text.
  if (end == 0) return 0;
  if (end < text.size() && std::string_view("dhmsD").find(text[end]) != std::string_view::npos) ++end;
  if (follows(':') || follows('%')) {
    ++end;
  } else if (text.substr(end).starts_with("km")) {
    end += 2;
  }
  return end;
}

// The style that a part of the text has, from a name or an object, with options laid over it.
struct Style {
  TextStyle text;
  bool isNumber = false;
  bool isObject = false;
};

void layOption(TextStyle& style, std::string_view option) {
  if (option.empty()) return;
  // Korean phones show every text in one font.
  if (option.find("FONT_") != option.npos && configuration().isAndroidDevice &&
      LTOption::getCurrentLanguageCode() == "ko") {
    option = LTOption::FONT_KO;
  }
  // A sheet entry is tried before a colour, so an entry whose name starts with "#" wins. An option
  // that is neither changes nothing.
  if (const TextStyle* entry = findTextStyle(option)) {
    style.lay(*entry);
  } else if (option.starts_with('#')) {
    style.lay(TextStyle(Value::Object{{"color", option.substr(1)}}));
  }
}

Style resolve(const Value& style, const LTOptions& options) {
  Style result;
  if (style.isText()) {
    const TextStyle* entry = findTextStyle(style.string());
    if (!entry)
      throw std::invalid_argument("[LocalizationController][getCustomStyle]: style not found! " + style.string());
    result.text = *entry;
    // The name alone decides: a style such as "number.plan3" draws the whole value with digit
    // images, and placeholders in it are not looked for.
    result.isNumber = style.string().find("number.") != std::string::npos;
  } else {
    result.text = TextStyle(style);
    result.isObject = true;
  }
  // The options go on in order, each over the result of those before, so the last one to set a
  // field wins.
  for (const auto& option : options.names) layOption(result.text, option);
  return result;
}

TextStyle with(const Style& style, std::string_view option) {
  TextStyle result = style.text;
  layOption(result, option);
  return result;
}

struct Builder {
  std::vector<StyledRun>& runs;

  void add(const Value& value, const Value& styleName, const Style& style, const LTOptions& options,
           const LTValues& values) {
    if (style.isNumber) return addNumber(value.text(), style.text);
    // As it stands: such styles serve before the style sheet is there.
    if (style.isObject) return addText(value.text(), TextStyle(styleName));

    std::string held;
    // A value that is text is viewed in place; the text made from any other value needs `held` to
    // own it, or the view would dangle.
    std::string_view text = value.isText() ? std::string_view(value.string()) : (held = value.text());
    // Everything before `done` has been turned into runs. "Get 20 #{item}" gives "Get", " 20", " "
    // and then whatever the item shows.
    size_t done = 0;
    for (size_t at = 0; at < text.size();) {
      size_t length = 0;
      std::string_view name;
      if (text.substr(at).starts_with("#{")) {
        size_t end = text.find('}', at);
        if (end == text.npos) break;  // the rest is plain text
        name = text.substr(at + 2, end - at - 2);
        length = end + 1 - at;
      } else {
        length = tokenLength(text.substr(at));
        name = text.substr(at, length);
      }
      if (length == 0) {
        // Stepping by single bytes is fine in UTF-8: the bytes of a longer character are never
        // ASCII, so no token can begin inside one.
        ++at;
        continue;
      }
      addText(text.substr(done, at - done), style.text);
      addNamed(name, styleName, style, options, values);
      at += length;
      done = at;
    }
    addText(text.substr(done), style.text);
  }

  void addNamed(std::string_view name, const Value& styleName, const Style& style, const LTOptions& options,
                const LTValues& values) {
    // Player and icon names come first, so an entry of the same name in the values is never
    // reached.
    if (const Name* player = find(players, name)) return addText(playerText(name), with(style, player->style));
    if (const Name* icon = find(icons, name)) {
      return addNumber("1", resolve(Value(icon->style), LTOption::NUMBER_ICON_ONLY).text);
    }
    auto entry = std::ranges::find(values.entries, name, &LTValues::Entry::name);
    if (entry != values.entries.end()) {
      // An entry without a style takes that of the surrounding text. hasCustom is separate from
      // the options because an empty list given on purpose must still replace the outer ones.
      const Value& own = entry->style ? entry->style : styleName;
      const LTOptions& custom = entry->hasCustom ? entry->custom : options;
      // The value is scanned again, but with no values of its own, so this goes one level deep: an
      // unknown "#{x}" inside it shows "x".
      add(entry->value, own, resolve(own, custom), custom, {});
    } else if (!values.isList) {
      // Plain numbers and signs come this way too, as they arrive under their own text as the
      // name. So "20" is shown in the Latin font, unless an entry is called "20".
      addText(name, with(style, LTOption::FONT_EN));
    }
  }

  void addNumber(const std::string& digits, const TextStyle& style) {
    StyledRun& run = runs.emplace_back();
    run.text = addCommaNumber(digits);
    // StyledRun::isNumber() rests on this, so a number style needs a "type" in the sheet to be
    // drawn as a number.
    run.type = style.type;
    run.mode = style.mode;
    run.icon = style.icon;
    run.numberColor = style.numberColor;
  }

  void addText(std::string_view text, const TextStyle& style) {
    if (!style.fontMix.value_or(false)) return addRun(text, style);
    // Characters of one script share a run; signs and blanks go with those before them.
    TextStyle now = style;
    std::string_view nowKey;
    size_t start = 0;
    for (size_t at = 0; at < text.size();) {
      // readUtf8 moves `at` past the character, so its start is kept for the cut.
      size_t here = at;
      std::string_view key = LTOption::fontKeyOf(readUtf8(text, at));
      if (key.empty() || key == nowKey) continue;
      // "Ab Мир" is cut at the "М" into "Ab " and "Мир": the blank has no key and stays with the
      // letters before it. At the first letter of a text the piece is empty and addRun drops it.
      addRun(text.substr(start, here - start), now);
      start = here;
      nowKey = key;
      if (const TextStyle* font = findTextStyle(key)) now.setFont(*font);
    }
    addRun(text.substr(start), now);
  }

  void addRun(std::string_view text, const TextStyle& style) {
    // Callers pass empty pieces freely, as between two neighbouring placeholders; they leave no
    // run.
    if (text.empty()) return;
    const TextStyle& other = defaultTextFont();
    StyledRun& run = runs.emplace_back();
    run.text = text;
    if (text.find(typed) != text.npos) std::erase(run.text, typed);
    run.fontFamily = style.fontFamily.empty() ? other.fontFamily : style.fontFamily;
    // Only "device" asks for a font of the system; any other value, an empty one included, means
    // an embedded font.
    run.isEmbeddedFont = (style.fontLookup.empty() ? other.fontLookup : style.fontLookup) != "device";
    run.isBold = (style.fontWeight.empty() ? other.fontWeight : style.fontWeight) == "bold";
    run.size = style.size.value_or(0);
    run.color = style.color.value_or(0);
  }
};

}  // namespace

std::string StyledText::plain() const {
  std::string text;
  for (const StyledRun& run : runs) text += run.text;
  return text;
}

LTValues LTValues::list(std::vector<Entry> entries) {
  LTValues values;
  values.entries = std::move(entries);
  values.isList = true;
  return values;
}

StyledText LT(const Value& value, const Value& style, const LTOptions& options, const LTValues& values) {
  StyledText result;
  Style resolved = resolve(style, options);
  // The alignment belongs to the whole text and comes from the outer style; that of a single
  // placeholder's style is not used.
  result.align = resolved.text.align;
  Builder{result.runs}.add(value, style, resolved, options, values);
  return result;
}

std::string LTName(const std::string& nickname) {
  return nickname == "SERVER_ROOKIE" || nickname == "NEW_NICKNAME" ? LTOption::getString(nickname) : nickname;
}

std::string LTPlain(std::string_view text) {
  std::string result(text);
  // "#{a}" gets the mark after its "#", so the scan no longer sees a placeholder, and addRun takes
  // the mark out again. The step of 2 skips the "#" and the mark.
  for (size_t at = 0; (at = result.find("#{", at)) != result.npos; at += 2) result.insert(at + 1, 1, typed);
  return result;
}

std::string addCommaNumber(std::string_view digits) {
  auto group = static_cast<size_t>(digitGroup());
  std::string result;
  for (size_t at = 0; at < digits.size(); ++at) {
    bool isInside = at > 0 && isDigit(digits[at - 1]) && isDigit(digits[at]);
    // A comma goes where the digits left, this one included, fill whole groups: with groups of 3,
    // "1234567" has 6 left at the "2" and becomes "1,234,567". Each stretch of digits counts
    // alone, so "100/2000" becomes "100/2,000". The group is kept at 1 or more by setStyleSheet,
    // so the division cannot be by zero.
    if (isInside && (digitsAt(digits, at) - at) % group == 0) result += ',';
    result += digits[at];
  }
  return result;
}

std::string getUrlForLanguage(std::string_view url) {
  size_t slash = url.rfind('/');
  if (slash == url.npos) return std::string(url);
  // With "ko", "ui/title.png" becomes "ui/ko/title.png"; the second part still carries its own
  // slash.
  return fmt::format("{}/{}{}", url.substr(0, slash), LTOption::getCurrentLanguageCode(), url.substr(slash));
}

std::string getUrlForLanguageSince1_8_0(std::string_view url) {
  constexpr std::string_view mark = "#^country^#";
  size_t at = url.find(mark);
  if (at == url.npos) return std::string(url);
  // The slash after the code is added here, so with "ko" "ui/#^country^#a.png" becomes
  // "ui/ko/a.png". Only the first mark is replaced.
  return fmt::format("{}{}/{}", url.substr(0, at), LTOption::getCurrentLanguageCode(), url.substr(at + mark.size()));
}

std::string getAccountPlatformName() { return LTString(configuration().isAndroidDevice ? "GOOGLE" : "GAMECENTER"); }

}  // namespace karvo
