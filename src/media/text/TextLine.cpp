/*
 * Turns a shaped line into one image for the scale at which it is shown. appendPieces() hands
 * ScaledPicture a callback that looks in DrawnLines under a key of what the image depends on, and
 * calls drawLine() if no living picture is found; lines with pictures go straight to drawLine().
 * That measures everything in whole pixels first, then paints into an image of this size plus the
 * margin of the filters. The corner that goes with an image says where it stands from the start of
 * the baseline, so both are stored together.
 */
#include "media/text/TextLine.h"

#include "base/Application.h"
#include "base/Utf8.h"
#include "media/display/ScaledPicture.h"
#include "media/text/FontFace.h"
#include "media/text/ShapedLine.h"
#include "media/text/TextFilters.h"

namespace karvo {

namespace {

// Lines that look the same share their dots, however many views show them.
struct DrawnLines {
  struct Entry {
    // Weak, so that the table alone keeps no picture alive.
    std::weak_ptr<Picture> picture;
    Point2D corner;
  };
  std::unordered_map<std::string, Entry> entries;
  size_t sweepAt = 256;

  // Drops entries whose picture is gone, but only once the table has grown enough to be worth the
  // walk. If 100 remain, the next sweep waits for 456 entries.
  void sweep() {
    if (entries.size() < sweepAt) return;
    std::erase_if(entries, [](const auto& entry) { return entry.second.picture.expired(); });
    sweepAt = 256 + 2 * entries.size();
  }
};

// Takes the bytes as they lie in memory, so a type with padding does not belong here: equal values
// could give different keys.
template <class T>
void appendBytes(std::string& key, const T& value) {
  static_assert(std::is_trivially_copyable_v<T>);
  key.append(reinterpret_cast<const char*>(&value), sizeof(value));
}

// Whatever changes the look of a line without pictures must go in here, or lines that differ would
// share one image. A new field in a filter has to be added too.
std::string keyOf(const ShapedLine& line, const TextFilters& filters, const DisplayScale& scale) {
  std::string key;
  key.reserve(line.glyphs.size() * 32 + 64);
  appendBytes(key, scale.x);
  appendBytes(key, scale.y);
  for (auto& glyph : line.glyphs) {
    appendBytes(key, glyph.face);
    for (float value : {glyph.x, glyph.y, glyph.size}) appendBytes(key, value);
    appendBytes(key, glyph.glyph);
    appendBytes(key, glyph.color);
  }
  for (auto& underline : line.underlines) {
    appendBytes(key, underline.area);
    appendBytes(key, underline.color);
  }
  for (auto& filter : filters) {
    // The kind goes first, to tell filters apart whose numbers follow.
    key += static_cast<char>(filter.index());
    if (auto* glow = std::get_if<GlowFilter>(&filter)) {
      for (double value : {glow->alpha, glow->blurX, glow->blurY, glow->strength, double(glow->color)})
        appendBytes(key, value);
    } else if (auto* shadow = std::get_if<ShadowFilter>(&filter)) {
      for (double value : {shadow->distance, shadow->angle, shadow->alpha, shadow->blurX, shadow->blurY,
                           shadow->strength, double(shadow->color)}) {
        appendBytes(key, value);
      }
    } else {
      appendBytes(key, std::get<ColorFilter>(filter).rows);
    }
  }
  return key;
}

struct PlacedDots {
  std::shared_ptr<const GlyphDots> dots;
  int x, y;
  uint32_t color;
};

// Lays one colour over the image, with the dots as its alpha; the result has its colours
// multiplied by alpha. Full colour at alpha 128 over an empty pixel gives 128, over a value of 100
// it gives 178. Nothing is clipped, so the caller must see that the dots fit.
void blendDots(Image& image, const GlyphDots& dots, int left, int top, uint32_t color) {
  const uint32_t channel[4] = {color >> 16 & 255, color >> 8 & 255, color & 255, 255};
  for (int y = 0; y < dots.height; ++y) {
    const uint8_t* from = dots.bytes.data() + static_cast<size_t>(y) * dots.width;
    uint8_t* to = image.at(left, top + y);
    for (int x = 0; x < dots.width; ++x, to += 4) {
      const uint32_t alpha = from[x];
      if (alpha == 0) continue;
      for (int i = 0; i < 4; ++i)
        to[i] = static_cast<uint8_t>((channel[i] * alpha + to[i] * (255 - alpha) + 127) / 255);
    }
  }
}

// Paints pictures first, glyphs over them and underlines on top. Gives null when there is nothing
// to see, and then leaves corner alone.
PicturePtr drawLine(const ShapedLine& line, const TextFilters& filters, const DisplayScale& scale, Point2D& corner) {
  std::vector<PlacedDots> placed;
  placed.reserve(line.glyphs.size());
  int left = INT_MAX, top = INT_MAX, right = INT_MIN, bottom = INT_MIN;
  auto reach = [&](int x1, int y1, int x2, int y2) {
    left = std::min(left, x1);
    top = std::min(top, y1);
    right = std::max(right, x2);
    bottom = std::max(bottom, y2);
  };
  for (auto& glyph : line.glyphs) {
    const double x = glyph.x * scale.x;
    // Dots of a glyph are kept for four places within a pixel; up and down it always stands on a whole one.
    int quarters = static_cast<int>(std::floor(x * 4 + 0.5));
    // Shift and mask also hold left of the origin: x = -0.3 gives quarters -1, so whole is -1 and
    // quarter 3, which is -0.25. For x = 10.3 they are 10 and 1.
    const int whole = quarters >> 2, quarter = quarters & 3;
    auto dots = glyph.face->dots(glyph.glyph, glyph.size * scale.x, glyph.size * scale.y, quarter);
    // A glyph without dots must not widen the image.
    if (dots->bytes.empty()) continue;
    PlacedDots place{dots, whole + dots->left, static_cast<int>(std::lround(glyph.y * scale.y)) + dots->top,
                     glyph.color};
    reach(place.x, place.y, place.x + dots->width, place.y + dots->height);
    placed.push_back(std::move(place));
  }
  auto pixels = [&](const Rectangle& area) {
    int x = static_cast<int>(std::floor(area.x * scale.x)), y = static_cast<int>(std::lround(area.y * scale.y));
    // At least one pixel high, so that a thin underline does not vanish: from 2.2 to 2.4 it fills
    // the row from 2 to 3.
    return std::array<int, 4>{x, y, static_cast<int>(std::ceil(area.right() * scale.x)),
                              std::max(y + 1, static_cast<int>(std::lround(area.bottom() * scale.y)))};
  };
  for (auto& underline : line.underlines) {
    auto [x1, y1, x2, y2] = pixels(underline.area);
    reach(x1, y1, x2, y2);
  }
  for (auto& picture : line.pictures) {
    if (!picture.graphic) continue;
    auto [x1, y1, x2, y2] = pixels(picture.area);
    // One pixel more on each side, because the origin is rounded when the picture is drawn. An
    // area from 0.6 to 11 then starts at 1 and ends at 11.4, past the 11 measured here.
    reach(x1 - 1, y1 - 1, x2 + 1, y2 + 1);
  }
  if (left >= right || top >= bottom) return nullptr;
  const int margin = filterMargin(filters, scale.x, scale.y);
  left -= margin;
  top -= margin;
  constexpr int kLongest = 8192;
  // left and top already include the margin, so it counts on both sides: from 2 to 50 with margin
  // 5, left is -3 and the width 58. What goes beyond the limit is cut off at the right and bottom.
  Image image(std::min(kLongest, right + margin - left), std::min(kLongest, bottom + margin - top));

  for (auto& picture : line.pictures) {
    if (!picture.graphic) continue;
    // The origin of the picture on a whole pixel, so that digits of painted numbers stay sharp.
    Matrix2D matrix{scale.x,
                    0,
                    0,
                    scale.y,
                    std::round(picture.area.x * scale.x) - left,
                    std::round(picture.area.y * scale.y) - top};
    Image drawn = drawToImage(*picture.graphic, image.width, image.height, matrix);
    // Both images have the same size, so one index serves both. The picture is laid over what is
    // there, and its colours are not multiplied by alpha again.
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
      const int alpha = drawn.pixels[i + 3];
      for (int k = 0; alpha && k < 4; ++k) {
        image.pixels[i + k] =
            static_cast<uint8_t>(std::min(255, drawn.pixels[i + k] + image.pixels[i + k] * (255 - alpha) / 255));
      }
    }
  }
  for (auto& place : placed) {
    // Only a cut image can be too small, and only at the right and bottom, since left and top come
    // from the smallest places. Such a glyph is left out whole.
    const bool fits =
        place.x + place.dots->width - left <= image.width && place.y + place.dots->height - top <= image.height;
    if (fits) blendDots(image, *place.dots, place.x - left, place.y - top, place.color);
  }
  for (auto& underline : line.underlines) {
    auto [x1, y1, x2, y2] = pixels(underline.area);
    // An underline is a bar of full dots, so it blends like a glyph. It is shortened at the right
    // edge of the image.
    GlyphDots bar{0, 0, std::min(x2 - left, image.width) - (x1 - left), y2 - y1, {}};
    if (bar.width <= 0) continue;
    bar.bytes.assign(static_cast<size_t>(bar.width) * bar.height, 255);
    blendDots(image, bar, x1 - left, y1 - top, underline.color);
  }
  // Comes after all painting, so that glows and shadows follow pictures and underlines as well as
  // glyphs.
  applyFilters(image, filters, scale.x, scale.y);
  corner = {static_cast<double>(left), static_cast<double>(top)};
  return std::make_shared<Picture>(std::move(image));
}

}  // namespace

