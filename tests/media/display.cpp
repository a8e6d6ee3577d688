/*
 * Tests the display tree and how it is drawn. The DisplayTree tests check structure, measured
 * sizes and hits on nodes alone, without a stage. The DisplayPicture tests hang nodes on the stage
 * and read pixels through show(), which draws the same tree by two ways and wants them to agree.
 * The probed points follow from the positions and scales set just before, so moving a node means
 * moving its points too. The last test runs frames for a clip that was never put on the stage.
 */
#include "media/display/DisplayBitmap.h"
#include "media/display/DisplayClip.h"
#include "media/gpu/GpuLayer.h"
#include "tests/media/World.h"

namespace karvo {
namespace {

// The same byte order as pixel() returns. kBlack is opaque, as an empty place on the stage reads,
// while kNothing has no alpha either, as in a fresh image.
constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0x00FF00FF, kBlack = 0x000000FF, kNothing = 0;

std::shared_ptr<DisplayGroup> group() { return std::make_shared<DisplayGroup>(); }

// Left half red, right half green.
PicturePtr halves(int size, double scale = 1) {
  Image image(size, size);
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) {
      // Byte 0 of a pixel is red and byte 1 green, so for size 2 column 0 is red and column 1
      // green.
      image.at(x, y)[x < size / 2 ? 0 : 1] = 255;
      image.at(x, y)[3] = 255;
    }
  }
  return std::make_shared<Picture>(std::move(image), scale);
}

struct DisplayTree : testing::Test {
  Application app;
};

TEST_F(DisplayTree, addingTakesANodeFromItsOldParent) {
  DisplayGroup one, two;
  auto a = group(), b = group(), c = group();
  one.add(a);
  one.add(b);
  one.insert(c, 1);
  EXPECT_EQ(one.children(), (std::vector<DisplayPtr>{a, c, b}));
  // An index past the end is accepted. Inserting also takes c out of its first parent, so a node
  // never stands in two lists.
  two.insert(c, 99);
  EXPECT_EQ(one.children(), (std::vector<DisplayPtr>{a, b}));
  EXPECT_EQ(c->parent(), &two);
  EXPECT_EQ(one.indexOf(*c), -1);
  a->add(b);
  // b is now a grandchild of one, and contains() looks through the whole subtree.
  EXPECT_TRUE(one.contains(*b));
  // a already holds b, so this would close a circle. It must be refused before anything is
  // changed: a still has its old parent afterwards.
  EXPECT_THROW(b->add(a), std::invalid_argument);
  EXPECT_EQ(a->parent(), &one);
}

TEST_F(DisplayTree, aChildOutlivesItsParent) {
  auto child = group();
  {
    // The parent dies at the end of this block while the child is still held outside. It has to
    // clear the child's parent pointer, or the setX below would work with a dead node.
    DisplayGroup parent;
    parent.add(child);
  }
  EXPECT_EQ(child->parent(), nullptr);
  child->setX(5);
}

TEST_F(DisplayTree, writingASizeRescalesWhatIsThere) {
  auto node = group();
  node->add(box(0, 10, 0, 40, 20));
  // The content is 40 wide, so a width of 80 is written as scale 80 / 40 = 2.
  node->setWidth(80);
  EXPECT_DOUBLE_EQ(node->scaleX(), 2);
  node->setScaleX(-1);
  // 20 / 40 = 0.5, and the sign of the old scale is kept.
  node->setWidth(20);
  EXPECT_DOUBLE_EQ(node->scaleX(), -0.5) << "a mirrored node stays mirrored";
  // The child grows to 80, and the node's scale of -0.5 makes 40 of it. No width is stored that
  // could go stale.
  node->children()[0]->setWidth(80);
  EXPECT_DOUBLE_EQ(node->width(), 40) << "the size is measured";
  // After a quarter turn the width is what was the height: 20 at scale 1.
  node->setRotation(90);
  EXPECT_NEAR(node->width(), 20, 1e-9);

  auto empty = group();
  // Nothing is there to measure, and dividing by a width of 0 would spoil the scale, so it stays
  // 1.
  empty->setWidth(50);
  EXPECT_DOUBLE_EQ(empty->scaleX(), 1);
  empty->setPosition(NAN, 1);
  EXPECT_DOUBLE_EQ(empty->x(), 0);
}

