/*
 * Builds and checks short texts for the lobby: names, time spans, dates, attributes and leagues.
 * Wording comes from LTString by key, and values are put in with replaceFirst(). Dates pass
 * through parseDate(), which gives UTC milliseconds, before getTimeStringByString() moves them to
 * the clock's zone. The functions keep no state here, but random_pelloc_name() counts its draws in
 * RunState, which changes what later calls return.
 */
#include "lobby/GameTexts.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Utf8.h"
#include "base/Value.h"
#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/RunState.h"
#include "rules/Names.h"
#include "system/Clock.h"
#include "system/Random.h"

namespace karvo {

// A macro and not a constant, because the longer set below is joined to it as adjacent literals.
// The last range is split across two literals, so nothing may be put between them.
#define KARVO_NAME_CHARACTERS                                                                                         \
  "\u00B7a-zA-Z0-9\u00C0-\u017F\u0400-\u052F\u1100-\u11FF\u3130-\u318F\uAC00-\uD7AF\u3040-\u30FF\u31F0-\u31FF\u4E00-" \
  "\u9FBF"
const char* const GameTexts::INPUT_LIMIT = KARVO_NAME_CHARACTERS;
const char* const GameTexts::INPUT_LIMIT_ANNOUNCEMENT_SIGNATURE = KARVO_NAME_CHARACTERS
    " !@#$%&*()&lt;&gt;?[],.|_- +=\uFFE5\u2026\u2026\uFF08\uFF09\u2014\u2014|\u300A\u300B\uFF1F\u3010\u3011\u3001\uFF0C"
    "\u3002\u3001\u203B\u2640\u2642\u2606 \u2605\uFF1F\u2191\u2193\u2190\u2192\u2196\u2197\u2199\u2198"
    "\u2160\u2161\u2162\u2163\u2164\u2165\u2166\u2167\u2168\u2169\u216A\u216B"
    "\u2460\u2461\u2462\u2463\u2464\u2465\u2466\u2467\u2468\u2469";

namespace {

struct Unit {
  int64_t milliseconds;
  char suffix;
};
// Largest first, since each unit divides what the larger ones left over. getShowTimeHoursString()
// starts at index 1 to leave out days, so hours must stay second.
constexpr std::array<Unit, 4> units{{{ARY_TYPE::DAYS_TO_MILLISEC, 'd'},
                                     {ARY_TYPE::HOURS_TO_MILLISEC, 'h'},
                                     {ARY_TYPE::MINUTES_TO_MILLISEC, 'm'},
                                     {ARY_TYPE::SEC_TO_MILLISEC, 's'}}};

}  // namespace

// Replaces one occurrence at most and does not search the inserted text again. A text without the
// placeholder comes back unchanged.
std::string replaceFirst(std::string text, std::string_view from, std::string_view to) {
  if (auto at = text.find(from); at != std::string::npos) text.replace(at, from.size(), to);
  return text;
}

std::string GameTexts::fill(const std::string& key, std::string_view placeholder, std::string_view value) {
  return replaceFirst(LTString(key), placeholder, value);
}

uint32_t GameTexts::getLength(std::string_view text) { return textWidth(text); }

uint32_t GameTexts::checkNameLegal(std::string_view name) {
  const auto length = getLength(name);
  // Both limits are themselves legal lengths.
  return length < shortestName ? NAME_LLLEGAL_SHORT : length > longestName ? NAME_LLLEGAL_LONG : NAME_LEGAL;
}

// There is no lower limit here, unlike for names.
uint32_t GameTexts::checkSearchLegal(std::string_view keyword) {
  return getLength(keyword) > longestName ? KEYWORD_LLLEGAL_LONG : KEYWORD_LEGAL;
}

uint32_t GameTexts::checkSignInfo(std::string_view text) {
  return getLength(text) > longestSignature ? NAME_LLLEGAL_LONG : NAME_LEGAL;
}

std::string GameTexts::random_pelloc_name() {
  const auto& names = GameTables::PELLOC_FIRST_NAME();
  if (configuration().PACKAGE_PLATFORM == 0 || names.empty()) return {};
  auto* random = Random::instance();
  const int count = static_cast<int>(names.size());
  // Without a Random the first row is taken, and below, the row after it.
  const int first = random ? random->below(count) : 0;
  std::string name = names[static_cast<size_t>(first)]["first_name"].text();
  auto& drawn = RunState::instance().randomNames;
  // The first three draws of a run give a single name; from the fourth on, two are joined if there
  // are at least two rows.
  if (drawn++ < 3 || count < 2) return name;
  // Any other row, all equally likely.
  const int second = (first + 1 + (random ? random->below(count - 1) : 0)) % count;
  // With 5 rows and first at 3, offsets 0 to 3 give rows 4, 0, 1 and 2, so a name is not paired
  // with its own row.
  std::string both = name + "\u00B7" + names[static_cast<size_t>(second)]["first_name"].text();
  // The dot counts too, so the two names may have 5 UTF-16 units between them; a longer pair falls
  // back to the first name.
  return utf16Length(both) > 6 ? name : both;
}

// Writes the span from its largest unit that is not zero, over at most timeLength units. Zero,
// negative and NaN spans, and those under a second, give "1s".
std::string GameTexts::getShowTimeString(double milliseconds, uint32_t timeLength) {
  std::string text;
  uint32_t used = 0;
  // The cap keeps the conversion within int64_t, as converting a larger double would be undefined.
  int64_t left = milliseconds > 0 ? static_cast<int64_t>(std::min(milliseconds, 1e15)) : 0;
  for (const auto& unit : units) {
    if (left <= 0 || used == timeLength) break;
    int64_t count = left / unit.milliseconds;
    left %= unit.milliseconds;
    // Leading zero units do not use up timeLength, but zeros further in do, though they are not
    // written: a day and five minutes with timeLength 2 gives "1d", because the empty hours took
    // the second place.
    if (count == 0 && text.empty()) continue;
    ++used;
    if (count == 0) continue;
    // A single unit hides the remainder, so it is raised by one: 90 minutes reads "2h". Seconds
    // are left as they are.
    if (timeLength == 1 && unit.suffix != 's') ++count;
    if (!text.empty()) text += ' ';
    text += std::to_string(count) + unit.suffix;
  }
  return text.empty() ? "1s" : text;
}

// Hours run past 24 and inner zeros are written, so two days give "48h 0m 0s". A span under a
// second gives an empty text, not "1s".
std::string GameTexts::getShowTimeHoursString(double milliseconds) {
  std::string text;
  int64_t left = milliseconds > 0 ? static_cast<int64_t>(std::min(milliseconds, 1e15)) : 0;
  for (size_t i = 1; i < units.size(); ++i) {
    const int64_t count = left / units[i].milliseconds;
    left %= units[i].milliseconds;
    if (count == 0 && text.empty()) continue;
    if (!text.empty()) text += ' ';
    text += std::to_string(count) + units[i].suffix;
  }
  return text;
}

// Reads two forms, "Tue Mar 5 10:20:30 GMT+0100 2024" and "2024-03-05 10:20:30", into milliseconds
// since 1970 in UTC. A text without a zone is taken as UTC, and one that does not fit gives
// nothing.
std::optional<int64_t> GameTexts::parseDate(std::string_view text) {
  // The words and numbers of the text, whatever stands between them.
  constexpr std::string_view months = "JanFebMarAprMayJunJulAugSepOctNovDec";
  // Starts as zeros because the numeric form may leave out the time: a date alone means midnight.
  std::array<int, 8> numbers{};
  size_t count = 0;
  int month = 0;
  int zoneMinutes = 0;
  for (size_t i = 0; i < text.size();) {
    const char c = text[i];
    if (std::isdigit(static_cast<unsigned char>(c))) {
      int number = 0;
      size_t digits = 0;
      while (i < text.size() && std::isdigit(static_cast<unsigned char>(text[i])) && digits < 9) {
        number = number * 10 + (text[i++] - '0');
        ++digits;
      }
      // Numbers of nine or more digits are refused, which also keeps the sum above within int.
      if (digits == 9 || count == numbers.size()) return {};
      numbers[count++] = number;
    } else if (std::isalpha(static_cast<unsigned char>(c))) {
      const size_t start = i;
      while (i < text.size() && std::isalpha(static_cast<unsigned char>(text[i]))) ++i;
      const auto word = text.substr(start, i - start);
      const auto at = word.size() == 3 ? months.find(word) : std::string_view::npos;
      // Only hits at a multiple of 3 are months: "Mar" is at 6 and gives 3, while "anF" is at 1
      // and is passed over. Weekdays are not found and are ignored.
      if (at != std::string_view::npos && at % 3 == 0) month = static_cast<int>(at / 3) + 1;
      // "GMT+0100"
      if (word == "GMT" && i + 4 < text.size() && (text[i] == '+' || text[i] == '-')) {
        const auto zone = parseNumber(text.substr(i + 1, 4));
        if (!zone) return {};
        // The four digits are hours and minutes: 0530 gives 5 * 60 + 30 = 330.
        const int minutes = static_cast<int>(*zone) / 100 * 60 + static_cast<int>(*zone) % 100;
        zoneMinutes = text[i] == '-' ? -minutes : minutes;
        // Skips the sign and digits, which would otherwise be counted as a sixth number and fail
        // the check for five.
        i += 5;
      }
    } else {
      ++i;
    }
  }
  int year = 0, day = 0, hour = 0, minute = 0, second = 0;
  if (month != 0) {  // month, day, hour, minute, second, year
    if (count != 5) return {};
    day = numbers[0], hour = numbers[1], minute = numbers[2], second = numbers[3], year = numbers[4];
  } else {
    if (count < 3) return {};
    year = numbers[0], month = numbers[1], day = numbers[2], hour = numbers[3], minute = numbers[4],
    second = numbers[5];
  }
  using namespace std::chrono;
  const year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                            std::chrono::day(static_cast<unsigned>(day))};
  // Hour 24 and second 60 are let through and simply carry over in the sum below, so 24:00 becomes
  // the next midnight.
  if (!date.ok() || year < 1970 || year > 9999 || hour > 24 || minute > 59 || second > 60) return {};
  const int64_t days = sys_days(date).time_since_epoch().count();
  // The zone is subtracted to reach UTC: 10:00 at GMT+0100 is 09:00. As days is 64 bits wide, the
  // whole product is too.
  return ((days * 24 + hour) * 60 + minute - zoneMinutes) * 60'000 + second * 1000;
}

