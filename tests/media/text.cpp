/*
 * Checks text layout from the string to the pixels. composeLines turns pieces of text and pictures
 * into lines; the tests read their breaks, widths and character bounds, or draw them with
 * drawToImage and look for ink. Heights are measured from the baseline at y 0, and characters are
 * counted as code points. The last test checks the UTF-8 functions that the others lean on.
 */
#include "base/Utf8.h"
#include "media/text/DisplayText.h"
#include "media/text/Fonts.h"
#include "tests/media/World.h"

namespace karvo {
namespace {

struct Texts : testing::Test {
  Application app;

  // The default width of a million leaves the text unwrapped, so a line ends just where the text
  // says so.
  static TextLines compose(std::string text, double width = 1e6, std::string font = "", bool isJustified = false,
                           bool isBalanced = false) {
    TextItem item = TextPiece{std::move(text), {std::move(font), 20, 0xFFFFFF}};
    return composeLines(std::span(&item, 1), {width, isJustified, isBalanced});
  }
  // The texts of the lines, "|" between them.
  static std::string wrapped(const std::string& text, double width, bool isBalanced = false) {
    std::u32string all = decodeUtf8(text), result;
    for (auto& line : compose(text, width, "", false, isBalanced)) {
      if (!result.empty()) result += U'|';
      // Blanks at a break stay with the line before them; line ends belong to no line and vanish
      // here.
      result += all.substr(line->firstCharacter(), line->characterCount());
    }
    return encodeUtf8(result);
  }
  // right and bottom are exclusive, and the area is cut to the image. An alpha of 32 or less, as
  // at the faint rim of a glyph, is not counted.
  static int inked(const Image& image, int left, int top, int right, int bottom) {
    int count = 0;
    for (int y = std::max(0, top); y < std::min(bottom, image.height); ++y) {
      for (int x = std::max(0, left); x < std::min(right, image.width); ++x) count += image.at(x, y)[3] > 32;
    }
    return count;
  }
};

TEST_F(Texts, linesBreakWhereEachScriptAllowsIt) {
  ASSERT_TRUE(Fonts::instance().isComplete());
  EXPECT_EQ(wrapped("one two three", 70), "one two |three");
  EXPECT_EQ(wrapped("one\ntwo\r\n\nthree", 1000), "one|two||three");
  // A letter is 20 wide, so five fill 100. The second line could hold されました, but then 。 would
  // begin the third, so た goes down with it.
  EXPECT_EQ(wrapped("戦車が強化されました。", 100), "戦車が強化|されまし|た。");
  EXPECT_EQ(wrapped("戦車が強化。されま", 100), "戦車が強|化。されま") << "。 never begins a line";
  EXPECT_EQ(wrapped("강화하세요 탱크를", 110), "강화하세요 |탱크를") << "Korean words stay whole";
  const std::string french = "Prêt à rouler ?";
  // One unit too narrow for the whole: moving the ? alone would do, but it stays with its word.
  EXPECT_EQ(wrapped(french, compose(french).at(0)->textWidth() - 1), "Prêt à |rouler ?");
  EXPECT_EQ(wrapped("WWWWWWWWWW", 60), "WWWW|WWWW|WW") << "a word that is too long breaks anywhere";
  // A line takes at least one letter however narrow it is, or the layout would never get on.
  EXPECT_EQ(wrapped("W", 1), "W");
  EXPECT_EQ(wrapped("", 100), "");
}

// Balancing keeps the number of greedy lines and treats each paragraph by itself. In the second
// case ten letters of 20 meet a width of 180: greedy gives nine and one, balanced five and five.
TEST_F(Texts, balancedLinesLeaveNoWordAlone) {
  struct Case {
    const char* text;
    double width;
    const char* greedy;
    const char* balanced;
  };
  for (auto& one :
       {Case{"one two three four five", 165, "one two three four |five", "one two three |four five"},
        {"戦車が強化されました", 180, "戦車が強化されまし|た", "戦車が強化|されました"},
        {"one two three four five\nsix", 165, "one two three four |five|six", "one two three |four five|six"},
        {"go WWWWWWWWWW", 60, "go |WWWW|WWWW|WW", "go |WWWW|WWWW|WW"},
        {"one two", 165, "one two", "one two"}}) {
    EXPECT_EQ(wrapped(one.text, one.width), one.greedy);
    EXPECT_EQ(wrapped(one.text, one.width, true), one.balanced);
  }
}

TEST_F(Texts, aLineMayNeedMoreGlyphsThanAreKept) {
  std::u32string text;
  for (char32_t c = U'一'; c < U'一' + 70; ++c) text += c;
  TextItem item = TextPiece{encodeUtf8(text), {"Heiti SC", 20, 0xFFFFFF}};
  auto line = composeLines(std::span(&item, 1)).at(0);
  // At 30 times the size a letter of 20 is 600 pixels wide, so the image has room for the first of
  // the 70 glyphs.
  Image image = drawToImage(*line, 600, 700, {30, 0, 0, 30, 0, 600});
  EXPECT_GT(inked(image, 0, 0, 600, 700), 1000) << "the first glyph is still there when the last is drawn";
}

TEST_F(Texts, metricsPutTheOpticalCentreInTheMiddle) {
  for (auto [text, font] :
       std::initializer_list<std::pair<const char*, const char*>>{{"H", "AlternateGothic2 BT CFF"},
                                                                  {"Ж", "ALTERNAN CFF"},
                                                                  {"国", "Heiti SC"},
                                                                  {"国", "Hiragino Kaku Gothic ProN"}}) {
    auto line = compose(text, 1e6, font).at(0);
    // At four times the size, with the middle of the ascent at 60.
    Image image = drawToImage(*line, 120, 120, {4, 0, 0, 4, 0, 60 + 2 * line->ascent()});
    int top = 0, bottom = 119;
    while (top < 119 && inked(image, 0, top, 120, top + 1) == 0) ++top;
    while (bottom > 0 && inked(image, 0, bottom, 120, bottom + 1) == 0) --bottom;
    // top and bottom are the outermost rows with ink, so the edges are top and bottom + 1: rows 30
    // to 89 give 60. The tolerance of 1.5 pixels is 0.375 units at this scale.
    EXPECT_NEAR((top + bottom + 1) / 2.0, 60, 1.5) << text;
    EXPECT_NEAR(line->textHeight(), 20, 1e-9);
  }
}

TEST_F(Texts, everyCharacterHasItsBounds) {
  auto line = compose(" 0 1 2 ").at(0);
  auto& bounds = line->characterBounds();
  ASSERT_EQ(bounds.size(), 7u);
  for (size_t i = 1; i < bounds.size(); ++i) EXPECT_NEAR(bounds[i].x, bounds[i - 1].right(), 1e-4) << i;
  EXPECT_NEAR(bounds.back().right(), line->textWidth(), 1e-4);
  EXPECT_DOUBLE_EQ(bounds[1].width, bounds[5].width) << "digits are equally wide";
  EXPECT_DOUBLE_EQ(bounds[1].y, -line->ascent());
  // Letters behind a break are counted in the whole text.
  auto lines = compose("ab cd", 25);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[1]->firstCharacter(), 3u);
}

TEST_F(Texts, justificationSpreadsAllLinesButTheLast) {
  auto lines = compose("one two three four", 90, "", true);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_NEAR(lines[0]->textWidth(), 90, 1e-3);
  EXPECT_LT(lines[1]->textWidth(), 80);
  lines = compose("戦車戦車戦車", 70, "", true);
  EXPECT_NEAR(lines[0]->textWidth(), 70, 1e-3) << "without blanks the letters are spread";
}

TEST_F(Texts, picturesStandOnTheirBaselines) {
  auto icon = box(0xFF0000, 0, 0, 10, 30);
  auto place = [&](TextBaseline baseline, bool hasText) {
    // 2 and 3 are the space before and after the picture: the H begins at 2 + 10 + 3 = 15.
    std::vector<TextItem> items{TextPicture{icon, 10, 30, baseline, 2, 3}};
    if (hasText) items.push_back(TextPiece{"H", {"", 20, 0}});
    return composeLines(items).at(0);
  };
  auto line = place(TextBaseline::IdeographicCenter, true);
  Rectangle area = line->characterBounds()[0];
  EXPECT_DOUBLE_EQ(area.x, 2);
  // The middle of the 30 high picture lies on the middle of the ascent; y grows downwards from the
  // baseline.
  EXPECT_NEAR(area.y + 15, -line->ascent() / 2, 1e-9);
  EXPECT_DOUBLE_EQ(line->lineHeight(), 30);
  EXPECT_DOUBLE_EQ(line->characterBounds()[1].x, 15);
  line = place(TextBaseline::IdeographicBottom, true);
  EXPECT_NEAR(line->characterBounds()[0].bottom(), 2.4, 1e-9);
  line = place(TextBaseline::IdeographicBottom, false);
  EXPECT_DOUBLE_EQ(line->characterBounds()[0].bottom(), 0);
  EXPECT_DOUBLE_EQ(line->textHeight(), 0);
  EXPECT_DOUBLE_EQ(line->lineHeight(), 30);
  // It is drawn with the line, and greyed with it.
  line->setFilters({ColorFilter::grey()});
  Image image = drawToImage(*line, 20, 40, {1, 0, 0, 1, 0, 35});
  // The baseline is at row 35, so the picture covers rows 5 to 34 and columns 2 to 11. Grey turns
  // pure red into 4F, or 79 of 255, in each channel.
  EXPECT_EQ(pixel(image, 7, 20), 0x4F4F4FFFu);
}

TEST_F(Texts, filtersWorkInTheOrderGiven) {
  auto line = compose("HHH").at(0);
  auto colorBeside = [&](TextFilters filters) {
    line->setFilters(std::move(filters));
    // Just left of the first stem.
    Image image = drawToImage(*line, 60, 60, {2, 0, 0, 2, 10, 40});
    // The first opaque pixel from the left is the outline where there is one, else the stem. Half
    // covered pixels are passed over, as their alpha is below 255.
    for (int x = 0; x < 30; ++x) {
      if (image.at(x, 30)[3] == 255) return pixel(image, x, 30);
    }
    return 0u;
  };
  const GlowFilter outline{0xFF0000, 1, 4, 4, 16};
  EXPECT_EQ(colorBeside({}), 0xFFFFFFFFu);
  EXPECT_EQ(colorBeside({outline}), 0xFF0000FFu);
  // Grey after the outline takes in its red; in the other order the outline is drawn later and
  // stays red.
  EXPECT_EQ(colorBeside({outline, ColorFilter::grey()}), 0x4F4F4FFFu);
  EXPECT_EQ(colorBeside({ColorFilter::grey(), outline}), 0xFF0000FFu);
}

TEST_F(Texts, aLabelAlignsItsLinesAndCutsNothing) {
  TextContent text("WIDE LINE\nj", {"", 20, 0xFFFFFF});
  text.align = "right";
  DisplayText label(text);
  ASSERT_EQ(label.lines().size(), 2u);
  EXPECT_NEAR(label.lines()[1]->x() + label.lines()[1]->textWidth(), label.lines()[0]->textWidth(), 1e-6);
  const int width = static_cast<int>(label.width()), height = static_cast<int>(std::ceil(label.lines()[1]->y())) + 6;
  Image wide = drawToImage(label, width + 20, height + 20, {1, 0, 0, 1, 10, 10});
  EXPECT_GT(inked(wide, 10, 10, width + 10, height + 10), 200);
  EXPECT_EQ(inked(wide, 0, 0, width + 20, 10) + inked(wide, 0, height + 10, width + 20, height + 20), 0);
}

TEST_F(Texts, everyLanguageHasItsGlyphs) {
  // The same characters in the forms of two regions.
  auto dots = [&](const char* font, const char* language) {
    // Must come before composing and drawing: the same text in the same font can take other forms
    // in another language.
    Fonts::instance().setLanguage(language);
    return drawToImage(*compose("直骨", 1e6, font).at(0), 50, 30, {1, 0, 0, 1, 2, 22}).pixels;
  };
  EXPECT_TRUE(dots("Hiragino Kaku Gothic ProN", "en") != dots("Heiti SC", "zh-cn"));
  EXPECT_TRUE(dots("Heiti SC", "zh-tw") != dots("Heiti SC", "zh-cn"));
  EXPECT_TRUE(dots("Hiragino Kaku Gothic ProN", "zh-tw") == dots("Hiragino Kaku Gothic ProN", "ko"));
}

TEST_F(Texts, aPlayersRightToLeftNameKeepsItsPlace) {
  auto line = compose("A שלום B").at(0);
  auto& bounds = line->characterBounds();
  ASSERT_EQ(bounds.size(), 8u);
  // Bounds are in the order of the text, not of the screen: 2 to 5 are the Hebrew letters, 7 is
  // the B.
  EXPECT_GT(bounds[2].x, bounds[5].x) << "the first Hebrew letter is the rightmost of its word";
  EXPECT_GT(bounds[7].x, bounds[2].x);
  EXPECT_NEAR(bounds[7].right(), line->textWidth(), 1e-4);
}

TEST_F(Texts, whateverPlayersTypeIsLaidOut) {
  // Letters, marks, directions, joiners, line ends and broken bytes in any order.
  const std::u32string pieces =
      U"aW  -é\u0301\u0301\u0301国。「레ש\u202E\u202Aب\u2067١\u2069\u200D\uFE0F😀👨\n\r\u2028\t\x01\uFDEF\uFFFF";
  // A fixed start gives the same 500 texts in each run, so a failure can be repeated.
  uint32_t chance = 1;
  for (int round = 0; round < 500; ++round) {
    std::string text;
    for (int i = 0; i < round % 60; ++i) {
      chance = chance * 1664525 + 1013904223;
      appendUtf8(text, pieces[(chance >> 8) % pieces.size()]);
      // One time in 16 a raw byte follows, which need not be valid UTF-8.
      if (chance >> 28 == 0) text += static_cast<char>(chance >> 16);
    }
    size_t characters = 0;
    for (auto& line : compose(text, 1 + round % 200, "", round % 2)) {
      ASSERT_TRUE(std::isfinite(line->textWidth()));
      // Lines go forward and never overlap; gaps are allowed, for line ends belong to no line.
      ASSERT_GE(line->firstCharacter(), characters);
      characters = line->firstCharacter() + line->characterCount();
      if (round % 10 == 0) drawToImage(*line, 50, 50);
    }
    ASSERT_LE(characters, decodeUtf8(text).size());
  }
}

TEST(Utf8, readsWholeCharactersAndRefusesBrokenOnes) {
  EXPECT_EQ(decodeUtf8("aé国😀"), U"aé国😀");
  EXPECT_EQ(encodeUtf8(U"aé国😀"), "aé国😀");
  // The emoji lies beyond U+FFFF and takes two units, so four characters give 5.
  EXPECT_EQ(utf16Length("aé国😀"), 5u);
  // In turn: an overlong form, a surrogate, a value past U+10FFFF, a character cut short, and a
  // byte UTF-8 never uses.
  for (const char* broken : {"\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE5\x9B", "\xFF"}) {
    EXPECT_EQ(decodeUtf8(broken).front(), char32_t{0xFFFD}) << broken;
  }
}

}  // namespace
}  // namespace karvo
