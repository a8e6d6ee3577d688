/*
 * Builds text widgets from small layouts, gives them texts and measures the lines, sprites and
 * glyphs that come out. One fixture supplies styled runs and access to the laid out lines; the
 * fixtures for timers and painted numbers build on it with their own helpers. Expected places are
 * worked out from a stage of 1280 by 720. Setting a text lays it out at once, while fading, and
 * the changes checked after a call of frame(), need that frame to pass.
 */
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "media/text/TextLine.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/ui/Widgets.h"
#include "ui/EmbedImageResources.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImageNumber2D.h"
#include "ui/display/UIImageText.h"
#include "ui/display/UISimpleImageText.h"
#include "ui/display/UITextFade.h"
#include "ui/widgets/UIInputText.h"

namespace karvo {
namespace {

class TextTest : public WidgetTest {
 protected:
  // The whole text is one run of size 20, line breaks included. An empty align leaves the choice
  // to the widget's own layout.
  StyledText run(const std::string& text, const std::string& align = "") {
    StyledText styled;
    styled.runs.emplace_back();
    styled.runs[0].text = text;
    styled.runs[0].size = 20;
    styled.align = align;
    return styled;
  }
  // Throws if there is no such child or it is no TextLine. A new layout replaces the lines, so the
  // reference is good only until the text changes.
  static TextLine& line(UIText& text, size_t index = 0) {
    return dynamic_cast<TextLine&>(*text.container().children().at(index));
  }
};

TEST_F(TextTest, TakesItsSizeFromTheTextAndKeepsItsAnchor) {
  build(R"(<view type="text" name="t" layout="east" x="10"/>)");
  auto& text = at<UIText>("t");
  text.setFormat("", 20, "#D10700");
  text.setText("Karvo");
  const double width = text.width();
  // The widget is wider than its line by half a line height, a quarter on either side.
  EXPECT_NEAR(width, line(text).textWidth() + line(text).lineHeight() / 2, 1e-9);
  // Anchored east at an offset of 10, the right edge stays at 1280 - 10 = 1270, and a longer text
  // grows to the left.
  EXPECT_EQ(text.x() + width, 1270);
  text.setText("Karvo, the longer text");
  EXPECT_GT(text.width(), width);
  EXPECT_EQ(text.x() + text.width(), 1270);
  text.clear();
  // Without a text the widget shrinks to its anchor point: 1270 across and the middle, 720 / 2 =
  // 360, down.
  EXPECT_EQ(text.rect(), (Rectangle{1270, 360, 0, 0}));
  EXPECT_EQ(text.numLines(), 0u);
}

TEST_F(TextTest, UnchangedTextsAreNotLaidOutAgain) {
  build(R"(<view type="text" name="t"/>)");
  auto& text = at<UIText>("t");
  text.setFormat("", 20, "#FFFFFF");
  text.setPattern("0123:");
  // Each character of the pattern stands between blanks.
  EXPECT_EQ(text.patternText(), " 0 1 2 3 : ");
  text.setText("1:23");
  // Holding the line keeps its address from being used for a new one, so comparing pointers tells
  // whether the text was laid out again.
  const auto first = text.container().children().at(0);
  text.setText("1:23");
  EXPECT_EQ(text.container().children().at(0), first);
  // The string stays the same, but wrapping may break it differently, so the next setText must not
  // be skipped.
  text.setWordWrap(true);
  text.setText("1:23");
  EXPECT_NE(text.container().children().at(0), first) << "what changes the lines counts";
}

TEST_F(TextTest, BoxesSqueezeAndStretch) {
  build(R"(<view type="text" name="t" width="100" height="90" vstretch="true" align="westnorth" wordWrap="true"/>)");
  auto& text = at<UIText>("t");
  // The empty text goes first on purpose: there are no lines to share the height among, and the
  // stretching that follows must still come out right.
  text.setText(run(""));
  EXPECT_EQ(text.numLines(), 0u);
  text.setText(run("one\ntwo"));
  EXPECT_EQ(text.textHeight(), 90) << "an empty text has not spoilt the spacing";
  ASSERT_EQ(text.numLines(), 2u);
  // Stretched over 90, two lines stand more than 40 apart, twice their size of 20.
  EXPECT_GT(line(text, 1).y() - line(text).y(), 40);
  EXPECT_LT(line(text, 1).y(), 90);

  // Without vstretch, two lines of size 20 are too high for a box of 30 and are moved together
  // until they fit it exactly.
  build(R"(<view type="text" name="t" width="100" height="30"/>)");
  auto& low = at<UIText>("t");
  low.setText(run("one\ntwo"));
  EXPECT_EQ(low.textHeight(), 30);
  low.setText(run("one"));
  EXPECT_LT(low.textHeight(), 25) << "the lowered spacing stays";
}

TEST_F(TextTest, RunsAlignAcrossAndLayoutsDown) {
  build(R"(<view type="text" name="t" width="300" height="100" align="westnorth"/>
           <view type="text" name="right" width="300" height="100" align="eastsouth"/>)");
  auto& text = at<UIText>("t");
  // The run's own "center" wins over the west of the layout, which still decides the height. The
  // middle of the line lies at 300 / 2 = 150.
  text.setText(run("middle", "center"));
  EXPECT_NEAR(line(text).x() + line(text).textWidth() / 2, 150, 1e-9);
  EXPECT_LT(line(text).y(), 40);
  auto& right = at<UIText>("right");
  right.setText(run("right"));
  // A line at the right keeps a quarter of its height from the edge, the same margin that widens a
  // widget sized by its text.
  EXPECT_NEAR(line(right).x() + line(right).textWidth(), 300 - line(right).lineHeight() / 4, 1e-9);
  EXPECT_GT(line(right).y(), 80);
  // An unknown alignment is reported and does not throw.
  right.setTextAlign("up");
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_EQ(reports[0], "[UIText] [setTextAlign] unknown align type:up");
}

TEST_F(TextTest, OldFontsAreLifted) {
  // Builds the widget anew for each measurement, so no layout made with or without the corrections
  // is carried over.
  auto top = [&](const char* font, const char* words) {
    build(R"(<view type="text" name="t"/>)");
    auto styled = run(words);
    styled.runs[0].fontFamily = font;
    at<UIText>("t").setText(styled);
    return line(at<UIText>("t")).y();
  };
  struct Case {
    const char *font, *words;
    bool isLifted;
  };
  // The lift depends on the font and on the words: one family is lifted for digits but not for
  // letters, another for letters, and the rest stay.
  for (auto& [font, words, isLifted] :
       {Case{"Heiti SC", "12", true}, Case{"Heiti SC", "Tank", false}, Case{"ALTERNAN CFF", "Tank", true},
        Case{"Apple SD Gothic Neo", "12", false}, Case{"", "12", false}}) {
    // Measured before FontCorrections exists in the application, then again with it. A line counts
    // as lifted if it moves up by more than one pixel.
    const double now = top(font, words);
    app.create<FontCorrections>();
    EXPECT_EQ(top(font, words) < now - 1, isLifted) << font << words;
    // Dropped again, or the next case would take its first measurement with the corrections in
    // place.
    app.drop<FontCorrections>();
  }
}

TEST_F(TextTest, GreyOnlyWhereColourful) {
  build(R"(<view type="text" name="plain"/><view type="text" name="t" colorfull="true" outline="0x27250E"/>)");
  for (auto name : {"plain", "t"}) {
    at<UIText>(name).setText(run("x"));
    at<UIText>(name).setDisable(true);
  }
  // Without colorfull, disabling adds no filter.
  EXPECT_TRUE(line(at<UIText>("plain")).filters().empty());
  auto kinds = [&] {
    std::string names;
    // The filter's index picks its letter: 0 gives o, 1 gives s and 2 gives d. The string thus
    // shows both which filters there are and their order.
    for (auto& filter : line(at<UIText>("t")).filters()) names += "osd"[filter.index()];
    return names;
  };
  EXPECT_EQ(kinds(), "do");
  at<UIText>("t").setShadow(ShadowFilter{});
  EXPECT_EQ(kinds(), "ods");
  // Only the d goes; outline and shadow outlast the disabling.
  at<UIText>("t").setDisable(false);
  EXPECT_EQ(kinds(), "os");
}

TEST_F(TextTest, TapsCallTheHandler) {
  build(R"(<view type="text" name="t" x="200" y="200" width="100" height="30" callback="onTap"/>
           <view type="text" name="idle" width="100" height="30"/>)");
  tap(250, 210);
  // Hits the idle text, which has no callback: neither a tap nor a sound comes of it.
  tap(10, 10);
  EXPECT_EQ(takeTaps(), "t ");
  EXPECT_EQ(sounds, std::vector<std::string>{"clicked"});
  // The text ends at x = 300. A finger let go at 349 still counts as a tap, one at 351 does not,
  // so the slack is about 50 pixels.
  for (auto& [x, taps] : {std::pair{349, "t "}, std::pair{351, ""}}) {
    pressAt(250, 210);
    dragTo(x, 210);
    releaseAt(x, 210);
    EXPECT_EQ(takeTaps(), taps) << x;
  }
}

TEST_F(TextTest, InputIsHeldToItsPattern) {
  build(R"(<view type="inputtext" name="input" width="200" height="30"/>)");
  auto& widget = at<UIInputText>("input");
  // Letters, then at most one digit: "tank7" fits, and an x after the 7 does not.
  widget.inputLimitReg = "[a-z]*[0-9]?";
  widget.textField().type("tank7");
  widget.textField().type("x");
  EXPECT_EQ(widget.textField().text(), "tank7");
  widget.textField().setText("panzer");
  // Gives the widget a frame with the new text before the bad key. Going back to the last typed
  // text would bring up "tank7" instead.
  frame();
  widget.textField().type("-");
  EXPECT_EQ(widget.textField().text(), "panzer") << "what the screen set stays";
}

TEST_F(TextTest, LayoutTextsNameStylesAndAmounts) {
  build(R"(<view type="text" name="t" text="Earned #{diamond} by #{subtext}" ltSize="T26" ltColor="COLOR_WHITE"
             ltDiamond="1250" ltSubText="you" ltSubSize="T40"/>)");
  auto& text = at<UIText>("t");
  // The amount isn't spelled out in the text: a single character, U+FDEF, holds its place, while
  // the other placeholder is replaced by its words.
  EXPECT_EQ(text.text(), "Earned \uFDEF by you");
  EXPECT_TRUE(text.xml());
  EXPECT_GE(line(text).textHeight(), 40) << "the part in T40 is the tallest";
  // A plain text can't be made an input by its attribute; the layout fails to build.
  EXPECT_THROW(build(R"(<view type="text" name="t" isinput="true"/>)"), std::invalid_argument);
}

// ---- On the GPU

TEST_F(TextTest, ImageTextIsASprite) {
  build(R"(<view type="imagetext" name="t" x="10" y="20" width="100" height="30" textlayer="55"/>)");
  auto& text = at<UIImageText>("t");
  text.setText(run("Karvo"));
  // The lines are not part of the display tree; what is seen is the sprite, which takes its area
  // and layer from the layout.
  EXPECT_EQ(text.container().parent(), nullptr);
  EXPECT_EQ(text.sprite2D()->area(), (Rectangle{10, 20, 100, 30}));
  EXPECT_EQ(text.sprite2D()->layer(), 55u);
  EXPECT_EQ(text.sprite2D()->frameWidth(), 100);
  text.setVisible(false);
  // The sprite follows the view's visibility with the next frame.
  frame();
  EXPECT_FALSE(text.sprite2D()->visible());
}

class TimerTest : public TextTest {
 protected:
  // Timers made here share format and pattern, which lets them share one texture. The border says
  // from which edges the offset of 100 is measured.
  std::shared_ptr<UISimpleImageText> timer(const std::string& name, uint32_t border) {
    auto text = make<UISimpleImageText>();
    text->setName(name);
    text->setFormat("", 30, "#FFFFFF");
    text->setPattern("0123456789:?");
    text->layoutBorder = border;
    screen->addChild(text);
    text->setAlignPointX(100);
    return text;
  }
  static std::string frames(const UISimpleImageText& text) {
    // A visible glyph takes seven characters, four decimals and a blank, as long as its value is
    // below 10; a hidden one takes two. The tests cut the string by these widths.
    std::string all;
    for (auto& glyph : text.glyphs()) all += glyph->visible() ? fmt::format("{:.4f} ", glyph->uMultipy().z) : "- ";
    return all;
  }
};

TEST_F(TimerTest, ATickChangesOneGlyph) {
  build("");
  auto one = timer("one", UIView::WEST_BORDER | UIView::NORTH_BORDER);
  one->setText("12:04");
  const auto sprites = one->glyphs();
  const auto texture = sprites[0]->diffuseMap();
  // Serves as a marker: while the width is still 1, nobody has drawn the texture again.
  texture->setSize(1, 1);  // whoever draws it anew changes its size
  const std::string before = frames(*one);
  const auto places = sprites[4]->area();
  one->setText("12:05");
  frame();
  EXPECT_EQ(one->glyphs(), sprites);
  EXPECT_EQ(texture->width(), 1u) << "nothing is drawn";
  // Four glyphs of seven characters make 28, so "12:0" is unchanged and the difference lies in the
  // last digit.
  EXPECT_EQ(frames(*one).substr(0, 28), before.substr(0, 28));
  EXPECT_NE(frames(*one), before);
  EXPECT_EQ(sprites[4]->x(), places.x);
  // The four glyphs not needed are hidden and kept for a longer text.
  one->setText("1");
  EXPECT_EQ(frames(*one).substr(7), "- - - - ");

  // A second one shares the texture, and keeps it when the first goes.
  auto two = timer("two", UIView::EAST_BORDER | UIView::NORTH_BORDER);
  two->setText("10");
  EXPECT_EQ(two->glyphs()[0]->diffuseMap(), texture);
  one->removeFromParent(true);
  EXPECT_EQ(texture->width(), 1u);
  const auto last = two->glyphs()[1]->area();
  // Measured from the east, the last glyph ends near 1280 - 100 = 1180.
  EXPECT_NEAR(last.right(), 1280 - 100, 3);
  two->removeFromParent(true);
  // Both pointers must go before the graveyard is emptied, as they would keep the timers alive.
  // The width of 0 shows that the texture's contents went with the last user.
  two = one = nullptr;
  Graveyard::empty();
  EXPECT_EQ(texture->width(), 0u);
}

TEST_F(TimerTest, IsDrawnAnewForAnotherScreen) {
  build("");
  auto text = timer("t", UIView::WEST_BORDER | UIView::NORTH_BORDER);
  text->setText("12:04");
  const auto small = text->glyphs()[0]->area();
  window->onResized(2560, 1440);
  // Zoom 2 on a window twice as large: the glyphs have to be drawn at double size, and not
  // stretched from the small texture, which would leave frameWidth behind width.
  window->screenAdapt(2, 2);
  frame();
  EXPECT_NEAR(text->glyphs()[0]->width(), 2 * small.width, 2);
  EXPECT_EQ(text->glyphs()[0]->width(), text->glyphs()[0]->frameWidth()) << "texel by texel";
}

// ---- Fading

TEST_F(TextTest, FadingTextHoldsAndGoes) {
  build(R"(<view type="textfade" name="t"/>)");
  auto& text = at<UITextFade>("t");
  text.setText(run("first"));
  // Makes 0.3 s. With the 0.15 s below, the first text is 0.45 s old and the alpha still 1; the
  // next 0.1 s takes away 0.4, as a fade of a quarter of a second does. Had the second text
  // started a hold of its own, it would be only 0.25 s old by then.
  for (int i = 0; i < 3; ++i) frame(0.1);
  text.setText(run("second"));
  EXPECT_EQ(text.alpha(), 1);
  frame(0.15);
  EXPECT_EQ(text.alpha(), 1);
  frame(0.1);
  EXPECT_NEAR(text.alpha(), 0.6, 1e-9) << "the hold of the first counts on";
  frame(0.2);
  EXPECT_TRUE(text.visible());
  // The fade has run out in the frame before; hiding the widget takes one more.
  frame(0.01);
  EXPECT_FALSE(text.visible());
  text.isDisable = true;
  text.setText(run("third"));
  EXPECT_FALSE(text.visible());
}

TEST_F(TextTest, MessagesStackAndFade) {
  build(R"(<view type="textcontainer" name="c" width="600" height="200" line="3" autosize="center" filename="1"/>)");
  auto& container = at<UITextContainer>("c");
  auto shown = [&] {
    std::vector<std::pair<double, std::string>> lines;
    for (auto& child : container.children()) {
      auto* text = dynamic_cast<UIText*>(child.get());
      if (text && text->visible()) lines.emplace_back(text->y(), text->text());
    }
    // Lines are used again, so the order of the children says nothing about what stands above
    // what; sorting by y gives the order on the screen.
    std::sort(lines.begin(), lines.end());
    std::string all;
    for (auto& line : lines) all += line.second;
    return all;
  };
  // There is room for three lines, so the fourth message pushes out the oldest.
  for (auto text : {"a", "b", "c", "d"}) container.addText(run(text));
  EXPECT_EQ(shown(), "bcd");
  frame(0.5);
  container.addText(run("e"));
  // The first messages are now 0.81 s old and begin to fade, but are still visible; "e" is only
  // 0.31 s old.
  frame(0.31);
  EXPECT_EQ(shown(), "cde");
  frame(0.25);
  frame(0.01);
  EXPECT_EQ(shown(), "e") << "gone a quarter of a second after 0.8 s";
  // Three lines and the background, although five messages have been shown.
  EXPECT_EQ(container.children().size(), 4u) << "lines are used again";

  // A message with a key has no end of its own: it outlasts 2 s, far more than the others get,
  // until it is removed by that key.
  container.addText(run("stays"), "key");
  frame(2);
  frame(0.01);
  EXPECT_EQ(shown(), "stays");
  EXPECT_TRUE(container.at<UIImage>("backGround").visible());
  container.removeText("key");
  EXPECT_EQ(shown(), "");
  // The background goes with the last message, without waiting for a frame.
  EXPECT_FALSE(container.at<UIImage>("backGround").visible());
}

// ---- Painted numbers

class NumberTest : public TextTest {
 protected:
  // Writes blank pictures of known sizes, as only the bounds are compared, and then gives the
  // application a Files that looks in this folder. The other two paths don't exist, so nothing
  // else can be found.
  NumberTest() {
    const std::pair<const char*, Image> pictures[] = {
        {"Fund_Small_Icon", {24, 24}},  {"Number_Small_1", {10, 20}},    {"Number_Small_2", {12, 20}},
        {"Number_Small_5", {12, 20}},   {"Number_Small_0", {12, 20}},    {"Number_Small_Comma", {6, 20}},
        {"Number_Small_Add", {12, 12}}, {"Number_Small_Slash", {8, 20}},
    };
    for (auto& [name, image] : pictures) {
      writeFile(folder / "assets/embedded" / (std::string(name) + ".png"), encodePng(image));
    }
    app.own<Files>(std::make_unique<Files>(folder, "/nonexistent", "/nonexistent"));
  }

