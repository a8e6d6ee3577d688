/*
 * Turns styled runs, in their order, into items: a number becomes a picture measured after its
 * digits are set, other runs become text with their own font.
 */
#include "ui/display/TextContents.h"

#include <algorithm>

#include "ui/display/UIImageNumber2D.h"

namespace karvo {

TextContent textContent(const StyledText& text, double pictureExcess) {
  TextContent content;
  content.align = text.align;
  // In a text, numbers stand at the height of its capitals.
  const bool hasText = !std::ranges::all_of(text.runs, &StyledRun::isNumber);
  // One run of words is enough to centre the pictures; numbers alone, or no runs, take the bottom.
  const auto baseline = hasText ? TextBaseline::IdeographicCenter : TextBaseline::IdeographicBottom;
  for (const auto& run : text.runs) {
    if (run.isNumber()) {
      auto number = std::make_shared<UIImageNumber2DBase>();
      number->setNum(run.text, run.type, run.mode, run.icon);
      content.items.push_back(TextPicture{number, number->width(), number->height() + pictureExcess, baseline});
    } else {
      content.items.push_back(TextPiece{run.text, {run.fontFamily, run.size, run.color}});
    }
  }
  return content;
}

}  // namespace karvo
