/*
 * Keeps one control of a tutorial in use while the rest of the screen is darkened and switched
 * off. An endless tween without a target serves as the clock: at each tick update() looks for the
 * control, puts other views to rest and draws or removes the mask, the glow and the pointer. The
 * resting views are remembered in resting_, so that exactly those are woken again. pulse_ is also
 * the sign that a lock is on.
 */
#include "screens/advisor/StepLock.h"

#include <algorithm>

#include "media/display/DisplayShape.h"
#include "screens/advisor/ShowHLBorder.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/animation/Tween.h"
#include "ui/display/UIText.h"
#include "ui/widgets/ScrollWindow.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

constexpr double pulseSeconds = 1.6, darkness = 0.6, brightest = 0.6;
constexpr uint32_t white = 0xFFFFFF, beige = 0xD0CABD;

bool isControl(const UIView& view) {
  if (dynamic_cast<const UIButton*>(&view) || dynamic_cast<const UIButton2D*>(&view)) return true;
  const auto* text = dynamic_cast<const UIText*>(&view);
  // A text counts as a control only if a tap on it calls something.
  return text && !text->callbackFuncName.empty();
}

// The flag of a list, which scrolls or not; null for other views.
bool* scrollingOf(UIView& view) {
  if (auto* row = dynamic_cast<ScrollRow*>(&view)) return &row->scrollable;
  if (auto* window = dynamic_cast<ScrollWindow*>(&view)) return &window->scrollable;
  return nullptr;
}

// The bars of the two menus go on: they are swiped to reach the button.
bool isMenuBar(const UIView& view) {
  const auto* main = MainUIBase::instance();
  const auto* menu = BottomUIBase::instance();
  return (main && main->scrollbar() == &view) || (menu && menu->scrollbar() == &view);
}

// A list loses only its scrolling, not its touches, so a target inside it can still be tapped.
void setUsable(UIView& view, bool isUsable) {
  if (bool* scrolls = scrollingOf(view)) {
    *scrolls = isUsable;
  } else {
    view.setTouchable(isUsable);
  }
}

// Everything on the screen but the rectangle.
void drawMask(DisplayShape& mask, const Rectangle& bright, Point2D screen) {
  mask.clear();
  mask.setFill(0x000000, darkness);
  // A rectangle that is partly off the screen is cut to it; right and bottom are clamped from left
  // and top on, so no band gets a negative size.
  const double left = std::clamp(bright.x, 0.0, screen.x), right = std::clamp(bright.right(), left, screen.x);
  const double top = std::clamp(bright.y, 0.0, screen.y), bottom = std::clamp(bright.bottom(), top, screen.y);
  // Four bands that do not overlap. On a screen of 960 by 640 with a bright area of 300 by 50 at
  // (100, 200), they are the top 200 rows, 100 by 50 on the left, the rows from 250 down, and 560
  // by 50 on the right.
  for (const Rectangle& band :
       {Rectangle{0, 0, screen.x, top}, Rectangle{0, top, left, bottom - top},
        Rectangle{0, bottom, screen.x, screen.y - bottom}, Rectangle{right, top, screen.x - right, bottom - top}}) {
    if (band.width > 0 && band.height > 0) mask.rectangle(band.x, band.y, band.width, band.height);
  }
}

}  // namespace

StepLock::StepLock() = default;
// The tween's callback holds a bare this and must not outlive the lock.
StepLock::~StepLock() { unlockExcept(); }

void StepLock::lockExcept(StepControl control) {
  // Ends a former lock first, so that its tween is stopped and its resting views are usable before
  // new ones are gathered.
  unlockExcept();
  auto* window = UIWindow::instance();
  if (!window) return;
  control_ = control;
  pulse_ = window->juggler().tween(nullptr, pulseSeconds, {});
  pulse_->repeatCount = 0;
  pulse_->onUpdate = [this] { update(); };
  // Locks at once instead of at the first tick.
  update();
}