TEST_F(DisplayTree, tapsReachTheTopmostTouchableNodeUnderThePoint) {
  DisplayGroup root;
  auto below = box(0, 0, 0, 100, 100), above = box(0, 0, 0, 50, 50);
  auto holder = group();
  holder->setPosition(10, 10);
  holder->setScale(2, 2);
  holder->add(above);
  root.add(below);
  root.add(holder);
  // The holder's place and scale put above at 10 to 110: (105, 105) is (47.5, 47.5) in its own
  // units, within 50, but already outside below.
  EXPECT_EQ(root.hitTest({105, 105}), above.get());
  EXPECT_EQ(root.hitTest({5, 5}), below.get());
  // Switching the holder off takes its whole subtree out of the search, and the point falls
  // through to what lies beneath.
  holder->setTouchable(false);
  EXPECT_EQ(root.hitTest({50, 50}), below.get());
  holder->setTouchable(true);
  above->setVisible(false);
  EXPECT_EQ(root.hitTest({50, 50}), below.get());
  above->setVisible(true);
  auto mask = box(0, 0, 0, 10, 10);
  // The mask has no parent and is measured in the holder's units, so it covers 10 to 30 in the
  // root. (50, 50) is outside it, (15, 15) inside.
  holder->setMask(mask);
  EXPECT_EQ(root.hitTest({50, 50}), below.get()) << "what a mask hides takes no taps";
  EXPECT_EQ(root.hitTest({15, 15}), above.get());
  auto circle = std::make_shared<DisplayShape>();
  circle->setFill(0);
  circle->circle(50, 50, 50);
  root.add(circle);
  // (2, 2) is within the box around the circle but about 68 from its centre, beyond the radius of
  // 50.
  EXPECT_EQ(root.hitTest({2, 2}), below.get()) << "a shape is hit where it is filled";
}

// Every way of showing something, drawn by the GPU and without it.
class DisplayPicture : public MediaWorld {
 protected:
  // Both must agree, also after only parts of the list changed.
  Image show() {
    // The second frame has no new changes, so the picture read below is one that has come to rest.
    stage.runFrame();
    stage.runFrame();
    Image gpu = stage.picture(), own = drawToImage(stage.display(), 200, 100);
    int differences = 0;
    for (int y = 0; y < 100; ++y) {
      for (int x = 0; x < 200; ++x) {
        // Alpha is left out because the stage is opaque where nothing is drawn and the plain image
        // is not. A step of up to 3 per channel passes as rounding.
        for (int i = 0; i < 3; ++i) differences += std::abs(gpu.at(x, y)[i] - own.at(x, y)[i]) > 3;
      }
    }
    EXPECT_EQ(differences, 0);
    return gpu;
  }
};

TEST_F(DisplayPicture, nodesInheritPlaceAlphaAndVisibility) {
  auto holder = group();
  auto square = box(0xFF0000, 0, 0, 10, 10);
  holder->setPosition(20, 10);
  holder->setScale(2, 1);
  holder->add(square);
  square->setX(5);
  stage.display().add(holder);
  Image image = show();
  // The square begins at 20 + 5 * 2 = 30 and ends at 20 + 15 * 2 = 50, so 30 and 49 are its first
  // and last columns.
  EXPECT_EQ(pixel(image, 29, 15), kBlack);
  EXPECT_EQ(pixel(image, 30, 10), kRed);
  EXPECT_EQ(pixel(image, 49, 19), kRed);
  EXPECT_EQ(pixel(image, 50, 15), kBlack);

  holder->setAlpha(0.5);
  square->setAlpha(0.5);
  // Alphas multiply down the tree: 0.5 * 0.5 * 255 is about 64 over black.
  EXPECT_NEAR(show().at(40, 15)[0], 64, 1);
  holder->setVisible(false);
  EXPECT_EQ(pixel(show(), 40, 15), kBlack);
  holder->setVisible(true);
  holder->setAlpha(1);
  square->setAlpha(1);
  // The square now covers 110 to 130. The old place must turn black again, which fails if only the
  // new one is drawn.
  holder->setX(100);
  image = show();
  EXPECT_EQ(pixel(image, 40, 15), kBlack);
  EXPECT_EQ(pixel(image, 115, 15), kRed);
}

