#pragma once

#include <array>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "media/display/DisplayNode.h"

namespace karvo {

struct TextFormat {
  std::string font;  // a family or an alias of one, see Fonts; "" is the display font
  double size = 12;
  uint32_t color = 0;  // 0xRRGGBB
  double letterSpacing = 0;
  bool isUnderlined = false;
  bool operator==(const TextFormat&) const = default;
};

struct TextPiece {
  std::string text;  // "\n" begins a new line
  TextFormat format;
};

// Where a picture stands on its line. A line of pictures alone has its baseline at their lower edge.
enum class TextBaseline {
  IdeographicBottom,  // the lower edge a little below the baseline, as CJK characters stand
  IdeographicCenter,  // in the middle of the capitals
};

struct TextPicture {
  DisplayPtr graphic;  // drawn as it is, from its origin; may be null
  double width = 0;
  double height = 0;
  TextBaseline baseline = TextBaseline::IdeographicCenter;
  double paddingLeft = 0;
  double paddingRight = 0;
};

using TextItem = std::variant<TextPiece, TextPicture>;

// Runs and pictures in order, and an alignment word, which is "left", "center", "right", "justify" or none.
// What `LT` gives is a StyledText (engine/resource/LT.h); text views turn it into this.
struct TextContent {
  std::vector<TextItem> items;
  std::string align;

  TextContent() = default;
  TextContent(std::string text, TextFormat format) { items.push_back(TextPiece{std::move(text), std::move(format)}); }
  // All runs joined; a picture counts as U+FDEF.
  std::string text() const;
  void append(const TextContent& more);  // takes over its alignment, where it has one
};

struct GlowFilter {
  uint32_t color = 0;  // 0xRRGGBB
  double alpha = 1;
  double blurX = 4;
  double blurY = 4;
  double strength = 16;  // from 8 up it is an outline
  bool operator==(const GlowFilter&) const = default;
};
struct ShadowFilter {
  double distance = 4;
  double angle = 45;  // degrees; 90 is down
  uint32_t color = 0;
  double alpha = 1;
  double blurX = 4;
  double blurY = 4;
  double strength = 1;
  bool operator==(const ShadowFilter&) const = default;
};
// Four rows of five: red, green, blue and alpha, each from the four old ones and a constant of 0 to 255.
struct ColorFilter {
  std::array<float, 20> rows{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};
  static ColorFilter grey();
  bool operator==(const ColorFilter&) const = default;
};
// Applied in order, each to the result of the one before.
using TextFilter = std::variant<GlowFilter, ShadowFilter, ColorFilter>;
using TextFilters = std::vector<TextFilter>;

}  // namespace karvo
