/*
 * Tests rich text lists and the editable text field. For RichTexts, items go into a shared list,
 * compose() turns them into lines, and only then are lines, heights and taps checked. Fields puts
 * one field on the stage and sends it text, keys and presses, running a frame after each so that
 * the effect can be read. The last test feeds patterns to the character filter alone, without a
 * stage.
 */
#include "media/text/RichText.h"
#include "media/text/TextField.h"
#include "tests/media/World.h"

namespace karvo {
namespace {

TextPiece piece(std::string text) { return {std::move(text), {"", 20, 0xFFFFFF}}; }

RichItemPtr row(const std::string& id, const std::string& text, double paddingTop = 0) {
  auto paragraph = std::make_shared<RichParagraph>();
  paragraph->add(piece(text));
  // The 30 is the height of a line, which the positions expected below are built on.
  paragraph->setStyle({"left", 30, 0, 0});
  auto item = std::make_shared<RichItem>();
  item->id = id;
  item->paddingTop = paddingTop;
  item->add(paragraph);
  return item;
}

class RichTexts : public MediaWorld {
 protected:
  // Must stand before text, which is built from it.
  RichListPtr list = std::make_shared<RichList>();
  std::shared_ptr<RichText> text = std::make_shared<RichText>(150, list);

  void tap(double x, double y) {
    stage.inject(PointerEvent{PointerPhase::Down, 0, x, y, true});
    stage.inject(PointerEvent{PointerPhase::Up, 0, x, y, true});
    // Press and release go in together and are handled by this one frame.
    stage.runFrame();
  }
};

TEST_F(RichTexts, readsItsLinesBackWithTheirItems) {
  list->add(row("7", "one two three four five", 10));
  list->add(row("8", "six"));
  text->compose();
  std::string seen;
  for (auto& line : text->lines()) seen += fmt::format("{}@{}+{} ", line.item->id, line.y, line.height);
  // Padding 10 puts the first line at 10. Item 7 wraps into two lines of 30 at width 150, so item
  // 8 starts at 70 and the whole is 100 high.
  EXPECT_EQ(seen, "7@10+30 7@40+30 8@70+30 ");
  EXPECT_DOUBLE_EQ(text->contentHeight(), 100);
  list->insert(0, row("9", "new"));
  EXPECT_EQ(text->lines().size(), 3u) << "changes wait for compose";
  text->compose();
  EXPECT_EQ(text->lines().front().item->id, "9");
  // The list is 9, 7, 8 here. Item 7 goes, and the replacement at index 1 then takes the place of
  // 8, which leaves two lines.
  list->remove(list->items()[1]);
  list->replace(1, row("10", "last"));
  text->compose();
  ASSERT_EQ(text->lines().size(), 2u);
  EXPECT_EQ(text->lines()[1].item->id, "10");
}

TEST_F(RichTexts, laysOutOnlyWhatChanged) {
  for (int i = 0; i < 3; ++i) list->add(row(std::to_string(i), "text"));
  text->compose();
  // Goes down from the text to its content, to the item at this index and to its first line. The
  // pointer returned keeps that line alive, so a newly built one cannot land at the same address
  // and pass for the old.
  auto firstLine = [&](size_t index) {
    auto& content = static_cast<DisplayGroup&>(*text->children()[0]);
    return static_cast<DisplayGroup&>(*content.children()[index]).children()[0];
  };
  auto kept = firstLine(0), changed = firstLine(1);
  // The change is made deep inside an item, without telling the list. compose() has to notice it
  // and still leave item 0 alone.
  list->items()[1]->paragraphs()[0]->add(piece(" more"));
  text->compose();
  EXPECT_EQ(firstLine(0), kept);
  EXPECT_NE(firstLine(1), changed);
}

TEST_F(RichTexts, linksAndPicturesTakeTaps) {
  stage.display().add(text);
  std::string taps;
  auto paragraph = std::make_shared<RichParagraph>();
  auto flag = box(0xFF0000, 0, 0, 48, 36);
  paragraph->add(piece("plain "));
  paragraph->add(piece("link"), [&] { taps += "link "; });
  // Inserted in front of the two pieces already added, so the order is flag, plain, link. The
  // three taps below follow it, and the one on plain has no handler and adds nothing.
  paragraph->insert(0, TextPicture{flag, 48, 36, TextBaseline::IdeographicCenter, 0, 7}, [&] { taps += "flag "; });
  auto item = std::make_shared<RichItem>();
  item->add(paragraph);
  list->add(item);
  text->compose();
  stage.runFrame();
  EXPECT_EQ(pixel(stage.picture(), 20, 20), 0xFF0000FFu);
  tap(20, 20);
  tap(70, 20);
  tap(115, 20);
  EXPECT_EQ(taps, "flag link ");
  // Rolled out of sight, the link is gone from there too.
  text->setVisibleHeight(10);
  // The text is shifted up by 25 and only 10 of its height is shown, so the tap at 30 falls below
  // the visible part.
  text->setScroll(25);
  tap(115, 30);
  EXPECT_EQ(taps, "flag link ");
  paragraph->removePicture(*flag);
  text->setScroll(0);
  text->compose();
  tap(20, 20);
  EXPECT_EQ(taps, "flag link ");
}

TEST_F(RichTexts, scrollStaysWithinTheText) {
  text->setVisibleHeight(50);
  for (int i = 0; i < 4; ++i) list->add(row("", "row"));
  text->compose();
  text->setScroll(1000);
  // Four rows of 30 make 120, and with 50 visible at most 70 can be scrolled. With the rows gone
  // the limit drops to 0, and compose() has to pull the scroll back.
  EXPECT_DOUBLE_EQ(text->scroll(), 70);
  list->removeAll();
  text->compose();
  EXPECT_DOUBLE_EQ(text->scroll(), 0);
}

class Fields : public MediaWorld {
 protected:
  std::shared_ptr<TextField> field = std::make_shared<TextField>();
  int changes = 0;
  // Declared last and so destroyed first: the subscription ends before changes and field go.
  Handle hook = field->signalChange.add([this] { ++changes; });

