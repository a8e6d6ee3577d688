#pragma once

#include <string>

#include "media/text/TextLine.h"

namespace karvo {

// A plain label of one or more lines, its top left corner at its origin.
class DisplayText : public DisplayGroup {
 public:
  DisplayText() = default;
  explicit DisplayText(TextContent text, double width = 0) { setText(std::move(text), width); }

  // A width wraps the lines and aligns them in it; without one they are as long as they are and aligned
  // with one another.
  void setText(TextContent text, double width = 0);
  void setFilters(TextFilters filters);
  const TextLines& lines() const { return lines_; }

 private:
  TextLines lines_;
  TextFilters filters_;
};

}  // namespace karvo