TEST_F(DisplayPicture, laterChildrenAreOnTop) {
  auto red = box(0xFF0000, 0, 0, 20, 20), green = box(0x00FF00, 0, 0, 20, 20);
  stage.display().add(red);
  stage.display().add(green);
  EXPECT_EQ(pixel(show(), 10, 10), kGreen);
  // Adding a child that is already there moves it to the end of the list, and so to the top.
  stage.display().add(red);
  EXPECT_EQ(pixel(show(), 10, 10), kRed);
}

TEST_F(DisplayPicture, bitmapsShareScaleMirrorCutAndTint) {
  auto picture = halves(40, 2);
  auto plain = std::make_shared<DisplayBitmap>(picture);
  EXPECT_DOUBLE_EQ(plain->width(), 20) << "pictures at double size report design units";
  auto mirrored = std::make_shared<DisplayBitmap>(picture);
  mirrored->setScaleX(-1);
  // Mirrored about its own left edge, the picture reaches from 60 back to 40, with its red half at
  // 50 to 60.
  mirrored->setX(60);
  // The cut is given in design units, not pixels: 10 to 20 is the green half of a picture 20 wide.
  auto cut = std::make_shared<DisplayBitmap>(picture, Rectangle{10, 0, 10, 20});
  cut->setWidth(30);
  cut->setX(80);
  auto tinted = std::make_shared<DisplayBitmap>(picture);
  // The tint multiplies each channel: red 255 becomes 0x80, and green times 0 turns black.
  tinted->setTint(0x800000);
  tinted->setX(120);
  for (auto& node : {plain, mirrored, cut, tinted}) stage.display().add(node);
  Image image = show();
  EXPECT_EQ(pixel(image, 5, 10), kRed);
  EXPECT_EQ(pixel(image, 15, 10), kGreen);
  EXPECT_EQ(pixel(image, 45, 10), kGreen);
  EXPECT_EQ(pixel(image, 55, 10), kRed);
  EXPECT_EQ(pixel(image, 85, 10), kGreen);
  EXPECT_EQ(pixel(image, 105, 10), kGreen);
  EXPECT_EQ(pixel(image, 125, 10), 0x800000FFu);
  EXPECT_EQ(pixel(image, 135, 10), kBlack);
  plain->setPicture(nullptr);
  EXPECT_EQ(pixel(show(), 5, 10), kBlack);
}

TEST_F(DisplayPicture, enlargedDotsRunIntoEachOtherOrStaySquares) {
  auto bitmap = std::make_shared<DisplayBitmap>(halves(2));
  bitmap->setWidth(80);
  bitmap->setHeight(80);
  stage.display().add(bitmap);
  Image image = show();
  // Each dot is 40 pixels wide and the colours meet at 40, so pixel 39 is nearly an even mix.
  EXPECT_NEAR(image.at(39, 10)[0], 128, 8);
  bitmap->setSmooth(false);
  image = show();
  EXPECT_EQ(pixel(image, 39, 10), kRed);
  EXPECT_EQ(pixel(image, 40, 10), kGreen);

  // Three pixels for two dots: the middle one belongs to both.
  bitmap->setWidth(3);
  image = show();
  EXPECT_EQ(pixel(image, 0, 10), kRed);
  // Each dot is 1.5 pixels wide, so pixel 1 is half red and half green: 255 / 2 is about 128 in
  // both channels.
  EXPECT_NEAR(image.at(1, 10)[0], 128, 2);
  EXPECT_NEAR(image.at(1, 10)[1], 128, 2);
  EXPECT_EQ(pixel(image, 2, 10), kGreen);

  // Beside a smooth one, behind a mask and turned.
  auto other = std::make_shared<DisplayBitmap>(halves(2));
  other->setWidth(60);
  other->setHeight(60);
  other->setX(100);
  stage.display().add(other);
  bitmap->setWidth(40);
  bitmap->setRotation(30);
  bitmap->setX(45);
  auto round = std::make_shared<DisplayShape>();
  round->setFill(0);
  round->circle(40, 40, 35);
  stage.display().add(round);
  bitmap->setMask(round);
  image = show();
  // The colours of this one meet at 130. They must still blend here, though its neighbour was set
  // not to be smooth.
  EXPECT_NEAR(image.at(129, 10)[0], 128, 8);
}

