// Texts in the styles of a sheet, as they are drawn: what players and servers write, and the sheet itself, which is
// downloaded. The first byte says which of the two the input is.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "engine/resource/LT.h"
#include "media/text/TextLine.h"
#include "system/ByteArray.h"
#include "tests/fuzz/Quiet.h"

using namespace karvo;

namespace {

constexpr char sheet[] = R"({"T": {"size": 26, "color": "EAE8D6", "align": "left", "fontMix": true}, "fontFamily": "",
    "number.diamond": {"type": "diamond", "mode": "small"}, "number.fund": {"type": "fund"}, "number.exp": {"type": "exp"},
    "number.score": {"type": "score"}, "number.fuel": {"type": "fuel"}, "FONT_KO": {"fontFamily": "Qnix CFF"},
    "COLOR_RED": {"color": "D10700"}, "COMMA_SPACING": 3})";

void draw(const StyledText& text) {
  std::vector<TextItem> items;
  for (const auto& run : text.runs) items.push_back(TextPiece{run.text, {run.fontFamily, run.size, run.color}});
  for (const auto& line : composeLines(items, {200, text.align == "justify"})) line->characterBounds();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::string input(textOf({data + 1, size - 1}));
  LTOption::setStyleSheet(sheet);
  if (data[0] % 2) {
    if (LTOption::setStyleSheet(input))
      draw(LT("Level #{level}: 1000 #{diamond_icon}, 탱크", "T", {}, {{"level", 12}}));
    return 0;
  }
  draw(LT(input, "T", {"COLOR_RED"}, {{"name", LTPlain(input)}, {"sum", input, "number.diamond"}}));
  // What a player typed names nothing.
  if (LT(LTPlain("#{name}" + input), "T", {}, {{"name", "!"}}).plain().find("#{name}") != 0) std::abort();
  return 0;
}
