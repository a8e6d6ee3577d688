/*
 * Lays out pieces of text and pictures as finished lines with a place for each glyph, picture and
 * character. The whole input first becomes one row of characters, and positions in that row are
 * what the steps pass to each other. Each paragraph then gets its directions, is shaped into
 * glyphs, is cut into lines by width, and has its lines measured and placed. The order matters:
 * shaping splits runs where the direction changes, and breaking needs the widths that shaping adds
 * up. Lengths are in the unit of the format's size, and y grows downward from the baseline.
 */
#include <fribidi.h>

#include "base/Utf8.h"
#include "media/text/FontFace.h"
#include "media/text/Fonts.h"
#include "media/text/LineBreaks.h"
#include "media/text/ShapedLine.h"
#include "media/text/TextLine.h"

namespace karvo {

namespace {

// Unicode keeps this code free of characters. It lies among the Arabic forms, so findLevels has to
// name it as simple.
constexpr char32_t kPictureCharacter = 0xFDEF;
constexpr double kIdeographicBottom = 0.12;  // below the baseline, of an em

// One character of the text, or one whole picture. A picture has no face. An odd level runs to the
// left, an even one to the right.
struct Character {
  char32_t code;
  uint32_t item;
  FontFace* face = nullptr;
  uint8_t level = 0;
  bool isBroken = false;  // in the middle of a ligature or an accent: no line may begin here
  double width = 0;
};

// One glyph at its final size. Several may belong to the same character, such as a letter and its
// accent.
struct Shaped {
  uint32_t character;
  uint32_t glyph;
  float offsetX, offsetY, advance;
};

// Good for one run, which moves the lines out. It refers to the caller's items and rules, so both
// must outlive it.
class Composer {
 public:
  Composer(std::span<const TextItem> items, const LineRules& rules)
      : items_(items), rules_(rules), buffer_(hb_buffer_create()) {}
  ~Composer() { hb_buffer_destroy(buffer_); }

  TextLines run() {
    read();
    size_t start = 0;
    while (start < text_.size()) {
      size_t end = start;
      while (end < text_.size() && !isLineEnd(text_[end].code)) ++end;
      paragraph(start, end);
      // "a\r\nb" gives two lines, not three with an empty one between.
      if (end + 1 < text_.size() && text_[end].code == '\r' && text_[end + 1].code == '\n') ++end;
      // A line end that closes the text adds no empty line behind it, and an empty text gives no
      // lines.
      start = end + 1;
    }
    return std::move(lines_);
  }

 private:
  const TextPiece* piece(size_t character) const { return std::get_if<TextPiece>(&items_[text_[character].item]); }
  const TextPicture* picture(size_t character) const {
    return std::get_if<TextPicture>(&items_[text_[character].item]);
  }

  void read() {
    for (uint32_t i = 0; i < items_.size(); ++i) {
      auto* piece = std::get_if<TextPiece>(&items_[i]);
      if (!piece) {
        // As a single character, a picture is measured, broken and justified along with the
        // letters.
        text_.push_back({kPictureCharacter, i});
        continue;
      }
      const FontChain& chain = Fonts::instance().chain(piece->format.font);
      FontFace* last = nullptr;
      for (size_t at = 0; at < piece->text.size();) {
        char32_t code = readUtf8(piece->text, at);
        // Marks belong to the character before them.
        const bool isMark = code == 0x200D || (code >= 0xFE00 && code < 0xFE10) || (code >= 0x300 && code < 0x370);
        // An accent can join its letter only within one run, and a run has one face. So a mark
        // keeps the letter's face if that has it; otherwise it gets a face of its own and is
        // shaped apart.
        if (!isMark || !last || !last->has(code)) last = chain.faceOf(code);
        text_.push_back({code, i, last});
      }
    }
  }

