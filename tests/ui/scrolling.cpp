/*
 * Tests the scrolling widgets from outside: bars, scroll-bar views, sliders, lists and long texts
 * are built from XML, touched through the window's input and compared by where their items stand
 * and which handlers ran. The helpers of ScrollTest build a widget, swipe over it frame by frame
 * and wait until its scroller rests. Taps are collected as names in a string that takeTaps() hands
 * over. Pixel values follow from the widget's size, the number of items in sight and the fact that
 * a drag moves nothing until the finger has gone ten units.
 */
#include "tests/ui/Widgets.h"
#include "ui/display/UIImage.h"
#include "ui/widgets/UILongList2D.h"
#include "ui/widgets/UIScrollBar.h"
#include "ui/widgets/UIScrollBar2D.h"
#include "ui/widgets/UIScrollBarView.h"
#include "ui/widgets/UISlider.h"
#include "ui/widgets/UITextArea2D.h"

namespace karvo {
namespace {

class ScrollTest : public WidgetTest {
 protected:
  // Names run from "a" on and match the serial numbers, so a tap record such as "b c " also tells
  // the places. With more than 26 items the names would leave the alphabet.
  static std::string items(const std::string& type, int count, const std::string& more = "") {
    std::string views;
    for (int i = 0; i < count; ++i) {
      views += fmt::format(R"(<view type="{}" name="{}" serialno="{}" width="80" height="80" callback="onTap" {}/>)",
                           type, static_cast<char>('a' + i), i, more);
    }
    return views;
  }
  void buildBar(const std::string& attributes, const std::string& inside) {
    build(fmt::format(R"(<view type="scrollbar" name="bar" width="500" height="80" {}>{}</view>)", attributes, inside));
  }
  void buildView(const std::string& attributes, const std::string& inside) {
    build(fmt::format(R"(<view type="scrollbarview" name="list" width="300" height="300" {}>{}</view>)", attributes,
                      inside));
  }
  // A drag of that length at a steady pace, in frames of 20 ms; the finger rests before it is lifted when slow.
  void swipe(Point2D from, Point2D way, int frames, bool isSlow) {
    pressAt(from.x, from.y);
    for (int i = 1; i <= frames; ++i) {
      move(from.x + way.x * i / frames, from.y + way.y * i / frames);
      frame(0.02);
    }
    // Eight frames without movement let the speed die down, so the release ends the drag without a
    // flick.
    for (int i = 0; isSlow && i < 8; ++i) frame(0.02);
    releaseAt(from.x + way.x, from.y + way.y);
  }
  void rest(const Scroller& scroller) {
    // At most 200 frames, or four seconds, so a list that does not stop cannot hang the test.
    for (int i = 0; i < 200 && !scroller.isStopped(); ++i) frame(0.02);
  }
  // Gives the centres in the order of the children, which need not be the order on screen, and
  // skips children that are not items, such as page points. Rounding to thousandths allows an
  // exact comparison.
  std::vector<double> centers(const ScrollRow& row) {
    std::vector<double> at;
    for (auto& child : row.children()) {
      if (dynamic_cast<ScrollItem*>(child.get())) at.push_back(std::round(child->centerX() * 1000) / 1000);
    }
    return at;
  }
};

TEST_F(ScrollTest, FixedMenuBar) {
  buildBar(R"(showcnt="5" scrollable="false")", items("scrollbarbutton", 5));
  auto& bar = at<UIScrollBar>("bar");
  bar.setToPage(2);
  frame();
  // Five buttons share 500 pixels, so each gets 100 and the first centre is at 50. With scrolling
  // off, neither setToPage() nor the swipe below may change that.
  EXPECT_EQ(centers(bar), (std::vector<double>{50, 150, 250, 350, 450}));
  swipe({250, 40}, {-200, 0}, 5, false);
  EXPECT_EQ(centers(bar)[0], 50);
  takeTaps();
  for (double x : centers(bar)) tap(x, 40);
  EXPECT_EQ(takeTaps(), "a b c d e ");
}

TEST_F(ScrollTest, CarouselSelectsWhatComesToTheCentre) {
  buildBar(R"(showcnt="5" buttontype="scrollbutton")", items("scrollbarscrollbutton", 7));
  auto& bar = at<UIScrollBar>("bar");
  // Any of the seven buttons can come to the centre, so the bar moves over six places of 100.
  EXPECT_EQ(bar.scroller().horizontal().max, 600);
  EXPECT_EQ(bar.getCenterButton()->name(), "a");

  struct Case {
    double distance;
    int frames;
    bool isSlow;
    std::string taps;
  };
  for (auto& [distance, frames, isSlow, taps] :
       {Case{-70, 10, true, "b "}, Case{-30, 2, false, "c "}, Case{-30, 10, true, ""}, Case{60, 2, false, "b "}}) {
    swipe({250, 40}, {distance, 0}, frames, isSlow);
    rest(bar.scroller());
    EXPECT_EQ(takeTaps(), taps) << distance;
  }

  // A tap two places to the right throws the bar there, and only the arrival calls the handler.
  tap(450, 40);
  // The bar has only set off, so the handler must not have run yet.
  EXPECT_EQ(takeTaps(), "");
  rest(bar.scroller());
  EXPECT_EQ(takeTaps(), "d ");
  tap(250, 40);
  rest(bar.scroller());
  EXPECT_EQ(takeTaps(), "") << "it is there already";

  EXPECT_EQ(bar.getCenterButton()->prevButton()->name(), "c");
  EXPECT_EQ(bar.getButton("g")->nextButton(), nullptr);
  bar.next();
  rest(bar.scroller());
  EXPECT_EQ(takeTaps(), "e ");
  bar.setToPage(6);
  bar.next();
  // There is no page after the sixth, so next() starts no movement.
  EXPECT_TRUE(bar.isStopped());

  // A dialog takes the touch away: the selected button comes back.
  pressAt(250, 40);
  dragTo(350, 40);
  dragTo(360, 40);
  // Drops the touch without a release, so the bar has to find its way back by itself.
  input->clear();
  rest(bar.scroller());
  EXPECT_EQ(bar.getCenterButton()->name(), "g");
}

TEST_F(ScrollTest, BarButtonsFireOnlyAtRest) {
  buildBar(R"(showcnt="5")", items("scrollbarbutton", 7));
  auto& bar = at<UIScrollBar>("bar");
  bar.throwToPage(3);
  frame(0.1);
  // The bar is still on its way, so this tap stops it and must not reach the button under the
  // finger.
  tap(250, 40);
  EXPECT_EQ(takeTaps(), "");
  rest(bar.scroller());
  EXPECT_TRUE(bar.isAtDestPage()) << "the tap stopped it between two pages";
  tap(250, 40);
  EXPECT_EQ(takeTaps(), "b ");
  // The finger goes far enough to begin a drag, which takes the tap away from the button although
  // the bar hardly moves.
  swipe({250, 40}, {-15, 0}, 2, false);
  EXPECT_EQ(takeTaps(), "");
}

TEST_F(ScrollTest, PagesHoldSeveralItems) {
  struct Case {
    const char* attributes;
    int count;
    double first, max;
  };
  // With three to a page, seven items make three pages of 300, so the maximum is 600, and the
  // first page is centred with its first item at 150. An interval of 120 is stretched to 125 so
  // that four places fill the 500 pixels, which gives 6 * 125 = 750. Without pages the items stand
  // 20 apart: the first centre is 20 + 40 = 60, and 20 + 6 * 100 - 500 leaves 120.
  for (auto& [attributes, count, first, max] :
       {Case{R"(showcnt="5" havecnt="3")", 7, 150, 600}, Case{R"(showcnt="5" firstlastoffset="2")", 7, 150, 200},
        Case{R"(interval="120")", 7, 250, 750}, Case{R"(noPages="true" offset="20")", 6, 60, 120}}) {
    buildBar(attributes, items("scrollbarbutton", count));
    EXPECT_EQ(centers(at<UIScrollBar>("bar"))[0], first) << attributes;
    EXPECT_EQ(at<UIScrollBar>("bar").scroller().horizontal().max, max) << attributes;
  }
  buildBar(R"(showcnt="5")", "");
  // An empty bar must put up with a swipe and then has no centre button to offer.
  swipe({250, 40}, {-70, 0}, 5, true);
  EXPECT_FALSE(at<UIScrollBar>("bar").getCenterButton());
  EXPECT_THROW(buildBar(R"(showcnt="5" firstlastoffset="1")", items("scrollbarbutton", 2)), std::invalid_argument);
}

TEST_F(ScrollTest, APageArrivesThoughTheWindowChangesItsSize) {
  buildBar(R"(showcnt="1")", items("scrollbarbutton", 3));
  auto& bar = at<UIScrollBar>("bar");
  bar.throwToPage(1);
  frame(0.1);
  // The size changes in the middle of the throw, so the pixel position of the page is no longer
  // the one it was aimed at. The checks therefore ask the axis and the bar for their present
  // values and allow one pixel for rounding.
  window->screenAdapt(2, 2);
  rest(bar.scroller());
  const auto& axis = bar.scroller().horizontal();
  EXPECT_NEAR(axis.position, axis.pagePos(), 1);
  EXPECT_NEAR(bar.at("b").centerX(), bar.width() / 2, 1);
}

TEST_F(ScrollTest, PagePointsFollow) {
  buildBar(R"(showcnt="1" pagepointinterval="20")",
           items("scrollbarbutton", 3) +
               R"(<view type="image" name="on" info="currentpagepoint" filename="1" y="70" width="10" height="10"/>
                  <view type="image" name="off" info="alternatepagepoint" filename="2" y="70" width="10" height="10"/>)");
  auto& bar = at<UIScrollBar>("bar");
  // The two images serve as patterns: they leave the bar, and numbered copies take their place,
  // one of each kind for every page.
  EXPECT_FALSE(bar.child("on") || bar.child("off"));
  // Three points 20 apart are centred on 250, which puts them at 230, 250 and 270.
  EXPECT_EQ(bar.at("alternatePagePoint0").centerX(), 230);
  EXPECT_EQ(bar.at("currentPagePoint2").centerX(), 270);
  EXPECT_EQ(bar.at("currentPagePoint2").y(), 70);
  // One digit for each page, with 1 where the point of the current page is shown.
  auto current = [&] {
    std::string shown;
    for (int i = 0; i < 3; ++i) shown += bar.at("currentPagePoint" + std::to_string(i)).visible() ? '1' : '0';
    return shown;
  };
  EXPECT_EQ(current(), "100");
  bar.setToPage(1);
  frame();
  EXPECT_EQ(current(), "010");
  bar.setHavePage(false);
  EXPECT_EQ(current(), "000");
}

// ---- Scroll-bar view

TEST_F(ScrollTest, RowsWithoutPages) {
  buildView(R"(looped="false" noPages="true" offset="20" info="horizontal")",
            R"(<view type="scrollbarsprite" name="a" serialno="1" width="100" height="80"/>
               <view type="scrollbarsprite" name="b" serialno="0" width="100" height="80"/>
               <view type="scrollbarsprite" name="c" serialno="2" width="100" height="80"/>)");
  auto& list = at<UIScrollBarView>("list");
  // The serial number decides the place, while the list of children keeps the order of the XML.
  // "b" comes first at 20 + 50 = 70, then "a" at 190 and "c" at 310.
  EXPECT_EQ(centers(list), (std::vector<double>{190, 70, 310}));
  // The row is 20 + 3 * 120 = 380 long, and 80 of that does not fit into 300.
  EXPECT_EQ(list.offsetX(), 380);
  EXPECT_EQ(list.scroller().horizontal().max, 80);
  swipe({150, 40}, {-60, 0}, 10, true);
  EXPECT_EQ(list.scroller().horizontal().position, 48) << "the drag began after two steps of 6";
  EXPECT_EQ(centers(list)[1], 22);

  buildView(R"(info="diagonal")", items("scrollbarsprite", 3));
  swipe({150, 40}, {-100, -100}, 5, false);
  // With "diagonal" the swipe moves nothing, so the first item stays at half its width.
  EXPECT_EQ(centers(at<UIScrollBarView>("list"))[0], 40);
}

TEST_F(ScrollTest, RingBringsTheFirstItemInBehindTheLast) {
  buildView(R"(showcnt="1" buttontype="scrollbutton")", items("scrollbarsprite", 3));
  auto& ring = at<UIScrollBarView>("list");
  ring.setToPage(2);
  frame();
  // The last item fills the window, and to its right there is nothing until the ring brings the
  // first one round.
  EXPECT_EQ(centers(ring), (std::vector<double>{-450, -150, 150}));
  swipe({200, 150}, {-160, 0}, 8, true);
  EXPECT_LT(ring.scroller().horizontal().position, 300) << "wrapped";
  // The page index must go on naming the item in the centre after the wrap as well.
  EXPECT_EQ(ring.getCenterView(), ring.views()[static_cast<size_t>(ring.horizontalPageIndex())]);
  rest(ring.scroller());
  EXPECT_FALSE(takeTaps().empty());

  // By program: a jump of 150 pixels, one place on, and back to the page in the time of the way left.
  buildView(R"(showcnt="1")", items("scrollbarsprite", 3));
  auto& banner = at<UIScrollBarView>("list");
  banner.throwHorizontally(-1);
  EXPECT_EQ(banner.scroller().horizontal().position, 150);
  // The order on screen is now "b", "c", "a": the first item has moved behind the last.
  EXPECT_EQ(centers(banner), (std::vector<double>{600, 0, 300}));
  int frames = 0;
  for (; !banner.isStopped(); ++frames) frame(0.01);
  // Half a page is left, and at half a second for a whole page that takes 0.25 seconds, or 25
  // frames of 10 ms.
  EXPECT_NEAR(frames, 25, 1);
  EXPECT_EQ(centers(banner), (std::vector<double>{750, 150, 450}));
}

// As promotions do it: what is seen becomes the first item, and the next one slides in.
TEST_F(ScrollTest, RingIsAdvancedByProgram) {
  buildView(R"(showcnt="1" buttontype="scrollbutton")", items("scrollbarsprite", 3));
  auto& ring = at<UIScrollBarView>("list");
  for (auto next : {"b ", "c ", "a ", "b "}) {
    const uint32_t seen = ring.getCenterView()->serialNO;
    // Renumbers the ring so that the seen item gets 0: with 1 in sight, the numbers 0, 1, 2 become
    // 2, 0, 1. The 3 is added first because the subtraction is unsigned; 0 - 1 would wrap to
    // 4294967295, which leaves 0 and not 2 when divided by 3.
    for (auto* item : ring.views()) item->serialNO = (item->serialNO + 3 - seen) % 3;
    // Must follow the new numbers, since it puts the items in their order; the seen one is then
    // page 0 and the next one page 1.
    ring.finishAddButtons();
    EXPECT_EQ(ring.getCenterView()->serialNO, 0u);
    ring.throwToPage(1);
    rest(ring.scroller());
    EXPECT_EQ(takeTaps(), next);
  }
}

TEST_F(ScrollTest, DynamicListsWaitAndVerticalOnesScrollDown) {
  buildView(R"(info="vertical" showcnt="3" isDynamic="true" looped="false" buttontype="scrollbutton")", "");
  auto& list = at<UIScrollBarView>("list");
  // A dynamic list stays without views until its rows have been added and process() is called.
  EXPECT_TRUE(list.views().empty());
  for (uint32_t i = 0; i < 5; ++i) {
    auto row = add<UIScrollBarSprite>(list, "row", {0, 0, 300, 100});
    row->serialNO = i;
  }
  list.isDynamic = false;
  list.process();
  frame();
  // Rows are 100 high and the first is centred in the 300 at 150, so the fifth is at 150 + 4 * 100
  // = 550.
  EXPECT_EQ(list.views()[4]->centerY(), 550);
  list.next();
  rest(list.scroller());
  EXPECT_EQ(list.getCenterView(), list.views()[1]);
  EXPECT_EQ(list.scroller().vertical().position, 100);
  EXPECT_TRUE(list.isAtDestPage());
}

TEST_F(ScrollTest, SliderShowsWhereTheListStands) {
  buildView(R"(info="vertical" noPages="true" looped="false")", items("scrollbarsprite", 10));
  screen->addChild([&] {
    auto slider = make<UISlider>();
    UIViewFactory::instace().loadFromXml(*slider, parseXml(R"(<view name="s" info="vertical" style="border_style"
        width="10" height="200"><view type="sliderbar" name="slider_bar" width="10" height="200"/>
        <view type="sliderbutton" name="slider_button" width="10" height="20"/></view>)"));
    return slider;
  }());
  auto& list = at<UIScrollBarView>("list");
  auto& slider = at<UISlider>("s");
  list.boundWith(slider);
  // The button shows the share in sight: 200 * 300 / 800 = 75, in place of the 20 given in the
  // XML.
  EXPECT_EQ(slider.sliderButton()->height(), 75) << "300 of 800";
  list.scroller().setVerticalScrollPosition(250);
  frame();
  EXPECT_NEAR(slider.percent(), 0.5, 1e-9);
  // Half of the way the button has left, which is 200 - 75 = 125.
  EXPECT_EQ(slider.sliderButton()->y(), 62.5);
  slider.info = "none";
  // The slider needs a direction to be bound, and "none" is not one.
  EXPECT_THROW(list.boundWith(slider), std::invalid_argument);
}

// ---- Lists on the display list

TEST_F(ScrollTest, ListOfRowsThatAreButtons) {
  build(R"(<view type="scrollbar2d" name="l" x="100" y="100"><view type="sprite2d" name="content"/></view>)");
  auto& list = at<UIScrollBar2D>("l");
  list.init(300, 200);
  std::vector<std::shared_ptr<UIView>> rows;
  for (int i = 0; i < 10; ++i) {
    auto row = make<UIButton2D>();
    row->setName("row" + std::to_string(i));
    row->callbackFuncName = "onTap";
    row->setDefault();
    // Ten rows of 50 make a content of 500, of which 200 are in sight; hence the maximum of 300.
    row->initRect({0, i * 50.0, 300, 50}, true);
    list.addList(row);
    rows.push_back(row);
  }
  EXPECT_EQ(list.scroller().vertical().max, 300);
  // The list starts at 100, so this is 75 inside it, in the row that spans 50 to 100.
  tap(150, 175);
  EXPECT_EQ(takeTaps(), "row1 ");
  sounds.clear();
  swipe({150, 175}, {0, -30}, 4, true);
  EXPECT_EQ(takeTaps(), "") << "the finger that moves the list taps none of its rows";
  EXPECT_TRUE(sounds.empty());
  // Each of the four steps is 7.5, so the drag begins after two of them and only the other 15 move
  // the content.
  EXPECT_EQ(list.content()->y(), -15);
  EXPECT_EQ(rows[1]->group2D().y(), 50) << "only the content moves";

  list.moveToHead();
  list.moveContent(-(list.content()->height() - list.height()));
  frame();
  EXPECT_EQ(list.content()->y(), -300);
  // Row 5 ends at 300, exactly on the upper edge, and is no longer drawn. Only its display group
  // is hidden; the row's own visible flag stays as the program set it.
  EXPECT_FALSE(rows[5]->group2D().isVisible());
  EXPECT_TRUE(rows[6]->group2D().isVisible());
  EXPECT_TRUE(rows[5]->visible());
  // Content position 199 + 300 = 499, the last unit of the last row.
  tap(150, 299);
  EXPECT_EQ(takeTaps(), "row9 ");
  list.removeList(rows[9].get());
  EXPECT_EQ(list.scroller().vertical().max, 250);

  list.moveToHead();
  list.scrollable = false;
  swipe({150, 175}, {0, -45}, 4, false);
  EXPECT_EQ(list.content()->y(), 0);
  // With scrolling off no drag takes over, so the button that was pressed still gets its tap.
  EXPECT_EQ(takeTaps(), "row1 ");
}

TEST_F(ScrollTest, OnlyTheRowsInSightExist) {
  build(R"(<view type="longlist2d" name="l"><view type="sprite2d" name="content"/></view>)");
  auto& list = at<UILongList2D>("l");
  list.init(300, 200);
  int made = 0;
  std::map<UIView*, size_t> shown;
  // Reads the range of entries that have a row now, and checks on the way that every row stands at
  // the place of its entry and can be found by it. It needs at least one row, because the ends of
  // an empty set must not be read.
  const auto entries = [&] {
    std::set<size_t> all;
    for (const auto& row : list.content()->children()) {
      const size_t entry = shown.at(row.get());
      EXPECT_EQ(row->y(), 3 + 50.0 * entry);
      EXPECT_EQ(list.row(entry), row.get());
      all.insert(entry);
    }
    return fmt::format("{}-{}", *all.begin(), *all.rbegin());
  };
  list.setRows({.count = 200,
                .pitch = 50,
                .top = 3,
                .create =
                    [&] {
                      ++made;
                      auto row = make<UIViewContainer2D>();
                      row->setName("row");
                      row->initRect({0, 0, 300, 47}, true);
                      return row;
                    },
                .show = [&](UIView& row, size_t entry) { shown[&row] = entry; }});
  // The space above the first row counts too: 3 + 10,000 - 200 = 9803.
  EXPECT_EQ(list.scroller().vertical().max, 3 + 200 * 50 - 200);
  EXPECT_EQ(entries(), "0-9") << "four fit, and three beyond each end";

  swipe({150, 190}, {0, -180}, 9, true);
  list.scroller().setVerticalScrollPosition(1003);
  // (1003 - 3) / 50 = 20 is the first entry in sight; three before it and ten rows in all give 17
  // to 26. The range changes within the call, while what is visible is checked after a frame.
  EXPECT_EQ(entries(), "17-26");
  frame();
  EXPECT_TRUE(list.row(20)->group2D().isVisible());
  EXPECT_FALSE(list.row(19)->group2D().isVisible());
  list.scroller().setVerticalScrollPosition(903);
  EXPECT_EQ(entries(), "15-24");
  list.moveToEntry(199);
  // No entries follow the last one, so the ten rows are taken from before it.
  EXPECT_EQ(entries(), "190-199");
  EXPECT_EQ(list.content()->y(), -9803) << "the last full view";
  EXPECT_EQ(made, 10) << "rows that left come back";

  shown.clear();
  list.renew(195);
  list.renew(3);
  // Entry 195 has a row and is shown again; entry 3 has none, so renewing it does nothing.
  EXPECT_EQ(shown.size(), 1u);
  list.setCount(6);
  // Also fills the map cleared above, without which entries() would not find its rows.
  list.renewAll();
  EXPECT_EQ(entries(), "0-5");
  // Six entries are 3 + 6 * 50 = 303 high, so the old position is pulled back to 303 - 200 = 103.
  EXPECT_EQ(list.content()->y(), -103);
  list.setCount(0);
  // An empty list has no height at all, not even the 3 above the first row.
  EXPECT_EQ(list.content()->height(), 0);
  EXPECT_EQ(list.rowCount(), 0u);
}

TEST_F(ScrollTest, WheelReachesAListInsideADialog) {
  build(R"(<view type="sprite2d" name="d" width="400" height="400">
      <view type="scrollbar2d" name="l"><view type="sprite2d" name="content" width="300" height="1000"/></view></view>)");
  auto& list = at<UIScrollBar2D>("d/l");
  list.init(300, 200);
  input->onWheel({100, 100, -3});
  rest(list.scroller());
  // Three steps of 36 units each; a negative wheel value moves towards the end of the list.
  EXPECT_EQ(list.content()->y(), -108);
}

// ---- Long texts

class TextAreaTest : public ScrollTest {
 protected:
  TextAreaTest() {
    // The texts are added before init(), so the area starts with a filled list. Both share the
    // list, and later changes to it show only after updateText().
    build(R"(<view type="textArea2d" name="t" width="300" height="200"/>)");
    for (int i = 0; i < 50; ++i) text->add(message());
    at<UITextArea2D>("t").init(300, 200, text);
  }
  static RichItemPtr message() {
    auto paragraph = std::make_shared<RichParagraph>();
    paragraph->add(TextPiece{"A message", {"", 20, 0xFFFFFF}});
    auto item = std::make_shared<RichItem>();
    item->add(paragraph);
    return item;
  }
  // The item at the top of the window.
  RichItemPtr seen() {
    auto* shown = at<UITextArea2D>("t").content();
    for (auto& line : shown->lines()) {
      // The first line whose lower edge lies below the top of the window; the one unit keeps a
      // line that has just about left from counting.
      if (line.y + line.height > shown->scroll() + 1) return line.item;
    }
    return nullptr;
  }
  RichListPtr text = std::make_shared<RichList>();
};

TEST_F(TextAreaTest, KeepsTheReadersPlace) {
  auto& area = at<UITextArea2D>("t");
  EXPECT_TRUE(area.isAtFront());
  const auto first = seen();
  text->insert(0, message());
  // The reader is at the front, so nothing is shifted and the new message takes the top.
  EXPECT_EQ(area.updateText(), 0);
  EXPECT_EQ(seen(), text->items()[0]) << "who reads the newest sees the next";
  EXPECT_NE(seen(), first);

  area.scroller().setVerticalScrollPosition(500);
  const auto reading = seen();
  text->insert(0, message());
  // A message inserted above the reader moves the position by its height, and updateText() returns
  // that shift.
  EXPECT_GT(area.updateText(), 10);
  EXPECT_EQ(seen(), reading);
  // The oldest message lies at the end, below the reader, so its removal must not move the page.
  text->remove(text->items().back());
  area.updateText();
  EXPECT_EQ(seen(), reading);
  // Near the top, where more goes than lies above the reader.
  area.scroller().setVerticalScrollPosition(100);
  for (int i = 0; i < 20; ++i) text->remove(text->items().back());
  area.updateText();
  EXPECT_EQ(area.scroller().verticalScrollPosition(), 100);

  // The finger is still down when the jump comes, and it must not hold the text back.
  pressAt(10, 10);
  area.moveToHead();
  EXPECT_TRUE(area.isAtFront() && area.scroller().isStopped());
  EXPECT_EQ(area.content()->scroll(), 0);
}

TEST_F(TextAreaTest, GivesPastItsEndsAndLetsGoUnderADialog) {
  auto& area = at<UITextArea2D>("t");
  area.setMouseEnabled(true);
  pressAt(10, 10);
  dragTo(10, 30);
  dragTo(10, 80);
  // The drag began at 30, so the finger pulls 50 past the front, and a share of 0.33 gives 16.5.
  EXPECT_NEAR(area.content()->y(), 50 * 0.33, 1e-9);
  EXPECT_TRUE(area.content()->isTouchable());
  auto dialog = make<UIViewContainer2D>();
  dialog->setName("dialog");
  dialog->layer = UIViewManager::DIALOG_LAYER;
  // The dialog opens while the finger is still down and no release follows, so the area has to let
  // go and return to its edge by itself.
  manager->createThisDialog(dialog);
  rest(area.scroller());
  EXPECT_EQ(area.content()->y(), 0);
  EXPECT_FALSE(area.content()->isTouchable()) << "its links would hear the tap that closes the dialog";
}

}  // namespace
}  // namespace karvo