  void SetUp() override {
    field->setSize(180, 40);
    field->setPosition(10, 10);
    stage.display().add(field);
  }
  void type(std::string_view text) {
    stage.injectText(text);
    stage.runFrame();
  }
  // Sends the press and the release of one key, then lets a frame handle both.
  void key(int code) {
    stage.inject(KeyEvent{code, true, false});
    stage.inject(KeyEvent{code, false, false});
    stage.runFrame();
  }
};

TEST_F(Fields, withoutASizeTheBoxGrowsWithTheText) {
  TextField free;
  const double empty = free.boxWidth();
  EXPECT_TRUE(free.hitTest({empty / 2, free.boxHeight() / 2})) << "an empty one can be touched";
  free.setText("Commander");
  EXPECT_GT(free.boxWidth(), 2 * empty);
}

TEST_F(Fields, aPressGivesTheFocusAndPutsTheCaretThere) {
  field->setText("abcd");
  type("x");
  EXPECT_EQ(field->text(), "abcd") << "not without the focus";
  // The field starts at x = 10, so 12 is just inside its left edge, before the first letter.
  stage.inject(PointerEvent{PointerPhase::Down, 0, 12, 30, true});
  stage.runFrame();
  EXPECT_TRUE(field->hasFocus());
  EXPECT_EQ(field->caret(), 0u);
  type("x国");
  EXPECT_EQ(field->text(), "x国abcd");
  // Both characters came in one go and count as one change. Neither setText() nor the typing
  // without focus added to it.
  EXPECT_EQ(changes, 1);
  // The field covers 10 to 190 and 10 to 50, so this press is outside and takes the focus away.
  stage.inject(PointerEvent{PointerPhase::Down, 0, 195, 95, true});
  stage.runFrame();
  EXPECT_FALSE(field->hasFocus());
}

TEST_F(Fields, keysEditAndStayFromTheGame) {
  std::vector<int> heard;
  Handle keys =
      stage.signalKey.add([&](const KeyEvent& event) { heard.push_back(event.isDown ? event.code : -event.code); });
  int submitted = 0;
  Handle submit = field->signalSubmit.add([&] { ++submitted; });
  field->setText("hello");
  field->focus();
  // Step by step: Backspace leaves "hell", Home and Delete leave "ell", Right passes the e, and
  // the dash makes "e-ll". The W adds nothing, since letters come in as text and not as keys.
  key(Key::Backspace);
  key(Key::Home);
  key(Key::Delete);
  key(Key::Right);
  type("-");
  key('W');
  key(Key::Enter);
  EXPECT_EQ(field->text(), "e-ll");
  EXPECT_EQ(submitted, 1);
  field->select(0, 4);
  type("new");
  EXPECT_EQ(field->text(), "new");
  key(Key::Escape);
  EXPECT_FALSE(field->hasFocus());
  EXPECT_TRUE(heard.empty()) << "not even the release of the key that ended the typing";
  // Pressed without focus, so the game hears it. The next press comes with focus and is kept from
  // it, but one release must still get through, or the game would think the key held for good.
  stage.inject(KeyEvent{'W', true, false});
  stage.runFrame();
  field->focus();
  stage.inject(KeyEvent{'W', true, true});
  stage.inject(KeyEvent{'W', false, false});
  stage.runFrame();
  EXPECT_EQ(heard, (std::vector<int>{'W', -'W'})) << "what was held before is let go";
}

TEST_F(Fields, takesOnlyWhatIsAllowedAndFits) {
  field->restrict = "A-Z0-9";
  field->maxChars = 4;
  field->focus();
  type("aB-1c2D3");
  // Filtering comes before counting: a, the dash and c drop out, which leaves "B12D3", and that is
  // cut to 4.
  EXPECT_EQ(field->text(), "B12D");
  field->restrict.reset();
  field->select(3, 4);
  // The selected D would make room for one unit, but this character takes two in UTF-16: 3 + 2 is
  // over 4. Refused input must not delete the selection either.
  type("😀");
  EXPECT_EQ(field->text(), "B12D") << "it counts as two";
  type("\n\t");
  EXPECT_EQ(field->text(), "B12D");
  field->setEditable(false);
  EXPECT_FALSE(field->hasFocus());
}

TEST_F(Fields, unfinishedCharactersAreSeenAndNotYetPartOfTheText) {
  field->setText("ab");
  field->focus();
  field->select(1, 1);
  auto picture = [&] {
    // Always the same distance from the clock, so that a blinking caret is no reason for two
    // pictures to differ.
    field->blink(clock.milliseconds() + 600);
    return drawToImage(*field, 180, 40).pixels;
  };
  const Bytes before = picture();
  field->compose("ㅎ");
  const Bytes composing = picture();
  EXPECT_TRUE(composing != before);
  EXPECT_EQ(field->text(), "ab");
  field->compose("하");
  EXPECT_TRUE(picture() != composing);
  // The finished text takes the place of the unfinished character at the caret, between a and b.
  type("하");
  EXPECT_EQ(field->text(), "a하b");
  field->select(0, 3);
  field->compose("ㄱ");
  EXPECT_EQ(field->text(), "") << "what was selected makes room";
  // Setting the text drops the unfinished character, and the picture is the first one again.
  field->setText("ab");
  EXPECT_TRUE(picture() == before);
  field->compose("한");
  stage.inject(PointerEvent{PointerPhase::Down, 0, 195, 95, true});
  stage.runFrame();
  EXPECT_EQ(field->text(), "ab한") << "whoever leaves the field has written it";
}

TEST_F(Fields, aPasswordIsNeverShown) {
  field->setText("secret");
  stage.runFrame();
  Image plain = stage.picture();
  field->setPassword(true);
  stage.runFrame();
  Image hidden = stage.picture();
  // The same number of letters, but other ones: the picture must not depend on which letters they
  // are.
  field->setText("SECRET");
  stage.runFrame();
  EXPECT_TRUE(hidden.pixels != plain.pixels);
  EXPECT_TRUE(hidden.pixels == stage.picture().pixels);
}

TEST_F(Fields, aFieldThatDiesLetsTheFocusGo) {
  field->focus();
  // The tree, the subscription and this fixture let go of the field one after another, so it dies
  // at the last reset. The stage must not keep it as its focus, or the typing below would reach a
  // dead field.
  field->removeFromParent();
  hook.reset();
  field.reset();
  EXPECT_EQ(stage.focus(), nullptr);
  type("x");
}

TEST(Restrict, readsTheRangeSyntax) {
  struct Case {
    const char* pattern;
    const char32_t* allowed;
    const char32_t* refused;
  };
  // A caret switches to refusing what follows, and at the very start everything else is allowed. A
  // backslash takes the next character as it is, and a dash at the end stands for itself. In "_-
  // +" the range would run backwards, so its characters count singly. Refused samples for a-z
  // include the direct neighbours of both ends.
  for (auto& [pattern, allowed, refused] : std::initializer_list<Case>{
           {"a-z", U"amz", U"A`{-"},
           {"", U"", U"a "},
           {"^a-z", U"A1", U"az"},
           {"A-Z^Q", U"AZ", U"Qa"},
           {"a\\-z", U"a-z", U"b"},
           {"\\^\\\\", U"^\\", U"a"},
           {"x-", U"x-", U"y"},
           {"_- +", U"_- +", U"A0\"?"},
           {"·\u4E00-\u9FBF", U"·国", U"aあ"},
       }) {
    for (auto* c = allowed; *c; ++c)
      EXPECT_TRUE(isCharacterAllowed(pattern, *c)) << pattern << " " << static_cast<uint32_t>(*c);
    for (auto* c = refused; *c; ++c)
      EXPECT_FALSE(isCharacterAllowed(pattern, *c)) << pattern << " " << static_cast<uint32_t>(*c);
  }
}

}  // namespace
}  // namespace karvo
