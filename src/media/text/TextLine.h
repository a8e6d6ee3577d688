#pragma once

#include <memory>
#include <span>
#include <vector>

#include "media/text/TextFormat.h"

namespace karvo {

struct ShapedLine;

// One laid-out line. Its origin is the start of its baseline. All fonts report an ascent of twice the height
// of their optical centre, so text placed by its ascent looks centred and no font needs a correction.
class TextLine : public DisplayNode {
 public:
  explicit TextLine(std::shared_ptr<const ShapedLine> line);

  double textWidth() const;
  double ascent() const;   // of the text; of the pictures on a line without text
  double descent() const;  // 0 on a line without text
  // Ascent and descent together; 0 on a line without text.
  double textHeight() const;
  // As textHeight, or the tallest picture where that is more.
  double lineHeight() const;
  // One for each character and picture of the line, left to right in reading order, from the line's origin.
  const std::vector<Rectangle>& characterBounds() const;
  // Which characters of the whole text, counted in code points.
  size_t firstCharacter() const;
  size_t characterCount() const;

  const TextFilters& filters() const { return filters_; }
  void setFilters(TextFilters filters);

  // The text's box, without what filters add around it.
  Rectangle ownBounds() const override;
  size_t pieceCount() const override { return 1; }
  void appendPieces(const DisplayScale& scale, std::vector<DisplayPiece>& pieces) override;

 private:
  struct Drawn;

  std::shared_ptr<const ShapedLine> line_;
  TextFilters filters_;
  std::shared_ptr<Drawn> drawn_;
};

using TextLines = std::vector<std::shared_ptr<TextLine>>;

struct LineRules {
  double maxWidth = 1'000'000;
  // Spreads every line but the last of each paragraph over the width.
  bool isJustified = false;
  // Makes the lines of a paragraph as even as their number allows, so that none is left with a single word.
  bool isBalanced = false;
};

// Lays the items out, line after line; all lines stand at (0, 0). An empty text gives no lines; an empty
// line between others has the height of its format.
TextLines composeLines(std::span<const TextItem> items, const LineRules& rules = {});

}  // namespace karvo
