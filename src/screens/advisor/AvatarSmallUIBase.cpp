/*
 * Slides a small advisor picture with a text into a host screen from the left and out again.
 * Loading the pictures ends in onloadResourcesCompleted, which builds the view, writes the text,
 * joins the host and starts the slide; hiding ends in dispose. The full mode skips the slides.
 * AdvisorBubble holds one such view at a time and hides it on a touch, when its time is up or when
 * the next is shown.
 */
#include "screens/advisor/AvatarSmallUIBase.h"

#include "base/NotifyCenter.h"
#include "engine/resource/ByteArrayLoader.h"
#include "lobby/clan/Rankings.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr std::pair<const char*, const char*> pictures[] = {
    {"Avatar_Small", "assets/baseui/avatar/Avatar_Small.png"},
    {"Avatar_BackGround", "assets/baseui/avatar/BackGround.png"},
};
constexpr double slideSeconds = 0.2, hiddenEdge = 10;  // a little of it stays outside

}  // namespace

AvatarSmallUIBase::AvatarSmallUIBase(uint32_t mode, std::string valueKey, StyledText value, UIView& host,
                                     bool showsSeasonEnd)
    : mode_(mode),
      valueKey_(std::move(valueKey)),
      value_(std::move(value)),
      host_(host.weak_from_this()),
      showsSeasonEnd_(showsSeasonEnd) {}

const Handlers& AvatarSmallUIBase::handlers() const {
  static const Handlers table{{"onClicked", &AvatarSmallUIBase::onClicked}};
  return table;
}

void AvatarSmallUIBase::preloadResource() {
  for (const auto& [key, url] : pictures) ByteArrayLoader::load(url);
}

void AvatarSmallUIBase::startLoading() {
  std::vector<UIViewResource> files;
  for (const auto& [key, url] : pictures) files.push_back({key, url});
  loadResources(files);
}

void AvatarSmallUIBase::onloadResourcesCompleted() {
  const auto host = host_.lock();
  // Either side can go while the pictures load: the host is held weakly, and a bubble hidden this
  // early has been disposed.
  if (disposed() || !host || host->disposed()) return;
  for (const auto& [key, url] : pictures) addResource(key, getBitmapDataResource(key));
  const bool isFull = mode_ == FULL_MODE;
  const auto name = isFull ? XMLResourcesBase::AVATAR_SMALL_FULL : XMLResourcesBase::AVATAR_SMALL;
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(name));
  at<UIText>("content").setBalanced(true);
  writeText();
  addToParent(host.get());
  // Begins just outside the left edge: a view 200 wide starts at x -200.
  if (!isFull) setX(-width());
  playShowAnimation();
}

// ---- The text

void AvatarSmallUIBase::setText(std::string valueKey, StyledText value, bool showsSeasonEnd) {
  valueKey_ = std::move(valueKey);
  value_ = std::move(value);
  showsSeasonEnd_ = showsSeasonEnd;
  // Without a parent the view is not built yet; onloadResourcesCompleted then writes the stored
  // text.
  if (parent()) writeText();
}

void AvatarSmallUIBase::writeText() {
  // A copy, or each rewrite would append the season's end to value_ once more.
  StyledText text = value_;
  if (showsSeasonEnd_) {
    lastTime_ = Rankings::instance().getSeasonEndTimeFormat();
    const auto label = LT("\n" + LTString("GARAGE_LIMITED_TIME") + " ", LTOption::T18_2, LTOption::COLOR_LIGHTKHAKI);
    const auto time = LT(lastTime_, LTOption::T18_2, LTOption::COLOR_WHITE);
    for (const auto* more : {&label, &time}) text.runs.insert(text.runs.end(), more->runs.begin(), more->runs.end());
  }
  at<UIText>("content").setText(text);
}

void AvatarSmallUIBase::update(double seconds) {
  UIViewContainer2D::update(seconds);
  if (parent() && showsSeasonEnd_ && lastTime_ != Rankings::instance().getSeasonEndTimeFormat()) writeText();
}

// ---- Coming and going

void AvatarSmallUIBase::playShowAnimation() {
  if (mode_ != FULL_MODE) slide(-getAdaptX(hiddenEdge));
}

void AvatarSmallUIBase::playHideAnimation() {
  if (!parent() || mode_ == FULL_MODE) return dispose();
  slide(-width(), [this] { dispose(); });
}

void AvatarSmallUIBase::slide(double x, std::function<void()> done) {
  auto& juggler = UIWindow::instance()->juggler();
  // A show still under way must stop, or two tweens would move x at once.
  juggler.remove(sliding_.get());
  sliding_ = juggler.tween(this, slideSeconds, {{TweenField::x, x}});
  sliding_->onComplete = std::move(done);
}

void AvatarSmallUIBase::dispose() {
  // The tween and its onComplete point at this view, so they must go before it does; the exchanged
  // pointer keeps the tween alive for the call.
  if (auto* window = UIWindow::instance()) window->juggler().remove(std::exchange(sliding_, nullptr).get());
  UIViewContainer2D::dispose();
}

// ---- In the menus

void AdvisorBubble::show(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view,
                         bool showsSeasonEnd) {
  constexpr double seconds = 3;
  // Comes first, since it also resets the clock and the touch handle that are set below.
  hide();
  shown_ = make<AvatarSmallUIBase>(mode, valueKey, value, view, showsSeasonEnd);
  secondsLeft_ = seconds;
  if (auto* events = NotifyCenter::instance()) touches_ = events->touchEvent.add(this, &AdvisorBubble::onTouch);
}

void AdvisorBubble::update(double seconds) {
  // Zero means that no countdown runs, so hide is called once and not on each later frame.
  if (secondsLeft_ > 0 && (secondsLeft_ -= seconds) <= 0) hide();
}

void AdvisorBubble::hide() {
  secondsLeft_ = 0;
  touches_.reset();
  const auto bubble = std::exchange(shown_, nullptr);
  if (bubble && !bubble->disposed()) bubble->playHideAnimation();
}

}  // namespace karvo