TEST_F(DisplayPicture, squeezedOneWayItStaysSharpTheOther) {
  auto side = std::make_shared<DisplayBitmap>(halves(40));
  // Only the height shrinks, from 40 to 10. The width stays one dot to a pixel, so the border at
  // 20 must not blur.
  side->setHeight(10);
  stage.display().add(side);
  Image image = show();
  EXPECT_EQ(pixel(image, 19, 5), kRed);
  EXPECT_EQ(pixel(image, 20, 5), kGreen);
}

TEST_F(DisplayPicture, masksClipASubtreeAndMoveWithTheirParent) {
  auto holder = group();
  holder->add(box(0xFF0000, 0, 0, 80, 80));
  auto mask = std::make_shared<DisplayShape>();
  mask->setFill(0xFFFFFF);
  mask->circle(40, 40, 30);
  // The mask is also a child of what it masks. It only clips then: its own white fill must not
  // show, and it moves along with the holder.
  holder->add(mask);
  holder->setMask(mask);
  stage.display().add(holder);
  Image image = show();
  EXPECT_EQ(pixel(image, 40, 40), kRed);
  // (12, 12) is about 40 from the centre, beyond the radius of 30. Pixel 10 lies on the rim and is
  // smoothed, hence the wide tolerance on the next line.
  EXPECT_EQ(pixel(image, 12, 12), kBlack);
  EXPECT_NEAR(image.at(10, 40)[0], 255, 60);
  EXPECT_EQ(pixel(image, 8, 40), kBlack);

  holder->setX(100);
  image = show();
  EXPECT_EQ(pixel(image, 40, 40), kBlack);
  EXPECT_EQ(pixel(image, 140, 40), kRed);

  // The part that both masks leave.
  auto outer = group();
  outer->add(holder);
  stage.display().add(outer);
  // This mask ends at 140 while the circle, moved by 100, reaches from 110 to 170, so the picture
  // stops at 140.
  outer->setMask(box(0, 0, 0, 140, 100));
  image = show();
  EXPECT_EQ(pixel(image, 139, 40), kRed);
  EXPECT_EQ(pixel(image, 141, 40), kBlack);

  mask->clear();
  EXPECT_EQ(pixel(show(), 130, 40), kBlack) << "an empty mask shows nothing";
  holder->setMask(nullptr);
  mask->removeFromParent();
  EXPECT_EQ(pixel(show(), 101, 1), kRed);
}

TEST_F(DisplayPicture, aPlainMaskInsideARoundOneCutsItAndDoesNotSqueezeIt) {
  auto outer = group(), inner = group();
  auto round = std::make_shared<DisplayShape>();
  round->setFill(0);
  round->circle(50, 50, 40);
  outer->setMask(round);
  inner->add(box(0xFF0000, 0, 0, 100, 100));
  inner->setMask(box(0, 50, 0, 50, 50));
  outer->add(inner);
  stage.display().add(outer);
  Image image = show();
  // About 38 from the circle's centre and inside the box from 50 to 100, so it must show. A circle
  // squeezed into that box would leave it out.
  EXPECT_EQ(pixel(image, 52, 12), kRed);
  EXPECT_EQ(pixel(image, 85, 15), kBlack) << "beyond the circle";
  // Inside the circle, but left of the inner mask.
  EXPECT_EQ(pixel(image, 45, 30), kBlack);
}