void StepLock::unlockExcept() {
  if (!pulse_) return;
  if (auto* window = UIWindow::instance()) window->juggler().remove(pulse_.get());
  pulse_ = nullptr;
  hide();
  wakeOthers();
}

void StepLock::update() {
  auto* window = UIWindow::instance();
  const auto target = findStepTarget(control_);
  // A control that was found may still not be on the window. In both cases the others wake, else
  // the player could be left with nothing to tap.
  if (!target || !target->control->window()) {
    hide();
    return wakeOthers();
  }
  // It may be another one than a moment ago.
  std::erase_if(resting_, [&](const auto& one) {
    const bool isWanted = one.lock().get() == target->control;
    if (isWanted) setUsable(*target->control, true);
    return isWanted;
  });
  // Done at each tick, as views may have been added or made touchable since the last one.
  if (target->locksOthers) restOthers(*window, *target);
  // Dialogs are read without the darkness, unless the control is theirs.
  target->control->isEffectiveLayer() && target->control->computedVisible() ? show(*target) : hide();
}

// ---- What is seen

void StepLock::show(const StepTarget& target) {
  auto* window = UIWindow::instance();
  const Rectangle& at = target.bright;
  // A new rectangle means new shapes; with the same one they stay, and only the glow changes.
  if (!(at == shownAt_)) hide();
  if (!mask_) {
    shownAt_ = at;
    mask_ = std::make_shared<DisplayShape>();
    if (target.hasMask) drawMask(*mask_, at, window->defaultScreenResolution());
    fill_ = std::make_shared<DisplayShape>();
    fill_->setFill(target.isWhite ? white : beige);
    if (target.hasFill) fill_->rectangle(at.x, at.y, at.width, at.height);
    for (const auto& shape : {mask_, fill_}) {
      // The shapes lie over the screen and would otherwise catch the taps meant for the control.
      shape->setTouchable(false);
      window->group2D().add(shape);
    }
    if (target.hasPointer) pointer_ = make<ShowHLBorder>(at, control_ == StepControl::BackButton);
  }
  // The glow rises in the first half of the 1.6 seconds and falls in the second: at 0.4 s and at
  // 1.2 s the easing gets 0.5, at 0.8 s it gets 1, which is the full alpha of 0.6.
  const double share = std::max(0.0, pulse_->currentTime()) / pulseSeconds;
  static const Transition ease = findTransition("easeInOut");
  fill_->setAlpha(brightest * ease(share < 0.5 ? 2 * share : 2 - 2 * share));
}

void StepLock::hide() {
  for (auto* shape : {&mask_, &fill_}) {
    if (*shape) (*shape)->removeFromParent();
    *shape = nullptr;
  }
  // The pointer is a view of its own on the window, so it is disposed, unless that has already
  // happened.
  if (const auto pointer = std::exchange(pointer_, nullptr); pointer && !pointer->disposed()) pointer->dispose();
}

// ---- What can be used

void StepLock::restOthers(const UIView& below, const StepTarget& target) {
  // Skipping a view skips its children too, so the parts of the target and of dialogs are left
  // alone.
  for (const auto& view : below.children()) {
    // Dialogs answer as always.
    if (view->layer >= UIViewManager::LOAD_LAYER || view.get() == target.control) {
      continue;
    }
    const bool* scrolls = scrollingOf(*view);
    // Only what is usable now is switched off and noted. So a view is not noted again at the next
    // tick, and one that was off before the lock is not turned on by wakeOthers().
    if (scrolls ? *scrolls && !isMenuBar(*view) : view->touchable() && isControl(*view)) {
      setUsable(*view, false);
      resting_.push_back(view);
    }
    restOthers(*view, target);
  }
}

void StepLock::wakeOthers() {
  // The list is emptied first; views that have been destroyed meanwhile are passed over.
  for (const auto& one : std::exchange(resting_, {})) {
    if (const auto view = one.lock()) setUsable(*view, true);
  }
}

}  // namespace karvo