struct TextLine::Drawn {
  ScaledPicture picture;
};

// The line must not be null; the getters and drawing use it without a test.
TextLine::TextLine(std::shared_ptr<const ShapedLine> line)
    : line_(std::move(line)), drawn_(std::make_shared<Drawn>()) {}

double TextLine::textWidth() const { return line_->width; }
double TextLine::ascent() const { return line_->ascent; }
double TextLine::descent() const { return line_->descent; }
double TextLine::textHeight() const { return line_->textHeight; }
double TextLine::lineHeight() const { return line_->lineHeight; }
const std::vector<Rectangle>& TextLine::characterBounds() const { return line_->characters; }
size_t TextLine::firstCharacter() const { return line_->firstCharacter; }
size_t TextLine::characterCount() const { return line_->characters.size(); }

// Equal filters return early and keep the image. Otherwise it has to be forgotten, as it has the
// old filters painted in.
void TextLine::setFilters(TextFilters filters) {
  if (filters == filters_) return;
  filters_ = std::move(filters);
  drawn_->picture.forget();
  changedPlace();
}

// Spreads the extra line height evenly: lineHeight 30, textHeight 20 and ascent 16 give 5 on each
// side, so the box runs from -21 to 9. Glows and shadows are not counted.
Rectangle TextLine::ownBounds() const {
  // A tall picture reaches as far above the text as below it.
  const double beyond = line_->textHeight == 0 ? 0 : (line_->lineHeight - line_->textHeight) / 2;
  return {0, -line_->ascent - beyond, line_->width, line_->lineHeight};
}

