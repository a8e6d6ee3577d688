/*
 * Builds view trees from XML text and checks names, sizes, properties and reports. Layouts of the
 * program itself go through loadFromXml, which reports many mistakes and builds on; downloaded
 * ones go through loadFromDownloadedXml, which answers with true or false and adds nothing to the
 * screen when it refuses. The template helpers work a step earlier, on the XML nodes, so their
 * changes have to be made before the views are built.
 */
#include "tests/ui/Fixture.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImageText.h"

namespace karvo {
namespace {

// Holds the names a layout may give as callback. onTap is the one known here, so onNothing is
// reported and dispose makes a downloaded layout fail.
struct Screen : UISprite {
  const Handlers& handlers() const override {
    static const Handlers table{{"onTap", &Screen::onTap}};
    return table;
  }
  void onTap() {}
};

class LayoutTest : public UITest {
 protected:
  std::shared_ptr<Screen> build(std::string_view text) {
    auto screen = make<Screen>();
    UIViewFactory::instace().loadFromXml(*screen, parseXml(text));
    return screen;
  }
};

TEST_F(LayoutTest, BuildsFromTheLeavesUp) {
  auto screen = build(R"(<view name="main" isPop="true">
      <view type="vector" name="box"><view type="vector" name="a" layout="west" x="10" width="100" height="20"/>
        <view type="vector" name="a" layout="west" x="200" width="50"/>
        <view type="vector" name="c" x="900" width="50" rect="false"/></view>
      <template name="t"><view type="vector" name="row"/></template>
      <view type="layout" name="wide" wide="true"/><view type="sprite" name="high" high="true"/>
      <view type="sprite2d" name="pop" dialog="true" layer="front" visible="False" param1="x" touchhelper="true"
        touchhelperparam="3" alpha="0.5" rect="fasle" serialno="7" fullscreen="true"/></view>)");
  EXPECT_TRUE(screen->isPop && screen->haveCallbackFuncs);
  // The width comes from the children: the second a ends at 200 + 50 = 250. The child c would end
  // at 950, but its rect="false" keeps it out.
  EXPECT_EQ(screen->at("box").width(), 250);
  EXPECT_TRUE(screen->child("box/a1"));
  EXPECT_TRUE(screen->child("wide"));
  // The wide variant is built in this window and the high one is not. A template is a pattern to
  // copy and does not become a view by itself.
  EXPECT_FALSE(screen->child("high") || screen->child("row"));
  auto& pop = screen->at<UIViewContainer2D>("pop");
  EXPECT_EQ(pop.layer, 5u);
  EXPECT_TRUE(pop.visible()) << "only the exact text hides";
  EXPECT_EQ(UIView::paramAs<std::string>(pop.param1), "x");
  EXPECT_EQ(pop.touchHelperParam, 3);
  EXPECT_TRUE(pop.useVisibility());
  EXPECT_EQ(pop.serialNO, 7u);
  EXPECT_EQ(pop.rect(), (Rectangle{0, 0, 1280, 720}));
  // The streamed text is evaluated only on failure, so reports[0] is read only when there is an
  // entry.
  EXPECT_TRUE(reports.empty()) << reports[0];
}

TEST_F(LayoutTest, ImageTextsCanBePlainOnes) {
  constexpr auto layout = R"(<view name="main"><view type="imagetext" name="a"/></view>)";
  EXPECT_TRUE(build(layout)->child<UIImageText>("a"));
  window->use3DFont = false;
  auto plain = build(layout);
  EXPECT_TRUE(plain->child<UIText>("a") && !plain->child<UIImageText>("a"));
}

TEST_F(LayoutTest, ReportsWhatItDoesNotKnow) {
  auto screen = build(R"(<view name="main"><view type="robot" name="a"/>
      <view type="vector" name="b" callback="onNothing"/><view type="vector" name="c" callback="onTap" layout="up"/></view>)");
  // The view of unknown type is left out. An unknown callback or layout is reported, but its view
  // is still built.
  EXPECT_EQ(screen->children().size(), 2u);
  ASSERT_EQ(reports.size(), 3u);
  EXPECT_EQ(reports[0], "[UIViewFactory] [loadFromXml] unknown type. robot of a in the layout main");
  EXPECT_NE(reports[1].find("onNothing"), std::string::npos);
  EXPECT_EQ(reports[2], "[UIView] [setLayoutBorder] unknown layout type:up");
  EXPECT_THROW(build(R"(<view name="main"><view type="vector"/></view>)"), std::invalid_argument);
  EXPECT_THROW(UIViewFactory(), std::logic_error) << "the replacer of pictures is one for all";
}

TEST_F(LayoutTest, DownloadedLayoutsMayNotReachBeyondTheirScreen) {
  struct Case {
    std::string view;
    bool isGood;
  };
  std::string deep = "<view name='x' type='vector'/>", many;
  // Wrapping 40 times makes 41 nested views, while many holds 3000 side by side. Both are refused
  // for their amount, though no single view carries a bad value.
  for (int i = 0; i < 40; ++i) deep = "<view name='x' type='vector'>" + deep + "</view>";
  for (int i = 0; i < 3000; ++i) many += "<view name='x' type='vector'/>";
  const Case cases[] = {
      {"<view name='a' type='vector' callback='onTap'/>", true},
      {"<view name='a' type='vector' callback='dispose'/>", false},
      {"<view name='a' type='vector' filename='frame.png'/>", true},
      {"<view name='a' type='vector' filename='assets/ui/a.png'/>", true},
      {"<view name='a' type='vector' filename='https://host/a.png'/>", true},
      {"<view name='a' type='vector' filename='../secret.png'/>", false},
      {"<view name='a' type='vector' filename='/etc/passwd'/>", false},
      {"<view name='a' type='vector' filename='localdata/KEY'/>", false},
      {"<view name='a' type='vector' filename='file:///etc/passwd'/>", false},
      {"<view name='a' type='vector' showcnt='0'/>", false},
      {"<view name='a' type='vector' showcnt='3'/>", true},
      {"<view name='a' type='vector' width='1e300'/>", false},
      {"<view type='vector'/>", false},
      {"<view name='a' type='button2d'/>", false},
      {deep, false},
      {many, false},
  };
  for (auto& one : cases) {
    auto screen = make<Screen>();
    auto layout = parseXml("<view name='sale'>" + one.view + "</view>");
    EXPECT_EQ(UIViewFactory::instace().loadFromDownloadedXml(*screen, layout), one.isGood) << one.view.substr(0, 80);
    // A refused layout must leave the screen empty, with no part already added.
    EXPECT_EQ(screen->children().size(), one.isGood ? 1u : 0u);
  }
}

// Every kind of view, with whatever a broken or hostile file may say in its attributes.
TEST_F(LayoutTest, NoValueInADownloadedLayoutBreaksTheBuild) {
  const char* names[] = {
      "width",    "height",           "x",        "y",        "alpha", "align",    "text",   "filename",   "tiled",
      "rotate",

      "sliceL",   "sliceR",           "sliceT",   "cut",      "cutx",  "showtime", "looped", "validrange", "ltSize",
      "ltText",   "wordWrap",         "vstretch", "fontsize", "color", "min",      "max",    "value",      "imagelayer",
      "maxchars", "touchhelperparam", "layout",   "mode",     "info",

      "isicon",   "fullscreen"};
  const char* values[] = {"",     "0",   "-1",   "1e5",   "-999999",  "0.0001", "nan",    "true",
                          "text", "T26", "#{x}", "onTap", "\xFF\xFE", "999999", "center", "default"};
  uint32_t chance = 1;
  // The fixed start gives the same row of numbers in every run, so a failure can be repeated. The
  // product wraps at 32 bits, which is defined for unsigned values, and the division drops the low
  // bits, the least random ones of such a generator. The first draw is 1015568748 / 65536 = 15496,
  // taken modulo the length of the list.
  auto pick = [&](auto& list) { return list[(chance = chance * 1664525 + 1013904223) / 65536 % std::size(list)]; };
  std::vector<std::string> kinds{"vector", "sprite", "sprite2d"};
  for (auto& kind : widgetKinds()) kinds.emplace_back(kind.type);
  int built = 0;
  for (int round = 0; round < 40; ++round) {
    for (auto& kind : kinds) {
      auto layout = std::make_shared<XmlNode>("view");
      layout->set("name", "sale");
      for (auto* name : {"default", "background", "stick", "slider_bar", "slider_button", "content"}) {
        auto element = std::make_shared<XmlNode>("view");
        element->set("name", name);
        // The first of the six names finds the layout still empty and becomes the widget under
        // test. The other five become image2d children of it.
        element->set("type", layout->children.empty() ? kind : "image2d");
        element->set("callback", "onTap");
        for (int i = 0; i < 6; ++i) element->set(pick(names), pick(values));
        (layout->children.empty() ? layout : layout->children[0])->children.push_back(element);
      }
      auto screen = make<Screen>();
      built += UIViewFactory::instace().loadFromDownloadedXml(*screen, layout);
      if (screen->children().empty()) continue;
      window->addChild(screen);
      frame();
      tap(5, 5);
      screen->removeFromParent(true);
      frame();
    }
  }
  // Guards against a run that passes because nearly every layout was refused before anything was
  // built.
  EXPECT_GT(built, 100);
}

TEST_F(LayoutTest, TemplatesAreCopiedIn) {
  auto layout = parseXml(R"(<view name="main"><view name="list" type="vector"/>
      <template name="rows"><view name="row" type="vector"/><view name="end" type="vector"/></template></view>)");
  auto row = getTemplate(layout, "rows");
  for (auto* x : {"1", "2"}) {
    // The same node is changed and added twice. The first entry in the list still has x = 1
    // afterwards, so addTemplate has to copy the node and not link it.
    row->set("x", x);
    addTemplate(row, layout, "list");
  }
  addTemplates(getTemplates(layout, "rows"), layout);
  addTemplate(row, layout, "nowhere");
  EXPECT_EQ(findView(layout, "list")->children.size(), 2u);
  EXPECT_EQ(findView(layout, "list")->children[0]->get("x"), "1");
  EXPECT_TRUE(findView(layout, "end"));
  EXPECT_FALSE(getTemplate(layout, "list") || getTemplates(layout, "none"));

  auto screen = make<Screen>();
  UIViewFactory::instace().loadFromXml(*screen, layout);
  // Both copies in list are called row; the second is renamed to row1 when the views are built.
  EXPECT_EQ(screen->at("list/row1").x(), 2);
}

TEST_F(LayoutTest, EveryCallGivesAFreshTree) {
  auto first = XMLResourcesBase::getXMLByName(XMLResourcesBase::VERSION);
  // Writes into the tree just received; the next call has to give the unchanged text again.
  first->set("text", "changed");
  EXPECT_EQ(XMLResourcesBase::getXMLByName(XMLResourcesBase::VERSION)->get("text"), "Version ");
  EXPECT_THROW(XMLResourcesBase::getXMLByName("none"), std::runtime_error);
}

}  // namespace
}  // namespace karvo
