/*
 * Checks the two kinds of pictures: those cut from an atlas and drawn as sprites, and those of the
 * display list with their slices and masks. Layouts are built from XML, and the resulting areas
 * are compared with numbers worked out by hand. For the first kind the sprite shows a change after
 * the next frame. The second kind takes its picture from a resource lent by a view above it, so
 * that has to be there before the layout is loaded.
 */
#include "ui/display/UIImage.h"

#include "base/Reports.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Group.h"
#include "media/display/DisplayShape.h"
#include "media/display/Picture.h"
#include "tests/ui/Widgets.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIMask2D.h"

namespace karvo {
namespace {

using ImageTest = WidgetTest;

TEST_F(ImageTest, CutFromTheNearestAtlas) {
  build(R"(<view type="image" name="i" x="10" y="20" filename="1"/>
           <view type="image" name="big" filename="1" width="100" height="100" useVisibility="true" imagelayer="40"/>
           <view type="image" name="tiled" filename="1" width="128" height="16" tiled="true"/>)");
  auto& image = at<UIImage>("i");
  // Without a size in the layout the picture takes that of its frame, 64 by 32.
  EXPECT_EQ(image.rect(), (Rectangle{10, 20, 64, 32}));
  EXPECT_EQ(image.sprite2D()->area(), (Rectangle{10, 20, 64, 32}));
  EXPECT_EQ(image.sprite2D()->layer(), 70u);
  EXPECT_EQ(at<UIImage>("big").sprite2D()->layer(), 41u) << "one above, for its alpha";
  // 128 units hold the 64 wide frame twice, so the texture runs twice as far.
  EXPECT_EQ(at<UIImage>("tiled").sprite2D()->uMultipy().x, 2 * image.sprite2D()->uMultipy().x);
  EXPECT_EQ(image.sprite2D()->parent(), screen->group3D().get());

  // The same frames are now offered by the screen as well, which is closer to the image than the
  // window and therefore wins.
  screen->addAtlasTextureRes(atlas, "near.png", 0, 50);
  EXPECT_EQ(image.getAtlasTextureResource("1"), screen->atlasTextureResourceVector[0]);
  image.setFrame("2");
  frame();
  EXPECT_EQ(image.sprite2D()->area(), (Rectangle{10, 20, 64, 32}));
  // Frame "2" begins at 64 in an atlas 512 wide, so its offset is 0.125.
  EXPECT_EQ(image.sprite2D()->uMultipy().z, 64.0F / 512);

  image.removeFromParent();
  EXPECT_FALSE(image.sprite2D());
}

TEST_F(ImageTest, PercentAndProportions) {
  build(R"(<view type="image" name="i" filename="1" width="60" height="60" saveratio="true"/>
           <view type="image" name="bar" filename="1" width="200" height="20"/>)");
  // The frame is twice as wide as high: 60 units of width allow 30 of height, and the 30 left over
  // are split above and below.
  EXPECT_EQ(at<UIImage>("i").sprite2D()->area(), (Rectangle{0, 15, 60, 30}));
  auto& bar = at<UIImage>("bar");
  bar.setWidthPercent(0.25);
  frame();
  EXPECT_EQ(bar.sprite2D()->width(), 50);
  // The share is kept between 0.001 and 1, so even zero leaves a sliver.
  for (auto& [set, got] : {std::pair{0.0, 0.001}, std::pair{1.5, 1.0}}) {
    bar.setWidthPercent(set);
    EXPECT_EQ(bar.widthPercent(), got);
  }
  frame();
  // 2 is cut to 1, which is the value already drawn, so nothing has to be updated.
  bar.setWidthPercent(2);
  EXPECT_FALSE(bar.needUpdatePrimitive());
}

TEST_F(ImageTest, CoversTheScreenInItsOwnProportions) {
  build(R"(<view type="image" name="small" x="608" y="344" filename="1" cover="true"/>
           <view type="image" name="large" x="-10" y="-10" width="1300" height="740" filename="1" cover="true"/>)");
  // The window is 1280 by 720. At 2 to 1 a height of 720 needs a width of 1440, and centred that
  // begins at (1280 - 1440) / 2 = -80. The second picture covers the window already and stays as
  // it is.
  EXPECT_EQ(at<UIImage>("small").sprite2D()->area(), (Rectangle{-80, 0, 1440, 720}));
  EXPECT_EQ(at<UIImage>("large").sprite2D()->area(), (Rectangle{-10, -10, 1300, 740}));
}

TEST_F(ImageTest, TurnsAboutAPoint) {
  build(R"(<view type="image" name="i" x="168" y="84" filename="1" useVisibility="true"/>)");
  auto& image = at<UIImage>("i");
  // The image's centre is at (200, 100), a hundred units to the right of the pivot, so a quarter
  // turn puts it at (100, 0).
  image.rotateBy(std::numbers::pi / 2, 100, 100);
  EXPECT_NEAR(image.absCenterX(), 100, 1e-9);
  EXPECT_NEAR(image.absCenterY(), 0, 1e-9) << "counter-clockwise: from the right to the top";
  EXPECT_NEAR(image.sprite2D()->rotate(), std::numbers::pi / 2, 1e-6);
}

TEST_F(ImageTest, ShowTimeFadesAndKeepsItsAlpha) {
  build(R"(<view type="image" name="i" filename="1" showtime="1000"/>)");
  auto& image = at<UIImage>("i");
  EXPECT_EQ(image.sprite2D()->layer(), 71u);
  auto animation = image.sprite2D()->getControllersByType<AnimationController>().at(0);
  // At 1250 the fade stands at one half. The alpha of 0.9 set afterwards must not show while the
  // animation is running.
  animation->seek(1250);
  image.setAlpha(0.9);
  frame();
  EXPECT_NEAR(image.sprite2D()->alpha(), 0.5, 1e-6) << "a running animation keeps it";
}

TEST_F(ImageTest, UnknownPicturesAreMarkedAndLogged) {
  build(R"(<view type="image" name="i" filename="nothing" width="10" height="10"/>
           <view type="sprite2d" name="d"><view type="image2d" name="i" filename="nobody.png"/></view>)");
  ASSERT_EQ(log.size(), 2u);
  EXPECT_EQ(log[0], "There is no picture nothing");
  EXPECT_EQ(log[1], "No view lends the picture nobody.png to i");
  // A picture that cannot be found still gets a texture, so the gap is visible on the screen and
  // not just in the log.
  EXPECT_TRUE(at<UIImage>("i").sprite2D()->diffuseMap());
}

// ---- Display list

std::vector<Rectangle> pieces(const UIImage2D& image) {
  std::vector<Rectangle> areas;
  for (auto& piece : image.sprite().children()) areas.push_back(piece->bounds());
  return areas;
}

class Image2DTest : public ImageTest {
 protected:
  // Hides the build() of the base class: the text goes into the attributes of one image, and the
  // second argument becomes its children. The picture "p" measures 100 by 40, from which the sizes
  // below follow.
  void build(const std::string& attributes, const std::string& inside = "") {
    screen = make<Screen>();
    screen->addResource("p", std::make_shared<Picture>(Image(100, 40)));
    UIViewFactory::instace().loadFromXml(*screen, parseXml(R"(<view name="main"><view type="sprite2d" name="d">
        <view type="image2d" name="i" filename="p" )" + attributes +
                                                           ">" + inside + "</view></view></view>"));
    window->addChild(screen);
    frame();
  }
  UIImage2D& image() { return at<UIImage2D>("d/i"); }
};

TEST_F(Image2DTest, SlicesStretchInTheMiddle) {
  build("");
  EXPECT_EQ(pieces(image()), (std::vector<Rectangle>{{0, 0, 100, 40}}));
  EXPECT_EQ(image().rect(), (Rectangle{0, 0, 100, 40}));
  build(R"(sliceL="20" sliceR="20" width="300")");
  // The middle comes first in the list, then the left and right ends. The ends keep their 20
  // units, which leaves 300 - 40 = 260 for the middle.
  EXPECT_EQ(pieces(image()), (std::vector<Rectangle>{{20, 0, 260, 40}, {0, 0, 20, 40}, {280, 0, 20, 40}}));
  build(R"(sliceL="10" sliceR="20" sliceT="5" sliceB="15" width="200" height="100")");
  // The order is middle, left, right, top, bottom and then the corners. The middle is 200 - 10 -
  // 20 = 170 wide and 100 - 5 - 15 = 80 high.
  EXPECT_EQ(pieces(image()), (std::vector<Rectangle>{{10, 5, 170, 80},
                                                     {0, 5, 10, 80},
                                                     {180, 5, 20, 80},
                                                     {10, 0, 170, 5},
                                                     {10, 85, 170, 15},
                                                     {0, 0, 10, 5},
                                                     {180, 0, 20, 5},
                                                     {0, 85, 10, 15},
                                                     {180, 85, 20, 15}}));
}

TEST_F(Image2DTest, SmoothsOnlyWhereItIsAskedTo) {
  for (auto& [attributes, isSmooth] : {std::pair{"", false}, std::pair{R"(smoothing="true")", true},
                                       std::pair{R"(smoothing="true" sliceL="9")", true}}) {
    build(attributes);
    std::vector<DisplayPiece> shown;
    // The flag is read from what each part hands on for drawing, so a sliced picture has to pass
    // it to all its parts.
    for (auto& piece : image().sprite().children()) piece->appendPieces({}, shown);
    ASSERT_FALSE(shown.empty());
    for (auto& piece : shown) EXPECT_EQ(piece.isSmooth, isSmooth) << attributes;
  }
}

TEST_F(Image2DTest, MirrorsInPlace) {
  build(R"(x="30" y="10")");
  const Rectangle before = image().sprite().bounds();
  image().setFilpu(true);
  // The second call changes nothing: it sets the mirroring and does not toggle it.
  image().setFilpu(true);
  image().setFilpv(true);
  frame();
  EXPECT_TRUE(image().filpu() && image().filpv());
  EXPECT_EQ(image().sprite().bounds(), before);
}

TEST_F(Image2DTest, LastPictureAskedForWins) {
  build("");
  image().loadImage("late", "assets/late.png", {}, true);
  // Both are asked for before either can arrive. The earlier one must neither be shown nor be kept
  // as a resource.
  image().loadImage("later", "assets/later.png", {}, true);
  settle();
  EXPECT_EQ(image().imagename(), "later");
  EXPECT_TRUE(image().hasResource("later"));
  EXPECT_FALSE(image().hasResource("late"));
  std::string pushed;
  app.ensure<ClientLog>().pushLog = [&](auto& type, auto& module, auto&, auto&) { pushed = type + module; };
  // There is no icon for 0: the call is reported as an error, and the first icon is shown in its
  // place.
  image().loadLegionIcon(0, "small");
  EXPECT_EQ(pushed, "ERRORLegionIcon");
  EXPECT_EQ(image().imagename(), "Legion_Flag_1_small");
}

TEST_F(Image2DTest, MasksRevealAShare) {
  struct Case {
    const char* attributes;
    Rectangle shown;
  };
  // The picture is 100 by 40. A radial quarter runs clockwise from the top and so covers the upper
  // right; mirrored, it covers the upper left. Shares above 1 show everything, and the circle sits
  // around the centre (50, 20).
  const Case cases[] = {
      {R"(value="0.5")", {0, 0, 50, 40}},
      {R"(value="0.5" flipu="true")", {50, 0, 50, 40}},
      {R"(value="0.25" subMode="vertical" flipv="true")", {0, 30, 100, 10}},
      {R"(value="0.25" subMode="radial")", {50, 0, 50, 20}},
      {R"(value="0.25" subMode="radial" flipu="true")", {0, 0, 50, 20}},
      {R"(value="1.7" subMode="radial")", {0, 0, 100, 40}},
      {R"(mode="circle" radius="10")", {40, 10, 20, 20}},
  };
  for (auto& [attributes, shown] : cases) {
    build("", fmt::format(R"(<view type="mask2d" name="m" {}/>)", attributes));
    auto& mask = at<UIMask2D>("d/i/m");
    EXPECT_EQ(image().sprite().mask().get(), &mask.mask());
    const Rectangle got = mask.mask().bounds();
    for (auto side : {&Rectangle::x, &Rectangle::y, &Rectangle::width, &Rectangle::height}) {
      EXPECT_NEAR(got.*side, shown.*side, 0.1) << attributes;
    }
  }
  EXPECT_THROW(build("", R"(<view type="mask2d" name="m" mode="star"/>)"), std::invalid_argument);
  // Calls the build() of the base class, because the one here would put the mask inside an image.
  // Outside of one, a mask has nothing to cover and is refused.
  EXPECT_THROW(WidgetTest::build(R"(<view type="mask2d" name="m"/>)"), std::invalid_argument);
}

TEST(SweptPolygon, HandMeetsTheBorder) {
  struct Case {
    double width, height, value;
    Point2D hand;
    size_t points;
  };
  // The hand starts at the top centre and turns clockwise. An eighth of 200 by 100 is 45 degrees,
  // so it meets the top at 100 + 50 * tan(45°) = 150. Three points are enough before the first
  // corner, and each corner reached adds one, up to seven for the full turn.
  for (auto& [width, height, value, hand, points] :
       {Case{100, 100, 0.1, {50 + 50 * std::tan(0.2 * std::numbers::pi), 0}, 3}, Case{200, 100, 0.125, {150, 0}, 3},
        Case{200, 100, 0.25, {200, 50}, 4}, Case{200, 100, 0.5, {100, 100}, 5}, Case{200, 100, 0.75, {0, 50}, 6},
        Case{200, 100, 1, {100, 0}, 7}}) {
    auto polygon = sweptPolygon(width, height, value);
    ASSERT_EQ(polygon.size(), points) << value;
    EXPECT_NEAR(polygon.back().x, hand.x, 1e-9) << value;
    EXPECT_NEAR(polygon.back().y, hand.y, 1e-9) << value;
  }
  // A share of zero has no area and gives no points at all, rather than a flat polygon.
  EXPECT_TRUE(sweptPolygon(100, 100, 0).empty());
}

}  // namespace
}  // namespace karvo
