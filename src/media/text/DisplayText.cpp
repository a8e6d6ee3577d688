/*
 * Breaks a text into lines with composeLines and stacks them downwards as children of the group.
 * The lines are also kept apart from the children, so that new filters reach lines already shown,
 * while stored filters are passed to lines made later.
 */
#include "media/text/DisplayText.h"

namespace karvo {

void DisplayText::setText(TextContent text, double width) {
  LineRules rules;
  if (width > 0) rules.maxWidth = width;
  rules.isJustified = text.align == "justify" && width > 0;
  lines_ = composeLines(text.items, rules);

  // Starts from the given width; a line that is wider enlarges the box for all.
  double widest = width;
  for (auto& line : lines_) widest = std::max(widest, line->textWidth());
  const double share = text.align == "right" ? 1 : text.align == "center" ? 0.5 : 0;
  removeAll();
  double top = 0;
  for (auto& line : lines_) {
    // A fifth of the height between lines, half of it above each.
    const double leading = line->lineHeight() * 0.2;
    const double above = line->ascent() + (line->textHeight() > 0 ? (line->lineHeight() - line->textHeight()) / 2 : 0);
    // With a line height of 20, leading is 4: the line begins 2 down and the next one 24 lower.
    line->setPosition((widest - line->textWidth()) * share, top + leading / 2 + above);
    line->setFilters(filters_);
    add(line);
    top += line->lineHeight() + leading;
  }
}

void DisplayText::setFilters(TextFilters filters) {
  filters_ = std::move(filters);
  for (auto& line : lines_) line->setFilters(filters_);
}

}  // namespace karvo