void TextLine::appendPieces(const DisplayScale& scale, std::vector<DisplayPiece>& pieces) {
  const bool isPending =
      drawn_->picture.update(scale, [this](const DisplayScale& wanted, Point2D& corner) -> PicturePtr {
        // Pictures may change; only text is known by its content.
        if (!line_->pictures.empty()) return drawLine(*line_, filters_, wanted, corner);
        auto& drawn = Application::current()->ensure<DrawnLines>();
        auto& entry = drawn.entries[keyOf(*line_, filters_, wanted)];
        if (auto known = entry.picture.lock()) {
          corner = entry.corner;
          return known;
        }
        auto picture = drawLine(*line_, filters_, wanted, corner);
        entry = {picture, corner};
        // Only after the entry is filled: the new picture is held here, so the sweep cannot take
        // its entry away.
        drawn.sweep();
        return picture;
      });
  pieces.push_back(drawn_->picture.piece());
  if (isPending) changedPlace();
}

std::string TextContent::text() const {
  std::string result;
  for (auto& item : items) {
    if (auto* piece = std::get_if<TextPiece>(&item)) {
      result += piece->text;
    } else {
      appendUtf8(result, 0xFDEF);
    }
  }
  return result;
}

// more must be another object, since insert() may not copy a vector's elements into itself.
void TextContent::append(const TextContent& more) {
  items.insert(items.end(), more.items.begin(), more.items.end());
  if (!more.align.empty()) align = more.align;
}

// The three weights add up to 1, so white stays white, and pure green becomes 155 in each channel.
// The alpha row keeps its default and changes nothing.
ColorFilter ColorFilter::grey() {
  ColorFilter filter;
  for (int row = 0; row < 3; ++row) {
    filter.rows[row * 5] = 0.3086F;
    filter.rows[row * 5 + 1] = 0.6094F;
    filter.rows[row * 5 + 2] = 0.082F;
  }
  return filter;
}

}  // namespace karvo
