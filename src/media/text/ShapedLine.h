#pragma once

#include <vector>

#include "media/text/TextFormat.h"

namespace karvo {

class FontFace;

// A line after layout: where each glyph and picture stands, from the start of the baseline.
struct ShapedLine {
  struct Glyph {
    FontFace* face;
    uint32_t glyph;
    float x, y;
    float size;
    uint32_t color;
  };
  struct Picture {
    DisplayPtr graphic;
    Rectangle area;
  };
  struct Underline {
    Rectangle area;
    uint32_t color;
  };

  std::vector<Glyph> glyphs;
  std::vector<Picture> pictures;
  std::vector<Underline> underlines;
  std::vector<Rectangle> characters;
  size_t firstCharacter = 0;
  double width = 0;
  double ascent = 0;
  double descent = 0;
  double textHeight = 0;
  double lineHeight = 0;
};

}  // namespace karvo
