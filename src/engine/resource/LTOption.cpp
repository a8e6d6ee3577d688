/*
 * Holds the current language with its texts, styles, default font and digit grouping, and answers
 * look-ups from them. Choosing a language only sets its code and tells the fonts; setLanguage()
 * then loads the style sheet of its script group and its string table, and once the texts are
 * filled the waiting callback runs. Sheets are laid over one another and never cleared, so entries
 * shared by all languages survive a change. Until something is loaded, look-ups give fallbacks: a
 * text shows its key, a colour is black.
 */
#include "engine/resource/LTOption.h"

#include <algorithm>
#include <charconv>
#include <unordered_map>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Log.h"
#include "base/Utf8.h"
#include "base/ZQUtility.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LocalData.h"
#include "engine/resource/ResourcePaths.h"
#include "engine/resource/StaticDataMapping.h"
#include "engine/resource/StyleSheet.h"
#include "media/text/Fonts.h"
#include "system/Device.h"
#include "system/Json.h"

namespace karvo {

namespace {

struct Language {
  std::string_view code;
  const char* group;  // of scripts that share a style sheet
  std::string_view fontKey;
  const char* androidFont;
  const char* otherFont;
};
using Key = LTOption;
// The last one also stands for every code that is not here.
constexpr Language languages[] = {
    {Key::CODE_EN, "en", Key::FONT_EN, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_DE, "en", Key::FONT_DE, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_IT, "en", Key::FONT_IT, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_FR, "en", Key::FONT_FR, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_ES, "en", Key::FONT_ES, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_TR, "en", Key::FONT_TR, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_PT_BR, "en", Key::FONT_PT_BR, Key::FONT_EN_CFF, Key::FONT_EN_CFF},
    {Key::CODE_RU, "ru", Key::FONT_RU, Key::FONT_RU_CFF, Key::FONT_RU_CFF},
    {Key::CODE_KO, "ko", Key::FONT_KO, Key::FONT_KO_CFF, Key::FONT_KO_DEV},
    {Key::CODE_JA, "ja", Key::FONT_JA, Key::FONT_ANDROID_JA_DEV, Key::FONT_JA_DEV},
    {Key::CODE_ZH_TW, "zh", Key::FONT_ZH_TW, Key::FONT_ANDROID_OTHER_DEV, Key::FONT_OTHER_DEV},
    {Key::CODE_ZH_CN, "zh", Key::FONT_ZH_CN, Key::FONT_ANDROID_OTHER_DEV, Key::FONT_OTHER_DEV},
};

const Language& languageOf(std::string_view code) {
  auto found = std::ranges::find(languages, code, &Language::code);
  return found == std::end(languages) ? std::end(languages)[-1] : *found;
}

struct Script {
  // Both ends belong to the range.
  char32_t first, last;
  std::string_view fontKey;
};
// The first one that holds the character decides.
constexpr Script scripts[] = {
    {'a', 'z', "FONT_EN"},       {'A', 'Z', "FONT_EN"},       {'0', '9', "FONT_EN"},
    {0xC0, 0xFF, "FONT_DE"},     {0x100, 0x17F, "FONT_IT"},   {0x400, 0x52F, "FONT_RU"},
    {0x1100, 0x11FF, "FONT_KO"}, {0x3130, 0x318F, "FONT_KO"}, {0xAC00, 0xD7AF, "FONT_KO"},
    {0x3040, 0x30FF, "FONT_JA"}, {0x31F0, 0x31FF, "FONT_JA"}, {0x4E00, 0x9FBF, "FONT_ZH_CN"},
};

struct TextHash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class T>
using ByName = std::unordered_map<std::string, T, TextHash, std::equal_to<>>;

// The entry as the file has it, for style(), and the same parsed once, for findTextStyle(), which
// is asked for each run of a text.
struct Entry {
  Value value;
  TextStyle style;
};

struct Localization {
  std::string code;
  ByName<std::string> texts;
  ByName<Entry> sheet;
  TextStyle defaultFont;
  int digitGroup = 3;
  // One callback at most; setLTDictionary() takes it out before calling it.
  std::function<void()> waiting;
  Handle sheetLoad;
};

Localization& state() { return Application::current()->ensure<Localization>(); }

const Entry* find(std::string_view name) {
  auto& sheet = state().sheet;
  auto found = sheet.find(name);
  // The pointer outlasts later insertions, since an unordered_map does not move its elements, but
  // a newer sheet may overwrite what it points to.
  return found == sheet.end() ? nullptr : &found->second;
}

// The column of the string table: "zh_cn".
std::string columnOf(std::string_view code) {
  std::string column = ZQUtility::lowerCase(std::string(code));
  std::ranges::replace(column, '-', '_');
  return column;
}

uint32_t loadSheet(const std::string& name) {
  // Returns the file task, so that a caller can guard it. A missing or unreadable sheet is only
  // logged, and the entries from earlier ones stay in force.
  return AssetFile::instance()->loadFile(
      std::string(ResourcePaths::STYLE_PATH) + name + ".json",
      [](uint32_t, const std::string& file, const Bytes& bytes) {
        if (!LTOption::setStyleSheet(textOf(bytes))) logWarning("[LTOption] {} is no style sheet", file);
      },
      [](uint32_t, const std::string& file) { logWarning("[LTOption] {} is missing", file); });
}

}  // namespace

TextStyle::TextStyle(const Value& entry) {
  // Size, colour and fontMix remain unset when the entry lacks them, and strings remain empty.
  // lay() relies on this to tell "not given" from a real value such as black.
  if (entry["size"]) size = entry["size"].number();
  if (const std::string& text = entry["color"].string(); !text.empty()) {
    uint32_t value = 0;
    // Reads hex digits without any prefix: "ff8000" gives 0xff8000. Where nothing can be read the
    // value stays 0, which is black.
    std::from_chars(text.data(), text.data() + text.size(), value, 16);
    color = value;
  }
  if (entry["fontMix"]) fontMix = entry["fontMix"].truth();
  align = entry["align"].string();
  fontFamily = entry["fontFamily"].string();
  fontLookup = entry["fontLookup"].string();
  fontWeight = entry["fontWeight"].string();
  type = entry["type"].string();
  mode = entry["mode"].string();
  icon = entry["icon"].string();
  numberColor = entry["number_color"].string();
}

void TextStyle::lay(const TextStyle& over) {
  if (over.size) size = over.size;
  if (over.color) color = over.color;
  if (over.fontMix) fontMix = over.fontMix;
  for (auto member :
       {&TextStyle::align, &TextStyle::type, &TextStyle::mode, &TextStyle::icon, &TextStyle::numberColor}) {
    // An empty string means "not given", so a style laid over another can replace a field but
    // never blank it.
    if (!(over.*member).empty()) this->*member = over.*member;
  }
  setFont(over);
}

// Kept apart from lay() so that font mixing can change the font of a run and leave its size and
// colour alone.
void TextStyle::setFont(const TextStyle& font) {
  for (auto member : {&TextStyle::fontFamily, &TextStyle::fontLookup, &TextStyle::fontWeight}) {
    if (!(font.*member).empty()) this->*member = font.*member;
  }
}

const TextStyle* findTextStyle(std::string_view name) {
  const Entry* entry = find(name);
  return entry ? &entry->style : nullptr;
}

const TextStyle& defaultTextFont() { return state().defaultFont; }

int digitGroup() { return state().digitGroup; }

void LTOption::init() { loadSheet("base"); }

void LTOption::initLanguage() {
  // A saved choice wins over the language of the device.
  std::string code = LocalData::loadString(LocalData::LANGUAGE_CODE);
  if (code.empty()) code = ZQUtility::lowerCase(Device::instance()->language());
  // Must come before the look-up, because the language table knows Portuguese only as "pt-br".
  if (code == "pt") code = "pt-br";
  auto offered = StaticDataMapping::instance()->getDataMapping("language_list")->find("code", code);
  // A language that is not marked as supported falls back to English, even if it was the saved
  // one.
  if (!offered["is_support"].truth()) code = "en";
  setCurrentLanguageCode(code);
}

const std::string& LTOption::getCurrentLanguageCode() { return state().code; }

void LTOption::setCurrentLanguageCode(const std::string& code, bool save) {
  // The old table's name is built from the old code, so it has to go before the code changes. At
  // the first call there is no code and nothing to remove. The texts already copied stay until
  // setLTDictionary() replaces them.
  if (!state().code.empty()) StaticDataMapping::instance()->removeMapping("string_" + columnOf(state().code));
  state().code = code;
  Fonts::instance().setLanguage(code);
  if (save) LocalData::saveString(LocalData::LANGUAGE_CODE, code);
}

void LTOption::setLanguage(std::function<void()> callback) {
  auto& now = state();
  now.sheetLoad = AssetFile::instance()->guard(loadSheet(languageOf(now.code).group));
  // Without a new callback, one that still waits is kept; a new one takes its place.
  if (callback) now.waiting = std::move(callback);
  // A table that comes after the next change of language must not empty the texts.
  StaticDataMapping::instance()->loadMapping("string_" + columnOf(now.code), [code = now.code] {
    // After a quick change from "ko" to "ja", the late "ko" table finds "ja" here and is ignored.
    if (code == state().code) setLTDictionary();
  });
}

void LTOption::setLTDictionary() {
  auto& now = state();
  std::string column = columnOf(now.code);
  auto table = StaticDataMapping::instance()->getDataMapping("string_" + column);
  now.texts.clear();
  now.texts.reserve(table->size());
  // The column with the texts is named like the end of the table's name, such as "zh_cn". Where a
  // keyword comes twice, the later row wins.
  for (const DataRow& row : *table) now.texts.insert_or_assign(row["keyword"].text(), row[column].text());
  // The callback is taken out first, so it runs once and may itself call setLanguage() with
  // another. By now all texts are in place.
  if (auto waiting = std::exchange(now.waiting, nullptr)) waiting();
}

bool LTOption::setStyleSheet(std::string_view json) {
  // parseJson gets the text without the UTF-8 byte order mark that some editors put in front.
  if (json.starts_with("\xEF\xBB\xBF")) json.remove_prefix(3);
  auto file = parseJson(json);
  // Checked before anything is changed, so a bad file leaves the state as it was.
  if (!file || !file->isObject()) return false;
  auto& now = state();
  // Same names are overwritten and the rest kept, so of two sheets the one that arrives last wins.
  for (const auto& [name, value] : file->object()) now.sheet.insert_or_assign(name, Entry{value, TextStyle(value)});
  // The top level of the file is itself read as a style: its font fields become the default font,
  // and those it lacks keep their value.
  now.defaultFont.setFont(TextStyle(*file));
  // Looks in the merged sheet, so it must follow the loop. The lower bound of 1 protects the
  // modulo in addCommaNumber().
  now.digitGroup = std::max(1, static_cast<int>(style(COMMA_SPACING).integer(3)));
  return true;
}

const Value& LTOption::style(std::string_view name) {
  static const Value none;
  const Entry* entry = find(name);
  return entry ? entry->value : none;
}

std::string LTOption::getString(const std::string& key) {
  auto& texts = state().texts;
  auto found = texts.find(key);
  // An empty translation counts as missing, so the key shows in both cases.
  return found == texts.end() || found->second.empty() ? key : found->second;
}

std::string LTOption::getColor(std::string_view key) {
  const std::string& color = style(key)["color"].string();
  // With "#" in front, the result can be passed to LT() as a colour option.
  return "#" + (color.empty() ? "000000" : color);
}

uint32_t LTOption::getSize(std::string_view key) {
  const Value& entry = style(key);
  // An unknown name gives 1 rather than 0.
  return entry ? toUint32(entry["size"].number()) : 1;
}

std::string LTOption::getFont(std::string_view languageCode) {
  const Language& language = languageOf(languageCode);
  return configuration().isAndroidDevice ? language.androidFont : language.otherFont;
}

std::string LTOption::getNumberPlan(int technologyType) { return fmt::format("number.plan{}", technologyType); }

std::string_view LTOption::fontKeyOf(char32_t character) {
  for (const Script& script : scripts) {
    if (character >= script.first && character <= script.last) return script.fontKey;
  }
  // Signs and blanks belong to no script; the empty key tells font mixing to leave them in the
  // current run.
  return {};
}

// Each character in an element of its own, with what markup would take for itself escaped.
std::string LTOption::setNicknameFont(std::string_view nickname) {
  std::string markup;
  for (size_t at = 0; at < nickname.size();) {
    size_t here = at;
    std::string_view key = fontKeyOf(readUtf8(nickname, at));
    std::string_view character = nickname.substr(here, at - here);
    // The whole character is compared, so the "&" that an escape brings in is not escaped again.
    if (character == "<") character = "&lt;";
    if (character == ">") character = "&gt;";
    if (character == "&") character = "&amp;";
    // A character of no script, such as "!", finds no language and gets an empty font element.
    auto language = std::ranges::find(languages, key, &Language::fontKey);
    std::string font = language == std::end(languages) ? "" : getFont(language->code);
    markup += fmt::format("<ltfont><key>{}</key><font>{}</font></ltfont>", character, font);
  }
  return markup;
}

}  // namespace karvo