std::string GameTexts::getTimeStringByString(std::string_view text) {
  auto time = parseDate(text);
  if (!time) return {};
  const auto* clock = Clock::instance();
  // The offset is added before splitting into day and time, so the date can change with it. Minute
  // 1500 gives "01-02 01:00". Without a Clock the text stays in UTC.
  const int64_t minutes = *time / 60'000 + (clock ? clock->zoneOffsetMinutes() : 0);
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(minutes / 1440))};
  return fmt::format("{:02}-{:02} {:02}:{:02}", static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                     minutes / 60 % 24, minutes % 60);
}

std::string GameTexts::getVipText(uint32_t hours, bool localize) {
  // Multiplied as double, since from 1194 hours on the milliseconds no longer fit 32 bits.
  auto text = getShowTimeString(double(hours) * ARY_TYPE::HOURS_TO_MILLISEC);
  // Only the day suffix is translated; hours and smaller units keep their letters.
  return localize ? replaceFirst(std::move(text), "d", LTString("VIP_DAY")) : text;
}

// Shows just the first value that is not zero, in the order of the list: armor 0, attack 5 and
// movement 3 give "5% " and the attack text. All zero gives an empty text.
std::string GameTexts::firstAttribute(uint32_t armor, uint32_t attack, uint32_t movement, uint32_t firespeed) {
  const std::pair<uint32_t, const char*> attributes[] = {{armor, "INFORMATION_ARMOR"},
                                                         {attack, "INFORMATION_ATTACK"},
                                                         {movement, "INFORMATION_MOVEMENT"},
                                                         {firespeed, "INFORMATION_FIRESPEED"}};
  for (const auto& [value, key] : attributes) {
    if (value) return std::to_string(value) + "% " + LTString(key);
  }
  return {};
}

std::string GameTexts::getLeagueName(uint32_t group, uint32_t division) {
  const std::string key = "ARMY_LEAGUE_" + std::to_string(group);
  const std::string name = LTString(key);
  // Getting the key itself back is taken to mean that the league has no name.
  if (name == key) return {};
  const auto numeral = ZQUtility::getNumberToRomanNumber(division);
  return numeral.empty() ? name : name + " " + std::string(numeral);
}

double GameTexts::getDurability(int64_t remnantMilliseconds, int32_t usefulLifeMinutes) {
  // A negative remainder or a life of zero or less counts as full durability, which also keeps the
  // division from a zero divisor.
  if (remnantMilliseconds < 0 || usefulLifeMinutes <= 0) return 1;
  // 1,800,000 ms left of 60 minutes gives 0.5. The double factor avoids both integer division and
  // overflow of the product.
  return std::min(1.0, remnantMilliseconds / (usefulLifeMinutes * 60000.0));
}

}  // namespace karvo
