#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace karvo {

// Rules for texts that players type, and the short texts that show times and bonuses.
struct GameTexts {
  static constexpr uint32_t NAME_LEGAL = 1;
  static constexpr uint32_t NAME_LLLEGAL_SHORT = 2;
  static constexpr uint32_t NAME_LLLEGAL_LONG = 3;
  static constexpr uint32_t KEYWORD_LEGAL = 1;
  static constexpr uint32_t KEYWORD_LLLEGAL_LONG = 2;

  // What may be typed at all, in the notation of input fields: a hyphen between two characters is a range.
  static const char* const INPUT_LIMIT;                         // names of players and clans
  static const char* const INPUT_LIMIT_ANNOUNCEMENT_SIGNATURE;  // notices and signatures

  // Latin and Cyrillic letters, digits and blanks count 1, anything else 2, each UTF-16 unit by itself.
  static uint32_t getLength(std::string_view text);
  static uint32_t checkNameLegal(std::string_view name);       // 3 to 12
  static uint32_t checkSearchLegal(std::string_view keyword);  // up to 12
  static uint32_t checkSignInfo(std::string_view text);        // up to 60
  static uint32_t checkArmyNotice(std::string_view text) { return checkSignInfo(text); }
  // A nickname for the naming step of store-channel editions, else "".
  static std::string random_pelloc_name();

  // "1d 3h": so many units from the largest one on, without zeros. With one unit it is rounded up.
  static std::string getShowTimeString(double milliseconds, uint32_t timeLength = 2);
  // "49h 0m 0s"
  static std::string getShowTimeHoursString(double milliseconds);
  // "03-07 14:05" in local time, or "" for a text that is no date.
  static std::string getTimeStringByString(std::string_view date);
  // Milliseconds since 1970 of "2025-03-07 09:05:00", "Fri Mar 7 09:05:00 2025 UTC" or
  // "Fri Mar 7 10:05:00 GMT+0100 2025"; UTC where the text names no zone.
  static std::optional<int64_t> parseDate(std::string_view text);
  static std::string getVipText(uint32_t hours, bool localize = false);

  // "5% Attack" for the first of the four attributes that is not 0, else "".
  static std::string firstAttribute(uint32_t armor, uint32_t attack, uint32_t movement, uint32_t firespeed);
  // "Gold II", or "" where there is no such league; without a division the league alone.
  static std::string getLeagueName(uint32_t group, uint32_t division = 0);
  // The share of its life that something has left, from 0 to 1.
  static double getDurability(int64_t remnantMilliseconds, int32_t usefulLifeMinutes);

  // The text of a key with the first placeholder replaced; the value is never taken for a placeholder.
  static std::string fill(const std::string& key, std::string_view placeholder, std::string_view value);
};

// `text` with the first `from` replaced by `to`.
std::string replaceFirst(std::string text, std::string_view from, std::string_view to);

}  // namespace karvo
