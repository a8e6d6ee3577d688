#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace karvo {

enum class ClipKind : uint8_t;

// How a kind of reward looks, sounds and is called, wherever it is shown.
struct RewardKind {
  uint32_t type;             // of REWARD_TYPE
  std::string_view flash;    // as HighLights knows it, where that is no number style
  std::string_view number;   // the number style of what is an amount; plans add their technology
  std::string_view picture;  // below assets/; "#" is the model
  double width, height;      // of the picture, in design units
  std::string_view name;     // a key of the string table
  ClipKind light;            // behind its highlight
  std::string_view sound;    // of its highlight

  bool isAmount() const { return !number.empty(); }
  std::string pictureOf(uint32_t id) const;
  std::string flashOf(uint32_t id) const;
  std::string numberOf(uint32_t id) const;  // "" for a technology that there is not

  // Technologies are given by the tutorial, and are no reward of the server's.
  static constexpr uint32_t TECHNOLOGY = 1000;
  // Null for kinds that are never shown.
  static const RewardKind* find(uint32_t type);
  static const RewardKind* findFlash(std::string_view flash);
};

}  // namespace karvo
