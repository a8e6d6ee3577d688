#pragma once

#include <cstdint>
#include <string_view>

namespace karvo {

// How long a text that a player typed counts: Latin and Cyrillic letters, digits and blanks are 1, anything
// else 2, each UTF-16 unit by itself.
uint32_t textWidth(std::string_view text);

// Controls, blanks that are no blank, and whatever else shows nothing or turns the line round: with them one player
// could look like another, or like nobody.
bool hasUnseenSigns(std::string_view text);

inline constexpr uint32_t shortestName = 3;
inline constexpr uint32_t longestName = 12;
inline constexpr uint32_t longestSignature = 60;  // and clan notice

}  // namespace karvo
