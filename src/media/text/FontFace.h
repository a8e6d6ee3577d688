#pragma once

#include <hb.h>

#include <memory>
#include <unordered_map>
#include <vector>

#include "media/text/FreeType.h"

namespace karvo {

// The dots of one glyph; (left, top) leads from its origin to its upper left pixel.
struct GlyphDots {
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;
  std::vector<uint8_t> bytes;
};

// One face of a font file, open for shaping and drawing.
class FontFace {
 public:
  // Null where the file cannot be read.
  static std::unique_ptr<FontFace> open(const std::string& file, int index);
  ~FontFace();
  FontFace(const FontFace&) = delete;
  FontFace& operator=(const FontFace&) = delete;

  bool has(char32_t character) const;
  hb_font_t* shaper() const { return shaper_; }
  double unitsPerEm() const { return unitsPerEm_; }
  // Of an em of 1. The ascent is twice the height of the optical centre: of the capitals in a Latin font, of
  // the ideographs in a CJK font.
  double ascent() const { return ascent_; }
  double descent() const { return 1 - ascent_; }
  // The size is in pixels; `quarter` moves the glyph right by so many quarters of a pixel.
  std::shared_ptr<const GlyphDots> dots(uint32_t glyph, double sizeX, double sizeY, int quarter);

 private:
  FontFace() = default;

  FT_Face face_ = nullptr;
  hb_font_t* shaper_ = nullptr;
  double unitsPerEm_ = 1000;
  double ascent_ = 0.711;
  bool isHinted_ = true;
  uint64_t size_ = 0;
  std::unordered_map<uint64_t, std::shared_ptr<const GlyphDots>> cache_;
  size_t cachedBytes_ = 0;
};

// Which faces a family uses, and for which characters.
struct FontChain {
  std::vector<FontFace*> own;  // added for this family alone
  FontFace* display = nullptr;
  FontFace* ideographs = nullptr;
  bool isIdeographic = false;  // takes punctuation and signs from the CJK font

  // Null where there is no font at all.
  FontFace* faceOf(char32_t character) const;
};

}  // namespace karvo
