#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace karvo {

// Somebody in the social network.
struct SocialProfile {
  std::string id;
  std::string name;
  std::string picture = {};  // an address; only invented ones bring it

  static bool isId(std::string_view text);  // and may stand in an address
  // Nothing without such an id.
  static std::optional<SocialProfile> of(const Value& answer);
};

// The hundred invented ones that stand in for a network, where the game is tested without one. The local host knows
// each as one of its robots.
namespace TestProfiles {
inline constexpr uint32_t TEST_NUM = 100;

SocialProfile profile(uint32_t number);  // from 0
std::optional<SocialProfile> find(std::string_view id);
// Where their portraits lie on the update server.
inline constexpr char portraits[] = "assets/social/portrait/";

// The one that the player logged in as; kept between runs.
std::optional<SocialProfile> chosen();
SocialProfile choose();
void forget();
// Some of the others, not always the same.
std::vector<std::string> friendsOf(const SocialProfile& player);
}  // namespace TestProfiles

}  // namespace karvo