  static std::vector<Rectangle> places(const DisplayGroup& number) {
    std::vector<Rectangle> areas;
    for (auto& child : number.children()) areas.push_back(child->bounds());
    return areas;
  }
  // Built before the constructor's body runs, which already writes into it.
  const TemporaryFolder folder;
};

TEST_F(NumberTest, GlyphsOverlapByTwoBesideTheIcon) {
  UIImageNumber2DBase number;
  // The icon is 24 wide and the digits begin 3 after it, at 27. Each glyph then starts 2 before
  // the end of the last: 27 + 10 - 2 = 35, 35 + 6 - 2 = 39. Being 20 high, they sit at (24 - 20) /
  // 2 = 2.
  number.setNum("1,250", "fund", "small", "normal");
  EXPECT_EQ(places(number),
            (std::vector<Rectangle>{
                {0, 0, 24, 24}, {27, 2, 10, 20}, {35, 2, 6, 20}, {39, 2, 12, 20}, {49, 2, 12, 20}, {59, 2, 12, 20}}));
  // Without a mode the icon follows the number: the digits end at 8 + 12 = 20, and 3 more make 23.
  number.setNum("12", "fund", "small");
  EXPECT_EQ(places(number), (std::vector<Rectangle>{{23, 0, 24, 24}, {0, 2, 10, 20}, {8, 2, 12, 20}}));
  // With no icon the first glyph sets the height to centre on. The plus is 12 high, so the digits
  // start at (12 - 20) / 2 = -4.
  number.setNum("+10", "fund", "small", "none");
  EXPECT_EQ(places(number), (std::vector<Rectangle>{{0, 0, 12, 12}, {10, -4, 10, 20}, {18, -4, 12, 20}}));
  number.setNum("10", "fund", "small", "only");
  EXPECT_EQ(places(number), (std::vector<Rectangle>{{0, 0, 24, 24}}));
  number.setNum("1/2", "planx", "small", "normal");
  EXPECT_EQ(places(number).size(), 3u) << "an unknown icon is left out";
}

}  // namespace
}  // namespace karvo
