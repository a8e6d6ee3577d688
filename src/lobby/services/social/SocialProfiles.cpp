/*
 * Checks the profiles that a social network returns and invents others for tests without one. An
 * invented profile follows entirely from its number, so only the number of the chosen one is
 * saved, and find rebuilds the rest from an id.
 */
#include "lobby/services/social/SocialProfiles.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "base/Configuration.h"
#include "engine/resource/LocalData.h"
#include "system/Random.h"

namespace karvo {

bool SocialProfile::isId(std::string_view text) {
  constexpr size_t longest = 64;
  // From 1 to 64 characters. The test for ASCII comes first, so that no locale can let other bytes
  // through isalnum, and the unsigned char keeps isalnum's argument in its valid range.
  return !text.empty() && text.size() <= longest && std::ranges::all_of(text, [](unsigned char c) {
    return (c < 0x80 && std::isalnum(c)) || c == '_' || c == '-';
  });
}

std::optional<SocialProfile> SocialProfile::of(const Value& answer) {
  SocialProfile profile{answer["id"].text(), answer["name"].text()};
  return isId(profile.id) ? std::optional(std::move(profile)) : std::nullopt;
}

namespace TestProfiles {

namespace {
constexpr std::string_view idBegin = "facebook";  // and the number
}

SocialProfile profile(uint32_t number) {
  constexpr uint32_t pictures = 15;
  // The portraits repeat after 15: number 0 gives 01, 14 gives 15, 15 gives 01 again and 99 gives
  // 10.
  return {fmt::format("{}{}", idBegin, number), fmt::format("nickname{}", number),
          fmt::format("http://{}/{}{:02}.png", configuration()._updateIp, portraits, number % pictures + 1)};
}

std::optional<SocialProfile> find(std::string_view id) {
  if (!id.starts_with(idBegin)) return std::nullopt;
  const std::string_view number = id.substr(idBegin.size());
  uint32_t found = TEST_NUM;
  const char* end = number.data() + number.size();
  const auto [rest, error] = std::from_chars(number.data(), end, found);
  // The whole rest must be a number below TEST_NUM: "facebook42" is found, while "facebook",
  // "facebook42x" and "facebook100" are not.
  if (error != std::errc() || rest != end || found >= TEST_NUM) return std::nullopt;
  return profile(found);
}

std::optional<SocialProfile> chosen() {
  return find(std::string(idBegin) + LocalData::loadString(LocalData::SOCIAL_TEST));
}

SocialProfile choose() {
  const uint32_t number = Random::instance()->below(TEST_NUM);
  LocalData::saveString(LocalData::SOCIAL_TEST, std::to_string(number));
  return profile(number);
}

// "NaN" is no number, so chosen() finds nobody afterwards.
void forget() { LocalData::saveString(LocalData::SOCIAL_TEST, "NaN"); }

std::vector<std::string> friendsOf(const SocialProfile& player) {
  std::vector<std::string> friends;
  // Draws 99 times and skips the player and whoever was drawn before, so the list has no
  // duplicates and its length varies.
  for (uint32_t i = 1; i < TEST_NUM; ++i) {
    auto drawn = profile(Random::instance()->below(TEST_NUM)).id;
    if (drawn != player.id && std::ranges::find(friends, drawn) == friends.end()) friends.push_back(std::move(drawn));
  }
  return friends;
}

}  // namespace TestProfiles

}  // namespace karvo