TEST_F(DisplayPicture, masksTurnAndMirrorWithTheirNode) {
  auto holder = group();
  holder->add(box(0xFF0000, 0, 0, 60, 60));
  auto corner = std::make_shared<DisplayShape>();
  corner->setFill(0x00FF00);
  corner->polygon({{0, 0}, {60, 0}, {0, 60}});
  holder->add(corner);
  holder->setMask(corner);
  holder->setPosition(100, 20);
  stage.display().add(holder);
  // The triangle has its right angle at the holder's origin and keeps points whose x + y is under
  // 60: here 10 + 10.
  EXPECT_EQ(pixel(show(), 110, 30), kRed);
  holder->setScaleX(-1);
  Image image = show();
  // Mirrored about x = 100, this is about (10, 10) in the holder again, while (50, 70) is about
  // (50, 50) and beyond the long side.
  EXPECT_EQ(pixel(image, 90, 30), kRed);
  EXPECT_EQ(pixel(image, 50, 70), kBlack);
  holder->setScale(1, -1);
  // Flipping y and then turning by 180 degrees gives the same picture as mirroring x, reached
  // through another matrix, so the same points are checked.
  holder->setRotation(180);
  image = show();
  EXPECT_EQ(pixel(image, 90, 30), kRed);
  EXPECT_EQ(pixel(image, 50, 70), kBlack);

  stage.display().add(corner);
  // Out of the tree the holder still lives through this pointer, and corner is still its mask, so
  // corner stays unseen although it is on the stage. Only dropping the pointer below frees it.
  holder->removeFromParent();
  EXPECT_EQ(pixel(show(), 10, 10), kBlack);
  holder = nullptr;
  EXPECT_EQ(pixel(show(), 10, 10), kGreen) << "a mask that masks nothing more is a shape like any other";
}

TEST_F(DisplayPicture, shapesFillAndOutline) {
  auto shape = std::make_shared<DisplayShape>();
  shape->setFill(0x00FF00);
  shape->rectangle(10, 10, 60, 60, {0, 30, 0, 0});
  // Fill and line count for what is drawn after them. The rectangle stays green up to its edge,
  // even at (11, 11), which a line of 4 around it would cover.
  shape->setNoFill();
  shape->setLine(4, 0xFF0000);
  shape->moveTo(100, 20);
  shape->lineTo(180, 20);
  stage.display().add(shape);
  Image image = show();
  EXPECT_EQ(pixel(image, 11, 11), kGreen);
  EXPECT_EQ(pixel(image, 68, 12), kBlack) << "only the upper right corner is round";
  EXPECT_EQ(pixel(image, 68, 68), kGreen);
  // A line of 4 is centred on y = 20 and covers 18 to 22.
  EXPECT_EQ(pixel(image, 140, 21), kRed);
  EXPECT_EQ(pixel(image, 140, 23), kBlack);
}

// Only what changed is written anew. After any changes the picture must be that of a list built from nothing.
TEST_F(DisplayPicture, anyChangesLeaveThePictureOfAFreshList) {
  // A fixed start makes each run take the same steps, so a failing step can be repeated. The
  // lowest bits of such a generator repeat quickly, so they are shifted out. The first draw is 7 *
  // 1664525 + 1013904223 = 1025555898, shifted 4006077, and modulo 24 gives node 21.
  uint32_t chance = 7;
  auto pick = [&](size_t count) {
    chance = chance * 1664525 + 1013904223;
    return (chance >> 8) % count;
  };
  std::vector<DisplayPtr> nodes;
  for (uint32_t i = 0; i < 24; ++i) {
    const double x = i % 5 * 9, y = i % 3 * 11;
    auto shape = box(0x3F51A7 * (i + 1) & 0xFFFFFF, x, y, 30, 20);
    if (i % 4 == 1) shape->circle(x + 20, y + 20, 15);
    // Every third node is an empty group that later steps can fill, the others are shapes.
    i % 3 ? nodes.push_back(shape) : nodes.push_back(group());
  }
  for (int step = 0; step < 120; ++step) {
    const DisplayPtr node = nodes[pick(nodes.size())], other = nodes[pick(nodes.size())];
    // Null when the other node is a shape, which can hold nothing.
    auto* holder = dynamic_cast<DisplayGroup*>(other.get());
    const size_t change = pick(9);
    if (change == 0) node->setPosition(static_cast<double>(pick(150)), static_cast<double>(pick(70)));
    // Gives -1, -0.5, 0, 0.5 or 1, so mirrored nodes and nodes with no width at all turn up too.
    if (change == 1) node->setScale(static_cast<double>(pick(5)) / 2 - 1, 1);
    if (change == 2) node->setRotation(static_cast<double>(pick(4) * 30));
    if (change == 3) node->setAlpha(static_cast<double>(pick(3)) / 2);
    if (change == 4) node->setVisible(!node->isVisible());
    if (change == 5) node->removeFromParent();
    if (change == 6 && node != other) node->setMask(pick(3) ? other : nullptr);
    // Changes 7 and 8 put the node into the other one if that is a group, is not the node itself
    // and the draw allows it. Otherwise it goes onto the stage.
    if (change > 6 && !(holder && node != other && pick(2))) holder = &stage.display();
    auto* inner = dynamic_cast<DisplayGroup*>(node.get());
    // A group that already contains its new holder is left alone, as add() would throw.
    if (change > 6 && !(inner && inner->contains(*holder))) holder->add(node);
    for (int i = 0; i < 3; ++i) stage.runFrame();  // what is scaled is drawn anew once it rests
    const Bytes kept = stage.picture().pixels;
    // Hiding and showing the root has the whole list written again. The result must equal the kept
    // picture byte for byte, and the test stops at the first step that differs.
    stage.display().setVisible(false);
    stage.display().setVisible(true);
    stage.runFrame();
    ASSERT_TRUE(kept == stage.picture().pixels) << "step " << step << ", change " << change;
  }
}

