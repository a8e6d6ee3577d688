#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace karvo {

// The player's language: its texts, and the style sheet that names every text style, font, colour,
// number option and alignment.
class LTOption {
 public:
  // Names of entries of the style sheet, for callers to pass to LT.
  // clang-format off
#define KARVO_NAMES(X)                                                                                         \
  X(T1) X(T16) X(T17) X(T18) X(T18_2) X(T20) X(T20_2) X(T20_3) X(T20_R) X(T22) X(T24) X(T26) X(T26_2) X(T26_3) \
  X(T26_4) X(T26_5) X(T26_6) X(T28) X(T30) X(T30_2) X(T30_3) X(T30_4) X(T32) X(T35) X(T40) X(T45) X(T45_5)     \
  X(T50) X(T75) X(T80) X(T120) X(T150) X(T260) X(p) X(p2) X(FONT_EN) X(FONT_DE) X(FONT_IT) X(FONT_FR)          \
  X(FONT_ES) X(FONT_TR) X(FONT_PT_BR) X(FONT_RU) X(FONT_KO) X(FONT_JA) X(FONT_ZH_CN) X(FONT_ZH_TW) X(FONT_MIX) \
  X(NUMBER_MODE_SMALL) X(NUMBER_MODE_NORMAL) X(NUMBER_MODE_BIG) X(NUMBER_ICON_NONE) X(NUMBER_ICON_ONLY)        \
  X(NUMBER_ICON_NORMAL) X(NUMBER_ICON_LAST) X(NUMBER_COLOR_WHITE) X(NUMBER_COLOR_BLACK) X(ALIGN_LEFT)          \
  X(ALIGN_CENTER) X(ALIGN_RIGHT) X(ALIGN_JUSTIFY) X(COLOR_APRICOT) X(COLOR_BLACK) X(COLOR_SKYBLUE)             \
  X(COLOR_BlUE) X(COLOR_BlUE_2) X(COLOR_ORANGE) X(COLOR_BROWNGREEN) X(COLOR_LIGHTBLUE) X(COLOR_LIGHTKHAKI)     \
  X(COLOR_LIGHTYELLOW) X(COLOR_RED) X(COLOR_WHITE) X(COLOR_GRAY) X(COLOR_YELLOW) X(COLOR_YELLOW_1)             \
  X(COLOR_8ABA00) X(COLOR_9f741e) X(COLOR_595d4a) X(COLOR_ffd829) X(COMMA_SPACING)
  // clang-format on
#define KARVO_NAME(name) static constexpr char name[] = #name;
  KARVO_NAMES(KARVO_NAME)
#undef KARVO_NAME
#undef KARVO_NAMES
  static constexpr char AVATAR[] = "Avatar";
  // The greens look white; the sheet's own greens are reached by their names as texts.
  static constexpr char COLOR_GREEN[] = "COLOR_WHITE";
  static constexpr char COLOR_GREEN_1[] = "COLOR_WHITE";
  static constexpr char COLOR_GREEN_2[] = "COLOR_WHITE";
  static constexpr char COLOR_GREEN_3[] = "COLOR_WHITE";
  static constexpr char COLOR_GREEN_4[] = "COLOR_WHITE";
  static constexpr char NUMBER_SCORE[] = "number.score";
  static constexpr char NUMBER_DIAMOND[] = "number.diamond";
  static constexpr char NUMBER_FUND[] = "number.fund";
  static constexpr char NUMBER_FUEL[] = "number.fuel";
  static constexpr char NUMBER_EXP[] = "number.exp";
  static constexpr char NUMBER_YELLOW_DIAMOND[] = "number.yellow_diamond";
  static constexpr char NUMBER_LEGION_VS_LEGION[] = "number.legion_vs_legion";

  static constexpr char CODE_EN[] = "en";
  static constexpr char CODE_JA[] = "ja";
  static constexpr char CODE_ES[] = "es";
  static constexpr char CODE_IT[] = "it";
  static constexpr char CODE_FR[] = "fr";
  static constexpr char CODE_DE[] = "de";
  static constexpr char CODE_TR[] = "tr";
  static constexpr char CODE_KO[] = "ko";
  static constexpr char CODE_RU[] = "ru";
  static constexpr char CODE_ZH_CN[] = "zh-cn";
  static constexpr char CODE_ZH_TW[] = "zh-tw";
  static constexpr char CODE_PT_BR[] = "pt-br";

  // Font families: those that come with the game, and those of the device.
  static constexpr char FONT_EN_CFF[] = "AlternateGothic2 BT CFF";
  static constexpr char FONT_RU_CFF[] = "ALTERNAN CFF";
  static constexpr char FONT_KO_CFF[] = "Qnix CFF";
  static constexpr char FONT_KO_DEV[] = "Apple SD Gothic Neo";
  static constexpr char FONT_JA_DEV[] = "Hiragino Kaku Gothic ProN";
  static constexpr char FONT_OTHER_DEV[] = "Heiti SC";
  static constexpr char FONT_ANDROID_JA_DEV[] = "MotoyaLMaru";
  static constexpr char FONT_ANDROID_OTHER_DEV[] = "Noto Sans SC Regular";

  // Outlines for texts: alpha 1, blur 4 by 4, strength 16.
  static constexpr uint32_t GLOW_LIGHTKHAKI = 0xD0CABD;
  static constexpr uint32_t GLOW_BROWNGREEN = 0x27250E;

  // Starts loading the style sheet that all languages share.
  static void init();
  // Chooses the player's stored language, or the device's, as far as the game offers it.
  static void initLanguage();
  static const std::string& getCurrentLanguageCode();
  static void setCurrentLanguageCode(const std::string& code, bool save = false);
  // Loads the texts and styles of the current language. The old texts stay until the new ones are
  // there; then the callback runs, once.
  static void setLanguage(std::function<void()> callback = {});
  static void setLTDictionary();  // the texts of the current language's table
  // Lays the entries of a style sheet over those that are there; false for what is none.
  static bool setStyleSheet(std::string_view json);

  // An entry of the style sheet, or a Value that is none.
  static const Value& style(std::string_view name);
  // The key itself where the language has no text for it.
  static std::string getString(const std::string& key);
  static std::string getColor(std::string_view key);  // "#D10700"; "#000000" where it is missing
  static uint32_t getSize(std::string_view key);      // 1 where it is missing
  static std::string getFont(std::string_view languageCode);
  static std::string nowFont() { return getFont(getCurrentLanguageCode()); }
  static std::string getNumberPlan(int technologyType);
  // A markup text that names a font for each character of a player's name.
  static std::string setNicknameFont(std::string_view nickname);
  // The font key of a character's script, such as "FONT_JA"; "" for blanks, signs and the like.
  static std::string_view fontKeyOf(char32_t character);
};

}  // namespace karvo