  void findLevels(size_t start, size_t end) {
    bool isSimple = true;
    for (size_t i = start; i < end && isSimple; ++i) {
      char32_t c = text_[i].code;
      // Left out are the ranges with leftward scripts and the invisible direction marks. One such
      // character sends the whole paragraph through FriBidi; without one, the levels stay 0.
      isSimple = c < 0x590 || (c >= 0x900 && c < 0x200E) || (c >= 0x2070 && c < 0xFB00) || c == kPictureCharacter ||
                 (c >= 0xFE00 && c < 0xFE70) || (c >= 0xFF00 && c < 0x10000) || c >= 0x1F000 ||
                 (c >= 0x2010 && c < 0x2028);
    }
    if (isSimple) return;
    const auto length = static_cast<FriBidiStrIndex>(end - start);
    std::vector<FriBidiChar> codes(length);
    for (size_t i = start; i < end; ++i) codes[i - start] = text_[i].code;
    std::vector<FriBidiCharType> types(length);
    std::vector<FriBidiBracketType> brackets(length);
    std::vector<FriBidiLevel> levels(length);
    fribidi_get_bidi_types(codes.data(), length, types.data());
    fribidi_get_bracket_types(codes.data(), length, types.data(), brackets.data());
    // The game's own texts run to the right, whatever a player's name begins with.
    FriBidiParType direction = FRIBIDI_PAR_LTR;
    // On failure the levels stay 0, and the paragraph runs to the right.
    if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data()) == 0)
      return;
    for (size_t i = start; i < end; ++i) text_[i].level = static_cast<uint8_t>(levels[i - start]);
  }

  // Shapes runs of one item, face and direction, and adds up what each character takes.
  void shape(size_t start, size_t end) {
    glyphs_.clear();
    for (size_t first = start; first < end;) {
      if (auto* graphic = picture(first)) {
        // The padding is part of the width here, so breaking and justifying count it too.
        text_[first].width = graphic->width + graphic->paddingLeft + graphic->paddingRight;
        ++first;
        continue;
      }
      size_t last = first + 1;
      while (last < end && text_[last].item == text_[first].item && text_[last].face == text_[first].face &&
             text_[last].level == text_[first].level) {
        ++last;
      }
      // A character without a face gets no glyph and no width, but keeps its place in the row.
      if (text_[first].face) shapeRun(first, last);
      first = last;
    }
    // Back into reading order, where a run went to the left.
    std::stable_sort(glyphs_.begin(), glyphs_.end(),
                     [](const Shaped& a, const Shaped& b) { return a.character < b.character; });
  }

