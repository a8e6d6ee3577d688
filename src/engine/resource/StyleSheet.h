#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace karvo {

// An entry of the style sheet, read once: what it does not name stays as it is below it.
struct TextStyle {
  std::optional<double> size;
  std::optional<uint32_t> color;
  std::optional<bool> fontMix;  // a font for each character
  std::string align;
  std::string fontFamily, fontLookup, fontWeight;
  std::string type, mode, icon, numberColor;

  TextStyle() = default;
  explicit TextStyle(const Value& entry);
  void lay(const TextStyle& over);
  void setFont(const TextStyle& font);
};

// Null where the sheet has no such entry.
const TextStyle* findTextStyle(std::string_view name);
// The font of texts whose style names none.
const TextStyle& defaultTextFont();
// Digits between two commas.
int digitGroup();

}  // namespace karvo
