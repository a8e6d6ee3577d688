/*
 * Checks the animated clips without a window update. Frames move only through advance(), while
 * holds and the arrow's steps wait for the timers, so the tests drive the two apart.
 */
#include "tests/ui/Fixture.h"
#include "ui/clips/Clip.h"
#include "ui/clips/Light.h"

namespace karvo {
namespace {

class ClipTest : public UITest {
 protected:
  // Runs the timers once after the whole span, and unlike frame() updates neither input nor
  // window.
  void pass(int64_t milliseconds) {
    clock.advance(milliseconds);
    app.find<Timers>()->run();
  }
};

TEST_F(ClipTest, HighlightsHoldAndPlayOn) {
  struct Case {
    ClipKind kind;
    int frame;
    int64_t hold;
  };
  for (auto& one : {Case{ClipKind::NextHighLight, 20, 3000}, {ClipKind::StoreButtonHL, 27, 5000}}) {
    Clip clip(one.kind);
    for (int round = 0; round < 2; ++round) {
      // A hundred steps are more than it takes to reach the highlight, so the clip has to be
      // standing there. The second round proves that it holds again after playing on.
      for (int i = 0; i < 100; ++i) clip.advance();
      EXPECT_EQ(clip.currentFrame(), one.frame);
      pass(one.hold - 1);
      EXPECT_FALSE(clip.isPlaying());
      pass(1);
      EXPECT_TRUE(clip.isPlaying());
    }
  }
}

TEST_F(ClipTest, WhatTurnsGoesOnTurning) {
  Clip first(ClipKind::Loop), second(ClipKind::Loop), rays(ClipKind::FundLight), waiting(ClipKind::Waiting);
  first.setVisible(false);
  waiting.stop();
  first.advance();
  Clip::setLoopRate(10);
  for (auto* clip : {&first, &second, &rays, &waiting}) clip->advance();
  // One step at the first rate and one at 10 make 11, though the clip is invisible.
  EXPECT_EQ(first.parts()[0]->rotation(), 11);
  EXPECT_EQ(second.parts()[0]->rotation(), 10) << "the rate is one for all";
  EXPECT_EQ(rays.parts()[0]->rotation(), -1);
  EXPECT_EQ(rays.parts()[1]->rotation(), 3);
  EXPECT_EQ(waiting.parts()[0]->rotation(), 5);
}

TEST_F(ClipTest, ALightShinesAroundItsPlace) {
  auto light = drawLight({"test", 120, 0xFFC000, 1, [](double, double) { return 1.0; }});
  light->setPosition(100, 50);
  light->setScale(0.5, 0.5);
  const Rectangle lit = light->stageMatrix().around(light->ownBounds());
  EXPECT_EQ(lit.x + lit.width / 2, 100);
  EXPECT_EQ(lit.y + lit.height / 2, 50);
}

TEST_F(ClipTest, TheArrowSteps) {
  Clip clip(ClipKind::AvatarNext);
  std::vector<double> places;
  for (int i = 0; i < 5; ++i) {
    pass(500);
    places.push_back(clip.parts()[0]->x());
  }
  // Each step adds 30, but where that would give 60 or 42 the arrow starts over at -48.
  EXPECT_EQ(places, (std::vector<double>{30, -48, -18, 12, -48}));
}

}  // namespace
}  // namespace karvo