  // Needs a run with a face, of one item and one level. HarfBuzz numbers clusters from the start
  // of the run, so adding first gives the position in text_.
  void shapeRun(size_t first, size_t last) {
    codes_.clear();
    // Control characters such as a tab are shaped as a blank.
    for (size_t i = first; i < last; ++i) codes_.push_back(text_[i].code < ' ' ? ' ' : text_[i].code);
    hb_buffer_clear_contents(buffer_);
    hb_buffer_add_utf32(buffer_, codes_.data(), static_cast<int>(codes_.size()), 0, static_cast<int>(codes_.size()));
    hb_buffer_guess_segment_properties(buffer_);
    const bool isLeftward = text_[first].level % 2;
    // The guess is wanted for script and language; the direction has to follow the level that was
    // found for the whole paragraph.
    hb_buffer_set_direction(buffer_, isLeftward ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_shape(text_[first].face->shaper(), buffer_, nullptr, 0);

    const TextFormat& format = piece(first)->format;
    // From font units to the wanted size: at size 20 and 1000 units an em, an advance of 600
    // becomes 12.
    const double scale = format.size / text_[first].face->unitsPerEm();
    unsigned count = 0;
    auto* infos = hb_buffer_get_glyph_infos(buffer_, &count);
    auto* places = hb_buffer_get_glyph_positions(buffer_, &count);
    // All start as broken, and each glyph clears the mark of its cluster's first character. When
    // "ffi" becomes one glyph, the second and third letter stay broken.
    for (size_t i = first; i < last; ++i) text_[i].isBroken = true;
    for (unsigned i = 0; i < count; ++i) {
      const size_t character = first + infos[i].cluster;
      const double advance = places[i].x_advance * scale;
      text_[character].width += advance;
      text_[character].isBroken = false;
      glyphs_.push_back({static_cast<uint32_t>(character), infos[i].codepoint,
                         static_cast<float>(places[i].x_offset * scale),
                         static_cast<float>(-places[i].y_offset * scale), static_cast<float>(advance)});
    }
    // Characters drawn as one share its width.
    for (size_t i = first; i < last;) {
      size_t next = i + 1;
      while (next < last && text_[next].isBroken) ++next;
      // A ligature 18 wide over three characters gives 6 to each, and each gets the letter spacing
      // on top.
      const double each = text_[i].width / static_cast<double>(next - i);
      for (; i < next; ++i) text_[i].width = each + format.letterSpacing;
    }
  }

  void paragraph(size_t start, size_t end) {
    findLevels(start, end);
    shape(start, end);
    // Counts within glyphs_, which shape() has just filled anew.
    nextGlyph_ = 0;
    if (start == end) {
      // An empty paragraph still makes a line, so that it takes up height.
      line(start, end, end, true);
      return;
    }
    const double width = rules_.isBalanced ? balancedWidth(start, end) : rules_.maxWidth;
    while (start < end) {
      const size_t stop = lineEnd(start, end, width).stop;
      // Blanks at a break belong to the line but not to its width. The last line of the paragraph
      // keeps its blanks visible.
      size_t visible = stop;
      if (stop < end) {
        while (visible > start && isBlank(text_[visible - 1].code)) --visible;
      }
      line(start, visible, stop, stop == end);
      start = stop;
    }
  }

  struct LineEnd {
    size_t stop;
    bool isCut;  // in the middle of a word
  };

  // Takes characters until one goes beyond the width, then returns to the last allowed break. With
  // 15 for each character of "aaaa bbbb" and a width of 100, the seventh overflows at 105; if a
  // break is allowed before the first b, the line stops there, at 5. It moves on by at least one
  // character, or the loops that call it would not end.
  LineEnd lineEnd(size_t start, size_t end, double maxWidth) const {
    // Keeps rounding from breaking a text that is exactly as wide as the line.
    constexpr double kTolerance = 0.01;
    double width = 0;
    size_t stop = start, lastBreak = start;
    for (; stop < end; ++stop) {
      // Looked at before the width is added, so the character that overflows may itself begin the
      // next line.
      if (stop > start && mayBreakBetween(text_[stop - 1].code, text_[stop].code)) lastBreak = stop;
      width += text_[stop].width;
      // Blanks may hang over the edge. Their width still counts, so the next other character
      // breaks the line.
      if (width > maxWidth + kTolerance && !isBlank(text_[stop].code)) break;
    }
    if (stop == end) return {end, false};
    if (lastBreak > start) return {lastBreak, false};
    while (stop > start && text_[stop].isBroken) --stop;
    // Not even the first character fits: it is taken all the same, and the loop below adds the
    // rest of its ligature.
    if (stop == start) ++stop;
    while (stop < end && text_[stop].isBroken) ++stop;
    return {stop, true};
  }

  // The least width at which the paragraph takes no more lines.
  double balancedWidth(size_t start, size_t end) const {
    const auto fits = [&](double width, size_t lines) {
      size_t at = start;
      for (size_t i = 0; i < lines && at < end; ++i) {
        const LineEnd next = lineEnd(at, end, width);
        // A narrower width must not cut words just to keep the number of lines.
        if (next.isCut) return false;
        at = next.stop;
      }
      return at == end;
    };
    size_t lines = 0;
    for (size_t at = start; at < end; ++lines) at = lineEnd(at, end, rules_.maxWidth).stop;
    // A single line has nothing to balance.
    if (lines < 2) return rules_.maxWidth;
    double narrow = 0, wide = rules_.maxWidth;
    // Halves the range until it is at most 1: from 300 it tries 150, then 75 if that fits or 225
    // if not. wide starts at the full width and moves only to widths that fit. If a word has to be
    // cut even at the full width, no try fits and the full width stays.
    while (wide - narrow > 1) {
      const double middle = (narrow + wide) / 2;
      (fits(middle, lines) ? wide : narrow) = middle;
    }
    return wide;
  }

  // Runs of one direction in the order in which they are seen.
  std::vector<std::pair<size_t, size_t>> visualRuns(size_t start, size_t end) const {
    std::vector<std::pair<size_t, size_t>> runs;
    uint8_t highest = 0;
    for (size_t first = start; first < end;) {
      size_t last = first + 1;
      while (last < end && text_[last].level == text_[first].level) ++last;
      runs.emplace_back(first, last);
      highest = std::max(highest, text_[first].level);
      first = last;
    }
    // From the highest level down, each stretch of runs at that level or above is turned round.
    // Runs A B C D with levels 0 1 2 1 become A D C B. Just the runs change places here; line()
    // walks backward inside those with an odd level.
    for (uint8_t level = highest; level > 0; --level) {
      for (size_t i = 0; i < runs.size();) {
        size_t k = i;
        while (k < runs.size() && text_[runs[k].first].level >= level) ++k;
        std::reverse(runs.begin() + static_cast<ptrdiff_t>(i), runs.begin() + static_cast<ptrdiff_t>(k));
        // Moves on by one where the run lies below the level and nothing was turned.
        i = std::max(k, i + 1);
      }
    }
    return runs;
  }

  // Looks at the visible part alone, so blanks hidden at the break do not raise the line.
  void measure(ShapedLine& line, size_t start, size_t end) const {
    double tallest = 0;
    bool hasText = false;
    auto take = [&](const FontFace* face, double size) {
      if (!face) return;
      hasText = true;
      line.ascent = std::max(line.ascent, face->ascent() * size);
      line.descent = std::max(line.descent, face->descent() * size);
    };
    for (size_t i = start; i < end; ++i) {
      if (auto* graphic = picture(i)) {
        tallest = std::max(tallest, graphic->height);
      } else {
        take(text_[i].face, piece(i)->format.size);
      }
    }
    if (start == end) {
      // An empty line is as high as the text around it.
      size_t near = std::min(start, text_.size() - 1);
      // In an empty paragraph, start is the line end itself, and its format gives the height. A
      // picture there gives none.
      if (auto* text = piece(near)) take(Fonts::instance().chain(text->format.font).faceOf('0'), text->format.size);
    }
    // Without text the tallest picture becomes the ascent, and the text height of 0 tells
    // placePicture so.
    if (!hasText) line.ascent = tallest;
    line.textHeight = hasText ? line.ascent + line.descent : 0;
    line.lineHeight = std::max(line.textHeight, tallest);
  }

  // Characters from start to visible are measured and drawn; those up to stop just get a place
  // without width.
  void line(size_t start, size_t visible, size_t stop, bool isLast) {
    auto line = std::make_shared<ShapedLine>();
    line->firstCharacter = start;
    measure(*line, start, visible);

    double width = 0;
    size_t blanks = 0;
    for (size_t i = start; i < visible; ++i) {
      width += text_[i].width;
      blanks += isBlank(text_[i].code);
    }
    double blankExtra = 0, otherExtra = 0;
    // The last line of a paragraph is not stretched. With 30 to spare, three blanks take 10 more
    // each; without blanks, four characters take 10 in each of their three gaps. Two characters
    // are the least, or there would be no gap to divide by.
    if (rules_.isJustified && !isLast && visible > start + 1 && width < rules_.maxWidth) {
      if (blanks > 0) {
        blankExtra = (rules_.maxWidth - width) / static_cast<double>(blanks);
      } else {
        otherExtra = (rules_.maxWidth - width) / static_cast<double>(visible - start - 1);
      }
    }

    // Has an entry for the hidden blanks too, so a position in the text less start finds its
    // place.
    line->characters.resize(stop - start);
    double x = 0;
    const double top = -line->ascent, height = std::max(line->textHeight, line->lineHeight);
    while (nextGlyph_ < glyphs_.size() && glyphs_[nextGlyph_].character < start) ++nextGlyph_;
    // x grows from left to right as things are seen, while the entries are filled by position in
    // the text.
    for (auto [first, last] : visualRuns(start, stop)) {
      const bool isLeftward = text_[first].level % 2;
      for (size_t step = 0; step < last - first; ++step) {
        const size_t i = isLeftward ? last - 1 - step : first + step;
        // Blanks beyond the end take no place.
        if (i >= visible) {
          line->characters[i - start] = {x, top, 0, height};
          continue;
        }
        const double advance = text_[i].width + (isBlank(text_[i].code) ? blankExtra
                                                 : i + 1 < visible      ? otherExtra
                                                                        : 0);
        line->characters[i - start] = {x, top, advance, height};
        if (auto* graphic = picture(i)) {
          placePicture(*line, *graphic, x);
          // The picture's own area, without its padding, replaces the place of the character.
          line->characters[i - start] = line->pictures.back().area;
        } else {
          placeGlyphs(*line, i, x, advance);
        }
        x += advance;
      }
    }
    line->width = x;
    lines_.push_back(std::make_shared<TextLine>(std::move(line)));
  }

  // x is a copy and moves on just between the glyphs of this character; the caller adds the full
  // advance with spacing and justification.
  void placeGlyphs(ShapedLine& line, size_t character, double x, double advance) {
    const TextFormat& format = piece(character)->format;
    if (format.isUnderlined) {
      // One stroke for each character, as wide as its advance, so strokes of neighbours meet even
      // in a justified line. At size 20 it lies 2.4 below the baseline and is 1.4 thick.
      line.underlines.push_back({{x, format.size * 0.12, advance, format.size * 0.07}, format.color});
    }
    // The search needs the glyphs sorted by character; the stable sort in shape() keeps those of
    // one character in the order they were shaped. Later parts of a ligature find none.
    auto glyph = std::lower_bound(glyphs_.begin() + static_cast<ptrdiff_t>(nextGlyph_), glyphs_.end(), character,
                                  [](const Shaped& shaped, size_t at) { return shaped.character < at; });
    for (; glyph != glyphs_.end() && glyph->character == character; ++glyph) {
      line.glyphs.push_back({text_[character].face, glyph->glyph, static_cast<float>(x) + glyph->offsetX,
                             glyph->offsetY, static_cast<float>(format.size), format.color});
      x += glyph->advance;
    }
  }

  static void placePicture(ShapedLine& line, const TextPicture& picture, double x) {
    double y = 0;
    if (line.textHeight == 0) {
      // Among pictures alone, one of 40 beside one of 60 is centred from -50 to -10; otherwise it
      // stands on the baseline.
      y = picture.baseline == TextBaseline::IdeographicCenter ? -(line.ascent + picture.height) / 2 : -picture.height;
    } else if (picture.baseline == TextBaseline::IdeographicCenter) {
      // Centred on the middle of the ascent: with an ascent of 16, a picture of 24 reaches from
      // -20 to 4.
      y = -(line.ascent + picture.height) / 2;
    } else {
      // The lower edge goes a little below the baseline: with a text height of 20, a picture of 24
      // starts at -21.6 and ends at 2.4.
      y = kIdeographicBottom * line.textHeight - picture.height;
    }
    line.pictures.push_back({picture.graphic, {x + picture.paddingLeft, y, picture.width, picture.height}});
  }

  std::span<const TextItem> items_;
  const LineRules& rules_;
  hb_buffer_t* buffer_;
  std::vector<Character> text_;
  std::vector<uint32_t> codes_;
  std::vector<Shaped> glyphs_;  // of the paragraph, in reading order
  // The first glyph of the current line. It moves only forward within a paragraph, as lines are
  // made in reading order.
  size_t nextGlyph_ = 0;
  TextLines lines_;
};

}  // namespace

TextLines composeLines(std::span<const TextItem> items, const LineRules& rules) { return Composer(items, rules).run(); }

}  // namespace karvo