TEST_F(DisplayPicture, survivesTheLossOfTheGpu) {
  stage.display().add(std::make_shared<DisplayBitmap>(halves(20)));
  EXPECT_EQ(pixel(show(), 5, 5), kRed);
  GpuLayer::instance()->loseContext();
  EXPECT_EQ(pixel(show(), 5, 5), kRed);
}

TEST_F(DisplayPicture, picturesOfEverySizeFindAPlace) {
  // More than one page of the atlas holds, in changing sizes.
  for (int i = 0; i < 40; ++i) {
    auto bitmap = std::make_shared<DisplayBitmap>(halves(300 + i * 20));
    bitmap->setWidth(4);
    bitmap->setHeight(10);
    bitmap->setPosition(i * 5, 0);
    stage.display().add(bitmap);
    // Frames in between make pictures come and go while others are already in use.
    if (i % 3 == 0) stage.runFrame();
    // Takes away the first child ten times in all, so pictures 0 to 9 are gone and the check below
    // starts at 10.
    if (i % 4 == 3) stage.display().children().front()->removeFromParent();
  }
  Image image = show();
  for (int i = 10; i < 40; ++i) {
    EXPECT_EQ(pixel(image, i * 5, 5), kRed) << i;
    EXPECT_EQ(pixel(image, i * 5 + 3, 5), kGreen) << i;
  }
}

TEST_F(DisplayPicture, drawsIntoATransparentImage) {
  auto node = box(0xFF0000, 0, 0, 10, 10);
  // The node's own place is not used when it is the root of a drawing, or it would fall outside
  // this image. Only the matrix counts: 10 * 2 = 20 pixels.
  node->setPosition(500, 500);
  Image image = drawToImage(*node, 40, 40, Matrix2D::scaling(2, 2));
  EXPECT_EQ(pixel(image, 19, 19), kRed);
  EXPECT_EQ(pixel(image, 20, 20), kNothing);
}

TEST_F(MediaWorld, clipsPlayNumberedFramesWhetherSeenOrNot) {
  DisplayClip clip(20);
  std::vector<int> shown;
  int ticks = 0, holds = 0;
  clip.setArtwork([&](int frame) { shown.push_back(frame); });
  clip.setScript(20, [&] {
    ++holds;
    clip.stop();
  });
  clip.onTick = [&] { ++ticks; };
  for (int i = 0; i < 25; ++i) stage.runFrame();
  // The script stopped the clip on frame 20, and the five or so frames after that did not move it.
  EXPECT_EQ(clip.currentFrame(), 20);
  EXPECT_EQ(ticks, 25) << "it turns on while it stands";
  clip.play();
  // Going on from the last frame leads back to the first.
  stage.runFrame();
  EXPECT_EQ(clip.currentFrame(), 1);
  clip.gotoAndStop(7);
  stage.runFrame();
  EXPECT_EQ(clip.currentFrame(), 7);
  // A number past the end is held to 20, and the script of that frame runs within the call: holds
  // is 2 with no further frame run.
  clip.gotoAndPlay(99);
  EXPECT_EQ(clip.currentFrame(), 20);
  EXPECT_EQ(holds, 2);
  EXPECT_EQ(std::vector<int>(shown.begin(), shown.begin() + 3), (std::vector<int>{1, 2, 3}));
}

}  // namespace
}  // namespace karvo
