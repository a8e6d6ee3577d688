/*
 * Opens a font file twice, with HarfBuzz for shaping and with FreeType for drawing, and picks the
 * face that shows a character. Drawn glyphs are cached by glyph, size and quarter, and handed out
 * as shared pointers, so dots in use outlive a cleared cache. FreeType keeps one current size per
 * face, which is changed only when a glyph of another size has to be drawn.
 */
#include "media/text/FontFace.h"

#include <hb-ot.h>

#include FT_OUTLINE_H

namespace karvo {

namespace {
constexpr size_t kCacheBytes = 16 << 20;
constexpr double kLargestSize = 2000;
}  // namespace

std::unique_ptr<FontFace> FontFace::open(const std::string& file, int index) {
  std::unique_ptr<FontFace> result(new FontFace);
  if (FT_New_Face(FreeType::library(), file.c_str(), index, &result->face_)) return nullptr;
  hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
  hb_face_t* face = hb_face_create(blob, static_cast<unsigned>(index));
  // HarfBuzz counts references: the face holds the blob and the font holds the face, so both can
  // be released here at once.
  hb_blob_destroy(blob);
  result->shaper_ = hb_font_create(face);
  result->unitsPerEm_ = hb_face_get_upem(face);
  hb_face_destroy(face);

  // The optical centre is that of a full ideograph, where there are any, else of a capital.
  hb_codepoint_t glyph = 0;
  hb_glyph_extents_t extents{};
  const bool isIdeographic = hb_font_get_nominal_glyph(result->shaper_, U'国', &glyph);
  if ((isIdeographic || hb_font_get_nominal_glyph(result->shaper_, U'H', &glyph)) &&
      hb_font_get_glyph_extents(result->shaper_, glyph, &extents)) {
    // HarfBuzz heights are negative, so this adds the upper and lower edge, which is twice the
    // centre: a bearing of 700 and a height of -700 in an em of 1000 give 0.7.
    result->ascent_ = (2.0 * extents.y_bearing + extents.height) / result->unitsPerEm_;
  }
  // Strokes of ideographs are too close to be moved onto whole pixels.
  result->isHinted_ = !isIdeographic;
  return result;
}

FontFace::~FontFace() {
  if (shaper_) hb_font_destroy(shaper_);
  if (face_) FT_Done_Face(face_);
}

bool FontFace::has(char32_t character) const { return FT_Get_Char_Index(face_, character) != 0; }

std::shared_ptr<const GlyphDots> FontFace::dots(uint32_t glyph, double sizeX, double sizeY, int quarter) {
  // FreeType measures in 64ths of a pixel, so 12.5 becomes 800. The largest size gives 128000,
  // which fits the 20 bits it has in the key.
  auto units = [](double size) { return static_cast<uint64_t>(std::clamp(size, 1.0, kLargestSize) * 64 + 0.5); };
  const uint64_t size = units(sizeX) << 20 | units(sizeY);
  // Two bits for the quarter, which must be 0 to 3, then 16 for the glyph, then both sizes.
  const uint64_t key = size << 18 | static_cast<uint64_t>(glyph & 0xFFFF) << 2 | static_cast<uint64_t>(quarter);
  if (auto known = cache_.find(key); known != cache_.end()) return known->second;
  if (cachedBytes_ > kCacheBytes) {
    cache_.clear();
    cachedBytes_ = 0;
  }
  auto made = std::make_shared<GlyphDots>();
  // Stored before drawing, so a glyph that fails stays in the cache as empty dots and is not tried
  // again.
  cache_[key] = made;
  GlyphDots& dots = *made;
  if (size != size_) {
    FT_Set_Char_Size(face_, static_cast<FT_F26Dot6>(units(sizeX)), static_cast<FT_F26Dot6>(units(sizeY)), 72, 72);
    size_ = size;
  }
  if (FT_Load_Glyph(face_, glyph, FT_LOAD_NO_BITMAP | (isHinted_ ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING)))
    return made;
  if (quarter) FT_Outline_Translate(&face_->glyph->outline, quarter * 16, 0);
  if (FT_Render_Glyph(face_->glyph, FT_RENDER_MODE_NORMAL)) return made;
  const FT_Bitmap& bitmap = face_->glyph->bitmap;
  // FreeType counts the top upwards from the baseline; dots count downwards, hence the minus.
  dots = {face_->glyph->bitmap_left,
          -face_->glyph->bitmap_top,
          static_cast<int>(bitmap.width),
          static_cast<int>(bitmap.rows),
          {}};
  dots.bytes.resize(static_cast<size_t>(dots.width) * dots.height);
  for (int y = 0; y < dots.height; ++y) {
    // Rows are copied one by one because the pitch of the bitmap can be larger than its width.
    std::copy_n(bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch, dots.width,
                dots.bytes.data() + static_cast<size_t>(y) * dots.width);
  }
  cachedBytes_ += dots.bytes.size() + sizeof(GlyphDots);
  return made;
}

FontFace* FontChain::faceOf(char32_t c) const {
  for (auto* face : own) {
    if (face->has(c)) return face;
  }
  // Alphabets look the same in every language of the game.
  const bool isLetter = (c > ' ' && c < 0x7F) || (c >= 0xC0 && c < 0x530) || (c >= 0x1E00 && c < 0x1F00);
  // In an ideographic family "…" is looked for in the CJK font first, but "A" in the display font.
  FontFace* first = isIdeographic && !isLetter ? ideographs : display;
  FontFace* second = first == display ? ideographs : display;
  // If neither face has the character, the preferred one is still returned.
  if (first && (first->has(c) || !second || !second->has(c))) return first;
  return second ? second : first;
}

}  // namespace karvo
