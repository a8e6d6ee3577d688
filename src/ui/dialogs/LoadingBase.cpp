/*
 * Shows a progress bar of a hundred frames, one for each percent, with a caption above it. play
 * raises a target, and update moves the bar towards it, faster while the gap is wide. A bar can go
 * on from a kept frame: the constructor takes one from a hook, and dispose hands the current one
 * to another. place puts bar and caption on the screen, at the start and after a resize.
 */
#include "ui/dialogs/LoadingBase.h"

#include <fmt/format.h>

#include <cmath>

#include "base/ZQUtility.h"
#include "engine/resource/SynchroRemoteData.h"
#include "media/display/DisplayShape.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIText.h"

namespace karvo {

LoadBar::LoadBar() : DisplayClip(100) {
  constexpr double edge = 2, inset = 5, width = WIDTH - 2 * inset, height = HEIGHT - 2 * inset;
  auto frame = std::make_shared<DisplayShape>();
  frame->setFill(0x14181A, 0.85);
  frame->setLine(edge, 0xD0CABD, 0.8);
  // A line lies half on each side of its path, so the path is moved in by half its width to stay
  // within the bar.
  frame->rectangle(edge / 2, edge / 2, WIDTH - edge, HEIGHT - edge, {5, 5, 5, 5});
  add(frame);

  // Plain rectangles, which stretch without being drawn anew.
  auto fill = std::make_shared<DisplayGroup>();
  // Colour, top and share of the height: one stripe fills the bar, a lighter one covers the upper
  // 30 percent and a darker one the lowest 20.
  for (auto [rgb, top, part] :
       {std::tuple(0xFFC000, 0.0, 1.0), std::tuple(0xFFDD70, 0.0, 0.3), std::tuple(0xC98A00, 0.8, 0.2)}) {
    auto stripe = std::make_shared<DisplayShape>();
    stripe->setFill(static_cast<uint32_t>(rgb));
    stripe->rectangle(0, top * height, width, part * height);
    fill->add(stripe);
  }
  fill->setPosition(inset, inset);
  add(fill);

  auto marks = std::make_shared<DisplayShape>();
  marks->setFill(0x14181A, 0.55);
  for (int i = 1; i < 10; ++i) marks->rectangle(inset + width * i / 10 - 1, inset, 2, height);
  add(marks);

  // The bar holds `fill` as its child, so a plain pointer is enough. Frame 1 shows a hundredth of
  // the width, frame 100 all of it.
  setArtwork([fill = fill.get()](int now) { fill->setScaleX(now / 100.0); });
  gotoAndStop(1);
}

LoadingBase::LoadingBase(uint32_t uiMode, uint32_t loadMode)
    : uiMode_(uiMode), loadMode_(loadMode), bar_(std::make_shared<LoadBar>()) {
  isMolecule = true;
  setName("loading");
  layer = UIViewManager::LOAD_LAYER;
  auto& hooks = UIHooks::instance();
  if (auto frame = hooks.takeLoadingFrame ? hooks.takeLoadingFrame() : std::nullopt) {
    continuedFrom_ = *frame;
    // Frames count from 1, so a kept 0 is raised.
    bar_->gotoAndStop(std::max(1, *frame));
    target_ = *frame;
  }
}

void LoadingBase::startLoading() {
  group2D().add(bar_);
  auto caption = make<UIText>();
  caption->setName("text");
  caption->setTextAlign("center");
  caption->setComposeWidth(LoadBar::WIDTH);
  caption->setComposeHeight(26);
  caption->setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  caption->rectContribute = false;
  caption->addToParent(this);
  // Looks the caption up by its name, so it must be named and added by now.
  place();
  if (loadMode_ == Download_MODE) {
    auto* files = SynchroRemoteData::instance();
    caption->setText(LT(files->downloadLocalString(), files->downloadLocalStyle()));
  } else {
    caption->setText(LT(LTString("LOADING_LOADING"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
  }
  updateRect();
}

void LoadingBase::place() {
  auto* window = UIWindow::instance();
  const Point2D screen = window ? window->defaultScreenResolution() : Point2D(1280, 720);
  const double left = (screen.x - LoadBar::WIDTH) / 2, top = screen.y - (uiMode_ == SPLASH_MODE ? 178 : 155);
  bar_->setPosition(left, top);
  at("text").setPosition({left, top - 32});  // on the bar, amber would swallow the letters
}

void LoadingBase::resized(double width, double height) {
  UIViewContainer2D::resized(width, height);
  place();
}

void LoadingBase::play(double amount) {
  // Written as a negation so that a value that is not a number fails too.
  if (!(amount >= 0)) ZQUtility::ReleaseAssert(false, fmt::format("[Loading][player] playtime:{} illegal.", amount));
  // Squeezes the amount into what the earlier bar left over. Continued from 40, an amount of 50
  // adds 30, and amounts of 100 in all end at 100.
  target_ += amount * (100 - continuedFrom_) / 100;
}

void LoadingBase::reset() {
  pace_ = 0;
  target_ = 0;
  bar_->gotoAndStop(1);
}

void LoadingBase::update(double seconds) {
  UIViewContainer2D::update(seconds);
  const double gap = target_ - bar_->currentFrame();
  if (gap <= 0) return;
  int step = 1, period = 1;
  if (gap > 10) {
    // A wide gap shrinks by about a tenth at each call: with 57 to go, the bar jumps 5 frames.
    step = static_cast<int>(gap / 10);
    pace_ = 0;
  } else {
    // Close to the target the bar moves by single frames and waits longer the nearer it is: a gap
    // of 4 takes 3 calls for a frame, a gap of 1 takes 10.
    period = static_cast<int>(std::floor(10 / gap + 0.5));
  }
  if (++pace_ < period) return;
  pace_ = 0;
  bar_->gotoAndStop(bar_->currentFrame() + step);
}

void LoadingBase::display() {
  UIViewContainer2D::display();
  bar_->gotoAndStop(bar_->currentFrame() + 1);
}

void LoadingBase::dismiss() {
  bar_->stop();
  UIViewContainer2D::dismiss();
}

void LoadingBase::dispose() {
  auto& hooks = UIHooks::instance();
  // The frame is handed over before the bar is taken apart.
  if (hooks.keepLoadingFrame) hooks.keepLoadingFrame(bar_->currentFrame());
  bar_->removeFromParent();
  UIViewContainer2D::dispose();
}

}  // namespace karvo
