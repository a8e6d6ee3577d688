/*
 * Turns a social network's answer into a checked profile and supplies numbered test profiles. The
 * number of the test profile in use is kept as text under LocalData::SOCIAL_TEST: choose() draws
 * and stores it, chosen() reads it back, and forget() overwrites it with text that does not parse.
 * They build the result with profile(), so a stored number gives the same id and name again after
 * a restart.
 */
#include "lobby/services/SocialProfiles.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "base/Configuration.h"
#include "engine/resource/LocalData.h"
#include "system/Random.h"

namespace karvo {

std::optional<SocialProfile> SocialProfile::of(const Value& answer) {
  constexpr size_t longestId = 64;
  SocialProfile profile{answer["id"].text(), answer["name"].text()};
  // The test for c < 0x80 comes first, so bytes of UTF-8 letters are refused whatever the locale
  // says of them.
  const bool isPlain = std::ranges::all_of(
      profile.id, [](unsigned char c) { return (c < 0x80 && std::isalnum(c)) || c == '_' || c == '-'; });
  if (profile.id.empty() || profile.id.size() > longestId || !isPlain) return std::nullopt;
  return profile;
}

namespace TestProfiles {

SocialProfile profile(uint32_t number) {
  constexpr uint32_t pictures = 15;
  // Pictures run from 01 to 15: number 14 gives 15, and number 15 starts again at 01.
  return {fmt::format("facebook{}", number), fmt::format("nickname{}", number),
          fmt::format("http://{}/{}{:02}.png", configuration()._updateIp, portraits, number % pictures + 1)};
}

std::optional<SocialProfile> chosen() {
  const std::string stored = LocalData::loadString(LocalData::SOCIAL_TEST);
  uint32_t number = TEST_NUM;
  const char* end = stored.data() + stored.size();
  const auto [rest, error] = std::from_chars(stored.data(), end, number);
  // "7x" parses as 7 but leaves rest before the end, so it is refused like "NaN" or an empty text.
  if (error != std::errc() || rest != end || number >= TEST_NUM) return std::nullopt;
  return profile(number);
}

SocialProfile choose() {
  const uint32_t number = Random::instance()->below(TEST_NUM);
  LocalData::saveString(LocalData::SOCIAL_TEST, std::to_string(number));
  return profile(number);
}

void forget() { LocalData::saveString(LocalData::SOCIAL_TEST, "NaN"); }

std::vector<std::string> friendsOf(const SocialProfile& player) {
  std::vector<std::string> friends;
  // Own and repeated draws are dropped, not replaced, so the list has at most TEST_NUM - 1 entries
  // and may be empty.
  for (uint32_t i = 1; i < TEST_NUM; ++i) {
    auto drawn = profile(Random::instance()->below(TEST_NUM)).id;
    if (drawn != player.id && std::ranges::find(friends, drawn) == friends.end()) friends.push_back(std::move(drawn));
  }
  return friends;
}

}  // namespace TestProfiles

}  // namespace karvo
